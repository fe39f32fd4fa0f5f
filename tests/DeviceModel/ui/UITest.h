/*
 * Surrounds the menu builder with what it needs to make pages in a test: an offline and an online
 * data set, recording services, an audit service, mocked operations and one method. The fixture's
 * constructor sets the texts and lets the operations find the method by its name. A test then puts
 * parameters into the data sets through the Create functions and can read the resulting XML with
 * Values. The data sets are registered while the environment is being initialised, so the order of
 * the fixture's members matters. The parameter types at the top give fixed answers where no stored
 * value is needed.
 */
#pragma once

#include <gmock/gmock.h>

#include "DeviceModel/parameters/EnumParameter.h"
#include "DeviceModel/parameters/ImageParameter.h"
#include "DeviceModel/parameters/IndexParameter.h"
#include "DeviceModel/parameters/Method.h"
#include "DeviceModel/parameters/ParameterFactory.h"
#include "DeviceModel/parameters/Parameters.h"
#include "DeviceModel/services/AuditService.h"
#include "DeviceModel/ui/MenuBuilder.h"
#include "framework/foundation/LanguageSupport.h"
#include "framework/foundation/ProcessObjects.h"
#include "tests/support/FakeUser.h"
#include "tests/support/MockOperations.h"
#include "tests/support/Parsed.h"
#include "tests/support/RecordingNotification.h"
#include "tests/support/RecordingServices.h"

// The values that a selection finds in a document, with "|" between them.
inline std::string Values(const _bstr_t& xml, const wchar_t* selection)
{
    std::string values;
    const char* separator = "";
    // std::exchange hands out the old separator and leaves "|" for the next node, so nodes "a" and
    // "b" give "a|b" with nothing at either end.
    for (const IXMLDOMNodePtr& node : SelectNodes(LoadXml(xml), selection))
        values += std::exchange(separator, "|") + Text(GetNodeValue(node));
    return values;
}

// A method as far as a page shows it.
struct CShownMethod : IMethod
{
    _bstr_t GetLabel() const override { return L"calibrate"; }
    _bstr_t GetHelp() const override { return help; }
    // Derived from the text itself, so a test sets only buttonText and the two answers cannot
    // contradict each other. HasIcon follows icon in the same way.
    bool HasButtonText() const override { return buttonText.length(); }
    _bstr_t GetButtonText() const override { return buttonText; }
    bool HasIcon() const override { return icon.length(); }
    _bstr_t GetIcon() const override { return icon; }
    bool GetOptionFlag() const override { return hasButton; }

    // A call without an expectation gets gmock's default result, such as false, zero or a null
    // pointer, and a warning, because the fixture holds this type without NiceMock.
    MOCK_METHOD(_bstr_t, Run, (const _bstr_t&, const _bstr_t&, IMethod*), (override));
    MOCK_METHOD(void, Abort, (), (override));
    MOCK_METHOD(void, SetResponse, (const _bstr_t&), (override));
    MOCK_METHOD(bool, WasCancelled, (), (const, override));
    MOCK_METHOD(void, PrepareRun, (), (override));
    MOCK_METHOD(_bstr_t, GetPageText, (), (const, override));
    MOCK_METHOD(BuiltInResult, AddAbortMethod, (IMethod&), (override));
    MOCK_METHOD(bool, HasAbortMethods, (), (const, override));
    MOCK_METHOD(IMethod*, GetActiveAbortMethod, (), (const, override));
    MOCK_METHOD(IMethod*, GetCallingMethod, (), (const, override));
    MOCK_METHOD(bool, IsRunAsAbortMethod, (), (const, override));
    MOCK_METHOD(void, SetRunAsAbortMethod, (bool), (override));
    MOCK_METHOD(DWORD, GetId, (), (const, override));
    MOCK_METHOD(_bstr_t, GetName, (), (const, override));
    MOCK_METHOD(void, SetLabel, (const _bstr_t&), (override));
    MOCK_METHOD(void, SetHelp, (const _bstr_t&), (override));
    MOCK_METHOD(void, SetButtonText, (const _bstr_t&), (override));
    MOCK_METHOD(void, SetIcon, (const _bstr_t&), (override));
    MOCK_METHOD(void, SetOptionFlag, (bool), (override));
    MOCK_METHOD(bool, GetShowStartScreen, (), (const, override));
    MOCK_METHOD(void, SetShowStartScreen, (bool), (override));

    _bstr_t help, buttonText, icon;
    bool hasButton = true;
};

// A parameter that is not primitive and takes no value.
template <class Base>
class CWithoutValue : public Base
{
public:
    explicit CWithoutValue(ParameterID id) : Base(Data, id) {}

    // Leaves the error text untouched and reports false. The hook runs first, so a test can note
    // the call or change something in the middle of it.
    bool SetFromEngineeringValue(const _bstr_t&, _bstr_t&) override
    {
        // Calling an empty std::function throws, so a parameter without a hook has to skip it.
        if (onSet) onSet();
        return false;
    }

    void SetRawValue(std::span<const BYTE>) override {}
    // Size, raw value, wrapper and data pointer have to agree that there are no octets; a size
    // above zero would invite reading through the null pointer.
    size_t GetRawSize() const override { return 0; }
    std::span<const BYTE> GetRawValue() const override { return {}; }
    CValueWrapper* GetValueWrapper() const override { return nullptr; }
    const BYTE* GetValueData() const override { return nullptr; }
    _bstr_t GetEngineeringValue() const override { return L""; }
    _bstr_t GetUnitText() const override { return L""; }

    std::function<void()> onSet;

private:
    // Static, because it is handed to the constructor of Base, which runs before ordinary members
    // of this class are initialised.
    static constexpr ParameterData Data = {};
};

struct CPicture : CWithoutValue<CImageParameter>
{
    using CWithoutValue::CWithoutValue;
    // A text key, for which the fixture sets the path of a bitmap.
    _bstr_t GetImagePath() const override { return L"picture"; }
};

struct CDirectionArray : CWithoutValue<CHARTIndexArray>
{
    using CWithoutValue::CWithoutValue;
    std::vector<ArrayElement> GetArrayElements() const override
    {
        // 40000 fits an unsigned 16-bit index but not a signed one, where the same bits would read
        // as -25536.
        return {
            {3,     L"opens"},
            {40000, L"shuts"}
        };
    }
};

// An index into the array with the id ArrayId. A test that wants the array found has to add a
// CDirectionArray under that very id.
struct CDirectionIndex : CParameterWith<CUInt16ValueWrapper, CIndexParameter>
{
    static constexpr ParameterID ArrayId = 1000;
    static constexpr ParameterData Data = {.type = EIndex16};

    CDirectionIndex(ParameterID id, IVirtualMemory& store) : CParameterWith(Data, id, store) {}
    ParameterID GetIndexArrayId() const override { return ArrayId; }
    bool SetFromEngineeringValue(const _bstr_t&, _bstr_t&) override { return false; }
};

// Always 5 March 2013.
struct CDateValue : CValueWrapper
{
    CDateValue(const ParameterData& data, ParameterID id, IVirtualMemory& store)
        : CValueWrapper(data.type, 3, id, store)
    {
    }
    _bstr_t ToString() const override { return L"5.3.2013"; }
    // The parts have to match ToString: 2013, 3 and otherwise 5. None of them is read from the
    // store, so writing to the value does not change the date.
    double GetNumber(NumberAccess part) const override
    {
        return part == AsYear ? 2013 : part == AsMonth ? 3 : 5;
    }
};

// The value type is a template argument, so the same fixed date can be tried under several types.
template <EValueType Type>
struct CDate : CParameterWith<CDateValue>
{
    static constexpr ParameterData Data = {.type = Type};

    CDate(ParameterID id, IVirtualMemory& store) : CParameterWith(Data, id, store) {}
    bool SetFromEngineeringValue(const _bstr_t&, _bstr_t&) override { return false; }
};

// Two empty data sets, a method "Calibrate" and a few texts, with a UI service on them.
class CUITest : public testing::Test
{
protected:
    static constexpr DWORD CalibrateId = 77;
    static constexpr CPossibleEnumValue Directions[] = {
        {4, L"opens", L"opens_help", 7},
        {8, L"shuts", L"",           0},
    };
    static constexpr ParameterData Travel = {
        .name = L"TRAVEL",
        .type = EUInt8,
        .labelKey = L"travel",
        .range = CNumericRange{0, 100},
        .defaultValue = 50
    };

    CUITest()
    {
        // The file is loaded before the fixture's own texts are set, so that these are put on top
        // of what it holds.
        GetLanguageSupport().SetLanguageFromFile(L"NLS\\Language.xml", L"1033", false);
        constexpr std::pair<const wchar_t*, const wchar_t*> texts[] = {
            {L"travel",      L"Travel"       },
            {L"travel_help", L"How far"      },
            {L"percent",     L"%"            },
            {L"opens",       L"Opens"        },
            {L"opens_help",  L"With air"     },
            {L"shuts",       L"Shuts"        },
            {L"calibrate",   L"Calibration"  },
            {L"picture",     L"C:\\Valve.bmp"},
        };
        for (const auto& [key, text] : texts) GetLanguageSupport().SetText(key, text);

        m_services.GetNameLookup()->AddName(CalibrateId, L"Calibrate");
        // Goes from name to id and compares the id, so the name has to be registered above.
        // "Calibrate" gives m_method, which the fixture keeps; a name with another id gives null.
        ON_CALL(m_operations, GetMethodByName)
            .WillByDefault(
                [this](const _bstr_t& name) {
                    return m_services.GetNameLookup()->GetIDForName(name) == CalibrateId ? &m_method
                                                                                         : nullptr;
                });
        m_service.SetCustomBuilderValue(NoAgeLimit);
    }

    // In both data sets; gives the online one.
    CPrimitiveParameter& Create(ParameterID id, const ParameterData& data)
    {
        // Makes two separate objects with the same id. A change to the returned one does not touch
        // its offline counterpart, which a test has to fetch from m_offline.
        CParameterFactory(&m_offline, nullptr).CreateParameter(id, data);
        return *CParameterFactory(&m_online, nullptr).CreateParameter(id, data);
    }
    CPicture& CreatePicture(ParameterID id)
    {
        // The data set takes ownership, so the parameter is fetched again by its id. The cast is
        // unchecked: the id must not be in use in m_online already.
        m_online.AddParameter(std::make_unique<CPicture>(id));
        return static_cast<CPicture&>(*m_online.GetParameter(id));
    }
    // Of a type that no factory makes; only in the online data set.
    template <class Parameter>
    Parameter& CreateOnline(ParameterID id)
    {
        // The type needs a constructor that takes an id and a store, as CDirectionIndex and CDate
        // have. CPicture and CDirectionArray take an id alone and do not fit here.
        m_online.AddParameter(std::make_unique<Parameter>(id, m_online));
        return static_cast<Parameter&>(*m_online.GetParameter(id));
    }
    static void SetAge(CParameterBase& parameter, ULONGLONG seconds)
    {
        // Time stamps count 1000 to the second, so an age of 60 sets the stamp back by 60000. The
        // arithmetic is unsigned: an age beyond the start of the clock would wrap round to a huge
        // stamp.
        parameter.SetTimeStamp(CParameterBase::GetCurrentTime() - 1000 * seconds);
    }

    CRecordingServices m_services;
    CRecordingNotification m_frame;
    // Is given the services and the frame, which therefore stand above it.
    CAuditService m_audit{m_services, m_frame};
    CShownMethod m_method;
    testing::NiceMock<CMockOperations> m_operations;
    CFakeUser m_user;
    CVirtualMemory m_offline{nullptr, nullptr, L"Offline", false};
    CVirtualMemory m_online{nullptr, nullptr, L"Online", true};
    CParameters m_parameters;
    // Its initialiser calls RegisterDataSets, which uses both data sets and m_parameters. They
    // have to be declared above, or they would be used before they are constructed. m_service is
    // built from the environment and comes after it.
    const UIEnvironment m_environment{RegisterDataSets(), &m_services, &m_audit, &m_frame, &m_operations};
    CMenuBuilder m_service{m_environment};

private:
    IParameters* RegisterDataSets()
    {
        // Only addresses are registered. Members are destroyed in reverse order, so m_parameters
        // goes before the data sets it points to.
        m_parameters.Register(&m_offline, OfflineDataSet);
        m_parameters.Register(&m_online, OnlineDataSet);
        m_parameters.Select(OnlineDataSet);
        return &m_parameters;
    }
};

#include "tests/endurance/AnyCall.h"

#include <algorithm>
#include <climits>
#include <deque>

#include "DtmSpecific/ids/ParameterIds.h"
#include "bench/frame/Frame.h"
#include "framework/foundation/EditSession.h"
#include "platform/com/Dispatch.h"
#include "tests/support/Text.h"

namespace
{
const IID Interfaces[] = {
    __uuidof(IDtm),
    __uuidof(IDtmActiveXInformation),
    __uuidof(IDtmInformation),
    __uuidof(IDtmInformation2),
    __uuidof(IDtmParameter),
    __uuidof(IDtmDocumentation),
    __uuidof(IDtmChannel),
    __uuidof(IFdtEvents),
    __uuidof(IFdtCommunicationEvents),
    __uuidof(IDTMBaseServices),
    __uuidof(IParameterAccess),
    __uuidof(IMethodInteraction),
    __uuidof(IUserInteraction),
    __uuidof(IObserveUIAccess),
    __uuidof(IDataAccess),
    __uuidof(IFdtChannelCollection),
    __uuidof(IDtmActiveXControl),
};

// Most come in pairs, and the caller would owe the other half. A DTM that gets a wrong frame speaks to
// nobody.
constexpr const wchar_t* LeftOut[] = {L"LockDataSet", L"UnlockDataSet", L"RegisterActiveXControl",
                                      L"UnregisterActiveXControl", L"Environment"};

constexpr const wchar_t* Nonsense[] = {
    L"",     L" ",    L"0",      L"-1", L"4294967296", L"<", L"<FDT/>", L"<FDT xmlns='x'><a></FDT>",
    L"&#0;", L"%s%n", L"'\"]//",
};

constexpr long Numbers[] = {0, 1, 2, 3, -1, 8, 1000, 1033, 1031, 999999, LONG_MAX, LONG_MIN};

constexpr VARTYPE Pointer = sizeof(void*) == 8 ? VT_I8 : VT_I4;

// An argument of a call, and the room for what comes back.
struct Argument
{
    VARTYPE type = Pointer;
    _variant_t value;
    _bstr_t text;
    _variant_t answer;
    BSTR answeredText = nullptr;
    IUnknown* answeredObject = nullptr;
    LONGLONG answeredNumber = 0;
};

class CCall
{
public:
    CCall(const IUnknownPtr& object, const ITypeInfoPtr& info, UINT index, CArguments& arguments, CDice& dice)
        : m_object(object), m_info(info), m_arguments(arguments), m_dice(dice)
    {
        _com_util::CheckError(m_info->GetFuncDesc(index, &m_function));
        UINT count = 0;
        BSTR names[16] = {};
        m_info->GetNames(m_function->memid, names, 16, &count);
        for (UINT i = 0; i < count; ++i) m_names.push_back(_bstr_t(names[i], false));
        m_names.resize(m_function->cParams + 1);
    }
    ~CCall() { m_info->ReleaseFuncDesc(m_function); }

    _bstr_t GetName() const { return m_names.front(); }

    std::string Make()
    {
        std::string text = Text(GetName()) + "(";
        for (SHORT i = 0; i < m_function->cParams; ++i)
        {
            if (i) text += ", ";
            text += Fill(Text(m_names[i + 1]), m_function->lprgelemdescParam[i]);
        }
        std::vector<VARTYPE> types;
        std::vector<VARIANTARG*> values;
        for (Argument& argument : m_values)
        {
            types.push_back(argument.type);
            values.push_back(&argument.value);
        }
        _variant_t result;
        _com_util::CheckError(DispCallFunc(m_object, m_function->oVft, CC_STDCALL, VT_ERROR, types.size(),
                                           types.data(), values.data(), &result));
        char code[32];
        snprintf(code, sizeof code, ") -> %lx, %lld", result.scode,
                 m_values.empty() ? 0 : m_values.back().answeredNumber);
        TakeAnswers();
        return text + code;
    }

private:
    std::string Fill(const std::string& name, const ELEMDESC& parameter)
    {
        Argument& argument = m_values.emplace_back();
        if (parameter.paramdesc.wParamFlags & PARAMFLAG_FOUT)
            return FillAnswer(argument, *parameter.tdesc.lptdesc);

        argument.value.vt = Pointer;
        switch (parameter.tdesc.vt)
        {
        case VT_BSTR:
            argument.text = m_arguments.PickText(name, m_dice);
            argument.value.byref = argument.text.GetBSTR();
            return Shorten(Text(argument.text));
        case VT_I4:
        case VT_UI4:
        case VT_INT:
            argument.type = VT_I4;
            argument.value.lVal = m_arguments.PickNumber(name, m_dice);
            return std::to_string(argument.value.lVal);
        case VT_BOOL:
            argument.value.boolVal =
                m_dice.Pick(std::initializer_list<VARIANT_BOOL>{VARIANT_TRUE, VARIANT_FALSE, 1});
            return std::to_string(argument.value.boolVal);
        case VT_VARIANT:
            argument.type = VT_VARIANT;
            argument.value = m_dice.Hits(50) ? _variant_t(m_dice.Pick(Numbers))
                                             : _variant_t(m_arguments.PickText(name, m_dice));
            return "variant";
        default:  // an interface
            return FillObject(argument, parameter.tdesc);
        }
    }

    std::string FillObject(Argument& argument, const TYPEDESC& type)
    {
        IID id = __uuidof(IUnknown);
        ITypeInfoPtr info;
        TYPEATTR* attributes = nullptr;
        if (type.vt == VT_PTR && type.lptdesc->vt == VT_USERDEFINED &&
            SUCCEEDED(m_info->GetRefTypeInfo(type.lptdesc->hreftype, &info)) &&
            SUCCEEDED(info->GetTypeAttr(&attributes)))
        {
            id = attributes->guid;
            info->ReleaseTypeAttr(attributes);
        }
        const IUnknownPtr object = m_dice.Pick(m_arguments.objects);
        if (object) object->QueryInterface(id, reinterpret_cast<void**>(&argument.answeredObject));
        argument.value.byref = argument.answeredObject;
        return argument.answeredObject ? "object" : "null";
    }

    std::string FillAnswer(Argument& argument, const TYPEDESC& type)
    {
        constexpr unsigned ForgottenPointers = 3;  // percent

        void* room = &argument.answeredNumber;
        if (type.vt == VT_BSTR) room = &argument.answeredText;
        if (type.vt == VT_VARIANT) room = &argument.answer;
        if (type.vt == VT_PTR || type.vt == VT_UNKNOWN) room = &argument.answeredObject;
        if (m_dice.Hits(ForgottenPointers)) room = nullptr;
        argument.value.vt = Pointer;
        argument.value.byref = room;
        return room ? "&" : "null";
    }

    void TakeAnswers()
    {
        for (Argument& argument : m_values)
        {
            const IUnknownPtr object(argument.answeredObject, false);
            m_arguments.Keep(_bstr_t(argument.answeredText, false), m_dice);
            if (argument.type != VT_VARIANT) argument.value.vt = VT_EMPTY;
        }
    }

    static std::string Shorten(std::string text)
    {
        constexpr size_t Longest = 60;
        if (text.size() > Longest) text.replace(Longest, text.npos, "...");
        return "\"" + text + "\"";
    }

    const IUnknownPtr m_object;
    const ITypeInfoPtr m_info;
    CArguments& m_arguments;
    CDice& m_dice;
    FUNCDESC* m_function = nullptr;
    std::vector<_bstr_t> m_names;
    std::deque<Argument> m_values;
};

// The one of a dual interface that has the methods as they stand in its table.
ITypeInfoPtr LoadMethods(const IID& id)
{
    constexpr UINT InterfaceOfDual = static_cast<UINT>(-1);
    const ITypeInfoPtr info = LoadTypeInfo(id);
    ITypeInfoPtr methods;
    HREFTYPE reference = 0;
    if (info && SUCCEEDED(info->GetRefTypeOfImplType(InterfaceOfDual, &reference)))
        info->GetRefTypeInfo(reference, &methods);
    return methods ? methods : info;
}
}  // namespace

CArguments::CArguments(const _bstr_t& systemTag)
    : m_fitting{
          {"systemTag",       systemTag                                                    },
          {"userInformation", Bench::WriteUserInformation("planningEngineer")              },
          {"userInformation", Bench::WriteUserInformation("observer")                      },
          {"userInformation", Bench::WriteUserInformation("maintenance")                   },
          {"functionCall",    Bench::WriteFunctionCall(3)                                  },
          {"functionCall",    Bench::WriteFunctionCall(10)                                 },
          {"functionCall",    Bench::WriteFunctionCall(200)                                },
          {"functionCall",    Bench::WriteFunctionCall(12345)                              },
          {"parameterPath",   L"FDT"                                                       },
          {"progId",          OnlineControlProgId                                          },
          {"requesterKey",    OnlineControlProgId                                          },
          {"invokeId",        L"Control-1"                                                 },
          {"name",            L"IsIdentityCheckNeeded"                                     },
          {"value",           L"70000"                                                     },
          {"value",           L"1"                                                         },
          {"methodName",      L"DiagBlock__METHOD__clear_stick_slip_count_method"          },
          {"listOfControls",  L"<ListOfControls><Control tag='18022400'/></ListOfControls>"},
}
{
    for (const wchar_t* text : Nonsense) m_texts.push_back(text);
    m_texts.push_back(_bstr_t());  // no text at all
    m_texts.push_back(std::wstring(100000, L'x').c_str());
    for (const auto& [name, text] : m_fitting) m_texts.push_back(text);
}

_bstr_t CArguments::PickText(const std::string& name, CDice& dice) const
{
    std::vector<_bstr_t> fitting;
    for (const auto& [argument, text] : m_fitting)
        if (argument == name) fitting.push_back(text);
    return dice.Pick(!fitting.empty() && dice.Hits(70) ? fitting : m_texts);
}

long CArguments::PickNumber(const std::string& name, CDice& dice) const
{
    constexpr long Ids[] = {Ids::AOTB::TEMP, Ids::AOTB::FINAL_VALUE_CUTOFF_HI,
                            Ids::DIAG::SHUT_OFF_COUNT_THRESHOLD, Ids::DIAG::MODE_BLK_TARGET};
    if (dice.Hits(20)) return dice.Pick(Numbers);
    if (name == "uiMode") return UIModeOnline;
    if (name == "parameterId") return dice.Pick(Ids);
    if (name == "requestType") return static_cast<long>(dice.Below(30));
    return dice.Pick(Numbers);
}

void CArguments::Keep(const _bstr_t& text, CDice& dice)
{
    constexpr size_t Most = 100;
    if (!text.length()) return;
    if (m_texts.size() < Most)
        m_texts.push_back(text);
    else
        m_texts[Most - 1 - dice.Below(Most / 2)] = text;
}

std::string CallAnything(const IUnknownPtr& object, CArguments& arguments, CDice& dice)
{
    std::vector<std::pair<ITypeInfoPtr, IUnknownPtr>> served;
    for (const IID& id : Interfaces)
        if (IUnknownPtr found; SUCCEEDED(object->QueryInterface(id, reinterpret_cast<void**>(&found))))
            served.emplace_back(LoadMethods(id), found);
    const auto& [info, target] = dice.Pick(served);

    TYPEATTR* attributes = nullptr;
    _com_util::CheckError(info->GetTypeAttr(&attributes));
    const UINT count = attributes->cFuncs;
    info->ReleaseTypeAttr(attributes);

    CCall call(target, info, dice.Below(count), arguments, dice);
    if (std::ranges::any_of(LeftOut, [&](const wchar_t* name) { return call.GetName() == _bstr_t(name); }))
        return "nothing";
    return call.Make();
}

/*
 * Runs the parameter initialiser on a store and checks what it leaves there: layout, starting
 * values, relations to units and scales, text keys, and the names shown in messages and in the
 * audit trail. The fixture fills a new offline store for each test, so a test may change a value
 * without disturbing the others. Two tests fill stores of their own, one that fails part of the
 * way and one with services that collect names. Tests that compare or look up texts load the
 * language file first.
 */
#include <fstream>
#include <gmock/gmock.h>
#include <iomanip>
#include <map>
#include <set>
#include <sstream>

#include "DeviceModel/parameters/EnumParameter.h"
#include "DeviceModel/parameters/NumericParameter.h"
#include "DeviceModel/parameters/VirtualMemory.h"
#include "DtmSpecific/blocks/DeviceIdentity.h"
#include "DtmSpecific/blocks/ParameterInitializer.h"
#include "DtmSpecific/ids/ParameterIds.h"
#include "framework/foundation/BaseException.h"
#include "framework/foundation/LanguageSupport.h"
#include "framework/foundation/ProcessObjects.h"
#include "tests/support/ProcessLog.h"
#include "tests/support/RecordingServices.h"
#include "tests/support/Text.h"

using testing::AllOf;
using testing::HasSubstr;

namespace
{
class Parameters : public testing::Test
{
protected:
    Parameters() { CParameterInitializerCustom(&store, nullptr, nullptr).Initialize(); }

    // The result is dereferenced without a check, so the id has to be one that the tables create.
    CPrimitiveParameter& Get(ParameterID id) const { return *store.GetPrimitiveParameter(id); }

    // As StoredLayout.txt has it: offset, id, name and octets.
    std::string Describe(ParameterID id) const
    {
        const std::wstring name = Get(id).GetName().GetBSTR();
        const CValueWrapper& value = *Get(id).GetValueWrapper();

        std::ostringstream text;
        // Written before the stream is switched to hexadecimal and zero filling, so the offset is
        // decimal and padded with spaces. An octet 0x0A at offset 12, with id 0x01102000 and name
        // X, gives "  12 01102000 X 0A".
        text << std::setw(4) << value.GetDataPointer() - store.GetImage(MainImage)->GetData() << ' ';
        text << std::hex << std::uppercase << std::setfill('0') << std::setw(8) << id << ' ';
        // Copies character by character, which suits names in plain ASCII.
        text << std::string(name.begin(), name.end()) << ' ';
        // The plus turns the octet into an int, as a BYTE would be printed as a character. The
        // width holds for one output only and is set again for each octet, while base and filling
        // stay.
        for (size_t i = 0; i < value.GetSize(); ++i) text << std::setw(2) << +value.GetDataPointer()[i];
        return text.str();
    }

    CVirtualMemory store{nullptr, nullptr, L"OfflineParameters", false};
};

// Fails when a certain parameter is added.
class CFailingStore : public CVirtualMemory
{
public:
    explicit CFailingStore(ParameterID id)
        : CVirtualMemory(nullptr, nullptr, L"OfflineParameters", false), m_id(id)
    {
    }
    void AddParameter(std::unique_ptr<CParameterBase> parameter) override
    {
        // Thrown before the parameter is passed on, so the store never has it, and the unique_ptr
        // frees it on the way out. Other ids take the normal path.
        if (parameter->GetId() == m_id) throw CBaseException("CFailingStore::AddParameter", ErrorOutOfMemory);
        CVirtualMemory::AddParameter(std::move(parameter));
    }

private:
    const ParameterID m_id;
};
}  // namespace

TEST_F(Parameters, HaveTheStoredLayout)
{
    std::ifstream layout("tests/DtmSpecific/blocks/StoredLayout.txt");
    std::string line;
    // Skips the heading, so that the next line read belongs to the first parameter.
    getline(layout, line);  // what the file is
    // The file has that value, whoever the maker is.
    Get(0x0316B000).GetValueWrapper()->SetUInt32(0x7E0500);

    // The ids have to come in the order of the lines, so a parameter that is added, removed or
    // moved shows up here, even where its value is the same.
    for (ParameterID id : store.GetParameterIds())
    {
        // Ends the test when the file runs out. Going on would compare the remaining parameters
        // with a stale line.
        ASSERT_TRUE(getline(layout, line)) << std::hex << id;
        EXPECT_EQ(Describe(id), line);
    }
    // A line left over belongs to a parameter that the tables did not create.
    EXPECT_FALSE(getline(layout, line)) << "missing: " << line;
    EXPECT_TRUE(HasStoredLayout(store));
}

// An exception in one table ends that table only: what came before it stays, what would have
// followed in the same table is absent, and later blocks are still created. The incomplete result
// has to be recognised by HasStoredLayout and the cause found in the log.
TEST_F(Parameters, AFailedTableIsNoticed)
{
    // Empties the log, since an older entry could otherwise satisfy the search at the end.
    CProcessLog::Get().Take();
    CFailingStore incomplete(0x03106000);
    CParameterInitializerCustom(&incomplete, nullptr, nullptr).Initialize();
    EXPECT_TRUE(incomplete.HasParameter(0x03105072));
    EXPECT_FALSE(incomplete.HasParameter(0x0318A000));
    EXPECT_TRUE(incomplete.HasParameter(0x06105071)) << "the next blocks are created all the same";
    EXPECT_FALSE(HasStoredLayout(incomplete));
    EXPECT_THAT(CProcessLog::Get().Take(),
                AllOf(HasSubstr("CFFBlockParameterInitializer__resource_block_2::Initialize"),
                      HasSubstr("CFailingStore::AddParameter")));
}

TEST_F(Parameters, StartWithAllowedValues)
{
    for (ParameterID id : store.GetParameterIds())
    {
        // The cast gives null for a parameter that is not numeric, such as a choice, and that one
        // is passed over.
        const auto* number = dynamic_cast<CNumericParameter*>(&Get(id));
        if (!number || id == 0x0214E000 || id == 0x02156000)
            continue;  // thresholds below zero, which start at 1

        _bstr_t error;
        EXPECT_TRUE(number->CheckValidity(error)) << std::hex << id;
    }
}

TEST_F(Parameters, ValuesFollowTheirUnit)
{
    struct Case
    {
        const char* name;
        // The parameter that holds the unit; count and last describe the list of values related to
        // it, in the order of that list.
        ParameterID unit;
        size_t count;
        ParameterID last;
    };
    const Case cases[] = {
        {"AO, PV_SCALE",    0x0518E012, 11, 0x051C7000},
        {"AO, XD_SCALE",    0x051C2012, 4,  0x051C1080},
        {"PID 1, PV_SCALE", 0x0418E012, 23, 0x041C000F},
        {"PID 2, PV_SCALE", 0x0618E012, 23, 0x061C000F},
        {"PID 2, FF_SCALE", 0x061AC012, 3,  0x061AC011},
    };
    for (const Case& c : cases)
    {
        SCOPED_TRACE(c.name);
        const std::vector<CPrimitiveParameter*>& values = Get(c.unit).GetRelatedParameters();
        // Has to stop the test on a wrong count, because back() on an empty list is undefined.
        ASSERT_EQ(values.size(), c.count);
        EXPECT_EQ(values.back()->GetId(), c.last);
        // The relation is kept at both ends: the unit lists the value, and the value points back
        // to the unit.
        for (const CPrimitiveParameter* value : values) EXPECT_EQ(value->GetUnitRelation(), &Get(c.unit));
    }
    EXPECT_EQ(Get(0x0110D00F).GetUnitRelation(), &Get(0x0110E012));
}

TEST_F(Parameters, AreMeasuredInAScale)
{
    using namespace Ids;
    // The order counts, as the vectors are compared element by element: unit, upper end, lower
    // end.
    const std::vector<ParameterID> outputScale{AO::PV_SCALE_UNITS_INDEX, AO::PV_SCALE_EU_100,
                                               AO::PV_SCALE_EU_0};
    const std::vector<ParameterID> transducerScale{AO::XD_SCALE_UNITS_INDEX, AO::XD_SCALE_EU_100,
                                                   AO::XD_SCALE_EU_0};
    struct Case
    {
        const char* name;
        ParameterID value;
        std::vector<ParameterID> scale;
    };
    // A value has the whole scale, an end of a scale has only the unit, and the unit, the decimals
    // and a percentage have none. An end that listed itself or its opposite would fail here.
    const Case cases[] = {
        {"set point",               AO::SP_VALUE,             outputScale                                   },
        {"rate, with its own text", AO::SP_RATE_UP,           outputScale                                   },
        {"output",                  AO::OUT_VALUE,            transducerScale                               },
        {"end of a scale",          AO::PV_SCALE_EU_0,        {AO::PV_SCALE_UNITS_INDEX}                    },
        {"end that shows no unit",  AO::XD_SCALE_EU_100,      {AO::XD_SCALE_UNITS_INDEX}                    },
        {"second PID, feedforward",
         PID2::FF_VAL_VALUE,
         {PID2::FF_SCALE_UNITS_INDEX, PID2::FF_SCALE_EU_100, PID2::FF_SCALE_EU_0}                           },
        {"transducer",
         AOTB::FINAL_VALUE_VALUE,
         {AOTB::FINAL_VALUE_RANGE_UNITS_INDEX, AOTB::FINAL_VALUE_RANGE_EU_100, AOTB::FINAL_VALUE_RANGE_EU_0}},
        {"unit",                    AO::PV_SCALE_UNITS_INDEX, {}                                            },
        {"decimals",                AO::PV_SCALE_DECIMAL,     {}                                            },
        {"percent of a scale",      PID1::ALARM_HYS,          {}                                            },
    };
    for (const Case& c : cases)
    {
        SCOPED_TRACE(c.name);
        std::vector<ParameterID> scale;
        for (const CPrimitiveParameter* member : Get(c.value).GetScale()) scale.push_back(member->GetId());
        EXPECT_EQ(scale, c.scale);
    }
    // A scale does not imply a unit relation: this parameter has the three scale members above and
    // still no related unit.
    EXPECT_FALSE(Get(AO::SP_RATE_UP).HasUnitRelation()) << "it can be read without";

    for (const ParameterID id : store.GetParameterIds())
        for (const CPrimitiveParameter* member : Get(id).GetScale())
        {
            const bool isWritable = member->GetHandling() == ParameterHandlingBoth;
            // The higher user word is written first, so a writable scale member needs a strictly
            // higher one than its value: with 5 for the value, 6 passes and 5 fails. Members that
            // cannot be written are exempt.
            EXPECT_TRUE(!isWritable || member->GetUserWord() > Get(id).GetUserWord())
                << std::hex << id << " is written before its scale";
        }
    EXPECT_GT(Get(AOTB::ACTUATOR_SIZE).GetUserWord(), Get(AO::PV_SCALE_UNITS_INDEX).GetUserWord());
}

TEST_F(Parameters, TakeMoreDecimalsWhereTheUnitCanBeChosenAndInTheTuning)
{
    // A non-empty edit format is the sign of more decimals. The cast to a reference throws for a
    // parameter that is not numeric, so a wrong id in the lists cannot pass unnoticed.
    const auto takesMore = [this](ParameterID id)
    { return dynamic_cast<CNumericParameter&>(Get(id)).GetEditFormat().length() > 0; };
    for (const ParameterID id : {Ids::AO::SP_VALUE, Ids::AO::PV_SCALE_EU_100, Ids::AO::SP_RATE_DN,
                                 Ids::PID2::HI_LIM, Ids::PID1::PV_FTIME, Ids::PID1::GAIN, Ids::PID1::RESET,
                                 Ids::PID1::BAL_TIME, Ids::PID1::RATE, Ids::PID1::FF_GAIN, Ids::PID2::GAIN})
        EXPECT_TRUE(takesMore(id)) << std::hex << id;
    for (const ParameterID id :
         {Ids::AO::XD_SCALE_EU_100, Ids::AO::FSTATE_TIME, Ids::AOTB::FINAL_VALUE_VALUE})
        EXPECT_FALSE(takesMore(id)) << std::hex << id;
}

TEST_F(Parameters, NamesMeanTheFirstParameterThatHasThem)
{
    CRecordingServices services;
    // Needs its own store with services, because the fixture passes none and so has no lookup to
    // ask. The services are declared first and outlive the store.
    CVirtualMemory online(nullptr, &services, L"OnlineParameters", true);
    CParameterInitializerCustom(&online, &services, nullptr).Initialize();
    // Where several parameters share a name, the lookup has to keep the id that was added first. A
    // change in the order of the tables can change the answer.
    EXPECT_EQ(services.GetNameLookup()->GetIDForName(L"STATUS"), 0x0110D00E);
    EXPECT_EQ(services.GetNameLookup()->GetIDForName(L"SOFTWARE_REV"), 0x03189000);
}

TEST_F(Parameters, MakerIsTheRegisteredOne)
{
    const auto& maker = dynamic_cast<CEnumParameter&>(Get(0x0316B000));
    wchar_t key[20];
    // Six hexadecimal digits with leading zeros: a number of 0x12 would give "mfr_id_000012". Even
    // eight digits fit the buffer with the terminating null.
    swprintf(key, std::size(key), L"mfr_id_%06X", static_cast<unsigned>(ManufacturerId));
    EXPECT_EQ(maker.GetValueWrapper()->GetUInt32(), ManufacturerId);
    EXPECT_EQ(maker.GetCurrentDescription(), _bstr_t(key));
}

// Most keys say whose text it is, and for which value: "VALVE_ACTION_Label", "VALVE_ACTION_1_EnumDescr".
TEST_F(Parameters, AreDescribedByTheirOwnTexts)
{
    // Collected in full beforehand, because a label may carry the name of a parameter that comes
    // later.
    std::set<std::string> names;
    for (const ParameterID id : store.GetParameterIds()) names.insert(Text(Get(id).GetName()));

    for (const ParameterID id : store.GetParameterIds())
    {
        const std::string name = Text(Get(id).GetName());
        std::string label = Text(Get(id).GetLabel());
        std::ranges::transform(label, label.begin(), toupper);
        // "VALVE_ACTION_Label" has become "VALVE_ACTION_LABEL", which leaves "VALVE_ACTION".
        // Without "_LABEL" the whole key is kept, as find gives npos.
        const std::string owner = label.substr(0, label.find("_LABEL"));
        const bool sharesLabel = id == Ids::RB::SOFTWARE_REV_STRING;
        // A label is wrong only when it names another existing parameter. One that names none is
        // taken as a shared text.
        EXPECT_TRUE(owner == name || !names.contains(owner) || sharesLabel) << name << " has " << label;

        const auto* choices = dynamic_cast<const CChoiceParameter*>(&Get(id));
        if (!choices) continue;
        for (const CPossibleEnumValue& choice : choices->GetPossibleValues())
        {
            const std::string key = Text(_bstr_t(choice.descriptionKey));
            const std::string value = std::to_string(choice.value);
            // The underscore after the value keeps 1 apart from 10: "VALVE_ACTION_10_EnumDescr"
            // does not begin with "VALVE_ACTION_1_". A unit code has to match to its end for the
            // same reason.
            const bool isOwn = key.starts_with(name + "_" + value + "_") || key == "unit_code_" + value;
            // Keys of neither form carry no owner or value to compare, so they pass.
            const bool isShared = !key.ends_with("EnumDescr") && !key.starts_with("unit_code_");
            EXPECT_TRUE(isOwn || isShared) << name << " has " << key << " for " << value;
        }
    }
}

TEST_F(Parameters, HaveTextsForAllTheirKeys)
{
    GetLanguageSupport().SetLanguageFromFile(L"NLS\\Language.xml", L"1033", false);
    // A text that starts with "##" counts as not found. An empty _bstr_t can convert to a null
    // pointer, which wcsncmp must not get, hence the empty literal.
    const auto expectText = [](const _bstr_t& text)
    { EXPECT_TRUE(wcsncmp(text.length() ? text : L"", L"##", 2) != 0) << static_cast<const wchar_t*>(text); };

    for (ParameterID id : store.GetParameterIds())
    {
        const CPrimitiveParameter& parameter = Get(id);
        if (parameter.GetLabel().length()) expectText(GetLanguageText(parameter.GetLabel()));
        if (parameter.GetHelp().length()) expectText(GetLanguageText(parameter.GetHelp()));
        // Already a text and not a key, so it is not looked up again.
        expectText(parameter.GetUnitText());

        const auto* choices = dynamic_cast<const CChoiceParameter*>(&parameter);
        if (!choices) continue;
        for (const CPossibleEnumValue& choice : choices->GetPossibleValues())
        {
            expectText(GetLanguageText(choice.descriptionKey));
            // Help is optional for a choice, whereas its description is looked up without
            // condition.
            if (!choice.helpKey.IsEmpty()) expectText(GetLanguageText(choice.helpKey));
        }
    }
}

// Neither a message nor the audit trail stands on a page, which would say what the value belongs to.
TEST_F(Parameters, AreToldApartInMessagesAndInTheAuditTrail)
{
    GetLanguageSupport().SetLanguageFromFile(L"NLS\\Language.xml", L"1033", false);
    // Clears the low 12 bits, so 0x0110506F and 0x01105073 both become 0x01105000 and may share a
    // text.
    constexpr ParameterID Object = 0xFFFFF000;  // it can have several forms
    for (const auto getText : {&CParameterBase::GetFullLabel, &CParameterBase::GetAuditName})
    {
        // Made anew for each of the two functions, as a full label may equal an audit name without
        // harm.
        std::map<std::string, ParameterID> objects;
        for (const ParameterID id : store.GetParameterIds())
        {
            const std::string text = Text((Get(id).*getText)());
            // try_emplace keeps the first object stored under a text and returns it, so a second
            // object with the same text fails. The first use of a text compares equal to itself.
            EXPECT_EQ(objects.try_emplace(text, id & Object).first->second, id & Object) << text;
        }
    }
}

TEST_F(Parameters, KeepTheirNameInTheAuditTrailWhereItIsEnough)
{
    GetLanguageSupport().SetLanguageFromFile(L"NLS\\Language.xml", L"1033", false);
    // The first three are bare names. Others get a group in front, without which GAIN of PID 1 and
    // of PID 2 would read the same.
    const std::pair<ParameterID, const char*> cases[] = {
        {Ids::DIAG::TEMP_THRESHOLD_HI,             "TEMP_THRESHOLD_HI"           },
        {Ids::AOTB::EPM_DUTY,                      "EPM_DUTY"                    },
        {Ids::AO::CHANNEL,                         "CHANNEL"                     },
        {Ids::AOTB::OUT14,                         "Output 14"                   },
        {Ids::AOTB::GE,                            "Tuning: GE"                  },
        {Ids::AOTB::FINAL_VALUE_VALUE,             "Set point: Value"            },
        {Ids::AOTB::FINAL_VALUE_RANGE_UNITS_INDEX, "Set point range: Unit"       },
        {Ids::AOTB::MODE_BLK_TARGET2,              "AO transducer: Target mode"  },
        {Ids::DIAG::STRATEGY,                      "Diagnostics: Strategy"       },
        {Ids::PID1::GAIN,                          "PID 1: Gain"                 },
        {Ids::PID2::GAIN,                          "PID 2: Gain"                 },
        {Ids::PID2::SP_VALUE,                      "PID 2: Set point (SP): Value"},
    };
    for (const auto& [id, name] : cases) EXPECT_EQ(Text(Get(id).GetAuditName()), name);
}

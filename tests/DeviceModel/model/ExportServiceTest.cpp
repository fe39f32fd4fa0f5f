/*
 * Exports parameter values as variables of a DTM parameter document and reads such variables back.
 * The same parameters exist in an offline and an online data set: the export takes its values from
 * the offline one, while reading writes into the selected one, here the online one, so the two
 * directions cannot be confused. Small helpers put the expected XML together from strings, and
 * both sides are parsed before they are compared. Reading also leaves an audit trail, which the
 * service writes through the audit service of the fixture.
 */
#include "DeviceModel/model/FFExportService.h"

#include <cfloat>
#include <cmath>

#include <gmock/gmock.h>

#include "DeviceModel/parameters/NumericParameter.h"
#include "DeviceModel/parameters/ParameterFactory.h"
#include "DeviceModel/parameters/Parameters.h"
#include "DeviceModel/services/AuditService.h"
#include "framework/documents/DTMParameterDocument.h"
#include "framework/dtm/AuditTrailEvent.h"
#include "framework/foundation/LanguageSupport.h"
#include "framework/foundation/XMLUtilities.h"
#include "tests/support/Failure.h"
#include "tests/support/Leaks.h"
#include "tests/support/Parsed.h"
#include "tests/support/RecordingNotification.h"
#include "tests/support/RecordingServices.h"

using namespace testing;

namespace
{
// Missing has no parameter in either data set; it stands for an id that was registered for export
// but leads nowhere.
enum Id : ParameterID
{
    Count = 1,
    Travel,
    Direction,
    Alarms,
    Options,
    Owner,
    Serial,
    Wide,
    Missing,
};

// Serves as a list of choices and also as a list of bits, since 1 and 2 are single bits; the value
// 3 then means both.
constexpr CPossibleEnumValue Choices[] = {
    {1, L"first" },
    {2, L"second"}
};
// The highest of 32 bits is 2147483648, too large for a signed 32-bit number, so an export that
// went through one would show it as negative.
constexpr CPossibleEnumValue Bits[] = {
    {1,          L"lowest" },
    {0x80000000, L"highest"}
};

// The status that an exported variable carries. Its writeAccess of '0' is also what makes a later
// reading of the same document skip the variable.
const _bstr_t ReadOnly = L"<fdt:StatusInformation readAccess='1' writeAccess='0'>"
                         L"<fdt:EnumeratorEntry index='0' name=''/></fdt:StatusInformation>";

_bstr_t Document(const _bstr_t& variables)
{
    return L"<FDT xmlns='x-schema:DTMParameterSchema.xml' xmlns:fdt='x-schema:FDTDataTypesSchema.xml'>"
           L"<DtmDevice><ExportedVariables><fdt:DtmVariables name='DTM Variables'>" +
           variables + L"</fdt:DtmVariables></ExportedVariables></DtmDevice></FDT>";
}

// The value and the rest go in as markup, so text in them has to be escaped already. The form
// holds the attributes of the Variant element and is empty for variables that are only read.
_bstr_t Variable(const _bstr_t& name, const _bstr_t& value, const _bstr_t& rest = L"",
                 const _bstr_t& form = L"")
{
    return L"<fdt:DtmVariable name='" + name + L"'><fdt:Value><fdt:Variant " + form + L">" + value +
           L"</fdt:Variant></fdt:Value>" + rest + L"</fdt:DtmVariable>";
}

_bstr_t Number(const _bstr_t& number)
{
    return L"<fdt:NumberData number='" + number + L"'/>";
}

_bstr_t Entry(const _bstr_t& index, const _bstr_t& name = L"")
{
    return L"<fdt:EnumeratorEntry index='" + index + L"' name='" + name + L"'/>";
}

_bstr_t In(const _bstr_t& element, const _bstr_t& content)
{
    return L"<fdt:" + element + L">" + content + L"</fdt:" + element + L">";
}

_bstr_t Limits(const _bstr_t& lower, const _bstr_t& upper)
{
    return In(L"Range", In(L"LowerRange", Number(lower)) + In(L"UpperRange", Number(upper)));
}

_bstr_t WriteAccess(const _bstr_t& value)
{
    return L"<fdt:StatusInformation writeAccess='" + value + L"'/>";
}

// Keeps two data sets with the same parameters and an export service that knows both. The
// parameters cover each form the export can write, and some that it cannot.
class ExportService : public Test
{
protected:
    ExportService()
    {
        // A range over all doubles restricts nothing, so COUNT is expected without any ranges,
        // while TRAVEL is expected with its 0 to 100.
        constexpr CNumericRange everything = {-DBL_MAX, DBL_MAX};
        constexpr CNumericRange percent = {0, 100};
        Add(Count, {.name = L"COUNT", .type = EUInt16, .range = everything, .defaultValue = 7});
        Add(Travel, {.name = L"TRAVEL", .type = EFloat, .unitKey = L"unit_code_1342", .range = percent});
        Add(Direction, {.name = L"ACTION", .type = EEnum8, .startsWithDefault = true, .choices = Choices});
        Add(Alarms, {.name = L"ALARMS", .type = EBitEnum32, .choices = Bits});
        Add(Options, {.name = L"OPTIONS", .type = EBitEnum16, .choices = Choices});
        Add(Owner, {.name = L"OWNER", .type = EAscii, .length = 8});
        // A parameter that may only be read: a document has to grant write access explicitly
        // before its value is taken.
        Add(Serial, {.name = L"SERIAL", .type = EUInt8, .handling = ParameterHandlingRead});
        Add(Wide, {.name = L"WIDE", .type = EEnum16, .choices = Choices});
        parameters.Register(&offline, OfflineDataSet);
        parameters.Register(&online, OnlineDataSet);
        // The export must use the offline values although the online data set is selected.
        parameters.Select(OnlineDataSet);
        audit.StartService();
        // The document starts with a variable from an earlier export, so a test also notices if
        // old variables are left behind.
        document.LoadTemplate(Document(Variable(L"FORMER", Number(L"1"))));
    }

    void Add(Id id, const ParameterData& data)
    {
        CParameterFactory(&offline, &services).CreateParameter(id, data);
        CParameterFactory(&online, nullptr).CreateParameter(id, data);
    }

    // A failed ASSERT_TRUE leaves only the function it stands in, which has to return void. The
    // calling test goes on with the failure recorded.
    void SetOffline(Id id, const _bstr_t& text)
    {
        _bstr_t reason;
        ASSERT_TRUE(offline.GetParameter(id)->SetFromEngineeringValue(text, reason));
    }
    std::string GetOnline(Id id) { return Text(online.GetParameter(id)->GetEngineeringValue()); }
    // The cast is to a reference, so a parameter of another type throws here instead of giving a
    // null pointer.
    CNumericParameter& GetTravel() { return dynamic_cast<CNumericParameter&>(*offline.GetParameter(Travel)); }

    // Registrations add up within a test: the ids of an earlier call are exported again by a later
    // one.
    std::string Export(std::initializer_list<Id> ids)
    {
        for (const Id id : ids) service.AddExportedParameter(id);
        service.ExportVariables(document);
        return Parsed(document.GetXML());
    }

    // Replaces the whole document first, so nothing from an earlier call is read again. Where
    // reading succeeds, the returned exception reports no error.
    CBaseException Read(const _bstr_t& variables)
    {
        document.LoadTemplate(Document(variables));
        return GetFailure([&] { service.ReadExportedParameters(document); });
    }

    // The services use the members above them, and the data sets are registered as pointers, so
    // whatever is referred to has to be declared earlier and is thereby destroyed later.
    CRecordingServices services;
    CRecordingNotification frame;
    CAuditService audit{services, frame};
    CVirtualMemory offline{nullptr, &services, L"Offline", false};
    CVirtualMemory online{nullptr, &services, L"Online", true};
    CParameters parameters;
    CExportServiceBase service{services, parameters, &audit};
    CDTMParameterDocumentImpl document;
    const _bstr_t count = Variable(L"COUNT", Number(L"7"), ReadOnly, L"dataType='int' byteLength='2'");
};

TEST_F(ExportService, WritesTheOfflineValuesInTheOrderOfTheirRegistration)
{
    // Each value tests a conversion: 12.5 is written with two decimals as 12.50, like the limits
    // of its ranges, 2 gets the name "second" as well, the highest bit stays positive, and the &
    // has to be escaped.
    SetOffline(Travel, L"12.5");
    GetTravel().AddRange({200, 300});
    SetOffline(Direction, L"2");
    SetOffline(Alarms, L"2147483648");
    SetOffline(Owner, L"A&B");

    const _bstr_t unit = In(
        L"Unit", In(L"EnumeratorVariable", In(L"Variable", Entry(L"1", GetLanguageText(L"unit_code_1342")))));
    const _bstr_t ranges = In(L"Ranges", Limits(L"0.00", L"100.00") + Limits(L"200.00", L"300.00"));
    // The chosen entry comes first, then all entries that are possible. The bits below follow the
    // same pattern, with the set ones first.
    const _bstr_t action = In(L"Variable", Entry(L"2", L"second")) +
                           In(L"EnumeratorEntries", Entry(L"1", L"first") + Entry(L"2", L"second"));
    const _bstr_t highest = Entry(L"2147483648", L"highest");
    const _bstr_t alarms =
        In(L"BitVariable", highest) + In(L"EnumeratorEntries", Entry(L"1", L"lowest") + highest);

    // TRAVEL is registered before COUNT although its id is higher, so the result shows that the
    // order of registration counts and not the id.
    EXPECT_EQ(Export({Travel, Count, Direction, Alarms, Owner}),
              Parsed(Document(Variable(L"TRAVEL", Number(L"12.50"), unit + ranges + ReadOnly,
                                       L"dataType='float' byteLength='4'") +
                              count +
                              Variable(L"ACTION", In(L"EnumeratorVariable", action), ReadOnly,
                                       L"dataType='enumerator' byteLength='1'") +
                              Variable(L"ALARMS", In(L"BitEnumeratorVariable", alarms), ReadOnly,
                                       L"dataType='bitEnumerator' byteLength='4'") +
                              Variable(L"OWNER", L"<fdt:StringData string='A&amp;B'/>", ReadOnly,
                                       L"dataType='ascii' byteLength='8'"))));
    EXPECT_EQ(parameters.GetCurrentId(), OnlineDataSet);

    // The online TRAVEL is still 0.00 while the document says 12.50. That it stays so, without an
    // error, shows that read-only variables are passed over in silence.
    service.ReadExportedParameters(document);  // all are read only
    EXPECT_EQ(GetOnline(Travel), "0.00");
    EXPECT_THAT(services.TakeErrors(), IsEmpty());
}

TEST_F(ExportService, LeavesOutWhatHasNoFormOrIsThereAlready)
{
    // With nothing registered, the whole element goes, and the variable of the template with it.
    EXPECT_THAT(Export({}), Not(HasSubstr("ExportedVariables")));

    EXPECT_TRUE(service.AddExportedParameter(Count));
    EXPECT_FALSE(service.AddExportedParameter(Count));
    // The 16-bit enumerations have no form in the document and Missing has no parameter. They are
    // left out without hindering COUNT, which appears once although it was added twice.
    EXPECT_EQ(Export({Options, Missing, Wide}), Parsed(Document(count)));
    EXPECT_FALSE(Leaks([&] { service.ExportVariables(document); }));
}

TEST_F(ExportService, FlagsANumberThatIsNoneOrOutOfRange)
{
    for (const double value : {double{NAN}, double{INFINITY}, 101.0})
    {
        SCOPED_TRACE(value);
        // Goes directly to the value, as the range check of a typed text would not let these pass.
        // 101 lies just above the upper limit of 100.
        GetTravel().GetValueWrapper()->SetValue(value);
        Export({Travel});
        const auto get = [&](const wchar_t* selection)
        { return Text(CXMLUtilities::GetNodeValue(document.GetDocument(), selection, false)); };
        // The variable is not dropped: it is marked as invalid and has 0 as its number, because a
        // NaN or an infinity has no place in that attribute.
        EXPECT_EQ(get(L"//fdt:DtmVariable/@statusFlag"), "invalid");
        EXPECT_EQ(get(L"//fdt:Variant/fdt:NumberData/@number"), "0");
    }
}

TEST_F(ExportService, KeepsTheWholeVariablesBeforeAFailure)
{
    struct CFailingCheck : ISemanticCheck
    {
        bool Check(const CPrimitiveParameter&, _bstr_t&) override { throw std::runtime_error("failed"); }
    };
    // Makes the export throw in the middle of TRAVEL. COUNT is complete by then and stays, the
    // half-made TRAVEL is taken out, and Direction after it is not tried. The caller sees no
    // exception, only the logged error.
    GetTravel().SetRuntimeEvaluation(std::make_unique<CFailingCheck>());

    EXPECT_EQ(Export({Count, Travel, Direction}), Parsed(Document(count)));
    EXPECT_THAT(services.TakeErrors(), ElementsAre(StartsWith("Error during export variables")));
}

TEST_F(ExportService, ReadsVariablesIntoTheCurrentDataSet)
{
    const _bstr_t choice = In(L"EnumeratorVariable", In(L"Variable", Entry(L"2")));
    const _bstr_t bits = In(L"BitEnumeratorVariable", In(L"BitVariable", Entry(L"3")));
    // The order of the two COUNT cases matters: the first is refused by its access and leaves the
    // default of 7, the second has no status at all and may be written. SERIAL is accepted because
    // its document says 'true'. The bits come as a single entry with the index 3, which sets both.
    const struct
    {
        Id id;
        _bstr_t offered;
        _bstr_t access;
        const char* value;
    } cases[] = {
        {Count,     Number(L"8"),                          WriteAccess(L"0"),    "7"      },
        {Count,     Number(L"9"),                          L"",                  "9"      },
        {Serial,    Number(L"5"),                          WriteAccess(L"true"), "5"      },
        {Direction, choice,                                L"",                  "2"      },
        {Options,   bits,                                  L"",                  "3"      },
        {Owner,     L"<fdt:StringData string='Plant 2'/>", L"",                  "Plant 2"},
    };
    for (const auto& c : cases)
    {
        const _bstr_t variable = Variable(online.GetParameter(c.id)->GetName(), c.offered, c.access);
        SCOPED_TRACE(Text(variable));
        EXPECT_FALSE(Read(variable).HasError());
        EXPECT_EQ(GetOnline(c.id), c.value);
    }
    // COUNT was changed to 9 in the online data set only.
    EXPECT_EQ(Text(offline.GetParameter(Count)->GetEngineeringValue()), "7");
}

TEST_F(ExportService, StopsReadingAtAVariableThatFailsAndSaysWhy)
{
    const _bstr_t unknown = GetLanguageText(L"EXPORT_SERVICE_UNKNOWN_PARAM");
    const _bstr_t notSet = GetLanguageText(L"EXPORT_SERVICE_ERROR_SETTING_PARAM");
    const _bstr_t noReason = GetLanguageText(L"EXPORT_SERVICE_ERROR_SETTING_PARAM_UNKNOWN_REASON");
    const _bstr_t noNumber = GetTravel().GetNumberFormatErrorText();
    // The reasons differ with the place of the failure: a name no parameter has, a parameter that
    // may only be read, a type without a form, a string element without its string, a value
    // without a number, and an access that is neither yes nor no.
    const struct
    {
        const wchar_t* name;
        _bstr_t value;
        _bstr_t access;
        _bstr_t reason;
    } cases[] = {
        {L"NOBODY", Number(L"1"),         L"",                   unknown + L" NOBODY"},
        {L"SERIAL", Number(L"1"),         L"",                   notSet + L" SERIAL" },
        {L"WIDE",   Number(L"1"),         L"",                   notSet + L" WIDE"   },
        {L"OWNER",  L"<fdt:StringData/>", L"",                   notSet + L" string" },
        {L"TRAVEL", L"",                  L"",                   noNumber            },
        {L"TRAVEL", Number(L"1"),         WriteAccess(L"maybe"), noReason            },
    };
    // The one change that each round makes before it fails: COUNT goes from 7 to 8.
    CAuditTrailEvent event;
    event.InitVariableEvent(L"COUNT", L"7", L"8");

    for (const auto& [name, value, access, reason] : cases)
    {
        const _bstr_t variable = Variable(name, value, access);
        SCOPED_TRACE(Text(variable));
        // Takes COUNT back to 7, otherwise the next round would find 8 there already and the old
        // value in its audit event would be wrong.
        online.GetPrimitiveParameter(Count)->ApplyDefaultValue();
        const CBaseException failure =
            Read(Variable(L"COUNT", Number(L"8")) + variable + Variable(L"COUNT", Number(L"9")));

        // The failing variable stands between two for COUNT. The 8 shows that what was read before
        // the failure is kept, and the missing 9 that nothing after it is read. The audit trail is
        // closed with its end even though the reading failed.
        EXPECT_EQ(Text(failure.GetDescription()), Text(reason));
        EXPECT_EQ(GetOnline(Count), "8");
        EXPECT_THAT(frame.TakeAuditTrail(), ElementsAre("start", Text(event.GetXML()), "end"));
    }
    // Six variables failed, but only one of them also left an error with the services; the others
    // are known to the caller by the exception alone.
    EXPECT_THAT(services.TakeErrors(), ElementsAre(StartsWith("Error setting numeric parameter|")));
}

TEST(FFExportService, NamesTheFieldbusTypeThatHoldsAValue)
{
    // A 24-bit number is named after the next larger type of 32 bits, keeping its sign, and a bit
    // enumeration after the unsigned number of its size. Types without such a number give "other".
    const std::pair<EValueType, const char*> cases[] = {
        {EUInt24,    "Unsigned32"},
        {EInt24,     "Integer32" },
        {EBitEnum16, "Unsigned16"},
        {EAscii,     "other"     },
    };
    for (const auto& [type, name] : cases) EXPECT_EQ(Text(CFFExportService::GetFFDataTypeName(type)), name);
}
}  // namespace

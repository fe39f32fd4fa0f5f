/*
 * Describes single parameters as XML for the user interface and checks attributes, kind of
 * control, availability and errors. The fixture's builder works on the online store until a test
 * switches it with SetParameterStore, and Create makes a parameter available under the same id in
 * both stores. Age, validity and the unread mark matter online, and edits show once a working copy
 * has begun. Some tests use a builder without a store, which is handed the parameter itself.
 */
#include "DeviceModel/ui/ParameterDescriptionBuilder.h"

#include "DeviceModel/parameters/NumericParameter.h"
#include "DtmSpecific/blocks/ParameterInitializer.h"
#include "DtmSpecific/ids/ParameterIds.h"
#include "tests/DeviceModel/ui/UITest.h"
#include "tests/support/RecordingSink.h"

namespace
{
class ParameterDescriptionBuilder : public CUITest
{
protected:
    // Without this, the time that has passed could make a value unavailable. Tests that deal with
    // age set their own limit.
    ParameterDescriptionBuilder() { m_builder.SetAgeLimit(NoAgeLimit); }

    _bstr_t Describe(ParameterID id) const { return m_builder.GetParameterDescription(id, true); }

    CParameterDescriptionBuilder m_builder{&m_online};
};

struct CFailingCheck : ISemanticCheck
{
    bool Check(const CPrimitiveParameter&, _bstr_t&) override { throw std::runtime_error("broken"); }
};
}  // namespace

// The id has its top bit set: 0x81000001 must be written as 2164260865 and not as a negative
// number. No edit format is given, so the display format takes its place, and it also shapes the
// limits as -10.0 and 110.0.
TEST_F(ParameterDescriptionBuilder, DescribesANumber)
{
    Create(0x81000001, {
                           .name = L"TRAVEL",
                           .type = EFloat,
                           .labelKey = L"travel",
                           .helpKey = L"travel_help",
                           .unitKey = L"percent",
                           .refreshing = true,
                           .range = CNumericRange{-10, 110},
                           .displayFormat = L"%.1f",
                           .defaultValue = 42.5
    });

    EXPECT_EQ(Parsed(Describe(0x81000001)),
              Parsed(LR"(<ControlData tag='2164260865' parameterID='2164260865' name='TRAVEL' label='Travel'
                  value='42.5' unit='%' dynamic='0' available='1' enabled='1' modified='0' tooltip='How far'
                  refreshing='1' handling='ParameterHandlingBoth' visible='1' valueType='EFloat'
                  min='-10.0' max='110.0' editFormat='%.1f'/>)"));
    EXPECT_EQ(Values(m_builder.GetParameterDescription(0x81000001, false), L"//@enabled"), "0");

    // The same parameter in the offline store is described without the refreshing mark.
    m_builder.SetParameterStore(&m_offline);
    EXPECT_EQ(Values(Describe(0x81000001), L"//@refreshing"), "");
}

TEST_F(ParameterDescriptionBuilder, DescribesWhatIsParticularToAType)
{
    struct Case
    {
        ParameterData data;
        DescriptionKind kind;
        const wchar_t* selection;
        const char* values;
    };
    // The edit format goes before the display format when both are given.
    const ParameterData formats = {.type = EInt16, .displayFormat = L"%d", .editFormat = L"%3d"};
    // Has neither label nor format: the name stands in for the label, and the edit format stays
    // empty.
    const ParameterData bare = {.name = L"GAIN", .type = EDouble};
    const ParameterData readOnly = {.type = EUInt8, .handling = ParameterHandlingRead};
    const ParameterData writeOnly = {.type = EUInt8, .handling = ParameterHandlingWrite};
    const ParameterData none = {.type = EUInt8, .handling = ParameterHandlingNone};
    // 8 is the second of the choices 4 and 8, so selectedIndex, which counts from 0, is 1.
    const ParameterData shut = {
        .type = EEnum16, .defaultValue = 8, .startsWithDefault = true, .choices = Directions};
    const ParameterData unset = {.type = EEnum8, .choices = Directions};
    const ParameterData bits = {.type = EBitEnum8, .choices = Directions};
    // An octet takes two characters as text, so 6 octets give a length of 12.
    const ParameterData octets = {.type = EOctetString, .length = 6};
    const ParameterData time = {.type = ETime};
    // The general builder gives this type no length and no kind of its own. The Fieldbus builder
    // is the one that treats it as a string.
    const ParameterData fieldbus = {.type = EFFVisible, .length = 6};
    const Case cases[] = {
        {formats,   DescriptionNumeric,        L"//@editFormat",      "%3d"                                 },
        {bare,      DescriptionNumeric,        L"//@editFormat",      ""                                    },
        {bare,      DescriptionNumeric,        L"//@label",           "GAIN"                                },
        {readOnly,  DescriptionNumeric,        L"//@enabled",         "0"                                   },
        {writeOnly, DescriptionNumeric,        L"//@value",           ""                                    },
        {readOnly,  DescriptionNumeric,        L"//@handling",        "ParameterHandlingRead"               },
        {writeOnly, DescriptionNumeric,        L"//@handling",        "ParameterHandlingWrite"              },
        {none,      DescriptionNumeric,        L"//@handling",        "ParameterHandlingNone"               },
        {shut,      DescriptionEnumeration,    L"//Choice/@*",        "Opens|4|Shuts|8"                     },
        {shut,      DescriptionEnumeration,    L"//@selectedIndex",   "1"                                   },
        {unset,     DescriptionEnumeration,    L"//@selectedIndex",   "0"                                   },
        {bits,      DescriptionBitEnumeration, L"//BitEnumerator/@*", "Opens|4|With air|failure|Shuts|8||ok"},
        {octets,    DescriptionString,         L"//@stringLength",    "12"                                  },
        {time,      DescriptionTime,           L"//@valueType",       "ETime"                               },
        {fieldbus,  DescriptionOther,          L"//@stringLength",    ""                                    },
    };
    for (const Case& c : cases)
    {
        SCOPED_TRACE(Text(ValueTypeToString(c.data.type) + c.selection));
        DescriptionKind kind;
        const _bstr_t description =
            m_builder.DescribeValue(Create(m_online.GetCount(), c.data).GetId(), kind);
        EXPECT_EQ(kind, c.kind);
        EXPECT_EQ(Values(description, L"//@dynamic"), "0");
        EXPECT_EQ(Values(description, c.selection), c.values);
    }
}

TEST_F(ParameterDescriptionBuilder, NamesTheStatusOfEachBitForItsLed)
{
    std::vector<CPossibleEnumValue> bits;
    // Category n goes with bit n - 1, so category 3 sits on the value 4 and is named normal. Eight
    // categories fill the eight bits of the value.
    for (BYTE category = 1; category <= 8; ++category)
        bits.push_back({1u << (category - 1), L"opens", L"", category});
    Create(1, {.type = EBitEnum8, .choices = bits});

    EXPECT_EQ(Values(Describe(1), L"//@status"),
              "warning|error|normal|maintenance_required|out_of_specification|function_check|failure|ok");
}

TEST_F(ParameterDescriptionBuilder, DescribesAPicture)
{
    CreatePicture(5);
    DescriptionKind kind;
    EXPECT_EQ(Parsed(m_builder.DescribeValue(5, kind)),
              Parsed(LR"(<ControlData tag='5' name='' label='' value='' unit='' dynamic='0' available='1'
                  enabled='1' modified='0' imagePath='C:\Valve.bmp'/>)"));
    EXPECT_EQ(kind, DescriptionOther);
}

TEST_F(ParameterDescriptionBuilder, OffersAnIndexTheElementsOfItsArray)
{
    CDirectionIndex& index = CreateOnline<CDirectionIndex>(1);
    // Too large for a signed 16-bit number, which ends at 32767, so a wrong conversion would show
    // as a negative index.
    index.GetValueWrapper()->Set(40000);
    DescriptionKind kind;
    // Without its array the index has no choices to offer, and selectedIndex holds the value
    // itself.
    EXPECT_EQ(Values(m_builder.DescribeValue(1, kind), L"//@selectedIndex|//Choice/@*"), "40000");
    EXPECT_EQ(kind, DescriptionEnumeration);

    m_online.AddParameter(std::make_unique<CDirectionArray>(CDirectionIndex::ArrayId));
    // The tags are the values that the index can take, 3 and 40000, and not positions in the list.
    EXPECT_EQ(Values(Describe(1), L"//ChoiceCollection/Choice/@*"), "Opens|3|Shuts|40000");
    EXPECT_EQ(Values(m_builder.DescribeValue(CDirectionIndex::ArrayId, kind), L"//@tag|//@available"), "|1");
    EXPECT_EQ(kind, DescriptionOther);

    const CUIElement page = CUIElement::CreateDocument(L"ControlData");  // a method's builder has no store
    // The elements have to be reached by way of the index, because this builder has no store to
    // look in.
    CParameterDescriptionBuilder(nullptr).DescribeParameterByKind(page.GetNode(), index, true);
    EXPECT_EQ(Values(page.GetXml(), L"//Choice/@tag"), "3|40000");
}

TEST_F(ParameterDescriptionBuilder, WritesADateAsTheDatePickerReadsIt)
{
    CreateOnline<CDate<EDate>>(1);
    CreateOnline<CDate<ECustomDate>>(2);
    // The same day in two notations: year first with leading zeros for EDate, day first without
    // them for ECustomDate.
    for (const auto& [id, value] : {std::pair(1, "2013-03-05"), std::pair(2, "5.3.2013")})
    {
        DescriptionKind kind;
        EXPECT_EQ(Values(m_builder.DescribeValue(id, kind), L"//@value"), value);
        EXPECT_EQ(kind, DescriptionTime);
    }
}

// Online, a value is available if it is valid, has been read and is not older than the limit, in
// seconds. A constant does not age, and a write-only value is available in spite of being invalid
// and old. Offline, all cases count as available.
TEST_F(ParameterDescriptionBuilder, SaysWhetherAValueIsAvailable)
{
    struct Case
    {
        const char* name;
        ParameterData data;
        bool valid;
        bool unread;
        ULONGLONG age;
        DWORD limit;
        const char* online;
    };
    const ParameterData constant = {.type = EUInt8, .dynamic = false};
    const ParameterData writeOnly = {.type = EUInt8, .handling = ParameterHandlingWrite};
    // The age in the third case is 2 to the power of 32 and does not fit into a DWORD, so
    // NoAgeLimit must not be compared like an ordinary limit.
    const Case cases[] = {
        {"young",            Travel,    true,  false, 100,           600,             "1"},
        {"a second too old", Travel,    true,  false, 11,            DefaultAgeLimit, "0"},
        {"no limit",         Travel,    true,  false, 0x1'0000'0000, NoAgeLimit,      "1"},
        {"does not age",     constant,  true,  false, 100,           0,               "1"},
        {"outdated",         constant,  false, false, 0,             NoAgeLimit,      "0"},
        {"not read",         Travel,    true,  true,  0,             NoAgeLimit,      "0"},
        {"is never read",    writeOnly, false, false, 100,           0,               "1"},
    };
    for (const Case& c : cases)
    {
        SCOPED_TRACE(c.name);
        const ParameterID id = Create(m_online.GetCount(), c.data).GetId();
        m_builder.SetAgeLimit(c.limit);
        for (CVirtualMemory* const store : {&m_online, &m_offline})
        {
            store->GetPrimitiveParameter(id)->SetValueValid(c.valid);
            store->GetPrimitiveParameter(id)->SetUnread(c.unread);
            SetAge(*store->GetParameter(id), c.age);
            m_builder.SetParameterStore(store);
            EXPECT_EQ(Values(Describe(id), L"//@available"), store->IsOnline() ? c.online : "1");
            // Unlike available, enabled follows the unread mark alone: a value that is merely old
            // or invalid can still be edited.
            EXPECT_EQ(Values(Describe(id), L"//@enabled"), store->IsOnline() && c.unread ? "0" : "1");
        }
    }
}

TEST_F(ParameterDescriptionBuilder, KeepsAValueAvailableThroughTheLastSecondOfItsLimit)
{
    CPrimitiveParameter& travel = Create(1, Travel);
    m_builder.SetAgeLimit(10);
    bool available = false;
    // Time goes on between setting the age and asking for the state. Up to 10.999 seconds the
    // value still counts as 10 seconds old. Once 11 seconds have passed, the answer says nothing
    // about the limit, so the round is repeated.
    do
    {
        SetAge(travel, 10);
        available = m_builder.GetParameterState(travel).available;
    } while (CParameterBase::GetCurrentTime() - travel.GetTimeStamp() >= 11'000);  // the machine was busy
    EXPECT_TRUE(available);
}

TEST_F(ParameterDescriptionBuilder, MarksAnEditAndWhatIsWrongWithIt)
{
    CPrimitiveParameter& travel = Create(1, Travel);
    m_online.BeginWorkingCopy();
    travel.GetValueWrapper()->SetUInt8(101);

    EXPECT_EQ(Values(Describe(1), L"//@modified"), "1");
    EXPECT_EQ(Values(Describe(1), L"//@semanticError"), "The value must lie between 0 and 100.");

    // Hiding the parameter withdraws the error, although the value is still 101.
    travel.SetVisible(false);
    EXPECT_EQ(Values(Describe(1), L"//@visible"), "0");
    EXPECT_EQ(Values(Describe(1), L"//@semanticError"), "");
}

TEST_F(ParameterDescriptionBuilder, MarksARefusedNumberUntilItIsEnteredAgain)
{
    auto& travel = dynamic_cast<CNumericParameter&>(Create(1, Travel));
    m_online.BeginWorkingCopy();
    _bstr_t reason;
    EXPECT_FALSE(travel.SetFromEngineeringValue(L"101", reason));

    // 101 would now be allowed, but the refusal belongs to the entry and stays until a number is
    // accepted.
    travel.SetMaximum(200);
    EXPECT_NE(Values(Describe(1), L"//@semanticError"), "");

    EXPECT_TRUE(travel.SetFromEngineeringValue(L"101", reason));
    EXPECT_EQ(Values(Describe(1), L"//@semanticError"), "");
}

// The high limit of the temperature bounds the low one, and the other way round.
TEST_F(ParameterDescriptionBuilder, TellsWhatTheDeviceHasInvalidFromWhatAnEditHasMadeSo)
{
    using Ids::DIAG;
    using Numbers = std::vector<std::pair<ParameterID, float>>;
    struct Case
    {
        const char* name;
        Numbers device;
        Numbers edits;
        const char* invalidInDevice;
    };
    // The high limit in the device is 80 in each case. A low limit of 90 contradicts it, whatever
    // is edited beside it, while 10 is made invalid only by the edited 5 and gets no mark. In the
    // fourth case the value itself has been edited, so the -300 in the device is no longer marked.
    const Case cases[] = {
        {"valid",              {{DIAG::TEMP_THRESHOLD_LO, 10}},   {},                                "" },
        {"out of range",       {{DIAG::TEMP_THRESHOLD_LO, -300}}, {},                                "1"},
        {"beside other edits", {{DIAG::TEMP_THRESHOLD_LO, -300}}, {{DIAG::TEMP_THRESHOLD_HI, 50}},   "1"},
        {"an edit itself",     {{DIAG::TEMP_THRESHOLD_LO, -300}}, {{DIAG::TEMP_THRESHOLD_LO, -200}}, "" },
        {"by another's edit",  {{DIAG::TEMP_THRESHOLD_LO, 10}},   {{DIAG::TEMP_THRESHOLD_HI, 5}},    "" },
        {"contradictory",      {{DIAG::TEMP_THRESHOLD_LO, 90}},   {},                                "1"},
        {"still so",           {{DIAG::TEMP_THRESHOLD_LO, 90}},   {{DIAG::TEMP_THRESHOLD_HI, 70}},   "1"},
    };
    // Sets up the real parameters, as the test needs the two limits to depend on each other.
    CParameterInitializerCustom(&m_online, nullptr, nullptr).Initialize();
    CRecordingSink sink;
    m_online.SetNotificationSink(&sink);
    m_online.AddSubscriber(L"UI");
    m_online.BeginWorkingCopy();
    const auto set = [&](const Numbers& values)
    {
        for (const auto& [id, value] : values)
            m_online.GetPrimitiveParameter(id)->GetValueWrapper()->SetFloat(value);
    };
    for (const Case& c : cases)
    {
        SCOPED_TRACE(c.name);
        set({
            {DIAG::TEMP_THRESHOLD_HI, 80}
        });
        set(c.device);
        // Separates the two groups: values set before this count as held by the device, those set
        // after it as edits.
        m_online.CommitWorkingCopy();
        set(c.edits);
        // Judging what the device holds must leave no trace: the other limit has to be described
        // as before, and no notification may go out.
        const _bstr_t other = Describe(DIAG::TEMP_THRESHOLD_HI);
        // Drops the notifications caused by setting the values, so that the later check sees only
        // those of describing.
        sink.Take();

        EXPECT_EQ(Values(Describe(DIAG::TEMP_THRESHOLD_LO), L"//@invalidInDevice"), c.invalidInDevice);
        EXPECT_EQ(Describe(DIAG::TEMP_THRESHOLD_HI), other);
        EXPECT_THAT(sink.Take(), testing::IsEmpty());
    }
}

TEST_F(ParameterDescriptionBuilder, GivesTheInputOfAMethodItsValidator)
{
    // Has no display format, and its limits are written with two decimals.
    const ParameterData real = {
        .type = EFloat, .range = CNumericRange{0, 1}
    };
    // The raw limits 0 and 50 times the factor 0.1 give 0.0 and 5.0, so even an integer type gets
    // the validator for fractions.
    const ParameterData scaled = {
        .type = EUInt16, .range = CNumericRange{0, 50},
             .displayFormat = L"%.1f", .scaleFactor = 0.1
    };
    const std::pair<ParameterData, const char*> cases[] = {
        {Travel, "numericRange|0|100"           },
        {real,   "numericRange_double|0.00|1.00"},
        {scaled, "numericRange_double|0.0|5.0"  },
    };
    for (const auto& [data, validator] : cases)
    {
        const CUIElement element = CUIElement::CreateDocument(L"ControlData");
        CParameterDescriptionBuilder(nullptr).DescribeParameterByKind(
            element.GetNode(), Create(m_online.GetCount(), data), true);
        EXPECT_EQ(Values(element.GetXml(), L"/ControlData/Validator/@*"), validator);
    }
}

// The check of parameter 1 throws, and parameter 2 does not exist. Neither may stop the rest of a
// view: each gives an empty element, which is still appended.
TEST_F(ParameterDescriptionBuilder, IsEmptyForWhatItCannotDescribe)
{
    Create(1, Travel).SetRuntimeEvaluation(std::make_unique<CFailingCheck>());
    const CUIElement view = CUIElement::CreateDocument(L"ViewData");
    for (const ParameterID id : {1, 2})
    {
        EXPECT_EQ(Text(Describe(id)), "<ControlData />");
        m_builder.AppendParameterDescription(view, id, true);
    }
    EXPECT_EQ(Parsed(view.GetXml()), Parsed(L"<ViewData><ControlData/><ControlData/></ViewData>"));
}

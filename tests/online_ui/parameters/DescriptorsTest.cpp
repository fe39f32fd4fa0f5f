#include <gmock/gmock.h>

#include "online_ui/parameters/DateOrTimeDescriptors.h"
#include "online_ui/parameters/ParameterDescriptionFactory.h"
#include "online_ui/parameters/ValueArrayDescriptor.h"
#include "online_ui/parameters/ValueDescriptors.h"
#include "platform/com/CallScope.h"
#include "tests/support/DescribingDTM.h"

using testing::ElementsAre;

namespace
{
constexpr ParameterID Id = 17;

class Descriptors : public testing::Test
{
protected:
    template <class Descriptor>
    Descriptor& Get(long kind, const std::wstring& attributes, const std::wstring& content = {})
    {
        dtm.Describe(Id, kind, attributes, content);
        return dynamic_cast<Descriptor&>(*factory.GetParameterDescription(2, Id));
    }

    CDescribingDTM dtm;
    CParameterDescriptionFactory factory{&dtm};
};
}  // namespace

TEST_F(Descriptors, KnowValueTypesInAnyCase)
{
    EXPECT_EQ(StringToValueType(L"EUInt8"), EUInt8);
    EXPECT_EQ(StringToValueType(L"effdateandtime"), EFFDateAndTime);
    EXPECT_EQ(StringToValueType(L"EBOOLEAN"), EBoolean);
    EXPECT_EQ(StringToValueType(L"EUnknownValueType"), EUnknownValueType);
    for (const wchar_t* name : {L"", L"EUInt64", L"EInt40", L"EOctetString", L"ECustomDate", L"EUInt"})
        EXPECT_THROW(StringToValueType(name), std::invalid_argument) << name;
}

TEST_F(Descriptors, AreOfTheClassThatKindAndValueTypeAskFor)
{
    struct Case
    {
        long kind;
        const wchar_t* valueType;
        const std::type_info& expected;
    };
    const Case cases[] = {
        {DescriptionNumeric,        L"EFloat",         typeid(CNumericParameterDescriptor)     },
        {DescriptionString,         L"EAscii",         typeid(CStringParameterDescriptor)      },
        {DescriptionEnumeration,    L"EEnum8",         typeid(CEnumParameterDescriptor)        },
        {DescriptionBitEnumeration, L"EBitEnum8",      typeid(CBitEnumParameterDescriptor)     },
        {DescriptionValueArray,     L"EFFValueArray",  typeid(CFFValueArrayParameterDescriptor)},
        {DescriptionTime,           L"EDate",          typeid(CDateParameterDescriptor)        },
        {DescriptionTime,           L"ETime",          typeid(CTimeParameterDescriptor)        },
        {DescriptionTime,           L"EFFTimeValue",   typeid(CFFTimeValueParameterDescriptor) },
        {DescriptionTime,           L"EFFDateAndTime", typeid(CFFDateTimeParameterDescriptor)  },
        {DescriptionTime,           L"EFFDuration",    typeid(CFFDurationParameterDescriptor)  },
        {DescriptionTime,           L"ECustomDate",    typeid(void)                            },
        {DescriptionOther,          L"EBoolean",       typeid(void)                            },
        {DescriptionNotPrimitive,   L"",               typeid(void)                            },
        {8,                         L"EFloat",         typeid(void)                            },
    };
    ParameterID id = 0;
    for (const Case& c : cases)
    {
        dtm.Describe(++id, c.kind, L"valueType='" + std::wstring(c.valueType) + L"'");
        const IParameterDescription* const description = factory.GetParameterDescription(2, id);
        EXPECT_STREQ((description ? typeid(*description) : typeid(void)).name(), c.expected.name())
            << c.valueType;
    }
}

TEST_F(Descriptors, AreKeptAndReloadedAtEachRequest)
{
    const auto& number = Get<CNumericParameterDescriptor>(
        DescriptionNumeric,
        L"label='Load' name='LOAD' value='5' unit='\x03A9' tooltip='\x9600' max='x' valueType='EInt8'");
    EXPECT_STREQ(number.GetLabel(), L"Load");
    EXPECT_STREQ(number.GetName(), L"LOAD");
    EXPECT_STREQ(number.GetUnit(), L"\x03A9");
    EXPECT_STREQ(number.GetTooltip(), L"\x9600") << "in no code page of the west";
    EXPECT_STREQ(number.GetMaximum(), L"x");
    EXPECT_EQ(Text(number.GetMinimum()), "");
    EXPECT_EQ(number.GetValueType(), EInt8);
    EXPECT_TRUE(number.IsAvailable());

    dtm.Describe(Id, DescriptionString, L"value='6' available='0' valueType='EUInt64'");
    EXPECT_EQ(factory.GetParameterDescription(1, Id), &number);
    EXPECT_EQ(Text(number.GetValue()), "6");
    EXPECT_EQ(Text(number.GetLabel()), "");
    EXPECT_EQ(number.GetValueType(), EUnknownValueType);
    EXPECT_FALSE(number.IsAvailable());
    EXPECT_THAT(dtm.TakeCalls(), ElementsAre("describe 2 17", "describe 1 17"));

    for (const wchar_t* useless : {L"<Other/>", L"<ControlData"})
    {
        dtm.descriptions[Id].second = useless;
        factory.GetParameterDescription(2, Id);
        EXPECT_EQ(Text(number.GetValue()), "6");
    }
}

TEST_F(Descriptors, PassFailuresOnAndKeepNothingOfThem)
{
    EXPECT_THROW(factory.GetParameterDescription(2, Id), _com_error);
    EXPECT_THROW(CParameterDescriptionFactory(nullptr).GetParameterDescription(2, Id), _com_error);
    EXPECT_THROW(CNumericParameterDescriptor(2, Id, nullptr, L""), _com_error);
    for (const std::wstring tag : {L"-1", L"x", L""})
        EXPECT_THROW(Get<CEnumParameterDescriptor>(DescriptionEnumeration, L"",
                                                   L"<ChoiceCollection><Choice tag='" + tag +
                                                       L"'/></ChoiceCollection>"),
                     std::exception);

    EXPECT_EQ(Text(Get<CNumericParameterDescriptor>(DescriptionNumeric, L"value='1'").GetValue()), "1");
    EXPECT_EQ(Text(CStringParameterDescriptor(2, Id, &dtm, L"").GetValue()), "1") << "asks the DTM itself";
}

TEST_F(Descriptors, SurviveTheEndOfTheirFactoryDuringACall)
{
    dtm.Describe(Id, DescriptionNumeric, L"value='1'");
    for (const bool isKnown : {false, true})
    {
        auto doomed = std::make_unique<CParameterDescriptionFactory>(&dtm);
        if (isKnown) doomed->GetParameterDescription(2, Id);
        dtm.onCall = [&] { KeepForCall(std::move(doomed)); };
        const CCallScope call;
        EXPECT_EQ(Text(doomed->GetParameterDescription(2, Id)->GetValue()), "1");
        dtm.onCall = nullptr;
    }
}

TEST_F(Descriptors, OfAStringKnowLengthAndPacking)
{
    const auto& text =
        Get<CStringParameterDescriptor>(DescriptionString, L"valueType='EAscii' stringLength='32'");
    EXPECT_FALSE(text.IsPackedAscii());
    EXPECT_EQ(text.GetStringLength(), 32);

    Get<CStringParameterDescriptor>(DescriptionString, L"valueType='EPackedAscii'");
    EXPECT_TRUE(text.IsPackedAscii());
    EXPECT_EQ(text.GetStringLength(), -1);
}

TEST_F(Descriptors, OfAnEnumerationNameItsValues)
{
    const auto& modes = Get<CEnumParameterDescriptor>(DescriptionEnumeration, L"", LR"(<ChoiceCollection>
        <Choice tag='16' caption='First'/><Choice tag='1' caption='OOS' tooltip='Stopped'/>
        <Choice tag='16' caption='Auto'/></ChoiceCollection>)");
    EXPECT_EQ(modes.GetChoices().size(), 3u);
    EXPECT_EQ(Text(modes.GetCaption(16)), "Auto");
    EXPECT_EQ(Text(modes.GetChoiceTooltip(1)), "Stopped");
    EXPECT_EQ(Text(modes.GetCaption(2)), "");

    Get<CEnumParameterDescriptor>(DescriptionEnumeration, L"");
    EXPECT_TRUE(modes.GetChoices().empty());
}

TEST_F(Descriptors, OfBitsNameEachBit)
{
    const auto& bits =
        Get<CBitEnumParameterDescriptor>(DescriptionBitEnumeration, L"", LR"(<BitEnumeratorList>
        <BitEnumerator value='2147483648' label='Top' tooltip='The last'/><BitEnumerator value='1' label='Low'/>
        </BitEnumeratorList>)");
    EXPECT_EQ(Text(bits.GetBitEnumerators().at(1).label), "Low");
    EXPECT_EQ(Text(bits.GetBitLabel(0x80000000)), "Top");
    EXPECT_EQ(Text(bits.GetBitTooltip(0x80000000)), "The last");

    Get<CBitEnumParameterDescriptor>(DescriptionBitEnumeration, L"");
    EXPECT_TRUE(bits.GetBitEnumerators().empty());
}

TEST_F(Descriptors, OfATimeSplitOnlyAWholeValue)
{
    struct Case
    {
        std::wstring valueType;
        std::wstring value;
        DateOrTimeFields fields;
    };
    // clang-format off
    const Case cases[] = {
        {L"EDate", L"2024-09-08", {.day = 8, .month = 9, .year = 2024}},
        {L"EDate", L"2024-09", {}},
        {L"EDate", L"", {}},
        {L"ETime", L"86399999-12", {.milliseconds = 86399999, .days = 12}},
        {L"ETime", L"500", {}},
        {L"EFFDuration", L"7-3", {.milliseconds = 7, .days = 3}},
        {L"EFFTimeValue", L" 5000000000000ms", {.timeValue = 5000000000000}},
        {L"EFFDateAndTime", L"2024-02-29 23:08:09.045 1 4", {29, 2, 2024, 45, 0, 0, 23, 8, 9, 1, 4}},
        {L"EFFDateAndTime", L"2024-02-29 23:08:09.045", {}},
    };
    // clang-format on
    for (const Case& c : cases)
    {
        const std::wstring document =
            L"<ControlData valueType='" + c.valueType + L"' value='" + c.value + L"'/>";
        EXPECT_EQ(CDateParameterDescriptor(2, Id, nullptr, document.c_str()).GetFields(), c.fields)
            << document;
    }
}

TEST_F(Descriptors, OfAnArrayKeepItsElementsInOrder)
{
    const auto& array = Get<CFFValueArrayParameterDescriptor>(DescriptionValueArray, L"", LR"(
        <FFValueArray elementType='EPrimitive' valueType='EFloat'>
        <ArrayElement index='2' value='0.5' description='Second'/><ArrayElement index='x'/></FFValueArray>)");
    ASSERT_EQ(array.GetElements().size(), 2u);
    const auto& [index, value, description] = array.GetElements()[0];
    EXPECT_EQ(Text(index + L" " + value + L" " + description), "2 0.5 Second");

    Get<CFFValueArrayParameterDescriptor>(DescriptionValueArray, L"");
    EXPECT_TRUE(array.GetElements().empty());
    EXPECT_EQ(Text(array.GetElementType() + L" " + array.GetArrayValueType()), "EPrimitive EFloat");
}

/*
 * Checks parameters whose value is described by a list of choices. The list starts as a constant
 * table that parameters point to; a change gives the parameter a list of its own, so neither the
 * table nor other parameters notice. The tests also use a choice as the unit of other values and
 * read the category of single bits.
 */
#include "DeviceModel/parameters/EnumParameter.h"

#include "framework/foundation/LanguageSupport.h"
#include "framework/foundation/ProcessObjects.h"
#include "tests/DeviceModel/parameters/StoreTest.h"

namespace
{
constexpr CPossibleEnumValue Modes[] = {
    {16, L"mode_automatic",      L"auto_help"},
    {1,  L"mode_out_of_service", L""         }
};
constexpr ParameterData Mode{.type = EEnum8, .startsWithDefault = true, .choices = Modes};
}  // namespace

class EnumParameter : public CStoreTest
{
};

TEST_F(EnumParameter, CopiesItsChoicesOnlyWhenTheyChange)
{
    auto& changed = dynamic_cast<CEnumParameter&>(*m_factory.CreateParameter(1, &Mode));
    auto& twin = dynamic_cast<CEnumParameter&>(*m_factory.CreateParameter(2, &Mode));
    // One octet per parameter, both 16, as the default is the entry that stands first in Modes and
    // not the smallest.
    EXPECT_EQ(GetImage(MainImage), "1010") << "the first choice";
    EXPECT_EQ(changed.GetPossibleValues().data(), Modes);

    // 0x108 keeps its low octet and becomes 8.
    changed.AddPossibleValue(0x108, L"mode_manual", L"");  // cut to the width of the value
    EXPECT_EQ(changed.GetPossibleValues().size(), 3u);
    EXPECT_EQ(Text(changed.GetDescriptionForValue(8)), "mode_manual");
    EXPECT_EQ(Text(changed.GetHelpForValue(16)), "auto_help");
    changed.ClearPossibleValues();
    changed.AddPossibleValue(1, L"mode_out_of_service", L"");
    EXPECT_EQ(changed.GetPossibleValues().size(), 1u);
    EXPECT_EQ(Text(changed.GetCurrentDescription()), "UNKNOWN_VALUE") << "the value itself stays";
    // The value is still 16, which the new list lacks, so an index of 0 does not prove that the
    // first choice is selected.
    EXPECT_EQ(changed.GetCurrentIndex(), 0u);

    EXPECT_EQ(twin.GetPossibleValues().data(), Modes);
    twin.GetValueWrapper()->SetUInt8(1);
    EXPECT_EQ(twin.GetCurrentIndex(), 1u);
}

TEST_F(EnumParameter, NamesTheUnitOfOtherValues)
{
    GetLanguageSupport().SetText(L"unit_code_1342", L"%");
    // The table must live as long as a parameter that points to it, hence static.
    static constexpr CPossibleEnumValue Units[] = {
        {1342, L"unit_code_1342", L""}
    };
    CPrimitiveParameter& unit = Create(1, {.type = EEnum16, .startsWithDefault = true, .choices = Units});
    CPrimitiveParameter& value = Create(2, {.type = EFloat});
    EXPECT_EQ(Text(value.GetUnitText()), "");
    value.SetUnitRelation(&unit);
    EXPECT_EQ(Text(value.GetUnitText()), "%");
    EXPECT_EQ(Text(Create(3, {.type = EFloat, .unitKey = L"unit_code_1342"}).GetUnitText()), "%");
    GetLanguageSupport().Clear();
}

TEST_F(EnumParameter, TellsTheStateOfABit)
{
    static constexpr CPossibleEnumValue Bits[] = {
        {1, L"", L"", 7},
        {2, L"",    L""   }
    };
    auto& status = dynamic_cast<CBitEnumParameter&>(Create(1, {.type = EBitEnum32, .choices = Bits}));
    EXPECT_EQ(status.GetValueCategory(1), 7);
    EXPECT_EQ(status.GetValueCategory(2), 0);
    // Bit 4 is not in the table and falls into category 2, while a described bit without a
    // category has 0.
    EXPECT_EQ(status.GetValueCategory(4), 2) << "not described";

    status.SetValueCategory(2, 5);
    EXPECT_EQ(status.GetValueCategory(2), 5);
    EXPECT_EQ(Bits[1].category, 0) << "the table stays";
    EXPECT_EQ(status.GetBitValueAt(1), 2u);
    // Counted from zero, the two bits have the indexes 0 and 1, so 2 is past the end.
    EXPECT_THROW(status.GetBitValueAt(2), std::runtime_error);
}

#include "online_ui/parameters/Validator.h"

#include <gtest/gtest.h>

#include <string>

#include "framework/foundation/XMLLoader.h"
#include "framework/foundation/XMLSelection.h"
#include "tests/support/Text.h"

namespace
{
class CShortTexts : public ITextResource
{
public:
    _bstr_t GetText(const _bstr_t&) const override { return {}; }
    _bstr_t GetTextById(UITextId id) const override
    {
        if (id == UITextNumberOutOfRange) return L"{min} to {max}";
        if (id == UITextNotDivisible) return L"step {step}";
        return id == UITextNoWholeNumber ? L"not whole" : L"not floating";
    }
};

const CShortTexts texts;

std::unique_ptr<IValidator> Make(const std::wstring& control, const std::wstring& validator)
{
    const std::wstring xml = L"<Control " + control + L"><Validator " + validator + L"/></Control>";
    return CValidatorFactory::CreateValidator(SelectNode(LoadXml(xml.c_str()), L"Control"), texts);
}
}  // namespace

TEST(Validator, SaysWhatIsWrongWithAText)
{
    struct Case
    {
        const wchar_t* control;
        const wchar_t* validator;
        std::vector<std::pair<const wchar_t*, std::string>> errors;  // empty: it is valid
    };
    // clang-format off
    const Case cases[] = {
        {L"", L"type='numericRange' min='10' max='20' step='5'",
         {{L"12", "step 5"}, {L"10", ""}, {L"20", ""}, {L"21", "10 to 20"}, {L"5", "10 to 20"}, {L" ", "not whole"}}},
        {L"", L"type='numericRange' step='-2'", {{L"-9223372036854775807", ""}, {L"1.0", "not whole"}}},
        {L"valueType='EInt16'", L"type='numericRange' step='2'", {{L"-3", "step 2"}, {L"-4", ""}}},
        {L"valueType='EUInt16'", L"type='numericRange' min=''", {{L"18446744073709551615", ""}, {L"-1", "not whole"}}},
        {L"editFormat='%b'", L"type='numericRange' max='5' step='x'", {{L"101", ""}, {L"110", "0 to 5"}}},
        {L"", L"type='numericRange_bin'", {{L"11", ""}, {L"2", "not whole"}}},
        {L"", L"type='numericRange_hex' max='0xFF'", {{L"0x1f", ""}, {L"FF", ""}, {L"100", "0 to 255"}}},
        {L"", L"type='numericRange_Hexa' min='16'", {{L"10", ""}, {L"F", "16 to 4294967295"}}},
        {L"", L"type='numericRange_double' min='0' max='100'",
         {{L"100.000005", ""}, {L"-0.00001", ""}, {L"100.1", "0 to 100"}, {L"-0.0001", "0 to 100"},
          {L"1e400", "not floating"}, {L"nan", "not floating"}, {L"0x10", "not floating"}, {L"1,5", "not floating"}}},
        {L"", L"type='numericRange_double'", {{L"-1e300", ""}, {L"1e300", ""}}},
    };
    // clang-format on
    for (const Case& c : cases)
    {
        SCOPED_TRACE(c.validator);
        const std::unique_ptr<IValidator> validator = Make(c.control, c.validator);
        ASSERT_TRUE(validator);
        for (const auto& [text, error] : c.errors)
        {
            EXPECT_EQ(validator->Validate(text), error.empty()) << text;
            EXPECT_EQ(Text(validator->GetErrorText()), error) << text;
        }
    }
}

TEST(Validator, IsNotMadeOfRulesWithoutSense)
{
    for (const wchar_t* rules : {L"", L"type='NumericRange'", L"type='numericRange' min='x'"})
        EXPECT_FALSE(Make(L"", rules)) << rules;
}

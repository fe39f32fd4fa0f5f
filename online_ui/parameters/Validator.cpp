#include "online_ui/parameters/Validator.h"

#include "framework/foundation/Guard.h"
#include "framework/foundation/StringUtilities.h"
#include "framework/foundation/TextFormatter.h"
#include "online_ui/common/Conversions.h"
#include "online_ui/common/XmlFunctions.h"

#include <limits>
#include <optional>

namespace
{
// A kind of number: how a value and a limit are written, and what is said of a text that is none.
template <int Base>
struct UnsignedInBase
{
    using Number = unsigned long;
    static constexpr UITextId NoNumber = UITextNoWholeNumber;
    static Number ParseValue(const _bstr_t& text) { return CConversions::to_ulong(text, Base); }
    static Number ParseLimit(const _bstr_t& text) { return CConversions::to_ulong(text, 0); }
    static _bstr_t FormatValue(Number value) { return CConversions::ulong_to_bstr(value); }
};

struct SignedDecimal
{
    using Number = long long;
    static constexpr UITextId NoNumber = UITextNoWholeNumber;
    static Number ParseValue(const _bstr_t& text) { return StringToInt64(text); }
    static Number ParseLimit(const _bstr_t& text) { return ParseValue(text); }
    static _bstr_t FormatValue(Number value) { return Int64ToString(value); }
};

struct UnsignedDecimal
{
    using Number = unsigned long long;
    static constexpr UITextId NoNumber = UITextNoWholeNumber;
    static Number ParseValue(const _bstr_t& text) { return StringToUInt64(text); }
    static Number ParseLimit(const _bstr_t& text) { return ParseValue(text); }
    static _bstr_t FormatValue(Number value) { return UInt64ToString(value); }
};

struct Floating
{
    using Number = double;
    static constexpr UITextId NoNumber = UITextNoFloatingNumber;
    static Number ParseValue(const _bstr_t& text) { return CConversions::to_double(text); }
    static Number ParseLimit(const _bstr_t& text) { return ParseValue(text); }
    static _bstr_t FormatValue(Number value) { return FormatText(L"%g", {value}); }
};

// As they stand in the document. An empty one sets no rule.
struct Rules
{
    _bstr_t minimum;
    _bstr_t maximum;
    _bstr_t step;
};

template <class Kind>
class TValidatorNumericRange final : public IValidator
{
public:
    using Number = typename Kind::Number;
    using Limits = std::numeric_limits<Number>;

    TValidatorNumericRange(const Rules& rules, const ITextResource& texts)
        : m_texts(texts),
          m_minimum(ReadRule(rules.minimum, Limits::is_integer ? Limits::min() : -Limits::infinity())),
          m_maximum(ReadRule(rules.maximum, Limits::is_integer ? Limits::max() : Limits::infinity())),
          m_step(ReadRule(rules.step, 0))
    {
    }

    bool Validate(const _bstr_t& text) override
    {
        const std::optional<_bstr_t> error = FindError(text);
        m_errorText = error.value_or(L"");
        return !error;
    }

    _bstr_t GetErrorText() const override { return m_errorText; }

private:
    static Number ReadRule(const _bstr_t& text, Number absent)
    {
        return text.length() ? Kind::ParseLimit(text) : absent;
    }

    static _bstr_t Fill(const _bstr_t& message, const wchar_t* placeholder, Number value)
    {
        return CStringUtilities::Replace(message, placeholder, Kind::FormatValue(value));
    }

    std::optional<_bstr_t> FindError(const _bstr_t& text) const
    {
        Number value = 0;
        if (FAILED(Guard("TValidatorNumericRange::Validate", [&] { value = Kind::ParseValue(text); })))
            return m_texts.GetTextById(Kind::NoNumber);
        if (!IsInRange(value))
            return Fill(Fill(m_texts.GetTextById(UITextNumberOutOfRange), L"{min}", m_minimum), L"{max}",
                        m_maximum);

        if constexpr (Limits::is_integer)
            if (m_step > 0 && value % m_step)
                return Fill(m_texts.GetTextById(UITextNotDivisible), L"{step}", m_step);
        return {};
    }

    bool IsInRange(Number value) const
    {
        constexpr double Tolerance = 0.00001;  // a limit is a rounded text
        if constexpr (Limits::is_integer)
            return value >= m_minimum && value <= m_maximum;
        else
            return m_minimum - value <= Tolerance && value - m_maximum <= Tolerance;
    }

    const ITextResource& m_texts;
    const Number m_minimum;
    const Number m_maximum;
    const Number m_step;
    _bstr_t m_errorText;
};

using CValidatorNumericRangeBase2 = TValidatorNumericRange<UnsignedInBase<2>>;
using CValidatorNumericRangeBase16 = TValidatorNumericRange<UnsignedInBase<16>>;
using CValidatorNumericRange = TValidatorNumericRange<SignedDecimal>;
using CValidatorNumericRangeUnsigned = TValidatorNumericRange<UnsignedDecimal>;
using CValidatorNumericRange_double = TValidatorNumericRange<Floating>;

std::unique_ptr<IValidator> Create(IXMLDOMNode* control, const ITextResource& texts)
{
    const std::vector<IXMLDOMNodePtr> elements = GetChildElements(control, L"Validator");
    if (elements.empty()) return nullptr;

    IXMLDOMNode* const element = elements.front();
    const auto is = [&](const wchar_t* type) { return IsAttribute(element, L"type", type); };
    Rules rules = {ReadAttribute(element, L"min", L""), ReadAttribute(element, L"max", L""), L""};

    if (is(L"numericRange_double")) return std::make_unique<CValidatorNumericRange_double>(rules, texts);
    if (is(L"numericRange_Hexa") || is(L"numericRange_hex"))
        return std::make_unique<CValidatorNumericRangeBase16>(rules, texts);
    if (is(L"numericRange_bin") || (is(L"numericRange") && IsAttribute(control, L"editFormat", L"%b")))
        return std::make_unique<CValidatorNumericRangeBase2>(rules, texts);
    if (!is(L"numericRange")) return nullptr;

    rules.step = ReadAttribute(element, L"step", L"");
    if (CStringUtilities::StartsWith(ReadAttribute(control, L"valueType", L""), L"EUInt"))
        return std::make_unique<CValidatorNumericRangeUnsigned>(rules, texts);
    return std::make_unique<CValidatorNumericRange>(rules, texts);
}
}  // namespace

std::unique_ptr<IValidator> CValidatorFactory::CreateValidator(IXMLDOMNode* control,
                                                               const ITextResource& texts)
{
    return GuardResult<std::unique_ptr<IValidator>>("CValidatorFactory::CreateValidator", nullptr,
                                                    [&] { return Create(control, texts); });
}

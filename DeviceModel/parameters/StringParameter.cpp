#include "DeviceModel/parameters/StringParameter.h"

#include <algorithm>
#include <cwctype>
#include <stdexcept>
#include <string>

#include "DeviceModel/parameters/BinaryBuffer.h"
#include "framework/foundation/Conversions.h"
#include "framework/foundation/LanguageSupport.h"
#include "framework/foundation/StringUtilities.h"
#include "framework/foundation/TextFormatter.h"

namespace
{
constexpr size_t CharactersPerGroup = 4;  // of packed ASCII
constexpr size_t OctetsPerGroup = 3;

size_t GetImageSize(const ParameterData& data)
{
    switch (data.type)
    {
    case EPackedAscii:
        if (data.length % CharactersPerGroup)
            throw std::range_error(
                static_cast<const char*>(GetLanguageText(L"EDMERROR_INVALID_PACKED_ASCII_STRING_LENGTH")));
        return data.length / CharactersPerGroup * OctetsPerGroup;
    case EBitString:
        return data.length / 8;
    default:
        return data.length;
    }
}

_bstr_t ToUpper(const _bstr_t& text)
{
    std::wstring result(ToView(text));
    std::ranges::transform(result, result.begin(),
                           [](wchar_t character) { return std::towupper(character); });
    return ToBstr(result);
}

std::wstring ToCharacters(std::span<const BYTE> octets)
{
    return {octets.begin(), std::ranges::find(octets, 0)};
}

// The characters of a text, and what is said when it has others.
struct TextRule
{
    EValueType type;
    const wchar_t* ranges;  // the first and the last character of each
    const wchar_t* errorKey;
    const char* defaultError;  // that SetDefaultValue throws; null: a default is not checked
};
constexpr TextRule TextRules[] = {
    {EPackedAscii, L" _",       L"EDMERROR_INVALID_PACKED_ASCII_STRING",       "Not a valid packed ascii string"     },
    {EAscii,       L"\x01\xFF", L"EDMERROR_INVALID_ASCII_STRING",              nullptr                               },
    {EBitString,   L"09AFaf",   L"EDMERROR_INVALID_BIT_STRING_FORMAT",         "not a valid string for ff bit string"},
    {EOctetString, L"09AF",     L"FF_OCTET_PARAMETER_INVALID_FORMAT",          "not a valid ff octet string"         },
    {EFFVisible,   L" ~",       L"FF_VISIBLE_STRING_PARAMETER_INVALID_FORMAT", "Not a valid visible ff string"       },
};

const TextRule& GetTextRule(EValueType type)
{
    return *std::ranges::find(TextRules, type, &TextRule::type);
}

bool HasOnly(const _bstr_t& text, const wchar_t* ranges)
{
    const auto isAllowed = [ranges](wchar_t character)
    {
        const wchar_t* range = ranges;
        while (*range && (character < range[0] || character > range[1])) range += 2;
        return *range != 0;
    };
    return std::ranges::all_of(ToView(text), isAllowed);
}

bool IsHexadecimal(EValueType type)
{
    return type == EOctetString || type == EBitString;
}
}  // namespace

CStringValueWrapper::CStringValueWrapper(const ParameterData& data, ParameterID id, IVirtualMemory& store)
    : CValueWrapper(data.type, GetImageSize(data), id, store)
{
}

// The device fills its texts up, mostly with blanks, which the user neither sees nor types.
void CStringValueWrapper::SetFromString(const _bstr_t& text)
{
    const std::span<const BYTE> committed = GetOctets(MainImage);
    std::vector<BYTE> octets(committed.begin(), committed.end());
    if (CStringUtilities::TrimRight(text) != CStringUtilities::TrimRight(Decode(committed)))
    {
        octets = Encode(text);
        octets.resize(GetSize(), !committed.empty() && committed.back() == ' ' ? ' ' : 0);
    }
    if (std::ranges::equal(octets, GetOctets(CurrentImage))) return;
    Write(0, octets);
    if (GetType() != EAscii) Announce();
}

_bstr_t CStringPackedAsciiValueWrapper::Normalise(const _bstr_t& typed) const
{
    std::wstring characters(ToView(ToUpper(typed)));
    characters.resize((characters.size() + CharactersPerGroup - 1) / CharactersPerGroup * CharactersPerGroup,
                      L' ');
    return ToBstr(characters);
}

_bstr_t CStringPackedAsciiValueWrapper::Decode(std::span<const BYTE> octets) const
{
    const bool written = std::ranges::any_of(octets, [](BYTE octet) { return octet != 0; });
    std::wstring text;
    for (size_t i = 0; i < octets.size(); i += OctetsPerGroup)
    {
        const DWORD group = written ? octets[i] << 16 | octets[i + 1] << 8 | octets[i + 2] : 0xFFFFFF;
        for (const int shift : {18, 12, 6, 0})
        {
            const DWORD code = group >> shift & 0x3F;
            text += static_cast<wchar_t>(code & 0x20 ? code : code | 0x40);
        }
    }
    return CStringUtilities::TrimRight(ToBstr(text));
}

std::vector<BYTE> CStringPackedAsciiValueWrapper::Encode(const _bstr_t& text) const
{
    std::wstring characters(ToView(text));
    characters.resize(GetSize() / OctetsPerGroup * CharactersPerGroup, L' ');

    std::vector<BYTE> octets;
    for (size_t i = 0; i < characters.size(); i += CharactersPerGroup)
    {
        DWORD group = 0;
        for (size_t k = 0; k < CharactersPerGroup; k++) group = group << 6 | (characters[i + k] & 0x3F);
        for (const int shift : {16, 8, 0}) octets.push_back(static_cast<BYTE>(group >> shift));
    }
    return octets;
}

_bstr_t CStringAsciiValueWrapper::Decode(std::span<const BYTE> octets) const
{
    std::wstring text = ToCharacters(octets);
    std::erase(text, 0xFF);  // the device fills up with these
    while (!text.empty() && std::iswspace(text.back())) text.pop_back();
    return ToBstr(text);
}

std::vector<BYTE> CStringAsciiValueWrapper::Encode(const _bstr_t& text) const
{
    const std::wstring_view characters = ToView(text).substr(0, GetSize());
    return {characters.begin(), characters.end()};
}

_bstr_t CStringFFVisibleValueWrapper::Decode(std::span<const BYTE> octets) const
{
    return ToBstr(ToCharacters(octets));
}

_bstr_t CStringFFOctetValueWrapper::Normalise(const _bstr_t& typed) const
{
    return ToUpper(typed);
}

_bstr_t CStringFFOctetValueWrapper::Decode(std::span<const BYTE> octets) const
{
    return ToHexString(octets);
}

std::vector<BYTE> CStringFFOctetValueWrapper::Encode(const _bstr_t& text) const
{
    if (text.length() != 2 * GetSize()) throw std::runtime_error("Length of strings does not match.");
    return CConversions::to_byte_array(text, false);
}

_bstr_t CStringBitStringValueWrapper::Normalise(const _bstr_t& typed) const
{
    return CStringUtilities::Replace(typed, L"0x", L"");
}

_bstr_t CStringBitStringValueWrapper::Decode(std::span<const BYTE> octets) const
{
    return L"0x" + ToHexString(std::vector<BYTE>(octets.rbegin(), octets.rend()));
}

std::vector<BYTE> CStringBitStringValueWrapper::Encode(const _bstr_t& text) const
{
    const _bstr_t digits = Normalise(text);
    if (digits.length() != 2 * GetSize())
        throw std::runtime_error(
            static_cast<const char*>(GetLanguageText(L"EDMERROR_ENGINEERING_VALUE_STRING_LENGTH_MISMATCH")));
    std::vector<BYTE> octets = CConversions::to_byte_array(digits, false);
    std::ranges::reverse(octets);
    return octets;
}

DWORD CStringParameter::GetFieldLength() const
{
    return GetValueType() == EOctetString ? 2 * GetMaxLength() : GetMaxLength();
}

bool CStringParameter::SetFromEngineeringValue(const _bstr_t& text, _bstr_t& errorText)
{
    const _bstr_t normalised = GetValueWrapper()->Normalise(text);
    if (!CanStore(normalised, errorText)) return false;
    GetValueWrapper()->SetFromString(normalised);
    return true;
}

bool CStringParameter::CanStore(const _bstr_t& text, _bstr_t& errorText) const
{
    const TextRule& rule = GetTextRule(GetValueType());
    const size_t digits = 2 * GetRawSize();
    if (IsHexadecimal(rule.type) ? text.length() == digits : text.length() <= GetMaxLength())
    {
        if (HasOnly(text, rule.ranges)) return true;
        errorText = GetLanguageText(rule.errorKey);
    }
    else if (rule.type == EBitString)
        errorText = FormatText(GetLanguageText(L"EDMERROR_ENGINEERING_VALUE_BITSTRING_LENGTH_ERROR"),
                               {GetRawSize(), digits});
    else
        errorText = FormatText(GetLanguageText(L"EDMERROR_ENGINEERING_VALUE_STRING_LENGTH_EXCEEDED"),
                               {GetMaxLength()});
    return false;
}

void CStringParameter::SetDefaultValue(CLiteral text)
{
    const char* const error = GetTextRule(GetValueType()).defaultError;
    _bstr_t reason;
    if (error && !CanStore(text, reason)) throw std::invalid_argument(error);
    ChangeData().defaultText = text;
}

_bstr_t CStringParameter::GetDefaultValue() const
{
    if (!IsHexadecimal(GetValueType()) || !GetData().defaultText.IsEmpty()) return GetData().defaultText;
    return ToBstr(std::wstring(2 * GetRawSize(), L'0'));
}

void CStringParameter::ApplyDefaultValue()
{
    _bstr_t errorText;
    if (const _bstr_t text = GetDefaultValue(); text.length()) SetFromEngineeringValue(text, errorText);
}

_bstr_t COctetStringParameter::GetUnit() const
{
    return GetData().unitKey.IsEmpty() ? L"hex" : CStringParameter::GetUnit();
}

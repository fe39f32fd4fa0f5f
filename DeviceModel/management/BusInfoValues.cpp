#include "DeviceModel/management/BusInfoValues.h"

#include "framework/foundation/StringUtilities.h"
#include "framework/foundation/TextFormatter.h"

namespace BusInfo
{
_bstr_t FmsFeatures(const Sources& sources, WORD)
{
    return FormatHex(sources.Get(&CNmRestrictions::GetFmsFeaturesSupportedFirst), sizeof(DWORD)) +
           FormatHex(sources.Get(&CNmRestrictions::GetFmsFeaturesSupportedSecond), sizeof(DWORD));
}

_bstr_t Number(const Sources&, WORD number)
{
    return ToText(number);
}

_bstr_t FormatHex(DWORD value, int octets)
{
    return FormatText(L"%0" + ToText(2 * octets) + L"x", {value});
}

_bstr_t AsItIs(const _bstr_t& text)
{
    return text;
}

_bstr_t PadEven(const _bstr_t& text)
{
    return text.length() % 2 ? L"0" + text : text;
}

_bstr_t AsDigits(const _bstr_t& bits)
{
    return PadEven(CStringUtilities::Replace(bits, L"0x", L""));
}

_bstr_t AsFlag(const _bstr_t& boolean)
{
    return CConversions::bool_to_bstr(CConversions::to_bool(boolean));
}

_bstr_t HexAsUInt8(const _bstr_t& octets)
{
    return ToText(CConversions::to_byte(octets, 16));
}

_bstr_t HexAsUInt32(const _bstr_t& octets)
{
    return ToText(CConversions::to_uint(octets, 16));
}

_bstr_t HexAsInt32(const _bstr_t& octets)
{
    return CConversions::int_to_bstr(static_cast<int>(CConversions::to_uint(octets, 16)));
}

_bstr_t HexAsFlag(const _bstr_t& octets)
{
    return CConversions::bool_to_bstr(CStringUtilities::IsEqual(octets, L"FF", true));
}
}  // namespace BusInfo

#pragma once

#include <span>
#include <tuple>

#include "DeviceModel/capabilities/CffExtractor.h"
#include "DeviceModel/management/FFMIBCache.h"
#include "framework/foundation/Conversions.h"

// Where the values of the bus information come from, and the forms of their texts.
namespace BusInfo
{
// The device and its capabilities file. The sources below find an object in them by its class.
struct Sources
{
    auto GetObjects() const
    {
        CFFNetworkMIB& network = cache.GetNetworkMIB();
        CFFSystemMIB& system = cache.GetSystemMIB();
        return std::tie(
            capabilities.GetNetworkManagement().GetNmRestrictions(),
            capabilities.GetSystemManagement().GetSmCapabilities(), network.GetVcrListControl(),
            network.GetVcrListCharacteristics(), network.GetVcrStaticEntry(), network.GetVcrDynamicEntry(),
            network.GetVcrStatisticsEntry(), network.GetDlmeBasicInfo(), network.GetDlmeBasicStatistics(),
            network.GetPrimaryLinkMasterFlag(), network.GetLiveListStatusArray(),
            network.GetMaxTokenHoldTime(), network.GetBootOperatFunctionalClass(),
            network.GetDlmeLinkMasterInfo(), network.GetDlmeLinkSettings(),
            network.GetDlmeLinkMasterStatistics(), network.GetLastValues(),
            network.GetLinkScheduleActivation(), network.GetLinkScheduleListCharacteristics(),
            network.GetScheduleDescriptor(), network.GetChannelStates(), network.GetPlmeBasicInfo(),
            network.GetMmeWireStatistics(), system.GetCurrentTime(), system.GetTimeLastReceived(),
            system.GetDeviceId(), system.GetPdTag(), system.GetFbStartEntry());
    }

    template <class Object, class Value>
    Value Get(Value (Object::*getter)() const) const
    {
        using Reference = std::conditional_t<std::is_base_of_v<CMIBObject, Object>, Object&, const Object&>;
        return (std::get<Reference>(GetObjects()).*getter)();
    }

    CFFMIBCache& cache;
    const CCffExtractor& capabilities;
};

// One attribute of the document. The number that its source gets is the index of the section's first object
// in the device, or the number of a list entry.
struct BusInfoItem
{
    const wchar_t* element;
    const wchar_t* attribute;
    _bstr_t (*source)(const Sources& sources, WORD number);
    _bstr_t (*form)(const _bstr_t& text);
};
using Items = std::span<const BusInfoItem>;

inline _bstr_t ToText(const _bstr_t& text)
{
    return text;
}

inline _bstr_t ToText(DWORD number)
{
    return CConversions::ulong_to_bstr(number);
}

// Sources. Numbers come in decimal.

// What the capabilities file says, or what has been read before.
template <auto Getter>
_bstr_t From(const Sources& sources, WORD)
{
    return ToText(sources.Get(Getter));
}

// Nothing where the capabilities file lacks this virtual field device.
template <auto Getter>
_bstr_t FromVfd(const Sources& sources, WORD number)
{
    const CSystemManagement::SmVfds& vfds = sources.capabilities.GetSystemManagement().GetSmVfds();
    return vfds.contains(number) ? ToText((vfds.at(number).*Getter)()) : L"";
}

// An object of one value, read from the device now.
template <WORD Offset, auto Reader, auto Getter>
_bstr_t Read(const Sources& sources, WORD firstIndex)
{
    (sources.cache.*Reader)(firstIndex + Offset);
    return sources.Get(Getter);
}

// The same as hexadecimal digits.
template <WORD Offset>
_bstr_t ReadRaw(const Sources& sources, WORD firstIndex)
{
    return sources.cache.ReadRawObject(firstIndex + Offset);
}

_bstr_t FmsFeatures(const Sources& sources, WORD);  // both halves, as hexadecimal digits
_bstr_t Number(const Sources&, WORD number);

// Forms.

_bstr_t FormatHex(DWORD value, int octets);  // lower case, two digits for each octet

template <int Octets>
_bstr_t AsHex(const _bstr_t& decimal)
{
    return FormatHex(CConversions::to_ulong(decimal, 10), Octets);
}

_bstr_t AsItIs(const _bstr_t& text);
_bstr_t PadEven(const _bstr_t& text);    // "0" in front of an odd number of characters
_bstr_t AsDigits(const _bstr_t& bits);   // without "0x"
_bstr_t AsFlag(const _bstr_t& boolean);  // "1" or "0"

// Of hexadecimal digits. The numbers throw for a text that is none.
_bstr_t HexAsUInt8(const _bstr_t& octets);
_bstr_t HexAsUInt32(const _bstr_t& octets);
_bstr_t HexAsInt32(const _bstr_t& octets);
_bstr_t HexAsFlag(const _bstr_t& octets);
}  // namespace BusInfo

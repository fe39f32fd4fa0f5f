#include "DeviceModel/capabilities/DeviceHeader.h"

#include "DeviceModel/capabilities/CffKeywords.h"

namespace
{
bool ReadFileType(std::wstring_view line, CffValue& value)
{
    std::wstring_view key, text;
    if (!CStringHelper::SplitAt(line, L"=", key, text)) return false;
    value.number = FileTypeFromString(text).value_or(0);
    return true;
}

constexpr CffKey FileKeys[] = {
    {L"Description", ReadText    },
    {L"FileType",    ReadFileType},
    {L"FileDate",    ReadRawText },
    {L"CffVersion",  ReadRawText },
};

constexpr auto ReadCommClass = ReadKeywords<CommClassFromString, WORD>;
constexpr auto ReadCommSubClass = ReadKeywords<CommSubClassFromString, WORD>;

constexpr CffKey DeviceKeys[] = {
    {L"DeviceName",   ReadText                           },
    {L"CommGroup",    ReadUInt8                          },
    {L"CommClass",    ReadCommClass                      },
    {L"CommSubClass", ReadCommSubClass                   },
    {L"DeviceClass",  ReadKeywords<DeviceClassFromString>},
};

constexpr CffKey VfdKeys[] = {
    {L"VendorName",    ReadText  },
    {L"ModelName",     ReadText  },
    {L"Revision",      ReadText  },
    {L"VersionOD",     ReadUInt8 },
    {L"ProfileNumber", ReadUInt16},
};
}  // namespace

CFileHeader::CFileHeader() : CCffSection(L"[File Header]", FileKeys) {}

CDeviceHeader::CDeviceHeader() : CCffSection(L"[Device Header]", DeviceKeys) {}

CDeviceVfd::CDeviceVfd() : CNumberedCffSection(VfdKeys) {}

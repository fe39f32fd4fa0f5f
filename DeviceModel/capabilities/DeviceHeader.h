#pragma once

#include "DeviceModel/capabilities/CffSection.h"

enum CffFileType : DWORD
{
    CapabilitiesFile = 1,  // the other kinds describe downloads and uploads
};

// [File Header]
class CFileHeader : public CCffSection
{
public:
    CFileHeader();

    DWORD GetFileType() const { return GetNumber(L"FileType"); }
};

// [Device Header]
class CDeviceHeader : public CCffSection
{
public:
    CDeviceHeader();
};

inline constexpr CffHeader DeviceVfdHeader{L"[Device VFD", L"]"};

// [Device VFD 1]
class CDeviceVfd : public CNumberedCffSection<DeviceVfdHeader>
{
public:
    CDeviceVfd();

    BYTE GetVfdNumber() const { return GetKey(); }
};

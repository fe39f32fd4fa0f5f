#include "framework/foundation/OSVersionInfo.h"

#include <iterator>

#include "framework/foundation/TextFormatter.h"

namespace
{
constexpr wchar_t OtherSystem[] =
    L"Microsoft OS other than Windows 2000, XP, 2003 Server, 2008 Server, Vista, 7";

// By the number that GetProductInfo gives.
constexpr const wchar_t* Editions[] = {
    L"An unknown NAME_PRODUCT",
    L"Ultimate Edition",
    L"Home Basic Edition",
    L"Home Premium Edition",
    L"Enterprise Edition",
    L"Home Basic Edition",
    L"Business Edition",
    L"Server Standard Edition (full installation)",
    L"Server Datacenter Edition (full installation)",
    L"Small Business Server",
    L"Server Enterprise Edition (full installation)",
    L"Starter Edition",
    L"Server Datacenter Edition (core installation)",
    L"Server Standard Edition (core installation)",
    L"Server Enterprise Edition (core installation)",
    L"Server Enterprise Edition for Itanium-based Systems",
    L"Business Edition",
    L"Web Server Edition (full installation)",
    L"Cluster Server Edition",
    L"Home Server Edition",
    L"Storage Server Express Edition",
    L"Storage Server Standard Edition",
    L"Storage Server Workgroup Edition",
    L"Storage Server Enterprise Edition",
    L"Server for Small Business Edition",
    L"Small Business Server Premium Edition",
};
static_assert(std::size(Editions) == 26);

_bstr_t GetProductName(const OSVERSIONINFOEXW& version)
{
    const bool isWorkstation = version.wProductType == VER_NT_WORKSTATION;
    switch (version.dwMajorVersion * 10 + version.dwMinorVersion)
    {
    case 61:
        return L"Windows 7";
    case 60:
        return isWorkstation ? L"Windows Vista" : L"Windows Server 2008";
    case 52:
        if (isWorkstation) return L"Windows XP Professional";
        return GetSystemMetrics(SM_SERVERR2) ? L"Windows Server 2003 R2" : L"Windows Server 2003";
    case 51:
        return version.wSuiteMask & VER_SUITE_PERSONAL ? L"Windows XP Home Edition"
                                                       : L"Windows XP Professional";
    case 50:
        return isWorkstation ? L"Windows 2000 Professional" : L"Windows 2000 Server";
    default:
        return {};
    }
}
}  // namespace

COSVersionInfo::COSVersionInfo()
{
    version.dwOSVersionInfoSize = sizeof(version);
    if (!GetVersionExW(reinterpret_cast<OSVERSIONINFOW*>(&version))) version = {};

    SYSTEM_INFO system;
    GetNativeSystemInfo(&system);
    architecture = system.wProcessorArchitecture;
    GetProductInfo(6, 0, 0, 0, &edition);
}

_bstr_t COSVersionInfo::GetName() const
{
    if (!version.dwMajorVersion) return L"";

    if (version.dwPlatformId != VER_PLATFORM_WIN32_NT || version.dwMajorVersion < 5) return OtherSystem;

    const _bstr_t product = GetProductName(version);
    _bstr_t name = product.length() ? L"Microsoft " + product : OtherSystem;
    if (version.dwMajorVersion == 6 && edition < std::size(Editions))
        name += L" " + _bstr_t(Editions[edition]);
    if (version.dwMajorVersion == 6 || version.dwMinorVersion)
    {
        if (architecture == PROCESSOR_ARCHITECTURE_AMD64) name += L", 64-bit";
        if (architecture == PROCESSOR_ARCHITECTURE_INTEL) name += L", 32-bit";
    }
    if (*version.szCSDVersion) name += L"," + _bstr_t(version.szCSDVersion);
    return name;
}

_bstr_t COSVersionInfo::GetVersion() const
{
    if (!version.dwMajorVersion) return L"";
    return FormatText(L"%d.%d.%d build %d", {version.dwMajorVersion, version.dwMinorVersion,
                                             version.dwBuildNumber, version.dwBuildNumber});
}

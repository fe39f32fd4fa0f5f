#include "DeviceModel/capabilities/ShellHelper.h"

#include <shlobj.h>

_bstr_t CShellHelper::GetAppDataFolder()
{
    wchar_t path[MAX_PATH] = {};
    return SHGetFolderPathW(nullptr, CSIDL_APPDATA, nullptr, SHGFP_TYPE_CURRENT, path) == S_OK ? path : L"";
}

bool CShellHelper::CreateDirectoryTree(const _bstr_t& path)
{
    return SHCreateDirectoryExW(nullptr, path, nullptr) == ERROR_SUCCESS;
}

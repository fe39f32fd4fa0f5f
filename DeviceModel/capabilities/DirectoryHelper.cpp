#include "DeviceModel/capabilities/DirectoryHelper.h"

#include "framework/foundation/Path.h"
#include "framework/foundation/StringUtilities.h"
#include "platform/com/Module.h"

_bstr_t CDirectoryHelper::GetModuleDirectory()
{
    return ::GetModuleDirectory(GetModule());
}

_bstr_t CDirectoryHelper::MakeAbsolutePath(const _bstr_t& path)
{
    return CStringUtilities::Contains(path, L":\\") ? path : CombinePath(GetModuleDirectory(), path);
}

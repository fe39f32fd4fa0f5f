#include "online_ui/common/Registry.h"

#include <commctrl.h>

#include "online_ui/common/Conversions.h"

_bstr_t ReadRegistryString(HKEY root, const wchar_t* key, const wchar_t* name)
{
    wchar_t text[256] = {};
    DWORD size = sizeof(text);
    // Unlike a plain query, this terminates a text that was stored without its zero.
    const LSTATUS status = RegGetValueW(root, key, name, RRF_RT_REG_SZ, nullptr, text, &size);
    return status == ERROR_SUCCESS ? text : L"";
}

DWORD GetToolTipStyle()
{
    constexpr long FirstVersionWithBalloons = 5;  // they came with the web browser's common controls
    const _bstr_t version =
        ReadRegistryString(HKEY_LOCAL_MACHINE, L"SOFTWARE\\Microsoft\\Internet Explorer", L"Version");
    return BstrToLong(version) >= FirstVersionWithBalloons ? TTS_BALLOON : 0;
}

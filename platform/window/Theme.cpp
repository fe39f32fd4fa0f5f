#include "platform/window/Theme.h"

#include "platform/com/Module.h"

#include <commctrl.h>

namespace
{
constexpr int ManifestId = 2;

class CActivationContext
{
public:
    CActivationContext()
    {
        const std::wstring path = GetModulePath();
        ACTCTXW description = {};
        description.cbSize = sizeof description;
        description.dwFlags = ACTCTX_FLAG_HMODULE_VALID | ACTCTX_FLAG_RESOURCE_NAME_VALID;
        description.lpSource = path.c_str();
        description.hModule = GetModule();
        description.lpResourceName = MAKEINTRESOURCEW(ManifestId);
        m_handle = CreateActCtxW(&description);
    }

    ~CActivationContext()
    {
        if (m_handle != INVALID_HANDLE_VALUE) ReleaseActCtx(m_handle);
    }

    bool Activate(ULONG_PTR& cookie) const
    {
        return m_handle != INVALID_HANDLE_VALUE && ActivateActCtx(m_handle, &cookie);
    }

private:
    HANDLE m_handle;
};

bool RegisterCommonControls()
{
    const INITCOMMONCONTROLSEX classes = {sizeof classes, ICC_WIN95_CLASSES | ICC_DATE_CLASSES |
                                                              ICC_INTERNET_CLASSES | ICC_STANDARD_CLASSES};
    return InitCommonControlsEx(&classes);
}
}  // namespace

CThemeScope::CThemeScope()
{
    static const CActivationContext context;
    m_isActive = context.Activate(m_cookie);  // without it the windows only look old
    [[maybe_unused]] static const bool registered = RegisterCommonControls();
}

CThemeScope::~CThemeScope()
{
    if (m_isActive) DeactivateActCtx(0, m_cookie);
}

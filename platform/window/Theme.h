#pragma once

#include "platform/com/Com.h"

// While it lives, new windows and image lists are the themed common controls, whatever the frame application
// uses. The manifest that asks for them is this module's resource 2.
class CThemeScope
{
public:
    CThemeScope();
    CThemeScope(const CThemeScope&) = delete;
    CThemeScope& operator=(const CThemeScope&) = delete;
    ~CThemeScope();

private:
    ULONG_PTR m_cookie = 0;
    bool m_isActive = false;
};

#pragma once

#include "platform/window/Window.h"

// A modeless dialog from a template in this module's resources.
class CDialog : public CWindow
{
public:
    void Create(int templateId, HWND parent);  // throws a _com_error when it cannot be made

    HWND GetItem(int id) const { return GetDlgItem(GetHandle(), id); }

protected:
    virtual void OnInitDialog() {}  // the items exist; the focus stays where it is
};

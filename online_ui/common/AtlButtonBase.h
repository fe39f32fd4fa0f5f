#pragma once

#include "platform/window/Window.h"

// A push button that is the default button while it has the focus: Return presses it.
class CAtlButtonBase : public CWindow
{
public:
    void CreateButton(HWND parent, const RECT& bounds, const _bstr_t& text = {});  // TAB reaches it

protected:
    MessageResult OnMessage(const WindowMessage& message) override;

private:
    void ShowAsDefault(bool isDefault);

    bool m_isReturnDown = false;  // else its release is that of a Return that has closed a question
};

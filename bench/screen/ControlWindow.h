#pragma once

#include "bench/screen/TopWindow.h"

namespace Bench
{
// A window of the frame that an ActiveX control fills, active in place.
class CControlWindow : public CTopWindow
{
public:
    explicit CControlWindow(const IUnknownPtr& control, SIZE client = {1000, 700},
                            const wchar_t* title = L"Bench");
    ~CControlWindow() override;

    IUnknownPtr GetControl() const { return m_control; }  // null once it is closed
    HWND GetControlWindow() const;                        // null when it has none
    void Close();                                         // deactivates the control and lets go of it

private:
    MessageResult OnMessage(const WindowMessage& message) override;

    IUnknownPtr m_control;
};
}  // namespace Bench

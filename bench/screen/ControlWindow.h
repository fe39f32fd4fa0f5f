#pragma once

#include "bench/screen/TopWindow.h"

namespace Bench
{
// An ActiveX control, active in place, that fills a window of the frame.
class CHostedControl
{
public:
    CHostedControl(const IUnknownPtr& control, HWND window);
    CHostedControl(const CHostedControl&) = delete;
    CHostedControl& operator=(const CHostedControl&) = delete;
    ~CHostedControl() { Close(); }

    IUnknownPtr GetControl() const { return m_control; }  // null once it is closed
    HWND GetControlWindow() const;                        // null when it has none
    void Fit();                                           // to the window's new size
    void Close();                                         // deactivates the control and lets go of it

private:
    const HWND m_window;
    IUnknownPtr m_control;
};

// A top window for a control.
class CControlWindow : public CTopWindow
{
public:
    explicit CControlWindow(const IUnknownPtr& control, SIZE client = {1000, 700},
                            const wchar_t* title = L"Bench");
    ~CControlWindow() override;

    IUnknownPtr GetControl() const { return m_hosted.GetControl(); }
    HWND GetControlWindow() const { return m_hosted.GetControlWindow(); }
    void Close() { m_hosted.Close(); }

private:
    MessageResult OnMessage(const WindowMessage& message) override;

    CHostedControl m_hosted;
};
}  // namespace Bench

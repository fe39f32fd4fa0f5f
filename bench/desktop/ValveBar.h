#pragma once

#include "bench/positioner/Positioner.h"
#include "platform/window/Window.h"

namespace Bench
{
// Shows the valve as it moves, and lets a person set its set point where the control system would.
class CValveBar : public CWindow
{
public:
    static constexpr int Height = 30;

    CValveBar(HWND parent, CPositioner& positioner);
    ~CValveBar() override { Destroy(); }

private:
    MessageResult OnMessage(const WindowMessage& message) override;
    HWND Add(const wchar_t* className, const wchar_t* text, DWORD style, int width);
    void Refresh();

    CPositioner& m_positioner;
    int m_end = 6;  // of the last item
    HWND m_setPoint = nullptr;
    HWND m_setPointText = nullptr;
    HWND m_travel = nullptr;
    HWND m_travelText = nullptr;
    HWND m_state = nullptr;
};
}  // namespace Bench

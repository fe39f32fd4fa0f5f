#pragma once

#include "platform/window/Window.h"

constexpr COLORREF LedGreen = RGB(0, 255, 0);
constexpr COLORREF LedYellow = RGB(255, 255, 0);
constexpr COLORREF LedOrange = RGB(255, 128, 0);
constexpr COLORREF LedRed = RGB(255, 0, 0);
constexpr COLORREF LedBlue = RGB(0, 0, 255);

// A round lamp. Only one that is lit has a dark rim, so that nobody has to tell it by its colour.
class CLed : public CWindow
{
public:
    static constexpr int Size = 20;
    static const wchar_t* GetWindowClass();  // "QeritLed" in the template of a dialog

    void SetLight(std::optional<COLORREF> light);  // none is off

protected:
    MessageResult OnMessage(const WindowMessage& message) override;

private:
    void Paint(HDC context) const;

    std::optional<COLORREF> m_light;
};

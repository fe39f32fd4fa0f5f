#pragma once

#include <gmock/gmock.h>

#include "bench/frame/Wait.h"
#include "bench/screen/User.h"
#include "tests/support/Picture.h"
#include "tests/support/RecordingController.h"
#include "tests/support/TemporaryDirectory.h"

using Events = std::vector<std::string>;

// A page without controls.
class CBlankView : public IApplicationView
{
public:
    CBlankView(long id, HWND parent, long width = 10) : m_id(id)
    {
        m_window.Create(parent, {.className = WC_STATICW, .style = 0, .bounds = MakeRect(5, 5, width, 10)});
    }

    long GetViewId() const override { return m_id; }
    HWND GetHwnd() const override { return m_window.GetHandle(); }
    bool IsActivated() const override { return m_isActivated; }
    void Activate() override { m_isActivated = true; }
    ControlState GetViewState() const override { return state; }
    void UpdateUI(UINotificationId id, const _bstr_t& text) override
    {
        notifications.push_back(std::to_string(id) + " " + Text(text));
    }

    void SetUIController(IUIController*) override {}
    void Deactivate() override {}
    _bstr_t GetListOfControls() const override { return {}; }
    void UpdateControls(const _bstr_t&) override {}
    void UpdateEditState() override {}
    void UpdateViewState() override {}
    ViewStateInfo GetViewStateInfo() const override { return {}; }
    bool HasInvalidWritableControl() const override { return false; }
    bool HasModifiedValidControl() const override { return false; }
    void SetToolTip(HWND, const _bstr_t&) override {}
    void RemoveToolTip(HWND) override {}
    bool GetScrollOffset(POINT&) const override { return false; }
    void SetScrollOffset(POINT) override {}
    void RecalcLayout() override {}
    void DetachHostedControls() override {}

    ControlState state = StateNormal;
    Events notifications;

private:
    const long m_id;
    CWindow m_window;
    bool m_isActivated = false;
};

class CAreaController : public CRecordingController
{
public:
    void ShowView(long id) override
    {
        if (showsViews) CRecordingController::ShowView(id);
    }

    bool showsViews = true;
};

// An area in a window of its own.
template <class Area>
class CAreaTest : public testing::Test
{
protected:
    CAreaTest()
    {
        area->Create(controller.window.GetHandle());
        SetWidth(800);
    }

    HWND GetWindow() const { return area->GetHandle(); }

    void SetWidth(long width)
    {
        if constexpr (requires { area->GetHeight(); })
            area->MoveTo(MakeRect(0, 100, width, area->GetHeight()));
        else
            SetWindowBounds(GetWindow(), MakeRect(0, 0, width, 300));
    }

    CBlankView& AddView(long id)
    {
        controller.AddView(id, std::make_unique<CBlankView>(id, controller.window.GetHandle()));
        return static_cast<CBlankView&>(*controller.GetView(id));
    }

    void AskForHelp(DWORD contextId)
    {
        HELPINFO request = {};
        request.dwContextId = contextId;
        area->Send(WM_HELP, 0, reinterpret_cast<LPARAM>(&request));
    }

    CAreaController controller;
    std::unique_ptr<Area> area = std::make_unique<Area>(controller);
};

inline bool TurnsCursorIntoHand(HWND window, const WindowMessage& message)
{
    SetCursor(LoadCursorW(nullptr, IDC_ARROW));
    SendMessageW(window, message.id, message.wParam, message.lParam);
    return GetCursor() == LoadCursorW(nullptr, IDC_HAND);
}

inline bool ShowsHand(HWND window)
{
    return TurnsCursorIntoHand(
        window, {WM_SETCURSOR, reinterpret_cast<WPARAM>(window), MAKELPARAM(HTCLIENT, WM_MOUSEMOVE)});
}

constexpr COLORREF Red = RGB(255, 0, 0);

// A bitmap file: black in its upper half, red in its lower. The width is a multiple of four.
inline _bstr_t WriteBitmap(const CTemporaryDirectory& directory, SIZE size)
{
    std::string pixels;
    for (long row = 0; row < size.cy; ++row)
        for (long column = 0; column < size.cx; ++column)
            pixels += {'\0', '\0', row < size.cy / 2 ? '\xFF' : '\0'};

    const BITMAPINFOHEADER format = {sizeof format, size.cx, size.cy, 1, 24, BI_RGB, 0, 0, 0, 0, 0};
    constexpr DWORD Start = sizeof(BITMAPFILEHEADER) + sizeof format;
    const BITMAPFILEHEADER file = {MAKEWORD('B', 'M'), static_cast<DWORD>(Start + pixels.size()), 0, 0,
                                   Start};
    const auto octets = [](const auto& part)
    { return std::string(reinterpret_cast<const char*>(&part), sizeof part); };
    return directory.Write(L"picture.bmp", octets(file) + octets(format) + pixels);
}

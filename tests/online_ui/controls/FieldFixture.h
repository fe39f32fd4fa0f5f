/*
 * Gives a test one control on a page of its own and records what the control does. Update wraps
 * attributes in a ControlData element and feeds it to the control, which answers through the
 * recording view, where tooltips, layouts and state changes are noted, and through the recording
 * controller, which collects events. Two subclassing helpers watch or disturb a window at message
 * level. The control holds on to the view and the controller, so both have to outlive it.
 */
#pragma once

#include <gmock/gmock.h>

#include <map>
#include <memory>
#include <string>

#include "bench/frame/Wait.h"
#include "bench/screen/User.h"
#include "framework/foundation/XMLLoader.h"
#include "framework/foundation/XMLSelection.h"
#include "online_ui/controls/FdtControlBase.h"
#include "tests/support/Picture.h"
#include "tests/support/RecordingController.h"

// A page that only notes what its controls ask of it.
class CRecordingView : public IApplicationView
{
public:
    explicit CRecordingView(HWND window) : m_window(window) {}

    std::map<HWND, std::string> toolTips;
    // RemoveToolTip goes through SetToolTip and thus counts as well.
    int toolTipChanges = 0;
    int stateChanges = 0;
    int layouts = 0;
    int labelWidth = 200;

    HWND GetHwnd() const override { return m_window; }
    void UpdateViewState() override { ++stateChanges; }
    void RecalcLayout() override { ++layouts; }
    int GetLabelWidth() const override { return labelWidth; }
    void SetToolTip(HWND control, const _bstr_t& text) override
    {
        toolTips[control] = Text(text);
        ++toolTipChanges;
    }
    void RemoveToolTip(HWND control) override { SetToolTip(control, L""); }

    void UpdateUI(UINotificationId, const _bstr_t&) override {}
    long GetViewId() const override { return 3; }
    void SetUIController(IUIController*) override {}
    bool IsActivated() const override { return true; }
    void Activate() override {}
    void Deactivate() override {}
    _bstr_t GetListOfControls() const override { return {}; }
    void UpdateControls(const _bstr_t&) override {}
    void UpdateEditState() override {}
    ControlState GetViewState() const override { return StateNormal; }
    ViewStateInfo GetViewStateInfo() const override { return {}; }
    bool HasInvalidWritableControl() const override { return false; }
    bool HasModifiedValidControl() const override { return false; }
    bool GetScrollOffset(POINT&) const override { return false; }
    void SetScrollOffset(POINT) override {}
    void DetachHostedControls() override {}

private:
    const HWND m_window;
};

// Counts what a window is told to paint, now or later.
class CPaintCounter : public CWindow
{
public:
    // The count is borrowed and has to outlive this object.
    CPaintCounter(HWND window, int& count) : m_count(count) { Subclass(window); }

private:
    MessageResult OnMessage(const WindowMessage& message) override
    {
        for (UINT id : {WM_PAINT, WM_SETTEXT, WM_WINDOWPOSCHANGED, STM_SETICON, CB_SETCURSEL})
            m_count += message.id == id;
        return {};
    }

    int& m_count;
};

// Before the window gets a message, texts come and go, as on another thread. One that was freed too early
// then reads "0x".
class CTextChurn : public CWindow
{
public:
    explicit CTextChurn(HWND window) { Subclass(window); }

private:
    MessageResult OnMessage(const WindowMessage&) override
    {
        std::vector<_bstr_t> texts;
        // The strings are freed on return, before the window handles the message, so memory that
        // was released too early has probably been overwritten by then.
        for (int count = 100; count; --count) texts.emplace_back(L"0x");
        return {};
    }
};

// One control with the tag "17" on a page of its own.
template <class Control>
class CFieldTest : public testing::Test
{
protected:
    CFieldTest() { Make(); }

    void Make(bool hasIconTooltip = false, bool showsDataSet = false)
    {
        // The old control goes first, or its windows would still be on the page while the new ones
        // are made.
        control.reset();
        control =
            std::make_unique<Control>(ControlContext{5, view, controller, hasIconTooltip, showsDataSet});
        control->Create();
        control->SetTag(L"17");
        control->SetGroupId(view.GetViewId());
    }

    void Update(const std::wstring& attributes, const std::wstring& children = L"")
    {
        // Both texts go into the XML unchanged, so special characters must come escaped.
        const std::wstring xml = L"<ControlData " + attributes + L">" + children + L"</ControlData>";
        control->UpdateFromControlData(SelectNode(LoadXml(xml.c_str()), L"ControlData"));
    }

    // From now on the edit model refuses every value.
    void RefuseAll()
    {
        // Replaces a handler set before, and stays until another one is set.
        controller.onEvent = [](CUIEventBase& event) { event.SetRejected(L"refused"); };
    }

    // Whether the same control data a second time leave a window to be painted, or touch a tooltip.
    bool RepaintsFor(const std::wstring& attributes, const std::wstring& children = L"")
    {
        Update(attributes, children);
        // Deals with paints left over from the first update, which would otherwise count against
        // the second.
        Bench::DispatchMessages();

        // Starts at minus the tooltip changes so far, and the return adds the new total: 4 before
        // and 5 after leave -4 + 5 = 1, which is true. The counters below add to the same number.
        int paints = -view.toolTipChanges;
        const CPaintCounter label(control->GetLabelWindow(), paints);
        const CPaintCounter icon(control->GetIconWindow(), paints);
        const CPaintCounter unit(control->GetUnitWindow(), paints);
        Update(attributes, children);
        // Finds paints that are still waiting, also in the input, which has no counter.
        for (HWND window : Bench::GetShownWindows(view.GetHwnd()))
            paints += GetUpdateRect(window, nullptr, FALSE);
        return paints + view.toolTipChanges;
    }

    HWND Input() const { return control->GetInputWindow(); }
    std::string Shown() const { return Text(GetTextOfWindow(Input())); }
    // A window that was not given a tip reads as empty, because the map adds an entry for it.
    std::string IconTip() { return view.toolTips[control->GetIconWindow()]; }
    std::vector<std::string> Events() { return controller.TakeEvents(); }
    void Leave() { SetFocus(view.GetHwnd()); }

    // The order matters: the view takes its window from the controller, and the control, declared
    // last, is destroyed first, while both are still there.
    CRecordingController controller;
    CRecordingView view{controller.window.GetHandle()};
    std::unique_ptr<Control> control;
};

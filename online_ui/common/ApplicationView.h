#pragma once

#include <optional>

#include "online_ui/common/InternalUpdateUI.h"

// To the parent of the window in wParam, which has got the focus by TAB: a page scrolls it into sight.
constexpr UINT WM_SCROLL_CHILD_INTO_VIEW = WM_APP + 10000;

// Of a control, and as the largest of these, of a page and of its entry in the navigation tree.
enum ControlState : int
{
    StateNormal = 0,
    StateRefreshing = 1,  // read from the device periodically
    StateDataSetValue = 2,
    StateModified = 3,
    StateInvalid = 4,
    StateNotAvailable = 5,
};

struct ViewStateInfo
{
    ControlState state = StateNormal;  // the largest among the writable controls
    long viewId = 0;
    _bstr_t tag;  // of the control that gave it
};

// The window with the focus, in terms that outlive its page.
struct FieldFocus
{
    long viewId = 0;
    _bstr_t tag;             // of its control
    size_t window = 0;       // among those with that tag
    size_t windowCount = 0;  // other check boxes may stand for other bits
    DWORD selectionStart = 0;
    DWORD selectionEnd = 0;
    bool isInUse = false;  // the user has not finished an input
};

class IUIController;

// A page, as the controller, the areas and its own controls see it. Deleting it destroys its window.
class IApplicationView : public IInternalUpdateUI
{
public:
    virtual long GetViewId() const = 0;
    virtual HWND GetHwnd() const = 0;
    virtual void SetUIController(IUIController* controller) = 0;

    virtual bool IsActivated() const = 0;
    virtual void Activate() = 0;
    virtual void Deactivate() = 0;

    // The request for the data of its controls, and the DTM's ViewData answer.
    virtual _bstr_t GetListOfControls() const = 0;
    virtual void UpdateControls(const _bstr_t& viewData) = 0;
    virtual void UpdateEditState() = 0;  // after a change of who may write

    virtual void UpdateViewState() = 0;  // the state of one of its controls has changed
    virtual ControlState GetViewState() const = 0;
    virtual ViewStateInfo GetViewStateInfo() const = 0;
    virtual bool HasInvalidWritableControl() const = 0;
    virtual bool HasModifiedValidControl() const = 0;

    virtual void SetToolTip(HWND control, const _bstr_t& text) = 0;
    virtual void RemoveToolTip(HWND control) = 0;

    virtual bool GetScrollOffset(POINT& offset) const = 0;  // false when it does not scroll
    virtual void SetScrollOffset(POINT offset) = 0;
    virtual void RecalcLayout() = 0;
    virtual int GetLabelWidth() const { return 200; }  // pixels, for the controls that are made for it

    virtual void DetachHostedControls() = 0;  // they outlive the page
    virtual void Close() {}                   // its windows and timers go now, and it fires nothing any more

    // From a page to the one that is built in its place. False when the field cannot take the focus.
    virtual std::optional<FieldFocus> GetFieldFocus() const { return {}; }
    virtual bool SetFieldFocus(const FieldFocus&) { return false; }
};

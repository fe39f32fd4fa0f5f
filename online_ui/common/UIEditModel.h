#pragma once

#include "online_ui/common/InternalUpdateUI.h"

class CUIEventBase;
class ITextResource;
class IUIController;

// What stands between the control's windows and the DTM: it turns the user's events into requests, and the
// DTM's notifications into what the user sees. Most operations call the DTM, so they may throw and may pump
// messages; the caller keeps the control alive meanwhile.
class IUIEditModel : public IInternalUpdateUI
{
public:
    // At the start, in this order. The controller and the texts outlive the edit model.
    virtual void SetUserLevel(const _bstr_t& level) = 0;
    virtual void Initialize(IUIController& controller, ITextResource& texts, IUnknown* dtm,
                            const _bstr_t& invokeId, const _bstr_t& progId) = 0;
    virtual void SetFunctionCall(const _bstr_t& functionCall) = 0;
    virtual void CreateInitialUI() = 0;

    virtual bool HandleEvent(CUIEventBase& event) = 0;  // true when it has been handled
    virtual bool CanModifyParameters() const = 0;
    virtual void RefreshApplyState(long viewId) = 0;  // a control of that view has changed its state
    virtual void ShowHelp(long viewId, DWORD helpContextId) = 0;  // 0: that of the active view
    virtual void PrintRequest() = 0;
    virtual void OnTimer(long timerId) = 0;
    virtual void RebuildUserInterface() = 0;

    // At the end. The first may ask the user and refuse; after the second the DTM is not called any more.
    virtual bool PrepareToClose() = 0;
    virtual void Shutdown() = 0;
};

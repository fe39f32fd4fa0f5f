#pragma once

#include "online_ui/common/UIController.h"
#include "online_ui/common/UIEditModel.h"
#include "online_ui/common/UIEvents.h"
#include "online_ui/edit/DtmAccess.h"

// What an edit model has whatever it edits: its controller, its texts and its DTM.
class CEditModelBase : public IUIEditModel, public IUIEventCallback
{
public:
    void SetUserLevel(const _bstr_t& level) override { m_userLevel = level; }
    void Initialize(IUIController& controller, ITextResource& texts, IUnknown* dtm, const _bstr_t& invokeId,
                    const _bstr_t& progId) override;
    void SetFunctionCall(const _bstr_t& functionCall) override { m_functionCall = functionCall; }

    void UpdateUI(UINotificationId, const _bstr_t&) override {}
    bool HandleEvent(CUIEventBase& event) override { return event.Accept(*this); }
    bool OnWorkEvent(CWorkEvent& event) override;
    bool CanModifyParameters() const override;
    void RefreshApplyState(long viewId) override;
    void ShowHelp(long, DWORD) override {}

    bool PrepareToClose() override { return true; }
    void Shutdown() override { m_dtm.Detach(); }

    const CDtmAccess& GetDtm() const { return m_dtm; }
    const _bstr_t& GetInvokeId() const { return m_invokeId; }

    // They throw before Initialize, and the areas also once the control's window is gone. That may be after
    // any call to the DTM, so nobody keeps an area over one.
    IUIController& GetController() const;
    ITextResource& GetTextResource() const;
    IActionArea& GetActionArea() const;
    IIdentificationArea& GetIdentificationArea() const;
    INavigationArea& GetNavigationArea() const;
    IStatusArea& GetStatusArea() const;
    IToolbarArea& GetToolbarArea() const;

    IApplicationView* GetActiveView() const;  // or null

protected:
    void SetDtmLevel(bool isDeviceLevel) { m_dtm.SetLevel(isDeviceLevel); }
    const _bstr_t& GetUserLevel() const { return m_userLevel; }  // at the start; a method does not change it

private:
    IUIController* m_controller = nullptr;
    ITextResource* m_textResource = nullptr;
    CDtmAccess m_dtm;
    _bstr_t m_invokeId;
    _bstr_t m_functionCall;
    _bstr_t m_userLevel;
};

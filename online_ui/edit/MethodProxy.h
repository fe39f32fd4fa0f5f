#pragma once

#include "online_ui/common/UIEvents.h"
#include "online_ui/edit/PendingRebuild.h"
#include "online_ui/views/IdentificationView.h"
#include "platform/interfaces/FdtInterfaces.h"

class CEditModel;

// The control's side of a method, which runs in the DTM: shows its pages, sends the user's answers, and
// returns to the former view at its end. The user starts a method; the DTM starts one as the action around an
// edit.
class CMethodProxy : public IMethodRunner, private IUIEventCallback
{
public:
    explicit CMethodProxy(CEditModel& editModel) : m_editModel(editModel) {}

    void SetDtm(IUnknown* dtm) { m_methodInteraction = dtm; }

    bool IsMethodRunning() const override { return m_running != Running::Nothing; }
    bool IsIdle() const { return !IsMethodRunning() && !m_isChangingPage; }  // and the user is on a view

    bool StartMethod(const _bstr_t& name);  // false when it does not run
    void EnterMethodMode();                 // the DTM has started an edit action
    void CancelMethod();                    // its end is notified as any other
    bool TakeCancel();                      // true when the control's own Cancel is not for the window
    bool IsWaiting() const { return m_isWaiting; }
    void EnableOk(bool enable);

    // True when it has taken the notification or the event.
    bool HandleUpdate(UINotificationId id, const _bstr_t& text);
    bool HandleEvent(CUIEventBase& event);

private:
    enum class Running
    {
        Nothing,
        UsersMethod,
        EditAction,
    };

    _bstr_t GetAddress() const;
    void Begin(Running what);
    void EndMethod();
    void ShowMethodPage(const _bstr_t& page);
    void BuildPage(const _bstr_t& page);
    void SetPageValue(const CSetEvent& event, const _bstr_t& value);
    void CancelCountdown();
    bool IsMeantForFormerPage() const;
    void SendAnswer(const _bstr_t& button);
    void SetUserLevel(const _bstr_t& level);

    bool OnActionEvent(CActionEvent& event) override;
    bool OnViewActivatedEvent(CViewActivatedEvent& event) override;
    bool OnBitEnumSetEvent(CBitEnumSetEvent& event) override;
    bool OnComboBoxSetEvent(CComboBoxSetEvent& event) override;
    bool OnTextDataSetEvent(CTextDataSetEvent& event) override;
    bool OnGenericSetEvent(CGenericSetEvent& event) override;

    CEditModel& m_editModel;
    IMethodInteractionPtr m_methodInteraction;

    Running m_running = Running::Nothing;
    bool m_isWaiting = false;       // for its first page, and nobody has cancelled it
    bool m_isChangingPage = false;  // or returning to the view, which must not start its edit action again
    IXMLDOMDocument2Ptr m_pageDocument;  // null once it has been answered
    CPendingRebuild m_pendingRebuild;
    ULONGLONG m_pageChangeTime = 0;  // when the user could see the page, or the view again

    long m_savedViewId = 0;
    DWORD m_savedHelpContextId = 0;
    _bstr_t m_savedUserLevel;
    std::optional<FieldFocus> m_savedFocus;
};

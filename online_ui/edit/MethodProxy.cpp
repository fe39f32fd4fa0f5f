#include "online_ui/edit/MethodProxy.h"

#include <algorithm>

#include "framework/foundation/Conversions.h"
#include "framework/foundation/Guard.h"
#include "framework/foundation/StringUtilities.h"
#include "framework/foundation/XMLLoader.h"
#include "framework/foundation/XMLSelection.h"
#include "framework/foundation/XMLUtilities.h"
#include "online_ui/common/AutoFlag.h"
#include "online_ui/common/NavigationArea.h"
#include "online_ui/common/StatusArea.h"
#include "online_ui/common/TextResource.h"
#include "online_ui/edit/EditModel.h"

namespace
{
constexpr wchar_t AnsweringUserLevel[] = L"PlanningEngineer";  // whoever has started a method may answer it

constexpr long ControlsOwnActions[] = {ActionToggleNavigation, ActionPrint, ActionHelp,   ActionRefresh,
                                       ActionSwitchLevel,      ActionOk,    ActionCancel, ActionApply};

bool HaveSameLayout(IXMLDOMNode* page, IXMLDOMNode* other)
{
    const auto getLayout = [](IXMLDOMNode* node)
    { return GetXml(SelectNode(node, L"//UILayoutDescription")); };
    return getLayout(page) == getLayout(other);
}

// A page that goes by itself takes none: the next may be on its way already.
bool TakesAnswer(IXMLDOMNode* page)
{
    return SelectNode(page, L"/MethodPage/Response/@clicked") != nullptr;
}

// In a hidden tab of the frame the page would take the keys from the user's other work.
void FocusIfShown(HWND page)
{
    if (IsWindowVisible(page)) SetFocus(page);
}

// In another window of the frame, where the next blank must press no button. One around the page only passes
// the focus on.
bool IsUserElsewhere(const IUIController& controller)
{
    const HWND focus = GetFocus();
    const HWND area = controller.GetApplicationAreaWindow();
    return focus && focus != area && !IsChild(area, focus) && !IsChild(focus, area);
}

// When the user did what is in hand. It may have waited while a page was built.
ULONGLONG GetInputTime()
{
    const ULONGLONG now = GetTickCount64();
    if (InSendMessageEx(nullptr) != ISMEX_NOSEND) return now;  // a screen reader's press is no input
    return now - static_cast<LONG>(GetTickCount() - GetMessageTime());
}
}  // namespace

// Where the DTM is to send the pages and the end. The ProgID would also reach a second control on it, as the
// pages of an edit action do.
_bstr_t CMethodProxy::GetAddress() const
{
    const _bstr_t& invokeId = m_editModel.GetInvokeId();
    const bool isShared = !invokeId.length() || m_running == Running::EditAction;
    return isShared ? m_editModel.GetController().GetControlProgId() : invokeId;
}

bool CMethodProxy::StartMethod(const _bstr_t& name)
{
    if (IsMethodRunning() || IsMeantForFormerPage()) return false;

    const IMethodInteractionPtr dtm = m_methodInteraction;
    const _bstr_t address = GetAddress();
    VARIANT_BOOL isStarted = VARIANT_FALSE;
    _com_util::CheckError(dtm->StartMethod(address, name, &isStarted));
    if (isStarted != VARIANT_TRUE) return false;
    if (!m_methodInteraction)  // closed inside the call, so nobody would answer the method's pages
    {
        VARIANT_BOOL isCancelled = VARIANT_FALSE;
        dtm->CancelMethod(address, &isCancelled);
        return false;
    }

    Begin(Running::UsersMethod);
    m_editModel.GetStatusArea().SetText(m_editModel.GetTextResource().GetText(L"methodIsAboutToBeStarted"));
    m_editModel.GetController().ShowView(RootViewId);
    if (const IApplicationView* const view = m_editModel.GetActiveView())
        FocusIfShown(view->GetHwnd());  // from there TAB leads to Cancel
    return true;
}

void CMethodProxy::EnterMethodMode()
{
    if (!IsMethodRunning()) Begin(Running::EditAction);
}

void CMethodProxy::Begin(Running what)
{
    IUIController& controller = m_editModel.GetController();
    const IApplicationView* const view = m_editModel.GetActiveView();
    m_running = what;
    m_isWaiting = what == Running::UsersMethod;
    m_savedViewId = controller.GetActiveViewId();
    m_savedHelpContextId = view ? GetWindowContextHelpId(view->GetHwnd()) : 0;
    m_savedUserLevel = controller.GetUserLevel();
    m_savedFocus = view ? view->GetFieldFocus() : std::nullopt;

    m_editModel.UpdateLocks();
    controller.HideToolbarArea(true);
}

void CMethodProxy::CancelMethod()
{
    VARIANT_BOOL isCancelled = VARIANT_FALSE;
    _com_util::CheckError(
        IMethodInteractionPtr(m_methodInteraction)->CancelMethod(GetAddress(), &isCancelled));
}

// A second click must not close the window, nor one that comes when the method has just ended by itself.
bool CMethodProxy::TakeCancel()
{
    if (!IsWaiting()) return !IsMethodRunning() && IsMeantForFormerPage();

    CancelMethod();
    m_isWaiting = false;
    m_editModel.UpdateLocks();  // the locked button tells that the end will come
    return true;
}

void CMethodProxy::EndMethod()
{
    IUIController& controller = m_editModel.GetController();
    const bool isUserElsewhere = IsUserElsewhere(controller);
    m_running = Running::Nothing;
    m_isWaiting = false;
    m_pageDocument = nullptr;
    m_editModel.UpdateLocks();
    controller.HideToolbarArea(false);
    SetUserLevel(m_savedUserLevel);

    // The former view comes first, as a reload is meant for that and a rebuild keeps the active one.
    const CAutoFlag changing(m_isChangingPage);
    controller.ShowView(m_savedViewId);
    controller.RemoveView(MethodViewId);
    m_editModel.UpdateUI(m_pendingRebuild.Take(), L"");
    m_pageChangeTime = GetTickCount64();

    // Without a field the page would hand the focus to its first button, which may start another procedure.
    IApplicationView* const view = m_editModel.GetActiveView();
    if (isUserElsewhere) return;
    if (!m_savedFocus || !view || !view->SetFieldFocus(*m_savedFocus))
        m_editModel.GetNavigationArea().TakeFocus();
}

bool CMethodProxy::HandleUpdate(UINotificationId id, const _bstr_t& text)
{
    switch (id)
    {
    case UINotifyMethodPage:  // also those of an edit action's method
        if (IsMethodRunning()) ShowMethodPage(text);
        return true;
    case UINotifyMethodFinished:
        if (m_running == Running::UsersMethod) EndMethod();
        return true;
    case UINotifyEditActionStarted:
        if (m_running == Running::EditAction) ShowMethodPage(text);
        return true;
    case UINotifyEditActionFinished:
        if (m_running == Running::EditAction) EndMethod();
        return true;
    case UINotifyValueChanged:
    case UINotifyAttributesChanged:  // a field would show the data set's value, and the page send its own
        return IsMethodRunning();
    default:
        return IsMethodRunning() && m_pendingRebuild.Hold(id);
    }
}

// The method would wait for ever for the answer to a page that nobody sees.
void CMethodProxy::ShowMethodPage(const _bstr_t& page)
{
    if (FAILED(Guard("CMethodProxy::ShowMethodPage", [&] { BuildPage(page); }))) CancelMethod();
}

void CMethodProxy::BuildPage(const _bstr_t& page)
{
    IUIController& controller = m_editModel.GetController();
    const IXMLDOMDocument2Ptr document = LoadXml(page);
    CXMLUtilities::SetNodeValue(document, L"//@viewId", CConversions::long_to_bstr(MethodViewId));
    const _bstr_t text = GetXml(document);

    // A countdown sends its page every second.
    const bool isRepeated = m_pageDocument && HaveSameLayout(m_pageDocument, document);
    m_pageDocument = document;
    if (isRepeated) return controller.SetViewControlData(MethodViewId, text);

    const CAutoFlag changing(m_isChangingPage);
    if (std::exchange(m_isWaiting, false)) m_editModel.UpdateLocks();  // now it is for its pages to offer one
    SetUserLevel(AnsweringUserLevel);
    controller.BuildLayout(text);
    const IApplicationView* const view = controller.GetView(MethodViewId);
    if (!view) throw _com_error(E_UNEXPECTED);

    const HWND window = view->GetHwnd();
    SetWindowContextHelpId(window, m_savedHelpContextId);
    controller.SetViewControlData(MethodViewId, text);
    controller.ShowView(MethodViewId);
    // The key that has started a countdown may come again. It must not press Cancel.
    if (!IsUserElsewhere(controller))
        FocusIfShown(TakesAnswer(document) ? window : GetWindow(window, GW_CHILD));
    RedrawWindow(window, nullptr, nullptr, RDW_UPDATENOW | RDW_ALLCHILDREN);
    m_pageChangeTime = GetTickCount64();
}

// The second half of a double click, or the next press of a key: nobody can have read the new page yet.
bool CMethodProxy::IsMeantForFormerPage() const
{
    return m_isChangingPage || GetInputTime() < m_pageChangeTime + GetDoubleClickTime();
}

void CMethodProxy::EnableOk(bool enable)
{
    if (!m_pageDocument) return;
    m_editModel.GetController().SetViewControlData(MethodViewId,
                                                   enable ? L"<ControlData tag='ok' enabled='1'/>"
                                                          : L"<ControlData tag='ok' enabled='0'/>");
}

void CMethodProxy::SetUserLevel(const _bstr_t& level)
{
    m_editModel.GetController().SetUserLevel(level);
    m_editModel.GetController().NotifyUserLevelChanged();
}

bool CMethodProxy::HandleEvent(CUIEventBase& event)
{
    return m_editModel.GetController().GetActiveViewId() == MethodViewId && event.Accept(*this);
}

bool CMethodProxy::OnActionEvent(CActionEvent& event)
{
    if (std::ranges::count(ControlsOwnActions, event.GetId())) return false;
    if (m_pageDocument && !TakesAnswer(m_pageDocument))
    {
        CancelCountdown();  // however soon: the time is running
        return true;
    }
    if (IsMeantForFormerPage()) return true;

    m_editModel.HandOverFocusedText();
    const IApplicationView* const page = m_editModel.GetActiveView();
    const bool isRefused = ToView(event.GetText()) == L"ok" && page && page->HasInvalidWritableControl();
    if (m_pageDocument && !isRefused) SendAnswer(event.GetText());
    return true;
}

// Its end may have to wait until the device has answered. The locked button tells that it will come.
void CMethodProxy::CancelCountdown()
{
    CancelMethod();
    SetUserLevel(ObserverUserLevel);
}

// Once for each page: the DTM would take a second answer for that of the next one.
void CMethodProxy::SendAnswer(const _bstr_t& button)
{
    const IXMLDOMDocument2Ptr answer = std::exchange(m_pageDocument, nullptr);
    VARIANT_BOOL isTaken = VARIANT_FALSE;
    const auto send = [&]
    {
        SetUserLevel(ObserverUserLevel);
        CXMLUtilities::SetNodeValue(answer, L"//@clicked", button);
        _com_util::CheckError(
            IMethodInteractionPtr(m_methodInteraction)->SetMethodResponse(GetXml(answer), &isTaken));
    };
    if (SUCCEEDED(Guard("CMethodProxy::SendAnswer", send)) && isTaken == VARIANT_TRUE) return;

    m_pageDocument = answer;  // the method still waits, so the user must be able to answer again
    SetUserLevel(AnsweringUserLevel);
}

void CMethodProxy::SetPageValue(const CSetEvent& event, const _bstr_t& value)
{
    if (!m_pageDocument) return;
    if (const IXMLDOMNodePtr element =
            SelectNodeByAttribute(m_pageDocument, L"//Value", L"tag", event.GetTag()))
        CXMLUtilities::SetAttribute(element, L"value", value);
}

bool CMethodProxy::OnViewActivatedEvent(CViewActivatedEvent& event)
{
    return event.GetId() == MethodViewId;
}

bool CMethodProxy::OnBitEnumSetEvent(CBitEnumSetEvent& event)
{
    SetPageValue(event, CConversions::ulong_to_bstr(event.GetValue()));
    return true;
}

bool CMethodProxy::OnComboBoxSetEvent(CComboBoxSetEvent& event)
{
    if (event.GetChoice().isDefault) return false;
    SetPageValue(event, event.GetChoice().tag);
    return true;
}

bool CMethodProxy::OnTextDataSetEvent(CTextDataSetEvent& event)
{
    if (event.IsValid()) SetPageValue(event, event.GetValueText());
    return true;
}

bool CMethodProxy::OnGenericSetEvent(CGenericSetEvent& event)
{
    SetPageValue(event, event.GetValueText());
    return true;
}

// The control and its DTM.

#include "online_ui/host/FdtActiveXImpl.h"
#include "framework/foundation/Guard.h"
#include "framework/foundation/StringUtilities.h"
#include "framework/foundation/XMLLoader.h"
#include "online_ui/common/AutoFlag.h"
#include "online_ui/common/ControlIds.h"
#include "online_ui/common/UIEditModel.h"
#include "online_ui/common/XmlFunctions.h"
#include "platform/com/CallScope.h"

namespace
{
constexpr wchar_t FunctionCallSchema[] = L"x-schema:DTMFunctionCallSchema.xml";

template <class Pointer>
Pointer Query(IUnknown* object)  // null when it has no such interface
{
    Pointer found;
    object->QueryInterface(IID_PPV_ARGS(&found));
    return found;
}

_bstr_t GetDtmInfo(IUnknown* dtm)
{
    _bstr_t text;
    if (const auto alternate = Query<IAlternateTextSourcePtr>(dtm))
        _com_util::CheckError(alternate->GetDTMInfo(text.GetAddress()));
    else
        _com_util::CheckError(Query<IDTMBaseServicesPtr>(dtm)->GetDTMInfo(text.GetAddress()));
    return text;
}

// Whether the DTM agrees does not matter: the control goes.
void Unregister(IUnknown* dtm, const _bstr_t& invokeId, bool holdsLock)
{
    const VARIANT_BOOL unlock = holdsLock ? VARIANT_TRUE : VARIANT_FALSE;
    VARIANT_BOOL agreed = VARIANT_FALSE;
    if (const auto alternate = Query<IAlternateDtmServicesPtr>(dtm))
        alternate->UnregisterControl(invokeId, unlock, &agreed);
    else if (const auto services = Query<IDTMBaseServicesPtr>(dtm))
        services->UnregisterActiveXControl(invokeId, unlock, &agreed);
}
}  // namespace

CFdtActiveXImpl::CFdtActiveXImpl(const _bstr_t& progId) : m_controller(*this, m_texts, progId) {}

HRESULT CFdtActiveXImpl::Init(BSTR invokeId, BSTR functionCall, IUnknown* dtm, VARIANT_BOOL* result)
{
    if (!result) return E_POINTER;
    *result = VARIANT_FALSE;
    if (!dtm || !functionCall || !wcsstr(functionCall, FunctionCallSchema)) return S_OK;
    if (!m_isCreated || !m_editModel || m_dtm) return S_OK;

    const CCallScope call;
    const auto bind = [&]
    {
        const CAutoFlag starting(m_isOccupied);
        m_invokeId = invokeId;
        m_dtm = dtm;
        Register(dtm);
        StartUI(functionCall);
    };
    if (FAILED(Guard("CFdtActiveXImpl::Init", bind))) Unbind();
    if (m_dtm) *result = VARIANT_TRUE;
    RequestReplay();
    return S_OK;
}

// A DTM that does not give the lock on its data set leaves a control that only shows.
void CFdtActiveXImpl::Register(IUnknown* dtm)
{
    const auto control = Query<IDtmActiveXControlPtr>(GetControllingUnknown());
    const _bstr_t progId = m_controller.GetControlProgId();
    VARIANT_BOOL accepted = VARIANT_FALSE;
    if (const auto alternate = Query<IAlternateDtmServicesPtr>(dtm))
    {
        m_texts.SetAlternateTextSource(Query<IAlternateTextSourcePtr>(alternate));
        alternate->RegisterControl(progId, m_invokeId, control, VARIANT_TRUE, &accepted);
    }
    else
    {
        const auto services = Query<IDTMBaseServicesPtr>(dtm);
        m_texts.SetDtmTextService(services);
        services->RegisterActiveXControl(progId, m_invokeId, control, VARIANT_TRUE, &accepted);
    }

    if (m_dtm) return m_controller.SetRegisteredAtDtm(accepted == VARIANT_TRUE);

    // The frame has closed the control inside the call, and the lock has come after that.
    Unregister(dtm, m_invokeId, accepted == VARIANT_TRUE);
    _com_issue_error(E_ABORT);
}

void CFdtActiveXImpl::StartUI(const _bstr_t& functionCall)
{
    Guard("CFdtActiveXImpl::LoadDtmInfo", [&] { LoadDtmInfo(); });
    if (!m_editModel || !m_isCreated) _com_issue_error(E_ABORT);  // the frame has closed it meanwhile

    m_editModel->Initialize(m_controller, m_texts, m_dtm, m_invokeId, m_controller.GetControlProgId());
    m_editModel->SetFunctionCall(functionCall);
    m_controller.SetEditModel(m_editModel);
    m_editModel->CreateInitialUI();

    LayoutAreas();
    UpdateSplitterPosition();
    if (const NavigationEntry* const root = m_windows.navigation.GetRootEntry())
        m_windows.navigation.SelectView(root->viewId);
    m_windows.navigation.TakeFocus();
}

void CFdtActiveXImpl::LoadDtmInfo()
{
    const IXMLDOMDocument2Ptr information = LoadXml(GetDtmInfo(m_dtm));
    m_windows.status.SetConnectionStateText(GetXPathValue(information, L"//@state"));

    const _bstr_t userLevel = GetXPathValue(information, L"//@userLevel");
    m_controller.SetUserLevel(userLevel);
    m_windows.status.SetUserLevelText(userLevel);
    if (m_editModel) m_editModel->SetUserLevel(userLevel);

    m_controller.SetPrivateDialogEnabled(ToView(GetXPathValue(information, L"//@isPrivateDialogEnabled")) ==
                                         L"1");
}

HRESULT CFdtActiveXImpl::PrepareToRelease(VARIANT_BOOL* result)
{
    if (!result) return E_POINTER;

    const CCallScope call;
    *result = MayClose() ? VARIANT_TRUE : VARIANT_FALSE;
    if (*result)
        Unbind();
    else
        RequestReplay();
    return S_OK;
}

bool CFdtActiveXImpl::MayClose()
{
    if (!m_dtm) return true;

    const CAutoFlag asking(m_isOccupied);
    const bool agrees =
        GuardResult("CFdtActiveXImpl::MayClose", true, [&] { return m_editModel->PrepareToClose(); });
    return agrees || !m_isCreated || !m_dtm;  // else nobody could ever remove the reason of the refusal
}

void CFdtActiveXImpl::Unbind()
{
    const IUnknownPtr dtm(m_dtm.Detach(), false);
    if (!dtm) return;

    IUIEditModel& editModel = *std::exchange(m_editModel, nullptr);
    Guard("CFdtActiveXImpl::Unbind", [&] { editModel.Shutdown(); });
    m_controller.SetEditModel(nullptr);
    m_controller.RemoveAllViews();  // some ask the DTM on timers of their own
    m_deferred.clear();

    Guard("CFdtActiveXImpl::Unbind", [&] { Unregister(dtm, m_invokeId, m_controller.IsRegisteredAtDtm()); });
    m_controller.SetRegisteredAtDtm(false);
}

HRESULT CFdtActiveXImpl::UpdateUI(long notificationId, const VARIANT& data)
{
    const CCallScope call;
    const auto take = [&]
    {
        const UpdateUIRecord notification = {static_cast<UINotificationId>(notificationId), _variant_t(data)};
        if (!m_isCreated) return;  // nobody is there to hear it
        if (!MustDefer() && m_deferred.empty()) return Deliver(notification);
        m_deferred.push_back(notification);
    };
    const HRESULT result = Guard("CFdtActiveXImpl::UpdateUI", take);
    RequestReplay();
    return FAILED(result) ? E_FAIL : S_OK;
}

void CFdtActiveXImpl::Deliver(const UpdateUIRecord& notification)
{
    const CAutoFlag delivering(m_isOccupied);
    m_controller.UpdateUI(notification.id, notification.text);
}

void CFdtActiveXImpl::RequestReplay() const
{
    if (!m_deferred.empty()) PostMessageW(GetControlWindow(), WM_UPDATEUI_DEFERRED, 0, 0);
}

// One for each message. When that comes too early, whatever is in hand asks anew at its end.
void CFdtActiveXImpl::OnDeferredUpdateUI()
{
    if (m_deferred.empty() || MustDefer()) return;

    const UpdateUIRecord notification = m_deferred.front();
    m_deferred.pop_front();
    Guard("CFdtActiveXImpl::OnDeferredUpdateUI", [&] { Deliver(notification); });
    RequestReplay();
}

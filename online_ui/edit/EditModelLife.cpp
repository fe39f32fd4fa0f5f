// The first user interface, and the end.

#include "online_ui/edit/EditModel.h"

#include "framework/foundation/Guard.h"
#include "online_ui/common/AutoFlag.h"
#include "online_ui/common/IdentificationArea.h"
#include "online_ui/common/NavigationArea.h"
#include "online_ui/common/StatusArea.h"
#include "online_ui/common/TextResource.h"

namespace
{
constexpr DWORD IdentificationHelpContextId = 100;
}

void CEditModel::CreateInitialUI()
{
    IUIController& controller = GetController();
    const IParameterAccessPtr access = GetDtm().GetParameterAccess();
    m_sessionStartPending = true;

    m_methodProxy.SetDtm(access);
    m_descriptionFactory = std::make_unique<CParameterDescriptionFactory>(access);
    if (access) controller.SetCustomControlFactory(&m_customControlFactory);
    controller.SetViewChangeCheck(true);
    controller.SetNavigationAreaWidthRatio(NavigationWidthRatio);
    GetStatusArea().ShowProgress(false);
    CreateContextMenu();

    CreateTimerView();
    CreateIdentificationView();
    ReadCyclicTimeInterval();

    GetDtm().AllowIdentityCheck();  // before the session starts
    BuildUserInterface(GetTreeLayout());
    RunStartupChecks();
    controller.ForwardToEditModel(controller.GetActiveViewId());
}

void CEditModel::CreateContextMenu()
{
    auto menu = std::make_unique<CDefaultPopupHandler>(GetNavigationArea(), GetTextResource());
    GetNavigationArea().SetPopupHandler(std::move(menu));
}

void CEditModel::CreateIdentificationView()
{
    auto view =
        std::make_unique<CIdentificationView>(*m_descriptionFactory, GetDtm().GetParameterAccess(), *this);
    view->SetMethodRunner(&m_methodProxy);
    view->SetUIController(&GetController());
    view->SetViewId(IdentificationViewId);
    view->Create(GetIdentificationArea().GetHwnd());
    SetWindowContextHelpId(view->GetHwnd(), IdentificationHelpContextId);

    m_identificationView = view.get();
    GetIdentificationArea().ShowView(true);
    GetIdentificationArea().SetView(std::move(view));
}

bool CEditModel::PrepareToClose()
{
    const CLocation here("CEditModel::PrepareToClose");
    const CAutoFlag inEvent(m_isInUsersEvent);
    if (m_isAskedToClose) Guard(here, [&] { HandOverFocusedText(); });  // it may have been pasted since
    if (m_isAskedToClose) return true;

    if (IsMethodRunning())
    {
        const auto explain = [&]
        {
            const ITextResource& texts = GetTextResource();
            GetDtm().ShowMessage(MessageInformation, texts.GetText(L"ONLINEUI_MSGBOX_TITLE"),
                                 texts.GetText(L"ONLINEUI_CANNOT_CLOSE_UI"));
        };
        if (GetController().GetApplicationAreaWindow()) Guard(here, explain);
        return false;
    }

    // A failure must not keep the control open for ever.
    const auto settle = [&]
    {
        if (!SettleEdits(Leaving::Close)) return false;
        // They would never tick.
        if (StopTimer(TimerEditsLost)) ReportUnwritten(L"ONLINEUI_EDITS_LOST");
        const bool isMissed = m_apply.stage == ApplyState::Stranded;
        if (isMissed) m_apply = {};
        if (StopTimer(TimerApplyMissed) || isMissed) ReportUnwritten(L"ONLINEUI_APPLY_MISSED");
        return true;
    };
    return GuardResult(here, true, settle);
}

// Each step is tried, whatever has become of those before.
void CEditModel::Shutdown()
{
    const CLocation here("CEditModel::Shutdown");
    m_timerView.reset();
    if (IsMethodRunning()) Guard(here, [&] { m_methodProxy.CancelMethod(); });
    DiscardQueuedRequests();

    // A control without a window closes whatever the user has answered, and the next would apply its edits.
    Guard(here, [&] { DiscardEdits(); });
    if (m_consistencyUploader.GetState() == UploadState::Running)
    {
        constexpr auto Cancel = EditSessionRequestType::CancelConsistencyUpload;
        Guard(here, [&] { GetDtm().ManageEditSession(Cancel, L"CancelConsistencyUpload"); });
    }

    m_methodProxy.SetDtm(nullptr);
    CEditModelBase::Shutdown();

    // The header has timers and reads of its own, and its own way to the DTM.
    if (m_identificationView) Guard(here, [&] { m_identificationView->StopCyclicTimers(); });
}

/*
 * Takes over what the DTM reports: refresh period, startup checks, branding and the state of the
 * connection. ReadDtmState passes the state to OnDtmStateChanged, which sets m_connection, runs
 * the cyclic timer only while online, gives up edits otherwise and starts a session when the
 * connection is closed. Readings that the user interface can do without are guarded, so a failing
 * DTM does not stop the build. The end of the file measures how close the process is to its limits
 * for windows and drawing objects.
 */
#include "online_ui/edit/EditModel.h"

#include <algorithm>

#include "framework/foundation/Conversions.h"
#include "framework/foundation/Guard.h"
#include "framework/foundation/StringUtilities.h"
#include "framework/foundation/XMLLoader.h"
#include "online_ui/common/IdentificationArea.h"
#include "online_ui/common/TextResource.h"
#include "online_ui/common/XmlFunctions.h"

namespace
{
constexpr UINT ReconnectPause = 60'000;  // milliseconds
constexpr size_t MaxCreatedViews = 19;   // beside the one that is to be built
constexpr DWORD MaxQuotaPercent = 95;

struct QuotaRow
{
    DWORD objectKind;
    const wchar_t* valueName;
};

constexpr wchar_t QuotaKey[] = L"SOFTWARE\\Microsoft\\Windows NT\\CurrentVersion\\Windows";
constexpr QuotaRow Quotas[] = {
    {GR_GDIOBJECTS,  L"GDIProcessHandleQuota" },
    {GR_USEROBJECTS, L"USERProcessHandleQuota"},
};

// A DTM that does not say gets its check.
bool IsNeeded(const CDtmAccess& dtm, const wchar_t* item)
{
    // Lower case first, so the spelling of the answer does not matter to to_bool.
    const _bstr_t answer = CStringUtilities::ToLower(dtm.GetItemText(item));
    return !answer.length() || CConversions::to_bool(answer);
}
}  // namespace

void CEditModel::ReadCyclicTimeInterval()
{
    const auto read = [&]() -> UINT
    {
        const std::optional<_variant_t> period = GetDtm().GetItem(L"CyclicTimeInterval");
        // No answer or an empty one keeps the present period. An exception, such as from a value
        // that does not convert to a number, leads to DefaultRefreshPeriod instead.
        return period && period->vt != VT_EMPTY ? static_cast<unsigned long>(*period) : m_cyclicRefreshPeriod;
    };
    m_cyclicRefreshPeriod = GuardResult("CEditModel::ReadCyclicTimeInterval", DefaultRefreshPeriod, read);
}

void CEditModel::RunStartupChecks()
{
    const bool checksIdentity = IsNeeded(GetDtm(), L"IsIdentityCheckNeeded");
    const bool uploads = IsNeeded(GetDtm(), L"IsConsistencyUploadNeeded");
    // With neither check wanted, the view is restored at once and no upload is announced.
    if (!checksIdentity && !uploads) return m_consistencyUploader.RestoreView();
    // m_connection is set by OnDtmStateChanged, so the state has to be read before this method
    // runs.
    if (m_connection == Connection::Impossible) return;  // without communication neither will come

    GetController().HideNavigationArea(false);
    // Stays hidden until BuildUserInterface shows it again.
    GetController().HideToolbarArea(true);
    m_consistencyUploader.HandleUpdate(UINotifyUploadDue, L"");
}

void CEditModel::ApplyBranding()
{
    // Everything is read before the first area is fetched, because the control's window may be
    // gone after a call to the DTM.
    const _bstr_t logo = GetDtm().GetItemText(L"CompanyLogoPath");
    const _bstr_t image = GetDtm().GetItemText(L"DeviceImagePath");
    const _bstr_t homePage = GetDtm().GetItemText(L"CompanyHomePageURL");
    const _bstr_t dtmInfo = GetTextResource().GetText(L"DTM_INFO");
    const _bstr_t category = GetTextResource().GetText(L"DEVICE_CATEGORY");

    GetIdentificationArea().SetLogoFile(logo);
    GetIdentificationArea().SetHomePage(homePage);

    CIdentificationView* const header = GetIdentificationView();
    if (!header) return;
    header->SetDeviceImage(image);
    header->SetDtmInfoText(dtmInfo);
    header->SetDeviceCategoryText(category);
}

// The tree that is being built can do without.
void CEditModel::ReadDtmState()
{
    // If the information cannot be loaded, OnDtmStateChanged is not called and m_connection stays
    // as it was.
    const auto read = [&] { OnDtmStateChanged(GetXPathValue(LoadXml(GetDtm().GetDtmInfo()), L"//@state")); };
    Guard("CEditModel::ReadDtmState", read);
}

void CEditModel::OnDtmStateChanged(const _bstr_t& state)
{
    static constexpr CWord<Connection> Connections[] = {
        {Connection::Closed,   L"CommunicationSet"},
        {Connection::Broken,   L"Aborted"         },
        {Connection::Changing, L"GoingOnline"     },
        {Connection::Changing, L"GoingOffline"    },
        {Connection::Online,   L"Online"          },
    };
    // A word that is not in the table counts as Impossible. The new state is in place before the
    // steps below, and the former one is kept to tell a first Closed from a lost connection.
    const Connection former =
        std::exchange(m_connection, FindValue(Connections, ToView(state)).value_or(Connection::Impossible));

    if (m_connection == Connection::Online)
    {
        StartCyclicTimer();
    }
    else
    {
        StopCyclicTimer();
        // Has to come before ShowsOwnEdits and DiscardEdits, else both would miss text that is
        // still in the field.
        HandOverFocusedText();  // it may have been pasted since
        // An apply under way ends here. If it was still Waiting it becomes Stranded, and from any
        // other stage it goes to None.
        if (IsApplying())
            EndApply(m_apply.stage == ApplyState::Waiting ? ApplyState::Stranded : ApplyState::None);
        else if (ShowsOwnEdits())
            StartTimer(TimerEditsLost, 0);  // the DTM waits for the return of its notification
        // Reached in every state but Online, so also while the device is going online.
        DiscardEdits();
    }

    const bool isClosed = m_connection == Connection::Closed;
    // The exchange comes first, so a pending start is used up by whatever state arrives. Otherwise
    // Impossible followed by Closed starts a session at once, while Online or Closed followed by
    // Closed goes through Reconnect and its pause.
    if (std::exchange(m_sessionStartPending, false) || (isClosed && former == Connection::Impossible))
        StartSession();
    else if (isClosed)
        Reconnect();
}

// A procedure may cover their page. Another control shows them as well, but they were not made there.
bool CEditModel::ShowsOwnEdits() const
{
    const IApplicationView* const page = GetController().GetView(m_editedViewId);
    return page && (page->HasModifiedValidControl() || page->HasInvalidWritableControl());
}

// A device that ends every connection must not keep the bus and the user busy for ever.
void CEditModel::Reconnect()
{
    // The first call starts the pause and one session. Further calls do nothing as long as the
    // flag is set, so a connection that closes again after five seconds is not reopened from here.
    if (std::exchange(m_isReconnectPaused, true)) return;
    StartTimer(TimerReconnectPause, ReconnectPause);
    StartSession();
}

// The page can do without, and has to show what is left of the edits.
void CEditModel::StartSession()
{
    const auto start = [&] { GetDtm().ManageEditSession(EditSessionRequestType::ConsistencyUpload); };
    Guard("CEditModel::StartSession", start);
}

void CEditModel::ConnectOnDemand()
{
    // Online needs no session, Changing is on its way already, and Impossible has nothing to
    // connect to.
    if (m_connection != Connection::Closed && m_connection != Connection::Broken) return;

    GetDtm().AllowIdentityCheck();
    StartSession();
}

bool CEditModel::IsGuiResourceLow() const
{
    const auto isUsedUp = [](const QuotaRow& row)
    {
        // A quota that cannot be read becomes 0, which counts as not used up and also avoids the
        // division by zero.
        const DWORD quota = ReadRegistryDword(QuotaKey, row.valueName).value_or(0);
        // Whole numbers round down: of a quota of 10,000, 9,599 objects give 95 and pass, while
        // 9,600 give 96 and count as low.
        return quota && GetGuiResources(GetCurrentProcess(), row.objectKind) * 100 / quota > MaxQuotaPercent;
    };
    return m_createdViewIds.size() >= MaxCreatedViews || std::ranges::any_of(Quotas, isUsedUp);
}

std::optional<DWORD> CEditModel::ReadRegistryDword(const wchar_t* key, const wchar_t* name)
{
    DWORD value = 0;
    DWORD size = sizeof value;
    // RRF_RT_DWORD makes the call fail for a value of another type, so value is returned only when
    // it was really filled.
    if (RegGetValueW(HKEY_LOCAL_MACHINE, key, name, RRF_RT_DWORD, nullptr, &value, &size) != ERROR_SUCCESS)
        return std::nullopt;
    return value;
}

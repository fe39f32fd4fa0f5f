// What becomes of the edits when the user leaves a view, and the views that are kept.

#include "online_ui/edit/EditModel.h"

#include <algorithm>

#include "framework/foundation/FunctionId.h"
#include "framework/foundation/Guard.h"
#include "online_ui/common/AutoFlag.h"

namespace
{
// They stay when the others have to go. A page of the block level has up to 800 windows, of the 10,000 that a
// process can have.
constexpr size_t RecentViewCount = 4;
constexpr size_t RecentBlockViewCount = 2;

enum Outcome
{
    Stay,
    GoOn,  // the edits remain as they are
    Discard,
    Apply,
};

using Leaving = CEditModel::Leaving;

struct LeavingRule
{
    Leaving why;
    Outcome withoutEdits;
    Outcome invalidUnasked;   // the DTM cannot ask the user
    Outcome modifiedUnasked;  // the same, and all edits are valid
    Outcome invalidUnanswered;
};

constexpr LeavingRule LeavingRules[] = {
    {Leaving::ChangeView,      GoOn,    Stay, GoOn,    Discard},
    {Leaving::Print,           GoOn,    GoOn, Discard, Discard},
    {Leaving::Close,           Discard, GoOn, Discard, Discard},
    {Leaving::ShowDeviceLevel, Discard, Stay, Stay,    Discard},
    {Leaving::ShowBlockLevel,  Discard, Stay, Discard, Discard},
    {Leaving::ToggleLevel,     GoOn,    Stay, Discard, Stay   },
    {Leaving::ChangeMode,      GoOn,    Stay, Discard, Discard},
};

Outcome DecideInvalid(UserMessageAnswer answer, const LeavingRule& rule)
{
    return answer == AnswerOk ? Discard : answer == AnswerCancel ? Stay : rule.invalidUnanswered;
}

Outcome DecideModified(UserMessageAnswer answer)
{
    return answer == AnswerYes ? Apply : answer == AnswerNo ? Discard : Stay;
}

// To the end of its scope no other control drops these edits.
class CHeldEdits
{
public:
    CHeldEdits(const CDtmAccess& dtm, const _bstr_t& edits, const _bstr_t& none) : m_dtm(dtm), m_none(none)
    {
        Hold(edits);
    }
    CHeldEdits(const CHeldEdits&) = delete;
    CHeldEdits& operator=(const CHeldEdits&) = delete;
    ~CHeldEdits() { Hold(m_none); }

private:
    void Hold(const _bstr_t& edits) const
    {
        Guard("CHeldEdits::Hold", [&] { m_dtm.ManageEditSession(EditSessionRequestType::Hold, edits); });
    }

    const CDtmAccess m_dtm;  // a copy: the frame may close the control meanwhile
    const _bstr_t m_none;
};
}  // namespace

bool CEditModel::SettleEdits(Leaving why)
{
    if (IsApplying()) return true;  // they are on their way

    HandOverFocusedText();
    const LeavingRule& rule = *std::ranges::find(LeavingRules, why, &LeavingRule::why);
    const bool isInvalid = ActiveViewHasInvalidWritableControl();
    const bool isModified = ActiveViewHasModifiedValidControl();
    std::optional<CHeldEdits> held;  // until the user's answer has been followed
    const auto decide = [&]
    {
        if (!isInvalid && !isModified) return rule.withoutEdits;
        if (!GetDtm().HasUserInteraction()) return isInvalid ? rule.invalidUnasked : rule.modifiedUnasked;
        if (!m_holdsEdits) held.emplace(GetDtm(), ListEdits(CollectEditsToApply()), ListEdits({}));
        const CAutoFlag holding(m_holdsEdits);
        if (!isInvalid) return DecideModified(AskViewChange());
        return DecideInvalid(isModified ? AskViewChangeWithInvalid() : AskViewChangeWithInvalidOnly(), rule);
    };

    const Outcome outcome = decide();
    if (outcome == Stay) UpdateLocks();  // Cancel remains a way out
    if (outcome == Apply) return BeginApplyModifiedParameters();
    if (outcome == GoOn) m_ownEdits = CollectEditsToApply();  // what it no longer shows has ended
    if (outcome != Discard) return outcome == GoOn;

    DiscardEdits();
    if (!isInvalid && !isModified) return true;
    EnableApplyAndOk(false);
    m_outdatedViewId = GetController().GetActiveViewId();
    return true;
}

bool CEditModel::OnViewChangingEvent(CViewChangingEvent& event)
{
    const auto leave = [&]
    {
        if (!SettleEdits(Leaving::ChangeView)) return false;
        ConnectOnDemand();
        return true;
    };
    if (!m_rebuildingLayout)
        event.SetChangeAllowed(GuardResult("CEditModel::OnViewChangingEvent", false, leave));

    m_skipFollowUpRefresh = true;  // the view goes, or stays as it is
    m_viewJustActivated = false;
    return true;
}

void CEditModel::PrintRequest()
{
    if (IsMethodRunning()) return;

    bool isSettled = false;
    const auto settle = [&]
    {
        isSettled = SettleEdits(Leaving::Print);
        ReloadOutdatedView();
    };
    CClickEventImpl click(settle);
    GetController().FireEvent(click);

    // The frame prints with a message loop, so not inside the event.
    const auto print = [&] { GetDtm().SetItem(L"PrintRequest", int{FunctionOnlineParameterize}); };
    if (isSettled) Guard("CEditModel::PrintRequest", print);
}

bool CEditModel::OnViewActivatedEvent(CViewActivatedEvent& event)
{
    const long viewId = event.GetId();
    std::erase(m_createdViewIds, viewId);
    m_createdViewIds.push_front(viewId);
    if (const long outdated = std::exchange(m_outdatedViewId, NoViewId); outdated != viewId)
        GetController().RemoveView(outdated);
    m_consistencyUploader.RememberView(viewId);
    m_typedField = nullptr;
    if (!m_isKeepingFocus) m_lostFocus.reset();
    if (m_methodProxy.IsIdle()) m_hasRefusedText = false;  // else the view comes back as it was left

    DiscardQueuedRequests();
    StopCyclicTimer();
    UpdateLocks();
    if (IApplicationView* const view = GetController().GetView(viewId)) view->UpdateEditState();

    m_skipFollowUpRefresh = false;
    m_viewJustActivated = true;
    return true;
}

void CEditModel::TrimViews()
{
    if (IsMethodRunning()) return;  // it returns to one of them
    if (m_deviceLevelShown && !IsGuiResourceLow()) return;
    const size_t count = m_deviceLevelShown ? RecentViewCount : RecentBlockViewCount;
    for (; m_createdViewIds.size() > count; m_createdViewIds.pop_back())
        GetController().RemoveView(m_createdViewIds.back());
}

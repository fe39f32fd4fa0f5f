/*
 * Holds what an edit model needs to reach the user interface and its DTM. Initialize stores plain
 * pointers to the controller and the texts, and the area getters ask the controller anew at each
 * call instead of keeping an area. Whatever is null on that way ends in Require, so callers work
 * with references and do no null checks of their own.
 */
#include "online_ui/edit/EditModelBase.h"

#include "framework/foundation/StringUtilities.h"
#include "online_ui/common/ControlIds.h"
#include "online_ui/common/NavigationArea.h"
#include "online_ui/common/StatusArea.h"

namespace
{
// _com_issue_error throws a _com_error, so the return is reached only with a part to refer to.
template <class Part>
Part& Require(Part* part)
{
    if (!part) _com_issue_error(E_POINTER);
    return *part;
}

ModificationState GetModificationState(ControlState state)
{
    switch (state)
    {
    case StateNotAvailable:
        return ModificationState::Insecure;
    case StateInvalid:
        return ModificationState::Invalid;
    case StateModified:
        return ModificationState::Modified;
    default:
        return ModificationState::None;
    }
}
}  // namespace

void CEditModelBase::Initialize(IUIController& controller, ITextResource& texts, IUnknown* dtm,
                                const _bstr_t& invokeId, const _bstr_t& progId)
{
    m_controller = &controller;
    m_textResource = &texts;
    m_invokeId = invokeId;
    m_dtm.Attach(dtm, progId);
}

bool CEditModelBase::OnWorkEvent(CWorkEvent& event)
{
    // The false travels back through HandleEvent, and CEditModel::HandleEvent then returns before
    // its RefreshActiveViewData.
    event.Run();
    return false;  // no refresh is to follow
}

bool CEditModelBase::CanModifyParameters() const
{
    // The pointer is tested first, so before Initialize the answer is false and not an exception.
    return m_controller && m_controller->IsRegisteredAtDtm() &&
           ToView(m_controller->GetUserLevel()) != ObserverUserLevel;
}

void CEditModelBase::RefreshApplyState(long)
{
    GetStatusArea().SetModificationState(GetModificationState(GetNavigationArea().GetOverallState()));
}

IUIController& CEditModelBase::GetController() const
{
    return Require(m_controller);
}

ITextResource& CEditModelBase::GetTextResource() const
{
    return Require(m_textResource);
}

IActionArea& CEditModelBase::GetActionArea() const
{
    return Require(GetController().GetActionArea());
}

IIdentificationArea& CEditModelBase::GetIdentificationArea() const
{
    return Require(GetController().GetIdentificationArea());
}

INavigationArea& CEditModelBase::GetNavigationArea() const
{
    return Require(GetController().GetNavigationArea());
}

IStatusArea& CEditModelBase::GetStatusArea() const
{
    return Require(GetController().GetStatusArea());
}

IToolbarArea& CEditModelBase::GetToolbarArea() const
{
    return Require(GetController().GetToolbarArea());
}

IApplicationView* CEditModelBase::GetActiveView() const
{
    // Does not go through GetController, which would throw where this has to return null.
    return m_controller ? m_controller->GetView(m_controller->GetActiveViewId()) : nullptr;
}

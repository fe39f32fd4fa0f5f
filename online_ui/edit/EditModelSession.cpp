#include "online_ui/edit/EditModel.h"

#include "framework/foundation/Guard.h"
#include "online_ui/common/TextResource.h"

// Where a field is invalid, the working copy holds what the user does not see: an earlier keystroke, or the
// number that was refused.
bool CEditModel::CommitEditSession()
{
    const auto commit = [&]
    { return GetDtm().ManageEditSession(EditSessionRequestType::Apply, GetInvokeId()); };
    if (ActiveViewHasInvalidWritableControl() || !GuardResult("CEditModel::CommitEditSession", false, commit))
        return false;
    m_editedViewId = NoViewId;
    return true;
}

// This acts at once, while an apply waits in the DTM's queue and would find nothing to write.
void CEditModel::DiscardEdits()
{
    if (m_applyInProgress) return;
    m_editedViewId = NoViewId;
    GetDtm().ManageEditSession(EditSessionRequestType::Cancel);
}

UserMessageAnswer CEditModel::AskViewChange()
{
    return Ask(L"ONLINEUI_VIEW_CHANGE_MESSAGE", ButtonsYesNoCancel);
}

UserMessageAnswer CEditModel::AskViewChangeWithInvalid()
{
    return Ask(L"ONLINEUI_VIEW_CHANGE_WITH_INVALID_PARAMETER_MESSAGE", ButtonsOkCancel);
}

UserMessageAnswer CEditModel::AskViewChangeWithInvalidOnly()
{
    return Ask(L"ONLINEUI_VIEW_CHANGE_WITH_INVALID_PARAMETER_MESSAGE_ONLY", ButtonsOkCancel);
}

// The button that is chosen at first writes nothing to the device.
UserMessageAnswer CEditModel::Ask(const wchar_t* key, UserMessageButtons buttons)
{
    const bool offersNo = buttons != ButtonsOkCancel;
    if (!GetDtm().HasUserInteraction()) return offersNo ? AnswerNo : AnswerCancel;

    const _bstr_t title = GetTextResource().GetText(L"ONLINEUI_MSGBOX_TITLE");
    return GetDtm().AskUser(title, GetTextResource().GetText(key), buttons,
                            offersNo ? DefaultNo : DefaultCancel);
}

#include "online_ui/edit/EditModel.h"

#include <algorithm>

#include "framework/foundation/Conversions.h"
#include "framework/foundation/Guard.h"
#include "framework/foundation/XMLDocumentWriter.h"
#include "online_ui/common/TextResource.h"

// Where a field is invalid, the working copy holds what the user does not see: an earlier keystroke, or the
// number that was refused.
bool CEditModel::CommitEditSession()
{
    const auto commit = [&]
    {
        m_ownEdits = CollectEditsToApply();
        return GetDtm().ManageEditSession(EditSessionRequestType::Apply, ListEdits(m_ownEdits));
    };
    if (ActiveViewHasInvalidWritableControl() || !GuardResult("CEditModel::CommitEditSession", false, commit))
        return false;
    m_editedViewId = NoViewId;
    return true;
}

// This acts at once, while an apply waits in the DTM's queue and would find nothing to write.
void CEditModel::DiscardEdits()
{
    if (IsApplying()) return;
    m_editedViewId = NoViewId;
    GetDtm().ManageEditSession(EditSessionRequestType::Cancel, ListEdits(m_ownEdits));
    m_ownEdits.clear();
    m_typedEdits.clear();
}

// What the user sees on the page, and those of the control that belong to other pages.
CEditModel::Edits CEditModel::CollectEditsToApply() const
{
    Edits edits = m_ownEdits;
    if (const IApplicationView* const page = GetActiveView()) CorrectEdits(edits, page->GetListOfControls());
    return edits;
}

_bstr_t CEditModel::ListEdits(const Edits& edits) const
{
    CXMLDocumentWriter list;
    list.AddElement(L"ListOfControls");
    list.SetAttribute(L"invokeId", GetInvokeId());
    for (const auto& [id, name] : edits)
    {
        list.AddElement(L"Control");
        list.SetAttribute(L"tag", CConversions::ulong_to_bstr(id));
        if (name.length()) list.SetAttribute(L"edit", name);
        const auto typed = m_typedEdits.find(id);
        if (typed == m_typedEdits.end() || typed->second != name) list.SetAttribute(L"isOthers", L"1");
        list.EndElement();
    }
    return list.GetXml();
}

// The DTM does not tell of each value that an apply has written, and another control may have gone on typing.
void CEditModel::ForgetEndedEdits()
{
    Edits former = m_ownEdits;  // the user may go on inside the call
    former.insert(m_typedEdits.begin(), m_typedEdits.end());
    if (former.empty()) return;
    const auto forget = [&]
    {
        Edits open;
        CorrectEdits(open, GetDtm().GetControlsData(ListEdits(former)));
        std::erase_if(m_ownEdits, [&](const auto& edit)
                      { return std::ranges::count(former, edit) && !std::ranges::count(open, edit); });
        // A field may go on showing what was typed over elsewhere.
        std::erase_if(m_typedEdits, [&](const auto& edit)
                      { return former.contains(edit.first) && !open.contains(edit.first); });
    };
    Guard("CEditModel::ForgetEndedEdits", forget);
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

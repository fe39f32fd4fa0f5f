/*
 * Carries what the user enters in fields and boxes to the DTM. Most events end in SetValue, which
 * either has the DTM write the value directly or puts it into the working copy through
 * PutIntoWorkingCopy, where m_ownEdits and m_typedEdits are brought into line with the DTM's
 * answer. Two boxes in the header leave this path: the transducer mode is confirmed after other
 * edits are settled, and the diagnostics mode is queued for writing at once. A refusal travels
 * back in the event itself, so it must be read after the value has been handed over.
 */
#include "online_ui/edit/EditModel.h"

#include "framework/foundation/Conversions.h"
#include "framework/foundation/Guard.h"
#include "framework/foundation/StringUtilities.h"
#include "framework/foundation/XMLLoader.h"
#include "framework/foundation/XMLSelection.h"
#include "framework/foundation/XMLUtilities.h"
#include "online_ui/common/ActionArea.h"
#include "online_ui/common/KnownParameters.h"
#include "online_ui/common/TextResource.h"

namespace
{
// The item is read before the edits are settled and again before the mode is confirmed; if its
// text differs, the change stops.
constexpr wchar_t AcceptedDeviceId[] = L"AcceptedDeviceId";

// For id 34 and value 4.5 this gives one ApplyData element with parameterId 34 and newValue 4.5.
// The DOM escapes special characters in the value.
_bstr_t BuildApplyData(ParameterID id, const _bstr_t& value)
{
    const IXMLDOMDocument2Ptr document = LoadXml(L"<ApplyData/>");
    const IXMLDOMNodePtr request = SelectNode(document, L"/ApplyData");
    CXMLUtilities::SetAttributeValue(request, L".", L"parameterId", CConversions::ulong_to_bstr(id));
    CXMLUtilities::SetAttributeValue(request, L".", L"newValue", value);
    return GetXml(request);
}

// Compares as text, so a tag that is no number simply does not match and needs no conversion that
// could fail.
bool IsNumber(const _bstr_t& text, DWORD number)
{
    return text == CConversions::ulong_to_bstr(number);
}

bool IsHeaderBox(const CSetEvent& event, ParameterID id)
{
    return event.GetId() == IdentificationViewId && !event.IsDirectWrite() && IsNumber(event.GetTag(), id);
}
}  // namespace

bool CEditModel::OnTextDataSetEvent(CTextDataSetEvent& event)
{
    m_viewJustActivated = false;
    const bool isHandled = SetValue(event, event.IsValid(), event.GetValueText());
    // Asked after SetValue, which may reject a text that was valid in form. The flag lets
    // IsUserTyping hold back rebuilds while the page has an invalid writable control.
    if (!event.IsValid() || event.IsRejected()) m_hasRefusedText = true;
    return isHandled;
}

bool CEditModel::OnGenericSetEvent(CGenericSetEvent& event)
{
    return SetValue(event, event.IsValid(), event.GetValueText());
}

bool CEditModel::OnBitEnumSetEvent(CBitEnumSetEvent& event)
{
    m_viewJustActivated = false;
    const bool isHandled = SetValue(event, event.IsValid(), CConversions::ulong_to_bstr(event.GetValue()));
    if (event.IsRejected()) m_hasRefusedText = true;
    return isHandled;
}

bool CEditModel::OnOptionSetEvent(COptionSetEvent& event)
{
    m_viewJustActivated = false;
    // The default choice stands for no value, so it is passed on as invalid and does not reach the
    // working copy.
    return SetValue(event, !event.GetChoice().isDefault, event.GetChoice().tag);
}

// The modes in the header do not wait for Apply.
bool CEditModel::OnComboBoxSetEvent(CComboBoxSetEvent& event)
{
    const bool isTransducer = IsHeaderBox(event, KnownParameters::HeaderTransducerMode);
    const bool isDiagnostics = IsHeaderBox(event, KnownParameters::Diagnostics.targetMode);
    if (event.GetChoice().isDefault || (!isTransducer && !isDiagnostics)) return OnOptionSetEvent(event);

    m_viewJustActivated = false;
    const auto change = [&]
    { isTransducer ? ChangeTransducerMode(event.GetChoice()) : SetDiagnosticsMode(event); };
    const bool isHandled = SUCCEEDED(Guard("CEditModel::OnComboBoxSetEvent", change));
    m_skipFollowUpRefresh = !isTransducer;
    return isHandled;
}

bool CEditModel::OnInputLostEvent(CInputLostEvent& event)
{
    const Edits edit = {
        {CConversions::to_ulong(event.GetTag(), 10), event.GetOpenEdit()}
    };
    // ListEdits marks the edit as isOthers unless m_typedEdits has the same name for this
    // parameter. Both maps stay as they are here; OnEditDropped clears them when the DTM reports
    // the drop.
    GetDtm().ManageEditSession(EditSessionRequestType::Drop, ListEdits(edit));
    return false;  // no refresh is to follow
}

// False means an invalid entry or a failure. A value that the DTM refuses still gives true, so
// callers that care must ask event.IsRejected().
bool CEditModel::SetValue(CSetEvent& event, bool isValid, const _bstr_t& value)
{
    m_skipFollowUpRefresh = true;
    // Noted before the validity check, so an invalid entry also counts as an edit of this page. A
    // direct write bypasses the working copy and does not count.
    if (!event.IsDirectWrite()) m_editedViewId = GetController().GetActiveViewId();
    if (std::exchange(m_isAskedToClose, false)) GetActionArea().EnableButton(ActionCancel, true);
    if (!isValid)
    {
        Guard("CEditModel::SetValue", [&] { ReportMistyped(event); });
        return false;
    }

    const auto set = [&]
    {
        const ParameterID id = CConversions::to_ulong(event.GetTag(), 10);
        if (event.IsDirectWrite())
        {
            GetDtm().ManageEditSession(EditSessionRequestType::ApplyData, BuildApplyData(id, value));
            return;
        }
        // HandOverFocusedText may run this copy from m_enterAgain while a call below is still
        // under way. It holds event and value by reference, but id by value, since id ends with
        // the outer lambda.
        const auto enter = [&, id]
        {
            const _bstr_t description = PutIntoWorkingCopy(event, id, value);
            if (event.IsRejected()) return;
            GetController().SetViewControlData(GetController().GetActiveViewId(), description);
        };
        m_enterAgain[event.GetTag()] = enter;
        enter();
        if (event.IsRejected()) return;
        if (!IsMethodRunning() &&
            GetDtm().ManageEditSession(EditSessionRequestType::PostEditAction, event.GetTag()))
            m_methodProxy.EnterMethodMode();
    };
    const bool isSet = SUCCEEDED(Guard("CEditModel::SetValue", set));
    // Reached after a failure too, as Guard has caught it. An entry left behind would refer to an
    // event that no longer exists.
    m_enterAgain.erase(event.GetTag());
    return isSet;
}

// The DTM still has the keystroke before, which another control may show.
void CEditModel::ReportMistyped(const CSetEvent& event)
{
    // If 12 was taken as an edit and 12x is typed next, the name of the first is still here and
    // the DTM is told. An empty name means that no edit was open, so there is nothing to report.
    const auto typed = m_typedEdits.find(CConversions::to_ulong(event.GetTag(), 10));
    if (!event.IsDirectWrite() && typed != m_typedEdits.end() && typed->second.length())
        GetDtm().ManageEditSession(EditSessionRequestType::Mistype, event.GetTag());
}

// A value that does not get there is rejected, whatever the reason: else its field would look accepted, and
// Apply would write the keystroke before. Answers how the DTM describes the parameter from then on.
_bstr_t CEditModel::PutIntoWorkingCopy(CSetEvent& event, ParameterID id, const _bstr_t& value)
{
    _bstr_t refusal;
    _bstr_t description;
    const auto put = [&]
    {
        refusal = GetDtm().SetEngineeringValue(id, value);
        description = GetDtm().GetParameterDescription(id);
        CorrectEdits(m_ownEdits, description);  // a number that is refused may stand in the working copy
        // CorrectEdits drops the id unless the DTM calls it modified. An empty name thus records
        // that the user typed here but left no open edit.
        m_typedEdits[id] = m_ownEdits.contains(id) ? m_ownEdits[id] : _bstr_t(L"");
        event.SetOpenEdit(m_typedEdits[id]);
    };
    // Without the right to modify, the DTM is not called and the description stays empty.
    if (!CanModifyParameters() || FAILED(Guard("CEditModel::PutIntoWorkingCopy", put)))
        event.SetRejected(GetTextResource().GetText(L"ONLINEUI_VALUE_NOT_TAKEN"));
    else if (refusal.length())
        event.SetRejected(refusal);
    return description;
}

// Whatever stops the change, the box must not go on showing a mode that the valve does not get.
void CEditModel::ChangeTransducerMode(const CChoice& mode)
{
    const auto change = [&]
    {
        const _bstr_t former = std::exchange(m_requestedMode, mode.tag);
        const _bstr_t deviceId = GetDtm().GetItemText(AcceptedDeviceId);
        // Suppose the device is in mode A and the user picks B, then A again. IsTransducerMode may
        // still be true for A, but the request for B has to be replaced, so the change goes on.
        const bool isAnotherRequested = former.length() && former != mode.tag;
        if (!isAnotherRequested && IsTransducerMode(mode)) return true;
        return GetActiveView() && SettleEdits(Leaving::ChangeMode) && ConfirmModeSetting(mode, deviceId);
    };
    if (!GuardResult("CEditModel::ChangeTransducerMode", false, change))
        RefreshParameterInHeader(KnownParameters::HeaderTransducerMode);
}

// Asked anew each time: a method or an apply may have changed it, and their notifications are passed over.
bool CEditModel::IsTransducerMode(const CChoice& mode)
{
    // Without a factory or an available value the mode counts as different, so the change is
    // attempted.
    const IParameterDescription* const present =
        m_descriptionFactory ? m_descriptionFactory->GetParameterDescription(
                                   UIModeOnline, KnownParameters::HeaderTransducerMode)
                             : nullptr;
    return present && present->IsAvailable() &&
           CStringUtilities::IsEqual(present->GetValue(), mode.tag, true);
}

// Out of service takes the valve from its control loop, so only a plain OK will do.
bool CEditModel::ConfirmModeSetting(const CChoice& mode, const _bstr_t& deviceId)
{
    ReloadOutdatedView();
    if (!GetDtm().HasUserInteraction()) return false;
    if (GetDtm().GetItemText(AcceptedDeviceId) != deviceId)
    {
        ReportUnwritten(L"QUESTION_OTHER_DEVICE");
        return false;
    }
    // True, because the newer choice makes its own request; false would have the header refreshed
    // under it.
    if (m_requestedMode != mode.tag) return true;  // the user has chosen another meanwhile
    if (IsNumber(mode.tag, KnownParameters::ModeOutOfService) &&
        Ask(L"MODE_SETTING_CONFIRMATION", ButtonsOkCancel) != AnswerOk)
        return false;

    return GetDtm().ManageEditSession(EditSessionRequestType::ConfirmMode, mode.tag);
}

void CEditModel::SetDiagnosticsMode(CComboBoxSetEvent& event)
{
    const ParameterID id = KnownParameters::Diagnostics.targetMode;
    PutIntoWorkingCopy(event, id, event.GetChoice().tag);
    if (event.IsRejected()) return;
    // If the write cannot be queued, the edit stays in m_ownEdits and the box is marked as
    // rejected.
    if (GetDtm().QueueParameterWrite(id))
        m_ownEdits.erase(id);  // no apply is to write it once more
    else
        event.SetRejected(GetTextResource().GetText(L"ONLINEUI_MODE_NOT_WRITTEN"));
}

void CEditModel::RefreshParameterInHeader(ParameterID id)
{
    const _bstr_t description = GetDtm().GetParameterDescription(id);
    // The header is fetched after the call to the DTM and may be absent by then.
    if (CIdentificationView* const header = GetIdentificationView()) header->UpdateControls(description);
}

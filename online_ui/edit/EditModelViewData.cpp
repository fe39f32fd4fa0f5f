#include "online_ui/edit/EditModel.h"

#include <ranges>

#include "framework/foundation/Conversions.h"
#include "framework/foundation/Guard.h"
#include "framework/foundation/StringUtilities.h"
#include "framework/foundation/XMLLoader.h"
#include "framework/foundation/XMLUtilities.h"
#include "online_ui/common/XmlFunctions.h"
#include "online_ui/edit/DrawingLock.h"

namespace
{
// Nothing for a text that is no number, such as the tag of a button.
std::optional<ParameterID> ReadParameterId(IXMLDOMNode* element, const wchar_t* attribute)
{
    const _bstr_t text = ReadAttribute(element, attribute, L"");
    if (!text.length() || !iswdigit(ToView(text).front())) return std::nullopt;

    const auto convert = [&] { return std::optional<ParameterID>(CConversions::to_ulong(text, 10)); };
    return GuardResult("ReadParameterId", std::optional<ParameterID>(), convert);
}

// Of a ListOfControls, those that show the project's value, or those that show the device's.
std::vector<ParameterID> ListParameters(const _bstr_t& listOfControls, bool ofProject)
{
    std::vector<ParameterID> ids;
    for (const IXMLDOMNodePtr& control : SelectNodes(LoadXml(listOfControls), L"/ListOfControls/Control"))
    {
        if (CConversions::to_bool(ReadAttribute(control, L"showInstanceDatasetIcon", L"0")) != ofProject)
            continue;
        if (const auto id = ReadParameterId(control, L"tag")) ids.push_back(*id);
    }
    return ids;
}

void SetFlag(const IXMLDOMElementPtr& element, const wchar_t* name, bool value)
{
    _com_util::CheckError(
        element->setAttribute(_bstr_t(name), _variant_t(CConversions::bool_to_bstr(value))));
}
}  // namespace

void CEditModel::ReloadActiveView()
{
    const auto reload = [&]
    {
        IUIController& controller = GetController();
        const long viewId = controller.GetActiveViewId();
        if (viewId == NoViewId) return;
        if (IsOwnPage(viewId))
        {
            m_skipFollowUpRefresh = false;
            return;
        }

        const CDrawingLock lock(controller.GetApplicationAreaWindow());
        const std::optional<POINT> offset = GetScrollOffset(viewId);
        if (FAILED(Guard("CEditModel::BuildPage", [&] { BuildPage(viewId); })))
            return RefreshActiveViewData(true);  // the former page goes on
        controller.ShowView(viewId);
        controller.ForwardToEditModel(viewId);
        RestoreScrollOffset(viewId, offset);
    };
    KeepFocus("CEditModel::ReloadActiveView", reload);
}

// For a page that stays: the next one cannot be had, or none was asked for.
void CEditModel::ReloadOutdatedView()
{
    if (m_outdatedViewId == NoViewId) return;
    if (IsOwnPage(m_outdatedViewId)) return RefreshActiveViewData(true);
    ReloadActiveView();
}

bool CEditModel::IsOwnPage(long viewId)
{
    return viewId == BlockRootMenuViewId || viewId == BlockSwitchViewId;
}

// A DTM that cannot write the page answers a layout without it.
void CEditModel::BuildPage(long viewId)
{
    IUIController& controller = GetController();
    const IApplicationView* const former = controller.GetView(viewId);
    const HWND focus = GetFocus();
    const bool wasTyping = IsUserTyping();
    const _bstr_t layout = GetDtm().GetBlockLevelLayout(viewId);
    // Inside the call the user may have begun to type, or gone to another field.
    if (former && !wasTyping && HoldWhileTyping(UINotifyReloadView)) throw _com_error(E_ABORT);
    if (GetFocus() != focus) NoteFocus();
    TrimViews();
    controller.BuildLayout(layout);  // the former page goes when the new one is complete
    if (controller.GetView(viewId) == former) throw _com_error(E_UNEXPECTED);
}

std::optional<POINT> CEditModel::GetScrollOffset(long viewId) const
{
    const IApplicationView* const view = GetController().GetView(viewId);
    POINT offset = {};
    return view && view->GetScrollOffset(offset) ? std::optional(offset) : std::nullopt;
}

void CEditModel::RestoreScrollOffset(long viewId, std::optional<POINT> offset)
{
    IApplicationView* const view = GetController().GetView(viewId);
    if (view && offset) view->SetScrollOffset(*offset);
}

// In place of edits that have been dropped.
void CEditModel::ShowHeldValues()
{
    const IApplicationView* const view = GetActiveView();
    if (!view) return;
    if (view->HasInvalidWritableControl()) return ReloadActiveView();  // a field may keep what was refused

    const long viewId = GetController().GetActiveViewId();
    GetController().SetViewControlData(viewId, GetDtm().GetControlsData(view->GetListOfControls()));
    RefreshApplyState(viewId);
}

void CEditModel::RefreshParameterInView(ParameterID id)
{
    const _bstr_t description = GetDtm().GetParameterDescription(id);
    GetController().SetViewControlData(GetController().GetActiveViewId(), description);
}

void CEditModel::RefreshParameterDescription(ParameterID id)
{
    if (!IsApplying()) RefreshParameterInView(id);
}

// Also pages that the user does not see now go on with what the DTM has. The notice may name several edits.
void CEditModel::OnEditDropped(const _bstr_t& notice)
{
    const IXMLDOMNodePtr dropped = SelectNode(LoadXml(notice), L"/ControlData");
    const _bstr_t names = ReadAttribute(dropped, L"dropped", L"");
    const ParameterID id = CConversions::to_ulong(ReadAttribute(dropped, L"tag", L""), 10);
    const auto isDropped = [&](const auto& edit)
    { return edit.first == id && ToView(names).find(ToView(edit.second)) != std::wstring_view::npos; };
    std::erase_if(m_ownEdits, isDropped);
    std::erase_if(m_typedEdits, isDropped);

    const IXMLDOMDocument2Ptr description = LoadXml(GetDtm().GetParameterDescription(id));
    CXMLUtilities::SetAttributeValue(description, L"/ControlData", L"dropped", names);
    const _bstr_t data = IsApplying() ? AdjustControlData(GetXml(description), {}) : GetXml(description);
    const auto pages = GetController().GetViewMap() | std::views::keys;
    for (const long viewId : std::vector<long>(pages.begin(), pages.end()))
        if (viewId != MethodViewId) GetController().SetViewControlData(viewId, data);
}

void CEditModel::RequestListedParameters(const _bstr_t& listOfControls)
{
    for (const ParameterID id : ListParameters(listOfControls, false))
        Guard("CEditModel::RequestListedParameters", [&] { GetDtm().ReadParameter(id); });
}

// The values come back as notifications.
void CEditModel::ReadRefreshingParameters()
{
    const IApplicationView* const view = GetActiveView();
    if (!view || m_consistencyUploader.GetState() != UploadState::Idle) return;

    for (const ParameterID id :
         CollectRefreshingParameters(GetDtm().GetControlsData(view->GetListOfControls())))
        GetDtm().ReadParameter(id);
}

void CEditModel::DiscardQueuedRequests()
{
    const auto discard = [&]
    {
        if (GetDtm().GetParameterAccess()) GetDtm().CancelParameterReads();
    };
    Guard("CEditModel::DiscardQueuedRequests", discard);
}

std::set<ParameterID> CEditModel::CollectInstanceIconParameters(const _bstr_t& listOfControls)
{
    const std::vector<ParameterID> ids = ListParameters(listOfControls, true);
    return {ids.begin(), ids.end()};
}

// What is about to be read from the device is not available until it arrives. The user can go on typing where
// the DTM knows a value.
_bstr_t CEditModel::AdjustControlData(const _bstr_t& viewData, const std::set<ParameterID>& iconParameters)
{
    const IXMLDOMDocument2Ptr document = LoadXml(viewData);
    for (const IXMLDOMNodePtr& control : SelectNodes(document, L"//ControlData"))
    {
        const bool isWriteOnly = IsAttribute(control, L"handling", L"ParameterHandlingWrite");
        if (isWriteOnly || IsAttribute(control, L"handling", L"ParameterHandlingNone"))
        {
            SetFlag(control, L"enabled", isWriteOnly);
            SetFlag(control, L"available", true);
        }
        else if (const auto id = ReadParameterId(control, L"parameterID");
                 id && !iconParameters.contains(*id))
            SetFlag(control, L"available", false);
    }
    return GetXml(document);
}

// Not those that the user has changed.
std::vector<ParameterID> CEditModel::CollectRefreshingParameters(const _bstr_t& viewData)
{
    std::vector<ParameterID> ids;
    for (const IXMLDOMNodePtr& control : SelectNodes(LoadXml(viewData), L"//*[@refreshing='1']"))
        if (const auto id = ReadParameterId(control, L"parameterID");
            id && !IsAttribute(control, L"modified", L"1"))
            ids.push_back(*id);
    return ids;
}

// A page or the DTM has the last word on each parameter that it lists.
void CEditModel::CorrectEdits(Edits& edits, const _bstr_t& document)
{
    Edits open;
    for (const IXMLDOMNodePtr& control : SelectNodes(LoadXml(document), L"//Control | //ControlData"))
    {
        const std::optional<ParameterID> id = ReadParameterId(control, L"tag");
        if (!id) continue;
        edits.erase(*id);
        if (IsAttribute(control, L"modified", L"1")) open[*id] = ReadAttribute(control, L"edit", L"");
    }
    edits.merge(open);
}

/*
 * Answers a request for view data in three steps: select the controls with a tag, write one
 * element for each, and return the document as text. A tag that reads as a number goes to a
 * description builder as a parameter id, and any other is looked up as the name of a method. The
 * two forms of GetViewData() differ in where the controls come from and in which attributes count.
 * Both run inside a guard, so one failing control costs the whole answer and not just its own
 * element.
 */
#include "DeviceModel/ui/ViewBuilder.h"

#include "DeviceModel/parameters/Method.h"
#include "DeviceModel/parameters/Operations.h"
#include "DeviceModel/parameters/VirtualMemory.h"
#include "framework/foundation/Conversions.h"
#include "framework/foundation/Guard.h"
#include "framework/foundation/ProcessObjects.h"
#include "framework/foundation/XMLLoader.h"
#include "framework/foundation/XMLSelection.h"

namespace
{
constexpr wchar_t FailureContext[] = L"Error in GetViewData()";

bool GetFlag(const CUIElement& control, const wchar_t* attribute, bool otherwise)
{
    const _bstr_t text = control.Get(attribute);
    // An attribute that is absent or empty takes the fallback, so each caller decides what silence
    // means: no offline value, but an enabled control.
    return text.length() ? CConversions::to_bool(text) : otherwise;
}

std::vector<CUIElement> SelectTaggedControls(IXMLDOMNode* parent, const wchar_t* selection)
{
    std::vector<CUIElement> controls;
    for (const IXMLDOMNodePtr& node : SelectNodes(parent, selection))
        if (CUIElement control(node); control.Get(L"tag").length()) controls.push_back(std::move(control));
    return controls;
}
}  // namespace

CViewBuilder::CViewBuilder(IVirtualMemory* store, IParameterDescriptionBuilder* currentDescriptionBuilder,
                           IParameterDescriptionBuilder* offlineDescriptionBuilder, IOperations* operations)
    : m_currentDescriptionBuilder(currentDescriptionBuilder),
      m_offlineDescriptionBuilder(offlineDescriptionBuilder), m_operations(operations)
{
    // Named with its class because virtual dispatch does not reach a derived class from a
    // constructor. The builder pointers are already set by then, so the store gets through to the
    // current builder.
    CViewBuilder::SetParameterStore(store);
}

void CViewBuilder::SetParameterStore(IVirtualMemory* store)
{
    m_store = store;
    // Only the current builder follows the store; the offline one keeps whatever it was given
    // elsewhere.
    if (m_currentDescriptionBuilder) m_currentDescriptionBuilder->SetParameterStore(store);
}

_bstr_t CViewBuilder::GetViewData(const _bstr_t& listOfControls) const
{
    const auto build = [&]
    {
        const CUIElement viewData = CUIElement::CreateDocument(L"ViewData");
        bool hasPreEditAction = false;
        for (const CUIElement& control : SelectListedControls(listOfControls))
        {
            const _bstr_t tag = control.Get(L"tag");
            const bool showsOfflineValue = GetFlag(control, L"showInstanceDatasetIcon", false);
            // Controls of a list are always enabled: the attribute is only read for controls of a
            // layout.
            AppendControlData(viewData, tag,
                              showsOfflineValue ? m_offlineDescriptionBuilder : m_currentDescriptionBuilder,
                              true);
            // Once one control has an action the rest are no longer looked up, as the flag is for
            // the whole list.
            hasPreEditAction = hasPreEditAction || HasPreEditAction(tag);
        }
        viewData.SetFlag(L"preEditActionFlag", hasPreEditAction);
        return viewData.GetXml();
    };
    return GuardResult<_bstr_t>("CViewBuilder::GetViewData", EmptyViewData, build, FailureContext);
}

_bstr_t CViewBuilder::GetViewData(const _bstr_t& layout, long viewId) const
{
    const auto build = [&]
    {
        const CUIElement viewData = CUIElement::CreateDocument(L"ViewData");
        for (const CUIElement& control : SelectViewControls(layout, viewId))
            AppendControlData(viewData, control.Get(L"tag"), m_currentDescriptionBuilder,
                              GetFlag(control, L"enabled", true));
        return viewData.GetXml();
    };
    return GuardResult<_bstr_t>("CViewBuilder::GetViewData", EmptyViewData, build, FailureContext);
}

void CViewBuilder::AppendControlData(const CUIElement& viewData, const _bstr_t& tag,
                                     const IParameterDescriptionBuilder* builder, bool enabled) const
{
    const std::optional<ParameterID> id = ToParameterId(tag);
    if (!id) return AppendMethodData(viewData, tag);
    // The offline builder may be missing. The throw turns into the empty answer in the guard of
    // GetViewData().
    if (!builder) _com_issue_error(E_POINTER);
    builder->AppendParameterDescription(viewData, *id, enabled);
}

void CViewBuilder::AppendMethodData(const CUIElement& viewData, const _bstr_t& name) const
{
    // An unknown name throws, and the empty answer keeps a refresh away from the page of a method.
    const IMethod* const method = m_operations ? m_operations->GetMethodByName(name) : nullptr;
    // Without operations the control is left out silently, and the other controls are still
    // written.
    if (!method) return;

    const CUIElement element = viewData.Append(L"ControlData");
    element.Set(L"tag", name);
    element.Set(L"label", GetTextOfKey(method->GetLabel()));
    element.Set(L"name", L"");
    element.Set(L"tooltip", GetTextOfKey(method->GetHelp()));
    element.SetFlag(L"onlineMethod", true);
}

bool CViewBuilder::HasPreEditAction(const _bstr_t& tag) const
{
    const std::optional<ParameterID> id = ToParameterId(tag);
    // The name of a method is no number, so it ends here and never counts as a pre-edit action.
    if (!id || !m_store) return false;
    const auto* const parameter =
        dynamic_cast<const CPrimitiveParameter*>(m_store->GetParameterUnchecked(*id));
    // A dynamic_cast of null is null, so this one test covers both a parameter that is not found
    // and one that is not primitive.
    return parameter && parameter->GetPreEditAction();
}

std::vector<CUIElement> SelectListedControls(const _bstr_t& listOfControls)
{
    return SelectTaggedControls(
        GetXMLLoader().LoadFromString(listOfControls, true, GetNullNamespaceManager()),
        L"/ListOfControls/Control");
}

std::vector<CUIElement> SelectViewControls(const _bstr_t& layout, long viewId)
{
    const IXMLDOMNodePtr view =
        SelectNodeByAttribute(LoadXml(layout), L"//UILayoutDescription/ApplicationArea/GenericView",
                              L"viewId", CConversions::long_to_bstr(viewId));
    // The pattern takes the direct children of the view, whatever their element name; deeper ones
    // are not reached.
    return view ? SelectTaggedControls(view, L"*") : std::vector<CUIElement>();
}

std::optional<ParameterID> ToParameterId(const _bstr_t& tag)
{
    try
    {
        // Base 10 only: "4096" is an id, while "0x1000" is not meant as one.
        return CConversions::to_ulong(tag, 10);
    }
    catch (const std::exception&)
    {
        return std::nullopt;
    }
}

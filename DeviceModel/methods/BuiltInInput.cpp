#include "DeviceModel/methods/BuiltInInput.h"

#include "DeviceModel/methods/BuiltInAssignments.h"
#include "DeviceModel/parameters/VirtualMemory.h"
#include "DeviceModel/ui/ParameterDescriptionBuilder.h"
#include "DeviceModel/ui/ParameterInputControl.h"
#include "DeviceModel/ui/UILayoutXMLBuilder.h"
#include "framework/foundation/Conversions.h"
#include "framework/foundation/LanguageSupport.h"
#include "framework/foundation/StringUtilities.h"
#include "framework/foundation/XMLSelection.h"
#include "framework/foundation/XMLUtilities.h"

namespace
{
constexpr DWORD PromptedInputId = 3;
constexpr DWORD FirstOptionId = 10;

// The text of a number is rounded, and its format pads it.
bool IsShownNumber(const CPrimitiveParameter& parameter, const _bstr_t& text)
{
    const CValueWrapper& value = *parameter.GetValueWrapper();
    const CAutoLock lock(*value.GetStore().GetLock());
    return value.IsNumeric() &&
           CStringUtilities::Trim(text) == CStringUtilities::Trim(parameter.GetEngineeringValue());
}
}  // namespace

CBuiltInGetParameterValue::CBuiltInGetParameterValue(const _bstr_t& title, CPrimitiveParameter& parameter,
                                                     bool derived)
    : CBuiltInUIBase(title), m_parameter(parameter)
{
    if (derived) return;
    CUILayoutXMLBuilder layout = BeginLayout(GetLanguageText(title));
    AddInput(layout, FirstControlId, L"");
    AddOkAndCancelButtons(layout, FirstControlId + 1);
}

void CBuiltInGetParameterValue::AddInput(CUILayoutXMLBuilder& layout, DWORD controlId, const _bstr_t& label)
{
    const CAutoLock lock(*m_parameter.GetValueWrapper()->GetStore().GetLock());
    AddParameterInputControl(m_parameter, layout, controlId, label);
    CParameterDescriptionBuilder(nullptr).DescribeParameterByKind(GetControlData(), m_parameter, true);
    SetControlData(L"modified", L"0");
    SetDefaultValue(CConversions::ulong_to_bstr(m_parameter.GetId()), m_parameter.GetEngineeringValue());
}

CBuiltInGetDevVarValue::CBuiltInGetDevVarValue(const PageContext& context, const _bstr_t& prompt,
                                               const ShownParameters& ids, CPrimitiveParameter& parameter)
    : CBuiltInGetParameterValue(context.title, parameter, true), CBuiltInEmbedVarBase(context, ids)
{
    const _bstr_t shown = GetPageText(prompt);
    CUILayoutXMLBuilder layout = BeginLayout();
    AddInput(layout, PromptedInputId, shown);
    layout.SetOverwriteLabelLines(LabelLinesPerLine * CountLines(shown));
    AddOkAndCancelButtons(layout, PromptedInputId + 1);
    SetControlData(L"label", prompt);
}

void CBuiltInGetDevVarValue::Execute()
{
    const _bstr_t text = GetNodeValue(SelectNode(GetDocument(), L"//Response/Value/@value"));
    const bool isTaken = IsShownNumber(m_parameter, text) || SetFromTextOrKeep(m_parameter, text);
    m_result = isTaken ? BuiltInResult::Success : BuiltInResult::Refused;
}

CBuiltInSelectFromMenu::CBuiltInSelectFromMenu(const PageContext& context, const _bstr_t& prompt,
                                               const ShownParameters& ids, const _bstr_t& options)
    : CBuiltInUIBase(context.title), CBuiltInEmbedVarBase(context, ids), m_options(SplitOptions(options))
{
    CUILayoutXMLBuilder layout = BeginLayout();
    AddText(layout, GetPageText(prompt), TextWidth, TextHeight);
    DWORD controlId = FirstOptionId;
    for (const _bstr_t& option : m_options) AddButton(layout, controlId++, option, option);
    if (!m_options.empty()) SetDefaultButton(m_options.front());
}

LONG CBuiltInSelectFromMenu::GetSelection() const
{
    const _bstr_t clicked = CXMLUtilities::GetNodeValue(GetDocument(), L"//Response/@clicked", false);
    for (size_t i = 0; i < m_options.size(); ++i)
        if (ToView(m_options[i]) == ToView(clicked)) return static_cast<LONG>(i + 1);
    return 0;
}

#include "DeviceModel/ui/UILayoutXMLBuilder.h"

#include "DeviceModel/parameters/EnumParameter.h"
#include "DeviceModel/ui/UIElement.h"
#include "framework/foundation/Conversions.h"
#include "framework/foundation/StringUtilities.h"
#include "framework/foundation/XMLDocumentWriter.h"
#include "framework/foundation/XMLSelection.h"

namespace
{
void AppendChoice(const CUIElement& collection, const _bstr_t& caption, const _bstr_t& tag)
{
    const CUIElement choice = collection.Append(L"Choice");
    choice.Set(L"caption", caption);
    choice.Set(L"tag", tag);
}
}  // namespace

CUILayoutXMLBuilder::CUILayoutXMLBuilder(IXMLDOMDocument2* document) : m_document(document)
{
    EnsureRoot();
}

void CUILayoutXMLBuilder::EnsureRoot()
{
    if (!m_root) m_root = SelectNode(m_document, L"//UILayoutDescription");
    if (m_root) return;

    CXMLDocumentWriter writer(m_document, nullptr);
    writer.AddElement(L"UILayoutDescription");
    m_root = writer.GetCurrentElement();
}

void CUILayoutXMLBuilder::EnsureApplicationArea()
{
    EnsureRoot();
    if (!m_applicationArea) m_applicationArea = SelectNode(m_document, L"//ApplicationArea");
    if (!m_applicationArea) m_applicationArea = CUIElement(m_root).Append(L"ApplicationArea").GetNode();
}

IXMLDOMNodePtr CUILayoutXMLBuilder::AddGenericView(DWORD viewId, LayoutKind layout, bool autoSizeLabels,
                                                   long helpContextId)
{
    EnsureApplicationArea();
    const CUIElement view = CUIElement(m_applicationArea).Append(L"GenericView");
    view.Set(L"layoutManager", layout == DummyLayout ? L"DummyLayout" : L"SingleColumnLayout");
    if (autoSizeLabels) view.SetFlag(L"autoSizeLables", true);  // as the control spells it
    if (helpContextId) view.SetNumber(L"helpContextId", helpContextId);
    view.SetNumber(L"viewId", viewId);
    return m_currentView = view.GetNode();
}

CUIElement CUILayoutXMLBuilder::AddControl(const wchar_t* name, DWORD controlId, const _bstr_t& label)
{
    const CUIElement control = CUIElement(m_currentView).Append(name);
    control.SetNumber(L"controlId", controlId);
    control.Set(L"label", label);
    SetLastControl(control.GetNode());
    return control;
}

CUIElement CUILayoutXMLBuilder::AddInputControl(const wchar_t* name, DWORD controlId, const _bstr_t& tag,
                                                const _bstr_t& label, bool showInstanceDatasetIcon,
                                                long stringLength)
{
    const CUIElement control = AddControl(name, controlId, label);
    control.Set(L"tag", tag);
    if (stringLength > 0) control.SetNumber(L"stringLength", stringLength);
    control.SetFlag(L"showInstanceDatasetIcon", showInstanceDatasetIcon);
    return control;
}

IXMLDOMNodePtr CUILayoutXMLBuilder::AddCaptionControl(DWORD controlId, const _bstr_t& label)
{
    return AddControl(L"FdtCaptionControl", controlId, label).GetNode();
}

IXMLDOMNodePtr CUILayoutXMLBuilder::AddStaticTextControl(DWORD controlId, const _bstr_t& tag,
                                                         const _bstr_t& label)
{
    const CUIElement control = AddControl(L"FdtStaticTextControl", controlId, label);
    control.Set(L"tag", tag);
    return control.GetNode();
}

IXMLDOMNodePtr CUILayoutXMLBuilder::AddButtonControl(DWORD controlId, const _bstr_t& tag,
                                                     const _bstr_t& label, DWORD actionId)
{
    const CUIElement control = AddControl(L"FdtButtonControl", controlId, label);
    control.Set(L"tag", tag);
    control.SetNumber(L"actionId", actionId);
    return control.GetNode();
}

IXMLDOMNodePtr CUILayoutXMLBuilder::AddTextControl(DWORD controlId, const _bstr_t& tag, const _bstr_t& label,
                                                   long stringLength, bool showInstanceDatasetIcon)
{
    return AddInputControl(L"FdtTextControl", controlId, tag, label, showInstanceDatasetIcon, stringLength)
        .GetNode();
}

IXMLDOMNodePtr CUILayoutXMLBuilder::AddPackedAsciiControl(DWORD controlId, const _bstr_t& tag,
                                                          const _bstr_t& label, long stringLength,
                                                          bool showInstanceDatasetIcon)
{
    return AddInputControl(L"FdtPackedAsciiControl", controlId, tag, label, showInstanceDatasetIcon,
                           stringLength)
        .GetNode();
}

IXMLDOMNodePtr CUILayoutXMLBuilder::AddComboBoxControl(DWORD controlId, const _bstr_t& tag,
                                                       const _bstr_t& label, bool showInstanceDatasetIcon)
{
    const CUIElement control =
        AddInputControl(L"FdtComboBoxControl", controlId, tag, label, showInstanceDatasetIcon);
    control.Append(L"ChoiceCollection");
    return control.GetNode();
}

IXMLDOMNodePtr CUILayoutXMLBuilder::AddBitEnumeratedControl(DWORD controlId, const _bstr_t& tag,
                                                            const _bstr_t& label,
                                                            bool showInstanceDatasetIcon)
{
    const CUIElement control =
        AddInputControl(L"FdtBitEnumeratedControl", controlId, tag, label, showInstanceDatasetIcon);
    control.Append(L"BitEnumeratorList");
    return control.GetNode();
}

IXMLDOMNodePtr CUILayoutXMLBuilder::BuildNumericControlXML(DWORD controlId, const _bstr_t& tag,
                                                           const _bstr_t& label, bool showInstanceDatasetIcon)
{
    return AddInputControl(L"FdtNumericControl", controlId, tag, label, showInstanceDatasetIcon).GetNode();
}

IXMLDOMNodePtr CUILayoutXMLBuilder::BuildDatePickerControlXML(DWORD controlId, const _bstr_t& tag,
                                                              const _bstr_t& label,
                                                              bool showInstanceDatasetIcon)
{
    return AddInputControl(L"FdtDatePickerControl", controlId, tag, label, showInstanceDatasetIcon).GetNode();
}

bool CUILayoutXMLBuilder::IsLastControl(const wchar_t* name) const
{
    return m_lastControl && ToView(GetNodeName(m_lastControl)) == name;
}

void CUILayoutXMLBuilder::AddChoiceToLastControl(const _bstr_t& caption, const _bstr_t& tag)
{
    if (IsLastControl(L"FdtComboBoxControl") || IsLastControl(L"FdtOptionControl"))
        AddChoice(m_lastControl, caption, tag);
}

void CUILayoutXMLBuilder::AddBitEnumeratorToLastControl(const _bstr_t& label, DWORD value,
                                                        const _bstr_t& tooltip)
{
    if (IsLastControl(L"FdtBitEnumeratedControl"))
        AddBitEnumerator(m_lastControl, label, value, tooltip, L"ok");
}

void CUILayoutXMLBuilder::SetOverwriteSize(long width, long height)
{
    if (!m_lastControl) return;
    const CUIElement size = CUIElement(m_lastControl).Append(L"OverwriteSize");
    if (width > 0) size.SetNumber(L"controlWidth", width);
    if (height > 0) size.SetNumber(L"controlHeight", height);
}

void CUILayoutXMLBuilder::SetOverwriteLabelLines(long lines)
{
    if (!m_lastControl) return;
    const CUIElement labelLines = CUIElement(m_lastControl).Append(L"OverwriteLabelLines");
    if (lines) labelLines.SetNumber(L"labelLines", lines);
}

bool CUILayoutXMLBuilder::SetGroupType(long groupType)
{
    if (!m_lastControl) return false;
    CUIElement(m_lastControl).SetNumber(L"groupType", groupType);
    return true;
}

_bstr_t CUILayoutXMLBuilder::GetXML() const
{
    return GetXml(m_document);
}

void AddChoice(IXMLDOMNode* control, const _bstr_t& caption, const _bstr_t& tag)
{
    AppendChoice(CUIElement(control).FindOrAppend(L"ChoiceCollection"), caption, tag);
}

void AddChoices(const CUIElement& control, const CEnumParameter& parameter)
{
    if (parameter.GetPossibleValues().empty()) return;
    const CUIElement collection = control.FindOrAppend(L"ChoiceCollection");
    for (const CPossibleEnumValue& choice : parameter.GetPossibleValues())
        AppendChoice(collection, GetTextOfKey(choice.descriptionKey),
                     CConversions::ulong_to_bstr(choice.value));
}

void AddBitEnumerator(IXMLDOMNode* control, const _bstr_t& label, DWORD value, const _bstr_t& tooltip,
                      const _bstr_t& status)
{
    const CUIElement bit = CUIElement(control).FindOrAppend(L"BitEnumeratorList").Append(L"BitEnumerator");
    bit.Set(L"label", label);
    bit.SetNumber(L"value", value);
    bit.Set(L"tooltip", tooltip);
    bit.Set(L"status", status);
}

void AddValidator(IXMLDOMNode* control, bool isDouble, const _bstr_t& minimum, const _bstr_t& maximum)
{
    const CUIElement validator = CUIElement(control).FindOrAppend(L"Validator");
    validator.Set(L"type", isDouble ? L"numericRange_double" : L"numericRange");
    validator.Set(L"min", minimum);
    validator.Set(L"max", maximum);
}

/*
 * Turns a menu item into the XML of its page. A tab container becomes a TabbedContainer with its
 * tabs written inside by recursion; another item becomes a GenericView with the controls of its
 * visible entries. WriteControl chooses by the kind of entry, WriteParameterControl by the class
 * of the parameter and WriteInputControl by its value type. WriteControls keeps the layout
 * position in members that WriteLocation reads for each control, so the entries have to be handled
 * in menu order.
 */
#include "DeviceModel/ui/MenuViewWriter.h"

#include "DeviceModel/capabilities/BrandingManager.h"
#include "DeviceModel/capabilities/DirectoryHelper.h"
#include "DeviceModel/parameters/CommonServices.h"
#include "DeviceModel/parameters/EnumParameter.h"
#include "DeviceModel/parameters/ImageParameter.h"
#include "DeviceModel/parameters/Method.h"
#include "DeviceModel/parameters/NumericParameter.h"
#include "DeviceModel/parameters/Operations.h"
#include "DeviceModel/parameters/StringParameter.h"
#include "DeviceModel/parameters/VirtualMemory.h"
#include "DeviceModel/ui/UILayoutXMLBuilder.h"
#include "DeviceModel/ui/ValueTypes.h"
#include "framework/foundation/Conversions.h"
#include "framework/foundation/Guard.h"
#include "framework/foundation/LanguageSupport.h"
#include "framework/foundation/XMLSelection.h"

namespace
{
constexpr long OptionButtonStyle = 2;

// The controls that differ by little more than their name.
enum Trait : unsigned
{
    // The traits are bit flags, so a row can combine them: TakesHelp | TakesWidth is 1 | 2 = 3,
    // and each is tested with & on its own.
    Plain = 0,
    TakesHelp = 1,
    TakesWidth = 2,
    AlwaysReadOnly = 4,
};
// One row covers all value types from firstType to lastType, both included.
struct GenericControl
{
    EValueType firstType;
    EValueType lastType;
    const wchar_t* name;
    unsigned traits;
};
// The ranges rest on the numeric order of EValueType: an enumerator inserted between the ends of a
// row falls under that row without any change here. Editable numbers and bit enumerations are
// handled in WriteInputControl before this table is asked.
constexpr GenericControl GenericControls[] = {
    {EIndex8,       EIndex32,      L"FdtCustomComboBoxControl", TakesHelp | TakesWidth},
    {EEnum8,        EEnum32,       L"FdtCustomComboBoxControl", TakesHelp | TakesWidth},
    {EPackedAscii,  EPackedAscii,  L"FdtPackedAsciiControl",    Plain                 },
    {EAscii,        EBitString,    L"FdtTextControl",           TakesHelp             },
    {EOctetString,  EOctetString,  L"FdtTextControl",           Plain                 },
    {EDate,         EDate,         L"FdtDatePickerControl",     TakesHelp             },
    {ETime,         ETime,         L"FdtTextControl",           TakesHelp             },
    {ECustomDate,   ECustomDate,   L"FdtDatePickerControl",     TakesHelp             },
    {EFFVisible,    EFFDuration,   L"FdtTextControl",           Plain                 },
    {EFFValueArray, EFFValueArray, L"FdtTextControl",           AlwaysReadOnly        },
};

const GenericControl* FindGenericControl(EValueType type)
{
    // The first row that matches wins. The result points into the constant table, so it stays
    // valid; null means that no generic control exists for the type.
    for (const GenericControl& control : GenericControls)
        if (type >= control.firstType && type <= control.lastType) return &control;
    return nullptr;
}

// Of two tabs with one id, the second adds its controls to the first.
CUIElement FindOrAppendView(const IMenuItem& item, const CUIElement& parent)
{
    // The id is compared as text, so the search and the attribute written below must use the same
    // conversion.
    const _bstr_t id = CConversions::long_to_bstr(item.GetId());
    // A view found here keeps the label, layout and help context of the tab that created it.
    if (const IXMLDOMNodePtr existing =
            SelectNodeByAttribute(parent.GetNode(), L"GenericView", L"viewId", id))
        return CUIElement(existing);

    const CUIElement view = parent.Append(L"GenericView");
    view.Set(L"viewId", id);
    view.SetTranslated(L"label", item.GetLabel());
    view.Set(L"layoutManager", item.IsDoubleColumn() ? L"DoubleColumnLayout" : L"SingleColumnLayout");
    if (item.IsDoubleColumn()) view.SetFlag(L"verticalDivider", item.HasVerticalDivider());
    // Negative ids mean no help; 0 is written as a real context.
    if (item.GetHelpContextId() >= 0) view.SetNumber(L"helpContextId", item.GetHelpContextId());
    return view;
}

CUIElement AppendControl(const CUIElement& view, const wchar_t* name, ParameterID id)
{
    // The tag carries the parameter id, by which a control can be matched to the description of
    // its parameter, whose tag holds the same number.
    const CUIElement control = view.Append(name);
    control.SetNumber(L"tag", id);
    return control;
}

void WriteHelpContext(const CUIElement& control, const CMenuControlEntry& entry)
{
    if (entry.helpContextId != NoHelpContext) control.SetNumber(L"helpContextID", entry.helpContextId);
}

void WriteDataSetIcon(const CUIElement& control, const CMenuControlEntry& entry)
{
    control.SetFlag(L"showInstanceDatasetIcon", entry.showInstanceDatasetIcon);
}

_bstr_t GetPathOfKey(const _bstr_t& key)
{
    // The key is resolved to its text first, and that text is then taken as the path.
    return CDirectoryHelper::MakeAbsolutePath(GetTextOfKey(key));
}
}  // namespace

void CMenuViewWriter::WriteView(const IMenuItem& item, const CUIElement& parent)
{
    const auto* const container = dynamic_cast<const CTabContainerMenuItem*>(&item);
    // Whatever is not a tab container has controls of its own and ends the recursion.
    if (!container) return WriteControls(item, FindOrAppendView(item, parent));
    // This test stands before the Append, so a container without tabs leaves no empty element
    // behind.
    if (!container->GetTabCount()) return;

    const CUIElement tabs = parent.Append(L"TabbedContainer");
    tabs.SetNumber(L"viewId", item.GetId());
    // A tab may itself be a container, which then nests a further TabbedContainer.
    for (long i = 0; i < container->GetTabCount(); ++i) WriteView(*container->GetTab(i), tabs);
}

void CMenuViewWriter::WriteControls(const IMenuItem& item, const CUIElement& view)
{
    // The position is reset for each page because one writer serves all tabs of a container.
    // Without this, a tab would start in the column where the one before it ended.
    m_doubleColumn = item.IsDoubleColumn();
    m_newRow = true;
    m_column = 0;

    const long count = item.GetControlEntryCount();
    // A page without entries shows the device picture instead of staying blank. Hidden entries
    // count here, so a page whose entries are all hidden gets no picture.
    if (!count) WriteDevicePicture(view);
    for (long i = 0; i < count; ++i)
    {
        const Entry& entry = *item.GetControlEntry(i);
        // Hidden entries are skipped before the layout is touched, so a hidden NextColumn or
        // NewRow moves nothing.
        if (!entry.visible) continue;

        // NextColumn and NewRow write no element and only move the place of what follows. For
        // control A, NextColumn, control B, NewRow, control C the places are: A new row, column 0;
        // B same row, column 1; C new row, column 0.
        if (entry.kind == MenuControlKind::NextColumn)
            m_column = 1;
        else if (entry.kind == MenuControlKind::NewRow)
        {
            m_newRow = true;
            m_column = 0;
        }
        else
        {
            WriteControl(view, entry);
            m_newRow = false;
        }
        // A caption that is the page's sole entry gets the picture after it, in the same column.
        if (count == 1 && entry.kind == MenuControlKind::Caption) WriteDevicePicture(view);
    }
}

void CMenuViewWriter::WriteControl(const CUIElement& view, const Entry& entry) const
{
    // The two parameter kinds differ only in how the parameter is found: by its id, or by
    // following memberPath from that id to an element. Both end in WriteParameterControl.
    switch (entry.kind)
    {
    case MenuControlKind::Parameter:
        return WriteParameterControl(view, m_store.GetParameter(entry.parameterId), entry);
    case MenuControlKind::ParameterElement:
        return WriteParameterControl(
            view, ResolveParameterReference(m_store, entry.parameterId, entry.memberPath), entry);
    case MenuControlKind::FloatBar:
        return WriteFloatBarControl(view, entry);
    case MenuControlKind::CustomDialog:
        return WriteCustomDialogControl(view, entry);
    case MenuControlKind::Caption:
        return WriteCaptionControl(view, entry);
    case MenuControlKind::StaticText:
        return WriteStaticTextControl(view, entry);
    case MenuControlKind::Image:
        return WriteImageControl(view, CTranslator::Translate(entry.text));
    case MenuControlKind::MethodButton:
        return Convert("CMenuBuilder::BuildMethodControlXml",
                       [&] { BuildMethodControlXml(view, entry.text); });
    // A kind without a case writes nothing.
    default:
        return;
    }
}

void CMenuViewWriter::WriteLocation(const CUIElement& control) const
{
    // In a single column the order of the elements is the layout, so no Location is written.
    if (!m_doubleColumn) return;
    const CUIElement location = control.Append(L"Location");
    location.SetFlag(L"newRow", m_newRow);
    location.SetNumber(L"column", m_column);
}

void CMenuViewWriter::WriteParameterControl(const CUIElement& view, const CParameterBase* parameter,
                                            const Entry& entry) const
{
    // A null parameter fails both casts, so nothing is written for an id that the store does not
    // know. A parameter that is neither primitive nor an image is passed over in the same way.
    if (const auto* const primitive = dynamic_cast<const CPrimitiveParameter*>(parameter))
        WriteInputControl(view, *primitive, entry);
    else if (const auto* const image = dynamic_cast<const CImageParameter*>(parameter))
        WriteImageControl(view, GetPathOfKey(image->GetImagePath()),
                          CConversions::ulong_to_bstr(image->GetId()));
}

void CMenuViewWriter::WriteInputControl(const CUIElement& view, const CPrimitiveParameter& parameter,
                                        const Entry& entry) const
{
    if (!parameter.IsVisible()) return;

    const EValueType type = parameter.GetValueType();
    // This is null for index types, which therefore never become option buttons.
    const auto* const enumeration = dynamic_cast<const CEnumParameter*>(&parameter);
    // The order of the tests matters: the specialised controls come first and the table of generic
    // ones takes the rest, including enumerations with another style. The reference casts throw
    // std::bad_cast if a parameter's class does not fit its value type.
    if (IsEditableNumberType(type))
        WriteNumericControl(view, dynamic_cast<const CNumericParameter&>(parameter), entry);
    else if (IsBitEnumType(type))
        WriteBitEnumControl(view, dynamic_cast<const CBitEnumParameter&>(parameter), entry);
    else if (enumeration && enumeration->GetControlStyle() == OptionButtonStyle)
        WriteOptionControl(view, *enumeration, entry);
    else
        WriteGenericInputControl(view, parameter, entry);
}

void CMenuViewWriter::WriteNumericControl(const CUIElement& view, const CNumericParameter& parameter,
                                          const Entry& entry) const
{
    const CUIElement control = AppendControl(view, L"FdtNumericControl", parameter.GetId());
    // The attribute is written only to disable the control; an editable one has no enabled
    // attribute here.
    if (entry.readOnly) control.SetFlag(L"enabled", false);
    WriteHelpContext(control, entry);
    WriteDataSetIcon(control, entry);
    // An empty format is left out rather than written as an empty attribute.
    if (const _bstr_t format = parameter.GetEditFormat(); format.length()) control.Set(L"editFormat", format);
    WriteLocation(control);
}

void CMenuViewWriter::WriteOptionControl(const CUIElement& view, const CEnumParameter& parameter,
                                         const Entry& entry) const
{
    bool horizontal = false;
    long itemsPerLine = 0;
    // Both variables are filled by reference, so the call must come before the attributes that use
    // them.
    parameter.GetLayout(horizontal, itemsPerLine);

    const CUIElement control = AppendControl(view, L"FdtOptionControl", parameter.GetId());
    WriteHelpContext(control, entry);
    // Unlike the numeric control, this one states enabled in both cases.
    control.SetFlag(L"enabled", !entry.readOnly);
    WriteDataSetIcon(control, entry);
    control.SetFlag(L"horizontal", horizontal);
    control.SetNumber(L"itemsEachLine", static_cast<DWORD>(itemsPerLine));
    AddChoices(control, parameter);
    WriteLocation(control);
}

void CMenuViewWriter::WriteBitEnumControl(const CUIElement& view, const CBitEnumParameter& parameter,
                                          const Entry& entry) const
{
    const bool leds = parameter.GetDisplayMode() == BitsAsLeds;
    // Only the element name differs between the two displays; the list of bits below is the same.
    const CUIElement control =
        AppendControl(view, leds ? L"FdtLEDControl" : L"FdtBitEnumeratedControl", parameter.GetId());
    if (entry.readOnly) control.SetFlag(L"enabled", false);
    WriteDataSetIcon(control, entry);

    const CUIElement list = control.Append(L"BitEnumeratorList");
    for (const CPossibleEnumValue& bit : parameter.GetPossibleValues())
    {
        const CUIElement element = list.Append(L"BitEnumerator");
        element.Set(L"label", GetTextOfKey(bit.descriptionKey));
        element.SetNumber(L"value", bit.value);
        if (!bit.helpKey.IsEmpty()) element.Set(L"tooltip", GetTextOfKey(bit.helpKey));
        // The status is fixed here. The one that follows from the category of a bit comes with the
        // parameter's description, in DescribeBits.
        element.Set(L"status", L"ok");
    }
    WriteLocation(control);
}

void CMenuViewWriter::WriteGenericInputControl(const CUIElement& view, const CPrimitiveParameter& parameter,
                                               const Entry& entry) const
{
    const GenericControl* const kind = FindGenericControl(parameter.GetValueType());
    // Leaving before AppendControl keeps a type without a row from producing a nameless element.
    if (!kind) return;

    const CUIElement control = AppendControl(view, kind->name, parameter.GetId());
    // The width needs both a control that takes one and an entry that sets one; otherwise no
    // OverwriteSize element appears.
    if ((kind->traits & TakesWidth) && entry.controlWidth != NoControlWidth)
        control.Append(L"OverwriteSize").SetNumber(L"controlWidth", entry.controlWidth);
    if (kind->traits & TakesHelp) WriteHelpContext(control, entry);
    // Only string parameters have a field length to size by, so autoSize has no effect on any
    // other class.
    if (const auto* const text = dynamic_cast<const CStringParameter*>(&parameter); text && entry.autoSize)
    {
        control.SetFlag(L"autoSize", true);
        control.SetNumber(L"stringLength", text->GetFieldLength());
    }
    // A type marked AlwaysReadOnly is disabled whatever the entry says.
    if (entry.readOnly || (kind->traits & AlwaysReadOnly)) control.SetFlag(L"enabled", false);
    WriteDataSetIcon(control, entry);
    WriteLocation(control);
    // Index types use the same combo box but are no CEnumParameter, so they get no choices here;
    // DescribeIndex supplies them with the description.
    if (const auto* const enumeration = dynamic_cast<const CEnumParameter*>(&parameter))
        AddChoices(control, *enumeration);
}

void CMenuViewWriter::WriteFloatBarControl(const CUIElement& view, const Entry& entry) const
{
    // The cast also fails for null, so an unknown id and a parameter that is not numeric both end
    // here.
    if (!dynamic_cast<const CNumericParameter*>(m_store.GetParameter(entry.parameterId))) return;

    const CUIElement control = AppendControl(view, L"FdtFloatBarControl", entry.parameterId);
    control.SetFlag(L"horizontalBar", entry.horizontal);
    WriteDataSetIcon(control, entry);
    WriteLocation(control);
}

void CMenuViewWriter::WriteCustomDialogControl(const CUIElement& view, const Entry& entry) const
{
    // The id is passed on as the tag without a look into the store, so the element appears whether
    // or not the store holds such a parameter.
    WriteLocation(AppendControl(view, L"FdtCustomDialogControl", entry.parameterId));
}

void CMenuViewWriter::WriteCaptionControl(const CUIElement& view, const Entry& entry) const
{
    const CUIElement control = view.Append(L"FdtCaptionControl");
    control.SetTranslated(L"label", entry.text);
    control.SetTranslated(L"help", entry.helpText);
    // A caption belongs to no parameter and has no tag.
    WriteLocation(control);
}

void CMenuViewWriter::WriteStaticTextControl(const CUIElement& view, const Entry& entry) const
{
    const CUIElement control = view.Append(L"FdtStaticTextControl");
    control.SetTranslated(L"label", entry.text);
    WriteLocation(control);
}

void CMenuViewWriter::WriteImageControl(const CUIElement& view, const _bstr_t& path, const _bstr_t& tag) const
{
    const CUIElement control = view.Append(L"FdtImageControl");
    // For an image parameter the tag is its id; images from the menu text and the device picture
    // use the default argument.
    control.Set(L"tag", tag);
    control.Set(L"imagePath", path);
    WriteLocation(control);
}

void CMenuViewWriter::WriteDevicePicture(const CUIElement& view) const
{
    const CBrandingManager* const branding = m_service.GetBrandingManager();
    // Without a branding manager the control is still written, with no path in it.
    WriteImageControl(view, branding ? branding->GetLargeDevicePicturePath(L"") : L"");
}

void CMenuViewWriter::BuildMethodControlXml(const CUIElement& view, const _bstr_t& methodName) const
{
    const UIEnvironment& environment = m_service.GetEnvironment();
    // Both services are needed: operations to find the method, commonServices to turn its name
    // into the action id. If either is absent the button is left out.
    if (!environment.operations || !environment.commonServices) return;
    const IMethod* const method = environment.operations->GetMethodByName(methodName);
    // A method whose option flag is off gets no button.
    if (!method || !method->GetOptionFlag()) return;

    // An icon or a text of its own is enough to choose the labelled form; a method with neither
    // gets the plain button.
    const bool besideLabel = method->HasIcon() || method->HasButtonText();
    const CUIElement control = view.Append(besideLabel ? L"FdtLabelButtonControl" : L"FdtButtonControl");
    control.Set(L"tag", methodName);
    if (method->HasIcon()) control.Set(L"icon", GetPathOfKey(method->GetIcon()));
    if (method->HasButtonText()) control.Set(L"buttonText", GetTextOfKey(method->GetButtonText()));
    // The tag holds the name and actionId the number that the lookup gives for it, so both
    // identify the same method.
    control.SetNumber(L"actionId", environment.commonServices->GetNameLookup()->GetIDForName(methodName));
    WriteLocation(control);
}

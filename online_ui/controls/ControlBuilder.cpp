/*
 * Turns one element of a layout description into a configured control. A factory finds the row for
 * the element's name, and that row's build function makes the control and passes it to SetUp with
 * flags for the settings its kind takes. SetUp reads the attributes and applies them around the
 * creation of the windows.
 */
#include "online_ui/controls/ControlBuilder.h"

#include "framework/foundation/StringUtilities.h"
#include "framework/foundation/XMLSelection.h"
#include "online_ui/controls/LayoutAttributes.h"

namespace
{
void SetSizes(CFdtControlBase& control, IXMLDOMNode* element, unsigned settings)
{
    // Zero or less leaves the control the width it was constructed with, and the same goes for the
    // height below. A label of one line needs no call either.
    if (const long width = settings & WithWidth ? ReadControlWidth(element) : 0; width > 0)
        control.SetControlWidth(width);
    if (const long height = settings & WithHeight ? ReadControlHeight(element) : 0; height > 0)
        control.SetControlHeight(height);
    if (const unsigned lines = settings & WithLabelLines ? ReadLabelLines(element) : 0; lines > 1)
        control.SetLabelLines(lines);
}

void Place(ILayoutItem& control, IXMLDOMNode* element)
{
    control.SetNewRow(ReadNewRow(element));
    control.SetColumn(ReadColumn(element));
    // A location of 0, 0 counts as none given, so the control is not moved; 0, 5 does move it.
    if (const POINT location = ReadLocation(element); location.x || location.y)
        control.MoveTo(location.x, location.y);
}
}  // namespace

const ControlKind* FindControlKind(std::span<const ControlKind> kinds, IXMLDOMNode* element)
{
    // The conversion asks the node for its element interface, so a null node, a text or a comment
    // ends here before its name is read.
    if (!IXMLDOMElementPtr(element)) return nullptr;

    const _bstr_t name = GetNodeName(element);
    for (const ControlKind& kind : kinds)
    {
        if (ToView(name) == kind.elementName) return &kind;
    }
    return nullptr;
}

ControlContext CControlBuilder::ReadContext() const
{
    return {ReadControlId(element), view, controller};
}

ControlContext CControlBuilder::ReadValueContext() const
{
    return {ReadControlId(element), view, controller, ReadEnableIconTooltip(element),
            ReadShowInstanceDatasetIcon(element)};
}

void CControlBuilder::SetUp(CFdtControlBase& control, unsigned settings) const
{
    // Sizes come before Create, because controls lay out their windows from these metrics while
    // creating them. The label and what follows come after it, as they may need the windows.
    SetSizes(control, element, settings);
    control.Create();
    control.SetLabel(ReadLabel(element));
    control.SetTag(ReadTag(element));
    Place(control, element);

    if (settings & WithEnabled) control.SetReadOnly(!ReadEnabled(element));
    if (settings & WithUnit) control.SetUnit(ReadUnit(element));
    if (settings & WithGroupType) control.SetGroupType(ReadGroupType(element));
    if (const DWORD id = settings & WithHelpContext ? ReadHelpContextId(element) : 0)
        control.SetHelpContextId(id);
    if (settings & WithValidator)
        control.SetValidator(CValidatorFactory::CreateValidator(element, controller.GetTextResource()));
    // Last, so that the control data is applied on top of the settings above.
    if (settings & WithControlData) control.UpdateFromControlData(element);
}

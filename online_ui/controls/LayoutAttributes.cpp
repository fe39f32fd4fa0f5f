/*
 * Turns the XML element of a control into typed values, with a default for what the element does
 * not say. Plain attributes are read from the element itself, positions from the Location elements
 * below it, and sizes and label lines from its Overwrite children; the last two go through
 * ReadFirst. A default that is given as text takes the same conversion as a text from the
 * description. Nothing is kept between calls except the counter for control ids.
 */
#include "online_ui/controls/LayoutAttributes.h"

#include "framework/foundation/Guard.h"
#include "framework/foundation/StringUtilities.h"
#include "online_ui/common/Conversions.h"
#include "online_ui/common/XmlFunctions.h"

#include <atomic>

namespace
{
// Atomic, so that two threads that read layouts at once cannot draw the same id.
std::atomic<long> g_nextControlId = 20000;

_bstr_t ReadFirst(const std::vector<IXMLDOMNodePtr>& elements, const wchar_t* attribute,
                  const wchar_t* otherwise)
{
    // An element without the attribute is passed over, and each attribute is looked up on its own:
    // x may come from one Location and y from the next. An empty list gives the default.
    for (const IXMLDOMNodePtr& element : elements)
    {
        if (const auto text = ReadAttribute(element, attribute)) return *text;
    }
    return otherwise;
}

_bstr_t ReadOfLocation(IXMLDOMNode* element, const wchar_t* attribute, const wchar_t* otherwise)
{
    return ReadFirst(GetDescendantElements(element, L"Location"), attribute, otherwise);
}

long ReadOverwrite(IXMLDOMNode* element, const wchar_t* child, const wchar_t* attribute,
                   const wchar_t* otherwise)
{
    // Only direct children count here, so the size of a control nested deeper is not taken for
    // that of this element.
    return CConversions::to_long(ReadFirst(GetChildElements(element, child), attribute, otherwise), 10);
}

IXMLDOMNodePtr GetParentNode(IXMLDOMNode* node)
{
    IXMLDOMNodePtr parent;
    _com_util::CheckError(node->get_parentNode(&parent));
    return parent;
}
}  // namespace

long ReadControlId(IXMLDOMNode* element)
{
    const long id = BstrToLong(ReadAttribute(element, L"controlId", L"0"));
    // An id of 0 counts as none: the first such control gets 20000, the next 20001.
    return id ? id : g_nextControlId++;
}

_bstr_t ReadLabel(IXMLDOMNode* element)
{
    return ReadAttribute(element, L"label", L"");
}

_bstr_t ReadHelp(IXMLDOMNode* element)
{
    return ReadAttribute(element, L"help", L"");
}

_bstr_t ReadUnit(IXMLDOMNode* element)
{
    return ReadAttribute(element, L"unit", L"");
}

_bstr_t ReadTag(IXMLDOMNode* element)
{
    return ReadAttribute(element, L"tag", L"");
}

bool ReadEnabled(IXMLDOMNode* element)
{
    // Only the exact text "1" enables; "true" or an empty text disables.
    return ToView(ReadAttribute(element, L"enabled", L"1")) == L"1";
}

DWORD ReadHelpContextId(IXMLDOMNode* element)
{
    return CConversions::to_ulong(ReadAttribute(element, L"helpContextID", L"0"), 10);
}

long ReadActionId(IXMLDOMNode* element)
{
    return BstrToLong(ReadAttribute(element, L"actionId", L"-1"));
}

bool ReadEnableIconTooltip(IXMLDOMNode* element)
{
    // The search begins at the parent and ends at the nearest ApplicationArea, whose attribute
    // alone decides. The document node has no parent, which ends the loop when there is no such
    // area.
    for (IXMLDOMNodePtr node = GetParentNode(element); node; node = GetParentNode(node))
    {
        if (ToView(GetNodeName(node)) == L"ApplicationArea")
            return IsAttribute(node, L"enableIconTooltip", L"1");
    }
    return false;
}

bool ReadShowInstanceDatasetIcon(IXMLDOMNode* element)
{
    return CConversions::to_bool(ReadAttribute(element, L"showInstanceDatasetIcon", L"0"));
}

POINT ReadLocation(IXMLDOMNode* element)
{
    return {BstrToLong(ReadOfLocation(element, L"x", L"0")), BstrToLong(ReadOfLocation(element, L"y", L"0"))};
}

bool ReadNewRow(IXMLDOMNode* element)
{
    // The reverse of ReadEnabled: whatever is not "0" starts a new row, also an empty text.
    return ToView(ReadOfLocation(element, L"newRow", L"1")) != L"0";
}

long ReadColumn(IXMLDOMNode* element)
{
    const _bstr_t text = ReadOfLocation(element, L"column", L"0");
    // A missing column is 0, but a text that does not convert gives 1 instead of an exception.
    return GuardResult("ReadColumn", 1L, [&] { return CConversions::to_long(text, 10); });
}

long ReadGroupType(IXMLDOMNode* element)
{
    return CConversions::to_long(ReadAttribute(element, L"groupType", L"0"), 10);
}

long ReadControlWidth(IXMLDOMNode* element)
{
    return ReadOverwrite(element, L"OverwriteSize", L"controlWidth", L"-1");
}

long ReadControlHeight(IXMLDOMNode* element)
{
    return ReadOverwrite(element, L"OverwriteSize", L"controlHeight", L"-1");
}

unsigned ReadLabelLines(IXMLDOMNode* element)
{
    return ReadOverwrite(element, L"OverwriteLabelLines", L"labelLines", L"1");
}

long ReadStringLength(IXMLDOMNode* element)
{
    return CConversions::to_long(ReadAttribute(element, L"stringLength", L"-1"), 10);
}

bool ReadHorizontal(IXMLDOMNode* element)
{
    return CConversions::to_bool(ReadAttribute(element, L"horizontal", L"0"));
}

unsigned ReadItemsEachLine(IXMLDOMNode* element)
{
    const auto text = ReadAttribute(element, L"itemsEachLine");
    // Without the attribute the number is so large that no line is ever full.
    return text ? CConversions::to_uint(*text, 10) : UINT_MAX;
}

bool ReadAutoSize(IXMLDOMNode* element)
{
    return IsAttribute(element, L"autoSize", L"1");
}

_bstr_t ReadImagePath(IXMLDOMNode* element)
{
    return ReadAttribute(element, L"imagePath", L"");
}

long ReadResourceId(IXMLDOMNode* element)
{
    return BstrToLong(ReadAttribute(element, L"resourceId", L"0"));
}

SIZE ReadSize(IXMLDOMNode* element)
{
    return {BstrToLong(ReadAttribute(element, L"width", L"0")),
            BstrToLong(ReadAttribute(element, L"height", L"0"))};
}

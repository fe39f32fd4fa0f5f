/*
 * Collects the named bits below an XML node into a list; an entry with an empty value gets the
 * mask 0.
 */
#include "online_ui/common/BitEnumerator.h"

#include "online_ui/common/Conversions.h"
#include "online_ui/common/XmlFunctions.h"

std::vector<CBitEnumerator> ReadBitEnumerators(IXMLDOMNode* node)
{
    std::vector<CBitEnumerator> entries;
    // The mask passes through a signed long: 2147483648 turns negative there, and the cast brings
    // back the top bit.
    for (const IXMLDOMNodePtr& element : GetDescendantElements(node, L"BitEnumerator"))
        entries.push_back({ReadAttribute(element, L"label", L""), ReadAttribute(element, L"tooltip", L""),
                           static_cast<unsigned long>(BstrToLong(ReadAttribute(element, L"value", L"")))});
    return entries;
}

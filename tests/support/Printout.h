/*
 * Flattens a documentation document into lines that a test can compare. Each variable gives its
 * name and display value, then its path is put in front and its units and ranges are added behind.
 */
#pragma once

#include <string>
#include <vector>

#include "framework/foundation/XMLLoader.h"
#include "framework/foundation/XMLSelection.h"
#include "tests/support/Text.h"

// A documentation document as it is read: "/Review/Travel = 50.00 % [0 to 100]", one line for each variable.
inline std::vector<std::string> ReadPrintout(const _bstr_t& xml)
{
    const auto get = [](IXMLDOMNode* node, const wchar_t* name)
    { return Text(GetNodeValue(FindAttribute(node, name))); };

    std::vector<std::string> lines;
    for (const IXMLDOMNodePtr& variable : SelectNodes(LoadXml(xml), L"//DocumentVariable"))
    {
        std::string line = get(variable, L"name") + " = " + get(variable, L"display");
        // Climbs from parent to parent up to the FDT element, putting each name in front: "Travel
        // = 50.00 %" becomes "Review/Travel = 50.00 %".
        for (IXMLDOMNodePtr list = SelectNode(variable, L".."); GetNodeName(list) != _bstr_t(L"FDT");
             list = SelectNode(list, L".."))
            line = get(list, L"name") + "/" + line;
        for (const IXMLDOMNodePtr& unit : SelectNodes(variable, L".//fdt:EnumeratorEntry"))
            line += " " + get(unit, L"name");
        // The wildcard accepts whichever element carries the number, so the data type does not
        // matter.
        for (const IXMLDOMNodePtr& range : SelectNodes(variable, L".//fdt:Range"))
            line += " [" + get(SelectNode(range, L"fdt:LowerRange/*"), L"number") + " to " +
                    get(SelectNode(range, L"fdt:UpperRange/*"), L"number") + "]";
        lines.push_back(line);
    }
    return lines;
}

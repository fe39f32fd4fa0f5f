/*
 * Works out which parameters the pages of a user interface show. GetPages loads the layout from
 * the UI service and turns its navigation entries into a tree of pages; GetPage finds the view of
 * one entry, reads the tags in it and calls itself for the nested entries. GetParameters flattens
 * that tree.
 */
#include "DeviceModel/model/PrintedPages.h"

#include "DeviceModel/ui/UIService.h"
#include "DeviceModel/ui/ViewBuilder.h"
#include "framework/foundation/Conversions.h"
#include "framework/foundation/XMLLoader.h"
#include "framework/foundation/XMLSelection.h"

namespace
{
// A page's own parameters come before those of its children. Duplicates stay: a parameter shown on
// two pages is listed twice.
void CollectParameters(const std::vector<PrintedPage>& pages, std::vector<ParameterID>& ids)
{
    for (const PrintedPage& page : pages)
    {
        ids.insert(ids.end(), page.parameters.begin(), page.parameters.end());
        CollectParameters(page.children, ids);
    }
}

std::vector<ParameterID> CollectTagIds(IXMLDOMNode* view)
{
    std::vector<ParameterID> ids;
    // Looks at the direct children of the view only. A tag that does not convert to a parameter id
    // is skipped.
    for (const IXMLDOMNodePtr& tag : SelectNodes(view, L"*/@tag"))
        if (const std::optional<ParameterID> id = ToParameterId(GetNodeValue(tag))) ids.push_back(*id);
    return ids;
}
}  // namespace

std::vector<PrintedPage> CPrintedPages::GetPages() const
{
    const IXMLDOMDocument2Ptr layout = LoadXml(m_uiService.GetLayoutDescription(m_user, m_progId, m_dataSet));
    std::vector<PrintedPage> pages;
    // Selects just the top entries. Nested ones are reached by the recursion in GetPage and would
    // appear twice if they were selected here.
    for (const IXMLDOMNodePtr& entry : SelectNodes(layout, L"//NavigationArea/Entry"))
        pages.push_back(GetPage(entry));
    return pages;
}

std::vector<ParameterID> CPrintedPages::GetParameters() const
{
    std::vector<ParameterID> ids;
    CollectParameters(GetPages(), ids);
    return ids;
}

PrintedPage CPrintedPages::GetPage(IXMLDOMNode* entry) const
{
    const CUIElement element(entry);
    const IXMLDOMNodePtr assigned = FindAttribute(entry, L"assignedApplicationViewId");
    // An entry that names no view is treated as if it named view 0.
    const _bstr_t viewId = assigned ? GetNodeValue(assigned) : _bstr_t(L"0");

    const _bstr_t viewLayout = m_uiService.GetDefaultLayoutDescription(
        m_user, m_progId, m_dataSet, static_cast<long>(CConversions::to_ulong(viewId, 10)));
    IXMLDOMNodePtr view =
        SelectNodeByAttribute(LoadXml(viewLayout), L"//ApplicationArea/GenericView", L"viewId", viewId);
    // A path that begins with two slashes starts at the document's root, so this searches the
    // whole layout that holds the entry, not merely what is below it.
    if (!view) view = SelectNodeByAttribute(entry, L"//GenericView", L"viewId", viewId);  // of a layout file

    PrintedPage page;
    page.label = element.Get(L"label");
    // Without a view the page still keeps its label and its children.
    if (view) page.parameters = CollectTagIds(view);
    for (const IXMLDOMNodePtr& child : SelectNodes(entry, L"Entry")) page.children.push_back(GetPage(child));
    return page;
}

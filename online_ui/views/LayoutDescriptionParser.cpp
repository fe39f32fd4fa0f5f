/*
 * Turns the XML of a layout description into navigation entries and page windows. The tree is
 * rebuilt first; then each page is built whole, with window, controls and layout manager, before
 * the controller receives it. An entry is selected last, and only in a new tree, because selecting
 * shows a page and so needs the pages in place. Until the controller takes a page, a unique_ptr
 * owns it, so an exception discards the unfinished page alone.
 */
#include "online_ui/views/LayoutDescriptionParser.h"

#include "framework/foundation/Guard.h"
#include "framework/foundation/StringUtilities.h"
#include "online_ui/common/Conversions.h"
#include "online_ui/common/TextExtent.h"
#include "online_ui/common/XmlFunctions.h"
#include "online_ui/controls/FdtControlFactory.h"
#include "online_ui/views/GenericViews.h"

#include <algorithm>

namespace
{
long ReadNumber(IXMLDOMNode* element, const wchar_t* attribute)
{
    return BstrToLong(ReadAttribute(element, attribute, L"0"));
}

bool HasVerticalDivider(IXMLDOMNode* element)
{
    const _bstr_t text = ReadAttribute(element, L"verticalDivider", L"0");
    return GuardResult("HasVerticalDivider", true, [&] { return CConversions::to_long(text, 10) != 0; });
}

// Measures the labels of the direct children only and takes the widest; without children the width
// is 0.
int ComputeLabelWidth(IXMLDOMNode* element, HWND view)
{
    int width = 0;
    for (const IXMLDOMNodePtr& child : GetChildElements(element))
        width = std::max(width, GetTextWidth(view, ReadAttribute(child, L"label", L"")));
    return width;
}

// For the controls below the element.
int GetLabelWidth(IXMLDOMNode* element, const IApplicationView& view)
{
    const bool isAutoSized = CConversions::to_bool(ReadAttribute(element, L"autoSizeLables", L"0"));
    return isAutoSized ? ComputeLabelWidth(element, view.GetHwnd()) : view.GetLabelWidth();
}

// In a field, or at other work in the frame. A window around the area only passes the focus on.
bool IsUserElsewhere(HWND applicationArea)
{
    // A null focus, which GetFocus also returns while a window of another thread has it, counts as
    // not elsewhere. A field inside the area does count, so typing there is not interrupted.
    const HWND focus = GetFocus();
    return focus && focus != applicationArea && !IsChild(focus, applicationArea);
}

// The id and the controller are set before the window exists, so they are there for whatever runs
// during Create. The help id and the font need the window handle and must follow it.
template <class View>
void OpenView(View& view, IXMLDOMNode* element, HWND parent, IUIController& controller)
{
    view.SetViewId(ReadNumber(element, L"viewId"));
    view.SetUIController(&controller);
    view.Create(parent);
    SetWindowContextHelpId(view.GetHwnd(), ReadNumber(element, L"helpContextId"));
    view.Send(WM_SETFONT, reinterpret_cast<WPARAM>(GetDefaultFont()));
}
}  // namespace

CLayoutDescriptionParser::CLayoutDescriptionParser(IUIController& controller, INavigationArea& navigation,
                                                   HWND applicationArea)
    : m_controller(controller), m_navigation(navigation), m_applicationArea(applicationArea)
{
}

void CLayoutDescriptionParser::Parse(const _bstr_t& layoutDescription)
{
    const IXMLDOMDocument2Ptr document = CreateXmlDocument(layoutDescription);
    if (!document) return;

    std::optional<long> selectedViewId;
    // The id is copied out now, because ParseNavigationArea may remove the entry it comes from.
    if (const NavigationEntry* entry = m_navigation.GetSelectedEntry()) selectedViewId = entry->viewId;

    const bool isNewTree = ParseNavigationArea(document);
    ParseApplicationArea(document);
    if (!isNewTree) return;

    if (!selectedViewId)
    {
        // With nothing selected before, the page on show is kept if the controller still has it
        // and the new tree has an entry for it. Otherwise the root entry is taken, which exists
        // because a new tree has at least one entry.
        const long shown = m_controller.GetActiveViewId();
        const bool stays = m_controller.GetView(shown) && m_navigation.GetItemOfView(shown);
        selectedViewId = stays ? shown : m_navigation.GetRootEntry()->viewId;
    }
    if (!m_navigation.SelectView(*selectedViewId)) return;

    // Showing the page has called the DTM, and the frame may have closed the window meanwhile.
    INavigationArea* const navigation = m_controller.GetNavigationArea();
    if (navigation && !IsUserElsewhere(m_applicationArea)) navigation->TakeFocus();
}

bool CLayoutDescriptionParser::ParseNavigationArea(IXMLDOMNode* document)
{
    // This finds the top entries only; ParseEntry reaches the nested ones by calling itself.
    const std::vector<IXMLDOMNodePtr> entries = SelectNodes(document, L"//NavigationArea/Entry");
    if (!entries.empty()) m_navigation.RemoveAll();
    for (const IXMLDOMNodePtr& entry : entries) ParseEntry(entry, TVI_ROOT);

    // Only the exact text 1 hides the area. Any other value, or none, leaves it as it is and does
    // not bring it back.
    if (ToView(GetXPathValue(document, L"//NavigationArea/@hide")) == L"1")
        m_controller.HideNavigationArea(true);
    return !entries.empty();
}

void CLayoutDescriptionParser::ParseEntry(IXMLDOMNode* element, HTREEITEM parent)
{
    // The reference is read again for each child, after AddEntry has run for the children before
    // it, so an entry must keep its address while others are added.
    NavigationEntry& entry = m_navigation.AddEntry(ReadNumber(element, L"assignedApplicationViewId"),
                                                   ReadAttribute(element, L"label", L""), parent);
    entry.tag = ReadAttribute(element, L"tag", L"");
    entry.ownState =
        static_cast<ControlState>(CConversions::to_uint(ReadAttribute(element, L"dataStatus", L"0"), 10));
    entry.semanticError = ReadAttribute(element, L"semanticError", L"");

    for (const IXMLDOMNodePtr& child : GetChildElements(element, L"Entry")) ParseEntry(child, entry.item);
}

void CLayoutDescriptionParser::ParseApplicationArea(IXMLDOMNode* document)
{
    const IXMLDOMNodePtr area = SelectNode(document, L"//ApplicationArea");
    if (!area) return;

    for (const IXMLDOMNodePtr& element : GetChildElements(area))
    {
        const _bstr_t name = GetNodeName(element);
        std::unique_ptr<IApplicationView> view;
        if (ToView(name) == L"GenericView") view = CreateGenericView(element, m_applicationArea);
        if (ToView(name) == L"TabbedContainer") view = CreateTabbedContainer(element, m_applicationArea);
        // Elements of any other name are passed over.
        if (!view) continue;

        // The id is read before the view is moved away. The old page goes only now that its
        // successor is complete, so an exception while building leaves the old one in place.
        const long viewId = view->GetViewId();
        m_controller.RemoveView(viewId);
        m_controller.AddView(viewId, std::move(view));
    }
}

std::unique_ptr<IApplicationView> CLayoutDescriptionParser::CreateGenericView(IXMLDOMNode* element,
                                                                              HWND parent)
{
    auto view = std::make_unique<CGenericApplicationView>();
    BuildPage(*view, element, parent);
    return view;
}

std::unique_ptr<IApplicationView> CLayoutDescriptionParser::CreateTabbedPage(IXMLDOMNode* element,
                                                                             HWND parent, int labelWidth)
{
    auto page = std::make_unique<CGenericTabbedPage>();
    // This comes before BuildPage, which keeps the container's width unless the page's own element
    // asks for automatic sizing.
    page->SetLabelWidth(labelWidth);
    BuildPage(*page, element, parent);
    return page;
}

std::unique_ptr<IApplicationView> CLayoutDescriptionParser::CreateTabbedContainer(IXMLDOMNode* element,
                                                                                  HWND parent)
{
    auto view = std::make_unique<CGenericTabbedApplicationView>();
    // The container's window must exist first, as the pages are created as its children and the
    // labels are measured with it.
    OpenView(*view, element, parent, m_controller);

    const int labelWidth = GetLabelWidth(element, *view);
    for (const IXMLDOMNodePtr& page : GetChildElements(element, L"GenericView"))
        view->AddPage(ReadAttribute(page, L"label", L"GenericView"),
                      CreateTabbedPage(page, view->GetHwnd(), labelWidth));
    return view;
}

void CLayoutDescriptionParser::BuildPage(CApplicationViewBase& page, IXMLDOMNode* element, HWND parent)
{
    OpenView(page, element, parent, m_controller);
    // Must follow OpenView, since automatic sizing measures the labels with the page's window.
    page.SetLabelWidth(GetLabelWidth(element, page));

    // Made before there is a layout manager, which a control that grows would call at once.
    ICustomFdtControlFactory* const customFactory = m_controller.GetCustomControlFactory();
    // If a later control throws, the vector destroys the finished ones while the page, which the
    // caller owns, still exists.
    std::vector<std::unique_ptr<IFdtControl>> controls;
    for (const IXMLDOMNodePtr& control : GetChildElements(element))
        controls.push_back(CFdtControlFactory::CreateControl(control, page, m_controller, customFactory));

    const _bstr_t manager = ReadAttribute(element, L"layoutManager", L"DummyLayout");
    page.SetLayoutManager(
        CLayoutManagerFactory::CreateLayoutManager(manager, page, HasVerticalDivider(element)));
    // The controls are added in document order, and the layout is computed once after the last.
    for (auto& control : controls) page.AddControl(std::move(control));
    page.RecalcLayout();
}

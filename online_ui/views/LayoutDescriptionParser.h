#pragma once

#include "online_ui/common/NavigationArea.h"

class CApplicationViewBase;

// Makes the navigation tree and the pages that a UILayoutDescription describes.
class CLayoutDescriptionParser
{
public:
    CLayoutDescriptionParser(IUIController& controller, INavigationArea& navigation, HWND applicationArea);

    // A page replaces the one with its id; others stay, and so does the tree when the text has no entries. A
    // text that is no XML changes nothing. An attribute that does not convert throws; the pages before it
    // stay.
    void Parse(const _bstr_t& layoutDescription);

private:
    bool ParseNavigationArea(IXMLDOMNode* document);  // true when the tree is a new one
    void ParseEntry(IXMLDOMNode* element, HTREEITEM parent);
    void ParseApplicationArea(IXMLDOMNode* document);

    std::unique_ptr<IApplicationView> CreateGenericView(IXMLDOMNode* element, HWND parent);
    std::unique_ptr<IApplicationView> CreateTabbedContainer(IXMLDOMNode* element, HWND parent);
    std::unique_ptr<IApplicationView> CreateTabbedPage(IXMLDOMNode* element, HWND parent, int labelWidth);
    void BuildPage(CApplicationViewBase& page, IXMLDOMNode* element, HWND parent);

    IUIController& m_controller;
    INavigationArea& m_navigation;
    const HWND m_applicationArea;
};

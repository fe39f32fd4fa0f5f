/*
 * Builds one control at a time from an XML element through the control factory and feeds it
 * control data as XML, so that tests can examine its windows, tool tips and events. Build has to
 * come before Update and IconTip, which use the control without checking it. Both kinds of XML go
 * through the same parser helper.
 */
#pragma once

#include "online_ui/common/XmlFunctions.h"
#include "online_ui/controls/CustomControlFactory.h"
#include "tests/online_ui/controls/FieldFixture.h"

// One control at a time, made from its element of a layout description.
class CWidgetTest : public testing::Test
{
protected:
    static IXMLDOMNodePtr Parse(const std::string& xml)
    {
        return GetChildElements(LoadXml(xml.c_str())).at(0);
    }

    bool Build(const std::string& element)
    {
        // The former control goes first, so that its windows are off the page before the new ones
        // are created.
        control.reset();
        CCustomControlFactory custom;
        control = CFdtControlFactory::CreateControl(Parse(element), view, controller, &custom);
        return control != nullptr;
    }
    void Update(const std::string& attributes, const std::string& children = {})
    {
        control->UpdateFromControlData(
            Parse("<ControlData " + attributes + ">" + children + "</ControlData>"));
    }

    std::vector<HWND> GetWindows(const wchar_t* className = nullptr) const
    {
        return Bench::GetShownWindows(page, className);
    }
    HWND Find(const std::wstring& text) const { return Bench::FindShownWindow(page, text); }
    std::string IconTip() { return view.toolTips[static_cast<CFdtControlBase&>(*control).GetIconWindow()]; }

    // "21,29 405x24"
    static std::string GetPlace(HWND window)
    {
        const RECT bounds = GetWindowBounds(window);
        return std::to_string(bounds.left) + "," + std::to_string(bounds.top) + " " +
               std::to_string(SizeOf(bounds).cx) + "x" + std::to_string(SizeOf(bounds).cy);
    }

    CRecordingController controller;
    const HWND page = controller.window.GetHandle();
    CRecordingView view{page};
    // Declared last and therefore destroyed first: it was created with references to the view and
    // the controller above.
    std::unique_ptr<IFdtControl> control;
};

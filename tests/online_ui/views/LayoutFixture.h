/*
 * Gives tests a recording controller, a navigation tree and helpers that turn short layout texts
 * into pages, show them and look up their controls. Parse puts a text into the root element and
 * runs a fresh parser over it, and ParseViews and ShowPage build on that. The pages end up in
 * controller.views, where Show, GetPage and GetControl look for them, so a view has to be parsed
 * before it can be used.
 */
#pragma once

#include <gmock/gmock.h>

#include "bench/screen/User.h"
#include "online_ui/areas/NavigationArea.h"
#include "online_ui/controls/CustomControlFactory.h"
#include "online_ui/controls/FdtControlBase.h"
#include "online_ui/views/ApplicationViewBase.h"
#include "online_ui/views/LayoutDescriptionParser.h"
#include "tests/support/RecordingController.h"

// Real pages with real controls and a real tree, from layout texts.
class CLayoutFixture : public testing::Test
{
protected:
    CLayoutFixture()
    {
        tree.Create(controller.window.GetHandle());
        controller.navigationArea = &tree;
        controller.customControlFactory = &m_customFactory;
    }

    void Parse(const std::string& areas)
    {
        // The joined text is a temporary that lives until the end of this statement, which is long
        // enough for Parse to read it through the pointer.
        CLayoutDescriptionParser(controller, tree, controller.window.GetHandle())
            .Parse(("<UILayoutDescription>" + areas + "</UILayoutDescription>").c_str());
    }

    void ParseViews(const std::string& views) { Parse("<ApplicationArea>" + views + "</ApplicationArea>"); }

    // An id that was not parsed ends the test with std::out_of_range. The view has its size and is
    // visible before it is activated.
    IApplicationView& Show(long viewId, SIZE size = {700, 400})
    {
        IApplicationView& view = *controller.views.at(viewId);
        SetWindowBounds(view.GetHwnd(), MakeRect(0, 0, size.cx, size.cy));
        SetWindowShown(view.GetHwnd(), true);
        view.Activate();
        return view;
    }

    // View 1 with these controls.
    CApplicationViewBase& ShowPage(const std::string& controls,
                                   const std::string& attributes = "layoutManager='SingleColumnLayout'")
    {
        ParseViews("<GenericView viewId='1' " + attributes + ">" + controls + "</GenericView>");
        Show(1);
        return GetPage(1);
    }

    CApplicationViewBase& GetPage(long viewId) const
    {
        // A view of another kind, such as one not derived from CApplicationViewBase, ends in
        // std::bad_cast instead of a null pointer.
        return dynamic_cast<CApplicationViewBase&>(*controller.views.at(viewId));
    }

    // Throws where the page itself would return null, so tests can use the result without
    // checking. The default view is the one that ShowPage builds.
    CFdtControlBase& GetControl(long controlId, long viewId = 1) const
    {
        IFdtControl* control = GetPage(viewId).GetControl(controlId);
        if (!control) throw std::out_of_range("no such control");
        return dynamic_cast<CFdtControlBase&>(*control);
    }

    // A text field whose id, tag and label are this number.
    static std::string Field(long id, const std::string& attributes = {}, const std::string& children = {})
    {
        const std::string number = std::to_string(id);
        return "<FdtTextControl controlId='" + number + "' tag='" + number + "' label='" + number + "' " +
               attributes + ">" + children + "</FdtTextControl>";
    }

    // The tag connects data with a control: Data(1, "value='a'") is meant for the control made by
    // Field(1).
    static std::string Data(long tag, const std::string& attributes)
    {
        return "<ControlData tag='" + std::to_string(tag) + "' " + attributes + "/>";
    }

    static void Update(IApplicationView& view, const std::string& data)
    {
        view.UpdateControls(("<ViewData>" + data + "</ViewData>").c_str());
    }

    // Must stay in front of the tree, which takes a reference to it on construction and is
    // destroyed before it.
    CRecordingController controller;
    CNavigationArea tree{controller};

private:
    CCustomControlFactory m_customFactory;
};

#include "online_ui/areas/NavigationArea.h"

#include "tests/online_ui/areas/AreaTest.h"

namespace
{
using Paths = std::vector<std::wstring>;

class NavigationArea : public CAreaTest<CNavigationArea>
{
protected:
    NavigationArea() { Build(); }

    void Build()
    {
        area->RemoveAll();
        const HTREEITEM setup = area->AddEntry(1, L"Setup").item;
        area->AddEntry(3, L"Travel", area->AddEntry(2, L"Limits", setup).item).tag = L"travel";
        area->AddEntry(5, L"Alarms", area->AddEntry(4, L"Diagnosis").item);
    }

    void Start(long viewId)
    {
        area->SelectView(viewId);
        area->TakeFocus();
        controller.checksViewChange = true;
        controller.TakeEvents();
    }

    int GetImage(HTREEITEM item) const
    {
        TVITEMW question = {};
        question.mask = TVIF_IMAGE;
        question.hItem = item;
        TreeView_GetItem(GetWindow(), &question);
        return question.iImage;
    }

    // Of the views 1 to 5.
    std::vector<int> GetImages() const
    {
        std::vector<int> images;
        for (long view = 1; view <= 5; ++view) images.push_back(GetImage(area->GetItemOfView(view)));
        return images;
    }

    bool IsExpanded(long viewId) const
    {
        return area->Send(TVM_GETITEMSTATE, reinterpret_cast<WPARAM>(area->GetItemOfView(viewId)),
                          TVIS_EXPANDED) &
               TVIS_EXPANDED;
    }

    enum Image
    {
        Normal,
        NotAvailable,
        Refreshing,
        Modified,
        Invalid
    };
};

TEST_F(NavigationArea, KeepsAnEntryForEachItem)
{
    EXPECT_EQ(area->FindEntryByTag(L"travel")->viewId, 3);
    EXPECT_EQ(area->FindEntryByTag(L"")->viewId, 1);
    EXPECT_EQ(area->FindEntryByTag(L"Travel"), nullptr);
    EXPECT_EQ(area->GetRootEntry()->viewId, 1);
    EXPECT_FALSE(area->SelectView(6));

    EXPECT_FALSE(area->RemoveItem(area->GetItemOfView(4)));
    EXPECT_TRUE(area->RemoveItem(area->GetItemOfView(5)));
    area->RemoveChildren(area->GetItemOfView(1));
    EXPECT_EQ(Bench::GetTreePaths(GetWindow()), (Paths{L"Setup", L"Diagnosis"}));
    EXPECT_EQ(area->FindEntryByTag(L"travel"), nullptr);
    EXPECT_EQ(area->GetItemOfView(5), nullptr);
}

TEST_F(NavigationArea, ShowsTheViewOfTheChosenEntry)
{
    area->SelectView(1);
    Bench::ClickTreeEntry(GetWindow(), L"Setup/Limits");
    EXPECT_EQ(controller.TakeEvents(), (Events{"show 1", "show 2"}));

    controller.checksViewChange = true;
    Bench::PressKey(VK_UP);
    EXPECT_EQ(controller.TakeEvents(), (Events{"changing 2>1", "show 1"}));
    EXPECT_EQ(area->GetSelectedEntry()->viewId, 1);
}

TEST_F(NavigationArea, StaysWhenTheChangeIsRefusedOrFails)
{
    const std::function<void(CUIEventBase&)> handlers[] = {
        [](CUIEventBase& event) { static_cast<CViewChangingEvent&>(event).SetChangeAllowed(false); },
        [](CUIEventBase&) { _com_issue_error(E_FAIL); },
    };
    Start(1);
    for (const auto& handler : handlers)
    {
        controller.onEvent = handler;
        Bench::ClickTreeEntry(GetWindow(), L"Diagnosis");
        EXPECT_EQ(controller.TakeEvents(), Events{"changing 1>4"});
        EXPECT_EQ(Bench::GetSelectedPath(GetWindow()), L"Setup");
    }
}

TEST_F(NavigationArea, ChangesTheViewWhenTheBranchOfTheSelectionCloses)
{
    const std::function<void()> collapses[] = {
        [&] { area->CollapseAll(); },
        [&] {
            Bench::Click(GetWindow(), POINT{9, 8});
        },  // the button of the first entry
    };
    for (const auto& collapse : collapses)
    {
        Start(3);
        controller.onEvent = [](CUIEventBase& event)
        { static_cast<CViewChangingEvent&>(event).SetChangeAllowed(false); };
        collapse();
        EXPECT_EQ(controller.TakeEvents(), Events{"changing 3>1"});
        EXPECT_EQ(Bench::GetSelectedPath(GetWindow()), L"Setup/Limits/Travel");
        EXPECT_TRUE(IsExpanded(1) && IsExpanded(2));

        controller.onEvent = nullptr;
        collapse();
        EXPECT_EQ(controller.TakeEvents(), (Events{"changing 3>1", "show 1"}));
        EXPECT_EQ(Bench::GetSelectedPath(GetWindow()), L"Setup");
        EXPECT_FALSE(IsExpanded(1));
    }
}

TEST_F(NavigationArea, StaysWhenTheViewCannotBeShown)
{
    Start(1);
    controller.showsViews = false;
    Bench::ClickTreeEntry(GetWindow(), L"Diagnosis");
    EXPECT_EQ(controller.TakeEvents(), Events{"changing 1>4"});
    EXPECT_EQ(Bench::GetSelectedPath(GetWindow()), L"Setup");
}

TEST_F(NavigationArea, ChoosesNoViewByItselfWhenItGetsTheFocus)
{
    SetFocus(nullptr);
    controller.checksViewChange = true;
    controller.onEvent = [&](CUIEventBase&) { area->TakeFocus(); };  // nothing is selected yet
    area->SelectView(4);
    EXPECT_EQ(controller.TakeEvents(), (Events{"changing -1>4", "show 4"}));
    EXPECT_EQ(Bench::GetSelectedPath(GetWindow()), L"Diagnosis");
}

TEST_F(NavigationArea, IsEmptiedWithoutAskingOrShowing)
{
    Start(3);
    area->RemoveAll();
    EXPECT_EQ(controller.TakeEvents(), Events{});
    EXPECT_EQ(area->GetRootEntry(), nullptr);
    EXPECT_EQ(Bench::GetTreePaths(GetWindow()), Paths{});
}

TEST_F(NavigationArea, FollowsTheViewThroughARebuildDuringTheQuestion)
{
    Start(1);
    controller.onEvent = [&](CUIEventBase&)
    {
        area->RemoveAll();
        for (long viewId = 10; viewId < 20; ++viewId) area->AddEntry(viewId, L"Gets a former handle");
        area->AddEntry(4, L"Diagnosis");
    };
    Bench::ClickTreeEntry(GetWindow(), L"Diagnosis");
    EXPECT_EQ(controller.TakeEvents(), (Events{"changing 1>4", "show 4"}));
    EXPECT_EQ(Bench::GetSelectedPath(GetWindow()), L"Diagnosis");
}

TEST_F(NavigationArea, ShowsNoViewWhenItEndsDuringTheQuestion)
{
    Start(1);
    controller.onEvent = [&](CUIEventBase&) { Remove(area); };
    const CCallScope call;
    area->SelectView(4);
    EXPECT_EQ(controller.TakeEvents(), Events{"changing 1>4"});
}

TEST_F(NavigationArea, ExpandsAndCollapsesFromItsMenu)
{
    controller.texts.texts = {
        {"UI_TEXT_31", L"&Collapse"},
        {"UI_TEXT_32", L"&Expand"  }
    };
    area->SetPopupHandler(std::make_unique<CDefaultPopupHandler>(*area, controller.texts));
    const auto choose = [&](long viewId, wchar_t letter)
    {
        RECT label;
        TreeView_GetItemRect(GetWindow(), area->GetItemOfView(viewId), &label, TRUE);
        POINT at = {label.left + 2, label.top + 2};
        const LPARAM position = MAKELPARAM(at.x, at.y);
        ClientToScreen(GetWindow(), &at);
        SetCursorPos(at.x, at.y);
        Bench::DispatchMessages();
        PostMessageW(GetWindow(), WM_RBUTTONDOWN, MK_RBUTTON, position);
        PostMessageW(GetWindow(), WM_RBUTTONUP, 0, position);
        PostMessageW(GetWindow(), WM_CHAR, letter, 0);  // the open menu takes it
        Bench::DispatchMessages();
    };
    Start(1);

    choose(4, L'e');
    EXPECT_EQ(Bench::GetSelectedPath(GetWindow()), L"Diagnosis");
    EXPECT_TRUE(IsExpanded(1) && IsExpanded(2) && IsExpanded(4));

    choose(4, L'c');
    EXPECT_FALSE(IsExpanded(1) || IsExpanded(2) || IsExpanded(4));
}

TEST_F(NavigationArea, ShowsTheStatesOfTheDtmOnlyInThatMode)
{
    const _bstr_t states =
        L"<a><ApplicationView viewID='3' state='4'/><ApplicationView viewID='4' state='3'/></a>";
    const HTREEITEM twin = area->AddEntry(3, L"Travel again").item;
    area->UpdateViewStates(states);
    EXPECT_EQ(area->GetOverallState(), StateNormal);
    EXPECT_EQ(area->Send(TVM_GETIMAGELIST), 0);

    area->SetIconMode(NavigationIconMode::StatesOfDtm);
    area->UpdateViewStates(states);
    area->SetIconMode(NavigationIconMode::StatesOfDtm);
    EXPECT_EQ(GetImages(), (std::vector<int>{Normal, Normal, Invalid, Modified, Normal}));
    EXPECT_EQ(GetImage(twin), Invalid);

    EXPECT_ANY_THROW(area->UpdateViewStates(
        L"<a><ApplicationView viewID='1' state='5'/><ApplicationView viewID='2'/></a>"));
    EXPECT_EQ(area->GetOverallState(), StateNotAvailable);
}

TEST_F(NavigationArea, GathersTheStatesOfTheViewsUpTheTree)
{
    CBlankView& travel = AddView(3);
    CBlankView& alarms = AddView(5);
    travel.state = StateInvalid;
    area->SetIconMode(NavigationIconMode::StatesOfViews);
    EXPECT_EQ(GetImages(), (std::vector<int>{Invalid, Invalid, Invalid, Normal, Normal}));

    travel.state = StateRefreshing;
    alarms.state = StateModified;
    area->RefreshViewState(3);
    EXPECT_EQ(GetImages(), (std::vector<int>{Refreshing, Refreshing, Refreshing, Normal, Normal}));

    area->RefreshViewState(99);
    EXPECT_EQ(area->GetOverallState(), StateModified);
    area->ExpandAll();
    SavePicture(GetWindow(), L"tree");
}

TEST_F(NavigationArea, AsksForTheHelpOfTheActiveView)
{
    AskForHelp(7);
    SetWindowContextHelpId(AddView(3).GetHwnd(), 30);
    controller.activeViewId = 3;
    AskForHelp(7);
    EXPECT_EQ(controller.TakeEvents(), (Events{"help 0 7", "help 3 30"}));
}
}  // namespace

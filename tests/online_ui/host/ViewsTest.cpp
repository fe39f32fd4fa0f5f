#include "tests/online_ui/host/HostTest.h"

#include "online_ui/common/Resources.h"
#include "online_ui/views/ApplicationViewBase.h"

using namespace testing;

namespace
{
class CNotingView : public CApplicationViewBase
{
public:
    CNotingView(Journal& journal, const std::string& name)
        : CApplicationViewBase(IDD_GENERIC_VIEW), m_journal(journal), m_name(name)
    {
    }

    void UpdateUI(UINotificationId, const _bstr_t&) override { Note("told"); }
    void UpdateEditState() override { Note("edit state"); }

private:
    void Note(const std::string& call) { m_journal.Note(m_name + " " + call); }

    Journal& m_journal;
    const std::string m_name;
};

class Views : public CHostTest
{
protected:
    void SetUp() override { Start(); }

    bool Add(long id)
    {
        auto view = std::make_unique<CNotingView>(journal, "view " + std::to_string(id));
        view->SetUIController(&GetController());
        view->Create(GetController().GetApplicationAreaWindow());
        return GetController().AddView(id, std::move(view));
    }
    bool IsShown(long id) const
    {
        const IApplicationView& view = *GetController().GetView(id);
        EXPECT_EQ(view.IsActivated(), bool(IsWindowVisible(view.GetHwnd())));
        return view.IsActivated();
    }
};
}  // namespace

TEST_F(Views, OneIsShownAtATimeBesideTheTree)
{
    ASSERT_TRUE(Bench::ClickTreeEntry(Find(WC_TREEVIEWW), L"Two"));
    EXPECT_THAT(journal.Take(), ElementsAre("activated 2"));
    EXPECT_FALSE(IsShown(1));
    EXPECT_TRUE(IsShown(2));

    const HWND page = GetController().GetView(2)->GetHwnd();
    EXPECT_GT(GetWindowBounds(page).left, GetWindowBounds(Find(WC_TREEVIEWW)).right);
    GetController().HideNavigationArea(true);
    EXPECT_TRUE(GetController().IsNavigationAreaHidden());
    EXPECT_EQ(GetWindowBounds(page).left, 0);
}

TEST_F(Views, ReturnAndEscapeInTheTreeAreNoCommandsOfItsMenu)
{
    struct Menu : CPopupHandler
    {
        void OnCommand(int commandId) override { ADD_FAILURE() << commandId; }
    };
    GetController().GetNavigationArea()->SetPopupHandler(std::make_unique<Menu>());
    ASSERT_EQ(GetFocus(), Find(WC_TREEVIEWW));
    Bench::PressKey(VK_RETURN);
    Bench::PressKey(VK_ESCAPE);
}

TEST_F(Views, AMissingOneIsAskedOfTheEditModel)
{
    GetController().ShowView(3);
    EXPECT_EQ(GetController().GetActiveViewId(), 1);
    EXPECT_TRUE(IsShown(1));

    journal.actions["request 3"] = [&] { EXPECT_TRUE(Add(3) && GetController().IsBusy()); };
    GetController().ShowView(3);
    EXPECT_THAT(journal.Take(), ElementsAre("request 3", "request 3", "activated 3"));
    EXPECT_TRUE(IsShown(3));
}

TEST_F(Views, AnIdIsTakenUntilItsViewIsRemoved)
{
    const HWND first = GetController().GetView(1)->GetHwnd();
    EXPECT_FALSE(Add(1));
    EXPECT_EQ(GetController().GetView(1)->GetHwnd(), first);

    GetController().RemoveView(1);
    EXPECT_FALSE(IsWindow(first));
    ASSERT_TRUE(Add(1));
    GetController().ShowView(GetController().GetActiveViewId());
    EXPECT_TRUE(IsShown(1));
}

TEST_F(Views, HearNotificationsAfterTheEditModelAndMayBeRemovedByThem)
{
    ASSERT_TRUE(Add(3) && Add(4) && Add(5));
    GetController().ShowView(4);
    Tell(L"a");
    EXPECT_THAT(journal.Take(), ElementsAre("activated 4", "told a", "view 4 told"));

    GetController().SetUpdateAllViews(true);
    journal.actions["view 3 told"] = [&] { GetController().RemoveView(4); };
    Tell(L"b");
    EXPECT_THAT(journal.Take(), ElementsAre("told b", "view 3 told", "view 5 told"));
}

TEST_F(Views, UpdateTheirEditStateOnlyForAnotherUserLevel)
{
    ASSERT_TRUE(Add(3));
    GetController().SetUserLevel(L"maintenance");
    EXPECT_THAT(journal.Take(), IsEmpty());
    GetController().SetUserLevel(L"observer");
    EXPECT_THAT(journal.Take(), ElementsAre("view 3 edit state"));
}

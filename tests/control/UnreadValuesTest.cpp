// What has not been read over the present connection is not available, and takes no input.

#include "tests/control/Desk.h"

#include "bench/frame/Container.h"
#include "tests/control/Places.h"

using namespace testing;
using namespace Places;

namespace
{
constexpr wchar_t Unit[] = L"UNITS_INDEX";
constexpr wchar_t HighLimit[] = L"SP_HI_LIM";  // holds 100 %
constexpr Bench::Item HighLimitObject = {1220};
constexpr Bench::Item UnitObject = {1211, 3};
constexpr unsigned Millimetres = 1013;

LRESULT GetIcon(HWND window)
{
    const bool hasIcon = Bench::IsOfClass(window, WC_STATICW) && HasWindowStyle(window, SS_ICON);
    return hasIcon ? SendMessageW(window, STM_GETICON, 0, 0) : 0;
}

class UnreadValues : public CControlTest
{
protected:
    UnreadValues()
    {
        GoOnline();
        parent.HoldAt("FmsRead");
        EXPECT_TRUE(screen->ShowPage(ShutOff));
        screen->CatchUp();
        for (HWND window : Bench::GetShownWindows(screen->GetPage()))
            if (const LRESULT icon = GetIcon(window)) m_notAvailable = icon;
        parent.Resume();
        screen->Settle();
    }

    // The labels of the page's values that are shown as not available.
    std::vector<std::wstring> FindNotAvailable() const
    {
        std::vector<std::wstring> labels;
        std::wstring label;
        for (HWND window : Bench::GetShownWindows(screen->GetPage()))
        {
            if (GetIcon(window) == m_notAvailable) labels.push_back(label);
            label = Bench::ReadText(window);
        }
        return labels;
    }

    void VisitAllPages()
    {
        for (const std::wstring& path : Bench::GetTreePaths(screen->GetTree()))
        {
            screen->Visit(path);
            EXPECT_THAT(FindNotAvailable(), IsEmpty()) << Text(_bstr_t(path.c_str()));
        }
    }

private:
    LRESULT m_notAvailable = 0;
};

TEST_F(UnreadValues, BecomeAvailableWithTheirPage)
{
    VisitAllPages();
    screen->Use(ActionSwitchLevel);
    VisitAllPages();
}

TEST_F(UnreadValues, AreNoneWhileTheUserIsAskedAboutTheMode)
{
    const auto answer = [&](const Bench::Call&, Bench::Reply& reply)
    {
        EXPECT_THAT(FindNotAvailable(), IsEmpty());
        reply.text = Bench::CContainer::WriteDialogAnswer("buttonCancel");
    };
    frame.On("UserDialog", answer);
    EXPECT_TRUE(screen->Enter(TransducerMode, L"OOS"));
    EXPECT_THAT(GetDialogs(), SizeIs(1));
}

TEST_F(UnreadValues, StayLockedAfterALostAnswerWhateverUnitIsChosen)
{
    screen->Use(ActionSwitchLevel);
    parent.Inject("CommunicationError FmsRead 1220", 1);
    screen->Visit(OutputBlock);
    const std::wstring unit = screen->Read(Unit);
    for (const std::wstring& choice : {std::wstring(L"mm"), unit})
    {
        EXPECT_TRUE(screen->Enter(Unit, choice));
        screen->CatchUp();
        EXPECT_EQ(screen->Read(Unit), choice);
        EXPECT_THAT(FindNotAvailable(), Contains(HighLimit));
        EXPECT_FALSE(screen->Enter(HighLimit, L"80"));
    }
    screen->Use(ActionRefresh);
    EXPECT_THAT(FindNotAvailable(), IsEmpty());
    EXPECT_TRUE(screen->Enter(HighLimit, L"80"));
}

TEST_F(UnreadValues, OfAScaleHoldUpNoRateThatShowsNoUnit)
{
    screen->Use(ActionSwitchLevel);
    parent.Inject("ServiceError FmsRead 1211");
    screen->Visit(OutputBlock);
    parent.ClearFaults();
    EXPECT_FALSE(screen->Enter(HighLimit, L"80"));
    EXPECT_TRUE(screen->Enter(L"SP_RATE_DN", L"5"));
    EXPECT_TRUE(screen->Enter(L"SP_RATE_UP", L"5"));
    screen->Use(ActionApply);
    EXPECT_THAT(positioner.TakeWrites(), ElementsAre("1218 40A00000", "1219 40A00000"));
    EXPECT_THAT(GetErrors(), SizeIs(1)) << "That of the scale";
}

TEST_F(UnreadValues, ShowNoFormerNumber)
{
    screen->Visit(ShutOff);
    for (const std::string fault : {"ServiceError", "ShortAnswer", "CommunicationError"})
    {
        SCOPED_TRACE(fault);
        parent.Inject(fault + " FmsRead 1530");
        screen->Use(ActionRefresh);
        EXPECT_EQ(screen->Read(Limit), L"");
        EXPECT_EQ(screen->Read(Count), L"112");

        parent.ClearFaults();
        screen->Use(ActionRefresh);
        EXPECT_EQ(screen->Read(Limit), L"50000");
    }
    BreakConnection(*screen);
    EXPECT_EQ(screen->Read(Limit), L"");
}

// Half a number would stand there, and go to the device with the next apply.
TEST_F(UnreadValues, StayOpenWhileANumberIsTyped)
{
    parent.Inject("ServiceError FmsRead 1530");
    parent.HoldAt("FmsRead 1530");
    EXPECT_TRUE(screen->Press(ActionRefresh));
    WaitUntil([&] { return parent.IsHolding(); });
    screen->CatchUp();
    EXPECT_TRUE(screen->Enter(Limit, L"70"));
    parent.Resume();
    screen->Settle();
    EXPECT_THAT(frame.GetCalls("OnErrorMessage"), SizeIs(1));
    Bench::Type(L"000");
    screen->Use(ActionApply);
    EXPECT_THAT(positioner.TakeWrites(), ElementsAre(LimitOf70000));
}

TEST_F(UnreadValues, AreThoseOfTheFormerConnection)
{
    screen->Use(ActionSwitchLevel);
    screen->Visit(OutputBlock);
    EXPECT_EQ(screen->Read(HighLimit), L"100.00");

    positioner.SetNumber(HighLimitObject, 90);
    positioner.SetNumber(UnitObject, Millimetres);  // makes the page ask for what has this unit
    parent.EndConnections();
    WaitUntil([&] { return Value(screen->ReadStatus(), Contains(L"Connection lost")); });
    parent.HoldAt("FmsRead 1220");
    EXPECT_TRUE(screen->Press(ActionRefresh));
    WaitUntil([&] { return parent.IsHolding(); });
    screen->CatchUp();
    EXPECT_THAT(FindNotAvailable(), Contains(HighLimit));
    EXPECT_FALSE(screen->Enter(HighLimit, L"80"));

    parent.Resume();
    screen->Settle();
    EXPECT_THAT(FindNotAvailable(), IsEmpty());
    EXPECT_EQ(screen->Read(HighLimit), L"90.00");
}
}  // namespace

/*
 * Checks how a page is read when the device refuses objects, when an answer is lost and when the
 * page is slow. Faults are injected at parent before the page is visited; afterwards the log of
 * services shows whether reading went on to the last object and whether a new connection was made.
 * The errors are counted too, as one cause must be told only once.
 */
#include "tests/control/Desk.h"
#include "tests/control/Places.h"

using namespace testing;
using Places::OutputBlock;

namespace
{
constexpr char LastRead[] = "FmsRead 1230";  // of that page

class PageReading : public CControlTest
{
protected:
    // The log is emptied so that the tests do not count services of the connecting.
    PageReading()
    {
        GoOnline().Use(ActionSwitchLevel);
        parent.TakeServices();
    }

    // A field whose value or unit could not be read stays read-only, so this tells whether reading
    // it has succeeded.
    bool TakesText(const wchar_t* label) const
    {
        return !HasWindowStyle(screen->FindInput(label), ES_READONLY);
    }
};

TEST_F(PageReading, GoesOnWithoutWhatTheDeviceRefuses)
{
    struct Case
    {
        const char* fault;
        std::vector<const wchar_t*> lost;
        const wchar_t* read;
    };
    const Case cases[] = {
        {"ServiceError FmsRead 1220", {L"SP_HI_LIM"},               L"SP_LO_LIM" },
        {"ServiceError FmsRead 1211", {L"SP_HI_LIM", L"SP_LO_LIM"}, L"SP_RATE_UP"}, // which holds their unit
    };
    for (const Case& c : cases)
    {
        SCOPED_TRACE(c.fault);
        frame.TakeCalls();
        parent.Inject(c.fault);
        screen->Visit(OutputBlock);
        // With the visit this makes three passes, hence LastRead three times, yet only one error.
        // A refusal must not lead to a new connection either.
        for (int i = 0; i < 2; ++i) screen->Use(ActionRefresh);
        EXPECT_THAT(parent.TakeServices(), AllOf(Contains(LastRead).Times(3), Not(Contains("Connect"))));
        EXPECT_THAT(GetErrors(), ElementsAre(HasSubstr("error class 6, code 3")));
        EXPECT_TRUE(TakesText(c.read));
        for (const wchar_t* const label : c.lost) EXPECT_FALSE(TakesText(label)) << Text(_bstr_t(label));

        parent.ClearFaults();
        // Leaves the page, so that the next case enters it anew.
        screen->Visit(Places::BlockOverview);
    }
}

TEST_F(PageReading, TellsOnceOfABlockThatIsRefusedWhole)
{
    // Names no object, so that it fits the read of every one.
    parent.Inject("ServiceError FmsRead");
    screen->Visit(OutputBlock);
    EXPECT_THAT(parent.TakeServices(), AllOf(Contains(LastRead), Not(Contains("Connect"))));
    EXPECT_THAT(GetErrors(), SizeIs(1));
}

TEST_F(PageReading, AsksForNothingAnewThatHasJustArrived)
{
    parent.HoldAt("FmsRead");
    EXPECT_TRUE(screen->ShowPage(OutputBlock));
    WaitUntil([&] { return parent.IsHolding(); });
    screen->CatchUp();
    parent.Resume();
    screen->Settle();
    EXPECT_THAT(parent.TakeServices(), Contains("FmsRead 1211").Times(Le(4)))
        << "as a unit, for itself, and when a slow page asks again";

    BreakConnection(*screen);
    parent.TakeServices();
    screen->Use(ActionRefresh);
    EXPECT_THAT(parent.TakeServices(),
                AllOf(Contains("Connect"), Contains(LastRead).Times(AllOf(Ge(1), Le(2)))));
}

TEST_F(PageReading, GoesOnAfterALostAnswer)
{
    // Strikes once only. The value must still arrive, over the same connection.
    parent.Inject("CommunicationError FmsRead 1206", 1);
    screen->Visit(OutputBlock);
    EXPECT_THAT(parent.TakeServices(), AllOf(Contains(LastRead), Not(Contains("Connect"))));
    EXPECT_THAT(GetErrors(), SizeIs(1));
    EXPECT_EQ(screen->Read(L"SP_HI_LIM"), L"100.00");
}
}  // namespace

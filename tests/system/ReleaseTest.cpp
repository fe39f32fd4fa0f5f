/*
 * Checks that the DTM can be released at awkward moments: during an upload, a procedure or a
 * print, and when the disconnection itself fails. The Release tests run with the control closed
 * first and with it left open. They bring the work to a known point by slowing a read or leaving a
 * page unanswered, then release everything and wait until the library can unload. The Disconnect
 * tests look at what the user is told and whether the DTM can connect again.
 */
#include "tests/system/Workplace.h"

using namespace testing;

namespace
{
// The frame may close the control first, or leave it open until the DTM has let go of the communication.
class Release : public CLibraryTest, public WithParamInterface<bool>
{
protected:
    // With the parameter true the control is closed twice, and the second call has nothing left to
    // close.
    void ReleaseAll()
    {
        if (GetParam()) place.CloseControl();
        place.frame.Disconnect();
        place.CloseControl();
        place.frame.Release();
    }

    bool HasAskedFor(const std::string& service)
    {
        return Value(place.parent.TakeServices(), Contains(service));
    }

    // With the parent still there: it has been asked to let go.
    void TearDown() override
    {
        // Runs while place still exists, so the DTM has to let go by itself and not because its
        // frame and parent are destroyed.
        WaitUntil(CanUnload);
        EXPECT_THAT(place.positioner.TakeWrites(), IsEmpty());
    }

    CWorkplace place;
};

TEST_P(Release, EndsAConsistencyUpload)
{
    place.Create();
    place.Connect();
    // Only this read is slow at first, which gives the test time to see that the upload has
    // reached it.
    place.parent.Inject("SlowBus=1000 FmsRead 1105");
    place.OpenControl();
    WaitUntil([&] { return HasAskedFor("FmsRead 1105"); });
    place.parent.Inject("SlowBus=1000 FmsRead");  // left alone, the upload would go on for long
    ReleaseAll();
    // The text stays empty if the control is closed before the upload ends; otherwise the control
    // may still hear of the cancellation.
    EXPECT_THAT(place.screen.upload, AnyOf("", "canceled"));
    EXPECT_THAT(place.screen.messages, IsEmpty());
}

TEST_P(Release, EndsAProcedureThatWaitsForTheUser)
{
    place.GoOnline();
    // With no button set, nobody answers the page, and the procedure stays where it is.
    place.button = nullptr;
    place.StartProcedure(ClearStickSlipCount);
    WaitUntil([&] { return !place.screen.pages.empty(); });
    ReleaseAll();
    const bool isCancelled = GetParam();  // by the user, who knows
    if (isCancelled)
        EXPECT_THAT(place.screen.messages, IsEmpty());
    else
        EXPECT_THAT(place.screen.messages, ElementsAre(HasSubstr("\"Clear count\" was broken off")));
}

// A timer procedure is a plain function and cannot capture anything, so the test hands over its
// work through this variable.
std::function<void()> onTimer;

void CALLBACK OnTimer(HWND, UINT, UINT_PTR, DWORD)
{
    // An exception must not leave a function that Windows has called.
    EXPECT_NO_THROW(onTimer());
}

// The frame's thread stands in the print, so it is a timer of the frame that releases.
TEST_P(Release, EndsAPrint)
{
    place.GoOnline();
    place.parent.Inject("SlowBus=1000 FmsRead 1530");
    place.parent.TakeServices();
    // The timer may start before onTimer is set, because its procedure runs only when this thread
    // dispatches messages.
    const UINT_PTR timer = SetTimer(nullptr, 0, USER_TIMER_MINIMUM, OnTimer);
    onTimer = [&]
    {
        if (!HasAskedFor("FmsRead 1530")) return;
        KillTimer(nullptr, timer);
        ReleaseAll();
    };
    place.Print();
    // Ends the timer also if the print has returned without the awaited read. If it has ended
    // already, the call just fails.
    KillTimer(nullptr, timer);
    EXPECT_FALSE(place.frame.GetDtm());
}

INSTANTIATE_TEST_SUITE_P(Control, Release, Bool(),
                         [](const auto& info) { return info.param ? "Closed" : "Open"; });

using Disconnect = CLibraryTest;
TEST_F(Disconnect, TellsOnceWhatAProcedureHasLeftAndNothingOfOneThatHasEnded)
{
    constexpr wchar_t Setup[] = L"AOTB__METHOD__autosetup_method";
    constexpr wchar_t Zero[] = L"AOTB__METHOD__manual_adjust_method";
    constexpr Bench::Item TargetMode = {1105, 1};
    constexpr double OutOfService = 0x01;
    constexpr double Automatic = 0x10;
    struct Case
    {
        const wchar_t* procedure;
        double mode;
        const wchar_t* button;
        const char* lastPage;
        const char* message;
        size_t writes;
    };
    // The first case is left after it has written to the device, so the user hears what may
    // remain. The second has ended by itself and leaves nothing to tell. The third is broken off
    // before its first write.
    const Case cases[] = {
        {Setup, OutOfService, L"Continue", "Waiting for the automatic", "may still be",   2},
        {Setup, Automatic,    nullptr,     "Nothing has been changed",  nullptr,          0},
        {Zero,  OutOfService, L"ok",       "OK orders the zero",        "was broken off", 0},
    };
    for (const Case& c : cases)
    {
        SCOPED_TRACE(c.lastPage);
        CWorkplace place;
        place.positioner.SetNumber(TargetMode, c.mode);
        place.GoOnline();
        place.parent.Inject("SlowBus=500 FmsRead 1105");  // the mode, for which each order waits
        place.button = c.button;
        place.StartProcedure(c.procedure);
        WaitUntil([&] { return Value(place.screen.pages, Contains(HasSubstr(c.lastPage))); });
        place.frame.Disconnect();
        // Checked without waiting: the message has to be there when Disconnect returns.
        if (c.message)
            EXPECT_THAT(place.screen.messages, ElementsAre(HasSubstr(c.message)));
        else
            EXPECT_THAT(place.screen.messages, IsEmpty());
        EXPECT_THAT(place.positioner.TakeWrites(), SizeIs(c.writes));
        place.CloseControl();
        place.frame.Release();
    }
    // Outside the loop, when the workplaces of all cases are gone.
    WaitUntil(CanUnload);
}

TEST_F(Disconnect, ThatFailsDoesNotHoldTheDTM)
{
    CWorkplace place;
    place.GoOnline();
    for (const char* const fault : {"ServiceError FmsAbort", "ParentAborts FmsAbort", "Refuse Disconnect",
                                    "ParentAborts Disconnect", "CommunicationError Disconnect", "Fail"})
    {
        SCOPED_TRACE(fault);
        place.CloseControl();
        place.parent.Inject(fault);
        place.frame.Disconnect();
        // A fault that was never met would make its pass meaningless.
        EXPECT_THAT(place.parent.GetUnusedFaults(), IsEmpty());

        // Whatever the fault has left behind, a healthy connection has to work again, up to a
        // complete upload.
        place.parent.ClearFaults();
        place.Connect();
        place.OpenControl();
        place.Settle();
        EXPECT_EQ(place.screen.upload, "success");
    }
    place.CloseControl();
    place.frame.Release();
    WaitUntil(CanUnload);
}
}  // namespace

// What the user has ordered before the window closes, on a frame that waits for nothing.

#include "tests/control/Desk.h"

#include "bench/frame/Container.h"
#include "tests/control/Places.h"

using namespace testing;
using namespace Places;

namespace
{
using Closing = CControlTest;

// Each order is given while a held read occupies the bus, so its write is still waiting when the
// control closes and the communication is prepared for release. Only Resume lets the work go on,
// and the write must still come out before the frame has disconnected.
TEST_F(Closing, LeavesNothingUnwrittenWhenTheCommunicationIsReleasedAtOnce)
{
    struct Order
    {
        const char* name;
        std::function<void()> give;
        const char* button;  // in the dialogs that the order or the closing brings
        const char* write;
    };
    const auto edit = [&] { EXPECT_TRUE(screen->Enter(Limit, L"70000")); };
    const auto apply = [&]
    {
        edit();
        EXPECT_TRUE(screen->Press(ActionApply));
    };
    // With No as the answer, the write can only stem from the press on Apply and not from a
    // question at closing. The second row is the reverse: nothing is applied, and the Yes alone
    // orders the write.
    const Order orders[] = {
        {"Apply",           apply,                                                 "buttonNo",  LimitOf70000},
        {"Yes, write them", edit,                                                  "buttonYes", LimitOf70000},
        {"a mode",          [&] { screen->Enter(TransducerMode, L"OOS"); },        "buttonOk",  "1105.1 01" },
        {"another mode",    [&] { screen->Enter(L"Diagnostics target", L"OOS"); }, "buttonNo",  "1505.1 01" },
    };
    Create();
    for (const Order& order : orders)
    {
        SCOPED_TRACE(order.name);
        // The DTM is created once for all rounds, but the device gets its 50000 back each time:
        // after a round that wrote 70000, entering 70000 again would be no change.
        positioner.SetNumber(LimitObject, 50000);
        Connect();
        OpenControl().Settle();
        screen->Visit(ShutOff);
        OccupyBus();

        // Chosen before the order is given, because the order itself can bring up the dialog, as
        // choosing a mode does.
        frame.Press(order.button);
        order.give();
        EXPECT_TRUE(screen->Close());
        EXPECT_TRUE(Ask(frame.GetDtm(), &IDtm::PrepareToReleaseCommunication));
        parent.Resume();
        frame.Disconnect();
        EXPECT_THAT(positioner.TakeWrites(), ElementsAre(order.write));
        EXPECT_THAT(frame.GetCalls("OnErrorMessage"), IsEmpty());
    }
}

// The Yes lets the window close while the write still waits behind the held read. When the
// connection then ends for good, the only trace left of the order is the error message, which must
// name the parameter.
TEST_F(Closing, TellsOfAWriteThatHasLostItsConnection)
{
    GoOnline();
    screen->Visit(ShutOff);
    OccupyBus();
    frame.Press("buttonYes");
    EXPECT_TRUE(screen->Enter(Limit, L"70000"));
    EXPECT_TRUE(screen->Close());

    // The refusal has to be in place before the connections end, or the DTM could connect again
    // and write the value after all.
    parent.Inject("Refuse Connect");
    parent.EndConnections();
    const auto isTold = [&]
    {
        // Other errors may come first, so the wait looks at the newest one; the check for an empty
        // list must precede back().
        const std::vector<Bench::Call> errors = frame.GetCalls("OnErrorMessage");
        return !errors.empty() && errors.back().arguments[0].starts_with("Shut-off count limit could not be");
    };
    WaitUntil(isTold);
    EXPECT_EQ(GetDialogs().size(), 2u) << "the question, and why there is no connection";
    EXPECT_THAT(positioner.TakeWrites(), IsEmpty());
}

TEST_F(Closing, AsksForASaveWhereTheProjectLacksSomething)
{
    Create();
    Connect();
    // The rows build on one another. The first session writes nothing and still asks for a save,
    // since the project is new; the second finds it saved and asks for none; the third has written
    // 70000 and asks again. In another order the counts would not hold.
    const struct
    {
        const char* session;
        const wchar_t* limit;
        size_t requests;
    } sessions[] = {
        {"the first one",  L"",      1},
        {"only looks",     L"",      0},
        {"writes a value", L"70000", 1},
    };
    for (const auto& [session, limit, requests] : sessions)
    {
        SCOPED_TRACE(session);
        OpenControl().Settle();
        screen->Visit(ShutOff);
        if (*limit)
        {
            EXPECT_TRUE(screen->Enter(Limit, limit));
            screen->Use(ActionApply);
        }
        // Taken just before the closing, so that the number of requests below is about the closing
        // alone.
        frame.TakeCalls();
        EXPECT_TRUE(screen->Close());
        EXPECT_THAT(frame.GetCalls("SaveRequest"), SizeIs(requests));
        EXPECT_FALSE(frame.IsLocked());
    }
}

// The 9 is left in its field when a procedure starts, and the window vanishes under it. In the
// next session only the count of 7 may be written: a write for the stick-slip limit would mean
// that the 9 had outlived its window.
TEST_F(Closing, LeavesNoHalfTypedNumberBehindAProcedure)
{
    GoOnline().Visit(StickSlip);
    EXPECT_TRUE(screen->Enter(L"Stick-slip count limit", L"9"));
    screen->Proceed(ClearCount);
    // The window goes before the control is asked to release, the reverse of CScreen::Close, which
    // asks first.
    screen->window->Destroy();
    EXPECT_TRUE(screen->Close());

    OpenControl().Settle();
    screen->Visit(ShutOff);
    EXPECT_TRUE(screen->Enter(Count, L"7"));
    screen->Use(ActionApply);
    EXPECT_THAT(positioner.TakeWrites(), ElementsAre(CountOf7));
}

// Both windows work on the same DTM. The first has applied 70000, which waits behind the held
// read, when the second enters 60000 for the same limit and 7 for the count and is closed with No.
// That No may discard only its own two entries: 70000 is still written, and the count reads 112
// again instead of 7.
TEST_F(Closing, TakesNothingFromTheApplyOfAnotherWindow)
{
    GoOnline();
    CScreen other(frame);
    SettleWith(other);
    for (CScreen* const control : {&other, screen.get()}) control->Visit(ShutOff);
    EXPECT_TRUE(screen->Enter(Limit, L"70000"));
    OccupyBus();
    EXPECT_TRUE(screen->Press(ActionApply));

    frame.Press("buttonNo");
    EXPECT_TRUE(other.Enter(Limit, L"60000"));
    EXPECT_TRUE(other.Enter(Count, L"7"));
    EXPECT_TRUE(other.Close());
    parent.Resume();
    screen->Settle();
    EXPECT_THAT(positioner.TakeWrites(), ElementsAre(LimitOf70000));
    EXPECT_EQ(screen->Read(Count), L"112");
}

TEST_F(Closing, AnApplyIsNotEndedByThatOfAnotherWindow)
{
    GoOnline();
    CScreen other(frame);
    SettleWith(other);
    for (CScreen* const control : {&other, screen.get()}) control->Visit(ShutOff);
    EXPECT_TRUE(screen->Enter(Limit, L"70000"));
    // Here the write itself is held, not a read before it, so the first Apply is under way when
    // the second one is given.
    parent.HoldAt("FmsWrite 1530");
    EXPECT_TRUE(screen->Press(ActionApply));
    WaitUntil([&] { return parent.IsHolding(); });
    // Settle would wait for a worker that is held in the write; CatchUp waits only for what the
    // DTM has already told.
    other.CatchUp();

    EXPECT_TRUE(other.Enter(Count, L"7"));
    EXPECT_TRUE(other.Press(ActionApply));
    parent.Resume();
    SettleWith(other);
    // Both values arrive, in the order of the two presses: the second Apply neither ends the first
    // nor overtakes it.
    EXPECT_THAT(positioner.TakeWrites(), ElementsAre(LimitOf70000, CountOf7));
    EXPECT_THAT(GetDialogs(), IsEmpty());
    for (const CScreen* const control : {&other, screen.get()}) EXPECT_TRUE(control->Offers(ActionCancel));
}

// The user takes it for written, and its window can no longer tell.
TEST_F(Closing, AnApplyIsWrittenOrReportedAlsoWhenItsConnectionBreaks)
{
    for (const bool connectsAgain : {true, false})
    {
        SCOPED_TRACE(connectsAgain);
        // The round before may have left 70000 in the device. It is set back before GoOnline, so
        // that the new DTM starts from 50000.
        positioner.SetNumber(LimitObject, 50000);
        frame.Close();
        GoOnline();
        CScreen other(frame);
        SettleWith(other);
        screen->Visit(ShutOff);
        EXPECT_TRUE(screen->Enter(Limit, L"70000"));
        OccupyBus();
        EXPECT_TRUE(screen->Press(ActionApply));
        EXPECT_TRUE(screen->Close());

        if (!connectsAgain) parent.Inject("Refuse Connect");
        // The window that gave the order is closed by now, so the other one has to be the witness
        // of the break.
        BreakConnection(other);  // which has it drop all edits
        other.Settle();
        EXPECT_THAT(positioner.TakeWrites(), SizeIs(connectsAgain ? 1 : 0));
        // Times(0) demands that no error matches, so one expectation serves both rounds: one write
        // and no such error, or no write and exactly one.
        EXPECT_THAT(
            GetErrors(),
            Contains(StartsWith("Shut-off count limit could not be written")).Times(connectsAgain ? 0 : 1));

        // Without this the refusal would still be in force, and the page could not read from the
        // device what it holds: 70000 if the write came through, else the old 50000.
        parent.ClearFaults();
        other.Visit(ShutOff);
        EXPECT_EQ(other.Read(Limit), connectsAgain ? L"70000" : L"50000");
        frame.TakeCalls();
    }
}

TEST_F(Closing, WhatWasOrderedForOneDeviceIsNotWrittenToAnother)
{
    const auto apply = [&]
    {
        EXPECT_TRUE(screen->Enter(Limit, L"70000"));
        OccupyBus();
        EXPECT_TRUE(screen->Press(ActionApply));
    };
    // Entering a mode is already the order, with no Apply after it, so the bus must be occupied
    // beforehand. In the other order the entry only makes an edit, and it is enough to occupy the
    // bus before the press.
    const auto chooseMode = [&]
    {
        OccupyBus();
        frame.Press("buttonOk");
        EXPECT_TRUE(screen->Enter(TransducerMode, L"OOS"));
    };
    for (const std::function<void()>& order :
         {std::function<void()>(apply), std::function<void()>(chooseMode)})
    {
        frame.Close();
        parent.ClearFaults();
        GoOnline();
        CScreen other(frame);
        SettleWith(other);
        screen->Visit(ShutOff);
        order();
        EXPECT_TRUE(screen->Close());

        // Injected before the break, so that the connection made afterwards already finds the
        // other device.
        parent.Inject("WrongDevice SmIdentify");  // of the same type
        BreakConnection(other);
        other.Settle();
        EXPECT_THAT(positioner.TakeWrites(), IsEmpty());
        EXPECT_THAT(GetErrors(), Contains(HasSubstr("Another device has taken the place")).Times(1));
        frame.TakeCalls();
    }
}

TEST_F(Closing, AYesThatComesAfterTheDeviceHasGoneIsNotForAnother)
{
    GoOnline().Visit(ShutOff);
    EXPECT_TRUE(screen->Enter(Limit, L"70000"));
    frame.On("UserDialog",
             [&](const Bench::Call&, Bench::Reply& reply)
             {
                 frame.Accept("UserDialog");
                 // Counted before the connections end, so that the wait is for one more change and
                 // is not met by an earlier one.
                 const size_t changes = frame.GetCalls("OnOnlineStateChanged").size();
                 parent.Inject("WrongDevice SmIdentify");  // of the same type
                 parent.EndConnections();
                 EXPECT_TRUE(frame.WaitFor("OnOnlineStateChanged", changes + 1));
                 // The answer is given only now, after the change of state has been reported: the
                 // DTM gets a Yes to a question about a device that is gone.
                 reply.text = Bench::CContainer::WriteDialogAnswer("buttonYes");
             });
    EXPECT_TRUE(screen->Close());

    // A new control that has settled shows that the DTM has worked off whatever the Yes set going;
    // without it the lack of writes would prove little.
    OpenControl().Settle();
    EXPECT_THAT(positioner.TakeWrites(), IsEmpty());
    const std::vector<Bench::Call> errors = frame.GetCalls("OnErrorMessage");
    ASSERT_THAT(errors, SizeIs(1));
    EXPECT_THAT(errors[0].arguments[0], HasSubstr("Another device has taken the place"));
}

TEST_F(Closing, NoAnswerIsCarriedOutOnADeviceThatHasComeMeanwhile)
{
    const auto close = [&] { screen->Enter(Limit, L"70000"), screen->Close(); };
    const auto chooseMode = [&] { EXPECT_TRUE(screen->Enter(TransducerMode, L"OOS")); };
    const struct
    {
        const char* name;
        std::function<void()> ask;
        const char* button;
    } questions[] = {
        {"whether to write the values",       close,      "buttonYes"},
        {"whether to take it out of service", chooseMode, "buttonOk" },
    };
    for (const auto& question : questions)
    {
        SCOPED_TRACE(question.name);
        frame.Close();
        parent.ClearFaults();
        GoOnline();
        CScreen other(frame);
        SettleWith(other);
        screen->Visit(ShutOff);
        // Runs while the question is open. The second window reads the new device to the end
        // before the answer is given, so the DTM is online again and could carry the answer out;
        // the 50000 shows that the edit of 70000 is not taken over.
        const auto exchangeDevice = [&](const Bench::Call&, Bench::Reply& reply)
        {
            frame.Accept("UserDialog");
            parent.Inject("WrongDevice SmIdentify");  // of the same type
            BreakConnection(other);
            other.Settle();
            other.Visit(ShutOff);
            EXPECT_EQ(other.Read(Limit), L"50000");
            reply.text = Bench::CContainer::WriteDialogAnswer(question.button);
        };
        frame.On("UserDialog", exchangeDevice);
        question.ask();
        SettleWith(other);
        EXPECT_THAT(positioner.TakeWrites(), IsEmpty());
        EXPECT_FALSE(other.Offers(ActionApply));
        EXPECT_THAT(GetErrors(), Contains(HasSubstr("that the question was about")).Times(1));
        frame.TakeCalls();
    }
}

// A mode that he has chosen goes on after the question, and must not reach the other one.
TEST_F(Closing, ANoIsFollowedAlsoWhenAnotherDeviceHasComeMeanwhile)
{
    for (const bool choosesMode : {false, true})
    {
        SCOPED_TRACE(choosesMode);
        frame.Close();
        parent.ClearFaults();
        GoOnline();
        CScreen other(frame);
        SettleWith(other);
        screen->Visit(ShutOff);
        const auto exchangeDevice = [&](const Bench::Call&, Bench::Reply& reply)
        {
            // This button is for the dialogs that follow; the open one gets its No through the
            // reply at the end. In the round with a mode the choice therefore goes on with an Ok,
            // which must not reach the new device.
            frame.Press("buttonOk");
            parent.Inject("WrongDevice SmIdentify");  // of the same type
            BreakConnection(other);
            other.Settle();
            other.Visit(ShutOff);
            reply.text = Bench::CContainer::WriteDialogAnswer("buttonNo");
        };
        EXPECT_TRUE(screen->Enter(Limit, L"70000"));
        frame.On("UserDialog", exchangeDevice);
        EXPECT_TRUE(choosesMode ? screen->Enter(TransducerMode, L"OOS") : screen->Close());
        SettleWith(other);
        EXPECT_THAT(positioner.TakeWrites(), IsEmpty());
        EXPECT_THAT(GetErrors(), Not(Contains(HasSubstr("that the question was about"))));
        // A No that has nothing left to do is no reason for a message. Only the chosen mode, which
        // cannot be carried out, is explained, and in a dialog rather than as an error.
        EXPECT_THAT(GetDialogs(),
                    Contains(HasSubstr("that the question was about")).Times(choosesMode ? 1 : 0));
        frame.TakeCalls();
    }
}
}  // namespace

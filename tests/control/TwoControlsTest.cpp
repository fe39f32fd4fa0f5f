// What belongs to one control while another is open on the same DTM: its procedure, its edits, its level.

#include "tests/control/Desk.h"

#include <cmath>
#include <regex>

#include "DtmSpecific/ids/ParameterIds.h"
#include "bench/frame/Container.h"
#include "framework/foundation/EditSession.h"
#include "tests/control/Places.h"

using namespace testing;
using namespace Places;

namespace
{
constexpr char CountCleared[] = "1520 00000000";

// Both are on the page of the procedure, and the one that was opened last has started it.
class TwoControls : public CControlTest
{
protected:
    // The starter is opened when the first control already shows the page. At the end the first
    // catches up without settling, so that it has heard of the procedure before the test body
    // acts.
    TwoControls()
    {
        GoOnline().Visit(StickSlip);
        starter = std::make_unique<CScreen>(frame);
        starter->Settle();
        screen->Settle();
        starter->Visit(StickSlip);
        starter->Proceed(ClearCount);
        screen->CatchUp();
    }

    std::unique_ptr<CScreen> starter;
};

TEST_F(TwoControls, TheOtherKeepsItsPageAndSeesTheResult)
{
    // The pages of the procedure belong to the starter alone. The other therefore has no OK to
    // press and keeps its usual buttons.
    EXPECT_EQ(screen->GetMethodPageCount(), 0u);
    EXPECT_FALSE(screen->Press(L"OK"));
    EXPECT_TRUE(screen->Offers(ActionCancel));
    EXPECT_EQ(screen->Read(L"Stick-slip count"), L"3");

    // The result reaches the other control without a refresh there.
    starter->Proceed(L"OK");
    screen->Settle();
    EXPECT_THAT(positioner.TakeWrites(), ElementsAre(CountCleared));
    EXPECT_EQ(screen->Read(L"Stick-slip count"), L"0");
}

// By then the order would be old, and nobody would expect the valve to move.
TEST_F(TwoControls, TheOtherChangesNoModeThatWouldWaitForTheProcedure)
{
    frame.Press("buttonOk");
    // The second attempt must be refused like the first. GetErrors keeps the earlier message, so
    // the expected size grows from 1 to 2.
    for (const size_t refusals : {1, 2})
    {
        EXPECT_TRUE(screen->Enter(TransducerMode, L"OOS"));
        for (const CScreen* const control : {screen.get(), starter.get()})
            EXPECT_EQ(control->Read(TransducerMode), L"Auto");
        EXPECT_THAT(GetErrors(), SizeIs(refusals));
    }
    starter->Proceed(L"Cancel");
    SettleWith(*starter);
    // A refused mode must not have been kept in the queue, from where the end of the procedure
    // would have sent it.
    EXPECT_THAT(positioner.TakeWrites(), IsEmpty());

    // The same order goes through now, which shows that only the procedure stood in its way.
    EXPECT_TRUE(screen->Enter(TransducerMode, L"OOS"));
    SettleWith(*starter);
    EXPECT_THAT(positioner.TakeWrites(), ElementsAre("1105.1 01"));
}

// The bus is slow, so the procedure has not begun when the mode is chosen.
TEST_F(TwoControls, TheOtherTakesBackAModeThatStillWaitsWhenTheProcedureBegins)
{
    // Ends the procedure of the fixture, since this test needs one that is ordered but cannot
    // begin yet.
    starter->Proceed(L"Cancel");
    SettleWith(*starter);
    OccupyBus();
    EXPECT_TRUE(starter->Press(ClearCount));
    frame.Press("buttonOk");
    EXPECT_TRUE(screen->Enter(TransducerMode, L"OOS"));
    // Both orders wait by now, the procedure ahead of the mode. When the bus resumes, the
    // procedure begins first, and the mode is taken back with one error instead of waiting for its
    // end.
    parent.Resume();
    WaitUntil([&] { return starter->IsMethodRunning(); });
    screen->CatchUp();
    EXPECT_EQ(screen->Read(TransducerMode), L"Auto");
    EXPECT_THAT(GetErrors(), SizeIs(1));

    starter->CatchUp();
    starter->Proceed(L"Cancel");
    SettleWith(*starter);
    EXPECT_THAT(positioner.TakeWrites(), IsEmpty());
}

TEST_F(TwoControls, TheOthersProcedureWaitsForItsTurn)
{
    EXPECT_TRUE(screen->Press(ClearCount));
    // The procedure of the first control waits behind that of the starter, whose cancel gives it
    // its turn.
    EXPECT_TRUE(starter->Press(L"Cancel"));
    WaitUntil([&] { return screen->IsMethodRunning(); });
    screen->CatchUp();
    // The starter no longer has a procedure, so its OK must not answer the one that runs in the
    // other window.
    EXPECT_FALSE(starter->Press(L"OK"));
    EXPECT_THAT(positioner.TakeWrites(), IsEmpty());

    screen->Proceed(L"OK");
    EXPECT_THAT(positioner.TakeWrites(), ElementsAre(CountCleared));
    EXPECT_TRUE(screen->Offers(ActionCancel));
}

TEST_F(TwoControls, TheOtherCanStopWaitingWhileTheStarterHasItsPage)
{
    EXPECT_TRUE(screen->Press(ClearCount));
    // Takes back the order that still waits and leaves the running procedure alone. That the
    // button is offered again shows that the control has stopped waiting.
    EXPECT_TRUE(screen->Press(ActionCancel));
    WaitUntil([&] { return screen->Offers(ActionCancel); });
    EXPECT_THAT(positioner.TakeWrites(), IsEmpty());

    starter->Proceed(L"OK");
    // The count is cleared once, for the starter; the order that was taken back does not run after
    // it.
    EXPECT_THAT(positioner.TakeWrites(), ElementsAre(CountCleared));
    EXPECT_EQ(screen->GetMethodPageCount(), 0u);
}

TEST_F(TwoControls, TheOthersProcedureWaitsOnWhenTheStarterCloses)
{
    EXPECT_TRUE(screen->Press(ClearCount));
    // Close alone is refused while a procedure is open, but it succeeds once the window is gone.
    // The procedure of the starter must end with it, or the one that waits would never get its
    // turn.
    starter->window->Destroy();
    EXPECT_TRUE(starter->Close());
    WaitUntil([&] { return screen->IsMethodRunning(); });
    screen->CatchUp();

    screen->Proceed(L"OK");
    EXPECT_THAT(positioner.TakeWrites(), ElementsAre(CountCleared));
}

TEST_F(TwoControls, TheOthersEndCancelsOnlyItsOwnProcedure)
{
    // This order only waits. When its window goes, it must disappear from the queue without
    // touching the procedure of the starter.
    EXPECT_TRUE(screen->Press(ClearCount));
    screen->window->Destroy();
    EXPECT_TRUE(screen->Close());
    starter->CatchUp();

    starter->Proceed(L"OK");
    EXPECT_THAT(positioner.TakeWrites(), ElementsAre(CountCleared));
    EXPECT_FALSE(starter->IsMethodRunning());
}

constexpr wchar_t StickSlipCountLimit[] = L"Stick-slip count limit";
constexpr char StickSlipCountLimitOf9[] = "1521 00000009";
constexpr Bench::Item CountObject = {1529};
constexpr char MayBeUnwritten[] = "your changes may not have been written";

// The first is on the shut-off page, the other on that of the stick-slip.
class TwoEditors : public CControlTest
{
protected:
    // The two controls share one DTM and so one working copy of the values. The tests check whose
    // edits an apply may write and whose a refresh, a cancel or a closing may drop.
    TwoEditors()
    {
        GoOnline();
        other = std::make_unique<CScreen>(frame);
        SettleWith(*other);
        screen->Visit(ShutOff);
        other->Visit(StickSlip);
    }

    std::unique_ptr<CScreen> other;
};

TEST_F(TwoEditors, AHalfTypedNumberIsNotWrittenWithTheEditsOfTheOther)
{
    // The 7 is the beginning of 70000. The cursor stays in the field, so the user counts as still
    // typing.
    EXPECT_TRUE(screen->Enter(Limit, L"7"));
    EXPECT_TRUE(other->Enter(StickSlipCountLimit, L"9"));
    other->Use(ActionApply);
    SettleWith(*other);
    EXPECT_THAT(positioner.TakeWrites(), ElementsAre(StickSlipCountLimitOf9));

    EXPECT_TRUE(Bench::Click(screen->FindInput(Limit)));
    Bench::PressKey(VK_END);
    // Typed behind the 7, which the apply of the other must have left in its field. Together they
    // make 70000, and only that is written.
    Bench::Type(L"0000");
    screen->Use(ActionApply);
    EXPECT_THAT(positioner.TakeWrites(), ElementsAre(LimitOf70000));
}

TEST_F(TwoEditors, WhatAPageDoesNotShowAsEditedIsNotWrittenFromThere)
{
    // The other opens the page before the 7 is typed and goes on showing 50000. Its apply may
    // write only what it shows as edited, which is its own count.
    other->Visit(ShutOff);
    EXPECT_TRUE(screen->Enter(Limit, L"7"));
    EXPECT_EQ(other->Read(Limit), L"50000");
    EXPECT_TRUE(other->Enter(Count, L"7"));
    other->Use(ActionApply);
    EXPECT_THAT(positioner.TakeWrites(), ElementsAre(CountOf7));
}

// It has come while the first key stood there, and is not told of the others.
TEST_F(TwoEditors, AHalfTypedNumberIsNotWrittenFromAPageThatStillShowsIt)
{
    const auto typeOn = [&]
    {
        EXPECT_TRUE(Bench::Click(screen->FindInput(Limit)));
        Bench::PressKey(VK_END);
        Bench::Type(L"0000");
    };
    // The cases differ in the moment at which the four zeros arrive: before the apply, during the
    // question about leaving the page, while the apply waits for the bus, or after an apply that
    // was refused. In each, the other still shows 7 while the DTM already has 70000.
    const auto typeOnAndApply = [&]
    {
        typeOn();
        EXPECT_TRUE(other->Press(ActionApply));
    };
    const auto typeOnDuringTheQuestion = [&]
    {
        const auto answer = [&](const Bench::Call&, Bench::Reply& reply)
        {
            // Later questions get the plain answer again, so the zeros are typed only once.
            frame.Accept("UserDialog");
            typeOn();
            reply.text = Bench::CContainer::WriteDialogAnswer("buttonYes");
        };
        frame.On("UserDialog", answer);
        EXPECT_TRUE(other->ShowPage(StickSlip));
    };
    const auto typeOnWhileTheApplyWaits = [&]
    {
        OccupyBus();
        EXPECT_TRUE(other->Press(ActionApply));
        typeOn();
        parent.Resume();
    };
    const auto typeOnAfterARefusedOrder = [&]
    {
        const auto letWait = [&](long count)
        {
            Ask(frame.GetDtm(), &IDTMBaseServices::SetItem, _bstr_t(L"MaxNumberOfWorkerQueueItems"),
                _variant_t(count));
        };
        OccupyBus();  // no read brings the page up to date
        // With room for 0 orders in the queue, the apply is refused. The room is then set to 100,
        // so that the second press is accepted and must compare the values anew instead of relying
        // on the first.
        letWait(0);
        EXPECT_TRUE(other->Press(ActionApply));
        letWait(100);
        typeOnAndApply();
        parent.Resume();
    };
    const std::pair<const char*, std::function<void()>> cases[] = {
        {"in the field",          typeOnAndApply          },
        {"in the question",       typeOnDuringTheQuestion },
        {"in the queue",          typeOnWhileTheApplyWaits},
        {"after a refused order", typeOnAfterARefusedOrder},
    };
    // Errors of earlier rounds stay in the list, so the expected number rises by one with each
    // case, from 1 to 4.
    int reports = 0;
    for (const auto& [name, typeAndApply] : cases)
    {
        SCOPED_TRACE(name);
        // The order matters: the other must leave the page first and come back while the 7 stands
        // there, or it would not show the 7.
        other->Visit(StickSlip);
        EXPECT_TRUE(screen->Enter(Limit, L"7"));
        other->Visit(ShutOff);
        EXPECT_EQ(other->Read(Limit), L"7");
        EXPECT_TRUE(other->Enter(Count, L"7"));
        typeAndApply();
        SettleWith(*other);
        // Neither 7 nor 70000 may go out for the limit: the first is only half typed, and the
        // second has not been seen in the window that applies.
        EXPECT_THAT(positioner.TakeWrites(), ElementsAre(CountOf7));
        EXPECT_THAT(GetErrors(), Contains(HasSubstr("changed elsewhere")).Times(++reports));

        // The new visit shows the 70000, and from then on the other may write it.
        other->Visit(ShutOff);
        for (CScreen* const control : {screen.get(), other.get()})
        {
            EXPECT_EQ(control->Read(Limit), L"70000") << "It is still open";
            EXPECT_TRUE(control->Offers(ActionApply));
        }
        other->Use(ActionApply);
        EXPECT_THAT(positioner.TakeWrites(), ElementsAre(LimitOf70000));

        // Puts the device back to its first values, 50000 and 112, so that each case starts from
        // the same state.
        positioner.SetNumber(LimitObject, 50000);
        positioner.SetNumber(CountObject, 112);
        screen->Use(ActionRefresh);
    }
}

// What is typed after the 7 makes it no number, so the DTM still has the 7.
TEST_F(TwoEditors, AMistypedNumberIsNotWrittenFromAPageThatShowsItsBeginning)
{
    const auto type = [&](const wchar_t* text)
    {
        EXPECT_TRUE(Bench::Click(screen->FindInput(Limit)));
        Bench::PressKey(VK_END);
        Bench::Type(text);
    };
    int reports = 0;
    // The number is spoiled either before the other opens the page or while its apply already
    // waits for the bus. Both ways, the other shows a 7 that no longer matches the field of the
    // first.
    for (const bool isWaiting : {false, true})
    {
        SCOPED_TRACE(isWaiting);
        other->Visit(StickSlip);
        EXPECT_TRUE(screen->Enter(Limit, L"7"));
        if (!isWaiting) type(L",5");
        other->Visit(ShutOff);
        EXPECT_EQ(other->Read(Limit), L"7");
        EXPECT_TRUE(other->Enter(Count, L"7"));
        if (isWaiting) OccupyBus();
        EXPECT_TRUE(other->Press(ActionApply));
        if (isWaiting) type(L",5");
        parent.Resume();
        SettleWith(*other);
        EXPECT_THAT(positioner.TakeWrites(), ElementsAre(CountOf7));
        EXPECT_THAT(GetErrors(), Contains(HasSubstr("changed elsewhere")).Times(++reports));

        // Two backspaces remove the comma and the 5, and the zeros turn the remaining 7 into
        // 70000.
        type(L"\b\b0000");
        // Leaving the page and coming back lets the other show the completed number, without which
        // its apply would be refused again.
        other->Visit(StickSlip);
        other->Visit(ShutOff);
        other->Use(ActionApply);
        EXPECT_THAT(positioner.TakeWrites(), ElementsAre(LimitOf70000)) << "It is whole";

        positioner.SetNumber(LimitObject, 50000);
        positioner.SetNumber(CountObject, 112);
        screen->Use(ActionRefresh);
    }
}

// The other is on the way to 60000.
TEST_F(TwoEditors, AnApplyWritesWhatItsWindowShows)
{
    const auto typeOn = [&] { EXPECT_TRUE(other->Enter(Limit, L"6")); };
    const auto typeOnAndApply = [&]  // the user has not left his field
    {
        // Puts the 6 straight into the DTM, past the window of the other. The field in which the
        // user of the first still has the cursor keeps its 70000, while the shared copy has 6.
        Fetch(frame.GetDtm(), &IParameterAccess::SetEngineeringValue, long{UIModeOnline},
              static_cast<long>(Ids::DIAG::SHUT_OFF_COUNT_THRESHOLD), _bstr_t(L"6"));
        screen->CatchUp();
        EXPECT_EQ(screen->Read(Limit), L"70000");
        EXPECT_TRUE(screen->Press(ActionApply));
    };
    const auto typeOnDuringTheQuestion = [&]
    {
        const auto answer = [&](const Bench::Call&, Bench::Reply& reply)
        {
            frame.Accept("UserDialog");
            // Runs after the first has asked its question and before it gets the Yes, so the
            // shared copy changes between the two.
            typeOn();
            reply.text = Bench::CContainer::WriteDialogAnswer("buttonYes");
        };
        frame.On("UserDialog", answer);
        EXPECT_TRUE(screen->ShowPage(StickSlip));
    };
    const auto typeOnWhileTheApplyWaits = [&]
    {
        OccupyBus();
        EXPECT_TRUE(screen->Press(ActionApply));
        typeOn();
        parent.Resume();
    };
    const std::pair<const char*, std::function<void()>> cases[] = {
        {"in the field",    typeOnAndApply          },
        {"in the question", typeOnDuringTheQuestion },
        {"in the queue",    typeOnWhileTheApplyWaits},
    };
    other->Visit(ShutOff);
    // In each case the shared copy has 6 by the time of the write, and yet the 70000 that the
    // first window shows must go out.
    for (const auto& [name, typeAndApply] : cases)
    {
        SCOPED_TRACE(name);
        screen->Visit(ShutOff);
        EXPECT_TRUE(screen->Enter(Limit, L"70000"));
        typeAndApply();
        SettleWith(*other);
        EXPECT_THAT(positioner.TakeWrites(), ElementsAre(LimitOf70000));
        // The apply must not take the half-typed number from the other window, whose edit stays
        // open.
        EXPECT_EQ(other->Read(Limit), L"6") << "It is still open there";

        positioner.SetNumber(LimitObject, 50000);
        other->Use(ActionRefresh);
    }
}

// It hears of that end only after it has ordered its own apply.
TEST_F(TwoEditors, TheEndOfAnApplyIsNotTakenForThatOfTheOther)
{
    EXPECT_TRUE(screen->Enter(Limit, L"70000"));
    EXPECT_TRUE(other->Enter(StickSlipCountLimit, L"9"));
    // Runs inside the question of the other: the first control completes a whole apply there. Then
    // the bus is held, so that the apply that follows the Yes has to wait.
    const auto applyFirst = [&](const Bench::Call&, Bench::Reply& reply)
    {
        frame.Press("buttonYes");
        screen->Use(ActionApply);
        OccupyBus();
        // Turns the prepared answer from No to Yes and leaves the rest of it as it is.
        reply.text = std::regex_replace(reply.text, std::regex("buttonNo"), "buttonYes");
    };
    frame.On("UserDialog", applyFirst);
    EXPECT_TRUE(other->ShowPage(ProcessValues));
    other->CatchUp();
    EXPECT_FALSE(other->Offers(ActionCancel)) << "It still waits";
    parent.Resume();
    SettleWith(*other);
    // The order counts: the limit was written during the question and the other edit only after
    // the bus had resumed.
    EXPECT_THAT(positioner.TakeWrites(), ElementsAre(LimitOf70000, StickSlipCountLimitOf9));
    EXPECT_THAT(GetDialogs(), SizeIs(1));
}

TEST_F(TwoEditors, OneWithoutEditsDropsNone)
{
    EXPECT_TRUE(screen->Enter(Limit, L"70000"));
    // Closing comes last, since the other control cannot be used after it. The other has no edit
    // of its own in any of these, so the 70000 of the first must outlive them all.
    const std::pair<const char*, std::function<void()>> ends[] = {
        {"refresh",      [&] { other->Use(ActionRefresh); }    },
        {"level switch", [&] { other->Use(ActionSwitchLevel); }},
        {"cancel",       [&] { other->Use(ActionCancel); }     },
        {"close",        [&] { EXPECT_TRUE(other->Close()); }  },
    };
    for (const auto& [name, end] : ends)
    {
        SCOPED_TRACE(name);
        end();
        screen->Settle();
        EXPECT_EQ(screen->Read(Limit), L"70000");
        EXPECT_TRUE(screen->Offers(ActionApply));
    }
    screen->Use(ActionApply);
    EXPECT_THAT(positioner.TakeWrites(), ElementsAre(LimitOf70000));
}

TEST_F(TwoEditors, OneWhoseEditTheOtherHasWrittenDropsNone)
{
    // The new edit is made once in a different field from the one just written and once in the
    // same, where it could be mistaken for the old edit of the first.
    for (const auto& [label, text] : {std::pair(Count, L"7"), std::pair(Limit, L"60000")})
    {
        SCOPED_TRACE(Text(label));
        other->Visit(StickSlip);
        positioner.SetNumber(LimitObject, 50000);
        screen->Use(ActionRefresh);
        EXPECT_TRUE(screen->Enter(Limit, L"70000"));
        other->Visit(ShutOff);
        // The other writes the 70000 that was typed in the first, which thereby has no open edit
        // left.
        other->Use(ActionApply);
        SettleWith(*other);
        EXPECT_THAT(positioner.TakeWrites(), ElementsAre(LimitOf70000));

        EXPECT_TRUE(other->Enter(label, text));
        // The first has nothing of its own to drop any more, so this refresh must spare the new
        // edit of the other.
        screen->Use(ActionRefresh);
        other->Settle();
        EXPECT_EQ(other->Read(label), text);
        EXPECT_TRUE(other->Offers(ActionApply));
        other->Use(ActionRefresh);
    }
}

// The other has dropped it while the first was being asked about it.
TEST_F(TwoEditors, OneThatHasWrittenWhatWasLeftToItDropsNone)
{
    EXPECT_TRUE(screen->Enter(Limit, L"70000"));
    const auto answer = [&](const Bench::Call&, Bench::Reply& reply)
    {
        frame.Accept("UserDialog");
        // Without an edit of its own, the refresh in the next line would leave the 70000 alone,
        // and the test would show nothing.
        EXPECT_TRUE(other->Enter(StickSlipCountLimit, L"9"));  // one without edits drops none
        EXPECT_TRUE(other->Press(ActionRefresh));
        reply.text = Bench::CContainer::WriteDialogAnswer("buttonCancel");
    };
    frame.On("UserDialog", answer);
    EXPECT_TRUE(screen->ShowPage(ProcessValues));
    SettleWith(*other);
    // The first window has kept its 70000 after the Cancel and writes it, although the other has
    // dropped it from the shared copy.
    screen->Use(ActionApply);
    EXPECT_THAT(positioner.TakeWrites(), ElementsAre(LimitOf70000));

    other->Visit(ShutOff);
    EXPECT_TRUE(other->Enter(Limit, L"60000"));
    // With its edit written, the first has no claim left, so its closing must not take the 60000
    // of the other along.
    EXPECT_TRUE(screen->Close());
    other->Settle();
    EXPECT_EQ(other->Read(Limit), L"60000");
    EXPECT_TRUE(other->Offers(ActionApply));
}

TEST_F(TwoEditors, AYesWritesAlsoWhatTheOtherHasDroppedSinceTheQuestion)
{
    const struct
    {
        const char* name;
        std::function<void()> leave;
        UIActionId drop;
    } cases[] = {
        {"page",  [&] { EXPECT_TRUE(screen->ShowPage(ProcessValues)); }, ActionRefresh},
        {"close", [&] { EXPECT_TRUE(screen->Close()); },                 ActionCancel },
    };
    for (const auto& [name, leave, drop] : cases)
    {
        SCOPED_TRACE(name);
        positioner.SetNumber(LimitObject, 50000);
        screen->Visit(ShutOff);
        screen->Use(ActionRefresh);
        EXPECT_TRUE(screen->Enter(Limit, L"70000"));
        const auto answer = [&](const Bench::Call&, Bench::Reply& reply)
        {
            frame.Accept("UserDialog");
            // The other types 60000 over the same limit and then drops its edits, so the shared
            // copy no longer has the 70000 when the Yes arrives.
            EXPECT_TRUE(other->ShowPage(ShutOff));
            EXPECT_TRUE(other->Enter(Limit, L"60000"));  // one without edits drops none
            EXPECT_TRUE(other->Press(drop));
            reply.text = Bench::CContainer::WriteDialogAnswer("buttonYes");
        };
        frame.On("UserDialog", answer);
        leave();
        SettleWith(*other);
        EXPECT_THAT(positioner.TakeWrites(), ElementsAre(LimitOf70000));
    }
}

// The frame's close button works during the question about the page, and brings one of its own.
TEST_F(TwoEditors, AYesWritesAlsoAfterASecondQuestionInTheSameWindow)
{
    EXPECT_TRUE(screen->Enter(Limit, L"70000"));
    const auto answer = [&](const Bench::Call&, Bench::Reply& reply)
    {
        // Answers the second question, which Close brings up while the first is still open. The
        // Cancel keeps the window, so Close returns false.
        frame.Press("buttonCancel");
        EXPECT_FALSE(screen->Close());
        frame.Accept("UserDialog");
        // The drop comes after the second question has ended, so what the first question has
        // remembered of the edits must have survived it.
        EXPECT_TRUE(other->Enter(StickSlipCountLimit, L"9"));
        EXPECT_TRUE(other->Press(ActionRefresh));
        reply.text = Bench::CContainer::WriteDialogAnswer("buttonYes");
    };
    frame.On("UserDialog", answer);
    EXPECT_TRUE(screen->ShowPage(ProcessValues));
    SettleWith(*other);
    EXPECT_THAT(positioner.TakeWrites(), ElementsAre(LimitOf70000));
}

TEST_F(TwoEditors, AnEditThatItsOwnWindowDropsDuringTheQuestionOfTheOtherCanBeDroppedThere)
{
    for (const char* const button : {"buttonNo", "buttonCancel"})
    {
        SCOPED_TRACE(button);
        other->Visit(ShutOff);
        EXPECT_TRUE(other->Enter(Limit, L"70000"));
        // Coming back to the page lets the first show the 70000 of the other, and so it is asked
        // about it when it leaves.
        screen->Visit(StickSlip);
        screen->Visit(ShutOff);
        const auto answer = [&](const Bench::Call&, Bench::Reply& reply)
        {
            frame.Accept("UserDialog");
            // The window that made the edit drops it while the first is still being asked.
            EXPECT_TRUE(other->Press(ActionRefresh));
            reply.text = Bench::CContainer::WriteDialogAnswer(button);
        };
        frame.On("UserDialog", answer);
        screen->ShowPage(ProcessValues);
        SettleWith(*other);
        // If the No or the Cancel has left the edit in the first window, this refresh must be able
        // to drop it, so that neither window offers to write it.
        screen->Use(ActionRefresh);
        SettleWith(*other);
        EXPECT_EQ(other->Read(Limit), L"50000");
        EXPECT_FALSE(other->Offers(ActionApply));
    }
}

TEST_F(TwoEditors, WhatOneDropsIsGoneFromTheFieldInWhichTheOtherTypes)
{
    for (const wchar_t* text : {L"70000", L"100001"})  // the second is refused
    {
        SCOPED_TRACE(Text(text));
        // The refresh drops the edits of both only because the other has one of its own.
        EXPECT_TRUE(other->Enter(StickSlipCountLimit, L"9"));
        EXPECT_TRUE(screen->Enter(Limit, text));
        const HWND field = GetFocus();
        other->Use(ActionRefresh);
        screen->Settle();
        // The user still has the cursor in the same field, which must show the value of the device
        // all the same.
        EXPECT_EQ(GetFocus(), field);
        EXPECT_EQ(screen->Read(Limit), L"50000");
        EXPECT_FALSE(screen->Offers(ActionApply));
    }
    EXPECT_TRUE(screen->Close()) << "It has nothing to ask";
    EXPECT_THAT(GetDialogs(), IsEmpty());
}

// The limits of the one temperature follow the other.
TEST_F(TwoEditors, WhatOneDropsIsGoneAlsoWhereItsLimitsChange)
{
    constexpr wchar_t TemperatureAlarm[] =
        L"Valve positioner/Diagnostics/Diagnostics setup/Temperature alarm";
    constexpr wchar_t LowLimit[] = L"Low temperature limit";
    for (CScreen* const control : {other.get(), screen.get()}) control->Visit(TemperatureAlarm);
    // Read from the page beforehand, so that the test does not depend on the value that the device
    // happens to have.
    const std::wstring present = screen->Read(LowLimit);
    // This edit changes the limits of the low temperature, so the field in which the first types
    // is updated for two reasons at once: new limits and a dropped value.
    EXPECT_TRUE(other->Enter(L"High temperature limit", L"70"));
    EXPECT_TRUE(screen->Enter(LowLimit, L"-10"));
    other->Use(ActionRefresh);
    screen->Settle();
    EXPECT_EQ(screen->Read(LowLimit), present);
    EXPECT_FALSE(screen->Offers(ActionApply));
}

TEST_F(TwoEditors, EachTellsOfItsApplyThatTheConnectionHasTakenAlong)
{
    EXPECT_TRUE(screen->Enter(Limit, L"70000"));
    EXPECT_TRUE(other->Enter(StickSlipCountLimit, L"9"));
    // Keeps both applies waiting, so that the connection breaks before either has been confirmed.
    OccupyBus();
    for (CScreen* const control : {screen.get(), other.get()}) EXPECT_TRUE(control->Press(ActionApply));
    BreakConnection(*screen);
    SettleWith(*other);
    // One message for each window, as each had ordered an apply of its own.
    EXPECT_THAT(GetDialogs(), ElementsAre(HasSubstr(MayBeUnwritten), HasSubstr(MayBeUnwritten)));
    for (CScreen* const control : {screen.get(), other.get()}) EXPECT_FALSE(control->Offers(ActionApply));
    // Compared with what the device holds rather than with a fixed number, since the message
    // leaves open whether the value was written. The rounding gives a whole number as the field
    // shows it.
    EXPECT_EQ(screen->Read(Limit), std::to_wstring(std::lround(positioner.GetNumber(LimitObject))));
}

// Both have ordered the same one, and the device does not come back after the first apply.
TEST_F(TwoEditors, NeitherTellsOfAValueThatTheOtherHasWritten)
{
    other->Visit(ShutOff);
    for (CScreen* const control : {screen.get(), other.get()}) EXPECT_TRUE(control->Enter(Limit, L"70000"));
    OccupyBus();
    for (CScreen* const control : {screen.get(), other.get()}) EXPECT_TRUE(control->Press(ActionApply));
    // Runs at the end of the first apply, when the 70000 is written and the second order for the
    // same value still waits. The refused connect keeps the device away from then on.
    const auto breakOff = [&]
    {
        frame.Accept("OnEndTransaction");
        parent.Inject("Refuse Connect");
        BreakConnection(*other);
    };
    frame.On("OnEndTransaction", breakOff);
    parent.Resume();
    SettleWith(*other);
    EXPECT_THAT(positioner.TakeWrites(), ElementsAre(LimitOf70000));
    // The second order was never carried out, but its value is in the device, so a warning about
    // it would be wrong.
    EXPECT_THAT(GetDialogs(), Not(Contains(HasSubstr(MayBeUnwritten))));
}

TEST_F(TwoEditors, AnUploadGoesOnWhenOneOfThemLeaves)
{
    BreakConnection(*screen);
    SettleWith(*other);
    parent.TakeServices();
    // Set after the connection has broken, so that it catches the upload which the refresh brings
    // on.
    parent.HoldAt("FmsRead 1115");
    EXPECT_TRUE(screen->Press(ActionRefresh));
    WaitUntil([&] { return parent.IsHolding(); });
    other->CatchUp();
    EXPECT_TRUE(other->Close());
    parent.Resume();
    screen->Settle();
    // Read once, so the upload has gone on for the control that stays and has not begun anew.
    EXPECT_THAT(parent.TakeServices(), Contains("FmsRead 1115").Times(1));
    EXPECT_TRUE(screen->Enter(Limit, L"70000"));
}

// They ask for more than a hundred objects, and the bus is slow.
TEST_F(TwoEditors, AModeIsSentAlsoWhileEachReadsABigPage)
{
    screen->Use(ActionSwitchLevel);
    other->Use(ActionSwitchLevel);
    SettleWith(*other);
    OccupyBus();
    // With the bus held, all reads of both pages pile up before the mode is chosen, which must not
    // be refused or lost because of them.
    EXPECT_TRUE(screen->ShowPage(L"Block Level UI/FIC-2107/PID (PID1)"));
    EXPECT_TRUE(other->ShowPage(L"Block Level UI/PIC-2108/PID (PID2)"));
    frame.Press("buttonOk");
    EXPECT_TRUE(screen->Enter(TransducerMode, L"OOS"));
    // Both leave the big pages again while their reads wait, and the mode must survive this too.
    for (CScreen* const control : {screen.get(), other.get()}) EXPECT_TRUE(control->ShowPage(BlockOverview));
    parent.Resume();
    SettleWith(*other);
    EXPECT_THAT(positioner.TakeWrites(), ElementsAre("1105.1 01"));
}

TEST_F(TwoEditors, EachShowsItsOwnLevel)
{
    other->Use(ActionSwitchLevel);
    screen->Visit(ProcessValues);  // which the block level does not have
    EXPECT_NE(screen->FindInput(L"Temperature"), nullptr);
    screen->Visit(ShutOff);
    EXPECT_TRUE(screen->Enter(Limit, L"7"));
    // The other opens a page of the block level while the first has a half-typed 7 on the device
    // level, so the typing goes on with two levels in use.
    other->Visit(DiagnosticsBlock);
    EXPECT_TRUE(screen->Enter(Limit, L"70000"));
    EXPECT_EQ(screen->Read(Limit), L"70000");  // beside its label
    // The block level has labels of its own, so each control must find and read its field by the
    // names of the level it shows.
    EXPECT_TRUE(other->Enter(L"SHUT_OFF_COUNT", L"7"));
    EXPECT_EQ(other->Read(L"SHUT_OFF_COUNT"), L"7");
}
}  // namespace

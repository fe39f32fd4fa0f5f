/*
 * Types values into the shown screen and compares the writes that reach the test's positioner,
 * noted as index and octets in hex, with what is expected. The usual path is TypeLimit, which
 * leaves one edit unapplied, then the step under test, then TakeWrites and ExpectNoEditIsLeft.
 * TakeWrites hands over what has gathered since the last call, so a test that forgets it sees
 * older writes. The button for a dialog is chosen with frame.Press before the step that raises the
 * dialog. The observer's test does without the Editing fixture, whose constructor goes online
 * before a user role could be set.
 */
#include "tests/control/Desk.h"

#include "DtmSpecific/ids/ParameterIds.h"
#include "framework/foundation/EditSession.h"
#include "tests/control/Places.h"

using namespace testing;
using namespace Places;

namespace
{
class Editing : public CControlTest
{
protected:
    Editing() { GoOnline(); }

    // Leaves the text in the field without applying it. The positioner holds 50000 beforehand, so
    // that 70000 is a real change even in a loop whose last round has written it.
    void TypeLimit(const wchar_t* text)
    {
        ReturnToPage();
        if (positioner.GetNumber(LimitObject) != 50000)
        {
            // SetNumber changes the positioner behind the screen's back. Without the refresh the
            // page would still show the old limit, and typing that same number might count as no
            // edit.
            positioner.SetNumber(LimitObject, 50000);
            screen->Use(ActionRefresh);
        }
        EXPECT_TRUE(screen->Enter(Limit, text));
    }

    // Else the next apply would write what the user has dropped.
    void ExpectNoEditIsLeft()
    {
        ReturnToPage();
        // The counter grows with each call, 1 and then 2, so the entry differs from the one
        // written last and Apply is offered. Exactly one write, to 1529, may follow; a limit that
        // was still pending would add a second one.
        EXPECT_TRUE(screen->Enter(Count, std::to_wstring(++m_count)));
        screen->Use(ActionApply);
        EXPECT_THAT(positioner.TakeWrites(), ElementsAre(StartsWith("1529 ")));
    }

private:
    // The order matters: a closed control has no path to ask for, and ShutOff is a page of the
    // device level, so the level is switched back first. Of the block level only its overview is
    // recognised; a test that stands on another block page must switch back itself.
    void ReturnToPage()
    {
        if (!screen->IsOpen()) OpenControl().Settle();
        if (screen->GetPath() == BlockOverview) screen->Use(ActionSwitchLevel);
        if (screen->GetPath() != ShutOff) screen->Visit(ShutOff);
    }

    // Begins anew with each test, as the fixture is built for each one.
    int m_count = 0;
};

TEST_F(Editing, SendsEachKindOfValueAsItsOctets)
{
    // One round of the loop: the text typed, the text the page shows after the write, which may be
    // formatted differently, and the single write expected.
    struct Case
    {
        const wchar_t* page;
        const wchar_t* label;
        const wchar_t* entry;
        const wchar_t* readBack;
        std::string write;
    };
    // Typing 95.5 sends the float 42BF0000 and reads back as 95.50. The note is 32 characters long
    // and gives 32 octets, with the characters that markup would escape sent as they are: < as 3C
    // and & as 26.
    const Case cases[] = {
        {ShutOff,     Limit,            L"70000",                            L"70000",                            LimitOf70000   },
        {Cutoffs,     L"High cutoff",   L"95.5",                             L"95.50",                            "1115 42BF0000"},
        {Tuning,      L"Actuator size", L"Size 2",                           L"Size 2",                           "1141 02"      },
        {Information, L"Notes",         L"<Seat & 'ring'> no. 2 in store 7", L"<Seat & 'ring'> no. 2 in store 7",
         "1139 3C536561742026202772696E67273E206E6F2E203220696E2073746F72652037"                                                 },
    };
    // Consent for the question that taking the transducer out of service raises in the next line.
    frame.Press("buttonOk");
    screen->Enter(TransducerMode, L"OOS");
    screen->Settle();
    positioner.PassTime(std::chrono::seconds(1));
    // Throws away the write of the mode, which would otherwise fail the first IsEmpty below.
    positioner.TakeWrites();

    for (const Case& c : cases)
    {
        SCOPED_TRACE(c.write);
        screen->Visit(c.page);
        EXPECT_TRUE(screen->Enter(c.label, c.entry));
        screen->Settle();
        // Typing alone sends nothing, even once the screen has settled; the write belongs to
        // Apply.
        EXPECT_THAT(positioner.TakeWrites(), IsEmpty());

        screen->Use(ActionApply);
        EXPECT_THAT(positioner.TakeWrites(), ElementsAre(c.write));
        EXPECT_EQ(screen->Read(c.label), c.readBack);
        EXPECT_FALSE(screen->Offers(ActionApply));
    }

    // An option and a check box for two bits of one object. The bus sends the lowest bit first, and most bits
    // belong to no parameter.
    positioner.Set({1562}, {0xFF, 0xFF, 0xFF, 0xFF});
    screen->Visit(ShutOff);
    EXPECT_TRUE(screen->Tick(L"Disabled"));
    screen->Use(ActionApply);
    EXPECT_THAT(positioner.TakeWrites(), ElementsAre("1562 BFFFFFFF"));

    screen->Use(ActionSwitchLevel);
    screen->Visit(DiagnosticsBlock);
    EXPECT_TRUE(screen->Tick(L"Zero travel error"));
    screen->Use(ActionApply);
    // The second bit is cleared on top of the first, BF to BE. A write built from the value read
    // before the first one would give FE and undo the earlier tick.
    EXPECT_THAT(positioner.TakeWrites(), ElementsAre("1562 BEFFFFFF"));

    screen->Visit(ResourceBlock);
    EXPECT_TRUE(screen->Enter(L"VALUE_10", std::wstring(64, L'5')));  // 32 octets, two digits each
    screen->Use(ActionApply);
    EXPECT_THAT(positioner.TakeWrites(), ElementsAre("1008.10 " + std::string(64, '5')));
    EXPECT_THAT(frame.GetCalls("OnErrorMessage"), IsEmpty());
}

// 5 kPa are 0.005 MPa.
TEST_F(Editing, TakesAllDecimalsWhereTheUnitCanBeChosen)
{
    screen->Use(ActionSwitchLevel);
    // SP_HI_LIM is typed first, yet its write comes second: the expected order is by index, 1219
    // before 1220.
    screen->Visit(OutputBlock);
    positioner.TakeWrites();
    EXPECT_TRUE(screen->Enter(L"SP_HI_LIM", L"0.625"));
    EXPECT_TRUE(screen->Enter(L"SP_RATE_UP", L"0.005"));
    screen->Settle();
    EXPECT_EQ(screen->Read(L"SP_HI_LIM"), L"0.625") << "it stays to be seen as long as it is not written";

    screen->Use(ActionApply);
    EXPECT_THAT(positioner.TakeWrites(), ElementsAre("1219 3BA3D70A", "1220 3F200000"));
    // After the write the page shows the positioner's value at two decimals. 0.625 lies exactly
    // between 0.62 and 0.63, and the even digit wins.
    EXPECT_EQ(screen->Read(L"SP_HI_LIM"), L"0.62");
    EXPECT_THAT(frame.GetCalls("OnErrorMessage"), IsEmpty());
}

// The page shows two decimals, and what it shows is no edit.
TEST_F(Editing, TakesAllDecimalsOfTheTuningAndWritesThemOnce)
{
    screen->Use(ActionSwitchLevel);
    screen->Visit(L"Block Level UI/PIC-2108/PID (PID2)");
    // The same 0.075 goes into six fields, so each write must carry 3D99999A. Had the entries been
    // cut to the two decimals shown, they would all have been sent as 0.08.
    for (const wchar_t* const name : {L"PV_FTIME", L"GAIN", L"RESET", L"BAL_TIME", L"RATE", L"FF_GAIN"})
        EXPECT_TRUE(screen->Enter(name, L"0.075"));
    screen->Use(ActionApply);
    EXPECT_THAT(positioner.TakeWrites(), ElementsAre("1416 3D99999A", "1423 3D99999A", "1424 3D99999A",
                                                     "1425 3D99999A", "1426 3D99999A", "1442 3D99999A"));

    EXPECT_EQ(screen->Read(L"GAIN"), L"0.08");
    // Click into the field and leave it with TAB, without typing. It shows 0.08 while the
    // positioner has 0.075; if the shown text were taken as an entry, the next Apply would write
    // GAIN again beside STRATEGY.
    EXPECT_TRUE(Bench::Click(screen->FindInput(L"GAIN")));
    Bench::PressKey(VK_TAB);
    EXPECT_TRUE(screen->Enter(L"STRATEGY", L"7"));
    screen->Use(ActionApply);
    EXPECT_THAT(positioner.TakeWrites(), ElementsAre("1403 0007"));
}

TEST_F(Editing, NeverSendsARefusedValueNorTheKeystrokeBeforeIt)
{
    frame.Press("buttonOk");
    // Too large by one, too large for 32 bits, and empty. On its way to 100001 the field holds
    // 10000, a number in range, which must not be what gets sent.
    for (const wchar_t* const text : {L"100001", L"99999999999", L""})
    {
        SCOPED_TRACE(PrintToString(text));
        TypeLimit(text);
        EXPECT_FALSE(screen->Press(ActionApply));
        EXPECT_TRUE(screen->Enter(Count, L"999"));  // a good value beside it changes nothing
        screen->Settle();
        EXPECT_FALSE(screen->Press(ActionApply));
        EXPECT_FALSE(screen->Press(ActionOk));
        // The return key must not get round the buttons that have just been refused.
        Bench::PressKey(VK_RETURN);
        // Leaving the page raises the question about the invalid entry, which the button chosen
        // above answers by dropping it. The 999 typed beside it goes too, as the empty list of
        // writes shows.
        screen->Visit(StickSlip);
        EXPECT_THAT(positioner.TakeWrites(), IsEmpty());
    }
    ExpectNoEditIsLeft();
}

TEST_F(Editing, ShowsWhatThePositionerHasAfterARefusedWrite)
{
    TypeLimit(L"70000");
    // The fault names 1530 alone, so the write to 1529 with which ExpectNoEditIsLeft ends still
    // succeeds.
    parent.Inject("ServiceError FmsWrite 1530", 1);
    screen->Use(ActionApply);
    EXPECT_THAT(frame.GetCalls("OnErrorMessage"), Not(IsEmpty()));
    // The typed 70000 has gone from the field as well. Had it stayed, the page would show a limit
    // that the positioner does not have.
    EXPECT_EQ(screen->Read(Limit), L"50000");
    ExpectNoEditIsLeft();
}

TEST_F(Editing, ShowsAValueThatChangesInThePositioner)
{
    TypeLimit(L"70000");
    // 777 is neither the typed value nor the one shown before, so reading it proves that the
    // refresh has fetched it anew.
    positioner.SetNumber(LimitObject, 777);
    screen->Use(ActionRefresh);  // it also takes the edit back
    EXPECT_EQ(screen->Read(Limit), L"777");
    EXPECT_FALSE(screen->Offers(ActionApply));

    screen->Visit(ProcessValues);
    positioner.SetNumber(TemperatureObject, 44.5);
    // No button is pressed here: the page has to read again by itself. Only the start is compared,
    // as the text may go on with more decimals.
    WaitUntil([&] { return screen->Read(L"Temperature").starts_with(L"44.5"); });  // the next cyclic reading
    EXPECT_THAT(positioner.TakeWrites(), IsEmpty());
}

TEST_F(Editing, OkWritesAndClosesWhileCancelOnlyCloses)
{
    TypeLimit(L"70000");
    EXPECT_TRUE(screen->Press(ActionCancel));
    WaitUntil([&] { return !screen->IsOpen(); });
    // Opens the control again, and proves by the lone write to 1529 that Cancel has not left 70000
    // to be written later.
    ExpectNoEditIsLeft();

    TypeLimit(L"70000");
    // Stops the apply in the middle of its write, which is the only time at which closing too
    // early can be seen. Waiting for IsHolding makes sure that the write has begun before the
    // control is looked at.
    parent.HoldAt("FmsWrite");
    EXPECT_TRUE(screen->Press(ActionOk));
    WaitUntil([&] { return parent.IsHolding(); });
    screen->CatchUp();
    EXPECT_TRUE(screen->IsOpen()) << "A frame that releases the DTM now would cut the apply short";
    parent.Resume();
    WaitUntil([&] { return !screen->IsOpen(); });
    frame.Release();
    // Looked at only after the release, so the write must have been finished before the frame let
    // go.
    EXPECT_THAT(positioner.TakeWrites(), ElementsAre(LimitOf70000));
    EXPECT_THAT(GetDialogs(), IsEmpty());
}

TEST_F(Editing, AsksOnceMoreAfterARequestToCloseThatLedNowhere)
{
    // One round: a button that asks the frame to close, which the frame refuses, and then a new
    // edit that must be asked about as if nothing had happened.
    struct Case
    {
        UIActionId button;
        const wchar_t* dropped;
        const wchar_t* shown;
        bool pastes;  // what is entered afterwards, and no key tells of it
    };
    // Cancel goes back to 50000 for a valid and for an invalid entry, while OK has written its
    // 70000 and keeps it on show.
    const Case cases[] = {
        {ActionCancel, L"70000",  L"50000", false},
        {ActionCancel, L"700000", L"50000", true },
        {ActionOk,     L"70000",  L"70000", false},
    };
    frame.Refuse("CloseActiveXControlRequest");
    // Answers the question that Close raises further down, so the control stays open with its
    // edit.
    frame.Press("buttonCancel");
    for (const Case& c : cases)
    {
        SCOPED_TRACE(&c - cases);
        TypeLimit(c.dropped);
        // The frame keeps the calls of earlier rounds, so the wait is for one more than before and
        // not for the first.
        const size_t asked = frame.GetCalls("CloseActiveXControlRequest").size();
        EXPECT_TRUE(screen->Press(c.button));
        EXPECT_TRUE(frame.WaitFor("CloseActiveXControlRequest", asked + 1));
        screen->Settle();
        EXPECT_EQ(screen->Read(Limit), c.shown);
        EXPECT_FALSE(screen->Offers(ActionApply));
        EXPECT_TRUE(GetFocus()) << "The keyboard would be left with nothing";

        const HWND field = screen->FindInput(Limit);
        if (c.pastes)
        {
            SetFocus(field);
            // Puts in text as a paste does: the field reports a change, but no key message
            // arrives. An edit noticed by its keys alone would be missed here.
            SendMessageW(field, EM_REPLACESEL, TRUE, reinterpret_cast<LPARAM>(L"1"));
        }
        else
            EXPECT_TRUE(screen->Enter(Limit, L"60000"));
        EXPECT_FALSE(screen->Close());
        // One question for each round so far: the first round expects 1 dialog, the third 3.
        EXPECT_THAT(GetDialogs(), SizeIs(&c - cases + 1));
        EXPECT_TRUE(screen->Offers(ActionCancel));
        // Drops the new edit, so that the next round begins without one.
        screen->Use(ActionRefresh);
    }

    screen->Visit(StickSlip);
    EXPECT_TRUE(screen->Press(ActionCancel));
    // A procedure started after the refused request has to hold the control open, just as an edit
    // does.
    screen->Proceed(ClearCount);
    EXPECT_FALSE(screen->Close());
    screen->Proceed(L"Cancel");
}

// The worker is held up, so the apply still waits in its queue.
TEST_F(Editing, NothingTakesBackAnApplyThatWaits)
{
    for (const bool closes : {false, true})
    {
        SCOPED_TRACE(closes ? "the frame closes" : "the user cancels");
        TypeLimit(L"70000");
        // Set after TypeLimit, whose refresh needs to read. The request of another client then
        // runs into the hold and keeps the worker busy, so the Apply below cannot start.
        parent.HoldAt("FmsRead");
        Ask(frame.GetDtm(), &IParameterAccess::ReadWriteParameters, long{UIModeOnline}, _bstr_t(L"Another"),
            static_cast<long>(Ids::AOTB::TEMP), VARIANT_TRUE);
        WaitUntil([&] { return parent.IsHolding(); });

        EXPECT_TRUE(screen->Press(ActionApply));
        // Once Apply is pressed, neither button nor field may change what is going to be written.
        EXPECT_FALSE(screen->Press(ActionCancel));
        EXPECT_FALSE(screen->Press(ActionRefresh));
        EXPECT_FALSE(screen->Enter(Limit, L"1"));
        if (closes) screen->Close();
        parent.Resume();
        screen->Settle();
        // The write arrives in both rounds, even where the control was closed while the apply was
        // waiting.
        EXPECT_THAT(positioner.TakeWrites(), ElementsAre(LimitOf70000));
        EXPECT_EQ(screen->Offers(ActionCancel), !closes);
    }
}

TEST_F(Editing, AsksBeforeItDropsEdits)
{
    // A way to leave the edit: take begins it, and hasLed tells whether it got there. Each way is
    // tried with each answer, twenty rounds in all.
    struct Way
    {
        const char* name;
        std::function<void()> take;
        std::function<bool()> hasLed;
    };
    const Way ways[] = {
        {"another page", [&] { screen->ShowPage(StickSlip); },
         [&] { return screen->GetPath() == StickSlip; }                                              },
        {"block level",  [&] { screen->Press(ActionSwitchLevel); },
         [&] { return screen->GetPath() == BlockOverview; }                                          },
        {"print",        [&] { screen->Press(ActionPrint); },
         [&] { return std::exchange(printout, _bstr_t()).length() > 0; }                             },
        {"close",        [&] { screen->Close(); },                  [&] { return !screen->IsOpen(); }},
    };
    struct Answer
    {
        const wchar_t* entry;
        const char* question;
        const char* button;
        bool goesOn;
        std::vector<std::string> writes = {};
    };
    // A valid entry can be written, dropped or kept. An invalid one can only be dropped, with OK,
    // or kept, with Cancel. Yes is the one answer that leads to a write.
    const Answer answers[] = {
        {L"70000", "Write them now?", "buttonYes", true,                        {LimitOf70000}},
        {L"70000",        "Write them now?",                  "buttonNo",     true    },
        {L"70000",        "Write them now?",                  "buttonCancel",     false},
        {L"700000",        "is invalid",                 "buttonOk",         true             },
        {L"700000",        "is invalid",                 "buttonCancel",         false},
    };
    for (const Way& way : ways)
        for (const Answer& answer : answers)
        {
            SCOPED_TRACE(std::string(way.name) + ", " + answer.question + ", " + answer.button);
            TypeLimit(answer.entry);
            const size_t asked = GetDialogs().size();
            // Chosen before the step, because the dialog is answered while the step is running.
            frame.Press(answer.button);
            way.take();
            screen->Settle();
            // Counted from the number before, as the dialogs of earlier rounds stay in the list.
            // It ends the test on failure, since back() needs a dialog to look at.
            ASSERT_THAT(GetDialogs(), SizeIs(asked + 1));
            EXPECT_THAT(GetDialogs().back(), HasSubstr(answer.question));
            EXPECT_EQ(way.hasLed(), answer.goesOn);
            EXPECT_EQ(positioner.TakeWrites(), answer.writes);
            if (answer.goesOn)
                ExpectNoEditIsLeft();
            else
                EXPECT_EQ(screen->Read(Limit), answer.entry);
        }
}

TEST_F(Editing, SendsAModeAtOnceButOutOfServiceOnlyWithConsent)
{
    struct Case
    {
        const wchar_t* box;
        const wchar_t* chosen;
        const char* button;  // null where nothing is asked
        const wchar_t* shown;
        std::vector<std::string> writes;
    };
    // The rows build on each other: the first is declined and leaves Auto, the second goes out of
    // service, and the third comes back without a question. The last shows that another block's
    // mode is not asked about.
    const Case cases[] = {
        {TransducerMode,        L"OOS",  "buttonCancel", L"Auto", {}           },
        {TransducerMode,        L"OOS",  "buttonOk",     L"OOS",  {"1105.1 01"}},
        {TransducerMode,        L"Auto", nullptr,        L"Auto", {"1105.1 10"}},
        {L"Diagnostics target", L"OOS",  nullptr,        L"OOS",  {"1505.1 01"}},
    };
    for (const Case& c : cases)
    {
        SCOPED_TRACE(&c - cases);
        const size_t asked = GetDialogs().size();
        if (c.button) frame.Press(c.button);
        EXPECT_TRUE(screen->Enter(c.box, c.chosen));
        screen->Settle();
        // The comparison counts as 1 where a button is named and as 0 where it is null.
        EXPECT_THAT(GetDialogs(), SizeIs(asked + (c.button != nullptr)));
        EXPECT_EQ(positioner.TakeWrites(), c.writes);
        EXPECT_EQ(screen->Read(c.box), c.shown);
    }

    frame.Press("buttonOk");
    // Names no index and stays until ClearFaults, so it meets both modes. The rows above have left
    // the transducer in Auto and the diagnostics in OOS, hence each choice below is a real change.
    parent.Inject("ServiceError FmsWrite");
    for (const auto& [box, chosen, kept] : {
             std::tuple(TransducerMode, L"OOS", L"Auto"), {L"Diagnostics target", L"Auto", L"OOS"}
    })
    {
        EXPECT_TRUE(screen->Enter(box, chosen));
        screen->Settle();
        EXPECT_EQ(screen->Read(box), kept) << "The positioner has refused " << chosen;
    }
    // Must come before the next check, whose own write would be refused too.
    parent.ClearFaults();
    ExpectNoEditIsLeft();
}

using Observer = CControlTest;
TEST_F(Observer, SeesAllAndChangesNothing)
{
    // The role has to be set before going online. OK is chosen for any dialog as well, so a
    // refusal below cannot come from an unanswered question.
    frame.SetUserInformation(Bench::WriteUserInformation("observer"));
    frame.Press("buttonOk");
    GoOnline();
    EXPECT_THAT(screen->ReadStatus(), Contains(L"Observer"));
    EXPECT_FALSE(screen->Enter(TransducerMode, L"OOS"));

    screen->Visit(ShutOff);
    EXPECT_EQ(screen->Read(Limit), L"50000");
    EXPECT_FALSE(screen->Enter(Limit, L"70000"));
    EXPECT_FALSE(screen->Tick(L"Disabled"));
    screen->Visit(StickSlip);
    EXPECT_FALSE(screen->Press(ClearCount));

    screen->Use(ActionSwitchLevel);
    screen->Enter(L"Resource", L"OOS");  // the list opens, to be read
    EXPECT_EQ(screen->Read(L"Resource"), L"Auto");
    screen->Visit(ResourceBlock);
    // The key has been read and is on show, so the refusal in the next line is not due to a field
    // that is still empty.
    EXPECT_NE(screen->Read(L"ALERT_KEY"), L"");
    EXPECT_FALSE(screen->Enter(L"ALERT_KEY", L"200"));
    EXPECT_FALSE(screen->Press(ActionApply));
    EXPECT_THAT(positioner.TakeWrites(), IsEmpty());
}
}  // namespace

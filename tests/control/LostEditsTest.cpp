// Edits that are open when the connection ends. Their user is told once that they were not written.

#include "tests/control/Desk.h"

#include "tests/control/Places.h"
#include "tests/support/RecordingControl.h"

using namespace testing;
using namespace Places;

namespace
{
constexpr wchar_t StickSlipLimit[] = L"Stick-slip limit";
// The two texts share no common phrase that would satisfy both matchers: this one stands for edits
// that were not ordered, Check for an apply whose outcome is open.
constexpr char EnterAgain[] = "your changes were not written";
constexpr char Check[] = "your changes may not have been written";

using LostEdits = CControlTest;

TEST_F(LostEdits, AreToldOnceUnlessTheyAreOrdered)
{
    // Filled anew in each case after the page is read. The lambdas hold it by reference, so
    // editToAndFro enters the value of its own case although the table is built before.
    std::wstring present;
    const auto enter = [&](const wchar_t* text) { EXPECT_TRUE(screen->Enter(StickSlipLimit, text)); };
    const auto edit = [&] { enter(L"2"); };
    const auto mistype = [&] { enter(L"9,5"); };
    const auto paste = [&]  // with the mouse, so that no key tells of it
    {
        SetFocus(screen->FindInput(StickSlipLimit));
        // Selects the whole text, so that the next message replaces it instead of inserting the 2
        // beside the old digits.
        SendMessageW(GetFocus(), EM_SETSEL, 0, -1);
        SendMessageW(GetFocus(), EM_REPLACESEL, TRUE, reinterpret_cast<LPARAM>(L"2"));
    };
    const auto editAndStartProcedure = [&] { edit(), screen->Proceed(ClearCount); };
    const auto editToAndFro = [&] { edit(), enter(present.c_str()); };
    // The bus is occupied before the press, so the apply is still waiting when the connection
    // ends.
    const auto order = [&] { edit(), OccupyBus(), screen->Press(ActionApply); };

    const auto disconnect = [&] { frame.Disconnect(); };
    const auto disconnectAndClose = [&] { frame.Disconnect(), screen->Close(); };
    const auto breakOff = [&] { BreakConnection(*screen); };
    struct Case
    {
        const char* name;
        std::function<void()> work;
        std::function<void()> end;
        Matcher<std::vector<std::string>> messages;
    };
    // Each row pairs an edit with a way to end the connection. ElementsAre demands exactly one
    // dialog, and only a value entered back to what was present brings none.
    const Case cases[] = {
        {"the frame disconnects", edit,                  disconnect,         ElementsAre(HasSubstr(EnterAgain))},
        {"and closes the window", edit,                  disconnectAndClose, ElementsAre(HasSubstr(EnterAgain))},
        {"a refused text",        mistype,               breakOff,           ElementsAre(HasSubstr(EnterAgain))},
        {"pasted",                paste,                 breakOff,           ElementsAre(HasSubstr(EnterAgain))},
        {"below a procedure",     editAndStartProcedure, breakOff,           ElementsAre(HasSubstr(EnterAgain))},
        {"entered back",          editToAndFro,          breakOff,           IsEmpty()                         },
        {"ordered",               order,                 breakOff,           ElementsAre(HasSubstr(Check))     },
    };
    for (const Case& c : cases)
    {
        SCOPED_TRACE(c.name);
        frame.Close();
        GoOnline().Visit(StickSlip);
        present = screen->Read(StickSlipLimit);
        c.work();
        c.end();
        screen->Settle();
        EXPECT_THAT(GetDialogs(), c.messages);
        // Empties the record, since the next case again counts from zero dialogs.
        frame.TakeCalls();
    }
    // Covers all cases together: even the ordered edit, whose message leaves the outcome open, has
    // not reached the positioner.
    EXPECT_THAT(positioner.TakeWrites(), IsEmpty());
}

TEST_F(LostEdits, AreToldByTheWindowInWhichTheyWereMade)
{
    GoOnline().Visit(ShutOff);
    EXPECT_TRUE(screen->Enter(Limit, L"70000"));
    CScreen other(frame);
    SettleWith(other);
    other.Visit(ShutOff);
    // The edit shows in both windows, so either could report it. The single dialog expected below
    // proves that they do not both do so.
    EXPECT_EQ(other.Read(Limit), L"70000");

    BreakConnection(*screen);
    SettleWith(other);
    EXPECT_THAT(GetDialogs(), ElementsAre(HasSubstr(EnterAgain)));
}

// Another window keeps the news of the broken connection from the one that has ordered the apply.
TEST_F(LostEdits, AreNotToldWhenTheDTMHasWrittenOrReportedThem)
{
    // First the connection merely ends and the DTM still writes the apply: no message, one write.
    // Then the frame disconnects: one message, no write.
    for (const bool disconnects : {false, true})
    {
        SCOPED_TRACE(disconnects);
        // The first pass leaves 70000 in the positioner. Without the reset, the second pass would
        // enter the present value and have nothing to apply.
        positioner.SetNumber(LimitObject, 50000);
        Create();
        Connect();
        const CRecordingControl::CPointer slow;
        frame.OpenControl(slow, Bench::WriteFunctionCall(Bench::OnlineParameterization));
        OpenControl().Settle();
        screen->Visit(ShutOff);
        EXPECT_TRUE(screen->Enter(Limit, L"70000"));
        OccupyBus();
        EXPECT_TRUE(screen->Press(ActionApply));
        slow->onUpdate = [&](const CRecordingControl::Update&)
        {
            slow->onUpdate = nullptr;
            if (disconnects) Ask(frame.GetDtm(), &IDtm::PrepareToReleaseCommunication);
            parent.EndConnections();
            parent.Resume();
            if (disconnects)
                frame.Disconnect();
            else
                WaitUntil([&] { return positioner.GetNumber(LimitObject) == 70000; });
        };
        screen->CatchUp();  // both are told something, in either order
        WaitUntil([&] { return !slow->onUpdate; });
        screen->Settle();

        // The news may come as a dialog or through OnErrorMessage. Both are pooled, so that a
        // message given twice by different routes is counted twice.
        std::vector<std::string> messages = GetDialogs();
        for (const Bench::Call& call : frame.GetCalls("OnErrorMessage"))
            messages.push_back(call.arguments[0]);
        EXPECT_THAT(messages, Contains(HasSubstr("written")).Times(disconnects ? 1 : 0));
        EXPECT_THAT(positioner.TakeWrites(), SizeIs(disconnects ? 0 : 1));
        frame.Close();
        frame.TakeCalls();
    }
}

// A missed apply still has its turn, which connects anew. Meanwhile the user enters the value once more.
TEST_F(LostEdits, AreToldAgainWhenTheNextApplyIsMissedToo)
{
    constexpr wchar_t HighCutoff[] = L"High cutoff";
    positioner.SetNumber({1105, 1}, 1);  // out of service
    GoOnline().Visit(Cutoffs);
    EXPECT_TRUE(screen->Enter(HighCutoff, L"98"));
    OccupyBus();
    EXPECT_TRUE(screen->Press(ActionApply));
    parent.HoldAt("FmsRead 1400");  // one of the last that a new connection begins with
    parent.EndConnections();
    WaitUntil([&] { return parent.IsHolding(); });
    screen->CatchUp();
    EXPECT_THAT(GetDialogs(), ElementsAre(HasSubstr(Check)));

    EXPECT_TRUE(screen->Enter(HighCutoff, L"97"));
    OccupyBus();  // between the turns of the two
    EXPECT_TRUE(screen->Press(ActionApply));
    // Set before Resume, else the new connection could run past this read before the hold is in
    // place.
    parent.HoldAt("FmsRead 1135");
    parent.Resume();
    WaitUntil([&] { return parent.IsHolding(); });
    screen->CatchUp();
    EXPECT_FALSE(screen->Offers(ActionCancel)) << "it would take the apply back";

    BreakConnection(*screen);
    screen->Settle();
    // The record still holds the first dialog, so two entries mean that the second missed apply
    // has added exactly one.
    EXPECT_THAT(GetDialogs(), ElementsAre(HasSubstr(Check), HasSubstr(Check)));
    EXPECT_THAT(positioner.TakeWrites(), IsEmpty());
}
}  // namespace

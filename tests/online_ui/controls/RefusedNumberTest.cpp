/*
 * Checks what becomes of a refused number when later data arrives from the DTM. The control may
 * send the number a second time from inside its own update, provided the data holds the same
 * number as an edit. The tests therefore type 95 over 80.00, let it be refused or renamed, and
 * then watch both the events and the text during the next update.
 */
#include "online_ui/controls/FdtNumericControl.h"
#include "tests/online_ui/controls/FieldFixture.h"

using namespace testing;

using RefusedNumber = CFieldTest<CFdtNumericControl>;

TEST_F(RefusedNumber, IsHandedOverAgainOnlyWhereTheDtmHoldsWhatTheFieldShows)
{
    struct Case
    {
        const char* name;
        const wchar_t* typed;
        const wchar_t* data;
        std::vector<std::string> events;
    };
    // The first row sends because 95.00 is the number shown as 95. Each other row breaks one
    // condition: 95e is no complete number, 96.00 is another number, enabled='0' locks the field,
    // and modified='0' says that the DTM holds no edit.
    const Case cases[] = {
        {"new limits",               L"95",  L"value='95.00' modified='1'",             {"generic 17=95"}},
        {"not typed to its end",     L"95e", L"value='95.00' modified='1'",             {}               },
        {"of a second control",      L"95",  L"value='96.00' modified='1'",             {}               },
        {"locked for a read",        L"95",  L"value='95.00' modified='1' enabled='0'", {}               },
        {"the edits were discarded", L"95",  L"value='80.00' modified='0'",             {}               },
    };
    for (const Case& c : cases)
    {
        SCOPED_TRACE(c.name);
        Make();
        Update(L"value='80.00' valueType='EFloat' editFormat='%.2f'");
        RefuseAll();
        Bench::Overwrite(Input(), c.typed);
        Leave();
        // Takes the events of typing and leaving, so that the check below sees just those of the
        // update.
        Events();
        Update(c.data);
        EXPECT_EQ(Events(), c.events);
    }
}

TEST_F(RefusedNumber, IsAnEditLikeOthersOnceItIsAccepted)
{
    Update(L"value='80.00' valueType='EFloat' editFormat='%.2f'");
    RefuseAll();
    Bench::Overwrite(Input(), L"95");
    Leave();
    Update(L"value='95.00' modified='1' semanticError='At most 90'");
    EXPECT_EQ(Shown(), "95");
    EXPECT_TRUE(control->BlocksApply());

    // Replacing the handler ends the refusal. The new one updates the control while its event is
    // still running, and the accepted number then appears in its format, as 95.00.
    controller.onEvent = [&](CUIEventBase&) { Update(L"value='95.00' modified='1'"); };
    Update(L"value='95.00' modified='1' semanticError='It was refused'");
    EXPECT_EQ(Shown(), "95.00");
    EXPECT_EQ(control->GetState(), StateModified);
}

// The DTM does not get it, and goes on holding what was typed before.
TEST_F(RefusedNumber, LeavesTheEditThatTheDtmIsStillNaming)
{
    Update(L"value='80.00' valueType='EFloat' editFormat='%.2f'");
    Bench::Overwrite(Input(), L"");
    controller.onEvent = [&](CUIEventBase& event)
    {
        // Cleared first, or the keys typed on the next line would enter this handler again.
        controller.onEvent = nullptr;
        Bench::Type(L",5");
        dynamic_cast<CSetEvent&>(event).SetOpenEdit(L"09");
    };
    Bench::Type(L"9");
    EXPECT_EQ(Text(control->GetOpenEdit()), "09");
    EXPECT_TRUE(control->BlocksApply());
}

TEST_F(RefusedNumber, MayEndTheControlInsideItsEvent)
{
    Update(L"value='80.00' valueType='EFloat' editFormat='%.2f'");
    RefuseAll();
    Bench::Overwrite(Input(), L"95");
    // The control is deleted while its own update is still on the stack, so that update must not
    // touch a member after the event returns.
    controller.onEvent = [&](CUIEventBase&) { Remove(control); };
    const CCallScope call;
    Update(L"value='95.00' modified='1'");
    EXPECT_EQ(control, nullptr);
}

/*
 * Follows an entered value from the input event to the DTM's working copy and back to the field.
 * Fire sends an event through the controller and returns the reason for a rejection, which the
 * event itself carries. An accepted value is recorded as a "set" call, followed by "request 13"
 * with the same parameter, and the page then gets the new description. The other tests cover what
 * must not be sent, what the field is told on failure, and what may happen inside a call, such as
 * an apply or the closing of the control.
 */
#include "framework/foundation/XMLUtilities.h"
#include "tests/online_ui/edit/EditModelFixture.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace
{
const EventSource Field = {.viewId = CEditBench::PageId, .tag = L"17"};
const CChoice Third = {L"Third", L"3"};
const CChoice NoChoice = {L"", L"0", true};

struct EditValues : testing::Test, CEditBench
{
    void SetUp() override { Open(); }

    // The reason of its rejection, or nothing.
    std::string Fire(CUIEventBase&& event)
    {
        // The event is handled before FireEvent returns, so its error text can be read right away.
        controller.FireEvent(event);
        return Text(event.GetErrorText());
    }
};
}  // namespace

TEST_F(EditValues, EachKindOfControlPutsItsValueIntoTheWorkingCopy)
{
    // A value that was taken leaves exactly two calls and one new description for the page. The
    // exchange empties the page's data, so the next kind of control starts from nothing.
    const auto expect = [&](CUIEventBase&& event, const char* call)
    {
        EXPECT_EQ(Fire(std::move(event)), "");
        EXPECT_THAT(TakeCalls(), ElementsAre(call, "request 13 17"));
        EXPECT_THAT(std::exchange(View().data, {}), ElementsAre("<ControlData tag='17'/>"));
    };
    View().data.clear();
    expect(CTextDataSetEventImpl(Field, L"-1.50", true), "set 17=-1.50");
    expect(CTextDataSetEventImpl(Field, L"", true), "set 17=");
    expect(CGenericSetEventImpl(Field, L"2024-02-29", true), "set 17=2024-02-29");
    // All 32 bits set must arrive as the unsigned number 4294967295 and not as -1.
    expect(CBitEnumSetEventImpl(Field, 0xFFFFFFFF, true), "set 17=4294967295");
    expect(COptionSetEventImpl(Field, Third), "set 17=3");
    // The choice's own tag 3 is sent, not its index 7 in the box.
    expect(CComboBoxSetEventImpl(Field, Third, 7), "set 17=3");
    // The input comes from the header, but expect looks at the page's data: the page has to follow
    // there too.
    expect(CComboBoxSetEventImpl({.viewId = IdentificationViewId, .tag = L"17"}, Third, 7), "set 17=3");
}

TEST_F(EditValues, WhatIsNoValueOfAParameterIsNotSent)
{
    EXPECT_EQ(Fire(CTextDataSetEventImpl(Field, L"1x", false)), "");
    EXPECT_EQ(Fire(CGenericSetEventImpl(Field, L"1x", false)), "");
    EXPECT_EQ(Fire(CBitEnumSetEventImpl(Field, 5, false)), "");
    EXPECT_EQ(Fire(COptionSetEventImpl(Field, NoChoice)), "");
    EXPECT_EQ(Fire(CComboBoxSetEventImpl({.viewId = IdentificationViewId, .tag = L"17846391"}, NoChoice, -1)),
              "");
    // A tag has to be a decimal number throughout. Reading just the start would turn "17ab" into
    // parameter 17, and "-17" must not end up as a large unsigned number.
    for (const wchar_t* tag : {L"", L"17ab", L"-17"})
        EXPECT_EQ(Fire(CTextDataSetEventImpl({.viewId = PageId, .tag = tag}, L"1", true)), "");
    EXPECT_THAT(TakeCalls(), IsEmpty());
}

TEST_F(EditValues, ARefusalGoesBackToTheField)
{
    dtm.refusal = L"At most 100";
    EXPECT_EQ(Fire(CTextDataSetEventImpl(Field, L"150", true)), "At most 100");
    // No "request 13" follows, as the refused value has changed nothing in the working copy.
    EXPECT_THAT(TakeCalls(), ElementsAre("set 17=150"));
}

TEST_F(EditValues, AValueThatDoesNotArriveDoesNotLookAccepted)
{
    // Unlike a refusal, the failed call brings no reason, so the field gets the control's general
    // text. An empty one would look like success.
    dtm.failing = {"set 17=15"};
    EXPECT_EQ(Fire(CTextDataSetEventImpl(Field, L"15", true)), "<ONLINEUI_VALUE_NOT_TAKEN>");
    EXPECT_THAT(TakeCalls(), ElementsAre("set 17=15"));
}

TEST_F(EditValues, AKeystrokeDoesNotSlipIntoAnApplyThatWaits)
{
    View().isModified = true;
    Press(ActionApply);
    // The apply has been ordered but not finished. A value set now could be written along with it,
    // so the input is rejected before any "set" call.
    EXPECT_EQ(Fire(CTextDataSetEventImpl(Field, L"1", true)), "<ONLINEUI_VALUE_NOT_TAKEN>");
    EXPECT_THAT(TakeDecisions(), ElementsAre("request 2"));

    Notify(UINotifyApplyFinished);
    EXPECT_EQ(Fire(CTextDataSetEventImpl(Field, L"15", true)), "");
    EXPECT_THAT(TakeCalls({"set"}), ElementsAre("set 17=15"));
}

TEST_F(EditValues, AnInvalidPageIsNeverApplied)
{
    View().isModified = View().isInvalid = true;
    Press(ActionApply);
    Press(ActionOk);
    EXPECT_THAT(TakeDecisions(), IsEmpty());
}

TEST_F(EditValues, ADirectWriteCarriesItsTextUnchanged)
{
    // Quotes, angle brackets and the ampersand would break the request's XML if they were not
    // escaped, %s would suffer in a format string, and blanks or an empty text could get lost.
    for (const wchar_t* value : {L"a'b\"c&d<e>%s", L" 3 ", L""})
    {
        Fire(CTextDataSetEventImpl({.viewId = PageId, .tag = L"0017846391", .isDirectWrite = true}, value,
                                   true));
        const Calls calls = TakeCalls();
        ASSERT_THAT(calls, ElementsAre(testing::StartsWith("request 15 ")));

        // The rest of the call is parsed instead of compared as text, so the test does not depend
        // on the way the characters are escaped. Leading zeros in the tag vanish, as 0017846391 is
        // read as a number.
        const IXMLDOMNodePtr request =
            SelectNode(LoadXml(calls[0].c_str() + strlen("request 15 ")), L"/ApplyData");
        EXPECT_EQ(Text(ReadAttribute(request, L"parameterId", L"none")), "17846391");
        // The default "none" tells a missing attribute from an empty one, which matters for the
        // last value.
        EXPECT_EQ(Text(ReadAttribute(request, L"newValue", L"none")), Text(value));
    }
}

TEST_F(EditValues, AnEditActionRunsAsAMethodAndStartsNoSecond)
{
    dtm.runsEditActions = true;
    Fire(CTextDataSetEventImpl(Field, L"1", true));
    EXPECT_TRUE(model.IsMethodRunning());

    Fire(CTextDataSetEventImpl(Field, L"12", true));
    // While the method runs, the second value is still set, but no second "request 13 17" may
    // follow.
    EXPECT_THAT(TakeDecisions(), ElementsAre("set 17=1", "request 13 17", "set 17=12"));
}

TEST_F(EditValues, AnApplyInsideTwoInputsWritesBoth)
{
    const EventSource other = {.viewId = PageId, .tag = L"18"};
    for (const long id : {17, 18})
        dtm.descriptions[id] = L"<ControlData tag='" + CConversions::long_to_bstr(id) + L"' modified='1'/>";
    // The hook acts while the set of 17 has not returned. The apply pressed there must list 17,
    // whose input is still under way, as well as 18, whose input has just ended inside it.
    dtm.onCall = [&](const std::string& call)
    {
        if (call != "set 17=3") return;
        dtm.onCall = nullptr;
        Fire(COptionSetEventImpl(other, Third));
        Fire(CTextDataSetEventImpl(Field, L"3x", false));  // the DTM goes on with what it has
        Press(ActionApply);
    };
    Fire(COptionSetEventImpl(Field, Third));
    EXPECT_THAT(Text(dtm.listedEdits),
                testing::AllOf(testing::HasSubstr("tag=\"17\""), testing::HasSubstr("tag=\"18\"")));
}

TEST_F(EditValues, NothingFollowsOnceTheFrameHasClosedTheControl)
{
    dtm.onCall = [&](const std::string& call)
    {
        if (call != "set 17=1") return;
        // Closes the control from inside the set call and clears the record. Once the call
        // returns, the usual "request 13 17" would need a model and views that have been shut
        // down.
        model.Shutdown();
        controller.LoseWindows();
        TakeCalls();
    };
    Fire(CTextDataSetEventImpl(Field, L"1", true));
    // The timer handlers are called directly, as for a message that was already waiting when the
    // control closed.
    model.OnTimer(TimerCyclicRead);
    model.OnTimer(TimerClearStatus);
    EXPECT_THAT(TakeCalls(), IsEmpty());
}

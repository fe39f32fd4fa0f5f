// Two user interfaces on one DTM: what each of them has edited, applies and cancels.

#include "framework/foundation/FunctionId.h"
#include "framework/foundation/LanguageSupport.h"
#include "framework/foundation/TextFormatter.h"
#include "framework/foundation/XMLLoader.h"
#include "framework/foundation/XMLUtilities.h"
#include "tests/framework/core/OnlineTest.h"

using namespace Ids;
using namespace testing;

namespace
{
using Texts = std::vector<std::string>;
using Edits = std::vector<std::pair<ParameterID, const wchar_t*>>;

constexpr wchar_t OutOfService[] = L"1";
// A write as the positioner records it: the index, then the data in hex. 42B40000 is 90 as a
// 32-bit float, 1.40625 * 2^6.
constexpr char HighOf90[] = "1514 42B40000";
constexpr char StrategyOf7[] = "1503 0007";

// One user interface: its control, the id under which the frame has opened it, and the updates it
// has heard since the list was last emptied.
struct View
{
    CRecordingControl::CPointer control;
    _bstr_t invokeId;
    Texts heard;
};

// Both are open, and the device is online.
class SharedEdits : public COnlineTest
{
protected:
    void SetUp() override
    {
        Create();
        Connect();
        GoOnline();
        for (View* const view : {&first, &second}) Open(*view);  // after all that the first read tells
        Forget();
    }

    void TearDown() override { frame.Close(); }  // while the views can hear it

    void Open(View& view)
    {
        const auto hear = [&view](const CRecordingControl::Update& update)
        {
            // An entry is the number of the update and, if there is one, its text after a space,
            // such as "100 1514". UINotifyDTMInfo is left out so that tests can compare whole
            // lists.
            if (update.id != UINotifyDTMInfo)
                view.heard.push_back(std::to_string(update.id) +
                                     (update.text.empty() ? "" : " " + update.text));
        };
        view.control->progId = OnlineControlProgId;
        // Set before the control is opened, so that updates sent during the opening are recorded
        // too.
        view.control->onUpdate = hear;
        view.invokeId = frame.OpenControl(view.control, Bench::WriteFunctionCall(3));
    }
    Texts Hear(View& view)
    {
        // Sends a marker to this view and waits for it, so that updates sent earlier are in the
        // list by then. std::erase takes the marker out again, and its count ends the wait.
        core->GetUIManager().NotifyControl(view.invokeId, UINotifyNothing, L"last");
        const std::string last = std::to_string(UINotifyNothing) + " last";
        WaitUntil([&] { return std::erase(view.heard, last) != 0; });
        return std::exchange(view.heard, {});
    }
    void Forget()
    {
        // Hear rather than a plain clear, so that updates still on their way are gone as well.
        for (View* const view : {&first, &second}) Hear(*view);
        frame.TakeCalls();
        positioner.TakeWrites();
    }

    // Gives the reason of a refusal.
    std::string Enter(ParameterID id, const wchar_t* text)
    {
        // An edit is entered for the DTM and not for a view: only the later order carries an
        // invoke id. An accepted text gives an empty reason.
        return Text(Fetch(frame.GetDtm(), &IParameterAccess::SetEngineeringValue, long(UIModeOnline),
                          long(id), _bstr_t(text)));
    }
    void Enter(const Edits& edits)
    {
        for (const auto& [id, text] : edits) EXPECT_EQ(Enter(id, text), "");
    }
    bool Order(Type type, const View& view, const Edits& edits)
    {
        // Only the ids go into the list, never the texts. So the order means whatever is open
        // under an id when it is taken, and tests may pass any text, even an empty one.
        std::string list = "<ListOfControls invokeId='" + Text(view.invokeId) + "'>";
        for (const auto& [id, text] : edits) list += "<Control tag='" + std::to_string(id) + "'/>";
        return Request(type, (list + "</ListOfControls>").c_str());
    }
    // As the DTM's description of the open edit names it.
    std::string Name(ParameterID id)
    {
        // Must be asked for right after entering, because a later text for the same parameter gets
        // a name of its own.
        long kind = 0;
        const _bstr_t description = Fetch(frame.GetDtm(), &IParameterAccess::GetParameterDescription,
                                          long(UIModeOnline), long(id), &kind);
        return Text(CXMLUtilities::GetNodeValue(LoadXml(description), L"//@edit", false));
    }
    using Names = std::map<ParameterID, std::string>;
    // Unlike Order, says which of several texts entered for a parameter the view means. With
    // areOthers the view declares that it has only shown the edit and not entered it.
    bool OrderNamed(Type type, const View& view, const Names& names, bool areOthers = false)
    {
        std::string list = "<ListOfControls invokeId='" + Text(view.invokeId) + "'>";
        for (const auto& [id, name] : names)
            list += "<Control tag='" + std::to_string(id) + "' edit='" + name + "'" +
                    (areOthers ? " isOthers='1'/>" : "/>");
        return Request(type, (list + "</ListOfControls>").c_str());
    }
    void ApplyNamed(View& view, const Names& names)
    {
        // Cleared before the order, so that WaitForEnd cannot be satisfied by the end of an
        // earlier apply.
        view.heard.clear();
        EXPECT_TRUE(OrderNamed(Type::Apply, view, names));
        WaitForEnd(view);
    }
    void Apply(View& view, const Edits& edits)
    {
        view.heard.clear();
        EXPECT_TRUE(Order(Type::Apply, view, edits));
        WaitForEnd(view);
    }
    void WaitForEnd(const View& view)
    {
        // Only counts the entry and leaves it in the list, so that a test can still find it with
        // Hear.
        WaitUntil([&] { return std::ranges::count(view.heard, EndOf(view)); });
    }
    // The end of an apply carries the id of the view that ordered it. The other view hears it too,
    // so a test can wait for it at either.
    static std::string EndOf(const View& view) { return "1701 " + Text(view.invokeId); }
    // All later requests wait until the bus resumes.
    void Occupy()
    {
        // The hold has to be set before the request that runs into it. Waiting until the read
        // really hangs makes sure that requests made afterwards stay in the queue.
        parent.HoldAt("FmsRead 1504");
        EXPECT_TRUE(Request(Type::ReadItem, std::to_string(DIAG::ALERT_KEY).c_str()));
        WaitUntil([&] { return parent.IsHolding(); });
    }
    // Each view has ordered its own, and both applies wait.
    void OrderBoth(const Edits& ofFirst, const Edits& ofSecond)
    {
        Enter(ofFirst);
        Enter(ofSecond);
        // The caller has to resume the bus; until then neither apply can write.
        Forget();
        Occupy();
        EXPECT_TRUE(Order(Type::Apply, first, ofFirst));
        EXPECT_TRUE(Order(Type::Apply, second, ofSecond));
    }

    Matcher<const std::string&> NotWritten(ParameterID id, const wchar_t* reasonKey)
    {
        // Builds the message from the language texts and the parameter's own label, so that the
        // check does not depend on the wording.
        return Text(
            FormatText(GetLanguageText(L"ERROR_WRITING_PARAM"), {Item(OnlineDataSet, id).GetFullLabel()}) +
            L" " + GetLanguageText(reasonKey));
    }
    Texts TakeErrors()
    {
        Texts errors;
        for (const Bench::Call& call : frame.GetCalls("OnErrorMessage"))
            errors.push_back(call.arguments.at(0));
        // Empties the whole record of the frame and not just the errors, so other calls have to be
        // looked at before.
        frame.TakeCalls();
        return errors;
    }
    std::string Value(ParameterID id) { return Text(Item(OnlineDataSet, id).GetEngineeringValue()); }
    std::vector<ParameterID> GetOpenEdits()
    {
        // Reads the one data set that both views share, so the edits are listed whoever has
        // entered them.
        return core->GetDeviceModel().GetParameters().Get(OnlineDataSet)->GetModifiedParameterIds();
    }

    View first;
    View second;
};

std::string Shows(ParameterID id)
{
    return "100 " + std::to_string(id);
}

TEST_F(SharedEdits, AnApplyWritesWhatItsViewNamesAndLeavesTheRestOpen)
{
    const Edits own = {
        {DIAG::TEMP_THRESHOLD_HI, L"90"}
    };
    const Edits others = {
        {DIAG::STRATEGY,            L"7"},
        {AOTB::FLOW_CHARACTERISTIC, L"3"}
    };
    Enter(others);
    Enter(own);
    Forget();
    Apply(second, own);
    EXPECT_THAT(positioner.TakeWrites(), ElementsAre(HighOf90));
    EXPECT_THAT(ReadAuditTrail(), ElementsAre("TEMP_THRESHOLD_HI 80.00 > 90.00"));
    EXPECT_THAT(GetOpenEdits(), UnorderedElementsAre(DIAG::STRATEGY, AOTB::FLOW_CHARACTERISTIC));
    EXPECT_THAT(Hear(second), AllOf(Contains("1700 1"), Contains("1702 1"), Contains(EndOf(second))));
    EXPECT_THAT(Hear(first), ElementsAre(EndOf(second))) << "no progress, and no page is built anew";

    frame.TakeCalls();
    // The text is not sent. That 7 is written shows that the edit entered at the beginning has
    // stayed open through the other view's apply.
    Apply(first, {
                     {DIAG::STRATEGY, L""}
    });
    EXPECT_THAT(positioner.TakeWrites(), ElementsAre(StrategyOf7));
    EXPECT_THAT(ReadAuditTrail(), ElementsAre(StartsWith("Diagnostics: Strategy")));

    // An empty list names nothing and writes nothing, whereas the request without a list below
    // takes everything that is open.
    Apply(first, {});
    EXPECT_THAT(positioner.TakeWrites(), IsEmpty());
    first.heard.clear();
    EXPECT_TRUE(Request(Type::Apply));  // everybody's
    // Ordered without a view, so the end carries no invoke id.
    WaitUntil([&] { return std::ranges::count(first.heard, "1701"); });
    EXPECT_THAT(GetOpenEdits(), IsEmpty());
}

// Nobody knows whether the other will be applied.
TEST_F(SharedEdits, NoValueIsWrittenThatOnlyAnOpenEditAllows)
{
    // In each case the open edit is what makes the other one acceptable when it is entered. For
    // example, 120 as the low threshold fits below an entered 150, but not below the 80 that the
    // device still has, so applying it alone must be refused.
    const struct
    {
        const char* name;
        Edits open;
        Edits applied;
        const wchar_t* reasonKey;
    } cases[] = {
        {"beyond its limits",
         {{DIAG::TEMP_THRESHOLD_HI, L"150"}},
         {{DIAG::TEMP_THRESHOLD_LO, L"120"}},
         L"ERROR_WRITING_BEYOND_LIMITS"                                                                       },
        {"locked",
         {{AOTB::MODE_BLK_TARGET, OutOfService}},
         {{AOTB::VALVE_ACTION, L"1"}},
         L"ERROR_WRITING_LOCKED"                                                                              },
        {"hidden",            {{AOTB::ACTUATOR_SIZE, L"0"}}, {{AOTB::P, L"3"}}, L"ERROR_WRITING_BEYOND_LIMITS"},
    };
    for (const auto& c : cases)
    {
        SCOPED_TRACE(c.name);
        Enter(c.open);
        Enter(c.applied);
        Apply(second, c.applied);
        EXPECT_THAT(positioner.TakeWrites(), IsEmpty());
        EXPECT_THAT(TakeErrors(), ElementsAre(NotWritten(c.applied[0].first, c.reasonKey)));
        // The refused edit ends with its apply, while the one that was not ordered stays open.
        EXPECT_THAT(GetOpenEdits(), ElementsAre(c.open[0].first));
        // Without a list this drops what is still open, so that the next case starts from the
        // values of the device.
        Request(Type::Cancel);
        Forget();
    }
}

TEST_F(SharedEdits, AnApplyWritesTheTextThatItsViewHasShown)
{
    constexpr ParameterID High = DIAG::TEMP_THRESHOLD_HI;
    // Enters a text and takes its name at once, as a view would do that shows it.
    const auto type = [&](const wchar_t* text)
    {
        EXPECT_EQ(Enter(High, text), "");
        return Names{
            {High, Name(High)}
        };
    };
    const Names ofFirst = type(L"90");
    type(L"7");  // on the way to 70, in the second view
    // The parameter holds 7 by now, but the order names the 90, and that is what has to be
    // written.
    ApplyNamed(first, ofFirst);
    EXPECT_THAT(positioner.TakeWrites(), ElementsAre(HighOf90));
    EXPECT_EQ(Value(High), "7.00") << "It stays open";
    EXPECT_THAT(ReadAuditTrail(), ElementsAre("TEMP_THRESHOLD_HI 80.00 > 90.00"));

    // Two orders wait: each writes its own, in their order.
    const Names ofSecond = type(L"70");
    const Names later = type(L"85");
    frame.TakeCalls();
    Occupy();
    EXPECT_TRUE(OrderNamed(Type::Apply, second, ofSecond));
    EXPECT_TRUE(OrderNamed(Type::Apply, first, later));
    first.heard.clear();
    parent.Resume();
    // Waiting for the first view is enough, since its order stands last in the queue.
    WaitForEnd(first);
    // 428C0000 is 70 and 42AA0000 is 85. The order given first is written first, although 85 was
    // already entered by then.
    EXPECT_THAT(positioner.TakeWrites(), ElementsAre("1514 428C0000", "1514 42AA0000"));
    EXPECT_THAT(GetOpenEdits(), IsEmpty());
    EXPECT_THAT(ReadAuditTrail(),
                ElementsAre("TEMP_THRESHOLD_HI 90.00 > 70.00", "TEMP_THRESHOLD_HI 70.00 > 85.00"));
    EXPECT_THAT(TakeErrors(), IsEmpty());
}

// The second view has only shown it.
TEST_F(SharedEdits, AnApplyWritesAnothersNumberOnlyWhileNobodyTypesOn)
{
    constexpr ParameterID High = DIAG::TEMP_THRESHOLD_HI;
    constexpr char HighOf7[] = "1514 40E00000";
    const Edits high = {
        {High, L""}
    };
    const auto nothing = [] {};
    const auto typeOn = [&] { Enter(High, L"70"); };
    // What counts is whether anybody has touched the edit since it was shown, not which value came
    // out. Even the refused "7,5", a return to the device's 80 or a cancel after typing on forbids
    // the write.
    const struct
    {
        const char* name;
        // Runs after the name has been taken but before the order; inQueue runs when the order
        // already waits behind the held read.
        std::function<void()> beforeOrder;
        std::function<void()> inQueue;
        bool isWritten;
    } cases[] = {
        {"whole",                      nothing, nothing,                      true },
        {"typed on before the order",  typeOn,  nothing,                      false},
        {"typed on in the queue",      nothing, typeOn,                       false},
        {"typed back to the device's", nothing, [&] { Enter(High, L"80"); },  false},
        {"refused after it",           nothing, [&] { Enter(High, L"7,5"); }, false},
        {"typed on, and then dropped", nothing,
         [&]
         {
             typeOn();
             Order(Type::Cancel, first, high);
         },                                                                   false},
    };
    for (const auto& c : cases)
    {
        SCOPED_TRACE(c.name);
        Enter(High, L"7");
        const Names shown = {
            {High, Name(High)}
        };
        c.beforeOrder();
        Forget();
        Occupy();
        EXPECT_TRUE(OrderNamed(Type::Apply, second, shown, true));
        c.inQueue();
        second.heard.clear();
        parent.Resume();
        WaitForEnd(second);
        // The flag serves as the length of the list: one HighOf7 when it is written, none
        // otherwise.
        EXPECT_THAT(positioner.TakeWrites(), ElementsAreArray(Texts(c.isWritten, HighOf7)));
        const Texts errors = TakeErrors();
        if (c.isWritten)
            EXPECT_THAT(errors, IsEmpty());
        else
            EXPECT_THAT(errors, ElementsAre(NotWritten(High, L"ERROR_WRITING_CHANGED")));
        // Brings the device back to 80 if the case has written 7, so that the cases begin alike.
        Enter(High, L"80");
        Apply(first, high);
    }
}

TEST_F(SharedEdits, NoNumberIsWrittenInAUnitThatAnotherHasChosenAnew)
{
    const Edits edits = {
        {AO::PV_SCALE_UNITS_INDEX, L"1010"},
        {AO::SP_LO_LIM,            L"5"   }
    };
    Enter(edits);
    Names shown;
    for (const auto& [id, text] : edits) shown[id] = Name(id);
    Forget();
    Occupy();
    EXPECT_TRUE(OrderNamed(Type::Apply, second, shown, true));
    // Comes while the order waits. The unit is refused because it was typed on, and the limit
    // along with it, because its 5 was meant in unit 1010.
    Enter(AO::PV_SCALE_UNITS_INDEX, L"1013");
    parent.Resume();
    WaitForEnd(second);
    EXPECT_THAT(positioner.TakeWrites(), IsEmpty());
    EXPECT_THAT(TakeErrors(),
                UnorderedElementsAre(NotWritten(AO::PV_SCALE_UNITS_INDEX, L"ERROR_WRITING_CHANGED"),
                                     NotWritten(AO::SP_LO_LIM, L"ERROR_WRITING_SCALE")));
    EXPECT_THAT(GetOpenEdits(), Contains(AO::PV_SCALE_UNITS_INDEX));
}

// The second has seen the tick of the first.
TEST_F(SharedEdits, AnApplyWritesTheTicksThatItsViewHasShownAndLeavesThoseOfAnotherTool)
{
    constexpr Bench::Item Options = {1214};
    // The device has 0x602 and the DTM believes 0x202. The first view enters 578, 0x242, and so
    // adds 0x40; the write keeps the foreign 0x400 and sends 0x642, with its bits in reverse order
    // 4260. Then 522, 0x20A, takes 0x40 back and adds 0x08: 0x60A, sent as 5060. With 586, 0x24A,
    // the second view keeps 0x40, so 0x64A, sent as 5260, carries that tick even though the first
    // write has failed.
    const struct
    {
        const char* name;
        const char* fault;
        const wchar_t* ticks;
        Texts writes;
    } cases[] = {
        {"takes it back",                "",                           L"522", {"1214 4260", "1214 5060"}},
        {"adds one to it, and it fails", "ServiceError FmsWrite 1214", L"586", {"1214 5260"}             },
    };
    for (const auto& c : cases)
    {
        SCOPED_TRACE(c.name);
        positioner.SetNumber(Options, 0x202);
        // Makes the DTM know 0x202 before the device is changed behind its back.
        EXPECT_TRUE(Request(Type::ReadItem, std::to_string(AO::IO_OPTS).c_str()));
        WaitForWorker();
        positioner.SetNumber(Options, 0x602);  // by another tool
        Forget();
        Occupy();
        for (const auto& [view, ticks] : {
                 std::pair(&first, L"578"), {&second, c.ticks}
        })
        {
            EXPECT_EQ(Enter(AO::IO_OPTS, ticks), "");
            EXPECT_TRUE(OrderNamed(Type::Apply, *view,
                                   {
                                       {AO::IO_OPTS, Name(AO::IO_OPTS)}
            }));
        }
        if (*c.fault) parent.Inject(c.fault, 1);
        second.heard.clear();
        parent.Resume();
        WaitForEnd(second);
        EXPECT_EQ(positioner.TakeWrites(), c.writes);
    }
}

TEST_F(SharedEdits, WhatWasDroppedIsNotWrittenForAViewThatStillShowsIt)
{
    constexpr ParameterID High = DIAG::TEMP_THRESHOLD_HI;
    const Edits high = {
        {High, L"90"}
    };
    Enter(high);
    const Names ofFirst = {
        {High, Name(High)}
    };
    Enter(High, L"7");
    Forget();
    Order(Type::Cancel, second, high);
    // Names both texts that were entered, each as its float lies in memory with the lowest byte
    // first: 42B40000 for 90 becomes 0000B442, and 40E00000 for 7 becomes 0000E040.
    const std::string notice =
        "111 <ControlData tag=\"" + std::to_string(High) + "\" dropped=\"0000B442 0000E040\"/>";
    EXPECT_THAT(Hear(first), IsSupersetOf({notice, Shows(High)}));
    // The name of the 90 is still known to the view, but the cancel has ended the edit with both
    // its texts.
    ApplyNamed(first, ofFirst);
    EXPECT_THAT(positioner.TakeWrites(), IsEmpty());
    EXPECT_THAT(TakeErrors(), ElementsAre(NotWritten(High, L"ERROR_WRITING_CHANGED")));
}

// The edits of others are away for each check, not only for the first.
TEST_F(SharedEdits, AModeThatIsNotAppliedYetLocksNothing)
{
    constexpr wchar_t Automatic[] = L"16";
    const Edits action = {
        {AOTB::VALVE_ACTION, L"1"}
    };
    // Puts the device itself out of service, which is what allows the valve action to be written.
    SetMode([&] { EXPECT_TRUE(Request(Type::ConfirmMode, OutOfService)); });
    Enter(action);
    // If this open edit counted, it would lock the valve action. It is the reverse of the locked
    // case above: a mode that is only entered neither allows nor forbids anything.
    Enter(AOTB::MODE_BLK_TARGET, Automatic);
    Forget();
    Apply(first, action);
    EXPECT_THAT(positioner.TakeWrites(), SizeIs(1));
    EXPECT_THAT(TakeErrors(), IsEmpty());
    EXPECT_THAT(GetOpenEdits(), ElementsAre(AOTB::MODE_BLK_TARGET));
}

TEST_F(SharedEdits, ANumberIsWrittenInTheUnitBesideWhichItWasShown)
{
    const Edits unit = {
        {AO::PV_SCALE_UNITS_INDEX, L"1010"}
    };
    const Edits limit = {
        {AO::SP_LO_LIM, L"5"}
    };
    const Edits both = {limit[0], unit[0]};
    Enter(unit);
    Enter(limit);
    // The 5 was entered beside the new unit, which this order does not name. Writing it would set
    // 5 in the old unit.
    Apply(first, limit);
    EXPECT_THAT(positioner.TakeWrites(), IsEmpty());
    EXPECT_THAT(TakeErrors(), ElementsAre(NotWritten(AO::SP_LO_LIM, L"ERROR_WRITING_SCALE_OPEN")));
    EXPECT_THAT(GetOpenEdits(), ElementsAre(AO::PV_SCALE_UNITS_INDEX));

    Enter(limit);
    // Lets the unit's write fail once. The limit must then stay unwritten too, although it was
    // ordered together with its unit.
    parent.Inject("ServiceError FmsWrite 1211", 1);
    Apply(first, both);
    EXPECT_THAT(positioner.TakeWrites(), IsEmpty());
    EXPECT_THAT(TakeErrors(), Contains(NotWritten(AO::SP_LO_LIM, L"ERROR_WRITING_SCALE")));

    Enter(both);
    Apply(first, both);
    // The unit goes first although the list names it last, because the device takes the number in
    // the unit it has at that moment. 40A00000 is 5.
    EXPECT_THAT(positioner.TakeWrites(), ElementsAre(StartsWith("1211"), "1221 40A00000"));
    EXPECT_THAT(TakeErrors(), IsEmpty());

    // Another tool changes the unit while the page is open.
    constexpr Bench::Item Unit = {1211, 3};
    Enter(AO::SP_LO_LIM, L"6");
    // Changes the unit after the number has been entered, so the DTM can only notice it by asking
    // the device before it writes.
    positioner.Set(Unit, {0x05, 0x3E});
    Apply(first, limit);
    EXPECT_THAT(positioner.TakeWrites(), IsEmpty());
    EXPECT_THAT(TakeErrors(), ElementsAre(NotWritten(AO::SP_LO_LIM, L"ERROR_WRITING_CHANGED")));
}

TEST_F(SharedEdits, ANumberIsWrittenInItsUnitAlsoWhenThatCouldNotBeReadSince)
{
    constexpr Bench::Item Unit = {1211, 3};
    const Edits limit = {
        {AO::SP_LO_LIM, L"6"}
    };
    core->GetDeviceModel().GetCommunicationService().ReadParameter(AO::SP_LO_LIM);
    // Marks the unit as not read before the number is entered. The unit known until then must
    // still count as the one beside which the 6 was shown.
    Item(OnlineDataSet, AO::PV_SCALE_UNITS_INDEX).SetUnread(true);
    Enter(limit);
    // 0x03F2 is 1010, the unit as another tool would set it.
    positioner.Set(Unit, {0x03, 0xF2});
    Apply(first, limit);
    EXPECT_THAT(positioner.TakeWrites(), IsEmpty());
    EXPECT_THAT(TakeErrors(), ElementsAre(NotWritten(AO::SP_LO_LIM, L"ERROR_WRITING_CHANGED")));
}

TEST_F(SharedEdits, ADeviceThatConvertsGetsTheNumberInTheNewUnit)
{
    constexpr Bench::Item ValueAt100Percent = {1211, 1};
    core->GetDeviceModel().GetCommunicationService().ReadParameter(AO::SP_VALUE);  // and its scale
    const Edits edits = {
        {AO::PV_SCALE_UNITS_INDEX, L"1010"},
        {AO::SP_VALUE,             L"25"  }
    };
    Enter(edits);
    Forget();
    // Stops at the write of the unit, so that the scale can be changed in between, as a converting
    // device would do it.
    parent.HoldAt("FmsWrite 1211");
    first.heard.clear();
    EXPECT_TRUE(Order(Type::Apply, first, edits));
    WaitUntil([&] { return parent.IsHolding(); });
    positioner.SetNumber(ValueAt100Percent, 40);
    parent.Resume();
    WaitForEnd(first);
    // The unit comes first, then 25 as 41C80000, unconverted: the user has entered it in the new
    // unit.
    EXPECT_THAT(positioner.TakeWrites(), ElementsAre("1211.3 03F2", "1208.2 41C80000"));
    EXPECT_THAT(TakeErrors(), IsEmpty());
    // The DTM has read the scale again after the change of the unit.
    EXPECT_EQ(Value(AO::PV_SCALE_EU_100), "40.00");
}

TEST_F(SharedEdits, ACancelIsForThoseWhoHaveEditedAndIsShownToAll)
{
    const Edits edits = {
        {DIAG::STRATEGY,          L"7" },
        {DIAG::TEMP_THRESHOLD_HI, L"90"}
    };
    Enter(edits);
    Forget();
    // These three cancels drop nothing: one names no edit, one names a parameter without an open
    // edit, and one names an edit that the view has only shown.
    Order(Type::Cancel, second, {});
    Order(Type::Cancel, second,
          {
              {DIAG::TEMP_THRESHOLD_LO, L"typed back"}
    });
    OrderNamed(Type::Cancel, second,
               {
                   {DIAG::STRATEGY, Name(DIAG::STRATEGY)}
    },
               true);  // ordered there in vain
    EXPECT_THAT(GetOpenEdits(), SizeIs(2));

    // Naming one of its edits is enough to show that the view has edited; the cancel then takes
    // the other open edit along.
    Order(Type::Cancel, first, {edits[0]});
    EXPECT_THAT(GetOpenEdits(), IsEmpty());
    for (View* const view : {&first, &second})
        EXPECT_THAT(Hear(*view), IsSupersetOf({Shows(DIAG::STRATEGY), Shows(DIAG::TEMP_THRESHOLD_HI)}));
    // Would write and audit if anything of the canceled edits were left over.
    Apply(first, {});
    EXPECT_THAT(ReadAuditTrail(), IsEmpty());

    // The last one takes all with it.
    Enter(edits);
    frame.CloseControl(first.invokeId);
    // The same empty cancel did nothing above, while the other view was open. Now nobody else is
    // left to whom the edits could belong.
    Order(Type::Cancel, second, {});
    EXPECT_THAT(GetOpenEdits(), IsEmpty());
}

// The second has written them, and now edits something else.
TEST_F(SharedEdits, ACancelDropsNothingForAViewWhoseOwnHaveEnded)
{
    const Edits high = {
        {DIAG::TEMP_THRESHOLD_HI, L"90"}
    };
    const auto enterMore = [&]
    {
        Enter({
            {DIAG::STRATEGY, L"7"}
        });
    };
    Enter(high);
    const Names ofFirst = {
        {DIAG::TEMP_THRESHOLD_HI, Name(DIAG::TEMP_THRESHOLD_HI)}
    };
    Apply(second, high);
    enterMore();
    // Names an edit that has ended with the second view's apply, so the cancel must not reach the
    // strategy entered since.
    OrderNamed(Type::Cancel, first, ofFirst);
    EXPECT_THAT(GetOpenEdits(), ElementsAre(DIAG::STRATEGY));

    // It was being asked about one that the second has dropped.
    Enter({
        {DIAG::TEMP_THRESHOLD_HI, L"85"}
    });
    Order(Type::Hold, first, high);
    // The hold keeps the edit from this cancel. It stays open, but from now on it is left to the
    // first view.
    Order(Type::Cancel, second, high);
    Order(Type::Hold, first, {});
    EXPECT_THAT(GetOpenEdits(), ElementsAre(DIAG::TEMP_THRESHOLD_HI));
    Apply(second, high);
    enterMore();
    // An empty cancel drops what has been left to the view. That edit ended with the second view's
    // apply, so nothing is left for it to drop.
    Order(Type::Cancel, first, {});
    EXPECT_THAT(GetOpenEdits(), ElementsAre(DIAG::STRATEGY));
}

TEST_F(SharedEdits, AreLeftToAViewOnlyUntilTheyEndOrAreEnteredAnew)
{
    const Edits high = {
        {DIAG::TEMP_THRESHOLD_HI, L"90"}
    };
    const Edits strategy = {
        {DIAG::STRATEGY, L"7"}
    };
    // After these steps the edit is open, no longer held, and belongs to the first view alone, so
    // that even an empty cancel of that view drops it.
    const auto leaveToFirst = [&]  // which is being asked about it when the second drops it
    {
        Enter(high);
        Order(Type::Hold, first, high);
        Order(Type::Cancel, second, high);
        Order(Type::Hold, first, {});
    };
    leaveToFirst();
    Order(Type::Cancel, first, {});
    EXPECT_THAT(GetOpenEdits(), IsEmpty());

    leaveToFirst();
    // Entering it anew makes it an ordinary edit again, which an empty cancel does not touch.
    Enter(high);
    Order(Type::Cancel, first, {});
    EXPECT_THAT(GetOpenEdits(), ElementsAre(DIAG::TEMP_THRESHOLD_HI));

    leaveToFirst();
    Apply(first, high);
    Enter(strategy);
    // A hold alone leaves nothing to the view: no cancel has come in between, so the strategy
    // stays open.
    Order(Type::Hold, first, strategy);
    Order(Type::Cancel, first, {});
    EXPECT_THAT(GetOpenEdits(), ElementsAre(DIAG::STRATEGY));
}

TEST_F(SharedEdits, AreAuditedFromWhatTheDeviceHasAfterAFailedWrite)
{
    const Edits high = {
        {DIAG::TEMP_THRESHOLD_HI, L"90"}
    };
    Enter(high);
    // The fault and the hold meet the same write. The write of 90 hangs, 70 is entered meanwhile,
    // and only then does the write fail.
    parent.Inject("ServiceError FmsWrite 1514", 1);
    parent.HoldAt("FmsWrite 1514");
    EXPECT_TRUE(Order(Type::Apply, first, high));
    WaitUntil([&] { return parent.IsHolding(); });
    Enter({
        {DIAG::TEMP_THRESHOLD_HI, L"70"}
    });
    first.heard.clear();
    parent.Resume();
    WaitForEnd(first);
    frame.TakeCalls();
    Apply(second, high);
    // The list says 90, but only the id is sent, so the open 70 is written. The trail starts at 80
    // because the 90 has never reached the device.
    EXPECT_THAT(ReadAuditTrail(), ElementsAre("TEMP_THRESHOLD_HI 80.00 > 70.00"));
}

TEST_F(SharedEdits, StayOpenDuringAPrintAndCanBeTypedBackMeanwhile)
{
    Enter({
        {DIAG::TEMP_THRESHOLD_HI, L"90"}
    });
    // Runs inside the progress event of the print, once a read of the print hangs. The edit must
    // still be open then, and typing the device's own 80 ends it.
    const auto typeBack = [&]
    {
        frame.Accept("OnProgress");
        WaitUntil([&] { return parent.IsHolding(); });
        EXPECT_THAT(GetOpenEdits(), ElementsAre(DIAG::TEMP_THRESHOLD_HI));
        Enter({
            {DIAG::TEMP_THRESHOLD_HI, L"80"}
        });
        parent.Resume();
    };
    frame.On("OnProgress", typeBack);
    parent.HoldAt("FmsRead");
    EXPECT_NE(Text(frame.GetDocumentation(FunctionOnlineParameterize)), "");
    // The end of the print must not bring back the edit that was ended while it ran.
    EXPECT_THAT(GetOpenEdits(), IsEmpty());
}

TEST_F(SharedEdits, AreHeldWhileTheUserIsAskedAboutThem)
{
    const Edits high = {
        {DIAG::TEMP_THRESHOLD_HI, L"90"}
    };
    const Edits strategy = {
        {DIAG::STRATEGY, L"7"}
    };
    Enter(high);
    Enter(strategy);
    Order(Type::Hold, first, high);
    // Drops the strategy but passes over the threshold that the first view holds.
    Order(Type::Cancel, second, strategy);
    EXPECT_THAT(GetOpenEdits(), ElementsAre(DIAG::TEMP_THRESHOLD_HI));

    Order(Type::Hold, first, {});  // the user goes on with them
    Enter(strategy);
    // With the hold gone, the same cancel now takes the threshold along.
    Order(Type::Cancel, second, strategy);
    EXPECT_THAT(GetOpenEdits(), IsEmpty());

    // In a new unit they mean something else.
    const Edits limit = {
        {AO::SP_LO_LIM, L"5"}
    };
    const Edits unit = {
        {AO::PV_SCALE_UNITS_INDEX, L"1010"}
    };
    Enter(limit);
    // A hold keeps an edit from a cancel, but not from a change of the unit in which it was
    // entered.
    Order(Type::Hold, first, limit);
    Enter(unit);
    Apply(second, unit);
    Enter(strategy);
    Order(Type::Cancel, second, strategy);  // brings back no number of the former unit
    Forget();
    Apply(first, limit);
    EXPECT_THAT(positioner.TakeWrites(), IsEmpty());
    EXPECT_THAT(TakeErrors(), ElementsAre(NotWritten(AO::SP_LO_LIM, L"ERROR_WRITING_CHANGED")));
}

TEST_F(SharedEdits, AModeIsHeldNoLongerThanItsOwnWriteWaits)
{
    constexpr wchar_t Automatic[] = L"16";
    const std::string id = std::to_string(DIAG::MODE_BLK_TARGET);
    const Edits edits = {
        {DIAG::TEMP_THRESHOLD_HI, L"90"       },
        {DIAG::MODE_BLK_TARGET,   OutOfService}
    };
    const Edits strategy = {
        {DIAG::STRATEGY, L"7"}
    };
    Occupy();
    Enter(edits);
    const auto holdAndResume = [&]
    {
        EXPECT_TRUE(Request(Type::WriteItem, id.c_str()));
        // The write of the mode is already waiting when the first view holds the edit, so the hold
        // must not stop that write or outlast it.
        Order(Type::Hold, first, edits);
        parent.Resume();
    };
    SetMode(holdAndResume);
    Enter({
        {DIAG::MODE_BLK_TARGET, Automatic}
    });
    SetMode([&] { EXPECT_TRUE(Request(Type::WriteItem, id.c_str())); });
    // Both modes have arrived: 1 as 01 and 16 as 10 in hex.
    EXPECT_THAT(positioner.TakeWrites(), ElementsAre("1505.1 01", "1505.1 10"));

    Enter(strategy);
    Order(Type::Cancel, second, strategy);
    // The list still names the mode, but its edit ended with its own write, so only the threshold
    // is left to apply.
    Apply(first, edits);
    EXPECT_THAT(positioner.TakeWrites(), ElementsAre(HighOf90));
}

TEST_F(SharedEdits, EachApplyWritesItsOwnAndEndsForItsView)
{
    const Edits high = {
        {DIAG::TEMP_THRESHOLD_HI, L"90"}
    };
    const Edits low = {
        {DIAG::TEMP_THRESHOLD_LO, L"-30"}
    };
    OrderBoth(high, low);
    // A refused text that comes after the order must not change what the order writes, which is
    // still -30.
    EXPECT_NE(Enter(DIAG::TEMP_THRESHOLD_LO, L"-500"), "");
    Enter({
        {DIAG::STRATEGY, L"8"}
    });
    // Without a list this drops what is merely open. What the two waiting applies have been
    // ordered to write stays with them.
    Request(Type::Cancel);
    Forget();

    parent.Inject("ServiceError FmsWrite 1514", 1);
    parent.Resume();
    WaitForEnd(second);
    // The write of 90 fails once, and the second apply goes on regardless. C1F00000 is -30.
    EXPECT_THAT(positioner.TakeWrites(), ElementsAre("1515 C1F00000"));
    EXPECT_EQ(Value(DIAG::TEMP_THRESHOLD_HI), "80.00");
    EXPECT_THAT(ReadAuditTrail(),
                ElementsAre("TEMP_THRESHOLD_HI 80.00 > 90.00", "TEMP_THRESHOLD_HI 90.00 > 80.00",
                            "TEMP_THRESHOLD_LO -25.00 > -30.00", "TEMP_THRESHOLD_LO -500.00 > -30.00"));
    EXPECT_THAT(TakeErrors(), SizeIs(1));
    EXPECT_THAT(Hear(second), AllOf(Contains("1700 1").Times(1), Contains(EndOf(second)).Times(1)));
    EXPECT_THAT(Hear(first), Contains("1700 1").Times(1));
}

// The views hear of the broken connection one after the other, and each gives up what is its own.
TEST_F(SharedEdits, AreNotTakenFromAnotherApplyWhenTheConnectionBreaks)
{
    const struct
    {
        const char* name;
        bool hasClosed;
        // The second case needs another number, since the first one has left 90 in the device and
        // entering 90 again would change nothing.
        const wchar_t* high;
        std::string write;
    } cases[] = {
        {"both are open",        false, L"90", "1514 42B40000"},
        {"the first has closed", true,  L"95", "1514 42BE0000"},
    };
    for (const auto& c : cases)
    {
        SCOPED_TRACE(c.name);
        const Edits high = {
            {DIAG::TEMP_THRESHOLD_HI, c.high}
        };
        const Edits strategy = {
            {DIAG::STRATEGY, L"7"}
        };
        OrderBoth(high, strategy);
        if (c.hasClosed) frame.CloseControl(first.invokeId);

        // Set before the connections end, so that the new connection hangs and the cancel comes
        // while both applies still wait.
        parent.HoldAt("Connect");
        parent.EndConnections();
        WaitUntil([&] { return parent.IsHolding(); });
        Order(Type::Cancel, second, strategy);
        EXPECT_THAT(Hear(second), Contains(EndOf(second))) << "It has not begun";
        parent.Resume();
        // Listens at the second view, because the first one may be closed. Its apply is carried
        // out all the same.
        WaitUntil([&] { return std::ranges::count(second.heard, EndOf(first)); });
        EXPECT_THAT(positioner.TakeWrites(), ElementsAre(c.write));
    }
}

TEST_F(SharedEdits, AreDroppedWhenAnotherDeviceHasBeenAccepted)
{
    const Edits high = {
        {DIAG::TEMP_THRESHOLD_HI, L"90"}
    };
    for (const bool isExchanged : {false, true})
    {
        SCOPED_TRACE(isExchanged);
        Enter(high);
        // Shows that a hold does not help here: numbers entered for one device are dropped when
        // another takes its place, while a mere reconnection keeps them.
        Order(Type::Hold, first, high);
        LoseIdleConnection();
        if (isExchanged) ExchangeDevice();
        EXPECT_TRUE(Request(Type::ConsistencyUpload));
        WaitForWorker();
        EXPECT_THAT(GetOpenEdits(), SizeIs(isExchanged ? 0 : 1));
    }
}

// A view may hear of a broken connection when the next one stands, and then tells its user to check the page.
TEST_F(SharedEdits, AreNotWrittenOnceTheViewThatHasOrderedThemCancels)
{
    const Edits high = {
        {DIAG::TEMP_THRESHOLD_HI, L"90"}
    };
    const Edits strategy = {
        {DIAG::STRATEGY, L"7"}
    };
    OrderBoth(high, strategy);
    // Names the view's own edit, whose apply still waits, and so takes the order back. The other
    // view's order is written as before.
    Order(Type::Cancel, first, high);
    parent.Resume();
    WaitForEnd(second);
    EXPECT_THAT(positioner.TakeWrites(), ElementsAre(StrategyOf7));
    EXPECT_THAT(GetOpenEdits(), IsEmpty());
    EXPECT_THAT(ReadAuditTrail(), ElementsAre(StartsWith("Diagnostics: Strategy")));
}

TEST_F(SharedEdits, AreDroppedWhenTheirUnitIsChangedElsewhere)
{
    constexpr wchar_t Metres[] = L"1010";
    const Edits unit = {
        {AO::PV_SCALE_UNITS_INDEX, Metres}
    };
    const Edits ordered = {
        {AO::SP_LO_LIM, L"5"}
    };
    Occupy();
    Enter(unit);
    EXPECT_TRUE(Order(Type::Apply, second, unit));
    // Entered but never ordered, to show that the change of the unit also ends edits that no apply
    // has named.
    Enter({
        {AO::SP_HI_LIM, L"50"}
    });
    Enter(ordered);
    EXPECT_TRUE(Order(Type::Apply, first, ordered));
    Forget();

    // Gives the high limit the number it would have in the new unit, which the DTM has to fetch
    // after the unit is written.
    positioner.SetNumber({1220}, 0.077);
    parent.Resume();
    WaitForEnd(first);
    EXPECT_THAT(positioner.TakeWrites(), SizeIs(1));
    EXPECT_THAT(GetOpenEdits(), IsEmpty());
    // The 50 is gone, and the device's 0.077 is shown with two decimals.
    EXPECT_EQ(Value(AO::SP_HI_LIM), "0.08");
    EXPECT_THAT(Hear(first), Contains(Shows(AO::SP_HI_LIM)));
    EXPECT_THAT(TakeErrors(), ElementsAre(NotWritten(AO::SP_LO_LIM, L"ERROR_WRITING_CHANGED")));
}
}  // namespace

/*
 * Runs calls of the built-in library as the body of a method and checks what the user gets to see
 * and what becomes of the answer. A body shows its page as XML, a scripted user or a timed
 * callback answers it through the method operations, and the result comes back as the return value
 * of the call or as a run that fails. The tests then look at the recorded pages, the simulated
 * clock, the log and the octets written to the positioner. The four suite names are aliases of one
 * fixture, so they share its set-up but no state.
 */
#include "DeviceModel/methods/BuiltInInput.h"
#include "tests/DeviceModel/methods/MethodFixture.h"

namespace
{
using Pages = CMethodFixture;
using Countdown = CMethodFixture;
using Placeholders = CMethodFixture;
using InputPage = CMethodFixture;

// The elements in document order, each with the values of its attributes in their order.
std::string Outline(const _bstr_t& xml, const wchar_t* selection)
{
    // An element b with the attribute c='1' becomes "b c=1;". Nested elements follow their parent
    // without a sign of depth, so the outline proves order and attributes but not nesting, and
    // text content does not appear in it.
    std::string outline;
    for (const IXMLDOMNodePtr& element : SelectNodes(LoadXml(xml), selection))
    {
        outline += Text(GetNodeName(element));
        for (const IXMLDOMNodePtr& attribute : SelectNodes(element, L"@*"))
            outline += " " + Text(GetNodeName(attribute)) + "=" + Text(GetNodeValue(attribute));
        outline += ";";
    }
    return outline;
}

std::string Read(const _bstr_t& xml, const wchar_t* selection)
{
    return Text(CXMLUtilities::GetNodeValue(LoadXml(xml), selection, true));
}

// The closing semicolon lets the pieces be joined with + into the outline of a whole page. The ids
// are part of the expectation, since they shift with the number of controls above the buttons.
std::string Button(int id, const std::string& label, const std::string& tag)
{
    return "FdtButtonControl controlId=" + std::to_string(id) + " label=" + label + " tag=" + tag +
           " actionId=0 groupType=1;";
}

// The group is appended directly to the tag, so it has to start with its own space, as in "
// groupType=1". The id is 2 because the caption takes 1.
std::string StaticText(int width, int height, const std::string& group = "")
{
    return "FdtStaticTextControl controlId=2 label= tag=static_control" + group +
           ";OverwriteSize controlWidth=" + std::to_string(width) +
           " controlHeight=" + std::to_string(height) + ";";
}

TEST_F(Pages, HaveTheFormThatTheControlExpects)
{
    struct Case
    {
        const char* name;
        CTestMethod::Body show;
        User::Script script;
        // What differs between the pages comes in two parts: the controls after the caption, and
        // then the data with the preset response. Both follow a head that is the same for all
        // cases.
        std::string controls;
        std::string rest;
    };
    const std::string ok = Button(3, "OK", "ok");
    const std::string okAndCancel = ok + Button(4, "Cancel", "cancel");
    const std::string label = "ControlData tag=static_control label=";
    // Empty options are dropped and blanks are kept: ";A;; B;" gives the two buttons "A" and " B"
    // with the ids 10 and 11. The lambda captures the fixture because the choice needs a variable
    // declared in the method.
    const auto menu = [&](CBuiltInLibraryBase& library) {
        library.SelectFromMenu(L"Which?", {}, L";A;; B;",
                               method.GetLocalVariables().DeclareInteger(L"choice"));
    };

    // clang-format off
    const Case cases[] = {
        {"message", [](auto& library) { library.PutMessage(L"\n<a> & 'b'"); }, {User::Ok()},
         StaticText(400, 100) + ok, label + "<a> & 'b';Response clicked=ok;"},
        {"short question", [](auto& library) { library.Acknowledge(L"1\n2\n3\n4\n5\n6"); }, {User::Ok()},
         StaticText(600, 100) + okAndCancel, label + "1\n2\n3\n4\n5\n6;Response clicked=ok;"},
        {"long question", [](auto& library) { library.Acknowledge(L"1\n2\n3\n4\n5\n6\n7"); }, {User::Ok()},
         StaticText(600, 112) + okAndCancel, label + "1\n2\n3\n4\n5\n6\n7;Response clicked=ok;"},
        {"timed message", [](auto& library) { library.DisplayMessage(L"\na\nb\nc"); }, {},
         StaticText(400, 60, " groupType=1"), label + "a\nb\nc;Response;"},
        {"countdown", [](auto& library) { library.DelayFor(1, L"Wait"); }, {},
         StaticText(400, 40) + Button(3, "Cancel", "cancel"), label + "Wait\nDelay for 1 s;Response;"},
        {"list", [](auto& library) { library.SelectFromList(L"a\nb", {}, L"A;;B;"); }, {User::Ok()},
         "FdtComboBoxControl controlId=2 label=a\nb tag=user_selection showInstanceDatasetIcon=0;"
         "ChoiceCollection;Choice caption=A tag=0;Choice caption=B tag=1;OverwriteLabelLines labelLines=4;" +
             okAndCancel,
         "ControlData tag=user_selection value=0;Response clicked=ok;Value tag=user_selection value=0;"},
        {"menu", menu, {User::Press(2)},
         StaticText(400, 100) + Button(10, "A", "A") + Button(11, " B", " B"),
         label + "Which?;Response clicked=A;"},
    };
    // clang-format on
    for (const Case& c : cases)
    {
        SCOPED_TRACE(c.name);
        EXPECT_TRUE(RunBody(c.show, c.script));
        // The first page is compared before any answer can have changed it, so the response in it
        // is the preset one: the first option for a menu, "ok" for a page with an OK button, and
        // no button for a page that ends by itself.
        EXPECT_EQ(
            Outline(user.GetPages().at(0).xml, L"//*"),
            "MethodPage;UILayoutDescription;ApplicationArea;"
            "GenericView layoutManager=SingleColumnLayout viewId=1;FdtCaptionControl controlId=1 label=OK;" +
                c.controls + c.rest);
    }
}

TEST_F(Pages, AMenuCountsItsOptionsFromOne)
{
    // The position in "Yes;No" is counted from 1, which leaves 0 for an answer that matches no
    // option. The comparison respects case, so "no" gives 0 although "No" gives 2. Even an answer
    // without a button does not count as a cancel.
    const std::pair<const wchar_t*, LONG> cases[] = {
        {L"<Response clicked='Yes'/>", 1},
        {L"<Response clicked='No'/>",  2},
        {L"<Response clicked='no'/>",  0},
        {L"<Response/>",               0},
    };
    for (const auto& [answer, selection] : cases)
    {
        CBuiltInSelectFromMenu menu({L"", environment, nullptr}, L"Go on?", {}, L"Yes;No");
        menu.SetResponse(answer);
        EXPECT_EQ(menu.GetSelection(), selection) << Text(answer);
        EXPECT_NE(menu.GetAnswerCode(), AnswerCode::Cancel);
    }
}

TEST_F(Pages, AnAnswerWithoutItsValueEndsTheRun)
{
    // The raw answer says "ok" but has no Value element, which the pages for a list and for a
    // parameter both need. The two calls fail at different places and therefore log different
    // texts, but either way the run ends instead of going on with a made-up value.
    const User::Script script = {
        User::Meanwhile([&] { operations.MethodResponse(L"<Response clicked='ok'/>"); }), User::Ok()};
    EXPECT_FALSE(RunBody([](auto& library) { library.SelectFromList(L"Which?", {}, L"a;b"); }, script));
    EXPECT_THAT(log.Take(), HasSubstr("Input is empty"));
    EXPECT_FALSE(RunBody([](auto& library) { library.GetDevVarValue(L"?", {}, AOTB::EPM_DUTY); }, script));
    EXPECT_THAT(log.Take(), HasSubstr("COM exception"));
}

TEST_F(Countdown, ShowsEachSecondAndTakesItsTime)
{
    EXPECT_TRUE(RunBody(
        [&](CBuiltInLibraryBase& library)
        {
            // The times add up on the simulated clock: 3 s for the countdown, none for a delay of
            // 0, 3 s for the timed message and 0.5 s for the pause make 6.5 s. A delay of 0 still
            // shows its page once, and an empty prompt leaves no blank line above the seconds. The
            // pause shows no page.
            library.DelayFor(3, L"Wait");
            EXPECT_EQ(clock.GetTime(), 3s);
            library.DelayFor(0, L"");
            EXPECT_EQ(clock.GetTime(), 3s);
            library.DisplayMessage(L"Done");
            EXPECT_EQ(clock.GetTime(), 6s);
            library.Pause(500);
            EXPECT_EQ(clock.GetTime(), 6500ms);
        }));
    EXPECT_THAT(GetTexts(), ElementsAre("Wait\nDelay for 3 s", "Wait\nDelay for 2 s", "Wait\nDelay for 1 s",
                                        "Delay for 0 s", "Done"));
}

TEST_F(Countdown, EndsAtOnceWithACancel)
{
    const CTestMethod::Body waits[] = {
        [](auto& library) { library.DelayFor(20, L"Wait"); },
        [](auto& library) { library.DelayFor(2, L"In its last second"); },
        [](auto& library) { library.DisplayMessage(L"Look"); },
        [](auto& library) { library.Pause(5000); },
    };
    for (const CTestMethod::Body& wait : waits)
    {
        // The clock runs on from one wait to the next, so the moment is taken relative to now. At
        // 1.5 s it lies between two full seconds and, for the delay of 2 s, in the last one; the
        // run has to end at that very moment and not at the next change of the page.
        const auto cancelTime = clock.GetTime() + 1500ms;
        clock.At(cancelTime, [&] { operations.CancelMethod(); });
        EXPECT_FALSE(RunBody(wait));
        EXPECT_EQ(clock.GetTime(), cancelTime);

        // Here the cancel is there before the wait begins. The clock must not move at all, which
        // shows that a wait looks for a cancel before it spends any time.
        const auto cancelFirst = [&](CBuiltInLibraryBase& library)
        {
            operations.CancelMethod();
            wait(library);
        };
        EXPECT_FALSE(RunBody(cancelFirst));
        EXPECT_EQ(clock.GetTime(), cancelTime);
    }
    // A cancel is a regular end of the run, so none of the eight runs may leave an error in the
    // log.
    EXPECT_EQ(log.Take(), "");
}

TEST_F(Countdown, TakesNoAnswerButCancel)
{
    // The "ok" at 0.5 s must have no effect, otherwise the delay would end there. The cancel at
    // 1.5 s then ends it long before its 20 s are over.
    clock.At(500ms, [&] { operations.MethodResponse(L"<Response clicked='ok'/>"); });
    clock.At(1500ms, [&] { operations.MethodResponse(L"<Response clicked='cancel'/>"); });
    EXPECT_FALSE(RunBody([](auto& library) { library.DelayFor(20, L"Wait"); }));
    EXPECT_EQ(clock.GetTime(), 1500ms);
}

TEST_F(Countdown, FollowsItsValuesAndKeepsATextThatCannotBeRenewed)
{
    EXPECT_TRUE(RunBody(
        [&](CBuiltInLibraryBase& library)
        {
            struct CVanishing : CMethodVariableVM
            {
                using CMethodVariableVM::CMethodVariableVM;
                using CMethodVariableVM::GetParameter;
                // Stands for a variable that gets lost while the countdown runs: once isGone is
                // set, the placeholder finds nothing to expand. The using declaration above keeps
                // the other overloads visible, which this override would otherwise hide.
                CParameterBase* GetParameter(const _bstr_t& name) const override
                {
                    return isGone ? nullptr : CMethodVariableVM::GetParameter(name);
                }
                bool isGone = false;
            } variables(nullptr, services, L"Variables", false);
            CInt32Parameter& count = variables.DeclareInteger(L"count");
            library.SetLocalVariables(&variables);
            // The page is renewed at 0, 1 and 2 s, so each change falls between two pages. The
            // first shows 0, the second 7; for the third the variable is gone, and the last good
            // text stays while the seconds count on. Both callbacks refer to locals of this body,
            // so they must fire within the 3 s of the delay.
            clock.At(500ms, [&] { count = 7; });
            clock.At(1500ms, [&] { variables.isGone = true; });
            library.DelayFor(3, L"%{count}");
        }));
    EXPECT_THAT(GetTexts(), ElementsAre("0\nDelay for 3 s", "7\nDelay for 2 s", "7\nDelay for 1 s"));
}

TEST_F(Placeholders, ShowParametersAndLocalVariables)
{
    Value(online, AOTB::FINAL_VALUE_VALUE).SetFloat(12.34f);
    Value(online, AOTB::MODE_BLK_ACTUAL).SetUInt8(0x10);
    online.CommitWorkingCopy();
    Value(online, AOTB::FINAL_VALUE_VALUE).SetFloat(80);  // edits, which the device does not have
    Value(online, AOTB::MODE_BLK_ACTUAL).SetUInt8(0x08);
    parameters.Select(OfflineDataSet);  // the values are the online ones all the same
    CMethodVariableVM variables(nullptr, services, L"Variables", false);
    variables.DeclareInteger(L"count") = -3;
    // A number in a placeholder is an index into this list, a name is looked up in the local
    // variables. The last id is listed on purpose, to show that a valid index alone is not enough.
    const CBuiltInEmbedVarBase texts({L"", environment, &variables},
                                     {AOTB::FINAL_VALUE_VALUE, AOTB::MODE_BLK_ACTUAL, 0x01999000});

    // The committed 12.34 is shown as 12.3, not the edited 80. A format such as %8.4f before the
    // brace is accepted but changes nothing, and a percent sign or a brace that does not form a
    // whole placeholder stays as it is.
    const std::pair<const wchar_t*, std::string> cases[] = {
        {L"At %{0} %",         "At 12.3 %"                             },
        {L"%8.4f{0}%{count}!", "12.3-3!"                               },
        {L"From 5 % to %{0}",  "From 5 % to 12.3"                      },
        {L"%{1}",              Text(GetLanguageText(L"mode_automatic"))},
        {L"{0} and 5 %",       "{0} and 5 %"                           },
        {L"%{0",               "%{0"                                   },
        {L"",                  ""                                      },
    };
    for (const auto& [text, expanded] : cases) EXPECT_EQ(Text(texts.ExpandMessage(text)), expanded);
    // Expanding a text asks nothing of the device and leaves the pending edits in place.
    EXPECT_THAT(parent.TakeServices(), IsEmpty());
    EXPECT_THAT(online.GetModifiedParameterIds(),
                ElementsAre(AOTB::MODE_BLK_ACTUAL, AOTB::FINAL_VALUE_VALUE));

    // None of these may be shown as plain text: an id that gives no value, an index past the end
    // of the list, one too large for 32 bits, a negative one, an unknown name and an empty one.
    // Inside a run the same failure ends the method and is logged.
    for (const wchar_t* const text : {L"%{2}", L"%{3}", L"%{99999999999}", L"%{-1}", L"%{other}", L"%{}"})
        EXPECT_THROW(texts.ExpandMessage(text), invalid_message_exception) << Text(text);
    EXPECT_FALSE(RunBody([](auto& library) { library.PutMessage(L"%{0} without a list"); }));
    EXPECT_THAT(log.Take(), HasSubstr("Input message is invalid!"));
}

TEST_F(Placeholders, OfAListAreReadFromTheDevice)
{
    const auto ask = [](CBuiltInLibraryBase& library)
    { library.SelectFromList(L"At %{0}", {AOTB::FINAL_VALUE_VALUE}, L"a;b"); };
    EXPECT_TRUE(RunBody(ask, {User::Choose(1)}));
    EXPECT_THAT(GetTexts(), ElementsAre("At 50.0"));

    // With the read failing, the same call must fail as well, even though a value was shown a
    // moment ago.
    parent.Inject("ServiceError FmsRead");
    EXPECT_FALSE(RunBody(ask));
}

TEST_F(InputPage, OffersTheValueOfTheMethodsCopy)
{
    const auto ask = [](CBuiltInLibraryBase& library)
    {
        // Three values are in play: the device's data set holds 5, the method's copy 25. The
        // prompt shows 5.0 and the input field offers 25.0, so a mix-up of the two would be seen
        // at once.
        library.PutFloatValue(AOTB::FINAL_VALUE_VALUE, 25);
        EXPECT_EQ(library.GetDevVarValue(L"\nSet point\nwas %{0}", {AOTB::FINAL_VALUE_VALUE},
                                         AOTB::FINAL_VALUE_VALUE),
                  BuiltInResult::Success);
    };
    Value(online, AOTB::FINAL_VALUE_VALUE).SetFloat(5);
    online.CommitWorkingCopy();
    EXPECT_TRUE(RunBody(ask, {User::Ok()}));

    const _bstr_t page = user.GetPages().at(0).xml;
    const std::string tag = std::to_string(AOTB::FINAL_VALUE_VALUE);
    EXPECT_EQ(Outline(page, L"//FdtNumericControl"),
              "FdtNumericControl controlId=3 label=Set point\nwas 5.0 tag=" + tag +
                  " showInstanceDatasetIcon=0;");
    EXPECT_EQ(Read(page, L"//FdtNumericControl/OverwriteLabelLines/@labelLines"), "4");
    EXPECT_EQ(Outline(page, L"//FdtButtonControl"), Button(4, "OK", "ok") + Button(5, "Cancel", "cancel"));
    // The control gets the expanded prompt without its leading line break, while the data keeps
    // the prompt as the method gave it. The response is preset with the offered value, so that an
    // OK without any typing returns it.
    EXPECT_EQ(Read(page, L"//ControlData/@label"), "\nSet point\nwas %{0}");
    EXPECT_EQ(Read(page, L"//ControlData/@value"), "25.0");
    EXPECT_EQ(Read(page, L"//ControlData/@modified"), "0");
    EXPECT_EQ(Outline(page, L"//Response/*"), "Value tag=" + tag + " value=25.0;");
}

TEST_F(InputPage, WithoutAPromptShowsTheLabelOfTheParameter)
{
    // Without a prompt there is no text control, so every id after the caption is one lower than
    // on a page with a prompt: 2 for the field, 3 and 4 for the buttons.
    CPrimitiveParameter& parameter = *online.GetPrimitiveParameter(AOTB::EPM_DUTY);
    const _bstr_t page = CBuiltInGetParameterValue(L"METHOD_LABEL_OK", parameter, false).GetXML();
    EXPECT_EQ(Read(page, L"//FdtNumericControl[@controlId='2']/@label"),
              Text(GetLanguageText(parameter.GetLabel())));
    EXPECT_EQ(Outline(page, L"//FdtButtonControl"), Button(3, "OK", "ok") + Button(4, "Cancel", "cancel"));
}

TEST_F(InputPage, ARefusedValueNeverReachesTheValve)
{
    struct Case
    {
        const char* typed;
        BuiltInResult result;
        const char* sent;
    };
    // The octets are those of a 32-bit float: 42480000 is 50, the value read from the device, and
    // 42960000 is 75. After a refused input the copy still holds 50, so that is what gets sent.
    // 1e39 is a proper number but too large for a float.
    const Case cases[] = {
        {"150",  BuiltInResult::Refused, "1137 42480000"},
        {"much", BuiltInResult::Refused, "1137 42480000"},
        {"",     BuiltInResult::Refused, "1137 42480000"},
        {"1e39", BuiltInResult::Refused, "1137 42480000"},
        {"-/-",  BuiltInResult::Refused, "1137 42480000"},
        {"75",   BuiltInResult::Success, "1137 42960000"},
    };
    for (const Case& c : cases)
    {
        SCOPED_TRACE(c.typed);
        const auto body = [&](CBuiltInLibraryBase& library)
        {
            // The read has to come first, as it puts the 50 into the copy that a refused input
            // must leave alone. A refusal is a result the method can handle, so the run itself
            // succeeds. Nothing is written until SendValue.
            library.ReadValue(AOTB::EPM_DUTY);
            EXPECT_EQ(library.GetDevVarValue(L"Drive signal", {}, AOTB::EPM_DUTY), c.result);
            EXPECT_THAT(positioner.TakeWrites(), IsEmpty());
            library.SendValue(AOTB::EPM_DUTY);
        };
        EXPECT_TRUE(RunBody(body, {User::Enter(c.typed)}));
        EXPECT_THAT(positioner.TakeWrites(), ElementsAre(c.sent));
    }
}

TEST_F(InputPage, ATextThatComesBackAsItWasShownKeepsTheOctets)
{
    // The device holds 33.337 and the page shows 33.3. Text equal to the shown one, blanks aside,
    // counts as untouched, so the old octets 42055917 go back; converting 33.3 anew would give
    // 42053333 and lose digits nobody meant to change. 33.4 is a real change.
    const std::pair<const char*, const char*> cases[] = {
        {"33.3",   "1113.2 42055917"},
        {" 33.3 ", "1113.2 42055917"},
        {"33.4",   "1113.2 4205999A"},
    };
    for (const auto& [typed, sent] : cases)
    {
        SCOPED_TRACE(typed);
        positioner.SetNumber({1113, 2}, 33.337);
        const auto body = [](CBuiltInLibraryBase& library)
        {
            library.ReadValue(AOTB::FINAL_VALUE_VALUE);
            EXPECT_EQ(library.GetDevVarValue(L"Set point", {}, AOTB::FINAL_VALUE_VALUE),
                      BuiltInResult::Success);
            library.SendValue(AOTB::FINAL_VALUE_VALUE);
        };
        EXPECT_TRUE(RunBody(body, {User::Enter(typed)}));
        EXPECT_THAT(positioner.TakeWrites(), ElementsAre(sent));
    }
}

TEST_F(InputPage, AValueThatIsCancelledGoesNowhere)
{
    const auto body = [](CBuiltInLibraryBase& library)
    {
        // With this flag set, a value that had reached the method's copy could outlive the run, so
        // the comparison of the data sets below has something to find.
        library.SetSaveValuesFlag();
        library.GetDevVarValue(L"Drive signal", {}, AOTB::EPM_DUTY);
        library.SendValue(AOTB::EPM_DUTY);
    };
    const auto type = [&](const _bstr_t& button)  // the control sends the value with either button
    {
        // The answer is captured by value, because the step runs long after this lambda has
        // returned.
        const _bstr_t answer = L"<Response clicked='" + button + L"'><Value value='75'/></Response>";
        return User::Meanwhile([this, answer] { operations.MethodResponse(answer); });
    };
    // Either the answer itself is a cancel, or an "ok" with a value is followed by closing the
    // page. In both cases the 75 is in the answer and must still be dropped.
    const User::Script scripts[] = {
        {type(L"cancel"), User::Ok()   },
        {type(L"ok"),     User::Close()},
    };
    for (const User::Script& script : scripts)
    {
        EXPECT_FALSE(RunBody(body, script));
        EXPECT_THAT(positioner.TakeWrites(), IsEmpty());
        EXPECT_THAT(online.GetDifferingParameterIds(offline), IsEmpty());
    }
}
}  // namespace

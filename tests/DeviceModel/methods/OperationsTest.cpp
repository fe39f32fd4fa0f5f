/*
 * Drives the method layer through whole runs and checks the pages shown, the errors and warnings
 * reported, the user interfaces released and the values stored. Most tests hand a lambda to
 * RunBody: expectations inside it see the layer while the method runs, those after it see the
 * layer once the run has ended. User actions come from a script, except in one test that answers
 * and cancels from a second thread. The Take calls empty what they return, so each expectation
 * covers what has happened since the one before.
 */
#include <atomic>

#include "DeviceModel/parameters/ParameterFactory.h"
#include "DeviceModel/parameters/Updater.h"
#include "framework/foundation/MessagePump.h"
#include "framework/foundation/Thread.h"
#include "tests/DeviceModel/methods/MethodFixture.h"
#include "tests/support/Failure.h"
#include "tests/support/WaitUntil.h"

namespace
{
using MethodLayer = CMethodFixture;
using MethodRun = CMethodFixture;

constexpr wchar_t OkAnswer[] = L"<Response clicked='ok'/>";

void DoNothing(CBuiltInLibraryBase&) {}

// The lambda keeps the pointer and not the text, so the argument must outlive the run, as a string
// literal does.
CTestMethod::Body Say(const wchar_t* text)
{
    return [text](CBuiltInLibraryBase& library) { library.PutMessage(text); };
}

TEST_F(MethodLayer, FindsMethodsByIdAndName)
{
    EXPECT_EQ(operations.GetMethod(MethodId), &method);
    EXPECT_EQ(operations.GetMethodByName(L"Method"), &method);
    // An unknown id gives a null pointer and a reported error, not an exception.
    EXPECT_EQ(operations.GetMethod(77), nullptr);
    EXPECT_THAT(services.TakeErrors(), ElementsAre("Access violation!|Method with id 77 does not exist"));

    // A second method with the same id takes over the lookup by id, but the name lookup goes on
    // giving the first name for that id.
    const IMethod& later = AddTestMethod(environment, MethodId, L"Later");
    EXPECT_EQ(operations.GetMethod(MethodId), &later);
    EXPECT_EQ(Text(services.GetNameLookup()->GetNameForID(MethodId)), "Method");
    EXPECT_THAT(
        services.TakeErrors(),
        ElementsAre("Access violation!|There is already a method with id 1 ! The old one was overwritten."));

    // Without a store the getter throws, so callers never receive an invalid reference.
    environment.SetMethodStore(nullptr);
    EXPECT_THAT([&] { environment.GetMethodStore(); },
                testing::ThrowsMessage<std::exception>("No Method Store available"));
}

TEST_F(MethodLayer, RefusesCancelAndAnswerWhileIdle)
{
    EXPECT_FALSE(operations.IsMethodRunning());
    EXPECT_TRUE(operations.CanCloseWithoutAbortMethods());
    // Both calls return false while idle, but they are reported differently: the cancel as a
    // warning, the late answer as an error with its text.
    EXPECT_FALSE(operations.CancelMethod());
    EXPECT_FALSE(operations.MethodResponse(L"<Late/>"));
    EXPECT_THAT(services.TakeWarnings(),
                ElementsAre("Corruption in Method Layer|There is a cancel but no method is running."));
    EXPECT_THAT(services.TakeErrors(),
                ElementsAre("There was a response for a method which is not running|<Late/>"));
}

TEST_F(MethodLayer, ReleasesAUserInterfaceWhoseMethodDoesNotExist)
{
    // Starting an unknown id still returns true, and the user interface named in the call is
    // released. An empty name leaves nothing to release. The start by name throws when the name is
    // unknown, yet it releases its user interface first.
    EXPECT_TRUE(operations.StartMethod(77, L"First"));
    EXPECT_TRUE(operations.StartMethod(77, L""));
    const CBaseException failure = GetFailure([&] { operations.StartMethodByName(L"Nothing", L"Second"); });
    EXPECT_EQ(Text(failure.GetDescription()), "no id for name Nothing found");
    EXPECT_THAT(userInterfaces.Take(), ElementsAre("First 5001 ", "Second 5001 "));
}

TEST_F(MethodLayer, RunsOneMethodAtATime)
{
    const CTestMethod& second = AddTestMethod(environment, 2, L"Second", DoNothing);
    EXPECT_TRUE(RunBody(
        [&](CBuiltInLibraryBase&)
        {
            EXPECT_TRUE(operations.IsMethodRunning());
            // Three attempts to start a method from within a running one: without a user
            // interface, with a foreign one, and with the one in use. All return true although
            // Second never runs. Only the foreign one is released at once, since the running
            // method still needs its own.
            for (const wchar_t* const name : {L"", L"Other", UserInterface})
                EXPECT_TRUE(operations.StartMethodByName(L"Second", name));
            EXPECT_THAT(userInterfaces.Take(), ElementsAre("Other 5001 "));  // ours is released at our end
            EXPECT_TRUE(operations.IsMethodRunning());
        }));

    EXPECT_EQ(second.normalEnds, 0);
    EXPECT_FALSE(operations.IsMethodRunning());
    EXPECT_THAT(services.TakeWarnings(), ElementsAre(HasSubstr("Possible endless recursion")));
    EXPECT_THAT(services.TakeErrors(),
                ElementsAre(HasSubstr("Possible Corruption"), HasSubstr("Possible Corruption")));
}

TEST_F(MethodLayer, IsIdleAgainAfterAFailureHasLeftTheRun)
{
    // The callback that fills the copy throws, which stands for a failure before the body is
    // reached.
    CFFMethodEnvironment poor(interfaces, parameters, communication, services, nullptr,
                              [](IVirtualMemory&, IOperations*) { throw std::bad_alloc(); });
    COperations layer(poor);
    AddTestMethod(poor, 2, L"Poor", DoNothing);

    // The exception reaches the caller, but the layer must first become idle and release the user
    // interface; otherwise no later method could start.
    EXPECT_THROW(layer.StartMethod(2, UserInterface), std::bad_alloc);
    EXPECT_FALSE(layer.IsMethodRunning());
    EXPECT_THAT(userInterfaces.Take(), ElementsAre("Control 5001 "));
}

TEST_F(MethodLayer, CancelsOnlyTheMethodThatIsMeant)
{
    // The callback returns true from the beginning. The start must still leave the layer idle and
    // the user interface released.
    EXPECT_TRUE(operations.StartMethodByName(L"Method", UserInterface, [] { return true; }));
    EXPECT_FALSE(operations.IsMethodRunning());
    EXPECT_THAT(userInterfaces.Take(), ElementsAre("Control 5001 "));

    const auto cancel = [&](const _bstr_t& name, bool isMeant)
    {
        // Name and flag are captured by value because the lambda runs after this helper has
        // returned.
        return [=, this](CBuiltInLibraryBase& library)
        {
            EXPECT_EQ(operations.CancelMethod(name), isMeant);
            // A cancel only makes a note; the run is left at the next page. Without this call the
            // body would come to its end even when cancelled.
            library.DisplayMessage(L"Moving the valve");
        };
    };
    // A foreign name cancels nothing, while the name of the method's own user interface or an
    // empty name does.
    EXPECT_TRUE(RunBody(cancel(L"Other", false)));
    EXPECT_FALSE(RunBody(cancel(UserInterface, true)));
    EXPECT_FALSE(RunBody(cancel(L"", true)));
    EXPECT_THAT(services.TakeWarnings(), IsEmpty());
}

// With the system's clock, and a frame on a thread of its own.
TEST_F(MethodLayer, IsWokenByAnswerAndCancelFromAnotherThread)
{
    // Counts the pages sent to the user interface. The count is atomic because the method's thread
    // raises it while the frame thread waits for it.
    struct CPageCounter : INotificationSink
    {
        void NotifyControl(const _bstr_t&, long id, const _bstr_t&) override
        {
            pages += id == UINotifyMethodPage;
        }
        void NotifyAllControls(long, const _bstr_t&) override {}
        std::atomic<int> pages = 0;
    } control;
    const CBaseLibraryInterfaces dtmBase(nullptr, &control, nullptr, nullptr, nullptr, nullptr, nullptr);
    CFFMethodEnvironment real(dtmBase, parameters, communication, services, nullptr, {});
    COperations layer(real);
    std::atomic<DWORD> choice = 0;
    const auto body = [&](CBuiltInLibraryBase& library)
    {
        choice = library.SelectFromList(L"Which?", {}, L"a;b;c");
        // The longest finite pause, so that only the cancel can end it within the test.
        library.Pause(INFINITE - 1);
    };
    const CTestMethod& waiting = AddTestMethod(real, 2, L"Waiting", body, WorksOn::DataSet);
    const auto ask = [&](CBuiltInLibraryBase& library) { library.PutMessage(L"Still there?"); };
    const CTestMethod& asking = AddTestMethod(real, 3, L"Asking", ask, WorksOn::DataSet);

    // Like every apartment, the method's thread must go on serving its windows.
    const HWND window = CreateWindowW(L"STATIC", L"", 0, 0, 0, 0, 0, HWND_MESSAGE, nullptr, nullptr, nullptr);
    // The message is answered only if the thread that owns the window dispatches messages. A
    // blocked thread makes this fail after 60 seconds instead of hanging for good.
    const auto isServed = [window]
    { return SendMessageTimeoutW(window, WM_NULL, 0, 0, 0, 60000, nullptr) != 0; };

    Threading::CThreadHandle frame;
    // The frame moves in step with the methods. It waits for the first page and answers 2, waits
    // until the choice has arrived and cancels the pause, then waits for the second method's page
    // and cancels that too. Without these waits an answer or cancel could arrive while no method
    // is ready for it.
    Threading::BeginThread(frame,
                           [&]
                           {
                               WaitUntil([&] { return control.pages == 1; });
                               EXPECT_TRUE(isServed());
                               layer.MethodResponse(L"<Response clicked='ok'><Value value='2'/></Response>");
                               WaitUntil([&] { return choice == 2; });
                               EXPECT_TRUE(isServed());
                               layer.CancelMethod({});
                               WaitUntil([&] { return control.pages == 2; });
                               layer.CancelMethod({});
                           });
    // Each start returns only when its method has ended, so the second one begins after the pause
    // has been cancelled.
    layer.StartMethod(2, UserInterface);
    layer.StartMethod(3, UserInterface);
    // The thread uses local variables by reference and must be finished before they go out of
    // scope.
    WaitForHandleWithMessagePump(frame.GetHandle(), INFINITE);
    DestroyWindow(window);

    EXPECT_EQ(choice, 2u);
    // Both methods end by a cancel, which counts as no normal end and leaves nothing in the log.
    EXPECT_EQ(waiting.normalEnds + asking.normalEnds, 0);
    EXPECT_EQ(log.Take(), "");
}

TEST_F(MethodRun, BeginsWithTheStartScreen)
{
    const std::string note = "\n\n" + Text(GetLanguageText(L"METHOD_START_SCREEN_NOTE"));
    method.SetShowStartScreen(true);
    // Cancelling the start screen keeps the body from being reached. Without a help text the page
    // shows a default sentence.
    EXPECT_FALSE(RunBody(DoNothing, {User::Cancel()}));
    EXPECT_THAT(GetTexts(), ElementsAre("There is no description of this procedure." + note));

    // The help is a key into the language texts: this one is shown as Cancel.
    method.SetHelp(L"METHOD_LABEL_CANCEL");
    EXPECT_TRUE(RunBody(DoNothing, {User::Ok()}));
    EXPECT_THAT(GetTexts(), ElementsAre("Cancel" + note));
}

TEST_F(MethodRun, WithoutAUserInterfaceHasNoStartScreenAndTellsAllOfThem)
{
    method.SetShowStartScreen(true);
    method.body = Say(L"To whom it may concern");
    // Started directly with an empty name for the user interface. The start screen is skipped
    // although it is switched on, and the only page goes to the name "*".
    user.Begin(operations, {User::Ok()});
    operations.StartMethod(MethodId, L"");

    ASSERT_THAT(GetTexts(), ElementsAre("To whom it may concern"));
    EXPECT_EQ(user.GetPages()[0].userInterface, "*");
    EXPECT_THAT(userInterfaces.Take(), IsEmpty());
}

TEST_F(MethodRun, TakesItsTitleFromLabelOrButton)
{
    // The blank and the line break around the label must be gone from the title.
    GetLanguageSupport().SetText(L"label", L" Label\n");
    GetLanguageSupport().SetText(L"button", L"Button");
    method.SetLabel(L"label");
    method.SetButtonText(L"button");
    for (const auto& [fromButton, title] : {
             std::pair{true,  "Button"},
             {false, "Label" }
    })
    {
        method.SetButtonTextAsTitle(fromButton);
        RunBody(Say(L"Hello"), {User::Ok()});
        EXPECT_EQ(user.GetPages().at(0).title, title);
    }
}

TEST_F(MethodRun, SavesAfterANormalEndAndRunsTheAbortMethodsAfterAnyOther)
{
    struct Case
    {
        const char* name;
        CTestMethod::Body end;
        User::Script script;
        bool isNormal;
        const char* logged;
    };
    // The normal end has to come last: it leaves 77 in the online store, and an abnormal row after
    // it would find that value there. A null in the last column means that nothing may be logged,
    // so only the exception that is a real failure leaves a trace.
    const Case cases[] = {
        {"cancel button",  [](auto& library) { library.Acknowledge(L"?"); },   {User::Cancel()}, false, nullptr },
        {"cancel request", Say(L"!"),                                          {User::Close()},  false, nullptr },
        {"abort",          [](auto& library) { library.MethodAbort(L"Bye"); }, {User::Ok()},     false, nullptr },
        {"failure",        [](auto&) { throw std::runtime_error("Broken"); },  {},               false, "Broken"},
        {"normal end",     DoNothing,                                          {},               true,  nullptr },
    };
    std::string order;
    IMethod& first = AddTestMethod(environment, 2, L"First", [&](auto&) { order += "1"; });
    IMethod& second = AddTestMethod(environment, 3, L"Second", [&](auto&) { order += "2"; });
    for (const Case& c : cases)
    {
        SCOPED_TRACE(c.name);
        order.clear();
        const auto body = [&](CBuiltInLibraryBase& library)
        {
            // True again at the start of each row, because the list of abort methods was emptied
            // when the run before ended.
            EXPECT_TRUE(operations.CanCloseWithoutAbortMethods());
            method.AddAbortMethod(first);
            method.AddAbortMethod(second);
            EXPECT_FALSE(operations.CanCloseWithoutAbortMethods());
            // Written to the method's own copy. The value reaches the online store only if the
            // save flag is set and the body returns.
            library.PutUnsignedValue(AOTB::STRATEGY, 77);
            library.SetSaveValuesFlag();
            c.end(library);
        };
        EXPECT_EQ(RunBody(body, c.script), c.isNormal);
        // Both abort methods run in the order in which they were added, and neither runs after a
        // normal end.
        EXPECT_EQ(order, c.isNormal ? "" : "12");
        EXPECT_EQ(Value(online, AOTB::STRATEGY).GetUInt32() == 77, c.isNormal);
        EXPECT_FALSE(method.HasAbortMethods());
        if (c.logged)
            EXPECT_THAT(log.Take(), HasSubstr(c.logged));
        else
            EXPECT_EQ(log.Take(), "");
    }
}

TEST_F(MethodRun, AnAbortMethodTalksToTheSameUserAndCanEndTheList)
{
    // Runs as an abort method. The cancel must not disturb it, so its page still appears, and its
    // own abort ends the whole list.
    const auto stop = [&](CBuiltInLibraryBase& library)
    {
        operations.CancelMethod();  // meant for the method that has ended already
        EXPECT_EQ(method.GetActiveAbortMethod()->GetCallingMethod(), &method);
        library.MethodAbort(L"Enough");
    };
    CTestMethod& first = AddTestMethod(environment, 2, L"First", stop);
    first.SetShowStartScreen(true);
    CTestMethod& second = AddTestMethod(environment, 3, L"Second", DoNothing);
    const auto body = [&](CBuiltInLibraryBase& library)
    {
        method.AddAbortMethod(first);
        // The list holds 20 entries: the first method and 19 times the second, which may be added
        // repeatedly. The next one is refused.
        for (int count = 1; count < 20; ++count)
            EXPECT_EQ(method.AddAbortMethod(second), BuiltInResult::Success);
        EXPECT_EQ(method.AddAbortMethod(second), BuiltInResult::Refused);
        library.Acknowledge(L"Go on?");
    };
    // The cancel ends the body at its question and so starts the abort methods; the Ok answers the
    // page of the first one.
    RunBody(body, {User::Cancel(), User::Ok()});

    // Two pages in all: the abort method shows no start screen, although it is switched on.
    ASSERT_THAT(GetTexts(), ElementsAre("Go on?", "Enough"));
    EXPECT_EQ(user.GetPages()[1].userInterface, "Control");
    // The abort in the first entry keeps the 19 entries after it from running.
    EXPECT_EQ(second.normalEnds, 0);
    EXPECT_EQ(method.GetActiveAbortMethod(), nullptr);
    EXPECT_THAT(services.TakeErrors(),
                ElementsAre("There is an exception while processing abort method list.|Abort method list "
                            "processing is terminated by method_abort() builtin."));
}

TEST_F(MethodRun, InheritsNeitherCancelNorSaveModeFromTheRunBefore)
{
    EXPECT_TRUE(RunBody(
        [&](CBuiltInLibraryBase& library)
        {
            // This run writes no value and ends normally with a cancel still pending. Both the
            // flag and the cancel must be gone when the next run begins.
            library.SetSaveValuesFlag();
            operations.CancelMethod();  // too late: no page follows
        }));
    EXPECT_TRUE(RunBody(
        [](CBuiltInLibraryBase& library)
        {
            library.PutUnsignedValue(AOTB::STRATEGY, 77);
            library.DisplayMessage(L"Not cancelled");
        }));
    // The second run ends normally but never asked for saving, so its 77 is dropped with the copy.
    EXPECT_NE(Value(online, AOTB::STRATEGY).GetUInt32(), 77u);
}

TEST_F(MethodRun, ACancelWinsOverAnAnswerThatCameWithIt)
{
    // The answer comes in while the page is open, ahead of the cancel, and the run must still
    // count as cancelled.
    const User::Step answer = User::Meanwhile([&] { operations.MethodResponse(OkAnswer); });
    EXPECT_FALSE(RunBody(Say(L"Move the valve?"), {answer, User::Close()}));
}

TEST_F(MethodRun, IsCancelledOnlyBeforeItsLastPage)
{
    const CTestMethod::Body end = [](CBuiltInLibraryBase& library) { library.MethodAbort(L"Done"); };
    // The page of an abort is the last one, so cancelling it changes nothing and is not recorded.
    RunBody(end, {User::Close()});
    EXPECT_FALSE(method.WasCancelled());

    // Here the cancel comes before the last page: it is recorded, and the page is not shown at
    // all.
    const auto cancelFirst = [&](CBuiltInLibraryBase& library)
    {
        operations.CancelMethod();
        end(library);
    };
    RunBody(cancelFirst);
    EXPECT_TRUE(method.WasCancelled());
    EXPECT_THAT(user.GetPages(), IsEmpty());
}

TEST_F(MethodRun, APageTakesItsFirstAnswerThatIsXml)
{
    const auto body = [&](CBuiltInLibraryBase& library)
    {
        // Were this answer kept for later, it would cancel the first page.
        operations.MethodResponse(L"<Response clicked='cancel'/>");  // no page is open
        EXPECT_EQ(library.SelectFromList(L"Which?", {}, L"a;b;c"), 1u);
        EXPECT_EQ(library.SelectFromList(L"And now?", {}, L"a;b;c"), 0u);
    };
    // Broken XML fails with an error but leaves the page waiting. The next answer is well-formed
    // and is taken with its value 1, even though the button name is none of the usual ones.
    const auto answer = [&]
    {
        EXPECT_EQ(GetFailure([&] { operations.MethodResponse(L"<Response"); }).GetErrorCode(),
                  ErrorInvalidXml);
        operations.MethodResponse(L"<Response clicked='No'><Value value='1'/></Response>");
    };
    // Choose(2) comes after the first page has its answer. It must neither replace the 1 nor be
    // handed to the second page, which gets 0.
    EXPECT_TRUE(RunBody(body, {User::Meanwhile(answer), User::Choose(2), User::Choose(0)}));
}

TEST_F(MethodRun, FreesItsCopyHoweverItEnds)
{
    // An updater whose shared pointer lives exactly as long as the updater itself. The test keeps
    // only a weak pointer to it, which expires once the copy that owns the updater is destroyed.
    struct CWitness : CUpdaterBase
    {
        CWitness() : CUpdaterBase(nullptr, nullptr) {}
        const std::shared_ptr<int> life = std::make_shared<int>();
    };
    std::weak_ptr<int> copy;
    // Called for each run to fill the new copy, so the weak pointer is set to the latest witness
    // every time.
    const auto fill = [&](IVirtualMemory& store, IOperations*)
    {
        auto witness = std::make_unique<CWitness>();
        copy = witness->life;
        CParameterFactory(&store, nullptr)
            .CreateNumericParameter(1, L"one", EFloat)
            ->AddUpdater(std::move(witness));
    };
    CFFMethodEnvironment watched(interfaces, parameters, communication, services, nullptr, fill);
    COperations layer(watched);
    CTestMethod& copying = AddTestMethod(watched, 2, L"Copying");

    // One body returns and the other leaves by an exception; the copy must be freed after both.
    const CTestMethod::Body ends[] = {DoNothing, [](auto&) { throw cancel_exception(); }};
    for (const CTestMethod::Body& end : ends)
    {
        copying.body = [&](CBuiltInLibraryBase& library)
        {
            // The copy has to be alive during the body, or its expiry afterwards would prove
            // nothing.
            EXPECT_FALSE(copy.expired());
            end(library);
        };
        layer.StartMethod(2, L"");
        EXPECT_TRUE(copy.expired());
    }
    EXPECT_EQ(copying.normalEnds, 1);
}

TEST_F(MethodRun, HasLocalVariablesOfItsOwn)
{
    const auto body = [&](CBuiltInLibraryBase&)
    {
        CMethodVariableVM& variables = method.GetLocalVariables();
        CInt32Parameter& count = variables.DeclareInteger(L"count");
        EXPECT_EQ(count, 0);
        count = -5;
        variables.DeclareFloat(L"angle") = 1.5f;
        // A parameter made through the factory under a name already in use must not displace the
        // declared variable: the lookup still finds the integer, and the count stays at two.
        CParameterFactory(&variables, nullptr).CreateNumericParameter(9, L"count", EFloat);

        EXPECT_EQ(count, -5);
        EXPECT_EQ(variables.GetNumericParameter(L"count"), &count);
        EXPECT_EQ(variables.GetCount(), 2u);
        EXPECT_EQ(variables.GetPrimitiveParameter(L"other"), nullptr);
        EXPECT_THAT(services.TakeErrors(),
                    ElementsAre("Access violation!|Local variable other does not exist"));
    };
    EXPECT_TRUE(RunBody(body));
    // The second run declares the same names again and finds count at 0, not at the -5 of the
    // first run.
    EXPECT_TRUE(RunBody(body));
}
}  // namespace

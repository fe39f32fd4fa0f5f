/*
 * Checks which next states and which calls each DTM state allows, what a refused change throws,
 * and how observers hear of accepted ones. A test forces the machine into its start state before
 * it registers observers, then makes further changes and compares what was written down. Both
 * observers write into one shared record, so it shows the order across them as well as the texts.
 */
#include "framework/dtm/DTMStateMachine.h"

#include <functional>
#include <string>
#include <vector>

#include <gmock/gmock.h>

#include "tests/support/Failure.h"
#include "tests/support/Text.h"

using enum DtmState;
using testing::ElementsAre;

namespace
{
// The first value past the last state. The table test below has one row for each of the 12 states.
constexpr long StateCount = 12;
constexpr long ConditionCount = 58;

class CObserver : public IStateObserver
{
public:
    CObserver(std::string name, std::vector<std::string>& record) : m_name(std::move(name)), m_record(record)
    {
    }

    // The entry is written before the reaction runs, so a change made by the reaction comes later
    // in the record, and an observer that throws has still left its entry.
    void OnStateChanged(DtmState previous, DtmState state, const _bstr_t& text) override
    {
        m_record.push_back(m_name + ": " + Text(CDTMStateMachine::GetStateName(previous)) + " to " +
                           Text(CDTMStateMachine::GetStateName(state)) + Text(text));
        if (reaction) reaction();
    }

    // May be empty, in which case the observer only records.
    std::function<void()> reaction;

private:
    const std::string m_name;
    std::vector<std::string>& m_record;
};

struct StateMachine : testing::Test
{
    CDTMStateMachine machine;
    CStateTracker& tracker = machine.GetStateTracker();
    // Must stand before the observers, which keep a reference to it.
    std::vector<std::string> record;
    CObserver first{"first", record};
    CObserver second{"second", record};
};
}  // namespace

// Takes the states in turn by force, because neighbouring rows are often no allowed transition:
// NewEnabled, for example, does not lead to ExistingCreated.
TEST_F(StateMachine, AllowsWhatEachStateAllows)
{
    struct Case
    {
        DtmState state;
        // In the order of the enumeration's values, since the loop below collects them in
        // ascending order.
        std::vector<DtmState> next;
        long calls;
    };
    const Case cases[] = {
        {Up,               {NewCreated, ExistingCreated},         2 },
        {NewCreated,       {NewEnabled},                          2 },
        {NewEnabled,       {Running, Zombie},                     6 },
        {ExistingCreated,  {Running},                             2 },
        {Running,          {Configured},                          16},
        {Configured,       {Destroyed, CommunicationSet, Zombie}, 32},
        {GoingOffline,     {Online, CommunicationSet},            39},
        {Online,           {GoingOffline, CommunicationSet},      46},
        {GoingOnline,      {Online, CommunicationSet},            46},
        {Destroyed,        {Zombie},                              1 },
        {CommunicationSet, {Configured, GoingOnline},             48},
        {Zombie,           {NewCreated, ExistingCreated},         2 },
    };
    EXPECT_EQ(machine.GetState(), Up);
    for (const Case& c : cases)
    {
        SCOPED_TRACE(Text(CDTMStateMachine::GetStateName(c.state)));
        machine.SetState(c.state, true, {});

        std::vector<DtmState> next;
        // Starts one below the first value and ends one past the last, so values outside the
        // enumeration must be refused too.
        for (long state = -1; state <= StateCount; ++state)
            if (machine.IsTransitionAllowed(DtmState(state))) next.push_back(DtmState(state));
        long calls = 0;
        // Adds up the allowed conditions, true counting as 1. A wrong total tells that the set has
        // changed, but not which condition did.
        for (long call = -1; call <= ConditionCount; ++call)
            calls += machine.IsConditionAllowed(FdtCondition(call));

        EXPECT_EQ(next, c.next);
        EXPECT_EQ(calls, c.calls);
        EXPECT_EQ(machine.IsCommunicationSet(), machine.IsConditionAllowed(FdtCondition::TransactionRequest));
    }
    EXPECT_EQ(Text(CDTMStateMachine::GetStateName(DtmState(StateCount))), "?Unknown State?");
    EXPECT_EQ(Text(CDTMStateMachine::GetConditionName(FdtCondition(ConditionCount))),
              "? Unknown Condition ?");
}

TEST_F(StateMachine, RefusedOrEmptyChangeReachesNoObserver)
{
    machine.SetState(Running, true, {});
    // Registered for the target that is refused and for the state that stays, so a notice of
    // either kind would show up in the record.
    tracker.RegisterStateObserver(Online, &first);
    tracker.RegisterStateObserver(Running, &first);

    const CBaseException failure = GetFailure([&] { machine.SetState(Online, false, {}); });
    EXPECT_EQ(failure.GetErrorCode(), ErrorInvalidStateTransition);
    EXPECT_EQ(Text(failure.GetAdditionalText()), "Running -> Online");
    // Without force, a change to the present state is refused as well, because Running is not
    // among its own next states. With force it is accepted, but tells nobody.
    EXPECT_TRUE(GetFailure([&] { machine.SetState(Running, false, {}); }).HasError());
    machine.SetState(Running, true, {});

    EXPECT_EQ(machine.GetState(), Running);
    EXPECT_THAT(record, testing::IsEmpty());
}

TEST_F(StateMachine, TellsObserversInTheirOrderEvenWhenOneFails)
{
    machine.SetState(Running, true, {});
    // The exception must neither reach the caller of SetState nor keep the second observer from
    // its notice.
    first.reaction = [] { throw std::runtime_error("observer"); };
    tracker.RegisterTransitionObserver(Running, Configured, &first);
    const DWORD id = tracker.RegisterStateObserver(Configured, &second);

    machine.SetState(Configured, false, L"!");
    // Nobody is registered for CommunicationSet. The way back to Configured then reaches only the
    // second observer, as the first waits for the transition that starts at Running.
    machine.SetState(CommunicationSet, false, {});
    machine.SetState(Configured, false, {});
    tracker.Unregister(id);
    // An id that has already been given back is accepted without effect.
    tracker.Unregister(id);
    machine.SetState(CommunicationSet, false, {});
    machine.SetState(Configured, false, {});

    EXPECT_THAT(record, ElementsAre("first: Running to Configured!", "second: Running to Configured!",
                                    "second: CommunicationSet to Configured"));
}

TEST_F(StateMachine, ChangeFromInsideAnObserverNamesTheStateThatItLeft)
{
    machine.SetState(Online, true, {});
    // Runs while the change to CommunicationSet is still being announced. It is an allowed
    // transition only because the machine is already in the new state when it calls its observers.
    first.reaction = [&] { machine.SetState(Configured, false, {}); };
    tracker.RegisterStateObserver(CommunicationSet, &first);
    tracker.RegisterStateObserver(CommunicationSet, &second);
    tracker.RegisterStateObserver(Configured, &second);
    tracker.RegisterTransitionObserver(Configured, Zombie, &second);

    machine.SetState(CommunicationSet, false, {});
    machine.SetState(Zombie, false, {});

    // The inner change is announced in full before the outer one goes on to the second observer.
    // That late notice still names Online and CommunicationSet, although the machine is in
    // Configured by then.
    EXPECT_THAT(record,
                ElementsAre("first: Online to CommunicationSet", "second: CommunicationSet to Configured",
                            "second: Online to CommunicationSet", "second: Configured to Zombie"));
}

TEST_F(StateMachine, ObserverMayEndAllRegistrations)
{
    // Empties the registrations while the tracker is going through them. The second observer,
    // registered for the same state, must then hear nothing.
    first.reaction = [&] { tracker.UnregisterAll(); };
    tracker.RegisterStateObserver(NewCreated, &first);
    tracker.RegisterStateObserver(NewCreated, &second);

    machine.SetState(NewCreated, false, {});

    EXPECT_THAT(record, ElementsAre("first: Up to NewCreated"));
}

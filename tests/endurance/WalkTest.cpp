// One seeded random walk drives the registered libraries as frames and people do, in any order and state. It
// prints each step before its end, so that a crash or a hang shows what led there.

#include <gtest/gtest.h>

#include <chrono>
#include <condition_variable>
#include <cstdio>
#include <cstdlib>
#include <mutex>
#include <thread>

#include "tests/endurance/Steps.h"
#include "tests/support/CrashHandler.h"
#include "tests/system/SystemTest.h"

using namespace testing;

namespace
{
// Run chooses between index 0 and 1, so it has to change along with this number.
constexpr unsigned Places = 2;

// A text that is no number gives 0, not the other value; that one is only for a variable that is
// not set.
unsigned GetNumber(const char* variable, unsigned otherwise)
{
    const char* const text = std::getenv(variable);
    return text ? std::strtoul(text, nullptr, 10) : otherwise;
}

// Ends a process that gives no sign of life any more.
class CWatchdog
{
public:
    CWatchdog() : m_thread([this] { Watch(); }) {}
    ~CWatchdog()
    {
        // Must come before the join, which would otherwise wait for a thread that still has its
        // patience to run out.
        Feed(true);
        m_thread.join();
    }

    void Feed(bool isOver = false)
    {
        const std::lock_guard lock(m_mutex);
        m_isFed = true;
        m_isOver = isOver;
        m_changed.notify_all();
    }

private:
    void Watch()
    {
        constexpr auto Patience = std::chrono::minutes(12);
        std::unique_lock lock(m_mutex);
        while (!m_isOver)
        {
            // Reset under the lock, which only the waiting gives up, so no feeding gets lost. Each
            // one starts the twelve minutes anew.
            m_isFed = false;
            if (m_changed.wait_for(lock, Patience, [this] { return m_isFed; })) continue;
            fprintf(stderr, "\nThere is no sign of life any more.\n");
            PrintAllStacks();
            // Ends the process at once, without destructors, on which a thread that hangs could
            // block. The stacks are printed before for that reason.
            TerminateProcess(GetCurrentProcess(), 3);
        }
    }

    std::mutex m_mutex;
    std::condition_variable m_changed;
    bool m_isFed = false;
    bool m_isOver = false;
    std::thread m_thread;  // last: it uses the others
};

class CWalk
{
public:
    explicit CWalk(unsigned seed) : m_seed(seed)
    {
        for (unsigned i = 0; i < Places; ++i)
        {
            // The lambdas keep a reference to the place. It stays valid when the vector grows,
            // because only the pointers move.
            CPlace& place = *m_places.emplace_back(std::make_unique<CPlace>("FV-" + std::to_string(101 + i)));
            place.onEvent = [&](const Bench::Call& call, Bench::Reply& reply)
            { OnEvent(place, call, reply); };
            place.onCall = [&](const std::string& method) { OnCall(place, method); };
        }
    }

    void Run(unsigned steps, std::chrono::seconds time)
    {
        const auto end = std::chrono::steady_clock::now() + time;
        const auto goesOn = [&] { return !Test::HasFailure() && std::chrono::steady_clock::now() < end; };
        for (unsigned number = 1; number <= steps && goesOn(); ++number)
        {
            // Starting from the seed and the number, a step does not depend on how many draws the
            // steps before it made.
            m_dice.Begin(m_seed, number);
            m_callsToStrike = m_dice.Below(1000);
            CPlace& place = *m_places[m_dice.Hits(70) ? 0 : 1];
            Take(place, std::to_string(number) + " " + Text(place.frame.GetSystemTag()),
                 PickStep(place, m_dice, false));
            Bench::DispatchMessages();
            place.Tidy();
            // Both places are examined after each step, not only the one that took it.
            for (const auto& each : m_places)
            {
                each->TakeWrites();
                each->ExpectNoBreach();
            }
        }
        printf("\n");
    }

private:
    void Take(CPlace& place, const std::string& label, const Step& step)
    {
        printf("\n%s %s ", label.c_str(), step.name);
        fflush(stdout);
        m_watchdog.Feed();
        const std::string what = step.take(place, m_dice);
        printf("%s", what.c_str());
        fflush(stdout);
    }

    void OnEvent(CPlace& place, const Bench::Call& call, Bench::Reply& reply)
    {
        m_watchdog.Feed();
        if (call.method == "UserDialog") reply.text = AnswerDialog(call.arguments[0], m_dice);
        // Any event is refused in 3 percent of the cases, also one that comes while a nested step
        // runs. Only the nesting below is limited to one level.
        if (m_dice.Hits(3)) reply.accepted = false;
        if (m_isInEvent || !m_dice.Hits(5)) return;

        m_isInEvent = true;
        Take(place, "  inside " + call.method + ":", PickStep(place, m_dice, true));
        m_isInEvent = false;
    }

    void OnCall(CPlace& place, const std::string& method)
    {
        // With 2, two calls pass and the third is struck. The counter then wraps around to its
        // largest value, so there is practically one strike a step. It is used up even if no
        // control is open at that moment.
        if (m_isInEvent || m_callsToStrike-- || place.GetControls().empty()) return;

        m_isInEvent = true;
        const std::string label = "  inside " + method + ":";
        if (m_dice.Hits(30))
            Take(place, label, PickStep(place, m_dice, true));
        else
            CloseControl(place, label);
        m_isInEvent = false;
    }

    // Mostly it is the very one that calls.
    static void CloseControl(CPlace& place, const std::string& label)
    {
        printf("\n%s The frame closes the latest control", label.c_str());
        fflush(stdout);
        // Holds the control while the frame lets go of it, as the list may give up its own
        // pointer.
        const std::shared_ptr<CPlace::Control> control = place.GetControls().back();
        if (!place.CloseControl(*control)) printf(", which refuses");
    }

    // Declared first and so destroyed last: it still watches while the places let go, which can
    // wait and raise events.
    CWatchdog m_watchdog;
    const unsigned m_seed;
    CDice m_dice;
    std::vector<std::unique_ptr<CPlace>> m_places;
    bool m_isInEvent = false;
    unsigned m_callsToStrike = 0;
};

class Endurance : public CLibraryTest, public WithParamInterface<unsigned>
{
protected:
    ~Endurance() override
    {
        const HMODULE control = GetModuleHandleW(L"Qerit_FF_ZODOvovid.dll");
        // The walk is gone by now. The next test starts only when the library, if it is loaded,
        // reports that none of its objects are left.
        WaitUntil([&]
                  { return !control || GetExport<HRESULT WINAPI()>(control, "DllCanUnloadNow")() == S_OK; });
    }
};

TEST_P(Endurance, NothingBreaks)
{
    constexpr std::chrono::seconds Brief(30), Long = std::chrono::hours(24);
    // SEED overrides the parameter, so all three instances then walk with the same seed.
    const unsigned seed = GetNumber("SEED", GetParam());
    const unsigned steps = GetNumber("STEPS", 0);
    printf("The seed is %u", seed);
    // Without STEPS, or with 0, the walk ends after 1000 steps or 30 seconds, whichever comes
    // first. The time is only looked at between steps.
    steps ? CWalk(seed).Run(steps, Long) : CWalk(seed).Run(1000, Brief);
}

INSTANTIATE_TEST_SUITE_P(Seed, Endurance, Values(1, 2, 3));
}  // namespace

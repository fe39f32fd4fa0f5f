#pragma once

#include <chrono>
#include <functional>
#include <map>

#include "DeviceModel/methods/MethodEnvironment.h"
#include "DeviceModel/methods/Operations.h"
#include "tests/support/PositionerModel.h"
#include "tests/support/ScriptedUser.h"

// The time that a method waits passes for the simulated valve, and takes none.
class CPositionerClock : public IMethodClock
{
public:
    using Time = std::chrono::milliseconds;

    explicit CPositionerClock(Bench::CPositioner& positioner) : m_positioner(positioner) {}

    Time GetTime() const { return m_now; }  // all that was waited
    void At(Time time, std::function<void()> event) { m_events.emplace(time, std::move(event)); }

    void Wait(DWORD milliseconds, HANDLE cancelEvent) override
    {
        const Time end = m_now + Time(milliseconds);
        while (!m_events.empty() && m_events.begin()->first <= end)
        {
            const auto event = m_events.extract(m_events.begin());
            PassTo(std::max(event.key(), m_now));
            event.mapped()();
            if (WaitForSingleObject(cancelEvent, 0) == WAIT_OBJECT_0) return;
        }
        PassTo(end);
    }

private:
    void PassTo(Time time) { m_positioner.PassTime(time - std::exchange(m_now, time)); }

    Bench::CPositioner& m_positioner;
    Time m_now{0};
    std::multimap<Time, std::function<void()>> m_events;
};

// The positioner's model with a method layer, a user and a clock. All happens on this thread. The method
// store is empty until the test fills it:
//
//     CPositionerMethods model;
//     CMethodInitializer(model.environment).Initialize();
//     model.clock.At(30s, [&] { model.operations.CancelMethod(); });
//     model.Run(L"AOTB__METHOD__autosetup_method", {User::Press(1), User::Press(1)});
//     EXPECT_THAT(model.positioner.TakeWrites(), ElementsAre(...));
//     EXPECT_TRUE(model.user.HasSeen({L"checkingDeviceMode", ...}));
class CPositionerMethods : public CPositionerModel
{
public:
    static constexpr wchar_t UserInterface[] = L"Control";  // it also hears of the online data set

    CPositionerMethods()
    {
        access.SetTimeouts(30000, 30000, 30000);
        environment.SetOperations(&operations);
        environment.SetClock(clock);
        communication.SetOperations(&operations);
        for (CVirtualMemory* const dataSet : {&offline, &online})
        {
            dataSet->EvaluateAllRelations();
            dataSet->BeginWorkingCopy();
        }
        online.SetNotificationSink(&userInterfaces);
        online.AddSubscriber(UserInterface);
    }

    // Starts it as the control does. The method must take the whole script and report its end once. What else
    // the user interfaces were told is in "notifications".
    void Run(const _bstr_t& method, const User::Script& script = {})
    {
        userInterfaces.Take();
        user.Begin(operations, script);
        operations.StartMethodByName(method, UserInterface);
        notifications = userInterfaces.Take();
        EXPECT_EQ(user.GetUnusedSteps(), 0u) << "the method has ended before the script";
        EXPECT_EQ(std::erase(notifications, "Control " + std::to_string(UINotifyMethodFinished) + " "), 1u);
    }

    Bench::CPositioner& positioner = parent.GetPositioner();
    CPositionerClock clock{positioner};
    CScriptedUser user{userInterfaces};
    const CFFBaseLibraryInterfaces interfaces{
        &access, {&notification, &user, nullptr, nullptr, nullptr, &dtm, nullptr}
    };
    CFFMethodEnvironment environment{interfaces, parameters, communication,
                                     services,   nullptr,    CreateParameters};
    COperations operations{environment};
    std::vector<std::string> notifications;  // of the last run

private:
    static void CreateParameters(IVirtualMemory& store, IOperations* operations)
    {
        CParameterInitializerCustom(&store, nullptr, operations).Initialize();
    }
};

/*
 * Checks in which order the queue delivers and how often it fetches a control. Listeners
 * registered in the global interface table write their letter when fetched and the number of each
 * notification they get, so a single string shows the whole course. Deliver runs on the test's
 * thread and returns once a listener has stopped the queue.
 */
#include "framework/dtm/NotificationQueue.h"

#include <gtest/gtest.h>

#include <functional>
#include <map>
#include <string>

#include "framework/foundation/GIT.h"
#include "platform/com/Object.h"
#include "platform/interfaces/FdtInterfaces.h"

namespace
{
// The controls A, B and Z, told on the thread of the test until it is Z's turn.
struct Delivery
{
    Delivery();
    ~Delivery();
    // Numbers start at 1, so the digits in the news are the positions in the order of pushing.
    void Push(char control) { queue.Push({cookies[control], ++pushed, {}}); }

    CNotificationQueue queue;
    std::map<char, DWORD> cookies;
    long pushed = 0;
    std::string news;  // the name of a control each time it is fetched, and the number of each notification
    std::function<void(Delivery&)> onUpdate;
};

class CListener final : public CComObject<IUpdateUI, IDtmActiveXControl>
{
public:
    CListener(char name, Delivery& delivery) : m_name(name), m_delivery(delivery) {}

    STDMETHODIMP UpdateUI(long id, VARIANT) override
    {
        m_delivery.news += std::to_string(id);
        if (m_name == 'Z') m_delivery.queue.Stop();
        m_delivery.onUpdate(m_delivery);
        return S_OK;
    }
    STDMETHODIMP Init(BSTR, BSTR, IDtm*, VARIANT_BOOL*) override { return E_NOTIMPL; }
    STDMETHODIMP PrepareToRelease(VARIANT_BOOL*) override { return E_NOTIMPL; }

private:
    void* FindInterface(REFIID id) override
    {
        // The control is registered under IDtmActiveXControl, so a request for IUpdateUI marks a
        // fetch by the queue and not the registration.
        if (id == __uuidof(IUpdateUI)) m_delivery.news += m_name;
        return CComObject::FindInterface(id);
    }

    const char m_name;
    Delivery& m_delivery;
};

// Defined only here because it needs the complete CListener.
Delivery::Delivery()
{
    for (const char name : {'A', 'B', 'Z'})
    {
        // Takes over the reference from new without adding one; after the loop turn the
        // registration keeps the control alive.
        const IUnknownPtr control((new CListener(name, *this))->GetOwnUnknown(), false);
        cookies[name] = CGIT::GetInstance().RegisterInterface(control, __uuidof(IDtmActiveXControl));
    }
}

Delivery::~Delivery()
{
    for (const auto& [name, cookie] : cookies) CGIT::GetInstance().RevokeInterface(cookie);
}

TEST(NotificationQueue, FetchesAControlOnceForAllThatWaitsForIt)
{
    const auto doNothing = [](Delivery&) {};
    const auto pushForTheSame = [](Delivery& d)  // up to a limit, else a fault would keep us here for ever
    {
        if (d.pushed < 9) d.Push('A');
    };
    const auto pushNext = [](Delivery& d)
    {
        if (d.pushed < 4) d.Push(d.pushed < 3 ? 'A' : 'Z');
    };
    // Takes back notification 3 while 1 is being handled, so the queue must not deliver from what
    // it gathered earlier.
    const auto leave = [](Delivery& d) { d.queue.RemoveNotifications(d.cookies['A']); };
    // B runs first here; 2 and 4 for A are then dropped because its cookie leads nowhere, and
    // delivery goes on to Z.
    const auto revoke = [](Delivery& d) { CGIT::GetInstance().RevokeInterface(d.cookies['A']); };
    // Ends delivery at once, even though 3 waits for the control already fetched.
    const auto stop = [](Delivery& d) { d.queue.Stop(); };
    // The first case pushes A1 B2 A3 B4 Z5 and expects "A13B24Z5": A is fetched once for 1 and 3.
    // In the second, what A gets pushed during its turn waits behind B and Z, so A cannot keep the
    // others waiting. In the third nobody else waits, and 2 and 3 still use the pointer fetched
    // for 1.
    const struct
    {
        const char* name;
        std::string waiting;  // for whom each is
        std::function<void(Delivery&)> onUpdate;
        const char* news;
    } cases[] = {
        {"for two in turn",               "ABABZ", doNothing,      "A13B24Z5"},
        {"each brings the first another", "ABZ",   pushForTheSame, "A1B2Z3"  },
        {"for one, one after the other",  "A",     pushNext,       "A123Z4"  },
        {"the first leaves",              "ABABZ", leave,          "A1B24Z5" },
        {"the first has gone",            "BABAZ", revoke,         "B13Z5"   },
        {"the end",                       "ABAB",  stop,           "A1"      },
    };
    for (const auto& c : cases)
    {
        SCOPED_TRACE(c.name);
        Delivery delivery;
        delivery.onUpdate = c.onUpdate;
        for (const char control : c.waiting) delivery.Push(control);
        delivery.queue.Deliver();
        EXPECT_EQ(delivery.news, c.news);
    }
}
}  // namespace

#pragma once

#include <functional>
#include <utility>

#include "framework/foundation/MessagePump.h"
#include "framework/foundation/Thread.h"

// A thread that runs beside the test. The test serves COM calls while it waits for its end.
class COtherApartment
{
public:
    explicit COtherApartment(std::function<void()> body)
    {
        Threading::BeginThread(m_thread, std::move(body));
    }
    ~COtherApartment() { Join(); }

    void Join() const { WaitForHandleWithMessagePump(m_thread.GetHandle(), INFINITE); }

private:
    Threading::CThreadHandle m_thread;
};

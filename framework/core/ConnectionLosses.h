#pragma once

#include <atomic>

#include "platform/com/Com.h"

// A view connects anew whenever the connection has ended, and reads its page. Where a read of that ends the
// connection each time, this tells when to stop.
class CConnectionLosses
{
public:
    void Add()
    {
        m_count = IsRecent() ? m_count + 1 : 1;
        m_last = GetTickCount();
    }
    void Forget() { m_count = 0; }
    bool AreTooMany() const { return m_count >= MostInARow && IsRecent(); }

private:
    static constexpr unsigned MostInARow = 3;
    static constexpr DWORD Pause = 60000;  // milliseconds without a loss, which end the row

    bool IsRecent() const { return GetTickCount() - m_last < Pause; }

    std::atomic<unsigned> m_count = 0;
    std::atomic<DWORD> m_last = 0;
};

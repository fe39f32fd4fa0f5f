/*
 * Hands out process-wide numbers from an atomic counter, without a lock, and GUIDs as text.
 */
#include "framework/foundation/IdGenerator.h"

#include <climits>

#include "framework/foundation/Logger.h"
#include "framework/foundation/ProcessObjects.h"

std::atomic<unsigned long> CIdGenerator::m_lastId = 1;

unsigned long CIdGenerator::GetId() const
{
    unsigned long last = m_lastId;
    // A failed exchange loads the current value into last, so the next round starts from it. After
    // success last is the previous value: 1 becomes 2, and 2 is returned. ULONG_MAX is followed by
    // 1, so 0 is skipped.
    while (!m_lastId.compare_exchange_weak(last, last == ULONG_MAX ? 1 : last + 1))
    {
    }
    if (last != ULONG_MAX) return last + 1;

    GetLogger().Log(LOG_LEVEL_WARNING, {}, "CIdGenerator::GetId", L"Id overflow -> 0", {});
    return 1;
}

_bstr_t CIdGenerator::GetUuid() const
{
    GUID id;
    wchar_t text[39];  // {8-4-4-4-12} and its end
    if (FAILED(CoCreateGuid(&id)) || !StringFromGUID2(id, text, 39)) return {};

    // The text has 38 characters with braces at 0 and 37. Ending it at 37 and starting at 1 leaves
    // the 36 between them.
    text[37] = 0;
    return CharLowerW(text + 1);
}

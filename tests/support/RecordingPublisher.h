/*
 * Logs the dirty and publish calls in order, while SetChanged just raises a flag that Take does
 * not reset.
 */
#pragma once

#include <string>
#include <utility>
#include <vector>

#include "framework/dtm/Persistence.h"

// Stands for the persistence manager: keeps what it is told.
class CRecordingPublisher : public IDataSetPublisher
{
public:
    void SetDirty() override { m_calls.emplace_back("dirty"); }
    void SetChanged() override { hasChanged = true; }
    void Publish(bool, bool force) override
    {
        m_calls.emplace_back(force ? "publish by force" : "publish");
        // The call is logged before the throw, so a failed attempt to publish can be seen too.
        if (fails) throw _com_error(E_OUTOFMEMORY);
    }

    std::vector<std::string> Take() { return std::exchange(m_calls, {}); }

    bool fails = false;
    bool hasChanged = false;

private:
    std::vector<std::string> m_calls;
};

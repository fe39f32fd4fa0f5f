#pragma once

#include <map>
#include <string>

#include "framework/foundation/AutoLock.h"
#include "framework/foundation/StringUtilities.h"

// Counts the cancels of procedures. So none is lost that comes between a procedure's queue and its run.
class CMethodCancels
{
public:
    void Add(const _bstr_t& userInterface)  // whose procedures are meant; without a name, everybody's
    {
        const CAutoLock lock(m_section);
        ++m_counts[std::wstring(ToView(userInterface))];
    }
    unsigned Count(const _bstr_t& userInterface) const  // those that are meant for its procedures
    {
        const CAutoLock lock(m_section);
        unsigned count = 0;
        for (const auto& [name, cancels] : m_counts)
            if (name.empty() || name == ToView(userInterface)) count += cancels;
        return count;
    }

private:
    mutable CCriticalSection m_section;
    std::map<std::wstring, unsigned> m_counts;
};

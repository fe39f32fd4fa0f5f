/*
 * Acts as both the service provider and its logger, and sorts errors and warnings into two lists
 * that a test takes separately.
 */
#pragma once

#include <string>
#include <utility>
#include <vector>

#include "DeviceModel/commands/LookupService.h"
#include "tests/support/Text.h"

// The common services of a device model, with a log that can be read.
class CRecordingServices : public ICommonServices, public IDeviceModelLogger
{
public:
    // The logger is this object itself; the cast is needed because the getter is const but logging
    // changes the lists.
    IDeviceModelLogger* GetLogger() const override { return const_cast<CRecordingServices*>(this); }
    INameLookup* GetNameLookup() const override { return &m_names; }

    void Log(long severity, const _bstr_t& message, const _bstr_t& details) override
    {
        // Entries of other severities are dropped.
        if (severity == SeverityError) m_errors.push_back(Text(message) + "|" + Text(details));
        if (severity == SeverityWarning) m_warnings.push_back(Text(message) + "|" + Text(details));
    }

    std::vector<std::string> TakeErrors() { return std::exchange(m_errors, {}); }  // "message|details"
    std::vector<std::string> TakeWarnings() { return std::exchange(m_warnings, {}); }

private:
    // Mutable because the const GetNameLookup hands out a pointer through which it can be changed.
    mutable CLookupService m_names;
    std::vector<std::string> m_errors;
    std::vector<std::string> m_warnings;
};

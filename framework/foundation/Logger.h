#pragma once

#include <atomic>

#include "framework/foundation/AutoLock.h"
#include "framework/foundation/Location.h"

enum LogLevel : long
{
    LOG_LEVEL_ERROR = 1,
    LOG_LEVEL_WARNING = 2,
    LOG_LEVEL_INFO = 3,
    LOG_LEVEL_TRACE = 4,
    LOG_LEVEL_LIBRARY_TRACE = 5,
};

LogLevel StringToLogLevel(const _bstr_t& name);  // an unknown name gives LOG_LEVEL_ERROR

// All diagnostic output. No operation throws; the result says whether an entry was written.
class CLogger
{
public:
    virtual bool WriteText(const _bstr_t& text) = 0;  // at every level
    virtual bool Log(long level, const _bstr_t& context, const CLocation& location, const _bstr_t& message,
                     const _bstr_t& details) = 0;
    virtual bool Configure(const _bstr_t& xml) = 0;  // <Configuration outFile truncate maxSize logLevel/>
    virtual ~CLogger() = default;

    virtual bool IsLogged(long level) const = 0;  // saves building the texts of an entry that nobody reads
};

// Writes to one file, or to the debugger where the configuration names none. Silent until configured.
class CDefaultLogger : public CLogger
{
public:
    CDefaultLogger() = default;
    CDefaultLogger(const CDefaultLogger&) = delete;
    CDefaultLogger& operator=(const CDefaultLogger&) = delete;
    ~CDefaultLogger() override;

    bool WriteText(const _bstr_t& text) override;
    bool Log(long level, const _bstr_t& context, const CLocation& location, const _bstr_t& message,
             const _bstr_t& details) override;
    bool Configure(const _bstr_t& configuration) override;
    bool IsLogged(long level) const override;

private:
    void ReadConfiguration(const _bstr_t& configuration);
    void WriteHeader(const _bstr_t& configuration);
    bool WriteLine(const _bstr_t& text);

    HANDLE m_file = INVALID_HANDLE_VALUE;
    std::atomic<bool> m_configured = false;
    DWORD m_maximumSize = 0;  // bytes; 0 is no limit
    std::atomic<long> m_level = LOG_LEVEL_WARNING;
    CCriticalSection m_section;
};

#pragma once

#include "platform/com/Com.h"

enum LogSeverity : long
{
    SeverityError = 0,
    SeverityWarning = 1,
    SeverityInfo = 2,
};

// The log of the device model.
class IDeviceModelLogger
{
public:
    virtual ~IDeviceModelLogger() = default;
    virtual void Log(long severity, const _bstr_t& message, const _bstr_t& details) = 0;
    void LogInfo(const _bstr_t& message, const _bstr_t& details) { Log(SeverityInfo, message, details); }
};

// Names of parameters, commands and methods, and their ids. The first registration of an id or a name holds.
class INameLookup
{
public:
    virtual ~INameLookup() = default;
    virtual _bstr_t GetNameForID(DWORD id) const = 0;
    virtual DWORD GetIDForName(const _bstr_t& name) const = 0;  // throws for an unknown name
    virtual void AddName(DWORD id, const _bstr_t& name) = 0;
    virtual void RemoveName(const _bstr_t& name) = 0;
    virtual bool HasName(const _bstr_t& name) const = 0;
    virtual bool HasID(DWORD id) const = 0;
};

// What every part of the device model gets from it.
class ICommonServices
{
public:
    virtual ~ICommonServices() = default;
    virtual IDeviceModelLogger* GetLogger() const = 0;
    virtual INameLookup* GetNameLookup() const = 0;
};

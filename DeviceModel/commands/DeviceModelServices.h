/*
 * A logger, and an object that owns it together with a name lookup and hands out both.
 */
#pragma once

#include "DeviceModel/commands/LookupService.h"

// Writes to the log of the process, as the device model.
class CDeviceModelLogger : public IDeviceModelLogger
{
public:
    CDeviceModelLogger();
    CDeviceModelLogger(const CDeviceModelLogger&) = delete;
    CDeviceModelLogger& operator=(const CDeviceModelLogger&) = delete;
    ~CDeviceModelLogger() override;

    void Log(long severity, const _bstr_t& message, const _bstr_t& details) override;
};

class CCommonServices : public ICommonServices
{
public:
    IDeviceModelLogger* GetLogger() const override { return &m_logger; }
    INameLookup* GetNameLookup() const override { return &m_nameLookup; }

private:
    // Mutable because the const getters return pointers through which the members can be changed.
    // The pointers last as long as this object.
    mutable CDeviceModelLogger m_logger;
    mutable CLookupService m_nameLookup;
};

#pragma once

#include "DeviceModel/management/MIBObject.h"

class CFFCurrentTime : public CMIBObjectOf<MIBObjectId::CurrentTime>
{
public:
    using CMIBObjectOf::CMIBObjectOf;
    _bstr_t GetTimeValue() const { return GetTimeAsHex(L"CurrentTime"); }
};

class CFFTimeLastReceived : public CMIBObjectOf<MIBObjectId::TimeLastReceived>
{
public:
    using CMIBObjectOf::CMIBObjectOf;
    _bstr_t GetTimeValue() const { return GetTimeAsHex(L"TimeLastReceived"); }
};

class CFFDeviceId : public CMIBObjectOf<MIBObjectId::DeviceId>
{
public:
    using CMIBObjectOf::CMIBObjectOf;
    _bstr_t GetDeviceId() const { return GetText(L"DeviceId"); }
};

class CFFPdTag : public CMIBObjectOf<MIBObjectId::PdTag>
{
public:
    using CMIBObjectOf::CMIBObjectOf;
    _bstr_t GetPdTag() const { return GetText(L"PdTag"); }
};

class CFFFbStartEntry : public CMIBObjectOf<MIBObjectId::FbStartEntry>
{
public:
    using CMIBObjectOf::CMIBObjectOf;
    _bstr_t GetStartTimeOffset() const { return GetText(L"StartTimeOffset"); }
    _bstr_t GetFbObjectIndex() const { return GetText(L"FbObjectIndex"); }
    _bstr_t GetVfdRef() const { return GetText(L"VfdRef"); }
};

using CFFODObjectDescription = CMIBObjectOf<MIBObjectId::ODObjectDescription>;

// What has been read of the device's system management. Of the start entries it holds the one read last.
class CFFSystemMIB
{
public:
    CFFSystemMIB(IVirtualMemory& store, CFFParameterFactory& factory) : m_store(store), m_factory(factory) {}
    virtual ~CFFSystemMIB() = default;

    CFFCurrentTime& GetCurrentTime() { return m_currentTime; }
    CFFTimeLastReceived& GetTimeLastReceived() { return m_timeLastReceived; }
    CFFDeviceId& GetDeviceId() { return m_deviceId; }
    CFFPdTag& GetPdTag() { return m_pdTag; }
    CFFFbStartEntry& GetFbStartEntry() { return m_fbStartEntry; }

private:
    IVirtualMemory& m_store;
    CFFParameterFactory& m_factory;

    CFFCurrentTime m_currentTime{m_store, m_factory};
    CFFTimeLastReceived m_timeLastReceived{m_store, m_factory};
    CFFDeviceId m_deviceId{m_store, m_factory};
    CFFPdTag m_pdTag{m_store, m_factory};
    CFFFbStartEntry m_fbStartEntry{m_store, m_factory};
    CFFODObjectDescription m_odObjectDescription{m_store, m_factory};
};

#pragma once

#include <atomic>
#include <vector>

#include "DeviceModel/parameters/ParameterTypes.h"

class CBaseLibraryInterfaces;
class CCommunicationService;
class CLocation;
class IDTMNotification;
class INotificationSink;
class IParameters;
class IVirtualMemory;

// Keeps the online data set consistent: the values on which others depend are those of the device.
class IOnlineConsistencyService
{
public:
    virtual ~IOnlineConsistencyService() = default;
    virtual bool CreateConsistentOnlineDataSet() = 0;  // false after a failure or a cancel; never throws
    virtual bool IsConsistent() const = 0;
    virtual void SetInconsistent() = 0;
    virtual void SetConsistent() = 0;
    virtual void Cancel() = 0;        // the current run, or else the next one; from any thread
    virtual void ForgetCancel() = 0;  // between two runs
    virtual long GetReadMode() const = 0;
    virtual void SetReadMode(long mode) = 0;  // 0: what others depend on; else all that can be read
};

class COnlineConsistencyService : public IOnlineConsistencyService
{
public:
    COnlineConsistencyService(CCommunicationService& communication, const IParameters& parameters,
                              const CBaseLibraryInterfaces& interfaces);
    COnlineConsistencyService(const COnlineConsistencyService&) = delete;
    COnlineConsistencyService& operator=(const COnlineConsistencyService&) = delete;

    bool CreateConsistentOnlineDataSet() override;
    bool IsConsistent() const override { return m_isConsistent; }
    void SetInconsistent() override { m_isConsistent = false; }
    void SetConsistent() override { m_isConsistent = true; }
    void Cancel() override { m_isCancelled = true; }
    void ForgetCancel() override { m_isCancelled = false; }
    long GetReadMode() const override { return m_readMode; }
    void SetReadMode(long mode) override { m_readMode = mode; }

private:
    void SignalStart();
    void ReadParameters(const std::vector<ParameterID>& ids);
    void CommitReceivedValues(IVirtualMemory& dataSet) const;
    void SignalFinished(const wchar_t* outcome);
    void CheckCancelled(const CLocation& here) const;

    CCommunicationService& m_communication;
    const IParameters& m_parameters;
    IDTMNotification& m_dtmBase;
    INotificationSink& m_userInterfaces;
    std::atomic<bool> m_isConsistent = false;
    std::atomic<bool> m_isCancelled = false;
    long m_readMode = 0;
};

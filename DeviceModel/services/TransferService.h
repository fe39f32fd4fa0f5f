#pragma once

#include <atomic>
#include <functional>
#include <vector>

#include "DeviceModel/parameters/BinaryBuffer.h"
#include "DeviceModel/parameters/ParameterTypes.h"
#include "DeviceModel/services/UpDownLoadEnvironment.h"

class IVirtualMemory;

// Moves a list of parameters between the offline data set and the device.
class ITransferService
{
public:
    virtual ~ITransferService() = default;
    virtual void AddParameter(ParameterID id) = 0;
    virtual void RemoveParameter(ParameterID id) = 0;  // the first one with this id
    virtual void ClearParameters() = 0;

    // Ends the running transfer, or else the next one; from any thread. The id is that of the frame
    // application's request; the caller has compared it.
    virtual void Cancel(const _bstr_t& invokeId) = 0;
    virtual void SetInvokeId(const _bstr_t& invokeId) = 0;

    virtual bool AskForUnappliedData() = 0;  // before a transfer; false: the user does not want it
};

// The values of a data set at some time: those that count, and those that the user was editing.
struct CDataSetImages
{
    explicit CDataSetImages(const IVirtualMemory& dataSet);
    void Restore(IVirtualMemory& dataSet) const;

    CBinaryBuffer image;
    CBinaryBuffer workingCopy;  // the same where nothing was edited
};

struct TransferTexts
{
    const char* location;
    const char* loopLocation;
    const wchar_t* progressKey;
    const wchar_t* errorKey;  // with the name and the id of a parameter
    const wchar_t* error;
    const wchar_t* started;  // this and the others are for the audit trail
    const wchar_t* finished;
    const wchar_t* cancelled;
    const wchar_t* failed;
};

// The course of every transfer: the device's identity, progress, audit trail, and what follows from its end.
class CTransferService : public virtual ITransferService
{
public:
    CTransferService(const CTransferService&) = delete;
    CTransferService& operator=(const CTransferService&) = delete;

    void AddParameter(ParameterID id) override { m_parameterIds.push_back(id); }
    void RemoveParameter(ParameterID id) override;
    void ClearParameters() override { m_parameterIds.clear(); }
    void Cancel(const _bstr_t&) override { m_isCancelled = true; }
    void SetInvokeId(const _bstr_t& invokeId) override { m_invokeId = invokeId; }

protected:
    enum class Outcome
    {
        Finished,
        Cancelled,
        Failed,
        WrongDevice,
    };

    CTransferService(const CUpDownLoadEnvironment& environment, const TransferTexts& texts)
        : m_environment(environment), m_texts(texts)
    {
    }

    bool Perform(bool& cancelled);  // whether all was transferred; never throws

    virtual void OnBeforeTransfer() {}
    virtual void TransferParameters() = 0;  // the offline data set is the current one
    virtual CDataSetImages TakeBeforeImage() { return CDataSetImages(GetOfflineDataSet()); }
    virtual void OnUnfinished(Outcome outcome, const CDataSetImages& before) = 0;
    virtual void Publish(const CDataSetImages& before);

    // Runs the step for each parameter of the list, until the transfer is cancelled.
    void ForEachParameter(const std::function<void(ParameterID)>& step) const;
    void TransferParameter(ParameterID id, const std::function<void(ParameterID)>& step) const;
    void SignalProgress(size_t percent) const;  // 100 closes it

    const CUpDownLoadEnvironment& GetEnvironment() const { return m_environment; }
    const std::vector<ParameterID>& GetParameterIds() const { return m_parameterIds; }
    IVirtualMemory& GetOfflineDataSet() const;
    bool IsCancelled() const { return m_isCancelled; }

private:
    void SignalWrongDevice() const;
    Outcome Run();
    Outcome Transfer(const CDataSetImages& before);
    void PublishAsLoaded(const CDataSetImages& before);
    void LogAuditEvent(const wchar_t* text) const;

    const CUpDownLoadEnvironment m_environment;
    const TransferTexts& m_texts;
    std::vector<ParameterID> m_parameterIds;
    _bstr_t m_invokeId;
    std::atomic<bool> m_isCancelled = false;
};

#pragma once

#include <atomic>
#include <set>
#include <tuple>

#include "DeviceModel/commands/CommandAssembler.h"
#include "DeviceModel/commands/CommandSelector.h"
#include "DeviceModel/commands/Communication.h"
#include "framework/foundation/AutoLock.h"

class CBaseException;
class CBaseLibraryInterfaces;
class CLocation;
class CPrimitiveParameter;
class ICommonServices;
class IDTMNotification;
class INotificationSink;
class IOperations;

// Finds the command for a parameter and runs what belongs to it: the methods before and after a transfer, the
// read of its unit, the reads of what has changed with it. How a command reaches the device is left to the
// derived class.
class CCommunicationService : public ICommunication, public ICommandBasedCommunication
{
public:
    // Without a notification interface the frame application hears of no errors, without a sink no user
    // interface is told.
    CCommunicationService(const IParameters& parameters, IDTMNotification* notification,
                          ICommonServices& commonServices, INotificationSink* userInterfaces);
    CCommunicationService(const CCommunicationService&) = delete;
    CCommunicationService& operator=(const CCommunicationService&) = delete;

    void ReadParameter(ParameterID id) override;
    void ReadUnreported(ParameterID id);  // for those who tell the user themselves what it was needed for
    void WriteParameter(ParameterID id, bool readRelated) override;
    void HandleCommunicationRequest(const CCommunicationEvent& request) override;
    ICommunicationOptimizer& GetCommunicationOptimizer() override { return *m_optimizer; }
    void SetCommunicationOptimizer(std::unique_ptr<ICommunicationOptimizer> optimizer) override;
    virtual void SetBaseLibraryInterfaces(const CBaseLibraryInterfaces& interfaces) = 0;
    void ForgetToldFailures();  // at the end of a connection
    // Runs the methods around a transfer; without it there are none.
    void SetOperations(IOperations* operations) { m_operations = operations; }

    bool CanRead(ParameterID id) const;   // ReadParameter would ask the device
    bool CanWrite(ParameterID id) const;  // WriteParameter would, or fail because there is no command
    void SendParameter(ParameterID id, bool readRelated);  // WriteParameter, also where CanWrite says no

    CCommandAssembler& GetCommandAssembler() override { return m_assembler; }
    CCommandSelector& GetCommandSelector() override { return m_selector; }
    CCommandIdentifier GetReadCommandIdentifier(ParameterID id) const override;
    CCommandIdentifier GetWriteCommandIdentifier(ParameterID id) const override;

protected:
    // Around the transfer of a command. An action that fails ends the command.
    void ExecutePossiblePreReadActions(const CFFCommand& command);
    void ExecutePossiblePostReadActions(const CFFCommand& command);
    void ExecutePossiblePreWriteActions(const CFFCommand& command);
    void ExecutePossiblePostWriteActions(const CFFCommand& command);

    enum class Failure
    {
        None,
        Loss,
        Refusal,  // or an answer that is too short: the device is there, and others may be read
    };

    // Of the present read. False: it is a failure of the connection, as no list lets it pass.
    bool PassFailure(Failure failure, const _bstr_t& vfdTag, WORD objectIndex, BYTE subIndex);
    void NoteArrival(const _bstr_t& vfdTag, WORD objectIndex, BYTE subIndex);
    bool LetsRefusalsPass() const;  // the list of the present read
    bool HasToldFailure() const;    // the user knows of the one that has passed last

    void SetIsCommunicating(bool communicating);
    void LogCommunicationError(const CBaseException& error) const;
    void ReportCommunicationError(const CBaseException& error) const;  // also to the user
    [[noreturn]] void SignalSyncronizerCommunicationError(const CBaseException& error, bool mayBeWritten);

    _bstr_t GetParameterText(ParameterID id) const;  // its label, or its name where it has none
    void SignalError(const _bstr_t& text) const;
    void NotifyUserInterfaces(long id, const _bstr_t& text) const;
    void LogError(const _bstr_t& message, const _bstr_t& details) const;

private:
    bool IsReadCommandOnly(ParameterID id) const;  // a whole record
    bool IsWriteCommandOnly(ParameterID id) const;

    // Each gives false after a failure, which is logged.
    bool ExecutePreReadAction(ParameterID id) const;
    bool ExecutePostReadAction(ParameterID id) const;
    bool ExecutePreWriteAction(ParameterID id) const;
    bool ExecutePostWriteAction(ParameterID id) const;
    using GetAction = ParameterID (CPrimitiveParameter::*)() const;
    bool ExecuteAction(ParameterID id, GetAction getAction, const CLocation& here) const;
    using Execute = bool (CCommunicationService::*)(ParameterID) const;
    bool ExecuteForAll(const CFFCommand& command, Execute execute) const;  // up to the first that fails

    void ReadUnitParameters(const CFFCommand& command);
    std::set<ParameterID> CollectUnitParameters(const CFFCommand& command) const;
    void ReadRelatedParameters(ParameterID id);
    void UpdateArray(ParameterID elementId, CCommandIdentifier command) const;
    bool IsNews();  // the failure of the present read
    void SignalFailure(ParameterID id, const wchar_t* message, const wchar_t* textKey);

    const IParameters& m_parameters;
    IDTMNotification* const m_notification;
    ICommonServices& m_commonServices;
    INotificationSink* const m_userInterfaces;
    IOperations* m_operations = nullptr;
    CCommandSelector m_selector;
    CCommandAssembler m_assembler;
    std::unique_ptr<ICommunicationOptimizer> m_optimizer;
    std::atomic<bool> m_isCommunicating = false;
    std::atomic<Failure> m_ongoingFailure = Failure::None;   // a page's, and nothing has been read since
    std::set<std::tuple<_bstr_t, WORD, BYTE>> m_unreadable;  // VFD, object and member, each until it has come
    CCriticalSection m_unreadableSection;                    // guards them
};

#pragma once

#include "framework/FF/FdtCalls.h"
#include "platform/com/Com.h"

enum class DtmState : long
{
    Up = 0,
    NewCreated = 1,
    NewEnabled = 2,
    ExistingCreated = 3,
    Running = 4,
    Configured = 5,
    GoingOffline = 6,
    Online = 7,
    GoingOnline = 8,
    Destroyed = 9,
    CommunicationSet = 10,
    Zombie = 11,
};

enum FdtVersion : long
{
    FdtVersion_1_2 = 0,
    FdtVersion_1_2_1 = 1,
};

// The DTM's status. The DTM base implements it; all parts of the DTM read and change it here.
class IDTMStatus
{
public:
    virtual ~IDTMStatus() = default;

    // Throws ErrorInvalidStateTransition. The present state again does nothing.
    virtual void SetState(DtmState state, bool force, const _bstr_t& text) = 0;
    virtual void SetDataSetState(long state) = 0;
    virtual void SetIsCommunicating(bool communicating) = 0;
    virtual DtmState GetState() const = 0;
    virtual long GetDataSetState() const = 0;

    // Both throw ErrorRejectedByStateMachine.
    virtual void VerifyOutgoingCondition(FdtOutgoingCall call) const = 0;
    virtual void VerifyCondition(FdtCondition condition) const = 0;

    virtual bool IsBusy() const = 0;
    virtual void SetBusy(bool busy) = 0;
    virtual _bstr_t GetInstanceText() const = 0;  // names this DTM in the log
    virtual _bstr_t GetSystemTag() const = 0;
    virtual _bstr_t GetVersionInfo() const = 0;
    virtual bool IsPrivateDialogEnabled() const = 0;
    virtual void CanOpenPrivateDialog(bool enabled) = 0;
    virtual long GetFdtVersion() const = 0;  // the frame's FdtVersion
    virtual _bstr_t GetSystemGuiLabel() const = 0;
    virtual void SetSystemGuiLabel(const _bstr_t& label) = 0;
    virtual void SetIsModifiedInDevice(bool modified) = 0;
    virtual bool IsModifiedInDevice() const = 0;
    virtual _bstr_t GetLanguage() const = 0;
};

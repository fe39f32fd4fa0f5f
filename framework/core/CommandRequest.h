#pragma once

#include <functional>
#include <optional>

#include "DeviceModel/services/SynchroniseService.h"
#include "framework/foundation/EditSession.h"
#include "framework/foundation/WorkerQueue.h"

enum class CommandRequestType : long
{
    EditSession = 3,
    Print = 4,
    Method = 5,
    AttachCommunication = 6,
    DetachCommunication = 7,
    CloseConnection = 8,
    Synchronize = 11,
};

// One piece of work for the worker thread.
class CommandRequest
{
public:
    explicit CommandRequest(CommandRequestType type, const _bstr_t& data = {}, const _bstr_t& context = {})
        : type(type), data(data), context(context)
    {
    }
    CommandRequest(long uiMode, EditSessionRequestType kind, const _bstr_t& data,
                   const _bstr_t& requesterKey = {})
        : type(CommandRequestType::EditSession), data(data), uiMode(uiMode), kind(kind),
          requesterKey(requesterKey)
    {
    }
    CommandRequest(const CommandRequest&) = delete;
    CommandRequest& operator=(const CommandRequest&) = delete;
    virtual ~CommandRequest();

    bool IsOrderedWrite() const;                   // the user counts on it, also when the window closes
    bool IsViewsOwn() const;                       // not the user's wish
    virtual bool Leave(const _bstr_t& requester);  // takes back what that one wants; true: nobody is left

    const CommandRequestType type;
    const _bstr_t data;
    const _bstr_t context;

    // Of an edit-session request.
    const long uiMode = UIModeOffline;
    const EditSessionRequestType kind = EditSessionRequestType::None;
    const _bstr_t requesterKey;
    _bstr_t mode;             // that a write of a target mode is to send; empty for any other
    _bstr_t deviceId;         // of the device for which it was ordered; empty means any
    bool isOfSeries = false;  // it was waiting when the present series of reads began

    // Tells whoever waits for the request that it will never run: it was refused or flushed. Called on the
    // thread that drops it, with no lock of the queue held. What it throws is logged.
    std::function<void()> onDropped;
};

class CSyncCommandRequest : public CommandRequest
{
public:
    explicit CSyncCommandRequest(SyncDirection direction)
        : CommandRequest(CommandRequestType::Synchronize), direction(direction)
    {
    }

    const SyncDirection direction;
};

// Selects what does not go out any more once the DTM lets go.
class CFlushPredicate : public Threading::CPredicateBase<CommandRequest>
{
public:
    bool operator()(CommandRequest* request) const override { return !request->IsOrderedWrite(); }
};

// Selects the edit-session requests of one kind: everybody's, or those that only one requester wants.
class CManageEditSessionPredicate : public Threading::CPredicateBase<CommandRequest>
{
public:
    explicit CManageEditSessionPredicate(EditSessionRequestType kind) : m_kind(kind) {}
    CManageEditSessionPredicate(EditSessionRequestType kind, const _bstr_t& requesterKey, bool anyKey);

    bool operator()(CommandRequest* request) const override;

private:
    const EditSessionRequestType m_kind;
    std::optional<_bstr_t> m_requesterKey;
};

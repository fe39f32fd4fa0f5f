#pragma once

#include <functional>
#include <optional>
#include <set>
#include <vector>

#include "DeviceModel/commands/ReadList.h"
#include "DeviceModel/parameters/Parameters.h"
#include "framework/core/OpenEdits.h"

class CCommunicationService;
class CDTMBase;
class CFFCommand;
class CFFValueArray;
class IAuditService;
class IDeviceModel;
class IPersistenceService;

// Brings edits of the online data set to the device. Each ends in one of two ways: the device has taken it,
// or the parameter has its former value again and is stale.
//
// One object serves one request of a view, on the worker. As long as it lives no read replaces an edit:
// neither one that it is about to write, nor one that is open.
class CEditWriter : private IValueFilter
{
public:
    // "findObstacle" is asked before each write, with no lock held: after a lost connection another may
    // answer. It gives the key of the reason why the device gets nothing, or null.
    CEditWriter(IDeviceModel& model, CDTMBase& dtm, COpenEdits& openEdits,
                std::function<const wchar_t*()> findObstacle);
    CEditWriter(const CEditWriter&) = delete;
    CEditWriter& operator=(const CEditWriter&) = delete;
    ~CEditWriter() override;

    // Commits and writes what was ordered, with progress for its view and events for the audit trail.
    void ApplyModifedOnlineParameters(const CommandRequest& apply);

    // One parameter, and then a read of what changes with it. False: it has not reached the device.
    // The two modes that need no apply are sent as edited. Of any other the edit stays open.
    // "enter" puts the value there, under one lock with its commit: a cancel between them would have the
    // former mode written.
    bool WriteItem(ParameterID id, const std::function<bool()>& enter = {});

private:
    using Octets = std::vector<BYTE>;

    enum class State
    {
        Waiting,  // committed, but not in the device yet
        Written,
        // The three ways of being taken back.
        Hidden,   // it has lost its meaning, which is no error
        Refused,  // by the DTM: it was not sent
        Failed,   // the communication service has told the frame application
    };

    struct Edit
    {
        CPrimitiveParameter* parameter;
        Octets former;  // what the device is last known to have
        Octets value;
        COpenEdits::Edits scale = {};  // the unit and the scale with which its window has shown it
        Octets touched = {};           // of ticks: a 1 for each that was changed
        Octets audited = {};           // of ticks: the value that the audit trail has, where it is another
        bool isTypedOver = false;      // by another window, so the cached events tell of that one's
        bool mayBeWritten = false;     // it was sent, and no answer tells what has become of it
        State state = State::Waiting;
        const wchar_t* refusalKey = L"ERROR_WRITING_UNREAD";  // why it was not sent, for the user
        _bstr_t reason;                                       // of a read that has failed before the write

        ParameterID GetId() const;
        bool IsTakenBack() const { return state != State::Waiting && state != State::Written; }
    };

    bool Accept(CPrimitiveParameter& parameter, std::span<const BYTE> octets) override;

    std::set<ParameterID> GetModifiedOnlineParameters(const CommandRequest& apply);  // gives those left open
    void CollectEdits(const wchar_t* obstacle, const COpenEdits::OrderedEdits& order,
                      const std::set<ParameterID>& shown);
    void WriteModifiedParameters(const _bstr_t& view);
    void FollowWrite(const Edit& edit);
    void ReadConvertedValues();
    void ForgetUnread(std::vector<ParameterID> ids);

    bool Write(Edit& edit, bool readRelated);
    void Send(Edit& edit, bool readRelated);
    bool HasShownScale(Edit& edit);
    bool ReadIfShared(Edit& edit);
    void RenewUntouchedTicks(Edit& edit);
    void ReadAccess(Edit& edit);
    bool KnowsTransducerMode() const;
    void ReadFirst(Edit& edit, ParameterID id);
    std::vector<Edit*> LoadCommand(const Edit& edit);
    bool TakeBackIfLocked(Edit& edit);
    void TakeBackValuesBeyondLimits();
    void TakeBack(Edit& edit, State reason);
    void Put(CPrimitiveParameter& parameter, const Octets& octets);
    void ForgetOtherForms(ParameterID id);
    void AuditMode(const Edit& edit);
    // As an audit event.
    _bstr_t DescribeChange(const Edit& edit, const Octets& from, const Octets& to) const;
    _bstr_t DescribeTakingBack(const Edit& edit) const;

    const CFFCommand* FindWriteCommand(ParameterID id) const;  // or null
    CFFValueArray* FindArray(ParameterID id) const;  // as which, or within which, the parameter is written

    CDTMBase& m_dtm;
    CCommunicationService& m_communication;
    COpenEdits& m_openEdits;
    IAuditService& m_audit;
    IPersistenceService& m_persistence;
    IVirtualMemory& m_dataSet;
    const CScopedDataSet m_scope;  // the whole request works on the online data set
    const std::function<const wchar_t*()> m_findObstacle;
    std::vector<Edit> m_edits;         // in the order of their turns
    bool m_hasReadMode = false;        // the transducer's, for this request
    std::optional<CReadList> m_reads;  // of the apply in hand: each unit and scale is read once
};

#pragma once

#include <map>
#include <set>
#include <vector>

#include "DeviceModel/parameters/Parameters.h"

class CommandRequest;
class CPrimitiveParameter;
class CUIManager;
class IDeviceModel;

// The edits of the online data set that the device does not have yet. All windows share its working copy, so
// each shows what is open. What an apply writes is its order: the octets that its window has shown.
//
// Its operations hold the lock of the data sets. They are called on any thread.
class COpenEdits
{
public:
    using Octets = std::vector<BYTE>;
    using Edits = std::map<ParameterID, Octets>;

    struct OrderedEdit
    {
        Octets octets;             // empty: it was dropped before its turn, which reports that
        bool isOthers = false;     // its view has only shown it
        bool isRefused = false;    // as a number beyond the limits of that time
        bool isTypedOver = false;  // since then, so the cached audit events tell of the later text
        Edits scale;               // the unit and the scale under which it was shown
        Octets touched;            // of ticks: a 1 for each that was changed
    };
    using OrderedEdits = std::map<ParameterID, OrderedEdit>;

    COpenEdits(IDeviceModel& model, CUIManager& views);
    COpenEdits(const COpenEdits&) = delete;
    COpenEdits& operator=(const COpenEdits&) = delete;

    Edits GetAll() const;
    void NoteBegun(ParameterID id);  // a view is about to change it in the working copy
    // A view has entered a text. Where that was not taken, the working copy still has the one before.
    void NoteEntered(ParameterID id, bool isTaken);

    // What a view asks for. The lists are those of EditSession.h.
    void Hold(const _bstr_t& listOfControls);  // as if they were ordered already: the user is being asked
    void Order(const CommandRequest& apply);
    void Cancel(const _bstr_t& listOfControls, bool isDeviceAccepted);
    static _bstr_t ReadInvokeId(const _bstr_t& listOfControls);

    // The turn of an apply. What it takes no cancel reaches any more.
    OrderedEdits Take(const CommandRequest& apply);
    bool HasNothingLeft(const CommandRequest& apply) const;  // the device has it all by now
    void End(const CommandRequest& apply);                   // whatever has become of it: tells the views
    bool HasClosed(const _bstr_t& view) const;  // then nobody is left who would tell that nothing was written

    void Drop(const std::vector<ParameterID>& ids);  // whoever has made or ordered them
    void Drop(const _bstr_t& listOfControls);
    void DropUnordered();             // also what the user is being asked about
    void ForgetMode(ParameterID id);  // it has a write of its own

    static _bstr_t DescribeChange(const CPrimitiveParameter& parameter, const Octets& from,
                                  const Octets& to);  // as an audit event

    // Of an edit that stays open, over a value that has just been written or taken back.
    void AuditAnew(ParameterID id);
    // Those that have gone since, for the device's value: the next apply must not audit them.
    void ForgetReplaced(const Edits& former) const;

    // For a look at what the device has, under the lock of the data sets: nobody sees that the edits are
    // away.
    class CAway
    {
    public:
        explicit CAway(COpenEdits& edits);
        CAway(const CAway&) = delete;
        CAway& operator=(const CAway&) = delete;
        ~CAway();

        // Puts an order in their place. What is the same in both does not come back.
        void Enter(const OrderedEdits& order);
        const Edits& Get() const { return m_away; }

    private:
        COpenEdits& m_edits;
        const CAutoLock m_lock;
        Edits m_away;
    };

private:
    // An apply that has not ended. What it has taken to write is no longer among its edits.
    struct Apply
    {
        const CommandRequest* request;  // only to compare with; null while the user is being asked
        _bstr_t view;
        OrderedEdits edits;
        bool isGivenUp = false;  // its view knows the end, and would take another for that of its next apply
    };

    CCriticalSection& GetLock() const;
    CPrimitiveParameter& GetParameter(ParameterID id) const;
    bool IsWritable(ParameterID id) const;
    bool IsInDevice(const OrderedEdits& order) const;
    OrderedEdits Select(const _bstr_t& listOfControls) const;
    void DescribeScales(OrderedEdits& order, const Edits& open) const;
    bool WasEntered(ParameterID id, const Octets& octets) const;
    void DropIfTypedOn(ParameterID id, OrderedEdit& edit) const;
    void ReturnToOrdered();
    void ForgetEntered(ParameterID id, const std::set<Octets>& kept = {});
    void Replace(ParameterID id, const Octets& octets);

    IDeviceModel& m_model;
    IVirtualMemory& m_online;
    CUIManager& m_views;

    // Under the lock of the data sets.
    std::vector<Apply> m_applies;  // in the order of the queue
    std::vector<Apply> m_heirs;    // hold what another view has dropped, until somebody enters it anew

    // What was typed there since the last drop. A window may still show it although another has gone on.
    struct Entered
    {
        std::set<Octets> texts;
        Edits scale;              // of the device at that time
        bool isMistyped = false;  // its user sees another text than the one that is open
    };
    std::map<ParameterID, Entered> m_entered;

    struct Ticks
    {
        Octets begun;    // the device's before the first was changed
        Octets touched;  // a 1 for each that an apply has taken since: whoever has gone on has seen it
    };
    std::map<ParameterID, Ticks> m_ticks;
};

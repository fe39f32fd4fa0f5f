#pragma once

#include <map>
#include <string>
#include <vector>

#include "DeviceModel/parameters/ParameterTypes.h"
#include "bench/positioner/Positioner.h"
#include "platform/com/Com.h"

// What the user has asked to be written: each write that reaches the positioner must stand here.
class CLedger
{
public:
    CLedger();

    void Touch() { m_isTouched = true; }            // somebody has used a control, or called in its place
    bool IsTouched() const { return m_isTouched; }  // else no control has a reason to enter anything
    void Enter(ParameterID id, const _bstr_t& text, bool isAccepted);  // into the working copy
    void Discard(const _bstr_t& listOfControls);
    void Apply(const _bstr_t& listOfControls);  // names the edits of one control, or is empty
    void Order(ParameterID id);                 // what is entered there, or what the DTM has stored
    void Order(ParameterID id, const _bstr_t& text);
    void StartProcedure();
    unsigned GetProcedureCount() const { return m_procedures; }

    // When the DTM has done all that it was asked before BeginSettling, only later orders count.
    void BeginSettling() { m_hasNewOrders = false; }
    void Settle();

    // After something that can keep entered values from the positioner, of which the user has heard.
    void Excuse();
    std::vector<std::string> FindLost(Bench::CPositioner& positioner) const;

    // Takes a write as the positioner reports it: "1530 00011170".
    bool Explains(const std::string& write) const;

private:
    struct Target
    {
        Bench::Item item;
        bool isAlone;  // the write carries the octets of this parameter and no others
    };

    struct Entry
    {
        std::string text;
        bool isSafe = true;  // nothing has happened that could have taken it back
    };

    static bool Carries(const std::string& octets, const std::string& text);
    bool ShareObject(ParameterID one, ParameterID other) const;

    std::multimap<ParameterID, Target> m_targets;
    std::map<ParameterID, Entry> m_open;               // accepted, and not applied yet
    std::multimap<ParameterID, std::string> m_orders;  // an empty text is any value
    std::map<ParameterID, std::string> m_applied;      // the positioner must have them once all is settled
    bool m_isApplying = false;
    bool m_hasNewOrders = false;
    bool m_isTouched = false;
    unsigned m_procedures = 0;  // that may still run
};

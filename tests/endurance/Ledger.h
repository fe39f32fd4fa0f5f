#pragma once

#include <map>
#include <set>
#include <string>
#include <vector>

#include "DeviceModel/parameters/ParameterTypes.h"
#include "bench/positioner/Positioner.h"
#include "platform/com/Com.h"

// What the user has asked to be written: each write that reaches the positioner must stand here. An order is
// what its window shows, whatever is entered elsewhere.
class CLedger
{
public:
    CLedger();

    void Touch() { m_isTouched = true; }  // somebody has used a control, or called in its place
    // Else a control hands over no more than a number that was refused: there may be room for it now.
    bool MayEnter(ParameterID id, const _bstr_t& text) const;
    void Enter(ParameterID id, const _bstr_t& text, bool isAccepted);       // into the working copy
    void Show(const _bstr_t& window, ParameterID id, const _bstr_t& text);  // also before it leaves the page
    void Translate(ParameterID id, const _bstr_t& shown, const _bstr_t& entered);  // the entry of a box
    // The list names a window and its edits, or is empty: everybody's. It is noted before the DTM is asked,
    // as the write can come inside that call. Gives its number.
    unsigned Apply(const _bstr_t& listOfControls);
    void ForgetApply(unsigned number);                     // the DTM has not taken it
    void Order(ParameterID id, const _bstr_t& text = {});  // else what the DTM has stored, or a mode's edit
    void StartProcedure();
    unsigned GetProcedureCount() const { return m_procedures; }

    // When the DTM has done all that it was asked before BeginSettling, only later orders count.
    void BeginSettling() { m_hasNewOrders = false; }
    void Settle();

    // After something that can keep entered values from the positioner, of which the user has heard.
    void Excuse();
    std::vector<std::string> FindLost(Bench::CPositioner& positioner) const;

    // Takes a write as the positioner reports it: "1530 00011170".
    bool Explains(const std::string& write);

private:
    struct Target
    {
        Bench::Item item;
        bool isAlone;  // the write carries the octets of this parameter and no others
    };

    struct OrderedValue
    {
        ParameterID id;
        std::string text;    // empty: any value
        bool isDue = false;  // the positioner must get it, each in its turn
        bool isWritten = false;
        unsigned apply = 0;  // the number of the one that it belongs to
    };

    static bool Carries(const std::string& octets, const std::string& text);
    bool Fits(const OrderedValue& order, unsigned index, const std::string& octets) const;
    bool ShareObject(ParameterID one, ParameterID other) const;
    std::string GetShown(const _bstr_t& window, ParameterID id) const;

    std::multimap<ParameterID, Target> m_targets;
    std::map<ParameterID, std::string> m_entered;                          // the last that was accepted
    std::map<std::pair<std::string, ParameterID>, std::string> m_shown;    // by the window's invoke id
    std::map<std::pair<ParameterID, std::string>, std::string> m_entries;  // what they mean, by what is shown
    std::vector<OrderedValue> m_orders;
    std::set<std::pair<ParameterID, std::string>> m_refused;
    unsigned m_applies = 0;
    bool m_hasNewOrders = false;
    bool m_isTouched = false;
    unsigned m_procedures = 0;  // that may still run
};

#pragma once

#include <map>
#include <vector>

#include "DeviceModel/commands/FFCommand.h"

class CCommunicationService;

// Reads a list of parameters with as few requests as possible: each read command runs once, and with it the
// units of all its parameters. While the list is alive, all reads of its thread count.
//
//     CReadList list(communication, ids);
//     for (ParameterID id : list.GetReads()) list.Read(id);  // progress, cancel and the like in between
class CReadList
{
public:
    enum UnitHandling
    {
        WithUnits,
        WithoutUnits,
    };

    CReadList(CCommunicationService& communication, const std::vector<ParameterID>& ids,
              UnitHandling units = WithUnits);
    CReadList(const CReadList&) = delete;
    CReadList& operator=(const CReadList&) = delete;
    ~CReadList();

    void Add(const std::vector<ParameterID>& ids);  // for what turns out to be wanted on the way

    // For a page, which goes on without what the device refuses. That is no failure of the connection then,
    // and the user hears of it once.
    void LetRefusalsPass() { m_letsRefusalsPass = true; }
    bool HasRefusal() const { return m_refusal != Refusal::None; }  // it has ended the last read

    // One parameter for each read command.
    const std::vector<ParameterID>& GetReads() const { return m_reads; }

    // Runs the read command of any parameter of the list, unless it has run: for the first parameter in the
    // list that it serves and that can be read by now. Where there is none, nothing happens.
    void Read(ParameterID id);
    bool HasRun(ParameterID id) const;  // its read command, with success

private:
    friend class CCommunicationService;

    struct Command
    {
        std::vector<ParameterID> ids;
        bool hasRun = false;
    };

    enum class Refusal
    {
        None,
        New,
        Told,  // the user has heard of it
    };

    // The innermost list of this thread, or null.
    static CReadList* Find(const CCommunicationService& communication);
    bool IsUnitNeeded(ParameterID unit) const { return m_units == WithUnits && !HasRun(unit); }
    void OnCommandRun(CCommandIdentifier command) { m_commands[command.commandId].hasRun = true; }

    const Command* FindCommand(ParameterID id) const;  // that reads the parameter; null when not known here

    CCommunicationService& m_communication;
    const UnitHandling m_units;
    std::map<DWORD, Command> m_commands;  // by their ids
    std::vector<ParameterID> m_reads;
    bool m_letsRefusalsPass = false;
    Refusal m_refusal = Refusal::None;
    CReadList* const m_outer;
};

#pragma once

#include <functional>
#include <map>
#include <memory>
#include <set>
#include <tuple>
#include <vector>

#include "DeviceModel/commands/FFCommand.h"

class CCommunicationService;

// What reads have brought that follow one another.
struct RecentReads
{
    // Serves each command that reads this object once: one that comes again wants a new answer.
    struct Answer
    {
        std::tuple<_bstr_t, WORD, BYTE> object;  // VFD, index and member
        _bstr_t octets;
        std::set<DWORD> takers;
    };

    std::set<DWORD> commands;  // that have run
    Answer last;
};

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
    CReadList(CCommunicationService& communication, RecentReads& recent);  // goes on after them
    CReadList(const CReadList&) = delete;
    CReadList& operator=(const CReadList&) = delete;
    ~CReadList();

    void Add(const std::vector<ParameterID>& ids);  // for what turns out to be wanted on the way

    // For a page, which goes on without what the device refuses or answers too shortly. That is no failure of
    // the connection then, and the user hears of each once.
    void LetRefusalsPass(bool pass = true) { m_letsRefusalsPass = pass; }
    // For what begins again after a loss: if its good reads began the count of losses anew, it never ended.
    void KeepCountOfLosses() { m_keepsCountOfLosses = true; }

    // For a print: an open edit may hide what is on paper, or show what is not. The function takes all away
    // as long as its answer lives.
    void LookWithoutEdits(std::function<std::shared_ptr<void>()> withoutEdits)
    {
        m_withoutEdits = std::move(withoutEdits);
    }

    // One parameter for each read command.
    const std::vector<ParameterID>& GetReads() const { return m_reads; }

    // Runs the read command of any parameter of the list, unless it has run: for the first parameter in the
    // list that it serves and that can be read by now. Where there is none, nothing happens. False: the
    // device refuses it, and the list lets that pass.
    bool Read(ParameterID id);
    bool HasRun(ParameterID id) const;  // its read command, with success

private:
    friend class CCommunicationService;
    friend class CFFCommunicationService;

    // The innermost list of this thread, or null.
    static CReadList* Find(const CCommunicationService& communication);
    void RunCommand(ParameterID id);
    bool IsUnitNeeded(ParameterID unit) const { return m_units == WithUnits && !HasRun(unit); }
    void OnCommandRun(CCommandIdentifier command) { m_recent.commands.insert(command.commandId); }

    _bstr_t FindAnswer(const CFFCommand& command) const;  // empty: the device has to be asked
    void KeepAnswer(const CFFCommand& command, const _bstr_t& octets);
    static void ForgetAnswers();  // in all lists of this thread

    CCommunicationService& m_communication;
    const UnitHandling m_units;
    std::map<DWORD, std::vector<ParameterID>> m_wanted;  // by read commands
    RecentReads m_own;
    RecentReads& m_recent = m_own;
    std::vector<ParameterID> m_reads;
    std::function<std::shared_ptr<void>()> m_withoutEdits = [] { return nullptr; };
    bool m_letsRefusalsPass = false;
    bool m_keepsCountOfLosses = false;
    bool m_hasRefusal = false;     // it has ended the last read
    bool m_isFailureTold = false;  // the user has heard of what has ended the last read
    CReadList* const m_outer;
};

/*
 * Keeps a list of ordered faults and hands out those that befall a given service. Add checks an
 * order against the table of names and turns it into an entry; Take collects what matches a
 * service, counts the entries down and drops those that are spent. The table also feeds GetKinds
 * and GetHelp, so a new row appears there without further work. Add, Clear, Take and GetUnused
 * share the entries and each hold the mutex while they touch them.
 */
#include "bench/positioner/Faults.h"

#include <algorithm>
#include <charconv>
#include <iterator>
#include <stdexcept>

namespace Bench
{
namespace
{
struct FaultName
{
    Fault fault;
    const char* name;
    unsigned value;  // when the order gives none
    const char* effect;
};

constexpr FaultName Names[] = {
    {Fault::Refuse,             "Refuse",             0,    "the parent does not accept the request"                 },
    {Fault::Fail,               "Fail",               0,    "the parent's method fails"                              },
    {Fault::NoAnswer,           "NoAnswer",           0,    "the request is accepted and nothing follows"            },
    {Fault::LateAnswer,         "LateAnswer",         1000, "the answer comes so many ms late; others overtake it"   },
    {Fault::SlowBus,            "SlowBus",            100,  "every service takes so many ms, one after the other"    },
    {Fault::ParentAborts,       "ParentAborts",       0,    "instead of the answer the parent ends the connection"   },
    {Fault::CommunicationError, "CommunicationError", 0,    "the parent did not reach the device"                    },
    {Fault::ServiceError,       "ServiceError",       603,  "the device refuses: 603 is error class 6, code 3"       },
    {Fault::ShortAnswer,        "ShortAnswer",        1,    "of the octets that are read only so many arrive"        },
    {Fault::WrongAnswer,        "WrongAnswer",        1,    "another service's answer comes; 0 is an empty document" },
    {Fault::PowerCycle,         "PowerCycle",         0,    "the device restarts and forgets its FMS connections"    },
    {Fault::WrongDevice,        "WrongDevice",        0,    "another maker's device answers at the next connect"     },
    {Fault::NoReference,        "NoReference",        0,    "the connect answer lacks the communication reference"   },
    {Fault::NoBuild,            "NoBuild",            0,    "the version in the connect answer lacks its last number"},
    {Fault::OldParent,          "OldParent",          0,    "the parent does not know IFdtCommunicationEvents2"      },
    {Fault::OtherPrefixes,      "OtherPrefixes",      0,    "the answer has prefixes of the parent's own"            },
};
}  // namespace

std::vector<FaultKind> CFaultList::GetKinds()
{
    std::vector<FaultKind> kinds;
    // A usual value of 0 is left out, so the row appears as its bare name.
    for (const FaultName& row : Names)
        kinds.push_back({row.name + (row.value ? "=" + std::to_string(row.value) : ""), row.effect});
    return kinds;
}

std::string CFaultList::GetHelp()
{
    std::string result;
    for (FaultKind& kind : GetKinds())
    {
        // The longest order, "CommunicationError", has 18 characters, so at least two blanks
        // remain before the effect. A longer one than 20 would be cut off.
        kind.order.resize(20, ' ');
        result += "  " + kind.order + kind.effect + "\n";
    }
    return result;
}

void CFaultList::Add(const std::string& order, unsigned times)
{
    const size_t blank = std::min(order.find(' '), order.size());
    // An "=" behind the first blank belongs to the service. In "LateAnswer=300 FmsRead 1105"
    // equals is 10 and blank is 14; without an "=" both are the same.
    const size_t equals = std::min(order.find('='), blank);
    const std::string name = order.substr(0, equals);
    const auto row =
        std::find_if(std::begin(Names), std::end(Names), [&](auto& row) { return name == row.name; });
    if (row == std::end(Names)) throw std::invalid_argument("There is no fault \"" + name + "\"");

    unsigned value = row->value;
    if (equals < blank)
    {
        const char* const end = order.data() + blank;
        const auto [rest, error] = std::from_chars(order.data() + equals + 1, end, value);
        // The number must reach right up to the blank: "=3x" leaves a rest, and a bare "=" or a
        // number too large for unsigned gives an error.
        if (error != std::errc() || rest != end)
            throw std::invalid_argument("What follows " + name + "= is no number");
    }
    const std::lock_guard lock(m_mutex);
    // The min keeps substr within the order when no blank follows; the service is then empty,
    // which Take treats as matching all.
    m_entries.push_back({row->fault, value, order.substr(std::min(blank + 1, order.size())), times, order});
}

void CFaultList::Clear()
{
    const std::lock_guard lock(m_mutex);
    m_entries.clear();
}

// One request can meet several faults at once. If two entries name the same fault, the later one
// gives the value, but both are counted down.
Faults CFaultList::Take(const std::string& service)
{
    const std::lock_guard lock(m_mutex);
    Faults result;
    std::erase_if(m_entries,
                  [&](Entry& entry)
                  {
                      // "FmsRead 110" is not meant for "FmsRead 1105".
                      if (!entry.service.empty() && !(service + ' ').starts_with(entry.service + ' '))
                          return false;
                      result[entry.fault] = entry.value;
                      entry.isUsed = true;
                      // True removes the entry. With times at 2 the first match leaves 1 and the
                      // second removes it; 0 is never counted down, so such an entry stays until
                      // Clear.
                      return entry.times > 0 && --entry.times == 0;
                  });
    return result;
}

std::vector<std::string> CFaultList::GetUnused()
{
    const std::lock_guard lock(m_mutex);
    std::vector<std::string> result;
    // Take removes an entry only after a match, so the entries that are gone need not be looked
    // for.
    for (const Entry& entry : m_entries)
        if (!entry.isUsed) result.push_back(entry.order);
    return result;
}
}  // namespace Bench

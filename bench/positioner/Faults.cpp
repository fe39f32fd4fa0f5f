#include "bench/positioner/Faults.h"

#include <algorithm>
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
};

constexpr FaultName Names[] = {
    {Fault::Refuse,             "Refuse",             0   },
    {Fault::Fail,               "Fail",               0   },
    {Fault::NoAnswer,           "NoAnswer",           0   },
    {Fault::LateAnswer,         "LateAnswer",         1000},
    {Fault::SlowBus,            "SlowBus",            100 },
    {Fault::ParentAborts,       "ParentAborts",       0   },
    {Fault::CommunicationError, "CommunicationError", 0   },
    {Fault::ServiceError,       "ServiceError",       603 },
    {Fault::ShortAnswer,        "ShortAnswer",        1   },
    {Fault::WrongDevice,        "WrongDevice",        0   },
    {Fault::NoReference,        "NoReference",        0   },
    {Fault::NoBuild,            "NoBuild",            0   },
    {Fault::OldParent,          "OldParent",          0   },
};
}  // namespace

std::string CFaultList::GetNames()
{
    std::string result;
    for (const FaultName& row : Names)
        result += std::string(result.empty() ? "" : ", ") + row.name +
                  (row.value ? "=" + std::to_string(row.value) : "");
    return result;
}

void CFaultList::Add(const std::string& order, unsigned times)
{
    const size_t blank = std::min(order.find(' '), order.size());
    const size_t equals = std::min(order.find('='), blank);
    const std::string name = order.substr(0, equals);
    const auto row =
        std::find_if(std::begin(Names), std::end(Names), [&](auto& row) { return name == row.name; });
    if (row == std::end(Names))
        throw std::invalid_argument("There is no fault " + name + ", only " + GetNames());

    const unsigned value = equals < blank ? std::stoul(order.substr(equals + 1)) : row->value;
    const std::lock_guard lock(m_mutex);
    m_entries.push_back({row->fault, value, order.substr(std::min(blank + 1, order.size())), times});
}

void CFaultList::Clear()
{
    const std::lock_guard lock(m_mutex);
    m_entries.clear();
}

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
                      return entry.times > 0 && --entry.times == 0;
                  });
    return result;
}
}  // namespace Bench

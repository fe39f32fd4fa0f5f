#pragma once

#include <map>
#include <mutex>
#include <string>
#include <vector>

namespace Bench
{
// What can go wrong on request. Faults.cpp tells what each one does.
enum class Fault
{
    Refuse,
    Fail,
    NoAnswer,
    LateAnswer,
    SlowBus,
    ParentAborts,
    CommunicationError,
    ServiceError,
    ShortAnswer,
    WrongAnswer,
    PowerCycle,
    WrongDevice,
    NoReference,
    NoBuild,
    OldParent,
    OtherPrefixes,
};

// What befalls one request, with the values.
using Faults = std::map<Fault, unsigned>;

struct FaultKind
{
    std::string order;  // with its usual value: "SlowBus=100"
    std::string effect;
};

// The faults that were asked for, for any number of threads.
class CFaultList
{
public:
    static std::vector<FaultKind> GetKinds();
    static std::string GetHelp();  // a line for each of them

    // "LateAnswer=300 FmsRead 1105" befalls all services whose text begins so, "LateAnswer=300" all services.
    void Add(const std::string& order, unsigned times);
    void Clear();
    Faults Take(const std::string& service);
    std::vector<std::string> GetUnused();  // the orders that never befell anything

private:
    struct Entry
    {
        Fault fault;
        unsigned value;
        std::string service;
        unsigned times;  // left; 0 is always
        std::string order;
        bool isUsed = false;
    };

    std::mutex m_mutex;
    std::vector<Entry> m_entries;
};
}  // namespace Bench

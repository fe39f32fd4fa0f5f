#pragma once

#include <map>
#include <mutex>
#include <string>
#include <vector>

namespace Bench
{
// What can go wrong on request.
enum class Fault
{
    Refuse,              // the parent does not accept the request
    Fail,                // the parent's method fails
    NoAnswer,            // the request is accepted and nothing follows
    LateAnswer,          // the answer comes so many milliseconds late; other answers overtake it
    SlowBus,             // every service takes so many milliseconds, one after the other
    ParentAborts,        // instead of the answer the parent ends the connection
    CommunicationError,  // the answer tells that the parent did not reach the device
    ServiceError,        // the device refuses: 603 is error class 6, code 3
    ShortAnswer,         // of the octets that are read only so many arrive
    WrongDevice,         // another maker's device answers
    NoReference,         // the connect answer lacks the communication reference
    NoBuild,             // the parent's version in the connect answer lacks its last number
    OldParent,           // the parent does not know IFdtCommunicationEvents2
};

// What befalls one request, with the values.
using Faults = std::map<Fault, unsigned>;

// The faults that were asked for, for any number of threads.
class CFaultList
{
public:
    static std::string GetNames();  // each with its usual value

    // "LateAnswer=300 FmsRead 1105" befalls all services whose text begins so, "LateAnswer=300" all services.
    void Add(const std::string& order, unsigned times);
    void Clear();
    Faults Take(const std::string& service);

private:
    struct Entry
    {
        Fault fault;
        unsigned value;
        std::string service;
        unsigned times;  // left; 0 is always
    };

    std::mutex m_mutex;
    std::vector<Entry> m_entries;
};
}  // namespace Bench

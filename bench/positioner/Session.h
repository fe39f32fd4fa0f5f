#pragma once

#include <map>
#include <string>

#include "bench/positioner/Document.h"
#include "bench/positioner/Faults.h"
#include "bench/positioner/Positioner.h"

namespace Bench
{
// What a client asks for.
struct Request
{
    explicit Request(const std::string& document);

    Element body;           // the element below the root
    std::string service;    // such as "FmsRead 1105 2" or "FmsInitiate MG_VFD"
    std::string reference;  // of the connection or of one of its FMS connections
};

// One connection of a client: runs the services that its requests ask for and writes the answers.
class CSession
{
public:
    CSession(CPositioner& device, const std::string& reference);

    const std::string& GetReference() const { return m_reference; }
    bool Owns(const std::string& reference) const;
    std::string Run(const Request& request, const Faults& faults);

    static std::string WriteCommunicationError(const std::string& error, const std::string& descriptor = "");

private:
    using Service = std::string (CSession::*)(const Request&, const Faults&);
    struct Row
    {
        const char* request;
        Service service;
        bool onFms;  // needs an FMS connection
    };
    static const Row Services[];

    std::string Disconnect(const Request& request, const Faults& faults);
    std::string SmIdentify(const Request& request, const Faults& faults);
    std::string SmFindTag(const Request& request, const Faults& faults);
    std::string FmsInitiate(const Request& request, const Faults& faults);
    std::string FmsAbort(const Request& request, const Faults& faults);
    std::string FmsStatus(const Request& request, const Faults& faults);
    std::string FmsIdentify(const Request& request, const Faults& faults);
    std::string FmsRead(const Request& request, const Faults& faults);
    std::string FmsWrite(const Request& request, const Faults& faults);
    std::string FmsGetOd(const Request& request, const Faults& faults);

    std::string GetText(Item item) const;
    void RequireAddress(const Request& request) const;
    void RequireObject(const Request& request, unsigned index) const;
    static std::string Refuse(const Request& request, const CFmsError& error);
    static std::string Answer(const std::string& name, const Request& request,
                              const std::vector<std::string>& attributes = {},
                              const std::string& content = "");
    static std::string AnswerGetOd(const Request& request, bool moreFollows, size_t count,
                                   const Octets& descriptions);

    CPositioner& m_device;
    const std::string m_reference;
    std::map<std::string, unsigned> m_fms;  // the VFD of each FMS connection, 0 when it was ended
};

std::string MakeReference();
}  // namespace Bench

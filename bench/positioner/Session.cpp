/*
 * Answers the services that a client sends over one connection to the simulated device. Request
 * turns a document into its body, a short service text for log and faults, and the reference it
 * names. Run finds the body's name in the Services table, checks that the reference suits it and
 * calls the method, which builds the answer from the device's values. FmsInitiate opens further
 * references, each bound to a VFD in m_fms, and the services marked in the table need one of
 * these. A CFmsError thrown on the way becomes a refusal, other exceptions a communication error.
 */
#include "bench/positioner/Session.h"

#include <algorithm>
#include <iterator>
#include <stdexcept>

namespace Bench
{
namespace
{
const Name Reference = {FfTypes, "communicationReference"};
const Name Tag = {Fdt, "tag"};
const Name Index = {FfTypes, "Index"};
const Name IndexNumber = {Fdt, "index"};
const Name Data = {Fdt, "CommunicationData"};
const Name DataOctets = {"", "byteArray"};

constexpr const char* FunctionBlockVfd = "FB_VFD";  // also when the client names none
constexpr Item DeviceId = {270};
constexpr Item DeviceTag = {271};
constexpr Item NodeAddress = {334, 4};
constexpr unsigned ManufacturerId = 1010;
constexpr unsigned DeviceType = 1011;

std::string WriteData(const Octets& octets)
{
    return Write("fdt:CommunicationData", {"byteArray", ToHex(octets)});
}

// Goes through attributes first, then children, in the order of the document: a read of index 1105
// followed by subIndex 2 becomes "FmsRead 1105 2". Holds and faults are matched against this text.
void AddDetails(std::string& service, const Element& element)
{
    for (const auto& [name, value] : element.attributes)
        if (name.local == "index" || name.local == "subIndex" || name.local == "vfdTag" ||
            name.local == "elementID")
            service += " " + value;
    for (const Element& child : element.children) AddDetails(service, child);
}

Item GetItem(const Element& request)
{
    const Element& index = request.GetChild({Fms, "AccessSpecificationVar"}).GetChild(Index);
    Item item = {index.GetNumber(IndexNumber)};
    // Without a SubIndex the element stays 0, which means the whole object.
    for (const Element& child : request.children)
        if (child.name == Name{FfTypes, "SubIndex"}) item.element = child.GetNumber({"", "subIndex"});
    return item;
}
}  // namespace

std::string MakeReference()
{
    GUID id;
    wchar_t text[40];
    // The text has 38 characters with its braces and a closing null, so 40 are enough. The 36
    // between the braces are plain ASCII and can be narrowed one by one.
    if (FAILED(CoCreateGuid(&id)) || !StringFromGUID2(id, text, 40)) throw std::runtime_error("no new GUID");
    return std::string(text + 1, text + 37);  // without the braces
}

Request::Request(const std::string& document)
{
    Element root = ParseDocument(document);
    // A client that was terminated says goodbye without naming the schema.
    const bool isAbort = root.children.size() == 1 && root.children[0].name.local == "Abort";
    if (root.name != Name{H1, "FDT"} && !(isAbort && root.name == Name{"", "FDT"}))
        throw std::runtime_error("the root is no FDT of the FF H1 communication");
    if (root.children.size() != 1) throw std::runtime_error("FDT holds no single request");
    body = std::move(root.children[0]);

    // "FmsReadRequest" becomes "FmsRead". "SmFindTagQuery" has no "Request" in it, so find returns
    // npos and the whole name is kept.
    service = body.name.local.substr(0, body.name.local.find("Request"));
    AddDetails(service, body);
    // No connection exists yet, so the reference stays empty, and an empty one is not looked up
    // among the clients.
    if (service == "Connect") return;
    const std::string* plain = body.FindAttribute({"", "communicationReference"});
    // Only an Abort may give its reference without a namespace.
    reference = isAbort && plain ? *plain : body.GetAttribute(Reference);
}

// The last column tells which reference a service needs: true for one from FmsInitiate, false for
// that of the connection itself. A name without a row is answered with notSupportedFeature.
const CSession::Row CSession::Services[] = {
    {"DisconnectRequest",  &CSession::Disconnect,  false},
    {"SmIdentifyRequest",  &CSession::SmIdentify,  false},
    {"SmFindTagQuery",     &CSession::SmFindTag,   false},
    {"FmsInitiateRequest", &CSession::FmsInitiate, false},
    {"FmsAbortRequest",    &CSession::FmsAbort,    true },
    {"FmsStatusRequest",   &CSession::FmsStatus,   true },
    {"FmsIdentifyRequest", &CSession::FmsIdentify, true },
    {"FmsReadRequest",     &CSession::FmsRead,     true },
    {"FmsWriteRequest",    &CSession::FmsWrite,    true },
    {"FmsGetOdRequest",    &CSession::FmsGetOd,    true },
};

CSession::CSession(CPositioner& device, const std::string& reference)
    : m_device(device), m_reference(reference)
{
}

bool CSession::Owns(const std::string& reference) const
{
    // Includes FMS references that are closed, with VFD 0. Their requests are therefore accepted
    // and get an answer from Run, instead of being refused as unknown.
    return reference == m_reference || m_fms.count(reference);
}

std::string CSession::WriteCommunicationError(const std::string& error, const std::string& descriptor)
{
    return WriteDocument(
        Write("fdt:CommunicationError", {"communicationError", error, "tag", "", "descriptor", descriptor}));
}

std::string CSession::Run(const Request& request, const Faults& faults)
{
    // Comes first, so that the service is not carried out and the session stays as it was.
    if (faults.count(Fault::CommunicationError)) return WriteCommunicationError("timeout");
    if (faults.count(Fault::PowerCycle))
        for (auto& [reference, vfd] : m_fms) vfd = 0;
    // Whatever was asked, the answer is a document without content or, if the fault has a number
    // other than 0, an object description of eight octets 0x42.
    if (const auto wrong = faults.find(Fault::WrongAnswer); wrong != faults.end())
        return WriteDocument(wrong->second ? AnswerGetOd(request, false, 1, Octets(8, 0x42)) : "");

    const auto row = std::find_if(std::begin(Services), std::end(Services),
                                  [&](const Row& row) { return request.body.name.local == row.request; });
    if (row == std::end(Services)) return WriteCommunicationError("notSupportedFeature");

    const auto fms = m_fms.find(request.reference);
    // An FMS service needs a known reference whose VFD is not 0; the others need exactly the
    // connection's own.
    if (row->onFms ? fms == m_fms.end() || fms->second == 0 : request.reference != m_reference)
        return WriteCommunicationError("invalidCommunicationReference");

    try
    {
        const auto error = faults.find(Fault::ServiceError);
        // 603 gives error class 6 and code 3. Thrown before the service runs, so a write refused
        // this way changes nothing.
        if (error != faults.end())
            throw CFmsError(error->second / 100, error->second % 100, "Refused on request");
        return WriteDocument((this->*row->service)(request, faults));
    }
    catch (const CFmsError& error)
    {
        // Must stand before the general handler, which would catch a CFmsError too, as that is a
        // runtime_error.
        return WriteDocument(Refuse(request, error));
    }
    catch (const std::exception& error)  // the request is not what it should be
    {
        return WriteCommunicationError("unknownError", error.what());
    }
}

std::string CSession::Answer(const std::string& name, const Request& request,
                             const std::vector<std::string>& attributes, const std::string& content)
{
    // Attributes are a flat list of names and values in turn. The answer repeats the reference of
    // the request, so it can't serve where a new one is handed out.
    std::vector<std::string> all = {"fftypes:communicationReference", request.reference};
    all.insert(all.end(), attributes.begin(), attributes.end());
    return Write(name, all, content);
}

// Each kind of service has its own kind of refusal.
std::string CSession::Refuse(const Request& request, const CFmsError& error)
{
    const std::string& name = request.body.name.local;
    // System management refusals carry neither class nor code, only the service they belong to.
    if (name.starts_with("Sm"))
        return Answer("SmStandardResponse", request,
                      {"reasonCode", "deviceFailedRespondIdentify", "fftypes:smServiceID",
                       name == "SmFindTagQuery" ? name : "SmIdentify"});

    const std::string cause = Write("fms:CommonErrorType",
                                    {"errorClass", std::to_string(error.errorClass), "errorCode",
                                     std::to_string(error.errorCode), "additionalDescription", error.what()});
    return Answer(name == "FmsInitiateRequest" ? "fms:FmsInitiateError" : "fms:FmsServiceError", request, {},
                  cause);
}

std::string CSession::GetText(Item item) const
{
    const Octets octets = m_device.Get(item);
    const std::string text(octets.begin(), octets.end());
    // Cuts off trailing blanks and nulls. The length 2 is needed because the literal would
    // otherwise end at its null. For text that is all padding, npos + 1 wraps to 0 and the result
    // is empty.
    return text.substr(0, text.find_last_not_of(std::string(" \0", 2)) + 1);
}

void CSession::RequireAddress(const Request& request) const
{
    // Compared with what the device holds at this moment, so a changed address counts at once.
    const Element& address = request.body.GetChild({FfTypes, "DataLinkAddress"});
    if (address.GetNumber({"", "nodeId"}) != m_device.GetNumber(NodeAddress))
        throw CFmsError(2, 1, "There is no device at this address");
}

void CSession::RequireObject(const Request& request, unsigned index) const
{
    // at() finds the reference, because Run has checked it before calling an FMS service.
    m_device.Require(m_fms.at(request.reference), index);
}

std::string CSession::Disconnect(const Request& request, const Faults&)
{
    // Only writes the answer; the parent object removes the session afterwards.
    return Answer("DisconnectResponse", request);
}

std::string CSession::SmIdentify(const Request& request, const Faults& faults)
{
    RequireAddress(request);
    const std::string id = faults.count(Fault::WrongDevice) ? "4242424242-OTHER-1" : GetText(DeviceId);
    return Answer("SmIdentifyResponse", request, {},
                  Write("SmIdentifyResponseEntry", {"fdt:tag", GetText(DeviceTag), "fftypes:devID", id}));
}

std::string CSession::SmFindTag(const Request& request, const Faults&)
{
    RequireAddress(request);
    // The query is taken to be the last child of the request.
    const Element& query = request.body.children.back();
    const std::string& tag = query.GetAttribute(Tag);
    const bool isDevice = tag == GetText(DeviceTag);
    const std::string noVcrs = Write("fftypes:IndexList", {"fftypes:listCount", "0"});

    // Stays empty when neither device, VFD nor block matches, which is refused below.
    std::string reply;
    if (query.name.local == "SmQueryPhysicalDevice" && isDevice)
        reply = Write("SmReplyPhysicalDevice", {"fftypes:devID", GetText(DeviceId)});
    if (query.name.local == "SmQueryVFD" && isDevice)
    {
        const unsigned vfd = m_device.FindVfd(query.GetAttribute({FfTypes, "vfdTag"}));
        if (vfd)
            reply = Write("SmReplyVFD", {"fftypes:vfdRef", std::to_string(vfd), "fftypes:versionOd", "1"},
                          noVcrs);
    }
    // Here the tag is a block's and not the device's, so it is compared with element 1 of each
    // block's first object. If two blocks bear the same tag, the later one in Blocks is reported.
    if (query.name.local == "SmQueryFB")
    {
        const std::string vfd = std::to_string(m_device.FindVfd(FunctionBlockVfd));
        for (unsigned block : Blocks)
            if (tag == GetText({block, 1}))
                reply = Write(
                    "SmReplyFB",
                    {"fftypes:vfdRef", vfd, "fftypes:versionOd", "1", "fdt:index", std::to_string(block)},
                    noVcrs);
    }
    if (reply.empty()) throw CFmsError(2, 1, "Nobody has this tag");
    return Answer("SmFindTagReply", request, {}, reply);
}

std::string CSession::FmsInitiate(const Request& request, const Faults&)
{
    RequireAddress(request);
    if (request.body.GetAttribute(Tag) != GetText(DeviceTag)) throw CFmsError(2, 1, "Nobody has this tag");

    const std::string& tag = request.body.GetChild({FfTypes, "VfdTag"}).GetAttribute({"", "vfdTag"});
    // An empty tag stands for the function block VFD. FindVfd gives 0 for an unknown one, which
    // must not get into m_fms, where 0 means closed.
    const unsigned vfd = m_device.FindVfd(tag.empty() ? FunctionBlockVfd : tag);
    if (!vfd) throw CFmsError(2, 1, "There is no VFD " + tag);

    // Each call opens another reference, so one connection can have several VFDs open side by
    // side.
    const std::string reference = MakeReference();
    m_fms[reference] = vfd;
    // Written without Answer, because the client must learn the new reference and not get back
    // that of its request.
    return Write("fms:FmsInitiateResponse",
                 {"fftypes:communicationReference", reference, "fftypes:versionOd", "1",
                  "profileNumberCalled", "0", "accessProtectionSupportedCalled", "0",
                  "passwordAndAccessGroupsCalled", "0"});
}

std::string CSession::FmsAbort(const Request& request, const Faults&)
{
    // Set to 0 and not erased, so that Owns still knows the reference and later requests get
    // invalidCommunicationReference.
    m_fms[request.reference] = 0;
    return Answer("fms:FmsStandardResponse", request, {"responseType", "FmsAbort"});
}

std::string CSession::FmsStatus(const Request& request, const Faults&)
{
    return Answer("fms:FmsStatusResponse", request,
                  {"logicalStatus", "stateChangesAllowed", "physicalStatus", "operational"});
}

std::string CSession::FmsIdentify(const Request& request, const Faults& faults)
{
    const std::string vendor = faults.count(Fault::WrongDevice) ? "Other" : m_device.GetSetting("vendor");
    return Answer("fms:FmsIdentifyResponse", request,
                  {"fdt:vendor", vendor, "modelName", m_device.GetSetting("model"), "revision",
                   m_device.GetSetting("revision")});
}

std::string CSession::FmsRead(const Request& request, const Faults& faults)
{
    const Item item = GetItem(request.body);
    // An object of another VFD is refused before anything is read.
    RequireObject(request, item.index);
    Octets octets = m_device.Get(item);
    if (faults.count(Fault::WrongDevice) && (item.index == ManufacturerId || item.index == DeviceType))
        std::fill(octets.begin(), octets.end(), 0x42);
    if (const auto fault = faults.find(Fault::ShortAnswer); fault != faults.end())
        octets.resize(std::min<size_t>(octets.size(), fault->second));
    return Answer("fms:FmsReadResponse", request, {}, WriteData(octets));
}

std::string CSession::FmsWrite(const Request& request, const Faults&)
{
    const Item item = GetItem(request.body);
    RequireObject(request, item.index);
    // Uses Write and not Set, so the value takes the way through the valve and appears in
    // TakeWrites. If it throws, no positive response is written.
    m_device.Write(item, FromHex(request.body.GetChild(Data).GetAttribute(DataOctets)));
    return Answer("fms:FmsStandardResponse", request, {"responseType", "FmsWrite"});
}

std::string CSession::FmsGetOd(const Request& request, const Faults&)
{
    constexpr size_t Most = 10;  // descriptions in one answer

    const Element& access = request.body.GetChild({Fms, "AccessSpecificationOd"});
    if (access.children.empty() || !access.children[0].FindAttribute(IndexNumber))
        throw CFmsError(6, 9, "Objects have no names here");

    const unsigned vfd = m_fms.at(request.reference);
    const unsigned first = access.children[0].GetNumber(IndexNumber);
    // Any specification other than StartIndex asks for this one object alone.
    std::vector<unsigned> indexes = {first};
    if (access.children[0].name == Name{Fms, "StartIndex"})
    {
        indexes = m_device.GetIndexes(vfd);
        // Relies on GetIndexes being in ascending order. From 1000, 1001 and 1100, a start at 1050
        // leaves 1100; a start beyond the last leaves none, and the answer then counts 0.
        indexes.erase(indexes.begin(), std::lower_bound(indexes.begin(), indexes.end(), first));
    }

    // Of 25 objects the first ten are sent and more are announced. Asking again from one past the
    // last index brings ten more, then five with moreFollows 0.
    const bool moreFollows = indexes.size() > Most;
    if (moreFollows) indexes.resize(Most);
    Octets descriptions;
    for (unsigned index : indexes)
    {
        const Octets description = m_device.Describe(vfd, index);
        descriptions.insert(descriptions.end(), description.begin(), description.end());
    }
    return AnswerGetOd(request, moreFollows, indexes.size(), descriptions);
}

// The count is not compared with the octets, so the WrongAnswer fault can use this for
// descriptions that are none.
std::string CSession::AnswerGetOd(const Request& request, bool moreFollows, size_t count,
                                  const Octets& descriptions)
{
    return Answer(
        "fms:FmsGetOdResponse", request,
        {"moreFollows", moreFollows ? "1" : "0", "numberOfObjectDescriptions", std::to_string(count)},
        WriteData(descriptions));
}
}  // namespace Bench

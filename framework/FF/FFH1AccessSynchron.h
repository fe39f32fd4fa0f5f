#pragma once

#include <atomic>
#include <functional>
#include <map>

#include "framework/FF/FFH1XMLExtractor.h"
#include "framework/foundation/AutoLock.h"
#include "framework/foundation/IdGenerator.h"
#include "framework/foundation/Location.h"
#include "framework/foundation/SchemaVersion.h"

class CCommunicationProvider;
enum class PendingRequestKind : long;

// How an FMS connection to a VFD (one of the device's applications) is opened.
enum class VfdKind : long
{
    Unknown = 0,
    Management = 1,
    Selector = 2,
    FunctionBlock = 3,
    FunctionBlockConnect = 4,
};

// An open FMS connection.
class CFmsConnection
{
public:
    CFmsConnection(VfdKind kind, const _bstr_t& vfdTag, WORD deviceNodeId,
                   const _bstr_t& communicationReference)
        : m_kind(kind), m_vfdTag(vfdTag), m_deviceNodeId(deviceNodeId),
          m_communicationReference(communicationReference)
    {
    }

    VfdKind GetKind() const { return m_kind; }
    _bstr_t GetVfdTag() const { return m_vfdTag; }
    WORD GetDeviceNodeId() const { return m_deviceNodeId; }
    _bstr_t GetCommunicationReference() const { return m_communicationReference; }

private:
    VfdKind m_kind;
    _bstr_t m_vfdTag;
    WORD m_deviceNodeId;
    _bstr_t m_communicationReference;
};

// The one way to the field device. Each service is a request to the parent and returns with its answer.
// Whoever uses it holds the ownership for the whole piece of work.
//
// A service throws when the device could not be asked or the answer is of no use. When the device answers
// with an error it returns false and fills the error record; the other results are then left as they were. A
// "Raw" service never throws: it gives the answer document as it came, or an empty text.
class CFFH1AccessSynchron
{
public:
    CFFH1AccessSynchron() = default;
    CFFH1AccessSynchron(const CFFH1AccessSynchron&) = delete;
    CFFH1AccessSynchron& operator=(const CFFH1AccessSynchron&) = delete;
    virtual ~CFFH1AccessSynchron() = default;

    void SetCommunicationProvider(CCommunicationProvider* provider) { m_provider = provider; }
    void SetTimeouts(DWORD connect, DWORD transaction, DWORD disconnect);  // milliseconds
    void SetDeviceNodeId(DWORD nodeId);  // 16 to 255, else ErrorInvalidArgument
    void SetVfdKind(const _bstr_t& vfdTag, VfdKind kind);
    VfdKind GetVfdKind(const _bstr_t& vfdTag) const;

    // What the device said of itself when the first FMS connection was opened. Reading needs no ownership.
    void SetPhysicalDeviceTag(const _bstr_t& tag);
    _bstr_t GetPhysicalDeviceTag() const;
    _bstr_t GetDeviceId() const;

    // A service makes a lost connection anew, and by then another device may have the address. From this call
    // to the next, FMS services reach only one device: that of the open connection, else the first to answer.
    void KeepToOneDevice();

    bool ObtainOwnership(DWORD milliseconds);  // several times on one thread, each with its own release
    void ReleaseOwnership();                   // nothing on a thread that is not the owner

    void Connect(const SchemaVersion& version = {});  // the version plays no part
    bool IsConnected() const;
    void Disconnect();
    void Abort();  // never throws

    // After two failures the connection is aborted and the next service begins with a new one: a device that
    // has lost its power knows the old one no more.
    void CountFailures(DWORD count);
    void ResetFailures() { m_failures = 0; }
    bool IsSilent() const { return m_isSilent; }  // the last request has got no answer from the device
    void ForgetSilence() { m_isSilent = false; }

    bool SMIdentify(CSmIdentifyResponse& response, CSmStandardResponse& error);
    bool SMFindTag(const CSmQueryPhysicalDevice& query, CSmReplyPhysicalDevice& reply,
                   CSmStandardResponse& error);
    bool SMFindTag(const CSmQueryVFD& query, CSmReplyVFD& reply, CSmStandardResponse& error);
    bool SMFindTag(const CSmQueryFB& query, CSmReplyFB& reply, CSmStandardResponse& error);
    _bstr_t SMIdentifyRaw();
    _bstr_t SMFindTagRaw(const CSmQueryPhysicalDevice& query);
    _bstr_t SMFindTagRaw(const CSmQueryVFD& query);
    _bstr_t SMFindTagRaw(const CSmQueryFB& query);

    // The FMS connection of a VFD tag is opened at its first service. Data are octets as hexadecimal text.
    bool FMSRead(const _bstr_t& vfdTag, WORD objectIndex, _bstr_t& data, CFmsServiceError& error);
    bool FMSRead(const _bstr_t& vfdTag, WORD objectIndex, BYTE subIndex, _bstr_t& data,
                 CFmsServiceError& error);
    bool FMSWrite(const _bstr_t& vfdTag, WORD objectIndex, const _bstr_t& data, CFmsServiceError& error);
    bool FMSWrite(const _bstr_t& vfdTag, WORD objectIndex, BYTE subIndex, const _bstr_t& data,
                  CFmsServiceError& error);
    bool FMSStatus(const _bstr_t& vfdTag, long& logicalStatus, long& physicalStatus, CFmsServiceError& error);
    bool FMSIdentify(const _bstr_t& vfdTag, _bstr_t& vendor, _bstr_t& modelName, _bstr_t& revision,
                     CFmsServiceError& error);
    bool FMSGetOd(const _bstr_t& vfdTag, bool allAttributes, bool startFlag, GetOdIndexKind kind, DWORD index,
                  bool& moreFollows, BYTE& numberOfObjectDescriptions, _bstr_t& objectDescriptions,
                  CFmsServiceError& error);
    _bstr_t FMSStatusRaw(const _bstr_t& vfdTag);
    _bstr_t FMSIdentifyRaw(const _bstr_t& vfdTag);
    _bstr_t FMSGetOdRaw(const _bstr_t& vfdTag, bool allAttributes, bool startFlag, GetOdIndexKind kind,
                        DWORD index);
    void FMSAbort(const _bstr_t& vfdTag, AbortIdentifier identifier, BYTE reason, const _bstr_t& detail);

private:
    static void Trace(const CLocation& here, const wchar_t* message, const wchar_t* details = L"");

    CCommunicationProvider& GetProvider(const CLocation& here) const;  // throws ErrorNotInitialized
    _bstr_t GetCommunicationReference() const;                         // the parent's
    CDataLinkAddress GetDataLinkAddress() const { return {0, m_deviceNodeId, 0}; }

    // Gives the answer. A write is told that it has left before that comes.
    _bstr_t SendRequest(PendingRequestKind kind, const _bstr_t& document, CFmsServiceError* write = nullptr);
    void ValidateResponseXML(const _bstr_t& answer);  // m_answer reads it from now on
    bool IsSmStandardResponse(CSmStandardResponse& error) const;
    bool IsFmsServiceError(CFmsServiceError& error) const;
    bool IsFmsStandardResponse(FmsResponseType type) const;
    bool RunSmService(const _bstr_t& request, CSmStandardResponse& error);
    bool RunFmsService(const _bstr_t& request, CFmsServiceError& error);
    _bstr_t RequestRaw(const CLocation& here, const std::function<_bstr_t()>& buildRequest);

    _bstr_t BuildIdentifyRequest() const;
    template <class Query>
    _bstr_t BuildFindTagQuery(const Query& query) const;
    template <class Query, class Reply>
    bool FindTag(const Query& query, Reply& reply, CSmStandardResponse& error);

    void IdentifyDevice();
    void AdmitDevice(const _bstr_t& deviceId);  // throws for another one than that of KeepToOneDevice
    void ForgetDevice();
    bool FMSInitiate(const _bstr_t& vfdTag, CFmsInitiateError& error);
    _bstr_t BuildInitiateRequest(const _bstr_t& vfdTag, bool isRetry) const;
    bool ValidateInitiateResponse(const _bstr_t& answer, CFmsInitiateError& error);

    const CFmsConnection& EnsureFmsConnection(const _bstr_t& vfdTag);      // valid to the next service
    const CFmsConnection* FindFmsConnection(const _bstr_t& vfdTag) const;  // null when none is open
    void RemoveAllFmsConnections(bool withAbort);

    bool FMSReadHelper(const _bstr_t& vfdTag, WORD objectIndex, std::optional<DWORD> subIndex, _bstr_t& data,
                       CFmsServiceError& error);
    bool FMSWriteHelper(const _bstr_t& vfdTag, WORD objectIndex, std::optional<DWORD> subIndex,
                        const _bstr_t& data, CFmsServiceError& error);

    CCommunicationProvider* m_provider = nullptr;
    DWORD m_connectTimeout = INFINITE;
    DWORD m_transactionTimeout = INFINITE;
    DWORD m_disconnectTimeout = INFINITE;
    DWORD m_failures = 0;
    std::atomic<bool> m_isSilent = false;
    CIdGenerator m_idGenerator;
    CFFH1XMLExtractor m_answer;
    std::atomic<WORD> m_deviceNodeId = 0;
    mutable CCriticalSection m_identitySection;  // guards the next three
    _bstr_t m_physicalDeviceTag;
    _bstr_t m_deviceId;
    std::optional<_bstr_t> m_onlyDeviceId;               // of KeepToOneDevice; empty until one has answered
    std::map<_bstr_t, VfdKind> m_vfdKinds;               // by VFD tag
    std::map<_bstr_t, CFmsConnection> m_fmsConnections;  // by VFD tag
};

#pragma once

#include <optional>
#include <vector>

#include "platform/com/Com.h"

// What the system-management services take and give. Of an answer, only what somebody asks for has a getter.

struct CDataLinkAddress
{
    WORD linkId = 0;
    WORD nodeId = 0;
    WORD selector = 0;
};

// What is looked for on the bus: a device, one of its applications (VFD) or one of its function blocks.
class CSmQuery
{
public:
    explicit CSmQuery(const _bstr_t& tag) : m_tag(tag) {}
    _bstr_t GetTag() const { return m_tag; }

private:
    _bstr_t m_tag;
};

class CSmQueryPhysicalDevice : public CSmQuery
{
public:
    using CSmQuery::CSmQuery;
};

class CSmQueryVFD : public CSmQuery
{
public:
    CSmQueryVFD(const _bstr_t& deviceTag, const _bstr_t& vfdTag) : CSmQuery(deviceTag), m_vfdTag(vfdTag) {}
    _bstr_t GetVfdTag() const { return m_vfdTag; }

private:
    _bstr_t m_vfdTag;
};

class CSmQueryFB : public CSmQuery
{
public:
    explicit CSmQueryFB(const _bstr_t& blockTag, std::optional<DWORD> elementId = {})
        : CSmQuery(blockTag), m_elementId(elementId)
    {
    }
    std::optional<DWORD> GetElementId() const { return m_elementId; }

private:
    std::optional<DWORD> m_elementId;
};

class CSmReplyPhysicalDevice
{
public:
    void SetDevId(const _bstr_t& deviceId) { m_deviceId = deviceId; }
    _bstr_t GetDevId() const { return m_deviceId; }

private:
    _bstr_t m_deviceId;
};

class CSmReplyVFD
{
public:
    void SetVfdRef(DWORD vfdRef) { m_vfdRef = vfdRef; }
    void SetVersionOd(short version) { m_versionOd = version; }
    void SetMoreVCRL(bool more) { m_moreVCRL = more; }

    DWORD GetVfdRef() const { return m_vfdRef; }
    short GetVersionOd() const { return m_versionOd; }
    std::vector<DWORD>& GetIndexList() { return m_indexList; }
    std::optional<bool> GetMoreVCRL() const { return m_moreVCRL; }

private:
    DWORD m_vfdRef = 0;
    short m_versionOd = 0;
    std::vector<DWORD> m_indexList;
    std::optional<bool> m_moreVCRL;
};

class CSmReplyFB : public CSmReplyVFD
{
public:
    void SetIndex(DWORD index) { m_index = index; }
    DWORD GetIndex() const { return m_index; }  // of the block in the object dictionary

private:
    DWORD m_index = 0;
};

// Why the device, or the parent on its behalf, did not do a service. The other reasons are only passed on.
enum class SmReasonCode : long
{
    Success = 0,
    RemoteErrorStarting = 21,  // also a name that is not known
};
_bstr_t SmReasonCodeToText(SmReasonCode reason);
SmReasonCode ParseSmReasonCode(const _bstr_t& text);

enum class SmServiceId : long
{
    SetPDTag = 0,
    SetAddress = 1,
    ClearAddress = 2,
    Identify = 3,
    FindTagQuery = 4,
    ClearAssignmentInfo = 5,
    Unknown = 6,
};
SmServiceId ParseSmServiceId(const _bstr_t& text);

// The answer when a service has not been done.
class CSmStandardResponse
{
public:
    void SetCommunicationReference(const _bstr_t& reference) { m_communicationReference = reference; }
    void SetResult(SmReasonCode result) { m_result = result; }
    void SetServiceId(SmServiceId service) { m_service = service; }

    SmReasonCode GetResult() const { return m_result; }

private:
    _bstr_t m_communicationReference;
    SmReasonCode m_result = SmReasonCode::Success;
    SmServiceId m_service = SmServiceId::FindTagQuery;
};

// One device that has identified itself.
class CSmIdentifyResponseEntry
{
public:
    void SetPdTag(const _bstr_t& tag) { m_pdTag = tag; }
    void SetDeviceId(const _bstr_t& deviceId) { m_deviceId = deviceId; }

    _bstr_t GetPdTag() const { return m_pdTag; }
    _bstr_t GetDeviceId() const { return m_deviceId; }

private:
    _bstr_t m_pdTag;
    _bstr_t m_deviceId;
};

class CSmIdentifyResponse
{
public:
    void SetCommunicationReference(const _bstr_t& reference) { m_communicationReference = reference; }
    std::vector<CSmIdentifyResponseEntry>& GetEntries() { return m_entries; }

private:
    _bstr_t m_communicationReference;
    std::vector<CSmIdentifyResponseEntry> m_entries;
};

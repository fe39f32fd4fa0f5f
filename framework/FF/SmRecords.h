#pragma once

#include <optional>
#include <vector>

#include "platform/com/Com.h"

// What the system-management services take and give.

struct CDataLinkAddress
{
    WORD linkId = 0;
    WORD nodeId = 0;
    WORD selector = 0;
};

struct CSmQueryPhysicalDevice
{
    _bstr_t tag;
};

struct CSmQueryVFD
{
    _bstr_t tag;  // of the device
    _bstr_t vfdTag;
};

struct CSmQueryFB
{
    _bstr_t tag;  // of the function block
    std::optional<DWORD> elementId = {};
};

struct CSmReplyPhysicalDevice
{
    _bstr_t deviceId;
};

struct CSmReplyVFD
{
    DWORD vfdRef = 0;
    short versionOd = 0;
    std::vector<DWORD> indexList;
    std::optional<bool> moreVCRL;
};

struct CSmReplyFB : CSmReplyVFD
{
    DWORD index = 0;  // of the block in the object dictionary
};

// Why the device, or the parent on its behalf, did not do a service. The numbers are places in the table of
// names.
enum class SmReasonCode : long
{
    Success = 0,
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
    CSmStandardResponse() = default;
    CSmStandardResponse(const _bstr_t& communicationReference, SmReasonCode result, SmServiceId service)
        : m_communicationReference(communicationReference), m_result(result), m_service(service)
    {
    }

    _bstr_t GetCommunicationReference() const { return m_communicationReference; }
    SmReasonCode GetResult() const { return m_result; }
    SmServiceId GetServiceId() const { return m_service; }

private:
    _bstr_t m_communicationReference;
    SmReasonCode m_result = SmReasonCode::Success;
    SmServiceId m_service = SmServiceId::FindTagQuery;
};

// One device that has identified itself.
class CSmIdentifyResponseEntry
{
public:
    CSmIdentifyResponseEntry(const _bstr_t& pdTag, const _bstr_t& deviceId)
        : m_pdTag(pdTag), m_deviceId(deviceId)
    {
    }

    _bstr_t GetPdTag() const { return m_pdTag; }
    _bstr_t GetDeviceId() const { return m_deviceId; }

private:
    _bstr_t m_pdTag;
    _bstr_t m_deviceId;
};

class CSmIdentifyResponse
{
public:
    CSmIdentifyResponse() = default;
    CSmIdentifyResponse(const _bstr_t& communicationReference, std::vector<CSmIdentifyResponseEntry> entries)
        : m_communicationReference(communicationReference), m_entries(std::move(entries))
    {
    }

    _bstr_t GetCommunicationReference() const { return m_communicationReference; }
    const std::vector<CSmIdentifyResponseEntry>& GetEntries() const { return m_entries; }

private:
    _bstr_t m_communicationReference;
    std::vector<CSmIdentifyResponseEntry> m_entries;
};

#pragma once

#include <optional>

#include "framework/FF/SmRecords.h"

// What the FMS services take and give. Of an answer, only what somebody asks for has a getter.

enum class ConnectOption : long
{
    VCRSelector = 0,
    NMAAccess = 1,
    FBAPConnect = 2,
};

enum class AbortIdentifier : long
{
    FmsUser = 0,
    Fms = 1,
    Fas = 2,
    Dll = 3,
};

_bstr_t ConnectOptionToText(ConnectOption option);
_bstr_t AbortIdentifierToText(AbortIdentifier identifier);

// What a request for object descriptions names.
enum class GetOdNameKind : long
{
    Variable = 0,
    VariableList = 1,
    Domain = 2,
    Event = 3,
    ProgramInvocation = 4,
};

enum class GetOdIndexKind : long
{
    Index = 0,       // one object
    StartIndex = 1,  // the objects from this one on
};

enum class FmsResponseType : long
{
    Write = 0,
    DeleteVariableList = 1,
    InitiateDownload = 2,
    DownloadSegment = 3,
    Abort = 4,  // also a name that is not known
};
FmsResponseType ParseFmsResponseType(const _bstr_t& text);
_bstr_t FmsResponseTypeToText(FmsResponseType type);

// How the device can be used at the moment.
enum class LogicalStatus : long
{
    StateChangesAllowed = 0,
    LimitedServicesPermitted = 1,
    OdLoadingNonInteracting = 2,
    Unknown = 3,
};
LogicalStatus ParseLogicalStatus(const _bstr_t& text);

enum class PhysicalStatus : long
{
    Operational = 0,
    PartiallyOperational = 1,
    Inoperable = 2,
    Unknown = 3,
};
PhysicalStatus ParsePhysicalStatus(const _bstr_t& text);

// Asks for an FMS connection. Without the last four values the device takes its own.
class CFmsInitiateRequest
{
public:
    CFmsInitiateRequest(ConnectOption connectOption, const _bstr_t& communicationReference,
                        const _bstr_t& tag, const CDataLinkAddress& dataLinkAddress, const _bstr_t& vfdTag)
        : m_connectOption(connectOption), m_communicationReference(communicationReference), m_tag(tag),
          m_dataLinkAddress(dataLinkAddress), m_vfdTag(vfdTag)
    {
    }

    ConnectOption GetConnectOption() const { return m_connectOption; }
    _bstr_t GetCommunicationReference() const { return m_communicationReference; }
    _bstr_t GetTag() const { return m_tag; }  // of the device
    CDataLinkAddress GetDataLinkAddress() const { return m_dataLinkAddress; }
    _bstr_t GetVfdTag() const { return m_vfdTag; }

    void SetVersionOdCalling(short version) { m_versionOd = version; }
    void SetProfileNumberCalling(WORD number) { m_profileNumber = number; }
    void SetAccessProtectionSupportedCalling(bool supported) { m_accessProtection = supported; }
    void SetPasswordAndAccessGroupsCallingAvailable(const _bstr_t& text) { m_passwordAndGroups = text; }

    bool HasVersionOdCalling() const { return m_versionOd.has_value(); }
    bool HasProfileNumberCalling() const { return m_profileNumber.has_value(); }
    bool HasAccessProtectionSupportedCalling() const { return m_accessProtection.has_value(); }
    bool HasPasswordAndAccessGroupsCallingAvailable() const { return m_passwordAndGroups.has_value(); }

    short GetVersionOdCalling() const { return m_versionOd.value_or(0); }
    WORD GetProfileNumberCalling() const { return m_profileNumber.value_or(0); }
    bool GetAccessProtectionSupportedCalling() const { return m_accessProtection.value_or(false); }
    _bstr_t GetPasswordAndAccessGroupsCallingAvailable() const
    {
        return m_passwordAndGroups.value_or(_bstr_t());
    }

private:
    ConnectOption m_connectOption;
    _bstr_t m_communicationReference;
    _bstr_t m_tag;
    CDataLinkAddress m_dataLinkAddress;
    _bstr_t m_vfdTag;
    std::optional<short> m_versionOd;
    std::optional<WORD> m_profileNumber;
    std::optional<bool> m_accessProtection;
    std::optional<_bstr_t> m_passwordAndGroups;
};

class CFmsInitiateResponse
{
public:
    explicit CFmsInitiateResponse(const _bstr_t& communicationReference)
        : m_communicationReference(communicationReference)
    {
    }

    void SetVersionOd(short version) { m_versionOd = version; }
    void SetProfileNumberCalled(WORD number) { m_profileNumber = number; }
    void SetAccessProtectionSupportedCalled(bool supported) { m_accessProtection = supported; }
    void SetPasswordAndAccessGroupsCalled(WORD value) { m_passwordAndGroups = value; }

    _bstr_t GetCommunicationReference() const { return m_communicationReference; }  // of the new connection

private:
    _bstr_t m_communicationReference;
    std::optional<short> m_versionOd;
    std::optional<WORD> m_profileNumber;
    std::optional<bool> m_accessProtection;
    std::optional<WORD> m_passwordAndGroups;
};

struct CEnumeratorEntry
{
    DWORD index = 0;
    _bstr_t name;
    _bstr_t descriptor;

    void SetDescriptor(const _bstr_t& text) { descriptor = text; }
};

// An FMS error as the device reports it.
class CErrorInfo
{
public:
    CErrorInfo() = default;
    CErrorInfo(signed char errorClass, signed char errorCode) : m_class(errorClass), m_code(errorCode) {}

    signed char GetErrorClass() const { return m_class; }
    signed char GetErrorCode() const { return m_code; }

    bool HasAdditionalCode() const { return m_additionalCode.has_value(); }
    short GetAdditionalCode() const { return m_additionalCode.value_or(0); }
    void SetAdditionalCode(short code) { m_additionalCode = code; }

    bool HasAdditionalDescription() const { return m_additionalDescription.length() != 0; }
    _bstr_t GetAdditionalDescription() const { return m_additionalDescription; }
    void SetAdditionalDescription(const _bstr_t& text) { m_additionalDescription = text; }

    bool HasErrorDescription() const { return m_hasDescription; }
    CEnumeratorEntry GetErrorClassDescription() const { return m_classDescription; }
    CEnumeratorEntry GetErrorCodeDescription() const { return m_codeDescription; }
    void SetErrorDescription(const CEnumeratorEntry& errorClass, const CEnumeratorEntry& errorCode)
    {
        m_classDescription = errorClass;
        m_codeDescription = errorCode;
        m_hasDescription = true;
    }

private:
    signed char m_class = 0;
    signed char m_code = 0;
    bool m_hasDescription = false;
    std::optional<short> m_additionalCode;
    _bstr_t m_additionalDescription;
    CEnumeratorEntry m_classDescription;
    CEnumeratorEntry m_codeDescription;
};

// Why an FMS connection could not be opened.
class CFmsInitiateError
{
public:
    CFmsInitiateError() = default;
    CFmsInitiateError(const _bstr_t& communicationReference, const CErrorInfo& errorInfo)
        : m_communicationReference(communicationReference), m_errorInfo(errorInfo)
    {
    }

    void SetMaxFmsPduSendingCalled(BYTE size) { m_maxPduSending = size; }
    void SetMaxFmsPduReceivingCalled(BYTE size) { m_maxPduReceiving = size; }
    void SetFmsFeaturesSupported(const _bstr_t& features) { m_features = features; }
    // The whole answer when the parent, not the device, reports the error.
    void SetCommunicationErrorText(const _bstr_t& answer) { m_communicationError = answer; }

    CErrorInfo GetErrorInfo() const { return m_errorInfo; }

private:
    _bstr_t m_communicationReference;
    CErrorInfo m_errorInfo;
    std::optional<BYTE> m_maxPduSending;
    std::optional<BYTE> m_maxPduReceiving;
    _bstr_t m_features;
    _bstr_t m_communicationError;
};

// Why the device did not do an FMS service.
class CFmsServiceError
{
public:
    void SetIndex(DWORD index) { m_index = index; }  // of the object, for error type 1
    void SetCommunicationReference(const _bstr_t& reference) { m_communicationReference = reference; }
    void SetErrorType(long type) { m_errorType = type; }  // 0: common to all services, 1: concerns one object

    CErrorInfo& GetErrorInfo() { return m_errorInfo; }
    const CErrorInfo& GetErrorInfo() const { return m_errorInfo; }

    // Of a write that throws: the parent had taken it, so the device may have carried it out.
    void SetSent() { m_wasSent = true; }
    bool WasSent() const { return m_wasSent; }

private:
    bool m_wasSent = false;
    DWORD m_index = 0;
    _bstr_t m_communicationReference;
    long m_errorType = 0;
    CErrorInfo m_errorInfo;
};

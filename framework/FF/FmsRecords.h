#pragma once

#include <optional>
#include <utility>

#include "framework/FF/SmRecords.h"

// What the FMS services take and give.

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
    Abort = 4,
};
FmsResponseType ParseFmsResponseType(const _bstr_t& text);
_bstr_t FmsResponseTypeToText(FmsResponseType type);

long ParseLogicalStatus(const _bstr_t& text);   // 0: state changes allowed
long ParsePhysicalStatus(const _bstr_t& text);  // 0: operational

struct CFmsInitiateRequest
{
    ConnectOption connectOption = ConnectOption::VCRSelector;
    _bstr_t communicationReference;
    _bstr_t tag;  // of the device
    CDataLinkAddress dataLinkAddress;
    _bstr_t vfdTag;
    std::optional<short> versionOdCalling;
    std::optional<WORD> profileNumberCalling;
    std::optional<bool> accessProtectionSupportedCalling;
    std::optional<_bstr_t> passwordAndAccessGroupsCallingAvailable;
};

struct CFmsInitiateResponse
{
    _bstr_t communicationReference;  // of the new FMS connection
    std::optional<short> versionOd;
    std::optional<WORD> profileNumberCalled;
    std::optional<bool> accessProtectionSupportedCalled;
    std::optional<WORD> passwordAndAccessGroupsCalled;
};

struct CEnumeratorEntry
{
    DWORD index = 0;
    _bstr_t name;
    _bstr_t descriptor;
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
struct CFmsInitiateError
{
    _bstr_t communicationReference;
    CErrorInfo errorInfo;
    std::optional<BYTE> maxFmsPduSendingCalled;
    std::optional<BYTE> maxFmsPduReceivingCalled;
    _bstr_t fmsFeaturesSupported;
    _bstr_t communicationError;  // the whole answer when the parent, not the device, reports the error
};

// Why the device did not do an FMS service.
class CFmsServiceError
{
public:
    CFmsServiceError() = default;
    CFmsServiceError(const CErrorInfo& errorInfo, const _bstr_t& communicationReference,
                     std::optional<DWORD> index)
        : m_errorInfo(errorInfo), m_communicationReference(communicationReference), m_index(index)
    {
    }

    const CErrorInfo& GetErrorInfo() const { return m_errorInfo; }
    _bstr_t GetCommunicationReference() const { return m_communicationReference; }
    long GetErrorType() const
    {
        return m_index ? 1 : 0;
    }  // 0: common to all services, 1: concerns one object
    DWORD GetIndex() const { return m_index.value_or(0); }  // of that object

private:
    CErrorInfo m_errorInfo;
    _bstr_t m_communicationReference;
    std::optional<DWORD> m_index;
};

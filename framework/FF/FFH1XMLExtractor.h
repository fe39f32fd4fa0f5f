#pragma once

#include "framework/FF/FmsRecords.h"
#include "framework/foundation/Conversions.h"
#include "framework/foundation/NamespaceManager.h"

// Reads an answer of the parent, which is parsed once. A missing value throws ErrorMissingAttribute.
class CFFXMLExtractor
{
public:
    CFFXMLExtractor();
    virtual ~CFFXMLExtractor() = default;

    void LoadXML(const _bstr_t& answer);  // after a failure the former answer stays
    bool Contains(const wchar_t* selection) const;
    IXMLDOMNodePtr GetNode(const wchar_t* selection, bool isRequired) const;

protected:
    std::vector<IXMLDOMNodePtr> GetNodes(const wchar_t* selection) const;
    std::optional<_bstr_t> FindText(const wchar_t* selection) const;
    _bstr_t GetText(const wchar_t* selection) const;
    _bstr_t GetText(const wchar_t* selection, const wchar_t* otherwise) const;

private:
    CNamespaceManager m_namespaces;
    IXMLDOMDocument2Ptr m_document;
};

// The values of the FF H1 answers. A malformed one throws what CConversions throws, or counts as absent where
// FindValue reads it.
class CFFH1XMLExtractor : public CFFXMLExtractor
{
public:
    _bstr_t GetCommunicationReference() const { return GetText(L"//@fftypes:communicationReference"); }
    DWORD GetVfdRef() const { return ToULong(GetText(L"//@fftypes:vfdRef", L"//@vfdRef")); }
    _bstr_t GetDevId() const { return GetText(L"//@fftypes:devID", L"//@devID"); }
    short GetVersionOd() const { return CConversions::to_short(GetText(L"//@fftypes:versionOd"), 10); }
    bool HasMoreVCRL() const { return Contains(L"//@moreVCRL"); }
    bool GetMoreVCRL() const { return CConversions::to_bool(GetText(L"//@moreVCRL")); }
    DWORD GetIndex() const { return ToULong(GetText(L"//@fdt:index")); }
    SmServiceId GetSmServiceId() const { return ParseSmServiceId(GetText(L"//@fftypes:smServiceID")); }
    SmReasonCode GetReasonCode() const { return ParseSmReasonCode(GetText(L"//@reasonCode")); }
    FmsResponseType GetResponseType() const { return ParseFmsResponseType(GetText(L"//@responseType")); }
    LogicalStatus GetLogicalStatus() const { return ParseLogicalStatus(GetText(L"//@logicalStatus")); }
    PhysicalStatus GetPhysicalStatus() const { return ParsePhysicalStatus(GetText(L"//@physicalStatus")); }
    _bstr_t GetVendor() const { return GetText(L"//@fdt:vendor"); }
    _bstr_t GetModelName() const { return GetText(L"//@modelName"); }
    _bstr_t GetRevision() const { return GetText(L"//@revision"); }
    _bstr_t GetByteArray() const;  // octets as hexadecimal text; empty when there are none
    bool GetMoreFollows() const { return CConversions::to_bool(GetText(L"//@moreFollows")); }
    BYTE GetNumberOfObjectDescriptions() const;
    std::vector<DWORD> GetIndexList() const;
    std::vector<CSmIdentifyResponseEntry> GetSmIdentifyResponseEntries() const;
    CErrorInfo GetErrorInfo() const;
    CFmsInitiateResponse GetFmsInitiateResponse() const;
    CFmsInitiateError GetFmsInitiateError() const;

private:
    // For what an answer need not have: the rest of it is good without.
    template <class Value, class... Radix>
    std::optional<Value> FindValue(const wchar_t* selection,
                                   Value (*convert)(const _bstr_t&, Radix...)) const;

    static DWORD ToULong(const _bstr_t& text) { return CConversions::to_ulong(text, 10); }
};

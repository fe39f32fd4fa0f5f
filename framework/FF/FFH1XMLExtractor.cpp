#include "framework/FF/FFH1XMLExtractor.h"

#include <string>

#include "framework/foundation/Guard.h"
#include "framework/foundation/OwnPrefixes.h"
#include "framework/foundation/ProcessObjects.h"
#include "framework/foundation/XMLLoader.h"
#include "framework/foundation/XMLSelection.h"

namespace
{
// An attribute of one of the elements that the selection "list" has found.
_bstr_t GetOfEntry(const std::vector<IXMLDOMNodePtr>& entries, const std::wstring& list, size_t place,
                   const wchar_t* attribute)
{
    const IXMLDOMNodePtr node = place < entries.size() ? SelectNode(entries[place], attribute) : nullptr;
    if (node) return GetNodeValue(node);
    throw CBaseException("CFFH1XMLExtractor::GetNode", ErrorMissingAttribute,
                         (list + L"[" + std::to_wstring(place) + L"]/" + attribute).c_str());
}
}  // namespace

CFFXMLExtractor::CFFXMLExtractor()
{
    m_namespaces.AddNamespace(L"dt", L"urn:schemas-microsoft-com:datatypes");
    m_namespaces.AddNamespace(L"fdt", L"x-schema:FDTDataTypesSchema.xml");
    m_namespaces.AddNamespace(L"fftypes", L"x-schema:FdtFFDataTypesSchema.xml");
    m_namespaces.AddNamespace(L"fdtffdevice", L"x-schema:DtmFFSchema.xml");
    m_namespaces.AddNamespace(L"ffhse", L"x-schema:FdtFFHseCommunicationSchema.xml");
    m_namespaces.AddNamespace(L"ffblock", L"x-schema:FdtFFBlockSchema.xml");
    m_namespaces.AddNamespace(L"fieldbusident", L"x-schema:FDTFieldbusIdentSchema.xml");
    m_namespaces.AddNamespace(L"fms", L"x-schema:FdtFFFmsSchema.xml");
    m_namespaces.AddNamespace(L"ffh1", L"x-schema:FdtFFH1CommunicationSchema.xml");
}

void CFFXMLExtractor::LoadXML(const _bstr_t& answer)
{
    m_document =
        Convert("CFFH1XMLExtractor::LoadXML",
                [&] { return GetXMLLoader().LoadFromString(UseOwnPrefixes(answer), false, m_namespaces); });
}

bool CFFXMLExtractor::Contains(const wchar_t* selection) const
{
    if (!m_document) throw CBaseException("CFFH1XMLExtractor::Contains", ErrorNotInitialized);
    return GetNode(selection, false);
}

IXMLDOMNodePtr CFFXMLExtractor::GetNode(const wchar_t* selection, bool isRequired) const
{
    const CLocation here("CFFH1XMLExtractor::GetNode");
    if (!m_document) throw CBaseException(here, ErrorNotInitialized);
    const IXMLDOMNodePtr node = SelectNode(m_document, selection);
    if (!node && isRequired) throw CBaseException(here, ErrorMissingAttribute, selection);
    return node;
}

std::vector<IXMLDOMNodePtr> CFFXMLExtractor::GetNodes(const wchar_t* selection) const
{
    if (!m_document) throw CBaseException("CFFH1XMLExtractor::GetNodes", ErrorNotInitialized);
    return SelectNodes(m_document, selection);
}

std::optional<_bstr_t> CFFXMLExtractor::FindText(const wchar_t* selection) const
{
    const IXMLDOMNodePtr node = GetNode(selection, false);
    return node ? std::optional(GetNodeValue(node)) : std::nullopt;
}

_bstr_t CFFXMLExtractor::GetText(const wchar_t* selection) const
{
    return GetNodeValue(GetNode(selection, true));
}

_bstr_t CFFXMLExtractor::GetText(const wchar_t* selection, const wchar_t* otherwise) const
{
    const std::optional<_bstr_t> text = FindText(selection);
    return text ? *text : GetText(otherwise);
}

_bstr_t CFFH1XMLExtractor::GetByteArray() const
{
    std::optional<_bstr_t> octets = FindText(L"//@fdt:byteArray");
    if (!octets) octets = FindText(L"//@byteArray");
    return octets.value_or(_bstr_t());
}

BYTE CFFH1XMLExtractor::GetNumberOfObjectDescriptions() const
{
    return static_cast<BYTE>(CConversions::to_long(GetText(L"//@numberOfObjectDescriptions"), 10));
}

std::vector<DWORD> CFFH1XMLExtractor::GetIndexList() const
{
    const DWORD count = ToULong(GetText(L"//@fftypes:listCount", L"//@listCount"));
    const wchar_t list[] = L"//fftypes:IndexList/fftypes:Index";
    const std::vector<IXMLDOMNodePtr> indexes = GetNodes(list);
    std::vector<DWORD> result;
    for (DWORD i = 0; i < count; i++) result.push_back(ToULong(GetOfEntry(indexes, list, i, L"@fdt:index")));
    return result;
}

std::vector<CSmIdentifyResponseEntry> CFFH1XMLExtractor::GetSmIdentifyResponseEntries() const
{
    const wchar_t list[] = L"//SmIdentifyResponseEntry";
    const std::vector<IXMLDOMNodePtr> entries = GetNodes(list);
    std::vector<CSmIdentifyResponseEntry> result(entries.size());
    for (size_t i = 0; i < entries.size(); i++)
    {
        result[i].SetPdTag(GetOfEntry(entries, list, i, L"@fdt:tag"));
        result[i].SetDeviceId(GetOfEntry(entries, list, i, L"@fftypes:devID"));
    }
    return result;
}

template <class Value, class... Radix>
std::optional<Value> CFFH1XMLExtractor::FindValue(const wchar_t* selection,
                                                  Value (*convert)(const _bstr_t&, Radix...)) const
{
    const std::optional<_bstr_t> text = FindText(selection);
    if (!text) return std::nullopt;
    const auto read = [&] { return convert(*text, Radix(10)...); };
    return GuardResult<std::optional<Value>>("CFFH1XMLExtractor::FindValue", std::nullopt, read, selection);
}

CErrorInfo CFFH1XMLExtractor::GetErrorInfo() const
{
    const auto readEntry = [&](const std::wstring& entry)
    {
        return CEnumeratorEntry{ToULong(GetText((entry + L"/@index").c_str())),
                                GetText((entry + L"/@name").c_str()),
                                FindText((entry + L"/@descriptor").c_str()).value_or(_bstr_t())};
    };

    CErrorInfo error(CConversions::to_char(GetText(L"//@errorClass"), 10),
                     CConversions::to_char(GetText(L"//@errorCode"), 10));
    if (const auto code = FindValue(L"//@additionalCode", CConversions::to_short))
        error.SetAdditionalCode(*code);
    if (const auto text = FindText(L"//@additionalDescription")) error.SetAdditionalDescription(*text);
    if (Contains(L"//fms:ErrorDescription"))
        error.SetErrorDescription(readEntry(L"//fms:ErrorDescription/fdt:EnumeratorEntry[0]"),
                                  readEntry(L"//fms:ErrorDescription/fdt:EnumeratorEntry[1]"));
    return error;
}

CFmsInitiateResponse CFFH1XMLExtractor::GetFmsInitiateResponse() const
{
    CFmsInitiateResponse response(GetCommunicationReference());
    if (const auto version = FindValue(L"//@fftypes:versionOd", CConversions::to_short))
        response.SetVersionOd(*version);
    if (const auto profile = FindValue(L"//@profileNumberCalled", CConversions::to_ushort))
        response.SetProfileNumberCalled(*profile);
    if (const auto isSupported = FindValue(L"//@accessProtectionSupportedCalled", CConversions::to_bool))
        response.SetAccessProtectionSupportedCalled(*isSupported);
    if (const auto groups = FindValue(L"//@passwordAndAccessGroupsCalled", CConversions::to_ushort))
        response.SetPasswordAndAccessGroupsCalled(*groups);
    return response;
}

CFmsInitiateError CFFH1XMLExtractor::GetFmsInitiateError() const
{
    CFmsInitiateError error(FindText(L"//@fftypes:communicationReference").value_or(_bstr_t()),
                            GetErrorInfo());
    if (const auto size = FindValue(L"//@maxFmsPduSendingCalled", CConversions::to_byte))
        error.SetMaxFmsPduSendingCalled(*size);
    if (const auto size = FindValue(L"//@maxFmsPduReceivingCalled", CConversions::to_byte))
        error.SetMaxFmsPduReceivingCalled(*size);
    if (const auto features = FindText(L"//@fftypes:fmsFeaturesSupported"))
        error.SetFmsFeaturesSupported(*features);
    return error;
}

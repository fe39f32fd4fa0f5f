#include "framework/FF/FFH1XMLExtractor.h"

#include <string>

#include "framework/foundation/Guard.h"
#include "framework/foundation/ProcessObjects.h"
#include "framework/foundation/XMLLoader.h"
#include "framework/foundation/XMLSelection.h"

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
    m_document = Convert("CFFH1XMLExtractor::LoadXML",
                         [&] { return GetXMLLoader().LoadFromString(answer, false, m_namespaces); });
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
    std::vector<DWORD> result;
    for (DWORD i = 0; i < count; i++)
    {
        const std::wstring index =
            L"//fftypes:IndexList/fftypes:Index[" + std::to_wstring(i) + L"]/@fdt:index";
        result.push_back(ToULong(GetText(index.c_str())));
    }
    return result;
}

std::vector<CSmIdentifyResponseEntry> CFFH1XMLExtractor::GetSmIdentifyResponseEntries() const
{
    std::vector<CSmIdentifyResponseEntry> result;
    for (;;)
    {
        const std::wstring entry = L"//SmIdentifyResponseEntry[" + std::to_wstring(result.size()) + L"]";
        if (!Contains(entry.c_str())) return result;

        CSmIdentifyResponseEntry& device = result.emplace_back();
        device.SetPdTag(GetText((entry + L"/@fdt:tag").c_str()));
        device.SetDeviceId(GetText((entry + L"/@fftypes:devID").c_str()));
    }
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
    if (const auto code = FindText(L"//@additionalCode"))
        error.SetAdditionalCode(CConversions::to_short(*code, 10));
    if (const auto text = FindText(L"//@additionalDescription")) error.SetAdditionalDescription(*text);
    if (Contains(L"//fms:ErrorDescription"))
        error.SetErrorDescription(readEntry(L"//fms:ErrorDescription/fdt:EnumeratorEntry[0]"),
                                  readEntry(L"//fms:ErrorDescription/fdt:EnumeratorEntry[1]"));
    return error;
}

CFmsInitiateResponse CFFH1XMLExtractor::GetFmsInitiateResponse() const
{
    CFmsInitiateResponse response(GetCommunicationReference());
    if (const auto version = FindText(L"//@fftypes:versionOd"))
        response.SetVersionOd(CConversions::to_short(*version, 10));
    if (const auto profile = FindText(L"//@profileNumberCalled"))
        response.SetProfileNumberCalled(CConversions::to_ushort(*profile, 10));
    if (const auto isSupported = FindText(L"//@accessProtectionSupportedCalled"))
        response.SetAccessProtectionSupportedCalled(CConversions::to_bool(*isSupported));
    if (const auto groups = FindText(L"//@passwordAndAccessGroupsCalled"))
        response.SetPasswordAndAccessGroupsCalled(CConversions::to_ushort(*groups, 10));
    return response;
}

CFmsInitiateError CFFH1XMLExtractor::GetFmsInitiateError() const
{
    CFmsInitiateError error(FindText(L"//@fftypes:communicationReference").value_or(_bstr_t()),
                            GetErrorInfo());
    if (const auto size = FindText(L"//@maxFmsPduSendingCalled"))
        error.SetMaxFmsPduSendingCalled(CConversions::to_byte(*size, 10));
    if (const auto size = FindText(L"//@maxFmsPduReceivingCalled"))
        error.SetMaxFmsPduReceivingCalled(CConversions::to_byte(*size, 10));
    if (const auto features = FindText(L"//@fftypes:fmsFeaturesSupported"))
        error.SetFmsFeaturesSupported(*features);
    return error;
}

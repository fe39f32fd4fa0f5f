#include "framework/channel/LinkedDTMListImpl.h"

#include "framework/channel/BusInformationFactory.h"
#include "framework/channel/DTMProxy.h"
#include "framework/documents/DTMParameterDocument.h"
#include "framework/dtm/ContainerServices.h"
#include "framework/foundation/Guard.h"
#include "framework/foundation/XMLUtilities.h"

bool CLinkedDTMImpl::Init(const _bstr_t& systemTag, std::unique_ptr<CBusInformation> busInformation,
                          IContainerServices& services)
{
    m_services = &services;
    m_systemTag = systemTag;
    m_busInformation = std::move(busInformation);
    return ReadChild();
}

void CLinkedDTMImpl::SetBusInformation(const _bstr_t& text)
{
    CDTMProxy child(*m_services, m_systemTag);
    const std::unique_ptr<CBusInformation> wanted = m_busInformation->Clone();
    wanted->Parse(text);
    child.SetBusInformation(*wanted);
    ReadChild();
}

bool CLinkedDTMImpl::ReadChild()
{
    const auto read = [&]
    {
        CDTMProxy child(*m_services, m_systemTag);
        CDTMParameterDocumentImpl parameters;
        child.GetParameterDocument(parameters);

        const IXMLDOMDocument2Ptr document = parameters.GetDocument();
        m_tag = CXMLUtilities::GetNodeValue(document, L"//DtmDevice/@fdt:tag", false);
        m_deviceTypeName =
            CXMLUtilities::GetNodeValue(document, L"//fdt:DtmDeviceType/fdt:VersionInformation/@name", false);
        parameters.GetBusInformation(*m_busInformation);
    };
    return SUCCEEDED(Guard("", read));
}

CLinkedDTM* CLinkedDTMListImpl::GetAt(long index) const
{
    if (index >= GetSize()) throw CBaseException("CLinkedDTMListImpl::GetAt", ErrorInvalidIndex);
    return m_entries.at(index).get();
}

void CLinkedDTMListImpl::Refresh(const _bstr_t& systemTag, const _bstr_t& channelPath,
                                 const _bstr_t& busCategory)
{
    const CLocation here = "CLinkedDTMListImpl::Refresh";
    if (!m_owner) throw CBaseException(here, ErrorNotInitialized);

    Clear();
    std::vector<_bstr_t> children;
    m_owner->GetLinkedDTMs(systemTag, channelPath, children);
    for (const _bstr_t& child : children)
    {
        std::unique_ptr<CBusInformation> busInformation = CreateBusInformation(busCategory);
        if (!busInformation) throw CBaseException(here, ErrorProtocolNotSupported, busCategory);

        auto entry = std::make_unique<CLinkedDTMImpl>();
        if (entry->Init(child, std::move(busInformation), *m_owner)) m_entries.push_back(std::move(entry));
    }
}

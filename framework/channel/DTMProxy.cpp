#include "framework/channel/DTMProxy.h"

#include "framework/documents/DTMParameterDocument.h"
#include "framework/dtm/BusInformation.h"
#include "framework/dtm/ContainerServices.h"
#include "framework/foundation/Guard.h"

namespace
{
constexpr wchar_t WholeDocument[] = L"FDT";  // as a parameter path
}

CDTMProxy::~CDTMProxy()
{
    Guard("CDTMProxy::~CDTMProxy", [&] { Release(); });
}

IUnknownPtr CDTMProxy::LoadDTM()
{
    if (!m_child) m_child = m_services.GetDTMForSystemTag(m_systemTag);
    if (!m_child) throw CBaseException("CDTMProxy::LoadDTM", ErrorDtmNotInTopology);
    return m_child;
}

void CDTMProxy::Release()
{
    if (!m_child) return;
    m_services.ReleaseDTMForSystemTag(m_systemTag);
    m_child = nullptr;
}

void CDTMProxy::GetParameterDocument(CDTMParameterDocument& document)
{
    _bstr_t text;  // after a failure it is empty, and does not load
    GetDtmParameter("CDTMProxy::GetBusInformation")->GetParameters(_bstr_t(WholeDocument), text.GetAddress());
    document.LoadTemplate(text);
}

void CDTMProxy::SetParameterDocument(const CDTMParameterDocument& document)
{
    const CLocation here = "CDTMProxy::SetParameterDocument";
    VARIANT_BOOL accepted = VARIANT_FALSE;
    const HRESULT result =
        GetDtmParameter(here)->SetParameters(_bstr_t(WholeDocument), document.GetXML(), &accepted);
    if (FAILED(result) || accepted != VARIANT_TRUE) throw CBaseException(here, ErrorParameterDocumentRefused);
}

void CDTMProxy::SetBusInformation(const CBusInformation& busInformation)
{
    const CLocation here = "CDTMProxy::SetBusInformation";
    const auto set = [&]
    {
        CDTMParameterDocumentImpl document;
        GetParameterDocument(document);
        document.SetBusInformation(busInformation);
        SetParameterDocument(document);

        GetParameterDocument(document);
        const std::unique_ptr<CBusInformation> kept = busInformation.Clone();
        document.GetBusInformation(*kept);
        if (!kept->IsEqual(busInformation)) throw CBaseException(here, ErrorParameterDocumentRefused);
    };
    Convert(here, set);
}

IDtmParameterPtr CDTMProxy::GetDtmParameter(const CLocation& here)
{
    const IDtmParameterPtr parameters = LoadDTM();
    if (!parameters) throw CBaseException(here, ErrorInterfaceNotSupported, L"IDtmParameter");
    return parameters;
}

#include "framework/channel/Channel.h"

#include "framework/channel/DTMProxy.h"
#include "framework/channel/DtmDeviceList.h"
#include "framework/documents/DTMParameterDocument.h"
#include "framework/foundation/ProcessObjects.h"
#include "framework/foundation/StringUtilities.h"
#include "framework/foundation/XMLLoader.h"
#include "framework/foundation/XMLSelection.h"
#include "framework/foundation/XMLUtilities.h"

// The children below a channel. Without a handler no child is allowed to come or go.

STDMETHODIMP CChannel::ValidateAddChild(BSTR systemTag, VARIANT_BOOL* accepted)
{
    const CLocation here = "CChannel::ValidateAddChild";
    const auto validate = [&]
    {
        VerifyCondition(FdtCondition::ValidateAddChild);
        CDTMProxy child(GetOwner().GetContainerServices(), systemTag);
        if (!SharesProtocolWith(child)) throw CBaseException(here, ErrorProtocolNotSupported);
        if (m_subTopology && m_subTopology->ValidateChild(m_id, child, true)) *accepted = VARIANT_TRUE;
    };
    return RunWithFlag(here, accepted, validate);
}

// What counts is a protocol that the child needs, not one that it offers to children of its own.
bool CChannel::SharesProtocolWith(CDTMProxy& child)
{
    CDTMParameterDocumentImpl parameters;
    child.GetParameterDocument(parameters);
    for (const IXMLDOMNodePtr& category :
         SelectNodes(parameters.GetDocument(), L"//fdt:DtmDeviceType/fdt:BusCategories/fdt:BusCategory"))
    {
        const _bstr_t type = CXMLUtilities::GetAttributeValue(category, L"./fdt:CommunicationTypeEntry",
                                                              L"communicationType", false);
        if (type.length() && ToView(type) != L"required") continue;
        if (IsProtocolSupported(CXMLUtilities::GetAttributeValue(category, L".", L"busCategory", false)))
            return true;
    }
    return false;
}

STDMETHODIMP CChannel::ValidateRemoveChild(BSTR systemTag, VARIANT_BOOL* accepted)
{
    const auto validate = [&]
    {
        VerifyCondition(FdtCondition::ValidateRemoveChild);
        CDTMProxy child(GetOwner().GetContainerServices(), systemTag);
        if (m_subTopology && m_subTopology->ValidateChild(m_id, child, false)) *accepted = VARIANT_TRUE;
    };
    return RunWithFlag("CChannel::ValidateRemoveChild", accepted, validate);
}

STDMETHODIMP CChannel::OnAddChild(BSTR systemTag)
{
    return ReportChild("CChannel::OnAddChild", FdtCondition::OnAddChild, systemTag, true);
}

STDMETHODIMP CChannel::OnRemoveChild(BSTR systemTag)
{
    return ReportChild("CChannel::OnRemoveChild", FdtCondition::OnRemoveChild, systemTag, false);
}

HRESULT CChannel::ReportChild(const CLocation& here, FdtCondition condition, BSTR systemTag, bool added)
{
    const auto report = [&]
    {
        VerifyCondition(condition);
        CDTMProxy child(GetOwner().GetContainerServices(), systemTag);
        if (m_subTopology) m_subTopology->OnChildAddedOrRemoved(m_id, child, added);
    };
    return Run(here, report);
}

STDMETHODIMP CChannel::SetChildrenAddresses(BSTR deviceList, BSTR* result)
{
    constexpr const char* here = "CChannel::SetChildrenAdresses";
    const auto set = [&]
    {
        VerifyCondition(FdtCondition::SetChildrenAddresses);
        if (!m_subTopology) throw CBaseException(here, ErrorNotInitialized);

        CDtmDeviceList devices;
        devices.SetXML(deviceList);
        m_subTopology->SetChildrenAddresses(m_id, devices);

        const _bstr_t text = devices.GetXML();
        GetXMLLoader().Validate(here, text, true);
        return text;
    };
    return RunWithText(here, result, set);
}

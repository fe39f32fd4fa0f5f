#include "framework/foundation/NamespaceManager.h"

void CNamespaceManager::Apply(IXMLDOMDocument2* document) const
{
    if (!document || !m_namespaces.length()) return;
    _com_util::CheckError(document->setProperty(_bstr_t(L"SelectionNamespaces"), _variant_t(m_namespaces)));
}

void CNamespaceManager::AddNamespace(const _bstr_t& prefix, const _bstr_t& uri)
{
    m_namespaces += L"xmlns:" + prefix + L"='" + uri + L"' ";
}

CFdtCommonNamespaceManager::CFdtCommonNamespaceManager()
{
    CNamespaceManager::AddNamespace(L"fdt", L"x-schema:FDTDataTypesSchema.xml");
    CNamespaceManager::AddNamespace(L"dtmInfo", L"x-schema:DTMInformationSchema.xml");
    CNamespaceManager::AddNamespace(L"appId", L"x-schema:FDTApplicationIdSchema.xml");
    CNamespaceManager::AddNamespace(L"func", L"x-schema:DTMFunctionsSchema.xml");
    CNamespaceManager::AddNamespace(L"ops", L"x-schema:FDTOperationPhaseSchema.xml");
}

#include "framework/foundation/XMLNodeReader.h"

#include "framework/foundation/ProcessObjects.h"
#include "framework/foundation/XMLLoader.h"
#include "framework/foundation/XMLSelection.h"

void CXMLNodeReader::Load(const _bstr_t& xml, const wchar_t* selection, bool validate,
                          const INamespaceManager& namespaces)
{
    m_nodes = SelectNodes(GetXMLLoader().LoadFromString(xml, validate, namespaces), selection);
    m_next = 0;
    m_current = nullptr;
}

bool CXMLNodeReader::MoveNext()
{
    if (!m_nodes) _com_issue_error(E_POINTER);

    m_current = m_next < m_nodes->size() ? (*m_nodes)[m_next++] : IXMLDOMNodePtr();
    return m_current;
}

_variant_t CXMLNodeReader::GetValue() const
{
    _variant_t value;
    _com_util::CheckError(m_current->get_nodeValue(&value));
    return value;
}

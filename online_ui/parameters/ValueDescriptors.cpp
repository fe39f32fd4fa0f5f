#include "online_ui/parameters/ValueDescriptors.h"

#include "framework/foundation/Conversions.h"
#include "framework/foundation/Guard.h"
#include "online_ui/common/XmlFunctions.h"

namespace
{
std::vector<IXMLDOMNodePtr> SelectEntries(IXMLDOMNode* controlData, const wchar_t* list, const wchar_t* entry)
{
    const IXMLDOMNodePtr first = SelectNode(controlData, list);
    return first ? SelectNodes(first, entry) : std::vector<IXMLDOMNodePtr>();
}

template <class Entry>
Entry FindLast(const std::vector<Entry>& entries, DWORD value)
{
    const auto found = std::ranges::find(entries.rbegin(), entries.rend(), value, &Entry::value);
    return found == entries.rend() ? Entry() : *found;
}
}  // namespace

CNumericParameterDescriptor::CNumericParameterDescriptor(long dataSetId, ParameterID id,
                                                         IParameterAccess* access, const _bstr_t& document)
    : CParameterDescriptor(id, access)
{
    Load(dataSetId, document);
}

void CNumericParameterDescriptor::LoadKindAttributes(IXMLDOMNode* controlData)
{
    m_minimum = ReadAttribute(controlData, L"min", L"");
    m_maximum = ReadAttribute(controlData, L"max", L"");
}

CStringParameterDescriptor::CStringParameterDescriptor(long dataSetId, ParameterID id,
                                                       IParameterAccess* access, const _bstr_t& document)
    : CParameterDescriptor(id, access)
{
    Load(dataSetId, document);
}

void CStringParameterDescriptor::LoadKindAttributes(IXMLDOMNode* controlData)
{
    const auto read = [&]
    { return CConversions::to_long(ReadAttribute(controlData, L"stringLength", L""), 10); };
    m_stringLength = GuardResult("CStringParameterDescriptor::LoadKindAttributes", NoLength, read);
}

CEnumParameterDescriptor::CEnumParameterDescriptor(long dataSetId, ParameterID id, IParameterAccess* access,
                                                   const _bstr_t& document)
    : CParameterDescriptor(id, access)
{
    Load(dataSetId, document);
}

_bstr_t CEnumParameterDescriptor::GetCaption(DWORD value) const
{
    return FindLast(m_choices, value).caption;
}

_bstr_t CEnumParameterDescriptor::GetChoiceTooltip(DWORD value) const
{
    return FindLast(m_choices, value).tooltip;
}

void CEnumParameterDescriptor::LoadKindAttributes(IXMLDOMNode* controlData)
{
    m_choices.clear();
    for (const IXMLDOMNodePtr& choice : SelectEntries(controlData, L"//ChoiceCollection", L"Choice"))
    {
        const DWORD value = CConversions::to_ulong(ReadAttribute(choice, L"tag", L""), 10);
        m_choices.push_back(
            {ReadAttribute(choice, L"caption", L""), ReadAttribute(choice, L"tooltip", L""), value});
    }
}

CBitEnumParameterDescriptor::CBitEnumParameterDescriptor(long dataSetId, ParameterID id,
                                                         IParameterAccess* access, const _bstr_t& document)
    : CParameterDescriptor(id, access)
{
    Load(dataSetId, document);
}

_bstr_t CBitEnumParameterDescriptor::GetBitLabel(DWORD value) const
{
    return FindLast(m_bits, value).label;
}

_bstr_t CBitEnumParameterDescriptor::GetBitTooltip(DWORD value) const
{
    return FindLast(m_bits, value).tooltip;
}

void CBitEnumParameterDescriptor::LoadKindAttributes(IXMLDOMNode* controlData)
{
    m_bits.clear();
    for (const IXMLDOMNodePtr& bit : SelectEntries(controlData, L"//BitEnumeratorList", L"BitEnumerator"))
    {
        const DWORD value = CConversions::to_ulong(ReadAttribute(bit, L"value", L""), 10);
        m_bits.push_back({.label = ReadAttribute(bit, L"label", L""),
                          .tooltip = ReadAttribute(bit, L"tooltip", L""),
                          .value = value});
    }
}

/*
 * Keeps one XML document under a lock and lets a build replace it by way of a draft. CBusInfoClaim
 * registers itself in the document, Open parses a copy, CBusInfoElement objects write into that
 * copy, and Commit puts it in place. They share the document's lock, which its holder must be able
 * to take again, since locked methods call each other. A claim must outlive its elements, and the
 * document its claims. Losing the claim raises no error: elements turn false and Commit returns
 * false.
 */
#include "DeviceModel/management/BusInfoDocument.h"

#include <algorithm>
#include <map>
#include <string>

#include "framework/foundation/StringUtilities.h"
#include "framework/foundation/XMLLoader.h"
#include "framework/foundation/XMLSelection.h"
#include "framework/foundation/XMLUtilities.h"

namespace
{
struct Prefix
{
    const wchar_t* declaration;
    const wchar_t* uri;
};
constexpr Prefix Prefixes[] = {
    {L"xmlns:fdt",     L"x-schema:FDTDataTypesSchema.xml"  },
    {L"xmlns:fftypes", L"x-schema:FdtFFDataTypesSchema.xml"},
};

// What stays in a device while nobody sets it anew. The tag and the schedules' entries are not here: without
// the device, the document loses them.
constexpr wchar_t Settings[] =
    L"//SmAgent|//ApplicationClockSyncInterval|//PrimaryApplicationTimePublisher|//fftypes:DeviceId"
    L"|//fftypes:OperationalPowerup|//FbSchedule/Version|//ListCharacteristics|//ListOfVcrStaticEntries"
    L"|//DlmeBasicInfo|//MaxTokenHoldTime|//BootOperatFunctionalClass|//DlmeLinkMasterInfo|//DlmeLinkSettings"
    L"|//ActiveScheduleVersion";

IXMLDOMNodePtr FindElement(IXMLDOMDocument2* document)
{
    return document ? SelectNode(document, L"//BusInformation") : nullptr;
}

bool Declares(const IXMLDOMElementPtr& element, const Prefix& prefix)
{
    _variant_t uri;
    // For a missing attribute, getAttribute gives S_FALSE, which is no failure code, so the test
    // is for S_OK itself.
    return element->getAttribute(_bstr_t(prefix.declaration), &uri) == S_OK;
}

// A document with the element as its root, which declares both prefixes: a frame application may declare one
// only where it is used, but a build needs them everywhere.
IXMLDOMDocument2Ptr Isolate(IXMLDOMDocument2* document)
{
    const IXMLDOMNodePtr element = FindElement(document);
    if (!element) return document;
    const auto isDeclared = [&](const Prefix& prefix) { return Declares(element, prefix); };
    // The selection has no slashes here, so it finds the element only when that is the root.
    if (SelectNode(document, L"BusInformation") && std::ranges::all_of(Prefixes, isDeclared)) return document;

    // Only a clone declares the namespaces that it takes from the element's ancestors.
    const IXMLDOMNodePtr clone = CXMLUtilities::CloneNode(element, L"");
    for (const Prefix& prefix : Prefixes)
        if (!Declares(clone, prefix)) CXMLUtilities::SetAttribute(clone, prefix.declaration, prefix.uri);
    return LoadXml(GetXml(clone));
}

std::map<std::wstring, std::wstring> GetAttributes(IXMLDOMNode* element)
{
    // Sorted by name, so the order of attributes does not count. Namespace declarations are left
    // out because they may stand on another element in a document that is otherwise equal.
    std::map<std::wstring, std::wstring> attributes;
    for (const IXMLDOMNodePtr& attribute : SelectNodes(element, L"@*"))
        if (const _bstr_t name = GetNodeName(attribute); !ToView(name).starts_with(L"xmlns"))
            attributes.emplace(ToView(name), ToView(GetNodeValue(attribute)));
    return attributes;
}

// With each element in its place: that of an entry in its list is its index in the device.
bool HaveSameValues(IXMLDOMNode* first, IXMLDOMNode* second)
{
    // The number of children counts too: a list with one more entry is different. Text between the
    // tags is not compared.
    return ToView(GetNodeName(first)) == ToView(GetNodeName(second)) &&
           GetAttributes(first) == GetAttributes(second) &&
           std::ranges::equal(SelectNodes(first, L"*"), SelectNodes(second, L"*"), HaveSameValues);
}

IXMLDOMNodePtr CreateElement(IXMLDOMNode* parent, const wchar_t* name)
{
    if (CStringUtilities::Contains(name, L":")) return CXMLUtilities::CreateNode(parent, NODE_ELEMENT, name);

    // A child without a prefix takes its parent's namespace. Created without one, it would belong
    // to none and differ from its siblings.
    _bstr_t uri;
    _com_util::CheckError(parent->get_namespaceURI(uri.GetAddress()));
    return CXMLUtilities::CreateElementNS(parent, name, uri);
}
}  // namespace

void CBusInfoDocument::Replace(IXMLDOMDocument2* document)
{
    const CAutoLock lock(m_section);
    Take(Isolate(document));
    // A build that is under way loses its claim, so its Commit cannot overwrite what has been put
    // here.
    m_claim = nullptr;
}

void CBusInfoDocument::Take(const IXMLDOMDocument2Ptr& document)
{
    // The search comes first: if it throws, element and document both stay as they were.
    m_element = FindElement(document);
    m_document = document;
}

bool CBusInfoDocument::HasValuesOf(IXMLDOMDocument2* document) const
{
    const CAutoLock lock(m_section);
    const IXMLDOMNodePtr other = FindElement(document);
    return m_element && other ? HaveSameValues(m_element, other) : !m_element && !other;
}

_bstr_t CBusInfoDocument::GetXml() const
{
    const CAutoLock lock(m_section);
    return m_element ? ::GetXml(m_element) : L"";
}

_bstr_t CBusInfoDocument::GetAttribute(const wchar_t* selection, const wchar_t* name) const
{
    const CAutoLock lock(m_section);
    return CXMLUtilities::GetAttributeValue(m_document, selection, name, false);
}

bool CBusInfoDocument::SetAttribute(const wchar_t* selection, const wchar_t* name, const _bstr_t& value)
{
    const CAutoLock lock(m_section);
    const _bstr_t before = GetAttribute(selection, name);
    CXMLUtilities::SetAttributeValue(m_document, selection, name, value);
    if (m_claim && m_claim->m_draft)  // else the end of the build would undo it
        CXMLUtilities::SetAttributeValue(m_claim->m_draft, selection, name, value);
    // Read back rather than compared with the given value, so that a missing element, which takes
    // none, counts as unchanged.
    return ToView(GetAttribute(selection, name)) != ToView(before);
}

CBusInfoElement::CBusInfoElement(const CBusInfoClaim& claim, IXMLDOMNodePtr node)
    : m_claim(claim), m_node(node)
{
}

CBusInfoElement::~CBusInfoElement()
{
    const CAutoLock lock(GetLock());  // to release a node is to use its document
    // Cleared by hand because the member itself would be released only after the lock is gone.
    m_node = nullptr;
}

CBusInfoElement::operator bool() const
{
    return m_node && m_claim.IsHeld();
}

CBusInfoElement CBusInfoElement::Select(const wchar_t* child) const
{
    const CAutoLock lock(GetLock());
    return {m_claim, *this ? SelectNode(m_node, child) : nullptr};
}

CBusInfoElement CBusInfoElement::SelectOrAppend(const wchar_t* child, const wchar_t* attribute) const
{
    const CAutoLock lock(GetLock());
    // A child that exists keeps its attribute as it is. Without a claim, Append returns an empty
    // element.
    if (const IXMLDOMNodePtr found = *this ? SelectNode(m_node, child) : nullptr) return {m_claim, found};
    return Append(child, attribute);
}

CBusInfoElement CBusInfoElement::Append(const wchar_t* child, const wchar_t* attribute) const
{
    const CAutoLock lock(GetLock());
    if (!*this) return {m_claim, nullptr};

    const IXMLDOMNodePtr element = CreateElement(m_node, child);
    CXMLUtilities::InsertChild(m_node, element, false, false);
    if (attribute) CXMLUtilities::SetAttribute(element, attribute, L"");
    return {m_claim, element};
}

void CBusInfoElement::Set(const wchar_t* attribute, const _bstr_t& value) const
{
    const CAutoLock lock(GetLock());
    if (*this) CXMLUtilities::SetAttribute(m_node, attribute, value);
}

void CBusInfoElement::Remove(const wchar_t* children) const
{
    const CAutoLock lock(GetLock());
    if (!*this) return;
    for (const IXMLDOMNodePtr& child : SelectNodes(m_node, children)) CXMLUtilities::RemoveXMLElement(child);
}

CCriticalSection& CBusInfoElement::GetLock() const
{
    // The draft needs the document's lock as well, since SetAttribute may write into it from
    // another thread.
    return m_claim.m_owner.m_section;
}

CBusInfoClaim::CBusInfoClaim(CBusInfoDocument& document, bool takeOver) : m_owner(document)
{
    const CAutoLock lock(m_owner.m_section);
    // Without takeOver, an existing claim wins: the new one is not held, and does not become so
    // later.
    if (takeOver || !m_owner.m_claim) m_owner.m_claim = this;
}

CBusInfoClaim::~CBusInfoClaim()
{
    const CAutoLock lock(m_owner.m_section);
    // After a takeover, the registered claim is another's and must stay.
    if (IsHeld()) m_owner.m_claim = nullptr;
}

bool CBusInfoClaim::IsHeld() const
{
    const CAutoLock lock(m_owner.m_section);
    return m_owner.m_claim == this;
}

CBusInfoElement CBusInfoClaim::Open(const wchar_t* selection)
{
    const CAutoLock lock(m_owner.m_section);
    if (!IsHeld() || !m_owner.m_element) return {*this, nullptr};
    m_draft = LoadXml(m_owner.GetXml());
    return {*this, SelectNode(m_draft, selection)};
}

bool CBusInfoClaim::HasNewSettings() const
{
    const CAutoLock lock(m_owner.m_section);
    // To be asked before Commit: after it, draft and document are the same object, and nothing
    // differs.
    return IsHeld() && m_draft &&
           !std::ranges::equal(SelectNodes(m_owner.m_document, Settings), SelectNodes(m_draft, Settings),
                               HaveSameValues);
}

bool CBusInfoClaim::Commit(bool isWhole) const
{
    const CAutoLock lock(m_owner.m_section);
    if (!IsHeld() || !m_draft) return false;
    // With a device id in the document, a build that broke off changes nothing. With an empty one,
    // even a partial draft is taken.
    if (!isWhole && m_owner.GetAttribute(L"//fftypes:DeviceId", L"devID").length()) return false;
    // From here on, elements that are still open write into the document itself.
    m_owner.Take(m_draft);
    return true;
}

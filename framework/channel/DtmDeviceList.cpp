#include "framework/channel/DtmDeviceList.h"

#include "framework/foundation/BaseException.h"
#include "framework/foundation/ProcessObjects.h"
#include "framework/foundation/StringUtilities.h"
#include "framework/foundation/XMLLoader.h"
#include "framework/foundation/XMLSelection.h"

using _com_util::CheckError;

namespace
{
constexpr wchar_t DeviceListSchema[] = L"x-schema:DTMDeviceListSchema.xml";

// In the list's namespace under whatever prefix, or in none. A selection would match names as written.
std::vector<IXMLDOMNodePtr> FindChildren(IXMLDOMNode* parent, const wchar_t* name)
{
    std::vector<IXMLDOMNodePtr> children;
    for (const IXMLDOMNodePtr& child : SelectNodes(parent, L"*"))
    {
        _bstr_t baseName, uri;
        CheckError(child->get_baseName(baseName.GetAddress()));
        CheckError(child->get_namespaceURI(uri.GetAddress()));
        if (ToView(baseName) == name && (ToView(uri).empty() || ToView(uri) == DeviceListSchema))
            children.push_back(child);
    }
    return children;
}
}  // namespace

void CDtmDeviceList::SetXML(const _bstr_t& text)
{
    Clear();
    m_document = GetXMLLoader().LoadFromString(text, true, GetNullNamespaceManager());
    for (const IXMLDOMNodePtr& root : FindChildren(m_document, L"FDT"))
        for (const IXMLDOMNodePtr& list : FindChildren(root, L"DeviceList"))
            for (const IXMLDOMNodePtr& device : FindChildren(list, L"Device"))
                AddDtmDevice(std::make_unique<CDtmDevice>(device));
}

_bstr_t CDtmDeviceList::GetXML() const
{
    if (!m_document) throw CBaseException("CDtmDeviceList::GetXML", ErrorNotInitialized);
    return GetXml(m_document);
}

void CDtmDeviceList::AddDtmDevice(std::unique_ptr<CDtmDevice> device)
{
    if (!device) throw CBaseException("CDtmDeviceList::AddDtmDevice", ErrorInvalidArgument);
    m_devices.push_back(std::move(device));
}

void CDtmDeviceList::Clear()
{
    m_devices.clear();
    m_document = nullptr;
}

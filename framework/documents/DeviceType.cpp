/*
 * Reads the data of one device type from its XML element. ReadFromXML gives the object a document
 * of its own, while Attach points it at an element inside another document; after either, the
 * getters evaluate selections relative to that element. They reach it through GetElement, which
 * throws when there is none. The searches for icons, bitmaps, documents and the data set format
 * run under GuardResult with an empty or false result to fall back on, whereas the plain getters
 * let the exception out.
 */
#include "framework/documents/DeviceType.h"

#include <algorithm>

#include "framework/documents/DtmDocumentForms.h"
#include "framework/foundation/Conversions.h"
#include "framework/foundation/FdtEnumerations.h"
#include "framework/foundation/Guard.h"
#include "framework/foundation/Logger.h"
#include "framework/foundation/ProcessObjects.h"
#include "framework/foundation/StringUtilities.h"
#include "framework/foundation/XMLComparer.h"
#include "framework/foundation/XMLLoader.h"
#include "framework/foundation/XMLSelection.h"
#include "framework/foundation/XMLUtilities.h"

namespace
{
_bstr_t GetAttribute(IXMLDOMNode* element, const wchar_t* name)
{
    return CXMLUtilities::GetAttributeValue(element, L".", name, false);
}

// An absent attribute has the empty value.
bool HasValue(IXMLDOMNode* element, const wchar_t* attribute, const _bstr_t& value)
{
    return ToView(GetAttribute(element, attribute)) == ToView(value);
}

// The first picture with the state in document order wins, and no match gives an empty path.
_bstr_t FindPicture(const std::vector<IXMLDOMNodePtr>& pictures, DeviceGraphicState state)
{
    for (const IXMLDOMNodePtr& picture : pictures)
        if (HasValue(picture, L"deviceGraphicState", DeviceGraphicStateToString(state)))
            return GetAttribute(picture, L"path");
    return L"";
}

// Once a document names its language, no other language stands in for the one that is asked for.
IXMLDOMNodePtr FindDocument(IXMLDOMNode* deviceType, DocumentClassification classification,
                            unsigned long languageId)
{
    // Zero asks for any language. If one document is marked 7 and another has no mark, asking for
    // 9 finds neither: the mark of the first makes the language count, and the missing one of the
    // second compares as empty.
    const bool anyLanguage =
        !languageId || !SelectNode(deviceType, L".//fdt:DtmDocument[@documentLanguageId]");
    // Documents without a classification are left out here, as their empty value could otherwise
    // be compared with the one asked for.
    for (const IXMLDOMNodePtr& document :
         SelectNodes(deviceType, L".//fdt:DtmDocument[@documentClassification]"))
        if (HasValue(document, L"documentClassification", DocumentClassificationToString(classification)) &&
            (anyLanguage ||
             HasValue(document, L"documentLanguageId", CConversions::ulong_to_bstr(languageId))))
            return document;
    return nullptr;
}

// Only a copy declares the namespaces that an element has from its ancestors. A root is just read: making a
// copy changes the document, which keeps the copy to its own end.
_bstr_t GetXmlWithNamespaces(IXMLDOMNode* element)
{
    // The parent of a root element is the document node, which has no parent, so two steps up find
    // nothing. From a child of the root they reach the document node, and the element is copied.
    const bool isRoot = !SelectNode(element, L"../..");
    return isRoot ? GetXml(element) : GetXml(CXMLUtilities::CloneNode(element, {}));
}

// The variant is taken by value because ChangeType rewrites it. ChangeType throws on text that is
// no date, while a date that cannot be turned into system time leaves the text empty. The format
// follows the user's regional settings.
_bstr_t FormatShortDate(_variant_t date)
{
    date.ChangeType(VT_DATE);
    SYSTEMTIME time;
    wchar_t text[256] = L"";
    if (VariantTimeToSystemTime(V_DATE(&date), &time))
        GetDateFormatW(LOCALE_USER_DEFAULT, DATE_SHORTDATE, &time, nullptr, text, std::size(text));
    return text;
}
}  // namespace

CDeviceType::CDeviceType(const _bstr_t& text, const IDTMStatus* owner) : m_owner(owner)
{
    // m_owner is already set at this point, and ReadFromXML passes it on to Attach. The call is
    // qualified because a constructor does not reach an override in a derived class.
    CDeviceType::ReadFromXML(text);
    // Set after the read, since Attach clears the flag.
    m_dirty = true;
}

void CDeviceType::ReadFromXML(const _bstr_t& text)
{
    GetLogger().Log(LOG_LEVEL_LIBRARY_TRACE, {}, "CDeviceType::LoadFromXML", {}, {});
    const CLocation here = "CDeviceType::ReadFromXML";
    const auto read = [&]
    {
        const IXMLDOMDocument2Ptr source = LoadFdtXml(text, false);
        // The element may sit at any depth, and the first one counts. Its prefix may be declared
        // only on an ancestor, so its bare text could not be parsed alone; GetXmlWithNamespaces
        // brings the declarations along.
        const IXMLDOMNodePtr element = SelectNode(source, L"//fdt:DtmDeviceType");
        if (!element) throw CBaseException(here, ErrorInvalidXml);

        // As the root of a document of its own it is stored without a copy.
        const IXMLDOMDocument2Ptr document = LoadFdtXml(GetXmlWithNamespaces(element), false);
        // The members change only here, after both parses have succeeded, so a bad text leaves the
        // former device type in place. The owner is handed back unchanged.
        Attach(document, SelectNode(document, L"/*"), m_owner);
    };
    Convert(here, read);
}

_bstr_t CDeviceType::WriteToXML()
{
    return GetXmlWithNamespaces(GetElement("CDeviceType::WriteToXML"));
}

// No copy is made: the object works on the caller's element, and
// CDTMInformationDocumentImpl::GetDeviceType depends on that. A null element leaves the object
// empty, and the getters then throw.
void CDeviceType::Attach(IXMLDOMDocument2* document, IXMLDOMNode* element, const IDTMStatus* owner)
{
    m_element = element;
    m_document = document;
    m_owner = owner;
    m_dirty = false;
}

bool CDeviceType::IsEqual(const CDeviceType& other) const
{
    // Two empty device types are equal, and an empty one never equals a filled one. The comparer
    // is thus called only when both have an element.
    if (IsEmpty() || other.IsEmpty()) return IsEmpty() == other.IsEmpty();
    return CXMLComparer().IsEqual(other.m_element, m_element);
}

IXMLDOMNodePtr CDeviceType::GetNode() const
{
    // Callers insert the result into other documents. Handing out the element itself would move it
    // away from where it belongs.
    return CXMLUtilities::CloneNode(GetElement("CDeviceType::GetNode"), {});
}

_bstr_t CDeviceType::GetVerInfo_Name() const
{
    return CXMLUtilities::GetNodeValue(GetElement("CDeviceType::GetVerInfo_Name"),
                                       L"fdt:VersionInformation/@name", true);
}

_bstr_t CDeviceType::GetVerInfo_Vendor() const
{
    return GetValue("CDeviceType::GetVerInfo_Vendor", L"fdt:VersionInformation/@vendor");
}

_bstr_t CDeviceType::GetVerInfo_Version() const
{
    return GetValue("CDeviceType::GetVerInfo_Version", L"fdt:VersionInformation/@version");
}

_bstr_t CDeviceType::GetVerInfo_Date(bool formatted) const
{
    // The attribute node is selected instead of its value, so that a missing date returns here and
    // does not reach the conversion, which needs a real date.
    const IXMLDOMNodePtr date =
        SelectNode(GetElement("CDeviceType::GetVerInfo_Date"), L"fdt:VersionInformation/@date");
    if (!date) return L"";
    return formatted ? FormatShortDate(GetNodeValue(date)) : GetNodeValue(date);
}

_bstr_t CDeviceType::GetDeviceTypeInformation() const
{
    return GetValue("CDeviceType::GetDeviceTypeInformation", L"@deviceTypeInformation");
}

_bstr_t CDeviceType::GetDeviceTypeInformationPath() const
{
    return GetValue("CDeviceType::GetDeviceTypeInformationPath", L"@deviceTypeInformationPath");
}

_bstr_t CDeviceType::GetSubDeviceType() const
{
    return GetValue("CDeviceType::GetSubDeviceType", L"@subDeviceType");
}

_bstr_t CDeviceType::GetDtmDevTypeID() const
{
    return GetValue("CDeviceType::GetDtmDevTypeID", L"@dtmDevTypeID");
}

unsigned long CDeviceType::GetDtmDevTypeIDVersion() const
{
    return GetNumber("CDeviceType::GetDtmDevTypeIDVersion", L"@dtmDevTypeIDVersion");
}

unsigned long CDeviceType::GetManufacturerId() const
{
    return GetNumber("CDeviceType::GetManufacturerId", L"@manufacturerId");
}

unsigned long CDeviceType::GetDeviceTypeId() const
{
    return GetNumber("CDeviceType::GetDeviceTypeId", L"@deviceTypeId");
}

bool CDeviceType::HasProtocol(const _bstr_t& protocolId) const
{
    // A device type can list several bus categories at any depth, and one match is enough. Without
    // categories the answer is false, but without an element the call throws.
    return std::ranges::any_of(
        SelectNodes(GetElement("CDeviceType::HasProtocol"), L".//fdt:BusCategory/@busCategory"),
        [&](const IXMLDOMNodePtr& id)
        { return CStringUtilities::IsEqual(GetNodeValue(id), protocolId, true); });
}

_bstr_t CDeviceType::GetDeviceIcon(DeviceGraphicState state) const
{
    const CLocation here = "CDeviceType::GetDeviceIcon";
    const auto find = [&]
    {
        const std::vector<IXMLDOMNodePtr> icons = SelectNodes(GetElement(here), L".//fdt:DeviceIcon");
        // A single icon without a state serves for all of them, so the search then asks for
        // GraphicStateNone. With two or more icons the requested state has to match, and bitmaps
        // have no such exception.
        const bool servesAllStates = icons.size() == 1 && HasValue(icons[0], L"deviceGraphicState", {});
        return FindPicture(icons, servesAllStates ? GraphicStateNone : state);
    };
    return GuardResult(here, _bstr_t(L""), find);
}

_bstr_t CDeviceType::GetDeviceBitmap(DeviceGraphicState state) const
{
    const CLocation here = "CDeviceType::GetDeviceBitmap";
    const auto find = [&]
    { return FindPicture(SelectNodes(GetElement(here), L".//fdt:DeviceBitmap"), state); };
    return GuardResult(here, _bstr_t(L""), find);
}

bool CDeviceType::GetDtmDocument(DocumentClassification classification, unsigned long languageId,
                                 DtmDocumentKind& kind, _bstr_t& label, _bstr_t& location,
                                 _bstr_t& parameters) const
{
    const CLocation here = "CDeviceType::GetDtmDocument";
    const auto find = [&]
    {
        const IXMLDOMNodePtr document = FindDocument(GetElement(here), classification, languageId);
        if (!document) return false;

        // The label is set before a form is found, so it may have changed even when the result is
        // false. The other outputs are written only for a form that is present.
        label = GetAttribute(document, L"label");
        // If a document contains several forms, the order of the table decides which one is
        // returned.
        for (const DtmDocumentForm& form : DtmDocumentForms)
        {
            const IXMLDOMNodePtr reference = SelectNode(document, form.element);
            if (!reference) continue;
            kind = form.kind;
            location = GetAttribute(reference, form.location);
            // For a form without parameters the caller's value stays as it was, so kind has to be
            // checked before parameters is used.
            if (form.hasParameters) parameters = GetAttribute(reference, L"parameters");
            return true;
        }
        return false;
    };
    return GuardResult(here, false, find);
}

_bstr_t CDeviceType::GetCurrentDataSetFormat() const
{
    const CLocation here = "CDeviceType::GetCurrentDataSetFormat";
    const auto find = [&]
    {
        return CXMLUtilities::GetAttributeValue(GetElement(here), L".//fdt:DataSetFormats/fdt:Current",
                                                L"dataSetID", false);
    };
    return GuardResult(here, _bstr_t(L""), find);
}

// The location comes from the calling method, so the error names that method and not this one. The
// returned pointer is borrowed and carries no reference for the caller to release.
IXMLDOMNode* CDeviceType::GetElement(const CLocation& here) const
{
    if (!m_element) throw CBaseException(here, ErrorNotInitialized);
    return m_element;
}

// Selections start at the element, so @deviceTypeId reads its own attribute and not one of a
// nested element.
_bstr_t CDeviceType::GetValue(const CLocation& here, const wchar_t* selection) const
{
    return CXMLUtilities::GetNodeValue(GetElement(here), selection, false);
}

unsigned long CDeviceType::GetNumber(const CLocation& here, const wchar_t* selection) const
{
    // Nothing is cached: the text is read and converted on each call, so a change to an attached
    // element shows at once.
    return CConversions::to_ulong(GetValue(here, selection), 10);
}

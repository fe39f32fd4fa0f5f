/*
 * Edits and reads one XML document in which a DTM describes itself. Loading a template comes
 * first, because the other methods find their targets by selections in the shared m_document and
 * add only some of the elements they need. Each edit or read runs as a lambda that is handed to
 * Convert with the method's name. Device types go in as clones but come out attached to the live
 * elements, together with the status that decides how much of the version is used.
 */
#include "framework/documents/DTMInformationDocument.h"

#include "framework/FF/DTMStatus.h"
#include "framework/documents/DeviceType.h"
#include "framework/foundation/Conversions.h"
#include "framework/foundation/Guard.h"
#include "framework/foundation/LanguageSupport.h"
#include "framework/foundation/ProcessObjects.h"
#include "framework/foundation/StringUtilities.h"
#include "framework/foundation/XMLLoader.h"
#include "framework/foundation/XMLSelection.h"
#include "framework/foundation/XMLUtilities.h"

namespace
{
// A missing status counts as a frame older than 1.2.1. The test is on the frame's version, not on
// what the document contains.
bool KnowsReleaseAndBuild(const IDTMStatus* status)
{
    return status && status->GetFdtVersion() >= FdtVersion_1_2_1;
}

void SetVersionNumber(IXMLDOMNode* document, const wchar_t* name, unsigned number)
{
    CXMLUtilities::SetAttributeValue(document, L"//FDTVersion", name, CConversions::uint_to_bstr(number));
}

unsigned GetVersionNumber(IXMLDOMNode* document, const wchar_t* name)
{
    const _bstr_t number = CXMLUtilities::GetAttributeValue(document, L"//FDTVersion", name, false);
    return CConversions::to_uint(number, 10);
}

// A DOM node gets its namespace when it is created and cannot change it later. Made without the
// root's URI, the element would belong to no namespace, be written with an empty xmlns and not
// count as the schema's element.
IXMLDOMNodePtr CreateElementLikeRoot(IXMLDOMNode* document, const wchar_t* name)
{
    _bstr_t uri;
    _com_util::CheckError(SelectNode(document, L"/*")->get_namespaceURI(uri.GetAddress()));
    return CXMLUtilities::CreateElementNS(document, name, uri);
}

// The first call adds the list and later calls find it again, so all paths gather under one
// DtmSchemaPaths. The caller's location is passed in so that an error names the public method.
IXMLDOMNodePtr FindOrAddSchemaPaths(const CLocation& here, IXMLDOMNode* document)
{
    if (const IXMLDOMNodePtr paths = SelectNode(document, L"//DtmSchemaPaths")) return paths;

    const IXMLDOMNodePtr information = SelectNode(document, L"//DtmInfo");
    if (!information) throw CBaseException(here, ErrorInvalidXml);
    const IXMLDOMNodePtr paths = CreateElementLikeRoot(document, L"DtmSchemaPaths");
    // The new element's place is worked out against these two siblings rather than simply taken at
    // one end.
    CXMLUtilities::InsertChildInOrder(information, paths, {L"FDTVersion", L"fdt:VersionInformation"});
    return paths;
}
}  // namespace

void CDTMInformationDocumentImpl::SetFdtVersion(unsigned major, unsigned minor, unsigned release,
                                                unsigned build)
{
    const auto set = [&]
    {
        SetVersionNumber(m_document, L"major", major);
        SetVersionNumber(m_document, L"minor", minor);
        if (!KnowsReleaseAndBuild(m_status)) return;
        SetVersionNumber(m_document, L"release", release);
        SetVersionNumber(m_document, L"build", build);
    };
    Convert("CDTMInformationDocumentImpl::SetFdtVersion", set);
}

void CDTMInformationDocumentImpl::GetFdtVersion(unsigned& major, unsigned& minor, unsigned& release,
                                                unsigned& build) const
{
    // The outputs are set one after another, so a failure midway leaves the earlier ones changed.
    const auto get = [&]
    {
        major = GetVersionNumber(m_document, L"major");
        minor = GetVersionNumber(m_document, L"minor");
        // For an older frame a release attribute that the template carries is not even looked at.
        release = KnowsReleaseAndBuild(m_status) ? GetVersionNumber(m_document, L"release") : 0;
        build = KnowsReleaseAndBuild(m_status) ? GetVersionNumber(m_document, L"build") : 0;
    };
    Convert("CDTMInformationDocumentImpl::GetFdtVersion", get);
}

void CDTMInformationDocumentImpl::SetVersionInformation(const _bstr_t& name, const _bstr_t& vendor,
                                                        const _bstr_t& version, const _bstr_t& date)
{
    const auto set = [&]
    {
        // The path names the parent because each device type can have an fdt:VersionInformation of
        // its own, which a plain search by name could hit instead.
        const wchar_t* const information = L"//DtmInfo/fdt:VersionInformation";
        CXMLUtilities::SetAttributeValue(m_document, information, L"name", name);
        CXMLUtilities::SetAttributeValue(m_document, information, L"vendor", vendor);
        CXMLUtilities::SetAttributeValue(m_document, information, L"version", version);
        CXMLUtilities::SetAttributeValue(m_document, information, L"date", date);
    };
    Convert("CDTMInformationDocumentImpl::SetVersionInformation", set);
}

void CDTMInformationDocumentImpl::AddSchemaPath(const _bstr_t& busCategory, const _bstr_t& path)
{
    const CLocation here = "CDTMInformationDocumentImpl::AddSchemaPath";
    const auto add = [&]
    {
        const IXMLDOMNodePtr paths = FindOrAddSchemaPaths(here, m_document);
        const IXMLDOMNodePtr entry = CreateElementLikeRoot(m_document, L"DtmSchemaPath");
        // The attributes are set after the insertion through the same pointer, so this relies on
        // the node itself going into the tree and not a copy.
        CXMLUtilities::InsertChild(paths, entry, false, true);
        CXMLUtilities::SetAttribute(entry, L"fdt:busCategory", busCategory);
        CXMLUtilities::SetAttribute(entry, L"fdt:path", path);
    };
    Convert(here, add);
}

void CDTMInformationDocumentImpl::AddDeviceType(const CDeviceType* deviceType)
{
    if (!deviceType) return;
    // A DOM node has only one parent. GetNode therefore hands over a clone, and the caller's
    // device type stays in its own document.
    const auto add = [&]
    { CXMLUtilities::InsertNodeAt(m_document, L"//DtmDeviceTypes", deviceType->GetNode(), false, false); };
    Convert("CDTMInformationDocumentImpl::AddDeviceType", add);
}

_bstr_t CDTMInformationDocumentImpl::GetXML() const
{
    // Reading before a template is loaded is an error here, whereas the parameter document answers
    // with an empty text.
    if (!m_document) throw CBaseException("CDTMInformationDocumentImpl::GetXML", ErrorNotInitialized);
    return GetXml(m_document);
}

void CDTMInformationDocumentImpl::LoadTemplate(const _bstr_t& text)
{
    const auto load = [&]
    {
        // The new document is assigned only once the load has returned, so without this line a
        // failed load would leave the previous document in use.
        m_document = nullptr;
        m_document = LoadFdtXml(text, false);
        Translate();
    };
    Convert("CDTMInformationDocumentImpl::LoadTemplate", load);
}

void CDTMInformationDocumentImpl::LoadTemplateFromFile(const _bstr_t& path)
{
    const auto load = [&]
    {
        m_document = nullptr;
        m_document = GetXMLLoader().LoadFromFile(path, false, GetFdtCommonNamespaceManager());
        Translate();
    };
    Convert("CDTMInformationDocumentImpl::LoadTemplateFromFile", load);
}

int CDTMInformationDocumentImpl::GetDeviceTypeCount() const
{
    return Convert("CDTMInformationDocumentImpl::GetDeviceTypeCount",
                   [&] { return static_cast<int>(SelectNodes(m_document, L"//fdt:DtmDeviceType").size()); });
}

bool CDTMInformationDocumentImpl::GetDeviceType(int index, CDeviceType& deviceType)
{
    const auto attach = [&]
    {
        // The list is selected anew on each call, so an index is a position in document order at
        // that moment and not a lasting key.
        const std::vector<IXMLDOMNodePtr> elements =
            SelectNodes(m_document, L"//DtmDeviceTypes/fdt:DtmDeviceType");
        // With three device types 0 to 2 are attached, while -1 and 3 return false and leave
        // deviceType as it was.
        if (index < 0 || index >= std::ssize(elements)) return false;
        deviceType.Attach(m_document, elements[index], m_status);
        return true;
    };
    return Convert("CDTMInformationDocumentImpl::GetDeviceType", attach);
}

bool CDTMInformationDocumentImpl::HasDeviceType(const CDeviceType& deviceType)
{
    CDeviceType own;
    // GetDeviceType ends the loop by returning false after the last element. Both the ID and the
    // name must agree, since either alone is not taken as a match.
    for (int index = 0; GetDeviceType(index, own); index++)
        if (ToView(own.GetDtmDevTypeID()) == ToView(deviceType.GetDtmDevTypeID()) &&
            ToView(own.GetVerInfo_Name()) == ToView(deviceType.GetVerInfo_Name()))
            return true;
    return false;
}

// Only the two load methods call this, so values that the setters write later are kept as given,
// braces included.
void CDTMInformationDocumentImpl::Translate()
{
    Convert("CDTMInformationDocumentImpl::Translate",
            [&] { CTranslator::TranslateAttributeValues(m_document); });
}

// The object starts without a document and without a status. As m_status is const, it keeps to
// major and minor for its whole life.
std::unique_ptr<CDTMInformationDocument> CreateDTMInformationDocument()
{
    return std::make_unique<CDTMInformationDocumentImpl>();
}

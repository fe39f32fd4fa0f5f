/*
 * Answers questions about product branding from one XML document: texts, absolute file paths and
 * nodes, each found by an XPath selection. Initialize has to load a document first, because the
 * getters return an empty text or null without one. The path getters all end in GetPath, which
 * searches either the whole document or, through SelectOfDeviceType, the entries of one device
 * type. Lookups run inside Guard or GuardResult, so a getter hands its caller a fallback value
 * when something is missing.
 */
#include "DeviceModel/capabilities/BrandingManager.h"

#include "DeviceModel/capabilities/DirectoryHelper.h"
#include "framework/foundation/Guard.h"
#include "framework/foundation/NamespaceManager.h"
#include "framework/foundation/ProcessObjects.h"
#include "framework/foundation/StringUtilities.h"
#include "framework/foundation/XMLLoader.h"
#include "framework/foundation/XMLSelection.h"
#include "framework/foundation/XMLUtilities.h"

// The result tells whether a document is in force, not whether this call loaded one: after a
// failed second call it is still true, because the first document remains.
bool CBrandingManager::Initialize(const _bstr_t& path)
{
    const CLocation here = "CBrandingManager::Initialize";
    const _bstr_t file = CDirectoryHelper::MakeAbsolutePath(path);
    const auto load = [&]
    {
        const IXMLDOMDocument2Ptr document =
            GetXMLLoader().LoadFromFile(file, false, GetNullNamespaceManager());
        if (!CXMLUtilities::NodeExists(document, L"/DTMBrandingData"))
            throw CBaseException(here, ErrorInvalidXml, L"The root is not DTMBrandingData.");
        // Assigned last, so that an exception from loading or from the root check leaves the
        // member untouched.
        m_document = document;
    };
    Guard(here, load, file);
    return IsLoaded();
}

_bstr_t CBrandingManager::GetCompanyHomePageURL() const
{
    if (!IsLoaded()) return {};
    return GuardResult("CBrandingManager::GetCompanyHomePageURL", _bstr_t(),
                       [&]
                       {
                           return CXMLUtilities::GetAttributeValue(
                               m_document, L"/DTMBrandingData/CompanyLogo", L"homePage", false);
                       });
}

_bstr_t CBrandingManager::GetCompanyLogoPath() const
{
    return GetPath("CBrandingManager::GetCompanyLogoPath", L"/DTMBrandingData/CompanyLogo");
}

_bstr_t CBrandingManager::GetAboutFilePath() const
{
    return GetPath("CBrandingManager::GetAboutFilePath", L"/DTMBrandingData/AboutFile");
}

_bstr_t CBrandingManager::GetCFFFilePath(const _bstr_t& deviceTypeName) const
{
    return GetPath("CBrandingManager::GetCFFFilePath", L"CFFFile", &deviceTypeName);
}

_bstr_t CBrandingManager::GetDeviceIconPath(const _bstr_t& deviceTypeName) const
{
    return GetPath("CBrandingManager::GetDeviceIconPath", L"DeviceIcon", &deviceTypeName);
}

_bstr_t CBrandingManager::GetDevicePicturePath(const _bstr_t& deviceTypeName) const
{
    return GetPath("CBrandingManager::GetDevicePicturePath", L"DevicePicture", &deviceTypeName);
}

_bstr_t CBrandingManager::GetLargeDevicePicturePath(const _bstr_t& deviceTypeName) const
{
    const CLocation here = "CBrandingManager::GetLargeDevicePicturePath";
    // Both operands are const lvalues, so the reference binds to one of them without a copy.
    const _bstr_t& name = deviceTypeName.length() ? deviceTypeName : m_deviceTypeName;
    // With neither name known the selection starts with "//" and no device type, so the first
    // LargeDevicePicture anywhere in the document is taken.
    return name.length() ? GetPath(here, L"LargeDevicePicture", &name)
                         : GetPath(here, L"//LargeDevicePicture");
}

IXMLDOMNodePtr CBrandingManager::GetDeviceIdentInformation(const _bstr_t& deviceTypeName,
                                                           const _bstr_t& protocolId) const
{
    if (!IsLoaded()) return nullptr;
    return GuardResult(
        "CBrandingManager::GetDeviceIdentInformation", IXMLDOMNodePtr(),
        [&]() -> IXMLDOMNodePtr
        {
            // Elements without a protocolId attribute are passed over. The first one with an equal
            // protocol decides: its FDT child is the answer, and later elements are not tried.
            for (const IXMLDOMNodePtr& element : SelectOfDeviceType(deviceTypeName, L"DTMDeviceIdentInfoXML"))
            {
                const IXMLDOMNodePtr protocol = FindAttribute(element, L"protocolId");
                if (protocol && CStringUtilities::IsEqual(GetNodeValue(protocol), protocolId, true))
                    return SelectNode(element, L"./FDT");
            }
            return nullptr;
        });
}

IXMLDOMNodePtr CBrandingManager::GetDTMInformation() const
{
    if (!IsLoaded()) return nullptr;

    IXMLDOMNodePtr information;  // as complete as it gets
    // The result is declared outside the guarded lambda, so an exception halfway still returns the
    // clone with the device types inserted up to then.
    Guard("CBrandingManager::GetDTMInformation",
          [&]
          {
              // Work is done on a clone, because the insertions below would otherwise change the
              // loaded document and pile up with each call.
              information = CXMLUtilities::CloneNode(
                  SelectNode(m_document, L"/DTMBrandingData/DTMInformationXML/FDT"), L"");

              IXMLDOMNodePtr deviceTypes = SelectNode(information, L"./DtmInfo/DtmDeviceTypes");
              if (!deviceTypes)
              {
                  // createNode is used since it takes a namespace, which createElement does not.
                  // It reports failure as an HRESULT, and CheckError turns that into an exception
                  // for the guard.
                  _com_util::CheckError(m_document->createNode(
                      _variant_t(static_cast<long>(NODE_ELEMENT)), _bstr_t(L"DtmDeviceTypes"),
                      _bstr_t(L"x-schema:DTMInformationSchema.xml"), &deviceTypes));
                  CXMLUtilities::InsertChild(SelectNode(information, L"./DtmInfo"), deviceTypes, false,
                                             false);
              }
              for (const IXMLDOMNodePtr& type : SelectNodes(m_document, L"//SupportedDeviceTypes/DeviceType"))
                  CXMLUtilities::InsertChild(
                      deviceTypes, SelectNode(type, L"./DeviceTypeInfoXML/fdt:DtmDeviceType"), true, false);
          });
    return information;
}

// Without a device type name the selection is an XPath for the whole document; with one it is
// relative to each matching DeviceType element. For example, "DeviceIcon" with the name "X" finds
// the icons below the types called X, and the path attribute of the first one is made absolute. No
// match throws, which ends as an empty text.
_bstr_t CBrandingManager::GetPath(const CLocation& here, const wchar_t* selection,
                                  const _bstr_t* deviceTypeName) const
{
    if (!IsLoaded()) return {};

    const auto getPath = [&]
    {
        const auto elements = deviceTypeName ? SelectOfDeviceType(*deviceTypeName, selection)
                                             : SelectNodes(m_document, selection);
        if (elements.empty()) throw CBaseException(here, ErrorInvalidXPath, selection);
        return CDirectoryHelper::MakeAbsolutePath(
            CXMLUtilities::GetAttributeValue(elements.front(), L"", L"path", true));
    };
    return GuardResult(here, _bstr_t(), getPath, deviceTypeName ? *deviceTypeName : _bstr_t());
}

// Several DeviceType elements may carry the same name: the nodes of all of them are joined in
// document order, so a caller that takes the front gets the earliest one.
std::vector<IXMLDOMNodePtr> CBrandingManager::SelectOfDeviceType(const _bstr_t& name,
                                                                 const wchar_t* selection) const
{
    std::vector<IXMLDOMNodePtr> result;
    for (const IXMLDOMNodePtr& type :
         SelectNodes(m_document, L"/DTMBrandingData/SupportedDeviceTypes/DeviceType"))
    {
        const IXMLDOMNodePtr typeName = FindAttribute(type, L"name");
        // Names are compared character by character, and a type without a name attribute never
        // matches.
        if (!typeName || ToView(GetNodeValue(typeName)) != ToView(name)) continue;
        const std::vector<IXMLDOMNodePtr> nodes = SelectNodes(type, selection);
        result.insert(result.end(), nodes.begin(), nodes.end());
    }
    return result;
}

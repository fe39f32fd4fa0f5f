// The operations of CDeviceType that change its element, and its protocol lists.

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <string>

#include "framework/FF/DTMStatus.h"
#include "framework/documents/DeviceType.h"
#include "framework/documents/DtmDocumentForms.h"
#include "framework/foundation/Conversions.h"
#include "framework/foundation/FdtEnumerations.h"
#include "framework/foundation/Guard.h"
#include "framework/foundation/Logger.h"
#include "framework/foundation/ProcessObjects.h"
#include "framework/foundation/StringUtilities.h"
#include "framework/foundation/XMLLoader.h"
#include "framework/foundation/XMLSelection.h"
#include "framework/foundation/XMLUtilities.h"

namespace
{
// The children of a device type, in the order of the schema.
constexpr std::wstring_view SchemaOrder[] = {
    L"fdt:VersionInformation", L"fdt:SupportedLanguages", L"fdt:BusCategories",     L"fdt:DeviceIcon",
    L"fdt:DtmDocuments",       L"fdt:DeviceBitmap",       L"fdt:ClassificationIds", L"fdt:DataSetFormats",
};

// With its namespace: the frame's text need not declare this prefix.
IXMLDOMNodePtr CreateElement(IXMLDOMNode* place, const wchar_t* name)
{
    return CXMLUtilities::CreateElementNS(place, name, L"x-schema:FDTDataTypesSchema.xml");
}

IXMLDOMNodePtr AddFirstChild(IXMLDOMNode* parent, const wchar_t* name)
{
    const IXMLDOMNodePtr child = CreateElement(parent, name);
    CXMLUtilities::InsertChild(parent, child, false, true);
    return child;
}

IXMLDOMNodePtr AddInSchemaOrder(IXMLDOMNode* deviceType, const wchar_t* name)
{
    std::vector<_bstr_t> preceding;
    std::transform(std::begin(SchemaOrder), std::ranges::find(SchemaOrder, name),
                   std::back_inserter(preceding), ToBstr);

    const IXMLDOMNodePtr child = CreateElement(deviceType, name);
    CXMLUtilities::InsertChildInOrder(deviceType, child, preceding);
    return child;
}

IXMLDOMNodePtr FindOrAdd(IXMLDOMNode* deviceType, const wchar_t* selection, const wchar_t* name)
{
    const IXMLDOMNodePtr found = SelectNode(deviceType, selection);
    return found ? found : AddInSchemaOrder(deviceType, name);
}

// Usage is supported or required.
void AddCommunicationType(IXMLDOMNode* busCategory, BusCategoryUsage usage)
{
    const IXMLDOMNodePtr entry = CreateElement(busCategory, L"fdt:CommunicationTypeEntry");
    CXMLUtilities::SetAttribute(entry, L"communicationType", SupportLevelToString(usage));
    CXMLUtilities::InsertChildInOrder(busCategory, entry, {});
}

_bstr_t BuildProtocolList(const CLocation& here, const std::vector<IXMLDOMNodePtr>& busCategories)
{
    if (busCategories.empty()) throw CBaseException(here, ErrorNoProtocols);

    _bstr_t list = L"<?xml version='1.0'?><FDT xmlns='x-schema:DTMProtocolsSchema.xml' "
                   L"xmlns:fdt='x-schema:FDTDataTypesSchema.xml'><fdt:BusCategories>";
    for (const IXMLDOMNodePtr& busCategory : busCategories)
        list += GetXml(CXMLUtilities::CloneNode(busCategory, {}));  // a copy brings its namespaces along
    return list + L"</fdt:BusCategories></FDT>";
}

// Empty when it could not be read to its end.
std::string ReadWholeFile(const CLocation& here, const _bstr_t& path)
{
    std::ifstream file(std::filesystem::path(ToView(path)), std::ios::binary | std::ios::ate);
    if (!file) throw CBaseException(here, ErrorMissingFile, path);

    std::string bytes(static_cast<size_t>(std::max<std::streamoff>(file.tellg(), 0)), '\0');
    return file.seekg(0).read(bytes.data(), std::ssize(bytes)) ? bytes : std::string();
}
}  // namespace

_bstr_t CDeviceType::ExtractSupportedProtocols() const
{
    const CLocation here = "CDeviceType::ExtractSupportedProtocols";
    const wchar_t* const supported =
        L".//fdt:BusCategory[fdt:CommunicationTypeEntry/@communicationType='supported']";
    return BuildProtocolList(here, SelectNodes(GetElement(here), supported));
}

_bstr_t CDeviceType::ExtractRequiredProtocols()
{
    const CLocation here = "CDeviceType::ExtractRequiredProtocols";
    std::vector<IXMLDOMNodePtr> required = SelectNodes(
        GetElement(here), L".//fdt:BusCategory[fdt:CommunicationTypeEntry/@communicationType='required']");
    for (const IXMLDOMNodePtr& busCategory :
         SelectNodes(m_element, L".//fdt:BusCategory[not(fdt:CommunicationTypeEntry)]"))
    {
        AddCommunicationType(busCategory, BusCategoryRequired);
        required.push_back(busCategory);
    }

    const _bstr_t list = BuildProtocolList(here, required);
    GetXMLLoader().Validate(here.GetText(), list, true);
    return list;
}

void CDeviceType::SetDtmDevTypeID(const _bstr_t& id)
{
    const CLocation here = "CDeviceType::SetDtmDevTypeID";
    Guard(here, [&] { SetAttribute(here, L"dtmDevTypeID", id); });
}

void CDeviceType::SetDtmDevTypeIDVersion(int version)
{
    const CLocation here = "CDeviceType::SetDtmDevTypeIDVersion";
    Guard(here, [&] { SetAttribute(here, L"dtmDevTypeIDVersion", CConversions::int_to_bstr(version)); });
}

void CDeviceType::SetDeviceTypeInformationFromString(const _bstr_t& text)
{
    const CLocation here = "CDeviceType::SetDeviceTypeInformationFromString";
    Guard(here, [&] { SetAttribute(here, L"deviceTypeInformation", text); });
}

void CDeviceType::SetDeviceTypeInformationFromFile(const _bstr_t& path)
{
    const CLocation here = "CDeviceType::SetDeviceTypeInformationFromFile";
    const auto set = [&]
    {
        if (IsEmpty()) throw CBaseException(here, ErrorNotInitialized);

        const std::string ansiText = ReadWholeFile(here, path);
        if (!ansiText.empty()) SetAttribute(here, L"deviceTypeInformation", ansiText.c_str());
        if (m_owner && m_owner->GetFdtVersion() >= FdtVersion_1_2_1)
            SetAttribute(here, L"deviceTypeInformationPath", path);
    };
    Guard(here, set);
}

void CDeviceType::SetSubDeviceType(const _bstr_t& text)
{
    SetAttribute("CDeviceType::SetSubDeviceType", L"subDeviceType", text);
}

void CDeviceType::SetDeviceTypeId(unsigned long id)
{
    SetAttribute("CDeviceType::SetDeviceTypeId", L"deviceTypeId", CConversions::ulong_to_bstr(id));
}

void CDeviceType::SetVersionInfo(const _bstr_t& name, const _bstr_t& vendor, const _bstr_t& version,
                                 const _bstr_t& date)
{
    const CLocation here = "CDeviceType::SetVersionInfo";
    const auto set = [&]
    {
        const IXMLDOMNodePtr information =
            FindOrAdd(GetElement(here), L"./fdt:VersionInformation", L"fdt:VersionInformation");
        CXMLUtilities::SetAttribute(information, L"name", name);
        CXMLUtilities::SetAttribute(information, L"vendor", vendor);
        CXMLUtilities::SetAttribute(information, L"version", version);
        CXMLUtilities::SetAttribute(information, L"date", date);
        m_dirty = true;
    };
    Convert(here, set);
}

void CDeviceType::AddDeviceIcon(DeviceGraphicState state, const _bstr_t& path)
{
    IXMLDOMNode* const element = GetElement("CDeviceType::AddDeviceIcon");
    IXMLDOMNodePtr icon;
    if (state == GraphicStateNone)
        icon = FindOrAdd(element, L".//fdt:DeviceIcon[not(@deviceGraphicState)]", L"fdt:DeviceIcon");
    else
    {
        icon = AddInSchemaOrder(element, L"fdt:DeviceIcon");
        CXMLUtilities::SetAttribute(icon, L"deviceGraphicState", DeviceGraphicStateToString(state));
    }
    CXMLUtilities::SetAttribute(icon, L"path", path);
    m_dirty = true;
}

void CDeviceType::AddDeviceBitmap(DeviceGraphicState state, const _bstr_t& path)
{
    const IXMLDOMNodePtr bitmap =
        AddInSchemaOrder(GetElement("CDeviceType::AddDeviceBitmap"), L"fdt:DeviceBitmap");
    CXMLUtilities::SetAttribute(bitmap, L"deviceGraphicState", DeviceGraphicStateToString(state));
    CXMLUtilities::SetAttribute(bitmap, L"path", path);
    m_dirty = true;
}

void CDeviceType::AddDtmDocument(DocumentClassification classification, unsigned long languageId,
                                 DtmDocumentKind kind, const _bstr_t& label, const _bstr_t& location,
                                 const _bstr_t& parameters)
{
    const IXMLDOMNodePtr documents =
        FindOrAdd(GetElement("CDeviceType::AddDtmDocument"), L".//fdt:DtmDocuments", L"fdt:DtmDocuments");
    const IXMLDOMNodePtr document = AddFirstChild(documents, L"fdt:DtmDocument");
    CXMLUtilities::SetAttribute(document, L"label", label);
    CXMLUtilities::SetAttribute(document, L"documentClassification",
                                DocumentClassificationToString(classification));
    if (languageId)
        CXMLUtilities::SetAttribute(document, L"documentLanguageId", CConversions::ulong_to_bstr(languageId));

    const auto form = std::ranges::find(DtmDocumentForms, kind, &DtmDocumentForm::kind);
    if (form != std::end(DtmDocumentForms))
    {
        const IXMLDOMNodePtr reference = AddFirstChild(document, form->element);
        CXMLUtilities::SetAttribute(reference, form->location, location);
        if (form->hasParameters) CXMLUtilities::SetAttribute(reference, L"parameters", parameters);
    }
    m_dirty = true;
}

void CDeviceType::AddBusCategory(const _bstr_t& busCategory, const _bstr_t& busCategoryName,
                                 BusCategoryUsage usage)
{
    const IXMLDOMNodePtr categories =
        FindOrAdd(GetElement("CDeviceType::AddBusCategory"), L".//fdt:BusCategories", L"fdt:BusCategories");
    const IXMLDOMNodePtr category = AddFirstChild(categories, L"fdt:BusCategory");
    CXMLUtilities::SetAttribute(category, L"busCategory", busCategory);
    if (busCategoryName.length()) CXMLUtilities::SetAttribute(category, L"busCategoryName", busCategoryName);

    for (BusCategoryUsage entry : {BusCategoryRequired, BusCategorySupported})
        if (usage == entry || usage == BusCategorySupportedAndRequired) AddCommunicationType(category, entry);
    m_dirty = true;
}

void CDeviceType::AddCurrentDataSetFormat(const _bstr_t& dataSetID, const _bstr_t& description)
{
    const IXMLDOMNodePtr formats = FindOrAdd(GetElement("CDeviceType::AddCurrentDataSetFormat"),
                                             L".//fdt:DataSetFormats", L"fdt:DataSetFormats");
    const IXMLDOMNodePtr existing = SelectNode(formats, L".//fdt:Current");
    const IXMLDOMNodePtr current = existing ? existing : AddFirstChild(formats, L"fdt:Current");
    CXMLUtilities::SetAttribute(current, L"dataSetID", dataSetID);
    if (existing || description.length()) CXMLUtilities::SetAttribute(current, L"description", description);
    m_dirty = true;
}

void CDeviceType::AddSupportedDataSetFormat(const _bstr_t& dataSetID, LevelOfSupport levelOfSupport,
                                            const _bstr_t& description)
{
    const CLocation here = "CDeviceType::AddSupportedDataSetFormat";
    const IXMLDOMNodePtr formats = SelectNode(GetElement(here), L".//fdt:DataSetFormats");
    if (!formats)
    {
        GetLogger().Log(LOG_LEVEL_ERROR, {}, here,
                        L"You should call CDeviceType::AddCurrentDataSetFormat first.", {});
        return;
    }

    const IXMLDOMNodePtr supported = CreateElement(formats, L"fdt:Supported");
    CXMLUtilities::SetAttribute(supported, L"dataSetID", dataSetID);
    CXMLUtilities::SetAttribute(supported, L"levelOfSupport", LevelOfSupportToString(levelOfSupport));
    CXMLUtilities::SetAttribute(supported, L"description", description);
    CXMLUtilities::InsertChild(formats, supported, false, false);
    m_dirty = true;
}

void CDeviceType::SetAttribute(const CLocation& here, const wchar_t* name, const _bstr_t& value)
{
    CXMLUtilities::SetAttribute(GetElement(here), name, value);
    m_dirty = true;
}

/*
 * Keeps parameter XML in one DOM document and, for a DTM's own parameters, brings it up to date on
 * request. Init sets the owner and loads the text; GetParameters then runs the Fill steps, which
 * take current values from the owner and its status and replace the matching parts, and returns
 * the result. The owner adds its share last. Without an owner nothing is filled, and the document
 * is just loaded, edited and read. Selections compare prefixed names literally, which shapes how
 * text is loaded and elements are found.
 */
#include "framework/documents/DTMParameterDocument.h"

#include "framework/FF/DTMStatus.h"
#include "framework/documents/DeviceType.h"
#include "framework/dtm/BusInformation.h"
#include "framework/foundation/Conversions.h"
#include "framework/foundation/Guard.h"
#include "framework/foundation/LanguageSupport.h"
#include "framework/foundation/Logger.h"
#include "framework/foundation/OwnPrefixes.h"
#include "framework/foundation/ProcessObjects.h"
#include "framework/foundation/StringUtilities.h"
#include "framework/foundation/XMLDocumentWriter.h"
#include "framework/foundation/XMLLoader.h"
#include "framework/foundation/XMLSelection.h"
#include "framework/foundation/XMLUtilities.h"
#include "platform/com/CallByName.h"

using _com_util::CheckError;

namespace
{
// The tag and dataSetState attributes are present from the start because SetTag and
// SetDataSetState select the attribute itself, and a selection finds nothing where there is none.
// The empty device type is a placeholder that FillDeviceType replaces.
constexpr wchar_t Template[] =
    L"<?xml version='1.0' ?>\n"
    L"<FDT xmlns='x-schema:DTMParameterSchema.xml' xmlns:fdt='x-schema:FDTDataTypesSchema.xml'\n"
    L" fdt:storageState='persistent' fdt:dataSetState='default' >\n"
    L"<fdt:DtmDeviceType>\n"
    L"</fdt:DtmDeviceType>\n"
    L"<DtmDevice fdt:tag=''>\n"
    L"</DtmDevice>\n"
    L"</FDT>\n";

constexpr wchar_t TagSelection[] = L"//FDT/DtmDevice/@fdt:tag";
constexpr wchar_t DataSetStateSelection[] = L"//FDT/@fdt:dataSetState";

// One bit of a channel's flags and the word written for it. The bits are tested one by one, so a
// channel can have several modes.
struct ChannelMode
{
    long flag;
    const wchar_t* word;
};

constexpr ChannelMode ChannelModes[] = {
    {1, L"communication"},
    {2, L"moduleSlot"   },
    {4, L"processValue" },
};

// A document may keep what is removed from it to its own end, and this one lives as long as the DTM. So the
// element moves into a document that ends with it. Null is ignored.
void Discard(IXMLDOMNode* element)
{
    if (!element) return;
    CXMLUtilities::RemoveXMLElement(element);
    // The receiving document is a temporary that is released at the end of this statement, and the
    // element goes with it unless someone still holds a pointer to it.
    CXMLUtilities::InsertChild(CreateDOMDocument(), element, false, false);
}

// Whatever its prefix: the device type is written as the frame application has handed it in.
IXMLDOMNodePtr FindDeviceType(IXMLDOMNode* document)
{
    // A selection by name would need the exact prefix. Here the part up to the last colon is cut
    // off, so fdt:DtmDeviceType is compared as DtmDeviceType, and the first match in document
    // order counts.
    for (const IXMLDOMNodePtr& element : SelectNodes(document, L"//*"))
        if (ToView(CStringUtilities::AfterLast(GetNodeName(element), L":")) == L"DtmDeviceType")
            return element;
    return nullptr;
}

std::vector<IFdtChannelPtr> GetChannels(const IFdtChannelCollectionPtr& collection)
{
    // Of a collection that is not ours we know neither the slot of Count nor the interface of an item.
    _variant_t count;
    CheckError(CallByName(*collection, L"Count", {}, &count));

    std::vector<IFdtChannelPtr> channels;
    // COM collections count from 1: with a Count of 3 the items 1, 2 and 3 are fetched. The
    // conversion to long accepts whichever number type the collection returns and throws if there
    // is no number in it.
    for (long index = 1; index <= static_cast<long>(count); index++)
    {
        IFdtChannelPtr item;
        CheckError(collection->Item(_variant_t(index), &item));
        // The pointer that Item returned is treated as a plain IUnknown and queried again for
        // IFdtChannel. An item that is null or lacks the interface is left out instead of failing
        // the whole list.
        if (const IFdtChannelPtr channel = IUnknownPtr(item)) channels.push_back(channel);
    }
    return channels;
}

// The id is what follows the last slash of the path, so a path such as root/CH1 gives CH1. This is
// the value written as idref.
_bstr_t GetChannelId(IFdtChannel& channel)
{
    _bstr_t path;
    CheckError(channel.GetChannelPath(path.GetAddress()));
    return CStringUtilities::AfterLast(path, L"/");
}

// The writer is taken by value: AddElement moves this copy down to the new leaf while the caller's
// stays at the parent. So the next leaf becomes a sibling, without any EndElement.
void AddLeaf(CXMLDocumentWriter parent, const wchar_t* name, const wchar_t* attribute, const _bstr_t& value)
{
    parent.AddElement(name);
    parent.SetAttribute(attribute, value);
}

void AddChannelInformation(const IChannelConfigurationPtr& channel, CXMLDocumentWriter reference)
{
    // The caller passes an IFdtChannelPtr, and the conversion queries for IChannelConfiguration.
    // Null means that the channel does not offer it, and its reference then keeps the idref alone.
    if (!channel) return;
    long flags = 0;
    CheckError(channel->GetChannelFlags(&flags));
    _bstr_t protocols;
    const HRESULT answer = channel->GetSupportedProtocolsXML(protocols.GetAddress());
    if (answer != ErrorCodeHResult(ErrorNotInitialized)) CheckError(answer);  // that one means: no protocol
    // Without protocols the flags are dropped too, as the modes are written only inside
    // fdt:ChannelInformation.
    if (!protocols.length()) return;

    reference.AddElement(L"fdt:ChannelInformation");
    const IXMLDOMDocument2Ptr list =
        GetXMLLoader().LoadFromString(protocols, true, GetNullNamespaceManager());
    if (const std::vector<IXMLDOMNodePtr> categories = SelectNodes(list, L"//fdt:BusCategory");
        !categories.empty())
    {
        reference.AddElement(L"fdt:BusCategories");
        for (const IXMLDOMNodePtr& category : categories)
            AddLeaf(reference, L"fdt:BusCategory", L"busCategory",
                    CXMLUtilities::GetAttributeValue(category, L".", L"busCategory", false));
        // Steps back up to fdt:ChannelInformation, so that fdt:ChannelModes becomes a sibling of
        // the categories and not their child. It belongs inside the block because without
        // categories the writer has not gone down.
        reference.EndElement();
    }

    reference.AddElement(L"fdt:ChannelModes");
    // Flags of 5 contain 1 and 4, so communication and processValue are written and moduleSlot is
    // not.
    for (const ChannelMode& mode : ChannelModes)
        if (flags & mode.flag) AddLeaf(reference, L"fdt:ChannelMode", L"channelMode", mode.word);
}

IXMLDOMNodePtr AddChannelReferences(IXMLDOMNode* document)
{
    const IXMLDOMNodePtr device = SelectNode(document, L"//DtmDevice");
    if (!device) _com_issue_error(E_POINTER);
    const IXMLDOMNodePtr references =
        CXMLUtilities::CreateNode(device, NODE_ELEMENT, L"fdt:ChannelReferences");
    CXMLUtilities::InsertChild(device, references, false, true);
    return references;
}
}  // namespace

void CDTMParameterDocumentImpl::Init(IParameterDocumentOwner* owner, const _bstr_t& text)
{
    // The owner must be set before the load, because Translate asks for it. The pointer is only
    // borrowed: the owner has to outlive this document's use.
    m_owner = owner;
    LoadTemplate(text.length() ? text : _bstr_t(Template));
}

_bstr_t CDTMParameterDocumentImpl::GetParameters()
{
    const auto get = [&]
    {
        // The values are written into m_document itself, so a later GetXML shows them as well.
        FillTemplate();
        return GetXML();
    };
    return Convert("CDTMParameterDocumentImpl::GetParameters", get);
}

// The state, like the tag, is stored only in the XML. There is no member beside it to keep in
// step, and loading another text replaces it.
void CDTMParameterDocumentImpl::SetDataSetState(long state)
{
    CXMLUtilities::SetNodeValue(m_document, DataSetStateSelection, DataSetStateToString(state));
}

DataSetState CDTMParameterDocumentImpl::GetDataSetState() const
{
    return static_cast<DataSetState>(
        StringToDataSetState(CXMLUtilities::GetNodeValue(m_document, DataSetStateSelection, false)));
}

_bstr_t CDTMParameterDocumentImpl::GetTag() const
{
    return CXMLUtilities::GetNodeValue(m_document, TagSelection, false);
}

void CDTMParameterDocumentImpl::SetTag(const _bstr_t& tag)
{
    CXMLUtilities::SetNodeValue(m_document, TagSelection, tag);
}

_bstr_t CDTMParameterDocumentImpl::GetXML() const
{
    return m_document ? GetXml(m_document) : _bstr_t(L"");
}

void CDTMParameterDocumentImpl::SetBusInformation(const CBusInformation& busInformation)
{
    // The clone is made before the old element is discarded, so a failure here leaves the document
    // as it was.
    const IXMLDOMNodePtr element = busInformation.GetClonedNode();
    Discard(SelectNode(m_document, L"//BusInformation"));
    if (const IXMLDOMNodePtr device = SelectNode(m_document, L"//DtmDevice"))
        CXMLUtilities::InsertChildInOrder(device, element, {L"fdt:ChannelReferences"});
}

void CDTMParameterDocumentImpl::GetBusInformation(CBusInformation& busInformation) const
{
    // The information travels as text, so the result is not tied to this document; a change to it
    // comes back only through SetBusInformation.
    busInformation.Parse(GetXML());
}

void CDTMParameterDocumentImpl::LoadTemplate(const _bstr_t& text)
{
    const auto load = [&]
    {
        m_document = nullptr;
        // The text may come from outside, while selections such as //FDT/@fdt:dataSetState compare
        // prefixes as written. UseOwnPrefixes therefore has to run before parsing.
        m_document = LoadXml(UseOwnPrefixes(text));
        Translate();
    };
    Convert("CDTMParameterDocumentImpl::LoadTemplate", load);
}

void CDTMParameterDocumentImpl::LoadTemplateFromFile(const _bstr_t& path)
{
    const auto load = [&]
    {
        m_document = nullptr;
        m_document = GetXMLLoader().LoadFromFile(path, false, GetNullNamespaceManager());
        Translate();
    };
    Convert("CDTMParameterDocumentImpl::LoadTemplateFromFile", load);
}

bool CDTMParameterDocumentImpl::HasExportedVariables() const
{
    // This asks for the outer element only, so one without a list of variables in it counts as
    // well.
    return SelectNode(m_document, L"/FDT/DtmDevice/ExportedVariables");
}

IXMLDOMNodePtr CDTMParameterDocumentImpl::OpenExportedVariables()
{
    if (const IXMLDOMNodePtr list = SelectNode(m_document, L"//ExportedVariables/fdt:DtmVariables"))
        return list;

    // An ExportedVariables element may be there without the list inside. It is removed first so
    // that the document does not end up with two.
    RemoveExportedVariables();
    const IXMLDOMNodePtr device = SelectNode(m_document, L"/FDT/DtmDevice");
    if (!device)
        throw CBaseException("CDTMParameterDocumentImpl::OpenExportedVariables", ErrorMissingElement,
                             L"DtmDevice");
    // ExportedVariables takes the namespace of DtmDevice, as its name has no prefix that could
    // tell it.
    _bstr_t uri;
    CheckError(device->get_namespaceURI(uri.GetAddress()));

    CXMLDocumentWriter writer(m_document, device);
    writer.AddElementNS(L"ExportedVariables", uri);
    writer.AddElement(L"fdt:DtmVariables");
    writer.SetAttribute(L"name", L"DTM Variables");
    // The writer now stands on the list it has just added, so the caller gets the same kind of
    // element as from the early return above.
    return writer.GetCurrentElement();
}

void CDTMParameterDocumentImpl::RemoveExportedVariables()
{
    Discard(SelectNode(m_document, L"//ExportedVariables"));
}

void CDTMParameterDocumentImpl::SetModifiedInDevice(bool modified)
{
    CXMLUtilities::SetAttributeValue(m_document, L"//FDT", L"fdt:modifiedInDevice",
                                     CConversions::bool_to_bstr(modified));
}

bool CDTMParameterDocumentImpl::GetModifiedInDevice() const
{
    return CConversions::to_bool(
        CXMLUtilities::GetAttributeValue(m_document, L"//FDT", L"fdt:modifiedInDevice", false));
}

void CDTMParameterDocumentImpl::Translate()
{
    if (!m_owner) return;  // braces in the frame's or a child's text are data: a tag may read {FV-101}
    Convert("CDTMParameterDocumentImpl::Translate",
            [&] { CTranslator::TranslateAttributeValues(m_document); });
}

void CDTMParameterDocumentImpl::FillTemplate()
{
    if (!m_owner) return;

    const CLocation here = "CDTMParameterDocumentImpl::FillTemplate";
    GetLogger().Log(LOG_LEVEL_LIBRARY_TRACE, {}, here, {}, {});
    const auto fill = [&]
    {
        // With an owner a missing document is an error. Without one the method has already
        // returned, and GetParameters gives an empty text.
        if (!m_document) throw CBaseException(here, ErrorNotInitialized);
        FillTag();
        FillStorageState();
        FillDataSetState();
        FillDeviceType();
        FillChannels();
        // For older frames the attribute is not touched, so one that came with the loaded text
        // stays.
        if (m_owner->GetStatus().GetFdtVersion() >= FdtVersion_1_2_1) FillModifiedInDevice();
        // This comes last so that the owner sees the filled document and has the final word on
        // anything the steps above have written.
        m_owner->UpdateParameterDocument(*this);
    };
    Convert(here, fill);
}

void CDTMParameterDocumentImpl::FillTag()
{
    Convert("CDTMParameterDocumentImpl::FillTag", [&] { SetTag(m_owner->GetStatus().GetInstanceText()); });
}

void CDTMParameterDocumentImpl::FillStorageState()
{
    const auto fill = [&]
    {
        CXMLUtilities::SetAttributeValue(m_document, L"//FDT", L"fdt:storageState",
                                         m_owner->IsDataSetDirty() ? L"transient" : L"persistent");
    };
    Convert("CDTMParameterDocumentImpl::FillStorageState", fill);
}

void CDTMParameterDocumentImpl::FillDataSetState()
{
    SetDataSetState(m_owner->GetStatus().GetDataSetState());
}

void CDTMParameterDocumentImpl::FillDeviceType()
{
    const auto fill = [&]
    {
        // GetNode throws for a device type without an element. Called before Discard, it leaves
        // the old element in place in that case.
        const IXMLDOMNodePtr current = m_owner->GetDeviceType().GetNode();
        Discard(FindDeviceType(m_document));
        CXMLUtilities::InsertNodeAt(m_document, L"//FDT", current, false, true);
    };
    Convert("CDTMParameterDocumentImpl::FillDeviceType", fill);
}

void CDTMParameterDocumentImpl::FillChannels()
{
    const auto fill = [&]
    {
        // The references are rebuilt from the current channels on every fill; kept ones would pile
        // up and name channels that are gone.
        Discard(SelectNode(m_document, L"//DtmDevice/fdt:ChannelReferences"));
        const bool hasInternalTopology = SelectNode(m_document, L"//InternalTopology");
        IXMLDOMNodePtr references;
        for (const IFdtChannelPtr& channel : GetChannels(m_owner->GetChannelCollection()))
        {
            const _bstr_t id = GetChannelId(*channel);
            // With an internal topology a channel may already be referenced elsewhere in the
            // document, and it gets no second reference. The selection also covers references
            // added earlier in this loop, so a repeated id is written once.
            if (hasInternalTopology &&
                SelectNodeByAttribute(m_document, L"//fdt:ChannelReference", L"idref", id))
                continue;

            // The container is made for the first channel that needs it, so no empty one is
            // written when all are skipped or there are none.
            if (!references) references = AddChannelReferences(m_document);
            // A fresh writer for each channel starts at the container; one kept from the last
            // round would nest this reference inside the previous one.
            CXMLDocumentWriter reference(m_document, references);
            reference.AddElement(L"fdt:ChannelReference");
            reference.SetAttribute(L"idref", id);
            AddChannelInformation(channel, reference);
        }
    };
    Convert("CDTMParameterDocumentImpl::FillChannels", fill);
}

void CDTMParameterDocumentImpl::FillModifiedInDevice()
{
    SetModifiedInDevice(m_owner->GetStatus().IsModifiedInDevice());
}

// Only Init sets an owner. Until then the object can hold a loaded text, but it is neither
// translated nor filled.
std::unique_ptr<CDTMParameterDocument> CreateDTMParameterDocument()
{
    return std::make_unique<CDTMParameterDocumentImpl>();
}

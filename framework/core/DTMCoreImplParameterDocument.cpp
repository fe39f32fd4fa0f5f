#include "framework/core/DTMCoreImpl.h"

#include <optional>

#include "DeviceModel/model/FFDeviceModel.h"
#include "DeviceModel/parameters/Parameters.h"
#include "DeviceModel/parameters/PrimitiveParameter.h"
#include "framework/documents/DTMParameterDocument.h"
#include "framework/foundation/Conversions.h"
#include "framework/foundation/Guard.h"
#include "framework/foundation/LanguageSupport.h"
#include "framework/foundation/StringUtilities.h"
#include "framework/foundation/UINotificationId.h"
#include "framework/foundation/XMLDocumentWriter.h"
#include "framework/foundation/XMLSelection.h"
#include "framework/foundation/XMLUtilities.h"

// The tag and the node address. The frame exchanges them in the parameter document, the project keeps them in
// m_tag and m_busInformation, and an item in both data sets shows each of them to the user.

namespace
{
struct ExportedVariable
{
    const wchar_t* name;
    const wchar_t* dataType;
    const wchar_t* element;
    const wchar_t* attribute;
};

constexpr ExportedVariable TagVariable = {L"Vfd.0.PdTag", L"ascii", L"fdt:StringData", L"string"};
constexpr ExportedVariable AddressVariable = {L"Vfd.0.Address", L"int", L"fdt:NumberData", L"number"};

IXMLDOMNodePtr FindVariable(const CDTMParameterDocument& document, const ExportedVariable& variable)
{
    return SelectNodeByAttribute(document.GetDocument(), L"//fdt:DtmVariable", L"name", variable.name);
}

_bstr_t SelectValueOf(const ExportedVariable& variable)
{
    return _bstr_t(L".//") + variable.element;
}

// In place: the document lives as long as the DTM, and may keep what is removed from it.
void UpdateExportedVariable(CDTMParameterDocument& document, const ExportedVariable& variable,
                            const _bstr_t& value)
{
    if (const IXMLDOMNodePtr existing = FindVariable(document, variable))
        return CXMLUtilities::SetAttributeValue(existing, SelectValueOf(variable), variable.attribute, value);

    CXMLDocumentWriter writer(document.GetDocument(), document.OpenExportedVariables());
    writer.AddElement(L"fdt:DtmVariable");
    writer.SetAttribute(L"name", variable.name);
    writer.AddElement(L"fdt:Value");
    writer.AddElement(L"fdt:Variant");
    writer.SetAttribute(L"dataType", variable.dataType);
    writer.AddElement(variable.element);
    writer.SetAttribute(variable.attribute, value);
}

[[noreturn]] void Refuse(const wchar_t* textKey, const _bstr_t& details = {})
{
    throw CBaseException("CDTMCoreImpl::SynchronizeAddress", GetLanguageText(textKey), details);
}

// However the step fails, the user hears what an address must be.
template <class Step>
auto CheckAddress(Step step)
{
    try
    {
        return step();
    }
    catch (...)
    {
        Refuse(L"ERR_TEXT_ADDRESS_INVALID", CCurrentFailure("CheckAddress").details);
    }
}

// The address stands in three places, and a frame may know only one: the first that differs holds.
std::optional<DWORD> FindNewAddress(const CDTMParameterDocument& document, DWORD present)
{
    CFFBusInfoBuilder offered;
    document.GetBusInformation(offered);

    DWORD exported = present;
    if (const IXMLDOMNodePtr variable = FindVariable(document, AddressVariable))
        exported =
            CConversions::to_uint(CXMLUtilities::GetAttributeValue(variable, SelectValueOf(AddressVariable),
                                                                   AddressVariable.attribute, true),
                                  10);

    for (const DWORD address : {DWORD{offered.GetThisNode()}, DWORD{offered.GetNodeId()}, exported})
        if (address != present) return address;
    return std::nullopt;
}

// Commits this one item: the user's open edits of others stay open.
template <class Set>
void LinkItem(const IParameters& parameters, ParameterID id, CUIManager& userInterfaces, Set set)
{
    CAutoLock lock(*parameters.GetLock());
    for (const DataSetId dataSet : {OfflineDataSet, OnlineDataSet})
    {
        CPrimitiveParameter& item = *parameters.Get(dataSet)->GetPrimitiveParameter(id);
        set(item, dataSet);
        item.GetValueWrapper()->CommitValue();
    }
    lock.Unlock();
    userInterfaces.NotifyAllControls(UINotifyValueChanged, CConversions::ulong_to_bstr(id));
}
}  // namespace

void CDTMCoreImpl::Callback_UpdateParameterDocument(CDTMParameterDocument& document)
{
    m_busInformation.BuildBusInformation(false);
    document.SetBusInformation(m_busInformation);
    UpdateExportedVariable(document, TagVariable, m_tag.GetValue());
    UpdateExportedVariable(document, AddressVariable,
                           CConversions::ulong_to_bstr(m_busInformation.GetThisNode()));
}

bool CDTMCoreImpl::Callback_SetParameterDocument(CDTMParameterDocument& document)
{
    const auto take = [&]
    {
        m_busInformation.BuildBusInformation(false);  // the frame's document comes from such a build
        VerifyCondition(FdtCondition::DtmParameter);  // the frame may have begun the release in its progress

        SynchronizeAddress(document);  // first, as only this can refuse
        return SynchronizePDTag(document) || m_busInformation.IsDirty();
    };
    return Convert("CDTMCoreImpl::Callback_SetParameterDocument", take);
}

// Takes the whole bus information, or throws before anything has changed.
void CDTMCoreImpl::SynchronizeAddress(const CDTMParameterDocument& document)
{
    if (!SelectNode(document.GetDocument(), L"/FDT/DtmDevice/BusInformation"))
        Refuse(L"ERR_TEXT_BUS_INFORMATION_MISSING");

    const DWORD present = m_busInformation.GetThisNode();
    const std::optional<DWORD> address = CheckAddress([&] { return FindNewAddress(document, present); });
    if (!address) return document.GetBusInformation(m_busInformation);

    if (GetStateMachine().IsCommunicationSet()) Refuse(L"ERR_TEXT_ADDRESS_CHANGING_WHILE_ONLINE");
    CheckAddress([&] { m_h1Access.SetDeviceNodeId(*address); });  // refuses what no device can have

    document.GetBusInformation(m_busInformation);
    m_busInformation.SetThisNode(*address);
    m_busInformation.SetNodeId(*address);
    LinkNodeAddressWithDeviceModel(*address);
}

bool CDTMCoreImpl::SynchronizePDTag(const CDTMParameterDocument& document)
{
    const _bstr_t before = m_tag.GetValue();
    const _bstr_t tag = document.GetTag();
    m_tag.SetValue(tag);
    LinkPDTagWithDeviceModel(tag);
    return ToView(tag) != ToView(before);
}

void CDTMCoreImpl::Callback_OnPersistenceEvent(LibraryNotification event)
{
    if (event != LibraryEndImport) return;
    GetPersistenceManager().GetRepository().ClearDirty();
    if (!m_deviceModel) return;  // a Load that has failed ends too
    LinkNodeAddressWithDeviceModel(m_busInformation.GetNodeId());
}

void CDTMCoreImpl::LinkNodeAddressWithDeviceModel(DWORD address)
{
    const auto set = [&](CPrimitiveParameter& item, DataSetId)
    { item.GetValueWrapper()->SetUInt32(address); };
    const auto link = [&]
    {
        CFFDeviceModel& model = GetDeviceModel();
        LinkItem(model.GetParameters(), model.GetNodeAddressParameterId(), GetUIManager(), set);
    };
    Guard("CDTMCoreImpl::LinkNodeAddressWithDeviceModel", link);
}

void CDTMCoreImpl::LinkPDTagWithDeviceModel(const _bstr_t& tag)
{
    const auto set = [&](CPrimitiveParameter& item, DataSetId dataSet)
    {
        // A frame's tag can be one that no device takes. The item must not go on showing the former one.
        _bstr_t reason;
        if (!item.SetFromEngineeringValue(tag, reason)) item.SetFromEngineeringValue(L"", reason);
        const bool isEmpty = !CStringUtilities::TrimRight(item.GetEngineeringValue()).length();
        if (dataSet == OnlineDataSet) item.SetValueValid(!isEmpty);
    };
    const auto link = [&]
    {
        CFFDeviceModel& model = GetDeviceModel();
        LinkItem(model.GetParameters(), model.GetPDTagParameterId(), GetUIManager(), set);
    };
    Guard("CDTMCoreImpl::LinkPDTagWithDeviceModel", link);
}

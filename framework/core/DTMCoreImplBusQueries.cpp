#include "framework/core/DTMCoreImpl.h"

#include <algorithm>

#include "DeviceModel/commands/AutoFFH1AccessRelease.h"
#include "DeviceModel/commands/FFCommunicationService.h"
#include "DeviceModel/commands/ReadList.h"
#include "DeviceModel/model/FFDeviceModel.h"
#include "DeviceModel/parameters/FFValueArray.h"
#include "DeviceModel/parameters/Parameters.h"
#include "DeviceModel/parameters/WriteSingleArrayElementDTMHelper.h"
#include "DeviceModel/services/FFViewService.h"
#include "framework/core/BlockScheduleReader.h"
#include "framework/dtm/UIManager.h"
#include "framework/foundation/Conversions.h"
#include "framework/foundation/Guard.h"
#include "framework/foundation/StringUtilities.h"
#include "framework/foundation/UINotificationId.h"
#include "framework/foundation/XMLLoader.h"
#include "framework/foundation/XMLSelection.h"
#include "framework/foundation/XMLUtilities.h"

namespace
{
// The communication service hands the device's answer to the user interfaces as it came, and fills no result.
constexpr bool Raw = true;

struct ScheduleReceiver
{
    std::wstring_view request;
    UINotificationId notification;
};

constexpr ScheduleReceiver ScheduleReceivers[] = {
    {L"RequestBlockScheduleFromViews",          UINotifyBlockScheduleForViews         },
    {L"RequestBlockScheduleFromIdentification", UINotifyBlockScheduleForIdentification},
};

_bstr_t GetAttribute(IXMLDOMNode* element, const wchar_t* name)  // empty where it is missing
{
    return CXMLUtilities::GetAttributeValue(element, L".", name, false);
}

void HandleSmIdentifyRequest(IFFCommunication& communication)
{
    CSmIdentifyResponse response;
    CSmStandardResponse error;
    communication.SMIdentify(response, error, Raw);
}

void HandleFmsStatusRequest(IFFCommunication& communication, const _bstr_t& vfdTag)
{
    long logicalStatus = 0;
    long physicalStatus = 0;
    CFmsServiceError error;
    communication.FMSStatus(vfdTag, logicalStatus, physicalStatus, error, Raw);
}

void HandleFmsIdentifyRequest(IFFCommunication& communication, const _bstr_t& vfdTag)
{
    _bstr_t vendor, modelName, revision;
    CFmsServiceError error;
    communication.FMSIdentify(vfdTag, vendor, modelName, revision, error, Raw);
}

template <class Reply, class Query>
bool FindTag(IFFCommunication& communication, const Query& query)
{
    Reply reply;
    CSmStandardResponse error;
    return communication.SMFindTag(query, reply, error, Raw);
}

// False when the device was asked in vain.
bool HandleSmQueryRequest(IFFCommunication& communication, const _bstr_t& request)
{
    const IXMLDOMDocument2Ptr document = LoadXml(request);
    if (const IXMLDOMNodePtr device = SelectNode(document, L"//SmQueryPhysicalDevice"))
    {
        const CSmQueryPhysicalDevice query(GetAttribute(device, L"tag"));
        return FindTag<CSmReplyPhysicalDevice>(communication, query);
    }
    if (const IXMLDOMNodePtr vfd = SelectNode(document, L"//SmQueryVFD"))
    {
        const CSmQueryVFD query(GetAttribute(vfd, L"tag"), GetAttribute(vfd, L"vfdtag"));
        return FindTag<CSmReplyVFD>(communication, query);
    }
    if (const IXMLDOMNodePtr block = SelectNode(document, L"//SmQueryFB"))
    {
        std::optional<DWORD> elementId;
        if (const IXMLDOMNodePtr attribute = FindAttribute(block, L"elementID"))
            elementId = CConversions::to_uint(GetNodeValue(attribute), 10);
        return FindTag<CSmReplyFB>(communication, CSmQueryFB(GetAttribute(block, L"tag"), elementId));
    }
    return true;
}

// False when the device was asked in vain.
bool HandleFmsGetOdRequest(IFFCommunication& communication, const _bstr_t& request)
{
    const IXMLDOMDocument2Ptr document = LoadXml(request);
    const IXMLDOMNodePtr query = SelectNode(document, L"/FmsGetOdRequest");
    const _bstr_t vfdTag = GetAttribute(query, L"vfdTag");
    const bool allAttributes = CConversions::to_bool(GetAttribute(query, L"allAttribute"));
    const bool startFlag = CConversions::to_bool(GetAttribute(query, L"bStartFlag"));
    const WORD index = CConversions::to_ushort(GetAttribute(query, L"index"), 10);

    bool moreFollows = false;
    BYTE count = 0;
    _bstr_t descriptions;
    CFmsServiceError error;
    return communication.FMSGetOd(vfdTag, allAttributes, startFlag, GetOdIndexKind::Index, index, moreFollows,
                                  count, descriptions, error, Raw);
}

// As hexadecimal text. Empty where there is no such array or element.
_bstr_t GetArrayElement(const IParameters& parameters, ParameterID arrayId, size_t index)
{
    const CAutoLock lock(*parameters.GetLock());
    const auto* const array =
        dynamic_cast<const CFFValueArray*>(parameters.Get(OnlineDataSet)->GetParameterUnchecked(arrayId));
    return array && index < array->GetElementCount() ? array->GetElementAt(index) : _bstr_t();
}

// The device has it now. Other elements may still be open edits.
void CommitArrayElement(const IParameters& parameters, const CWriteSingleArrayElementDTMHelper& element,
                        const _bstr_t& octets)
{
    const CAutoLock lock(*parameters.GetLock());
    CValueWrapper& array =
        *parameters.Get(OnlineDataSet)->GetPrimitiveParameter(element.GetArrayId())->GetValueWrapper();
    CValueWrapper::Snapshot value = array.TakeSnapshot();
    const std::vector<BYTE> written = CConversions::to_byte_array(octets, false);
    std::ranges::copy(written, value.committed.begin() + element.GetElementIndex() * written.size());
    array.Restore(value);
}

BlockScheduleMap ListBlocks(const CFBAP& application)
{
    BlockScheduleMap blocks;
    for (const auto& [index, block] : application.GetBlocks())
    {
        blocks[index].SetBlockIndex(index);
        blocks[index].SetProfile(block.GetProfile());
    }
    return blocks;
}
}  // namespace

// The caller has found the device accepted and selected the online data set.
bool CDTMCoreImpl::HandleOnlineViewRequest(EditSessionRequestType type, const _bstr_t& data)
{
    IFFCommunication& communication = GetDeviceModel().GetCommunicationService();
    const auto ask = [&](const CLocation& here, auto query)
    {
        if (!GuardResult(here, false, [&] { return query(communication, data); }))
            GetUIManager().NotifyAllControls(UINotifyFFError, L"");
    };
    switch (type)
    {
    case EditSessionRequestType::SMIdentify:
        HandleSmIdentifyRequest(communication);
        return true;
    case EditSessionRequestType::SMFindTag:
        ask("HandleSmQueryRequest", HandleSmQueryRequest);
        return true;
    case EditSessionRequestType::FMSStatus:
        HandleFmsStatusRequest(communication, data);
        return true;
    case EditSessionRequestType::FMSGetOd:
        ask("HandleFmsGetOdRequest", HandleFmsGetOdRequest);
        return true;
    case EditSessionRequestType::FMSIdentify:
        HandleFmsIdentifyRequest(communication, data);
        return true;
    case EditSessionRequestType::ReadView:
        HandleReadViewRequest(data);
        return true;
    case EditSessionRequestType::ReadBusInformation:
        HandleReadBusInformationRequest();
        return true;
    case EditSessionRequestType::WriteArrayElement:
        HandleWriteSingleArrayElementRequest(data);
        return true;
    default:
        return false;
    }
}

void CDTMCoreImpl::HandleReadViewRequest(const _bstr_t& name)
{
    GetDeviceModel().GetViewService().ReadView(name);
}

void CDTMCoreImpl::HandleReadBusInformationRequest()
{
    const bool readsDevice = GetStateMachine().IsCommunicationSet();
    m_busInformation.BuildBusInformation(readsDevice);
    // Also after a build that broke off: it may have got as far as the address.
    if (readsDevice) m_busInformation.SetNodeId(m_busInformation.GetThisNode());
}

void CDTMCoreImpl::HandleWriteSingleArrayElementRequest(const _bstr_t& request)
{
    const CWriteSingleArrayElementDTMHelper element(request);
    const _bstr_t octets =
        GetArrayElement(GetDeviceModel().GetParameters(), element.GetArrayId(), element.GetElementIndex());
    if (!octets.length()) return;

    CFFCommunicationService& communication = GetDeviceModel().GetCommunicationService();
    const CCommandIdentifier command = communication.GetWriteCommandIdentifier(element.GetArrayId());
    const WORD index =
        communication.GetCommandAssembler().GetCommand(command, CommandAccess::Write)->GetObjectIndex();
    const BYTE subIndex = static_cast<BYTE>(element.GetElementIndex() + 1);

    const CLocation here("CDTMCoreImpl::HandleWriteSingleArrayElementRequest");
    CFmsServiceError error;
    const auto write = [&]
    { return m_h1Access.FMSWrite(GetDeviceModel().GetVfdTag(), index, subIndex, octets, error); };
    const auto writeOrThrow = [&]
    {
        if (!CAutoFFH1AccessRelease(m_h1Access).Communicate(here, write))
            throw CBaseException(here, L"Error writing to device.",
                                 error.GetErrorInfo().GetAdditionalDescription());
        CommitArrayElement(GetDeviceModel().GetParameters(), element, octets);
        GetPersistenceManager().SetChanged();
    };
    SetIsCommunicating(true);
    Guard(here, writeOrThrow, GetInstanceText());
    SetIsCommunicating(false);
}

void CDTMCoreImpl::ExecuteManageEditSessionFromOnlineViewDeviceSpecfic(EditSessionRequestType type,
                                                                       const _bstr_t& data)
{
    if (type != EditSessionRequestType::BlockSchedule || !m_settings.showBlockExecution) return;
    if (GetState() != DtmState::Online) return;

    const auto sendSchedule = [&]
    {
        const CScopedDataSet management(GetDeviceModel().GetParameters(), ManagementDataSet);
        CReadList list(GetDeviceModel().GetCommunicationService(), {});
        list.LetRefusalsPass();  // the header asks again every minute
        BlockScheduleMap blocks = ListBlocks(m_capabilities.GetFBAP());
        m_scheduleReader->ReadSchedules(blocks);
        for (const ScheduleReceiver& receiver : ScheduleReceivers)
            if (receiver.request == ToView(data))
                GetUIManager().NotifyAllControls(receiver.notification, BuildBlockScheduleList(blocks));
    };
    Guard("CDTMCoreImpl::ExecuteManageEditSessionFromOnlineViewDeviceSpecfic", sendSchedule,
          GetInstanceText());
}

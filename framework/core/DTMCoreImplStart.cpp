#include "framework/core/DTMCoreImpl.h"

#include "DeviceModel/model/DocumentationService.h"
#include "DeviceModel/parameters/PrimitiveParameter.h"
#include "DeviceModel/parameters/Updater.h"
#include "DeviceModel/services/PersistenceService.h"
#include "DeviceModel/ui/MenuBuilder.h"
#include "DtmSpecific/ids/ParameterIds.h"
#include "DtmSpecific/menus/BlockLevelMenuBuilder.h"
#include "DtmSpecific/model/Qerit500DeviceModel.h"
#include "framework/core/BlockScheduleReader.h"
#include "framework/core/OpenEdits.h"
#include "framework/foundation/FunctionId.h"

namespace
{
// Where the online help tells about a page.
struct HelpTopic
{
    long menuItem;
    long helpContext;
};

constexpr HelpTopic HelpTopics[] = {
    {1005002, 100}, // the root
    {1005003, 101}, // process variables
    {1005009, 117}, // device information
    {1005011, 120}, // simulation
    {1005013, 122}, // review
    {1005014, 103}, // input signal range
    {1005015, 104}, // valve system configuration
    {1005016, 105}, // dynamic characteristics
    {1005017, 106}, // input and output characteristics
    {1005019, 108}, // stick-slip
    {1005020, 109}, // total stroke
    {1005021, 110}, // cycle count
    {1005022, 111}, // travel histogram
    {1005023, 112}, // zero travel error
    {1005024, 113}, // shut-off count
    {1005025, 114}, // maximum travel speed
    {1005026, 115}, // deviation alarm
    {1005027, 116}, // temperature alarm
    {1005029, 119}, // zero and span calibration
    {1005030, 123}, // status of the positioner
    {1005032, 124}, // status of the valve diagnosis
    {1005033, 125}, // alarms of the valve diagnosis
    {1005034, 102}, // automatic setup
};

void BindViewHelpIds(const IMenuBuilder& menus)
{
    for (const HelpTopic& topic : HelpTopics)
        if (IMenuItem* const item = menus.GetMenuItem(topic.menuItem))
            item->SetHelpContextId(topic.helpContext);
}

// The consistency upload reads what has a relation, and the block pages are named after their tags.
void AttachBlockTagUpdaters(const IVirtualMemory& online)
{
    for (ParameterID tag : {Ids::RB::BLOCK_TAG, Ids::AOTB::BLOCK_TAG, Ids::AO::BLOCK_TAG,
                            Ids::PID1::BLOCK_TAG, Ids::PID2::BLOCK_TAG, Ids::DIAG::BLOCK_TAG})
        online.GetPrimitiveParameter(tag)->AddUpdater(std::make_unique<CDummyUpdater>(nullptr, nullptr));
}

void ObserveStates(CStateTracker& states, IStateObserver* observer)
{
    states.RegisterTransitionObserver(DtmState::CommunicationSet, DtmState::Configured, observer);
    states.RegisterTransitionObserver(DtmState::GoingOnline, DtmState::Online, observer);
    states.RegisterTransitionObserver(DtmState::Running, DtmState::Configured, observer);
    states.RegisterStateObserver(DtmState::CommunicationSet, observer);
}
}  // namespace

void CDTMCoreImpl::Callback_Initialize(CDeviceType& deviceType)
{
    m_deviceTypeName = deviceType.GetVerInfo_Name();
    m_branding.SetDeviceTypeName(m_deviceTypeName);
    if (!m_capabilities.Extract(m_branding.GetCFFFilePath(m_deviceTypeName)))
        throw CBaseException("CDTMCoreImpl::Callback_Initialize",
                             L"Common Format File (CFF) cannot be parsed. The DTM cannot be started.", {});
    InitializeDeviceModel();
    ConnectDeviceModel();
    m_tag.SetValue(L"Qerit500");
    LinkNodeAddressWithDeviceModel(NewNodeAddress);

    // The frame may try again after a failure above, and nothing below can be taken back.
    RegisterFunctions();

    // The order is that of the stored data set.
    CPersistenceManager& persistence = GetPersistenceManager();
    persistence.RegisterPersistenceObject(m_tag);
    persistence.RegisterPersistenceObject(m_busInformation);
    persistence.RegisterPersistenceObject(*m_deviceModel->GetPersistenceService().GetPersistenceObject(),
                                          EmptyText::IsFailure);

    ObserveStates(GetStateMachine().GetStateTracker(), this);
    m_deviceModel->GetExportService().CreateChannels(*this, deviceType);
}

// The DTM keeps only a model that has started.
void CDTMCoreImpl::InitializeDeviceModel()
{
    DeleteDeviceModel();
    auto model = std::make_unique<CQerit500DeviceModel>();
    model->InitializeFFDeviceModel(*this, m_h1Access, LayoutSource::Menus, ManagementDataSet, L"",
                                   OnlineControlProgId, m_capabilities);
    model->SetNodeAddressParameterId(Ids::Device::NODE_ID);
    model->SetPDTagParameterId(Ids::Device::PD_TAG);

    IVirtualMemory& online = *model->GetParameters().Get(OnlineDataSet);
    online.GetBufferAdministration()->BeginWorkingCopy();
    const bool showsDeviceAddress = m_settings.useDeviceAddressAsNodeAddress;
    online.GetPrimitiveParameter(Ids::Device::NODE_ID)->SetVisible(!showsDeviceAddress);
    online.GetPrimitiveParameter(Ids::Device::NODE_ID_IN_DEVICE)->SetVisible(showsDeviceAddress);
    AttachBlockTagUpdaters(online);

    model->GetUIService().SetBrandingManager(&m_branding);
    model->GetUIService().SetCustomBuilderValue(NoAgeLimit);
    BindViewHelpIds(*model->GetMenuBuilder());
    model->GetDocumentationService().AddLayoutDocumentation(FunctionUnlistedOnlineUI, OnlineDataSet,
                                                            L"Online UI", L"online section");
    model->GetSynchroniseService().SetSynchronisationCallback(this);
    m_openEdits = std::make_unique<COpenEdits>(*model, GetUIManager());
    m_deviceModel = std::move(model);
}

// The other parts of the DTM learn about the device.
void CDTMCoreImpl::ConnectDeviceModel()
{
    const CSystemManagement& management = m_capabilities.GetSystemManagement();
    m_h1Access.SetVfdKind(m_deviceModel->GetVfdTag(), VfdKind::FunctionBlock);
    m_h1Access.SetVfdKind(management.GetSmVfds().at(ManagementVfdNumber).GetVfdTag(), VfdKind::Management);

    m_busInformation.SetDTMCore(this);
    m_busInformation.SetDeviceModel(&m_deviceModel->GetParameters(), &m_deviceModel->GetMIBCache());
    m_busInformation.SetUIManager(&GetUIManager());
    m_busInformation.SetCffExtractor(&m_capabilities);

    m_blockLevelMenus = std::make_unique<CBlockLevelMenuBuilder>(m_deviceModel->GetUIService());
    const CSmOdDirectory& directory = management.GetSmOdDirectory();
    m_scheduleReader = std::make_unique<CBlockScheduleReader>(m_deviceModel->GetCommunicationService(),
                                                              directory.GetFbScheduleStartingOdIndex(),
                                                              directory.GetNumberOfFbScheduleObjects());
}

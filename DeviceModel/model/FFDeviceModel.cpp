/*
 * Sets up the model of a fieldbus device and creates the services that belong to it.
 * Initialisation checks the capabilities, keeps their address and the VFD tag, then passes control
 * to the base class and finally adds the MIB cache. The Callback_ methods supply the fieldbus
 * kinds of service, and the typed getters cast back to those kinds, so creators and getters have
 * to change together. The tables come from the pure virtual callbacks of the derived class.
 */
#include "DeviceModel/model/FFDeviceModel.h"

#include "DeviceModel/capabilities/CffExtractor.h"
#include "DeviceModel/commands/FFIdentificationService.h"
#include "DeviceModel/management/FFMIBCache.h"
#include "DeviceModel/methods/MethodEnvironment.h"
#include "DeviceModel/services/FFViewService.h"
#include "DeviceModel/ui/FFParameterDescriptionBuilder.h"
#include "DeviceModel/ui/UIService.h"
#include "framework/dtm/base/DTMBase.h"
#include "framework/foundation/LanguageSupport.h"

namespace
{
// Later code relies on this check: the VFD tag is fetched with at(), and FindResourceBlock takes
// the last block without asking whether there is one.
void CheckCapabilities(const CCffExtractor& capabilities)
{
    const auto require = [](bool isThere, const wchar_t* missing)
    {
        if (isThere) return;
        throw CBaseException("CFFDeviceModel::InitializeFFDeviceModel",
                             GetLanguageText(L"ERROR_INCOMPLETE_CAPABILITIES_FILE"), missing);
    };
    const CSystemManagement::SmVfds& vfds = capabilities.GetSystemManagement().GetSmVfds();
    require(vfds.contains(ManagementVfdNumber), L"No [SM VFD 1]");
    require(vfds.contains(FunctionBlockVfdNumber), L"No [SM VFD 2]");
    require(!capabilities.GetFBAP().GetBlocks().empty(), L"No block");
}
}  // namespace

// Constructor and destructor are defined here because the header only declares CFFViewService and
// CFFMIBCache, and a unique_ptr needs the complete type to delete its object.
CFFDeviceModel::CFFDeviceModel() = default;
CFFDeviceModel::~CFFDeviceModel() = default;

void CFFDeviceModel::InitializeFFDeviceModel(CDTMBase& dtmBase, CFFH1AccessSynchron& h1Access,
                                             LayoutSource layouts, DataSetId mibDataSet,
                                             const _bstr_t& offlineSubscriber,
                                             const _bstr_t& onlineSubscriber,
                                             const CCffExtractor& capabilities)
{
    // The DTM stands in for several of the interfaces at once. This object is local, but the
    // overload below makes its own copy, so only the objects it points to must live on.
    const CBaseLibraryInterfaces interfaces(&dtmBase, &dtmBase.GetUIManager(), &dtmBase.GetDeviceType(),
                                            &dtmBase, &dtmBase.GetFunctionManager(), &dtmBase,
                                            &dtmBase.GetPersistenceManager());
    InitializeFFDeviceModel(CFFBaseLibraryInterfaces(&h1Access, interfaces), layouts, mibDataSet,
                            offlineSubscriber, onlineSubscriber, capabilities);
}

void CFFDeviceModel::InitializeFFDeviceModel(const CFFBaseLibraryInterfaces& interfaces, LayoutSource layouts,
                                             DataSetId mibDataSet, const _bstr_t& offlineSubscriber,
                                             const _bstr_t& onlineSubscriber,
                                             const CCffExtractor& capabilities)
{
    CheckCapabilities(capabilities);
    // Capabilities and tag are in place before the base class takes over in Initialize, because
    // Callback_CreateIdentificationService needs both.
    m_capabilities = &capabilities;
    m_vfdTag = capabilities.GetSystemManagement().GetSmVfds().at(FunctionBlockVfdNumber).GetVfdTag();

    // The object handed over has to be a CFFBaseLibraryInterfaces, not the plain base type, since
    // GetFFH1Access casts back to it.
    Initialize(std::make_unique<CFFBaseLibraryInterfaces>(interfaces), layouts, offlineSubscriber,
               onlineSubscriber);

    // The cache is built on the communication service and so comes after Initialize. Until then
    // GetMIBCache must not be called, as it dereferences an empty pointer.
    m_mibCache = std::make_unique<CFFMIBCache>(GetCommonServices(), GetCommunicationService());
    GetParameters().Register(m_mibCache->GetStore(), mibDataSet);
}

CFFCommunicationService& CFFDeviceModel::GetCommunicationService()
{
    // The cast is unchecked. It holds because Callback_CreateCommunicationService makes this type;
    // an override in a derived class has to do the same.
    return static_cast<CFFCommunicationService&>(CDeviceModelBase::GetCommunicationService());
}

CFFExportService& CFFDeviceModel::GetExportService()
{
    // This cast depends in the same way on Callback_CreateExportService.
    return static_cast<CFFExportService&>(CDeviceModelBase::GetExportService());
}

CFFH1AccessSynchron& CFFDeviceModel::GetFFH1Access() const
{
    return *static_cast<const CFFBaseLibraryInterfaces&>(GetBaseLibraryInterfaces()).GetFFH1Access();
}

const CPermanentBlock& CFFDeviceModel::FindResourceBlock() const
{
    const CFBAP::Blocks& blocks = m_capabilities->GetFBAP().GetBlocks();
    // The first resource block in the order of the container wins. The loop binds by reference
    // because the method returns a reference to the block itself, which lives in the capabilities;
    // a copy would be gone on return.
    for (const auto& [index, block] : blocks)
        if (block.GetBlockType() == CffResourceBlock) return block;
    return blocks.rbegin()->second;
}

std::unique_ptr<CCommunicationService> CFFDeviceModel::Callback_CreateCommunicationService()
{
    const CBaseLibraryInterfaces& interfaces = GetBaseLibraryInterfaces();
    auto service = std::make_unique<CFFCommunicationService>(GetParameters(), interfaces.GetDTMBase(),
                                                             GetCommonServices(), interfaces.GetUIManager());
    service->SetBaseLibraryInterfaces(interfaces);
    // The view service refers to the object, not to the unique_ptr, so it stays valid when the
    // pointer is returned. It must exist before Callback_InitializeViews, which can reach it
    // through GetViewService. The base class receives the communication service only on return, so
    // the views cannot count on GetCommunicationService yet.
    m_viewService = std::make_unique<CFFViewService>(*service);
    Callback_InitializeViews();
    return service;
}

std::unique_ptr<IIdentificationService> CFFDeviceModel::Callback_CreateIdentificationService()
{
    auto service = std::make_unique<CFFIdentificationService>(
        GetFFH1Access(), FindResourceBlock().GetBlockIndex(), GetCommonServices());
    service->SetVfdTag(m_vfdTag);
    return service;
}

std::unique_ptr<CMethodEnvironment> CFFDeviceModel::Callback_CreateMethodEnvironment()
{
    // A method works on its own copy of the parameters. The operations argument is ignored and
    // null is passed on, so filling a copy does not make the names known again. The lambda holds
    // this, so the environment must not use it after the model is gone.
    const auto fillMethodCopy = [this](IVirtualMemory& store, IOperations*)
    { Callback_InitializeParameters(store, nullptr); };
    return std::make_unique<CFFMethodEnvironment>(GetBaseLibraryInterfaces(), GetParameters(),
                                                  GetCommunicationService(), GetCommonServices(),
                                                  &GetIdentificationService(), fillMethodCopy);
}

std::unique_ptr<CExportServiceBase> CFFDeviceModel::Callback_CreateExportService()
{
    return std::make_unique<CFFExportService>(GetCommonServices(), GetParameters(), &GetAuditService());
}

void CFFDeviceModel::Callback_CreateCustomParameterDescriptionBuilder()
{
    GetUIService().SetCustomParameterDescriptionBuilder(
        std::make_unique<CFFParameterDescriptionBuilder>(GetParameters().GetCurrent()));
}

void CFFDeviceModel::Callback_RunInitializers()
{
    // Both data sets get the same table, but only the first call passes the common services, so
    // the names are made known once.
    Callback_InitializeParameters(*GetParameters().Get(OnlineDataSet), &GetCommonServices());
    Callback_InitializeParameters(*GetParameters().Get(OfflineDataSet), nullptr);
    Callback_InitializeCommands();
    // Without a menu builder the menu table is left out and the rest still runs.
    if (IMenuBuilder* const builder = GetMenuBuilder()) Callback_InitializeMenus(*builder);
    Callback_InitializeServices();
}

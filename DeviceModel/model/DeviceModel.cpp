#include "DeviceModel/model/DeviceModel.h"

#include "DeviceModel/capabilities/DirectoryHelper.h"
#include "DeviceModel/commands/FFIdentificationService.h"
#include "DeviceModel/methods/MethodEnvironment.h"
#include "DeviceModel/methods/Operations.h"
#include "DeviceModel/model/DocumentationService.h"
#include "DeviceModel/model/ExportService.h"
#include "DeviceModel/services/AuditService.h"
#include "DeviceModel/services/DownloadService.h"
#include "DeviceModel/services/ObserveService.h"
#include "DeviceModel/services/OnlineConsistencyService.h"
#include "DeviceModel/services/PersistenceService.h"
#include "DeviceModel/services/SynchroniseService.h"
#include "DeviceModel/services/UploadService.h"
#include "DeviceModel/ui/LayoutFileService.h"
#include "DeviceModel/ui/MenuBuilder.h"
#include "framework/foundation/DTMNotification.h"
#include "framework/foundation/Guard.h"
#include "framework/foundation/LanguageSupport.h"

namespace
{
// Takes the place of an identification service that could not be made.
class CNoIdentificationService : public IIdentificationService
{
public:
    bool IsExpectedDeviceTypeConnected() override { return false; }
    _bstr_t GetIdentificationErrorText() const override { return GetLanguageText(L"ERROR_IDENTIFICATION"); }
};
}  // namespace

CDeviceModelBase::CDeviceModelBase() = default;

CDeviceModelBase::~CDeviceModelBase()
{
    Guard("CDeviceModelBase::~CDeviceModelBase",
          [this] { m_commonServices.GetLogger()->LogInfo(L"Shutting down Device Model ...", {}); });
}

IMenuBuilder* CDeviceModelBase::GetMenuBuilder()
{
    return dynamic_cast<IMenuBuilder*>(m_uiService.get());
}

void CDeviceModelBase::LogInfo(const wchar_t* message)
{
    GetCommonServices().GetLogger()->LogInfo(message, {});
}

template <class Step>
void CDeviceModelBase::RunAndReport(const CLocation& here, const wchar_t* failure, const wchar_t* textKey,
                                    Step step)
{
    try
    {
        Convert(here, step);
    }
    catch (const CBaseException& error)
    {
        GetCommonServices().GetLogger()->Log(SeverityError, failure, error.GetDescription());
        m_interfaces->GetDTMBase()->SignalError(GetLanguageText(textKey));
        throw;
    }
}

void CDeviceModelBase::Initialize(std::unique_ptr<CBaseLibraryInterfaces> interfaces, LayoutSource layouts,
                                  const _bstr_t& offlineSubscriber, const _bstr_t& onlineSubscriber)
{
    const auto build = [&]
    {
        LogInfo(L"Initializing Device Model!");
        CreateCore(offlineSubscriber, onlineSubscriber);
        m_communication = Callback_CreateCommunicationService();
        LogInfo(L"Communication is up and running!");
        CreateIdentificationService();
        CreateFDTServices();
        RunAndReport("CDeviceModelBase::CreateOperations", L"Could not create operations",
                     L"ERROR_CREATING_OPERATIONS", [this] { CreateOperations(); });
        RunAndReport("CDeviceModelBase::CreateExportService", L"Could not create Export Service",
                     L"ERROR_CREATING_EXPORT_SERVICE", [this] { m_export = Callback_CreateExportService(); });
        CreateUIService(layouts);
        Callback_RunInitializers();
        m_offline->RunAllUpdaters(GetMenuBuilder());
        m_online->RunAllUpdaters(GetMenuBuilder());
        m_offline->BeginWorkingCopy();
        m_onlineConsistency =
            std::make_unique<COnlineConsistencyService>(*m_communication, m_parameters, *m_interfaces);
        LogInfo(L"Device Model is up and running!");
    };
    m_interfaces = std::move(interfaces);
    RunAndReport("CDeviceModelBase::Initialize", L"Could not create Device Model",
                 L"ERROR_CREATING_DEVICE_MODEL", build);
}

void CDeviceModelBase::CreateCore(const _bstr_t& offlineSubscriber, const _bstr_t& onlineSubscriber)
{
    const auto create = [this](DataSetId id, const wchar_t* name, const _bstr_t& subscriber)
    {
        auto dataSet =
            std::make_unique<CVirtualMemory>(nullptr, &GetCommonServices(), name, id == OnlineDataSet);
        dataSet->SetNotificationSink(m_interfaces->GetUIManager());
        dataSet->AddSubscriber(subscriber);
        m_parameters.Register(dataSet.get(), id);
        return dataSet;
    };
    m_online = create(OnlineDataSet, L"OnlineParameters", onlineSubscriber);
    LogInfo(L"Diagnosis Parameters are up and running!");
    m_offline = create(OfflineDataSet, L"OfflineParameters", offlineSubscriber);
    LogInfo(L"Configuration Parameters are up and running!");
    m_parameters.Select(OnlineDataSet);
}

void CDeviceModelBase::CreateIdentificationService()
{
    m_identification = Callback_CreateIdentificationService();
    if (m_identification)
        LogInfo(L"Identification Service is up and running!");
    else
        m_identification = std::make_unique<CNoIdentificationService>();
}

void CDeviceModelBase::CreateFDTServices()
{
    ICommonServices& common = GetCommonServices();
    IDTMNotification& dtmBase = *m_interfaces->GetDTMBase();

    m_audit = std::make_unique<CAuditService>(common, dtmBase);
    m_audit->StartService();

    const CUpDownLoadEnvironment environment(*m_communication, m_parameters, common, dtmBase,
                                             m_identification.get(), *m_interfaces->GetDTMStatus(),
                                             *m_interfaces->GetPersistenceManager(), *m_audit,
                                             *m_interfaces->GetContainerServices());
    m_upload = std::make_unique<CUploadService>(environment);
    m_download = std::make_unique<CDownloadService>(environment);
    m_synchronise = std::make_unique<CSynchroniseService>(environment);

    m_observe =
        std::make_unique<CObserveService>(CObserveEnvironment(m_parameters, *m_interfaces->GetUIManager()));
    m_documentation =
        std::make_unique<CDocumentationService>(common, m_parameters, *m_interfaces, *m_communication);
    m_persistence = std::make_unique<CPersistenceService>(common, m_parameters,
                                                          m_communication->GetCommandSelector(), dtmBase);
    LogInfo(L"FDT Services are up and running!");
}

void CDeviceModelBase::CreateOperations()
{
    m_methodEnvironment = Callback_CreateMethodEnvironment();
    m_operations = std::make_unique<COperations>(*m_methodEnvironment);
    m_methodEnvironment->SetOperations(m_operations.get());
    Callback_InitializeMethods();
    m_communication->SetOperations(m_operations.get());
    LogInfo(L"Method Layer is up and ready!");
}

void CDeviceModelBase::CreateUIService(LayoutSource layouts)
{
    const UIEnvironment environment{&m_parameters, &GetCommonServices(), m_audit.get(),
                                    m_interfaces->GetDTMBase(), m_operations.get()};
    if (layouts == LayoutSource::Menus)
        m_uiService = std::make_unique<CMenuBuilder>(environment);
    else
        m_uiService = std::make_unique<CUIService>(environment, CDirectoryHelper::GetModuleDirectory() +
                                                                    Callback_GetLayoutFileName());
    Callback_CreateCustomParameterDescriptionBuilder();
    LogInfo(L"UI Service is up and running!");

    m_documentation->SetUIService(m_uiService.get());
    m_methodEnvironment->SetUIService(m_uiService.get());
}

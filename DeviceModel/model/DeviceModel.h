#pragma once

#include <memory>

#include "DeviceModel/commands/DeviceModelServices.h"
#include "DeviceModel/parameters/Parameters.h"

class CBaseLibraryInterfaces;
class CCommunicationService;
class CDocumentationService;
class CExportServiceBase;
class CLocation;
class CMethodEnvironment;
class CSynchroniseService;
class IAuditService;
class IDownloadService;
class IIdentificationService;
class IMenuBuilder;
class IObserveService;
class IOnlineConsistencyService;
class IOperations;
class IPersistenceService;
class IUIService;
class IUploadService;

// The data sets of a device and the services that work on them. Before the model has started, only the
// registry and the common services exist. Any thread may ask.
class IDeviceModel
{
public:
    virtual ~IDeviceModel() = default;
    virtual CParameters& GetParameters() = 0;
    virtual CCommunicationService& GetCommunicationService() = 0;
    virtual IUIService& GetUIService() = 0;
    virtual IUploadService& GetUploadService() = 0;
    virtual IObserveService& GetObserveService() = 0;
    virtual IDownloadService& GetDownloadService() = 0;
    virtual CSynchroniseService& GetSynchroniseService() = 0;
    virtual CDocumentationService& GetDocumentationService() = 0;
    virtual IAuditService& GetAuditService() = 0;
    virtual IIdentificationService& GetIdentificationService() = 0;
    virtual IPersistenceService& GetPersistenceService() = 0;
    virtual CExportServiceBase& GetExportService() = 0;
    virtual IOperations& GetOperations() = 0;
    virtual IOnlineConsistencyService& GetOnlineConsistencyService() = 0;
    virtual ICommonServices& GetCommonServices() = 0;
};

// Where the UI service has its layouts from.
enum class LayoutSource
{
    File,
    Menus,
};

// Owns all of that, and builds it in one fixed order. What depends on the bus or the device comes from hooks.
class CDeviceModelBase : public IDeviceModel
{
public:
    CDeviceModelBase();
    CDeviceModelBase(const CDeviceModelBase&) = delete;
    CDeviceModelBase& operator=(const CDeviceModelBase&) = delete;
    ~CDeviceModelBase() override;

    CParameters& GetParameters() override { return m_parameters; }
    CCommunicationService& GetCommunicationService() override { return *m_communication; }
    IUIService& GetUIService() override { return *m_uiService; }
    IUploadService& GetUploadService() override { return *m_upload; }
    IObserveService& GetObserveService() override { return *m_observe; }
    IDownloadService& GetDownloadService() override { return *m_download; }
    CSynchroniseService& GetSynchroniseService() override { return *m_synchronise; }
    CDocumentationService& GetDocumentationService() override { return *m_documentation; }
    IAuditService& GetAuditService() override { return *m_audit; }
    IIdentificationService& GetIdentificationService() override { return *m_identification; }
    IPersistenceService& GetPersistenceService() override { return *m_persistence; }
    CExportServiceBase& GetExportService() override { return *m_export; }
    IOperations& GetOperations() override { return *m_operations; }
    IOnlineConsistencyService& GetOnlineConsistencyService() override { return *m_onlineConsistency; }
    ICommonServices& GetCommonServices() override { return m_commonServices; }

    IMenuBuilder* GetMenuBuilder();  // the UI service; null when its layouts stand in a file
    CMethodEnvironment& GetMethodEnvironment() { return *m_methodEnvironment; }

protected:
    // Once. A failure is logged, shown by the frame application and thrown; the model is of no use then. The
    // subscribers are the user interfaces that hear of changes in the two data sets.
    void Initialize(std::unique_ptr<CBaseLibraryInterfaces> interfaces, LayoutSource layouts,
                    const _bstr_t& offlineSubscriber, const _bstr_t& onlineSubscriber);

    const CBaseLibraryInterfaces& GetBaseLibraryInterfaces() const { return *m_interfaces; }

    // In the order in which they are called.
    virtual std::unique_ptr<CCommunicationService> Callback_CreateCommunicationService() = 0;
    // Without one every device is a wrong one.
    virtual std::unique_ptr<IIdentificationService> Callback_CreateIdentificationService() = 0;
    virtual std::unique_ptr<CMethodEnvironment> Callback_CreateMethodEnvironment() = 0;
    virtual void Callback_InitializeMethods() = 0;
    virtual std::unique_ptr<CExportServiceBase> Callback_CreateExportService() = 0;
    virtual _bstr_t Callback_GetLayoutFileName() const { return {}; }  // beside the DTM library
    virtual void Callback_CreateCustomParameterDescriptionBuilder() = 0;
    virtual void Callback_RunInitializers() = 0;

private:
    void CreateCore(const _bstr_t& offlineSubscriber, const _bstr_t& onlineSubscriber);
    void CreateIdentificationService();
    void CreateFDTServices();
    void CreateOperations();
    void CreateUIService(LayoutSource layouts);
    void LogInfo(const wchar_t* message);
    template <class Step>
    void RunAndReport(const CLocation& here, const wchar_t* failure, const wchar_t* textKey, Step step);

    // They end from the last to the first: the common services serve all others to their end.
    CCommonServices m_commonServices;
    std::unique_ptr<CBaseLibraryInterfaces> m_interfaces;
    CParameters m_parameters;
    std::unique_ptr<CVirtualMemory> m_online;
    std::unique_ptr<CVirtualMemory> m_offline;
    std::unique_ptr<CCommunicationService> m_communication;
    std::unique_ptr<IIdentificationService> m_identification;
    std::unique_ptr<IAuditService> m_audit;
    std::unique_ptr<IUploadService> m_upload;
    std::unique_ptr<IDownloadService> m_download;
    std::unique_ptr<CSynchroniseService> m_synchronise;
    std::unique_ptr<IObserveService> m_observe;
    std::unique_ptr<CDocumentationService> m_documentation;
    std::unique_ptr<IPersistenceService> m_persistence;
    std::unique_ptr<CMethodEnvironment> m_methodEnvironment;
    std::unique_ptr<IOperations> m_operations;
    std::unique_ptr<CExportServiceBase> m_export;
    std::unique_ptr<IUIService> m_uiService;
    std::unique_ptr<IOnlineConsistencyService> m_onlineConsistency;
};

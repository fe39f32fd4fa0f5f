#pragma once

class CDeviceType;
class CFFH1AccessSynchron;
class CFunctionManager;
class IContainerServices;
class IDataSetPublisher;
class IDTMNotification;
class IDTMStatus;
class INotificationSink;

// The objects of the DTM that the device model and its services use. They outlive it.
class CBaseLibraryInterfaces
{
public:
    CBaseLibraryInterfaces(IDTMNotification* dtmBase, INotificationSink* uiManager, CDeviceType* deviceType,
                           IContainerServices* containerServices, CFunctionManager* functionManager,
                           IDTMStatus* dtmStatus, IDataSetPublisher* persistenceManager)
        : m_dtmBase(dtmBase), m_uiManager(uiManager), m_deviceType(deviceType),
          m_containerServices(containerServices), m_functionManager(functionManager), m_dtmStatus(dtmStatus),
          m_persistenceManager(persistenceManager)
    {
    }
    virtual ~CBaseLibraryInterfaces() = default;

    IDTMNotification* GetDTMBase() const { return m_dtmBase; }
    INotificationSink* GetUIManager() const { return m_uiManager; }
    CDeviceType* GetDeviceType() const { return m_deviceType; }
    IContainerServices* GetContainerServices() const { return m_containerServices; }
    CFunctionManager* GetFunctionManager() const { return m_functionManager; }
    IDTMStatus* GetDTMStatus() const { return m_dtmStatus; }
    IDataSetPublisher* GetPersistenceManager() const { return m_persistenceManager; }

private:
    IDTMNotification* const m_dtmBase;
    INotificationSink* const m_uiManager;
    CDeviceType* const m_deviceType;
    IContainerServices* const m_containerServices;
    CFunctionManager* const m_functionManager;
    IDTMStatus* const m_dtmStatus;
    IDataSetPublisher* const m_persistenceManager;
};

// Those of an FF device.
class CFFBaseLibraryInterfaces : public CBaseLibraryInterfaces
{
public:
    CFFBaseLibraryInterfaces(CFFH1AccessSynchron* h1Access, const CBaseLibraryInterfaces& others)
        : CBaseLibraryInterfaces(others), m_h1Access(h1Access)
    {
    }

    CFFH1AccessSynchron* GetFFH1Access() const { return m_h1Access; }

private:
    CFFH1AccessSynchron* const m_h1Access;
};

#pragma once

class CCommunicationService;
class IAuditService;
class ICommonServices;
class IContainerServices;
class IDataSetPublisher;
class IDTMNotification;
class IDTMStatus;
class IIdentificationService;
class IParameters;

// What the services need that move data sets between project and device. All of it outlives them.
class CUpDownLoadEnvironment
{
public:
    // Without an identification service every device is a wrong one.
    CUpDownLoadEnvironment(CCommunicationService& communicationService, const IParameters& parameters,
                           ICommonServices& commonServices, IDTMNotification& dtmBase,
                           IIdentificationService* identificationService, IDTMStatus& dtmStatus,
                           IDataSetPublisher& persistenceManager, IAuditService& auditService,
                           IContainerServices& containerServices)
        : m_communicationService(communicationService), m_parameters(parameters),
          m_commonServices(commonServices), m_dtmBase(dtmBase),
          m_identificationService(identificationService), m_dtmStatus(dtmStatus),
          m_persistenceManager(persistenceManager), m_auditService(auditService),
          m_containerServices(containerServices)
    {
    }

    CCommunicationService& GetCommunicationService() const { return m_communicationService; }
    const IParameters& GetParameters() const { return m_parameters; }
    ICommonServices& GetCommonServices() const { return m_commonServices; }
    IDTMNotification& GetDTMBase() const { return m_dtmBase; }
    IIdentificationService* GetIdentificationService() const { return m_identificationService; }
    IDTMStatus& GetDTMStatus() const { return m_dtmStatus; }
    IDataSetPublisher& GetPersistenceManager() const { return m_persistenceManager; }
    IAuditService& GetAuditService() const { return m_auditService; }
    IContainerServices& GetContainerServices() const { return m_containerServices; }

private:
    CCommunicationService& m_communicationService;
    const IParameters& m_parameters;
    ICommonServices& m_commonServices;
    IDTMNotification& m_dtmBase;
    IIdentificationService* m_identificationService;
    IDTMStatus& m_dtmStatus;
    IDataSetPublisher& m_persistenceManager;
    IAuditService& m_auditService;
    IContainerServices& m_containerServices;
};

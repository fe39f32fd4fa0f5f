/*
 * Bundles the services that methods and their built-ins need, so that one reference is enough to
 * reach them. Those known at the start come through the constructor; the method store, operations,
 * UI service and another clock are set later. The getters hand out what is stored at the moment of
 * the call, without any locking, so the setters belong before the methods that rely on them run.
 */
#pragma once

#include <functional>

#include "DeviceModel/commands/BaseLibraryInterfaces.h"
#include "DeviceModel/commands/FFCommunicationService.h"
#include "DeviceModel/methods/MethodClock.h"
#include "DeviceModel/parameters/CommonServices.h"
#include "DeviceModel/parameters/Parameters.h"

class CMethodStore;
class IIdentificationService;
class IOperations;
class IUIService;

// Creates all parameters of the device in an empty store, in the layout of the data sets.
using CreateParameters = std::function<void(IVirtualMemory& store, IOperations* operations)>;

// What methods and their built-ins reach of the device model. It owns none of these services.
class CMethodEnvironment
{
public:
    // Keeps references to the services and, by value, only the function that creates the
    // parameters; the services have to outlive the environment.
    CMethodEnvironment(const CBaseLibraryInterfaces& interfaces, IParameters& parameters,
                       CCommunicationService& communication, ICommonServices& commonServices,
                       IIdentificationService* identification, CreateParameters createParameters);
    // A copied m_clock would still point to the system clock inside the first environment.
    CMethodEnvironment(const CMethodEnvironment&) = delete;
    CMethodEnvironment& operator=(const CMethodEnvironment&) = delete;
    virtual ~CMethodEnvironment() = default;

    const CBaseLibraryInterfaces& GetBaseLibraryInterfaces() const { return m_interfaces; }
    // Dereferenced without a test, so the interfaces must hold a UI manager before a method sends
    // a page or finishes.
    INotificationSink& GetUIManager() const { return *m_interfaces.GetUIManager(); }
    IParameters& GetParameters() const { return m_parameters; }
    CCommunicationService& GetCommunicationService() const { return m_communication; }
    ICommonServices& GetCommonServices() const { return m_commonServices; }
    IDeviceModelLogger& GetLogger() const { return *m_commonServices.GetLogger(); }
    IIdentificationService* GetIdentificationService() const { return m_identification; }
    // Passes on the operations as they are now, which is null until SetOperations has been called;
    // the creating function has to cope with that.
    void FillMethodCopy(IVirtualMemory& store) const { m_createParameters(store, m_operations); }

    // These come into being after the environment.
    CMethodStore& GetMethodStore() const;  // throws while there is none
    // Setting null makes GetMethodStore throw again.
    void SetMethodStore(CMethodStore* store) { m_methodStore = store; }
    IOperations* GetOperations() const { return m_operations; }
    void SetOperations(IOperations* operations) { m_operations = operations; }
    IUIService* GetUIService() const { return m_uiService; }
    void SetUIService(IUIService* service) { m_uiService = service; }

    IMethodClock& GetClock() const { return *m_clock; }  // the system's until another one is set
    // Keeps the address only, so the clock must live as long as methods can wait on it.
    void SetClock(IMethodClock& clock) { m_clock = &clock; }

private:
    const CBaseLibraryInterfaces& m_interfaces;
    IParameters& m_parameters;
    CCommunicationService& m_communication;
    ICommonServices& m_commonServices;
    IIdentificationService* const m_identification;
    const CreateParameters m_createParameters;
    CMethodStore* m_methodStore = nullptr;
    IOperations* m_operations = nullptr;
    IUIService* m_uiService = nullptr;
    CSystemClock m_systemClock;
    IMethodClock* m_clock = &m_systemClock;
};

// That of an FF device.
class CFFMethodEnvironment : public CMethodEnvironment
{
public:
    // Demands the FF communication service at compile time, but the base class keeps it as a
    // CCommunicationService, and GetCommunicationService returns it as that.
    CFFMethodEnvironment(const CBaseLibraryInterfaces& interfaces, IParameters& parameters,
                         CFFCommunicationService& communication, ICommonServices& commonServices,
                         IIdentificationService* identification, CreateParameters createParameters)
        : CMethodEnvironment(interfaces, parameters, communication, commonServices, identification,
                             std::move(createParameters))
    {
    }
};

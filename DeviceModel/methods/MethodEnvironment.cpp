/*
 * Stores the services that methods use and gives out the method store, the one service whose
 * absence is reported by an exception.
 */
#include "DeviceModel/methods/MethodEnvironment.h"

#include <stdexcept>

CMethodEnvironment::CMethodEnvironment(const CBaseLibraryInterfaces& interfaces, IParameters& parameters,
                                       CCommunicationService& communication, ICommonServices& commonServices,
                                       IIdentificationService* identification,
                                       CreateParameters createParameters)
    : m_interfaces(interfaces), m_parameters(parameters), m_communication(communication),
      m_commonServices(commonServices), m_identification(identification),
      m_createParameters(std::move(createParameters))
{
}

CMethodStore& CMethodEnvironment::GetMethodStore() const
{
    // The store is set after construction, so a method that asks too early gets this exception
    // instead of a null reference.
    if (!m_methodStore) throw std::runtime_error("No Method Store available");
    return *m_methodStore;
}

#pragma once

#include "DeviceModel/services/CommunicationServiceInitializerBase.h"

class IDeviceModel;

// Tells the identification service which device it is to find.
class CDeviceModelServicesInitializer : public IInitializer
{
public:
    explicit CDeviceModelServicesInitializer(IDeviceModel& model) : m_model(model) {}
    void Initialize() override;

private:
    IDeviceModel& m_model;
};

// The positioner has no fixed lists: who starts a transfer says what it moves.
class CCommunicationServiceInitializer : public CCommunicationServiceInitializerBase
{
public:
    using CCommunicationServiceInitializerBase::CCommunicationServiceInitializerBase;
};

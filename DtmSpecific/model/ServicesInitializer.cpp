#include "DtmSpecific/model/ServicesInitializer.h"

#include "DeviceModel/commands/FFIdentificationService.h"
#include "DeviceModel/model/DeviceModel.h"
#include "DtmSpecific/blocks/DeviceIdentity.h"

void CDeviceModelServicesInitializer::Initialize()
{
    if (auto* const service = dynamic_cast<CFFIdentificationService*>(&m_model.GetIdentificationService()))
        service->SetExpectedIdentity({.manufacturerId = ManufacturerId, .deviceType = DeviceType, .deviceRevision = 2, .ddRevision = 1});
}

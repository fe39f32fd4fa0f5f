/*
 * Gives the expected identity to the identification service if that is an FF one, and leaves
 * another kind alone.
 */
#include "DtmSpecific/model/ServicesInitializer.h"

#include "DeviceModel/model/DeviceModel.h"
#include "DtmSpecific/blocks/DeviceIdentity.h"

void CDeviceModelServicesInitializer::Initialize()
{
    if (auto* const service = dynamic_cast<CFFIdentificationService*>(&m_model.GetIdentificationService()))
        service->SetExpectedIdentity(ExpectedIdentity);
}

#pragma once

#include "DeviceModel/commands/FFIdentificationService.h"

class CCommunicationService;
class IDeviceModel;
class IParameters;

// Accepts a device with the expected FF identity and software of revision 2.1 or higher. It connects if need
// be.
class CQerit500IdentificationService : public CFFIdentificationService
{
public:
    CQerit500IdentificationService(IDeviceModel& model, CFFH1AccessSynchron& h1Access,
                                   WORD resourceBlockIndex, ICommonServices& commonServices);

    bool IsExpectedDeviceTypeConnected() override;

private:
    bool EnsureDeviceConnection();  // false: another thread keeps the access
    bool ReadIdentificationData();
    bool CompareDeviceIdentificationInformation();

    const IParameters& m_parameters;
    CCommunicationService& m_communication;
};

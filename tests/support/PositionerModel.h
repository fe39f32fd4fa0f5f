#pragma once

#include "DtmSpecific/blocks/ParameterInitializer.h"
#include "DtmSpecific/commands/FFCommandInitializer.h"
#include "framework/foundation/LanguageSupport.h"
#include "framework/foundation/ProcessObjects.h"
#include "tests/support/DeviceConnection.h"

// The connection with all parameters and commands of the positioner, and the texts for the user.
class CPositionerModel : public CDeviceConnection
{
public:
    CPositionerModel()
    {
        GetLanguageSupport().SetLanguageFromFile(L"NLS\\Language.xml", L"1033", false);
        CParameterInitializerCustom(&online, &services, nullptr).Initialize();
        CParameterInitializerCustom(&offline, nullptr, nullptr).Initialize();
        CFFCommandInitializerCustom(communication.GetCommandAssembler(), communication.GetCommandSelector(),
                                    L"FB_VFD")
            .Initialize();
    }
};

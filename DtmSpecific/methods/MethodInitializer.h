#pragma once

#include "DeviceModel/commands/InitializerBases.h"

// Puts the methods of the device into the method store of the environment.
class CMethodInitializer : public CMethodInitializerBase
{
public:
    using CMethodInitializerBase::CMethodInitializerBase;
    void Initialize() override;  // a failure is logged; what was registered before it stays

private:
    void RegisterMethods() const;
};

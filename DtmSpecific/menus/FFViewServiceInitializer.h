#pragma once

#include "DeviceModel/services/FFViewServiceInitializerBase.h"

// Declares the views of the device.
class CFFViewServiceInitializer : public CFFViewServiceInitializerBase
{
public:
    using CFFViewServiceInitializerBase::CFFViewServiceInitializerBase;
    void Initialize() override;  // a failure is logged; what was declared before it stays

private:
    void DeclareViews() const;
};

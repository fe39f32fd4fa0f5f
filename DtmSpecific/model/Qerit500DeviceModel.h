#pragma once

#include "DeviceModel/model/FFDeviceModel.h"

// The model of the positioner: its tables and its own identity check. It does not start with parameters that
// lack the stored layout.
class CQerit500DeviceModel : public CFFDeviceModel
{
protected:
    std::unique_ptr<IIdentificationService> Callback_CreateIdentificationService() override;
    void Callback_InitializeViews() override;
    void Callback_InitializeMethods() override;
    void Callback_InitializeParameters(IVirtualMemory& store, ICommonServices* commonServices) override;
    void Callback_InitializeCommands() override;
    void Callback_InitializeMenus(IMenuBuilder& builder) override;
    void Callback_InitializeServices() override;
};

#pragma once

#include "DeviceModel/parameters/Initializer.h"

class IMenuBuilder;

// Defines the menus of the device.
class CMenuInitializerBase : public IInitializer
{
public:
    explicit CMenuInitializerBase(IMenuBuilder& builder) : m_builder(builder) {}

protected:
    IMenuBuilder& m_builder;
};

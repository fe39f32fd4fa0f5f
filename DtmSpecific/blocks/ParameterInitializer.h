#pragma once

#include "DtmSpecific/blocks/BlockTable.h"

// Creates all parameters of the device in an empty store.
class CParameterInitializer : public CTableInitializer
{
public:
    using CTableInitializer::CTableInitializer;
    void Initialize() override;
};

using CParameterInitializerCustom = CParameterInitializer;  // the name that the device model knows

// False when a table has failed: stored data sets would be read and written at the wrong places.
bool HasStoredLayout(const IVirtualMemory& store);

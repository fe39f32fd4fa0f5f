#pragma once

#include "DeviceModel/commands/FFIdentificationService.h"
#include "DeviceModel/parameters/ParameterData.h"
#include "Product.h"

// The device that this DTM accepts. CMakeLists.txt has the registered numbers.
constexpr FFDeviceIdentity ExpectedIdentity = DEVICE_IDENTITY;

constexpr DWORD ManufacturerId = ExpectedIdentity.manufacturerId;
constexpr CLiteral ManufacturerKey = MANUFACTURER_KEY;  // of the maker's name

// The major number in two octets, the minor one, and a third that does not count.
constexpr DWORD OldestSoftware = 0x0002'01'00;

constexpr WORD ResourceBlockIndex = 1000;  // its first object

#pragma once

#include "DeviceModel/parameters/ParameterData.h"

// Who made the positioner and which device it is, as registered with the fieldbus. Placeholders: enter the registered
// numbers before the DTM meets a real device.
constexpr DWORD ManufacturerId = 0x7E0500;  // 24 bits
constexpr WORD DeviceType = 0x0500;

constexpr CLiteral ManufacturerKey = L"mfr_id_7E0500";  // of the maker's name; ends with the id

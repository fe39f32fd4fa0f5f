#pragma once

#include "platform/interfaces/FdtInterfaces.h"

// The collection in which the frame application finds a DTM's channels. The satellite library, which comes
// with some frames, has a class for it; where that is not installed we bring our own.

inline constexpr CLSID CLSID_ChannelDictionary = {
    0x1F876E6A, 0x6836, 0x4A46, {0xA7, 0x25, 0x71, 0xC7, 0xCC, 0x9E, 0x87, 0x72}
};

IFdtChannelCollectionPtr CreateSatelliteChannelCollection();  // null when the class is not registered
IFdtChannelCollectionPtr CreateBuiltInChannelCollection();    // also an IChannelDictionaryAdmin

// Lets the satellite library register itself, if it lies in the system's folder or beside this module.
bool RegisterSatelliteLibrary(HMODULE module);

#pragma once

#include "DeviceModel/parameters/ParameterTypes.h"

// A request to the communication service.
struct CCommunicationEvent
{
    long kind = 0;  // 0 reads the parameter, 1 writes it
    ParameterID parameterId = 0;
    _bstr_t text = {};
    _bstr_t secondText = {};
};

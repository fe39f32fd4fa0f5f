#pragma once

#include "platform/com/Com.h"

// What the DTM asks of the frame application. The DTM base implements it; calls come from any thread.
class IContainerServices
{
public:
    virtual ~IContainerServices() = default;
    virtual _bstr_t UserDialog(const _bstr_t& message) = 0;  // documents; empty when it could not be shown
};

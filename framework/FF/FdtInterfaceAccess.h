#pragma once

#include "platform/interfaces/FdtInterfaces.h"

// Interfaces of the frame application, valid for the calling thread. The DTM base implements it in the same
// object as IDTMStatus.
class IFdtInterfaceAccess
{
public:
    virtual ~IFdtInterfaceAccess() = default;
    virtual IFdtCommunicationPtr GetCommunication() const = 0;  // the parent's; null while none is set
};

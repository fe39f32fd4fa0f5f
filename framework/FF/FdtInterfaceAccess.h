#pragma once

#include "platform/interfaces/FdtInterfaces.h"

// Interfaces of the frame application, valid for the calling thread; null where it has set or offers none.
// The DTM base implements it in the same object as IDTMStatus.
class IFdtInterfaceAccess
{
public:
    virtual ~IFdtInterfaceAccess() = default;
    virtual IFdtCommunicationPtr GetCommunication() const = 0;  // the parent's
    virtual IFdtContainerPtr GetContainer() const = 0;
    virtual IDtmEventsPtr GetDtmEvents() const = 0;
    virtual IDtmEvents2Ptr GetDtmEvents2() const = 0;
    virtual IFrameScanEventsPtr GetScanEvents() const = 0;
    virtual IDtmAuditTrailEventsPtr GetAuditTrailEvents() const = 0;
};

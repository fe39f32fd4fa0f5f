#pragma once

#include "platform/com/Com.h"

// Queues notifications for the open user interfaces. No call waits for the delivery. Data sets notify while
// they are locked: whoever holds a lock that these operations need must not pump messages, call out or use a
// data set.
class INotificationSink
{
public:
    virtual ~INotificationSink() = default;
    virtual void NotifyControl(const _bstr_t& name, long id, const _bstr_t& text) = 0;
    virtual void NotifyAllControls(long id, const _bstr_t& text) = 0;
};

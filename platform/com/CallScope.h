#pragma once

#include "platform/com/FloatingPoint.h"

#include <memory>

// A window message, or a COM call into an object of ours. During one the frame may end the very objects that
// are at work. Those live until the outermost one on this thread is over.
class CCallScope
{
public:
    CCallScope();
    ~CCallScope();
    CCallScope(const CCallScope&) = delete;
    CCallScope& operator=(const CCallScope&) = delete;

private:
    const CUsualFloatingPoint m_floatingPoint;  // also while the objects end
};

// Outside of a call the object is deleted at once.
void KeepForCall(std::shared_ptr<void> object);

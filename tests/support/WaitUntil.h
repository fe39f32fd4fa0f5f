#pragma once

#include "platform/com/Com.h"

// For a change that no event announces. Serves no COM calls; the test's time limit ends a wait in vain.
template <class Condition>
void WaitUntil(Condition condition)
{
    while (!condition()) Sleep(1);
}

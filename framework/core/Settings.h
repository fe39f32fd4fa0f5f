#pragma once

#include "platform/com/Com.h"

// What XML\DTMSettings.xml says, with the values that hold without it. Times are milliseconds.
struct DTMSettings
{
    _bstr_t logLevel;
    _bstr_t logFileName;
    _bstr_t truncateLog;

    DWORD cyclicParameterReading = 10000;
    bool dispatchMessageOnWaitForResponse = true;
    DWORD identificationCycle = 30000;
    DWORD nodeAddressCycle = 30000;
    DWORD deviceStatusCycle = 10000;
    DWORD deviceConditionCycle = 60000;
    DWORD connectTimeout = 30000;
    DWORD transactionTimeout = 30000;
    DWORD disconnectTimeout = 30000;
    bool showFunctionsForTesting = false;
    bool useDeviceAddressAsNodeAddress = false;
    bool showBlockExecution = false;
};

// A failure is logged and ends the reading: the keys before it stay read, the others keep their values.
void ReadLoggerSettings(const _bstr_t& path, DTMSettings& settings);
void ReadSettings(const _bstr_t& path, DTMSettings& settings);  // all other keys

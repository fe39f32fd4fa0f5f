/*
 * Passes messages of the device model on to the log of the process, and logs its own creation and
 * end.
 */
#include "DeviceModel/commands/DeviceModelServices.h"

#include "framework/foundation/Guard.h"
#include "framework/foundation/Logger.h"
#include "framework/foundation/ProcessObjects.h"

CDeviceModelLogger::CDeviceModelLogger()
{
    LogInfo(L"Device Model Logger created.", {});
}

CDeviceModelLogger::~CDeviceModelLogger()
{
    // An exception that left the destructor would end the process.
    Guard("CDeviceModelLogger::~CDeviceModelLogger",
          [this] { LogInfo(L"Device Model Logger terminated.", {}); });
}

void CDeviceModelLogger::Log(long severity, const _bstr_t& message, const _bstr_t& details)
{
    // A severity outside the known range is logged as trace.
    const long level =
        severity >= SeverityError && severity <= SeverityInfo ? LOG_LEVEL_ERROR + severity : LOG_LEVEL_TRACE;
    GetLogger().Log(level, L">>DeviceModel<<", CLocation(_bstr_t()), message, details);
}

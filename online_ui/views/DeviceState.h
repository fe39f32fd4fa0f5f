#pragma once

#include <optional>

#include "platform/com/Com.h"

// What the header's two icons say. Nothing is concluded from a value that is not known.

// The positioner's own verdict, the gravest first.
enum class DeviceStatus
{
    Failure,
    FunctionCheck,
    OutOfSpecification,
    MaintenanceRequired,
    Good,
    Unknown,
};

// Whether its blocks do their work.
enum class DeviceCondition
{
    Failed,
    Restricted,
    Normal,  // nothing is known against it
};

DeviceStatus MapStatusBits(DWORD measurementStatus);
DeviceStatus MapExtendedStatusBits(DWORD valveDiagnosisStatus);
DeviceStatus GetDeviceStatus(std::optional<DWORD> measurementStatus,
                             std::optional<DWORD> valveDiagnosisStatus);

struct BlockFaults
{
    bool resourceOutOfService = false;
    bool resourceError = false;
    bool transducerOutOfService = false;
    bool transducerError = false;
    bool diagnosticsOutOfService = false;
    bool diagnosticsError = false;
    bool outputNotScheduled = false;
    bool diagnosticsNotScheduled = false;
};

// Without block execution neither the schedule nor the diagnostics block counts.
DeviceCondition GetDeviceCondition(const BlockFaults& faults, bool withBlockExecution);

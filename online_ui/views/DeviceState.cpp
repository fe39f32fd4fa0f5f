/*
 * Reduces raw status words and block faults to one verdict for each of the two icons. The tests
 * run from the gravest down and the first match decides. The functions depend on their arguments
 * alone.
 */
#include "online_ui/views/DeviceState.h"

namespace
{
// Builds a mask from bit numbers: Bits<9, 15> is 0x200 | 0x8000, that is 0x8200.
template <int... Number>
constexpr DWORD Bits = ((1ul << Number) | ...);

constexpr DWORD FailureBits = Bits<0, 1, 2, 7>;
constexpr DWORD FunctionCheckBits = Bits<8, 12, 13, 20, 21, 22>;
constexpr DWORD OutOfSpecificationBits = Bits<9, 15>;
constexpr DWORD ValveAlarmBits = Bits<0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11>;
}  // namespace

DeviceStatus MapStatusBits(DWORD measurementStatus)
{
    // A word of 0x0201 has bits 0 and 9 set and reads as Failure; bits in no mask are ignored.
    if (measurementStatus & FailureBits) return DeviceStatus::Failure;
    if (measurementStatus & FunctionCheckBits) return DeviceStatus::FunctionCheck;
    if (measurementStatus & OutOfSpecificationBits) return DeviceStatus::OutOfSpecification;
    return DeviceStatus::Good;
}

DeviceStatus MapExtendedStatusBits(DWORD valveDiagnosisStatus)
{
    return valveDiagnosisStatus & ValveAlarmBits ? DeviceStatus::MaintenanceRequired : DeviceStatus::Good;
}

DeviceStatus GetDeviceStatus(std::optional<DWORD> measurementStatus,
                             std::optional<DWORD> valveDiagnosisStatus)
{
    if (!measurementStatus) return DeviceStatus::Unknown;
    if (const DeviceStatus status = MapStatusBits(*measurementStatus); status != DeviceStatus::Good)
        return status;
    // Good needs both words: a measurement status of 0 without the valve's word is still Unknown.
    return valveDiagnosisStatus ? MapExtendedStatusBits(*valveDiagnosisStatus) : DeviceStatus::Unknown;
}

DeviceCondition GetDeviceCondition(const BlockFaults& faults, bool withBlockExecution)
{
    if (faults.resourceOutOfService || faults.resourceError || faults.transducerError)
        return DeviceCondition::Failed;
    if (withBlockExecution && faults.outputNotScheduled) return DeviceCondition::Failed;
    // An error of the transducer block has already returned Failed; being out of service alone
    // only restricts.
    if (faults.transducerOutOfService) return DeviceCondition::Restricted;

    const bool diagnosticsFail =
        faults.diagnosticsNotScheduled || faults.diagnosticsError || faults.diagnosticsOutOfService;
    return withBlockExecution && diagnosticsFail ? DeviceCondition::Restricted : DeviceCondition::Normal;
}

#pragma once

#include "DeviceModel/parameters/ParameterTypes.h"

// The id of every method. They share one space with the ids of the parameters.
namespace MethodIds
{
// Procedures: the user starts them with a button.
constexpr ParameterID AutomaticSetup = 0x01004E20;
constexpr ParameterID AngleAdjustment = 0x01004E22;
constexpr ParameterID InputSignalTest = 0x01004E25;
constexpr ParameterID DriveSignalTest = 0x01004E26;
constexpr ParameterID ManualAdjustment = 0x01004E27;
constexpr ParameterID ClearStickSlipCount = 0x02004E21;
constexpr ParameterID ClearTravelHistogram = 0x02004E28;
constexpr ParameterID ClearTravelSpeeds = 0x02004E36;

// Actions before or after the read of a parameter.
constexpr ParameterID ComputeTravelRatios = 0x02004E29;
constexpr ParameterID SplitMeasurementStatus = 0x02030E42;
constexpr ParameterID ReadSoftwareRevision = 0x02030E43;

// Actions after the write of a parameter.
constexpr ParameterID TransducerTargetWritten = 0x02030E44;
constexpr ParameterID TransducerTarget2Written = 0x02030E45;
constexpr ParameterID TransducerTargetBitsWritten = 0x02030E46;
constexpr ParameterID DiagnosticsTargetWritten = 0x02030E47;
constexpr ParameterID DiagnosticsTargetBitsWritten = 0x02030E48;
constexpr ParameterID TransducerTagWritten = 0x02030E49;
constexpr ParameterID OutputTagWritten = 0x02030E4A;
constexpr ParameterID Pid1TagWritten = 0x02030E4B;
constexpr ParameterID Pid2TagWritten = 0x02030E4C;
constexpr ParameterID ResourceTagWritten = 0x02030E4D;
constexpr ParameterID DiagnosticsTagWritten = 0x02030E4E;
}  // namespace MethodIds

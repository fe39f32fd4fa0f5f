#pragma once

#include "framework/foundation/ValueType.h"

// The few parameters that the control itself names. All others it learns from the DTM's documents.
namespace KnownParameters
{
struct Block
{
    constexpr explicit Block(ParameterID block)
        : targetMode(block + 0x10506F), actualMode(block + 0x105070), error(block + 0x106000)
    {
    }

    ParameterID targetMode;
    ParameterID actualMode;
    ParameterID error;
};

inline constexpr Block Transducer(0x01000000);
inline constexpr Block Diagnostics(0x02000000);
inline constexpr Block Resource(0x03000000);
inline constexpr Block Pid1(0x04000000);
inline constexpr Block AnalogOutput(0x05000000);
inline constexpr Block Pid2(0x06000000);

constexpr ParameterID HeaderTransducerMode = 0x01105077;  // its target mode, with the header's choices
constexpr ParameterID MeasurementStatus = 0x02122000;
constexpr ParameterID ValveDiagnosisStatus = 0x0215B000;
constexpr ParameterID NodeAddress = 0x07000000;  // as the project has it
constexpr ParameterID PDTag = 0x07000001;
constexpr ParameterID NodeAddressInDevice = 0x07000006;

constexpr DWORD ModeOutOfService = 1;  // a value of a target or actual mode
}  // namespace KnownParameters

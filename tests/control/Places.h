#pragma once

#include "bench/positioner/ObjectDictionary.h"

// Where the tests work: pages by their path in the tree, fields by their label, and the objects behind them.
namespace Places
{
constexpr wchar_t ProcessValues[] = L"Valve positioner/Process values";
constexpr wchar_t Tuning[] = L"Valve positioner/Device/Tuning";
constexpr wchar_t Cutoffs[] = L"Valve positioner/Device/Cutoffs and characteristic";
constexpr wchar_t Information[] = L"Valve positioner/Device/Device information";
constexpr wchar_t StrokeTests[] = L"Valve positioner/Device/Stroke tests";
constexpr wchar_t StickSlip[] = L"Valve positioner/Diagnostics/Diagnostics setup/Stick-slip";
constexpr wchar_t ShutOff[] = L"Valve positioner/Diagnostics/Diagnostics setup/Shut-off count";
constexpr wchar_t BlockOverview[] = L"Block Level UI";
constexpr wchar_t ResourceBlock[] = L"Block Level UI/RESOURCE (RB)";
constexpr wchar_t DiagnosticsBlock[] = L"Block Level UI/DIAGNOSTICS (DIAG)";
constexpr wchar_t OutputBlock[] = L"Block Level UI/FV-2107/AO (AO)";

constexpr wchar_t TransducerMode[] = L"Transducer target";  // in the header
constexpr wchar_t ClearCount[] = L"Clear count";            // starts the procedure of the stick-slip page

// On the shut-off page; both can be written in every mode.
constexpr wchar_t Count[] = L"Shut-off count";        // holds 112
constexpr wchar_t Limit[] = L"Shut-off count limit";  // holds 50000, and takes up to 100000
constexpr Bench::Item LimitObject = {1530};
constexpr char LimitOf70000[] = "1530 00011170";
constexpr char CountOf7[] = "1529 00000007";

constexpr Bench::Item TemperatureObject = {1135};
constexpr Bench::Item ReportedAddress = {334, 4};
constexpr Bench::Item DeviceTypeObject = {1011};
constexpr unsigned OtherDeviceType = 0x0501;

constexpr long English = 1033;
constexpr long Latin = 1142;  // which nobody will list
}  // namespace Places

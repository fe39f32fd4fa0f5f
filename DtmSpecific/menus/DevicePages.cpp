/*
 * Holds the pages of the device user interface as constant tables: arrays of rows, a list that
 * arranges the pages as a tree, and a separate page for printing. Two getters hand these out;
 * nothing is computed at run time. A parameter can stand on several pages, as a plain row on one
 * and read-only on another. Review gathers the values of many pages but has its own copy of their
 * rows, so a row added elsewhere must be added there too if it is to be reviewed and printed.
 */
#include "DtmSpecific/ids/ParameterIds.h"
#include "DtmSpecific/menus/MenuTable.h"

using namespace Ids;

namespace MenuTables
{
namespace
{
// clang-format off
constexpr Row ProcessValues[] = {
    Caption(L"{FinalValueCaption}", L"{FinalPositionValueHelp}"),
    ReadOnly(AOTB::FINAL_VALUE_STATUS),
    ReadOnly(AOTB::FINAL_VALUE_VALUE),
    Caption(L"{FinalPositionValueCaption}", L"{InputSignalHelp}"),
    Parameter(AOTB::FINAL_POSITION_VALUE_STATUS),
    Parameter(AOTB::FINAL_POSITION_VALUE_VALUE),
    Gap,
    ReadOnly(AOTB::EPM_DUTY),
    Parameter(AOTB::TEMP),
};

// A page with nothing but a button, which starts a procedure. Buttons go by the name of the method
// as a string, not by the constants in MethodIds.h, so renaming a constant there does not change
// them.
constexpr Row AutomaticSetup[] = {
    Button(L"AOTB__METHOD__autosetup_method"),
};

// The upper end of the range comes before the lower one, then the unit and the decimals. Review
// shows the same four rows in the same order, but read-only.
constexpr Row SetPointRange[] = {
    Parameter(AOTB::FINAL_VALUE_RANGE_EU_100),
    Parameter(AOTB::FINAL_VALUE_RANGE_EU_0),
    Parameter(AOTB::FINAL_VALUE_RANGE_UNITS_INDEX),
    Parameter(AOTB::FINAL_VALUE_RANGE_DECIMAL),
};

// Review has these three without the gaps and as ReadOnlyOnScreen, a kind of row that it otherwise
// uses just for the final position value and its status.
constexpr Row DirectionsOfAction[] = {
    Parameter(AOTB::ACTUATOR_ACTION),
    Gap,
    Parameter(AOTB::VALVE_ACTION),
    Gap,
    Parameter(AOTB::POSITIONER_ACTION),
};

// These nine rows come back in Review in the same order, all of them read-only, so a change of the
// order here should be made there as well.
constexpr Row Tuning[] = {
    Parameter(AOTB::ACTUATOR_SIZE),
    Parameter(AOTB::PACKING_TYPE),
    Parameter(AOTB::P),
    Parameter(AOTB::I),
    Parameter(AOTB::D),
    Parameter(AOTB::GE),
    Parameter(AOTB::GP),
    Parameter(AOTB::GI),
    Parameter(AOTB::GD),
};

// Two columns: the cut-off limits, the choice of the characteristic and the 16 inputs come before
// NextColumn, the 16 outputs after it. Both lists run from 1 to 16, so IN5 and OUT5 are each the
// fifth of their list; keep them equal in length and order. The two captions are plain text,
// unlike the names in braces on other pages.
constexpr Row Characteristic[] = {
    Caption(L"Travel Cut Off"),
    NewRow,
    Parameter(AOTB::FINAL_VALUE_CUTOFF_HI),
    NewRow,
    Parameter(AOTB::FINAL_VALUE_CUTOFF_LO),
    NewRow,
    Caption(L"Valve Characterization"),
    NewRow,
    Parameter(AOTB::FLOW_CHARACTERISTIC),
    NewRow,
    Parameter(AOTB::IN1),
    Parameter(AOTB::IN2),
    Parameter(AOTB::IN3),
    Parameter(AOTB::IN4),
    Parameter(AOTB::IN5),
    Parameter(AOTB::IN6),
    Parameter(AOTB::IN7),
    Parameter(AOTB::IN8),
    Parameter(AOTB::IN9),
    Parameter(AOTB::IN10),
    Parameter(AOTB::IN11),
    Parameter(AOTB::IN12),
    Parameter(AOTB::IN13),
    Parameter(AOTB::IN14),
    Parameter(AOTB::IN15),
    Parameter(AOTB::IN16),
    NextColumn,
    Parameter(AOTB::OUT1),
    Parameter(AOTB::OUT2),
    Parameter(AOTB::OUT3),
    Parameter(AOTB::OUT4),
    Parameter(AOTB::OUT5),
    Parameter(AOTB::OUT6),
    Parameter(AOTB::OUT7),
    Parameter(AOTB::OUT8),
    Parameter(AOTB::OUT9),
    Parameter(AOTB::OUT10),
    Parameter(AOTB::OUT11),
    Parameter(AOTB::OUT12),
    Parameter(AOTB::OUT13),
    Parameter(AOTB::OUT14),
    Parameter(AOTB::OUT15),
    Parameter(AOTB::OUT16),
};

// Mixes identification from the device and the resource block with two entries of the transducer
// block. Review starts with the same thirteen parameters; the first eleven are plain rows in both
// places, while the calibration date and the scratch pad are plain here and read-only there.
constexpr Row DeviceInformation[] = {
    Parameter(Device::PD_TAG),
    Parameter(Device::NODE_ID_IN_DEVICE),
    Parameter(Device::NODE_ID),
    Parameter(Device::DEVICE_ID),
    Parameter(RB::MANUFAC_ID),
    Parameter(RB::DEV_TYPE),
    Parameter(RB::HARD_TYPES),
    Parameter(RB::DEV_REV),
    Parameter(RB::DD_REV),
    Parameter(RB::ITK_VER),
    Parameter(RB::SOFTWARE_REV_STRING),
    Parameter(AOTB::XD_CAL_DATE),
    Parameter(AOTB::SCRATCH_PAD),
};

// The buttons of two procedures, which MethodIds.h lists as AngleAdjustment and ManualAdjustment.
// With no parameter on it, the page adds nothing to Review, which has no buttons.
constexpr Row Calibration[] = {
    Button(L"AOTB__METHOD__angle_adjust_method"),
    Button(L"AOTB__METHOD__manual_adjust_method"),
};

// Likewise two buttons without any values, for the procedures listed as InputSignalTest and
// DriveSignalTest.
constexpr Row StrokeTests[] = {
    Button(L"AOTB__METHOD__dmy_input_sig_method"),
    Button(L"AOTB__METHOD__dmy_drive_sig_method"),
};

// Also the page that is printed.
constexpr Row Review[] = {
    Parameter(Device::PD_TAG),
    Parameter(Device::NODE_ID_IN_DEVICE),
    Parameter(Device::NODE_ID),
    Parameter(Device::DEVICE_ID),
    Parameter(RB::MANUFAC_ID),
    Parameter(RB::DEV_TYPE),
    Parameter(RB::HARD_TYPES),
    Parameter(RB::DEV_REV),
    Parameter(RB::DD_REV),
    Parameter(RB::ITK_VER),
    Parameter(RB::SOFTWARE_REV_STRING),
    ReadOnly(AOTB::XD_CAL_DATE),
    ReadOnly(AOTB::SCRATCH_PAD),
    Gap,
    ReadOnly(AOTB::FINAL_VALUE_RANGE_EU_100),
    ReadOnly(AOTB::FINAL_VALUE_RANGE_EU_0),
    ReadOnly(AOTB::FINAL_VALUE_RANGE_UNITS_INDEX),
    ReadOnly(AOTB::FINAL_VALUE_RANGE_DECIMAL),
    Gap,
    ReadOnlyOnScreen(AOTB::ACTUATOR_ACTION),
    ReadOnlyOnScreen(AOTB::VALVE_ACTION),
    ReadOnlyOnScreen(AOTB::POSITIONER_ACTION),
    ReadOnly(AOTB::ACTUATOR_SIZE),
    ReadOnly(AOTB::PACKING_TYPE),
    ReadOnly(AOTB::P),
    ReadOnly(AOTB::I),
    ReadOnly(AOTB::D),
    ReadOnly(AOTB::GE),
    ReadOnly(AOTB::GP),
    ReadOnly(AOTB::GI),
    ReadOnly(AOTB::GD),
    Gap,
    ReadOnly(AOTB::FINAL_VALUE_CUTOFF_HI),
    NewRow,
    ReadOnly(AOTB::FINAL_VALUE_CUTOFF_LO),
    NewRow,
    ReadOnly(AOTB::FLOW_CHARACTERISTIC),
    NewRow,
    ReadOnly(AOTB::IN1),
    ReadOnly(AOTB::IN2),
    ReadOnly(AOTB::IN3),
    ReadOnly(AOTB::IN4),
    ReadOnly(AOTB::IN5),
    ReadOnly(AOTB::IN6),
    ReadOnly(AOTB::IN7),
    ReadOnly(AOTB::IN8),
    ReadOnly(AOTB::IN9),
    ReadOnly(AOTB::IN10),
    ReadOnly(AOTB::IN11),
    ReadOnly(AOTB::IN12),
    ReadOnly(AOTB::IN13),
    ReadOnly(AOTB::IN14),
    ReadOnly(AOTB::IN15),
    ReadOnly(AOTB::IN16),
    NextColumn,
    ReadOnly(AOTB::OUT1),
    ReadOnly(AOTB::OUT2),
    ReadOnly(AOTB::OUT3),
    ReadOnly(AOTB::OUT4),
    ReadOnly(AOTB::OUT5),
    ReadOnly(AOTB::OUT6),
    ReadOnly(AOTB::OUT7),
    ReadOnly(AOTB::OUT8),
    ReadOnly(AOTB::OUT9),
    ReadOnly(AOTB::OUT10),
    ReadOnly(AOTB::OUT11),
    ReadOnly(AOTB::OUT12),
    ReadOnly(AOTB::OUT13),
    ReadOnly(AOTB::OUT14),
    ReadOnly(AOTB::OUT15),
    ReadOnly(AOTB::OUT16),
    NewRow,
    Gap,
    ReadOnly(DIAG::STICK_SLIP_XY_X),
    NewRow,
    ReadOnly(DIAG::STICK_SLIP_XY_Y),
    NewRow,
    ReadOnly(DIAG::STICK_SLIP_COUNT),
    NewRow,
    ReadOnly(DIAG::STICK_SLIP_XY_THRESHOLD),
    NewRow,
    ReadOnly(DIAG::STICK_SLIP_COUNT_THRESHOLD),
    NewRow,
    ReadOnly(DIAG::STICK_SLIP_ENABLED),
    NewRow,
    Gap,
    NewRow,
    ReadOnly(DIAG::TOTAL_STROKE),
    NewRow,
    ReadOnly(DIAG::TOTAL_STROKE_DEADBAND),
    NewRow,
    ReadOnly(DIAG::TOTAL_STROKE_THRESHOLD),
    NewRow,
    ReadOnly(DIAG::TOTAL_STROKE_ENABLED),
    NewRow,
    Gap,
    NewRow,
    ReadOnly(DIAG::CYCLE_COUNT),
    NewRow,
    ReadOnly(DIAG::CYCLE_COUNT_HI),
    NewRow,
    ReadOnly(DIAG::CYCLE_COUNT_LO),
    NewRow,
    ReadOnly(DIAG::CYCLE_COUNT_THRESHOLD),
    NewRow,
    ReadOnly(DIAG::CYCLE_COUNT_ENABLED),
    NewRow,
    Gap,
    ReadOnly(DIAG::ZERO_TRAVEL_ERR_P),
    ReadOnly(DIAG::ZERO_TRAVEL_ERR_M),
    ReadOnly(DIAG::ZERO_TRAVEL_ERR_TIME),
    ReadOnly(DIAG::ZERO_TRAVEL_ERROR_ENABLED),
    Gap,
    ReadOnly(DIAG::SHUT_OFF_COUNT),
    ReadOnly(DIAG::SHUT_OFF_COUNT_THRESHOLD),
    ReadOnly(DIAG::SHUT_OFF_COUNT_ENABLED),
    Gap,
    ReadOnly(DIAG::MAX_TRAVEL_SPEED_P),
    ReadOnly(DIAG::MAX_TRAVEL_SPEED_M),
    ReadOnly(DIAG::MAX_TRAVEL_SPEED_P_THRESHOLD),
    ReadOnly(DIAG::MAX_TRAVEL_SPEED_M_THRESHOLD),
    ReadOnly(DIAG::MAX_TRAVEL_SPEED_ENABLED),
    Gap,
    ReadOnly(DIAG::DEVIATION),
    ReadOnly(DIAG::DEVIATION_THRESHOLD_P),
    ReadOnly(DIAG::DEVIATION_THRESHOLD_M),
    ReadOnly(DIAG::DEVIATION_TIME),
    ReadOnly(DIAG::DEVIATION_ALARM_ENABLED),
    Gap,
    ReadOnly(DIAG::TEMP),
    ReadOnly(DIAG::TEMP_THRESHOLD_HI),
    ReadOnly(DIAG::TEMP_THRESHOLD_LO),
    ReadOnly(DIAG::TEMP_TIME),
    ReadOnly(DIAG::TEMPERATURE_ALARM_ENABLED),
    GapInPrint,
    Gap,
    ReadOnly(AOTB::CAL_SHUT),
    ReadOnly(AOTB::CAL_OPEN),
    ReadOnly(DIAG::AUTO_SETUP_SPEED),
    ReadOnly(DIAG::AUTO_SETUP_ERROR),
    Caption(L"{FinalValueCaption}", L"{FinalPositionValueHelp}"),
    ReadOnly(AOTB::FINAL_VALUE_STATUS),
    ReadOnly(AOTB::FINAL_VALUE_VALUE),
    Caption(L"{FinalPositionValueCaption}", L"{InputSignalHelp}"),
    ReadOnlyOnScreen(AOTB::FINAL_POSITION_VALUE_STATUS),
    ReadOnlyOnScreen(AOTB::FINAL_POSITION_VALUE_VALUE),
    Gap,
    ReadOnly(AOTB::EPM_DUTY),
    ReadOnly(AOTB::TEMP),
    Gap,
    ReadOnly(Device::STATUS_FAILURES),
    Gap,
    ReadOnly(Device::STATUS_FUNCTION_CHECK),
    Gap,
    ReadOnly(Device::STATUS_OUT_OF_SPEC),
    Gap,
    ReadOnly(DIAG::VALVE_DIAG_STATUS),
};

// CFFCommandInitializer marks exactly these three parameters as derived in the command selector. A
// further status of this kind needs an entry there as well as a row here and in Review.
constexpr Row PositionerStatus[] = {
    Parameter(Device::STATUS_FAILURES),
    Gap,
    Parameter(Device::STATUS_FUNCTION_CHECK),
    Gap,
    Parameter(Device::STATUS_OUT_OF_SPEC),
};

// A summary of values that have their own setup pages further down. The total stroke, the cycle
// count and the shut-off count are read-only here but plain rows on those pages; the stick-slip
// count is read-only there too.
constexpr Row ValveCondition[] = {
    Parameter(DIAG::STICK_SLIP_XY_X),
    Parameter(DIAG::STICK_SLIP_XY_Y),
    ReadOnly(DIAG::STICK_SLIP_COUNT),
    ReadOnly(DIAG::TOTAL_STROKE),
    ReadOnly(DIAG::CYCLE_COUNT),
    ReadOnly(DIAG::SHUT_OFF_COUNT),
    Parameter(DIAG::MAX_TRAVEL_SPEED_P),
    Parameter(DIAG::MAX_TRAVEL_SPEED_M),
};

// One parameter fills the page. Review shows it as its last row, read-only.
constexpr Row ValveAlarms[] = {
    Parameter(DIAG::VALVE_DIAG_STATUS),
};

// The count is read-only wherever it appears, and the button beside it is for the method that
// clears it. As on the other alarm setup pages, the thresholds follow the measured values, and the
// parameter that enables the alarm comes last after a gap.
constexpr Row StickSlip[] = {
    Parameter(DIAG::STICK_SLIP_XY_X),
    Parameter(DIAG::STICK_SLIP_XY_Y),
    Gap,
    ReadOnly(DIAG::STICK_SLIP_COUNT),
    Button(L"DiagBlock__METHOD__clear_stick_slip_count_method"),
    Gap,
    Parameter(DIAG::STICK_SLIP_XY_THRESHOLD),
    Parameter(DIAG::STICK_SLIP_COUNT_THRESHOLD),
    Gap,
    Parameter(DIAG::STICK_SLIP_ENABLED),
};

// The deadband stands between the measured stroke and its threshold, an order that Review repeats.
// Here the stroke is a plain row, and no button for clearing it is offered.
constexpr Row TotalStroke[] = {
    Parameter(DIAG::TOTAL_STROKE),
    Parameter(DIAG::TOTAL_STROKE_DEADBAND),
    Parameter(DIAG::TOTAL_STROKE_THRESHOLD),
    Gap,
    Parameter(DIAG::TOTAL_STROKE_ENABLED),
};

// The count comes first, then its HI and LO parameters in that order, then the threshold. Swapping
// HI and LO would still compile, as both are just parameter ids.
constexpr Row CycleCount[] = {
    Parameter(DIAG::CYCLE_COUNT),
    Parameter(DIAG::CYCLE_COUNT_HI),
    Parameter(DIAG::CYCLE_COUNT_LO),
    Parameter(DIAG::CYCLE_COUNT_THRESHOLD),
    Gap,
    Parameter(DIAG::CYCLE_COUNT_ENABLED),
};

// The first column has the 16 read-only ratios and the button that clears the histogram, the
// second the 16 FP parameters as plain rows under their own caption. It is the one page of the
// diagnostic setup without an enabling parameter. Neither column is in Review, so the histogram is
// not printed either.
constexpr Row TravelHistogram[] = {
    ReadOnly(DIAG::RATIO1),
    ReadOnly(DIAG::RATIO2),
    ReadOnly(DIAG::RATIO3),
    ReadOnly(DIAG::RATIO4),
    ReadOnly(DIAG::RATIO5),
    ReadOnly(DIAG::RATIO6),
    ReadOnly(DIAG::RATIO7),
    ReadOnly(DIAG::RATIO8),
    ReadOnly(DIAG::RATIO9),
    ReadOnly(DIAG::RATIO10),
    ReadOnly(DIAG::RATIO11),
    ReadOnly(DIAG::RATIO12),
    ReadOnly(DIAG::RATIO13),
    ReadOnly(DIAG::RATIO14),
    ReadOnly(DIAG::RATIO15),
    ReadOnly(DIAG::RATIO16),
    Gap,
    Button(L"DiagBlock__METHOD__clear_travel_rate_count_method"),
    NextColumn,
    Caption(L"{TravelSegmentation}"),
    Parameter(DIAG::FP1),
    Parameter(DIAG::FP2),
    Parameter(DIAG::FP3),
    Parameter(DIAG::FP4),
    Parameter(DIAG::FP5),
    Parameter(DIAG::FP6),
    Parameter(DIAG::FP7),
    Parameter(DIAG::FP8),
    Parameter(DIAG::FP9),
    Parameter(DIAG::FP10),
    Parameter(DIAG::FP11),
    Parameter(DIAG::FP12),
    Parameter(DIAG::FP13),
    Parameter(DIAG::FP14),
    Parameter(DIAG::FP15),
    Parameter(DIAG::FP16),
};

// There is no measured value on this page, just the P and M parameters, the time and the enabling
// parameter. The order P before M is the same on the pages for travel speed and deviation.
constexpr Row ZeroTravelError[] = {
    Parameter(DIAG::ZERO_TRAVEL_ERR_P),
    Parameter(DIAG::ZERO_TRAVEL_ERR_M),
    Parameter(DIAG::ZERO_TRAVEL_ERR_TIME),
    Gap,
    Parameter(DIAG::ZERO_TRAVEL_ERROR_ENABLED),
};

// The count is a plain row here, whereas ValveCondition and Review show it read-only.
constexpr Row ShutOffCount[] = {
    Parameter(DIAG::SHUT_OFF_COUNT),
    Parameter(DIAG::SHUT_OFF_COUNT_THRESHOLD),
    Gap,
    Parameter(DIAG::SHUT_OFF_COUNT_ENABLED),
};

// One button follows both speeds, in contrast to the stick-slip page, where it belongs to a single
// count. The thresholds come in the same order as the speeds: P, then M.
constexpr Row TravelSpeed[] = {
    Parameter(DIAG::MAX_TRAVEL_SPEED_P),
    Parameter(DIAG::MAX_TRAVEL_SPEED_M),
    Button(L"DiagBlock__METHOD__clear_max_travel_speed_data"),
    Gap,
    Parameter(DIAG::MAX_TRAVEL_SPEED_P_THRESHOLD),
    Parameter(DIAG::MAX_TRAVEL_SPEED_M_THRESHOLD),
    Gap,
    Parameter(DIAG::MAX_TRAVEL_SPEED_ENABLED),
};

// One measured value has two thresholds, P and M, and one time that goes with both. Review has the
// same six parameters without the gap.
constexpr Row DeviationAlarm[] = {
    Parameter(DIAG::DEVIATION),
    Parameter(DIAG::DEVIATION_THRESHOLD_P),
    Parameter(DIAG::DEVIATION_THRESHOLD_M),
    Parameter(DIAG::DEVIATION_TIME),
    Gap,
    Parameter(DIAG::DEVIATION_ALARM_ENABLED),
};

// This TEMP comes from DIAG, while the page with the process values shows the one from AOTB. They
// are two parameters, and Review lists both, so the prefix matters when rows are copied between
// pages.
constexpr Row TemperatureAlarm[] = {
    Parameter(DIAG::TEMP),
    Parameter(DIAG::TEMP_THRESHOLD_HI),
    Parameter(DIAG::TEMP_THRESHOLD_LO),
    Parameter(DIAG::TEMP_TIME),
    Gap,
    Parameter(DIAG::TEMPERATURE_ALARM_ENABLED),
};

// The tree is written line by line, parents before children. The first number is the depth:
// 1005034 with 3 belongs to 1005006 with 2 just above it, and 1005004 with 2 then starts the next
// branch. Moving a line can therefore give a page another parent, and the depth must not grow by
// more than one from line to line. The ids must stay unique but say nothing about the order, as
// 1005006 comes before 1005004. Pages with {} have no rows of their own and just group those below
// them.
constexpr DevicePage Pages[] = {
    {1, 1005002, L"{online_root_menu_Label}",                                            {}                },
    {2, 1005003, L"{online_process_variables_Label}",                                    ProcessValues     },
    {2, 1005006, L"{online_basic_setup_Label}",                                          {}                },
    {3, 1005034, L"{online_basic_setup_method_Label}",                                   AutomaticSetup    },
    {2, 1005004, L"{online_device_Label}",                                               {}                },
    {3, 1005014, L"{online_device_input_signal_range_Label}",                            SetPointRange     },
    {3, 1005015, L"{online_device_valve_system_configuration_Label}",                    DirectionsOfAction},
    {3, 1005016, L"{online_device_dynamic_characteristics_Label}",                       Tuning            },
    {3, 1005017, L"{online_device_in_out_characteristics_Label}",                        Characteristic    },
    {3, 1005009, L"{online_device_device_information_Label}",                            DeviceInformation },
    {3, 1005029, L"{online_device_zero_span_calibration_Label}",                         Calibration       },
    {3, 1005011, L"{online_device_simulation_Label}",                                    StrokeTests       },
    {3, 1005013, L"{online_device_review_Label}",                                        Review            },
    {2, 1005005, L"{online_diagnostics_Label}",                                          {}                },
    {3, 1005030, L"{online_diagnostics_positioner_diagnostic_status_Label}",             PositionerStatus  },
    {3, 1005031, L"{online_diagnostics_valve_diagnostics_Label}",                        {}                },
    {4, 1005032, L"{online_diagnostics_valve_diagnostics_status_Label}",                 ValveCondition    },
    {4, 1005033, L"{online_diagnostics_valve_diagnostics_alarm_Label}",                  ValveAlarms       },
    {3, 1005008, L"{online_diagnostics_valve_diagnostic_setup_Label}",                   {}                },
    {4, 1005019, L"{online_diagnostics_valve_diagnostic_setup_stick_slip_Label}",        StickSlip         },
    {4, 1005020, L"{online_diagnostics_valve_diagnostic_setup_total_stroke_Label}",      TotalStroke       },
    {4, 1005021, L"{online_diagnostics_valve_diagnostic_setup_cycle_count_Label}",       CycleCount        },
    {4, 1005022, L"{online_diagnostics_valve_diagnostic_setup_travel_histogram_Label}",  TravelHistogram   },
    {4, 1005023, L"{online_diagnostics_valve_diagnostic_setup_zero_travel_error_Label}", ZeroTravelError   },
    {4, 1005024, L"{online_diagnostics_valve_diagnostic_setup_shut_off_count_Label}",    ShutOffCount      },
    {4, 1005025, L"{online_diagnostics_valve_diagnostic_setup_max_travel_speed_Label}",  TravelSpeed       },
    {4, 1005026, L"{online_diagnostics_valve_diagnostic_setup_deviation_alarm_Label}",   DeviationAlarm    },
    {4, 1005027, L"{online_diagnostics_valve_diagnostic_setup_temperature_alarm_Label}", TemperatureAlarm  },
};
// clang-format on

constexpr DevicePage PrintPage = {1, 1005035, L"{online_device_review_Label}", Review};
}  // namespace

// Gives a view of the table, not a copy. The table and the row arrays it refers to are constants
// with static storage, so the view stays valid for the whole run.
std::span<const DevicePage> GetDevicePages()
{
    return Pages;
}

// Has the label and the rows of the review page but its own id, 1005035 instead of 1005013. It is
// not part of the tree, so code that walks GetDevicePages does not meet it, yet a change to Review
// reaches both.
const DevicePage& GetPrintPage()
{
    return PrintPage;
}
}  // namespace MenuTables

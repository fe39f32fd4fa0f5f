/*
 * Holds the parameters of one block as constant tables and creates them in the store when
 * Initialize() runs. The lists of choices come first, since the rows name them; Rows() turns the
 * rows into arrays of BlockParameter, Groups puts those arrays in order, and Joined flattens them
 * into the one array that Table carries. All of that happens in the compiler, so a run only walks
 * the finished array from front to back. The place of a row in that array is its place in a stored
 * data set, so a row may get other texts but not another position.
 */
#include "DtmSpecific/blocks/FFBlockParameterInitializer.h"

#include "DtmSpecific/blocks/Records.h"
#include "DtmSpecific/ids/MethodIds.h"

using namespace BlockTables;

namespace
{
// Each value is a mask of one bit, so the steps double: 4 and 8 follow 2, not 3 and 4. A device
// status of 0x05 therefore has the first and the third entry set, and 0x03 the first two. The
// number inside a key is the mask in decimal. Only the low four bits of DEVICE_STATUS, which is an
// EBitEnum32, have an entry. Like the other lists here it stands at namespace scope and lasts as
// long as the program, so the rows and the parameters made from them can refer to it at any time.
constexpr CPossibleEnumValue DeviceStatusBits[] = {
    {0x01, L"DEVICE_STATUS_1_BitEnumDescr", L"DEVICE_STATUS_1_BitEnumHelp"},
    {0x02, L"DEVICE_STATUS_2_BitEnumDescr", L"DEVICE_STATUS_2_BitEnumHelp"},
    {0x04, L"DEVICE_STATUS_4_BitEnumDescr", L"DEVICE_STATUS_4_BitEnumHelp"},
    {0x08, L"DEVICE_STATUS_8_BitEnumDescr", L"DEVICE_STATUS_8_BitEnumHelp"},
};

// The two choices are the ends of an octet with nothing between, so an index into this list is not
// the value: 255 stands at index 1. MAX_TRAVEL_SPEED_CLEAR, which uses them, is an EEnum8, and 255
// is the greatest value that eight bits hold. It can be written, unlike MAX_TRAVEL_SPEED_P and
// MAX_TRAVEL_SPEED_M, which are only read. Its row has choices but no range, so Rows() adds no
// starting value of 1, which would be neither of the two.
constexpr CPossibleEnumValue MaxTravelSpeedClearValues[] = {
    {0,   L"MAX_TRAVEL_SPEED_CLEAR_0_EnumDescr",   L""},
    {255, L"MAX_TRAVEL_SPEED_CLEAR_255_EnumDescr", L""},
};

// The entries do not follow the order of their masks: 0x0020 leads, and 0x0400 and 0x0800 stand
// between 0x0004 and 0x0002. Code that looks for a bit must therefore compare values and not count
// positions, as index 0 is bit 5 here. Together the twelve masks cover the bits from 0x0001 to
// 0x0800 once each, which adds up to 0x0FFF. A status of 0x0021 has the first two entries set.
// Keys carry the mask in decimal, so 0x0400 goes with 1024; a new entry needs both forms to agree.
// The row that uses the list, VALVE_DIAG_STATUS, is read only and refreshing.
constexpr CPossibleEnumValue ValveDiagStatusBits[] = {
    {0x0020, L"VALVE_DIAG_STATUS_32_BitEnumDescr",   L"VALVE_DIAG_STATUS_32_BitEnumHelp",   4},
    {0x0001, L"VALVE_DIAG_STATUS_1_BitEnumDescr",    L"VALVE_DIAG_STATUS_1_BitEnumHelp",    4},
    {0x0004, L"VALVE_DIAG_STATUS_4_BitEnumDescr",    L"VALVE_DIAG_STATUS_4_BitEnumHelp",    4},
    {0x0400, L"VALVE_DIAG_STATUS_1024_BitEnumDescr", L"VALVE_DIAG_STATUS_1024_BitEnumHelp", 4},
    {0x0800, L"VALVE_DIAG_STATUS_2048_BitEnumDescr", L"VALVE_DIAG_STATUS_2048_BitEnumHelp", 4},
    {0x0002, L"VALVE_DIAG_STATUS_2_BitEnumDescr",    L"VALVE_DIAG_STATUS_2_BitEnumHelp",    4},
    {0x0008, L"VALVE_DIAG_STATUS_8_BitEnumDescr",    L"VALVE_DIAG_STATUS_8_BitEnumHelp",    4},
    {0x0010, L"VALVE_DIAG_STATUS_16_BitEnumDescr",   L"VALVE_DIAG_STATUS_16_BitEnumHelp",   4},
    {0x0040, L"VALVE_DIAG_STATUS_64_BitEnumDescr",   L"VALVE_DIAG_STATUS_64_BitEnumHelp",   4},
    {0x0080, L"VALVE_DIAG_STATUS_128_BitEnumDescr",  L"VALVE_DIAG_STATUS_128_BitEnumHelp",  4},
    {0x0100, L"VALVE_DIAG_STATUS_256_BitEnumDescr",  L"VALVE_DIAG_STATUS_256_BitEnumHelp",  4},
    {0x0200, L"VALVE_DIAG_STATUS_512_BitEnumDescr",  L"VALVE_DIAG_STATUS_512_BitEnumHelp",  4},
};

// These are plain numbers and not masks: 3 is a choice of its own and not 1 together with 2,
// unlike in the bit lists before and after it. They run from 1 to 13 without a gap, so the value
// is one more than the index, and 13 stands at index 12. There is no entry for 0. The row of
// VALVE_DIAG_DETAIL_TYPE sets startsWithDefault but names no default value, and Rows() adds none
// either, since it does so only for a row with a range.
constexpr CPossibleEnumValue ValveDiagDetailTypeValues[] = {
    {1,  L"VALVE_DIAG_DETAIL_TYPE_1_EnumDescr",  L"VALVE_DIAG_DETAIL_TYPE_1_EnumHelp" },
    {2,  L"VALVE_DIAG_DETAIL_TYPE_2_EnumDescr",  L"VALVE_DIAG_DETAIL_TYPE_2_EnumHelp" },
    {3,  L"VALVE_DIAG_DETAIL_TYPE_3_EnumDescr",  L"VALVE_DIAG_DETAIL_TYPE_3_EnumHelp" },
    {4,  L"VALVE_DIAG_DETAIL_TYPE_4_EnumDescr",  L"VALVE_DIAG_DETAIL_TYPE_4_EnumHelp" },
    {5,  L"VALVE_DIAG_DETAIL_TYPE_5_EnumDescr",  L"VALVE_DIAG_DETAIL_TYPE_5_EnumHelp" },
    {6,  L"VALVE_DIAG_DETAIL_TYPE_6_EnumDescr",  L"VALVE_DIAG_DETAIL_TYPE_6_EnumHelp" },
    {7,  L"VALVE_DIAG_DETAIL_TYPE_7_EnumDescr",  L"VALVE_DIAG_DETAIL_TYPE_7_EnumHelp" },
    {8,  L"VALVE_DIAG_DETAIL_TYPE_8_EnumDescr",  L"VALVE_DIAG_DETAIL_TYPE_8_EnumHelp" },
    {9,  L"VALVE_DIAG_DETAIL_TYPE_9_EnumDescr",  L"VALVE_DIAG_DETAIL_TYPE_9_EnumHelp" },
    {10, L"VALVE_DIAG_DETAIL_TYPE_10_EnumDescr", L"VALVE_DIAG_DETAIL_TYPE_10_EnumHelp"},
    {11, L"VALVE_DIAG_DETAIL_TYPE_11_EnumDescr", L"VALVE_DIAG_DETAIL_TYPE_11_EnumHelp"},
    {12, L"VALVE_DIAG_DETAIL_TYPE_12_EnumDescr", L"VALVE_DIAG_DETAIL_TYPE_12_EnumHelp"},
    {13, L"VALVE_DIAG_DETAIL_TYPE_13_EnumDescr", L"VALVE_DIAG_DETAIL_TYPE_13_EnumHelp"},
};

// One mask for each bit of the low octet, 0x01 to 0x80, which together make 0xFF. The parameter is
// an EBitEnum32 all the same, so its upper 24 bits have no entry. A value of 0x81 has the first
// and the last entry set. In contrast to VALVE_DIAG_STATUS, with its twelve bits,
// VALVE_DIAG_ALARM_ENABLE can be written. The two lists have their own keys, and an equal mask in
// both is no reason to share an entry: 0x20 is the sixth entry here and the first one there.
constexpr CPossibleEnumValue ValveDiagAlarmEnableBits[] = {
    {0x01, L"VALVE_DIAG_ALARM_ENABLE_1_BitEnumDescr",   L"VALVE_DIAG_ALARM_ENABLE_1_BitEnumHelp"  },
    {0x02, L"VALVE_DIAG_ALARM_ENABLE_2_BitEnumDescr",   L"VALVE_DIAG_ALARM_ENABLE_2_BitEnumHelp"  },
    {0x04, L"VALVE_DIAG_ALARM_ENABLE_4_BitEnumDescr",   L"VALVE_DIAG_ALARM_ENABLE_4_BitEnumHelp"  },
    {0x08, L"VALVE_DIAG_ALARM_ENABLE_8_BitEnumDescr",   L"VALVE_DIAG_ALARM_ENABLE_8_BitEnumHelp"  },
    {0x10, L"VALVE_DIAG_ALARM_ENABLE_16_BitEnumDescr",  L"VALVE_DIAG_ALARM_ENABLE_16_BitEnumHelp" },
    {0x20, L"VALVE_DIAG_ALARM_ENABLE_32_BitEnumDescr",  L"VALVE_DIAG_ALARM_ENABLE_32_BitEnumHelp" },
    {0x40, L"VALVE_DIAG_ALARM_ENABLE_64_BitEnumDescr",  L"VALVE_DIAG_ALARM_ENABLE_64_BitEnumHelp" },
    {0x80, L"VALVE_DIAG_ALARM_ENABLE_128_BitEnumDescr", L"VALVE_DIAG_ALARM_ENABLE_128_BitEnumHelp"},
};

// The first of eight lists of the same shape, one for each parameter whose name ends in _ENABLED.
// They look alike but cannot be merged, because the keys contain the name of the parameter and so
// lead to texts of its own. Value and index are the same in them, 0 and 1. Each is used by exactly
// one row near the end of the Diagnostics table, of type EEnum32, with the same control style and
// the choices side by side. A change to how one of them looks has to be made in all eight rows if
// they are to stay alike.
constexpr CPossibleEnumValue StickSlipEnabledValues[] = {
    {0, L"STICK_SLIP_ENABLED_0_EnumDescr", L""},
    {1, L"STICK_SLIP_ENABLED_1_EnumDescr", L""},
};

// The keys spell the word ERROR in full, as does the row 0x1CA000 that uses them. The numbers that
// go by a similar name, 0x154000 to 0x156000, are spelled ZERO_TRAVEL_ERR_ instead, so a search
// for one spelling misses the other. Keys are plain strings, and the compiler does not notice one
// that matches no text. Those numbers keep their own ranges whatever is chosen here: the time, for
// example, takes 0 to 3600, because a range in a row is a constant and does not depend on another
// parameter.
constexpr CPossibleEnumValue ZeroTravelErrorEnabledValues[] = {
    {0, L"ZERO_TRAVEL_ERROR_ENABLED_0_EnumDescr", L""},
    {1, L"ZERO_TRAVEL_ERROR_ENABLED_1_EnumDescr", L""},
};

// Used by the row 0x1CB000, far from the two numbers of the same name prefix: SHUT_OFF_COUNT is
// 0x146000 and its threshold 0x147000. The distance is part of the stored layout, so the rows must
// not be moved together for the sake of reading. Both numbers take 0 to 100000 although an EUInt32
// could hold far more. The threshold alone has the format "%10u", which pads on the left to ten
// places: the largest value, 100000, has six digits and gets four blanks in front.
constexpr CPossibleEnumValue ShutOffCountEnabledValues[] = {
    {0, L"SHUT_OFF_COUNT_ENABLED_0_EnumDescr", L""},
    {1, L"SHUT_OFF_COUNT_ENABLED_1_EnumDescr", L""},
};

// Not to be confused with MaxTravelSpeedClearValues, whose second choice is 255: here it is 1, and
// the parameter is an EEnum32 instead of an EEnum8. With the wrong list in a row the code would
// still compile, since both are arrays of the same element type and even of the same length, but
// the control would offer a value that this parameter does not list. The row is 0x1CC000, while
// the speeds and thresholds of the same name prefix have 0x14B000 to 0x14E000, and the clearing
// parameter 0x14F000.
constexpr CPossibleEnumValue MaxTravelSpeedEnabledValues[] = {
    {0, L"MAX_TRAVEL_SPEED_ENABLED_0_EnumDescr", L""},
    {1, L"MAX_TRAVEL_SPEED_ENABLED_1_EnumDescr", L""},
};

// Used by the row 0x1CD000. The two thresholds with the prefix DEVIATION_ have ranges shifted by a
// hundredth: P takes -99.99 to 200 and M takes -100 to 199.99. So whatever P is, M can still be
// set 0.01 below it, and whatever M is, P can be set 0.01 above it: for P at -99.99 there is -100,
// and for M at 199.99 there is 200. Widening one range without the other would lose that at one
// end. Both are shown with two decimals, which is just enough for such a step to be seen.
constexpr CPossibleEnumValue DeviationAlarmEnabledValues[] = {
    {0, L"DEVIATION_ALARM_ENABLED_0_EnumDescr", L""},
    {1, L"DEVIATION_ALARM_ENABLED_1_EnumDescr", L""},
};

// The keys and the row 0x1CE000 say TEMPERATURE, while the numbers are named TEMP, TEMP_TIME,
// TEMP_THRESHOLD_HI and TEMP_THRESHOLD_LO. Their thresholds follow the same pattern as those of
// the deviation: the high one takes -99.99 to 200 and the low one -100 to 199.99, so that there is
// room for the low one below any high one. The measured TEMP and both thresholds name the same
// unit key, TEMP_ConstantUnit. Another text for that key changes all three at once, but converts
// no value and moves no range.
constexpr CPossibleEnumValue TemperatureAlarmEnabledValues[] = {
    {0, L"TEMPERATURE_ALARM_ENABLED_0_EnumDescr", L""},
    {1, L"TEMPERATURE_ALARM_ENABLED_1_EnumDescr", L""},
};

// Used by the row 0x1CF000. Of the numbers with the same prefix, CYCLE_COUNT and its threshold are
// whole numbers from 0 to 100000 with the unit key Cycle_Unit. The limits CYCLE_COUNT_HI and
// CYCLE_COUNT_LO are floats, and take their unit key from another parameter, ZERO_TRAVEL_ERR_P.
// Whoever edits the text of that key changes three rows. Here too the ranges are a hundredth
// apart, -9.99 to 100 for the high limit and -10 to 99.99 for the low one, so the low limit can
// always lie below the high one.
constexpr CPossibleEnumValue CycleCountEnabledValues[] = {
    {0, L"CYCLE_COUNT_ENABLED_0_EnumDescr", L""},
    {1, L"CYCLE_COUNT_ENABLED_1_EnumDescr", L""},
};

// The row that uses this list, 0x1D0000, is the last of the Diagnostics table and, as that is the
// last group, of the whole block. A row added after it leaves the position of all others as it is,
// while one put before it would shift it. Its id is simply the next object number after 0x1CF000,
// a step of 0x1000. The three numbers with the prefix TOTAL_STROKE share the unit key
// RATIO14_ConstantUnit with the row of the fourteenth ratio, so a new text for that key shows in
// four places.
constexpr CPossibleEnumValue TotalStrokeEnabledValues[] = {
    {0, L"TOTAL_STROKE_ENABLED_0_EnumDescr", L""},
    {1, L"TOTAL_STROKE_ENABLED_1_EnumDescr", L""},
};

// These four are members of one record, 0x105000: their low 12 bits, 0x06F to 0x072, are not 0,
// and Joined marks them as members for that reason. They are kept apart from the Diagnostics rows
// because BlockError has to stand between the two in the layout. Only writing TARGET leads to a
// follow-up method, and only ACTUAL, which cannot be written, is refreshing. TARGET and NORMAL
// share one list of choices. PERMITTED is a set of bits, since several modes can be permitted at
// once, and so needs a list of masks in place of that of single modes.
constexpr auto DiagnosticsModes = Rows({
    {0x10506F, L"TARGET",    EEnum8,    ParameterHandlingBoth, L"target_mode",    L"target_mode_help",    L"blank", {.choices = SimpleTargetModeValues, .postWriteAction = MethodIds::DiagnosticsTargetWritten}},
    {0x105070, L"ACTUAL",    EEnum8,    ParameterHandlingRead, L"actual_mode",    L"actual_mode_help",    L"blank", {.refreshing = true, .choices = SimpleActualModeValues}                                    },
    {0x105071, L"PERMITTED", EBitEnum8, ParameterHandlingBoth, L"permitted_mode", L"permitted_mode_help", L"blank", {.choices = SimplePermittedModeBits}                                                       },
    {0x105072, L"NORMAL",    EEnum8,    ParameterHandlingBoth, L"normal_mode",    L"normal_mode_help",    L"blank", {.choices = SimpleTargetModeValues}                                                        },
});

// A key, not the text that is shown. Four of the groups below name it for all their rows, and
// seven rows of Diagnostics name it for themselves: the measurement status, the two pairs of
// STATUS and VALUE, TEMP and EPM_DUTY. The rest of that table, such as OPERATING_TIME, does
// without. It must be set where another block has a parameter that could be taken for this one, as
// both would otherwise look the same in a list. It stands before the table because a constant has
// to be declared before the rows can use it.
constexpr CLiteral Name = L"BLOCK_LEVEL_NAME_DIAG";

// The order is that of the layout, not of the ids: 0x122000 follows 0x135000. The low 12 bits of
// an id number a member, so 0x13B016 belongs to 0x13B000, while 0x136000 is an object of its own.
// In the two arrays, member 1 stands before the array itself and the elements count from 2:
// FLOW_FORCE_XY has length 2 and the elements 0x140002 and 0x140003. Rows with a range but no
// default get 1 from Rows(), as from the third ratio on; the sixteen counts and the first two
// ratios state 0. Reading FP1 first runs ComputeTravelRatios.
constexpr auto Diagnostics = Rows({
    {0x135000, L"DEVICE_STATUS",                EBitEnum32,    ParameterHandlingRead, L"DEVICE_STATUS_Label",                L"DEVICE_STATUS_Help",                L"blank",                                     {.choices = DeviceStatusBits}                                                                               },
    {0x122000, L"MEASUREMENT_STATUS",           EBitEnum32,    ParameterHandlingRead, L"MEASUREMENT_STATUS_Label",           L"MEASUREMENT_STATUS_Help",           L"blank",                                     {.blockKey = Name, .choices = MeasurementStatusBits, .postReadAction = MethodIds::SplitMeasurementStatus}   },
    {0x136000, L"OPERATING_TIME",               EUInt32,       ParameterHandlingBoth, L"OPERATING_TIME_Label",               L"OPERATING_TIME_Help",               L"blank",                                     {.range = AnyUInt32}                                                                                        },
    {0x10D00E, L"STATUS",                       EEnum8,        ParameterHandlingRead, L"status_label",                       L"status_contained_help",             L"blank",                                     {.blockKey = Name, .captionKey = L"FinalValueCaption", .choices = FFStatusValues}                           },
    {0x10D00F, L"VALUE",                        EFloat,        ParameterHandlingRead, L"VALUE_Label",                        L"VALUE_Help",                        L"",                                          {.blockKey = Name, .captionKey = L"FinalValueCaption", .range = AnyFloat, .displayFormat = L"%.2f"}         },
    {0x11100E, L"STATUS",                       EEnum8,        ParameterHandlingRead, L"status_label",                       L"status_contained_help",             L"blank",                                     {.blockKey = Name, .captionKey = L"FinalPositionValueCaption", .choices = FFStatusValues}                   },
    {0x11100F, L"VALUE",                        EFloat,        ParameterHandlingRead, L"VALUE_Label",                        L"VALUE_Help",                        L"",                                          {.blockKey = Name, .captionKey = L"FinalPositionValueCaption", .range = AnyFloat, .displayFormat = L"%.2f"} },
    {0x123000, L"TEMP",                         EFloat,        ParameterHandlingRead, L"TEMP_Label",                         L"TEMP_Help",                         L"TEMP_ConstantUnit",                         {.blockKey = Name, .range = AnyFloat}                                                                       },
    {0x137000, L"TEMP_TIME",                    EFloat,        ParameterHandlingBoth, L"TEMP_TIME_Label",                    L"TEMP_TIME_Help",                    L"TEMP_TIME_ConstantUnit",                    {.range = CNumericRange{0, 600000}}                                                                         },
    {0x138000, L"TEMP_THRESHOLD_HI",            EFloat,        ParameterHandlingBoth, L"TEMP_THRESHOLD_HI_Label",            L"TEMP_THRESHOLD_HI_Help",            L"TEMP_ConstantUnit",                         {.range = CNumericRange{-99.99, 200}}                                                                       },
    {0x139000, L"TEMP_THRESHOLD_LO",            EFloat,        ParameterHandlingBoth, L"TEMP_THRESHOLD_LO_Label",            L"TEMP_THRESHOLD_LO_Help",            L"TEMP_ConstantUnit",                         {.range = CNumericRange{-100, 199.99}}                                                                      },
    {0x125000, L"EPM_DUTY",                     EFloat,        ParameterHandlingRead, L"EPM_DUTY_Label",                     L"EPM_DUTY_Help",                     L"unit_code_1342",                            {.blockKey = Name, .range = AnyFloat}                                                                       },
    {0x13A000, L"STICK_SLIP_N",                 EUInt16,       ParameterHandlingBoth, L"STICK_SLIP_N_Label",                 L"STICK_SLIP_N_Help",                 L"blank",                                     {.range = AnyUInt16}                                                                                        },
    {0x13B016, L"X",                            EFloat,        ParameterHandlingRead, L"X_Label",                            L"X_Help",                            L"",                                          {.range = AnyFloat, .displayFormat = L"%.8f"}                                                               },
    {0x13B017, L"Y",                            EFloat,        ParameterHandlingRead, L"Y_Label",                            L"Y_Help",                            L"",                                          {.range = AnyFloat, .displayFormat = L"%.8f"}                                                               },
    {0x13C000, L"STICK_SLIP_XY_THRESHOLD",      EFloat,        ParameterHandlingBoth, L"STICK_SLIP_XY_THRESHOLD_Label",      L"",                                  L"",                                          {.range = CNumericRange{1, 100000000}, .displayFormat = L"%.2f"}                                            },
    {0x13D000, L"STICK_SLIP_COUNT",             EUInt32,       ParameterHandlingBoth, L"STICK_SLIP_COUNT_Label",             L"STICK_SLIP_COUNT_Help",             L"blank",                                     {.range = AnyUInt32}                                                                                        },
    {0x13E000, L"STICK_SLIP_COUNT_THRESHOLD",   EUInt32,       ParameterHandlingBoth, L"STICK_SLIP_COUNT_THRESHOLD_Label",   L"",                                  L"",                                          {.range = CNumericRange{0, 255}, .displayFormat = L"%3u"}                                                   },
    {0x13F000, L"FLOW_FORCE_N",                 EUInt16,       ParameterHandlingBoth, L"FLOW_FORCE_N_Label",                 L"FLOW_FORCE_N_Help",                 L"blank",                                     {.range = AnyUInt16}                                                                                        },
    {0x140001, L"FLOW_FORCE_XY",                EFloat,        ParameterHandlingBoth, L"",                                   L"",                                  L"",                                          {.range = AnyFloat}                                                                                         },
    {0x140000, L"FLOW_FORCE_XY",                EFFValueArray, ParameterHandlingBoth, L"FLOW_FORCE_XY_Label",                L"",                                  L"",                                          {.length = 2}                                                                                               },
    {0x140002, L"X",                            EFloat,        ParameterHandlingRead, L"",                                   L"",                                  L"",                                          {.captionKey = L"DiagBlock__FLOW_FORCE_XY_Label", .range = AnyFloat}                                        },
    {0x140003, L"Y",                            EFloat,        ParameterHandlingRead, L"",                                   L"",                                  L"",                                          {.captionKey = L"DiagBlock__FLOW_FORCE_XY_Label", .range = AnyFloat}                                        },
    {0x141000, L"AUTO_SETUP_SPEED",             EFloat,        ParameterHandlingRead, L"AUTO_SETUP_SPEED_Label",             L"AUTO_SETUP_SPEED_Help",             L"SecUnit",                                   {.range = AnyFloat}                                                                                         },
    {0x142000, L"AUTO_SETUP_ERROR",             EFloat,        ParameterHandlingRead, L"AUTO_SETUP_ERROR_Label",             L"AUTO_SETUP_ERROR_Help",             L"",                                          {.range = AnyFloat}                                                                                         },
    {0x143000, L"TOTAL_STROKE",                 EFloat,        ParameterHandlingBoth, L"TOTAL_STROKE_Label",                 L"TOTAL_STROKE_Help",                 L"RATIO14_ConstantUnit",                      {.range = CNumericRange{0, 1000000000}}                                                                     },
    {0x144000, L"TOTAL_STROKE_DEADBAND",        EFloat,        ParameterHandlingBoth, L"TOTAL_STROKE_DEADBAND_Label",        L"TOTAL_STROKE_DEADBAND_Help",        L"RATIO14_ConstantUnit",                      {.range = CNumericRange{0, 100}}                                                                            },
    {0x145000, L"TOTAL_STROKE_THRESHOLD",       EFloat,        ParameterHandlingBoth, L"TOTAL_STROKE_THRESHOLD_Label",       L"TOTAL_STROKE_THRESHOLD_Help",       L"RATIO14_ConstantUnit",                      {.range = CNumericRange{0, 1000000000}}                                                                     },
    {0x146000, L"SHUT_OFF_COUNT",               EUInt32,       ParameterHandlingBoth, L"SHUT_OFF_COUNT_Label",               L"SHUT_OFF_COUNT_Help",               L"SHUT_OFF_COUNT_ConstantUnit",               {.range = CNumericRange{0, 100000}}                                                                         },
    {0x147000, L"SHUT_OFF_COUNT_THRESHOLD",     EUInt32,       ParameterHandlingBoth, L"SHUT_OFF_COUNT_THRESHOLD_Label",     L"SHUT_OFF_COUNT_THRESHOLD_Help",     L"SHUT_OFF_COUNT_THRESHOLD_ConstantUnit",     {.range = CNumericRange{0, 100000}, .displayFormat = L"%10u"}                                               },
    {0x148058, L"FP1",                          EFloat,        ParameterHandlingBoth, L"FP1_Label",                          L"",                                  L"FP1_ConstantUnit",                          {.range = CNumericRange{-100, 1}, .displayFormat = L"%.2f", .preReadAction = MethodIds::ComputeTravelRatios}},
    {0x148059, L"FP2",                          EFloat,        ParameterHandlingBoth, L"FP2_Label",                          L"",                                  L"FP2_ConstantUnit",                          {.range = CNumericRange{1, 1}, .displayFormat = L"%.2f"}                                                    },
    {0x14805A, L"FP3",                          EFloat,        ParameterHandlingBoth, L"FP3_Label",                          L"",                                  L"FP3_ConstantUnit",                          {.range = CNumericRange{1, 1}, .displayFormat = L"%.2f"}                                                    },
    {0x14805B, L"FP4",                          EFloat,        ParameterHandlingBoth, L"FP4_Label",                          L"",                                  L"FP4_ConstantUnit",                          {.range = CNumericRange{1, 1}, .displayFormat = L"%.2f"}                                                    },
    {0x14805C, L"FP5",                          EFloat,        ParameterHandlingBoth, L"FP5_Label",                          L"",                                  L"FP5_ConstantUnit",                          {.range = CNumericRange{1, 1}, .displayFormat = L"%.2f"}                                                    },
    {0x14805D, L"FP6",                          EFloat,        ParameterHandlingBoth, L"FP6_Label",                          L"",                                  L"FP6_ConstantUnit",                          {.range = CNumericRange{1, 1}, .displayFormat = L"%.2f"}                                                    },
    {0x14805E, L"FP7",                          EFloat,        ParameterHandlingBoth, L"FP7_Label",                          L"",                                  L"FP7_ConstantUnit",                          {.range = CNumericRange{1, 1}, .displayFormat = L"%.2f"}                                                    },
    {0x14805F, L"FP8",                          EFloat,        ParameterHandlingBoth, L"FP8_Label",                          L"",                                  L"FP8_ConstantUnit",                          {.range = CNumericRange{1, 1}, .displayFormat = L"%.2f"}                                                    },
    {0x148060, L"FP9",                          EFloat,        ParameterHandlingBoth, L"FP9_Label",                          L"",                                  L"FP9_ConstantUnit",                          {.range = CNumericRange{1, 1}, .displayFormat = L"%.2f"}                                                    },
    {0x148061, L"FP10",                         EFloat,        ParameterHandlingBoth, L"FP10_Label",                         L"",                                  L"FP10_ConstantUnit",                         {.range = CNumericRange{1, 1}, .displayFormat = L"%.2f"}                                                    },
    {0x148062, L"FP11",                         EFloat,        ParameterHandlingBoth, L"FP11_Label",                         L"",                                  L"FP11_ConstantUnit",                         {.range = CNumericRange{1, 1}, .displayFormat = L"%.2f"}                                                    },
    {0x148063, L"FP12",                         EFloat,        ParameterHandlingBoth, L"FP12_Label",                         L"",                                  L"FP12_ConstantUnit",                         {.range = CNumericRange{1, 1}, .displayFormat = L"%.2f"}                                                    },
    {0x148064, L"FP13",                         EFloat,        ParameterHandlingBoth, L"FP13_Label",                         L"",                                  L"FP13_ConstantUnit",                         {.range = CNumericRange{1, 1}, .displayFormat = L"%.2f"}                                                    },
    {0x148065, L"FP14",                         EFloat,        ParameterHandlingBoth, L"FP14_Label",                         L"",                                  L"FP14_ConstantUnit",                         {.range = CNumericRange{1, 1}, .displayFormat = L"%.2f"}                                                    },
    {0x148066, L"FP15",                         EFloat,        ParameterHandlingBoth, L"FP15_Label",                         L"",                                  L"FP15_ConstantUnit",                         {.range = CNumericRange{1, 1}, .displayFormat = L"%.2f"}                                                    },
    {0x148067, L"FP16",                         EFloat,        ParameterHandlingBoth, L"FP16_Label",                         L"",                                  L"FP16_ConstantUnit",                         {.range = CNumericRange{1, 300}, .displayFormat = L"%.2f"}                                                  },
    {0x149001, L"TRAVEL_HISTOGRAM",             EFloat,        ParameterHandlingBoth, L"",                                   L"",                                  L"",                                          {.range = AnyFloat}                                                                                         },
    {0x149000, L"TRAVEL_HISTOGRAM",             EFFValueArray, ParameterHandlingBoth, L"TRAVEL_HISTOGRAM_Label",             L"",                                  L"",                                          {.length = 16}                                                                                              },
    {0x149002, L"[1]",                          EFloat,        ParameterHandlingBoth, L"",                                   L"",                                  L"",                                          {.captionKey = L"DiagBlock__TRAVEL_HISTOGRAM_Label"}                                                        },
    {0x149003, L"[2]",                          EFloat,        ParameterHandlingBoth, L"",                                   L"",                                  L"",                                          {.captionKey = L"DiagBlock__TRAVEL_HISTOGRAM_Label"}                                                        },
    {0x149004, L"[3]",                          EFloat,        ParameterHandlingBoth, L"",                                   L"",                                  L"",                                          {.captionKey = L"DiagBlock__TRAVEL_HISTOGRAM_Label"}                                                        },
    {0x149005, L"[4]",                          EFloat,        ParameterHandlingBoth, L"",                                   L"",                                  L"",                                          {.captionKey = L"DiagBlock__TRAVEL_HISTOGRAM_Label"}                                                        },
    {0x149006, L"[5]",                          EFloat,        ParameterHandlingBoth, L"",                                   L"",                                  L"",                                          {.captionKey = L"DiagBlock__TRAVEL_HISTOGRAM_Label"}                                                        },
    {0x149007, L"[6]",                          EFloat,        ParameterHandlingBoth, L"",                                   L"",                                  L"",                                          {.captionKey = L"DiagBlock__TRAVEL_HISTOGRAM_Label"}                                                        },
    {0x149008, L"[7]",                          EFloat,        ParameterHandlingBoth, L"",                                   L"",                                  L"",                                          {.captionKey = L"DiagBlock__TRAVEL_HISTOGRAM_Label"}                                                        },
    {0x149009, L"[8]",                          EFloat,        ParameterHandlingBoth, L"",                                   L"",                                  L"",                                          {.captionKey = L"DiagBlock__TRAVEL_HISTOGRAM_Label"}                                                        },
    {0x14900A, L"[9]",                          EFloat,        ParameterHandlingBoth, L"",                                   L"",                                  L"",                                          {.captionKey = L"DiagBlock__TRAVEL_HISTOGRAM_Label"}                                                        },
    {0x14900B, L"[10]",                         EFloat,        ParameterHandlingBoth, L"",                                   L"",                                  L"",                                          {.captionKey = L"DiagBlock__TRAVEL_HISTOGRAM_Label"}                                                        },
    {0x14900C, L"[11]",                         EFloat,        ParameterHandlingBoth, L"",                                   L"",                                  L"",                                          {.captionKey = L"DiagBlock__TRAVEL_HISTOGRAM_Label"}                                                        },
    {0x14900D, L"[12]",                         EFloat,        ParameterHandlingBoth, L"",                                   L"",                                  L"",                                          {.captionKey = L"DiagBlock__TRAVEL_HISTOGRAM_Label"}                                                        },
    {0x14900E, L"[13]",                         EFloat,        ParameterHandlingBoth, L"",                                   L"",                                  L"",                                          {.captionKey = L"DiagBlock__TRAVEL_HISTOGRAM_Label"}                                                        },
    {0x14900F, L"[14]",                         EFloat,        ParameterHandlingBoth, L"",                                   L"",                                  L"",                                          {.captionKey = L"DiagBlock__TRAVEL_HISTOGRAM_Label"}                                                        },
    {0x149010, L"[15]",                         EFloat,        ParameterHandlingBoth, L"",                                   L"",                                  L"",                                          {.captionKey = L"DiagBlock__TRAVEL_HISTOGRAM_Label"}                                                        },
    {0x149011, L"[16]",                         EFloat,        ParameterHandlingBoth, L"",                                   L"",                                  L"",                                          {.captionKey = L"DiagBlock__TRAVEL_HISTOGRAM_Label"}                                                        },
    {0x14A038, L"[1]",                          EFloat,        ParameterHandlingBoth, L"COUNT1_Label",                       L"",                                  L"",                                          {.range = AnyFloat, .defaultValue = 0}                                                                      },
    {0x14A039, L"[2]",                          EFloat,        ParameterHandlingBoth, L"COUNT2_Label",                       L"",                                  L"",                                          {.range = AnyFloat, .defaultValue = 0}                                                                      },
    {0x14A03A, L"[3]",                          EFloat,        ParameterHandlingBoth, L"COUNT3_Label",                       L"",                                  L"",                                          {.range = AnyFloat, .defaultValue = 0}                                                                      },
    {0x14A03B, L"[4]",                          EFloat,        ParameterHandlingBoth, L"COUNT4_Label",                       L"",                                  L"",                                          {.range = AnyFloat, .defaultValue = 0}                                                                      },
    {0x14A03C, L"[5]",                          EFloat,        ParameterHandlingBoth, L"COUNT5_Label",                       L"",                                  L"",                                          {.range = AnyFloat, .defaultValue = 0}                                                                      },
    {0x14A03D, L"[6]",                          EFloat,        ParameterHandlingBoth, L"COUNT6_Label",                       L"",                                  L"",                                          {.range = AnyFloat, .defaultValue = 0}                                                                      },
    {0x14A03E, L"[7]",                          EFloat,        ParameterHandlingBoth, L"COUNT7_Label",                       L"",                                  L"",                                          {.range = AnyFloat, .defaultValue = 0}                                                                      },
    {0x14A03F, L"[8]",                          EFloat,        ParameterHandlingBoth, L"COUNT8_Label",                       L"",                                  L"",                                          {.range = AnyFloat, .defaultValue = 0}                                                                      },
    {0x14A040, L"[9]",                          EFloat,        ParameterHandlingBoth, L"COUNT9_Label",                       L"",                                  L"",                                          {.range = AnyFloat, .defaultValue = 0}                                                                      },
    {0x14A041, L"[10]",                         EFloat,        ParameterHandlingBoth, L"COUNT10_Label",                      L"",                                  L"",                                          {.range = AnyFloat, .defaultValue = 0}                                                                      },
    {0x14A042, L"[11]",                         EFloat,        ParameterHandlingBoth, L"COUNT11_Label",                      L"",                                  L"",                                          {.range = AnyFloat, .defaultValue = 0}                                                                      },
    {0x14A043, L"[12]",                         EFloat,        ParameterHandlingBoth, L"COUNT12_Label",                      L"",                                  L"",                                          {.range = AnyFloat, .defaultValue = 0}                                                                      },
    {0x14A044, L"[13]",                         EFloat,        ParameterHandlingBoth, L"COUNT13_Label",                      L"",                                  L"",                                          {.range = AnyFloat, .defaultValue = 0}                                                                      },
    {0x14A045, L"[14]",                         EFloat,        ParameterHandlingBoth, L"COUNT14_Label",                      L"",                                  L"",                                          {.range = AnyFloat, .defaultValue = 0}                                                                      },
    {0x14A046, L"[15]",                         EFloat,        ParameterHandlingBoth, L"COUNT15_Label",                      L"",                                  L"",                                          {.range = AnyFloat, .defaultValue = 0}                                                                      },
    {0x14A047, L"[16]",                         EFloat,        ParameterHandlingBoth, L"COUNT16_Label",                      L"",                                  L"",                                          {.range = AnyFloat, .defaultValue = 0}                                                                      },
    {0x14B000, L"MAX_TRAVEL_SPEED_P",           EFloat,        ParameterHandlingRead, L"MAX_TRAVEL_SPEED_P_Label",           L"MAX_TRAVEL_SPEED_P_Help",           L"MAX_TRAVEL_SPEED_P_ConstantUnit",           {.range = AnyFloat, .displayFormat = L"%.2f"}                                                               },
    {0x14C000, L"MAX_TRAVEL_SPEED_M",           EFloat,        ParameterHandlingRead, L"MAX_TRAVEL_SPEED_M_Label",           L"MAX_TRAVEL_SPEED_M_Help",           L"MAX_TRAVEL_SPEED_M_ConstantUnit",           {.range = AnyFloat, .displayFormat = L"%.2f"}                                                               },
    {0x14D000, L"MAX_TRAVEL_SPEED_P_THRESHOLD", EFloat,        ParameterHandlingBoth, L"MAX_TRAVEL_SPEED_P_THRESHOLD_Label", L"MAX_TRAVEL_SPEED_P_THRESHOLD_Help", L"MAX_TRAVEL_SPEED_P_THRESHOLD_ConstantUnit", {.range = CNumericRange{0, 1000}, .displayFormat = L"%.2f"}                                                 },
    {0x14E000, L"MAX_TRAVEL_SPEED_M_THRESHOLD", EFloat,        ParameterHandlingBoth, L"MAX_TRAVEL_SPEED_M_THRESHOLD_Label", L"MAX_TRAVEL_SPEED_M_THRESHOLD_Help", L"MAX_TRAVEL_SPEED_M_THRESHOLD_ConstantUnit", {.range = CNumericRange{-1000, 0}, .displayFormat = L"%.2f"}                                                },
    {0x14F000, L"MAX_TRAVEL_SPEED_CLEAR",       EEnum8,        ParameterHandlingBoth, L"MAX_TRAVEL_SPEED_CLEAR_Label",       L"MAX_TRAVEL_SPEED_CLEAR_Help",       L"blank",                                     {.choices = MaxTravelSpeedClearValues}                                                                      },
    {0x150000, L"CYCLE_COUNT",                  EUInt32,       ParameterHandlingBoth, L"CYCLE_COUNT_Label",                  L"CYCLE_COUNT_Help",                  L"Cycle_Unit",                                {.range = CNumericRange{0, 100000}}                                                                         },
    {0x151000, L"CYCLE_COUNT_HI",               EFloat,        ParameterHandlingBoth, L"CYCLE_COUNT_HI_Label",               L"CYCLE_COUNT_HI_Help",               L"ZERO_TRAVEL_ERR_P_ConstantUnit",            {.range = CNumericRange{-9.99, 100}}                                                                        },
    {0x152000, L"CYCLE_COUNT_LO",               EFloat,        ParameterHandlingBoth, L"CYCLE_COUNT_LO_Label",               L"CYCLE_COUNT_LO_Help",               L"ZERO_TRAVEL_ERR_P_ConstantUnit",            {.range = CNumericRange{-10, 99.99}}                                                                        },
    {0x153000, L"CYCLE_COUNT_THRESHOLD",        EUInt32,       ParameterHandlingBoth, L"CYCLE_COUNT_THRESHOLD_Label",        L"CYCLE_COUNT_THRESHOLD_Help",        L"Cycle_Unit",                                {.range = CNumericRange{0, 100000}}                                                                         },
    {0x154000, L"ZERO_TRAVEL_ERR_TIME",         EFloat,        ParameterHandlingBoth, L"ZERO_TRAVEL_ERR_TIME_Label",         L"ZERO_TRAVEL_ERR_TIME_Help",         L"ZERO_TRAVEL_ERR_TIME_ConstantUnit",         {.range = CNumericRange{0, 3600}}                                                                           },
    {0x155000, L"ZERO_TRAVEL_ERR_P",            EFloat,        ParameterHandlingBoth, L"ZERO_TRAVEL_ERR_P_Label",            L"ZERO_TRAVEL_ERR_P_Help",            L"ZERO_TRAVEL_ERR_P_ConstantUnit",            {.range = CNumericRange{0, 100}, .displayFormat = L"%.2f"}                                                  },
    {0x156000, L"ZERO_TRAVEL_ERR_M",            EFloat,        ParameterHandlingBoth, L"ZERO_TRAVEL_ERR_M_Label",            L"ZERO_TRAVEL_ERR_M_Help",            L"ZERO_TRAVEL_ERR_M_ConstantUnit",            {.range = CNumericRange{-100, 0}, .displayFormat = L"%.2f"}                                                 },
    {0x157000, L"DEVIATION",                    EFloat,        ParameterHandlingRead, L"DEVIATION_Label",                    L"DEVIATION_Help",                    L"DEVIATION_ConstantUnit",                    {.range = AnyFloat}                                                                                         },
    {0x158000, L"DEVIATION_TIME",               EFloat,        ParameterHandlingBoth, L"DEVIATION_TIME_Label",               L"DEVIATION_TIME_Help",               L"DEVIATION_TIME_ConstantUnit",               {.range = CNumericRange{0, 19800}}                                                                          },
    {0x159000, L"DEVIATION_THRESHOLD_P",        EFloat,        ParameterHandlingBoth, L"DEVIATION_THRESHOLD_P_Label",        L"DEVIATION_THRESHOLD_P_Help",        L"DEVIATION_THRESHOLD_P_ConstantUnit",        {.range = CNumericRange{-99.99, 200}, .displayFormat = L"%.2f"}                                             },
    {0x15A000, L"DEVIATION_THRESHOLD_M",        EFloat,        ParameterHandlingBoth, L"DEVIATION_THRESHOLD_M_Label",        L"DEVIATION_THRESHOLD_M_Help",        L"DEVIATION_THRESHOLD_M_ConstantUnit",        {.range = CNumericRange{-100, 199.99}, .displayFormat = L"%.2f"}                                            },
    {0x15B000, L"VALVE_DIAG_STATUS",            EBitEnum32,    ParameterHandlingRead, L"VALVE_DIAG_STATUS_Label",            L"VALVE_DIAG_STATUS_Help",            L"blank",                                     {.refreshing = true, .choices = ValveDiagStatusBits, .displayMode = 1}                                      },
    {0x15C000, L"VALVE_DIAG_DETAIL_TYPE",       EEnum8,        ParameterHandlingRead, L"VALVE_DIAG_DETAIL_TYPE_Label",       L"VALVE_DIAG_DETAIL_TYPE_Help",       L"blank",                                     {.startsWithDefault = true, .choices = ValveDiagDetailTypeValues}                                           },
    {0x15D000, L"VALVE_DIAG_DETAIL_STATUS",     EUInt8,        ParameterHandlingRead, L"VALVE_DIAG_DETAIL_STATUS_Label",     L"VALVE_DIAG_DETAIL_STATUS_Help",     L"blank",                                     {.range = AnyUInt8}                                                                                         },
    {0x15E000, L"VALVE_DIAG_DETAIL_TIME",       EFFTimeValue,  ParameterHandlingRead, L"VALVE_DIAG_DETAIL_TIME_Label",       L"VALVE_DIAG_DETAIL_TIME_Help",       L"blank",                                     {}                                                                                                          },
    {0x15F000, L"VALVE_DIAG_DETAIL_VALUE_1",    EFloat,        ParameterHandlingRead, L"VALVE_DIAG_DETAIL_VALUE_1_Label",    L"VALVE_DIAG_DETAIL_VALUE_1_Help",    L"blank",                                     {.range = AnyFloat}                                                                                         },
    {0x160000, L"VALVE_DIAG_DETAIL_VALUE_2",    EFloat,        ParameterHandlingRead, L"VALVE_DIAG_DETAIL_VALUE_2_Label",    L"VALVE_DIAG_DETAIL_VALUE_2_Help",    L"blank",                                     {.range = AnyFloat}                                                                                         },
    {0x161000, L"VALVE_DIAG_DETAIL_VALUE_3",    EFloat,        ParameterHandlingRead, L"VALVE_DIAG_DETAIL_VALUE_3_Label",    L"VALVE_DIAG_DETAIL_VALUE_3_Help",    L"blank",                                     {.range = AnyFloat}                                                                                         },
    {0x162000, L"VALVE_DIAG_DETAIL_VALUE_4",    EFloat,        ParameterHandlingRead, L"VALVE_DIAG_DETAIL_VALUE_4_Label",    L"VALVE_DIAG_DETAIL_VALUE_4_Help",    L"blank",                                     {.range = AnyFloat}                                                                                         },
    {0x163000, L"VALVE_DIAG_DETAIL_VALUE_5",    EFloat,        ParameterHandlingRead, L"VALVE_DIAG_DETAIL_VALUE_5_Label",    L"VALVE_DIAG_DETAIL_VALUE_5_Help",    L"blank",                                     {.range = AnyFloat}                                                                                         },
    {0x164000, L"VALVE_DIAG_DETAIL_VALUE_6",    EUInt32,       ParameterHandlingRead, L"VALVE_DIAG_DETAIL_VALUE_6_Label",    L"VALVE_DIAG_DETAIL_VALUE_6_Help",    L"blank",                                     {.range = AnyUInt32}                                                                                        },
    {0x165000, L"VALVE_DIAG_DETAIL_VALUE_7",    EUInt32,       ParameterHandlingRead, L"VALVE_DIAG_DETAIL_VALUE_7_Label",    L"VALVE_DIAG_DETAIL_VALUE_7_Help",    L"blank",                                     {.range = AnyUInt32}                                                                                        },
    {0x166000, L"VALVE_DIAG_DETAIL_CLEAR",      EUInt8,        ParameterHandlingBoth, L"VALVE_DIAG_DETAIL_CLEAR_Label",      L"VALVE_DIAG_DETAIL_CLEAR_Help",      L"blank",                                     {.range = AnyUInt8}                                                                                         },
    {0x167000, L"VALVE_DIAG_ALARM_ENABLE",      EBitEnum32,    ParameterHandlingBoth, L"VALVE_DIAG_ALARM_ENABLE_Label",      L"VALVE_DIAG_ALARM_ENABLE_Help",      L"blank",                                     {.choices = ValveDiagAlarmEnableBits}                                                                       },
    {0x1C8048, L"TRAVEL_RATE_RATIO__RATIO1",    EFloat,        ParameterHandlingRead, L"RATIO1_Label",                       L"",                                  L"RATIO1_ConstantUnit",                       {.range = AnyFloat, .displayFormat = L"%.2f", .defaultValue = 0}                                            },
    {0x1C8049, L"TRAVEL_RATE_RATIO__RATIO2",    EFloat,        ParameterHandlingRead, L"RATIO2_Label",                       L"",                                  L"RATIO2_ConstantUnit",                       {.range = AnyFloat, .displayFormat = L"%.2f", .defaultValue = 0}                                            },
    {0x1C804A, L"TRAVEL_RATE_RATIO__RATIO3",    EFloat,        ParameterHandlingRead, L"RATIO3_Label",                       L"",                                  L"RATIO3_ConstantUnit",                       {.range = AnyFloat, .displayFormat = L"%.2f"}                                                               },
    {0x1C804B, L"TRAVEL_RATE_RATIO__RATIO4",    EFloat,        ParameterHandlingRead, L"RATIO4_Label",                       L"",                                  L"RATIO4_ConstantUnit",                       {.range = AnyFloat, .displayFormat = L"%.2f"}                                                               },
    {0x1C804C, L"TRAVEL_RATE_RATIO__RATIO5",    EFloat,        ParameterHandlingRead, L"RATIO5_Label",                       L"",                                  L"RATIO5_ConstantUnit",                       {.range = AnyFloat, .displayFormat = L"%.2f"}                                                               },
    {0x1C804D, L"TRAVEL_RATE_RATIO__RATIO6",    EFloat,        ParameterHandlingRead, L"RATIO6_Label",                       L"",                                  L"RATIO6_ConstantUnit",                       {.range = AnyFloat, .displayFormat = L"%.2f"}                                                               },
    {0x1C804E, L"TRAVEL_RATE_RATIO__RATIO7",    EFloat,        ParameterHandlingRead, L"RATIO7_Label",                       L"",                                  L"RATIO7_ConstantUnit",                       {.range = AnyFloat, .displayFormat = L"%.2f"}                                                               },
    {0x1C804F, L"TRAVEL_RATE_RATIO__RATIO8",    EFloat,        ParameterHandlingRead, L"RATIO8_Label",                       L"",                                  L"RATIO8_ConstantUnit",                       {.range = AnyFloat, .displayFormat = L"%.2f"}                                                               },
    {0x1C8050, L"TRAVEL_RATE_RATIO__RATIO9",    EFloat,        ParameterHandlingRead, L"RATIO9_Label",                       L"",                                  L"RATIO9_ConstantUnit",                       {.range = AnyFloat, .displayFormat = L"%.2f"}                                                               },
    {0x1C8051, L"TRAVEL_RATE_RATIO__RATIO10",   EFloat,        ParameterHandlingRead, L"RATIO10_Label",                      L"",                                  L"RATIO10_ConstantUnit",                      {.range = AnyFloat, .displayFormat = L"%.2f"}                                                               },
    {0x1C8052, L"TRAVEL_RATE_RATIO__RATIO11",   EFloat,        ParameterHandlingRead, L"RATIO11_Label",                      L"",                                  L"RATIO11_ConstantUnit",                      {.range = AnyFloat, .displayFormat = L"%.2f"}                                                               },
    {0x1C8053, L"TRAVEL_RATE_RATIO__RATIO12",   EFloat,        ParameterHandlingRead, L"RATIO12_Label",                      L"",                                  L"RATIO12_ConstantUnit",                      {.range = AnyFloat, .displayFormat = L"%.2f"}                                                               },
    {0x1C8054, L"TRAVEL_RATE_RATIO__RATIO13",   EFloat,        ParameterHandlingRead, L"RATIO13_Label",                      L"",                                  L"RATIO13_ConstantUnit",                      {.range = AnyFloat, .displayFormat = L"%.2f"}                                                               },
    {0x1C8055, L"TRAVEL_RATE_RATIO__RATIO14",   EFloat,        ParameterHandlingRead, L"RATIO14_Label",                      L"",                                  L"RATIO14_ConstantUnit",                      {.range = AnyFloat, .displayFormat = L"%.2f"}                                                               },
    {0x1C8056, L"TRAVEL_RATE_RATIO__RATIO15",   EFloat,        ParameterHandlingRead, L"RATIO15_Label",                      L"",                                  L"RATIO15_ConstantUnit",                      {.range = AnyFloat, .displayFormat = L"%.2f"}                                                               },
    {0x1C8057, L"TRAVEL_RATE_RATIO__RATIO16",   EFloat,        ParameterHandlingRead, L"RATIO16_Label",                      L"",                                  L"RATIO16_ConstantUnit",                      {.range = AnyFloat, .displayFormat = L"%.2f"}                                                               },
    {0x1C9000, L"STICK_SLIP_ENABLED",           EEnum32,       ParameterHandlingBoth, L"STICK_SLIP_ENABLED_Label",           L"STICK_SLIP_ENABLED_Help",           L"",                                          {.choices = StickSlipEnabledValues, .controlStyle = 2, .horizontal = true}                                  },
    {0x1CA000, L"ZERO_TRAVEL_ERROR_ENABLED",    EEnum32,       ParameterHandlingBoth, L"ZERO_TRAVEL_ERROR_ENABLED_Label",    L"ZERO_TRAVEL_ERROR_ENABLED_Help",    L"",                                          {.choices = ZeroTravelErrorEnabledValues, .controlStyle = 2, .horizontal = true}                            },
    {0x1CB000, L"SHUT_OFF_COUNT_ENABLED",       EEnum32,       ParameterHandlingBoth, L"SHUT_OFF_COUNT_ENABLED_Label",       L"SHUT_OFF_COUNT_ENABLED_Help",       L"",                                          {.choices = ShutOffCountEnabledValues, .controlStyle = 2, .horizontal = true}                               },
    {0x1CC000, L"MAX_TRAVEL_SPEED_ENABLED",     EEnum32,       ParameterHandlingBoth, L"MAX_TRAVEL_SPEED_ENABLED_Label",     L"MAX_TRAVEL_SPEED_ENABLED_Help",     L"",                                          {.choices = MaxTravelSpeedEnabledValues, .controlStyle = 2, .horizontal = true}                             },
    {0x1CD000, L"DEVIATION_ALARM_ENABLED",      EEnum32,       ParameterHandlingBoth, L"DEVIATION_ALARM_ENABLED_Label",      L"DEVIATION_ALARM_ENABLED_Help",      L"",                                          {.choices = DeviationAlarmEnabledValues, .controlStyle = 2, .horizontal = true}                             },
    {0x1CE000, L"TEMPERATURE_ALARM_ENABLED",    EEnum32,       ParameterHandlingBoth, L"TEMPERATURE_ALARM_ENABLED_Label",    L"TEMPERATURE_ALARM_ENABLED_Help",    L"",                                          {.choices = TemperatureAlarmEnabledValues, .controlStyle = 2, .horizontal = true}                           },
    {0x1CF000, L"CYCLE_COUNT_ENABLED",          EEnum32,       ParameterHandlingBoth, L"CYCLE_COUNT_ENABLED_Label",          L"CYCLE_COUNT_ENABLED_Help",          L"",                                          {.choices = CycleCountEnabledValues, .controlStyle = 2, .horizontal = true}                                 },
    {0x1D0000, L"TOTAL_STROKE_ENABLED",         EEnum32,       ParameterHandlingBoth, L"TOTAL_STROKE_ENABLED_Label",         L"TOTAL_STROKE_ENABLED_Help",         L"",                                          {.choices = TotalStrokeEnabledValues, .controlStyle = 2, .horizontal = true}                                },
});

// The order of the five groups is fixed by the stored layout, as that of the rows is. The first id
// is 0 throughout because the rows already carry their full number within the block: Joined adds
// it to each, so 0 + 0x135000 stays 0x135000. A block key or caption key that is not empty
// replaces the one in each row of its group, so a group whose rows set their own keys must not
// name one here. BlockTag takes this block's own method as its template argument. The array has to
// be constexpr at namespace scope, since Joined takes it as a template argument by reference.
constexpr ParameterGroup Groups[] = {
    {0x000000, BlockTag<MethodIds::DiagnosticsTagWritten>, Name, L""},
    {0x000000, BlockHeader,                                Name, L""},
    {0x000000, DiagnosticsModes,                           Name, L""},
    {0x000000, BlockError,                                 Name, L""},
    {0x000000, Diagnostics,                                L"",  L""},
};

// The first id is added to each row when the parameters are created: 0x02000000 + 0x14A047 gives
// 0x0214A047 for the last count. It leaves the low 12 bits free, so it does not disturb the
// numbering of members. A control reaches a parameter by the full id in decimal, as
// ToParameterId() reads base 10: DEVICE_STATUS, 0x02135000, has the tag 34820096. No unit
// relations are given, so the second pass of CreateParameters() has nothing to do and Joined
// changes no edit format. Table only views the joined array, which is a constant of static
// lifetime and so outlives it.
constexpr BlockTable Table{0x02000000, Joined<Groups>};
}  // namespace

// Must run once the store exists and before anything looks up a parameter of this block. Returning
// does not prove that the block is complete, as a failure is logged and not passed on: if the row
// STICK_SLIP_N failed, DEVICE_STATUS to EPM_DUTY would be there, and everything from the row X,
// 0x13B016, on would be absent. A caller that needs a certain parameter has to check for it.
// Creation follows the order of the table, so a related parameter further down does not exist yet
// while an earlier row is being created.
void CFFBlockParameterInitializerqerit_diag_block::Initialize()
{
    // The text is the place that the log names when a row fails. It is a plain string, which the
    // compiler does not compare with the name of the class, so it has to be changed by hand along
    // with it; otherwise a failure in this block would be looked for elsewhere. Run() uses it
    // twice, for the conversion of the error and for the guard around that.
    Run(Table, "CFFBlockParameterInitializerqerit_diag_block::Initialize");
}

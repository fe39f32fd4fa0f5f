/*
 * Describes one block's parameters as compile-time tables and hands them to a shared routine that
 * does the work at run time. Value lists come first because the parameter rows refer to them; the
 * rows are then gathered into groups, joined into one sequence and stored in a single block table
 * together with the value-to-unit links. The one method passes that table to Run and keeps no
 * state of its own. Changing a parameter therefore means editing data here, while ids repeated in
 * the rows, groups and unit links have to be kept in step by hand.
 */
#include "DtmSpecific/blocks/FFBlockParameterInitializer.h"

#include "DtmSpecific/blocks/Records.h"
#include "DtmSpecific/ids/MethodIds.h"

using namespace BlockTables;

namespace
{
// The single entry is 65535, or 0xFFFF, the largest number 16 bits can hold, which is why the
// TRANSDUCER_TYPE row that uses this list is an EEnum16 and not an EEnum8 like most lists here.
// That row is read-only and sets startsWithDefault without giving a defaultValue, so the default
// is whatever the options type supplies for an omitted member.
constexpr CPossibleEnumValue TransducerTypeValues[] = {
    {65535, L"TRANSDUCER_TYPE_65535_EnumDescr", L"TRANSDUCER_TYPE_65535_EnumHelp"},
};

// The codes run without a gap from 16 to 25, so the first entry, at index 0, stands for 16 and the
// last, at index 9, for 25. Use the stored number and not the array position when looking up a
// code. Zero is not in the list. The number appears again inside both text keys of an entry, so a
// new code needs three matching edits. XD_ERROR, the read-only row using the list, also sets
// startsWithDefault with no explicit defaultValue.
constexpr CPossibleEnumValue XdErrorValues[] = {
    {16, L"XD_ERROR_16_EnumDescr", L"XD_ERROR_16_EnumHelp"},
    {17, L"XD_ERROR_17_EnumDescr", L"XD_ERROR_17_EnumHelp"},
    {18, L"XD_ERROR_18_EnumDescr", L"XD_ERROR_18_EnumHelp"},
    {19, L"XD_ERROR_19_EnumDescr", L"XD_ERROR_19_EnumHelp"},
    {20, L"XD_ERROR_20_EnumDescr", L"XD_ERROR_20_EnumHelp"},
    {21, L"XD_ERROR_21_EnumDescr", L"XD_ERROR_21_EnumHelp"},
    {22, L"XD_ERROR_22_EnumDescr", L"XD_ERROR_22_EnumHelp"},
    {23, L"XD_ERROR_23_EnumDescr", L"XD_ERROR_23_EnumHelp"},
    {24, L"XD_ERROR_24_EnumDescr", L"XD_ERROR_24_EnumHelp"},
    {25, L"XD_ERROR_25_EnumDescr", L"XD_ERROR_25_EnumHelp"},
};

// The numbers are sparse: after 0, 1 and 2 come 110, 253 and 255, so an entry's index says nothing
// about its value; index 3, for example, holds 110. The list serves CAL_ENUM at 0x120014, which is
// declared for both reading and writing, so these are also the values offered for a write. Since
// that row is an EEnum8, 255 is already the top of its range and a larger code would need a wider
// row type.
constexpr CPossibleEnumValue CalEnumValues[] = {
    {0,   L"CAL_ENUM_0_EnumDescr",   L"CAL_ENUM_0_EnumHelp"},
    {1,   L"CAL_ENUM_1_EnumDescr",   L""                   },
    {2,   L"CAL_ENUM_2_EnumDescr",   L""                   },
    {110, L"CAL_ENUM_110_EnumDescr", L""                   },
    {253, L"CAL_ENUM_253_EnumDescr", L""                   },
    {255, L"CAL_ENUM_255_EnumDescr", L""                   },
};

// Every number in CalEnumValues occurs here too (0, 1, 2, 110, 253 and 255), and 11, 12, 111, 220,
// 221 and 222 are added. The two lists still use different text keys, CAL_STATUS_ against
// CAL_ENUM_, so one cannot replace the other without changing the text that is shown. This one
// belongs to the CAL_STATUS row at 0x121000, which is read-only, whereas CAL_ENUM can be written.
// A number added to one list is not picked up by the other.
constexpr CPossibleEnumValue CalStatusValues[] = {
    {0,   L"CAL_STATUS_0_EnumDescr",   L"CAL_STATUS_0_EnumHelp"},
    {1,   L"CAL_STATUS_1_EnumDescr",   L""                     },
    {2,   L"CAL_STATUS_2_EnumDescr",   L""                     },
    {11,  L"CAL_STATUS_11_EnumDescr",  L""                     },
    {12,  L"CAL_STATUS_12_EnumDescr",  L""                     },
    {110, L"CAL_STATUS_110_EnumDescr", L""                     },
    {111, L"CAL_STATUS_111_EnumDescr", L""                     },
    {220, L"CAL_STATUS_220_EnumDescr", L""                     },
    {221, L"CAL_STATUS_221_EnumDescr", L""                     },
    {222, L"CAL_STATUS_222_EnumDescr", L""                     },
    {253, L"CAL_STATUS_253_EnumDescr", L""                     },
    {255, L"CAL_STATUS_255_EnumDescr", L""                     },
};

// Used by the read-only PACKING_TYPE row at 0x128000. That row sets nothing beyond its choices, so
// presentation options such as controlStyle keep the defaults of the options type, unlike the
// two-way choices further down.
constexpr CPossibleEnumValue PackingTypeValues[] = {
    {0, L"PACKING_TYPE_0_EnumDescr", L"PACKING_TYPE_0_EnumHelp"},
    {1, L"PACKING_TYPE_1_EnumDescr", L"PACKING_TYPE_1_EnumHelp"},
    {2, L"PACKING_TYPE_2_EnumDescr", L"PACKING_TYPE_2_EnumHelp"},
};

// Ten consecutive values, 0 to 9, so index and value happen to agree here; that does not hold for
// the calibration lists above, and shared code must not count on it. The ACTUATOR_SIZE row that
// uses the list is the only one in these tables to set userWord, to 1000, so keep that option when
// copying or reworking the row.
constexpr CPossibleEnumValue ActuatorSizeValues[] = {
    {0, L"ACTUATOR_SIZE_0_EnumDescr", L"ACTUATOR_SIZE_0_EnumHelp"},
    {1, L"ACTUATOR_SIZE_1_EnumDescr", L"ACTUATOR_SIZE_1_EnumHelp"},
    {2, L"ACTUATOR_SIZE_2_EnumDescr", L"ACTUATOR_SIZE_2_EnumHelp"},
    {3, L"ACTUATOR_SIZE_3_EnumDescr", L"ACTUATOR_SIZE_3_EnumHelp"},
    {4, L"ACTUATOR_SIZE_4_EnumDescr", L"ACTUATOR_SIZE_4_EnumHelp"},
    {5, L"ACTUATOR_SIZE_5_EnumDescr", L"ACTUATOR_SIZE_5_EnumHelp"},
    {6, L"ACTUATOR_SIZE_6_EnumDescr", L"ACTUATOR_SIZE_6_EnumHelp"},
    {7, L"ACTUATOR_SIZE_7_EnumDescr", L"ACTUATOR_SIZE_7_EnumHelp"},
    {8, L"ACTUATOR_SIZE_8_EnumDescr", L"ACTUATOR_SIZE_8_EnumHelp"},
    {9, L"ACTUATOR_SIZE_9_EnumDescr", L"ACTUATOR_SIZE_9_EnumHelp"},
};

// Serves the read-only POSITIONER_ACTION row at 0x12A000, which asks for controlStyle 2 with
// horizontal set. The rows for ACTUATOR_ACTION, POSITIONER_TYPE and VALVE_ACTION carry the same
// pair of options, so a change of presentation meant for all four has to be made in each row.
constexpr CPossibleEnumValue PositionerActionValues[] = {
    {0, L"POSITIONER_ACTION_0_EnumDescr", L"POSITIONER_ACTION_0_EnumHelp"},
    {1, L"POSITIONER_ACTION_1_EnumDescr", L"POSITIONER_ACTION_1_EnumHelp"},
};

// Has the same 0 and 1 as PositionerActionValues but its own text keys, because the two parameters
// are described separately: this list goes with 0x12B000 and the other with 0x12A000. Merging them
// would show the positioner's wording for the actuator, or the reverse.
constexpr CPossibleEnumValue ActuatorActionValues[] = {
    {0, L"ACTUATOR_ACTION_0_EnumDescr", L"ACTUATOR_ACTION_0_EnumHelp"},
    {1, L"ACTUATOR_ACTION_1_EnumDescr", L"ACTUATOR_ACTION_1_EnumHelp"},
};

// Goes with the read-only row at 0x12C000. The row is an EEnum8 although only two values are
// listed, so the device value still takes the 8-bit enumeration type and is not treated as a
// Boolean.
constexpr CPossibleEnumValue PositionerTypeValues[] = {
    {0, L"POSITIONER_TYPE_0_EnumDescr", L"POSITIONER_TYPE_0_EnumHelp"},
    {1, L"POSITIONER_TYPE_1_EnumDescr", L"POSITIONER_TYPE_1_EnumHelp"},
};

// Goes with the row at 0x12D000, the last of the four that combine controlStyle 2 with the
// horizontal option. The list itself holds only values and text keys; how the choice is presented
// is decided in the row, so the list can be reused with another presentation.
constexpr CPossibleEnumValue ValveActionValues[] = {
    {0, L"VALVE_ACTION_0_EnumDescr", L"VALVE_ACTION_0_EnumHelp"},
    {1, L"VALVE_ACTION_1_EnumDescr", L"VALVE_ACTION_1_EnumHelp"},
};

// Also a two-value list, but its row at 0x12E000 sets neither controlStyle nor horizontal. It
// therefore gets the default presentation options, unlike the VALVE_ACTION row just before it,
// even though the data has the same shape.
constexpr CPossibleEnumValue ValveMotionValues[] = {
    {0, L"VALVE_MOTION_0_EnumDescr", L"VALVE_MOTION_0_EnumHelp"},
    {1, L"VALVE_MOTION_1_EnumDescr", L"VALVE_MOTION_1_EnumHelp"},
};

// Four consecutive values for the read-only row at 0x12F000. That row sets controlStyle 2 but
// leaves horizontal out, so it matches neither the two-value action rows, which set both, nor
// VALVE_MOTION, which sets none. This is the last value list; all of them stand before the row
// tables because a constexpr initializer can only name what has already been declared.
constexpr CPossibleEnumValue FlowCharacteristicValues[] = {
    {0, L"FLOW_CHARACTERISTIC_0_EnumDescr", L"FLOW_CHARACTERISTIC_0_EnumHelp"},
    {1, L"FLOW_CHARACTERISTIC_1_EnumDescr", L"FLOW_CHARACTERISTIC_1_EnumHelp"},
    {2, L"FLOW_CHARACTERISTIC_2_EnumDescr", L"FLOW_CHARACTERISTIC_2_EnumHelp"},
    {3, L"FLOW_CHARACTERISTIC_3_EnumDescr", L"FLOW_CHARACTERISTIC_3_EnumHelp"},
};

// The four members of the mode parameter, with consecutive ids from 0x10506F to 0x105072. Only
// TARGET has a postWriteAction, so writing it is tied to TransducerTargetWritten, while writing
// PERMITTED or NORMAL has no such method. ACTUAL is read-only and marked as refreshing. PERMITTED
// is a bit set, not a single choice: its default 0x88 is 0x80 plus 0x08, so two bits are on at
// once. Options use designated initializers, which C++20 requires in the order the members are
// declared; an option left out keeps its default.
constexpr auto TransducerModes = Rows({
    {0x10506F, L"TARGET",    EEnum8,    ParameterHandlingBoth, L"target_mode",    L"target_mode_help",    L"blank", {.defaultValue = 0x01, .choices = SimpleTargetModeValues, .postWriteAction = MethodIds::TransducerTargetWritten}},
    {0x105070, L"ACTUAL",    EEnum8,    ParameterHandlingRead, L"actual_mode",    L"actual_mode_help",    L"blank", {.refreshing = true, .defaultValue = 0x01, .choices = SimpleActualModeValues}                                   },
    {0x105071, L"PERMITTED", EBitEnum8, ParameterHandlingBoth, L"permitted_mode", L"permitted_mode_help", L"blank", {.defaultValue = 0x88, .choices = SimplePermittedModeBits}                                                      },
    {0x105072, L"NORMAL",    EEnum8,    ParameterHandlingBoth, L"normal_mode",    L"normal_mode_help",    L"blank", {.choices = SimpleTargetModeValues}                                                                             },
});

// Caption key shared by the four rows 0x10E010 to 0x10E013: the two range ends, their unit and the
// decimal setting. Keeping it in one constant means the rows cannot end up with different
// spellings of the key. It has to be declared before Positioner, whose initializer reads it at
// compile time.
constexpr CLiteral Range = L"online_device_input_signal_range_Label";
// Caption key shared by the seven rows 0x124068 to 0x12406E. Those rows are named only [1] to [7],
// so the caption and each row's own label are what tell a reader which value is meant. Their
// decimals differ by row: the fourth is formatted with %.2f, the first, second and sixth with
// %.3f, and the third, fifth and seventh with %.4f.
constexpr CLiteral Tuning = L"online_device_dynamic_characteristics_Label";

// The digits above the last three hex digits pick the parameter and the last three pick a part of
// it: 0x10D00E and 0x10D00F are STATUS and VALUE of 0x10D. Names repeat, with [1] occurring in
// five parameters, so only the id identifies a row. Array elements count up in hex: element n of
// 0x132 is 0x132018 + (n - 1), so [10] is 0x132021, and 0x133 carries on from 0x133028. Rows are
// not strictly sorted by id, since 0x109001 precedes 0x109000, so a binary search by id would
// fail.
constexpr auto Positioner = Rows({
    {0x109001, L"TRANSDUCER_DIRECTORY",  EUInt16,        ParameterHandlingBoth, L"TRANSDUCER_DIRECTORY_Label",           L"",                           L"",                                   {.range = AnyUInt16}                                                                                 },
    {0x109000, L"TRANSDUCER_DIRECTORY",  EFFValueArray,  ParameterHandlingBoth, L"TRANSDUCER_DIRECTORY_Label",           L"",                           L"",                                   {.length = 2}                                                                                        },
    {0x109002, L"[1]",                   EUInt16,        ParameterHandlingRead, L"TRANSDUCER_DIRECTORY_ELEMENT_0_Label", L"blk_char_help",              L"blank",                              {.captionKey = L"TRANSDUCER_DIRECTORY_Label", .range = AnyUInt16}                                    },
    {0x109003, L"[2]",                   EUInt16,        ParameterHandlingRead, L"TRANSDUCER_DIRECTORY_ELEMENT_1_Label", L"blk_char_help",              L"blank",                              {.captionKey = L"TRANSDUCER_DIRECTORY_Label", .range = AnyUInt16}                                    },
    {0x10A000, L"TRANSDUCER_TYPE",       EEnum16,        ParameterHandlingRead, L"TRANSDUCER_TYPE_Label",                L"TRANSDUCER_TYPE_Help",       L"",                                   {.startsWithDefault = true, .choices = TransducerTypeValues}                                         },
    {0x10B000, L"XD_ERROR",              EEnum8,         ParameterHandlingRead, L"XD_ERROR_Label",                       L"XD_ERROR_Help",              L"",                                   {.startsWithDefault = true, .choices = XdErrorValues}                                                },
    {0x10C001, L"COLLECTION_DIRECTORY",  EUInt32,        ParameterHandlingBoth, L"COLLECTION_DIRECTORY_Label",           L"COLLECTION_DIRECTORY_Help",  L"",                                   {.range = AnyUInt32}                                                                                 },
    {0x10C002, L"[1]",                   EUInt32,        ParameterHandlingRead, L"COLLECTION_DIRECTORY_ELEMENT_0_Label", L"blk_char_help",              L"blank",                              {.captionKey = L"COLLECTION_DIRECTORY_Name", .range = AnyUInt32}                                     },
    {0x10C003, L"[2]",                   EUInt32,        ParameterHandlingRead, L"COLLECTION_DIRECTORY_ELEMENT_1_Label", L"blk_char_help",              L"blank",                              {.captionKey = L"COLLECTION_DIRECTORY_Name", .range = AnyUInt32}                                     },
    {0x10C004, L"[3]",                   EUInt32,        ParameterHandlingRead, L"COLLECTION_DIRECTORY_ELEMENT_2_Label", L"blk_char_help",              L"blank",                              {.captionKey = L"COLLECTION_DIRECTORY_Name", .range = AnyUInt32}                                     },
    {0x10C000, L"COLLECTION_DIRECTORY",  EFFValueArray,  ParameterHandlingBoth, L"COLLECTION_DIRECTORY_Label",           L"",                           L"",                                   {.length = 3}                                                                                        },
    {0x10D00E, L"STATUS",                EEnum8,         ParameterHandlingBoth, L"status_label",                         L"status_contained_help",      L"blank",                              {.captionKey = L"FinalValueCaption", .refreshing = true, .choices = FFStatusValues}                  },
    {0x10D00F, L"VALUE",                 EFloat,         ParameterHandlingBoth, L"VALUE_Label",                          L"VALUE_Help",                 L"",                                   {.captionKey = L"FinalValueCaption", .refreshing = true, .range = AnyFloat, .displayFormat = L"%.1f"}},
    {0x10E010, L"EU_100",                EFloat,         ParameterHandlingRead, L"eu_100",                               L"eu_100_help",                L"",                                   {.captionKey = Range, .range = AnyFloat, .displayFormat = L"%.1f", .defaultValue = 100}              },
    {0x10E011, L"EU_0",                  EFloat,         ParameterHandlingRead, L"eu_0",                                 L"eu_0_help",                  L"",                                   {.captionKey = Range, .range = AnyFloat, .displayFormat = L"%.1f", .defaultValue = 0}                },
    {0x10E012, L"UNITS_INDEX",           EEnum16,        ParameterHandlingRead, L"units_index",                          L"units_index_help",           L"blank",                              {.captionKey = Range, .scaleEnds = 2, .startsWithDefault = true, .choices = PercentUnitValues}       },
    {0x10E013, L"DECIMAL",               EInt8,          ParameterHandlingRead, L"decimal",                              L"decimal_help",               L"blank",                              {.captionKey = Range, .range = AnyInt8, .defaultValue = 0}                                           },
    {0x10F000, L"FINAL_VALUE_CUTOFF_HI", EFloat,         ParameterHandlingRead, L"FINAL_VALUE_CUTOFF_HI_Label",          L"FINAL_VALUE_CUTOFF_HI_Help", L"FINAL_VALUE_CUTOFF_HI_ConstantUnit", {.range = CNumericRange{1, 19999}}                                                                   },
    {0x110000, L"FINAL_VALUE_CUTOFF_LO", EFloat,         ParameterHandlingRead, L"FINAL_VALUE_CUTOFF_LO_Label",          L"FINAL_VALUE_CUTOFF_LO_Help", L"FINAL_VALUE_CUTOFF_LO_ConstantUnit", {.range = CNumericRange{-19999, 1}}                                                                  },
    {0x11100E, L"STATUS",                EEnum8,         ParameterHandlingRead, L"status_label",                         L"status_contained_help",      L"blank",                              {.captionKey = L"FinalPositionValueCaption", .refreshing = true, .choices = FFStatusValues}          },
    {0x11100F, L"VALUE",                 EFloat,         ParameterHandlingRead, L"POSITION_VALUE_Label",                 L"POSITION_VALUE_Help",        L"",                                   {.refreshing = true, .range = AnyFloat, .displayFormat = L"%.1f"}                                    },
    {0x112000, L"SERVO_GAIN",            EFloat,         ParameterHandlingRead, L"SERVO_GAIN_Label",                     L"SERVO_GAIN_Help",            L"blank",                              {.range = AnyFloat}                                                                                  },
    {0x113000, L"SERVO_RESET",           EFloat,         ParameterHandlingRead, L"SERVO_RESET_Label",                    L"SERVO_RESET_Help",           L"blank",                              {.range = AnyFloat}                                                                                  },
    {0x114000, L"SERVO_RATE",            EFloat,         ParameterHandlingRead, L"SERVO_RATE_Label",                     L"SERVO_RATE_Help",            L"blank",                              {.range = AnyFloat}                                                                                  },
    {0x115000, L"ACT_FAIL_ACTION",       EUInt8,         ParameterHandlingRead, L"ACT_FAIL_ACTION_Label",                L"ACT_FAIL_ACTION_Help",       L"",                                   {.range = AnyUInt8}                                                                                  },
    {0x116000, L"ACT_MAN_ID",            EUInt32,        ParameterHandlingRead, L"ACT_MAN_ID_Label",                     L"ACT_MAN_ID_Help",            L"",                                   {.range = AnyUInt32}                                                                                 },
    {0x117000, L"ACT_MODEL_NUM",         EFFVisible,     ParameterHandlingRead, L"ACT_MODEL_NUM_Label",                  L"ACT_MODEL_NUM_Help",         L"",                                   {.length = 32}                                                                                       },
    {0x118000, L"ACT_SN",                EFFVisible,     ParameterHandlingRead, L"ACT_SN_Label",                         L"ACT_SN_Help",                L"",                                   {.length = 32}                                                                                       },
    {0x119000, L"VALVE_MAN_ID",          EUInt32,        ParameterHandlingRead, L"VALVE_MAN_ID_Label",                   L"VALVE_MAN_ID_Help",          L"",                                   {.range = AnyUInt32}                                                                                 },
    {0x11A000, L"VALVE_MODEL_NUM",       EFFVisible,     ParameterHandlingRead, L"VALVE_MODEL_NUM_Label",                L"VALVE_MODEL_NUM_Help",       L"",                                   {.length = 32}                                                                                       },
    {0x11B000, L"VALVE_SN",              EFFVisible,     ParameterHandlingRead, L"VALVE_SN_Label",                       L"VALVE_SN_Help",              L"",                                   {.length = 32}                                                                                       },
    {0x11C000, L"VALVE_TYPE",            EUInt8,         ParameterHandlingRead, L"VALVE_TYPE_Label",                     L"VALVE_TYPE_Help",            L"",                                   {.range = AnyUInt8}                                                                                  },
    {0x11D000, L"XD_CAL_LOC",            EFFVisible,     ParameterHandlingBoth, L"XD_CAL_LOC_Label",                     L"XD_CAL_LOC_Help",            L"",                                   {.length = 32}                                                                                       },
    {0x11E000, L"XD_CAL_DATE",           EFFDateAndTime, ParameterHandlingBoth, L"XD_CAL_DATE_Label",                    L"XD_CAL_DATE_Help",           L"",                                   {}                                                                                                   },
    {0x11F000, L"XD_CAL_WHO",            EFFVisible,     ParameterHandlingBoth, L"XD_CAL_WHO_Label",                     L"XD_CAL_WHO_Help",            L"",                                   {.length = 32}                                                                                       },
    {0x120014, L"CAL_ENUM",              EEnum8,         ParameterHandlingBoth, L"CAL_ENUM_Label",                       L"CAL_ENUM_Help",              L"blank",                              {.choices = CalEnumValues}                                                                           },
    {0x120015, L"CAL_VAL",               EFloat,         ParameterHandlingBoth, L"CAL_VAL_Label",                        L"CAL_VAL_Help",               L"blank",                              {.range = AnyFloat}                                                                                  },
    {0x121000, L"CAL_STATUS",            EEnum8,         ParameterHandlingRead, L"CAL_STATUS_Label",                     L"CAL_STATUS_Help",            L"blank",                              {.choices = CalStatusValues}                                                                         },
    {0x122000, L"MEASUREMENT_STATUS",    EBitEnum32,     ParameterHandlingRead, L"MEASUREMENT_STATUS_Label",             L"MEASUREMENT_STATUS_Help",    L"blank",                              {.choices = MeasurementStatusBits}                                                                   },
    {0x123000, L"TEMP",                  EFloat,         ParameterHandlingRead, L"TEMP_Label",                           L"TEMP_Help",                  L"TEMP_ConstantUnit",                  {.refreshing = true, .range = AnyFloat}                                                              },
    {0x124068, L"[1]",                   EFloat,         ParameterHandlingRead, L"P_Label",                              L"pid_param_help",             L"P_ConstantUnit",                     {.captionKey = Tuning, .range = CNumericRange{-19999, 19999}, .displayFormat = L"%.3f"}              },
    {0x124069, L"[2]",                   EFloat,         ParameterHandlingRead, L"I_Label",                              L"pid_param_help",             L"I_ConstantUnit",                     {.captionKey = Tuning, .range = CNumericRange{-19999, 19999}, .displayFormat = L"%.3f"}              },
    {0x12406A, L"[3]",                   EFloat,         ParameterHandlingRead, L"D_Label",                              L"pid_param_help",             L"D_ConstantUnit",                     {.captionKey = Tuning, .range = CNumericRange{-19999, 19999}, .displayFormat = L"%.4f"}              },
    {0x12406B, L"[4]",                   EFloat,         ParameterHandlingRead, L"GE_Label",                             L"pid_param_help",             L"GE_ConstantUnit",                    {.captionKey = Tuning, .range = CNumericRange{0, 100}, .displayFormat = L"%.2f"}                     },
    {0x12406C, L"[5]",                   EFloat,         ParameterHandlingRead, L"GP_Label",                             L"pid_param_help",             L"GP_ConstantUnit",                    {.captionKey = Tuning, .range = CNumericRange{-19999, 19999}, .displayFormat = L"%.4f"}              },
    {0x12406D, L"[6]",                   EFloat,         ParameterHandlingRead, L"GI_Label",                             L"pid_param_help",             L"GI_ConstantUnit",                    {.captionKey = Tuning, .range = CNumericRange{-19999, 19999}, .displayFormat = L"%.3f"}              },
    {0x12406E, L"[7]",                   EFloat,         ParameterHandlingRead, L"GD_Label",                             L"pid_param_help",             L"GD_ConstantUnit",                    {.captionKey = Tuning, .range = CNumericRange{-19999, 19999}, .displayFormat = L"%.4f"}              },
    {0x125000, L"EPM_DUTY",              EFloat,         ParameterHandlingBoth, L"EPM_DUTY_Label",                       L"EPM_DUTY_Help",              L"unit_code_1342",                     {.refreshing = true, .range = CNumericRange{0, 100}}                                                 },
    {0x126000, L"POSITIONER_ID",         EFFVisible,     ParameterHandlingBoth, L"POSITIONER_ID_Label",                  L"POSITIONER_ID_Help",         L"blank",                              {.length = 8}                                                                                        },
    {0x127000, L"SCRATCH_PAD",           EFFVisible,     ParameterHandlingBoth, L"SCRATCH_PAD_Label",                    L"SCRATCH_PAD_Help",           L"blank",                              {.length = 32}                                                                                       },
    {0x128000, L"PACKING_TYPE",          EEnum8,         ParameterHandlingRead, L"PACKING_TYPE_Label",                   L"PACKING_TYPE_Help",          L"blank",                              {.choices = PackingTypeValues}                                                                       },
    {0x129000, L"ACTUATOR_SIZE",         EEnum8,         ParameterHandlingRead, L"ACTUATOR_SIZE_Label",                  L"ACTUATOR_SIZE_Help",         L"blank",                              {.choices = ActuatorSizeValues, .userWord = 1000}                                                    },
    {0x12A000, L"POSITIONER_ACTION",     EEnum8,         ParameterHandlingRead, L"POSITIONER_ACTION_Label",              L"POSITIONER_ACTION_Help",     L"blank",                              {.choices = PositionerActionValues, .controlStyle = 2, .horizontal = true}                           },
    {0x12B000, L"ACTUATOR_ACTION",       EEnum8,         ParameterHandlingRead, L"ACTUATOR_ACTION_Label",                L"ACTUATOR_ACTION_Help",       L"blank",                              {.choices = ActuatorActionValues, .controlStyle = 2, .horizontal = true}                             },
    {0x12C000, L"POSITIONER_TYPE",       EEnum8,         ParameterHandlingRead, L"POSITIONER_TYPE_Label",                L"POSITIONER_TYPE_Help",       L"blank",                              {.choices = PositionerTypeValues, .controlStyle = 2, .horizontal = true}                             },
    {0x12D000, L"VALVE_ACTION",          EEnum8,         ParameterHandlingRead, L"VALVE_ACTION_Label",                   L"VALVE_ACTION_Help",          L"blank",                              {.choices = ValveActionValues, .controlStyle = 2, .horizontal = true}                                },
    {0x12E000, L"VALVE_MOTION",          EEnum8,         ParameterHandlingRead, L"VALVE_MOTION_Label",                   L"VALVE_MOTION_Help",          L"blank",                              {.choices = ValveMotionValues}                                                                       },
    {0x12F000, L"FLOW_CHARACTERISTIC",   EEnum8,         ParameterHandlingRead, L"FLOW_CHARACTERISTIC_Label",            L"",                           L"blank",                              {.choices = FlowCharacteristicValues, .controlStyle = 2}                                             },
    {0x130000, L"CAL_OPEN",              EFloat,         ParameterHandlingBoth, L"CAL_OPEN_Label",                       L"CAL_OPEN_Help",              L"DegreeUnit",                         {.range = AnyFloat, .displayFormat = L"%.3f"}                                                        },
    {0x131000, L"CAL_SHUT",              EFloat,         ParameterHandlingBoth, L"CAL_SHUT_Label",                       L"CAL_SHUT_Help",              L"DegreeUnit",                         {.range = AnyFloat, .displayFormat = L"%.3f"}                                                        },
    {0x132018, L"[1]",                   EFloat,         ParameterHandlingRead, L"IN1_Label",                            L"IN1_Help",                   L"IN1_ConstantUnit",                   {.range = CNumericRange{-19999, 1}, .displayFormat = L"%.2f"}                                        },
    {0x132019, L"[2]",                   EFloat,         ParameterHandlingRead, L"IN2_Label",                            L"IN2_Help",                   L"IN2_ConstantUnit",                   {.range = CNumericRange{1, 1}, .displayFormat = L"%.2f"}                                             },
    {0x13201A, L"[3]",                   EFloat,         ParameterHandlingRead, L"IN3_Label",                            L"IN3_Help",                   L"IN3_ConstantUnit",                   {.range = CNumericRange{1, 1}, .displayFormat = L"%.2f"}                                             },
    {0x13201B, L"[4]",                   EFloat,         ParameterHandlingRead, L"IN4_Label",                            L"IN4_Help",                   L"IN4_ConstantUnit",                   {.range = CNumericRange{1, 1}, .displayFormat = L"%.2f"}                                             },
    {0x13201C, L"[5]",                   EFloat,         ParameterHandlingRead, L"IN5_Label",                            L"IN5_Help",                   L"IN5_ConstantUnit",                   {.range = CNumericRange{1, 1}, .displayFormat = L"%.2f"}                                             },
    {0x13201D, L"[6]",                   EFloat,         ParameterHandlingRead, L"IN6_Label",                            L"IN6_Help",                   L"IN6_ConstantUnit",                   {.range = CNumericRange{1, 1}, .displayFormat = L"%.2f"}                                             },
    {0x13201E, L"[7]",                   EFloat,         ParameterHandlingRead, L"IN7_Label",                            L"IN7_Help",                   L"IN7_ConstantUnit",                   {.range = CNumericRange{1, 1}, .displayFormat = L"%.2f"}                                             },
    {0x13201F, L"[8]",                   EFloat,         ParameterHandlingRead, L"IN8_Label",                            L"IN8_Help",                   L"IN8_ConstantUnit",                   {.range = CNumericRange{1, 1}, .displayFormat = L"%.2f"}                                             },
    {0x132020, L"[9]",                   EFloat,         ParameterHandlingRead, L"IN9_Label",                            L"IN9_Help",                   L"IN9_ConstantUnit",                   {.range = CNumericRange{1, 1}, .displayFormat = L"%.2f"}                                             },
    {0x132021, L"[10]",                  EFloat,         ParameterHandlingRead, L"IN10_Label",                           L"IN10_Help",                  L"IN10_ConstantUnit",                  {.range = CNumericRange{1, 1}, .displayFormat = L"%.2f"}                                             },
    {0x132022, L"[11]",                  EFloat,         ParameterHandlingRead, L"IN11_Label",                           L"IN11_Help",                  L"IN11_ConstantUnit",                  {.range = CNumericRange{1, 1}, .displayFormat = L"%.2f"}                                             },
    {0x132023, L"[12]",                  EFloat,         ParameterHandlingRead, L"IN12_Label",                           L"IN12_Help",                  L"IN12_ConstantUnit",                  {.range = CNumericRange{1, 1}, .displayFormat = L"%.2f"}                                             },
    {0x132024, L"[13]",                  EFloat,         ParameterHandlingRead, L"IN13_Label",                           L"IN13_Help",                  L"IN13_ConstantUnit",                  {.range = CNumericRange{1, 1}, .displayFormat = L"%.2f"}                                             },
    {0x132025, L"[14]",                  EFloat,         ParameterHandlingRead, L"IN14_Label",                           L"IN14_Help",                  L"IN14_ConstantUnit",                  {.range = CNumericRange{1, 1}, .displayFormat = L"%.2f"}                                             },
    {0x132026, L"[15]",                  EFloat,         ParameterHandlingRead, L"IN15_Label",                           L"IN15_Help",                  L"IN15_ConstantUnit",                  {.range = CNumericRange{1, 1}, .displayFormat = L"%.2f"}                                             },
    {0x132027, L"[16]",                  EFloat,         ParameterHandlingRead, L"IN16_Label",                           L"IN16_Help",                  L"IN16_ConstantUnit",                  {.range = CNumericRange{1, 19999}, .displayFormat = L"%.2f"}                                         },
    {0x133028, L"[1]",                   EFloat,         ParameterHandlingRead, L"OUT1_Label",                           L"OUT1_Help",                  L"OUT1_ConstantUnit",                  {.range = CNumericRange{-19999, 1}, .displayFormat = L"%.2f"}                                        },
    {0x133029, L"[2]",                   EFloat,         ParameterHandlingRead, L"OUT2_Label",                           L"OUT2_Help",                  L"OUT2_ConstantUnit",                  {.range = CNumericRange{1, 1}, .displayFormat = L"%.2f"}                                             },
    {0x13302A, L"[3]",                   EFloat,         ParameterHandlingRead, L"OUT3_Label",                           L"OUT3_Help",                  L"OUT3_ConstantUnit",                  {.range = CNumericRange{1, 1}, .displayFormat = L"%.2f"}                                             },
    {0x13302B, L"[4]",                   EFloat,         ParameterHandlingRead, L"OUT4_Label",                           L"OUT4_Help",                  L"OUT4_ConstantUnit",                  {.range = CNumericRange{1, 1}, .displayFormat = L"%.2f"}                                             },
    {0x13302C, L"[5]",                   EFloat,         ParameterHandlingRead, L"OUT5_Label",                           L"OUT5_Help",                  L"OUT5_ConstantUnit",                  {.range = CNumericRange{1, 1}, .displayFormat = L"%.2f"}                                             },
    {0x13302D, L"[6]",                   EFloat,         ParameterHandlingRead, L"OUT6_Label",                           L"OUT6_Help",                  L"OUT6_ConstantUnit",                  {.range = CNumericRange{1, 1}, .displayFormat = L"%.2f"}                                             },
    {0x13302E, L"[7]",                   EFloat,         ParameterHandlingRead, L"OUT7_Label",                           L"OUT7_Help",                  L"OUT7_ConstantUnit",                  {.range = CNumericRange{1, 1}, .displayFormat = L"%.2f"}                                             },
    {0x13302F, L"[8]",                   EFloat,         ParameterHandlingRead, L"OUT8_Label",                           L"OUT8_Help",                  L"OUT8_ConstantUnit",                  {.range = CNumericRange{1, 1}, .displayFormat = L"%.2f"}                                             },
    {0x133030, L"[9]",                   EFloat,         ParameterHandlingRead, L"OUT9_Label",                           L"OUT9_Help",                  L"OUT9_ConstantUnit",                  {.range = CNumericRange{1, 1}, .displayFormat = L"%.2f"}                                             },
    {0x133031, L"[10]",                  EFloat,         ParameterHandlingRead, L"OUT10_Label",                          L"OUT10_Help",                 L"OUT10_ConstantUnit",                 {.range = CNumericRange{1, 1}, .displayFormat = L"%.2f"}                                             },
    {0x133032, L"[11]",                  EFloat,         ParameterHandlingRead, L"OUT11_Label",                          L"OUT11_Help",                 L"OUT11_ConstantUnit",                 {.range = CNumericRange{1, 1}, .displayFormat = L"%.2f"}                                             },
    {0x133033, L"[12]",                  EFloat,         ParameterHandlingRead, L"OUT12_Label",                          L"OUT12_Help",                 L"OUT12_ConstantUnit",                 {.range = CNumericRange{1, 1}, .displayFormat = L"%.2f"}                                             },
    {0x133034, L"[13]",                  EFloat,         ParameterHandlingRead, L"OUT13_Label",                          L"OUT13_Help",                 L"OUT13_ConstantUnit",                 {.range = CNumericRange{1, 1}, .displayFormat = L"%.2f"}                                             },
    {0x133035, L"[14]",                  EFloat,         ParameterHandlingRead, L"OUT14_Label",                          L"OUT14_Help",                 L"OUT14_ConstantUnit",                 {.range = CNumericRange{1, 1}, .displayFormat = L"%.2f"}                                             },
    {0x133036, L"[15]",                  EFloat,         ParameterHandlingRead, L"OUT15_Label",                          L"OUT15_Help",                 L"OUT15_ConstantUnit",                 {.range = CNumericRange{1, 1}, .displayFormat = L"%.2f"}                                             },
    {0x133037, L"[16]",                  EFloat,         ParameterHandlingRead, L"OUT16_Label",                          L"OUT16_Help",                 L"OUT16_ConstantUnit",                 {.range = CNumericRange{1, 19999}, .displayFormat = L"%.2f"}                                         },
    {0x134000, L"VTD_DEGREE",            EFloat,         ParameterHandlingRead, L"VTD_DEGREE_Label",                     L"VTD_DEGREE_Help",            L"blank",                              {.range = AnyFloat, .displayFormat = L"%.3f"}                                                        },
});

// One text key that the first seven groups below share. As a constant it changes for all of them
// at once; the Positioner group does not use it and would have to be edited separately.
constexpr CLiteral Name = L"BLOCK_LEVEL_NAME_AOTB";

// Lists the row tables that make up the block, in the order they are passed to Joined.
// TransducerModes and Positioner spell out full ids and have 0x000000 in the first field.
// UpdateEvent has 0x107000, and Alarm and BlockAlarmValue share 0x108000; these numbers fit
// between the 0x105 ids of the modes and 0x109, where Positioner starts, so new rows must not
// reuse them. BlockTag is a template that takes the method id as its argument, which ties this
// block's tag to TransducerTagWritten at compile time. A new row table has no effect until it is
// entered here.
constexpr ParameterGroup Groups[] = {
    {0x000000, BlockTag<MethodIds::TransducerTagWritten>, Name, L""                  },
    {0x000000, BlockHeader,                               Name, L""                  },
    {0x000000, TransducerModes,                           Name, L""                  },
    {0x000000, BlockError,                                Name, L""                  },
    {0x107000, UpdateEvent,                               Name, L"event_update_label"},
    {0x108000, Alarm,                                     Name, L"block_alm_label"   },
    {0x108000, BlockAlarmValue,                           Name, L"block_alm_label"   },
    {0x000000, Positioner,                                L"",  L""                  },
};

// Each pair gives the id of a value first and the id of the parameter holding its unit second. All
// four point to 0x10E012, the UNITS_INDEX row in Positioner, so the value, the position value and
// both range ends take their unit from one place: a change of that code concerns 0x10D00F,
// 0x11100F, 0x10E011 and 0x10E010 together. The ids are repeated from the rows as plain numbers,
// so renumbering a row means changing its pair as well. The order inside a pair matters, because
// swapping the two would make the unit depend on the value.
constexpr UnitRelation Units[] = {
    {0x10D00F, 0x10E012}, // FINAL_VALUE.VALUE
    {0x11100F, 0x10E012}, // final position value.VALUE
    {0x10E011, 0x10E012}, // FINAL_VALUE_RANGE.EU_0
    {0x10E010, 0x10E012}, // FINAL_VALUE_RANGE.EU_100
};

// Ties everything together as a constant, so no table has to be built when the program runs.
// Groups is used as a template argument, which works because a constexpr array at namespace scope
// has static storage and a value known to the compiler; a local, non-static array could not be
// used this way. The largest id written in these tables is 0x134000, far below 0x01000000, so the
// bit set in that first argument does not occur in any of them.
constexpr BlockTable Table{0x01000000, Joined<Groups>, Units};
}  // namespace

// Holds no block-specific logic: each call passes the same constant table, so any difference
// between calls can only come from Run or from the object itself. Nothing is returned, so a caller
// cannot learn of a failure through a result. To add or alter a parameter, edit the tables above
// and leave this body alone.
void CFFBlockParameterInitializerqerit_ao_xd_block::Initialize()
{
    // The text repeats the qualified name of this method by hand, so it has to be updated if the
    // class or method is renamed; the compiler will not notice a mismatch. It is a narrow string,
    // unlike the wide L"" keys in the tables. Table is found through the unnamed namespace, and
    // because of the using directive at the top, a BlockTables member also called Table would make
    // this name ambiguous.
    Run(Table, "CFFBlockParameterInitializerqerit_ao_xd_block::Initialize");
}

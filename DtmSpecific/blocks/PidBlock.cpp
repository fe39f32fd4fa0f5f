/*
 * Describes the parameters of two PID blocks as constant tables and runs one table for each block.
 * Short row lists, defined here or shared through Records.h, are put in block order by a group
 * list that adds a record's base id, the block name and a record label. A second list links values
 * to the parameter that holds their unit, and each Initialize passes the join of both lists to
 * Run. Ids in the lists leave out the block's own number, so one set serves both blocks, which
 * differ in that number, their name and the action after a tag write.
 */
#include "DtmSpecific/blocks/FFBlockParameterInitializer.h"

#include "DtmSpecific/blocks/Records.h"
#include "DtmSpecific/ids/MethodIds.h"

using namespace BlockTables;

namespace
{
// A remote or cascade target is two bits, its own and the automatic bit 0x10: 0x90 is 0x80 + 0x10,
// 0x50 is 0x40 + 0x10, 0x30 is 0x20 + 0x10. The actual mode reports the single bit, so target 0x30
// answers to actual 0x20, and a plain comparison of the two numbers fails.
constexpr CPossibleEnumValue PidTargetModeValues[] = {
    {0x90, L"mode_remote_output_auto",  L"mode_remote_output_help" },
    {0x50, L"mode_remote_cascade_auto", L"mode_remote_cascade_help"},
    {0x30, L"mode_cascade_auto",        L"mode_cascade_help"       },
    {0x10, L"mode_automatic",           L"mode_automatic_help"     },
    {0x08, L"mode_manual",              L"mode_manual"             },
    {0x01, L"mode_out_of_service",      L"mode_out_of_service_help"},
};

// One bit for each mode, without the added 0x10 of the targets. Initialization, 0x02, stands only
// here because it is a state to be reported and no target to be chosen.
constexpr CPossibleEnumValue PidActualModeValues[] = {
    {0x80, L"mode_remote_output_auto",  L"mode_remote_output_help" },
    {0x40, L"mode_remote_cascade_auto", L"mode_remote_cascade_help"},
    {0x20, L"mode_cascade_auto",        L"mode_cascade_help"       },
    {0x10, L"mode_automatic",           L"mode_automatic_help"     },
    {0x08, L"mode_manual",              L"mode_manual"             },
    {0x02, L"mode_initialization",      L"mode_initialization_help"},
    {0x01, L"mode_out_of_service",      L"mode_out_of_service_help"},
};

// These bits run in the opposite direction to the mode values: bit n here belongs to bit 7 - n
// there. Remote output is 0x80 as an actual mode but 0x01 here, manual is 0x08 there and 0x10
// here. A mode value can therefore not be used as a mask on the permitted bits. Initialization,
// 0x02, would mirror to 0x40, which has no entry.
constexpr CPossibleEnumValue PidPermittedModeBits[] = {
    {0x01, L"permitted_remote_output",  L"permitted_remote_output_help" },
    {0x02, L"permitted_remote_cascade", L"permitted_remote_cascade_help"},
    {0x04, L"permitted_cascade",        L"permitted_cascade_help"       },
    {0x08, L"permitted_automatic",      L"permitted_automatic_help"     },
    {0x10, L"permitted_manual",         L"permitted_manual_help"        },
    {0x80, L"permitted_out_of_service", L"permitted_out_of_service_help"},
};

// Bits add up: 0x0003 means bypass_enable together with sp_pv_track_man. Bits 0x4000 and 0x8000 of
// the 16-bit value have no entry.
constexpr CPossibleEnumValue ControlOptionBits[] = {
    {0x0001, L"bypass_enable",    L"bypass_enable_help"   },
    {0x0002, L"sp_pv_track_man",  L"sp_pv_track_man_help" },
    {0x0004, L"sp_pv_track_rout", L"sp_pv_track_rout_help"},
    {0x0008, L"sp_pv_track_lo",   L"sp_pv_track_lo_help"  },
    {0x0010, L"sp_track_retain",  L"sp_track_retain_help" },
    {0x0020, L"direct_acting",    L"direct_acting_help"   },
    {0x0040, L"balance_ramp",     L"balance_ramp_help"    },
    {0x0080, L"track_enable",     L"track_enable_help"    },
    {0x0100, L"track_in_man",     L"track_in_man_help"    },
    {0x0200, L"pv_for_bkcal_out", L"pv_for_bkcal_out_help"},
    {0x0400, L"act_on_ir",        L"act_on_ir_help"       },
    {0x0800, L"use_percent_in_1", L"use_percent_in_1_help"},
    {0x1000, L"obey_sp_limits",   L"obey_sp_limits_help"  },
    {0x2000, L"no_out_lim_man",   L"no_out_lim_man_help"  },
};

// Not a boolean: 1 means off and 2 means on, while 0 is the uninitialized state. A test for
// nonzero would take off for on.
constexpr CPossibleEnumValue BypassValues[] = {
    {0, L"uninitialized", L"uninitialized_help"},
    {1, L"off",           L"bypass_off_help"   },
    {2, L"on",            L"bypass_on_help"    },
};

// ACTUAL is the only row that is read only and marked as refreshing. The default 0x9F of PERMITTED
// is the sum of all six listed bits, 0x01 + 0x02 + 0x04 + 0x08 + 0x10 + 0x80, so a new bit in the
// list calls for a new default. TARGET and NORMAL share one choice list and must accept the same
// modes.
constexpr auto PidModes = Rows({
    {0x10506F, L"TARGET",    EEnum8,    ParameterHandlingBoth, L"target_mode",    L"target_mode_help",    L"blank", {.choices = PidTargetModeValues}                       },
    {0x105070, L"ACTUAL",    EEnum8,    ParameterHandlingRead, L"actual_mode",    L"actual_mode_help",    L"blank", {.refreshing = true, .choices = PidActualModeValues}   },
    {0x105071, L"PERMITTED", EBitEnum8, ParameterHandlingBoth, L"permitted_mode", L"permitted_mode_help", L"blank", {.defaultValue = 0x9F, .choices = PidPermittedModeBits}},
    {0x105072, L"NORMAL",    EEnum8,    ParameterHandlingBoth, L"normal_mode",    L"normal_mode_help",    L"blank", {.choices = PidTargetModeValues}                       },
});

// Kept apart from the status options at 0x191000, which come next in the block but are shared
// through Records.h.
constexpr auto ControlOptions = Rows({
    {0x190000, L"CONTROL_OPTS", EBitEnum16, ParameterHandlingBoth, L"control_opts_label", L"control_opts_help", L"blank", {.choices = ControlOptionBits}},
});

// The rows between the input records IN at 0x192000 and CAS_IN at 0x195000. A filter time below 0
// is out of range.
constexpr auto FilterAndBypass = Rows({
    {0x193000, L"PV_FTIME", EFloat, ParameterHandlingBoth, L"pv_ftime_label", L"pv_ftime_help", L"sec",   {.range = CNumericRange{0, FLT_MAX}, .editFormat = AllDecimals}},
    {0x194000, L"BYPASS",   EEnum8, ParameterHandlingBoth, L"bypass_label",   L"bypass_help",   L"blank", {.choices = BypassValues}                                      },
});

// GAIN, RESET and RATE take negative numbers too; BAL_TIME starts at 0. RESET and RATE are both
// times in seconds, not rates per second.
constexpr auto Tuning = Rows({
    {0x19A000, L"GAIN",     EFloat, ParameterHandlingBoth, L"gain_label",     L"gain_help",     L"",    {.range = AnyFloat, .editFormat = AllDecimals}                 },
    {0x19B000, L"RESET",    EFloat, ParameterHandlingBoth, L"reset_label",    L"reset_help",    L"sec", {.range = AnyFloat, .editFormat = AllDecimals}                 },
    {0x19C000, L"BAL_TIME", EFloat, ParameterHandlingBoth, L"bal_time_label", L"bal_time_help", L"sec", {.range = CNumericRange{0, FLT_MAX}, .editFormat = AllDecimals}},
    {0x19D000, L"RATE",     EFloat, ParameterHandlingBoth, L"rate_label",     L"rate_help",     L"sec", {.range = AnyFloat, .editFormat = AllDecimals}                 },
});

// The two limits are in the unit of OUT_SCALE, through the relations in Units. BKCAL_HYS is a
// percentage of at most 50 and has no relation there.
constexpr auto OutputLimits = Rows({
    {0x19F000, L"OUT_HI_LIM", EFloat, ParameterHandlingBoth, L"out_hi_lim_label", L"out_hi_lim_help", L"",        {.range = AnyFloat}            },
    {0x1A0000, L"OUT_LO_LIM", EFloat, ParameterHandlingBoth, L"out_lo_lim_label", L"out_lo_lim_help", L"",        {.range = AnyFloat}            },
    {0x1A1000, L"BKCAL_HYS",  EFloat, ParameterHandlingBoth, L"bkcal_hys_label",  L"bkcal_hys_help",  L"percent", {.range = CNumericRange{0, 50}}},
});

// A status and value pair at the usual record offsets 0x00E and 0x00F, written with complete ids.
// InputValue does not fit because its VALUE is a float, and here it is a discrete state chosen
// from a list.
constexpr auto TrackingSwitch = Rows({
    {0x1A900E, L"STATUS", EEnum8, ParameterHandlingBoth, L"status_label", L"status_input_help",   L"blank", {.choices = FFStatusValues}     },
    {0x1A900F, L"VALUE",  EEnum8, ParameterHandlingBoth, L"value_label",  L"discrete_input_help", L"",      {.choices = DiscreteStateValues}},
});

// A list of one row, because the shared event and alarm groups stand between FF_GAIN and the alarm
// limits in the block order.
constexpr auto FeedForwardGain = Rows({
    {0x1AD000, L"FF_GAIN", EFloat, ParameterHandlingBoth, L"ff_gain_label", L"ff_gain_help", L"blank", {.range = AnyFloat, .editFormat = AllDecimals}},
});

// Each priority, 0 to 15, comes directly before its limit. The limits follow the unit of PV_SCALE
// through Units, and the hysteresis stays in percent. The order HI_HI, HI, LO, LO_LO, DV_HI, DV_LO
// is also that of the alarm records from 0x1BB000 on.
constexpr auto AlarmLimits = Rows({
    {0x1AE000, L"ALARM_HYS", EFloat, ParameterHandlingBoth, L"alarm_hys_label", L"alarm_hys_help", L"percent", {.range = CNumericRange{0, 50}}},
    {0x1AF000, L"HI_HI_PRI", EUInt8, ParameterHandlingBoth, L"hi_hi_pri_label", L"hi_hi_pri_help", L"blank",   {.range = CNumericRange{0, 15}}},
    {0x1B0000, L"HI_HI_LIM", EFloat, ParameterHandlingBoth, L"hi_hi_lim_label", L"hi_hi_lim_help", L"",        {.range = AnyFloat}            },
    {0x1B1000, L"HI_PRI",    EUInt8, ParameterHandlingBoth, L"hi_pri_label",    L"hi_pri_help",    L"blank",   {.range = CNumericRange{0, 15}}},
    {0x1B2000, L"HI_LIM",    EFloat, ParameterHandlingBoth, L"hi_lim_label",    L"hi_lim_help",    L"",        {.range = AnyFloat}            },
    {0x1B3000, L"LO_PRI",    EUInt8, ParameterHandlingBoth, L"lo_pri_label",    L"lo_pri_help",    L"blank",   {.range = CNumericRange{0, 15}}},
    {0x1B4000, L"LO_LIM",    EFloat, ParameterHandlingBoth, L"lo_lim_label",    L"lo_lim_help",    L"",        {.range = AnyFloat}            },
    {0x1B5000, L"LO_LO_PRI", EUInt8, ParameterHandlingBoth, L"lo_lo_pri_label", L"lo_lo_pri_help", L"blank",   {.range = CNumericRange{0, 15}}},
    {0x1B6000, L"LO_LO_LIM", EFloat, ParameterHandlingBoth, L"lo_lo_lim_label", L"lo_lo_lim_help", L"",        {.range = AnyFloat}            },
    {0x1B7000, L"DV_HI_PRI", EUInt8, ParameterHandlingBoth, L"dv_hi_pri_label", L"dv_hi_pri_help", L"blank",   {.range = CNumericRange{0, 15}}},
    {0x1B8000, L"DV_HI_LIM", EFloat, ParameterHandlingBoth, L"dv_hi_lim_label", L"dv_hi_lim_help", L"",        {.range = AnyFloat}            },
    {0x1B9000, L"DV_LO_PRI", EUInt8, ParameterHandlingBoth, L"dv_lo_pri_label", L"dv_lo_pri_help", L"blank",   {.range = CNumericRange{0, 15}}},
    {0x1BA000, L"DV_LO_LIM", EFloat, ParameterHandlingBoth, L"dv_lo_lim_label", L"dv_lo_lim_help", L"",        {.range = AnyFloat}            },
});

// Lists with complete ids get base 0; record lists hold offsets and get the base of their record.
// Scale at 0x18E000 gives 0x18E012 for its unit, and the same list at 0x18F000 gives 0x18F012. Two
// groups may share a base if their offsets differ: Alarm uses 0x075 to 0x078 and the value list
// 0x00F, which lets one alarm record carry values of different types. A wrong base also breaks the
// matching entries in Units.
template <ParameterID PostWriteAction, const CLiteral& Name>
constexpr ParameterGroup Groups[] = {
    {0x000000, BlockTag<PostWriteAction>,             Name, L""                  },
    {0x000000, BlockHeader,                           Name, L""                  },
    {0x000000, PidModes,                              Name, L""                  },
    {0x000000, BlockError,                            Name, L""                  },
    {0x18B000, ContainedValue<ParameterHandlingRead>, Name, L"pv_label"          },
    {0x18C000, ContainedValue<ParameterHandlingBoth>, Name, L"sp_label"          },
    {0x18D000, OutputValue<ParameterHandlingBoth>,    Name, L"out_label"         },
    {0x18E000, Scale,                                 Name, L"pv_scale_label"    },
    {0x18F000, Scale,                                 Name, L"out_scale_label"   },
    {0x16F000, GrantDeny,                             Name, L""                  },
    {0x000000, ControlOptions,                        Name, L""                  },
    {0x000000, StatusOptions,                         Name, L""                  },
    {0x192000, InputValue,                            Name, L"in_label"          },
    {0x000000, FilterAndBypass,                       Name, L""                  },
    {0x195000, InputValue,                            Name, L"cas_in_label"      },
    {0x000000, SetPointLimits,                        Name, L""                  },
    {0x000000, Tuning,                                Name, L""                  },
    {0x19E000, InputValue,                            Name, L"bkcal_in_label"    },
    {0x000000, OutputLimits,                          Name, L""                  },
    {0x1A2000, OutputValue<ParameterHandlingRead>,    Name, L"bkcal_out_label"   },
    {0x1A3000, ContainedValue<ParameterHandlingBoth>, Name, L"rcas_in_label"     },
    {0x1A4000, ContainedValue<ParameterHandlingBoth>, Name, L"rout_in_label"     },
    {0x000000, ShedOption,                            Name, L""                  },
    {0x1A6000, ContainedValue<ParameterHandlingRead>, Name, L"rcas_out_label"    },
    {0x1A7000, ContainedValue<ParameterHandlingRead>, Name, L"rout_out_label"    },
    {0x1A8000, Scale,                                 Name, L"trk_scale_label"   },
    {0x000000, TrackingSwitch,                        Name, L"trk_in_d_label"    },
    {0x1AA000, InputValue,                            Name, L"trk_val_label"     },
    {0x1AB000, InputValue,                            Name, L"ff_val_label"      },
    {0x1AC000, Scale,                                 Name, L"ff_scale_label"    },
    {0x000000, FeedForwardGain,                       Name, L""                  },
    {0x107000, UpdateEvent,                           Name, L"event_update_label"},
    {0x108000, Alarm,                                 Name, L"block_alm_label"   },
    {0x108000, BlockAlarmValue,                       Name, L"block_alm_label"   },
    {0x184000, AlarmSummary,                          Name, L""                  },
    {0x000000, AckOption,                             Name, L""                  },
    {0x000000, AlarmLimits,                           Name, L""                  },
    {0x1BB000, Alarm,                                 Name, L"hi_hi_alm_label"   },
    {0x1BB000, AnalogAlarmValue,                      Name, L"hi_hi_alm_label"   },
    {0x1BC000, Alarm,                                 Name, L"hi_alm_label"      },
    {0x1BC000, AnalogAlarmValue,                      Name, L"hi_alm_label"      },
    {0x1BD000, Alarm,                                 Name, L"lo_alm_label"      },
    {0x1BD000, AnalogAlarmValue,                      Name, L"lo_alm_label"      },
    {0x1BE000, Alarm,                                 Name, L"lo_lo_alm_label"   },
    {0x1BE000, AnalogAlarmValue,                      Name, L"lo_lo_alm_label"   },
    {0x1BF000, Alarm,                                 Name, L"dv_hi_alm_label"   },
    {0x1BF000, AnalogAlarmValue,                      Name, L"dv_hi_alm_label"   },
    {0x1C0000, Alarm,                                 Name, L"dv_lo_alm_label"   },
    {0x1C0000, AnalogAlarmValue,                      Name, L"dv_lo_alm_label"   },
};

// The left id is a value, the right id the UNITS_INDEX of the scale it follows. Both are group
// base plus row offset without the block number: 0x18B00F is offset 0x00F in the PV record at
// 0x18B000, and 0x18E012 is the unit of PV_SCALE. When a row or base in Groups moves, its id has
// to be changed here too. The scale ends 0x010 and 0x011 follow the unit of their own record.
constexpr UnitRelation Units[] = {
    {0x18B00F, 0x18E012}, // PV.VALUE
    {0x18C00F, 0x18E012}, // SP.VALUE
    {0x18E010, 0x18E012}, // PV_SCALE.EU_100
    {0x18E011, 0x18E012}, // PV_SCALE.EU_0
    {0x19200F, 0x18E012}, // IN.VALUE
    {0x19500F, 0x18E012}, // CAS_IN.VALUE
    {0x198000, 0x18E012}, // SP_HI_LIM
    {0x199000, 0x18E012}, // SP_LO_LIM
    {0x1A200F, 0x18E012}, // BKCAL_OUT.VALUE
    {0x1A300F, 0x18E012}, // RCAS_IN.VALUE
    {0x1A600F, 0x18E012}, // RCAS_OUT.VALUE
    {0x1B0000, 0x18E012}, // HI_HI_LIM
    {0x1B2000, 0x18E012}, // HI_LIM
    {0x1B4000, 0x18E012}, // LO_LIM
    {0x1B6000, 0x18E012}, // LO_LO_LIM
    {0x1B8000, 0x18E012}, // DV_HI_LIM
    {0x1BA000, 0x18E012}, // DV_LO_LIM
    {0x1BB00F, 0x18E012}, // HI_HI_ALM.VALUE
    {0x1BC00F, 0x18E012}, // HI_ALM.VALUE
    {0x1BD00F, 0x18E012}, // LO_ALM.VALUE
    {0x1BE00F, 0x18E012}, // LO_LO_ALM.VALUE
    {0x1BF00F, 0x18E012}, // DV_HI_ALM.VALUE
    {0x1C000F, 0x18E012}, // DV_LO_ALM.VALUE
    {0x18D00F, 0x18F012}, // OUT.VALUE
    {0x18F010, 0x18F012}, // OUT_SCALE.EU_100
    {0x18F011, 0x18F012}, // OUT_SCALE.EU_0
    {0x19E00F, 0x18F012}, // BKCAL_IN.VALUE
    {0x19F000, 0x18F012}, // OUT_HI_LIM
    {0x1A0000, 0x18F012}, // OUT_LO_LIM
    {0x1A400F, 0x18F012}, // ROUT_IN.VALUE
    {0x1A700F, 0x18F012}, // ROUT_OUT.VALUE
    {0x1A8010, 0x1A8012}, // TRK_SCALE.EU_100
    {0x1A8011, 0x1A8012}, // TRK_SCALE.EU_0
    {0x1AA00F, 0x1A8012}, // TRK_VAL.VALUE
    {0x1AB00F, 0x1AC012}, // FF_VAL.VALUE
    {0x1AC010, 0x1AC012}, // FF_SCALE.EU_100
    {0x1AC011, 0x1AC012}, // FF_SCALE.EU_0
    {0x196000, 0x18E012}, // SP_RATE_DN
    {0x197000, 0x18E012}, // SP_RATE_UP
};

// Named constants, because Groups takes the name as a reference template argument, which needs an
// object with static storage and cannot bind to a temporary made from a literal.
constexpr CLiteral Name1 = L"BLOCK_LEVEL_NAME_PID1";
constexpr CLiteral Name2 = L"BLOCK_LEVEL_NAME_PID2";
// Units is given twice, once to the join and once to the table itself; both must be the same list.
constexpr BlockTable Pid1{0x04000000, Joined<Groups<MethodIds::Pid1TagWritten, Name1>, Units>, Units, true};
// A separate instance of Groups, so that a written tag starts the method of the second block. The
// relations are those of the first.
constexpr BlockTable Pid2{0x06000000, Joined<Groups<MethodIds::Pid2TagWritten, Name2>, Units>, Units, true};
}  // namespace

void CFFBlockParameterInitializer__proportional_integral_derivative_block::Initialize()
{
    // The text repeats the class and method name by hand. The compiler does not compare them, so a
    // renamed class needs a new text here.
    Run(Pid1, "CFFBlockParameterInitializer__proportional_integral_derivative_block::Initialize");
}

void CFFBlockParameterInitializer__proportional_integral_derivative_block2::Initialize()
{
    Run(Pid2, "CFFBlockParameterInitializer__proportional_integral_derivative_block2::Initialize");
}

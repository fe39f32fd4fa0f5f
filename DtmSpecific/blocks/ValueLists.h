/*
 * Holds constant tables that pair a raw number with the key of its text and the key of its help
 * text. Tables ending in Values list codes of which one applies at a time, while tables ending in
 * Bits list single-bit masks that can be set together, so a raw number has to be compared whole in
 * the first kind and tested bit by bit in the second. There is no logic and no mutable state here.
 * The tables are inline and constexpr, so every source file that includes them shares one
 * definition that is ready before any code runs.
 */
#pragma once

#include "DeviceModel/parameters/ParameterData.h"

// Choices that several blocks offer.
namespace BlockTables
{
// Code 1 means acknowledged and 2 unacknowledged, so the number can't be used as a true/false
// flag: both are nonzero. Code 0 shares its text keys with the other tables that have an
// uninitialized entry, so a change to that text shows in all of them.
inline constexpr CPossibleEnumValue AlarmUnacknowledgedValues[] = {
    {0, L"uninitialized",  L"uninitialized_help" },
    {1, L"acknowledged",   L"acknowledged_help"  },
    {2, L"unacknowledged", L"unacknowledged_help"},
};

// These are plain codes although 1, 2 and 4 look like masks: 3 is a state of its own, not states 1
// and 2 together.
inline constexpr CPossibleEnumValue AlarmStateValues[] = {
    {0, L"uninitialized", L"uninitialized_help"},
    {1, L"alarm_state_1", L"alarm_state_1_help"},
    {2, L"alarm_state_2", L"alarm_state_2_help"},
    {3, L"alarm_state_3", L"alarm_state_3_help"},
    {4, L"alarm_state_4", L"alarm_state_4_help"},
};

// The reported state has the lower code: 1 is reported and 2 is not reported. A test for nonzero
// would therefore accept both.
inline constexpr CPossibleEnumValue UpdateStateValues[] = {
    {0, L"uninitialized",       L"uninitialized_help"      },
    {1, L"update_reported",     L"update_reported_help"    },
    {2, L"update_not_reported", L"update_not_reported_help"},
};

// Codes 1 to 8 form pairs that share the first part of the key, in the order normal, auto, man,
// retained. Within a pair the odd code ends in normal and the even one in no. For example, 6 gives
// (6 - 1) / 2 = 2, counted from 0 the third pair, man, and being even it is shed_man_no.
inline constexpr CPossibleEnumValue ShedOptionValues[] = {
    {0, L"uninitialized",        L"uninitialized_help"       },
    {1, L"shed_normal_normal",   L"shed_normal_normal_help"  },
    {2, L"shed_normal_no",       L"shed_normal_no_help"      },
    {3, L"shed_auto_normal",     L"shed_auto_normal_help"    },
    {4, L"shed_auto_no",         L"shed_auto_no_help"        },
    {5, L"shed_man_normal",      L"shed_man_normal_help"     },
    {6, L"shed_man_no",          L"shed_man_no_help"         },
    {7, L"shed_retained_normal", L"shed_retained_normal_help"},
    {8, L"shed_retained_no",     L"shed_retained_no_help"    },
};

// Masks that add up: a raw value of 0x05 is 0x01 | 0x04 and stands for grant_program and
// grant_alarm. Zero matches no entry and simply means that none of these bits is set.
inline constexpr CPossibleEnumValue GrantBits[] = {
    {0x01, L"grant_program", L"grant_program_help"},
    {0x02, L"grant_tune",    L"grant_tune_help"   },
    {0x04, L"grant_alarm",   L"grant_alarm_help"  },
    {0x08, L"grant_local",   L"grant_local_help"  },
};

// The masks cover bits 0 to 10 without a gap, up to 0x0400. Bits 11 and above have no text here,
// so a value that has them set can't be described completely from this table.
inline constexpr CPossibleEnumValue StatusOptionBits[] = {
    {0x0001, L"status_opt_ifs_bad_in",         L"status_opt_ifs_bad_in_help"        },
    {0x0002, L"status_opt_ifs_bad_cas_in",     L"status_opt_ifs_bad_cas_in_help"    },
    {0x0004, L"status_opt_uncertain_good",     L"status_opt_uncertain_good_help"    },
    {0x0008, L"status_opt_fail_fwd",           L"status_opt_fail_fwd_help"          },
    {0x0010, L"status_opt_fail_bkwd",          L"status_opt_fail_bkwd_help"         },
    {0x0020, L"status_opt_man_bad_in",         L"status_opt_man_bad_in_help"        },
    {0x0040, L"status_opt_uncertain_ltd",      L"status_opt_uncertain_ltd_help"     },
    {0x0080, L"status_opt_bad_ltd",            L"status_opt_bad_ltd_help"           },
    {0x0100, L"status_opt_uncertain_man",      L"status_opt_uncertain_man_help"     },
    {0x0200, L"status_opt_no_select_not_auto", L"status_opt_no_select_not_auto_help"},
    {0x0400, L"status_opt_no_select_not_cas",  L"status_opt_no_select_not_cas_help" },
};

// Uses the same mask for the same subject as GrantBits, for example 0x02 for tune in both. Keep
// the two in step, because the number alone doesn't tell a grant from a deny; only the choice of
// table does.
inline constexpr CPossibleEnumValue DenyBits[] = {
    {0x01, L"deny_program", L"deny_program_help"},
    {0x02, L"deny_tune",    L"deny_tune_help"   },
    {0x04, L"deny_alarm",   L"deny_alarm_help"  },
    {0x08, L"deny_local",   L"deny_local_help"  },
};

// The codes run from 0 to 16, which makes 17 entries. Only 0 and 1 have a help text of their own;
// the others share one key, so giving one of them real help means replacing its key here rather
// than editing the shared text.
inline constexpr CPossibleEnumValue DiscreteStateValues[] = {
    {0,  L"discrete_state_0",  L"discrete_state_0_help"},
    {1,  L"discrete_state_1",  L"discrete_state_1_help"},
    {2,  L"discrete_state_2",  L"no_help_available"    },
    {3,  L"discrete_state_3",  L"no_help_available"    },
    {4,  L"discrete_state_4",  L"no_help_available"    },
    {5,  L"discrete_state_5",  L"no_help_available"    },
    {6,  L"discrete_state_6",  L"no_help_available"    },
    {7,  L"discrete_state_7",  L"no_help_available"    },
    {8,  L"discrete_state_8",  L"no_help_available"    },
    {9,  L"discrete_state_9",  L"no_help_available"    },
    {10, L"discrete_state_10", L"no_help_available"    },
    {11, L"discrete_state_11", L"no_help_available"    },
    {12, L"discrete_state_12", L"no_help_available"    },
    {13, L"discrete_state_13", L"no_help_available"    },
    {14, L"discrete_state_14", L"no_help_available"    },
    {15, L"discrete_state_15", L"no_help_available"    },
    {16, L"discrete_state_16", L"no_help_available"    },
};

// The code is the bit position of the same condition in BlockErrorBits, and both tables use the
// same text keys. Code 7, for example, is subcode_input_fail, and 1 << 7 = 0x0080 is its mask
// there. An entry that is added or renumbered here has to be matched in the other table. Code 0 is
// a real choice, subcode_other, not an uninitialized state.
inline constexpr CPossibleEnumValue AlarmSubCodeValues[] = {
    {0,  L"subcode_other",          L"subcode_other_help"         },
    {1,  L"subcode_block_config",   L"subcode_block_config_help"  },
    {2,  L"subcode_link_config",    L"subcode_link_config_help"   },
    {3,  L"subcode_simulation",     L"subcode_simulation_help"    },
    {4,  L"subcode_override",       L"subcode_override_help"      },
    {5,  L"subcode_fault_state",    L"subcode_fault_state_help"   },
    {6,  L"subcode_maint_soon",     L"subcode_maint_soon_help"    },
    {7,  L"subcode_input_fail",     L"subcode_input_fail_help"    },
    {8,  L"subcode_output_fail",    L"subcode_output_fail_help"   },
    {9,  L"subcode_mem_fail",       L"subcode_mem_fail_help"      },
    {10, L"subcode_lost_static",    L"subcode_lost_static_help"   },
    {11, L"subcode_lost_nv",        L"subcode_lost_nv_help"       },
    {12, L"subcode_readback_fail",  L"subcode_readback_fail_help" },
    {13, L"subcode_maint_now",      L"subcode_maint_now_help"     },
    {14, L"subcode_power_up",       L"subcode_power_up_help"      },
    {15, L"subcode_out_of_service", L"subcode_out_of_service_help"},
};

// Here several conditions can hold at once: 0x8008 is 0x8000 | 0x0008, that is
// subcode_out_of_service together with subcode_simulation. All 16 bits of a 16-bit value are
// taken, so a further condition would need a wider value. Zero means that no condition is set,
// unlike code 0 in AlarmSubCodeValues.
inline constexpr CPossibleEnumValue BlockErrorBits[] = {
    {0x0001, L"subcode_other",          L"subcode_other_help"         },
    {0x0002, L"subcode_block_config",   L"subcode_block_config_help"  },
    {0x0004, L"subcode_link_config",    L"subcode_link_config_help"   },
    {0x0008, L"subcode_simulation",     L"subcode_simulation_help"    },
    {0x0010, L"subcode_override",       L"subcode_override_help"      },
    {0x0020, L"subcode_fault_state",    L"subcode_fault_state_help"   },
    {0x0040, L"subcode_maint_soon",     L"subcode_maint_soon_help"    },
    {0x0080, L"subcode_input_fail",     L"subcode_input_fail_help"    },
    {0x0100, L"subcode_output_fail",    L"subcode_output_fail_help"   },
    {0x0200, L"subcode_mem_fail",       L"subcode_mem_fail_help"      },
    {0x0400, L"subcode_lost_static",    L"subcode_lost_static_help"   },
    {0x0800, L"subcode_lost_nv",        L"subcode_lost_nv_help"       },
    {0x1000, L"subcode_readback_fail",  L"subcode_readback_fail_help" },
    {0x2000, L"subcode_maint_now",      L"subcode_maint_now_help"     },
    {0x4000, L"subcode_power_up",       L"subcode_power_up_help"      },
    {0x8000, L"subcode_out_of_service", L"subcode_out_of_service_help"},
};

// The number in the key is the bit position, counted from 0: 0x20 is 1 << 5 and has the key
// curr_summ_5. The three summary tables that follow use the same positions and differ only in the
// prefix of their keys.
inline constexpr CPossibleEnumValue AlarmSummaryCurrentBits[] = {
    {0x01, L"curr_summ_0", L"curr_summ_0_help"},
    {0x02, L"curr_summ_1", L"curr_summ_1_help"},
    {0x04, L"curr_summ_2", L"curr_summ_2_help"},
    {0x08, L"curr_summ_3", L"curr_summ_3_help"},
    {0x10, L"curr_summ_4", L"curr_summ_4_help"},
    {0x20, L"curr_summ_5", L"curr_summ_5_help"},
    {0x40, L"curr_summ_6", L"curr_summ_6_help"},
    {0x80, L"curr_summ_7", L"curr_summ_7_help"},
};

// Bit n here belongs to the same summary position as bit n in AlarmSummaryCurrentBits, so 0x04 is
// position 2 in both.
inline constexpr CPossibleEnumValue AlarmSummaryUnacknowledgedBits[] = {
    {0x01, L"unack_summ_0", L"unack_summ_0_help"},
    {0x02, L"unack_summ_1", L"unack_summ_1_help"},
    {0x04, L"unack_summ_2", L"unack_summ_2_help"},
    {0x08, L"unack_summ_3", L"unack_summ_3_help"},
    {0x10, L"unack_summ_4", L"unack_summ_4_help"},
    {0x20, L"unack_summ_5", L"unack_summ_5_help"},
    {0x40, L"unack_summ_6", L"unack_summ_6_help"},
    {0x80, L"unack_summ_7", L"unack_summ_7_help"},
};

// A separate table is needed although the masks equal those of the other summaries, because each
// entry carries its own text.
inline constexpr CPossibleEnumValue AlarmSummaryUnreportedBits[] = {
    {0x01, L"unrep_summ_0", L"unrep_summ_0_help"},
    {0x02, L"unrep_summ_1", L"unrep_summ_1_help"},
    {0x04, L"unrep_summ_2", L"unrep_summ_2_help"},
    {0x08, L"unrep_summ_3", L"unrep_summ_3_help"},
    {0x10, L"unrep_summ_4", L"unrep_summ_4_help"},
    {0x20, L"unrep_summ_5", L"unrep_summ_5_help"},
    {0x40, L"unrep_summ_6", L"unrep_summ_6_help"},
    {0x80, L"unrep_summ_7", L"unrep_summ_7_help"},
};

// With all eight bits set, 0xFF, every summary position is marked here; with 0x00 none is.
inline constexpr CPossibleEnumValue AlarmSummaryDisabledBits[] = {
    {0x01, L"disab_summ_0", L"disab_summ_0_help"},
    {0x02, L"disab_summ_1", L"disab_summ_1_help"},
    {0x04, L"disab_summ_2", L"disab_summ_2_help"},
    {0x08, L"disab_summ_3", L"disab_summ_3_help"},
    {0x10, L"disab_summ_4", L"disab_summ_4_help"},
    {0x20, L"disab_summ_5", L"disab_summ_5_help"},
    {0x40, L"disab_summ_6", L"disab_summ_6_help"},
    {0x80, L"disab_summ_7", L"disab_summ_7_help"},
};

// The number in these keys is the decimal value of the mask, not the bit position as in the
// summary tables: 0x0400 is bit 10 and its key contains 1024. The help key also replaces the
// ending Descr by Help instead of appending _help, so it can't be derived by the rule that fits
// the tables above.
inline constexpr CPossibleEnumValue AckOptionBits[] = {
    {0x0001, L"ACK_OPTION_1_BitEnumDescr",     L"ACK_OPTION_1_BitEnumHelp"    },
    {0x0002, L"ACK_OPTION_2_BitEnumDescr",     L"ACK_OPTION_2_BitEnumHelp"    },
    {0x0004, L"ACK_OPTION_4_BitEnumDescr",     L"ACK_OPTION_4_BitEnumHelp"    },
    {0x0008, L"ACK_OPTION_8_BitEnumDescr",     L"ACK_OPTION_8_BitEnumHelp"    },
    {0x0010, L"ACK_OPTION_16_BitEnumDescr",    L"ACK_OPTION_16_BitEnumHelp"   },
    {0x0020, L"ACK_OPTION_32_BitEnumDescr",    L"ACK_OPTION_32_BitEnumHelp"   },
    {0x0040, L"ACK_OPTION_64_BitEnumDescr",    L"ACK_OPTION_64_BitEnumHelp"   },
    {0x0080, L"ACK_OPTION_128_BitEnumDescr",   L"ACK_OPTION_128_BitEnumHelp"  },
    {0x0100, L"ACK_OPTION_256_BitEnumDescr",   L"ACK_OPTION_256_BitEnumHelp"  },
    {0x0200, L"ACK_OPTION_512_BitEnumDescr",   L"ACK_OPTION_512_BitEnumHelp"  },
    {0x0400, L"ACK_OPTION_1024_BitEnumDescr",  L"ACK_OPTION_1024_BitEnumHelp" },
    {0x0800, L"ACK_OPTION_2048_BitEnumDescr",  L"ACK_OPTION_2048_BitEnumHelp" },
    {0x1000, L"ACK_OPTION_4096_BitEnumDescr",  L"ACK_OPTION_4096_BitEnumHelp" },
    {0x2000, L"ACK_OPTION_8192_BitEnumDescr",  L"ACK_OPTION_8192_BitEnumHelp" },
    {0x4000, L"ACK_OPTION_16384_BitEnumDescr", L"ACK_OPTION_16384_BitEnumHelp"},
    {0x8000, L"ACK_OPTION_32768_BitEnumDescr", L"ACK_OPTION_32768_BitEnumHelp"},
};

// The numbers are single bits but serve as codes, with one mode chosen at a time. They are not in
// ascending order, so a lookup has to compare entries and must not rely on sorting or on the
// index.
inline constexpr CPossibleEnumValue SimpleTargetModeValues[] = {
    {0x10, L"mode_automatic",      L"mode_automatic_help"     },
    {0x01, L"mode_out_of_service", L"mode_out_of_service_help"},
};

// Has the codes of SimpleTargetModeValues plus mode_initialization, which can be shown as the
// actual mode but is not among the target choices.
inline constexpr CPossibleEnumValue SimpleActualModeValues[] = {
    {0x10, L"mode_automatic",      L"mode_automatic_help"     },
    {0x02, L"mode_initialization", L"mode_initialization_help"},
    {0x01, L"mode_out_of_service", L"mode_out_of_service_help"},
};

// The bits are in mirrored order compared with the mode codes above: automatic is 0x10 (bit 4)
// there and 0x08 (bit 3) here, out of service is 0x01 (bit 0) there and 0x80 (bit 7) here. A mode
// code therefore can't be tested directly against a permitted mask; position n corresponds to 7 -
// n.
inline constexpr CPossibleEnumValue SimplePermittedModeBits[] = {
    {0x08, L"permitted_automatic",      L"permitted_automatic_help"     },
    {0x80, L"permitted_out_of_service", L"permitted_out_of_service_help"},
};

// A list with a single choice, kept as an array so that it has the same form as the others. The
// unit code is repeated in both keys, so another unit needs all three changed.
inline constexpr CPossibleEnumValue PercentUnitValues[] = {
    {1342, L"unit_code_1342", L"unit_code_1342_help"},
};

// The masks have gaps: bits 4, 5, 10, 14 and 16 to 18 have no entry, so the index in the table is
// not the bit position. The fifth entry, for example, is bit 6, 0x40. The highest mask is bit 22,
// so the value doesn't fit into 16 bits. As in AckOptionBits, the keys contain the mask in
// decimal.
inline constexpr CPossibleEnumValue MeasurementStatusBits[] = {
    {0x00000001, L"MEASUREMENT_STATUS_1_BitEnumDescr",       L"MEASUREMENT_STATUS_1_BitEnumHelp"      },
    {0x00000002, L"MEASUREMENT_STATUS_2_BitEnumDescr",       L"MEASUREMENT_STATUS_2_BitEnumHelp"      },
    {0x00000004, L"MEASUREMENT_STATUS_4_BitEnumDescr",       L"MEASUREMENT_STATUS_4_BitEnumHelp"      },
    {0x00000008, L"MEASUREMENT_STATUS_8_BitEnumDescr",       L"MEASUREMENT_STATUS_8_BitEnumHelp"      },
    {0x00000040, L"MEASUREMENT_STATUS_64_BitEnumDescr",      L"MEASUREMENT_STATUS_64_BitEnumHelp"     },
    {0x00000080, L"MEASUREMENT_STATUS_128_BitEnumDescr",     L"MEASUREMENT_STATUS_128_BitEnumHelp"    },
    {0x00000100, L"MEASUREMENT_STATUS_256_BitEnumDescr",     L"MEASUREMENT_STATUS_256_BitEnumHelp"    },
    {0x00000200, L"MEASUREMENT_STATUS_512_BitEnumDescr",     L"MEASUREMENT_STATUS_512_BitEnumHelp"    },
    {0x00000800, L"MEASUREMENT_STATUS_2048_BitEnumDescr",    L"MEASUREMENT_STATUS_2048_BitEnumHelp"   },
    {0x00001000, L"MEASUREMENT_STATUS_4096_BitEnumDescr",    L"MEASUREMENT_STATUS_4096_BitEnumHelp"   },
    {0x00002000, L"MEASUREMENT_STATUS_8192_BitEnumDescr",    L"MEASUREMENT_STATUS_8192_BitEnumHelp"   },
    {0x00008000, L"MEASUREMENT_STATUS_32768_BitEnumDescr",   L"MEASUREMENT_STATUS_32768_BitEnumHelp"  },
    {0x00080000, L"MEASUREMENT_STATUS_524288_BitEnumDescr",  L"MEASUREMENT_STATUS_524288_BitEnumHelp" },
    {0x00100000, L"MEASUREMENT_STATUS_1048576_BitEnumDescr", L"MEASUREMENT_STATUS_1048576_BitEnumHelp"},
    {0x00200000, L"MEASUREMENT_STATUS_2097152_BitEnumDescr", L"MEASUREMENT_STATUS_2097152_BitEnumHelp"},
    {0x00400000, L"MEASUREMENT_STATUS_4194304_BitEnumDescr", L"MEASUREMENT_STATUS_4194304_BitEnumHelp"},
};
}  // namespace BlockTables

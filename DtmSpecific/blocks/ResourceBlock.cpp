/*
 * Describes the parameters of the resource block as constant tables and passes the finished table
 * to Run. Rows found only in this block are defined here; tag, header, alarm and similar rows come
 * from Records.h, and the group list puts both into block order. The block has no scale record, so
 * unlike the PID tables this one is joined without unit relations. Unnamed namespaces keep names
 * such as Groups, which the PID source defines too, from clashing.
 */
#include "DtmSpecific/blocks/FFBlockParameterInitializer.h"

#include "DtmSpecific/blocks/DeviceIdentity.h"
#include "DtmSpecific/blocks/Records.h"
#include "DtmSpecific/ids/MethodIds.h"

using namespace BlockTables;

namespace
{
// Flags that can be combined: 0x05 is a scalar input together with a discrete input.
constexpr CPossibleEnumValue HardTypesBits[] = {
    {0x01, L"hardware_scalar_input",    L"hardware_scalar_input_help"   },
    {0x02, L"hardware_scalar_output",   L"hardware_scalar_output_help"  },
    {0x04, L"hardware_discrete_input",  L"hardware_discrete_input_help" },
    {0x08, L"hardware_discrete_output", L"hardware_discrete_output_help"},
};

// Plain numbers, not flags: 3 is restart_defaults and not the sum of 1 and 2.
constexpr CPossibleEnumValue RestartValues[] = {
    {0, L"uninitialized",     L"uninitialized_help"    },
    {1, L"restart_run",       L"restart_run_help"      },
    {2, L"restart_resource",  L"restart_resource_help" },
    {3, L"restart_defaults",  L"restart_defaults_help" },
    {4, L"restart_processor", L"restart_processor_help"},
};

// Used by FEATURES and by FEATURE_SEL, so that a bit has the same meaning in what is reported and
// in what is selected.
constexpr CPossibleEnumValue FeatureBits[] = {
    {0x01, L"feature_unicode",      L"feature_unicode_help"     },
    {0x02, L"feature_report",       L"feature_report_help"      },
    {0x04, L"feature_faultstate",   L"feature_faultstate_help"  },
    {0x08, L"feature_soft_write",   L"feature_soft_write_help"  },
    {0x10, L"feature_hard_write",   L"feature_hard_write_help"  },
    {0x20, L"feature_out_readback", L"feature_out_readback_help"},
    {0x40, L"feature_direct_write", L"feature_direct_write_help"},
};

// Shared by CYCLE_TYPE and CYCLE_SEL in the same way as the feature bits.
constexpr CPossibleEnumValue CycleTypeBits[] = {
    {0x01, L"block_scheduled",    L"block_scheduled_help"   },
    {0x02, L"block_completion",   L"block_completion_help"  },
    {0x04, L"block_manufacturer", L"block_manufacturer_help"},
};

// The state that is read back. It needs its own list beside the two for setting and clearing: the
// text clear_faultstate belongs to 1 here, but to 2 in ClearFaultStateValues.
constexpr CPossibleEnumValue FaultStateValues[] = {
    {0, L"uninitialized",    L"uninitialized_help"       },
    {1, L"clear_faultstate", L"clear_faultstate_off_help"},
    {2, L"active",           L"active_faultstate_help"   },
};

// For this list and the next, 2 is the request and 1 is its off position. Testing for nonzero
// would also catch 1.
constexpr CPossibleEnumValue SetFaultStateValues[] = {
    {0, L"uninitialized",  L"uninitialized_help" },
    {1, L"faultstate_off", L"faultstate_off_help"},
    {2, L"faultstate_set", L"faultstate_set_help"},
};

constexpr CPossibleEnumValue ClearFaultStateValues[] = {
    {0, L"uninitialized",    L"uninitialized_help"       },
    {1, L"off",              L"clear_faultstate_off_help"},
    {2, L"clear_faultstate", L"clear_faultstate_help"    },
};

// As with the fault state, 1 is the unlocked state and 2 the locked one, so this is not a boolean
// either.
constexpr CPossibleEnumValue WriteLockValues[] = {
    {0, L"uninitialized",    L"uninitialized_help"   },
    {1, L"write_not_locked", L"write_not_locked_help"},
    {2, L"write_locked",     L"write_locked_help"    },
};

// Starts at 0 with a regular entry and has no uninitialized state, unlike the lists above.
constexpr CPossibleEnumValue SimActiveSwitchValues[] = {
    {0, L"SIM_ACTIVE_SW_0_EnumDescr", L"SIM_ACTIVE_SW_0_EnumHelp"},
    {1, L"SIM_ACTIVE_SW_1_EnumDescr", L"SIM_ACTIVE_SW_1_EnumHelp"},
};

// A sequence of states, of which the device reports one at a time; the row that uses it is read
// only.
constexpr CPossibleEnumValue ResourceStateValues[] = {
    {0, L"uninitialized", L"uninitialized_help"},
    {1, L"state_restart", L"state_restart_help"},
    {2, L"state_init",    L"state_init_help"   },
    {3, L"state_linking", L"state_linking_help"},
    {4, L"state_online",  L"state_online_help" },
    {5, L"state_standby", L"state_standby_help"},
    {6, L"state_failure", L"state_failure_help"},
};

// True is 255, all eight bits set, and not 1. The value 1 has no entry in this list.
constexpr CPossibleEnumValue TestBooleanValues[] = {
    {0,   L"false_label", L""},
    {255, L"true_label",  L""},
};

// The number and its text key come from DeviceIdentity.h, so a change of identity is made there
// and not here. As the single entry, it is the one choice that MANUFAC_ID knows.
constexpr CPossibleEnumValue ManufacturerValues[] = {
    {ManufacturerId, ManufacturerKey, L"mfr_id_help"},
};

// The same ids as the mode rows of the PID block, but with the Simple lists, which are shorter
// than the PID ones in the modes they cover. PERMITTED starts with 0x88, that is 0x80 + 0x08, the
// bits that the PID list names out of service and automatic. Only TARGET has a write delay; keep
// it when copying rows from another block.
constexpr auto ResourceModes = Rows({
    {0x10506F, L"TARGET",    EEnum8,    ParameterHandlingBoth, L"target_mode",    L"target_mode_help",    L"blank", {.choices = SimpleTargetModeValues, .writeDelay = 2000}   },
    {0x105070, L"ACTUAL",    EEnum8,    ParameterHandlingRead, L"actual_mode",    L"actual_mode_help",    L"blank", {.refreshing = true, .choices = SimpleActualModeValues}   },
    {0x105071, L"PERMITTED", EBitEnum8, ParameterHandlingBoth, L"permitted_mode", L"permitted_mode_help", L"blank", {.defaultValue = 0x88, .choices = SimplePermittedModeBits}},
    {0x105072, L"NORMAL",    EEnum8,    ParameterHandlingBoth, L"normal_mode",    L"normal_mode_help",    L"blank", {.choices = SimpleTargetModeValues}                       },
});

// The test record runs without gaps: VALUE_n has the id 0x169083 + n, so VALUE_1 is 0x169084 and
// VALUE_15 is 0x169092. Each value has a different data type, so length and range must fit its own
// row. The caption is repeated in each of these rows because the group also holds single
// parameters, to which a group label would apply as well. The format of DEV_TYPE counts the prefix
// in its width of 4: 0x0A is shown as 0x0a, and 0x1234 in full.
constexpr auto StateAndIdentity = Rows({
    {0x168000, L"RS_STATE",    EEnum8,         ParameterHandlingRead, L"rs_state_label",      L"rs_state_help",            L"",      {.choices = ResourceStateValues}                                      },
    {0x169084, L"VALUE_1",     EEnum8,         ParameterHandlingBoth, L"test_boolean",        L"test_boolean_help",        L"",      {.captionKey = L"test_read_write_label", .choices = TestBooleanValues}},
    {0x169085, L"VALUE_2",     EInt8,          ParameterHandlingBoth, L"test_integer8",       L"test_integer8_help",       L"blank", {.captionKey = L"test_read_write_label", .range = AnyInt8}            },
    {0x169086, L"VALUE_3",     EInt16,         ParameterHandlingBoth, L"test_integer16",      L"test_integer16_help",      L"blank", {.captionKey = L"test_read_write_label", .range = AnyInt16}           },
    {0x169087, L"VALUE_4",     EInt32,         ParameterHandlingBoth, L"test_integer32",      L"test_integer32_help",      L"blank", {.captionKey = L"test_read_write_label", .range = AnyInt32}           },
    {0x169088, L"VALUE_5",     EUInt8,         ParameterHandlingBoth, L"test_unsigned8",      L"test_unsigned8_help",      L"blank", {.captionKey = L"test_read_write_label", .range = AnyUInt8}           },
    {0x169089, L"VALUE_6",     EUInt16,        ParameterHandlingBoth, L"test_unsigned16",     L"test_unsigned16_help",     L"blank", {.captionKey = L"test_read_write_label", .range = AnyUInt16}          },
    {0x16908A, L"VALUE_7",     EUInt32,        ParameterHandlingBoth, L"test_unsigned32",     L"test_unsigned32_help",     L"blank", {.captionKey = L"test_read_write_label", .range = AnyUInt32}          },
    {0x16908B, L"VALUE_8",     EFloat,         ParameterHandlingBoth, L"test_float",          L"test_float_help",          L"blank", {.captionKey = L"test_read_write_label", .range = AnyFloat}           },
    {0x16908C, L"VALUE_9",     EFFVisible,     ParameterHandlingBoth, L"test_visible_string", L"test_visible_string_help", L"blank", {.length = 32, .captionKey = L"test_read_write_label"}                },
    {0x16908D, L"VALUE_10",    EOctetString,   ParameterHandlingBoth, L"test_octet_string",   L"test_octet_string_help",   L"",      {.length = 32, .captionKey = L"test_read_write_label"}                },
    {0x16908E, L"VALUE_11",    EFFDateAndTime, ParameterHandlingBoth, L"test_date",           L"test_date_help",           L"blank", {.captionKey = L"test_read_write_label"}                              },
    {0x16908F, L"VALUE_12",    ETime,          ParameterHandlingBoth, L"test_time",           L"test_time_help",           L"blank", {.captionKey = L"test_read_write_label"}                              },
    {0x169090, L"VALUE_13",    EFFDuration,    ParameterHandlingBoth, L"test_time_diff",      L"test_time_diff_help",      L"blank", {.captionKey = L"test_read_write_label"}                              },
    {0x169091, L"VALUE_14",    EBitString,     ParameterHandlingBoth, L"test_bitstring",      L"test_bitstring_help",      L"blank", {.length = 16, .captionKey = L"test_read_write_label"}                },
    {0x169092, L"VALUE_15",    EFFTimeValue,   ParameterHandlingBoth, L"test_dll_time",       L"test_dll_time_help",       L"blank", {.captionKey = L"test_read_write_label"}                              },
    {0x16A000, L"DD_RESOURCE", EFFVisible,     ParameterHandlingRead, L"dd_resource_label",   L"dd_resource_help",         L"blank", {.length = 32}                                                        },
    {0x16B000, L"MANUFAC_ID",  EEnum32,        ParameterHandlingRead, L"manufac_id_label",    L"manufac_id_help",          L"blank", {.startsWithDefault = true, .choices = ManufacturerValues}            },
    {0x16C000, L"DEV_TYPE",    EUInt16,        ParameterHandlingRead, L"dev_type_label",      L"dev_type_help",            L"",      {.range = AnyUInt16, .displayFormat = L"%#04x"}                       },
    {0x16D000, L"DEV_REV",     EUInt8,         ParameterHandlingRead, L"dev_rev_label",       L"dev_rev_help",             L"blank", {.range = AnyUInt8}                                                   },
    {0x16E000, L"DD_REV",      EUInt8,         ParameterHandlingRead, L"dd_rev_label",        L"dd_rev_help",              L"blank", {.range = AnyUInt8}                                                   },
});

// Starts after the grant and deny record at 0x16F000, which is the reason for the cut between this
// list and the one before. Several rows work in pairs: FEATURES and CYCLE_TYPE are read only, and
// their _SEL rows are writable with the same bits; MAX_NOTIFY is read only, LIM_NOTIFY writable.
// FAULT_STATE only reports, while SET_FSTATE and CLR_FSTATE take the requests. Times are in
// milliseconds, FREE_SPACE and FREE_TIME in percent from 0 to 100.
constexpr auto Capabilities = Rows({
    {0x170000, L"HARD_TYPES",   EBitEnum16, ParameterHandlingRead, L"hard_types_label",   L"hard_types_help",   L"blank",     {.choices = HardTypesBits}        },
    {0x171000, L"RESTART",      EEnum8,     ParameterHandlingBoth, L"restart_label",      L"restart_help",      L"",          {.choices = RestartValues}        },
    {0x172000, L"FEATURES",     EBitEnum16, ParameterHandlingRead, L"features_label",     L"features_help",     L"blank",     {.choices = FeatureBits}          },
    {0x173000, L"FEATURE_SEL",  EBitEnum16, ParameterHandlingBoth, L"feature_sel_label",  L"feature_sel_help",  L"blank",     {.choices = FeatureBits}          },
    {0x174000, L"CYCLE_TYPE",   EBitEnum16, ParameterHandlingRead, L"cycle_type_label",   L"cycle_type_help",   L"blank",     {.choices = CycleTypeBits}        },
    {0x175000, L"CYCLE_SEL",    EBitEnum16, ParameterHandlingBoth, L"cycle_sel_label",    L"cycle_sel_help",    L"blank",     {.choices = CycleTypeBits}        },
    {0x176000, L"MIN_CYCLE_T",  EUInt32,    ParameterHandlingRead, L"min_cycle_t_label",  L"min_cycle_t_help",  L"millisec",  {.range = AnyUInt32}              },
    {0x177000, L"MEMORY_SIZE",  EUInt16,    ParameterHandlingRead, L"memory_size_label",  L"memory_size_help",  L"kilobytes", {.range = AnyUInt16}              },
    {0x178000, L"NV_CYCLE_T",   EUInt32,    ParameterHandlingRead, L"nv_cycle_t_label",   L"nv_cycle_t_help",   L"millisec",  {.range = AnyUInt32}              },
    {0x179000, L"FREE_SPACE",   EFloat,     ParameterHandlingRead, L"free_space_label",   L"free_space_help",   L"percent",   {.range = CNumericRange{0, 100}}  },
    {0x17A000, L"FREE_TIME",    EFloat,     ParameterHandlingRead, L"free_time_label",    L"free_time_help",    L"percent",   {.range = CNumericRange{0, 100}}  },
    {0x17B000, L"SHED_RCAS",    EUInt32,    ParameterHandlingBoth, L"shed_rcas_label",    L"shed_rcas_help",    L"millisec",  {.range = AnyUInt32}              },
    {0x17C000, L"SHED_ROUT",    EUInt32,    ParameterHandlingBoth, L"shed_rout_label",    L"shed_rout_help",    L"millisec",  {.range = AnyUInt32}              },
    {0x17D000, L"FAULT_STATE",  EEnum8,     ParameterHandlingRead, L"fault_state_label",  L"fault_state_help",  L"blank",     {.choices = FaultStateValues}     },
    {0x17E000, L"SET_FSTATE",   EEnum8,     ParameterHandlingBoth, L"set_fstate_label",   L"set_fstate_help",   L"",          {.choices = SetFaultStateValues}  },
    {0x17F000, L"CLR_FSTATE",   EEnum8,     ParameterHandlingBoth, L"clr_fstate_label",   L"clr_fstate_help",   L"blank",     {.choices = ClearFaultStateValues}},
    {0x180000, L"MAX_NOTIFY",   EUInt8,     ParameterHandlingRead, L"max_notify_label",   L"max_notify_help",   L"blank",     {.range = AnyUInt8}               },
    {0x181000, L"LIM_NOTIFY",   EUInt8,     ParameterHandlingBoth, L"lim_notify_label",   L"lim_notify_help",   L"blank",     {.range = AnyUInt8}               },
    {0x182000, L"CONFIRM_TIME", EUInt32,    ParameterHandlingBoth, L"confirm_time_label", L"confirm_time_help", L"millisec",  {.range = AnyUInt32}              },
    {0x183000, L"WRITE_LOCK",   EEnum8,     ParameterHandlingBoth, L"write_lock_label",   L"write_lock_help",   L"",          {.choices = WriteLockValues}      },
});

// Alone because the write alarm record at 0x187000 comes between it and the version rows. The
// range is that of the alarm priorities in the PID block.
constexpr auto WritePriority = Rows({
    {0x186000, L"WRITE_PRI", EUInt8, ParameterHandlingBoth, L"write_pri_label", L"write_pri_help", L"blank", {.range = CNumericRange{0, 15}}},
});

// Reading ITK_VER is followed by the method ReadSoftwareRevision, so removing that row or its
// action also removes this call. The software revision appears twice under one label, as text at
// 0x189001 and as a number at 0x189000, with the text first although its id is higher. The number
// format has a width of 8 including the prefix: 0x10203 is shown as 0X010203. Its longest result,
// 0X and eight digits, has 10 characters, which is also the length of the text row.
constexpr auto Versions = Rows({
    {0x188000, L"ITK_VER",             EUInt16, ParameterHandlingRead, L"itk_ver_label",       L"itk_ver_help",       L"", {.range = AnyUInt16, .postReadAction = MethodIds::ReadSoftwareRevision}},
    {0x189001, L"SOFTWARE_REV_STRING", EAscii,  ParameterHandlingRead, L"SOFTWARE_REV_Label",  L"SOFTWARE_REV_Help",  L"", {.length = 10}                                                         },
    {0x189000, L"SOFTWARE_REV",        EUInt32, ParameterHandlingRead, L"SOFTWARE_REV_Label",  L"SOFTWARE_REV_Help",  L"", {.range = AnyUInt32, .displayFormat = L"%#08X"}                        },
    {0x18A000, L"SIM_ACTIVE_SW",       EEnum16, ParameterHandlingBoth, L"SIM_ACTIVE_SW_Label", L"SIM_ACTIVE_SW_Help", L"", {.choices = SimActiveSwitchValues}                                     },
});

// A plain constant is enough here, because there is a single resource block and Groups need not be
// a template.
constexpr CLiteral Name = L"BLOCK_LEVEL_NAME_RB";

// The block name goes with the groups whose ids also occur in the PID table, such as the header,
// the modes and the block alarm; groups found only in this block have an empty name. Alarm is used
// at 0x108000 with an 8-bit value and at 0x187000 with a discrete one, and each pair must keep the
// same base and label. The cuts between the lists follow the ids, so a new row belongs in the list
// that covers its place.
constexpr ParameterGroup Groups[] = {
    {0x000000, BlockTag<MethodIds::ResourceTagWritten>, Name, L""                  },
    {0x000000, BlockHeader,                             Name, L""                  },
    {0x000000, ResourceModes,                           Name, L""                  },
    {0x000000, BlockError,                              Name, L""                  },
    {0x000000, StateAndIdentity,                        L"",  L""                  },
    {0x16F000, GrantDeny,                               Name, L""                  },
    {0x000000, Capabilities,                            L"",  L""                  },
    {0x107000, UpdateEvent,                             Name, L"event_update_label"},
    {0x108000, Alarm,                                   Name, L"block_alm_label"   },
    {0x108000, BlockAlarmValue,                         Name, L"block_alm_label"   },
    {0x184000, AlarmSummary,                            Name, L""                  },
    {0x000000, AckOption,                               Name, L""                  },
    {0x000000, WritePriority,                           L"",  L""                  },
    {0x187000, Alarm,                                   L"",  L"write_alm_label"   },
    {0x187000, DiscreteAlarmValue,                      L"",  L"write_alm_label"   },
    {0x000000, Versions,                                L"",  L""                  },
};

// The number 0x03000000 sets this block apart from the PID blocks at 0x04000000 and 0x06000000,
// since ids such as 0x101000 occur in all three. Adding a Scale record here would call for unit
// relations in the join, as in the PID tables.
constexpr BlockTable Table{0x03000000, Joined<Groups>};
}  // namespace

void CFFBlockParameterInitializer__resource_block_2::Initialize()
{
    // The text has to follow the class name by hand when the class is renamed.
    Run(Table, "CFFBlockParameterInitializer__resource_block_2::Initialize");
}

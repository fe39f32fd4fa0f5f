/*
 * Supplies the row lists from which the block tables are put together. Lists with six-digit ids
 * hold complete ids and can stand once in a block; lists with three-digit ids hold offsets within
 * a record and can be used again at any number of bases. A block's group list supplies the base,
 * the block name and the label. What differs between uses, such as the handling or the action
 * after writing, is a template parameter. A change to a list reaches each block that uses it, and
 * rows are not sorted by id, so keep their order.
 */
#pragma once

#include "DtmSpecific/blocks/BlockTable.h"
#include "DtmSpecific/blocks/StatusValues.h"
#include "DtmSpecific/blocks/UnitCodes.h"
#include "DtmSpecific/blocks/ValueLists.h"

// Parameters and records that several blocks have.
namespace BlockTables
{
// A template because each block names its own method to run after the tag is written. It is apart
// from BlockHeader so that the other header rows need not be instantiated for each block.
template <ParameterID PostWriteAction>
inline constexpr auto BlockTag = Rows({
    {0x000001, L"BLOCK_TAG", EFFVisible, ParameterHandlingBoth, L"block_tag", L"block_tag_help", L"blank", {.length = 32, .postWriteAction = PostWriteAction}},
});

// Ends at 0x104000 because the mode record at 0x105000 comes next, and its choices differ between
// blocks. The range of ALERT_KEY starts at 1, so 0 is outside it although the type can hold it.
inline constexpr auto BlockHeader = Rows({
    {0x000002, L"DD_MEMBER",          EUInt32, ParameterHandlingRead, L"dd_member",          L"dd_member_help",          L"blank", {.range = AnyUInt32}            },
    {0x000003, L"DD_ITEM",            EUInt32, ParameterHandlingRead, L"dd_item",            L"dd_item_help",            L"blank", {.range = AnyUInt32}            },
    {0x000004, L"DD_REVIS",           EUInt16, ParameterHandlingRead, L"dd_revis",           L"dd_revis_help",           L"blank", {.range = AnyUInt16}            },
    {0x000005, L"PROFILE",            EUInt16, ParameterHandlingRead, L"profile",            L"profile_help",            L"blank", {.range = AnyUInt16}            },
    {0x000006, L"PROFILE_REVISION",   EUInt16, ParameterHandlingRead, L"profile_revision",   L"profile_revision_help",   L"blank", {.range = AnyUInt16}            },
    {0x000007, L"EXECUTION_TIME",     EUInt32, ParameterHandlingRead, L"execution_time",     L"execution_time_help",     L"blank", {.range = AnyUInt32}            },
    {0x000008, L"EXECUTION_PERIOD",   EUInt32, ParameterHandlingBoth, L"execution_period",   L"execution_period_help",   L"blank", {.range = AnyUInt32}            },
    {0x000009, L"NUM_OF_PARAMS",      EUInt16, ParameterHandlingRead, L"num_of_params",      L"num_of_params_help",      L"blank", {.range = AnyUInt16}            },
    {0x00000A, L"NEXT_FB_TO_EXECUTE", EUInt16, ParameterHandlingBoth, L"next_fb_to_execute", L"next_fb_to_execute_help", L"blank", {.range = AnyUInt16}            },
    {0x00000B, L"VIEWS_INDEX",        EUInt16, ParameterHandlingRead, L"views_index",        L"views_index_help",        L"blank", {.range = AnyUInt16}            },
    {0x00000C, L"NUMBER_VIEW_3",      EUInt8,  ParameterHandlingRead, L"number_view_3",      L"number_view_3_help",      L"blank", {.range = AnyUInt8}             },
    {0x00000D, L"NUMBER_VIEW_4",      EUInt8,  ParameterHandlingRead, L"number_view_4",      L"number_view_4_help",      L"blank", {.range = AnyUInt8}             },
    {0x101000, L"ST_REV",             EUInt16, ParameterHandlingRead, L"st_rev_label",       L"st_rev_help",             L"blank", {.range = AnyUInt16}            },
    {0x102000, L"TAG_DESC",           EAscii,  ParameterHandlingBoth, L"tag_desc_label",     L"tag_desc_help",           L"blank", {.length = 32}                  },
    {0x103000, L"STRATEGY",           EUInt16, ParameterHandlingBoth, L"strategy_label",     L"strategy_help",           L"blank", {.range = AnyUInt16}            },
    {0x104000, L"ALERT_KEY",          EUInt8,  ParameterHandlingBoth, L"alert_key_label",    L"alert_key_help",          L"blank", {.range = CNumericRange{1, 255}}},
});

// A list of its own because it follows the mode rows, which each block defines for itself.
inline constexpr auto BlockError = Rows({
    {0x106000, L"BLOCK_ERR", EBitEnum16, ParameterHandlingRead, L"block_err_label", L"block_err_help", L"blank", {.choices = BlockErrorBits}},
});

// The handling applies to status and value together. In the PID block PV is read only and SP can
// be written, both from this list with different arguments.
template <EParameterHandling Handling>
inline constexpr auto ContainedValue = Rows({
    {0x00E, L"STATUS", EEnum8, Handling, L"status_label", L"status_contained_help", L"blank", {.choices = FFStatusValues}},
    {0x00F, L"VALUE",  EFloat, Handling, L"value_label",  L"float_contained_help",  L"",      {.range = AnyFloat}        },
});

// No handling parameter: inputs are writable wherever this list is used.
inline constexpr auto InputValue = Rows({
    {0x00E, L"STATUS", EEnum8, ParameterHandlingBoth, L"status_label", L"status_input_help", L"blank", {.choices = FFStatusValues}},
    {0x00F, L"VALUE",  EFloat, ParameterHandlingBoth, L"value_label",  L"float_input_help",  L"",      {.range = AnyFloat}        },
});

// The PID block uses it as writable for OUT and as read only for BKCAL_OUT.
template <EParameterHandling Handling>
inline constexpr auto OutputValue = Rows({
    {0x00E, L"STATUS", EEnum8, Handling, L"status_label", L"status_output_help", L"blank", {.choices = FFStatusValues}},
    {0x00F, L"VALUE",  EFloat, Handling, L"value_label",  L"float_output_help",  L"",      {.range = AnyFloat}        },
});

// Unit relations point at offset 0x012, so a scale at 0x18E000 has its unit at 0x18E012.
// UNITS_INDEX carries scaleEnds = 2, and two end rows stand before it; look at both when either
// changes. Designated initializers must follow the order in which the members are declared, so
// .scaleEnds cannot be moved behind .choices.
inline constexpr auto Scale = Rows({
    {0x010, L"EU_100",      EFloat,  ParameterHandlingBoth, L"eu_100",      L"eu_100_help",      L"",      {.range = AnyFloat, .userWord = ScaleTurn}                                                    },
    {0x011, L"EU_0",        EFloat,  ParameterHandlingBoth, L"eu_0",        L"eu_0_help",        L"",      {.range = AnyFloat, .userWord = ScaleTurn}                                                    },
    {0x012, L"UNITS_INDEX", EEnum16, ParameterHandlingBoth, L"units_index", L"units_index_help", L"blank", {.scaleEnds = 2, .startsWithDefault = true, .choices = FFUnitCodeValues, .userWord = UnitTurn}},
    {0x013, L"DECIMAL",     EInt8,   ParameterHandlingBoth, L"decimal",     L"decimal_help",     L"blank", {.range = AnyInt8}                                                                            },
});

// Offsets for the record at 0x16F000, which gives 0x16F073 and 0x16F074.
inline constexpr auto GrantDeny = Rows({
    {0x073, L"GRANT", EBitEnum8, ParameterHandlingBoth, L"grant", L"grant_help", L"blank", {.choices = GrantBits}},
    {0x074, L"DENY",  EBitEnum8, ParameterHandlingBoth, L"deny",  L"deny_help",  L"blank", {.choices = DenyBits} },
});

inline constexpr auto StatusOptions = Rows({
    {0x191000, L"STATUS_OPTS", EBitEnum16, ParameterHandlingBoth, L"status_opts_label", L"status_opts_help", L"blank", {.choices = StatusOptionBits}},
});

// The rates cannot be negative. They have a fixed unit text and showsUnit = false, yet the PID
// block still relates them to the unit of PV_SCALE. The two limits have such a relation as well.
inline constexpr auto SetPointLimits = Rows({
    {0x196000, L"SP_RATE_DN", EFloat, ParameterHandlingBoth, L"sp_rate_dn_label", L"sp_rate_dn_help", L"pv_per_sec", {.showsUnit = false, .range = CNumericRange{0, FLT_MAX}}},
    {0x197000, L"SP_RATE_UP", EFloat, ParameterHandlingBoth, L"sp_rate_up_label", L"sp_rate_up_help", L"pv_per_sec", {.showsUnit = false, .range = CNumericRange{0, FLT_MAX}}},
    {0x198000, L"SP_HI_LIM",  EFloat, ParameterHandlingBoth, L"sp_hi_lim_label",  L"sp_hi_lim_help",  L"",           {.range = AnyFloat}                                     },
    {0x199000, L"SP_LO_LIM",  EFloat, ParameterHandlingBoth, L"sp_lo_lim_label",  L"sp_lo_lim_help",  L"",           {.range = AnyFloat}                                     },
});

inline constexpr auto ShedOption = Rows({
    {0x1A5000, L"SHED_OPT", EEnum8, ParameterHandlingBoth, L"shed_opt_label", L"shed_opt_help", L"blank", {.choices = ShedOptionValues}},
});

// Shares offsets 0x075 and 0x077 with Alarm but has its own state and revision rows, so it needs a
// different base from an alarm record.
inline constexpr auto UpdateEvent = Rows({
    {0x075, L"UNACKNOWLEDGED",  EEnum8,       ParameterHandlingRead, L"unacknowledged",  L"unacknowledged_evt_help", L"blank", {.choices = AlarmUnacknowledgedValues}},
    {0x079, L"UPDATE_STATE",    EEnum8,       ParameterHandlingRead, L"update_state",    L"update_state_help",       L"blank", {.choices = UpdateStateValues}        },
    {0x077, L"TIME_STAMP",      EFFTimeValue, ParameterHandlingRead, L"time_stamp",      L"time_stamp_help",         L"blank", {}                                    },
    {0x07A, L"STATIC_REVISION", EUInt16,      ParameterHandlingRead, L"static_revision", L"static_revision_help",    L"blank", {.range = AnyUInt16}                  },
    {0x07B, L"RELATIVE_INDEX",  EUInt16,      ParameterHandlingRead, L"relative_index",  L"relative_index_help",     L"blank", {.range = AnyUInt16}                  },
});

// Has no value row, because the type of the value depends on the alarm. Follow it with one of the
// value lists below at the same base and with the same label.
inline constexpr auto Alarm = Rows({
    {0x075, L"UNACKNOWLEDGED", EEnum8,       ParameterHandlingRead, L"unacknowledged", L"unacknowledged_help", L"blank", {.choices = AlarmUnacknowledgedValues}},
    {0x076, L"ALARM_STATE",    EEnum8,       ParameterHandlingRead, L"alarm_state",    L"alarm_state_help",    L"blank", {.choices = AlarmStateValues}         },
    {0x077, L"TIME_STAMP",     EFFTimeValue, ParameterHandlingRead, L"time_stamp",     L"time_stamp_help",     L"blank", {}                                    },
    {0x078, L"SUB_CODE",       EEnum16,      ParameterHandlingRead, L"sub_code",       L"sub_code_help",       L"blank", {.choices = AlarmSubCodeValues}       },
});

// Offset 0x00F stays clear of the offsets in Alarm. Use only one of the three value lists for a
// base, since they all define this offset.
inline constexpr auto BlockAlarmValue = Rows({
    {0x00F, L"VALUE", EUInt8, ParameterHandlingRead, L"value_label", L"alm_value_help", L"", {.range = AnyUInt8}},
});

// The float form, used for the limit alarms of the PID block, where Units gives each value the
// unit of PV_SCALE.
inline constexpr auto AnalogAlarmValue = Rows({
    {0x00F, L"VALUE", EFloat, ParameterHandlingRead, L"float_value", L"float_value_help", L"", {.range = AnyFloat}},
});

// The form for alarms that report a state, such as the write alarm of the resource block.
inline constexpr auto DiscreteAlarmValue = Rows({
    {0x00F, L"VALUE", EEnum8, ParameterHandlingRead, L"discrete_value", L"discrete_value_help", L"", {.choices = DiscreteStateValues}},
});

// UNACKNOWLEDGED has the offset it has in Alarm but is a 16-bit set of flags here, not a single
// choice. The bases keep them apart: 0x184075 is the summary, 0x108075 the block alarm. Only
// DISABLED can be written.
inline constexpr auto AlarmSummary = Rows({
    {0x07C, L"CURRENT",        EBitEnum16, ParameterHandlingRead, L"current_summary_label",    L"current_summary_help",    L"blank", {.choices = AlarmSummaryCurrentBits}       },
    {0x075, L"UNACKNOWLEDGED", EBitEnum16, ParameterHandlingRead, L"unacked_summary_label",    L"unacked_summary_help",    L"blank", {.choices = AlarmSummaryUnacknowledgedBits}},
    {0x07D, L"UNREPORTED",     EBitEnum16, ParameterHandlingRead, L"unreported_summary_label", L"unreported_summary_help", L"blank", {.choices = AlarmSummaryUnreportedBits}    },
    {0x07E, L"DISABLED",       EBitEnum16, ParameterHandlingBoth, L"disabled_summary_label",   L"disabled_summary_help",   L"blank", {.choices = AlarmSummaryDisabledBits}      },
});

inline constexpr auto AckOption = Rows({
    {0x185000, L"ACK_OPTION", EBitEnum16, ParameterHandlingBoth, L"ack_option_label", L"ack_option_help", L"blank", {.choices = AckOptionBits}},
});
}  // namespace BlockTables

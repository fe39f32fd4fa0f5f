#include "DtmSpecific/blocks/FFBlockParameterInitializer.h"

#include "DtmSpecific/blocks/Records.h"
#include "DtmSpecific/ids/MethodIds.h"

using namespace BlockTables;

namespace
{
constexpr CPossibleEnumValue OutputTargetModeValues[] = {
    {0x50, L"mode_remote_cascade_auto", L"mode_remote_cascade_help"},
    {0x30, L"mode_cascade_auto",        L"mode_cascade_help"       },
    {0x10, L"mode_automatic",           L"mode_automatic_help"     },
    {0x08, L"mode_manual",              L"mode_manual"             },
    {0x01, L"mode_out_of_service",      L"mode_out_of_service_help"},
};

constexpr CPossibleEnumValue OutputActualModeValues[] = {
    {0x40, L"mode_remote_cascade", L"mode_remote_cascade_help"},
    {0x20, L"mode_cascade",        L"mode_cascade_help"       },
    {0x10, L"mode_automatic",      L"mode_automatic_help"     },
    {0x08, L"mode_manual",         L"mode_manual"             },
    {0x04, L"mode_locked",         L"mode_locked_help"        },
    {0x02, L"mode_initialization", L"mode_initialization_help"},
    {0x01, L"mode_out_of_service", L"mode_out_of_service_help"},
};

constexpr CPossibleEnumValue OutputPermittedModeBits[] = {
    {0x02, L"permitted_remote_cascade", L"permitted_remote_cascade_help"},
    {0x04, L"permitted_cascade",        L"permitted_cascade_help"       },
    {0x08, L"permitted_automatic",      L"permitted_automatic_help"     },
    {0x10, L"permitted_manual",         L"permitted_manual_help"        },
    {0x80, L"permitted_out_of_service", L"permitted_out_of_service_help"},
};

constexpr CPossibleEnumValue OutputNormalModeValues[] = {
    {0x50, L"mode_remote_cascade", L"mode_remote_cascade_help"},
    {0x30, L"mode_cascade",        L"mode_cascade_help"       },
    {0x10, L"mode_automatic",      L"mode_automatic_help"     },
    {0x08, L"mode_manual",         L"mode_manual"             },
    {0x01, L"mode_out_of_service", L"mode_out_of_service_help"},
};

constexpr CPossibleEnumValue SimulationSwitchValues[] = {
    {0, L"uninitialized",     L"uninitialized_help"    },
    {1, L"simulate_disabled", L"simulate_disabled_help"},
    {2, L"simulate_active",   L"simulate_active_help"  },
};

constexpr CPossibleEnumValue IoOptionBits[] = {
    {0x0001, L"io_invert",             L"io_invert_help"            },
    {0x0002, L"io_sp_pv_track_man",    L"io_sp_pv_track_man_help"   },
    {0x0008, L"io_sp_pv_track_lo",     L"io_sp_pv_track_lo_help"    },
    {0x0010, L"io_sp_track_target",    L"io_sp_track_target_help"   },
    {0x0020, L"io_inc_to_close",       L"io_inc_to_close_help"      },
    {0x0040, L"io_faultstate",         L"io_faultstate_help"        },
    {0x0080, L"io_faultstate_restart", L"io_faultstate_restart_help"},
    {0x0100, L"io_target_to_man",      L"io_target_to_man_help"     },
    {0x0200, L"io_pv_for_bkcal_out",   L"io_pv_for_bkcal_out_help"  },
    {0x0400, L"io_low_cutoff",         L"io_low_cutoff_help"        },
};

constexpr auto OutputModes = Rows({
    {0x10506F, L"TARGET",    EEnum8,    ParameterHandlingBoth, L"target_mode",    L"target_mode_help",    L"blank", {.choices = OutputTargetModeValues}                       },
    {0x105070, L"ACTUAL",    EEnum8,    ParameterHandlingRead, L"actual_mode",    L"actual_mode_help",    L"blank", {.refreshing = true, .choices = OutputActualModeValues}   },
    {0x105071, L"PERMITTED", EBitEnum8, ParameterHandlingBoth, L"permitted_mode", L"permitted_mode_help", L"blank", {.defaultValue = 0x9E, .choices = OutputPermittedModeBits}},
    {0x105072, L"NORMAL",    EEnum8,    ParameterHandlingBoth, L"normal_mode",    L"normal_mode_help",    L"blank", {.choices = OutputNormalModeValues}                       },
});

constexpr auto Simulation = Rows({
    {0x1C107F, L"SIMULATE_STATUS",   EEnum8, ParameterHandlingBoth, L"simulate_status_label",   L"simulate_status_help",   L"blank", {.choices = FFStatusValues}        },
    {0x1C1080, L"SIMULATE_VALUE",    EFloat, ParameterHandlingBoth, L"simulate_value_label",    L"simulate_value_help",    L"",      {.range = AnyFloat}                },
    {0x1C1081, L"TRANSDUCER_STATUS", EEnum8, ParameterHandlingRead, L"transducer_status_label", L"transducer_status_help", L"blank", {.choices = FFStatusValues}        },
    {0x1C1082, L"TRANSDUCER_VALUE",  EFloat, ParameterHandlingRead, L"transducer_value_label",  L"transducer_value_help",  L"",      {.range = AnyFloat}                },
    {0x1C1083, L"ENABLE_DISABLE",    EEnum8, ParameterHandlingBoth, L"enable_disable_label",    L"enable_disable_help",    L"blank", {.choices = SimulationSwitchValues}},
});

constexpr auto TransducerScale = Rows({
    {0x1C2010, L"EU_100",      EFloat,  ParameterHandlingBoth, L"eu_100",      L"eu_100_help",      L"",      {.showsUnit = false, .range = AnyFloat, .userWord = ScaleTurn}                                 },
    {0x1C2011, L"EU_0",        EFloat,  ParameterHandlingBoth, L"eu_0",        L"eu_0_help",        L"",      {.showsUnit = false, .range = AnyFloat, .userWord = ScaleTurn}                                 },
    {0x1C2012, L"UNITS_INDEX", EEnum16, ParameterHandlingBoth, L"units_index", L"units_index_help", L"blank", {.scaleEnds = 2, .startsWithDefault = true, .choices = PercentUnitValues, .userWord = UnitTurn}},
    {0x1C2013, L"DECIMAL",     EInt8,   ParameterHandlingBoth, L"decimal",     L"decimal_help",     L"blank", {.range = AnyInt8}                                                                             },
});

constexpr auto IoOptions = Rows({
    {0x1C3000, L"IO_OPTS", EBitEnum16, ParameterHandlingBoth, L"io_opts_label", L"io_opts_help", L"blank", {.choices = IoOptionBits}},
});

constexpr auto ChannelAndFaultState = Rows({
    {0x1C5000, L"CHANNEL",     EUInt16, ParameterHandlingBoth, L"channel_label",     L"channel_help",     L"blank", {.range = CNumericRange{1, 65535}}  },
    {0x1C6000, L"FSTATE_TIME", EFloat,  ParameterHandlingBoth, L"fstate_time_label", L"fstate_time_help", L"sec",   {.range = CNumericRange{0, FLT_MAX}}},
    {0x1C7000, L"FSTATE_VAL",  EFloat,  ParameterHandlingBoth, L"fstate_val_label",  L"fstate_val_help",  L"",      {.range = AnyFloat}                 },
});

constexpr CLiteral Name = L"BLOCK_LEVEL_NAME_AO";

constexpr ParameterGroup Groups[] = {
    {0x000000, BlockTag<MethodIds::OutputTagWritten>, Name, L""                  },
    {0x000000, BlockHeader,                           Name, L""                  },
    {0x000000, OutputModes,                           Name, L""                  },
    {0x000000, BlockError,                            Name, L""                  },
    {0x18B000, ContainedValue<ParameterHandlingRead>, Name, L"pv_label"          },
    {0x18C000, ContainedValue<ParameterHandlingBoth>, Name, L"sp_label"          },
    {0x18D000, OutputValue<ParameterHandlingBoth>,    Name, L"out_label"         },
    {0x000000, Simulation,                            L"",  L""                  },
    {0x18E000, Scale,                                 Name, L"pv_scale_label"    },
    {0x000000, TransducerScale,                       L"",  L"xd_scale_label"    },
    {0x16F000, GrantDeny,                             Name, L""                  },
    {0x000000, IoOptions,                             L"",  L""                  },
    {0x000000, StatusOptions,                         Name, L""                  },
    {0x1C4000, ContainedValue<ParameterHandlingRead>, L"",  L"readback_label"    },
    {0x195000, InputValue,                            Name, L"cas_in_label"      },
    {0x000000, SetPointLimits,                        Name, L""                  },
    {0x000000, ChannelAndFaultState,                  L"",  L""                  },
    {0x1A2000, OutputValue<ParameterHandlingRead>,    Name, L"bkcal_out_label"   },
    {0x1A3000, ContainedValue<ParameterHandlingBoth>, Name, L"rcas_in_label"     },
    {0x000000, ShedOption,                            Name, L""                  },
    {0x1A6000, ContainedValue<ParameterHandlingRead>, Name, L"rcas_out_label"    },
    {0x107000, UpdateEvent,                           Name, L"event_update_label"},
    {0x108000, Alarm,                                 Name, L"block_alm_label"   },
    {0x108000, BlockAlarmValue,                       Name, L"block_alm_label"   },
};

constexpr UnitRelation Units[] = {
    {0x18B00F, 0x18E012}, // PV.VALUE
    {0x18C00F, 0x18E012}, // SP.VALUE
    {0x18E010, 0x18E012}, // PV_SCALE.EU_100
    {0x18E011, 0x18E012}, // PV_SCALE.EU_0
    {0x19500F, 0x18E012}, // CAS_IN.VALUE
    {0x198000, 0x18E012}, // SP_HI_LIM
    {0x199000, 0x18E012}, // SP_LO_LIM
    {0x1A200F, 0x18E012}, // BKCAL_OUT.VALUE
    {0x1A300F, 0x18E012}, // RCAS_IN.VALUE
    {0x1A600F, 0x18E012}, // RCAS_OUT.VALUE
    {0x18D00F, 0x1C2012}, // OUT.VALUE
    {0x1C400F, 0x1C2012}, // READBACK.VALUE
    {0x1C1082, 0x1C2012}, // SIMULATE.TRANSDUCER_VALUE
    {0x1C1080, 0x1C2012}, // SIMULATE.SIMULATE_VALUE
    {0x1C7000, 0x18E012}, // FSTATE_VAL
    {0x196000, 0x18E012}, // SP_RATE_DN
    {0x197000, 0x18E012}, // SP_RATE_UP
    {0x1C2010, 0x1C2012}, // XD_SCALE.EU_100
    {0x1C2011, 0x1C2012}, // XD_SCALE.EU_0
};

constexpr BlockTable Table{0x05000000, Joined<Groups, Units>, Units, true};
}  // namespace

void CFFBlockParameterInitializer__analog_output_block::Initialize()
{
    Run(Table, "CFFBlockParameterInitializer__analog_output_block::Initialize");
}

#include "DtmSpecific/relations/Relations.h"

#include <algorithm>

#include "DtmSpecific/relations/LimitRelations.h"
#include "DtmSpecific/relations/ModeRelations.h"
#include "DtmSpecific/relations/TransducerRelations.h"

namespace
{
template <class Updater>
std::unique_ptr<CUpdaterBase> Create(IVirtualMemory* store, IOperations* operations)
{
    return std::make_unique<Updater>(store, operations);
}

struct Relation
{
    ParameterID trigger;
    std::unique_ptr<CUpdaterBase> (*create)(IVirtualMemory*, IOperations*);
};
// Each runs when the parameter that it is named after changes. The PERMITTED_2 of the resource and PID blocks are
// different: they run when the target mode changes.
constexpr Relation Relations[] = {
    {0x0110506F, Create<CUpdater_AOTB__MODE_BLK__TARGET>              },
    {0x01105071, Create<CUpdater_AOTB__MODE_BLK__PERMITTED>           },
    {0x01105075, Create<CUpdater_AOTB__MODE_BLK__PERMITTED_2>         },
    {0x01105077, Create<CUpdater_AOTB__MODE_BLK__TARGET2>             },
    {0x0110E010, Create<CUpdater_AOTB__FINAL_VALUE_RANGE__EU_100>     },
    {0x0110E011, Create<CUpdater_AOTB__FINAL_VALUE_RANGE__EU_0>       },
    {0x0110F000, Create<CUpdater_AOTB_FINAL_VALUE_CUTOFF_HI>          },
    {0x01110000, Create<CUpdater_AOTB_FINAL_VALUE_CUTOFF_LO>          },
    {0x0112406B, Create<CUpdater_GE>                                  },
    {0x01129000, Create<CUpdater_actuator_size>                       },
    {0x0112F000, Create<CUpdater_AOTB__FLOW_CHARACTERISTIC>           },
    {0x01132018, Create<CUpdater_zet_in1_data4>                       },
    {0x01132019, Create<CUpdater_zet_in2_data4>                       },
    {0x0113201A, Create<CUpdater_zet_in3_data4>                       },
    {0x0113201B, Create<CUpdater_zet_in4_data4>                       },
    {0x0113201C, Create<CUpdater_zet_in5_data4>                       },
    {0x0113201D, Create<CUpdater_zet_in6_data4>                       },
    {0x0113201E, Create<CUpdater_zet_in7_data4>                       },
    {0x0113201F, Create<CUpdater_zet_in8_data4>                       },
    {0x01132020, Create<CUpdater_zet_in9_data4>                       },
    {0x01132021, Create<CUpdater_zet_in10_data4>                      },
    {0x01132022, Create<CUpdater_zet_in11_data4>                      },
    {0x01132023, Create<CUpdater_zet_in12_data4>                      },
    {0x01132024, Create<CUpdater_zet_in13_data4>                      },
    {0x01132025, Create<CUpdater_zet_in14_data4>                      },
    {0x01132026, Create<CUpdater_zet_in15_data4>                      },
    {0x01132027, Create<CUpdater_zet_in16_data4>                      },
    {0x01133028, Create<CUpdater_zet_out1_data4>                      },
    {0x01133029, Create<CUpdater_zet_out2_data4>                      },
    {0x0113302A, Create<CUpdater_zet_out3_data4>                      },
    {0x0113302B, Create<CUpdater_zet_out4_data4>                      },
    {0x0113302C, Create<CUpdater_zet_out5_data4>                      },
    {0x0113302D, Create<CUpdater_zet_out6_data4>                      },
    {0x0113302E, Create<CUpdater_zet_out7_data4>                      },
    {0x0113302F, Create<CUpdater_zet_out8_data4>                      },
    {0x01133030, Create<CUpdater_zet_out9_data4>                      },
    {0x01133031, Create<CUpdater_zet_out10_data4>                     },
    {0x01133032, Create<CUpdater_zet_out11_data4>                     },
    {0x01133033, Create<CUpdater_zet_out12_data4>                     },
    {0x01133034, Create<CUpdater_zet_out13_data4>                     },
    {0x01133035, Create<CUpdater_zet_out14_data4>                     },
    {0x01133036, Create<CUpdater_zet_out15_data4>                     },
    {0x01133037, Create<CUpdater_zet_out16_data4>                     },
    {0x0210506F, Create<CUpdater_DiagBlock__MODE_BLK__TARGET>         },
    {0x02105071, Create<CUpdater_DiagBlock__MODE_BLK__PERMITTED>      },
    {0x02105075, Create<CUpdater_DiagBlock__MODE_BLK__PERMITTED_2>    },
    {0x02138000, Create<CUpdater_DiagBlock__TEMP_THRESHOLD_HI>        },
    {0x02139000, Create<CUpdater_DiagBlock__TEMP_THRESHOLD_LO>        },
    {0x02148058, Create<CUpdater_v_travel_seg1>                       },
    {0x02148059, Create<CUpdater_v_travel_seg2>                       },
    {0x0214805A, Create<CUpdater_v_travel_seg3>                       },
    {0x0214805B, Create<CUpdater_v_travel_seg4>                       },
    {0x0214805C, Create<CUpdater_v_travel_seg5>                       },
    {0x0214805D, Create<CUpdater_v_travel_seg6>                       },
    {0x0214805E, Create<CUpdater_v_travel_seg7>                       },
    {0x0214805F, Create<CUpdater_v_travel_seg8>                       },
    {0x02148060, Create<CUpdater_v_travel_seg9>                       },
    {0x02148061, Create<CUpdater_v_travel_seg10>                      },
    {0x02148062, Create<CUpdater_v_travel_seg11>                      },
    {0x02148063, Create<CUpdater_v_travel_seg12>                      },
    {0x02148064, Create<CUpdater_v_travel_seg13>                      },
    {0x02148065, Create<CUpdater_v_travel_seg14>                      },
    {0x02148066, Create<CUpdater_v_travel_seg15>                      },
    {0x02148067, Create<CUpdater_v_travel_seg16>                      },
    {0x02151000, Create<CUpdater_DiagBlock__CYCLE_COUNT_HI>           },
    {0x02152000, Create<CUpdater_DiagBlock__CYCLE_COUNT_LO>           },
    {0x02159000, Create<CUpdater_DiagBlock__DEVIATION_THRESHOLD_P>    },
    {0x0215A000, Create<CUpdater_DiagBlock__DEVIATION_THRESHOLD_M>    },
    {0x03105071, Create<CUpdater_ResourceBlock__MODE_BLK__PERMITTED>  },
    {0x03105073, Create<CUpdater_ResourceBlock__MODE_BLK__PERMITTED_2>},
    {0x04105071, Create<CUpdater_PID1__MODE_BLK__PERMITTED>           },
    {0x04105073, Create<CUpdater_PID1__MODE_BLK__PERMITTED_2>         },
    {0x05105071, Create<CUpdater_AO__MODE_BLK__PERMITTED>             },
    {0x05105075, Create<CUpdater_AO__MODE_BLK__PERMITTED_2>           },
    {0x06105071, Create<CUpdater_PID2__MODE_BLK__PERMITTED>           },
    {0x06105073, Create<CUpdater_PID2__MODE_BLK__PERMITTED_2>         },
};
static_assert(std::ranges::is_sorted(Relations, {}, &Relation::trigger));
}  // namespace

std::unique_ptr<CUpdaterBase> CreateRelation(ParameterID trigger, IVirtualMemory* store, IOperations* operations)
{
    const Relation* relation = std::ranges::lower_bound(Relations, trigger, {}, &Relation::trigger);
    if (relation == std::end(Relations) || relation->trigger != trigger) return nullptr;
    return relation->create(store, operations);
}

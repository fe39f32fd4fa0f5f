/*
 * Holds, as constant data, which parameters belong to each view of the device's blocks. The data
 * has three layers: arrays of member IDs, lists that give each array a view name, and one row per
 * block that ties a list to the block's indexes and first ID. GetViewTable hands out the top
 * layer, and CFFViewServiceInitializer walks it down to the members. Member IDs are relative to
 * the block, so one array can serve several blocks. Order carries meaning, since a view's number
 * is its place in its list.
 */
#include "DtmSpecific/menus/ViewTable.h"

#include "DtmSpecific/blocks/DeviceIdentity.h"

namespace
{
// A name that stands for several IDs has one entry for each, alike except in the last three hex
// digits: MODE_BLK is 0x105 followed by 06F, 070, 071 and 072. A name with a single ID ends in
// 000. The block's first ID is added later, so TRANSDUCER_TYPE becomes 0x01000000 + 0x10A000 =
// 0x0110A000. The names beside the IDs serve the reader only; the number alone decides what is
// added.
constexpr ParameterID TransducerView1[] = {
    0x101000,                                // ST_REV
    0x10506F, 0x105070, 0x105071, 0x105072,  // MODE_BLK
    0x106000,                                // BLOCK_ERR
    0x10A000,                                // TRANSDUCER_TYPE
    0x10B000,                                // XD_ERROR
    0x10D00E, 0x10D00F,                      // FINAL_VALUE
    0x11100E, 0x11100F,                      // FINAL_POSITION_VALUE
};
// Three names give six entries, because FINAL_VALUE_RANGE takes four IDs, 0x10E010 to 0x10E013.
// Leaving one out would drop just that part from the view, with nothing here to notice it.
constexpr ParameterID TransducerView2[] = {
    0x101000,                                // ST_REV
    0x10A000,                                // TRANSDUCER_TYPE
    0x10E010, 0x10E011, 0x10E012, 0x10E013,  // FINAL_VALUE_RANGE
};
constexpr ParameterID TransducerView3[] = {
    0x101000,                                // ST_REV
    0x10506F, 0x105070, 0x105071, 0x105072,  // MODE_BLK
    0x106000,                                // BLOCK_ERR
    0x10A000,                                // TRANSDUCER_TYPE
    0x10B000,                                // XD_ERROR
    0x10D00E, 0x10D00F,                      // FINAL_VALUE
    0x11100E, 0x11100F,                      // FINAL_POSITION_VALUE
    0x101000,                                // ST_REV
    0x10506F, 0x105070, 0x105071, 0x105072,  // MODE_BLK
    0x106000,                                // BLOCK_ERR
    0x10A000,                                // TRANSDUCER_TYPE
    0x10B000,                                // XD_ERROR
    0x10D00E, 0x10D00F,                      // FINAL_VALUE
    0x11100E, 0x11100F,                      // FINAL_POSITION_VALUE
    0x122000,                                // MEASUREMENT_STATUS
    0x123000,                                // TEMP
    0x125000,                                // EPM_DUTY
};
constexpr ParameterID TransducerView4[] = {
    0x101000,  // ST_REV
    0x103000,  // STRATEGY
    0x104000,  // ALERT_KEY
    0x10A000,  // TRANSDUCER_TYPE
    0x10F000,  // FINAL_VALUE_CUTOFF_HI
    0x110000,  // FINAL_VALUE_CUTOFF_LO
    0x112000,  // SERVO_GAIN
    0x113000,  // SERVO_RESET
    0x114000,  // SERVO_RATE
    0x115000,  // ACT_FAIL_ACTION
    0x116000,  // ACT_MAN_ID
    0x117000,  // ACT_MODEL_NUM
    0x118000,  // ACT_SN
    0x101000,  // ST_REV
    0x119000,  // VALVE_MAN_ID
    0x11A000,  // VALVE_MODEL_NUM
    0x11B000,  // VALVE_SN
    0x11C000,  // VALVE_TYPE
    0x101000,  // ST_REV
    0x11D000,  // XD_CAL_LOC
    0x11E000,  // XD_CAL_DATE
    0x11F000,  // XD_CAL_WHO
};

// Shares member IDs such as 0x10D00E with the transducer arrays, yet they end up as different
// parameters: 0x0110D00E there and 0x0210D00E here, as the diagnostics block starts at 0x02000000.
constexpr ParameterID DiagnosticsView1[] = {
    0x101000,                                // ST_REV
    0x10506F, 0x105070, 0x105071, 0x105072,  // MODE_BLK
    0x106000,                                // BLOCK_ERR
    0x135000,                                // DEVICE_STATUS
    0x122000,                                // MEASUREMENT_STATUS
    0x10D00E, 0x10D00F,                      // FINAL_VALUE
    0x11100E, 0x11100F,                      // FINAL_POSITION_VALUE
    0x123000,                                // TEMP
    0x125000,                                // EPM_DUTY
    0x13B016, 0x13B017,                      // STICK_SLIP_XY
    0x15B000,                                // VALVE_DIAG_STATUS
};
// Apart from ST_REV, these seven members come back in DiagnosticsView4, so a change to one of them
// usually concerns both arrays.
constexpr ParameterID DiagnosticsView2[] = {
    0x101000,  // ST_REV
    0x13A000,  // STICK_SLIP_N
    0x144000,  // TOTAL_STROKE_DEADBAND
    0x151000,  // CYCLE_COUNT_HI
    0x152000,  // CYCLE_COUNT_LO
    0x154000,  // ZERO_TRAVEL_ERR_TIME
    0x155000,  // ZERO_TRAVEL_ERR_P
    0x156000,  // ZERO_TRAVEL_ERR_M
};
// Contains all 17 entries of DiagnosticsView1 and 17 more. It is not that array with a tail, since
// OPERATING_TIME stands in the middle, so a member added to the first view has to be added here by
// hand if this one is to stay the larger set.
constexpr ParameterID DiagnosticsView3[] = {
    0x101000,                                // ST_REV
    0x10506F, 0x105070, 0x105071, 0x105072,  // MODE_BLK
    0x106000,                                // BLOCK_ERR
    0x135000,                                // DEVICE_STATUS
    0x122000,                                // MEASUREMENT_STATUS
    0x136000,                                // OPERATING_TIME
    0x10D00E, 0x10D00F,                      // FINAL_VALUE
    0x11100E, 0x11100F,                      // FINAL_POSITION_VALUE
    0x123000,                                // TEMP
    0x125000,                                // EPM_DUTY
    0x13B016, 0x13B017,                      // STICK_SLIP_XY
    0x13D000,                                // STICK_SLIP_COUNT
    0x143000,                                // TOTAL_STROKE
    0x146000,                                // SHUT_OFF_COUNT
    0x14B000,                                // MAX_TRAVEL_SPEED_P
    0x14C000,                                // MAX_TRAVEL_SPEED_M
    0x150000,                                // CYCLE_COUNT
    0x15B000,                                // VALVE_DIAG_STATUS
    0x15C000,                                // VALVE_DIAG_DETAIL_TYPE
    0x15D000,                                // VALVE_DIAG_DETAIL_STATUS
    0x15E000,                                // VALVE_DIAG_DETAIL_TIME
    0x15F000,                                // VALVE_DIAG_DETAIL_VALUE_1
    0x160000,                                // VALVE_DIAG_DETAIL_VALUE_2
    0x161000,                                // VALVE_DIAG_DETAIL_VALUE_3
    0x162000,                                // VALVE_DIAG_DETAIL_VALUE_4
    0x163000,                                // VALVE_DIAG_DETAIL_VALUE_5
    0x164000,                                // VALVE_DIAG_DETAIL_VALUE_6
    0x165000,                                // VALVE_DIAG_DETAIL_VALUE_7
};
// The same as DiagnosticsView2 with STRATEGY and ALERT_KEY put in after ST_REV, which makes ten
// entries out of eight.
constexpr ParameterID DiagnosticsView4[] = {
    0x101000,  // ST_REV
    0x103000,  // STRATEGY
    0x104000,  // ALERT_KEY
    0x13A000,  // STICK_SLIP_N
    0x144000,  // TOTAL_STROKE_DEADBAND
    0x151000,  // CYCLE_COUNT_HI
    0x152000,  // CYCLE_COUNT_LO
    0x154000,  // ZERO_TRAVEL_ERR_TIME
    0x155000,  // ZERO_TRAVEL_ERR_P
    0x156000,  // ZERO_TRAVEL_ERR_M
};

// Used for two views of the resource block, the first and the third, so an edit here changes both.
// The ALARM_SUM IDs are not in rising order (07C, 075, 07D, 07E); they are added to the view in
// the order written.
constexpr ParameterID ResourceView1[] = {
    0x101000,                                // ST_REV
    0x10506F, 0x105070, 0x105071, 0x105072,  // MODE_BLK
    0x106000,                                // BLOCK_ERR
    0x168000,                                // RS_STATE
    0x17A000,                                // FREE_TIME
    0x17D000,                                // FAULT_STATE
    0x18407C, 0x184075, 0x18407D, 0x18407E,  // ALARM_SUM
};
// Of the names here only GRANT_DENY takes two IDs, so eleven names give twelve entries.
constexpr ParameterID ResourceView2[] = {
    0x101000,            // ST_REV
    0x16F073, 0x16F074,  // GRANT_DENY
    0x173000,            // FEATURE_SEL
    0x175000,            // CYCLE_SEL
    0x178000,            // NV_CYCLE_T
    0x179000,            // FREE_SPACE
    0x17B000,            // SHED_RCAS
    0x17C000,            // SHED_ROUT
    0x181000,            // LIM_NOTIFY
    0x182000,            // CONFIRM_TIME
    0x183000,            // WRITE_LOCK
};
// Named for its view number, not for its place among the arrays: it belongs to the fourth row of
// ResourceViews, and there is no array for the third because that row takes ResourceView1. Each
// name here has a single ID.
constexpr ParameterID ResourceView4[] = {
    0x101000,  // ST_REV
    0x103000,  // STRATEGY
    0x104000,  // ALERT_KEY
    0x16B000,  // MANUFAC_ID
    0x16C000,  // DEV_TYPE
    0x16D000,  // DEV_REV
    0x16E000,  // DD_REV
    0x170000,  // HARD_TYPES
    0x172000,  // FEATURES
    0x174000,  // CYCLE_TYPE
    0x176000,  // MIN_CYCLE_T
    0x177000,  // MEMORY_SIZE
    0x180000,  // MAX_NOTIFY
    0x185000,  // ACK_OPTION
    0x186000,  // WRITE_PRI
    0x188000,  // ITK_VER
};

// The PID arrays are written once and used by two blocks, so an edit reaches both. The first ID of
// the block keeps the parameters apart: 0x18B00E becomes 0x0418B00E in the block at 0x04000000 and
// 0x0618B00E in the one at 0x06000000.
constexpr ParameterID PidView1[] = {
    0x101000,                                // ST_REV
    0x10506F, 0x105070, 0x105071, 0x105072,  // MODE_BLK
    0x106000,                                // BLOCK_ERR
    0x18B00E, 0x18B00F,                      // PV
    0x18C00E, 0x18C00F,                      // SP
    0x18D00E, 0x18D00F,                      // OUT
    0x19500E, 0x19500F,                      // CAS_IN
    0x1A900E, 0x1A900F,                      // TRK_IN_D
    0x1AA00E, 0x1AA00F,                      // TRK_VAL
    0x18407C, 0x184075, 0x18407D, 0x18407E,  // ALARM_SUM
};
// The two scales take four IDs each, with the same endings 010 to 013, while each limit takes one
// ID.
constexpr ParameterID PidView2[] = {
    0x101000,                                // ST_REV
    0x18E010, 0x18E011, 0x18E012, 0x18E013,  // PV_SCALE
    0x18F010, 0x18F011, 0x18F012, 0x18F013,  // OUT_SCALE
    0x16F073, 0x16F074,                      // GRANT_DENY
    0x194000,                                // BYPASS
    0x198000,                                // SP_HI_LIM
    0x199000,                                // SP_LO_LIM
    0x19F000,                                // OUT_HI_LIM
    0x1A0000,                                // OUT_LO_LIM
};
// Contains all 22 entries of PidView1 and eight more pairs, 38 in all. The new pairs are mixed in
// between the old ones, so the two arrays have to be kept in step by hand.
constexpr ParameterID PidView3[] = {
    0x101000,                                // ST_REV
    0x10506F, 0x105070, 0x105071, 0x105072,  // MODE_BLK
    0x106000,                                // BLOCK_ERR
    0x18B00E, 0x18B00F,                      // PV
    0x18C00E, 0x18C00F,                      // SP
    0x18D00E, 0x18D00F,                      // OUT
    0x19200E, 0x19200F,                      // IN
    0x19500E, 0x19500F,                      // CAS_IN
    0x19E00E, 0x19E00F,                      // BKCAL_IN
    0x1A200E, 0x1A200F,                      // BKCAL_OUT
    0x1A300E, 0x1A300F,                      // RCAS_IN
    0x1A400E, 0x1A400F,                      // ROUT_IN
    0x1A600E, 0x1A600F,                      // RCAS_OUT
    0x1A700E, 0x1A700F,                      // ROUT_OUT
    0x1A900E, 0x1A900F,                      // TRK_IN_D
    0x1AA00E, 0x1AA00F,                      // TRK_VAL
    0x1AB00E, 0x1AB00F,                      // FF_VAL
    0x18407C, 0x184075, 0x18407D, 0x18407E,  // ALARM_SUM
};
// The alarm settings at the end come in six pairs, a priority followed by its limit, from HI_HI to
// DV_LO. ACK_OPTION has the same member ID as in ResourceView4 but belongs to another block:
// 0x03185000 there, 0x04185000 or 0x06185000 here.
constexpr ParameterID PidView4[] = {
    0x101000,                                // ST_REV
    0x103000,                                // STRATEGY
    0x104000,                                // ALERT_KEY
    0x190000,                                // CONTROL_OPTS
    0x191000,                                // STATUS_OPTS
    0x193000,                                // PV_FTIME
    0x196000,                                // SP_RATE_DN
    0x197000,                                // SP_RATE_UP
    0x19A000,                                // GAIN
    0x19B000,                                // RESET
    0x19C000,                                // BAL_TIME
    0x19D000,                                // RATE
    0x1A1000,                                // BKCAL_HYS
    0x1A5000,                                // SHED_OPT
    0x1A8010, 0x1A8011, 0x1A8012, 0x1A8013,  // TRK_SCALE
    0x1AC010, 0x1AC011, 0x1AC012, 0x1AC013,  // FF_SCALE
    0x1AD000,                                // FF_GAIN
    0x185000,                                // ACK_OPTION
    0x1AE000,                                // ALARM_HYS
    0x1AF000,                                // HI_HI_PRI
    0x1B0000,                                // HI_HI_LIM
    0x1B1000,                                // HI_PRI
    0x1B2000,                                // HI_LIM
    0x1B3000,                                // LO_PRI
    0x1B4000,                                // LO_LIM
    0x1B5000,                                // LO_LO_PRI
    0x1B6000,                                // LO_LO_LIM
    0x1B7000,                                // DV_HI_PRI
    0x1B8000,                                // DV_HI_LIM
    0x1B9000,                                // DV_LO_PRI
    0x1BA000,                                // DV_LO_LIM
};

// These 16 entries are also the start of OutputView3, in the same order.
constexpr ParameterID OutputView1[] = {
    0x101000,                                // ST_REV
    0x10506F, 0x105070, 0x105071, 0x105072,  // MODE_BLK
    0x106000,                                // BLOCK_ERR
    0x18B00E, 0x18B00F,                      // PV
    0x18C00E, 0x18C00F,                      // SP
    0x18D00E, 0x18D00F,                      // OUT
    0x1C400E, 0x1C400F,                      // READBACK
    0x19500E, 0x19500F,                      // CAS_IN
};
// PV_SCALE has the same member IDs as in PidView2, while XD_SCALE occurs in this array alone.
constexpr ParameterID OutputView2[] = {
    0x101000,                                // ST_REV
    0x18E010, 0x18E011, 0x18E012, 0x18E013,  // PV_SCALE
    0x1C2010, 0x1C2011, 0x1C2012, 0x1C2013,  // XD_SCALE
    0x16F073, 0x16F074,                      // GRANT_DENY
    0x198000,                                // SP_HI_LIM
    0x199000,                                // SP_LO_LIM
};
// OutputView1 followed by three more pairs, BKCAL_OUT, RCAS_IN and RCAS_OUT, which gives 22
// entries. A change to the first 16 usually has to be made in both arrays.
constexpr ParameterID OutputView3[] = {
    0x101000,                                // ST_REV
    0x10506F, 0x105070, 0x105071, 0x105072,  // MODE_BLK
    0x106000,                                // BLOCK_ERR
    0x18B00E, 0x18B00F,                      // PV
    0x18C00E, 0x18C00F,                      // SP
    0x18D00E, 0x18D00F,                      // OUT
    0x1C400E, 0x1C400F,                      // READBACK
    0x19500E, 0x19500F,                      // CAS_IN
    0x1A200E, 0x1A200F,                      // BKCAL_OUT
    0x1A300E, 0x1A300F,                      // RCAS_IN
    0x1A600E, 0x1A600F,                      // RCAS_OUT
};
// Each of the eleven names has one ID, so names and entries match one to one here.
constexpr ParameterID OutputView4[] = {
    0x101000,  // ST_REV
    0x103000,  // STRATEGY
    0x104000,  // ALERT_KEY
    0x1C3000,  // IO_OPTS
    0x191000,  // STATUS_OPTS
    0x196000,  // SP_RATE_DN
    0x197000,  // SP_RATE_UP
    0x1C5000,  // CHANNEL
    0x1C6000,  // FSTATE_TIME
    0x1C7000,  // FSTATE_VAL
    0x1A5000,  // SHED_OPT
};

// The row's position gives the view its number; the digit in the name is not read. Moving a row
// would therefore declare the name under another number.
constexpr FFViewRow TransducerViews[] = {
    {L"qerit_ao_xd_view_1", TransducerView1},
    {L"qerit_ao_xd_view_2", TransducerView2},
    {L"qerit_ao_xd_view_3", TransducerView3},
    {L"qerit_ao_xd_view_4", TransducerView4},
};
constexpr FFViewRow DiagnosticsViews[] = {
    {L"qerit_diag_view_1", DiagnosticsView1},
    {L"qerit_diag_view_2", DiagnosticsView2},
    {L"qerit_diag_view_3", DiagnosticsView3},
    {L"qerit_diag_view_4", DiagnosticsView4},
};
// The third row has to stay although it repeats an array: without it the fourth view would be
// declared with number 3.
constexpr FFViewRow ResourceViews[] = {
    {L"__res_2_view_1", ResourceView1},
    {L"__res_2_view_2", ResourceView2},
    {L"__res_2_view_3", ResourceView1}, // has the members of the first one
    {L"__res_2_view_4", ResourceView4},
};
// Differs from Pid2Views in the names alone; both lists point to the same four arrays. A view that
// should change for one PID block only needs an array of its own.
constexpr FFViewRow Pid1Views[] = {
    {L"__pid_view_1", PidView1},
    {L"__pid_view_2", PidView2},
    {L"__pid_view_3", PidView3},
    {L"__pid_view_4", PidView4},
};
constexpr FFViewRow OutputViews[] = {
    {L"__ao_view_1", OutputView1},
    {L"__ao_view_2", OutputView2},
    {L"__ao_view_3", OutputView3},
    {L"__ao_view_4", OutputView4},
};
constexpr FFViewRow Pid2Views[] = {
    {L"__pid_2_view_1", PidView1},
    {L"__pid_2_view_2", PidView2},
    {L"__pid_2_view_3", PidView3},
    {L"__pid_2_view_4", PidView4},
};

// Columns are the first ID, the block index, the index of the views and the list of views. First
// IDs are 0x01000000 apart and the largest member is 0x1C7000, so the ID ranges of two blocks
// cannot meet. A new block needs a first ID that keeps this distance. The rows follow the first
// ID, not the block index, and blocks are declared in this order: 1100 comes first and 1200 fifth.
constexpr FFBlockRow Blocks[] = {
    {0x01000000, 1100,               6101, TransducerViews },
    {0x02000000, 1500,               6501, DiagnosticsViews},
    {0x03000000, ResourceBlockIndex, 6001, ResourceViews   },
    {0x04000000, 1300,               6301, Pid1Views       },
    {0x05000000, 1200,               6201, OutputViews     },
    {0x06000000, 1400,               6401, Pid2Views       },
};
}  // namespace

std::span<const FFBlockRow> GetViewTable()
{
    // The span refers to the constant array itself, which lives as long as the program, so a
    // caller may keep it without a copy.
    return Blocks;
}

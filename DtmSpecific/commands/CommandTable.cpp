#include "DtmSpecific/commands/CommandTable.h"

#include <array>

namespace
{
struct ItemRow
{
    ParameterID id;
    DWORD mask = 0;
    bool isAnswer = false;  // of a write: nothing is sent for it
};
using Items = std::vector<ItemRow>;
using Ids = std::vector<ParameterID>;

constexpr DWORD WholeObject = 1;
constexpr DWORD AllMembers = ~WholeObject;
consteval DWORD Members(std::initializer_list<int> positions)
{
    DWORD mask = 0;
    for (const int position : positions) mask |= 1u << position;
    return mask;
}

// What an object consists of, and how it is written.
struct ObjectLayout
{
    DWORD writes = 0;                    // bit 0: the whole object, bit n: its n-th member alone
    std::span<const BYTE> members = {};  // of a record, in their order
    WORD elements = 0;                   // of a value array
    bool readsMembers = true;            // single members can be read, too
    bool servesMembers = true;           // false: no parameter is registered for these reads
};

// An object and its commands. They have successive numbers: read and write the object, then write and read
// each member.
struct ObjectRow
{
    WORD commandId;  // the first one
    WORD objectIndex;
    ParameterID id;  // of a record or a block header: what its members have in common
    const ObjectLayout& layout;
};

// A command that follows from no layout.
struct CommandRow
{
    WORD commandId;
    WORD objectIndex;
    BYTE subIndex;
    CommandAccess access;
    std::initializer_list<ItemRow> items;
    std::initializer_list<ParameterID> servedIds;
};

template <BYTE First, BYTE Count>
constexpr std::array<BYTE, Count> Successive = []
{
    std::array<BYTE, Count> members;
    for (BYTE i = 0; i < Count; ++i) members[i] = First + i;
    return members;
}();
constexpr BYTE EventMembers[] = {0x75, 0x79, 0x77, 0x7A, 0x7B};
constexpr BYTE AlarmMembers[] = {0x75, 0x76, 0x77, 0x78, 0x0F};
constexpr BYTE AlarmSummaryMembers[] = {0x7C, 0x75, 0x7D, 0x7E};

constexpr ObjectLayout ReadOnly{};
constexpr ObjectLayout ReadWrite{WholeObject};
constexpr ObjectLayout ArrayOf2{.elements = 2};
constexpr ObjectLayout ArrayOf3{.elements = 3};
constexpr ObjectLayout WritableArrayOf16{.writes = WholeObject, .elements = 16};

constexpr ObjectLayout Header{.members = Successive<0x01, 13>, .readsMembers = false};
constexpr ObjectLayout Mode{WholeObject | Members({1, 3, 4}), Successive<0x6F, 4>};
constexpr ObjectLayout ModeBits{WholeObject | Members({1, 3, 4}), Successive<0x73, 4>};
constexpr ObjectLayout DiagnosticsMode{
    .writes = Mode.writes, .members = Mode.members, .servesMembers = false};
constexpr ObjectLayout Event{WholeObject, EventMembers};
constexpr ObjectLayout Alarm{WholeObject, AlarmMembers};
constexpr ObjectLayout AlarmSummary{WholeObject | Members({4}), AlarmSummaryMembers};
constexpr ObjectLayout GrantDeny{WholeObject | AllMembers, Successive<0x73, 2>};
constexpr ObjectLayout Value{WholeObject | AllMembers, Successive<0x0E, 2>};
constexpr ObjectLayout ReadOnlyValue{WholeObject, Successive<0x0E, 2>};
constexpr ObjectLayout FinalValue{WholeObject | Members({1}), Successive<0x0E, 2>};
constexpr ObjectLayout Scale{WholeObject | AllMembers, Successive<0x10, 4>};
constexpr ObjectLayout Simulation{WholeObject | Members({1, 2, 5}), Successive<0x7F, 5>};
constexpr ObjectLayout Test{WholeObject | AllMembers, Successive<0x84, 15>};
constexpr ObjectLayout Calibration{WholeObject | AllMembers, Successive<0x14, 2>};
constexpr ObjectLayout PidTuning{WholeObject | AllMembers, Successive<0x68, 7>};
constexpr ObjectLayout CurveInputs{WholeObject | AllMembers, Successive<0x18, 16>};
constexpr ObjectLayout CurveOutputs{WholeObject | AllMembers, Successive<0x28, 16>};
constexpr ObjectLayout Point{WholeObject, Successive<0x16, 2>};
constexpr ObjectLayout TravelSegments{WholeObject | AllMembers, Successive<0x58, 16>};
constexpr ObjectLayout TravelCounts{WholeObject | AllMembers, Successive<0x38, 16>};

// Where an object has two rows, the first one serves the id that they share.
constexpr ObjectRow Objects[] = {
    {0,    1100, 0x01000000, Header           }, // header of the AO transducer block
    {1,    1101, 0x01101000, ReadOnly         }, // ST_REV
    {2,    1102, 0x01102000, ReadWrite        }, // TAG_DESC
    {4,    1103, 0x01103000, ReadWrite        }, // STRATEGY
    {6,    1104, 0x01104000, ReadWrite        }, // ALERT_KEY
    {8,    1105, 0x01105000, Mode             }, // MODE_BLK
    {1190, 1105, 0x01105000, ModeBits         }, // MODE_BLK
    {17,   1106, 0x01106000, ReadOnly         }, // BLOCK_ERR
    {18,   1107, 0x01107000, Event            }, // UPDATE_EVT
    {25,   1108, 0x01108000, Alarm            }, // BLOCK_ALM
    {32,   1109, 0x01109000, ArrayOf2         }, // TRANSDUCER_DIRECTORY
    {33,   1110, 0x0110A000, ReadOnly         }, // TRANSDUCER_TYPE
    {34,   1111, 0x0110B000, ReadOnly         }, // XD_ERROR
    {35,   1112, 0x0110C000, ArrayOf3         }, // COLLECTION_DIRECTORY
    {36,   1113, 0x0110D000, FinalValue       }, // FINAL_VALUE
    {41,   1114, 0x0110E000, Scale            }, // FINAL_VALUE_RANGE
    {51,   1115, 0x0110F000, ReadWrite        }, // FINAL_VALUE_CUTOFF_HI
    {53,   1116, 0x01110000, ReadWrite        }, // FINAL_VALUE_CUTOFF_LO
    {55,   1117, 0x01111000, ReadOnlyValue    }, // FINAL_POSITION_VALUE
    {59,   1118, 0x01112000, ReadOnly         }, // SERVO_GAIN
    {60,   1119, 0x01113000, ReadOnly         }, // SERVO_RESET
    {61,   1120, 0x01114000, ReadOnly         }, // SERVO_RATE
    {62,   1121, 0x01115000, ReadOnly         }, // ACT_FAIL_ACTION
    {63,   1122, 0x01116000, ReadOnly         }, // ACT_MAN_ID
    {64,   1123, 0x01117000, ReadOnly         }, // ACT_MODEL_NUM
    {65,   1124, 0x01118000, ReadOnly         }, // ACT_SN
    {66,   1125, 0x01119000, ReadOnly         }, // VALVE_MAN_ID
    {67,   1126, 0x0111A000, ReadOnly         }, // VALVE_MODEL_NUM
    {68,   1127, 0x0111B000, ReadOnly         }, // VALVE_SN
    {69,   1128, 0x0111C000, ReadOnly         }, // VALVE_TYPE
    {70,   1129, 0x0111D000, ReadWrite        }, // XD_CAL_LOC
    {72,   1130, 0x0111E000, ReadWrite        }, // XD_CAL_DATE
    {74,   1131, 0x0111F000, ReadWrite        }, // XD_CAL_WHO
    {76,   1132, 0x01120000, Calibration      }, // CAL_CMD
    {82,   1133, 0x01121000, ReadOnly         }, // CAL_STATUS
    {83,   1134, 0x01122000, ReadOnly         }, // MEASUREMENT_STATUS
    {84,   1135, 0x01123000, ReadOnly         }, // TEMP
    {85,   1136, 0x01124000, PidTuning        }, // PID_PARAM
    {101,  1137, 0x01125000, ReadOnly         }, // EPM_DUTY
    {102,  1138, 0x01126000, ReadWrite        }, // POSITIONER_ID
    {104,  1139, 0x01127000, ReadWrite        }, // SCRATCH_PAD
    {106,  1140, 0x01128000, ReadWrite        }, // PACKING_TYPE
    {108,  1141, 0x01129000, ReadWrite        }, // ACTUATOR_SIZE
    {110,  1142, 0x0112A000, ReadWrite        }, // POSITIONER_ACTION
    {112,  1143, 0x0112B000, ReadWrite        }, // ACTUATOR_ACTION
    {114,  1144, 0x0112C000, ReadOnly         }, // POSITIONER_TYPE
    {115,  1145, 0x0112D000, ReadWrite        }, // VALVE_ACTION
    {117,  1146, 0x0112E000, ReadOnly         }, // VALVE_MOTION
    {118,  1147, 0x0112F000, ReadWrite        }, // FLOW_CHARACTERISTIC
    {120,  1148, 0x01130000, ReadWrite        }, // CAL_OPEN
    {122,  1149, 0x01131000, ReadWrite        }, // CAL_SHUT
    {124,  1150, 0x01132000, CurveInputs      }, // CONVERSION_INPUT
    {158,  1151, 0x01133000, CurveOutputs     }, // CONVERSION_OUTPUT
    {192,  1152, 0x01134000, ReadOnly         }, // VTD_DEGREE
    {193,  1500, 0x02000000, Header           }, // header of the diagnostics block
    {194,  1501, 0x02101000, ReadOnly         }, // ST_REV
    {195,  1502, 0x02102000, ReadWrite        }, // TAG_DESC
    {197,  1503, 0x02103000, ReadWrite        }, // STRATEGY
    {199,  1504, 0x02104000, ReadWrite        }, // ALERT_KEY
    {1181, 1505, 0x02105000, ModeBits         }, // MODE_BLK
    {201,  1505, 0x02105000, DiagnosticsMode  }, // MODE_BLK
    {210,  1506, 0x02106000, ReadOnly         }, // BLOCK_ERR
    {211,  1507, 0x02135000, ReadOnly         }, // DEVICE_STATUS
    {213,  1509, 0x02136000, ReadWrite        }, // OPERATING_TIME
    {220,  1511, 0x02111000, ReadOnlyValue    }, // FINAL_POSITION_VALUE
    {224,  1512, 0x02123000, ReadOnly         }, // TEMP
    {225,  1513, 0x02137000, ReadWrite        }, // TEMP_TIME
    {227,  1514, 0x02138000, ReadWrite        }, // TEMP_THRESHOLD_HI
    {229,  1515, 0x02139000, ReadWrite        }, // TEMP_THRESHOLD_LO
    {231,  1516, 0x02125000, ReadOnly         }, // EPM_DUTY
    {232,  1517, 0x0213A000, ReadWrite        }, // STICK_SLIP_N
    {234,  1518, 0x0213B000, Point            }, // STICK_SLIP_XY
    {238,  1519, 0x0213C000, ReadWrite        }, // STICK_SLIP_XY_THRESHOLD
    {240,  1520, 0x0213D000, ReadWrite        }, // STICK_SLIP_COUNT
    {242,  1521, 0x0213E000, ReadWrite        }, // STICK_SLIP_COUNT_THRESHOLD
    {244,  1522, 0x0213F000, ReadWrite        }, // FLOW_FORCE_N
    {246,  1523, 0x02140000, ArrayOf2         }, // FLOW_FORCE_XY
    {247,  1524, 0x02141000, ReadOnly         }, // AUTO_SETUP_SPEED
    {248,  1525, 0x02142000, ReadOnly         }, // AUTO_SETUP_ERROR
    {249,  1526, 0x02143000, ReadWrite        }, // TOTAL_STROKE
    {251,  1527, 0x02144000, ReadWrite        }, // TOTAL_STROKE_DEADBAND
    {253,  1528, 0x02145000, ReadWrite        }, // TOTAL_STROKE_THRESHOLD
    {255,  1529, 0x02146000, ReadWrite        }, // SHUT_OFF_COUNT
    {257,  1530, 0x02147000, ReadWrite        }, // SHUT_OFF_COUNT_THRESHOLD
    {259,  1531, 0x02148000, TravelSegments   }, // TRAVEL_SEGMENTATION
    {293,  1532, 0x02149000, WritableArrayOf16}, // TRAVEL_HISTOGRAM
    {295,  1533, 0x0214A000, TravelCounts     }, // TRAVEL_RATE_COUNT
    {329,  1534, 0x0214B000, ReadOnly         }, // MAX_TRAVEL_SPEED_P
    {330,  1535, 0x0214C000, ReadOnly         }, // MAX_TRAVEL_SPEED_M
    {331,  1536, 0x0214D000, ReadWrite        }, // MAX_TRAVEL_SPEED_P_THRESHOLD
    {333,  1537, 0x0214E000, ReadWrite        }, // MAX_TRAVEL_SPEED_M_THRESHOLD
    {335,  1538, 0x0214F000, ReadWrite        }, // MAX_TRAVEL_SPEED_CLEAR
    {337,  1539, 0x02150000, ReadWrite        }, // CYCLE_COUNT
    {339,  1540, 0x02151000, ReadWrite        }, // CYCLE_COUNT_HI
    {341,  1541, 0x02152000, ReadWrite        }, // CYCLE_COUNT_LO
    {343,  1542, 0x02153000, ReadWrite        }, // CYCLE_COUNT_THRESHOLD
    {345,  1543, 0x02154000, ReadWrite        }, // ZERO_TRAVEL_ERR_TIME
    {347,  1544, 0x02155000, ReadWrite        }, // ZERO_TRAVEL_ERR_P
    {349,  1545, 0x02156000, ReadWrite        }, // ZERO_TRAVEL_ERR_M
    {351,  1546, 0x02157000, ReadOnly         }, // DEVIATION
    {352,  1547, 0x02158000, ReadWrite        }, // DEVIATION_TIME
    {354,  1548, 0x02159000, ReadWrite        }, // DEVIATION_THRESHOLD_P
    {356,  1549, 0x0215A000, ReadWrite        }, // DEVIATION_THRESHOLD_M
    {358,  1550, 0x0215B000, ReadOnly         }, // VALVE_DIAG_STATUS
    {359,  1551, 0x0215C000, ReadOnly         }, // VALVE_DIAG_DETAIL_TYPE
    {360,  1552, 0x0215D000, ReadOnly         }, // VALVE_DIAG_DETAIL_STATUS
    {361,  1553, 0x0215E000, ReadOnly         }, // VALVE_DIAG_DETAIL_TIME
    {362,  1554, 0x0215F000, ReadOnly         }, // VALVE_DIAG_DETAIL_VALUE_1
    {363,  1555, 0x02160000, ReadOnly         }, // VALVE_DIAG_DETAIL_VALUE_2
    {364,  1556, 0x02161000, ReadOnly         }, // VALVE_DIAG_DETAIL_VALUE_3
    {365,  1557, 0x02162000, ReadOnly         }, // VALVE_DIAG_DETAIL_VALUE_4
    {366,  1558, 0x02163000, ReadOnly         }, // VALVE_DIAG_DETAIL_VALUE_5
    {367,  1559, 0x02164000, ReadOnly         }, // VALVE_DIAG_DETAIL_VALUE_6
    {368,  1560, 0x02165000, ReadOnly         }, // VALVE_DIAG_DETAIL_VALUE_7
    {369,  1561, 0x02166000, ReadWrite        }, // VALVE_DIAG_DETAIL_CLEAR
    {1159, 1562, 0x02167000, ReadWrite        }, // VALVE_DIAG_ALARM_ENABLE
    {373,  1000, 0x03000000, Header           }, // header of the resource block
    {374,  1001, 0x03101000, ReadOnly         }, // ST_REV
    {375,  1002, 0x03102000, ReadWrite        }, // TAG_DESC
    {377,  1003, 0x03103000, ReadWrite        }, // STRATEGY
    {379,  1004, 0x03104000, ReadWrite        }, // ALERT_KEY
    {381,  1005, 0x03105000, Mode             }, // MODE_BLK
    {1199, 1005, 0x03105000, ModeBits         }, // MODE_BLK
    {390,  1006, 0x03106000, ReadOnly         }, // BLOCK_ERR
    {391,  1007, 0x03168000, ReadOnly         }, // RS_STATE
    {392,  1008, 0x03169000, Test             }, // TEST_RW
    {424,  1009, 0x0316A000, ReadOnly         }, // DD_RESOURCE
    {425,  1010, 0x0316B000, ReadOnly         }, // MANUFAC_ID
    {426,  1011, 0x0316C000, ReadOnly         }, // DEV_TYPE
    {427,  1012, 0x0316D000, ReadOnly         }, // DEV_REV
    {428,  1013, 0x0316E000, ReadOnly         }, // DD_REV
    {429,  1014, 0x0316F000, GrantDeny        }, // GRANT_DENY
    {435,  1015, 0x03170000, ReadOnly         }, // HARD_TYPES
    {436,  1016, 0x03171000, ReadWrite        }, // RESTART
    {438,  1017, 0x03172000, ReadOnly         }, // FEATURES
    {439,  1018, 0x03173000, ReadWrite        }, // FEATURE_SEL
    {441,  1019, 0x03174000, ReadOnly         }, // CYCLE_TYPE
    {442,  1020, 0x03175000, ReadWrite        }, // CYCLE_SEL
    {444,  1021, 0x03176000, ReadOnly         }, // MIN_CYCLE_T
    {445,  1022, 0x03177000, ReadOnly         }, // MEMORY_SIZE
    {446,  1023, 0x03178000, ReadOnly         }, // NV_CYCLE_T
    {447,  1024, 0x03179000, ReadOnly         }, // FREE_SPACE
    {448,  1025, 0x0317A000, ReadOnly         }, // FREE_TIME
    {449,  1026, 0x0317B000, ReadWrite        }, // SHED_RCAS
    {451,  1027, 0x0317C000, ReadWrite        }, // SHED_ROUT
    {453,  1028, 0x0317D000, ReadOnly         }, // FAULT_STATE
    {454,  1029, 0x0317E000, ReadWrite        }, // SET_FSTATE
    {456,  1030, 0x0317F000, ReadWrite        }, // CLR_FSTATE
    {458,  1031, 0x03180000, ReadOnly         }, // MAX_NOTIFY
    {459,  1032, 0x03181000, ReadWrite        }, // LIM_NOTIFY
    {461,  1033, 0x03182000, ReadWrite        }, // CONFIRM_TIME
    {463,  1034, 0x03183000, ReadWrite        }, // WRITE_LOCK
    {465,  1035, 0x03107000, Event            }, // UPDATE_EVT
    {472,  1036, 0x03108000, Alarm            }, // BLOCK_ALM
    {479,  1037, 0x03184000, AlarmSummary     }, // ALARM_SUM
    {486,  1038, 0x03185000, ReadWrite        }, // ACK_OPTION
    {488,  1039, 0x03186000, ReadWrite        }, // WRITE_PRI
    {490,  1040, 0x03187000, Alarm            }, // WRITE_ALM
    {497,  1041, 0x03188000, ReadOnly         }, // ITK_VER
    {498,  1042, 0x03189000, ReadOnly         }, // SOFTWARE_REV
    {499,  1043, 0x0318A000, ReadWrite        }, // SIM_ACTIVE_SW
    {766,  1200, 0x05000000, Header           }, // header of the AO block
    {767,  1201, 0x05101000, ReadOnly         }, // ST_REV
    {768,  1202, 0x05102000, ReadWrite        }, // TAG_DESC
    {770,  1203, 0x05103000, ReadWrite        }, // STRATEGY
    {772,  1204, 0x05104000, ReadWrite        }, // ALERT_KEY
    {1172, 1205, 0x05105000, ModeBits         }, // MODE_BLK
    {774,  1205, 0x05105000, Mode             }, // MODE_BLK
    {783,  1206, 0x05106000, ReadOnly         }, // BLOCK_ERR
    {784,  1207, 0x0518B000, ReadOnlyValue    }, // PV
    {788,  1208, 0x0518C000, Value            }, // SP
    {794,  1209, 0x0518D000, Value            }, // OUT
    {800,  1210, 0x051C1000, Simulation       }, // SIMULATE
    {810,  1211, 0x0518E000, Scale            }, // PV_SCALE
    {820,  1212, 0x051C2000, Scale            }, // XD_SCALE
    {830,  1213, 0x0516F000, GrantDeny        }, // GRANT_DENY
    {836,  1214, 0x051C3000, ReadWrite        }, // IO_OPTS
    {838,  1215, 0x05191000, ReadWrite        }, // STATUS_OPTS
    {840,  1216, 0x051C4000, ReadOnlyValue    }, // READBACK
    {844,  1217, 0x05195000, Value            }, // CAS_IN
    {850,  1218, 0x05196000, ReadWrite        }, // SP_RATE_DN
    {852,  1219, 0x05197000, ReadWrite        }, // SP_RATE_UP
    {854,  1220, 0x05198000, ReadWrite        }, // SP_HI_LIM
    {856,  1221, 0x05199000, ReadWrite        }, // SP_LO_LIM
    {858,  1222, 0x051C5000, ReadWrite        }, // CHANNEL
    {860,  1223, 0x051C6000, ReadWrite        }, // FSTATE_TIME
    {862,  1224, 0x051C7000, ReadWrite        }, // FSTATE_VAL
    {864,  1225, 0x051A2000, ReadOnlyValue    }, // BKCAL_OUT
    {868,  1226, 0x051A3000, Value            }, // RCAS_IN
    {874,  1227, 0x051A5000, ReadWrite        }, // SHED_OPT
    {876,  1228, 0x051A6000, ReadOnlyValue    }, // RCAS_OUT
    {880,  1229, 0x05107000, Event            }, // UPDATE_EVT
    {887,  1230, 0x05108000, Alarm            }, // BLOCK_ALM
    {501,  1300, 0x04000000, Header           }, // header of the PID blocks
    {502,  1301, 0x04101000, ReadOnly         }, // ST_REV
    {503,  1302, 0x04102000, ReadWrite        }, // TAG_DESC
    {505,  1303, 0x04103000, ReadWrite        }, // STRATEGY
    {507,  1304, 0x04104000, ReadWrite        }, // ALERT_KEY
    {509,  1305, 0x04105000, Mode             }, // MODE_BLK
    {1208, 1305, 0x04105000, ModeBits         }, // MODE_BLK
    {518,  1306, 0x04106000, ReadOnly         }, // BLOCK_ERR
    {519,  1307, 0x0418B000, ReadOnlyValue    }, // PV
    {523,  1308, 0x0418C000, Value            }, // SP
    {529,  1309, 0x0418D000, Value            }, // OUT
    {535,  1310, 0x0418E000, Scale            }, // PV_SCALE
    {545,  1311, 0x0418F000, Scale            }, // OUT_SCALE
    {555,  1312, 0x0416F000, GrantDeny        }, // GRANT_DENY
    {561,  1313, 0x04190000, ReadWrite        }, // CONTROL_OPTS
    {563,  1314, 0x04191000, ReadWrite        }, // STATUS_OPTS
    {565,  1315, 0x04192000, Value            }, // IN
    {571,  1316, 0x04193000, ReadWrite        }, // PV_FTIME
    {573,  1317, 0x04194000, ReadWrite        }, // BYPASS
    {575,  1318, 0x04195000, Value            }, // CAS_IN
    {581,  1319, 0x04196000, ReadWrite        }, // SP_RATE_DN
    {583,  1320, 0x04197000, ReadWrite        }, // SP_RATE_UP
    {585,  1321, 0x04198000, ReadWrite        }, // SP_HI_LIM
    {587,  1322, 0x04199000, ReadWrite        }, // SP_LO_LIM
    {589,  1323, 0x0419A000, ReadWrite        }, // GAIN
    {591,  1324, 0x0419B000, ReadWrite        }, // RESET
    {593,  1325, 0x0419C000, ReadWrite        }, // BAL_TIME
    {595,  1326, 0x0419D000, ReadWrite        }, // RATE
    {597,  1327, 0x0419E000, Value            }, // BKCAL_IN
    {603,  1328, 0x0419F000, ReadWrite        }, // OUT_HI_LIM
    {605,  1329, 0x041A0000, ReadWrite        }, // OUT_LO_LIM
    {607,  1330, 0x041A1000, ReadWrite        }, // BKCAL_HYS
    {609,  1331, 0x041A2000, ReadOnlyValue    }, // BKCAL_OUT
    {613,  1332, 0x041A3000, Value            }, // RCAS_IN
    {619,  1333, 0x041A4000, Value            }, // ROUT_IN
    {625,  1334, 0x041A5000, ReadWrite        }, // SHED_OPT
    {627,  1335, 0x041A6000, ReadOnlyValue    }, // RCAS_OUT
    {631,  1336, 0x041A7000, ReadOnlyValue    }, // ROUT_OUT
    {635,  1337, 0x041A8000, Scale            }, // TRK_SCALE
    {645,  1338, 0x041A9000, Value            }, // TRK_IN_D
    {651,  1339, 0x041AA000, Value            }, // TRK_VAL
    {657,  1340, 0x041AB000, Value            }, // FF_VAL
    {663,  1341, 0x041AC000, Scale            }, // FF_SCALE
    {673,  1342, 0x041AD000, ReadWrite        }, // FF_GAIN
    {675,  1343, 0x04107000, Event            }, // UPDATE_EVT
    {682,  1344, 0x04108000, Alarm            }, // BLOCK_ALM
    {689,  1345, 0x04184000, AlarmSummary     }, // ALARM_SUM
    {696,  1346, 0x04185000, ReadWrite        }, // ACK_OPTION
    {698,  1347, 0x041AE000, ReadWrite        }, // ALARM_HYS
    {700,  1348, 0x041AF000, ReadWrite        }, // HI_HI_PRI
    {702,  1349, 0x041B0000, ReadWrite        }, // HI_HI_LIM
    {704,  1350, 0x041B1000, ReadWrite        }, // HI_PRI
    {706,  1351, 0x041B2000, ReadWrite        }, // HI_LIM
    {708,  1352, 0x041B3000, ReadWrite        }, // LO_PRI
    {710,  1353, 0x041B4000, ReadWrite        }, // LO_LIM
    {712,  1354, 0x041B5000, ReadWrite        }, // LO_LO_PRI
    {714,  1355, 0x041B6000, ReadWrite        }, // LO_LO_LIM
    {716,  1356, 0x041B7000, ReadWrite        }, // DV_HI_PRI
    {718,  1357, 0x041B8000, ReadWrite        }, // DV_HI_LIM
    {720,  1358, 0x041B9000, ReadWrite        }, // DV_LO_PRI
    {722,  1359, 0x041BA000, ReadWrite        }, // DV_LO_LIM
    {724,  1360, 0x041BB000, Alarm            }, // HI_HI_ALM
    {731,  1361, 0x041BC000, Alarm            }, // HI_ALM
    {738,  1362, 0x041BD000, Alarm            }, // LO_ALM
    {745,  1363, 0x041BE000, Alarm            }, // LO_LO_ALM
    {752,  1364, 0x041BF000, Alarm            }, // DV_HI_ALM
    {759,  1365, 0x041C0000, Alarm            }, // DV_LO_ALM
};

constexpr CommandAccess Read = CommandAccess::Read;
constexpr CommandAccess Write = CommandAccess::Write;

// Further parameters on objects that have a row already, and objects that fit no layout.
constexpr std::initializer_list<ItemRow> SecondTarget = {
    {0x01105077}, {0x01105070}, {0x01105071}, {0x01105072}};
constexpr std::initializer_list<ParameterID> SecondTargetIds = {0x01105077, 0x01105070, 0x01105071,
                                                                0x01105072, 0x01105000};
constexpr std::initializer_list<ParameterID> DeviceStatusIds = {0x07000003, 0x07000004, 0x07000005,
                                                                0x02122000};

// The flags arrive in the first octet and are sent in the first of four.
constexpr std::initializer_list<ParameterID> AlarmFlagIds = {0x021CA000, 0x021CE000, 0x021CD000, 0x021C9000,
                                                             0x021CC000, 0x021CF000, 0x021CB000, 0x021D0000};
constexpr std::initializer_list<ItemRow> ReadAlarmFlags = {
    {0x021CA000, 0x01},
    {0x021CE000, 0x02},
    {0x021CD000, 0x04},
    {0x021C9000, 0x08},
    {0x021CC000, 0x10},
    {0x021CF000, 0x20},
    {0x021CB000, 0x40},
    {0x021D0000, 0x80}
};
constexpr std::initializer_list<ItemRow> WrittenAlarmFlags = {
    {0x021CA000, 0x01000000},
    {0x021CE000, 0x02000000},
    {0x021CD000, 0x04000000},
    {0x021C9000, 0x08000000},
    {0x021CC000, 0x10000000},
    {0x021CF000, 0x20000000},
    {0x021CB000, 0x40000000},
    {0x021D0000, 0x80000000}
};

// clang-format off
constexpr CommandRow Commands[] = {
    {1163, 1100, 1, Write, {{0x01000001}},               {0x01000001}                        }, // BLOCK_TAG, the only part of a header that can be written
    {1166, 1500, 1, Write, {{0x02000001}},               {0x02000001}                        },
    {1167, 1000, 1, Write, {{0x03000001}},               {0x03000001}                        },
    {1168, 1300, 1, Write, {{0x04000001}},               {0x04000001}                        },
    {1169, 1200, 1, Write, {{0x05000001}},               {0x05000001}                        },
    {1164, 1105, 1, Write, {{0x01105077}},               {0x01105077}                        }, // TARGET2, the target mode with other choices
    {1165, 1105, 1, Read,  {{0x01105077}},               {}                                  },
    {1226, 1105, 0, Read,  SecondTarget,                 SecondTargetIds                     },
    {1162, 1113, 2, Write, {{0x0110D00F}},               {0x0110D00F}                        }, // VALUE of FINAL_VALUE
    {1161, 1137, 0, Write, {{0x01125000}},               {0x01125000}                        }, // EPM_DUTY
    {1601, 1508, 0, Read,  {{0x02122000}},               DeviceStatusIds                     }, // MEASUREMENT_STATUS, which the device's status comes from
    {215,  1510, 0, Read,  {{0x0210D00E}, {0x0210D00F}}, {0x0210D00E, 0x0210D00F, 0x0210D000}}, // FINAL_VALUE
    {216,  1510, 0, Write, {{0x0210D00E}, {0x0210D00F}}, {0x0210D000, 0x0210D00E, 0x0210D00F}}, // its members are written together
    {217,  1510, 1, Write, {{0x0210D00E}},               {}                                  },
    {218,  1510, 1, Read,  {{0x0210D00E}},               {0x0210D00E}                        },
    {1171, 1510, 2, Write, {{0x0210D00F, 0, true}},      {}                                  }, // sends nothing and serves nobody
    {219,  1510, 2, Read,  {{0x0210D00F}},               {0x0210D00F}                        },
    {371,  1562, 0, Read,  ReadAlarmFlags,               AlarmFlagIds                        }, // VALVE_DIAG_ALARM_ENABLE, flag by flag
    {372,  1562, 0, Write, WrittenAlarmFlags,            AlarmFlagIds                        },
};
// clang-format on

// The second PID block has the commands of the first one, with numbers of its own.
constexpr bool IsOfFirstPidBlock(WORD objectIndex)
{
    return objectIndex / 100 == 13;
}
constexpr ParameterID MoveToSecondPidBlock(ParameterID id)
{
    return (id & 0x00FFFFFF) | 0x06000000;
}
constexpr DWORD GetSecondPidCommandId(DWORD commandId)
{
    if (commandId == 1168) return 1170;
    return commandId < 1168 ? commandId + 393 : commandId + 9;
}

// Builds the commands of the rows.
class CTableReader
{
public:
    explicit CTableReader(const _bstr_t& vfdTag) : m_vfdTag(vfdTag) {}

    void AddObject(const ObjectRow& row);
    void AddCommand(DWORD commandId, WORD objectIndex, BYTE subIndex, CommandAccess access, Items items,
                    Ids servedIds);

    std::vector<CServingCommand> commands;

private:
    const _bstr_t m_vfdTag;
};

void CTableReader::AddObject(const ObjectRow& row)
{
    const ObjectLayout& layout = row.layout;
    const bool isRecord = !layout.members.empty();
    Items items;
    Ids servedIds;
    for (const BYTE member : layout.members)
    {
        items.push_back({row.id | member});
        servedIds.push_back(row.id | member);
    }
    if (!isRecord) items.push_back({row.id});
    servedIds.push_back(row.id);
    for (WORD i = 0; i < layout.elements; ++i) servedIds.push_back(row.id + 2 + i);  // 1 is their template

    DWORD commandId = row.commandId;
    AddCommand(commandId++, row.objectIndex, 0, Read, items, servedIds);
    if (layout.writes & WholeObject)
        AddCommand(commandId++, row.objectIndex, 0, Write, items, isRecord ? Ids{row.id} : servedIds);
    if (!layout.readsMembers) return;

    for (BYTE position = 1; position <= layout.members.size(); ++position)
    {
        const ItemRow& item = items[position - 1];
        if (layout.writes >> position & 1)
            AddCommand(commandId++, row.objectIndex, position, Write, {item}, {item.id});
        AddCommand(commandId++, row.objectIndex, position, Read, {item},
                   layout.servesMembers ? Ids{item.id} : Ids{});
    }
}

void CTableReader::AddCommand(DWORD commandId, WORD objectIndex, BYTE subIndex, CommandAccess access,
                              Items items, Ids servedIds)
{
    CFFCommand command(commandId, m_vfdTag, objectIndex, access, subIndex);
    for (const ItemRow& item : items)
        item.isAnswer ? command.AddReadItem(item.id) : command.AddItem(item.id, item.mask);
    commands.push_back({std::move(command), servedIds});

    if (!IsOfFirstPidBlock(objectIndex)) return;
    for (ItemRow& item : items) item.id = MoveToSecondPidBlock(item.id);
    for (ParameterID& id : servedIds) id = MoveToSecondPidBlock(id);
    AddCommand(GetSecondPidCommandId(commandId), objectIndex + 100, subIndex, access, std::move(items),
               std::move(servedIds));
}
}  // namespace

std::vector<CServingCommand> CreateCommands(const _bstr_t& vfdTag)
{
    CTableReader reader(vfdTag);
    for (const ObjectRow& row : Objects) reader.AddObject(row);
    for (const CommandRow& row : Commands)
        reader.AddCommand(row.commandId, row.objectIndex, row.subIndex, row.access, row.items, row.servedIds);
    return std::move(reader.commands);
}

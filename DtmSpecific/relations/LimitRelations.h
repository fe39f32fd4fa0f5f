#pragma once

#include "DtmSpecific/relations/ParameterUpdater.h"

// Keeps the lower one of two thresholds below the upper one.
class CThreshold : public CParameterUpdater
{
    using CParameterUpdater::CParameterUpdater;
    long Update() override;
};

// Keeps the sixteen points of a curve in order: each lies between its neighbours.
class CCurvePoint : public CParameterUpdater
{
    using CParameterUpdater::CParameterUpdater;
    long Update() override;
};

using CUpdater_DiagBlock__TEMP_THRESHOLD_HI = CUpdaterOf<CThreshold, 0x02138000>;
using CUpdater_DiagBlock__TEMP_THRESHOLD_LO = CUpdaterOf<CThreshold, 0x02139000>;
using CUpdater_DiagBlock__CYCLE_COUNT_HI = CUpdaterOf<CThreshold, 0x02151000>;
using CUpdater_DiagBlock__CYCLE_COUNT_LO = CUpdaterOf<CThreshold, 0x02152000>;
using CUpdater_DiagBlock__DEVIATION_THRESHOLD_P = CUpdaterOf<CThreshold, 0x02159000>;
using CUpdater_DiagBlock__DEVIATION_THRESHOLD_M = CUpdaterOf<CThreshold, 0x0215A000>;
using CUpdater_zet_in1_data4 = CUpdaterOf<CCurvePoint, 0x01132018>;
using CUpdater_zet_in2_data4 = CUpdaterOf<CCurvePoint, 0x01132019>;
using CUpdater_zet_in3_data4 = CUpdaterOf<CCurvePoint, 0x0113201A>;
using CUpdater_zet_in4_data4 = CUpdaterOf<CCurvePoint, 0x0113201B>;
using CUpdater_zet_in5_data4 = CUpdaterOf<CCurvePoint, 0x0113201C>;
using CUpdater_zet_in6_data4 = CUpdaterOf<CCurvePoint, 0x0113201D>;
using CUpdater_zet_in7_data4 = CUpdaterOf<CCurvePoint, 0x0113201E>;
using CUpdater_zet_in8_data4 = CUpdaterOf<CCurvePoint, 0x0113201F>;
using CUpdater_zet_in9_data4 = CUpdaterOf<CCurvePoint, 0x01132020>;
using CUpdater_zet_in10_data4 = CUpdaterOf<CCurvePoint, 0x01132021>;
using CUpdater_zet_in11_data4 = CUpdaterOf<CCurvePoint, 0x01132022>;
using CUpdater_zet_in12_data4 = CUpdaterOf<CCurvePoint, 0x01132023>;
using CUpdater_zet_in13_data4 = CUpdaterOf<CCurvePoint, 0x01132024>;
using CUpdater_zet_in14_data4 = CUpdaterOf<CCurvePoint, 0x01132025>;
using CUpdater_zet_in15_data4 = CUpdaterOf<CCurvePoint, 0x01132026>;
using CUpdater_zet_in16_data4 = CUpdaterOf<CCurvePoint, 0x01132027>;
using CUpdater_zet_out1_data4 = CUpdaterOf<CCurvePoint, 0x01133028>;
using CUpdater_zet_out2_data4 = CUpdaterOf<CCurvePoint, 0x01133029>;
using CUpdater_zet_out3_data4 = CUpdaterOf<CCurvePoint, 0x0113302A>;
using CUpdater_zet_out4_data4 = CUpdaterOf<CCurvePoint, 0x0113302B>;
using CUpdater_zet_out5_data4 = CUpdaterOf<CCurvePoint, 0x0113302C>;
using CUpdater_zet_out6_data4 = CUpdaterOf<CCurvePoint, 0x0113302D>;
using CUpdater_zet_out7_data4 = CUpdaterOf<CCurvePoint, 0x0113302E>;
using CUpdater_zet_out8_data4 = CUpdaterOf<CCurvePoint, 0x0113302F>;
using CUpdater_zet_out9_data4 = CUpdaterOf<CCurvePoint, 0x01133030>;
using CUpdater_zet_out10_data4 = CUpdaterOf<CCurvePoint, 0x01133031>;
using CUpdater_zet_out11_data4 = CUpdaterOf<CCurvePoint, 0x01133032>;
using CUpdater_zet_out12_data4 = CUpdaterOf<CCurvePoint, 0x01133033>;
using CUpdater_zet_out13_data4 = CUpdaterOf<CCurvePoint, 0x01133034>;
using CUpdater_zet_out14_data4 = CUpdaterOf<CCurvePoint, 0x01133035>;
using CUpdater_zet_out15_data4 = CUpdaterOf<CCurvePoint, 0x01133036>;
using CUpdater_zet_out16_data4 = CUpdaterOf<CCurvePoint, 0x01133037>;
using CUpdater_v_travel_seg1 = CUpdaterOf<CCurvePoint, 0x02148058>;
using CUpdater_v_travel_seg2 = CUpdaterOf<CCurvePoint, 0x02148059>;
using CUpdater_v_travel_seg3 = CUpdaterOf<CCurvePoint, 0x0214805A>;
using CUpdater_v_travel_seg4 = CUpdaterOf<CCurvePoint, 0x0214805B>;
using CUpdater_v_travel_seg5 = CUpdaterOf<CCurvePoint, 0x0214805C>;
using CUpdater_v_travel_seg6 = CUpdaterOf<CCurvePoint, 0x0214805D>;
using CUpdater_v_travel_seg7 = CUpdaterOf<CCurvePoint, 0x0214805E>;
using CUpdater_v_travel_seg8 = CUpdaterOf<CCurvePoint, 0x0214805F>;
using CUpdater_v_travel_seg9 = CUpdaterOf<CCurvePoint, 0x02148060>;
using CUpdater_v_travel_seg10 = CUpdaterOf<CCurvePoint, 0x02148061>;
using CUpdater_v_travel_seg11 = CUpdaterOf<CCurvePoint, 0x02148062>;
using CUpdater_v_travel_seg12 = CUpdaterOf<CCurvePoint, 0x02148063>;
using CUpdater_v_travel_seg13 = CUpdaterOf<CCurvePoint, 0x02148064>;
using CUpdater_v_travel_seg14 = CUpdaterOf<CCurvePoint, 0x02148065>;
using CUpdater_v_travel_seg15 = CUpdaterOf<CCurvePoint, 0x02148066>;
using CUpdater_v_travel_seg16 = CUpdaterOf<CCurvePoint, 0x02148067>;

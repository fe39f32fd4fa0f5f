/*
 * Compares the parameter constants used by the online user interface with the ids of the DTM, so
 * that a change on one side alone makes the test fail.
 */
#include <gtest/gtest.h>

#include "DtmSpecific/ids/ParameterIds.h"
#include "online_ui/common/KnownParameters.h"

using namespace KnownParameters;

namespace
{
// The block's ids come in as a type whose members have the same names for each block, so one
// comparison serves all six.
template <class IdsOfBlock>
bool IsBlock(const Block& block)
{
    return block.targetMode == IdsOfBlock::MODE_BLK_TARGET &&
           block.actualMode == IdsOfBlock::MODE_BLK_ACTUAL && block.error == IdsOfBlock::BLOCK_ERR;
}
}  // namespace

TEST(KnownParameters, AreThoseOfTheDTM)
{
    EXPECT_TRUE(IsBlock<Ids::AOTB>(Transducer));
    EXPECT_TRUE(IsBlock<Ids::DIAG>(Diagnostics));
    EXPECT_TRUE(IsBlock<Ids::RB>(Resource));
    EXPECT_TRUE(IsBlock<Ids::AO>(AnalogOutput));
    EXPECT_TRUE(IsBlock<Ids::PID1>(Pid1));
    EXPECT_TRUE(IsBlock<Ids::PID2>(Pid2));

    EXPECT_EQ(HeaderTransducerMode, Ids::AOTB::MODE_BLK_TARGET2);
    EXPECT_EQ(MeasurementStatus, Ids::DIAG::MEASUREMENT_STATUS);
    EXPECT_EQ(ValveDiagnosisStatus, Ids::DIAG::VALVE_DIAG_STATUS);
    EXPECT_EQ(NodeAddress, Ids::Device::NODE_ID);
    EXPECT_EQ(PDTag, Ids::Device::PD_TAG);
    EXPECT_EQ(NodeAddressInDevice, Ids::Device::NODE_ID_IN_DEVICE);
}

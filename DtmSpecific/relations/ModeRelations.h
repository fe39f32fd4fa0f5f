#pragma once

#include "DtmSpecific/relations/ParameterUpdater.h"

// Offers as target modes of a block what its permitted modes allow.
class CPermittedModes : public CParameterUpdater
{
    using CParameterUpdater::CParameterUpdater;
    long Update() override;
};

// Lets the set-up parameters of the transducer block be written only while the block is out of service.
class CSetUpAccess : public CParameterUpdater
{
    using CParameterUpdater::CParameterUpdater;
    long Update() override;
};

// Announces the target mode once more.
class CUpdater_DiagBlock__MODE_BLK__TARGET : public CUpdaterBase
{
    using CUpdaterBase::CUpdaterBase;
    long Update() override;
};

using CUpdater_AOTB__MODE_BLK__TARGET = CUpdaterOf<CSetUpAccess, 0x0110506F>;
using CUpdater_AOTB__MODE_BLK__TARGET2 = CUpdaterOf<CSetUpAccess, 0x01105077>;
using CUpdater_AO__MODE_BLK__PERMITTED = CUpdaterOf<CPermittedModes, 0x05105071>;
using CUpdater_AO__MODE_BLK__PERMITTED_2 = CUpdaterOf<CPermittedModes, 0x05105075>;
using CUpdater_AOTB__MODE_BLK__PERMITTED = CUpdaterOf<CPermittedModes, 0x01105071>;
using CUpdater_AOTB__MODE_BLK__PERMITTED_2 = CUpdaterOf<CPermittedModes, 0x01105075>;
using CUpdater_DiagBlock__MODE_BLK__PERMITTED = CUpdaterOf<CPermittedModes, 0x02105071>;
using CUpdater_DiagBlock__MODE_BLK__PERMITTED_2 = CUpdaterOf<CPermittedModes, 0x02105075>;
using CUpdater_PID1__MODE_BLK__PERMITTED = CUpdaterOf<CPermittedModes, 0x04105071>;
using CUpdater_PID1__MODE_BLK__PERMITTED_2 = CUpdaterOf<CPermittedModes, 0x04105075>;
using CUpdater_PID2__MODE_BLK__PERMITTED = CUpdaterOf<CPermittedModes, 0x06105071>;
using CUpdater_PID2__MODE_BLK__PERMITTED_2 = CUpdaterOf<CPermittedModes, 0x06105075>;
using CUpdater_ResourceBlock__MODE_BLK__PERMITTED = CUpdaterOf<CPermittedModes, 0x03105071>;
using CUpdater_ResourceBlock__MODE_BLK__PERMITTED_2 = CUpdaterOf<CPermittedModes, 0x03105075>;

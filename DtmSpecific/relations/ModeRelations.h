#pragma once

#include "DeviceModel/parameters/ParameterData.h"
#include "DtmSpecific/relations/ParameterUpdater.h"

struct BlockModes
{
    ParameterID permitted;
    ParameterID permittedBits;  // the same on the block's own page
    ParameterID pageTrigger;    // of that page: whose change has those looked at
    ParameterID target;
    ParameterID secondTarget;  // 0: none
    BYTE offered;              // the permitted modes that the block knows
    bool outdatesTarget;

    constexpr bool IsTriggeredBy(ParameterID id) const { return id == permitted || id == pageTrigger; }
};

// The ticks of a target mode must be one mode that the block offers.
CLiteral FindTargetModeRefusal(const CPrimitiveParameter& modeBits, DWORD chosen);

// Offers as target modes of a block what its permitted modes allow.
class CPermittedModes : public CParameterUpdater<BlockModes>
{
    using CParameterUpdater::CParameterUpdater;
    long Update() override;
};

// Lets the set-up parameters of the transducer block be written only while the block is out of service.
class CSetUpAccess : public CParameterUpdater<Trigger>
{
    using CParameterUpdater::CParameterUpdater;
    long Update() override;
    bool DecidesOnAccess() const override { return true; }
};

// Announces the target mode once more.
class CUpdater_DiagBlock__MODE_BLK__TARGET : public CUpdaterBase
{
    using CUpdaterBase::CUpdaterBase;
    long Update() override;
};

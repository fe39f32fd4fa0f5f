#pragma once

#include <optional>

#include "DtmSpecific/relations/ParameterUpdater.h"

// The final value's range, widened by a tenth on each side, bounds the cutoffs; each cutoff also bounds the
// other.
class CUpdater_AOTB__FINAL_VALUE_RANGE__EU_0 : public CUpdaterBase
{
    using CUpdaterBase::CUpdaterBase;
    long Update() override;
    void UpdateLimits() override;
};

// As above, and no cutoff lets the other one leave the range.
class CUpdater_AOTB__FINAL_VALUE_RANGE__EU_100 : public CUpdaterBase
{
    using CUpdaterBase::CUpdaterBase;
    long Update() override;
    void UpdateLimits() override;
};

// A new cutoff moves the limits as a new top of the range does.
class CCutoff : public CParameterUpdater<Trigger>
{
    using CParameterUpdater::CParameterUpdater;
    long Update() override;
    void UpdateLimits() override;
};

// Shows or hides parameters and reports when that has changed.
class CVisibilityUpdater : public CUpdaterBase
{
protected:
    using CUpdaterBase::CUpdaterBase;
    long Report(bool state);

private:
    std::optional<bool> m_state;  // after the last run
};

// Size 0 is custom tuning; all others bring their own and ask for the packing.
class CUpdater_actuator_size : public CVisibilityUpdater
{
    using CVisibilityUpdater::CVisibilityUpdater;
    long Update() override;
};

// GP, GI and GD apply only while GE is not 0.
class CUpdater_GE : public CVisibilityUpdater
{
    using CVisibilityUpdater::CVisibilityUpdater;
    long Update() override;
};

// Only the custom characteristic has points.
class CUpdater_AOTB__FLOW_CHARACTERISTIC : public CVisibilityUpdater
{
    using CVisibilityUpdater::CVisibilityUpdater;
    long Update() override;
};

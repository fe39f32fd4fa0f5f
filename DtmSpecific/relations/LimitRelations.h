#pragma once

#include <vector>

#include "DtmSpecific/relations/ParameterUpdater.h"

struct ThresholdPair
{
    ParameterID upper;
    ParameterID lower;
    double upperMinimum;
    double lowerMaximum;

    constexpr bool IsTriggeredBy(ParameterID id) const { return id == upper || id == lower; }
};

// Keeps the lower one of two thresholds below the upper one.
class CThreshold : public CParameterUpdater<ThresholdPair>
{
    using CParameterUpdater::CParameterUpdater;
    long Update() override;
    void UpdateLimits() override;
};

struct Curve
{
    ParameterID firstPoint;
    ParameterID lastPoint;
    double minimum;
    double maximum;

    constexpr bool IsTriggeredBy(ParameterID id) const { return id >= firstPoint && id <= lastPoint; }
};

// Keeps the points of a curve in order: each lies between its neighbours.
class CCurvePoint : public CParameterUpdater<Curve>
{
    using CParameterUpdater::CParameterUpdater;
    long Update() override;
    void UpdateLimits() override;
    std::vector<ParameterID> GetNeighbours() const;
};

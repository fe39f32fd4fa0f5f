#pragma once

#include "DtmSpecific/methods/Procedure.h"

// The device counts how often the valve stands in each segment of its travel. The ratios, each count's share
// in percent, exist only in the data set.

// Runs before the limits of the segments are read, which stand on the same page as the ratios.
class CDiagBlock__METHOD__pre_edit_travel_histogram_menu : public CDeviceMethod
{
public:
    using CDeviceMethod::CDeviceMethod;

private:
    void Perform() override;
    void PublishRatios();
};

// The ratios go to 0 only when all counts have.
class CDiagBlock__METHOD__clear_travel_rate_count_method : public CProcedure
{
public:
    using CProcedure::CProcedure;

private:
    void RunSteps() override;
    Key GetFailureText() const override { return L"clear_travel_rate_count_aborted"; }
};

#pragma once

#include "bench/positioner/ObjectDictionary.h"

namespace Bench
{
// The life of the positioner and its valve: what changes in the object dictionary while time passes.
class CValve
{
public:
    explicit CValve(CObjectDictionary& values);

    static constexpr double Step = 0.1;  // seconds

    void Live();                                  // for one step
    void Write(Item item, const Octets& octets);  // from the bus; some objects are commands

private:
    // A calibration command, how long it runs and what CAL_STATUS tells afterwards.
    struct Calibration
    {
        int command;
        double seconds;
        int success;
        int failure;
    };
    static const Calibration Calibrations[];

    double Get(Item item) const { return m_values.GetNumber(item); }
    void Set(Item item, double value) { m_values.SetNumber(item, value); }
    void SetFlag(Item item, unsigned flag, bool isSet);

    void StartCalibration();
    void FollowModes();
    void FollowSetPoint();
    double GetWantedAngle() const;
    void Move(double wanted);
    void FinishCalibration();
    double GetPosition() const;  // percent of the calibrated stroke
    void ShowPosition();
    void CarryOutOrders();

    CObjectDictionary& m_values;
    double m_angle;           // of the feedback lever, degrees
    double m_speed = 0;       // percent a second
    bool m_isDriven = false;  // by a drive signal that somebody wrote, not by the set point
    const Calibration* m_calibration = nullptr;
    double m_rest = 0;  // seconds until the calibration is done
};
}  // namespace Bench

/*
 * Simulates a valve with its positioner on top of the object dictionary, which holds both the
 * inputs and the results. Live advances everything by one step: it derives the actual modes and
 * the set point, moves the lever towards a wanted angle, publishes the position and its
 * statistics, and carries out pending orders. Write handles what comes from the bus and may start
 * a calibration or a drive signal test, which later steps then carry on. The lever angle, the
 * running calibration and the drive test live in members; the dictionary only shows the angle.
 */
#include "bench/positioner/Valve.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace Bench
{
namespace
{
constexpr unsigned ModeBlk = 5;  // after the block's first object
constexpr unsigned BlockErr = 6;
constexpr double OutOfService = 1;
constexpr double Automatic = 0x10;
constexpr unsigned OutOfServiceError = 0x8000;
constexpr unsigned FunctionCheck = 0x100;

constexpr unsigned Restart = 1016;
constexpr Item FaultState = {1028};
constexpr unsigned SetFaultState = 1029;
constexpr unsigned ClearFaultState = 1030;
constexpr Item SimulationSwitch = {1043};

constexpr Item TransducerMode = {1105, 2};
constexpr Item FinalValue = {1113, 2};
constexpr Item CutoffHigh = {1115};
constexpr Item CutoffLow = {1116};
constexpr Item Position = {1117, 2};
constexpr Item CalibrationCommand = {1132, 1};
constexpr Item CalibrationStatus = {1133};
constexpr Item Status = {1134};
constexpr Item DriveSignal = {1137};
constexpr Item AngleOpen = {1148};
constexpr Item AngleShut = {1149};
constexpr Item Angle = {1152};

constexpr Item OutputMode = {1205, 2};
constexpr Item OutputValue = {1207, 2};
constexpr Item OutputSetPoint = {1208, 2};
constexpr Item Output = {1209, 2};
constexpr Item SimulatedValue = {1210, 2};
constexpr Item MeasuredValue = {1210, 4};
constexpr Item Simulation = {1210, 5};
constexpr Item ReadBack = {1216, 2};
constexpr unsigned OutputScale = 1211;
constexpr unsigned TransducerScale = 1212;

constexpr Item DiagnosedStatus = {1508};
constexpr Item DiagnosedValue = {1510, 2};
constexpr Item DiagnosedPosition = {1511, 2};
constexpr Item DiagnosedDriveSignal = {1516};
constexpr Item TotalStroke = {1526};
constexpr unsigned SegmentLimits = 1531;
constexpr unsigned SegmentCounts = 1533;
constexpr unsigned Segments = 16;
constexpr Item FastestUp = {1534};
constexpr Item FastestDown = {1535};
constexpr unsigned ClearSpeeds = 1538;
constexpr Item Deviation = {1546};
constexpr unsigned ClearDiagnosis = 1561;

enum  // calibration commands
{
    Span = 1,  // here is 100 %
    Zero = 2,  // here is 0 %
    AutomaticSetup = 110
};

constexpr double StopOpen = 21;  // degrees: there the valve can go no further
constexpr double StopShut = -21;
constexpr double SmallestStroke = 10;
// This is 2 degrees for each call of Live.
constexpr double LongestStep = 20 * CValve::Step;  // 20 degrees a second
constexpr double Balanced = 50;  // percent drive signal: the valve stands still; at 0 and 100 it runs fastest

// Objects that order something, and what they hold when it is done.
constexpr std::pair<unsigned, double> Orders[] = {
    {Restart,         1},
    {SetFaultState,   1},
    {ClearFaultState, 1},
    {ClearSpeeds,     0},
    {ClearDiagnosis,  0},
};
}  // namespace

const CValve::Calibration CValve::Calibrations[] = {
    {Span,           1.5, 1,   11 },
    {Zero,           1.5, 2,   12 },
    {AutomaticSetup, 60,  110, 111},
};

// The lever starts at the angle in the dictionary. Get reads through m_values, so that member must
// stay declared before m_angle.
CValve::CValve(CObjectDictionary& values) : m_values(values), m_angle(Get(Angle)) {}

// Stores the value first and reacts afterwards, so the checks below see the dictionary as it would
// be.
void CValve::Write(Item item, const Octets& octets)
{
    // Kept so that a refused angle can be put back before the error is thrown.
    const Octets before = m_values.Get(item);
    m_values.Write(item, octets);

    const bool isStroke = item.index == AngleOpen.index || item.index == AngleShut.index;
    if (isStroke && !(Get(AngleOpen) - Get(AngleShut) >= SmallestStroke))  // also when one is NaN
    {
        m_values.Set(item, before);
        throw CFmsError(5, 4, "The open angle must lie 10 degrees above the shut angle");
    }
    if (item.index == CalibrationCommand.index && item.element <= CalibrationCommand.element)
        StartCalibration();
    // A new set point ends a drive signal test.
    if (item.index == FinalValue.index) m_isDriven = false;
    if (item.index == DriveSignal.index)
    {
        m_isDriven = Get(DriveSignal) >= 0;
        if (!m_isDriven) Set(DriveSignal, Balanced);  // a negative signal only ends the test
    }
}

// An unknown command also cancels a calibration that is still running. Status 0 stays until
// FinishCalibration replaces it. Span and Zero leave a drive signal test alone, so the valve can
// be held where it is to be measured.
void CValve::StartCalibration()
{
    const int command = static_cast<int>(Get(CalibrationCommand));
    const auto found = std::find_if(std::begin(Calibrations), std::end(Calibrations),
                                    [&](const Calibration& row) { return row.command == command; });
    m_calibration = found == std::end(Calibrations) ? nullptr : found;
    m_rest = m_calibration ? m_calibration->seconds : 0;
    Set(CalibrationStatus, 0);
    if (command == AutomaticSetup) m_isDriven = false;
}

void CValve::SetFlag(Item item, unsigned flag, bool isSet)
{
    const unsigned others = static_cast<unsigned>(Get(item)) & ~flag;
    Set(item, isSet ? others | flag : others);
}

// The order matters: the set point depends on the modes, and the orders come last so that clearing
// the speeds also wipes what ShowPosition has just recorded.
void CValve::Live()
{
    FollowModes();
    FollowSetPoint();
    // The time runs only during a calibration. Leaving out of service ends it at once, and
    // FinishCalibration then reports failure.
    if (m_calibration && ((m_rest -= Step) <= 0 || Get(TransducerMode) != OutOfService)) FinishCalibration();
    Move(GetWantedAngle());
    ShowPosition();
    CarryOutOrders();
}

// Each block takes the target mode that it can hold on its own; without the resource block none works.
void CValve::FollowModes()
{
    const bool stopped = Get({Blocks[0] + ModeBlk, 1}) == OutOfService;
    for (unsigned block : Blocks)
    {
        const int target = static_cast<int>(Get({block + ModeBlk, 1}));
        // Isolates the lowest bit set in the target: 0x18 gives 0x08.
        const double actual = stopped ? OutOfService : target & -target;
        Set({block + ModeBlk, 2}, actual);
        SetFlag({block + BlockErr}, OutOfServiceError, actual == OutOfService);
    }
}

void CValve::FollowSetPoint()
{
    // Maps a value linearly between two scales, element 1 being the upper end and element 2 the
    // lower: 8 on a scale of 4 to 20 becomes 25 on 0 to 100. An empty source scale returns the
    // value unchanged instead of dividing by zero.
    const auto convert = [&](double value, unsigned from, unsigned to)
    {
        const double low = Get({from, 2});
        const double range = Get({from, 1}) - low;
        return range == 0 ? value : Get({to, 2}) + (value - low) / range * (Get({to, 1}) - Get({to, 2}));
    };

    if (Get(OutputMode) == Automatic) Set(Output, convert(Get(OutputSetPoint), OutputScale, TransducerScale));
    if (Get(TransducerMode) == Automatic)
    {
        m_isDriven = false;
        // With the output out of service, the last final value stays.
        if (Get(OutputMode) != OutOfService) Set(FinalValue, Get(Output));
    }
    // Simulation needs both the switch and the object's own setting. It changes the read-back
    // only; the measured value stays the real position.
    const bool isSimulated = Get(SimulationSwitch) == 1 && Get(Simulation) == 2;
    Set(MeasuredValue, Get(Position));
    Set(ReadBack, Get(isSimulated ? SimulatedValue : Position));
    Set(OutputValue, convert(Get(ReadBack), TransducerScale, OutputScale));
}

// The first source that applies wins: automatic setup, then a drive signal, then the final value.
double CValve::GetWantedAngle() const
{
    if (m_calibration && m_calibration->command == AutomaticSetup)  // runs to both ends and back
        return m_rest > m_calibration->seconds / 2 ? StopShut : StopOpen;
    // The target moves along with the lever: 75 percent asks for 1 degree more in each step, 0
    // percent for 2 degrees less.
    if (m_isDriven) return m_angle + (Get(DriveSignal) / Balanced - 1) * LongestStep;

    const double value = Get(FinalValue);
    // Beyond a cutoff the valve is pressed against its stop, past the calibrated end.
    if (value >= Get(CutoffHigh)) return StopOpen;
    if (value <= Get(CutoffLow)) return StopShut;
    // With 20 degrees open and -20 shut, 25 percent is -10 degrees.
    return Get(AngleShut) + value / 100 * (Get(AngleOpen) - Get(AngleShut));
}

void CValve::Move(double wanted)
{
    if (!std::isfinite(wanted)) return;  // somebody wrote such a set point

    const double before = GetPosition();
    const double distance = std::clamp(wanted, StopShut, StopOpen) - m_angle;
    const double step = std::clamp(distance, -LongestStep, LongestStep);
    m_angle += step;
    // A full step up shows 100, a full step down 0. In a drive test the signal is the input and
    // must not be overwritten.
    if (!m_isDriven) Set(DriveSignal, Balanced + step / LongestStep * Balanced);

    // Measured in percent of the stroke: 2 degrees of 40 are 5 percent, or 50 percent a second.
    const double travel = GetPosition() - before;
    m_speed = travel / Step;
    Set(TotalStroke, Get(TotalStroke) + std::abs(travel));
}

// Needs a running calibration. Both angles are stored only on success, so a failure keeps the old
// ones.
void CValve::FinishCalibration()
{
    double open = Get(AngleOpen);
    double shut = Get(AngleShut);
    if (m_calibration->command == Span) open = m_angle;
    if (m_calibration->command == Zero) shut = m_angle;
    if (m_calibration->command == AutomaticSetup)
    {
        // The ends lie one degree inside the stops, at 20 and -20.
        open = StopOpen - 1;
        shut = StopShut + 1;
    }
    const bool succeeds = Get(TransducerMode) == OutOfService && open - shut >= SmallestStroke;
    if (succeeds)
    {
        Set(AngleOpen, open);
        Set(AngleShut, shut);
    }
    Set(CalibrationStatus, succeeds ? m_calibration->success : m_calibration->failure);
    m_calibration = nullptr;
}

// Not limited to 0 to 100: at 21 degrees, a calibration from -20 to 20 gives 102.5.
double CValve::GetPosition() const
{
    const double position = (m_angle - Get(AngleShut)) / (Get(AngleOpen) - Get(AngleShut)) * 100;
    return std::isfinite(position) ? position : 0;  // somebody wrote such a calibration
}

void CValve::ShowPosition()
{
    const double position = GetPosition();
    const double value = Get(FinalValue);

    Set(Angle, m_angle);
    Set(Position, position);
    Set(DiagnosedValue, value);
    Set(DiagnosedPosition, position);
    Set(Deviation, position - value);
    Set(DiagnosedDriveSignal, Get(DriveSignal));
    for (Item status : {Status, DiagnosedStatus}) SetFlag(status, FunctionCheck, m_calibration || m_isDriven);

    Set(FastestUp, std::max(Get(FastestUp), m_speed));
    // Downward speeds are negative, so the fastest is the minimum.
    Set(FastestDown, std::min(Get(FastestDown), m_speed));

    // Searches from the top for the first limit that is not above the position. Anything lower
    // lands in segment 1, so each step counts exactly once.
    unsigned segment = Segments;
    while (segment > 1 && position < Get({SegmentLimits, segment})) --segment;
    Set({SegmentCounts, segment}, Get({SegmentCounts, segment}) + 1);
}

void CValve::CarryOutOrders()
{
    if (Get({SetFaultState}) == 2) Set(FaultState, 2);
    if (Get({ClearFaultState}) == 2) Set(FaultState, 1);
    if (Get({ClearSpeeds}) != 0)
        for (Item item : {FastestUp, FastestDown}) Set(item, 0);
    // Resetting the objects makes an order run only once.
    for (const auto& [object, done] : Orders) Set({object}, done);
}
}  // namespace Bench

/*
 * Tests how the parameters of the device act on each other, on a data set filled from the tables
 * and without any device. A test sets a value, which sets off the updaters tied to that parameter,
 * and then looks at what they changed in others: limits, choices, visibility or whether they can
 * be written. The recording sink holds the notices sent meanwhile, and taking them empties it.
 * Where one data set serves several cases, the values of earlier cases remain, so the order of the
 * table rows can matter.
 */
#include <cmath>
#include <limits>

#include <gmock/gmock.h>

#include "DeviceModel/parameters/EnumParameter.h"
#include "DeviceModel/parameters/NumericParameter.h"
#include "DeviceModel/parameters/VirtualMemory.h"
#include "DtmSpecific/blocks/ParameterInitializer.h"
#include "tests/support/RecordingSink.h"

using testing::ElementsAre;

namespace
{
constexpr double Infinity = std::numeric_limits<double>::infinity();

// Builds the text the sink records for the one subscriber, "UI", with the id in decimal: code 110
// and id 5 give "UI 110 5".
std::string Notification(long code, ParameterID id)
{
    return "UI " + std::to_string(code) + " " + std::to_string(id);
}

// All parameters of the device, and what the user interfaces hear of them.
class CDataSet : public CVirtualMemory
{
public:
    // The sink is attached only after the tables are loaded, so that the first look into it shows
    // what the test caused and nothing from the setup.
    CDataSet() : CVirtualMemory(nullptr, nullptr, L"OfflineParameters", false)
    {
        CParameterInitializerCustom(this, nullptr, nullptr).Initialize();
        SetNotificationSink(&sink);
        AddSubscriber(L"UI");
    }

    void SetFloat(ParameterID id, double value)
    {
        // The value is narrowed to single precision and is not held to the limits, so tests can
        // also set numbers out of range, infinities and NAN.
        GetPrimitiveParameter(id)->GetValueWrapper()->SetFloat(static_cast<float>(value));
    }
    void SetByte(ParameterID id, BYTE value)
    {
        GetPrimitiveParameter(id)->GetValueWrapper()->SetUInt8(value);
    }

    CNumericRange GetRange(ParameterID id) const
    {
        // The cast to a reference throws for a parameter that is not numeric, so a wrong id ends
        // the test instead of giving a made-up range. Only the first range is looked at.
        return dynamic_cast<CNumericParameter&>(*GetPrimitiveParameter(id)).GetRanges()[0];
    }
    // Keeps the order in which the parameter offers its choices, as the tests compare the order
    // too.
    std::vector<DWORD> GetChoices(ParameterID id) const
    {
        std::vector<DWORD> values;
        for (const CPossibleEnumValue& choice :
             dynamic_cast<CEnumParameter&>(*GetPrimitiveParameter(id)).GetPossibleValues())
        {
            values.push_back(choice.value);
        }
        return values;
    }

    CRecordingSink sink;
};

// Ids of the first points of three curves. The other points follow with the next ids, up to + 15,
// so the neighbours of a point are id - 1 and id + 1.
constexpr ParameterID FP1 = 0x02148058;
constexpr ParameterID IN1 = 0x01132018;
constexpr ParameterID OUT1 = 0x01133028;
}  // namespace

TEST(Relations, ValuesMoveTheLimitsOfOthers)
{
    // The cutoffs may lie a tenth of the span outside the range. With 0 to 33.333 that is -3.3333
    // to 36.6663, so the high cutoff ends at 36.67 and the low one 0.01 below, at 36.66. Setting
    // the range last brings in the other cutoff as it stands: with 10 to 100 the span is 90 and
    // the minimum 10 - 9 = 1, but the maximum is 150 - 0.01. If neither the cutoff nor the range
    // is a number, the limits stay as they were.
    constexpr ParameterID eu100 = 0x0110E010, eu0 = 0x0110E011, cutoffHigh = 0x0110F000,
                          cutoffLow = 0x01110000;
    constexpr ParameterID hotter = 0x02138000, colder = 0x02139000, cycleHigh = 0x02151000,
                          cycleLow = 0x02152000;
    constexpr ParameterID over = 0x02159000, under = 0x0215A000;
    struct Case
    {
        const char* name;
        std::vector<std::pair<ParameterID, double>> values;  // set one after the other
        ParameterID limited;
        double minimum;
        double maximum;
    };
    // A limit keeps 0.01 away from the value that sets it: 150 above allows 149.99 below. A value
    // outside the fixed bounds counts as the bound, so 250 gives 199.99. NAN and infinities fall
    // back to the bounds too. Results are rounded to two decimals: 50.004 - 0.01 gives 49.99.
    // Neighbours in the wrong order are not sorted out: 50 before and 20 after leave 50.01 to
    // 19.99, a range that no value fits.
    const Case cases[] = {
        {"upper threshold",                   {{hotter, 150}},                                   colder,     -100,   149.99},
        {"upper threshold beyond the bound",  {{hotter, 250}},                                   colder,     -100,   199.99},
        {"upper threshold is no number",      {{hotter, 150}, {hotter, NAN}},                    colder,     -100,   199.99},
        {"upper threshold at minus infinity", {{hotter, -Infinity}},                             colder,     -100,   199.99},
        {"lower threshold",                   {{cycleLow, 20}},                                  cycleHigh,  20.01,  100   },
        {"lower threshold beyond the bound",  {{cycleLow, -40}},                                 cycleHigh,  -9.99,  100   },
        {"lower threshold is infinite",       {{cycleLow, Infinity}},                            cycleHigh,  -9.99,  100   },
        {"limits carry two decimals",         {{over, 50.004}},                                  under,      -100,   49.99 },

        {"point between its neighbours",      {{FP1 + 3, 10}, {FP1 + 5, 30}},                    FP1 + 4,    10.01,  29.99 },
        {"neighbours out of order",           {{FP1, 50}, {FP1 + 2, 20}},                        FP1 + 1,    50.01,  19.99 },
        {"neighbours beyond the bounds",      {{FP1 + 13, -150}, {FP1 + 15, 310}},               FP1 + 14,   -100,   300   },
        {"first point",                       {{FP1 + 1, 45}},                                   FP1,        -100,   44.99 },
        {"last point",                        {{FP1 + 14, 45}},                                  FP1 + 15,   45.01,  300   },
        {"neighbours are no numbers",         {{IN1 + 3, NAN}, {IN1 + 5, NAN}},                  IN1 + 4,    -19999, 19999 },
        {"neighbours are infinite",           {{OUT1 + 3, Infinity}, {OUT1 + 5, -Infinity}},     OUT1 + 4,   -19999, 19999 },

        {"low cutoff in the widened range",   {{cutoffHigh, 100}, {eu100, 33.333}},              cutoffLow,  -3.33,  36.66 },
        {"high cutoff in the widened range",  {{cutoffLow, 0}, {eu100, 33.333}},                 cutoffHigh, 0.01,   36.67 },
        {"high cutoff above the range",       {{cutoffHigh, 150}},                               cutoffLow,  -10,    109.99},
        {"low cutoff below the range",        {{cutoffLow, -50}},                                cutoffHigh, -9.99,  110   },
        {"bottom of the range set last",      {{cutoffHigh, 150}, {eu0, 10}},                    cutoffLow,  1,      149.99},
        {"high cutoff is no number",          {{cutoffHigh, NAN}},                               cutoffLow,  -10,    109.99},
        {"range is no number",                {{cutoffHigh, 50}, {eu100, NAN}},                  cutoffLow,  -10,    49.99 },
        {"nothing is a number",               {{cutoffHigh, 50}, {eu0, NAN}, {cutoffHigh, NAN}}, cutoffLow,  -10,    49.99 },
    };
    for (const Case& c : cases)
    {
        SCOPED_TRACE(c.name);
        // A new data set for each case, as limits depend on all values set before and not only on
        // the last one.
        CDataSet data;
        for (const auto& [id, value] : c.values) data.SetFloat(id, value);
        const CNumericRange range = data.GetRange(c.limited);
        EXPECT_DOUBLE_EQ(range.minimum, c.minimum);
        EXPECT_DOUBLE_EQ(range.maximum, c.maximum);
    }
}

TEST(Relations, APointTellsOfItsNeighboursOnly)
{
    CDataSet data;
    data.SetFloat(IN1 + 4, 10);
    EXPECT_THAT(data.sink.Take(), ElementsAre(Notification(110, IN1 + 5), Notification(110, IN1 + 3)));
    // The point holds 10, yet its own maximum is still 1: setting a point moves the limits of its
    // neighbours, not its own.
    EXPECT_EQ(data.GetRange(IN1 + 4).maximum, 1);

    data.SetFloat(IN1 + 15, 10);
    EXPECT_THAT(data.sink.Take(), ElementsAre(Notification(110, IN1 + 14)));
    // The last point has one neighbour only, and the point with the same number on the other curve
    // is left alone.
    EXPECT_EQ(data.GetRange(OUT1 + 14).maximum, 1);
}

TEST(Relations, TellOfWhatTheyHaveMoved)
{
    constexpr ParameterID cutoffHigh = 0x0110F000, cutoffLow = 0x01110000;
    struct Case
    {
        const char* name;
        ParameterID trigger;
        long code;
        std::vector<ParameterID> announced;
    };
    // The order of the notices and their repeats count. A cutoff is told of more than once, since
    // one trigger can pass through both of them, and a curve may tell of the next point first or
    // of the previous one. The diagnostics target differs from the rest: it tells of itself, under
    // code 100.
    const Case cases[] = {
        {"bottom of the range",       0x0110E011, 110, {cutoffLow, cutoffHigh}            },
        {"high cutoff",               cutoffHigh, 110, {cutoffLow, cutoffHigh, cutoffLow} },
        {"low cutoff",                cutoffLow,  110, {cutoffLow, cutoffHigh, cutoffHigh}},
        {"upper threshold",           0x02151000, 110, {0x02152000}                       },
        {"lower threshold",           0x0215A000, 110, {0x02159000}                       },
        {"second point of a curve",   OUT1 + 1,   110, {OUT1 + 2, OUT1}                   },
        {"second segment",            FP1 + 1,    110, {FP1, FP1 + 2}                     },
        {"third segment",             FP1 + 2,    110, {FP1 + 3, FP1 + 1}                 },
        {"target of the diagnostics", 0x0210506F, 100, {0x0210506F}                       },
    };
    CDataSet data;
    for (const Case& c : cases)
    {
        SCOPED_TRACE(c.name);
        // Runs the updaters as after a read from the device, with no new value set. The notices
        // have to go out even so.
        EXPECT_EQ(data.GetPrimitiveParameter(c.trigger)->RunUpdatersAfterRead(), 0);
        std::vector<std::string> expected;
        for (ParameterID id : c.announced) expected.push_back(Notification(c.code, id));
        EXPECT_EQ(data.sink.Take(), expected);
    }
}

// Else an apply would have to write more than what its user has edited.
TEST(Relations, ChangeNoOtherValue)
{
    CDataSet dataSet;
    for (const ParameterID id : dataSet.GetParameterIdsWithUpdaters())
    {
        CValueWrapper& value = *dataSet.GetPrimitiveParameter(id)->GetValueWrapper();
        // Fills the whole value with bytes of 1, whatever its type and size, so that one loop
        // serves all parameters that have updaters.
        value.SetRawBytes(std::vector<BYTE>(value.GetSize(), 1));
        // This has to be a copy, or the image would be compared with itself. It is taken after the
        // edit, so that a difference can only come from what the notice sets off.
        const CBinaryBuffer before = *dataSet.GetImage(CurrentImage);
        dataSet.NotifyValueChanged(id);
        EXPECT_TRUE(dataSet.GetImage(CurrentImage)->IsEqual(before)) << std::hex << id;
    }
}

TEST(Relations, ACancelledEditGivesTheLimitsBack)
{
    constexpr ParameterID characteristic = 0x0112F000;
    CDataSet data;
    data.SetFloat(IN1 + 4, 20);
    data.SetByte(characteristic, 1);  // hides the curve

    // Inside the working copy the curve is shown again and the limit moves to 100 - 0.01.
    // Reverting has to bring back 20 - 0.01 although the curve is hidden again by then: going back
    // to the old values alone would leave the limits of the cancelled edit.
    data.BeginWorkingCopy();
    data.SetByte(characteristic, 3);
    data.SetFloat(IN1 + 4, 100);
    ASSERT_EQ(data.GetRange(IN1 + 3).maximum, 99.99);
    data.RevertWorkingCopy();
    EXPECT_EQ(data.GetRange(IN1 + 3).maximum, 19.99);
}

TEST(Relations, PermittedModesAreTheTargetModes)
{
    CDataSet data;
    struct Case
    {
        const char* name;
        ParameterID permitted;
        BYTE bits;
        ParameterID target;
        std::vector<DWORD> modes;
        bool valid;
    };
    // Permitted bits and target modes use different numbers: 0x80 permits 0x01, 0x10 permits 0x08
    // and 0x08 permits 0x10. Bit 0x04 brings 0x30 only together with 0x08, so alone it leaves no
    // choice at all. With all bits set, the blocks still differ in what they offer. The test never
    // sets a target, so the last column judges the value it has from the start.
    const Case cases[] = {
        {"AO, automatic and out of service", 0x05105071, 0x88, 0x0510506F, {0x10, 0x01},                         false},
        {"AO, cascade without automatic",    0x05105071, 0x04, 0x0510506F, {},                                   false},
        {"AO, cascade and automatic",        0x05105075, 0x0C, 0x0510506F, {0x30, 0x10},                         false},
        {"AO has no remote output",          0x05105071, 0xFF, 0x0510506F, {0x50, 0x30, 0x10, 0x08, 0x01},       false},
        {"PID 1, all modes",                 0x04105071, 0xFF, 0x0410506F, {0x90, 0x50, 0x30, 0x10, 0x08, 0x01}, false},
        {"PID 2, manual",                    0x06105071, 0x10, 0x0610506F, {0x08},                               false},
        {"resource",                         0x03105071, 0xFF, 0x0310506F, {0x10, 0x01},                         false},
        {"diagnostics",                      0x02105075, 0xFF, 0x0210506F, {0x10, 0x01},                         true },
        {"transducer",                       0x01105071, 0xFF, 0x0110506F, {0x10, 0x01},                         true },
        {"transducer, second target",        0x01105075, 0x88, 0x01105077, {0x10, 0x01},                         true },
    };
    for (const Case& c : cases)
    {
        SCOPED_TRACE(c.name);
        data.SetByte(c.permitted, c.bits);
        EXPECT_EQ(data.GetChoices(c.target), c.modes);
        EXPECT_EQ(data.GetPrimitiveParameter(c.target)->IsValueValid(), c.valid);
        // Ids with 1 in the top byte share the last notice: it names the second target even where
        // the first one is checked.
        EXPECT_EQ(data.sink.Take().back(), Notification(110, c.permitted >> 24 == 1 ? 0x01105077 : c.target));
    }
}

TEST(Relations, SomeBlocksLookAtPermittedModesWhenTheTargetChanges)
{
    CDataSet data;
    for (ParameterID block : {0x03000000, 0x04000000, 0x06000000})
    {
        // The block number fills the top byte and the rest picks the parameter: 0x03000000 |
        // 0x10506F is 0x0310506F.
        const size_t before = data.GetChoices(block | 0x10506F).size();
        data.SetByte(block | 0x105075, 0x08);
        EXPECT_EQ(data.GetChoices(block | 0x10506F).size(), before);
        // Only this change makes the block look at the 0x08 set before, which permits 0x10. Were
        // 0x80 itself taken as a permitted mode, 0x01 would be offered as well.
        data.SetByte(block | 0x105073, 0x80);  // no permitted mode, whatever it would mean as one
        EXPECT_EQ(data.GetChoices(block | 0x10506F), std::vector<DWORD>{0x10});
    }
}

TEST(Relations, SetUpNeedsTheTransducerOutOfService)
{
    CDataSet data;
    // Counts the parameters with 1 in the top byte that can be both read and written. The
    // comparison adds 1 or 0 to the count.
    const auto countWritable = [&data]
    {
        size_t count = 0;
        for (ParameterID id : data.GetParameterIds())
            count += id >> 24 == 1 && data.GetPrimitiveParameter(id)->GetHandling() == ParameterHandlingBoth;
        return count;
    };
    for (ParameterID target : {0x0110506F, 0x01105077})
    {
        // The difference is checked and not the totals, so parameters that can be written in
        // either mode do not matter. In the second round the first target still stands at 0x01,
        // and 0x10 in the other one must take the 49 away all the same.
        data.SetByte(target, 0x10);
        const size_t inService = countWritable();
        data.SetByte(target, 0x01);
        EXPECT_EQ(countWritable(), inService + 49);
        EXPECT_EQ(data.sink.Take().back(), Notification(120, target));
    }
}

TEST(Relations, ParametersAppearWhereTheyApply)
{
    CDataSet data;
    constexpr ParameterID actuatorSize = 0x01129000, packing = 0x01128000, p = 0x01124068, ge = 0x0112406B,
                          gp = 0x0112406C;
    constexpr ParameterID characteristic = 0x0112F000;
    struct Step
    {
        const char* name;
        ParameterID id;
        double value;
        std::vector<ParameterID> shown;
        std::vector<ParameterID> hidden;
        bool reported;
    };
    // Each step builds on the ones before. Sizes 4, 7 and 9 show the packing and size 0 the three
    // gains, so going from 7 to 9 changes nothing and is not reported. GP also depends on GE:
    // 0.004 counts as 0 and hides it, while 5 shows it even though GE itself is hidden at size 9.
    // The first step of each trigger goes unreported, and so does GE at 5, so the last column
    // cannot be worked out from the lists beside it.
    const Step steps[] = {
        {"fixed gains, first run", actuatorSize,   4,     {packing},        {p, ge, gp},      false},
        {"own gains",              actuatorSize,   0,     {p, ge, gp},      {packing},        true },
        {"another size",           actuatorSize,   7,     {packing},        {p, ge, gp},      true },
        {"size of the same kind",  actuatorSize,   9,     {packing},        {p, ge, gp},      false},
        {"GE is 0",                ge,             0,     {},               {gp},             false},
        {"GE that reads as 0",     ge,             0.004, {},               {gp},             true },
        {"GE is 5",                ge,             5,     {gp},             {p, ge},          false},
        {"custom characteristic",  characteristic, 3,     {IN1, OUT1 + 15}, {},               false},
        {"another characteristic", characteristic, 1,     {},               {IN1, OUT1 + 15}, true },
    };
    for (const Step& step : steps)
    {
        SCOPED_TRACE(step.name);
        // GE is a float, and a cast to a byte would turn 0.004 into 0. The other two triggers are
        // single bytes.
        if (step.id == ge)
            data.SetFloat(step.id, step.value);
        else
            data.SetByte(step.id, static_cast<BYTE>(step.value));

        for (ParameterID id : step.shown)
            EXPECT_TRUE(data.GetPrimitiveParameter(id)->IsVisible()) << std::hex << id;
        for (ParameterID id : step.hidden)
            EXPECT_FALSE(data.GetPrimitiveParameter(id)->IsVisible()) << std::hex << id;
        // The bool serves as the count, giving one notice or none. An unexpected notice therefore
        // fails the step just as a missing one does.
        const std::vector<std::string> reports(step.reported, Notification(130, step.id));
        EXPECT_EQ(data.sink.Take(), reports);
    }
}

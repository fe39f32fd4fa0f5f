/*
 * Checks that a frame with an unusual floating-point state, one that reports errors or one of 24
 * bits, neither breaks a call into the DTM nor gets its state back changed.
 */
#include "tests/support/FloatingPointState.h"
#include "tests/system/Workplace.h"

using namespace testing;

namespace
{
using FloatingPoint = CLibraryTest;

TEST_F(FloatingPoint, OfTheFrameEndsNoCallAndStaysAsItWas)
{
    CWorkplace place;
    place.Create();
    const auto enter = [&](const wchar_t* text)
    {
        return Text(Fetch(place.frame.GetDtm(), &IParameterAccess::SetEngineeringValue, long{UIModeOffline},
                          Ids::AOTB::FINAL_VALUE_CUTOFF_HI, _bstr_t(text)));
    };
    for (const FloatingPointState& state : {ReportsErrors, Of24Bits})
    {
        std::vector<std::string> answers;
        FloatingPointState later;
        {
            const CScopedFloatingPointState scope(state);
            // 1e300 is beyond the range of a float, about 3.4e38, and must come back as a message.
            // 98.7 must still be accepted after it.
            for (const wchar_t* text : {L"1e300", L"98.7"}) answers.push_back(enter(text));
            later = GetFloatingPointState();
        }
        EXPECT_THAT(answers, ElementsAre(Not(IsEmpty()), IsEmpty()));
        EXPECT_TRUE(later == state) << "its next calculation would report the errors of ours";
    }
}
}  // namespace

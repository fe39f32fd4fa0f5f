/*
 * Works out each segment's share of the travel counts, and sets counts and ratios back to 0. The
 * first method fills its own copy of the ratios and then publishes it to the data set. The second
 * sends the zeros to the device before it touches the ratios.
 */
#include "DtmSpecific/methods/TravelHistogram.h"

#include "DtmSpecific/ids/ParameterIds.h"
#include "framework/foundation/UINotificationId.h"

using Ids::DIAG;

namespace
{
constexpr ParameterID Segments = 16;
static_assert(DIAG::COUNT1 + Segments - 1 == DIAG::COUNT16 && DIAG::RATIO1 + Segments - 1 == DIAG::RATIO16);
}  // namespace

void CDiagBlock__METHOD__pre_edit_travel_histogram_menu::Perform()
{
    if (ReadValue(DIAG::COUNT1) != BuiltInResult::Success) return;  // all counts come with the first

    double sum = 0;
    for (ParameterID count = DIAG::COUNT16; count >= DIAG::COUNT1; --count) sum += GetFloat(count);
    const float total = static_cast<float>(sum);

    for (ParameterID segment = 0; segment < Segments; ++segment)
    {
        const double count = GetFloat(DIAG::COUNT1 + segment);
        // Counts of 1, 1 and 2 with the rest 0 give ratios of 25, 25 and 50. With no counts at all
        // each ratio is 0, as 0 / 0 would give NaN.
        PutFloatValue(DIAG::RATIO1 + segment, total == 0 ? 0 : static_cast<float>(count / total * 100));
    }
    PublishRatios();
}

void CDiagBlock__METHOD__pre_edit_travel_histogram_menu::PublishRatios()
{
    SetSaveValuesFlag();
    GetLibrary().SaveValues();  // not only at the end: whoever hears of a ratio asks for it at once

    CVirtualMemory& dataSet = GetDataSet();
    const CAutoLock lock(*dataSet.GetLock());
    for (ParameterID ratio = DIAG::RATIO1; ratio <= DIAG::RATIO16; ++ratio)
        dataSet.GetPrimitiveParameter(ratio)->SetValueValid(true);
    // A loop of its own, so that all ratios are valid before the first one is announced.
    for (ParameterID ratio = DIAG::RATIO1; ratio <= DIAG::RATIO16; ++ratio)
        dataSet.Notify(UINotifyValueChanged, ratio);
}

void CDiagBlock__METHOD__clear_travel_rate_count_method::RunSteps()
{
    Confirm(L"clear_travel_rate_count_method_1");
    for (ParameterID count = DIAG::COUNT1; count <= DIAG::COUNT16; ++count) SendFloat(count, 0);
    for (ParameterID ratio = DIAG::RATIO1; ratio <= DIAG::RATIO16; ++ratio) PutFloatValue(ratio, 0);
    SetSaveValuesFlag();
}

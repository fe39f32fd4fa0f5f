/*
 * Checks that the observe service keeps a list of parameters, describes it as XML and sends the
 * user interfaces a 1700 notification when the list changes. The parameters come from a factory
 * that works on the online data set.
 */
#include <gmock/gmock.h>

#include "DeviceModel/parameters/ParameterFactory.h"
#include "DeviceModel/parameters/Parameters.h"
#include "DeviceModel/services/ObserveService.h"
#include "tests/support/Text.h"
#include "tests/support/RecordingSink.h"

namespace
{
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

TEST(Observe, DescribesTheParametersAndTellsOfChanges)
{
    constexpr ParameterID Travel = 0x82123000;
    constexpr ParameterID Count = 0x82124001;
    CVirtualMemory online(nullptr, nullptr, L"OnlineParameters", true);
    CParameters parameters;
    parameters.Register(&online, OnlineDataSet);
    CParameterFactory factory(&online, nullptr);
    factory.CreateParameter(
        Travel, ParameterData{.name = L"TRAVEL", .type = EFloat, .labelKey = L"travel", .unitKey = L"m"});
    factory.CreateParameter(Count, ParameterData{.name = L"[1]", .type = EUInt32});
    CRecordingSink userInterfaces;
    CObserveService service({parameters, userInterfaces});
    EXPECT_THAT(Text(service.GetObserveUIParams()), HasSubstr("<ObserveUIParams/>"));

    // An unknown ID is put on the list and announced all the same.
    service.AddObservedParameter(7);  // the data set does not know it
    service.AddObservedParameter(Travel);
    EXPECT_THAT(userInterfaces.Take(), ElementsAre("* 1700 ", "* 1700 "));
    // The XML gives the ID in decimal, 0x82123000 being 2182230016, and marks the text keys of
    // label and unit with ##.
    EXPECT_THAT(
        Text(service.GetObserveUIParams()),
        HasSubstr("<Parameter parameterID=\"2182230016\" name=\"TRAVEL\" label=\"##travel\" unit=\"##m\"/>"));

    // Neither a second add nor the removal of an ID that is not listed changes the list, so
    // nothing is sent.
    service.AddObservedParameter(Travel);
    service.RemoveObservedParameter(8);
    EXPECT_THAT(userInterfaces.Take(), IsEmpty());
    service.RemoveObservedParameter(7);
    EXPECT_THAT(userInterfaces.Take(), ElementsAre("* 1700 "));

    service.AddObservedParameter(Count);
    EXPECT_THAT(Text(service.GetObserveUIParams()), HasSubstr("label=\"[1]\"")) << "it has no other text";
}
}  // namespace

/*
 * Runs the same session twice, with our XML prefixes and with others, and expects the same project
 * and printout from both. A session loads edited parameters, saves and reopens the project, then
 * meets the device and prints. In the second run the frame's documents are rewritten on their way
 * to the DTM, and the parent is told to use other prefixes too.
 */
#include <regex>

#include "bench/positioner/Document.h"
#include "tests/system/Workplace.h"

using namespace testing;

namespace
{
using Prefixes = CLibraryTest;

constexpr Bench::Item NodeAddress = {334, 4};

// What the project and the printout say in the end.
std::vector<std::string> Work(bool withOurPrefixes)
{
    const auto rewrite = [&](const _bstr_t& text)
    { return withOurPrefixes ? text : Bench::ToBstr(Bench::UseOtherPrefixes(Bench::FromBstr(text))); };
    CWorkplace place;
    if (!withOurPrefixes) place.parent.Inject("OtherPrefixes");
    place.Create();
    const _bstr_t deviceType = Bench::GetFirstDeviceType(place.frame.GetDtm());
    place.frame.SetUserInformation(rewrite(Bench::WriteUserInformation()));
    place.frame.Create(Bench::CreateProduct(), rewrite(deviceType));

    std::string parameters = Text(place.GetParameters());
    parameters = std::regex_replace(parameters, std::regex("fdt:tag=\"[^\"]*\""), "fdt:tag=\"FV-7\"");
    parameters = std::regex_replace(parameters, std::regex("thisNode=\"32\""), "thisNode=\"40\"");
    EXPECT_TRUE(Ask(place.frame.GetDtm(), &IDtmParameter::SetParameters, _bstr_t(L"FDT"),
                    rewrite(Bench::ToBstr(parameters))));
    place.frame.Save();
    place.Open();
    // Brought to the same prefixes in both runs, so that the final comparison sees differences of
    // content only.
    const std::string kept = Bench::UseOtherPrefixes(Text(place.GetParameters()));

    // The device moves to the address that the edited parameters have put into the project, 40 in
    // place of 32.
    place.positioner.SetNumber(NodeAddress, 40);
    place.Connect();
    place.OpenControl();
    place.Settle();
    const auto print = [&](const Bench::Call& call, Bench::Reply&)
    {
        place.screen.printout = Fetch(place.frame.GetDtm(), &IDtmDocumentation::GetDocumentation,
                                      rewrite(Bench::ToBstr(call.arguments[0])));
    };
    place.frame.On("OnPrint", print);
    place.Print();
    EXPECT_THAT(place.screen.messages, IsEmpty());
    return {kept, place.GetPrinted("High cutoff")};
}

TEST_F(Prefixes, OfTheFrameAndTheParentAreTheirOwnChoice)
{
    const std::vector<std::string> results = Work(true);
    EXPECT_THAT(results, ElementsAre(AllOf(HasSubstr("FV-7"), HasSubstr("thisNode=\"40\"")), "99.50"));
    EXPECT_TRUE(Work(false) == results);
}
}  // namespace

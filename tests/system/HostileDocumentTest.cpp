/*
 * Feeds the DTM documents that point to a file or a server, once as parameters from the frame and
 * once inside a stored project. The frame's document is refused as a whole, with a message. The
 * project still opens and loses only the address, so the engineer's data survive. Replace forges
 * the project by changing a stored text together with its length.
 */
#include "bench/positioner/Document.h"
#include "tests/system/Workplace.h"

using namespace testing;

namespace
{
// Each names a file or an address, which the engineer's computer must not open.
using HostileDocument = CLibraryTest;

constexpr long Offline = UIModeOffline;
constexpr ParameterID Limit = Ids::DIAG::SHUT_OFF_COUNT_THRESHOLD;

std::string ToOctets(const std::wstring& text)
{
    // UTF-16 as it lies in the stored project, two octets for each character and no terminating
    // null: L"45" gives four octets.
    return {reinterpret_cast<const char*>(text.data()), text.size() * sizeof(wchar_t)};
}

// In the stored text that begins so. Its length stands before it.
void Replace(std::string& project, const wchar_t* begin, const wchar_t* old, const wchar_t* replacement)
{
    const size_t start = project.find(ToOctets(begin));
    // ASSERT leaves only this function, so the test that called it goes on.
    ASSERT_NE(start, project.npos);
    const size_t position = project.find(ToOctets(old), start);
    ASSERT_NE(position, project.npos);

    DWORD length = 0;
    char* const lengthOctets = &project[start - sizeof(length)];
    std::memcpy(&length, lengthOctets, sizeof(length));
    // Counted in octets. From "FdtFF" to "\\server\FdtFF" the text grows by 9 characters, so by
    // 18. If it shrank, the unsigned difference would wrap and the sum would still be right.
    length += static_cast<DWORD>(ToOctets(replacement).size() - ToOctets(old).size());
    std::memcpy(lengthOctets, &length, sizeof(length));
    // Comes last, as it may move the string's memory, and lengthOctets points into it.
    project.replace(position, ToOctets(old).size(), ToOctets(replacement));
}

TEST_F(HostileDocument, OfAFrameIsRefused)
{
    CWorkplace place;
    place.Create();
    const std::string parameters = Text(place.GetParameters());
    const auto setWith = [&](const std::string& start)
    {
        std::string text = parameters;
        text.replace(text.find("<FDT"), 4, start);
        return Ask(place.frame.GetDtm(), &IDtmParameter::SetParameters, _bstr_t(L"FDT"), Bench::ToBstr(text));
    };
    // The unchanged document is accepted, so the refusals below are due to what was put in.
    EXPECT_TRUE(setWith("<FDT"));
    EXPECT_FALSE(setWith("<!DOCTYPE FDT SYSTEM 'file:///C:/secret.txt'><FDT"));
    EXPECT_FALSE(setWith("<FDT xmlns:a='x-schema:\\\\server\\share\\schema.xml'"));
    EXPECT_THAT(place.screen.messages,
                AllOf(SizeIs(2), Each(AllOf(HasSubstr("or an address"), Not(HasSubstr("nstall"))))));
}

// A project from a frame that names its schemas by their paths.
TEST_F(HostileDocument, InAProjectLosesTheAddressAlone)
{
    CWorkplace place;
    place.Create();
    ASSERT_TRUE(place.SetNodeAddress(L"45"));
    Fetch(place.frame.GetDtm(), &IParameterAccess::SetEngineeringValue, Offline, Limit, _bstr_t(L"70000"));
    Ask(place.frame.GetDtm(), &IParameterAccess::ManageEditSession, Offline,
        static_cast<long>(EditSessionRequestType::Apply), _bstr_t());
    place.frame.Save();

    std::string project = place.frame.GetProject().Get("FV-101");
    Replace(project, L"<fdt:DtmDeviceType", L" manufacturerId",
            L" xmlns='x-schema:\\\\server\\a.xml' manufacturerId");
    Replace(project, L"<BusInformation", L"FdtFF", L"\\\\server\\FdtFF");
    place.frame.GetProject().Put("FV-101", project);

    place.Open();
    EXPECT_THAT(Text(place.GetParameters()), AllOf(HasSubstr("thisNode=\"45\""), Not(HasSubstr("server"))));
    long kind = 0;
    _bstr_t value;
    IParameterAccessPtr(place.frame.GetDtm())
        ->GetParameterDescription(Offline, Limit, &kind, value.GetAddress());
    EXPECT_THAT(Text(value), HasSubstr("70000"));
}
}  // namespace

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
    return {reinterpret_cast<const char*>(text.data()), text.size() * sizeof(wchar_t)};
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
    EXPECT_TRUE(setWith("<FDT"));
    EXPECT_FALSE(setWith("<!DOCTYPE FDT SYSTEM 'file:///C:/secret.txt'><FDT"));
    EXPECT_FALSE(setWith("<FDT xmlns:a='x-schema:\\\\server\\share\\schema.xml'"));
}

TEST_F(HostileDocument, InAProjectIsLeftOut)
{
    CWorkplace place;
    place.Create();
    Fetch(place.frame.GetDtm(), &IParameterAccess::SetEngineeringValue, Offline, Limit, _bstr_t(L"70000"));
    Ask(place.frame.GetDtm(), &IParameterAccess::ManageEditSession, Offline,
        static_cast<long>(EditSessionRequestType::Apply), _bstr_t());
    place.frame.Save();

    // As an older version has taken it from a frame.
    std::string project = place.frame.GetProject().Get("FV-101");
    const std::string schema = ToOctets(L"FdtFFDataTypesSchema.xml");
    const size_t position = project.rfind(schema);
    ASSERT_NE(position, project.npos);
    project.replace(position, schema.size(), ToOctets(L"\\\\server\\data\\schema.xml"));
    place.frame.GetProject().Put("FV-101", project);

    place.Open();
    EXPECT_THAT(Text(place.GetParameters()), AllOf(HasSubstr("H1NmaVfd"), Not(HasSubstr("server"))));
    long kind = 0;
    _bstr_t value;
    IParameterAccessPtr(place.frame.GetDtm())
        ->GetParameterDescription(Offline, Limit, &kind, value.GetAddress());
    EXPECT_THAT(Text(value), HasSubstr("70000"));
}
}  // namespace

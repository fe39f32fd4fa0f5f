/*
 * Throws failures of many types through Convert and the Guard functions and checks the
 * CBaseException or HRESULT that comes out. Convert yields another exception with a location
 * added, while the Guard functions end the exception and return a code. The descriptions also
 * depend on the language texts of the process, so a test that sets one has to clear it again.
 */
#include "framework/foundation/BaseException.h"

#include <gtest/gtest.h>

#include <regex>

#include "framework/foundation/Guard.h"
#include "framework/foundation/LanguageSupport.h"
#include "framework/foundation/ProcessObjects.h"
#include "framework/foundation/StringUtilities.h"
#include "tests/support/Failure.h"
#include "tests/support/Text.h"

namespace
{
// A failure known only by its adapter interface. Its code 77 belongs to no known text, so the
// description becomes "_not_found_" while the error text arrives as the additional text.
class CForeignError : public IBaseExceptionAdapter
{
public:
    WORD GetErrorCode() const override { return 77; }
    _bstr_t GetLocation() const override { return L"their place"; }
    _bstr_t GetErrorText() const override { return L"their text"; }
};
}  // namespace

TEST(BaseException, TrailNamesEveryLayerWithTheLatestFirst)
{
    // The exception passes two Convert calls on its way out. Each puts its own place in front of
    // the trail, while the code and the additional text of the innermost throw survive.
    const CBaseException error = GetFailure(
        []
        {
            Convert("Outer::Work",
                    [] {
                        Convert("Inner::Work",
                                [] { throw CBaseException("Device::Read", ErrorTimeout, L"node 32"); });
                    });
        });

    // The line number is left open, so the test may move within the file. The path is not: it has
    // to appear relative and with forward slashes.
    const std::string place = R"( \(tests/framework/foundation/BaseExceptionTest\.cpp:\d+\))";
    const std::regex trail("Outer::Work" + place + "\nInner::Work" + place + "\nDevice::Read" + place);
    EXPECT_TRUE(std::regex_match(Text(error.GetLocation()), trail)) << Text(error.GetLocation());
    EXPECT_EQ(error.GetErrorCode(), ErrorTimeout);
    EXPECT_EQ(Text(error.GetAdditionalText()), "node 32");
}

TEST(BaseException, EveryKindOfFailureIsConvertedAndLogged)
{
    struct Case
    {
        const char* name;
        // A plain function pointer, so the lambdas in the table may capture nothing. They return
        // void, which Guard demands of a body.
        void (*fail)();
        WORD code;
        std::string description;
        std::string additionalText;
        std::string message;
    };
    // The COM row computes part of its text, because ErrorMessage comes from the system and varies
    // with its language. An error made from a bare HRESULT carries no error object, hence the
    // empty description and source.
    const Case cases[] = {
        {"own",      [] { throw CBaseException("X", ErrorBusy, L"more"); }, ErrorBusy,              "DTM is busy",                  "more",
         "DTM is busy"                                                                                                                                                 },
        {"COM",      [] { throw _com_error(E_NOINTERFACE); },               ErrorCom,               "Caught COM wrapper exception",
         "Report:\nDescription: \nError Message: " + Text(_com_error(E_NOINTERFACE).ErrorMessage()) +
             "\nSource: \n",                                                                                                                      "COM exception"      },
        {"text",     [] { throw _bstr_t(L"a message"); },                   ErrorNotSpecified,      "a message",                    "",           "a message"          },
        {"standard", [] { throw std::runtime_error("went wrong"); },        ErrorStandardException,
         "Caught standard C++ exception",                                                                                           "went wrong", "C++ Exception"      },
        {"adapter",  [] { throw CForeignError(); },                         77,                     "_not_found_",                  "their text",
         "IBaseExceptionAdapter Exception, ErrorCode=77"                                                                                                               },
        {"unknown",  [] { throw 5; },                                       ErrorUnknown,           "Unknown error",                "",           "Unhandled Exception"},
    };
    for (const Case& c : cases)
    {
        SCOPED_TRACE(c.name);
        const CBaseException error = GetFailure([&] { Convert("Here", c.fail); });
        EXPECT_TRUE(error.HasError());
        EXPECT_EQ(error.GetErrorCode(), c.code);
        EXPECT_EQ(Text(error.GetDescription()), c.description);
        EXPECT_EQ(Text(error.GetAdditionalText()), c.additionalText);
        EXPECT_TRUE(CStringUtilities::StartsWith(error.GetLocation(), L"Here ("));

        // CCurrentFailure gets no exception as an argument, so it has to be created in a handler,
        // while the exception is still current.
        try
        {
            c.fail();
        }
        catch (...)
        {
            EXPECT_EQ(Text(CCurrentFailure("Here").message), c.message);
        }
        EXPECT_EQ(Guard("Here", c.fail), ErrorCodeHResult(c.code));
        // The lambda would return 1 if fail came back. The expected -1 is the substitute handed to
        // GuardResult, which shows that the exception was caught.
        EXPECT_EQ(GuardResult("Here", -1, [&] { return c.fail(), 1; }), -1);
    }
    EXPECT_EQ(Guard("Here", [] {}), S_OK);
}

// Else the caller would get S_OK in place of the body's refusal.
template <class Body>
concept IsGuarded = requires(Body body)
{
    Guard("Here", body);
}
|| requires(Body body)
{
    GuardWithErrorInfo("Here", body);
};
// The concept holds if either function takes the body. Its negation therefore demands that both of
// them refuse a body returning HRESULT.
static_assert(IsGuarded<void (*)()> && !IsGuarded<HRESULT (*)()>);

TEST(BaseException, DescriptionPrefersTheLanguageOfTheUser)
{
    // One object gives two descriptions below: the text is looked up at each call and not stored
    // when the exception is made. The key ends in the decimal code, here 525.
    const CBaseException error("X", ErrorRejectedByStateMachine);
    EXPECT_EQ(Text(error.GetDescription()), "Operation rejected by the state machine");
    GetLanguageSupport().SetText(L"ERROR_TEXT_525", L"Nicht erlaubt");
    EXPECT_EQ(Text(error.GetDescription()), "Nicht erlaubt");
    // The texts are shared by the process, so a later test would otherwise still read "Nicht
    // erlaubt".
    GetLanguageSupport().Clear();

    EXPECT_EQ(Text(CBaseException("X", L"", L"").GetDescription()), "")
        << "512 has only the text it was given";
    EXPECT_EQ(Text(CBaseException("X", 2402).GetDescription()), "_not_found_");
}

TEST(BaseException, FormatFillsEachPlaceholderOnce)
{
    // A CLocation made from a text holds just that text, without file and line, so %s can be
    // compared exactly.
    const CBaseException error(CLocation(_bstr_t(L"T")), ErrorTimeout, L"X");
    EXPECT_EQ(Text(error.Format(L"%s %m %d")), "T Timeout X");
    // The second %d stays as it is, and so does a percent sign with no letter behind it.
    EXPECT_EQ(Text(error.Format(L"%d%d 100%")), "X%d 100%");

    const CBaseException percent(CLocation(_bstr_t(L"T")), L"50 %d", L"%s");
    // Inserted texts are not searched again. %m becomes "50 %d", and a second pass over the result
    // would put the additional text in place of that %d.
    EXPECT_EQ(Text(percent.Format(L"%m, %d, %s")), "50 %d, %s, T") << "the texts themselves are no patterns";
}

TEST(BaseException, TravelsOverComAsErrorInfo)
{
    // GetErrorInfo hands over the error object of this thread and clears it, so each call of this
    // lambda needs a new failure before it.
    const auto getDescription = [](GUID& interfaceId)
    {
        IErrorInfoPtr info;
        EXPECT_EQ(GetErrorInfo(0, &info), S_OK);
        _bstr_t description;
        info->GetDescription(description.GetAddress());
        info->GetGUID(&interfaceId);
        return Text(description);
    };

    GUID interfaceId;
    EXPECT_EQ(CBaseException("X", ErrorOpenViews).SetErrorInfo(CLSID_StdGlobalInterfaceTable, IID_IPersist),
              static_cast<HRESULT>(0x80040219));
    EXPECT_EQ(getDescription(interfaceId), "DTM has open view(s)");
    EXPECT_EQ(interfaceId, IID_IPersist);

    EXPECT_EQ(GuardWithErrorInfo("X", [] { throw std::runtime_error("no power"); }),
              ErrorCodeHResult(ErrorStandardException));
    EXPECT_EQ(getDescription(interfaceId), "Caught standard C++ exception");
    // GuardWithErrorInfo was given no interface, so the error object names none.
    EXPECT_EQ(interfaceId, IID_NULL);
}

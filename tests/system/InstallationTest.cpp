/*
 * Runs the DTM from a copy of the product whose files a test may change, damage or remove, and
 * checks what it then offers, logs and stores. A test changes the files before MakeDTM or between
 * two attempts, and looks at the log, at a text in the current language or at the saved project.
 * Several tests use one DTM object again after a failure, because a start or load that fails must
 * leave it fit for the next.
 */
#include "tests/system/ProductCopy.h"

using testing::HasSubstr;
using testing::Not;

namespace
{
namespace fs = std::filesystem;

class Installation : public CSystemTest, protected CProductCopy
{
protected:
    // Runs before the base classes are destroyed, so the frame lets go of the DTM while the copy
    // of the product still exists.
    ~Installation() override { frame.Close(); }

    std::string ReadLog() const
    {
        std::ifstream log(GetLogPath());
        return {std::istreambuf_iterator<char>(log), {}};
    }

    static std::string GetCategory(IUnknown* dtm)
    {
        return Text(Fetch(dtm, &IDTMBaseServices::GetText, _bstr_t(L"ID_CATEGORY_OF_DEVICE")));
    }
};
}  // namespace

TEST_F(Installation, AsShippedLogsNoErrorAndNoWarning)
{
    frame.Create(MakeDTM());
    frame.Save();
    frame.Open(MakeDTM());
    frame.Release();
    // "OS Name" shows that the log was written and found. Without it, an empty log would pass as
    // one without errors.
    EXPECT_THAT(ReadLog(), AllOf(HasSubstr("OS Name"), Not(HasSubstr("Level: "))));
}

TEST_F(Installation, TakesItsSettingsAndLogsWhatIsWrongWithThem)
{
    Change(Settings, "\"10000\"", "\"250\"");
    Change(Settings, "\"ConnectTimeout\" Timeout=\"30\"", "\"ConnectTimeout\" Timeout=\"601\"");
    frame.Create(MakeDTM());

    _variant_t interval;
    IDTMBaseServicesPtr(frame.GetDtm())->GetItem(_bstr_t(L"CyclicTimeInterval"), &interval);
    // The interval from the same file is taken, though the time-out of 601 beside it is rejected.
    EXPECT_EQ(static_cast<long>(interval), 250);
    EXPECT_THAT(ReadLog(), HasSubstr("Timeout value of 'ConnectTimeout' is out of range."));
}

TEST_F(Installation, WithoutItsFilesOffersNothingAndCanBeReleased)
{
    fs::remove_all(GetPath(L"XML"));
    fs::remove_all(GetPath(L"NLS"));
    const IDtmPtr dtm = MakeDTM();
    EXPECT_THAT([&] { frame.Create(dtm); },
                testing::ThrowsMessage<std::runtime_error>(HasSubstr("offers no device type")));
    frame.Release();
}

TEST_F(Installation, StartsWithoutTextsAndBusInformationAndLogsBoth)
{
    fs::remove(GetPath(Languages));
    fs::remove(GetPath(L"XML\\FdtFFH1ManagementTemplate.xml"));
    frame.Create(MakeDTM());
    EXPECT_THAT(ReadLog(), AllOf(HasSubstr("template of the bus information"), HasSubstr("SetLanguage")));
}

TEST_F(Installation, StartsAtTheSecondAttemptOnceItsCapabilitiesFileIsMended)
{
    struct Case
    {
        const char* what;
        const char* damaged;
        const char* logged;
    };
    // The first damage makes the file unreadable as a whole. The others rename one section, so
    // that the log has to name the section that is missing.
    const Case cases[] = {
        {"CapabilitiesFile", "ValueFile",  "Common Format File (CFF) cannot be parsed."},
        {"[SM VFD 1]",       "[SM VFD 3]", "[SM VFD 1]"                                },
        {"[SM VFD 2]",       "[SM VFD 3]", "[SM VFD 2]"                                },
    };
    frame.Create(MakeDTM());
    frame.Save();
    const std::string sound = frame.GetProject().Get("FV-101");

    for (const Case& c : cases)
    {
        SCOPED_TRACE(c.what);
        Change(Capabilities, c.what, c.damaged);
        // One object for the failed start and the good one below. A new object would not show that
        // it can recover.
        const IDtmPtr dtm = MakeDTM();
        EXPECT_THROW(frame.Create(dtm), std::runtime_error);
        EXPECT_THAT(ReadLog(), HasSubstr(c.logged));
        _bstr_t layout;
        EXPECT_EQ(IParameterAccessPtr(dtm)->GetLayoutDescription(control->progId, 2, layout.GetAddress()),
                  E_FAIL);

        // Undoes the damage, also for the next case, as all work on the same copy.
        Change(Capabilities, c.damaged, c.what);
        ASSERT_TRUE(Ask(dtm, &IDtm::InitNew, Bench::GetFirstDeviceType(dtm)));
        ASSERT_TRUE(Ask(dtm, &IDtm::Config, Bench::WriteUserInformation()));
        frame.Save();
        // EXPECT_TRUE instead of EXPECT_EQ keeps the stored project out of the output when they
        // differ.
        EXPECT_TRUE(frame.GetProject().Get("FV-101") == sound);
    }
}

TEST_F(Installation, OpensAProjectAfterAFailedLoadAndLeavesItAsItWas)
{
    frame.Create(MakeDTM());
    frame.Save();
    const std::string sound = frame.GetProject().Get("FV-101");
    // Goes through four failed loads, one with the damaged file and three with a project cut
    // short, before the good one.
    const IDtmPtr dtm = MakeDTM();

    Change(Capabilities, "[SM VFD 2]", "[SM VFD 3]");
    EXPECT_THROW(frame.Open(dtm), std::runtime_error);
    Change(Capabilities, "[SM VFD 3]", "[SM VFD 2]");

    // The first ends before the device model has started, the others after it.
    for (const size_t size : {size_t{100}, sound.size() / 4, sound.size() - 1})
    {
        frame.GetProject().Put("FV-101", sound.substr(0, size));
        EXPECT_THROW(frame.Open(dtm), std::runtime_error) << size;
    }

    frame.GetProject().Put("FV-101", sound);
    frame.Open(dtm);
    frame.Save();
    // Saving straight after loading must give the same octets, so nothing of the failed loads has
    // stayed in the object.
    EXPECT_TRUE(frame.GetProject().Get("FV-101") == sound);
    EXPECT_THAT(frame.GetCalls("OnErrorMessage"), testing::IsEmpty());
}

TEST_F(Installation, SpeaksTheNearestLanguageThatItHas)
{
    Change(Languages, "<languages>",
           "<languages><language lcid='118' code='la'/><language lcid='2166' code='lb'/>");
    Change(Languages, "<text key=\"ID_CATEGORY_OF_DEVICE\">",
           "<text key='ID_CATEGORY_OF_DEVICE'><locale code='la'>Regulator</locale><locale "
           "code='lb'>Moderator</locale>");
    frame.Create(MakeDTM());

    // The low ten bits of an LCID are the primary language. 2166 has an entry of its own. 1142 has
    // none, but 1142 - 1024 is 118, so it gets the text of 118. 1150 - 1024 is 126, which has no
    // entry either, so the default text stays.
    const std::pair<long, const char*> cases[] = {
        {2166, "Moderator"       },
        {1142, "Regulator"       },
        {1150, "Valve positioner"},
        {118,  "Regulator"       }
    };
    for (const auto& [lcid, category] : cases)
    {
        EXPECT_TRUE(Ask(frame.GetDtm(), &IDtm::SetLanguage, lcid));
        EXPECT_EQ(GetCategory(frame.GetDtm()), category) << lcid;
    }

    // All objects of the process speak one language. A new one leaves it as it is.
    CStrictFrame second("FV-102");
    second.Create(MakeDTM());
    // The last case above has set 118, and the new object has not changed it.
    EXPECT_EQ(GetCategory(second.GetDtm()), "Regulator");
    EXPECT_TRUE(Ask(second.GetDtm(), &IDtm::SetLanguage, 2166));
    second.Release();
    EXPECT_EQ(GetCategory(frame.GetDtm()), "Moderator");
}

TEST_F(Installation, ReadsTheLanguageFileOnlyForAnotherLanguage)
{
    frame.Create(MakeDTM());
    ASSERT_TRUE(Ask(frame.GetDtm(), &IDtm::SetLanguage, 1142));
    // From here on, a further read of the file would fail and be logged.
    fs::remove(GetPath(Languages));

    CStrictFrame second("FV-102");
    second.Create(MakeDTM());
    EXPECT_TRUE(Ask(second.GetDtm(), &IDtm::SetLanguage, 1142));
    EXPECT_THAT(ReadLog(), Not(HasSubstr("Level: ")));

    // Another language needs the file, so the call fails, but the object still has a text to give.
    EXPECT_FALSE(Ask(second.GetDtm(), &IDtm::SetLanguage, 1033));
    EXPECT_EQ(GetCategory(second.GetDtm()), "Valve positioner");
}

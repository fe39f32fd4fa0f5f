/*
 * Checks how the settings of the DTM are read from an XML file: which key feeds which value, which
 * ranges hold, and what remains when a value is missing, out of range or unreadable. A test hands
 * Read a few elements; it writes them to a temporary file, runs both readers on it and leaves the
 * result in the fixture, where GetValues turns it into one list to compare. The log belongs to the
 * whole process, so Read empties it first, and warnings found afterwards come from that reading.
 */
#include "framework/core/Settings.h"

#include <gmock/gmock.h>

#include "DeviceModel/capabilities/DirectoryHelper.h"
#include "tests/support/ProcessLog.h"
#include "tests/support/TemporaryDirectory.h"
#include "tests/support/Text.h"

using testing::HasSubstr;
using testing::IsEmpty;

namespace
{
// Puts the settings without those of the log into a fixed order, flags as 0 or 1. The expected
// lists below depend on this order.
std::vector<DWORD> GetValues(const DTMSettings& s)
{
    return {s.cyclicParameterReading,
            s.dispatchMessageOnWaitForResponse,
            s.identificationCycle,
            s.nodeAddressCycle,
            s.deviceStatusCycle,
            s.deviceConditionCycle,
            s.connectTimeout,
            s.transactionTimeout,
            s.disconnectTimeout,
            s.showFunctionsForTesting,
            s.useDeviceAddressAsNodeAddress,
            s.showBlockExecution};
}

class Settings : public testing::Test
{
protected:
    void Read(const std::string& elements)
    {
        log.Take();
        // Goes back to the defaults, so that a key that is not taken shows its default and not the
        // value of an earlier reading.
        settings = {};
        // The names of the outer elements are made up: the readers have to find the keys whatever
        // stands around them.
        const _bstr_t path = folder.Write(L"Settings.xml", "<any><where>" + elements + "</where></any>");
        ReadLoggerSettings(path, settings);
        ReadSettings(path, settings);
    }

    const CTemporaryDirectory folder;
    CProcessLog& log = CProcessLog::Get();
    DTMSettings settings;
};
}  // namespace

TEST_F(Settings, EachKeyHasItsOwnValue)
{
    Read("<add key='Logger' LogLevel='4' LogFilename='a.log' Truncate='1'/>"
         "<add key='CyclicParameterReading' TimeInterval='250'/>"
         "<add key='DispatchMessageOnWaitForResponse' TurnedOn='0'/>"
         "<add key='IdentificationUpdatingCycle' TimeInterval='0'/>"
         "<add key='IdentificationAreaNodeAddressUpdatingCycle' TimeInterval='2'/>"
         "<add key='DeviceStatusUpdatingCycle' TimeInterval='3'/>"
         "<add key='DeviceSatusUpdatingCycle' TimeInterval='30'/>"
         "<add key='DeviceConditionUpdatingCycle' TimeInterval='600'/>"
         "<add key='ConnectTimeout' Timeout='5'/><add key='ConnectTimeout' Timeout='6'/>"
         "<add key='TransactionTimeout' Timeout='7'/>"
         "<add key='DisconnectTimeout' Timeout='8'/>"
         "<add key='ShowFunctionsForTesting' TurnedOn='true'/>"
         "<add key='ShowBlockExecution' TurnedOn='1'/>");
    // Times in seconds arrive in milliseconds, so 2 gives 2000, but the 250 of
    // CyclicParameterReading stays as it is. The status cycle of 30000 comes from the key spelled
    // DeviceSatusUpdatingCycle, not from the 3 of the other spelling. Of the two connect timeouts
    // the first one counts.
    EXPECT_THAT(GetValues(settings), testing::ElementsAre(250, false, 0, 2000, 30000, 600000, 5000, 7000,
                                                          8000, true, false, true));
    EXPECT_EQ(Text(settings.logLevel + settings.logFileName + settings.truncateLog), "4a.log1");
    EXPECT_THAT(log.Take(), IsEmpty());
}

TEST_F(Settings, ATimeBeyondItsRangeGivesAWarningAndNotItsValue)
{
    // The last case needs a check before the conversion to milliseconds: 4294968 * 1000 exceeds
    // 2^32 by 704, and 704 ms would look like a valid timeout.
    const std::pair<const char*, const char*> cases[] = {
        {"key='DeviceSatusUpdatingCycle' TimeInterval='31'",
         "Update cycle value of 'DeviceSatusUpdatingCycle' is out of range. Value is set to 31 s in "
         "DtmSettings.xml but the range of the Update cycle value is 0 s to 30 s."                                                                    },
        {"key='TransactionTimeout' Timeout='601'",                "Timeout value of 'TransactionTimeout' is out of range. "
                                                   "Value is set to 601 s in DtmSettings.xml but "
                                                   "the range of the Timeout value is 0 s to 600 s."},
        {"key='DeviceConditionUpdatingCycle' TimeInterval='601'", "is 0 s to 600 s."                                                                  },
        {"key='ConnectTimeout' Timeout='4294968'",                "set to 4294968 s"                                                                  }, // 704 ms in 32 bits
    };
    DTMSettings expected;
    // This key stands behind the bad one in the file, so it shows that a value out of range does
    // not end the reading.
    expected.useDeviceAddressAsNodeAddress = true;
    for (const auto& [attributes, warning] : cases)
    {
        SCOPED_TRACE(attributes);
        Read("<add " + std::string(attributes) + "/><add key='UseDeviceAddressAsNodeAddress' TurnedOn='1'/>");
        EXPECT_EQ(GetValues(settings), GetValues(expected));
        EXPECT_THAT(log.Take(), AllOf(HasSubstr("Level: 2"), HasSubstr(warning)));
    }
}

TEST_F(Settings, AValueThatCannotBeReadEndsTheReading)
{
    DTMSettings expected;
    // The order of the reader decides, not that of the file: CyclicParameterReading stands behind
    // the bad value and is still taken, while ShowBlockExecution stands before it and keeps its
    // default.
    expected.cyclicParameterReading = 250;
    for (const std::string attributes :
         {"key='DispatchMessageOnWaitForResponse' TurnedOn='False'", "key='ConnectTimeout' Timeout='-1'",
          "key='ConnectTimeout' Timeout='5s'", "key='ConnectTimeout'"})
    {
        SCOPED_TRACE(attributes);
        Read("<add key='Logger'/><add key='ShowBlockExecution' TurnedOn='1'/><add " + attributes +
             "/><add key='CyclicParameterReading' TimeInterval='250'/>");
        EXPECT_EQ(GetValues(settings), GetValues(expected));
    }
}

TEST_F(Settings, TheShippedFileSaysWhatHoldsWithoutOne)
{
    const std::vector<DWORD> standard = {10000, true,  30000, 30000, 10000, 60000,
                                         30000, 30000, 30000, false, false, false};
    ReadSettings(folder.GetPath(L"Missing.xml"), settings);
    EXPECT_EQ(GetValues(settings), standard);

    // Differs from the standard in each compared value, so that a key missing in the shipped file
    // would show.
    settings = {{}, {}, {}, 1, false, 1, 1, 1, 1, 1, 1, 1, true, true, true};
    ReadSettings(CDirectoryHelper::MakeAbsolutePath(L"XML\\DTMSettings.xml"), settings);
    EXPECT_EQ(GetValues(settings), standard);
}

/*
 * Checks a logger that is set up from an XML element, and a record that puts a name to a Windows
 * version. The fixture pairs a temporary directory with a fresh logger: Configure points the
 * logger at a file there, Log sends one fixed entry through it and Read fetches the raw text for
 * comparison. Tests that need a second logger open it on the same path, so that both meet in one
 * file. The version test fills its record by hand and touches neither file nor logger.
 */
#include "framework/foundation/Logger.h"

#include <gtest/gtest.h>

#include <regex>

#include "framework/foundation/OSVersionInfo.h"
#include "framework/foundation/ProcessObjects.h"
#include "tests/support/TemporaryDirectory.h"
#include "tests/support/Text.h"

namespace
{
class Logger : public testing::Test
{
protected:
    // The attributes land in the same element as outFile, so a caller must not pass outFile again:
    // XML forbids the same attribute twice.
    bool Configure(const wchar_t* attributes)
    {
        return m_logger.Configure(L"<Configuration outFile='" + m_directory.GetPath(L"l\x00F6g.txt") + L"' " +
                                  attributes + L"/>");
    }

    // The data holds a line break, which must reach the file unchanged. Without a context the
    // entry starts with "Level: 1" alone, with one it reads "Level: 3, Valve".
    bool Log(long level, const wchar_t* context = L"")
    {
        return m_logger.Log(level, context, CLocation(_bstr_t(L"here")), L"message", L"<a>\r\n</a>");
    }

    std::string Read() const { return m_directory.Read(L"l\x00F6g.txt"); }

    // Declared before the logger and so destroyed after it: the logger is gone before the
    // directory that holds its file.
    CTemporaryDirectory m_directory;
    CDefaultLogger m_logger;
};
}  // namespace

TEST_F(Logger, IsSilentUntilConfigured)
{
    EXPECT_FALSE(Log(LOG_LEVEL_ERROR) || m_logger.WriteText(L"x") || m_logger.IsLogged(LOG_LEVEL_ERROR));
    EXPECT_FALSE(m_logger.Configure(L"no XML"));
    EXPECT_FALSE(m_logger.Configure(L"<Configuration outFile=''/>")) << "an empty path cannot be opened";
    EXPECT_FALSE(Log(LOG_LEVEL_ERROR));
    EXPECT_TRUE(m_logger.Configure(L"<Configuration/>")) << "without a file it goes to the debugger";
    EXPECT_TRUE(Log(LOG_LEVEL_ERROR));
    EXPECT_FALSE(GetLogger().IsLogged(LOG_LEVEL_ERROR)) << "the process's own logger is another one";
}

TEST_F(Logger, WritesHeaderAndEntries)
{
    ASSERT_TRUE(Configure(L"logLevel='LOG_LEVEL_INFO'"));
    // The second call succeeds but changes nothing. Had it taken effect, the level would have
    // dropped to the default of 2 and the entry of level 3 below would be refused.
    ASSERT_TRUE(Configure(L"")) << "it stays as it is";
    EXPECT_TRUE(Log(LOG_LEVEL_INFO, L"Valve"));
    EXPECT_TRUE(Log(LOG_LEVEL_ERROR));
    EXPECT_FALSE(Log(LOG_LEVEL_TRACE));

    const std::string prefix = R"(\[\d{4}-\d\d-\d\d [ \d]\d:\d\d:\d\d\.\d{3}\] \[TID=)" +
                               std::to_string(GetCurrentThreadId()) + R"(\] )";
    // The \1 repeats the first group, the build number, as in "6.1.7601 build 7601". The prefix
    // must therefore stay free of groups, or the number would point elsewhere. A dot does not
    // match a line end, so each .* keeps to its line.
    const std::regex expected(
        prefix + "OS Name:                  Microsoft .*\r\n" + prefix +
        "OS Version:               \\d+\\.\\d+\\.(\\d+) build \\1\r\n(.*FrameApplicaion.*\r\n)*" + prefix +
        "<Configuration .*/>\r\n" + prefix + "Level: 3, Valve\r\nhere\r\nmessage\r\n<a>\r\n</a>\r\n" +
        prefix + "Level: 1\r\nhere\r\nmessage\r\n<a>\r\n</a>\r\n");
    // The whole file has to match, so the refused trace entry would be noticed if it had been
    // written after all.
    EXPECT_TRUE(std::regex_match(Read(), expected)) << Read();
}

TEST_F(Logger, LevelsByNameAndNumber)
{
    struct Case
    {
        const wchar_t* attribute;
        // The highest level that is still logged; the loop also asks for the next one, which must
        // be refused. A missing attribute gives 2, while an empty, unknown or out-of-range one
        // gives 1.
        long level;
    };
    const Case cases[] = {
        {L"",                                   2},
        {L"logLevel=''",                        1},
        {L"logLevel='3'",                       3},
        {L"logLevel='LOG_LEVEL_LIBRARY_TRACE'", 5},
        {L"logLevel='log_level_info'",          1},
        {L"logLevel='0'",                       1},
        {L"logLevel='6'",                       1},
    };
    for (const Case& c : cases)
    {
        CDefaultLogger logger;
        EXPECT_TRUE(logger.Configure(_bstr_t(L"<Configuration ") + c.attribute + L"/>"));
        EXPECT_TRUE(logger.IsLogged(c.level) && !logger.IsLogged(c.level + 1)) << Text(c.attribute);
    }
}

TEST_F(Logger, StopsAboveItsMaximumSize)
{
    m_directory.Write(L"l\x00F6g.txt", "old\r\n");
    ASSERT_TRUE(Configure(L"maxSize='2000'"));
    // The bound of 100 ends the loop if the limit of 2000 is not kept.
    size_t written = 0;
    while (written < 100 && Log(LOG_LEVEL_ERROR)) written++;
    EXPECT_GT(written, 1u);
    EXPECT_LT(written, 100u);
    EXPECT_GT(Read().size(), 2000u) << "the entry that crosses the limit is written whole";
    EXPECT_EQ(Read().find("old\r\n["), 0u) << "new entries follow the old ones";

    const size_t size = Read().size();
    EXPECT_FALSE(m_logger.WriteText(L"more"));
    CDefaultLogger next;
    EXPECT_TRUE(next.Configure(L"<Configuration maxSize='2000' outFile='" +
                               m_directory.GetPath(L"l\x00F6g.txt") + L"'/>"));
    EXPECT_EQ(Read().size(), size) << "the file was full already";
    CDefaultLogger fresh;
    EXPECT_TRUE(fresh.Configure(L"<Configuration truncate='1' outFile='" +
                                m_directory.GetPath(L"l\x00F6g.txt") + L"'/>"));
    EXPECT_EQ(Read().find("old"), std::string::npos);
}

TEST_F(Logger, SharesItsFileWithAnotherProcess)
{
    ASSERT_TRUE(Configure(L"truncate='1'"));
    CDefaultLogger other;
    ASSERT_TRUE(other.Configure(L"<Configuration truncate='1' outFile='" +
                                m_directory.GetPath(L"l\x00F6g.txt") + L"'/>"));
    // The writes alternate on purpose: a logger that went on from its own last position would
    // write "three" over "two".
    EXPECT_TRUE(m_logger.WriteText(L"one") && other.WriteText(L"two") && m_logger.WriteText(L"three"));
    EXPECT_TRUE(std::regex_search(Read(), std::regex("one\r\n.*two\r\n.*three\r\n$"))) << Read();
}

TEST(OSVersionInfo, NamesTheSystem)
{
    struct Case
    {
        DWORD major, minor;
        BYTE productType;
        // Not every row gets its edition or architecture named: 5.0 and 10.0 come without the
        // bits, and the server's edition 99 adds nothing.
        DWORD edition;
        WORD architecture;
        const wchar_t* servicePack;
        std::string expected;
    };
    const std::string Other = "Microsoft OS other than Windows 2000, XP, 2003 Server, 2008 Server, Vista, 7";
    const Case cases[] = {
        {6,  1, VER_NT_WORKSTATION, 6,  PROCESSOR_ARCHITECTURE_AMD64, L"Service Pack 1",
         "Microsoft Windows 7 Business Edition, 64-bit,Service Pack 1"                                                          },
        {6,  0, VER_NT_SERVER,      99, PROCESSOR_ARCHITECTURE_INTEL, L"",               "Microsoft Windows Server 2008, 32-bit"},
        {5,  0, VER_NT_WORKSTATION, 1,  PROCESSOR_ARCHITECTURE_INTEL, L"",
         "Microsoft Windows 2000 Professional"                                                                                  },
        {6,  2, VER_NT_WORKSTATION, 48, PROCESSOR_ARCHITECTURE_AMD64, L"",               Other + ", 64-bit"                     },
        {10, 0, VER_NT_WORKSTATION, 1,  PROCESSOR_ARCHITECTURE_AMD64, L"",               Other                                  },
        {0,  0, 0,                  0,  0,                            L"",               ""                                     },
    };
    for (const Case& c : cases)
    {
        COSVersionInfo info;
        // Clears the fields that no row sets, so that the name depends on the row and the platform
        // alone.
        info.version = {};
        info.version.dwMajorVersion = c.major;
        info.version.dwMinorVersion = c.minor;
        info.version.dwPlatformId = VER_PLATFORM_WIN32_NT;
        info.version.wProductType = c.productType;
        wcscpy(info.version.szCSDVersion, c.servicePack);
        info.edition = c.edition;
        info.architecture = c.architecture;
        EXPECT_EQ(Text(info.GetName()), c.expected);
    }
}

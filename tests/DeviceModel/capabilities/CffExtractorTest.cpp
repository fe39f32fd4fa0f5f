/*
 * Runs the extractor over small capabilities files and sums up what it has read. Extract writes a
 * text to device.cff and reads it, Describe puts the VFDs, the blocks and the slot time into one
 * line, and CountErrors counts the logged errors and empties the log. The extractor is kept
 * through a test, so the loops also show that a good file replaces the content of the one before,
 * while a failed one leaves it.
 */
#include <gmock/gmock.h>

#include <random>
#include <regex>

#include "DeviceModel/capabilities/CffExtractor.h"
#include "tests/support/ProcessLog.h"
#include "tests/support/TemporaryDirectory.h"
#include "tests/support/Text.h"

namespace
{
using testing::AllOf;
using testing::HasSubstr;

class CffExtractor : public testing::Test
{
protected:
    CffExtractor() { CProcessLog::Get().Take(); }

    bool Extract(const std::string& text)
    {
        return m_extractor.Extract(m_directory.Write(L"device.cff", text));
    }

    // "vfd 1 MG_VFD, block 1000 1 267, ..."
    std::string Describe() const
    {
        std::ostringstream text;
        for (const auto& [number, vfd] : m_extractor.GetSystemManagement().GetSmVfds())
            text << "vfd " << number << ' ' << Text(vfd.GetVfdTag()) << ", ";
        for (const auto& [index, block] : m_extractor.GetFBAP().GetBlocks())
            text << "block " << index << ' ' << block.GetBlockType() << ' ' << block.GetProfile() << ", ";
        // Comes last and is 0 when no section has set it, so a text that yields nothing gives
        // "slot 0".
        text << "slot " << m_extractor.GetNetworkManagement().GetNmRestrictions().GetNumber(L"SlotTime");
        return text.str();
    }

    static size_t CountErrors()
    {
        const std::string log = CProcessLog::Get().Take();
        const std::regex entry("Level: 1");
        return std::distance(std::sregex_iterator(log.begin(), log.end(), entry), std::sregex_iterator());
    }

    CTemporaryDirectory m_directory;
    CCffExtractor m_extractor;
};
}  // namespace

TEST_F(CffExtractor, JoinsLinesAndCutsComments)
{
    // The first header is commented out and creates no VFD 2. The backslash joins the tag to its
    // value across a comment and an empty line, the slashes between quotes belong to the text, and
    // SLOTTIME is found without regard to case.
    EXPECT_TRUE(Extract("// [SM VFD 2]\r\n"
                        "[SM VFD 1]// the management\r\n"
                        "\f VFD_TAG  = \\ // a text\r\n"
                        "\r\n"
                        "  \"a//b\"\r\n"
                        "[NM Restrictions]\r\n"
                        "SLOTTIME=5"));
    EXPECT_EQ(Describe(), "vfd 1 a//b, slot 5");
}

TEST_F(CffExtractor, FindsSections)
{
    struct Case
    {
        const char* text;  // "|" ends a line
        const char* content;
    };
    // Lines of an unknown section are skipped without an error. Of two sections with the same
    // number or block index the first stays, and 0x1 is the same number as 1. The two function
    // blocks have no Block_Index, so both count as 0 and profile 1 remains. A block is described
    // by index, type and profile, with type 1 for a resource, 2 for a function and 3 for a
    // transducer block.
    const Case cases[] = {
        {"",                                                                      "slot 0"                 },
        {"[NM Restrictions] |SlotTime=5",                                         "slot 0"                 },
        {"[NM restrictions]|SlotTime=5",                                          "slot 0"                 },
        {"SlotTime=5|[Tomorrow]|SlotTime=5|[NM Restrictions]|SlotTime=6",         "slot 6"                 },
        {"[NM Restrictions]|SlotTime=5|Name=Resource Block|SlotTime=6",           "block 0 0 0, slot 5"    },
        {"[SM VFD 0]|VFD_REF=7|VFD_TAG=a",                                        "vfd 0 a, slot 0"        },
        {"[SM VFD 0x1]|VFD_TAG=a|[SM VFD 1]|VFD_REF=1",                           "vfd 1 a, slot 0"        },
        {"[SM VFD 1]|VFD_TAG=a|[SM VFD 2]|[SM VFD 1]|VFD_TAG=c",                  "vfd 1 a, vfd 2 , slot 0"},
        {"[VFD 2 Resource Block]|Block_Index=4|Profile=7",                        "block 4 1 7, slot 0"    },
        {"[VFD 2 Transducer Block 1]|Profile=7",                                  "block 0 3 7, slot 0"    },
        {"[VFD 2 Function Block 1]|Profile=1|[VFD 2 Function Block 2]|Profile=2", "block 0 2 1, slot 0"    },
        {"[VFD 2 Function Block 1 Defaults]|Block_Index=4",                       "slot 0"                 },
        {"[VFD 2 Function Block 1 Type]|Block_Index=4",                           "slot 0"                 },
        {"[VFD 2 Resource Block Type]|Block_Index=4",                             "slot 0"                 },
        {"[SM VFD 1] Resource Block Type|VFD_TAG=a",                              "vfd 1 a, slot 0"        },
        {"[VFD 2 Transducer Block 1 Example Values]|Block_Index=4",               "slot 0"                 },
        {"[File Header]|FileType=DownloadFile|[SM VFD 1]|VFD_TAG=a",              "vfd 1 a, slot 0"        },
    };
    for (const Case& c : cases)
    {
        SCOPED_TRACE(c.text);
        EXPECT_TRUE(Extract(std::regex_replace(c.text, std::regex("\\|"), "\n")));
        EXPECT_EQ(Describe(), c.content);
    }
    EXPECT_EQ(CountErrors(), 0u);
}

TEST_F(CffExtractor, NamesTheLineThatItCannotRead)
{
    struct Case
    {
        std::string text;
        const char* place;
        const char* reason;
    };
    const Case cases[] = {
        {"\n[SM VFD x]",                   "Line 2, section [SM VFD x]",                "Input format is not valid"  },
        {"[SM VFD 1",                      "Line 1, section [SM VFD 1",                 "The header is not complete."},
        {{"[SM VFD 1]\nVFD_REF=1\0", 21},
         "Line 2, section [SM VFD 1]: VFD_REF=1",                                       "Input format is not valid"  },
        {"[SM VFD 1]\n\nVFD_REF = 70000",  "Line 3, section [SM VFD 1]: VFD_REF=70000", "out of range"               },
        {"[VFD 2 Function Block A]",       "Line 1, section [VFD 2 Function Block A]",  "Input format is not valid"  },
        {"[File Header]\n[Device Header]", "Line 2, section [Device Header]",           "Only Capabilities Files"    },
    };
    ASSERT_TRUE(Extract("[SM VFD 1]\nVFD_TAG=before"));
    for (const Case& c : cases)
    {
        EXPECT_FALSE(Extract(c.text));
        EXPECT_THAT(CProcessLog::Get().Take(),
                    AllOf(HasSubstr("device.cff"), HasSubstr(c.place), HasSubstr(c.reason)));
        EXPECT_EQ(Describe(), "vfd 1 before, slot 0") << "a file that failed changes nothing";
    }
    EXPECT_FALSE(m_extractor.Extract(m_directory.GetPath(L"missing.cff")));
    EXPECT_THAT(CProcessLog::Get().Take(), HasSubstr("missing.cff"));
}

TEST_F(CffExtractor, SurvivesEveryFile)
{
    std::ifstream positioner("XML/Qerit500.cff", std::ios::binary);
    const std::string good{std::istreambuf_iterator<char>(positioner), {}};
    // A single huge line, a number far beyond 16 bits, backslashes with no line left to join, and
    // a text with nulls, which needs its length of 16 to be kept whole.
    std::vector<std::string> files = {
        std::string(2000000, 'x'),
        "[SM VFD 1]\nVFD_REF=" + std::string(100000, '9'),
        "[SM VFD 1]\nVFD_TAG=" + std::string(100000, '\\') + "\n\\",
        std::string("[SM VFD 1]\n\0\xFF\x1A=\0", 16),
    };
    // The file cut off after 0, 61, 122 and so on bytes, so that the end falls at varying places
    // in a line.
    for (size_t length = 0; length < good.size(); length += 61) files.push_back(good.substr(0, length));
    // Has the default seed, so each run makes the same changes and a failure can be repeated.
    std::minstd_rand random;
    for (int i = 0; i < 200; ++i)
    {
        std::string& file = files.emplace_back(good);
        for (int change = 0; change < 5; ++change)
            file[random() % file.size()] = static_cast<char>(random() >> 8);
    }
    for (const std::string& file : files)
    {
        const bool isRead = Extract(file);
        // A file is either read without an error or refused with exactly one.
        ASSERT_EQ(CountErrors(), isRead ? 0u : 1u) << file.substr(0, 1000);
    }
}

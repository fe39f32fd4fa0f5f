/*
 * Checks how single lines of a capabilities file are read, without a file or an extractor. Most
 * cases name a section, a line and the expected outcome; Check feeds the line to a copy of the
 * section and compares the number stored under the key. A second Check, a template, writes one key
 * after another and asks all getters in its list, which finds a getter bound to the wrong key.
 * Texts and the two-part FMS features have loops of their own.
 */
#include <gtest/gtest.h>

#include <functional>

#include "DeviceModel/capabilities/DeviceHeader.h"
#include "DeviceModel/capabilities/FBAP.h"
#include "DeviceModel/capabilities/NetworkManagement.h"
#include "DeviceModel/capabilities/SystemManagement.h"

namespace
{
// The ways a call of ParseLine can end: true, false or an exception.
enum Outcome
{
    Taken,
    Refused,  // the next line is read
    Thrown,   // the file is not read
};

struct Case
{
    // A derived section is copied into this plain base object, which drops whatever the derived
    // class adds. The cases therefore work only as long as the keys and their rules are data of
    // CCffSection, not overrides or members of the derived classes.
    CCffSection section;
    const wchar_t* key;
    const wchar_t* rest;  // of the line
    Outcome outcome;
    // Expected under the key afterwards, also when the line was refused or threw. A failure can
    // leave a part behind, as the 2 after QUB+server.
    DWORD number;
};

void Check(std::span<const Case> cases)
{
    // Taken by value, because ParseLine changes the section and the table is const.
    for (Case c : cases)
    {
        const std::wstring line = std::wstring(c.key) + c.rest;
        // Stays if ParseLine throws, since the assignment below is then not reached.
        Outcome outcome = Thrown;
        try
        {
            outcome = c.section.ParseLine(line) ? Taken : Refused;
        }
        catch (const std::exception&)
        {
        }
        EXPECT_EQ(outcome, c.outcome) << line;
        // The key is looked up without the rest of the line, so the 3 of Channel3 is found under
        // Channel.
        EXPECT_EQ(c.section.GetNumber(c.key), c.number) << line;
    }
}

// Pairs a key with the accessor that should read it. std::function holds a pointer to a member
// function as well as a lambda, so a value can also be read through GetNumber.
template <class Section>
struct Getter
{
    std::wstring key;
    std::function<DWORD(const Section&)> get;
};

// Each getter answers for the value of its key, and for no other.
template <class Section>
void Check(const std::vector<Getter<Section>>& getters)
{
    for (const Getter<Section>& written : getters)
    {
        // A new section for each key, so that no value written earlier can answer for a later one.
        Section section;
        EXPECT_TRUE(section.ParseLine(written.key + L"=1"));
        // Both elements are in the same vector, so comparing addresses tells whether this getter
        // belongs to the written key, and the bool serves as the expected 1 or 0. After
        // VcrListOdIndex=1, GetVcrListOdIndex must give 1 and GetDlmeBasicOdIndex 0.
        for (const Getter<Section>& getter : getters)
            EXPECT_EQ(getter.get(section), &getter == &written) << written.key << ", " << getter.key;
    }
}
}  // namespace

TEST(CffSection, ReadsNumbers)
{
    // Without 0x a number is decimal, so 1F throws while 0X1F gives 31. For an index 65536 is one
    // too many for 16 bits. What a bad value does depends on the key: it throws for an index, but
    // 256 for MaxEntries and YES for a flag are only refused. A flag written as 0xFF is stored as
    // 1. FileType is 1 for the exact word; the other two spellings are taken as 0.
    const Case cases[] = {
        {CNmOdDirectory(),  L"VcrListOdIndex",                  L"=291",                  Taken,   291},
        {CNmOdDirectory(),  L"VcrListOdIndex",                  L"=0X1F",                 Taken,   31 },
        {CNmOdDirectory(),  L"VcrListOdIndex",                  L"=1F",                   Thrown,  0  },
        {CNmOdDirectory(),  L"VcrListOdIndex",                  L"=65536",                Thrown,  0  },
        {CNmOdDirectory(),  L"VcrListOdIndex",                  L"=-1",                   Thrown,  0  },
        {CNmOdDirectory(),  L"VcrListOdIndex",                  L"=",                     Thrown,  0  },
        {CNmOdDirectory(),  L"VcrListOdIndex",                  L"",                      Refused, 0  },
        {CSmOdDirectory(),  L"NumberOfCompositeListReference",  L"s=2",                   Taken,   2  },
        {CNmRestrictions(), L"MaxEntries",                      L"=256",                  Refused, 0  },
        {CNmRestrictions(), L"DynamicsSupportedFlag",           L"=TRUE",                 Taken,   1  },
        {CNmRestrictions(), L"DynamicsSupportedFlag",           L"=0xFF",                 Taken,   1  },
        {CNmRestrictions(), L"DynamicsSupportedFlag",           L"=0x00",                 Taken,   0  },
        {CNmRestrictions(), L"DynamicsSupportedFlag",           L"=YES",                  Refused, 0  },
        {CNmRestrictions(), L"StatisticsSupported",             L"=FALSE",                Taken,   0  },
        {CNmRestrictions(), L"StatisticsSupported",             L"=TRUE",                 Refused, 0  },
        {CNmVcrUsage(),     L"FasDllLocalAddr",                 L"=FREE",                 Taken,   0  },
        {CNmVcrUsage(),     L"FasDllLocalAddr",                 L"=free",                 Thrown,  0  },
        {CNmVcrUsage(),     L"FasDllResidualActivitySupported", L"=TRUE",                 Taken,   1  },
        {CNmVcrUsage(),     L"FasDllResidualActivitySupported", L"=RESIDUAL",             Taken,   1  },
        {CNmVcrUsage(),     L"FasDllResidualActivitySupported", L"=NONE",                 Taken,   0  },
        {CVfdChannels(),    L"Channel",                         L"3=\"Position\"",        Taken,   3  },
        {CVfdChannels(),    L"Channel",                         L"=\"Position\"",         Thrown,  0  },
        {CFileHeader(),     L"FileType",                        L"=CapabilitiesFile",     Taken,   1  },
        {CFileHeader(),     L"FileType",                        L"=capabilitiesfile",     Taken,   0  },
        {CFileHeader(),     L"FileType",                        L"=\"CapabilitiesFile\"", Taken,   0  },
    };
    Check(cases);
}

TEST(CffSection, AddsUpKeywords)
{
    // Keywords are combined into one number, and blanks or an empty place between two signs are
    // passed over: QUB is 2, and SERVER with NOBYPASS brings it to 0x32, the same as the number
    // written out. An unknown word throws for FasArTypeAndRole, is refused for
    // AgentFunctionsSupported and is skipped for SM_SUPPORT. In the first two the words before it
    // have already been stored, hence 2 and 1.
    const Case cases[] = {
        {CNmVcrUsage(),     L"FasArTypeAndRole",               L"=QUB + SERVER++NOBYPASS",              Taken,   0x32      },
        {CNmVcrUsage(),     L"FasArTypeAndRole",               L"=INITIATOR+BYPASS",                    Taken,   0x91      },
        {CNmVcrUsage(),     L"FasArTypeAndRole",               L"=INITIATOR+CLIENT",                    Taken,   0x30      },
        {CNmVcrUsage(),     L"FasArTypeAndRole",               L"=0x32",                                Taken,   0x32      },
        {CNmVcrUsage(),     L"FasArTypeAndRole",               L"=QUB+server",                          Thrown,  2         },
        {CNmVcrUsage(),     L"FasDllSDAP",                     L"=NORMAL+AUTH_SOURCE+DISORDERED",       Taken,   42        },
        {CNmVcrUsage(),     L"FasDllTimelinessClass",          L"=SUB_SYNC+PUB_TRANS",                  Taken,   67        },
        {CNmRestrictions(), L"FasArTypesAndRolesSupported",    L"=QUB_SERVER+BNU_PUBLISHER",            Taken,   0x04002000},
        {CNmRestrictions(), L"DlcepDeliveryFeaturesSupported", L"=S_CLASSICAL+R_UNORDERED",             Taken,   0x81      },
        {CNmRestrictions(), L"AgentFunctionsSupported",        L"=VCR_LIST_DOWNLOADABLE+x",             Refused, 1         },
        {CNmRestrictions(), L"DlOperatFunctionalClass",        L"=BRIDGE",                              Taken,   3         },
        {CNmRestrictions(), L"PowerMode",                      L"=SELF_POWERED",                        Taken,   1         },
        {CNmRestrictions(), L"InterfaceMode",                  L"=FULL_DUPLEX",                         Taken,   1         },
        {CSmCapabilities(), L"SM_SUPPORT",                     L"=SET_PDTAG_AGENT+x+SOFTWARE_DOWNLOAD", Taken,   0x80010000},
        {CDeviceHeader(),   L"CommClass",                      L"=Class21+Class31+Class2Publisher",     Taken,   0x22      },
        {CDeviceHeader(),   L"CommSubClass",                   L"=Class2Publisher+Class3TimePublisher", Taken,   0x1001    },
    };
    Check(cases);
}

TEST(CffSection, ReadsBothPartsOfTheFmsFeatures)
{
    struct FmsCase
    {
        const wchar_t* value;
        DWORD first;
        DWORD second;
        bool isTaken;
    };
    // The comma divides the two numbers, and without it the second is 0. GET_OD+READ, WRITE gives
    // 0x80200000 and 0x00100000. An unknown word behind them makes the answer false, but the words
    // before it are kept.
    const FmsCase cases[] = {
        {L"ALL_FMS+NFO_REPORT_ON_CHANGE", 0xFFFFFFC0, 0,          true },
        {L"GET_OD+READ, WRITE",           0x80200000, 0x00100000, true },
        {L"0x800,1",                      0x800,      1,          true },
        {L"GET_OD+READ, WRITE+x",         0x80200000, 0x00100000, false},
        {L"x",                            0,          0,          false},
    };
    // One object for all cases, so a line must replace what the one before has set and not add to
    // it. Even the refused x does so: 0x80200000 and 0x00100000 are there before it, and 0 and 0
    // after it.
    CNmRestrictions restrictions;
    for (const FmsCase& c : cases)
    {
        EXPECT_EQ(restrictions.ParseLine(L"FmsFeaturesSupported=" + std::wstring(c.value)), c.isTaken);
        EXPECT_EQ(restrictions.GetFmsFeaturesSupportedFirst(), c.first) << c.value;
        EXPECT_EQ(restrictions.GetFmsFeaturesSupportedSecond(), c.second) << c.value;
    }
}

TEST(CffSection, ReadsTexts)
{
    struct TextCase
    {
        CCffSection section;
        const wchar_t* line;
        const wchar_t* key;
        const wchar_t* text;
    };
    // VFD_TAG loses its quotes, even a single one, whereas FileDate keeps them. The data rates are
    // kept as hexadecimal text without 0x and in capitals.
    const TextCase cases[] = {
        {CSmVfd(),          L"VFD_TAG=\"FB_VFD\"",               L"VFD_TAG",                     L"FB_VFD"  },
        {CSmVfd(),          L"VFD_TAG=\"",                       L"VFD_TAG",                     L""        },
        {CFileHeader(),     L"FileDate=\"2026\"",                L"FileDate",                    L"\"2026\""},
        {CNmRestrictions(), L"MediumAndDataRatesSupported=0x1f", L"MediumAndDataRatesSupported", L"1F"      },
    };
    for (TextCase c : cases)
    {
        EXPECT_TRUE(c.section.ParseLine(c.line));
        EXPECT_EQ(c.section.GetText(c.key), _bstr_t(c.text)) << c.line;
    }
}

TEST(CffSection, AnswersForEachKey)
{
    // The section type must be written out, as it cannot be deduced from a braced list. That also
    // selects the template and not the check of cases.
    Check<CNmOdDirectory>({
        {L"VcrListOdIndex",                   &CNmOdDirectory::GetVcrListOdIndex                  },
        {L"DlmeBasicOdIndex",                 &CNmOdDirectory::GetDlmeBasicOdIndex                },
        {L"DlmeLinkMasterOdIndex",            &CNmOdDirectory::GetDlmeLinkMasterOdIndex           },
        {L"LinkScheduleListOdIndex",          &CNmOdDirectory::GetLinkScheduleListOdIndex         },
        {L"NumberOfObjectsInDllLinkSchedule", &CNmOdDirectory::GetNumberOfObjectsInDllLinkSchedule},
        {L"PlmeBasicOdIndex",                 &CNmOdDirectory::GetPlmeBasicOdIndex                },
    });
    // Some keys contain others: Version is in IecVersion, and StatisticsSupported is in
    // ChannelStatisticsSupported. Writing one must leave the others at 0. Each key must also
    // accept 1 as a plain number, even where it otherwise takes keywords.
    Check<CNmRestrictions>({
        {L"FasArTypesAndRolesSupported",        &CNmRestrictions::GetFasArTypesAndRolesSupported   },
        {L"MaxDlsapAddressSupported",           &CNmRestrictions::GetMaxDlsapAddressesSupported    },
        {L"MaxDlcepAddressSupported",           &CNmRestrictions::GetMaxDlcepAddressesSupported    },
        {L"DlcepDeliveryFeaturesSupported",     &CNmRestrictions::GetDlcepDeliveryFeaturesSupported},
        {L"VersionOfNmSpecSupported",           &CNmRestrictions::GetVersionOfNmSpecSupported      },
        {L"AgentFunctionsSupported",            &CNmRestrictions::GetAgentFunctionsSupported       },
        {L"FmsFeaturesSupported",               &CNmRestrictions::GetFmsFeaturesSupportedFirst     },
        {L"Version",                            &CNmRestrictions::GetVersion                       },
        {L"BasicStatisticsSupportedFlag",       &CNmRestrictions::GetBasicStatisticsSupportedFlag  },
        {L"DlDeviceConformance",                &CNmRestrictions::GetDlDeviceConformance           },
        {L"DlOperatFunctionalClass",            &CNmRestrictions::GetDlOperatFunctionalClass       },
        {L"MaxEntries",                         &CNmRestrictions::GetMaxEntries                    },
        {L"NumPermanentEntries",                &CNmRestrictions::GetNumPermanentEntries           },
        {L"DynamicsSupportedFlag",              &CNmRestrictions::GetDynamicsSupportedFlag         },
        {L"StatisticsSupported",                &CNmRestrictions::GetStatisticsSupported           },
        {L"MaximumSchedulingOverhead",          &CNmRestrictions::GetMaxSchedulingOverhead         },
        {L"DlmeLinkMasterCapabilitiesVariable", &CNmRestrictions::GetDlmeLinkMasterCapabilities    },
        {L"ChannelStatisticsSupported",         &CNmRestrictions::GetChannelStatisticsSupported    },
        {L"IecVersion",                         &CNmRestrictions::GetIecVersion                    },
        {L"NumberOfChannels",                   &CNmRestrictions::GetNumOfChannels                 },
        {L"PowerMode",                          &CNmRestrictions::GetPowerMode                     },
    });
    Check<CSmOdDirectory>({
        {L"SmAgentStartingOdIndex",           &CSmOdDirectory::GetSmAgentStartingOdIndex          },
        {L"SyncAndSchedulingStartingOdIndex", &CSmOdDirectory::GetSyncAndSchedulingStartingOdIndex},
        {L"AddressAssignmentStartingOdIndex", &CSmOdDirectory::GetAddressAssignmentStartingOdIndex},
        {L"NumberOfVfdListObjects",           &CSmOdDirectory::GetNumberOfVfdListObjects          },
        {L"FbScheduleStartingOdIndex",        &CSmOdDirectory::GetFbScheduleStartingOdIndex       },
        {L"NumberOfFbScheduleObjects",        &CSmOdDirectory::GetNumberOfFbScheduleObjects       },
    });
    // Profile is the beginning of Profile_Revision, so taking one for the other would show up
    // here.
    Check<CPermanentBlock>({
        {L"Block_Index",      &CPermanentBlock::GetBlockIndex                             },
        {L"Profile",          &CPermanentBlock::GetProfile                                },
        {L"Profile_Revision",
         [](const CPermanentBlock& block) { return block.GetNumber(L"Profile_Revision"); }},
    });
}

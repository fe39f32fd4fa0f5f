#include "DeviceModel/capabilities/CffKeywords.h"

#include <algorithm>
#include <span>

namespace
{
struct Keyword
{
    std::wstring_view name;
    DWORD value;
};

std::optional<DWORD> Find(std::span<const Keyword> keywords, std::wstring_view name)
{
    const auto found = std::ranges::find(keywords, name, &Keyword::name);
    return found == keywords.end() ? std::nullopt : std::optional(found->value);
}
}  // namespace

std::optional<DWORD> FileTypeFromString(std::wstring_view keyword)
{
    static constexpr Keyword Keywords[] = {
        {L"CapabilitiesFile",  1},
        {L"DownloadFile",      2},
        {L"AddressFile",       3},
        {L"UploadRequestfile", 4},
        {L"UploadFile",        5},
    };
    return Find(Keywords, keyword);
}

std::optional<DWORD> SmSupportFromString(std::wstring_view keyword)
{
    static constexpr Keyword Keywords[] = {
        {L"SET_PDTAG_AGENT",   0x80000000},
        {L"SET_ADDR_AGENT",    0x40000000},
        {L"CLR_ADDR_AGENT",    0x20000000},
        {L"IDENTIFY_AGENT",    0x10000000},
        {L"LOC_FB_AGENT",      0x08000000},
        {L"SET_PDTAG_MGR",     0x04000000},
        {L"SET_ADDR_MGR",      0x02000000},
        {L"CLR_ADDR_MGR",      0x01000000},
        {L"IDENTIFY_MGR",      0x00800000},
        {L"LOC_FB_MGR",        0x00400000},
        {L"FMS_SERVER",        0x00200000},
        {L"TIME_SLAVE",        0x00100000},
        {L"SCHEDULE_FB",       0x00080000},
        {L"TIME_PUBLISHER",    0x00040000},
        {L"SOFTWARE_DOWNLOAD", 0x00010000},
    };
    return Find(Keywords, keyword);
}

std::optional<DWORD> TimelinessClassFromString(std::wstring_view keyword)
{
    static constexpr Keyword Keywords[] = {
        {L"NONE",          0 },
        {L"SUB_RESIDENCE", 1 },
        {L"SUB_UPDATE",    2 },
        {L"SUB_SYNC",      3 },
        {L"SUB_TRANS",     4 },
        {L"NODUPLICATION", 0 },
        {L"DUPLICATION",   8 },
        {L"PUB_RESIDENCE", 16},
        {L"PUB_UPDATE",    32},
        {L"PUB_SYNC",      48},
        {L"PUB_TRANS",     64},
    };
    return Find(Keywords, keyword);
}

std::optional<DWORD> SdapFromString(std::wstring_view keyword)
{
    static constexpr Keyword Keywords[] = {
        {L"URGENT",        1  },
        {L"NORMAL",        2  },
        {L"TIMEAVAILABLE", 3  },
        {L"AUTH_ORDINARY", 0  },
        {L"AUTH_SOURCE",   8  },
        {L"AUTH_MAXIMAL",  12 },
        {L"UNORDERED",     0  },
        {L"ORDERED",       16 },
        {L"DISORDERED",    32 },
        {L"CLASSICAL",     48 },
        {L"NONSCHEDULED",  0  },
        {L"SCHEDULED",     128},
    };
    return Find(Keywords, keyword);
}

std::optional<DWORD> ResidualActivityFromString(std::wstring_view keyword)
{
    static constexpr Keyword Keywords[] = {
        {L"NORESIDUAL", 0},
        {L"RESIDUAL",   1},
    };
    return Find(Keywords, keyword);
}

std::optional<DWORD> ArTypeAndRoleFromString(std::wstring_view keyword)
{
    static constexpr Keyword Keywords[] = {
        {L"INITIATOR",  0x90},
        {L"RESPONDER",  0x10},
        {L"CLIENT",     0xA0},
        {L"SERVER",     0x30},
        {L"SOURCE",     0x40},
        {L"SINK",       0x50},
        {L"PUBLISHER",  0x60},
        {L"SUBSCRIBER", 0x70},
        {L"QUB",        2   },
        {L"QUU",        4   },
        {L"BNU",        6   },
        {L"BYPASS",     1   },
        {L"NOBYPASS",   0   },
    };
    return Find(Keywords, keyword);
}

std::optional<DWORD> CommSubClassFromString(std::wstring_view keyword)
{
    static constexpr Keyword Keywords[] = {
        {L"Class2Publisher",     0x0001},
        {L"Class2Subscriber",    0x0002},
        {L"Class2Source",        0x0004},
        {L"Class2Sink",          0x0008},
        {L"Class2Client",        0x0010},
        {L"Class2Server",        0x0020},
        {L"Class2LinkMaster",    0x0040},
        {L"Class2TimePublisher", 0x0080},
        {L"Class3Publisher",     0x0100},
        {L"Class3Subscriber",    0x0200},
        {L"Class3Client",        0x0400},
        {L"Class3LinkMaster",    0x0800},
        {L"Class3TimePublisher", 0x1000},
    };
    return Find(Keywords, keyword);
}

std::optional<DWORD> CommClassFromString(std::wstring_view keyword)
{
    static constexpr Keyword Keywords[] = {
        {L"Class11", 0x0001},
        {L"Class21", 0x0002},
        {L"Class22", 0x0004},
        {L"Class23", 0x0008},
        {L"Class24", 0x0010},
        {L"Class31", 0x0020},
        {L"Class32", 0x0040},
        {L"Class33", 0x0080},
        {L"Class34", 0x0100},
        {L"Class35", 0x0200},
    };
    return Find(Keywords, keyword);
}

std::optional<DWORD> PowerModeFromString(std::wstring_view keyword)
{
    static constexpr Keyword Keywords[] = {
        {L"BUS_POWERED",  0},
        {L"SELF_POWERED", 1},
    };
    return Find(Keywords, keyword);
}

std::optional<DWORD> InterfaceModeFromString(std::wstring_view keyword)
{
    static constexpr Keyword Keywords[] = {
        {L"HALF_DUPLEX", 0},
        {L"FULL_DUPLEX", 1},
    };
    return Find(Keywords, keyword);
}

std::optional<DWORD> DeviceClassFromString(std::wstring_view keyword)
{
    static constexpr Keyword Keywords[] = {
        {L"BASIC",      1},
        {L"LINKMASTER", 2},
        {L"BRIDGE",     3},
    };
    return Find(Keywords, keyword);
}

std::optional<DWORD> AgentFunctionsFromString(std::wstring_view keyword)
{
    static constexpr Keyword Keywords[] = {
        {L"LAS_SCHEDULES_SUPPORTED",           0x10},
        {L"LAS_SCHEDULE_UPLOADABLE",           0x08},
        {L"INDIVIDUAL_VCR_ENTRY_DOWNLOADABLE", 0x04},
        {L"LAS_SCHEDULE_DOWNLOADABLE",         0x02},
        {L"VCR_LIST_DOWNLOADABLE",             0x01},
    };
    return Find(Keywords, keyword);
}

std::optional<DWORD> FmsFeaturesFromString(std::wstring_view keyword)
{
    static constexpr Keyword Keywords[] = {
        {L"NONE",                 0         },
        {L"GET_OD",               0x80000000},
        {L"STATUS",               0x40000000},
        {L"PUT_OD",               0x20000000},
        {L"DOWNLOAD",             0x10000000},
        {L"UPLOAD",               0x08000000},
        {L"REQUEST_DOWN",         0x04000000},
        {L"REQUEST_UP",           0x02000000},
        {L"CREATE_PI",            0x01000000},
        {L"START",                0x00800000},
        {L"KILL",                 0x00400000},
        {L"READ",                 0x00200000},
        {L"WRITE",                0x00100000},
        {L"READ_W_TYPE",          0x00080000},
        {L"WRITE_W_TYPE",         0x00040000},
        {L"PHY_READ",             0x00020000},
        {L"PHY_WRITE",            0x00010000},
        {L"INFO_REPORT",          0x00008000},
        {L"INF_REP_W_TYPE",       0x00004000},
        {L"VAR_LIST",             0x00002000},
        {L"EVENT",                0x00001000},
        {L"EVENT_W_TYPE",         0x00000800},
        {L"ACK_EVENT",            0x00000400},
        {L"ALTER_EVENT",          0x00000200},
        {L"ADDR_W_NAME",          0x00000100},
        {L"GEN_DOWNLOAD",         0x00000080},
        {L"NFO_REPORT_ON_CHANGE", 0x00000040},
        {L"ALL_FMS",              0xFFFFFF80},
    };
    return Find(Keywords, keyword);
}

std::optional<DWORD> DlcepDeliveryFeaturesFromString(std::wstring_view keyword)
{
    static constexpr Keyword Keywords[] = {
        {L"S_CLASSICAL",  0x80},
        {L"S_DISORDERED", 0x40},
        {L"S_ORDERED",    0x20},
        {L"S_UNORDERED",  0x10},
        {L"R_CLASSICAL",  0x08},
        {L"R_DISORDERED", 0x04},
        {L"R_ORDERED",    0x02},
        {L"R_UNORDERED",  0x01},
    };
    return Find(Keywords, keyword);
}

std::optional<DWORD> ArTypesAndRolesFromString(std::wstring_view keyword)
{
    static constexpr Keyword Keywords[] = {
        {L"QUB_SERVER",     0x04000000},
        {L"QUB_CLIENT",     0x02000000},
        {L"QUB_PEER",       0x01000000},
        {L"QUU_SINK",       0x00100000},
        {L"QUU_SOURCE",     0x00080000},
        {L"BNU_SUBSCRIBER", 0x00004000},
        {L"BNU_PUBLISHER",  0x00002000},
    };
    return Find(Keywords, keyword);
}

const wchar_t* FreeAddressText()
{
    return L"FREE";
}

/*
 * Translates the keywords of a capabilities file into numbers, with one table for each kind of
 * value. Each function looks up a single keyword; splitting "A+B" and adding the parts is left to
 * AddKeywords. The numbers must therefore be chosen so that keywords meant to be combined occupy
 * different bits. A keyword worth 0 is still a known one, unlike an empty result.
 */
#include "DeviceModel/capabilities/CffKeywords.h"

#include "framework/foundation/WordTable.h"

// These are consecutive numbers, not bits, so only a single keyword makes sense: 1 and 2 would add
// up to 3, which is AddressFile.
std::optional<DWORD> FileTypeFromString(std::wstring_view keyword)
{
    static constexpr CWord<DWORD> Keywords[] = {
        {1, L"CapabilitiesFile" },
        {2, L"DownloadFile"     },
        {3, L"AddressFile"      },
        {4, L"UploadRequestfile"},
        {5, L"UploadFile"       },
    };
    return FindValue(Keywords, keyword);
}

// One bit for each keyword, so any selection of different ones can be added:
// SET_PDTAG_AGENT+FMS_SERVER gives 0x80200000. The bit 0x00020000 has no keyword.
std::optional<DWORD> SmSupportFromString(std::wstring_view keyword)
{
    static constexpr CWord<DWORD> Keywords[] = {
        {0x80000000, L"SET_PDTAG_AGENT"  },
        {0x40000000, L"SET_ADDR_AGENT"   },
        {0x20000000, L"CLR_ADDR_AGENT"   },
        {0x10000000, L"IDENTIFY_AGENT"   },
        {0x08000000, L"LOC_FB_AGENT"     },
        {0x04000000, L"SET_PDTAG_MGR"    },
        {0x02000000, L"SET_ADDR_MGR"     },
        {0x01000000, L"CLR_ADDR_MGR"     },
        {0x00800000, L"IDENTIFY_MGR"     },
        {0x00400000, L"LOC_FB_MGR"       },
        {0x00200000, L"FMS_SERVER"       },
        {0x00100000, L"TIME_SLAVE"       },
        {0x00080000, L"SCHEDULE_FB"      },
        {0x00040000, L"TIME_PUBLISHER"   },
        {0x00010000, L"SOFTWARE_DOWNLOAD"},
    };
    return FindValue(Keywords, keyword);
}

// Three fields in one number: the SUB words use the lowest three bits, DUPLICATION is 8, and the
// PUB words count in steps of 16. SUB_SYNC+DUPLICATION+PUB_UPDATE gives 3 + 8 + 32 = 43. Two words
// of the same field must not be combined.
std::optional<DWORD> TimelinessClassFromString(std::wstring_view keyword)
{
    static constexpr CWord<DWORD> Keywords[] = {
        {0,  L"NONE"         },
        {1,  L"SUB_RESIDENCE"},
        {2,  L"SUB_UPDATE"   },
        {3,  L"SUB_SYNC"     },
        {4,  L"SUB_TRANS"    },
        {0,  L"NODUPLICATION"},
        {8,  L"DUPLICATION"  },
        {16, L"PUB_RESIDENCE"},
        {32, L"PUB_UPDATE"   },
        {48, L"PUB_SYNC"     },
        {64, L"PUB_TRANS"    },
    };
    return FindValue(Keywords, keyword);
}

// Several fields share a byte, with at most one word from each.
// NORMAL+AUTH_SOURCE+CLASSICAL+SCHEDULED gives 2 + 8 + 48 + 128 = 186. The words worth 0 add
// nothing but have to be listed, or a strict reader would take them for unknown.
std::optional<DWORD> SdapFromString(std::wstring_view keyword)
{
    static constexpr CWord<DWORD> Keywords[] = {
        {1,   L"URGENT"       },
        {2,   L"NORMAL"       },
        {3,   L"TIMEAVAILABLE"},
        {0,   L"AUTH_ORDINARY"},
        {8,   L"AUTH_SOURCE"  },
        {12,  L"AUTH_MAXIMAL" },
        {0,   L"UNORDERED"    },
        {16,  L"ORDERED"      },
        {32,  L"DISORDERED"   },
        {48,  L"CLASSICAL"    },
        {0,   L"NONSCHEDULED" },
        {128, L"SCHEDULED"    },
    };
    return FindValue(Keywords, keyword);
}

// NORESIDUAL yields an optional that holds 0, so callers have to test the optional itself and not
// its number.
std::optional<DWORD> ResidualActivityFromString(std::wstring_view keyword)
{
    static constexpr CWord<DWORD> Keywords[] = {
        {0, L"NORESIDUAL"},
        {1, L"RESIDUAL"  },
    };
    return FindValue(Keywords, keyword);
}

// The role fills the upper four bits, the type the bits worth 2 and 4, and BYPASS the lowest one.
// QUB+SERVER gives 0x32, and BNU+PUBLISHER+BYPASS gives 0x67. Two roles at once would add up to a
// different code.
std::optional<DWORD> ArTypeAndRoleFromString(std::wstring_view keyword)
{
    static constexpr CWord<DWORD> Keywords[] = {
        {0x90, L"INITIATOR" },
        {0x10, L"RESPONDER" },
        {0xA0, L"CLIENT"    },
        {0x30, L"SERVER"    },
        {0x40, L"SOURCE"    },
        {0x50, L"SINK"      },
        {0x60, L"PUBLISHER" },
        {0x70, L"SUBSCRIBER"},
        {2,    L"QUB"       },
        {4,    L"QUU"       },
        {6,    L"BNU"       },
        {1,    L"BYPASS"    },
        {0,    L"NOBYPASS"  },
    };
    return FindValue(Keywords, keyword);
}

// The bits reach up to 0x1000, so a reader needs a Number wider than the default BYTE:
// Class2Client+Class3Client is 0x0410, of which a byte would keep only 0x10.
std::optional<DWORD> CommSubClassFromString(std::wstring_view keyword)
{
    static constexpr CWord<DWORD> Keywords[] = {
        {0x0001, L"Class2Publisher"    },
        {0x0002, L"Class2Subscriber"   },
        {0x0004, L"Class2Source"       },
        {0x0008, L"Class2Sink"         },
        {0x0010, L"Class2Client"       },
        {0x0020, L"Class2Server"       },
        {0x0040, L"Class2LinkMaster"   },
        {0x0080, L"Class2TimePublisher"},
        {0x0100, L"Class3Publisher"    },
        {0x0200, L"Class3Subscriber"   },
        {0x0400, L"Class3Client"       },
        {0x0800, L"Class3LinkMaster"   },
        {0x1000, L"Class3TimePublisher"},
    };
    return FindValue(Keywords, keyword);
}

// Class34 and Class35 lie above the lowest byte, so this too needs at least a WORD:
// Class31+Class34 is 0x0120.
std::optional<DWORD> CommClassFromString(std::wstring_view keyword)
{
    static constexpr CWord<DWORD> Keywords[] = {
        {0x0001, L"Class11"},
        {0x0002, L"Class21"},
        {0x0004, L"Class22"},
        {0x0008, L"Class23"},
        {0x0010, L"Class24"},
        {0x0020, L"Class31"},
        {0x0040, L"Class32"},
        {0x0080, L"Class33"},
        {0x0100, L"Class34"},
        {0x0200, L"Class35"},
    };
    return FindValue(Keywords, keyword);
}

// Two exclusive states, of which BUS_POWERED equals the 0 that a value has when the file says
// nothing.
std::optional<DWORD> PowerModeFromString(std::wstring_view keyword)
{
    static constexpr CWord<DWORD> Keywords[] = {
        {0, L"BUS_POWERED" },
        {1, L"SELF_POWERED"},
    };
    return FindValue(Keywords, keyword);
}

// HALF_DUPLEX is likewise the same number as a value that was never set.
std::optional<DWORD> InterfaceModeFromString(std::wstring_view keyword)
{
    static constexpr CWord<DWORD> Keywords[] = {
        {0, L"HALF_DUPLEX"},
        {1, L"FULL_DUPLEX"},
    };
    return FindValue(Keywords, keyword);
}

// Exclusive numbers that start at 1, so 0 remains distinct from each class. They must not be
// added: BASIC+LINKMASTER would read as BRIDGE.
std::optional<DWORD> DeviceClassFromString(std::wstring_view keyword)
{
    static constexpr CWord<DWORD> Keywords[] = {
        {1, L"BASIC"     },
        {2, L"LINKMASTER"},
        {3, L"BRIDGE"    },
    };
    return FindValue(Keywords, keyword);
}

// Five separate bits; all of them together give 0x1F.
std::optional<DWORD> AgentFunctionsFromString(std::wstring_view keyword)
{
    static constexpr CWord<DWORD> Keywords[] = {
        {0x10, L"LAS_SCHEDULES_SUPPORTED"          },
        {0x08, L"LAS_SCHEDULE_UPLOADABLE"          },
        {0x04, L"INDIVIDUAL_VCR_ENTRY_DOWNLOADABLE"},
        {0x02, L"LAS_SCHEDULE_DOWNLOADABLE"        },
        {0x01, L"VCR_LIST_DOWNLOADABLE"            },
    };
    return FindValue(Keywords, keyword);
}

// ALL_FMS is the sum of the single bits from GEN_DOWNLOAD up to GET_OD and leaves out
// NFO_REPORT_ON_CHANGE, which may be added to it for 0xFFFFFFC0. Any other feature added to
// ALL_FMS would count a bit twice and overflow the DWORD.
std::optional<DWORD> FmsFeaturesFromString(std::wstring_view keyword)
{
    static constexpr CWord<DWORD> Keywords[] = {
        {0,          L"NONE"                },
        {0x80000000, L"GET_OD"              },
        {0x40000000, L"STATUS"              },
        {0x20000000, L"PUT_OD"              },
        {0x10000000, L"DOWNLOAD"            },
        {0x08000000, L"UPLOAD"              },
        {0x04000000, L"REQUEST_DOWN"        },
        {0x02000000, L"REQUEST_UP"          },
        {0x01000000, L"CREATE_PI"           },
        {0x00800000, L"START"               },
        {0x00400000, L"KILL"                },
        {0x00200000, L"READ"                },
        {0x00100000, L"WRITE"               },
        {0x00080000, L"READ_W_TYPE"         },
        {0x00040000, L"WRITE_W_TYPE"        },
        {0x00020000, L"PHY_READ"            },
        {0x00010000, L"PHY_WRITE"           },
        {0x00008000, L"INFO_REPORT"         },
        {0x00004000, L"INF_REP_W_TYPE"      },
        {0x00002000, L"VAR_LIST"            },
        {0x00001000, L"EVENT"               },
        {0x00000800, L"EVENT_W_TYPE"        },
        {0x00000400, L"ACK_EVENT"           },
        {0x00000200, L"ALTER_EVENT"         },
        {0x00000100, L"ADDR_W_NAME"         },
        {0x00000080, L"GEN_DOWNLOAD"        },
        {0x00000040, L"NFO_REPORT_ON_CHANGE"},
        {0xFFFFFF80, L"ALL_FMS"             },
    };
    return FindValue(Keywords, keyword);
}

// The S words are the R words shifted up by four bits, so S_ORDERED+R_ORDERED gives 0x22. All
// eight together just fill a byte.
std::optional<DWORD> DlcepDeliveryFeaturesFromString(std::wstring_view keyword)
{
    static constexpr CWord<DWORD> Keywords[] = {
        {0x80, L"S_CLASSICAL" },
        {0x40, L"S_DISORDERED"},
        {0x20, L"S_ORDERED"   },
        {0x10, L"S_UNORDERED" },
        {0x08, L"R_CLASSICAL" },
        {0x04, L"R_DISORDERED"},
        {0x02, L"R_ORDERED"   },
        {0x01, L"R_UNORDERED" },
    };
    return FindValue(Keywords, keyword);
}

// Here one keyword names type and role together, and each has its own bit, so several can be
// combined: QUB_CLIENT+BNU_PUBLISHER gives 0x02002000. The result needs the full DWORD.
std::optional<DWORD> ArTypesAndRolesFromString(std::wstring_view keyword)
{
    static constexpr CWord<DWORD> Keywords[] = {
        {0x04000000, L"QUB_SERVER"    },
        {0x02000000, L"QUB_CLIENT"    },
        {0x01000000, L"QUB_PEER"      },
        {0x00100000, L"QUU_SINK"      },
        {0x00080000, L"QUU_SOURCE"    },
        {0x00004000, L"BNU_SUBSCRIBER"},
        {0x00002000, L"BNU_PUBLISHER" },
    };
    return FindValue(Keywords, keyword);
}

// Points to a literal, which lives as long as the program and must not be freed.
const wchar_t* FreeAddressText()
{
    return L"FREE";
}

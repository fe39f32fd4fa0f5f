#include "DeviceModel/capabilities/NetworkManagement.h"

#include "DeviceModel/capabilities/CffKeywords.h"
#include "DeviceModel/capabilities/StringUtilitiesTmp.h"
#include "framework/foundation/StringUtilities.h"

namespace
{
bool HasValue(std::wstring_view line, std::wstring_view text)
{
    return line.substr(line.find(L'=') + 1) == text;
}

bool ReadStatistics(std::wstring_view line, CffValue& value)
{
    if (!HasValue(line, L"FALSE")) return ReadUInt8(line, value);
    value.number = 0;
    return true;
}

bool ReadAddress(std::wstring_view line, CffValue& value)
{
    if (!HasValue(line, FreeAddressText())) return ReadUInt32(line, value);
    value.number = 0;
    return true;
}

bool ReadResidualActivity(std::wstring_view line, CffValue& value)
{
    std::wstring_view key, text;
    if (!CStringHelper::SplitAt(line, L"=", key, text)) return false;

    const bool isSupported = CStringUtilitiesTmp::Contains(text, L"TRUE");
    if (!isSupported && !CStringUtilitiesTmp::Contains(text, L"NONE") &&
        !CStringUtilitiesTmp::Contains(text, L"FALSE"))
        return ReadKeywordsOrNumber<ResidualActivityFromString>(line, value);
    value.number = isSupported;
    return true;
}

bool ReadDataRates(std::wstring_view line, CffValue& value)
{
    std::wstring_view key, text;
    if (!CStringHelper::SplitAt(line, L"=", key, text)) return false;

    const std::wstring digits = CStringUtilitiesTmp::ToUpper(CStringUtilitiesTmp::Trim(text));
    const bool hasPrefix = CStringUtilitiesTmp::BeginsWith(digits, L"0X");
    value.text = ToBstr(hasPrefix ? CStringUtilitiesTmp::ReplaceFirst(digits, L"0X", L"") : digits);
    return true;
}

constexpr auto ReadArTypesAndRoles =
    ReadKeywordsOrNumber<ArTypesAndRolesFromString, DWORD, CStringHelper::GetUInt32>;

constexpr CffKey OdDirectoryKeys[] = {
    {L"DirectoryRevisionNumber",                     ReadUInt16},
    {L"NumberOfDirectoryObjects",                    ReadUInt16},
    {L"TotalNumberOfDirectoryEntries",               ReadUInt16},
    {L"DirectoryIndexOfFirstCompositeListReference", ReadUInt16},
    {L"NumberOfCompositeListReferences",             ReadUInt16},
    {L"StackMgtOdIndex",                             ReadUInt16},
    {L"NumberOfObjectsInStackManagement",            ReadUInt16},
    {L"VcrListOdIndex",                              ReadUInt16},
    {L"NumberOfObjectsInVcrList",                    ReadUInt16},
    {L"DlmeBasicOdIndex",                            ReadUInt16},
    {L"NumberOfObjectsInDllBasic",                   ReadUInt16},
    {L"DlmeLinkMasterOdIndex",                       ReadUInt16},
    {L"NumberOfObjectsInDllLme",                     ReadUInt16},
    {L"LinkScheduleListOdIndex",                     ReadUInt16},
    {L"NumberOfObjectsInDllLinkSchedule",            ReadUInt16},
    {L"DlmeBridgeOdIndex",                           ReadUInt16},
    {L"NumberOfObjectsInDllBridge",                  ReadUInt16},
    {L"PlmeBasicOdIndex",                            ReadUInt16},
    {L"NumberOfObjectsInPhyLme",                     ReadUInt16},
    {L"ListOfMmeReferences",                         ReadUInt16},
    {L"NumberOfMmeComposites",                       ReadUInt16},
};

constexpr CffKey RestrictionKeys[] = {
    {L"MaximumResponseDelaySlotTime",       ReadUInt16                                           },
    {L"MinimumInterPduDelay",               ReadUInt16                                           },
    {L"SlotTime",                           ReadUInt16                                           },
    {L"FasArTypesAndRolesSupported",        ReadArTypesAndRoles                                  },
    {L"MaxDlsapAddressSupported",           ReadUInt16                                           },
    {L"MaxDlcepAddressSupported",           ReadUInt16                                           },
    {L"DlcepDeliveryFeaturesSupported",     ReadKeywordsOrNumber<DlcepDeliveryFeaturesFromString>},
    {L"VersionOfNmSpecSupported",           ReadUInt16                                           },
    {L"AgentFunctionsSupported",            ReadKeywordsOrNumber<AgentFunctionsFromString>       },
    {L"FmsFeaturesSupported",               ReadFmsFeatures                                      },
    {L"Version",                            ReadUInt8                                            },
    {L"BasicStatisticsSupportedFlag",       ReadFlag                                             },
    {L"DlDeviceConformance",                ReadUInt32                                           },
    {L"DlOperatFunctionalClass",            ReadKeywordsOrNumber<DeviceClassFromString>          },
    {L"MaxEntries",                         ReadUInt8                                            },
    {L"NumPermanentEntries",                ReadUInt8                                            },
    {L"DynamicsSupportedFlag",              ReadFlag                                             },
    {L"StatisticsSupported",                ReadStatistics                                       },
    {L"MaximumNumberOfClientVcrs",          ReadUInt8                                            },
    {L"MaximumNumberOfServerVcrs",          ReadUInt8                                            },
    {L"MaximumNumberOfSourceVcrs",          ReadUInt8                                            },
    {L"MaximumNumberOfSinkVcrs",            ReadUInt8                                            },
    {L"MaximumNumberOfSubscriberVcrs",      ReadUInt8                                            },
    {L"MaximumNumberOfPublisherVcrs",       ReadUInt8                                            },
    {L"MaximumSchedulingOverhead",          ReadUInt8                                            },
    {L"DlmeLinkMasterCapabilitiesVariable", ReadUInt8                                            },
    {L"NumOfElementsPerSequence",           ReadUInt16                                           },
    {L"NumOfSchedules",                     ReadUInt16                                           },
    {L"NumOfSubSchedulesPerSchedule",       ReadUInt16                                           },
    {L"NumOfSequencesPerSubSchedule",       ReadUInt16                                           },
    {L"MaximumSingleLasScheduleSize",       ReadUInt16                                           },
    {L"PowerRequired",                      ReadUInt16                                           },
    {L"ChannelStatisticsSupported",         ReadStatistics                                       },
    {L"MediumAndDataRatesSupported",        ReadDataRates                                        },
    {L"IecVersion",                         ReadUInt16                                           },
    {L"NumberOfChannels",                   ReadUInt8                                            },
    {L"PowerMode",                          ReadKeywordsOrNumber<PowerModeFromString>            },
    {L"InterfaceMode",                      ReadKeywordsOrNumber<InterfaceModeFromString>        },
};

constexpr CffKey PartnerKeys[] = {
    {L"FmsMaxOutstandingServicesCalling", ReadUInt8 },
    {L"FmsMaxOutstandingServicesCalled",  ReadUInt8 },
    {L"FasDllMaxDlsduSize",               ReadUInt16},
};

constexpr CffKey VcrUsageKeys[] = {
    {L"FasArTypeAndRole",                   ReadKeywordsOrNumber<ArTypeAndRoleFromString>  },
    {L"FasDllLocalAddr",                    ReadAddress                                    },
    {L"FasDllConfiguredRemoteAddr",         ReadAddress                                    },
    {L"FasDllSDAP",                         ReadKeywordsOrNumber<SdapFromString>           },
    {L"FasDllResidualActivitySupported",    ReadResidualActivity                           },
    {L"FasDllTimelinessClass",              ReadKeywordsOrNumber<TimelinessClassFromString>},
    {L"FmsFeaturesSupported",               ReadFmsFeatures                                },
    {L"FmsMaxOutstandingServicesCalling",   ReadUInt8                                      },
    {L"FmsMaxOutstandingServicesCalled",    ReadUInt8                                      },
    {L"FasDllMaxDlsduSize",                 ReadUInt16                                     },
    {L"FmsVfdId",                           ReadUInt32                                     },
    {L"FasDllPublisherTimeWindowSize",      ReadUInt16                                     },
    {L"FasDllPublisherSynchronizingDlcep",  ReadUInt32                                     },
    {L"FasDllSubscriberTimeWindowSize",     ReadUInt16                                     },
    {L"FasDllSubscriberSynchronizingDlcep", ReadUInt32                                     },
    {L"FasDllMaxConfirmDelayOnConnect",     ReadUInt16                                     },
    {L"FasDllMaxConfirmDelayOnData",        ReadUInt16                                     },
};
}  // namespace

CNmOdDirectory::CNmOdDirectory() : CCffSection(L"[NM OD Directory]", OdDirectoryKeys) {}

CNmRestrictions::CNmRestrictions() : CCffSection(L"[NM Restrictions]", RestrictionKeys, BadValues::AreSkipped)
{
}

CClientRestrictions::CClientRestrictions() : CCffSection(L"[Client Restrictions]", PartnerKeys) {}

CServerRestrictions::CServerRestrictions() : CCffSection(L"[Server Restrictions]", PartnerKeys) {}

CNmVcrUsage::CNmVcrUsage() : CNumberedCffSection(VcrUsageKeys) {}

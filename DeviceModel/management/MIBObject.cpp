#include "DeviceModel/management/MIBObject.h"

#include <algorithm>
#include <iterator>

#include "DeviceModel/parameters/FFValueArray.h"
#include "DeviceModel/parameters/ParameterFactory.h"
#include "DeviceModel/parameters/VirtualMemory.h"
#include "framework/foundation/BaseException.h"
#include "framework/foundation/StringUtilities.h"
#include "framework/foundation/TextFormatter.h"

namespace
{
using enum MIBObjectId;

constexpr ParameterData UInt8{.type = EUInt8};
constexpr ParameterData UInt16{.type = EUInt16};
constexpr ParameterData UInt32{.type = EUInt32};
constexpr ParameterData Int16{.type = EInt16};
constexpr ParameterData Boolean{.type = EBoolean};
constexpr ParameterData TimeValue{.type = EFFTimeValue};
constexpr CNumericRange OffOrOn{0, 1};
constexpr ParameterData ZeroOrOne{.type = EUInt8, .range = OffOrOn};

consteval ParameterData Octets(DWORD count)
{
    return {.type = EOctetString, .length = count};
}

consteval ParameterData Bits(DWORD count)
{
    return {.type = EBitString, .length = count};
}

consteval ParameterData Visible(DWORD characters)
{
    return {.type = EFFVisible, .length = characters};
}

// The item that tells the type of the elements stands before the array.
consteval ParameterData ArrayOf(ParameterID elementType, DWORD count)
{
    return {.type = EFFValueArray, .length = count, .elementTypeId = elementType};
}

struct MIBItem
{
    consteval MIBItem(MIBObjectId object, ParameterID id, CLiteral field, const ParameterData& type)
        : object(object), id(id), field(field), data(type)
    {
        if (object == StackCapabilities) data.name = field;  // the name lookup knows no others
    }

    MIBObjectId object;
    ParameterID id;  // a plain number: these items have a store of their own
    CLiteral field;
    ParameterData data;
};

// The rows of an object stand in the order of its octets on the bus.
// clang-format off
constexpr MIBItem Items[] = {
    {StackCapabilities,                  1,   L"FasArTypeAndRoleSupported",                     Octets(8)      },
    {StackCapabilities,                  2,   L"MaxDlsapAddressesSupported",                    UInt16         },
    {StackCapabilities,                  3,   L"MaxDlcepAddressesSupported",                    UInt16         },
    {StackCapabilities,                  4,   L"DlcepDeliveryFeaturesSupported",                UInt8          },
    {StackCapabilities,                  5,   L"VersionOfNmSpecSupported",                      UInt16         },
    {StackCapabilities,                  6,   L"AgentFunctionsSupported",                       UInt16         },
    {StackCapabilities,                  7,   L"FmsFeaturesSupported",                          Bits(8)        },
    {VcrListControlVariable,             66,  L"ListControl",                                   ZeroOrOne      },
    {VcrListCharacteristics,             18,  L"Version",                                       UInt32         },
    {VcrListCharacteristics,             19,  L"MaxEntries",                                    UInt16         },
    {VcrListCharacteristics,             20,  L"NumPermanentEntries",                           UInt16         },
    {VcrListCharacteristics,             21,  L"NumCurrentlyConfigured",                        UInt16         },
    {VcrListCharacteristics,             22,  L"FirstUnconfiguredEntry",                        UInt16         },
    {VcrListCharacteristics,             23,  L"DynamicsSupportedFlag",                         Boolean        },
    {VcrListCharacteristics,             24,  L"StatisticsSupported",                           Octets(1)      },
    {VcrListCharacteristics,             25,  L"NumOfStatisticsEntries",                        UInt16         },
    {VcrStaticEntry,                     135, L"FasArTypeAndRole",                              Octets(1)      },
    {VcrStaticEntry,                     136, L"FasDllLocalAddr",                               UInt32         },
    {VcrStaticEntry,                     137, L"FasDllConfiguredRemoteAddr",                    UInt32         },
    {VcrStaticEntry,                     138, L"FasDllSDAP",                                    UInt8          },
    {VcrStaticEntry,                     139, L"FasDllMaxConfirmDelayOnConnect",                UInt16         },
    {VcrStaticEntry,                     140, L"FasDllMaxConfirmDelayOnData",                   UInt16         },
    {VcrStaticEntry,                     141, L"FasDllMaxDlsduSize",                            UInt16         },
    {VcrStaticEntry,                     142, L"FasDllResidualActivitySupported",               Boolean        },
    {VcrStaticEntry,                     143, L"FasDllTimelinessClass",                         Octets(2)      },
    {VcrStaticEntry,                     144, L"FasDllPublisherTimeWindowSize",                 UInt16         },
    {VcrStaticEntry,                     145, L"FasDllPublisherSynchronizingDlcep",             UInt32         },
    {VcrStaticEntry,                     146, L"FasDllSubscriberTimeWindowSize",                UInt16         },
    {VcrStaticEntry,                     147, L"FasDllSubscriberSynchronizingDlcep",            UInt32         },
    {VcrStaticEntry,                     148, L"FmsVfdId",                                      UInt32         },
    {VcrStaticEntry,                     149, L"FmsMaxOutstandingServicesCalling",              UInt8          },
    {VcrStaticEntry,                     150, L"FmsMaxOutstandingServicesCalled",               UInt8          },
    {VcrStaticEntry,                     151, L"FmsFeaturesSupported",                          Bits(64)       },
    {VcrDynamicEntry,                    152, L"FmsState",                                      UInt8          },
    {VcrDynamicEntry,                    153, L"FmsActualMaxOutstandingServicesCalling",        UInt8          },
    {VcrDynamicEntry,                    154, L"FmsActualMaxOutstandingServicesCalled",         UInt8          },
    {VcrDynamicEntry,                    155, L"FmsOutstandingServicesCounterCalling",          UInt8          },
    {VcrDynamicEntry,                    156, L"FmsOutstandingServicesCounterCalled",           UInt8          },
    {VcrDynamicEntry,                    157, L"FasState",                                      UInt8          },
    {VcrDynamicEntry,                    158, L"FasDllActualRemoteAddress",                     UInt32         },
    {VcrDynamicEntry,                    159, L"FasDllMaxSendingQueueDepth",                    UInt8          },
    {VcrDynamicEntry,                    160, L"FasDllMaxReceivingQueueDepth",                  UInt8          },
    {VcrStatisticsEntry,                 161, L"VcrStaticEntryOdIndex",                         UInt16         },
    {VcrStatisticsEntry,                 162, L"ClearVcrStatistics",                            Boolean        },
    {VcrStatisticsEntry,                 163, L"FasNumOfAbortsCtr",                             UInt16         },
    {VcrStatisticsEntry,                 164, L"FasLocallyGeneratedLastAborted",                Boolean        },
    {VcrStatisticsEntry,                 165, L"FasReasonLastAborted",                          UInt16         },
    {VcrStatisticsEntry,                 166, L"DllNumOfDtPdusSent",                            UInt16         },
    {VcrStatisticsEntry,                 167, L"DllNumOfDtPdusReceived",                        UInt16         },
    {VcrStatisticsEntry,                 168, L"DllNumOfDlDataTransferTimeoutFailures",         UInt16         },
    {VcrStatisticsEntry,                 169, L"DllNumOfRcvrQuFullDlDataFailures",              UInt16         },
    {DlmeBasicCharacteristics,           67,  L"Version",                                       UInt8          },
    {DlmeBasicCharacteristics,           68,  L"BasicStatisticsSupportedFlag",                  Boolean        },
    {DlmeBasicCharacteristics,           69,  L"DlOperatFunctionalClass",                       UInt8          },
    {DlmeBasicCharacteristics,           70,  L"DlDeviceConformance",                           Octets(8)      },
    {DlmeBasicInfo,                      8,   L"SlotTime",                                      UInt16         },
    {DlmeBasicInfo,                      9,   L"PerDlpduPhlOverhead",                           UInt8          },
    {DlmeBasicInfo,                      10,  L"MaxResponseDelay",                              UInt8          },
    {DlmeBasicInfo,                      11,  L"ThisNode",                                      UInt8          },
    {DlmeBasicInfo,                      12,  L"ThisLink",                                      UInt16         },
    {DlmeBasicInfo,                      13,  L"MinInterPduDelay",                              UInt8          },
    {DlmeBasicInfo,                      14,  L"TimeSyncClass",                                 UInt8          },
    {DlmeBasicInfo,                      15,  L"PreambleExtension",                             UInt8          },
    {DlmeBasicInfo,                      16,  L"PostTransGapExtension",                         UInt8          },
    {DlmeBasicInfo,                      17,  L"MaxInterChanSignalSkew",                        UInt8          },
    {DlmeBasicStatistics,                71,  L"NumOfDlpduTransmitted",                         UInt32         },
    {DlmeBasicStatistics,                72,  L"NumOfGoodDlpduReceived",                        UInt32         },
    {DlmeBasicStatistics,                73,  L"NumOfPartialReceivedDlpdu",                     UInt32         },
    {DlmeBasicStatistics,                74,  L"NumOfFcsFailures",                              UInt32         },
    {DlmeBasicStatistics,                75,  L"NumOfNodeTimeOffsetDiscontinuousChanges",       UInt32         },
    {DlmeLinkMasterCapabilitiesVariable, 76,  L"DlmeLinkMasterCapabilities",                    Octets(2)      },
    {PrimaryLinkMasterFlagVariable,      105, L"PrimaryLinkMasterFlag",                         Boolean        },
    {LiveListStatusArray,                120, L"LiveListStatusArray",                           Octets(64)     },
    {MaxTokenHoldTime,                   121, L"TokenHoldTimeElement",                          Octets(128)    },
    {MaxTokenHoldTime,                   122, L"MaxTokenHoldTime",                              ArrayOf(121, 8)},
    {BootOperatFunctionalClass,          123, L"BootOperatFunctionalClass",                     UInt8          },
    {DlmeLinkMasterInfo,                 77,  L"MaxSchedulingOverhead",                         UInt8          },
    {DlmeLinkMasterInfo,                 78,  L"DefMinTokenDelegTime",                          UInt16         },
    {DlmeLinkMasterInfo,                 79,  L"DefTokenHoldTime",                              UInt16         },
    {DlmeLinkMasterInfo,                 80,  L"TargetTokenRotTime",                            UInt16         },
    {DlmeLinkMasterInfo,                 81,  L"LinkMaintTokHoldTime",                          UInt16         },
    {DlmeLinkMasterInfo,                 82,  L"TimeDistributionPeriod",                        UInt32         },
    {DlmeLinkMasterInfo,                 83,  L"MaximumInactivityToClaimLasDelay",              UInt16         },
    {DlmeLinkMasterInfo,                 84,  L"LasDatabaseStatusSpduDistributionPeriod",       UInt16         },
    {DlmeLinkSettings,                   124, L"SlotTime",                                      UInt16         },
    {DlmeLinkSettings,                   125, L"PerDlpduPhlOverhead",                           UInt8          },
    {DlmeLinkSettings,                   126, L"MaxResponseDelay",                              UInt8          },
    {DlmeLinkSettings,                   127, L"FirstUnpolledNodeId",                           UInt8          },
    {DlmeLinkSettings,                   128, L"ThisLink",                                      UInt16         },
    {DlmeLinkSettings,                   129, L"MinInterPduDelay",                              UInt8          },
    {DlmeLinkSettings,                   130, L"NumConsecUnpolledNodeId",                       UInt8          },
    {DlmeLinkSettings,                   131, L"PreambleExtension",                             UInt8          },
    {DlmeLinkSettings,                   132, L"PostTransGapExtension",                         UInt8          },
    {DlmeLinkSettings,                   133, L"MaxInterChanSignalSkew",                        UInt8          },
    {DlmeLinkSettings,                   134, L"TimeSyncClass",                                 UInt8          },
    {DlmeLinkMasterStatistics,           104, L"NumLasRoleDelegOrClaimOrDelegTokenHoldTimeout", UInt16         },
    {LastValues,                         96,  L"FrameControlOctetN",                            Octets(2)      },
    {LastValues,                         97,  L"AddressSubfieldsN",                             Octets(16)     },
    {LastValues,                         98,  L"FrameControlOctetNminus1",                      Octets(2)      },
    {LastValues,                         99,  L"AddressSubfieldsNminus1",                       Octets(16)     },
    {LastValues,                         100, L"FrameControlOctetNminus2",                      Octets(2)      },
    {LastValues,                         101, L"AddressSubfieldsNminus2",                       Octets(16)     },
    {LastValues,                         102, L"FrameControlOctetNminus3",                      Octets(2)      },
    {LastValues,                         103, L"AddressSubfieldsNminus3",                       Octets(16)     },
    {LinkScheduleActivation,             170, L"LinkScheduleActivation",                        UInt16         },
    {LinkScheduleListCharacteristics,    171, L"NumOfSchedules",                                UInt8          },
    {LinkScheduleListCharacteristics,    172, L"NumOfSubSchedulesPerSchedule",                  UInt8          },
    {LinkScheduleListCharacteristics,    173, L"ActiveScheduleVersion",                         UInt16         },
    {LinkScheduleListCharacteristics,    174, L"ActiveScheduleOdIndex",                         UInt16         },
    {LinkScheduleListCharacteristics,    175, L"ActiveScheduleStartingTime",                    TimeValue      },
    {ScheduleDescriptor,                 176, L"Version",                                       UInt16         },
    {ScheduleDescriptor,                 177, L"MacrocycleDuration",                            UInt32         },
    {ScheduleDescriptor,                 178, L"TimeResolution",                                UInt16         },
    {ChannelStates,                      111, L"ChannelState",                                  UInt8          },
    {ChannelStates,                      112, L"ChannelStates",                                 ArrayOf(111, 8)},
    {PlmeBasicInfo,                      113, L"InterfaceMode",                                 UInt8          },
    {PlmeBasicInfo,                      114, L"LoopBackMode",                                  UInt8          },
    {PlmeBasicInfo,                      115, L"XmitEnabled",                                   UInt8          },
    {PlmeBasicInfo,                      116, L"RcvEnabled",                                    UInt8          },
    {PlmeBasicInfo,                      117, L"PreferredReceiveChannel",                       UInt8          },
    {PlmeBasicInfo,                      118, L"MediaTypeSelected",                             UInt8          },
    {PlmeBasicInfo,                      119, L"ReceiveSelect",                                 UInt8          },
    {PlmeBasicCharacteristics,           106, L"ChannelStatisticsSupported",                    Octets(2)      },
    {PlmeBasicCharacteristics,           107, L"MediumAndDataRatesSupported",                   Octets(16)     },
    {PlmeBasicCharacteristics,           108, L"IecVersion",                                    UInt16         },
    {PlmeBasicCharacteristics,           109, L"NumOfChannels",                                 UInt8          },
    {PlmeBasicCharacteristics,           110, L"PowerMode",                                     UInt8          },
    {MmeWireStatistics,                  179, L"ChannelNumber",                                 UInt8          },
    {MmeWireStatistics,                  180, L"TotalGoodMsgsSent",                             UInt32         },
    {MmeWireStatistics,                  181, L"TotalGoodMsgsRcvd",                             UInt32         },
    {MmeWireStatistics,                  182, L"NumOfJabberFaults",                             UInt16         },
    {MmeWireStatistics,                  183, L"NumOfInternAndJabberFaults",                    UInt16         },
    {MmeWireStatistics,                  184, L"NumEndActivityBeforeEndData",                   UInt16         },
    {CurrentTime,                        185, L"CurrentTime",                                   TimeValue      },
    {TimeLastReceived,                   186, L"TimeLastReceived",                              TimeValue      },
    {DeviceId,                           187, L"DeviceId",                                      Visible(32)    },
    {PdTag,                              188, L"PdTag",                                         Visible(32)    },
    {FbStartEntry,                       189, L"StartTimeOffset",                               UInt32         },
    {FbStartEntry,                       190, L"FbObjectIndex",                                 UInt16         },
    {FbStartEntry,                       191, L"VfdRef",                                        UInt32         },
    {ODObjectDescription,                26,  L"Index",                                         UInt16         },
    {ODObjectDescription,                27,  L"ObjectCode",                                    UInt16         },
    {ODObjectDescription,                28,  L"RomRamFlag",                                    Boolean        },
    {ODObjectDescription,                29,  L"NameLength",                                    UInt8          },
    {ODObjectDescription,                30,  L"AccessProtection",                              Boolean        },
    {ODObjectDescription,                31,  L"VersionOd",                                     Int16          },
    {ODObjectDescription,                32,  L"LocalAddressOdOdes",                            UInt32         },
    {ODObjectDescription,                33,  L"StOdLength",                                    UInt16         },
    {ODObjectDescription,                34,  L"LocalAddressStOd",                              UInt32         },
    {ODObjectDescription,                35,  L"FirstIndexSOd",                                 UInt16         },
    {ODObjectDescription,                36,  L"SOdLength",                                     Int16          },
    {ODObjectDescription,                37,  L"LocalAddressSOd",                               UInt32         },
    {ODObjectDescription,                38,  L"FirstIndexDvOd",                                UInt16         },
    {ODObjectDescription,                39,  L"DvOdLength",                                    Int16          },
    {ODObjectDescription,                40,  L"LocalAddressDvOd",                              UInt32         },
    {ODObjectDescription,                41,  L"FirstIndexDpOd",                                UInt16         },
    {ODObjectDescription,                42,  L"DpOdLength",                                    Int16          },
    {ODObjectDescription,                43,  L"LocalAddressDpOd",                              UInt32         },
    {NMAObjectDirectory,                 44,  L"",                                              UInt16         },
    {NMAObjectDirectory,                 45,  L"",                                              UInt16         },
    {NMAObjectDirectory,                 46,  L"",                                              UInt16         },
    {NMAObjectDirectory,                 47,  L"",                                              UInt16         },
    {NMAObjectDirectory,                 48,  L"",                                              UInt16         },
    {NMAObjectDirectory,                 49,  L"",                                              UInt16         },
    {NMAObjectDirectory,                 50,  L"",                                              UInt16         },
    {NMAObjectDirectory,                 51,  L"",                                              UInt16         },
    {NMAObjectDirectory,                 52,  L"",                                              UInt16         },
    {NMAObjectDirectory,                 53,  L"",                                              UInt16         },
    {NMAObjectDirectory,                 54,  L"",                                              UInt16         },
    {NMAObjectDirectory,                 55,  L"",                                              UInt16         },
    {NMAObjectDirectory,                 56,  L"",                                              UInt16         },
    {NMAObjectDirectory,                 57,  L"",                                              UInt16         },
    {NMAObjectDirectory,                 58,  L"",                                              UInt16         },
    {NMAObjectDirectory,                 59,  L"",                                              UInt16         },
    {NMAObjectDirectory,                 60,  L"",                                              UInt16         },
    {NMAObjectDirectory,                 61,  L"",                                              UInt16         },
    {NMAObjectDirectory,                 62,  L"",                                              UInt16         },
    {NMAObjectDirectory,                 63,  L"",                                              UInt16         },
    {NMAObjectDirectory,                 64,  L"",                                              UInt16         },
    {NMAObjectDirectory,                 65,  L"",                                              UInt16         },
};
// clang-format on
static_assert(std::size(Items) == 180);
}  // namespace

std::vector<ParameterID> GetReadItems(MIBObjectId object)
{
    std::vector<ParameterID> ids;
    for (const MIBItem& item : Items)
    {
        if (item.object != object) continue;
        std::erase(ids, item.data.elementTypeId);  // the type of an array's elements does not travel
        ids.push_back(item.id);
    }
    return ids;
}

CMIBObject::CMIBObject(MIBObjectId id, IVirtualMemory& store, CFFParameterFactory& factory)
    : m_id(id), m_store(store)
{
    for (const MIBItem& item : Items)
        if (item.object == id) factory.CreateParameter(item.id, &item.data);
}

_bstr_t CMIBObject::GetText(const wchar_t* field) const
{
    const CAutoLock lock(*m_store.GetLock());
    return GetItem(field).GetEngineeringValue();
}

_bstr_t CMIBObject::GetTimeAsHex(const wchar_t* field) const
{
    const CAutoLock lock(*m_store.GetLock());
    return FormatText(L"%016x", {GetItem(field).GetValueWrapper()->GetUInt64()});
}

_bstr_t CMIBObject::GetTimeAsDecimal(const wchar_t* field) const
{
    const CAutoLock lock(*m_store.GetLock());
    const _bstr_t withSign = GetItem(field).GetValueWrapper()->ToString();
    return ToBstr(ToView(withSign).substr(1));
}

void CMIBObject::SetArrayElement(const wchar_t* field, WORD index, std::span<const BYTE> octets)
{
    const CAutoLock lock(*m_store.GetLock());
    auto& array = dynamic_cast<CFFValueArray&>(GetItem(field));
    std::vector<BYTE> element(octets.begin(), octets.end());
    element.resize(array.GetElementSize());
    array.SetElement(index, element, L"");
}

CPrimitiveParameter& CMIBObject::GetItem(const wchar_t* field) const
{
    const auto isWanted = [&](const MIBItem& item)
    { return item.object == m_id && std::wstring_view(item.field.Get()) == field; };
    const MIBItem* const item = std::ranges::find_if(Items, isWanted);
    if (item == std::end(Items)) throw CBaseException("CMIBObject::GetItem", ErrorInvalidArgument, field);
    return *m_store.GetPrimitiveParameter(item->id);
}

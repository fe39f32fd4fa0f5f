/*
 * Constant tables that say which child elements a section of the bus information gets and how each
 * value is obtained and written. Nothing runs here: From and FromVfd name a getter, Read names a
 * method of CFFMIBCache and the getter for its result, and ReadRaw carries a number alone. The
 * prefixes fftypes and fdt are those that BusInfoDocument.cpp declares on the root element. Its
 * Settings selection and CBusInfoClaim::Commit look for some of these elements by name, so a name
 * changed here must be changed there too.
 */
#pragma once

#include "DeviceModel/management/BusInfoValues.h"

// The items of each section of the bus information, in the order in which they are written. A row names the
// element, its attribute, where the value comes from, and the form of its text.
namespace BusInfo
{
// clang-format off

// System management.

inline constexpr BusInfoItem SmSupportRows[] = {
    {L"fftypes:SmSupport", L"smSupport", From<&CSmCapabilities::GetSmSupport>, AsHex<4>},
};

// Each row carries its own number for ReadRaw, so moving a row does not change which value it
// gets. The numbers begin at 1 here, not at 0 as in SyncAndSchedulingRows. The HexAs forms, such
// as HexAsUInt32, are used in these tables only together with ReadRaw.
inline constexpr BusInfoItem SmTimerRows[] = {
    {L"T1", L"t1", ReadRaw<1>, HexAsUInt32},
    {L"T2", L"t2", ReadRaw<2>, HexAsUInt32},
    {L"T3", L"t3", ReadRaw<3>, HexAsUInt32},
};

// The numbers run from 0 to 5 and then go on with 7; the gap must stay, since a number and not the
// position selects the value. LocalTimeDiff is the one row with a signed form: the bits FFFFFFFF
// are -1 as a signed 32-bit value, but 4294967295 as an unsigned one. Settings names
// ApplicationClockSyncInterval and PrimaryApplicationTimePublisher, but neither CurrentTime nor
// TimeLastReceived, which differ from one reading to the next without anybody having set anything.
inline constexpr BusInfoItem SyncAndSchedulingRows[] = {
    {L"fftypes:CurrentTime",             L"timeValue",                       Read<0, &CFFMIBCache::ReadCurrentTime, &CFFCurrentTime::GetTimeValue>,           AsItIs     },
    {L"LocalTimeDiff",                   L"localTimeDiff",                   ReadRaw<1>,                                                                      HexAsInt32 },
    {L"ApplicationClockSyncInterval",    L"applicationClockSyncInterval",    ReadRaw<2>,                                                                      HexAsUInt8 },
    {L"TimeLastReceived",                L"timeLastReceived",                Read<3, &CFFMIBCache::ReadTimeLastReceived, &CFFTimeLastReceived::GetTimeValue>, PadEven    },
    {L"PrimaryApplicationTimePublisher", L"primaryApplicationTimePublisher", ReadRaw<4>,                                                                      HexAsUInt8 },
    {L"TimePublisherAddress",            L"timePublisherAddress",            ReadRaw<5>,                                                                      HexAsUInt8 },
    {L"fftypes:MacrocycleDuration",      L"macroCycleDuration",              ReadRaw<7>,                                                                      HexAsUInt32},
};

// Commit looks for devID at fftypes:DeviceId to decide whether a build that broke off may replace
// the document. If element or attribute were renamed only here, it would find no id and let a
// partial draft displace a whole one. DeviceId and OperationalPowerup are also in Settings; PdTag
// is not, so a new tag alone is no new setting for HasNewSettings.
inline constexpr BusInfoItem AddressAssignmentRows[] = {
    {L"fftypes:DeviceId",           L"devID",              Read<0, &CFFMIBCache::ReadDeviceId, &CFFDeviceId::GetDeviceId>, AsItIs   },
    {L"fftypes:PdTag",              L"fdt:tag",            Read<1, &CFFMIBCache::ReadPdTag, &CFFPdTag::GetPdTag>,          AsItIs   },
    {L"fftypes:OperationalPowerup", L"operationalPowerup", ReadRaw<2>,                                                     HexAsFlag},
};

// These are the only rows that use FromVfd, and both take their value from a CSmVfd. The element
// fftypes:VfdRef appears again in FbStartEntryRows, filled there from CFFFbStartEntry; both rows
// have the form AsItIs, and should keep the same form if the two references are to be comparable
// as text.
inline constexpr BusInfoItem VfdRefEntryRows[] = {
    {L"fftypes:VfdRef", L"vfdRef", FromVfd<&CSmVfd::GetVfdRef>, AsItIs},
    {L"fftypes:VfdTag", L"vfdTag", FromVfd<&CSmVfd::GetVfdTag>, AsItIs},
};

// Settings selects this element as FbSchedule/Version, with its parent, because
// ListCharacteristicsRows, DlmeBasicCharacteristicsRows and ScheduleDescriptorRows have a Version
// too. A selection by the bare name would take in all of them. This is the only ReadRaw row whose
// form is not one of the HexAs forms.
inline constexpr BusInfoItem FbScheduleRows[] = {
    {L"Version", L"fftypes:versionNumber", ReadRaw<0>, PadEven},
};

// The prefixes of element and attribute are independent of each other: FbObjectIndex has none but
// its attribute is fdt:index, while fftypes:VfdRef has one and its attribute vfdRef has none. An
// element name with a colon also takes another way through CreateElement than one without, which
// inherits its parent's namespace.
inline constexpr BusInfoItem FbStartEntryRows[] = {
    {L"StartTimeOffset", L"startTimeOffset", From<&CFFFbStartEntry::GetStartTimeOffset>, AsItIs},
    {L"FbObjectIndex",   L"fdt:index",       From<&CFFFbStartEntry::GetFbObjectIndex>,   AsItIs},
    {L"fftypes:VfdRef",  L"vfdRef",          From<&CFFFbStartEntry::GetVfdRef>,          AsItIs},
};

// Network management.

inline constexpr BusInfoItem StackCapabilitiesRows[] = {
    {L"FasArTypesAndRolesSupported",    L"fasArTypesAndRolesSupported",    From<&CNmRestrictions::GetFasArTypesAndRolesSupported>,    AsHex<4>},
    {L"MaxDlsapAddressesSupported",     L"maxDlsapAddressesSupported",     From<&CNmRestrictions::GetMaxDlsapAddressesSupported>,     AsItIs  },
    {L"MaxDlcepAddressesSupported",     L"maxDlcepAddressesSupported",     From<&CNmRestrictions::GetMaxDlcepAddressesSupported>,     AsItIs  },
    {L"DlcepDeliveryFeaturesSupported", L"dlcepDeliveryFeaturesSupported", From<&CNmRestrictions::GetDlcepDeliveryFeaturesSupported>, AsItIs  },
    {L"VersionOfNmSpecSupported",       L"fftypes:versionNumber",          From<&CNmRestrictions::GetVersionOfNmSpecSupported>,       AsHex<2>},
    {L"AgentFunctionsSupported",        L"agentFunctionsSupported",        From<&CNmRestrictions::GetAgentFunctionsSupported>,        AsItIs  },
    {L"FmsFeaturesSupported",           L"fftypes:fmsFeaturesSupported",   FmsFeatures,                                               AsItIs  },
};

// A single row is still an array of BusInfoItem, so it has the same shape as the longer tables.
// ListControl is not named in Settings, unlike ListCharacteristics and ListOfVcrStaticEntries, so
// its value alone does not make HasNewSettings true.
inline constexpr BusInfoItem VcrListRows[] = {
    {L"ListControl", L"listControl", From<&CFFVcrListControlVariable::GetListControl>, AsItIs},
};

// The rows draw on two objects: MaxEntries, NumPermanentEntries, DynamicsSupportedFlag and
// StatisticsSupported come from CNmRestrictions, the other four from CFFVcrListCharacteristics.
// Settings selects an element ListCharacteristics with all that is below it. So when
// NumCurrentlyConfigured goes from 5 to 6, HasNewSettings gives true, even if every other row is
// the same.
inline constexpr BusInfoItem ListCharacteristicsRows[] = {
    {L"Version",                L"fftypes:versionNumber",  From<&CFFVcrListCharacteristics::GetVersion>,                PadEven},
    {L"MaxEntries",             L"maxEntries",             From<&CNmRestrictions::GetMaxEntries>,                       AsItIs },
    {L"NumPermanentEntries",    L"numPermanentEntries",    From<&CNmRestrictions::GetNumPermanentEntries>,              AsItIs },
    {L"NumCurrentlyConfigured", L"numCurrentlyConfigured", From<&CFFVcrListCharacteristics::GetNumCurrentlyConfigured>, AsItIs },
    {L"FirstUnconfiguredEntry", L"firstUnconfiguredEntry", From<&CFFVcrListCharacteristics::GetFirstUnconfiguredEntry>, AsItIs },
    {L"DynamicsSupportedFlag",  L"dynamicsSupportedFlag",  From<&CNmRestrictions::GetDynamicsSupportedFlag>,            AsItIs },
    {L"StatisticsSupported",    L"statisticsSupported",    From<&CNmRestrictions::GetStatisticsSupported>,              AsItIs },
    {L"NumOfStatisticsEntries", L"numOfStatisticsEntries", From<&CFFVcrListCharacteristics::GetNumOfStatisticsEntries>, AsItIs },
};

// Settings selects ListOfVcrStaticEntries as a whole, and HaveSameValues pairs its entries by
// place: two entries that change places count as new settings, although no value is new. Two rows
// have a form other than AsItIs: FasDllResidualActivitySupported is written with AsFlag and
// FmsFeaturesSupported with AsDigits. The latter element also occurs in StackCapabilitiesRows,
// where FmsFeatures supplies the value and the form is AsItIs, so the two rows cannot be
// exchanged.
inline constexpr BusInfoItem VcrStaticEntryRows[] = {
    {L"FasArTypeAndRole",                   L"fasArTypeAndRole",                   From<&CFFVcrStaticEntry::GetFasArTypeAndRole>,                   AsItIs  },
    {L"FasDllLocalAddr",                    L"fasDllLocalAddr",                    From<&CFFVcrStaticEntry::GetFasDllLocalAddr>,                    AsItIs  },
    {L"FasDllConfiguredRemoteAddr",         L"fasDllConfiguredRemoteAddr",         From<&CFFVcrStaticEntry::GetFasDllConfiguredRemoteAddr>,         AsItIs  },
    {L"FasDllSDAP",                         L"fasDllSDAP",                         From<&CFFVcrStaticEntry::GetFasDllSDAP>,                         AsItIs  },
    {L"FasDllMaxConfirmDelayOnConnect",     L"fasDllMaxConfirmDelayOnConnect",     From<&CFFVcrStaticEntry::GetFasDllMaxConfirmDelayOnConnect>,     AsItIs  },
    {L"FasDllMaxConfirmDelayOnData",        L"fasDllMaxConfirmDelayOnData",        From<&CFFVcrStaticEntry::GetFasDllMaxConfirmDelayOnData>,        AsItIs  },
    {L"FasDllMaxDlsduSize",                 L"fasDllMaxDlsduSize",                 From<&CFFVcrStaticEntry::GetFasDllMaxDlsduSize>,                 AsItIs  },
    {L"FasDllResidualActivitySupported",    L"fasDllResidualActivitySupported",    From<&CFFVcrStaticEntry::GetFasDllResidualActivitySupported>,    AsFlag  },
    {L"FasDllTimelinessClass",              L"fasDllTimelinessClass",              From<&CFFVcrStaticEntry::GetFasDllTimelinessClass>,              AsItIs  },
    {L"FasDllPublisherTimeWindowSize",      L"fasDllPublisherTimeWindowSize",      From<&CFFVcrStaticEntry::GetFasDllPublisherTimeWindowSize>,      AsItIs  },
    {L"FasDllPublisherSynchronizingDlcep",  L"fasDllPublisherSynchronizingDlcep",  From<&CFFVcrStaticEntry::GetFasDllPublisherSynchronizingDlcep>,  AsItIs  },
    {L"FasDllSubscriberTimeWindowSize",     L"fasDllSubscriberTimeWindowSize",     From<&CFFVcrStaticEntry::GetFasDllSubscriberTimeWindowSize>,     AsItIs  },
    {L"FasDllSubscriberSynchronizingDlcep", L"fasDllSubscriberSynchronizingDlcep", From<&CFFVcrStaticEntry::GetFasDllSubscriberSynchronizingDlcep>, AsItIs  },
    {L"FmsVfdId",                           L"fmsVfdId",                           From<&CFFVcrStaticEntry::GetFmsVfdId>,                           AsItIs  },
    {L"FmsMaxOutstandingServicesCalling",   L"fmsMaxOutstandingServicesCalling",   From<&CFFVcrStaticEntry::GetFmsMaxOutstandingServicesCalling>,   AsItIs  },
    {L"FmsMaxOutstandingServicesCalled",    L"fmsMaxOutstandingServicesCalled",    From<&CFFVcrStaticEntry::GetFmsMaxOutstandingServicesCalled>,    AsItIs  },
    {L"FmsFeaturesSupported",               L"fftypes:fmsFeaturesSupported",       From<&CFFVcrStaticEntry::GetFmsFeaturesSupported>,               AsDigits},
};

// All rows come from one CFFVcrDynamicEntry. None of these elements is named in Settings, so
// states and counters that move on are no new settings by themselves. The spelling differs from
// the static entry, with FasDllActualRemoteAddress here and FasDllConfiguredRemoteAddr there, so a
// name cannot be derived from its counterpart.
inline constexpr BusInfoItem VcrDynamicEntryRows[] = {
    {L"FmsState",                               L"fmsState",                               From<&CFFVcrDynamicEntry::GetFmsState>,                               AsItIs},
    {L"FmsActualMaxOutstandingServicesCalling", L"fmsActualMaxOutstandingServicesCalling", From<&CFFVcrDynamicEntry::GetFmsActualMaxOutstandingServicesCalling>, AsItIs},
    {L"FmsActualMaxOutstandingServicesCalled",  L"fmsActualMaxOutstandingServicesCalled",  From<&CFFVcrDynamicEntry::GetFmsActualMaxOutstandingServicesCalled>,  AsItIs},
    {L"FmsOutstandingServicesCounterCalling",   L"fmsOutstandingServicesCounterCalling",   From<&CFFVcrDynamicEntry::GetFmsOutstandingServicesCounterCalling>,   AsItIs},
    {L"FmsOutstandingServicesCounterCalled",    L"fmsOutstandingServicesCounterCalled",    From<&CFFVcrDynamicEntry::GetFmsOutstandingServicesCounterCalled>,    AsItIs},
    {L"FasState",                               L"fasState",                               From<&CFFVcrDynamicEntry::GetFasState>,                               AsItIs},
    {L"FasDllActualRemoteAddress",              L"fasDllActualRemoteAddress",              From<&CFFVcrDynamicEntry::GetFasDllActualRemoteAddress>,              AsItIs},
    {L"FasDllMaxSendingQueueDepth",             L"fasDllMaxSendingQueueDepth",             From<&CFFVcrDynamicEntry::GetFasDllMaxSendingQueueDepth>,             AsItIs},
    {L"FasDllMaxReceivingQueueDepth",           L"fasDllMaxReceivingQueueDepth",           From<&CFFVcrDynamicEntry::GetFasDllMaxReceivingQueueDepth>,           AsItIs},
};

// In the first row the attribute is fdt:index, while in the others it is the element's name with a
// small first letter. ClearVcrStatistics and FasLocallyGeneratedLastAborted use AsFlag, the form
// for flags that come from a getter; HexAsFlag in AddressAssignmentRows goes with ReadRaw instead.
inline constexpr BusInfoItem VcrStatisticsEntryRows[] = {
    {L"VcrStaticEntryOdIndex",                 L"fdt:index",                             From<&CFFVcrStatisticsEntry::GetVcrStaticEntryOdIndex>,                 AsItIs},
    {L"ClearVcrStatistics",                    L"clearVcrStatistics",                    From<&CFFVcrStatisticsEntry::GetClearVcrStatistics>,                    AsFlag},
    {L"FasNumOfAbortsCtr",                     L"fasNumOfAbortsCtr",                     From<&CFFVcrStatisticsEntry::GetFasNumOfAbortsCtr>,                     AsItIs},
    {L"FasLocallyGeneratedLastAborted",        L"fasLocallyGeneratedLastAborted",        From<&CFFVcrStatisticsEntry::GetFasLocallyGeneratedLastAborted>,        AsFlag},
    {L"FasReasonLastAborted",                  L"fasReasonLastAborted",                  From<&CFFVcrStatisticsEntry::GetFasReasonLastAborted>,                  AsItIs},
    {L"DllNumOfDtPdusSent",                    L"dllNumOfDtPdusSent",                    From<&CFFVcrStatisticsEntry::GetDllNumOfDtPdusSent>,                    AsItIs},
    {L"DllNumOfDtPdusReceived",                L"dllNumOfDtPdusReceived",                From<&CFFVcrStatisticsEntry::GetDllNumOfDtPdusReceived>,                AsItIs},
    {L"DllNumOfDlDataTransferTimeoutFailures", L"dllNumOfDlDataTransferTimeoutFailures", From<&CFFVcrStatisticsEntry::GetDllNumOfDlDataTransferTimeoutFailures>, AsItIs},
    {L"DllNumOfRcvrQuFullDlDataFailures",      L"dllNumOfRcvrQuFullDlDataFailures",      From<&CFFVcrStatisticsEntry::GetDllNumOfRcvrQuFullDlDataFailures>,      AsItIs},
};

// All values come from CNmRestrictions. The argument of AsHex belongs to the single row: it is 1
// for Version and 4 for DlDeviceConformance here, and 2 for IecVersion in
// PlmeBasicCharacteristicsRows, so it has to be checked when a row is copied.
// DlOperatFunctionalClass is not the element BootOperatFunctionalClass that Settings names.
inline constexpr BusInfoItem DlmeBasicCharacteristicsRows[] = {
    {L"Version",                      L"fftypes:versionNumber",        From<&CNmRestrictions::GetVersion>,                      AsHex<1>},
    {L"BasicStatisticsSupportedFlag", L"basicStatisticsSupportedFlag", From<&CNmRestrictions::GetBasicStatisticsSupportedFlag>, AsItIs  },
    {L"DlOperatFunctionalClass",      L"dlOperatFunctionalClass",      From<&CNmRestrictions::GetDlOperatFunctionalClass>,      AsItIs  },
    {L"DlDeviceConformance",          L"dlDeviceConformance",          From<&CNmRestrictions::GetDlDeviceConformance>,          AsHex<4>},
};

// Nine of the ten elements occur in DlmeLinkSettingsRows too; only ThisNode does not. A selection
// such as //SlotTime would therefore be ambiguous, and CBusInfoDocument::GetAttribute would take
// the first that it finds, so the parent has to be part of it. Settings selects DlmeBasicInfo as a
// whole, and each row written below it counts as a setting.
inline constexpr BusInfoItem DlmeBasicInfoRows[] = {
    {L"SlotTime",               L"slotTime",               From<&CFFDlmeBasicInfo::GetSlotTime>,               AsItIs},
    {L"PerDlpduPhlOverhead",    L"perDlpduPhlOverhead",    From<&CFFDlmeBasicInfo::GetPerDlpduPhlOverhead>,    AsItIs},
    {L"MaxResponseDelay",       L"maxResponseDelay",       From<&CFFDlmeBasicInfo::GetMaxResponseDelay>,       AsItIs},
    {L"ThisNode",               L"thisNode",               From<&CFFDlmeBasicInfo::GetThisNode>,               AsItIs},
    {L"ThisLink",               L"thisLink",               From<&CFFDlmeBasicInfo::GetThisLink>,               AsItIs},
    {L"MinInterPduDelay",       L"minInterPduDelay",       From<&CFFDlmeBasicInfo::GetMinInterPduDelay>,       AsItIs},
    {L"TimeSyncClass",          L"timeSyncClass",          From<&CFFDlmeBasicInfo::GetTimeSyncClass>,          AsItIs},
    {L"PreambleExtension",      L"preambleExtension",      From<&CFFDlmeBasicInfo::GetPreambleExtension>,      AsItIs},
    {L"PostTransGapExtension",  L"postTransGapExtension",  From<&CFFDlmeBasicInfo::GetPostTransGapExtension>,  AsItIs},
    {L"MaxInterChanSignalSkew", L"maxInterChanSignalSkew", From<&CFFDlmeBasicInfo::GetMaxInterChanSignalSkew>, AsItIs},
};

// Counters, none of which is named in Settings. When NumOfGoodDlpduReceived goes from 100 to 101,
// CBusInfoDocument::HasValuesOf finds the documents different, because it compares the whole
// element, but this alone does not make HasNewSettings true.
inline constexpr BusInfoItem DlmeBasicStatisticsRows[] = {
    {L"NumOfDlpduTransmitted",                   L"numOfDlpduTransmitted",                   From<&CFFDlmeBasicStatistics::GetNumOfDlpduTransmitted>,                   AsItIs},
    {L"NumOfGoodDlpduReceived",                  L"numOfGoodDlpduReceived",                  From<&CFFDlmeBasicStatistics::GetNumOfGoodDlpduReceived>,                  AsItIs},
    {L"NumOfPartialReceivedDlpdu",               L"numOfPartialReceivedDlpdu",               From<&CFFDlmeBasicStatistics::GetNumOfPartialReceivedDlpdu>,               AsItIs},
    {L"NumOfFcsFailures",                        L"numOfFcsFailures",                        From<&CFFDlmeBasicStatistics::GetNumOfFcsFailures>,                        AsItIs},
    {L"NumOfNodeTimeOffsetDiscontinuousChanges", L"numOfNodeTimeOffsetDiscontinuousChanges", From<&CFFDlmeBasicStatistics::GetNumOfNodeTimeOffsetDiscontinuousChanges>, AsItIs},
};

// The value comes from CNmRestrictions through a getter, unlike those of DlmeLinkMasterRows, which
// go through CFFMIBCache. Since the two sources differ, the row cannot simply be moved into that
// table without regard to what supplies the values.
inline constexpr BusInfoItem DlmeLinkMasterCapabilitiesRows[] = {
    {L"DlmeLinkMasterCapabilities", L"dlmeLinkMasterCapabilities", From<&CNmRestrictions::GetDlmeLinkMasterCapabilities>, AsItIs},
};

// Each row names three things that belong together: a number, the method of CFFMIBCache, and the
// getter of the type that holds the result. They have to be changed as one. The numbers begin at
// 2. Settings names MaxTokenHoldTime and BootOperatFunctionalClass singly, and leaves out
// PrimaryLinkMasterFlag and LiveListStatusArray, so a live list that has changed is not taken for
// a new setting.
inline constexpr BusInfoItem DlmeLinkMasterRows[] = {
    {L"PrimaryLinkMasterFlag",     L"primaryLinkMasterFlag",     Read<2, &CFFMIBCache::ReadPrimaryLinkMasterFlag, &CFFPrimaryLinkMasterFlagVariable::GetPrimaryLinkMasterFlag>,     AsItIs },
    {L"LiveListStatusArray",       L"liveListStatusArray",       Read<3, &CFFMIBCache::ReadLiveListStatusArray, &CFFLiveListStatusArray::GetLiveListStatusArray>,                   PadEven},
    {L"MaxTokenHoldTime",          L"maxTokenHoldTime",          Read<4, &CFFMIBCache::ReadMaxTokenHoldTime, &CFFMaxTokenHoldTime::GetMaxTokenHoldTime>,                            PadEven},
    {L"BootOperatFunctionalClass", L"bootOperatFunctionalClass", Read<5, &CFFMIBCache::ReadBootOperatFunctionalClass, &CFFBootOperatFunctionalClass::GetBootOperatFunctionalClass>, AsItIs },
};

// The first row comes from CNmRestrictions and the other seven from CFFDlmeLinkMasterInfo, so both
// objects are needed to fill the section. Settings selects DlmeLinkMasterInfo as a whole;
// MaxSchedulingOverhead is thus compared along with the rest, although it has another source.
inline constexpr BusInfoItem DlmeLinkMasterInfoRows[] = {
    {L"MaxSchedulingOverhead",                   L"maxSchedulingOverhead",                   From<&CNmRestrictions::GetMaxSchedulingOverhead>,                         AsItIs},
    {L"DefMinTokenDelegTime",                    L"defMinTokenDelegTime",                    From<&CFFDlmeLinkMasterInfo::GetDefMinTokenDelegTime>,                    AsItIs},
    {L"DefTokenHoldTime",                        L"defTokenHoldTime",                        From<&CFFDlmeLinkMasterInfo::GetDefTokenHoldTime>,                        AsItIs},
    {L"TargetTokenRotTime",                      L"targetTokenRotTime",                      From<&CFFDlmeLinkMasterInfo::GetTargetTokenRotTime>,                      AsItIs},
    {L"LinkMaintTokHoldTime",                    L"linkMaintTokHoldTime",                    From<&CFFDlmeLinkMasterInfo::GetLinkMaintTokHoldTime>,                    AsItIs},
    {L"TimeDistributionPeriod",                  L"timeDistributionPeriod",                  From<&CFFDlmeLinkMasterInfo::GetTimeDistributionPeriod>,                  AsItIs},
    {L"MaximumInactivityToClaimLasDelay",        L"maximumInactivityToClaimLasDelay",        From<&CFFDlmeLinkMasterInfo::GetMaximumInactivityToClaimLasDelay>,        AsItIs},
    {L"LasDatabaseStatusSpduDistributionPeriod", L"lasDatabaseStatusSpduDistributionPeriod", From<&CFFDlmeLinkMasterInfo::GetLasDatabaseStatusSpduDistributionPeriod>, AsItIs},
};

// The names shared with DlmeBasicInfoRows stand in another order here: TimeSyncClass is the last
// row, but the seventh there. The order matters, because HaveSameValues compares children by
// place: the same values in changed rows would look like new settings against a document written
// before. The getters belong to CFFDlmeLinkSettings, so rows copied from the other table need
// another class as well.
inline constexpr BusInfoItem DlmeLinkSettingsRows[] = {
    {L"SlotTime",                L"slotTime",                From<&CFFDlmeLinkSettings::GetSlotTime>,                AsItIs},
    {L"PerDlpduPhlOverhead",     L"perDlpduPhlOverhead",     From<&CFFDlmeLinkSettings::GetPerDlpduPhlOverhead>,     AsItIs},
    {L"MaxResponseDelay",        L"maxResponseDelay",        From<&CFFDlmeLinkSettings::GetMaxResponseDelay>,        AsItIs},
    {L"FirstUnpolledNodeId",     L"firstUnpolledNodeId",     From<&CFFDlmeLinkSettings::GetFirstUnpolledNodeId>,     AsItIs},
    {L"ThisLink",                L"thisLink",                From<&CFFDlmeLinkSettings::GetThisLink>,                AsItIs},
    {L"MinInterPduDelay",        L"minInterPduDelay",        From<&CFFDlmeLinkSettings::GetMinInterPduDelay>,        AsItIs},
    {L"NumConsecUnpolledNodeId", L"numConsecUnpolledNodeId", From<&CFFDlmeLinkSettings::GetNumConsecUnpolledNodeId>, AsItIs},
    {L"PreambleExtension",       L"preambleExtension",       From<&CFFDlmeLinkSettings::GetPreambleExtension>,       AsItIs},
    {L"PostTransGapExtension",   L"postTransGapExtension",   From<&CFFDlmeLinkSettings::GetPostTransGapExtension>,   AsItIs},
    {L"MaxInterChanSignalSkew",  L"maxInterChanSignalSkew",  From<&CFFDlmeLinkSettings::GetMaxInterChanSignalSkew>,  AsItIs},
    {L"TimeSyncClass",           L"timeSyncClass",           From<&CFFDlmeLinkSettings::GetTimeSyncClass>,           AsItIs},
};

// Element, attribute and getter repeat the same long name, and only the first letter of the
// attribute is small. The compiler checks the getter alone: a slip in one of the two strings would
// still build and merely write another name.
inline constexpr BusInfoItem DlmeLinkMasterStatisticsRows[] = {
    {L"NumLasRoleDelegOrClaimOrDelegTokenHoldTimeout", L"numLasRoleDelegOrClaimOrDelegTokenHoldTimeout", From<&CFFDlmeLinkMasterStatistics::GetNumLasRoleDelegOrClaimOrDelegTokenHoldTimeout>, AsItIs},
};

// Four pairs, from N back to Nminus3, each with a frame control octet and then its address
// subfields. The forms alternate with them: AsItIs for the octet and PadEven for the subfields. A
// pair that is added or moved has to keep its two rows together and in this order.
inline constexpr BusInfoItem LastValuesRows[] = {
    {L"FrameControlOctetN",       L"frameControlOctetN",       From<&CFFLastValues::GetFrameControlOctetN>,       AsItIs },
    {L"AddressSubfieldsN",        L"addressSubfieldsN",        From<&CFFLastValues::GetAddressSubfieldsN>,        PadEven},
    {L"FrameControlOctetNminus1", L"frameControlOctetNminus1", From<&CFFLastValues::GetFrameControlOctetNminus1>, AsItIs },
    {L"AddressSubfieldsNminus1",  L"addressSubfieldsNminus1",  From<&CFFLastValues::GetAddressSubfieldsNminus1>,  PadEven},
    {L"FrameControlOctetNminus2", L"frameControlOctetNminus2", From<&CFFLastValues::GetFrameControlOctetNminus2>, AsItIs },
    {L"AddressSubfieldsNminus2",  L"addressSubfieldsNminus2",  From<&CFFLastValues::GetAddressSubfieldsNminus2>,  PadEven},
    {L"FrameControlOctetNminus3", L"frameControlOctetNminus3", From<&CFFLastValues::GetFrameControlOctetNminus3>, AsItIs },
    {L"AddressSubfieldsNminus3",  L"addressSubfieldsNminus3",  From<&CFFLastValues::GetAddressSubfieldsNminus3>,  PadEven},
};

// The attribute cannot be derived from the element here: LinkScheduleActivation carries
// fftypes:scheduleActivation, with a prefix and without the word Link. Code that looks for the
// value has to use the name as it stands in the row.
inline constexpr BusInfoItem LinkScheduleListRows[] = {
    {L"LinkScheduleActivation", L"fftypes:scheduleActivation", From<&CFFLinkScheduleActivation::GetLinkScheduleActivation>, AsItIs},
};

// Settings names ActiveScheduleVersion by itself, so a new version is a new setting, while a
// change of ActiveScheduleStartingTime alone is not. The selection //ListCharacteristics there
// does not reach an element called LinkScheduleListCharacteristics, since XPath compares whole
// names. The version is stored in fftypes:versionNumber, not in an attribute named after the
// element.
inline constexpr BusInfoItem LinkScheduleListCharacteristicsRows[] = {
    {L"NumOfSchedules",               L"numOfSchedules",               From<&CFFLinkScheduleListCharacteristics::GetNumOfSchedules>,               AsItIs },
    {L"NumOfSubSchedulesPerSchedule", L"numOfSubSchedulesPerSchedule", From<&CFFLinkScheduleListCharacteristics::GetNumOfSubSchedulesPerSchedule>, AsItIs },
    {L"ActiveScheduleVersion",        L"fftypes:versionNumber",        From<&CFFLinkScheduleListCharacteristics::GetActiveScheduleVersion>,        PadEven},
    {L"ActiveScheduleOdIndex",        L"fdt:index",                    From<&CFFLinkScheduleListCharacteristics::GetActiveScheduleOdIndex>,        AsItIs },
    {L"ActiveScheduleStartingTime",   L"activeScheduleStartingTime",   From<&CFFLinkScheduleListCharacteristics::GetActiveScheduleStartingTime>,   PadEven},
};

// The element fftypes:MacrocycleDuration is also in SyncAndSchedulingRows, with the same attribute
// but another form: HexAsUInt32 for what ReadRaw brings there, AsItIs for what the getter gives
// here. The form follows the source, not the element. Version is not matched by Settings unless
// its parent is FbSchedule.
inline constexpr BusInfoItem ScheduleDescriptorRows[] = {
    {L"Version",                    L"fftypes:versionNumber", From<&CFFScheduleDescriptor::GetVersion>,            PadEven},
    {L"fftypes:MacrocycleDuration", L"macroCycleDuration",    From<&CFFScheduleDescriptor::GetMacrocycleDuration>, AsItIs },
    {L"TimeResolution",             L"timeResolution",        From<&CFFScheduleDescriptor::GetTimeResolution>,     AsItIs },
};

// The three Plme tables have one source each: CFFChannelStates here, CNmRestrictions for
// PlmeBasicCharacteristicsRows and CFFPlmeBasicInfo for PlmeBasicInfoRows. ChannelStates is the
// only row among them with the form PadEven.
inline constexpr BusInfoItem PlmeBasicRows[] = {
    {L"ChannelStates", L"channelStates", From<&CFFChannelStates::GetChannelStates>, PadEven},
};

// IecVersion shares the attribute fftypes:versionNumber and the form AsHex<2> with
// VersionOfNmSpecSupported in StackCapabilitiesRows. Several tables use this attribute, so it
// tells nothing about which version is meant; only the element does, and a selection has to name
// it.
inline constexpr BusInfoItem PlmeBasicCharacteristicsRows[] = {
    {L"ChannelStatisticsSupported",  L"channelStatisticsSupported",  From<&CNmRestrictions::GetChannelStatisticsSupported>,  AsItIs  },
    {L"MediumAndDataRatesSupported", L"mediumAndDataRatesSupported", From<&CNmRestrictions::GetMediumAndDataRatesSupported>, AsItIs  },
    {L"IecVersion",                  L"fftypes:versionNumber",       From<&CNmRestrictions::GetIecVersion>,                  AsHex<2>},
    {L"NumOfChannels",               L"numOfChannels",               From<&CNmRestrictions::GetNumOfChannels>,               AsItIs  },
    {L"PowerMode",                   L"powerMode",                   From<&CNmRestrictions::GetPowerMode>,                   AsItIs  },
};

// None of these elements is named in Settings, and neither is PlmeBasicInfo, though the similar
// DlmeBasicInfo is. A different InterfaceMode, for instance, makes CBusInfoDocument::HasValuesOf
// false but is not by itself a new setting for HasNewSettings.
inline constexpr BusInfoItem PlmeBasicInfoRows[] = {
    {L"InterfaceMode",           L"interfaceMode",           From<&CFFPlmeBasicInfo::GetInterfaceMode>,           AsItIs},
    {L"LoopBackMode",            L"loopBackMode",            From<&CFFPlmeBasicInfo::GetLoopBackMode>,            AsItIs},
    {L"XmitEnabled",             L"xmitEnabled",             From<&CFFPlmeBasicInfo::GetXmitEnabled>,             AsItIs},
    {L"RcvEnabled",              L"rcvEnabled",              From<&CFFPlmeBasicInfo::GetRcvEnabled>,              AsItIs},
    {L"PreferredReceiveChannel", L"preferredReceiveChannel", From<&CFFPlmeBasicInfo::GetPreferredReceiveChannel>, AsItIs},
    {L"MediaTypeSelected",       L"mediaTypeSelected",       From<&CFFPlmeBasicInfo::GetMediaTypeSelected>,       AsItIs},
    {L"ReceiveSelect",           L"receiveSelect",           From<&CFFPlmeBasicInfo::GetReceiveSelect>,           AsItIs},
};

// ChannelNumber takes its value from Number and not from a getter of CFFMmeWireStatistics like the
// five rows after it. Only FmsFeatures in StackCapabilitiesRows is named in the same bare way. The
// array takes its size from its rows, so a further counter needs just a line here, with a getter
// that the class has.
inline constexpr BusInfoItem MmeWireStatisticsRows[] = {
    {L"ChannelNumber",               L"channelNumber",               Number,                                                      AsItIs},
    {L"TotalGoodMsgsSent",           L"totalGoodMsgsSent",           From<&CFFMmeWireStatistics::GetTotalGoodMsgsSent>,           AsItIs},
    {L"TotalGoodMsgsRcvd",           L"totalGoodMsgsRcvd",           From<&CFFMmeWireStatistics::GetTotalGoodMsgsRcvd>,           AsItIs},
    {L"NumOfJabberFaults",           L"numOfJabberFaults",           From<&CFFMmeWireStatistics::GetNumOfJabberFaults>,           AsItIs},
    {L"NumOfInternAndJabberFaults",  L"numOfInternAndJabberFaults",  From<&CFFMmeWireStatistics::GetNumOfInternAndJabberFaults>,  AsItIs},
    {L"NumEndActivityBeforeEndData", L"numEndActivityBeforeEndData", From<&CFFMmeWireStatistics::GetNumEndActivityBeforeEndData>, AsItIs},
};

// clang-format on
}  // namespace BusInfo

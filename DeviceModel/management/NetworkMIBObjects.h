#pragma once

#include "DeviceModel/management/MIBObject.h"

// The objects of the network management. Of those without a getter, the capabilities file tells the values.

using CFFStackCapabilities = CMIBObjectOf<MIBObjectId::StackCapabilities>;

class CFFVcrListControlVariable : public CMIBObjectOf<MIBObjectId::VcrListControlVariable>
{
public:
    using CMIBObjectOf::CMIBObjectOf;
    _bstr_t GetListControl() const { return GetText(L"ListControl"); }
};

class CFFVcrListCharacteristics : public CMIBObjectOf<MIBObjectId::VcrListCharacteristics>
{
public:
    using CMIBObjectOf::CMIBObjectOf;
    _bstr_t GetVersion() const { return GetText(L"Version"); }
    _bstr_t GetNumCurrentlyConfigured() const { return GetText(L"NumCurrentlyConfigured"); }
    _bstr_t GetFirstUnconfiguredEntry() const { return GetText(L"FirstUnconfiguredEntry"); }
    _bstr_t GetNumOfStatisticsEntries() const { return GetText(L"NumOfStatisticsEntries"); }
};

class CFFVcrStaticEntry : public CMIBObjectOf<MIBObjectId::VcrStaticEntry>
{
public:
    using CMIBObjectOf::CMIBObjectOf;
    _bstr_t GetFasArTypeAndRole() const { return GetText(L"FasArTypeAndRole"); }
    _bstr_t GetFasDllLocalAddr() const { return GetText(L"FasDllLocalAddr"); }
    _bstr_t GetFasDllConfiguredRemoteAddr() const { return GetText(L"FasDllConfiguredRemoteAddr"); }
    _bstr_t GetFasDllSDAP() const { return GetText(L"FasDllSDAP"); }
    _bstr_t GetFasDllMaxConfirmDelayOnConnect() const { return GetText(L"FasDllMaxConfirmDelayOnConnect"); }
    _bstr_t GetFasDllMaxConfirmDelayOnData() const { return GetText(L"FasDllMaxConfirmDelayOnData"); }
    _bstr_t GetFasDllMaxDlsduSize() const { return GetText(L"FasDllMaxDlsduSize"); }
    _bstr_t GetFasDllResidualActivitySupported() const { return GetText(L"FasDllResidualActivitySupported"); }
    _bstr_t GetFasDllTimelinessClass() const { return GetText(L"FasDllTimelinessClass"); }
    _bstr_t GetFasDllPublisherTimeWindowSize() const { return GetText(L"FasDllPublisherTimeWindowSize"); }
    _bstr_t GetFasDllPublisherSynchronizingDlcep() const
    {
        return GetText(L"FasDllPublisherSynchronizingDlcep");
    }
    _bstr_t GetFasDllSubscriberTimeWindowSize() const { return GetText(L"FasDllSubscriberTimeWindowSize"); }
    _bstr_t GetFasDllSubscriberSynchronizingDlcep() const
    {
        return GetText(L"FasDllSubscriberSynchronizingDlcep");
    }
    _bstr_t GetFmsVfdId() const { return GetText(L"FmsVfdId"); }
    _bstr_t GetFmsMaxOutstandingServicesCalling() const
    {
        return GetText(L"FmsMaxOutstandingServicesCalling");
    }
    _bstr_t GetFmsMaxOutstandingServicesCalled() const { return GetText(L"FmsMaxOutstandingServicesCalled"); }
    _bstr_t GetFmsFeaturesSupported() const { return GetText(L"FmsFeaturesSupported"); }
};

class CFFVcrDynamicEntry : public CMIBObjectOf<MIBObjectId::VcrDynamicEntry>
{
public:
    using CMIBObjectOf::CMIBObjectOf;
    _bstr_t GetFmsState() const { return GetText(L"FmsState"); }
    _bstr_t GetFmsActualMaxOutstandingServicesCalling() const
    {
        return GetText(L"FmsActualMaxOutstandingServicesCalling");
    }
    _bstr_t GetFmsActualMaxOutstandingServicesCalled() const
    {
        return GetText(L"FmsActualMaxOutstandingServicesCalled");
    }
    _bstr_t GetFmsOutstandingServicesCounterCalling() const
    {
        return GetText(L"FmsOutstandingServicesCounterCalling");
    }
    _bstr_t GetFmsOutstandingServicesCounterCalled() const
    {
        return GetText(L"FmsOutstandingServicesCounterCalled");
    }
    _bstr_t GetFasState() const { return GetText(L"FasState"); }
    _bstr_t GetFasDllActualRemoteAddress() const { return GetText(L"FasDllActualRemoteAddress"); }
    _bstr_t GetFasDllMaxSendingQueueDepth() const { return GetText(L"FasDllMaxSendingQueueDepth"); }
    _bstr_t GetFasDllMaxReceivingQueueDepth() const { return GetText(L"FasDllMaxReceivingQueueDepth"); }
};

class CFFVcrStatisticsEntry : public CMIBObjectOf<MIBObjectId::VcrStatisticsEntry>
{
public:
    using CMIBObjectOf::CMIBObjectOf;
    _bstr_t GetVcrStaticEntryOdIndex() const { return GetText(L"VcrStaticEntryOdIndex"); }
    _bstr_t GetClearVcrStatistics() const { return GetText(L"ClearVcrStatistics"); }
    _bstr_t GetFasNumOfAbortsCtr() const { return GetText(L"FasNumOfAbortsCtr"); }
    _bstr_t GetFasLocallyGeneratedLastAborted() const { return GetText(L"FasLocallyGeneratedLastAborted"); }
    _bstr_t GetFasReasonLastAborted() const { return GetText(L"FasReasonLastAborted"); }
    _bstr_t GetDllNumOfDtPdusSent() const { return GetText(L"DllNumOfDtPdusSent"); }
    _bstr_t GetDllNumOfDtPdusReceived() const { return GetText(L"DllNumOfDtPdusReceived"); }
    _bstr_t GetDllNumOfDlDataTransferTimeoutFailures() const
    {
        return GetText(L"DllNumOfDlDataTransferTimeoutFailures");
    }
    _bstr_t GetDllNumOfRcvrQuFullDlDataFailures() const
    {
        return GetText(L"DllNumOfRcvrQuFullDlDataFailures");
    }
};

using CFFDlmeBasicCharacteristics = CMIBObjectOf<MIBObjectId::DlmeBasicCharacteristics>;

class CFFDlmeBasicInfo : public CMIBObjectOf<MIBObjectId::DlmeBasicInfo>
{
public:
    using CMIBObjectOf::CMIBObjectOf;
    _bstr_t GetSlotTime() const { return GetText(L"SlotTime"); }
    _bstr_t GetPerDlpduPhlOverhead() const { return GetText(L"PerDlpduPhlOverhead"); }
    _bstr_t GetMaxResponseDelay() const { return GetText(L"MaxResponseDelay"); }
    _bstr_t GetThisNode() const { return GetText(L"ThisNode"); }
    _bstr_t GetThisLink() const { return GetText(L"ThisLink"); }
    _bstr_t GetMinInterPduDelay() const { return GetText(L"MinInterPduDelay"); }
    _bstr_t GetTimeSyncClass() const { return GetText(L"TimeSyncClass"); }
    _bstr_t GetPreambleExtension() const { return GetText(L"PreambleExtension"); }
    _bstr_t GetPostTransGapExtension() const { return GetText(L"PostTransGapExtension"); }
    _bstr_t GetMaxInterChanSignalSkew() const { return GetText(L"MaxInterChanSignalSkew"); }
};

class CFFDlmeBasicStatistics : public CMIBObjectOf<MIBObjectId::DlmeBasicStatistics>
{
public:
    using CMIBObjectOf::CMIBObjectOf;
    _bstr_t GetNumOfDlpduTransmitted() const { return GetText(L"NumOfDlpduTransmitted"); }
    _bstr_t GetNumOfGoodDlpduReceived() const { return GetText(L"NumOfGoodDlpduReceived"); }
    _bstr_t GetNumOfPartialReceivedDlpdu() const { return GetText(L"NumOfPartialReceivedDlpdu"); }
    _bstr_t GetNumOfFcsFailures() const { return GetText(L"NumOfFcsFailures"); }
    _bstr_t GetNumOfNodeTimeOffsetDiscontinuousChanges() const
    {
        return GetText(L"NumOfNodeTimeOffsetDiscontinuousChanges");
    }
};

using CFFDlmeLinkMasterCapabilitiesVariable = CMIBObjectOf<MIBObjectId::DlmeLinkMasterCapabilitiesVariable>;

class CFFPrimaryLinkMasterFlagVariable : public CMIBObjectOf<MIBObjectId::PrimaryLinkMasterFlagVariable>
{
public:
    using CMIBObjectOf::CMIBObjectOf;
    _bstr_t GetPrimaryLinkMasterFlag() const { return GetText(L"PrimaryLinkMasterFlag"); }
};

class CFFLiveListStatusArray : public CMIBObjectOf<MIBObjectId::LiveListStatusArray>
{
public:
    using CMIBObjectOf::CMIBObjectOf;
    _bstr_t GetLiveListStatusArray() const { return GetText(L"LiveListStatusArray"); }
};

class CFFMaxTokenHoldTime : public CMIBObjectOf<MIBObjectId::MaxTokenHoldTime>
{
public:
    using CMIBObjectOf::CMIBObjectOf;
    _bstr_t GetMaxTokenHoldTime() const { return GetText(L"MaxTokenHoldTime"); }

    static constexpr BYTE ElementCount = 8;
    void SetElement(WORD index, std::span<const BYTE> octets)
    {
        SetArrayElement(L"MaxTokenHoldTime", index, octets);
    }
};

class CFFBootOperatFunctionalClass : public CMIBObjectOf<MIBObjectId::BootOperatFunctionalClass>
{
public:
    using CMIBObjectOf::CMIBObjectOf;
    _bstr_t GetBootOperatFunctionalClass() const { return GetText(L"BootOperatFunctionalClass"); }
};

class CFFDlmeLinkMasterInfo : public CMIBObjectOf<MIBObjectId::DlmeLinkMasterInfo>
{
public:
    using CMIBObjectOf::CMIBObjectOf;
    _bstr_t GetDefMinTokenDelegTime() const { return GetText(L"DefMinTokenDelegTime"); }
    _bstr_t GetDefTokenHoldTime() const { return GetText(L"DefTokenHoldTime"); }
    _bstr_t GetTargetTokenRotTime() const { return GetText(L"TargetTokenRotTime"); }
    _bstr_t GetLinkMaintTokHoldTime() const { return GetText(L"LinkMaintTokHoldTime"); }
    _bstr_t GetTimeDistributionPeriod() const { return GetText(L"TimeDistributionPeriod"); }
    _bstr_t GetMaximumInactivityToClaimLasDelay() const
    {
        return GetText(L"MaximumInactivityToClaimLasDelay");
    }
    _bstr_t GetLasDatabaseStatusSpduDistributionPeriod() const
    {
        return GetText(L"LasDatabaseStatusSpduDistributionPeriod");
    }
};

class CFFDlmeLinkSettings : public CMIBObjectOf<MIBObjectId::DlmeLinkSettings>
{
public:
    using CMIBObjectOf::CMIBObjectOf;
    _bstr_t GetSlotTime() const { return GetText(L"SlotTime"); }
    _bstr_t GetPerDlpduPhlOverhead() const { return GetText(L"PerDlpduPhlOverhead"); }
    _bstr_t GetMaxResponseDelay() const { return GetText(L"MaxResponseDelay"); }
    _bstr_t GetFirstUnpolledNodeId() const { return GetText(L"FirstUnpolledNodeId"); }
    _bstr_t GetThisLink() const { return GetText(L"ThisLink"); }
    _bstr_t GetMinInterPduDelay() const { return GetText(L"MinInterPduDelay"); }
    _bstr_t GetNumConsecUnpolledNodeId() const { return GetText(L"NumConsecUnpolledNodeId"); }
    _bstr_t GetPreambleExtension() const { return GetText(L"PreambleExtension"); }
    _bstr_t GetPostTransGapExtension() const { return GetText(L"PostTransGapExtension"); }
    _bstr_t GetMaxInterChanSignalSkew() const { return GetText(L"MaxInterChanSignalSkew"); }
    _bstr_t GetTimeSyncClass() const { return GetText(L"TimeSyncClass"); }
};

class CFFDlmeLinkMasterStatistics : public CMIBObjectOf<MIBObjectId::DlmeLinkMasterStatistics>
{
public:
    using CMIBObjectOf::CMIBObjectOf;
    _bstr_t GetNumLasRoleDelegOrClaimOrDelegTokenHoldTimeout() const
    {
        return GetText(L"NumLasRoleDelegOrClaimOrDelegTokenHoldTimeout");
    }
};

class CFFLastValues : public CMIBObjectOf<MIBObjectId::LastValues>
{
public:
    using CMIBObjectOf::CMIBObjectOf;
    _bstr_t GetFrameControlOctetN() const { return GetText(L"FrameControlOctetN"); }
    _bstr_t GetAddressSubfieldsN() const { return GetText(L"AddressSubfieldsN"); }
    _bstr_t GetFrameControlOctetNminus1() const { return GetText(L"FrameControlOctetNminus1"); }
    _bstr_t GetAddressSubfieldsNminus1() const { return GetText(L"AddressSubfieldsNminus1"); }
    _bstr_t GetFrameControlOctetNminus2() const { return GetText(L"FrameControlOctetNminus2"); }
    _bstr_t GetAddressSubfieldsNminus2() const { return GetText(L"AddressSubfieldsNminus2"); }
    _bstr_t GetFrameControlOctetNminus3() const { return GetText(L"FrameControlOctetNminus3"); }
    _bstr_t GetAddressSubfieldsNminus3() const { return GetText(L"AddressSubfieldsNminus3"); }
};

class CFFLinkScheduleActivation : public CMIBObjectOf<MIBObjectId::LinkScheduleActivation>
{
public:
    using CMIBObjectOf::CMIBObjectOf;
    _bstr_t GetLinkScheduleActivation() const { return GetText(L"LinkScheduleActivation"); }
};

class CFFLinkScheduleListCharacteristics : public CMIBObjectOf<MIBObjectId::LinkScheduleListCharacteristics>
{
public:
    using CMIBObjectOf::CMIBObjectOf;
    _bstr_t GetNumOfSchedules() const { return GetText(L"NumOfSchedules"); }
    _bstr_t GetNumOfSubSchedulesPerSchedule() const { return GetText(L"NumOfSubSchedulesPerSchedule"); }
    _bstr_t GetActiveScheduleVersion() const { return GetText(L"ActiveScheduleVersion"); }
    _bstr_t GetActiveScheduleOdIndex() const { return GetText(L"ActiveScheduleOdIndex"); }
    _bstr_t GetActiveScheduleStartingTime() const { return GetTimeAsDecimal(L"ActiveScheduleStartingTime"); }
};

class CFFScheduleDescriptor : public CMIBObjectOf<MIBObjectId::ScheduleDescriptor>
{
public:
    using CMIBObjectOf::CMIBObjectOf;
    _bstr_t GetVersion() const { return GetText(L"Version"); }
    _bstr_t GetMacrocycleDuration() const { return GetText(L"MacrocycleDuration"); }
    _bstr_t GetTimeResolution() const { return GetText(L"TimeResolution"); }
};

class CFFChannelStates : public CMIBObjectOf<MIBObjectId::ChannelStates>
{
public:
    using CMIBObjectOf::CMIBObjectOf;
    _bstr_t GetChannelStates() const { return GetText(L"ChannelStates"); }
};

class CFFPlmeBasicInfo : public CMIBObjectOf<MIBObjectId::PlmeBasicInfo>
{
public:
    using CMIBObjectOf::CMIBObjectOf;
    _bstr_t GetInterfaceMode() const { return GetText(L"InterfaceMode"); }
    _bstr_t GetLoopBackMode() const { return GetText(L"LoopBackMode"); }
    _bstr_t GetXmitEnabled() const { return GetText(L"XmitEnabled"); }
    _bstr_t GetRcvEnabled() const { return GetText(L"RcvEnabled"); }
    _bstr_t GetPreferredReceiveChannel() const { return GetText(L"PreferredReceiveChannel"); }
    _bstr_t GetMediaTypeSelected() const { return GetText(L"MediaTypeSelected"); }
    _bstr_t GetReceiveSelect() const { return GetText(L"ReceiveSelect"); }
};

using CFFPlmeBasicCharacteristics = CMIBObjectOf<MIBObjectId::PlmeBasicCharacteristics>;

class CFFMmeWireStatistics : public CMIBObjectOf<MIBObjectId::MmeWireStatistics>
{
public:
    using CMIBObjectOf::CMIBObjectOf;
    _bstr_t GetTotalGoodMsgsSent() const { return GetText(L"TotalGoodMsgsSent"); }
    _bstr_t GetTotalGoodMsgsRcvd() const { return GetText(L"TotalGoodMsgsRcvd"); }
    _bstr_t GetNumOfJabberFaults() const { return GetText(L"NumOfJabberFaults"); }
    _bstr_t GetNumOfInternAndJabberFaults() const { return GetText(L"NumOfInternAndJabberFaults"); }
    _bstr_t GetNumEndActivityBeforeEndData() const { return GetText(L"NumEndActivityBeforeEndData"); }
};

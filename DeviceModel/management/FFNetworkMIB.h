#pragma once

#include "DeviceModel/management/NetworkMIBObjects.h"

// What has been read of the device's network management. The entries of a list share one object: it holds the
// entry that was read last.
class CFFNetworkMIB
{
public:
    CFFNetworkMIB(IVirtualMemory& store, CFFParameterFactory& factory) : m_store(store), m_factory(factory) {}
    virtual ~CFFNetworkMIB() = default;

    CFFVcrListControlVariable& GetVcrListControl() { return m_vcrListControl; }
    CFFVcrListCharacteristics& GetVcrListCharacteristics() { return m_vcrListCharacteristics; }
    CFFVcrStaticEntry& GetVcrStaticEntry() { return m_vcrStaticEntry; }
    CFFVcrDynamicEntry& GetVcrDynamicEntry() { return m_vcrDynamicEntry; }
    CFFVcrStatisticsEntry& GetVcrStatisticsEntry() { return m_vcrStatisticsEntry; }
    CFFDlmeBasicInfo& GetDlmeBasicInfo() { return m_dlmeBasicInfo; }
    CFFDlmeBasicStatistics& GetDlmeBasicStatistics() { return m_dlmeBasicStatistics; }
    CFFPrimaryLinkMasterFlagVariable& GetPrimaryLinkMasterFlag() { return m_primaryLinkMasterFlag; }
    CFFLiveListStatusArray& GetLiveListStatusArray() { return m_liveListStatusArray; }
    CFFMaxTokenHoldTime& GetMaxTokenHoldTime() { return m_maxTokenHoldTime; }
    CFFBootOperatFunctionalClass& GetBootOperatFunctionalClass() { return m_bootOperatFunctionalClass; }
    CFFDlmeLinkMasterInfo& GetDlmeLinkMasterInfo() { return m_dlmeLinkMasterInfo; }
    CFFDlmeLinkSettings& GetDlmeLinkSettings() { return m_dlmeLinkSettings; }
    CFFDlmeLinkMasterStatistics& GetDlmeLinkMasterStatistics() { return m_dlmeLinkMasterStatistics; }
    CFFLastValues& GetLastValues() { return m_lastValues; }
    CFFLinkScheduleActivation& GetLinkScheduleActivation() { return m_linkScheduleActivation; }
    CFFLinkScheduleListCharacteristics& GetLinkScheduleListCharacteristics()
    {
        return m_linkScheduleListCharacteristics;
    }
    CFFScheduleDescriptor& GetScheduleDescriptor() { return m_scheduleDescriptor; }
    CFFChannelStates& GetChannelStates() { return m_channelStates; }
    CFFPlmeBasicInfo& GetPlmeBasicInfo() { return m_plmeBasicInfo; }
    CFFMmeWireStatistics& GetMmeWireStatistics() { return m_mmeWireStatistics; }

private:
    IVirtualMemory& m_store;
    CFFParameterFactory& m_factory;

    CFFStackCapabilities m_stackCapabilities{m_store, m_factory};
    CFFVcrListControlVariable m_vcrListControl{m_store, m_factory};
    CFFVcrListCharacteristics m_vcrListCharacteristics{m_store, m_factory};
    CFFVcrStaticEntry m_vcrStaticEntry{m_store, m_factory};
    CFFVcrDynamicEntry m_vcrDynamicEntry{m_store, m_factory};
    CFFVcrStatisticsEntry m_vcrStatisticsEntry{m_store, m_factory};
    CFFDlmeBasicCharacteristics m_dlmeBasicCharacteristics{m_store, m_factory};
    CFFDlmeBasicInfo m_dlmeBasicInfo{m_store, m_factory};
    CFFDlmeBasicStatistics m_dlmeBasicStatistics{m_store, m_factory};
    CFFDlmeLinkMasterCapabilitiesVariable m_dlmeLinkMasterCapabilities{m_store, m_factory};
    CFFPrimaryLinkMasterFlagVariable m_primaryLinkMasterFlag{m_store, m_factory};
    CFFLiveListStatusArray m_liveListStatusArray{m_store, m_factory};
    CFFMaxTokenHoldTime m_maxTokenHoldTime{m_store, m_factory};
    CFFBootOperatFunctionalClass m_bootOperatFunctionalClass{m_store, m_factory};
    CFFDlmeLinkMasterInfo m_dlmeLinkMasterInfo{m_store, m_factory};
    CFFDlmeLinkSettings m_dlmeLinkSettings{m_store, m_factory};
    CFFDlmeLinkMasterStatistics m_dlmeLinkMasterStatistics{m_store, m_factory};
    CFFLastValues m_lastValues{m_store, m_factory};
    CFFLinkScheduleActivation m_linkScheduleActivation{m_store, m_factory};
    CFFLinkScheduleListCharacteristics m_linkScheduleListCharacteristics{m_store, m_factory};
    CFFScheduleDescriptor m_scheduleDescriptor{m_store, m_factory};
    CFFChannelStates m_channelStates{m_store, m_factory};
    CFFPlmeBasicInfo m_plmeBasicInfo{m_store, m_factory};
    CFFPlmeBasicCharacteristics m_plmeBasicCharacteristics{m_store, m_factory};
    CFFMmeWireStatistics m_mmeWireStatistics{m_store, m_factory};
};

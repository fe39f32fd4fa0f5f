#pragma once

#include "DeviceModel/management/FFNetworkMIB.h"
#include "DeviceModel/management/FFSystemMIB.h"
#include "DeviceModel/parameters/ParameterFactory.h"
#include "DeviceModel/parameters/VirtualMemory.h"

class CFFCommunicationService;

using CFFNMAObjectDirectory = CMIBObjectOf<MIBObjectId::NMAObjectDirectory>;

// Reads the management information of the device and keeps the last answers. Every read goes to the device.
// One thread at a time reads, and it has the store selected as its data set:
//
//     const CScopedDataSet scope(parameters, ManagementDataSet);
//     cache.ReadDlmeBasicInfo(index);
//     const _bstr_t address = cache.GetNetworkMIB().GetDlmeBasicInfo().GetThisNode();
class CFFMIBCache
{
public:
    CFFMIBCache(ICommonServices& commonServices, CFFCommunicationService& communication);
    virtual ~CFFMIBCache() = default;

    IVirtualMemory* GetStore() { return &m_store; }  // to be registered as ManagementDataSet
    CFFNetworkMIB& GetNetworkMIB() { return m_networkMIB; }
    CFFSystemMIB& GetSystemMIB() { return m_systemMIB; }

    // Each reads the object with this index of the object dictionary. A read that fails throws and leaves all
    // items as they were.
    void ReadVcrListControl(WORD index) { Read(MIBObjectId::VcrListControlVariable, index); }
    void ReadVcrListCharacteristics(WORD index) { Read(MIBObjectId::VcrListCharacteristics, index); }
    void ReadVcrStaticEntry(WORD index) { Read(MIBObjectId::VcrStaticEntry, index); }
    void ReadVcrDynamicEntry(WORD index) { Read(MIBObjectId::VcrDynamicEntry, index); }
    void ReadVcrStatisticsEntry(WORD index) { Read(MIBObjectId::VcrStatisticsEntry, index); }
    void ReadDlmeBasicInfo(WORD index) { Read(MIBObjectId::DlmeBasicInfo, index); }
    void ReadDlmeBasicStatistics(WORD index) { Read(MIBObjectId::DlmeBasicStatistics, index); }
    void ReadPrimaryLinkMasterFlag(WORD index) { Read(MIBObjectId::PrimaryLinkMasterFlagVariable, index); }
    void ReadLiveListStatusArray(WORD index) { Read(MIBObjectId::LiveListStatusArray, index); }
    void ReadBootOperatFunctionalClass(WORD index) { Read(MIBObjectId::BootOperatFunctionalClass, index); }
    void ReadDlmeLinkMasterInfo(WORD index) { Read(MIBObjectId::DlmeLinkMasterInfo, index); }
    void ReadDlmeLinkSettings(WORD index) { Read(MIBObjectId::DlmeLinkSettings, index); }
    void ReadDlmeLinkMasterStatistics(WORD index) { Read(MIBObjectId::DlmeLinkMasterStatistics, index); }
    void ReadLastValues(WORD index) { Read(MIBObjectId::LastValues, index); }
    void ReadLinkScheduleActivation(WORD index) { Read(MIBObjectId::LinkScheduleActivation, index); }
    void ReadLinkScheduleListCharacteristics(WORD index)
    {
        Read(MIBObjectId::LinkScheduleListCharacteristics, index);
    }
    void ReadScheduleDescriptor(WORD index) { Read(MIBObjectId::ScheduleDescriptor, index); }
    void ReadChannelStates(WORD index) { Read(MIBObjectId::ChannelStates, index); }
    void ReadPlmeBasicInfo(WORD index) { Read(MIBObjectId::PlmeBasicInfo, index); }
    void ReadMmeWireStatistics(WORD index) { Read(MIBObjectId::MmeWireStatistics, index); }
    void ReadCurrentTime(WORD index) { Read(MIBObjectId::CurrentTime, index); }
    void ReadTimeLastReceived(WORD index) { Read(MIBObjectId::TimeLastReceived, index); }
    void ReadDeviceId(WORD index) { Read(MIBObjectId::DeviceId, index); }
    void ReadPdTag(WORD index) { Read(MIBObjectId::PdTag, index); }
    void ReadFbStartEntry(WORD index) { Read(MIBObjectId::FbStartEntry, index); }
    void ReadObjectDescription();  // of the dictionary itself

    // Element by element; one that the device refuses stays as it is.
    void ReadMaxTokenHoldTime(WORD index);

    // The octets as hexadecimal digits, and nothing when the device refuses.
    _bstr_t ReadRawObject(WORD index);
    _bstr_t ReadObjectAfterDirectory();  // the second object of the dictionary

    WORD GetODDescriptionItem35() const;  // the index of the dictionary's first object

private:
    void Read(MIBObjectId object, WORD index);

    CFFCommunicationService& m_communication;
    CBinaryBuffer m_image;
    CVirtualMemory m_store;
    CFFParameterFactory m_factory;
    CFFNetworkMIB m_networkMIB{m_store, m_factory};
    CFFSystemMIB m_systemMIB{m_store, m_factory};
    CFFNMAObjectDirectory m_directory{m_store, m_factory};
};

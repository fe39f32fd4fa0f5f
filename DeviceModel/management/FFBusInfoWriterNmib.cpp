/*
 * Writes the NMIB half of the build: stack capabilities, VCR list, data link layer, link schedules
 * and physical layer. The capabilities file gives the index of the first object of each group, and
 * the offsets below lead from there to the single objects. Most objects are read into the cache
 * and written at once, because the next read of the same kind replaces the values. Counts found in
 * a characteristics object decide how many entries follow and where the next list starts, so the
 * characteristics come first. Without the device, some sections stay untouched and others get
 * entries without values.
 */
#include "DeviceModel/management/FFBusInfoWriter.h"

#include <algorithm>
#include <bitset>

#include "DeviceModel/management/BusInfoItems.h"

// The sections of the network management.

using namespace BusInfo;

namespace
{
// Where an object stands behind the first one of its group.
enum ObjectOffset : WORD
{
    // The offsets start afresh with each group and are added to its first index: for a VCR list at
    // 300, the characteristics are object 301 and the entries begin at 302.
    VcrListCharacteristicsOffset = 1,
    VcrEntriesOffset = 2,  // the static entries, as many dynamic ones if there are any, the statistics

    DlmeBasicInfoOffset = 1,
    DlmeBasicStatisticsOffset = 2,

    LinkMasterInfoOffset = 1,
    CurrentLinkSettingsOffset = 6,
    ConfiguredLinkSettingsOffset = 7,
    LinkMasterStatisticsOffset = 8,
    LastValuesOffset = 9,

    ScheduleListCharacteristicsOffset = 1,
    ScheduleDescriptorsOffset = 2,

    ChannelStatesOffset = 1,
    PlmeBasicInfoOffset = 2,
};

enum LinkMasterCapability : BYTE
{
    // Each bit is tested by itself, so that a value of 0x03 brings both optional sections.
    HasLinkMasterStatistics = 0x01,
    HasLastValues = 0x02,
};

// 0 for an item that has not been written.
WORD GetNumber(const std::map<std::wstring_view, _bstr_t>& written, const wchar_t* element)
{
    // The text is read as a decimal number. An item behind a missing element was never written, so
    // it counts as 0, just like a written 0.
    return written.contains(element) ? CConversions::to_ushort(written.at(element), 10) : 0;
}

// The domains are taken to begin with the last object of the first half of the schedules' objects.
WORD GetFirstScheduleDomainIndex(const CNmOdDirectory& directory)
{
    const int schedules = (directory.GetNumberOfObjectsInDllLinkSchedule() - ScheduleDescriptorsOffset) / 2;
    return directory.GetLinkScheduleListOdIndex() + schedules + 1;
}

// One octet of the directory is taken as the index. 0: there is none.
WORD GetWireStatisticsIndex(std::span<const BYTE> directory, WORD channel)
{
    const size_t position = 22 + 2 * channel;
    return position < directory.size() ? directory[position] : 0;
}
}  // namespace

// The section DlmeBridge stays as it is: there is nothing to tell of a device that is no bridge.
void CFFBusInfoWriter::WriteNmib(Element vfd)
{
    const CBusInfoElement nmib = vfd.Select(L"NMIB");
    if (!nmib) return;
    // Each section is looked up from the NMIB anew, so one that is missing does not keep the next
    // from being written.
    WriteStackMgmt(nmib);
    m_reportProgress(50);
    WriteVcrList(nmib);
    WriteDlmeBasic(nmib);
    m_reportProgress(60);
    WriteDlmeLinkMaster(nmib);
    WriteLinkScheduleList(nmib);
    m_reportProgress(80);
    WritePlmeBasic(nmib);
}

void CFFBusInfoWriter::WriteStackMgmt(Element nmib)
{
    // Needs no test of m_readFromDevice: these rows are written in both kinds of build.
    WriteItems(nmib.Select(L"StackMgmt/StackCapabilities"), StackCapabilitiesRows);
}

void CFFBusInfoWriter::WriteVcrList(Element nmib)
{
    // Without the device, the whole section keeps what the document holds.
    if (!m_readFromDevice) return;
    const CBusInfoElement vcrList = nmib.Select(L"VcrList");
    const WORD index = m_nmDirectory.GetVcrListOdIndex();
    if (!WriteObject(vcrList, VcrListRows, &CFFMIBCache::ReadVcrListControl, index)) return;

    const Texts characteristics = WriteListCharacteristics(vcrList);
    const WORD configured = GetNumber(characteristics, L"NumCurrentlyConfigured");
    // The position runs on from list to list. With the list at 300 and 4 configured entries, the
    // static ones are 302 to 305. If dynamic entries are supported, they are 306 to 309 and the
    // statistics begin at 310; if not, the statistics begin at 306.
    WORD next = index + VcrEntriesOffset;
    WriteListOfVcrStaticEntries(vcrList, next, configured);
    next += configured;
    if (GetNumber(characteristics, L"DynamicsSupportedFlag"))
    {
        // There is no count for the dynamic entries alone; the number of configured ones serves
        // for both lists.
        WriteListOfVcrDynamicEntries(vcrList, next, configured);
        next += configured;
    }
    WriteListOfVcrStatisticsEntries(vcrList, next, GetNumber(characteristics, L"NumOfStatisticsEntries"));
}

CFFBusInfoWriter::Texts CFFBusInfoWriter::WriteListCharacteristics(Element vcrList)
{
    Texts written;
    WriteObject(vcrList.Select(L"ListCharacteristics"), ListCharacteristicsRows,
                &CFFMIBCache::ReadVcrListCharacteristics,
                m_nmDirectory.GetVcrListOdIndex() + VcrListCharacteristicsOffset, &written);
    // If an element was missing, the map ends before it, and the caller takes 0 for the counts
    // that are not there.
    return written;
}

void CFFBusInfoWriter::WriteListOfVcrStaticEntries(Element vcrList, WORD firstIndex, WORD count)
{
    // Returning before WriteEntries matters, as that would clear the list: with no entry
    // configured, the static ones of the document remain.
    if (count == 0) return;
    WriteEntries(vcrList.Select(L"ListOfVcrStaticEntries"), L"VcrStaticEntry", VcrStaticEntryRows,
                 &CFFMIBCache::ReadVcrStaticEntry, firstIndex, count);
}

void CFFBusInfoWriter::WriteListOfVcrDynamicEntries(Element vcrList, WORD firstIndex, WORD count)
{
    // The list is created if the document lacks it, even when no entry follows.
    const CBusInfoElement list = vcrList.SelectOrAppend(L"ListOfVcrDynamicEntries", ListCount);
    if (count == 0) return list.Set(ListCount, L"0");  // its entries stay, as the static ones do
    WriteEntries(list, L"VcrDynamicEntry", VcrDynamicEntryRows, &CFFMIBCache::ReadVcrDynamicEntry, firstIndex,
                 count);
}

void CFFBusInfoWriter::WriteListOfVcrStatisticsEntries(Element vcrList, WORD firstIndex, WORD count)
{
    if (count == 0) return;
    WriteEntries(vcrList.SelectOrAppend(L"ListOfVcrStatisticsEntries", ListCount), L"VcrStatisticsEntry",
                 VcrStatisticsEntryRows, &CFFMIBCache::ReadVcrStatisticsEntry, firstIndex, count);
}

void CFFBusInfoWriter::WriteDlmeBasic(Element nmib)
{
    const CBusInfoElement basic = nmib.Select(L"DlmeBasic");
    // The characteristics are written in both kinds of build; everything after them needs the
    // device.
    if (!WriteItems(basic.Select(L"DlmeBasicCharacteristics"), DlmeBasicCharacteristicsRows)) return;
    if (!m_readFromDevice) return;

    const WORD index = m_nmDirectory.GetDlmeBasicOdIndex();
    m_cache.ReadDlmeBasicInfo(index + DlmeBasicInfoOffset);
    if (!WriteItems(basic.Select(L"DlmeBasicInfo"), DlmeBasicInfoRows)) return;
    // The statistics are an optional object, which is requested only if the capabilities file
    // announces it.
    if (!m_restrictions.GetBasicStatisticsSupportedFlag()) return;

    m_cache.ReadDlmeBasicStatistics(index + DlmeBasicStatisticsOffset);
    // Section and items are added where they are missing, since the document need not have them.
    AddAndWriteItems(basic.SelectOrAppend(L"DlmeBasicStatistics"), DlmeBasicStatisticsRows);
}

void CFFBusInfoWriter::WriteDlmeLinkMaster(Element nmib)
{
    const WORD index = m_nmDirectory.GetDlmeLinkMasterOdIndex();
    if (index == 0) return;  // a basic device

    const CBusInfoElement linkMaster = nmib.Select(L"DlmeLinkMaster");
    // Two tables go into the same element: the capabilities in each build, the second table with
    // the group's first index only when the device is read.
    if (!WriteItems(linkMaster, DlmeLinkMasterCapabilitiesRows) || !m_readFromDevice) return;
    if (!WriteItems(linkMaster, DlmeLinkMasterRows, index)) return;

    WriteDlmeLinkMasterInfo(linkMaster);
    // Both settings pass through the same cached object, so the first has to be written before the
    // second is read. With the group at 330 they are the objects 336 and 337.
    WriteDlmeLinkSettings(linkMaster.Select(L"DlmeCurrentLinkSettings"), index + CurrentLinkSettingsOffset);
    WriteDlmeLinkSettings(linkMaster.Select(L"DlmeConfiguredLinkSettings"),
                          index + ConfiguredLinkSettingsOffset);
    const BYTE capabilities = m_restrictions.GetDlmeLinkMasterCapabilities();
    if (capabilities & HasLinkMasterStatistics) WriteDlmeLinkMasterStatistics(linkMaster);
    if (capabilities & HasLastValues) WriteLastValues(linkMaster);
}

void CFFBusInfoWriter::WriteDlmeLinkMasterInfo(Element linkMaster)
{
    WriteObject(linkMaster.Select(L"DlmeLinkMasterInfo"), DlmeLinkMasterInfoRows,
                &CFFMIBCache::ReadDlmeLinkMasterInfo,
                m_nmDirectory.GetDlmeLinkMasterOdIndex() + LinkMasterInfoOffset);
}

void CFFBusInfoWriter::WriteDlmeLinkSettings(Element settings, WORD index)
{
    WriteObject(settings.Select(L"DlmeLinkSettings"), DlmeLinkSettingsRows,
                &CFFMIBCache::ReadDlmeLinkSettings, index);
}

void CFFBusInfoWriter::WriteDlmeLinkMasterStatistics(Element linkMaster)
{
    // Added ahead of the read: if that fails, the build ends with the section already in the
    // document.
    const CBusInfoElement statistics = linkMaster.SelectOrAppend(L"DlmeLinkMasterStatistics");
    m_cache.ReadDlmeLinkMasterStatistics(m_nmDirectory.GetDlmeLinkMasterOdIndex() +
                                         LinkMasterStatisticsOffset);
    AddAndWriteItems(statistics, DlmeLinkMasterStatisticsRows);
}

void CFFBusInfoWriter::WriteLastValues(Element linkMaster)
{
    const CBusInfoElement lastValues = linkMaster.SelectOrAppend(L"LastValues");
    m_cache.ReadLastValues(m_nmDirectory.GetDlmeLinkMasterOdIndex() + LastValuesOffset);
    AddAndWriteItems(lastValues, LastValuesRows);
}

void CFFBusInfoWriter::WriteLinkScheduleList(Element nmib)
{
    const WORD index = m_nmDirectory.GetLinkScheduleListOdIndex();
    // An index of 0 means that there is no such group, and the section stays as it is.
    if (index == 0) return;

    const CBusInfoElement scheduleList = nmib.Select(L"LinkScheduleList");
    if (!WriteObject(scheduleList, LinkScheduleListRows, &CFFMIBCache::ReadLinkScheduleActivation, index))
        return;

    // The number of schedules has to be known before the two lists are reset. A build without the
    // device gets an empty map here, which gives 0 and, by the lower limit of 1, one descriptor
    // and one domain without values.
    const Texts characteristics = WriteLinkScheduleListCharacteristics(scheduleList);
    // The two lists are never empty.
    const WORD count = std::max<WORD>(GetNumber(characteristics, L"NumOfSchedules"), 1);
    WriteListOfScheduleDescriptors(scheduleList, count);
    WriteListOfScheduleDomains(scheduleList, count);
}

CFFBusInfoWriter::Texts CFFBusInfoWriter::WriteLinkScheduleListCharacteristics(Element scheduleList)
{
    Texts written;
    if (!m_readFromDevice) return written;
    WriteObject(scheduleList.Select(L"LinkScheduleListCharacteristics"), LinkScheduleListCharacteristicsRows,
                &CFFMIBCache::ReadLinkScheduleListCharacteristics,
                m_nmDirectory.GetLinkScheduleListOdIndex() + ScheduleListCharacteristicsOffset, &written);
    return written;
}

void CFFBusInfoWriter::WriteListOfScheduleDescriptors(Element scheduleList, WORD count)
{
    // The descriptors follow the characteristics: with the list at 400 and a count of 2 they are
    // 402 and 403.
    WriteEntries(scheduleList.Select(L"ListOfScheduleDescriptors"), L"ScheduleDescriptor",
                 ScheduleDescriptorRows, &CFFMIBCache::ReadScheduleDescriptor,
                 m_nmDirectory.GetLinkScheduleListOdIndex() + ScheduleDescriptorsOffset, count);
}

// Does not go through WriteEntries, because a domain is no record with items: its raw octets go
// into a single attribute.
void CFFBusInfoWriter::WriteListOfScheduleDomains(Element scheduleList, WORD count)
{
    constexpr wchar_t Domain[] = L"fftypes:domain";
    const CBusInfoElement list = scheduleList.Select(L"ListOfScheduleDomains");
    ResetList(list, count);
    for (WORD i = 0; i < count && list; ++i)
    {
        // A domain that the device refuses gives no octets, yet its entry is still appended, so
        // the entries keep to the listCount.
        const _bstr_t octets =
            m_readFromDevice ? m_cache.ReadRawObject(GetFirstScheduleDomainIndex(m_nmDirectory) + i) : L"";
        list.Append(L"ScheduleDomain", Domain).Set(Domain, PadEven(octets));
    }
}

void CFFBusInfoWriter::WritePlmeBasic(Element nmib)
{
    const CBusInfoElement basic = nmib.Select(L"PlmeBasic");
    const WORD index = m_nmDirectory.GetPlmeBasicOdIndex();
    // The channel states belong to PlmeBasic itself, the other two tables to elements below it.
    // With the group at 340, the states are object 341 and the basic information is 342. An
    // element missing in any of the three steps also leaves out the wire statistics.
    if (!WriteObject(basic, PlmeBasicRows, &CFFMIBCache::ReadChannelStates, index + ChannelStatesOffset))
        return;
    if (!WriteItems(basic.Select(L"PlmeBasicCharacteristics"), PlmeBasicCharacteristicsRows)) return;
    if (!WriteObject(basic.Select(L"PlmeBasicInfo"), PlmeBasicInfoRows, &CFFMIBCache::ReadPlmeBasicInfo,
                     index + PlmeBasicInfoOffset))
        return;
    WriteListOfMmeWireStatistics(nmib);
}

void CFFBusInfoWriter::WriteListOfMmeWireStatistics(Element nmib)
{
    constexpr wchar_t Name[] = L"ListOfMmeWireStatistics";
    // Removed before the tests below, so that no list of an earlier build remains when the
    // channels have no statistics or the device is not read.
    nmib.Remove(Name);
    // One bit for each channel, the lowest for channel 1: 0x05 gives a listCount of 2 and entries
    // for the channels 1 and 3.
    const std::bitset<8> channels = m_restrictions.GetChannelStatisticsSupported();
    if (channels.none() || !m_readFromDevice) return;

    // Read once for all channels, and before the list is appended: if the read throws, no
    // half-filled list is left.
    const std::vector<BYTE> directory =
        CConversions::to_byte_array(m_cache.ReadObjectAfterDirectory(), false);
    const CBusInfoElement list = nmib.Append(Name, ListCount);
    list.Set(ListCount, ToText(static_cast<DWORD>(channels.count())));
    for (WORD bit = 0; bit < channels.size(); ++bit)
        if (channels[bit]) WriteMmeWireStatistics(list, directory, bit + 1);
}

void CFFBusInfoWriter::WriteMmeWireStatistics(Element list, std::span<const BYTE> directory, WORD channel)
{
    const CBusInfoElement entry = list.Append(L"MmeWireStatistics");
    // The entry takes its values from the cache, so the read has to come before the rows are
    // written. The channel number goes along to the rows.
    if (const WORD index = GetWireStatisticsIndex(directory, channel)) m_cache.ReadMmeWireStatistics(index);
    AddAndWriteItems(entry, MmeWireStatisticsRows, channel);
}

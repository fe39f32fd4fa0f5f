/*
 * Declares the writer that carries a single build from the list of VFDs down to the single items.
 * WriteListOfH1NmaVfds is the way in; the private writers below it follow the nesting of the
 * document, first the SMIB, then the NMIB. They share the cache, the directories of the
 * capabilities file and the flag that tells whether the device is read. The generic helpers at the
 * end do the writing, driven by tables of rows.
 */
#pragma once

#include <functional>
#include <map>
#include <string_view>

#include "DeviceModel/management/BusInfoDocument.h"
#include "DeviceModel/management/BusInfoValues.h"

// One build of the bus information. A writer takes the parent of its section. At a missing element it stops,
// and the build goes on with the next section; a failure ends the build.
class CFFBusInfoWriter
{
public:
    using Element = const CBusInfoElement&;

    // The cache is held by reference and has to outlive the writer.
    CFFBusInfoWriter(const BusInfo::Sources& sources, bool readFromDevice,
                     std::function<void(short)> reportProgress);

    bool WriteListOfH1NmaVfds(Element list);  // false without the list or its one entry

private:
    using Reader = void (CFFMIBCache::*)(WORD index);
    using Texts = std::map<std::wstring_view, _bstr_t>;  // by element

    static constexpr wchar_t ListCount[] = L"fftypes:listCount";

    bool WriteH1NmaVfd(Element list);

    void WriteSmib(Element vfd);
    // Has to run before the other sections, since it may clear m_readFromDevice for them.
    void WriteSmAgent(Element smib);
    void WriteSyncAndScheduling(Element smib);
    void WriteAddressAssignment(Element smib);
    void WriteVfdList(Element smib);
    void WriteFbSchedule(Element smib);

    void WriteNmib(Element vfd);
    void WriteStackMgmt(Element nmib);
    void WriteVcrList(Element nmib);
    // Gives back the texts just written, from which WriteVcrList takes its counts.
    Texts WriteListCharacteristics(Element vcrList);
    void WriteListOfVcrStaticEntries(Element vcrList, WORD firstIndex, WORD count);
    void WriteListOfVcrDynamicEntries(Element vcrList, WORD firstIndex, WORD count);
    void WriteListOfVcrStatisticsEntries(Element vcrList, WORD firstIndex, WORD count);
    void WriteDlmeBasic(Element nmib);
    void WriteDlmeLinkMaster(Element nmib);
    void WriteDlmeLinkMasterInfo(Element linkMaster);
    // Serves the current and the configured settings alike; the index decides which object is
    // read.
    void WriteDlmeLinkSettings(Element settings, WORD index);
    void WriteDlmeLinkMasterStatistics(Element linkMaster);
    void WriteLastValues(Element linkMaster);
    void WriteLinkScheduleList(Element nmib);
    Texts WriteLinkScheduleListCharacteristics(Element scheduleList);
    void WriteListOfScheduleDescriptors(Element scheduleList, WORD count);
    void WriteListOfScheduleDomains(Element scheduleList, WORD count);
    void WritePlmeBasic(Element nmib);
    void WriteListOfMmeWireStatistics(Element nmib);
    void WriteMmeWireStatistics(Element list, std::span<const BYTE> directory, WORD channel);

    // The first two give false at a missing element.
    bool WriteItems(Element section, BusInfo::Items items, WORD number = 0, Texts* written = nullptr);
    // Calls the reader with the index and then passes the same index to the rows.
    bool WriteObject(Element section, BusInfo::Items items, Reader reader, WORD index,
                     Texts* written = nullptr);
    // For sections that the template may hold without their items.
    void AddAndWriteItems(Element section, BusInfo::Items items, WORD number = 0);
    void WriteEntries(Element list, const wchar_t* entry, BusInfo::Items items, Reader reader,
                      WORD firstIndex, WORD count);
    static void AddItems(Element section, BusInfo::Items items);  // those that are missing
    static void ResetList(Element list, WORD count);

    // Has to stay ahead of the four references below: members are initialised in the order of
    // their declaration, and these are taken from this one.
    const BusInfo::Sources m_sources;
    CFFMIBCache& m_cache = m_sources.cache;
    const CNmOdDirectory& m_nmDirectory = m_sources.capabilities.GetNetworkManagement().GetNmOdDirectory();
    const CNmRestrictions& m_restrictions = m_sources.capabilities.GetNetworkManagement().GetNmRestrictions();
    const CSmOdDirectory& m_smDirectory = m_sources.capabilities.GetSystemManagement().GetSmOdDirectory();
    // Not const like its neighbours, because WriteSmAgent clears it when the device cannot be
    // reached.
    bool m_readFromDevice;
    const std::function<void(short)> m_reportProgress;  // percent
};

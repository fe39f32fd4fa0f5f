/*
 * Fills the bus information from tables of rows, each pairing an element with a source for its
 * text, and holds the helpers that both halves of the build use. WriteListOfH1NmaVfds leads to the
 * one VFD entry, whose SMIB is written before its NMIB. For an object of the device, the cache is
 * read first and the rows are written afterwards. The sections share m_readFromDevice, which can
 * drop to false on the way, so their order matters.
 */
#include "DeviceModel/management/FFBusInfoWriter.h"

#include <utility>

#include "DeviceModel/management/BusInfoItems.h"
#include "framework/foundation/BaseException.h"

// The build as a whole, what all sections do, and the sections of the system management.

using namespace BusInfo;

CFFBusInfoWriter::CFFBusInfoWriter(const Sources& sources, bool readFromDevice,
                                   std::function<void(short)> reportProgress)
    : m_sources(sources), m_readFromDevice(readFromDevice), m_reportProgress(std::move(reportProgress))
{
}

bool CFFBusInfoWriter::WriteListOfH1NmaVfds(Element list)
{
    if (!list) return false;
    list.Set(ListCount, L"1");
    m_reportProgress(1);
    return WriteH1NmaVfd(list);
}

bool CFFBusInfoWriter::WriteH1NmaVfd(Element list)
{
    const CBusInfoElement vfd = list.Select(L"H1NmaVfd");
    if (!vfd) return false;
    WriteSmib(vfd);
    m_reportProgress(30);
    WriteNmib(vfd);
    return true;
}

// Rows are written in their order up to the first missing element, and those before it stay
// written. The number goes unchanged to each source: an object index for some tables, a running
// number for others.
bool CFFBusInfoWriter::WriteItems(Element section, Items items, WORD number, Texts* written)
{
    for (const BusInfoItem& item : items)
    {
        const CBusInfoElement element = section.Select(item.element);
        if (!element) return false;
        const _bstr_t text = item.form(item.source(m_sources, number));
        element.Set(item.attribute, text);
        // The key is a view of the row's own name, so the rows have to outlive the map.
        if (written) written->emplace(item.element, text);
    }
    return true;
}

// A build that does not read the device writes what the object holds.
bool CFFBusInfoWriter::WriteObject(Element section, Items items, Reader reader, WORD index, Texts* written)
{
    // The section is tested first, so that a missing one costs no request to the device.
    if (section && m_readFromDevice) (m_cache.*reader)(index);
    return WriteItems(section, items, index, written);
}

void CFFBusInfoWriter::AddAndWriteItems(Element section, Items items, WORD number)
{
    AddItems(section, items);
    WriteItems(section, items, number);
}

// A build that does not read the device leaves the entries empty.
void CFFBusInfoWriter::WriteEntries(Element list, const wchar_t* entry, Items items, Reader reader,
                                    WORD firstIndex, WORD count)
{
    ResetList(list, count);
    for (WORD i = 0; i < count && list; ++i)
    {
        // With firstIndex 300 and a count of 3, the objects 300, 301 and 302 are read in turn.
        // Each entry is written before the next read, which replaces the values in the cache.
        const CBusInfoElement element = list.Append(entry);
        AddItems(element, items);
        if (m_readFromDevice) WriteObject(element, items, reader, firstIndex + i);
    }
}

void CFFBusInfoWriter::AddItems(Element section, Items items)
{
    for (const BusInfoItem& item : items) section.SelectOrAppend(item.element, item.attribute);
}

void CFFBusInfoWriter::ResetList(Element list, WORD count)
{
    // In XPath, node() matches children of every kind but no attributes, so those of the list
    // survive.
    list.Remove(L"node()");
    list.Set(ListCount, ToText(count));
}

void CFFBusInfoWriter::WriteSmib(Element vfd)
{
    const CBusInfoElement smib = vfd.Select(L"SMIB");
    if (!smib) return;
    WriteSmAgent(smib);
    m_reportProgress(10);
    WriteSyncAndScheduling(smib);
    WriteAddressAssignment(smib);
    m_reportProgress(20);
    WriteVfdList(smib);
    WriteFbSchedule(smib);
}

void CFFBusInfoWriter::WriteSmAgent(Element smib)
{
    const CBusInfoElement agent = smib.Select(L"SmAgent");
    if (!WriteItems(agent, SmSupportRows) || !m_readFromDevice) return;
    // A failure here does not end the build, unlike one in a later section. With the flag cleared,
    // all that follows is handled as in a build that does not read the device.
    try
    {
        WriteItems(agent, SmTimerRows, m_smDirectory.GetSmAgentStartingOdIndex());
    }
    catch (const CBaseException&)
    {
        // The device is out of reach, and the user has been told so.
        m_readFromDevice = false;
    }
}

void CFFBusInfoWriter::WriteSyncAndScheduling(Element smib)
{
    if (!m_readFromDevice) return;
    WriteItems(smib.Select(L"SyncAndScheduling"), SyncAndSchedulingRows,
               m_smDirectory.GetSyncAndSchedulingStartingOdIndex());
}

void CFFBusInfoWriter::WriteAddressAssignment(Element smib)
{
    if (!m_readFromDevice) return;
    WriteItems(smib.Select(L"AddressAssignment"), AddressAssignmentRows,
               m_smDirectory.GetAddressAssignmentStartingOdIndex());
}

void CFFBusInfoWriter::WriteVfdList(Element smib)
{
    const WORD count = m_smDirectory.GetNumberOfVfdListObjects();
    // A count of 0 leaves the list as the template has it, its listCount included.
    if (count == 0) return;

    const CBusInfoElement list = smib.Select(L"VfdList");
    ResetList(list, count);
    for (WORD i = 0; i < count; ++i) AddAndWriteItems(list.Append(L"VfdRefEntry"), VfdRefEntryRows, i + 1);
}

void CFFBusInfoWriter::WriteFbSchedule(Element smib)
{
    const CBusInfoElement schedule = smib.Select(L"FbSchedule");
    if (!schedule.Select(L"Version")) return;

    const WORD index = m_smDirectory.GetFbScheduleStartingOdIndex();
    if (m_readFromDevice) WriteItems(schedule, FbScheduleRows, index);
    // The entries lie directly behind the schedule's first object: with index 260 and a count of 2
    // they are 261 and 262.
    if (const WORD count = m_smDirectory.GetNumberOfFbScheduleObjects())
        WriteEntries(schedule.Select(L"ListOfFbStartEntries"), L"FbStartEntry", FbStartEntryRows,
                     &CFFMIBCache::ReadFbStartEntry, index + 1, count);
}

#include "DeviceModel/capabilities/SystemManagement.h"

#include "DeviceModel/capabilities/CffKeywords.h"

namespace
{
constexpr CffKey VfdKeys[] = {
    {L"VFD_REF", ReadUInt16},
    {L"VFD_TAG", ReadText  },
};

constexpr CffKey OdDirectoryKeys[] = {
    {L"DirectoryRevisionNumber",                     ReadUInt16},
    {L"NumberOfDirectoryObjects",                    ReadUInt16},
    {L"TotalNumberOfDirectoryEntries",               ReadUInt16},
    {L"DirectoryIndexOfFirstCompositeListReference", ReadUInt16},
    {L"NumberOfCompositeListReference",              ReadUInt16},
    {L"SmAgentStartingOdIndex",                      ReadUInt16},
    {L"NumberOfSmAgentObjects",                      ReadUInt16},
    {L"SyncAndSchedulingStartingOdIndex",            ReadUInt16},
    {L"NumberOfSyncAndSchedulingObjects",            ReadUInt16},
    {L"AddressAssignmentStartingOdIndex",            ReadUInt16},
    {L"NumberOfAddressAssignmentObjects",            ReadUInt16},
    {L"VfdListStartingOdIndex",                      ReadUInt16},
    {L"NumberOfVfdListObjects",                      ReadUInt16},
    {L"FbScheduleStartingOdIndex",                   ReadUInt16},
    {L"NumberOfFbScheduleObjects",                   ReadUInt16},
};

constexpr CffKey CapabilityKeys[] = {
    {L"SM_SUPPORT", ReadKeywords<SmSupportFromString, DWORD>},
};
}  // namespace

CSmVfd::CSmVfd() : CNumberedCffSection(VfdKeys) {}

CSmOdDirectory::CSmOdDirectory() : CCffSection(L"[SM OD Directory]", OdDirectoryKeys) {}

CSmCapabilities::CSmCapabilities() : CCffSection(L"[SM Capability]", CapabilityKeys) {}

#pragma once

#include <map>

#include "DeviceModel/capabilities/CffSection.h"

inline constexpr CffHeader SmVfdHeader{L"[SM VFD", L"]"};

// [SM VFD 1]: a virtual field device and the tag under which it is connected. 1 is the management, 2 the
// blocks.
class CSmVfd : public CNumberedCffSection<SmVfdHeader>
{
public:
    CSmVfd();

    BYTE GetVfdNumber() const { return GetKey(); }
    WORD GetVfdRef() const { return GetNumber(L"VFD_REF"); }
    _bstr_t GetVfdTag() const { return GetText(L"VFD_TAG"); }
};

// [SM OD Directory]: where the objects of the system management begin.
class CSmOdDirectory : public CCffSection
{
public:
    CSmOdDirectory();

    WORD GetSmAgentStartingOdIndex() const { return GetNumber(L"SmAgentStartingOdIndex"); }
    WORD GetSyncAndSchedulingStartingOdIndex() const
    {
        return GetNumber(L"SyncAndSchedulingStartingOdIndex");
    }
    WORD GetAddressAssignmentStartingOdIndex() const
    {
        return GetNumber(L"AddressAssignmentStartingOdIndex");
    }
    WORD GetNumberOfVfdListObjects() const { return GetNumber(L"NumberOfVfdListObjects"); }
    WORD GetFbScheduleStartingOdIndex() const { return GetNumber(L"FbScheduleStartingOdIndex"); }
    WORD GetNumberOfFbScheduleObjects() const { return GetNumber(L"NumberOfFbScheduleObjects"); }
};

// [SM Capability]
class CSmCapabilities : public CCffSection
{
public:
    CSmCapabilities();

    DWORD GetSmSupport() const { return GetNumber(L"SM_SUPPORT"); }
};

// The numbers of the two VFDs that every device has.
inline constexpr WORD ManagementVfdNumber = 1;
inline constexpr WORD FunctionBlockVfdNumber = 2;

// All that the capabilities file says about the system management; empty until a file has been read.
class CSystemManagement
{
public:
    using SmVfds = std::map<WORD, CSmVfd>;  // by number

    void SetSmVfds(SmVfds vfds) { m_vfds = std::move(vfds); }
    void SetSmOdDirectory(CSmOdDirectory directory) { m_odDirectory = std::move(directory); }
    void SetSmCapabilities(CSmCapabilities capabilities) { m_capabilities = std::move(capabilities); }

    const SmVfds& GetSmVfds() const { return m_vfds; }
    const CSmOdDirectory& GetSmOdDirectory() const { return m_odDirectory; }
    const CSmCapabilities& GetSmCapabilities() const { return m_capabilities; }

private:
    SmVfds m_vfds;
    CSmOdDirectory m_odDirectory;
    CSmCapabilities m_capabilities;
};

#pragma once

#include "DeviceModel/capabilities/DeviceHeader.h"
#include "DeviceModel/capabilities/FBAP.h"
#include "DeviceModel/capabilities/NetworkManagement.h"
#include "DeviceModel/capabilities/SystemManagement.h"

// Reads the device's capabilities file: a text of sections in brackets with lines "key=value".
class CCffExtractor
{
public:
    // False for a file that cannot be read: the log tells why, and what a file said before stays in force.
    bool Extract(const _bstr_t& path);

    const CFileHeader& GetFileHeader() const { return m_fileHeader; }
    const CNetworkManagement& GetNetworkManagement() const { return m_networkManagement; }
    const CSystemManagement& GetSystemManagement() const { return m_systemManagement; }
    const CFBAP& GetFBAP() const { return m_fbap; }

    // That no section has taken: unknown keys and headers, and values that could be left out.
    const std::wstring& GetRejectedLines() const { return m_rejectedLines; }

private:
    CFileHeader m_fileHeader;
    CNetworkManagement m_networkManagement;
    CSystemManagement m_systemManagement;
    CFBAP m_fbap;
    std::wstring m_rejectedLines;
};

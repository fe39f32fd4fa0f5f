#pragma once

#include <map>

#include "DeviceModel/capabilities/CffSection.h"

// [NM OD Directory]: where the objects of the network management begin.
class CNmOdDirectory : public CCffSection
{
public:
    CNmOdDirectory();

    WORD GetVcrListOdIndex() const { return GetNumber(L"VcrListOdIndex"); }
    WORD GetDlmeBasicOdIndex() const { return GetNumber(L"DlmeBasicOdIndex"); }
    WORD GetDlmeLinkMasterOdIndex() const { return GetNumber(L"DlmeLinkMasterOdIndex"); }
    WORD GetLinkScheduleListOdIndex() const { return GetNumber(L"LinkScheduleListOdIndex"); }
    WORD GetNumberOfObjectsInDllLinkSchedule() const
    {
        return GetNumber(L"NumberOfObjectsInDllLinkSchedule");
    }
    WORD GetPlmeBasicOdIndex() const { return GetNumber(L"PlmeBasicOdIndex"); }
};

// [NM Restrictions]: what the communication stack of the device can do.
class CNmRestrictions : public CCffSection
{
public:
    CNmRestrictions();

    DWORD GetFasArTypesAndRolesSupported() const { return GetNumber(L"FasArTypesAndRolesSupported"); }
    WORD GetMaxDlsapAddressesSupported() const { return GetNumber(L"MaxDlsapAddressSupported"); }
    WORD GetMaxDlcepAddressesSupported() const { return GetNumber(L"MaxDlcepAddressSupported"); }
    BYTE GetDlcepDeliveryFeaturesSupported() const { return GetNumber(L"DlcepDeliveryFeaturesSupported"); }
    WORD GetVersionOfNmSpecSupported() const { return GetNumber(L"VersionOfNmSpecSupported"); }
    BYTE GetAgentFunctionsSupported() const { return GetNumber(L"AgentFunctionsSupported"); }
    DWORD GetFmsFeaturesSupportedFirst() const { return GetNumber(L"FmsFeaturesSupported"); }
    DWORD GetFmsFeaturesSupportedSecond() const { return GetSecondNumber(L"FmsFeaturesSupported"); }
    BYTE GetVersion() const { return GetNumber(L"Version"); }
    bool GetBasicStatisticsSupportedFlag() const { return GetNumber(L"BasicStatisticsSupportedFlag"); }
    DWORD GetDlDeviceConformance() const { return GetNumber(L"DlDeviceConformance"); }
    BYTE GetDlOperatFunctionalClass() const { return GetNumber(L"DlOperatFunctionalClass"); }
    BYTE GetMaxEntries() const { return GetNumber(L"MaxEntries"); }
    BYTE GetNumPermanentEntries() const { return GetNumber(L"NumPermanentEntries"); }
    bool GetDynamicsSupportedFlag() const { return GetNumber(L"DynamicsSupportedFlag"); }
    BYTE GetStatisticsSupported() const { return GetNumber(L"StatisticsSupported"); }
    BYTE GetMaxSchedulingOverhead() const { return GetNumber(L"MaximumSchedulingOverhead"); }
    BYTE GetDlmeLinkMasterCapabilities() const { return GetNumber(L"DlmeLinkMasterCapabilitiesVariable"); }
    BYTE GetChannelStatisticsSupported() const { return GetNumber(L"ChannelStatisticsSupported"); }
    // Hexadecimal digits.
    _bstr_t GetMediumAndDataRatesSupported() const { return GetText(L"MediumAndDataRatesSupported"); }
    WORD GetIecVersion() const { return GetNumber(L"IecVersion"); }
    BYTE GetNumOfChannels() const { return GetNumber(L"NumberOfChannels"); }
    BYTE GetPowerMode() const { return GetNumber(L"PowerMode"); }
};

// [Client Restrictions]
class CClientRestrictions : public CCffSection
{
public:
    CClientRestrictions();
};

// [Server Restrictions]
class CServerRestrictions : public CCffSection
{
public:
    CServerRestrictions();
};

inline constexpr CffHeader VcrUsageHeader{L"[NM VCR Usage", L"]"};

// [NM VCR Usage 1]: a communication relationship as the device is delivered with it.
class CNmVcrUsage : public CNumberedCffSection<VcrUsageHeader>
{
public:
    CNmVcrUsage();

    BYTE GetVcrNumber() const { return GetKey(); }
};

// All that the capabilities file says about the network management; empty until a file has been read.
class CNetworkManagement
{
public:
    using VcrUsages = std::map<WORD, CNmVcrUsage>;  // by number

    void SetNmOdDirectory(CNmOdDirectory directory) { m_odDirectory = std::move(directory); }
    void SetNmRestrictions(CNmRestrictions restrictions) { m_restrictions = std::move(restrictions); }
    void SetClientRestrictions(CClientRestrictions restrictions)
    {
        m_clientRestrictions = std::move(restrictions);
    }
    void SetServerRestrictions(CServerRestrictions restrictions)
    {
        m_serverRestrictions = std::move(restrictions);
    }
    void SetVcrUsages(VcrUsages usages) { m_vcrUsages = std::move(usages); }

    const CNmOdDirectory& GetNmOdDirectory() const { return m_odDirectory; }
    const CNmRestrictions& GetNmRestrictions() const { return m_restrictions; }

private:
    CNmOdDirectory m_odDirectory;
    CNmRestrictions m_restrictions;
    CClientRestrictions m_clientRestrictions;
    CServerRestrictions m_serverRestrictions;
    VcrUsages m_vcrUsages;
};

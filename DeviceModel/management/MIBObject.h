#pragma once

#include <span>
#include <vector>

#include "DeviceModel/parameters/ParameterTypes.h"

class CFFParameterFactory;
class CPrimitiveParameter;
class IVirtualMemory;

// The variables and records of the device's management information base (MIB).
enum class MIBObjectId
{
    StackCapabilities,
    VcrListControlVariable,
    VcrListCharacteristics,
    VcrStaticEntry,
    VcrDynamicEntry,
    VcrStatisticsEntry,
    DlmeBasicCharacteristics,
    DlmeBasicInfo,
    DlmeBasicStatistics,
    DlmeLinkMasterCapabilitiesVariable,
    PrimaryLinkMasterFlagVariable,
    LiveListStatusArray,
    MaxTokenHoldTime,
    BootOperatFunctionalClass,
    DlmeLinkMasterInfo,
    DlmeLinkSettings,
    DlmeLinkMasterStatistics,
    LastValues,
    LinkScheduleActivation,
    LinkScheduleListCharacteristics,
    ScheduleDescriptor,
    ChannelStates,
    PlmeBasicInfo,
    PlmeBasicCharacteristics,
    MmeWireStatistics,
    CurrentTime,
    TimeLastReceived,
    DeviceId,
    PdTag,
    FbStartEntry,
    ODObjectDescription,
    NMAObjectDirectory,
};

// The items in which the answer to a read of the object lands, in the order of its octets.
std::vector<ParameterID> GetReadItems(MIBObjectId object);

// A view of the items of one object. They belong to the store, and hold zeros until the object is read.
// Any thread may ask for a text.
class CMIBObject
{
public:
    CMIBObject(const CMIBObject&) = delete;
    CMIBObject& operator=(const CMIBObject&) = delete;
    virtual ~CMIBObject() = default;

protected:
    CMIBObject(MIBObjectId id, IVirtualMemory& store, CFFParameterFactory& factory);  // creates the items

    _bstr_t GetText(const wchar_t* field) const;
    _bstr_t GetTimeAsHex(const wchar_t* field) const;      // 16 digits, lower case
    _bstr_t GetTimeAsDecimal(const wchar_t* field) const;  // without a sign
    // Zeros follow too few octets. An index past the end throws.
    void SetArrayElement(const wchar_t* field, WORD index, std::span<const BYTE> octets);

private:
    CPrimitiveParameter& GetItem(const wchar_t* field) const;

    const MIBObjectId m_id;
    IVirtualMemory& m_store;
};

template <MIBObjectId Id>
class CMIBObjectOf : public CMIBObject
{
public:
    CMIBObjectOf(IVirtualMemory& store, CFFParameterFactory& factory) : CMIBObject(Id, store, factory) {}
};

#pragma once

#include <memory>
#include <span>
#include <vector>

#include "DeviceModel/parameters/ParameterData.h"

class CValueWrapper;

// A value as the device sends it, except that numbers stand in the machine's byte order.
class ITransmittable
{
public:
    virtual ~ITransmittable() = default;
    virtual void SetRawValue(std::span<const BYTE> octets) = 0;  // too few throw, surplus ones are left out
    virtual size_t GetRawSize() const = 0;
    virtual std::span<const BYTE> GetRawValue() const = 0;  // valid until the store or the value changes
};

class IRuntimeEvaluation
{
public:
    virtual ~IRuntimeEvaluation() = default;
    virtual CValueWrapper* GetValueWrapper() const = 0;
};

// A value as the user sees and types it.
class IDisplayable
{
public:
    virtual ~IDisplayable() = default;
    virtual _bstr_t GetEngineeringValue() const = 0;
    // A refused text leaves its reason in errorText.
    virtual bool SetFromEngineeringValue(const _bstr_t& text, _bstr_t& errorText) = 0;
    virtual _bstr_t GetUnitText() const = 0;
    virtual _bstr_t GetHelp() const = 0;  // these two are language keys
    virtual _bstr_t GetLabel() const = 0;
};

// An item of the device model.
class CParameterBase : public ITransmittable, public IRuntimeEvaluation, public IDisplayable
{
public:
    CParameterBase(const CParameterBase&) = delete;
    CParameterBase& operator=(const CParameterBase&) = delete;
    ~CParameterBase() override;

    ParameterID GetId() const { return m_id; }
    virtual EParameterType GetParameterKind() const = 0;
    virtual const BYTE* GetValueData() const = 0;  // as stored in the main image; null for an array
    _bstr_t GetName() const { return m_data->name; }
    _bstr_t GetLabel() const override { return m_data->labelKey; }
    void SetLabel(CLiteral key) { ChangeData().labelKey = key; }
    _bstr_t GetLabelText() const;  // the name where there is no label
    _bstr_t GetFullLabel() const;  // for a message, which stands on no page
    _bstr_t GetAuditName() const;  // the full label where the name says too little
    virtual _bstr_t GetAuditValue() const { return GetEngineeringValue(); }
    _bstr_t GetHelp() const override { return m_data->helpKey; }
    void SetHelp(CLiteral key) { ChangeData().helpKey = key; }
    bool IsDynamic() const { return m_data->dynamic; }
    void SetDynamic(bool dynamic) { ChangeData().dynamic = dynamic; }
    _bstr_t GetAdditionalDescription() const { return L"<AdditionalDescription/>"; }

    // When the value last came from the device, in milliseconds. Compare it with GetCurrentTime only.
    ULONGLONG GetTimeStamp() const { return m_timeStamp; }
    void SetTimeStamp(ULONGLONG time) { m_timeStamp = time; }
    static ULONGLONG GetCurrentTime() { return GetTickCount64(); }

protected:
    // Data with lists that belong to the parameter itself.
    struct OwnData : ParameterData
    {
        explicit OwnData(const ParameterData& data);

        std::vector<CNumericRange> ranges;
        std::vector<CPossibleEnumValue> possibleValues;
    };

    CParameterBase(const ParameterData& data, ParameterID id) : m_data(&data), m_id(id) {}

    const ParameterData& GetData() const { return *m_data; }
    const OwnData* GetOwnData() const { return m_ownData.get(); }
    OwnData& ChangeData();  // copies the data at its first call

private:
    friend class CParameterFactory;  // hands over data that no table holds

    const ParameterData* m_data;
    std::unique_ptr<OwnData> m_ownData;
    ULONGLONG m_timeStamp = GetCurrentTime();
    const ParameterID m_id;
};

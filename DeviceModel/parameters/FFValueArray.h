#pragma once

#include "DeviceModel/parameters/TypedParameter.h"
#include "DeviceModel/parameters/ValueWrapper.h"

// Elements of one size in one block of octets, in the device's byte order.
class CFFValueArrayValueWrapper : public CValueWrapper
{
public:
    CFFValueArrayValueWrapper(const ParameterData& data, ParameterID id, IVirtualMemory& store);

    size_t GetElementSize() const { return m_elementSize; }
    std::span<const BYTE> GetElementBytes(size_t index, ImageKind kind) const;
    void SetElementBytes(size_t index, std::span<const BYTE> octets);  // too few throw
    _bstr_t ElementToString(size_t index) const;                       // hexadecimal digits
    _bstr_t ToString() const override;

private:
    const size_t m_elementSize;
};

// A template parameter, which the store must hold already, tells the type of the elements. Where it has the
// id after the array's, the ids behind it are the elements as parameters of their own: they get each value
// that arrives from the device.
class CFFValueArray : public CParameterWith<CFFValueArrayValueWrapper>
{
public:
    CFFValueArray(const ParameterData& data, ParameterID id, IVirtualMemory& store);

    void SetRawValue(std::span<const BYTE> octets) override { UpdateValueFromCommunication(octets); }
    const BYTE* GetValueData() const override { return nullptr; }
    // A list of elements with their octets, "n;index:octets;index:octets;". Throws when n is no number.
    bool SetFromEngineeringValue(const _bstr_t& text, _bstr_t& errorText) override;

    size_t GetElementCount() const { return m_descriptions.size(); }
    size_t GetElementSize() const { return GetValueWrapper()->GetElementSize(); }
    EParameterType GetElementKind() const { return m_template.GetParameterKind(); }
    EValueType GetElementValueType() const { return m_template.GetValueType(); }

    // An index past the end throws.
    std::span<const BYTE> GetElementData(size_t index) const;  // in the main image
    _bstr_t GetElementAt(size_t index) const;                  // in the current image, as hexadecimal digits
    _bstr_t GetElementDescription(size_t index) const;
    void SetElement(size_t index, std::span<const BYTE> octets, const _bstr_t& description);
    void TakeElement(ParameterID id);  // the value of an element that is a parameter of its own

private:
    void UpdateValueFromCommunication(std::span<const BYTE> octets);
    void CheckIndex(size_t index) const;
    ParameterID GetFirstElementId() const { return GetId() + 2; }  // between them stands the template

    const CPrimitiveParameter& m_template;
    std::vector<_bstr_t> m_descriptions;
};

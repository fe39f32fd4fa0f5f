#pragma once

#include "DeviceModel/parameters/PrimitiveParameter.h"

class CUIElement;

// Seconds after which a value that the device can change by itself counts as not available.
constexpr DWORD DefaultAgeLimit = 10;
constexpr DWORD NoAgeLimit = 0xFFFFFFFF;

constexpr wchar_t EmptyControlData[] = L"<ControlData />";

struct ParameterState
{
    bool available = true;
    bool modified = false;  // edited, and not applied yet
    bool semanticError = false;
    _bstr_t errorText;  // a check can also have something to say about a value that it lets pass
};

// Describes the parameters of a store for the user interface, each in a ControlData element. That of an
// unknown parameter is empty, and so is one that fails, which is logged. The caller holds the lock of the
// store.
class IParameterDescriptionBuilder
{
public:
    virtual ~IParameterDescriptionBuilder() = default;
    virtual _bstr_t GetParameterDescription(ParameterID id, bool enabled) const = 0;
    virtual void AppendParameterDescription(const CUIElement& parent, ParameterID id, bool enabled) const = 0;
    virtual void SetParameterStore(IVirtualMemory* store) = 0;
    virtual void SetAgeLimit(DWORD seconds) = 0;
    virtual DWORD GetAgeLimit() const = 0;
    virtual void SetUseNameAsLabel(bool useName) = 0;
};

class ICustomParameterDescriptionBuilder : public IParameterDescriptionBuilder
{
public:
    virtual _bstr_t DescribeValue(ParameterID id, DescriptionKind& kind) const = 0;
};

class CParameterDescriptionBuilder : public ICustomParameterDescriptionBuilder
{
public:
    explicit CParameterDescriptionBuilder(IVirtualMemory* store) : m_store(store) {}  // or null
    CParameterDescriptionBuilder(const CParameterDescriptionBuilder&) = delete;
    CParameterDescriptionBuilder& operator=(const CParameterDescriptionBuilder&) = delete;

    _bstr_t GetParameterDescription(ParameterID id, bool enabled) const override;
    void AppendParameterDescription(const CUIElement& parent, ParameterID id, bool enabled) const override;
    void SetParameterStore(IVirtualMemory* store) override { m_store = store; }
    void SetAgeLimit(DWORD seconds) override { m_ageLimit = seconds; }
    DWORD GetAgeLimit() const override { return m_ageLimit; }
    void SetUseNameAsLabel(bool useName) override { m_useNameAsLabel = useName; }
    _bstr_t DescribeValue(ParameterID id, DescriptionKind& kind) const override;

    // Fills an element that exists, with all but the parameter's state. Needs no store; failures are thrown.
    void DescribeParameterByKind(IXMLDOMNode* element, const CParameterBase& parameter,
                                 bool withValidators) const;
    ParameterState GetParameterState(const CParameterBase& parameter) const;

protected:
    // For the value types that are particular to a fieldbus.
    virtual void AddCustomAttributes(IXMLDOMNode*, const CPrimitiveParameter&) const {}
    virtual DescriptionKind GetDescriptionKind(const CPrimitiveParameter&) const { return DescriptionOther; }

private:
    const CParameterBase* FindParameter(ParameterID id) const;
    DescriptionKind GetKind(const CParameterBase& parameter) const;
    bool IsTooOld(const CParameterBase& parameter) const;
    void Describe(const CUIElement& element, const CParameterBase& parameter, bool enabled) const;
    void DescribeByKind(const CUIElement& element, const CParameterBase& parameter,
                        bool withValidators) const;
    void DescribeIdentity(const CUIElement& element, const CPrimitiveParameter& parameter) const;
    void DescribeAccess(const CUIElement& element, const CPrimitiveParameter& parameter) const;
    void DescribeValueType(const CUIElement& element, const CPrimitiveParameter& parameter,
                           bool withValidators) const;

    IVirtualMemory* m_store;
    DWORD m_ageLimit = DefaultAgeLimit;
    bool m_useNameAsLabel = false;
};

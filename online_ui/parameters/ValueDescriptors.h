#pragma once

#include <vector>

#include "online_ui/common/BitEnumerator.h"
#include "online_ui/parameters/ParameterDescriptor.h"

class CNumericParameterDescriptor : public CParameterDescriptor
{
public:
    CNumericParameterDescriptor(long dataSetId, ParameterID id, IParameterAccess* access,
                                const _bstr_t& document);

    const _bstr_t& GetMinimum() const { return m_minimum; }
    const _bstr_t& GetMaximum() const { return m_maximum; }

private:
    void LoadKindAttributes(IXMLDOMNode* controlData) override;

    _bstr_t m_minimum;
    _bstr_t m_maximum;
};

class CStringParameterDescriptor : public CParameterDescriptor
{
public:
    static constexpr long NoLength = -1;

    CStringParameterDescriptor(long dataSetId, ParameterID id, IParameterAccess* access,
                               const _bstr_t& document);

    bool IsPackedAscii() const { return GetValueType() == EPackedAscii; }
    long GetStringLength() const { return m_stringLength; }

private:
    void LoadKindAttributes(IXMLDOMNode* controlData) override;

    long m_stringLength = NoLength;
};

struct EnumChoiceEntry
{
    _bstr_t caption;
    _bstr_t tooltip;
    DWORD value = 0;
};

// Of two entries with one value the later gives the texts; a value without an entry has none. An entry whose
// value is no number fails the load.
class CEnumParameterDescriptor : public CParameterDescriptor
{
public:
    CEnumParameterDescriptor(long dataSetId, ParameterID id, IParameterAccess* access,
                             const _bstr_t& document);

    const std::vector<EnumChoiceEntry>& GetChoices() const { return m_choices; }
    _bstr_t GetCaption(DWORD value) const;
    _bstr_t GetChoiceTooltip(DWORD value) const;

private:
    void LoadKindAttributes(IXMLDOMNode* controlData) override;

    std::vector<EnumChoiceEntry> m_choices;
};

// Its entries behave as those of an enumeration.
class CBitEnumParameterDescriptor : public CParameterDescriptor
{
public:
    CBitEnumParameterDescriptor(long dataSetId, ParameterID id, IParameterAccess* access,
                                const _bstr_t& document);

    const std::vector<CBitEnumerator>& GetBitEnumerators() const { return m_bits; }
    _bstr_t GetBitLabel(DWORD value) const;
    _bstr_t GetBitTooltip(DWORD value) const;

private:
    void LoadKindAttributes(IXMLDOMNode* controlData) override;

    std::vector<CBitEnumerator> m_bits;
};

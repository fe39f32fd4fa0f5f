#pragma once

#include <vector>

#include "DeviceModel/parameters/ParameterTypes.h"
#include "platform/com/Com.h"

// Parameters that are printed under one heading.
class CDocumentSection
{
public:
    CDocumentSection(long id, const _bstr_t& label) : m_id(id), m_label(label) {}

    long GetId() const { return m_id; }
    _bstr_t GetLabel() const { return m_label; }
    void SetLabel(const _bstr_t& label) { m_label = label; }

    const std::vector<ParameterID>& GetParameters() const { return m_parameters; }
    void AddParameter(ParameterID id) { m_parameters.push_back(id); }       // also a second time
    void RemoveParameter(ParameterID id) { std::erase(m_parameters, id); }  // wherever it stands
    void ClearParameters() { m_parameters.clear(); }

private:
    long m_id;
    _bstr_t m_label;
    std::vector<ParameterID> m_parameters;
};

// What is printed for one function: a title and sections. A new one has the default section.
class CDMDocumentation
{
public:
    static constexpr long DefaultSectionId = 0;

    CDMDocumentation(const _bstr_t& title, const _bstr_t& defaultSectionLabel);

    _bstr_t GetTitle() const { return m_title; }
    const std::vector<CDocumentSection>& GetSections() const { return m_sections; }  // in the order of adding
    CDocumentSection* FindSection(long id);  // or null; valid until the sections change

    bool AddSection(long id, const _bstr_t& label);  // false when the id is taken
    bool RemoveSection(long id);
    void SetDefaultSectionLabel(const _bstr_t& label);
    void Clear() { m_sections.clear(); }

private:
    _bstr_t m_title;
    std::vector<CDocumentSection> m_sections;
};

#include "DeviceModel/model/DocumentationSections.h"

#include <algorithm>

CDMDocumentation::CDMDocumentation(const _bstr_t& title, const _bstr_t& defaultSectionLabel) : m_title(title)
{
    AddSection(DefaultSectionId, defaultSectionLabel);
}

CDocumentSection* CDMDocumentation::FindSection(long id)
{
    const auto found = std::ranges::find(m_sections, id, &CDocumentSection::GetId);
    return found == m_sections.end() ? nullptr : &*found;
}

bool CDMDocumentation::AddSection(long id, const _bstr_t& label)
{
    if (FindSection(id)) return false;
    m_sections.emplace_back(id, label);
    return true;
}

bool CDMDocumentation::RemoveSection(long id)
{
    return std::erase_if(m_sections, [id](const CDocumentSection& each) { return each.GetId() == id; }) > 0;
}

void CDMDocumentation::SetDefaultSectionLabel(const _bstr_t& label)
{
    if (CDocumentSection* const section = FindSection(DefaultSectionId)) section->SetLabel(label);
}

#include "framework/dtm/StringObject.h"

#include "framework/foundation/StringUtilities.h"

void CStringObject::SetValue(const _bstr_t& text)
{
    const CAutoLock lock(m_section);
    if (ToView(text) == ToView(m_text)) return;

    m_text = text;
    m_dirty = true;
}

_bstr_t CStringObject::GetValue() const
{
    const CAutoLock lock(m_section);
    return m_text;
}

void CStringObject::ReadFromXML(const _bstr_t& text)
{
    const CAutoLock lock(m_section);
    m_text = text;
    m_dirty = false;
}

bool CStringObject::IsDirty() const
{
    const CAutoLock lock(m_section);
    return m_dirty;
}

void CStringObject::ResetDirty()
{
    const CAutoLock lock(m_section);
    m_dirty = false;
}

/*
 * Formats a place when asked, from function, file and line, or returns its ready text if no
 * function was given.
 */
#include "framework/foundation/Location.h"

#include "framework/foundation/BaseException.h"

_bstr_t CLocation::GetText() const
{
    return m_function ? CBaseException::FormatLocation(m_function, m_place.file_name(), m_place.line())
                      : m_text;
}

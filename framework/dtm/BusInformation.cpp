/*
 * Has Parse replace the content, then clears the dirty flag, which parsing may set.
 */
#include "framework/dtm/BusInformation.h"

#include "framework/foundation/Guard.h"

void CBusInformation::ReadFromXML(const _bstr_t& text)
{
    Convert("CBusInformation::ReadFromXML", [&] { Parse(text); });
    m_dirty = false;
}

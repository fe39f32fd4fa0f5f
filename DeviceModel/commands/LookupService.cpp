/*
 * Maps ids to names and back through two sorted vectors whose entries point into one shared text.
 * A lookup is a binary search in one of them; AddName and RemoveName keep both sorted. Each public
 * method takes the lock, and FindId and FindName rely on their caller for it.
 */
#include "DeviceModel/commands/LookupService.h"

#include <algorithm>

#include "framework/foundation/BaseException.h"
#include "framework/foundation/StringUtilities.h"
#include "framework/foundation/TextFormatter.h"

_bstr_t CLookupService::GetNameForID(DWORD id) const
{
    const CAutoLock lock(m_section);
    const Place place = FindId(id);
    // The name is copied into a _bstr_t before the lock goes, since a later AddName may move the
    // text.
    return place.found ? _bstr_t(GetText(*place.entry))
                       : FormatText(L"No name for %d", {static_cast<long>(id)});
}

DWORD CLookupService::GetIDForName(const _bstr_t& name) const
{
    const CAutoLock lock(m_section);
    const Place place = FindName(name);
    if (!place.found)
    {
        throw CBaseException("CLookupService::GetIDForName", FormatText(L"no id for name %s found", {name}),
                             {});
    }
    return place.entry->id;
}

void CLookupService::AddName(DWORD id, const _bstr_t& name)
{
    const CAutoLock lock(m_section);
    const Place byId = FindId(id);
    const Place byName = FindName(name);
    // An id keeps its first name, and a name its first id: with 7 known as "A", adding 7 as "B"
    // lets "B" find 7, while 7 still gives "A".
    if (byId.found && byName.found) return;

    const Entry entry = {id, static_cast<DWORD>(m_text.size())};
    if (!byId.found) m_byId.insert(byId.entry, entry);
    if (!byName.found) m_byName.insert(byName.entry, entry);
    m_text.append(ToView(name)).push_back(L'\0');
}

void CLookupService::RemoveName(const _bstr_t& name)
{
    const CAutoLock lock(m_section);
    const Place byName = FindName(name);
    if (!byName.found) return;

    const Entry entry = *byName.entry;
    const Place byId = FindId(entry.id);
    if (byId.found && byId.entry->name == entry.name)
        m_byId.erase(byId.entry);  // else it has an earlier name
    m_byName.erase(byName.entry);
    // Text is given back only at the very end: with "AB" at 0 and "C" at 3, 3 + 1 + 1 is the size
    // 5, so removing "C" cuts it to 3.
    if (entry.name + name.length() + 1 == m_text.size()) m_text.resize(entry.name);  // commands come and go
}

bool CLookupService::HasName(const _bstr_t& name) const
{
    const CAutoLock lock(m_section);
    return FindName(name).found;
}

bool CLookupService::HasID(DWORD id) const
{
    const CAutoLock lock(m_section);
    return FindId(id).found;
}

CLookupService::Place CLookupService::FindId(DWORD id) const
{
    const auto entry = std::ranges::lower_bound(m_byId, id, {}, &Entry::id);
    return {entry, entry != m_byId.end() && entry->id == id};
}

CLookupService::Place CLookupService::FindName(const _bstr_t& name) const
{
    const auto getName = [this](const Entry& entry) { return std::wstring_view(GetText(entry)); };
    const auto entry = std::ranges::lower_bound(m_byName, ToView(name), {}, getName);
    return {entry, entry != m_byName.end() && getName(*entry) == ToView(name)};
}

/*
 * Keeps one set of icons for the whole process, by id. The first LoadCachedIcons fills it from a
 * resource library and the last ReleaseCachedIcons empties it, so the calls have to come in pairs.
 * One critical section guards the map and the count.
 */
#include "online_ui/common/IconCache.h"

#include "framework/foundation/AutoLock.h"
#include "framework/foundation/Path.h"
#include "platform/com/Module.h"

#include <algorithm>
#include <map>

namespace
{
constexpr wchar_t LibraryName[] = L"dtmStewardResources_1.2.1.dll";
constexpr int SmallSize = 16;
constexpr int LargeSize = 32;

CCriticalSection section;  // a frame may have controls on several threads
std::map<int, CIcon> icons;
int useCount = 0;

CIcon LoadIconImage(HMODULE library, const wchar_t* name, int size, UINT flags)
{
    return CIcon(static_cast<HICON>(LoadImageW(library, name, IMAGE_ICON, size, size, flags)));
}

void LoadLibraryIcons()
{
    // Opened as data, the library gives its resources but none of its code runs.
    const auto open = [](const _bstr_t& path)
    { return LoadLibraryExW(path, nullptr, LOAD_LIBRARY_AS_DATAFILE); };
    // The copy beside this module comes first, then the system's search by bare name.
    HMODULE found = open(GetModuleDirectory(GetModule()) + LibraryName);
    if (!found) found = open(LibraryName);
    const std::unique_ptr<std::remove_pointer_t<HMODULE>, decltype(&FreeLibrary)> library(found, FreeLibrary);
    if (!library) return;

    // An id without a picture still gets an entry, with a null icon, and so counts as taken in
    // AddCachedIcon.
    for (int id = 1; id <= IconHelp; ++id)
        icons[id] = LoadIconImage(found, MAKEINTRESOURCEW(id), SmallSize, LR_DEFAULTCOLOR);
    icons[IconLargeHelp] = LoadIconImage(found, MAKEINTRESOURCEW(IconHelp), LargeSize, LR_DEFAULTCOLOR);
}
}  // namespace

void LoadCachedIcons()
{
    const CAutoLock lock(section);
    // The use counts even when the library is not found; the next attempt comes only after the
    // count has returned to 0.
    if (++useCount == 1) LoadLibraryIcons();
}

void ReleaseCachedIcons()
{
    const CAutoLock lock(section);
    useCount = std::max(useCount - 1, 0);
    // Handles from GetCachedIcon end here, so no window may still use one after the last release.
    if (useCount == 0) icons.clear();
}

HICON GetCachedIcon(int id)
{
    const CAutoLock lock(section);
    const auto found = icons.find(id);
    return found == icons.end() ? nullptr : found->second.get();
}

int AddCachedIcon(CIcon icon, int id)
{
    const CAutoLock lock(section);
    // One above the highest id: 45 when the library's icons are the only ones, 1 when the cache is
    // empty.
    if (id == 0) id = std::max(icons.empty() ? 0 : icons.rbegin()->first, 0) + 1;
    // When the id is taken, the present icon stays and the new one is freed on return.
    return icons.try_emplace(id, std::move(icon)).second ? id : 0;
}

int AddCachedIconFromFile(const _bstr_t& path, int id)
{
    CIcon icon = path.length() ? LoadIconImage(nullptr, path, SmallSize, LR_LOADFROMFILE) : nullptr;
    return icon ? AddCachedIcon(std::move(icon), id) : -1;
}

CIcon LoadOwnIcon(int id)
{
    return LoadIconImage(GetModule(), MAKEINTRESOURCEW(id), SmallSize, 0);
}

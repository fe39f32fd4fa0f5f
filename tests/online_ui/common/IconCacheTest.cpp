/*
 * Checks that cached icons live as long as loads outnumber releases, and that icons from files can
 * be added beside the built-in ones.
 */
#include "online_ui/common/IconCache.h"

#include <gtest/gtest.h>

#include "framework/foundation/Path.h"

namespace
{
LONG GetWidth(HICON icon)
{
    ICONINFO parts = {};
    // A destroyed icon has no information, so width 0 also means that the handle is no longer
    // valid.
    if (!GetIconInfo(icon, &parts)) return 0;
    // GetIconInfo creates both bitmaps for the caller, who has to delete them.
    const CBitmap colours(parts.hbmColor), mask(parts.hbmMask);
    BITMAP description = {};
    GetObjectW(mask.get(), sizeof description, &description);
    return description.bmWidth;
}
}  // namespace

TEST(IconCache, KeepsTheIconsUntilTheLastControlEnds)
{
    // The second round proves that the cache can be filled again after it was emptied.
    for (int life = 0; life < 2; ++life)
    {
        LoadCachedIcons();
        LoadCachedIcons();
        ReleaseCachedIcons();
        EXPECT_EQ(GetWidth(GetCachedIcon(IconHelp)), 16);
        EXPECT_EQ(GetWidth(GetCachedIcon(IconLargeHelp)), 32);

        const HICON icon = GetCachedIcon(IconModified);
        ReleaseCachedIcons();
        EXPECT_EQ(GetCachedIcon(IconModified), nullptr);
        EXPECT_EQ(GetWidth(icon), 0);
    }
}

TEST(IconCache, AddsIconsFromFilesUnderFreeIds)
{
    const _bstr_t file = GetModuleDirectory(nullptr) + L"XML\\Qerit500.ico";
    LoadCachedIcons();
    const HICON help = GetCachedIcon(IconHelp);

    EXPECT_EQ(AddCachedIconFromFile(file, 0), 45);
    EXPECT_EQ(AddCachedIconFromFile(file, 1000), 1000);
    EXPECT_EQ(GetWidth(GetCachedIcon(1000)), 16);
    // An id in use is refused with 0 and keeps its icon; a file that can't be loaded gives -1.
    EXPECT_EQ(AddCachedIconFromFile(file, IconHelp), 0);
    EXPECT_EQ(GetCachedIcon(IconHelp), help);
    EXPECT_EQ(AddCachedIconFromFile(file + L".missing", 0), -1);
    ReleaseCachedIcons();
}

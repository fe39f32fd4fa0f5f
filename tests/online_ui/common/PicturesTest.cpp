/*
 * Draws icons onto a coloured ground and compares the resulting pixels, so that a missing, doubled
 * or wrongly coloured picture is noticed. Icons come from the cache, which must be loaded before
 * and released after use, or from the control's own resources.
 */
#include <gtest/gtest.h>

#include <set>

#include "online_ui/common/Bitmaps.h"
#include "online_ui/common/IconCache.h"
#include "online_ui/common/Resources.h"

namespace
{
constexpr int Size = 16;
constexpr COLORREF Ground = RGB(255, 0, 255);

// Gives the pixels row by row. Where the icon is transparent, or where there is none, the ground
// colour stays.
std::vector<COLORREF> Draw(HICON icon)
{
    const CClientDC screen(nullptr);
    const CMemoryDC canvas(CreateCompatibleDC(screen));
    const CBitmap bitmap(CreateCompatibleBitmap(screen, Size, Size));
    const CSelection selection(canvas.get(), bitmap.get());
    const RECT all = {0, 0, Size, Size};
    FillRect(canvas.get(), &all, CBrush(CreateSolidBrush(Ground)).get());
    DrawIconEx(canvas.get(), 0, 0, icon, 0, 0, 0, nullptr, DI_NORMAL);

    std::vector<COLORREF> pixels;
    for (int at = 0; at < Size * Size; ++at) pixels.push_back(GetPixel(canvas.get(), at % Size, at / Size));
    return pixels;
}

TEST(Pictures, OfTheLibraryAllDifferAndTheEmptyOneIsTransparent)
{
    LoadCachedIcons();
    // The bare ground is in the set from the start, so an icon that failed to load counts as a
    // duplicate.
    std::set<std::vector<COLORREF>> seen = {Draw(nullptr)};
    for (const int id :
         {1, 2, 3, 4, 5, 6, 7, 8, 9, 11, 12, 13, 15, 16, 20, 29, 30, 31, 35, 36, 38, 39, 40, 42, 43})
        EXPECT_TRUE(seen.insert(Draw(GetCachedIcon(id))).second) << id;

    EXPECT_NE(GetCachedIcon(IconEmpty), nullptr);
    EXPECT_EQ(Draw(GetCachedIcon(IconEmpty)), std::vector(Size * Size, Ground));
    ReleaseCachedIcons();
}

TEST(Pictures, OfTheDeviceStatusHaveItsSignalColour)
{
    const struct
    {
        IconId id;
        int channel;
    } cases[] = {
        {IconFailure,             0 }, // red
        {IconGood,                8 }, // green
        {IconMaintenanceRequired, 16}, // blue
    };
    LoadCachedIcons();
    for (const auto& [id, channel] : cases)
    {
        // Index 130 is column 2 of row 8.
        const COLORREF colour = Draw(GetCachedIcon(id))[Size * Size / 2 + 2];  // left of the symbol
        const int sum = GetRValue(colour) + GetGValue(colour) + GetBValue(colour);
        // A COLORREF holds red in its lowest byte, then green, then blue. The channel must exceed
        // half the sum: with 200, 40 and 30 the sum is 270, and 200 is more than 135.
        EXPECT_GT(static_cast<int>(colour >> channel & 0xFF), sum / 2) << id;
    }
    ReleaseCachedIcons();
}

TEST(Pictures, OfTheControlAreAmongItsResources)
{
    std::set<std::vector<COLORREF>> seen = {Draw(nullptr)};
    for (const int id :
         {IDI_PRINT, IDI_TO_BLOCK_LEVEL, IDI_TO_DEVICE_LEVEL, IDI_BLOCKS_FAILED, IDI_BLOCKS_RESTRICTED})
        EXPECT_TRUE(seen.insert(Draw(LoadOwnIcon(id).get())).second) << id;

    EXPECT_EQ(Draw(LoadOwnIcon(IDI_WHITE).get()), std::vector(Size * Size, RGB(255, 255, 255)));
    EXPECT_EQ(GetBitmapSize(LoadBitmapResource(IDB_TOOLBOX).get()).cx, Size);
}
}  // namespace

/*
 * Runs the same three checks over a table with one sample for each kind of control: a repeated
 * update changes nothing, a click may delete the control, and moving it takes along its windows.
 * Show builds a sample and gives it its data, after which the test watches the windows found on
 * the page. A new kind of control is covered by adding a row.
 */
#include "tests/online_ui/controls/WidgetFixture.h"

// What holds for every control that is no field.
namespace
{
struct Sample
{
    const char* kind;
    const char* attributes;  // of its layout element and of its control data, like the children
    const char* children = "";
    // Null for a control that is not clicked; the test of deletion skips it.
    const wchar_t* clickedClass = nullptr;
};

// The bits are tested as sums: 13 is 8 + 4 + 1 and leaves out the stuck valve, 5 is 4 + 1.
constexpr char Bits[] = "<BitEnumerator value='1' label='Air supply low' tooltip='Help' status='warning'/>"
                        "<BitEnumerator value='2' label='Valve stuck' status='failure'/>"
                        "<BitEnumerator value='4' label='Packing &amp; seal' status='maintenance_required'/>"
                        "<BitEnumerator value='8' label='Ready'/>";
constexpr char Choices[] = "<Choice caption='Air to open' tag='1'/><Choice caption='Air to close' tag='2'/>";

// clang-format off
constexpr Sample Samples[] = {
    {"FdtCaptionControl",       "label='Travel limits'"},
    {"FdtStaticControl",        "label='Diagnosis'"},
    {"FdtStaticTextControl",    "label='The valve will move.&#10;Keep clear of it.'"},
    {"FdtFloatBarControl",      "label='Travel' value='33.3' min='0' max='100' unit='%' refreshing='1'"},
    {"FdtLEDControl",           "label='Status' value='13'",                  Bits},
    {"FdtBitEnumeratedControl", "label='Alarms' value='5' modified='1'",      Bits,    WC_BUTTONW},
    {"FdtOptionControl",        "label='Action' value='1'",                   Choices, WC_BUTTONW},
    {"FdtButtonControl",        "label='Next'",                               "",      WC_BUTTONW},
    {"FdtLabelButtonControl",   "label='Automatic setup' buttonText='Start'", "",      WC_BUTTONW},
    {"FdtImageControl",         "imagePath='XML\\Qerit500.bmp' actionId='1'", "",      WC_STATICW},
};
// clang-format on

class Widgets : public CWidgetTest
{
protected:
    void Show(const Sample& sample)
    {
        const std::string kind = sample.kind;
        Build("<" + kind + " " + sample.attributes + ">" + sample.children + "</" + kind + ">");
        control->SetLayoutWidth(500);
        Update(sample.attributes, sample.children);
    }
};

// It cannot be a CWindow: most of these windows have theirs.
LRESULT CALLBACK NoteChange(HWND window, UINT id, WPARAM wParam, LPARAM lParam, UINT_PTR, DWORD_PTR changes)
{
    // Messages that paint a window or change its text, state, place, picture or progress.
    // WM_DESTROY is among them, because a window made anew at each refresh would otherwise go
    // unnoticed.
    constexpr UINT Changes[] = {WM_PAINT,    WM_SETTEXT,  WM_ENABLE,   WM_WINDOWPOSCHANGING, WM_DESTROY,
                                BM_SETCHECK, BM_SETIMAGE, STM_SETICON, STM_SETIMAGE,         PBM_SETPOS};
    if (std::ranges::count(Changes, id)) reinterpret_cast<std::vector<UINT>*>(changes)->push_back(id);
    // Passed on in any case, so that the windows behave as they do without the recording.
    return DefSubclassProc(window, id, wParam, lParam);
}
}  // namespace

TEST_F(Widgets, PaintNothingAtARefreshThatChangesNothing)
{
    for (const Sample& sample : Samples)
    {
        SCOPED_TRACE(sample.kind);
        Show(sample);
        // Paints what is still due from building the sample; otherwise that painting would be
        // counted as a change.
        RedrawWindow(page, nullptr, nullptr, RDW_UPDATENOW | RDW_ALLCHILDREN);
        std::vector<UINT> changes;
        for (HWND window : GetWindows())
            SetWindowSubclass(window, NoteChange, 0, reinterpret_cast<DWORD_PTR>(&changes));
        view.toolTipChanges = 0;

        Update(sample.attributes, sample.children);
        control->SetLayoutWidth(500);
        // A window that was merely invalidated gets its WM_PAINT here, before the list is checked.
        RedrawWindow(page, nullptr, nullptr, RDW_UPDATENOW | RDW_ALLCHILDREN);
        EXPECT_THAT(changes, testing::IsEmpty());
        // The layouts are counted from the start of the test, so building the samples must not ask
        // for one either.
        EXPECT_EQ(view.layouts + view.toolTipChanges, 0);
        // The windows have to go while the list still exists, because their WM_DESTROY is written
        // to it.
        control.reset();
    }
}

TEST_F(Widgets, MayBeDeletedByTheirOwnEvent)
{
    controller.onEvent = [&](CUIEventBase&) { Remove(control); };
    for (const Sample& sample : Samples)
    {
        if (!sample.clickedClass) continue;

        SCOPED_TRACE(sample.kind);
        Show(sample);
        // The click deletes the control inside its own event. One event and an empty page show
        // that neither a second event nor a window is left over.
        Bench::Click(GetWindows(sample.clickedClass).back());
        EXPECT_EQ(controller.TakeEvents().size(), 1u);
        EXPECT_THAT(GetWindows(), testing::IsEmpty());
    }
}

TEST_F(Widgets, MoveWithAllTheirWindows)
{
    // Keeps the earlier controls alive, as Show would otherwise delete each one before it builds
    // the next.
    std::vector<std::unique_ptr<IFdtControl>> shown;
    RECT place = {10, 0, 10, 0};
    for (const Sample& sample : Samples)
    {
        SCOPED_TRACE(sample.kind);
        // Counted before the sample is built, so that the windows from this index on are its own.
        const size_t former = GetWindows().size();
        Show(sample);
        // Each control goes 5 below the one before; the first starts at top 5, since the initial
        // bottom is 0.
        place = MakeRect(place.left, place.bottom + 5, control->GetSize().cx, control->GetSize().cy);
        control->MoveTo(place.left, place.top);
        shown.push_back(std::move(control));

        const std::vector<HWND> windows = GetWindows();
        // Starts empty, and UnionRect ignores an empty rectangle. Windows inside other windows are
        // left out, so the union of those directly on the page must equal the size that the
        // control reports.
        RECT all = {};
        for (HWND window : std::span(windows).subspan(former))
            if (const RECT bounds = GetWindowBounds(window); GetParent(window) == page)
                UnionRect(&all, &all, &bounds);
        EXPECT_TRUE(EqualRect(&all, &place));
    }
    SavePicture(page, L"Widgets");
}

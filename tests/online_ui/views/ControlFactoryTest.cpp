/*
 * Builds pages from XML, mostly with a single control, and checks the control objects and the
 * native windows that come of it. Make shows one element under controlId 1 and hands back its
 * control, while tests with several elements, or with none that can be looked up, call ShowPage
 * themselves. User actions are played on the windows of the page, and what the controls report is
 * collected by the controller until TakeEvents fetches it. A hosted dialog takes another path: it
 * is registered with the controller first and then only named by its tag on the page.
 */
#include "tests/online_ui/views/LayoutFixture.h"

#include "online_ui/common/XmlFunctions.h"
#include "tests/support/Picture.h"

using namespace testing;

namespace
{
class ControlFactory : public CLayoutFixture
{
protected:
    // Control 1, alone on a page that leaves it where it is.
    CFdtControlBase& Make(const std::string& name, const std::string& attributes,
                          const std::string& children = {})
    {
        // Name, attributes and children are pasted in unescaped, so they must be well-formed XML.
        // The attributes must not bring a controlId of their own, because XML forbids the same
        // attribute twice.
        ShowPage("<" + name + " controlId='1' " + attributes + ">" + children + "</" + name + ">", "");
        return GetControl(1);
    }
};

// A plain window of 100 by 600 that notes whether its view is active and changes its parent with
// SetParent. The handle survives the moves, so a test can keep asking for the parent of one and
// the same window. The height of 600 enters the expected position of the control below it.
class CFakeHostedDialog : public IHostedDialog, private CWindow
{
public:
    explicit CFakeHostedDialog(HWND parent)
    {
        Create(parent, {.className = WC_STATICW, .style = 0, .bounds = MakeRect(0, 0, 100, 600)});
    }

    HWND GetWindow() const override { return GetHandle(); }
    bool IsActivated() const override { return m_isActivated; }
    void OnViewActivated() override { m_isActivated = true; }
    void OnViewDeactivated() override { m_isActivated = false; }
    void AttachToView(IApplicationView& view) override { SetParent(GetHandle(), view.GetHwnd()); }
    void DetachToWindow(HWND parent) override { SetParent(GetHandle(), parent); }
    void UpdateUI(UINotificationId, const _bstr_t&) override {}

private:
    bool m_isActivated = false;
};

// Tags differ from list positions: choosing Shut must be reported as 5, not as index 1.
const std::string Choices = "<Choice caption='Open' tag='4'/><Choice caption='Shut' tag='5'/>";
const std::string Bits = "<BitEnumerator value='1' label='Low'/><BitEnumerator value='2' label='High'/>";
}  // namespace

// Gives the same attributes and children to each kind in the table, whether it reads them or not.
// What a kind does not read must leave the default, such as group type 0 in place of 3.
TEST_F(ControlFactory, MakesEveryKindWithWhatThatReads)
{
    struct Case
    {
        std::string name;
        bool hasStatus;  // and so takes showInstanceDatasetIcon
        bool takesGroup;
        bool takesEnabled;
    };
    const Case cases[] = {
        {"FdtTextControl",           true,  true,  true },
        {"FdtPackedAsciiControl",    true,  true,  true },
        {"FdtButtonControl",         false, true,  true },
        {"FdtComboBoxControl",       true,  true,  true },
        {"FdtBitEnumeratedControl",  true,  true,  true },
        {"FdtCaptionControl",        false, true,  false},
        {"FdtStaticTextControl",     false, true,  false},
        {"FdtOptionControl",         true,  true,  true },
        {"FdtIPAddressControl",      true,  true,  true },
        {"FdtDatePickerControl",     true,  false, true },
        {"FdtLEDControl",            true,  true,  false},
        {"FdtNumericControl",        true,  false, true },
        {"FdtCustomComboBoxControl", true,  true,  true },
        {"FdtLabelButtonControl",    false, true,  true },
        {"FdtFloatBarControl",       true,  false, true },
    };
    // This kind has no row in the table because its GetTag returns the label, so the check for tag
    // 17 could not hold. It only joins the page with all the kinds.
    std::string all = "<FdtStaticControl label='FdtStaticControl'/>";
    for (const Case& c : cases)
    {
        SCOPED_TRACE(c.name);
        const IFdtControl& control =
            Make(c.name, "label='Travel' tag='17' enabled='0' groupType='3' showInstanceDatasetIcon='true'",
                 "<Location x='30' y='40' newRow='0' column='1'/>" + Choices + Bits);

        EXPECT_EQ(Text(control.GetTypeName()), c.name);
        EXPECT_EQ(Text(control.GetTag()), "17");
        EXPECT_NE(Bench::FindShownWindow(GetPage(1).GetHwnd(), L"Travel"), nullptr);
        EXPECT_EQ(control.GetPosition().x, 30);
        EXPECT_EQ(control.GetPosition().y, 40);
        EXPECT_FALSE(control.IsNewRow());
        EXPECT_EQ(control.GetColumn(), 1);
        EXPECT_EQ(control.GetShowInstanceDatasetIcon(), c.hasStatus);
        EXPECT_EQ(control.GetGroupType(), c.takesGroup ? 3 : 0);
        // Binds only the kinds that take enabled. For the caption, the static text and the LED the
        // condition is false whatever IsWritable returns.
        EXPECT_FALSE(c.takesEnabled && control.IsWritable());
        all +=
            "<" + c.name + " label='" + c.name + "' buttonText='Go'>" + Choices + Bits + "</" + c.name + ">";
    }

    ShowPage(all);
    SavePicture(Show(1, {700, 700}).GetHwnd(), L"all kinds");
}

// The elements fail for different reasons: a name in the wrong case, an unknown kind, bare text, a
// remark, a picture file that cannot be loaded, and a dialog tag for which this test registers no
// listener. None may leave a window, a control or an entry in the list.
TEST_F(ControlFactory, MakesNothingOfWhatItCannotShow)
{
    const auto& page =
        ShowPage("<fdtTextControl label='a'/><FdtEnumTextControl label='b'/>text<!-- remark -->"
                 "<FdtImageControl tag='1' imagePath='missing.bmp'/><FdtCustomDialogControl tag='7'/>");
    EXPECT_EQ(GetWindow(page.GetHwnd(), GW_CHILD), nullptr);
    EXPECT_EQ(page.GetControl(7), nullptr);
    EXPECT_THAT(SelectNodes(CreateXmlDocument(page.GetListOfControls()), L"//Control"), IsEmpty());

    // Numeric controls come from this factory, so without it the element is skipped like an
    // unknown one and does not throw.
    controller.customControlFactory = nullptr;
    EXPECT_EQ(GetWindow(ShowPage("<FdtNumericControl/>").GetHwnd(), GW_CHILD), nullptr);
}

// A present but empty width, a negative count, a boolean in capitals and a missing dialog tag must
// stop the page from being built. The combo box below shows that strictness depends on the
// attribute: its bad help context and empty height pass.
TEST_F(ControlFactory, ThrowsAtAStrictAttributeOfTheKind)
{
    for (const char* element : {
             "<FdtTextControl><OverwriteSize controlWidth=''/></FdtTextControl>",
             "<FdtOptionControl itemsEachLine='-1'/>",
             "<FdtFloatBarControl horizontalBar='TRUE'/>",
             "<FdtCustomDialogControl/>",
         })
        EXPECT_ANY_THROW(ShowPage(element)) << element;

    EXPECT_NO_THROW(ShowPage("<FdtComboBoxControl helpContextID='x'><OverwriteSize controlHeight=''/>"
                             "</FdtComboBoxControl>"));
}

// Unreadable values fall back without an exception: 'true' does not switch enabled on, 'false'
// does not switch newRow off, and 'left' gives column 1. Of '12abc' the leading digits count,
// which makes control 12.
TEST_F(ControlFactory, ReadsOddTextsLeniently)
{
    EXPECT_FALSE(Make("FdtTextControl", "enabled='true'").IsWritable());
    EXPECT_TRUE(Make("FdtTextControl", "", "<Location newRow='false'/>").IsNewRow());
    EXPECT_EQ(Make("FdtTextControl", "", "<Location column='left'/>").GetColumn(), 1);
    EXPECT_EQ(Text(Make("FdtStaticControl", "label='Band' tag='17'").GetTag()), "Band");
    EXPECT_NE(ShowPage("<FdtTextControl controlId='12abc'/>").GetControl(12), nullptr);
}

TEST_F(ControlFactory, OverwritesSizes)
{
    const auto getInputWidth = [&](const char* name, const std::string& width)
    {
        const CFdtControlBase& control = Make(name, "", "<OverwriteSize controlWidth='" + width + "'/>");
        return SizeOf(GetWindowBounds(control.GetInputWindow())).cx;
    };
    // A width of 0 is taken literally by the text control but ignored by the combo box, which
    // stays at 150. The numeric control ignores even 250.
    EXPECT_EQ(getInputWidth("FdtTextControl", "0"), 0);
    EXPECT_EQ(getInputWidth("FdtComboBoxControl", "0"), 150);
    EXPECT_EQ(getInputWidth("FdtComboBoxControl", "250"), 250);
    EXPECT_EQ(getInputWidth("FdtNumericControl", "250"), 150);

    // Compared with a control of one label line, not with a fixed number of pixels.
    const long usual = Make("FdtNumericControl", "", "<OverwriteLabelLines labelLines='1'/>").GetSize().cy;
    EXPECT_GT(Make("FdtNumericControl", "", "<OverwriteLabelLines labelLines='4'/>").GetSize().cy, usual);
}

// Events pile up over the whole test and are checked once at the end, so the controls have
// different tags or action ids by which to tell them apart.
TEST_F(ControlFactory, HandsEachKindItsOwnSettings)
{
    const std::string validator = "<Validator type='numericRange' min='1' max='9'/>";

    Bench::Overwrite(Make("FdtTextControl", "tag='1' stringLength='2' unit='mm'").GetInputWindow(), L"abc");
    EXPECT_EQ(Bench::ReadText(GetControl(1).GetInputWindow()), L"ab");
    EXPECT_EQ(Bench::ReadText(GetControl(1).GetUnitWindow()), L"mm");

    // 0 lies outside 1 to 9; the input is still reported, but marked invalid.
    Bench::Overwrite(Make("FdtTextControl", "tag='2'", validator).GetInputWindow(), L"0");
    Bench::Choose(Make("FdtComboBoxControl", "tag='3'", Choices).GetInputWindow(), L"Shut");
    Bench::Choose(Make("FdtCustomComboBoxControl", "tag='4'", Choices).GetInputWindow(), L"Shut");

    // The last shown button belongs to the last choice or bit, hence "option 5=5" for Shut and
    // "bits 6=2" for High.
    const auto pressLastButton = [&]
    { Bench::Click(Bench::GetShownWindows(GetPage(1).GetHwnd(), WC_BUTTONW).back()); };
    Make("FdtOptionControl", "tag='5'", Choices);
    pressLastButton();
    Make("FdtBitEnumeratedControl", "tag='6'", Bits);
    // Starts from a known 0, so that pressing High gives exactly 2.
    GetPage(1).UpdateControls(L"<ControlData tag='6' value='0'/>");
    pressLastButton();
    Make("FdtButtonControl", "label='Go' actionId='7'");
    pressLastButton();
    Make("FdtLabelButtonControl", "label='Setup' buttonText='Start' actionId='8'");
    pressLastButton();
    EXPECT_NE(Bench::FindShownWindow(GetPage(1).GetHwnd(), L"Start"), nullptr);

    EXPECT_THAT(controller.TakeEvents(), IsSupersetOf({"text 2=0 invalid", "combo 3=5", "combo 4=5",
                                                       "option 5=5", "bits 6=2", "action 7", "action 8"}));
}

TEST_F(ControlFactory, HostsARegisteredDialogWithoutOwningIt)
{
    const HWND applicationArea = controller.GetApplicationAreaWindow();
    // The controller takes ownership, and the number 7 is what ties the listener to the element
    // with tag 7.
    controller.AddUpdateListener(7, std::make_unique<CFakeHostedDialog>(applicationArea));
    const IHostedDialog& dialog = *controller.GetUpdateListener(7);

    auto& page = ShowPage("<FdtCustomDialogControl tag='7'/>" + Field(1));
    EXPECT_TRUE(IsWindowVisible(dialog.GetWindow()));
    EXPECT_TRUE(dialog.IsActivated());
    // Top margin, height of the dialog and the gap between rows: 628.
    EXPECT_EQ(GetControl(1).GetPosition().y, 20 + 600 + 8);

    page.SetScrollOffset({0, 10});
    page.RecalcLayout();
    page.Deactivate();
    page.DetachHostedControls();
    EXPECT_FALSE(dialog.IsActivated());
    EXPECT_EQ(GetParent(dialog.GetWindow()), applicationArea);

    // The offset changes while the dialog is away from the page, so Activate must place it anew:
    // at 20 - 40 = -20, not at the 10 that the earlier offset of 10 would give.
    page.SetScrollOffset({0, 40});
    page.Activate();
    EXPECT_EQ(GetParent(dialog.GetWindow()), page.GetHwnd());
    EXPECT_EQ(GetWindowBounds(dialog.GetWindow()).top, 20 - 40);

    // Removing the page must not destroy the dialog's window, since the controller still holds the
    // listener.
    controller.RemoveView(1);
    EXPECT_TRUE(IsWindow(dialog.GetWindow()));
}

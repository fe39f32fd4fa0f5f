/*
 * Builds button and image controls from XML, changes them with further attributes and checks their
 * windows, pictures and events. Build puts a control on the page, Update passes it new attributes,
 * and TakeEvents hands over the events so far and empties the list. A test that needs two controls
 * at once moves the first out of the fixture before it builds the second.
 */
#include "tests/online_ui/controls/WidgetFixture.h"

#include "framework/foundation/Path.h"
#include "online_ui/common/Resources.h"
#include "online_ui/common/TextExtent.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace
{
class Buttons : public CWidgetTest
{
protected:
    static HICON GetPicture(HWND button)
    {
        return reinterpret_cast<HICON>(SendMessageW(button, BM_GETIMAGE, IMAGE_ICON, 0));
    }
    // CopyIcon fails for a destroyed icon; the wrapper destroys the copy when it succeeds.
    static bool Exists(HICON icon) { return CIcon(CopyIcon(icon)) != nullptr; }

    // As in the control: the dialog manager sees each key first.
    void PressReturnInDialog()
    {
        // The focus is read anew for each message, because handling the first may move it.
        for (UINT id : {WM_KEYDOWN, WM_KEYUP})
        {
            MSG key = {GetFocus(), id, VK_RETURN, 0, 0, {}};
            IsDialogMessageW(page, &key);
        }
    }
};

using Images = CWidgetTest;
}  // namespace

TEST_F(Buttons, SendTheirActionWithTheirTag)
{
    for (const std::string kind : {"FdtButtonControl", "FdtLabelButtonControl"})
    {
        SCOPED_TRACE(kind);
        Build("<" + kind + " tag='autoSetup' label='Setup' actionId='42'/>");
        const HWND button = GetWindows(WC_BUTTONW).at(0);
        std::string tag;
        controller.onEvent = [&](CUIEventBase& event)
        { tag = Text(static_cast<CActionEvent&>(event).GetText()); };
        Bench::Click(button);
        EXPECT_THAT(controller.TakeEvents(), ElementsAre("action 42"));
        EXPECT_EQ(tag, "autoSetup");

        Update("enabled='false' label='Later' tooltip='Moves the valve'");
        EXPECT_FALSE(Bench::Click(button));
        EXPECT_EQ(view.toolTips[button], "Moves the valve");
        // Without the attribute the button is enabled again, while the label keeps its last text.
        Update("");
        EXPECT_TRUE(IsWindowEnabled(button));
        EXPECT_TRUE(Find(L"Later"));
    }
}

TEST_F(Buttons, ReturnPressesTheFocusedOneOnce)
{
    Build("<FdtButtonControl label='Next' actionId='42'/>");
    const HWND button = Find(L"Next");
    SetFocus(button);
    EXPECT_TRUE(HasWindowStyle(button, BS_DEFPUSHBUTTON));

    for (const UINT key : {VK_RETURN, VK_SPACE})  // it went down in a question, or on the page before
    {
        // The repeat flag says that the key was already down before this message, so neither it
        // nor the release that follows may press the button.
        SendMessageW(button, WM_KEYDOWN, key, MAKELPARAM(1, KF_REPEAT));
        SendMessageW(button, WM_KEYUP, key, 0);
    }
    EXPECT_THAT(controller.TakeEvents(), IsEmpty());
    Bench::PressKey(VK_RETURN);
    EXPECT_THAT(controller.TakeEvents(), ElementsAre("action 42"));
    // Return gives one action on either way, whether the key goes straight to the button or
    // through the dialog manager first.
    PressReturnInDialog();
    EXPECT_THAT(controller.TakeEvents(), ElementsAre("action 42"));

    SetFocus(page);
    EXPECT_FALSE(HasWindowStyle(button, BS_DEFPUSHBUTTON));
}

TEST_F(Buttons, GrowInStepsWithTheirText)
{
    Build("<FdtLabelButtonControl label='Setup' buttonText='Start'/>");
    const HWND button = Find(L"Start");
    EXPECT_EQ(GetPlace(button), "226,0 150x24");

    std::string text;
    while (GetTextWidth(page, text.c_str(), GetDefaultFont()) < 120) text += 'x';
    Update("buttonText='" + text + "'");
    // Once the text measures 120 pixels, the width goes from 150 to 225 in one step instead of
    // following the text.
    EXPECT_EQ(GetPlace(button), "226,0 225x24");
}

TEST_F(Buttons, KeepTheirOwnPictureUntilTheyGetAText)
{
    const std::string element =
        "<FdtLabelButtonControl icon='" + Text(GetModuleDirectory(nullptr)) + "XML\\Qerit500.ico'/>";
    Build(element);
    // Keeps the first button alive beside the second; both load the same icon file.
    const std::unique_ptr<IFdtControl> first = std::move(control);
    Build(element);
    const HWND button = GetWindows(WC_BUTTONW).at(1);
    const HICON picture = GetPicture(button);

    // An empty text doesn't count as a text, so the picture stays.
    Update("buttonText=''");
    EXPECT_TRUE(Exists(GetPicture(button)));
    Update("buttonText='Start'");
    EXPECT_FALSE(GetPicture(button));
    EXPECT_FALSE(HasWindowStyle(button, BS_ICON));
    EXPECT_FALSE(Exists(picture));
    // Destroying the second button's picture must not touch the first one's, so the two can't
    // share a handle.
    EXPECT_TRUE(Exists(GetPicture(GetWindows(WC_BUTTONW).at(0))));
}

TEST_F(Images, ComeFromFilesAndResources)
{
    const std::string file = Text(GetModuleDirectory(nullptr)) + "XML\\Logo.bmp";
    ASSERT_TRUE(Build("<FdtImageControl imagePath='" + file + "'/>"));
    const std::string natural = GetPlace(GetWindows().at(0));

    const std::pair<std::string, std::string> cases[] = {
        {"imagePath='XML\\Logo.bmp'",                                             natural    },
        {"imagePath='\\XML\\Logo.bmp' height='50'",                               natural    },
        {"imagePath='XML\\Logo.bmp' width='40' height='30'",                      "0,0 40x30"},
        {"resourceId='" + std::to_string(IDB_TOOLBOX) + "' width='8' height='9'", "0,0 8x9"  },
        {"imagePath='XML\\Missing.bmp'",                                          "none"     },
        {"resourceId='9999'",                                                     "none"     },
    };
    for (const auto& [attributes, place] : cases)
        EXPECT_EQ(Build("<FdtImageControl " + attributes + "/>") ? GetPlace(GetWindows().at(0)) : "none",
                  place)
            << attributes;
}

TEST_F(Images, AreReplacedOnlyByOneThatLoads)
{
    Build("<FdtImageControl imagePath='XML\\Logo.bmp' width='40' height='30'/>");
    const HWND image = GetWindows().at(0);
    const auto first = reinterpret_cast<HBITMAP>(SendMessageW(image, STM_GETIMAGE, IMAGE_BITMAP, 0));
    // A new size without a new picture is ignored, and so is a picture that can't be loaded.
    Update("width='20' height='10'");
    Update("imagePath='XML\\Missing.bmp'");
    EXPECT_EQ(GetPlace(image), "0,0 40x30");

    Update("imagePath='XML\\Qerit500.bmp' width='20' height='10'");
    EXPECT_EQ(GetPlace(image), "0,0 20x10");
    // Three updates lead to a single layout, as two of them changed nothing.
    EXPECT_EQ(view.layouts, 1);
    // GetObjectType gives 0 for a deleted object: the old bitmap was freed with the replacement.
    EXPECT_FALSE(GetObjectType(first));
}

TEST_F(Images, AreButtonsWithAnActionId)
{
    for (const std::string action : {"", "actionId='5'"})
    {
        Build("<FdtImageControl imagePath='XML\\Logo.bmp' " + action + "/>");
        Bench::Click(GetWindows().at(0));
    }
    Update("enabled='0'");
    Bench::Click(GetWindows().at(0));
    // Of three clicks just the second is reported: the first image has no action id, and the last
    // click meets a disabled one.
    EXPECT_THAT(controller.TakeEvents(), ElementsAre("action 5"));
}

#include "platform/window/Window.h"

#include <gmock/gmock.h>

#include "bench/frame/Wait.h"
#include "bench/screen/TopWindow.h"
#include "bench/screen/User.h"
#include "platform/window/MessageHook.h"
#include "tests/support/Text.h"

namespace
{
using Handler = std::function<MessageResult(const WindowMessage&)>;

class CScriptedWindow : public CWindow
{
public:
    ~CScriptedWindow() override { onDeleted(); }

    Handler onMessage;
    Handler onReflected;
    std::function<void()> onDeleted = [] {};

private:
    // Copies: a handler may delete the object.
    MessageResult OnMessage(const WindowMessage& m) override
    {
        return onMessage ? Handler(onMessage)(m) : std::nullopt;
    }
    MessageResult OnReflected(const WindowMessage& m) override
    {
        return onReflected ? Handler(onReflected)(m) : std::nullopt;
    }
};

class Window : public testing::Test
{
protected:
    std::unique_ptr<CScriptedWindow> Make(const wchar_t* className)
    {
        auto window = std::make_unique<CScriptedWindow>();
        window->Create(top.GetHandle(),
                       {.className = className, .bounds = MakeRect(10, 20, 150, 100), .text = L"A"});
        return window;
    }

    Bench::CTopWindow top{
        {300, 200}
    };
};

void Refuse(MSG& message)
{
    if (message.message != WM_APP) return;
    message.wParam = 7;
    throw std::runtime_error("refused");
}
}  // namespace

TEST_F(Window, AFailingHandlerLeavesTheMessageToTheWindow)
{
    const auto edit = Make(WC_EDITW);
    edit->onMessage = [](const WindowMessage&) -> MessageResult { throw std::runtime_error("failed"); };

    SetTextOfWindow(edit->GetHandle(), L"12 Ω");
    EXPECT_EQ(Bench::ReadText(edit->GetHandle()), L"12 Ω");
}

TEST_F(Window, HearsOfItsOwnClickAndMayBeDeletedInIt)
{
    auto button = Make(WC_BUTTONW);
    const HWND handle = button->GetHandle();
    bool isDeleted = false;
    button->onDeleted = [&] { isDeleted = true; };
    button->onReflected = [&](const WindowMessage& message) -> MessageResult
    {
        if (message.id == WM_COMMAND) button.reset();
        return {};
    };

    ASSERT_TRUE(Bench::Click(handle));
    EXPECT_TRUE(isDeleted);
    EXPECT_FALSE(IsWindow(handle));
}

TEST_F(Window, ForgetsAWindowThatEndsWithItsParent)
{
    const auto edit = Make(WC_EDITW);
    top.Destroy();
    EXPECT_EQ(edit->GetHandle(), nullptr);
    EXPECT_THROW(Make(WC_EDITW), _com_error);
}

TEST_F(Window, GivesASubclassedWindowBack)
{
    const HWND label = CreateChildWindow(top.GetHandle(), {.className = WC_STATICW, .text = L"Tag"});
    {
        CScriptedWindow object;
        object.Subclass(label);
        object.onMessage = [](const WindowMessage&) { return 99; };
        EXPECT_EQ(GetWindowTextLengthW(label), 99);
    }
    EXPECT_EQ(Text(GetTextOfWindow(label)), "Tag");
}

TEST_F(Window, SettersSendNothingWhenNothingChanges)
{
    const auto label = Make(WC_STATICW);
    std::vector<UINT> messages;
    label->onMessage = [&](const WindowMessage& message) -> MessageResult
    {
        messages.push_back(message.id);
        return {};
    };

    SetTextOfWindow(label->GetHandle(), L"A");
    SetWindowShown(label->GetHandle(), true);
    SetWindowBounds(label->GetHandle(), MakeRect(10, 20, 150, 100));
    EXPECT_THAT(messages, testing::Each(testing::AnyOf(WM_GETTEXT, WM_GETTEXTLENGTH)));
}

TEST_F(Window, GivesATextOfAnyLength)
{
    const auto label = Make(WC_STATICW);
    for (size_t length : {0, 126, 127, 128, 5000})
    {
        const std::wstring text(length, L'x');
        SetTextOfWindow(label->GetHandle(), text.c_str());
        EXPECT_EQ(Bench::ReadText(label->GetHandle()), text);
    }
}

TEST_F(Window, IsThemedInAProgramThatIsNot)
{
    const auto edit = Make(WC_EDITW);
    EXPECT_TRUE(edit->Send(EM_SETCUEBANNER, 0, reinterpret_cast<LPARAM>(L"only the themed edit knows this")));
}

TEST_F(Window, AHookSeesMessagesOnlyWhileItLives)
{
    const auto receive = [&]
    {
        MSG message = {};
        PostMessageW(top.GetHandle(), WM_APP, 1, 0);
        PeekMessageW(&message, nullptr, WM_APP, WM_APP, PM_REMOVE);
        return message.wParam;
    };
    {
        const CMessageHook<Refuse> hook;
        EXPECT_EQ(receive(), 7u);
    }
    EXPECT_EQ(receive(), 1u);
}

TEST(WindowClass, IsGoneWithItsObject)
{
    const Bench::CTopWindow top({100, 100});
    {
        const CWindowClass windowClass(L"Passing");
        EXPECT_TRUE(DestroyWindow(CreateChildWindow(top.GetHandle(), {.className = windowClass.GetName()})));
    }
    EXPECT_THROW(CreateChildWindow(top.GetHandle(), {.className = L"Passing"}), _com_error);
}

/*
 * Checks how a dialog's type, title, text and buttons become the XML message for the container,
 * and how the container's reply is turned back into an answer. A fake container keeps the messages
 * and supplies the replies.
 */
#include <gmock/gmock.h>

#include "framework/dtm/UserDialog.h"
#include "framework/foundation/XMLLoader.h"
#include "framework/foundation/XMLUtilities.h"
#include "tests/support/Text.h"
#include "tests/support/FakeContainer.h"

namespace
{
std::string GetValue(const std::string& document, const wchar_t* selection)
{
    return Text(CXMLUtilities::GetNodeValue(LoadXml(document.c_str()), selection, true));
}

TEST(UserDialog, AsksWhatItIsTold)
{
    CFakeContainer container;
    CUserDialog dialog(container);
    // 9 and 7 are no known type and default button: the type falls back to messageInformation, the
    // default stays empty. The text has markup and a line break, which must come back unchanged
    // once the message is parsed.
    dialog.ShowDialog(9, L"A & B", L"Is it <b>on</b>?\nYes.", ButtonsYesNo, 7);
    // Leaves out the buttons and the default, which gives buttonsOk and buttonOk.
    dialog.ShowDialog(MessageStop, L"", L"No.");

    const std::vector<std::string> messages = container.TakeMessages();
    ASSERT_EQ(messages.size(), 2u);
    EXPECT_EQ(GetValue(messages[0], L"//@messageType"), "messageInformation");
    EXPECT_EQ(GetValue(messages[0], L"//@messageButtons"), "buttonsYesNo");
    EXPECT_EQ(GetValue(messages[0], L"//@messageDefault"), "");
    EXPECT_EQ(GetValue(messages[0], L"//@title"), "A & B");
    EXPECT_EQ(GetValue(messages[0], L"//TextLine/@fdt:string"), "Is it <b>on</b>?\nYes.");
    EXPECT_EQ(GetValue(messages[1], L"//@messageType"), "messageStop");
    EXPECT_EQ(GetValue(messages[1], L"//@messageButtons"), "buttonsOk");
    EXPECT_EQ(GetValue(messages[1], L"//@messageDefault"), "buttonOk");
}

TEST(UserDialog, GivesTheAnswer)
{
    CFakeContainer container;
    const auto ask = [&]
    { return CUserDialog(container).ShowDialog(MessageQuestion, L"", L"", ButtonsYesNoCancel, DefaultNo); };

    container.Press(L"buttonYes");
    EXPECT_EQ(ask(), AnswerYes);
    container.Press(L"nobutton");
    EXPECT_EQ(ask(), AnswerNone);
    container.Press(L"buttonMaybe");
    EXPECT_EQ(ask(), AnswerNone);
    // An empty reply, a document without an answer and a text that is no XML all count as no
    // answer and must not throw.
    for (const wchar_t* const answer : {L"", L"<FDT/>", L"yes"})
    {
        container.answer = answer;
        EXPECT_EQ(ask(), AnswerNone);
    }
}
}  // namespace

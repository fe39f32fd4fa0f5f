/*
 * Turns a DTM's message into a system message box, and the button pressed back into the DTM's word
 * for it. The tables pair these words with Windows constants; ShowMessageBox reads them from word
 * to constant for the style, and Buttons also from constant to word for the answer.
 */
#include "bench/desktop/MessageBox.h"

#include <algorithm>

#include "bench/positioner/Document.h"
#include "platform/window/Theme.h"

namespace Bench
{
namespace
{
struct Word
{
    const char* name;
    UINT value;
};

constexpr Word Icons[] = {
    {"messageInformation", MB_ICONINFORMATION},
    {"messageExclamation", MB_ICONWARNING    },
    {"messageQuestion",    MB_ICONQUESTION   },
    {"messageStop",        MB_ICONERROR      },
};

constexpr Word ButtonSets[] = {
    {"buttonsOk",               MB_OK              },
    {"buttonsAbortRetryIgnore", MB_ABORTRETRYIGNORE},
    {"buttonsOkCancel",         MB_OKCANCEL        },
    {"buttonsRetryCancel",      MB_RETRYCANCEL     },
    {"buttonsYesNo",            MB_YESNO           },
    {"buttonsYesNoCancel",      MB_YESNOCANCEL     },
};

constexpr Word Buttons[] = {
    {"buttonOk",     IDOK    },
    {"buttonAbort",  IDABORT },
    {"buttonRetry",  IDRETRY },
    {"buttonIgnore", IDIGNORE},
    {"buttonYes",    IDYES   },
    {"buttonNo",     IDNO    },
    {"buttonCancel", IDCANCEL},
};

// The names are compared as text. An unknown word gives 0, which in a style means a single OK
// button or no icon.
UINT Find(std::span<const Word> words, const std::string& name)
{
    const auto word = std::ranges::find(words, name, &Word::name);
    return word == words.end() ? 0 : word->value;
}

// The buttons of a box stand in the order of the table above, and so the default one can be counted.
UINT GetDefault(const UserMessage& message)
{
    const std::string set = message.buttons;
    UINT place = 0;
    for (const Word& button : Buttons)
    {
        // For buttonsYesNoCancel with buttonCancel as the default, Yes and No are counted first,
        // so place is 2 and the style 0x200, which is MB_DEFBUTTON3.
        if (button.name == message.defaultButton) return place * MB_DEFBUTTON2;
        if (set.find(button.name + strlen("button")) != set.npos) ++place;
    }
    return 0;
}
}  // namespace

std::string ShowMessageBox(HWND owner, const UserMessage& message)
{
    const UINT style = Find(ButtonSets, message.buttons) | Find(Icons, message.type) | GetDefault(message);
    const CThemeScope theme;
    const int pressed = MessageBoxW(owner, ToBstr(message.text), ToBstr(message.title), style);
    // MessageBoxW gives 0 when it fails. No button has that value, so the default one is the
    // answer then.
    const auto button = std::ranges::find(Buttons, static_cast<UINT>(pressed), &Word::value);
    return button == std::end(Buttons) ? message.defaultButton : button->name;
}
}  // namespace Bench

/*
 * Runs an edit field whose text comes from control data or from the user, and sends the user's
 * text as an event. OnReflected notes a change in m_shownText and sets the flags for unsent and
 * user text; releasing a key or losing the focus then sends it through SendValueIfModified.
 * ApplyControlData shows an incoming value unless the user is typing or a text stands refused.
 * While ShowText writes, m_isShowingText keeps OnReflected from taking that for input. The packed
 * ASCII control filters keys and pastes ahead of the same path.
 */
#include "online_ui/controls/FdtTextControl.h"

#include "framework/foundation/StringUtilities.h"
#include "online_ui/common/AutoFlag.h"

#include <algorithm>
#include <utility>

namespace
{
constexpr int EditMargins = 6;
constexpr int EditFrame = 12;  // what borders and margins take from the room for the text
constexpr int UnitMargin = 10;
constexpr double WidthFactor = 1.05;
constexpr int WidthStep = 50;

// The standard commands of an application's Edit menu.
struct EditCommand
{
    WORD id;
    // The whole text is selected before the message is sent.
    bool selectsAll;
    UINT message;
};

// WM_NULL does nothing, so its entry ends with the selection.
constexpr EditCommand EditCommands[] = {
    {0xE120, false, WM_CLEAR},
    {0xE121, true,  WM_CLEAR},
    {0xE122, false, WM_COPY },
    {0xE123, false, WM_CUT  },
    {0xE125, false, WM_PASTE},
    {0xE12A, true,  WM_NULL },
    {0xE12B, false, WM_UNDO },
};

// wParam is a virtual key in WM_KEYDOWN but a character in WM_CHAR, so the two are judged apart.
// Delete gives no character and is caught as a key; backspace comes as a character.
bool ChangesText(const WindowMessage& key)
{
    if (key.id == WM_KEYDOWN) return key.wParam == VK_DELETE;
    return key.wParam >= L' ' || key.wParam == L'\b';  // else a copy, for example
}

// Lower case goes in as upper case.
bool IsPackedAscii(wchar_t character)
{
    return (character >= L' ' && character <= L'_') || (character >= L'a' && character <= L'z');
}

bool IsClipboardPackedAscii(HWND window)
{
    if (!OpenClipboard(window)) return false;

    // Stays false where the clipboard holds no text. An empty text passes, as all_of is true for
    // no characters.
    bool isPackedAscii = false;
    const HANDLE memory = GetClipboardData(CF_UNICODETEXT);
    if (const auto* const text = memory ? static_cast<const wchar_t*>(GlobalLock(memory)) : nullptr)
    {
        // Bounded by the size of the block, in case the text has no terminating zero.
        const size_t length = wcsnlen(text, GlobalSize(memory) / sizeof(wchar_t));
        isPackedAscii = std::all_of(text, text + length, IsPackedAscii);
        // The memory belongs to the clipboard: it is unlocked, not freed, and not touched after
        // CloseClipboard.
        GlobalUnlock(memory);
    }
    CloseClipboard();
    return isPackedAscii;
}
}  // namespace

void CFdtTextControl::CreateWindows()
{
    // Reckons each character as wide as a W: at 11 for a W, 8 characters need 11 * 8 + 6 = 94.
    // Comes before CreateRow, so that the row can be made with this width.
    if (m_isAutoSized)
        m_metrics.inputWidth =
            std::max<int>(m_metrics.inputWidth, GetTextWidth(L"W") * m_stringLength + EditMargins);
    CreateRow(WC_EDITW, ES_AUTOHSCROLL);
    CreateUnit();
    if (m_stringLength) Send(EM_SETLIMITTEXT, m_stringLength);
}

void CFdtTextControl::AttachDialogItems(HWND label, HWND icon, HWND input, HWND unit)
{
    CFdtControlBase::AttachDialogItems(label, icon, input, unit);
    AddWindowStyle(input, ES_AUTOHSCROLL);
    if (HasWindowStyle(input, ES_READONLY)) SetReadOnly(true);
    // A text already in the dialog's field counts as settled, not as a change by the user.
    m_settledText = m_shownText = GetInputText();
    if (m_stringLength) SetStringLength(m_stringLength);
}

// A negative length is ignored. With 0 there is no limit, as Cut returns the text whole.
void CFdtTextControl::SetStringLength(long characters)
{
    if (characters < 0) return;

    m_stringLength = characters;
    Send(EM_SETLIMITTEXT, characters);
    // EM_SETLIMITTEXT only restrains later input, so a longer text is cut here: "12345" with a
    // length of 3 becomes "123", the caret behind it.
    if (Cut(m_shownText).length() == m_shownText.length()) return;

    ShowText(Cut(m_shownText));
    Send(EM_SETSEL, characters, characters);
    Send(EM_SCROLLCARET);
    if (m_showsUserText)
        m_hasUnsentText = true;  // the DTM has the longer one
    else
        m_settledText = m_shownText;
}

void CFdtTextControl::SetUnit(const _bstr_t& unit)
{
    // An equal text is skipped only once the window has been fitted to it here.
    if (!m_unit || (m_isUnitFitted && ToView(GetTextOfWindow(m_unit)) == ToView(unit))) return;

    RECT bounds = GetWindowBounds(m_unit);
    bounds.right = bounds.left + GetTextWidth(unit) + UnitMargin;
    SetWindowBounds(m_unit, bounds);
    SetTextOfWindow(m_unit, unit);  // last: it is painted at once, and broken where there is no room
    m_isUnitFitted = true;
}

void CFdtTextControl::UpdateEditState()
{
    // A key missed while locked keeps the field locked even when it becomes writable, until a
    // click or the loss of focus calls TakeKeysAgain. Else the tail of what is being typed would
    // land in the field.
    const bool isLocked = !IsWritable() || m_hasMissedKey;
    if (IsLocked() != isLocked) Send(EM_SETREADONLY, isLocked);
}

bool CFdtTextControl::IsModified() const
{
    return CFdtControlBase::IsModified() || (m_showsUserText && ToView(m_shownText) != ToView(m_settledText));
}

void CFdtTextControl::ApplyControlData(IXMLDOMNode* data)
{
    // Validator and length go ahead of the value, because ShowValue cuts by m_stringLength.
    ReadValidator(data);
    if (const std::optional<_bstr_t> length = ReadAttribute(data, L"stringLength"))
        SetStringLength(CConversions::to_long(*length, 10));

    // A refused "300" must not turn into the "30" on the way to it, whatever the DTM says of that.
    const bool keepsText = m_isTyping || HasRefusal();
    // Where no value is shown, a text that has been sent and not refused becomes the settled one.
    const std::optional<_bstr_t> value = ReadValue(data);
    if (value && !keepsText)
        ShowValue(*value);
    else if (!m_hasUnsentText && !HasRefusal())
        m_settledText = m_shownText;

    ReadCommonAttributes(data);
    ReadVisibleAttribute(data);
    ReadHelpContextIdAttribute(data);
}

void CFdtTextControl::ShowValue(const _bstr_t& value)
{
    const _bstr_t text = Cut(value);
    // Both answers are taken before the flags and m_shownText change below.
    const bool isShown = ToView(text) == ToView(m_shownText);
    const bool isSettled = !m_showsUserText;
    m_showsUserText = m_hasUnsentText = false;
    m_settledText = text;
    if (!isShown) ShowText(text);
    if (isShown && isSettled) return;

    // The frame decides for short texts, the factor for those wider than 240: 100 asks for
    // max(105, 112) = 112, 300 for max(315, 312) = 315.
    const double width = GetTextWidth(text);
    if (WidenInput(std::max(width * WidthFactor, width + EditFrame), WidthStep)) m_view.RecalcLayout();
}

// The caret stays where it is, and what was selected as a whole still is.
void CFdtTextControl::ShowText(const _bstr_t& text)
{
    const CAutoFlag showing(m_isShowingText);
    m_shownText = text;
    // An empty _bstr_t may hold a null pointer; the window gets a real empty string.
    const _bstr_t characters = text.length() ? text : L"";
    if (!HasFocus())
    {
        SetWindowTextW(GetInputWindow(), characters);
        return;
    }
    // Read before the text is replaced, which resets the selection. An empty field counts as
    // wholly selected, 0 - 0 being its length, so the first text shown there is selected.
    const auto [start, end] = GetSelection();
    const bool isAllSelected = end - start == GetInputText().length();
    SetWindowTextW(GetInputWindow(), characters);
    Send(EM_SETSEL, start, isAllSelected ? text.length() : end);
}

CFdtTextControl::Selection CFdtTextControl::GetSelection() const
{
    Selection selection;
    Send(EM_GETSEL, reinterpret_cast<WPARAM>(&selection.start), reinterpret_cast<LPARAM>(&selection.end));
    return selection;
}

_bstr_t CFdtTextControl::Cut(const _bstr_t& text) const
{
    return m_stringLength ? ToBstr(ToView(text).substr(0, m_stringLength)) : text;
}

MessageResult CFdtTextControl::OnMessage(const WindowMessage& message)
{
    switch (message.id)
    {
    case WM_COMMAND:
        return OnEditCommand(LOWORD(message.wParam));
    case WM_CHAR:
    case WM_KEYDOWN:
        if (!ChangesText(message)) return {};
        if (IsLocked()) m_hasMissedKey = true;
        return EnterText(message);
    case WM_PASTE:
        return EnterText(message);
    case WM_LBUTTONDOWN:
        TakeKeysAgain();
        return {};
    // Waiting for the release makes one event of a key that repeats while held.
    case WM_KEYUP:
        SendValueIfModified();
        return 0;
    case WM_KILLFOCUS:
        // Cleared before the event, so that data arriving in answer to it may replace the text.
        m_isTyping = false;
        TakeKeysAgain();
        CallDefault(message);  // first, for the event may give the focus back
        SendValueIfModified();
        return 0;
    default:
        return {};
    }
}

// What is entered anew counts, be it the same.
LRESULT CFdtTextControl::EnterText(const WindowMessage& message)
{
    // A 5 typed over a selected 5 leaves the text as it was; the flag lets OnReflected count it
    // all the same.
    const CAutoFlag entering(m_isEnteringText);
    return CallDefault(message);
}

// The rest of a number must not go into the text that comes in its place.
void CFdtTextControl::GiveUpInput()
{
    // The lock takes hold at the next UpdateEditState.
    if (std::exchange(m_isTyping, false)) m_hasMissedKey = true;
}

void CFdtTextControl::TakeKeysAgain()
{
    if (std::exchange(m_hasMissedKey, false)) UpdateEditState();
}

MessageResult CFdtTextControl::OnEditCommand(WORD id)
{
    const auto command = std::ranges::find(EditCommands, id, &EditCommand::id);
    if (command == std::end(EditCommands)) return {};

    if (command->selectsAll) Send(EM_SETSEL, 0, -1);
    Send(command->message);
    return 0;
}

MessageResult CFdtTextControl::OnReflected(const WindowMessage& message)
{
    if (message.id != WM_COMMAND || HIWORD(message.wParam) != EN_CHANGE) return {};
    if (m_isShowingText || AreEventsBlocked()) return 0;

    // The window also reports that its text was selected.
    const _bstr_t text = GetInputText();
    if (!m_isEnteringText && ToView(text) == ToView(m_shownText)) return 0;

    m_shownText = text;
    m_showsUserText = m_hasUnsentText = true;
    // Without the focus no typing is under way that WM_KILLFOCUS could end.
    m_isTyping = HasFocus();
    UpdateStatusIcon();
    return 0;
}

void CFdtTextControl::SendValueIfModified()
{
    // While events are blocked the flag is left standing, so the text goes out on a later
    // occasion. It falls before SendValue, so that losing the focus during the event does not send
    // the text twice.
    if (!AreEventsBlocked() && std::exchange(m_hasUnsentText, false)) SendValue();
}

void CFdtTextControl::SendValue()
{
    SendText(m_shownText);
}

void CFdtTextControl::SendText(const _bstr_t& text)
{
    const std::optional<_bstr_t> error = FindValueError();
    CTextDataSetEventImpl event(GetEventSource(), text, !error);
    Fire(event, error);  // the DTM does not get an invalid text: it stays refused, whatever the limits become
}

void CFdtPackedAsciiControl::CreateWindows()
{
    CFdtTextControl::CreateWindows();
    AddWindowStyle(GetInputWindow(), ES_UPPERCASE);
}

void CFdtPackedAsciiControl::AttachDialogItems(HWND label, HWND icon, HWND input, HWND unit)
{
    CFdtTextControl::AttachDialogItems(label, icon, input, unit);
    AddWindowStyle(input, ES_UPPERCASE);
}

MessageResult CFdtPackedAsciiControl::OnMessage(const WindowMessage& message)
{
    const auto character = static_cast<wchar_t>(message.wParam);
    // Backspace lies outside the packed range and needs its own exception.
    if (message.id == WM_CHAR && character != L'\b' && !IsPackedAscii(character)) return 0;
    // A paste is taken or dropped as a whole: a single "~" in it is enough to drop it.
    if (message.id == WM_PASTE && !IsClipboardPackedAscii(GetInputWindow())) return 0;
    return CFdtTextControl::OnMessage(message);
}

/*
 * Shows a list of choices in a drop-down box and reports the one the user settles on. Control data
 * replace the list where it differs, then look up the value's index and show it unless that would
 * disturb a choice in progress. Two indexes carry the state: m_valueIndex is what the control data
 * last said, m_settledIndex what was last shown or sent, and a box selection that differs from the
 * latter is unsent. Notifications come back through OnReflected, which tracks the list before it
 * calls OnNotification, where the two derived classes decide when to send.
 */
#include "online_ui/controls/FdtComboBoxControl.h"

#include "framework/foundation/StringUtilities.h"

#include <algorithm>
#include <utility>

namespace
{
constexpr int DroppedRows = 7;

int GetWidestCaption(HWND window, const CChoiceCollection& choices)
{
    const CClientDC context(window);  // one for all: a list of units has hundreds
    const CSelection font(context, GetDefaultFont());
    long widest = 0;
    for (const CChoice& choice : choices)
    {
        SIZE size = {};
        GetTextExtentPoint32W(context, choice.caption, static_cast<int>(choice.caption.length()), &size);
        widest = std::max(widest, size.cx);
    }
    return widest;
}
}  // namespace

void CFdtComboBoxBase::CreateWindows()
{
    CreateRow(WC_COMBOBOXW, WS_VSCROLL | CBS_DROPDOWNLIST);
    CreateUnit();
}

void CFdtComboBoxBase::SetChoices(const CChoiceCollection& choices)
{
    // The box may grow here without a new layout of the page; ApplyControlData asks for one
    // itself.
    if (ReplaceChoices(choices)) FitWidth();
}

bool CFdtComboBoxBase::ReplaceChoices(const CChoiceCollection& choices)
{
    if (choices == m_choices) return false;

    m_choices = choices;
    // Both indexes point into the old list and are void with it, so a value must be looked up and
    // shown again afterwards.
    m_valueIndex = m_settledIndex = NoChoice;
    Send(CB_RESETCONTENT);
    for (const CChoice& choice : m_choices)  // inserted, for a box that sorts would mix up the indexes
    {
        // A _bstr_t may hold a null BSTR, which also has length 0; the box gets a real, empty
        // string instead.
        _bstr_t caption = choice.caption.length() ? choice.caption : L"";
        Send(CB_INSERTSTRING, static_cast<WPARAM>(-1), reinterpret_cast<LPARAM>(caption.GetBSTR()));
    }
    return true;
}

bool CFdtComboBoxBase::FitWidth()
{
    // With the factor 1.3 and the step 75, a caption of 200 pixels needs 260, so an input of 150
    // grows to 225 and then to 300.
    return WidenInput(GetWidestCaption(m_view.GetHwnd(), m_choices) * m_widthFactor, m_widthStep);
}

void CFdtComboBoxBase::ApplyControlData(IXMLDOMNode* data)
{
    const std::vector<IXMLDOMNodePtr> lists = GetChildElements(data, L"ChoiceCollection");
    if (!lists.empty() || !KeepsChoicesWithoutNewOnes())
    {
        // The list comes before the value, whose index is looked up in it. Data without a list
        // empty the box of a class that does not keep its choices.
        const bool areNew = ReplaceChoices(lists.empty() ? CChoiceCollection() : ReadChoices(lists.front()));
        if (areNew && FitWidth()) m_view.RecalcLayout();
    }

    const std::optional<_bstr_t> value = ReadAttribute(data, L"value");
    m_valueIndex = value ? m_choices.SelectByTag(*value) : NoChoice;
    // A changed value wins over a choice in progress, an unchanged one does not. With 2 settled
    // and the user on 4, data that say 2 again leave 4 standing, while data that say 3 move the
    // box to 3.
    if (m_valueIndex != m_settledIndex || !KeepsUserInput()) ShowValue();

    ReadCommonAttributes(data);
    ReadVisibleAttribute(data);
}

void CFdtComboBoxBase::ShowValue()
{
    Select(m_valueIndex);
}

void CFdtComboBoxBase::Select(int index)
{
    m_settledIndex = index;
    if (GetSelection() != index) Send(CB_SETCURSEL, index);
}

void CFdtComboBoxBase::SendSelection()
{
    // Settled before the event goes out, so that control data which arrive during it no longer
    // find the selection unsent.
    m_settledIndex = GetSelection();
    CComboBoxSetEventImpl event(GetEventSource(), m_choices.GetAt(m_settledIndex), m_settledIndex);
    Fire(event);
}

// The wheel scrolls the page: whoever turns it does not mean to change a value, or the valve's mode.
MessageResult CFdtComboBoxBase::OnMessage(const WindowMessage& message)
{
    // DefWindowProcW passes a wheel message on to the parent, whereas the box would change its
    // selection. An open list keeps the wheel for itself.
    if (message.id != WM_MOUSEWHEEL || IsListOpen()) return {};
    return DefWindowProcW(GetInputWindow(), message.id, message.wParam, message.lParam);
}

MessageResult CFdtComboBoxBase::OnReflected(const WindowMessage& message)
{
    if (message.id != WM_COMMAND) return {};

    const WORD code = HIWORD(message.wParam);
    if (code == CBN_DROPDOWN) OnListOpening();
    // Counts only while the list is open; with a closed one no CBN_CLOSEUP would follow to bring
    // m_list back to Closed.
    if (code == CBN_SELENDCANCEL && IsListOpen()) m_list = List::Cancelled;
    if (code == CBN_CLOSEUP && std::exchange(m_list, List::Closed) == List::Cancelled)
        Select(m_settledIndex);  // not what the mouse or the keys have passed over

    // The state of the list is tracked also while events are blocked; otherwise m_list would be
    // wrong afterwards.
    if (!AreEventsBlocked()) OnNotification(code);
    return 0;
}

void CFdtComboBoxBase::OnListOpening()
{
    m_list = List::Open;
    // The index -1 asks for the height of the closed part. The height set for a combo box includes
    // its list, so rows of 18 pixels make 7 * 18 = 126 from the top of the box.
    const auto rowHeight = static_cast<int>(Send(CB_GETITEMHEIGHT, static_cast<WPARAM>(-1)));
    RECT bounds = GetWindowBounds(GetInputWindow());
    bounds.bottom = bounds.top + DroppedRows * rowHeight;
    SetWindowBounds(GetInputWindow(), bounds);
}

void CFdtComboBoxControl::OnNotification(WORD code)
{
    // The two come in either order, and Return closes the list without reporting a change.
    const bool isChosen = (code == CBN_SELCHANGE || code == CBN_CLOSEUP) && !IsListOpen();
    // OnReflected has marked the list as closed before CBN_CLOSEUP arrives here. Whichever code
    // sends first also settles the index, so the other finds nothing unsent.
    if (isChosen && HasUnsentSelection()) SendSelection();
}

// Does not call the base class, which would disable the window and with it the list that is to
// stay readable.
void CFdtCustomComboBoxControl::UpdateEditState()
{
    const bool isWritable = IsWritable();
    if (std::exchange(m_looksWritable, isWritable) == isWritable) return;

    // Must precede the closing of the list below: that raises CBN_CLOSEUP, and a box that has just
    // become writable would send the leftover selection.
    if (HasUnsentSelection()) ShowValue();
    if (GetInputWindow()) InvalidateRect(GetInputWindow(), nullptr, TRUE);
    Send(CB_SHOWDROPDOWN, FALSE);
}

MessageResult CFdtCustomComboBoxControl::OnMessage(const WindowMessage& message)
{
    // The list asks the box for its colours, while the closed part asks the parent, whose message
    // comes back through OnReflected.
    if (message.id == WM_CTLCOLORLISTBOX) return ChooseColours(message);
    if (message.id == WM_KEYDOWN && !IsWritable() && message.wParam != VK_ESCAPE) return 0;
    if (message.id != WM_KEYUP || message.wParam != VK_RETURN) return CFdtComboBoxBase::OnMessage(message);

    Settle();
    return 0;
}

MessageResult CFdtCustomComboBoxControl::OnReflected(const WindowMessage& message)
{
    if (message.id == WM_CTLCOLOREDIT || message.id == WM_CTLCOLORSTATIC) return ChooseColours(message);
    return CFdtComboBoxBase::OnReflected(message);
}

void CFdtCustomComboBoxControl::OnNotification(WORD code)
{
    // A letter changes the selection also when the other keys are held back.
    if (code == CBN_CLOSEUP || code == CBN_KILLFOCUS || (code == CBN_SELCHANGE && !IsWritable()))
        Settle();
    else if (code == CBN_SELCHANGE)
        UpdateStatusIcon();
}

void CFdtCustomComboBoxControl::Settle()
{
    // The icon still needs an update, because ShowsOtherValue depends on whether the list is open.
    if (!HasUnsentSelection()) return UpdateStatusIcon();

    if (IsWritable())
        SendSelection();
    else
        ShowValue();
}

LRESULT CFdtCustomComboBoxControl::ChooseColours(const WindowMessage& message) const
{
    const auto context = reinterpret_cast<HDC>(message.wParam);
    const int colour = IsWritable() ? COLOR_WINDOW : COLOR_BTNFACE;
    SetBkColor(context, GetSysColor(colour));
    SetTextColor(context, GetSysColor(IsWritable() ? COLOR_WINDOWTEXT : COLOR_BTNTEXT));
    // The brush belongs to the system and must not be deleted.
    return reinterpret_cast<LRESULT>(GetSysColorBrush(colour));
}

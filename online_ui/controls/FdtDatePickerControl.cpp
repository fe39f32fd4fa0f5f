/*
 * Edits a date in the system's picker and keeps it in step with control data. Two texts carry the
 * state: m_dataDate follows the data, m_settledDate is what was last shown or sent, and a picker
 * that differs from the latter holds input not yet committed. Data is shown only when no such
 * input must be kept. Return, loss of the focus and closing the calendar lead to CommitDate, which
 * validates and fires the event.
 */
#include "online_ui/controls/FdtDatePickerControl.h"

#include "framework/foundation/StringUtilities.h"
#include "framework/foundation/TextFormatter.h"

#include <chrono>
#include <cwchar>
#include <utility>

namespace
{
using namespace std::chrono_literals;

constexpr std::chrono::year FirstYearOfCalendar = 1753y;
constexpr std::chrono::year_month_day ImpossibleDate = 1900y / 1 / 1;
}  // namespace

SYSTEMTIME ParseDate(const _bstr_t& text)
{
    SYSTEMTIME result;
    GetSystemTime(&result);

    int year = 0;
    int month = 0;
    int day = 0;
    // All three numbers must be read: "2024-03" yields two and gives the present UTC date. What
    // follows the day is ignored, so "2024-03-07T10:00" is 7 March.
    if (!text.length() || swscanf(text, L"%4d-%2d-%2d", &year, &month, &day) != 3) return result;

    std::chrono::year_month_day date = std::chrono::year(year) / month / day;
    // The check for ok catches days that do not exist, such as 2023-02-30; the year is a separate
    // limit, so 1752-12-31 is replaced too, although it exists.
    if (!date.ok() || date.year() < FirstYearOfCalendar) date = ImpossibleDate;
    result.wYear = static_cast<WORD>(static_cast<int>(date.year()));
    result.wMonth = static_cast<WORD>(static_cast<unsigned>(date.month()));
    result.wDay = static_cast<WORD>(static_cast<unsigned>(date.day()));
    return result;
}

_bstr_t FormatDate(const SYSTEMTIME& date)
{
    return FormatText(L"%04d-%02d-%02d", {date.wYear, date.wMonth, date.wDay});
}

void CFdtDatePickerControl::CreateWindows()
{
    CreateRow(DATETIMEPICK_CLASSW, DTS_SHORTDATEFORMAT);
    // Both start from what the new picker shows, so that IsChanged is false until something is
    // entered.
    m_dataDate = m_settledDate = GetDate();
}

void CFdtDatePickerControl::UpdateEditState()
{
    const bool isWritable = IsWritable();
    // Goes on only when the state flips. Input not committed by then is dropped for the date of
    // the data, and the repaint brings the WM_ERASEBKGND that picks the other background colour.
    if (std::exchange(m_looksWritable, isWritable) == isWritable) return;

    if (IsChanged()) ShowDate(m_dataDate);
    if (GetInputWindow()) InvalidateRect(GetInputWindow(), nullptr, TRUE);
}

void CFdtDatePickerControl::ApplyControlData(IXMLDOMNode* data)
{
    ReadValidator(data);
    // The round trip brings the text into the one form that comparisons expect: "2024-3-7" becomes
    // "2024-03-07". The date is stored even while user input stays on show, so that GiveUpInput
    // can go back to the newest one.
    if (const std::optional<_bstr_t> value = ReadAttribute(data, L"value"))
        m_dataDate = FormatDate(ParseDate(*value));
    if (!KeepsUserInput()) ShowDate(m_dataDate);

    ReadAvailableAttribute(data);
    ReadSemanticErrorAttribute(data);
    ReadModifiedAttribute(data);
    ReadLabelAttribute(data);
    ReadTooltipAttribute(data, GetInputWindow());
    ReadEnabledAttribute(data);
}

bool CFdtDatePickerControl::KeepsUserInput() const
{
    // The open calendar is a window of its own, so the focus alone would not tell that the user is
    // still choosing. When it is closed, the handle is null and counts as not visible.
    const bool isCalendarOpen = IsWindowVisible(reinterpret_cast<HWND>(Send(DTM_GETMONTHCAL)));
    return HasRefusal() || ((HasFocus() || isCalendarOpen) && IsChanged());
}

_bstr_t CFdtDatePickerControl::GetDate() const
{
    SYSTEMTIME date = {};
    Send(DTM_GETSYSTEMTIME, 0, reinterpret_cast<LPARAM>(&date));
    return FormatDate(date);
}

bool CFdtDatePickerControl::IsChanged() const
{
    return ToView(GetDate()) != ToView(m_settledDate);
}

void CFdtDatePickerControl::ShowDate(const _bstr_t& date)
{
    // Must come before IsChanged, which then compares the picker with the new date and spares it a
    // message when it already shows that date.
    m_settledDate = date;
    if (!IsChanged()) return;

    const SYSTEMTIME time = ParseDate(date);
    Send(DTM_SETSYSTEMTIME, GDT_VALID, reinterpret_cast<LPARAM>(&time));
}

MessageResult CFdtDatePickerControl::OnMessage(const WindowMessage& message)
{
    switch (message.id)
    {
    case WM_CHAR:
    case WM_KEYDOWN:
        // An empty result passes the message on, 0 swallows it; a picker that is not writable thus
        // ignores the keyboard.
        return IsWritable() ? MessageResult() : 0;
    case WM_KEYUP:
        if (message.wParam == VK_RETURN) CommitDate();
        return 0;
    case WM_KILLFOCUS:
        CallDefault(message);  // takes over digits that have been typed
        CommitDate();
        return 0;
    case WM_ERASEBKGND:
    {
        RECT client;
        GetClientRect(GetInputWindow(), &client);
        FillRect(reinterpret_cast<HDC>(message.wParam), &client,
                 GetSysColorBrush(IsWritable() ? COLOR_WINDOW : COLOR_BTNFACE));
        return 1;
    }
    default:
        return {};
    }
}

MessageResult CFdtDatePickerControl::OnReflected(const WindowMessage& message)
{
    if (message.id != WM_NOTIFY) return {};

    const UINT code = reinterpret_cast<const NMHDR*>(message.lParam)->code;
    if (code != DTN_DATETIMECHANGE && code != DTN_CLOSEUP) return {};

    // The calendar opens even when the control is not writable, so a date picked there is put back
    // at once. When it is writable, a mere change waits for the calendar to close, for Return or
    // for loss of the focus.
    if (!IsWritable())
        ShowDate(m_dataDate);
    else if (code == DTN_CLOSEUP)
        CommitDate();
    return 0;
}

void CFdtDatePickerControl::CommitDate()
{
    if (AreEventsBlocked() || !IsWritable() || !IsChanged()) return;
    if (const std::optional<_bstr_t> error = FindValueError()) return Refuse(*error);

    // Settled before the event is fired, so that IsChanged is false by then and a loss of the
    // focus after Return does not send the same date again. A refused date never gets here and
    // still counts as changed.
    m_settledDate = GetDate();
    CGenericSetEventImpl event(GetEventSource(), m_settledDate, true);
    Fire(event);
}

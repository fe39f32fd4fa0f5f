#include "online_ui/controls/FdtNumericControl.h"

#include "framework/foundation/Guard.h"
#include "framework/foundation/StringUtilities.h"

#include <algorithm>
#include <string>

namespace
{
// What the DTM shows for a value above or below all numbers, and for none.
constexpr std::wstring_view Markers[] = {L">>>", L"<<<", L"-/-"};

_bstr_t HexadecimalToDecimal(const _bstr_t& text)
{
    return CConversions::ulong_to_bstr(CConversions::to_ulong(text, 16));
}

bool IsSameNumber(const _bstr_t& text, const _bstr_t& other)
{
    return GuardResult("IsSameNumber", false,
                       [&] { return CConversions::to_double(text) == CConversions::to_double(other); });
}
}  // namespace

void CFdtNumericControl::SetValueType(const _bstr_t& type)
{
    m_format.SetValueType(ToView(type));
}

void CFdtNumericControl::SetEditFormat(const _bstr_t& format)
{
    m_format.SetEditFormat(ToView(format));
}

// The limits may have moved since the DTM has refused the number: then it is handed over once more. Not where
// the DTM holds another one, from an earlier keystroke or a second control.
void CFdtNumericControl::UpdateFromControlData(IXMLDOMNode* data)
{
    CFdtTextControl::UpdateFromControlData(data);
    if (!HasRefusal() || !IsWritable() || FindValueError() || m_format.IsHexadecimal()) return;

    const _bstr_t text = GetShownText();
    if (!IsSameNumber(text, *ReadValue(data))) return;
    CGenericSetEventImpl event(GetEventSource(), text, true);
    Fire(event);
}

void CFdtNumericControl::ApplyControlData(IXMLDOMNode* data)
{
    SetValueType(ReadAttribute(data, L"valueType", L""));
    SetEditFormat(ReadAttribute(data, L"editFormat", L""));
    CFdtTextControl::ApplyControlData(data);
}

std::optional<_bstr_t> CFdtNumericControl::ReadValue(IXMLDOMNode* data) const
{
    return CStringUtilities::Trim(ReadAttribute(data, L"value", L""));  // a display format pads it
}

std::optional<_bstr_t> CFdtNumericControl::FindValueError() const
{
    const _bstr_t text = GetShownText();
    if (std::ranges::count(Markers, ToView(text))) return {};
    if (const std::optional<_bstr_t> error = Validate(text)) return error;
    if (!m_format.IsValid(ToView(text))) return GetFormatErrorText();
    return {};
}

_bstr_t CFdtNumericControl::GetFormatErrorText() const
{
    return m_controller.GetTextResource().GetText(L"VALIDATION_ERROR_NOTMATCH_EDITFORMAT");
}

MessageResult CFdtNumericControl::OnMessage(const WindowMessage& message)
{
    if (message.id == WM_CHAR && !MayType(static_cast<wchar_t>(message.wParam))) return 0;
    return CFdtTextControl::OnMessage(message);
}

bool CFdtNumericControl::MayType(wchar_t character) const
{
    if (character < L' ') return true;  // backspace, the keys of the clipboard

    const Selection selection = GetSelection();
    std::wstring text(ToView(GetInputText()));
    text.erase(selection.start, selection.end - selection.start);
    return m_format.MayInsert(text, selection.start, character);
}

void CFdtNumericControl::SendValue()
{
    if (!m_format.IsHexadecimal()) return CFdtTextControl::SendValue();

    const _bstr_t decimal = GuardResult<_bstr_t>("CFdtNumericControl::SendValue", L"",
                                                 [&] { return HexadecimalToDecimal(GetInputText()); });
    if (decimal.length())
        SendText(decimal);
    else
        Refuse(GetFormatErrorText());
}

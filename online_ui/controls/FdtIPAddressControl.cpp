/*
 * Edits an IPv4 address in the system's address control and exchanges it as dotted text. Each
 * inner edit box is subclassed by a CField, which reports Return and loss of the focus to the
 * owner, and these lead to CommitAddress. m_address holds the last address shown or sent, and
 * m_isTyping keeps arriving data from overwriting an entry in progress.
 */
#include "online_ui/controls/FdtIPAddressControl.h"

#include "framework/foundation/Guard.h"
#include "framework/foundation/TextFormatter.h"
#include "online_ui/common/StringFunctions.h"

namespace
{
constexpr size_t FieldCount = 4;

// 0 for a text that is no address.
DWORD ParseAddress(const _bstr_t& text)
{
    const std::vector<_bstr_t> pieces = Split(text, L".");
    if (pieces.size() != FieldCount) return 0;

    const auto pack = [&]
    {
        DWORD address = 0;
        for (const _bstr_t& piece : pieces) address = address << 8 | CConversions::to_byte(piece, 10);
        return address;
    };
    return GuardResult<DWORD>("ParseAddress", 0, pack);
}

_bstr_t FormatAddress(DWORD address)
{
    return FormatText(L"%u.%u.%u.%u", {FIRST_IPADDRESS(address), SECOND_IPADDRESS(address),
                                       THIRD_IPADDRESS(address), FOURTH_IPADDRESS(address)});
}
}  // namespace

// One of the four edit boxes inside the system's control.
class CFdtIPAddressControl::CField final : public CWindow
{
public:
    CField(CFdtIPAddressControl& control, HWND window) : m_control(control) { Subclass(window); }

private:
    MessageResult OnMessage(const WindowMessage& message) override
    {
        switch (message.id)
        {
        // Swallowed, so nothing can be pasted into a field.
        case WM_PASTE:
            return 0;
        case WM_KEYUP:
            if (message.wParam == VK_RETURN && m_control.IsWritable()) m_control.CommitAddress();
            return 0;
        case WM_KILLFOCUS:
            CallDefault(message);  // brings the field into its range
            m_control.OnFieldKillFocus(reinterpret_cast<HWND>(message.wParam));
            return 0;
        default:
            return {};
        }
    }

    CFdtIPAddressControl& m_control;
};

CFdtIPAddressControl::CFdtIPAddressControl(const ControlContext& context) : CFdtControlBase(context) {}

// Defined here because destroying m_fields needs the complete CField, which the header only
// declares.
CFdtIPAddressControl::~CFdtIPAddressControl() = default;

void CFdtIPAddressControl::CreateWindows()
{
    CreateRow(WC_IPADDRESSW, 0);
    SubclassFields();
}

void CFdtIPAddressControl::AttachDialogItems(HWND label, HWND icon, HWND input, HWND unit)
{
    CFdtControlBase::AttachDialogItems(label, icon, input, unit);
    if (input) SubclassFields();
}

void CFdtIPAddressControl::SubclassFields()
{
    // Lets go of earlier wrappers before the edit boxes, which are direct children of the address
    // control, are wrapped again.
    m_fields.clear();
    for (HWND field = GetWindow(GetInputWindow(), GW_CHILD); field; field = GetWindow(field, GW_HWNDNEXT))
        m_fields.push_back(std::make_unique<CField>(*this, field));
}

void CFdtIPAddressControl::ApplyControlData(IXMLDOMNode* data)
{
    if (!KeepsUserInput())
    {
        m_address = ParseAddress(ReadAttribute(data, L"value", L""));
        DWORD shown = 0;
        const size_t filled = Send(IPM_GETADDRESS, 0, reinterpret_cast<LPARAM>(&shown));
        if (filled != FieldCount || shown != m_address) Send(IPM_SETADDRESS, 0, m_address);
    }
    ReadCommonAttributes(data);
    ReadVisibleAttribute(data);
}

MessageResult CFdtIPAddressControl::OnReflected(const WindowMessage& message)
{
    const bool isChange = message.id == WM_COMMAND && HIWORD(message.wParam) == EN_CHANGE;
    // EN_CHANGE can also come from an address set by the program, so a change counts as typing
    // only with the focus here and events not blocked.
    if (isChange && !AreEventsBlocked()) m_isTyping = HasFocus();
    return {};
}

DWORD CFdtIPAddressControl::GetAddress() const
{
    DWORD address = 0;
    Send(IPM_GETADDRESS, 0, reinterpret_cast<LPARAM>(&address));
    return address;
}

void CFdtIPAddressControl::OnFieldKillFocus(HWND next)
{
    // Moving between the four fields is not leaving. If no window takes the focus, IsChild is
    // false and the entry is finished.
    if (IsChild(GetInputWindow(), next)) return;

    m_isTyping = false;
    if (GetAddress() != m_address) CommitAddress();
}

void CFdtIPAddressControl::CommitAddress()
{
    if (AreEventsBlocked()) return;

    // Taken over before firing, so that leaving the control after Return finds no difference and
    // sends nothing more. Return itself commits even an unchanged address.
    m_address = GetAddress();
    CTextDataSetEventImpl event(GetEventSource(), FormatAddress(m_address), true);
    Fire(event);
}

/*
 * Reduces a block's error bits to the colour of one lamp and lists the named errors in its
 * tooltip. Each update reads the availability first, as it decides whether the value is looked at.
 */
#include "online_ui/controls/FdtBlockErrorControl.h"

#include "framework/foundation/Conversions.h"
#include "online_ui/common/BitEnumerator.h"

void CFdtBlockErrorControl::CreateWindows()
{
    CreateStatusIcon();
    AddWindow(m_led, {.className = CLed::GetWindowClass(), .bounds = m_metrics.GetInputBounds()});
}

void CFdtBlockErrorControl::AttachDialogItems(HWND label, HWND icon, HWND led, HWND unit)
{
    // The base class gets no input window, since the lamp object takes over that window itself.
    CFdtControlBase::AttachDialogItems(label, icon, nullptr, unit);
    m_led.Subclass(led);
}

void CFdtBlockErrorControl::ApplyControlData(IXMLDOMNode* data)
{
    ReadAvailableAttribute(data);
    ReadSemanticErrorAttribute(data);
    ReadRefreshingAttribute(data);
    if (!IsAvailable())
    {
        m_led.SetLight(std::nullopt);
        return;
    }

    // A missing value counts as 0 and lights the lamp green.
    const unsigned long errors = CConversions::to_ulong(ReadAttribute(data, L"value", L"0"), 10);
    m_led.SetLight(errors ? LedRed : LedGreen);
    SetToolTip(m_led.GetHandle(), errors ? DescribeErrors(data, errors) : _bstr_t());
}

_bstr_t CFdtBlockErrorControl::DescribeErrors(IXMLDOMNode* data, unsigned long errors) const
{
    _bstr_t text = m_controller.GetTextResource().GetText(L"block_error_tooltip") + L"\n";
    // A set bit without an entry adds no line, though the lamp is red for it as well.
    for (const CBitEnumerator& entry : ReadBitEnumerators(data))
        if (entry.IsSetIn(errors)) text += L"- " + entry.label + L"\n";
    return text;
}

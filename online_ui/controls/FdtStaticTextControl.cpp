/*
 * Shows wrapped text in a static window whose height follows the text. SetLabel passes the text to
 * the base class and then sizes the window by GetNeededHeight, so CreateWindows must have set
 * m_label before. ApplyControlData asks for a new layout only if the height has changed.
 */
#include "online_ui/controls/FdtStaticTextControl.h"

#include <algorithm>

#include "online_ui/common/TextExtent.h"
#include "platform/window/Gdi.h"

void CFdtStaticTextControl::CreateWindows()
{
    m_label = AddWindow({.className = WC_STATICW,
                         .style = WS_VISIBLE | WS_CLIPCHILDREN | SS_NOPREFIX,
                         .bounds = MakeRect(0, 0, m_metrics.inputWidth, m_metrics.inputHeight)});
}

void CFdtStaticTextControl::SetLabel(const _bstr_t& label)
{
    CFdtControlBase::SetLabel(label);

    RECT bounds = GetWindowBounds(m_label);
    bounds.bottom = bounds.top + GetNeededHeight(label);
    SetWindowBounds(m_label, bounds);
}

void CFdtStaticTextControl::ApplyControlData(IXMLDOMNode* data)
{
    const long formerHeight = GetSize().cy;
    ReadLabelAttribute(data);
    if (GetSize().cy != formerHeight) m_view.RecalcLayout();
}

int CFdtStaticTextControl::GetNeededHeight(const _bstr_t& text) const
{
    // The estimate in the system's larger font leaves some air below; it knows nothing of line breaks.
    const HWND view = m_view.GetHwnd();
    // A text 900 wide in a width of 400 counts as 900 / 400 + 1 = 3 lines. The max keeps the
    // divisor from being 0.
    const int lines = ::GetTextWidth(view, text) / std::max(1, m_metrics.inputWidth) + 1;
    const int estimate = lines * GetTextHeight(view, text);

    const CClientDC context(view);
    const CSelection font(context, GetDefaultFont());
    RECT wrapped = MakeRect(0, 0, m_metrics.inputWidth, 0);
    // DT_CALCRECT draws nothing; it writes the height into wrapped.bottom, as the top is 0.
    DrawTextW(context, text, text.length(), &wrapped,
              DT_CALCRECT | DT_WORDBREAK | DT_EXPANDTABS | DT_NOPREFIX);
    return std::max<int>({m_metrics.inputHeight, estimate, static_cast<int>(wrapped.bottom)});
}

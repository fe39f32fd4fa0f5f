/*
 * Keeps a column of lamps with labels in step with the BitEnumerator elements of the control data.
 * CreateWindows makes only the label and the icon. ApplyControlData reads the value and the bits,
 * lets NeedsRebuild compare the bits with m_items, and has GetItem find or create the item for
 * each entry. A new item is placed by the icon and the number of items before it, so a rebuild
 * removes the old ones together and lets them come back in the order of the data.
 */
#include "online_ui/controls/FdtLEDControl.h"

#include <algorithm>
#include <set>

#include "framework/foundation/Conversions.h"
#include "framework/foundation/StringUtilities.h"
#include "framework/foundation/WordTable.h"
#include "online_ui/common/XmlFunctions.h"

namespace
{
constexpr int Pitch = CLed::Size + 5;  // to the lamp below, and to its own label

// Any other status is green.
constexpr CWord<COLORREF> StatusColours[] = {
    {LedYellow, L"warning"             },
    {LedRed,    L"error"               },
    {LedBlue,   L"maintenance_required"},
    {LedYellow, L"out_of_specification"},
    {LedOrange, L"function_check"      },
    {LedRed,    L"failure"             },
};

unsigned long ReadBits(IXMLDOMNode* element)
{
    return CConversions::to_ulong(ReadAttribute(element, L"value", L"0"), 10);
}

bool IsLit(unsigned long bit, unsigned long value)
{
    // Bit 0 stands for "nothing set" and is lit only by the value 0. With the value 6 the bits 2
    // and 4 are lit, 1 and 0 are not.
    return bit == 0 ? value == 0 : (value & bit) != 0;
}
}  // namespace

void CFdtLEDControl::CreateWindows()
{
    m_items.clear();
    CreateLabel();
    CreateStatusIcon();
}

void CFdtLEDControl::ApplyControlData(IXMLDOMNode* data)
{
    ReadAvailableAttribute(data);
    ReadInconsistentFlagAttribute(data);
    ReadLabelAttribute(data);
    ReadTooltipAttribute(data, m_label);
    ReadRefreshingAttribute(data);
    ReadModifiedAttribute(data);

    const unsigned long value = IsAvailable() ? ReadBits(data) : 0;
    const std::vector<IXMLDOMNodePtr> entries = GetDescendantElements(data, L"BitEnumerator");
    std::vector<unsigned long> bits;
    for (const IXMLDOMNodePtr& entry : entries) bits.push_back(ReadBits(entry));

    const size_t formerCount = m_items.size();
    if (NeedsRebuild(bits)) RemoveItems();
    for (size_t i = 0; i < entries.size(); i++)
    {
        IXMLDOMNode* const entry = entries[i];
        const COLORREF colour =
            FindValue(StatusColours, ToView(ReadAttribute(entry, L"status", L""))).value_or(LedGreen);
        LedItem& item = GetItem(bits[i]);
        // An unavailable value was read as 0, which would light the item of bit 0, so availability
        // is asked again here.
        item.led.SetLight(IsAvailable() && IsLit(item.bit, value) ? std::optional(colour) : std::nullopt);
        SetItemLabel(item, ReadAttribute(entry, L"label", L""));
        ReadTooltipAttribute(entry, item.led.GetHandle());
        ReadTooltipAttribute(entry, item.label);
    }
    // Items made in the loop have not had their enabled state set yet.
    UpdateEditState();
    // The first fill starts from 0 items and asks for no layout; a rebuild with as many lamps as
    // before does not either.
    if (formerCount && m_items.size() != formerCount) m_view.RecalcLayout();
}

// Sets leave order and duplicates aside: data with 4, 1, 4 fits the items 1 and 4, and their
// windows stay.
bool CFdtLEDControl::NeedsRebuild(const std::vector<unsigned long>& bits) const
{
    std::set<unsigned long> shown;
    for (const LedItem& item : m_items) shown.insert(item.bit);
    return shown != std::set(bits.begin(), bits.end());
}

void CFdtLEDControl::RemoveItems()
{
    // The windows go first, since clearing the list destroys the CLed objects and loses the label
    // handles.
    for (const LedItem& item : m_items)
    {
        RemoveWindow(item.label);
        RemoveWindow(item.led.GetHandle());
    }
    m_items.clear();
}

// Entries with the same bit share one item, and the last of them decides its colour and label. The
// list never moves its elements, so the reference and the CLed stay valid while more are added.
CFdtLEDControl::LedItem& CFdtLEDControl::GetItem(unsigned long bit)
{
    if (const auto found = std::ranges::find(m_items, bit, &LedItem::bit); found != m_items.end())
        return *found;

    const RECT icon = GetWindowBounds(m_icon);
    const long x = icon.left + ControlMetrics::IconSize + ControlMetrics::Gap;
    // Counted before the new item joins the list: the first stands level with the icon, the third
    // 2 * Pitch lower.
    const long y = icon.top + Pitch * static_cast<long>(m_items.size());

    LedItem& item = m_items.emplace_back();
    item.bit = bit;
    AddWindow(item.led,
              {.className = CLed::GetWindowClass(), .bounds = MakeRect(x, y, CLed::Size, CLed::Size)});
    // The label begins with a width of 0, and SetItemLabel gives it room with its first text.
    item.label = AddWindow({.className = WC_STATICW,
                            .style = WS_VISIBLE | WS_CLIPCHILDREN | SS_NOTIFY | SS_NOPREFIX | SS_CENTERIMAGE,
                            .bounds = MakeRect(x + Pitch, y, 0, CLed::Size)});
    return item;
}

void CFdtLEDControl::SetItemLabel(LedItem& item, const _bstr_t& text)
{
    if (ToView(GetTextOfWindow(item.label)) == ToView(text)) return;

    RECT bounds = GetWindowBounds(item.label);
    bounds.right = bounds.left + GetTextWidth(text);
    SetWindowBounds(item.label, bounds);
    SetTextOfWindow(item.label, text);
}

void CFdtLEDControl::UpdateEditState()
{
    const bool isWritable = IsWritable();
    for (const LedItem& item : m_items)
    {
        EnableControlWindow(item.led.GetHandle(), isWritable);
        EnableControlWindow(item.label, isWritable);
    }
}

ControlCondition CFdtLEDControl::GetCondition() const
{
    ControlCondition condition = CFdtControlBase::GetCondition();
    // Whatever the base class has taken from the data, this control reports no modification.
    condition.isModified = false;
    return condition;
}

/*
 * Shows a number as a column of check boxes and turns clicks back into a changed number. Control
 * data comes in through ApplyControlData to TakeValue, which stores the number and updates the
 * boxes. A click goes out through OnBoxClicked, which changes the bits of that box and fires an
 * event with the result. Both paths share m_value, and without it the boxes are locked. While a
 * refusal stands, incoming values are not taken, so the user's ticks survive a refresh.
 */
#include "online_ui/controls/FdtBitEnumeratedControl.h"

#include <algorithm>

#include "framework/foundation/Conversions.h"
#include "framework/foundation/Guard.h"
#include "online_ui/controls/CheckButton.h"

class CFdtBitEnumeratedControl::CBitEnumeratedCheckBox final : public CCheckButton
{
public:
    CBitEnumeratedCheckBox(CFdtBitEnumeratedControl& control, const CBitEnumerator& entry)
        : m_control(control), m_entry(entry)
    {
    }

    void ShowValue(unsigned long value) { SetChecked(m_entry.IsSetIn(value)); }

private:
    // BS_AUTOCHECKBOX has already toggled the tick when the click is reported, so IsChecked gives
    // the new state.
    void OnClicked() override { m_control.OnBoxClicked(m_entry.value, IsChecked()); }

    CFdtBitEnumeratedControl& m_control;
    const CBitEnumerator m_entry;
};

CFdtBitEnumeratedControl::CFdtBitEnumeratedControl(const ControlContext& context) : CFdtControlBase(context)
{
}

// Defined here because destroying the boxes needs their complete class, which the header merely
// declares.
CFdtBitEnumeratedControl::~CFdtBitEnumeratedControl() = default;

void CFdtBitEnumeratedControl::CreateWindows()
{
    CreateLabel();
    CreateStatusIcon();

    // All captions get the width of the longest, so the column is even.
    int captionWidth = 0;
    for (const CBitEnumerator& entry : m_entries)
        captionWidth = std::max(captionWidth, GetTextWidth(entry.label));

    m_boxes.clear();
    POINT place = {m_metrics.GetInputLeft(), 0};
    for (const CBitEnumerator& entry : m_entries)
    {
        CCheckButton& box = *m_boxes.emplace_back(std::make_unique<CBitEnumeratedCheckBox>(*this, entry));
        AddWindow(box, CCheckButton::DescribeButton(place, WS_TABSTOP | BS_AUTOCHECKBOX));
        const HWND caption = AddWindow(CCheckButton::DescribeCaption(place, captionWidth, entry.label));
        SetToolTip(box.GetHandle(), entry.tooltip);
        SetToolTip(caption, entry.tooltip);
        // Boxes stand 26 pixels apart: at y 0, 26 and 52.
        place.y += CCheckButton::Height + CCheckButton::Spacing;
    }
    UpdateEditState();
}

// Another entry may have made the ticks valid since the DTM has refused them: then they are handed over once
// more. Not where the DTM holds another value since, from a second control or the device.
void CFdtBitEnumeratedControl::UpdateFromControlData(IXMLDOMNode* data)
{
    CFdtControlBase::UpdateFromControlData(data);
    if (!HasRefusal() || !TakesClicks() || FindValueError()) return;
    // TakeValue is skipped while a refusal stands, so m_toldText is still the value from before
    // the click. If 4 was told and the user ticked it to 5, data that still says 4 sends the 5
    // again, while data that says 8 does not.
    if (ReadAttribute(data, L"value", L"") != m_toldText) return;

    CGenericSetEventImpl event(GetEventSource(), CConversions::ulong_to_bstr(*m_value), true);
    Fire(event);
}

void CFdtBitEnumeratedControl::ApplyControlData(IXMLDOMNode* data)
{
    ReadValidator(data);
    ReadTooltipAttribute(data, m_label);
    ReadLabelAttribute(data);
    ReadRefreshingAttribute(data);
    ReadAvailableAttribute(data);
    // TakeValue asks IsAvailable, so the available attribute has to be read before it.
    if (!KeepsUserInput()) TakeValue(data);
    ReadInconsistentFlagAttribute(data);
    ReadEnabledAttribute(data);
    ReadModifiedAttribute(data);
}

void CFdtBitEnumeratedControl::TakeValue(IXMLDOMNode* data)
{
    m_toldText = ReadAttribute(data, L"value", L"");

    // A value that is no number is passed over.
    if (!IsAvailable())
        m_value.reset();
    else if (const std::optional<_bstr_t> text = ReadAttribute(data, L"value"))
        Guard("CFdtBitEnumeratedControl::TakeValue", [&] { m_value = CConversions::to_ulong(*text, 10); });
    ShowValue();
}

void CFdtBitEnumeratedControl::ShowValue()
{
    // An unknown value shows every box as for 0; UpdateEditState locks them, so this is not
    // mistaken for input.
    for (const auto& box : m_boxes) box->ShowValue(m_value.value_or(0));
}

bool CFdtBitEnumeratedControl::TakesClicks() const
{
    return m_value && IsWritable();  // a click on unknown bits would clear all others
}

void CFdtBitEnumeratedControl::UpdateEditState()
{
    const bool takesClicks = TakesClicks();
    for (const auto& box : m_boxes) EnableControlWindow(box->GetHandle(), takesClicks);
}

std::optional<_bstr_t> CFdtBitEnumeratedControl::FindValueError() const
{
    return Validate(CConversions::ulong_to_bstr(m_value.value_or(0)));
}

void CFdtBitEnumeratedControl::OnBoxClicked(unsigned long mask, bool isChecked)
{
    // A box that is being pressed clicks as it is locked. A tick that changes nothing must not stay.
    if (AreEventsBlocked() || !TakesClicks()) return ShowValue();

    // With a value of 5, ticking the box for 2 gives 7, and clearing the box for 4 gives 1. Bits
    // outside the mask are kept.
    const unsigned long value = isChecked ? *m_value | mask : *m_value & ~mask;
    if (value == m_value) return ShowValue();

    // Stored before the event is made, because FindValueError validates m_value. An invalid value
    // is still fired, marked as such.
    m_value = value;
    CBitEnumSetEventImpl event(GetEventSource(), value, !FindValueError());
    Fire(event);
}

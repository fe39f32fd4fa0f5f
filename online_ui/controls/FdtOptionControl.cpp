/*
 * Shows one choice out of several as radio buttons with captions and reports a click as an event.
 * m_choices holds the selection: control data changes it and ShowSelection carries it to the
 * marks. A click goes the other way, as the button has marked itself by then and OnButtonClicked
 * brings the collection in line or puts the old mark back. Choices and arrangement must be set
 * before CreateWindows, which makes one button for each choice.
 */
#include "online_ui/controls/FdtOptionControl.h"

#include <algorithm>

#include "framework/foundation/StringUtilities.h"
#include "online_ui/controls/CheckButton.h"

class CFdtOptionControl::COptionButton final : public CCheckButton
{
public:
    COptionButton(CFdtOptionControl& control, const _bstr_t& tag) : m_control(control), m_tag(tag) {}

    const _bstr_t& GetTag() const { return m_tag; }

    // Without its own search for the button that was marked before, through all windows of the page.
    void Mark(bool marked)
    {
        if (IsChecked() == marked) return;

        Send(BM_SETSTYLE, BS_RADIOBUTTON);
        SetChecked(marked);
        // The automatic style must come back, for a click by the user relies on it to move the
        // mark.
        Send(BM_SETSTYLE, BS_AUTORADIOBUTTON);
    }

private:
    void OnClicked() override
    {
        if (IsChecked()) m_control.OnButtonClicked(m_tag);  // an unchecked one has only got the focus
    }

    CFdtOptionControl& m_control;
    const _bstr_t m_tag;
};

CFdtOptionControl::CFdtOptionControl(const ControlContext& context)
    : CFdtControlBase(context, {.inputWidth = 100})
{
}

// Defined here, where COptionButton is complete, since the unique_ptr needs that to delete it.
CFdtOptionControl::~CFdtOptionControl() = default;

void CFdtOptionControl::SetArrangement(bool horizontal, unsigned itemsEachLine)
{
    m_isHorizontal = horizontal;
    m_itemsEachLine = itemsEachLine;
}

void CFdtOptionControl::SetChoices(const CChoiceCollection& choices)
{
    m_choices = choices;
    if (m_choices.GetSelected().isDefault) m_choices.SelectByTag(m_choices.GetAt(0).tag);
}

void CFdtOptionControl::CreateWindows()
{
    CreateLabel();
    CreateStatusIcon();

    // The widest caption sets the width for all of them, so that the columns line up. It is at
    // least what the button leaves of the input width.
    int captionWidth = m_metrics.inputWidth - CCheckButton::Width;
    for (const CChoice& choice : m_choices)
        captionWidth = std::max(captionWidth, GetTextWidth(choice.caption));
    const std::vector<POINT> places = PlaceItems(CCheckButton::Width + captionWidth);

    // The buttons follow one another, so that they are one group for the arrow keys; a caption ends it.
    m_buttons.clear();
    for (int i = 0; i < m_choices.GetCount(); i++)
    {
        m_buttons.push_back(std::make_unique<COptionButton>(*this, m_choices.GetAt(i).tag));
        AddWindow(*m_buttons.back(),
                  CCheckButton::DescribeButton(places[i], BS_AUTORADIOBUTTON | (i == 0 ? WS_GROUP : 0)));
    }
    for (int i = 0; i < m_choices.GetCount(); i++)
        AddWindow(CCheckButton::DescribeCaption(places[i], captionWidth, m_choices.GetAt(i).caption));
    ShowSelection();
}

// With 5 choices and 2 in each line the pairs of line and inLine are (0,0), (0,1), (1,0), (1,1),
// (2,0). A horizontal arrangement takes line as the row, a vertical one as the column.
std::vector<POINT> CFdtOptionControl::PlaceItems(int itemWidth) const
{
    std::vector<POINT> places;
    int line = 0;
    int inLine = 0;
    for (int count = 1; count <= m_choices.GetCount(); count++)
    {
        const int column = m_isHorizontal ? inLine : line;
        const int row = m_isHorizontal ? line : inLine;
        places.push_back({m_metrics.GetInputLeft() + column * (itemWidth + CCheckButton::Spacing),
                          row * (CCheckButton::Height + CCheckButton::Spacing)});

        // With m_itemsEachLine 0 no line ends and everything stays in one; the test also keeps the
        // remainder from a divisor of 0.
        const bool endsLine = count > 1 && m_itemsEachLine && count % m_itemsEachLine == 0;
        line += endsLine;
        inLine = endsLine ? 0 : inLine + 1;
    }
    return places;
}

void CFdtOptionControl::ApplyControlData(IXMLDOMNode* data)
{
    // Data without a value selects the first choice.
    m_choices.SelectByTag(ReadAttribute(data, L"value").value_or(m_choices.GetAt(0).tag));
    ShowSelection();
    ReadCommonAttributes(data);
}

void CFdtOptionControl::ShowSelection()
{
    const _bstr_t selected = m_choices.GetSelected().tag;
    for (const auto& button : m_buttons) button->Mark(ToView(button->GetTag()) == ToView(selected));

    // The system moves the stop of TAB with the mark, and without a mark there would be none.
    if (!m_buttons.empty() && std::ranges::none_of(m_buttons, &CCheckButton::IsChecked))
        AddWindowStyle(m_buttons.front()->GetHandle(), WS_TABSTOP);
}

void CFdtOptionControl::UpdateEditState()
{
    const bool isWritable = IsWritable();
    for (const auto& button : m_buttons) EnableControlWindow(button->GetHandle(), isWritable);
}

// Without a right to change, ShowSelection takes back the mark that the click has already set. A
// click on the selected choice fires nothing.
void CFdtOptionControl::OnButtonClicked(const _bstr_t& tag)
{
    if (AreEventsBlocked() || !IsWritable()) return ShowSelection();  // it was being pressed as it was locked
    if (ToView(tag) == ToView(m_choices.GetSelected().tag)) return;

    // Selected before the event is built, as the event carries the new choice.
    m_choices.SelectByTag(tag);
    COptionSetEventImpl event(GetEventSource(), m_choices.GetSelected());
    Fire(event);
}

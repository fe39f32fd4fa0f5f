#include "DeviceModel/methods/BuiltInMessages.h"

#include <algorithm>

#include "DeviceModel/methods/MethodDialog.h"
#include "DeviceModel/ui/UILayoutXMLBuilder.h"
#include "framework/foundation/Conversions.h"
#include "framework/foundation/Guard.h"
#include "framework/foundation/XMLUtilities.h"

namespace
{
// Milliseconds.
constexpr DWORD Second = 1000;
constexpr DWORD DisplayTime = 3 * Second;

// Pixels.
constexpr long QuestionWidth = 600;
constexpr long QuestionLineHeight = 16;
constexpr long TimedLineHeight = 20;

constexpr wchar_t SelectionTag[] = L"user_selection";
}  // namespace

CBuiltInPutMessage::CBuiltInPutMessage(const PageContext& context, const _bstr_t& text,
                                       const ShownParameters& ids)
    : CBuiltInUIBase(context.title), CBuiltInEmbedVarBase(context, ids)
{
    CUILayoutXMLBuilder layout = BeginLayout();
    AddText(layout, GetPageText(text), TextWidth, TextHeight);
    AddOkButton(layout, FirstControlId + 1);
}

CBuiltInAcknowledge::CBuiltInAcknowledge(const PageContext& context, const _bstr_t& text,
                                         const ShownParameters& ids)
    : CBuiltInUIBase(context.title), CBuiltInEmbedVarBase(context, ids)
{
    const _bstr_t shown = GetPageText(text);
    CUILayoutXMLBuilder layout = BeginLayout();
    AddText(layout, shown, QuestionWidth, std::max(TextHeight, QuestionLineHeight * CountLines(shown)));
    AddOkAndCancelButtons(layout, FirstControlId + 1);
}

CBuiltInDisplayMessage::CBuiltInDisplayMessage(const PageContext& context, CMethodDialog& dialog,
                                               const _bstr_t& text, const ShownParameters& ids)
    : CBuiltInUIBase(context.title), CBuiltInEmbedVarBase(context, ids), m_dialog(dialog)
{
    const _bstr_t shown = GetPageText(text);
    CUILayoutXMLBuilder layout = BeginLayout();
    AddText(layout, shown, TextWidth, TimedLineHeight * CountLines(shown));
    PutInBottomRow(layout);
}

void CBuiltInDisplayMessage::Execute()
{
    m_dialog.Wait(DisplayTime);
}

CBuiltInDelayFor::CBuiltInDelayFor(const PageContext& context, CMethodDialog& dialog, DWORD seconds,
                                   const _bstr_t& text, const ShownParameters& ids)
    : CBuiltInUIBase(context.title), CBuiltInEmbedVarBase(context, ids), m_dialog(dialog), m_seconds(seconds),
      m_text(text), m_expandedText(ExpandMessage(text))
{
    const _bstr_t shown = GetCountdownText(seconds);
    CUILayoutXMLBuilder layout = BeginLayout();
    AddText(layout, shown, TextWidth, TimedLineHeight * CountLines(shown));
    AddCancelButton(layout, FirstControlId + 1);
}

void CBuiltInDelayFor::Execute()
{
    for (DWORD remaining = m_seconds; remaining > 1; --remaining)
    {
        m_dialog.Wait(Second);
        Guard("CBuiltInDelayFor::Execute", [this] { m_expandedText = ExpandMessage(m_text); });
        SetControlData(L"label", GetCountdownText(remaining - 1));
        m_dialog.Send(*this);
    }
    m_dialog.Wait(m_seconds ? Second : 0);
}

_bstr_t CBuiltInDelayFor::GetCountdownText(DWORD remainingSeconds) const
{
    return StripLeadingLineFeed(m_expandedText + L"\nDelay for " +
                                CConversions::ulong_to_bstr(remainingSeconds) + L" s");
}

CBuiltInSelectFromList::CBuiltInSelectFromList(const PageContext& context, const _bstr_t& prompt,
                                               const ShownParameters& ids, const _bstr_t& options)
    : CBuiltInUIBase(context.title), CBuiltInEmbedVarBase(context, ids, ReadFirst)
{
    const _bstr_t shown = GetPageText(prompt);
    CUILayoutXMLBuilder layout = BeginLayout();
    layout.AddComboBoxControl(FirstControlId, SelectionTag, shown, false);
    layout.SetOverwriteLabelLines(LabelLinesPerLine * CountLines(shown));
    DWORD position = 0;
    for (const _bstr_t& option : SplitOptions(options))
        layout.AddChoiceToLastControl(option, CConversions::ulong_to_bstr(position++));
    AddOkAndCancelButtons(layout, FirstControlId + 1);

    SetControlData(L"tag", SelectionTag);
    SetControlData(L"value", L"0");
    SetDefaultValue(SelectionTag, L"0");
}

DWORD CBuiltInSelectFromList::GetSelection() const
{
    return CConversions::to_ulong(CXMLUtilities::GetNodeValue(GetDocument(), L"//Value/@value", false), 10);
}

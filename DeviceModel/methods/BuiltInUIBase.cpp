#include "DeviceModel/methods/BuiltInUIBase.h"

#include <algorithm>
#include <ranges>

#include "DeviceModel/ui/UILayoutXMLBuilder.h"
#include "framework/foundation/LanguageSupport.h"
#include "framework/foundation/StringUtilities.h"
#include "framework/foundation/WordTable.h"
#include "framework/foundation/XMLDocumentWriter.h"
#include "framework/foundation/XMLLoader.h"
#include "framework/foundation/XMLSelection.h"
#include "framework/foundation/XMLUtilities.h"

namespace
{
constexpr DWORD ViewId = 1;
constexpr DWORD CaptionId = 1;
constexpr DWORD NoAction = 0;
constexpr long BottomGroup = 1;
constexpr wchar_t TextTag[] = L"static_control";
constexpr wchar_t OkTag[] = L"ok";
constexpr wchar_t CancelTag[] = L"cancel";

constexpr CWord<AnswerCode> Buttons[] = {
    {AnswerCode::Cancel, CancelTag},
    {AnswerCode::Ok,     OkTag    },
    {AnswerCode::Yes,    L"yes"   },
    {AnswerCode::No,     L"No"    },
};

AnswerCode FindAnswerCode(IXMLDOMDocument2* answer)
{
    const _bstr_t clicked = CXMLUtilities::GetNodeValue(answer, L"//@clicked", false);
    return FindValue(Buttons, ToView(clicked)).value_or(AnswerCode::Other);
}
}  // namespace

CBuiltInUIBase::CBuiltInUIBase(const _bstr_t& title) : m_title(title), m_document(LoadXml(EmptyMethodPage)) {}

_bstr_t CBuiltInUIBase::GetXML() const
{
    return GetXml(m_document);
}

void CBuiltInUIBase::SetResponse(const _bstr_t& answer)
{
    m_document = LoadXml(answer);
    m_answerCode = FindAnswerCode(m_document);
}

AnswerCode CBuiltInUIBase::ReadAnswerCode(const _bstr_t& answer)
{
    return FindAnswerCode(LoadXml(answer));
}

_bstr_t CBuiltInUIBase::StripLeadingLineFeed(const _bstr_t& text)
{
    return ToView(text).starts_with(L'\n') ? ToBstr(ToView(text).substr(1)) : text;
}

long CBuiltInUIBase::CountLines(const _bstr_t& text)
{
    return 1 + static_cast<long>(std::ranges::count(ToView(text), L'\n'));
}

std::vector<_bstr_t> CBuiltInUIBase::SplitOptions(const _bstr_t& options)
{
    std::vector<_bstr_t> pieces;
    for (const auto piece : std::views::split(ToView(options), L';'))
        if (!piece.empty()) pieces.push_back(ToBstr({piece.begin(), piece.end()}));
    return pieces;
}

CUILayoutXMLBuilder CBuiltInUIBase::BeginLayout() const
{
    return BeginLayout(CStringUtilities::Trim(GetLanguageText(m_title)));
}

CUILayoutXMLBuilder CBuiltInUIBase::BeginLayout(const _bstr_t& caption) const
{
    CUILayoutXMLBuilder layout(m_document);
    layout.AddGenericView(ViewId);
    layout.AddCaptionControl(CaptionId, caption);
    return layout;
}

void CBuiltInUIBase::AddText(CUILayoutXMLBuilder& layout, const _bstr_t& text, long width, long height)
{
    layout.AddStaticTextControl(FirstControlId, TextTag, L"");
    layout.SetOverwriteSize(width, height);
    SetControlData(L"tag", TextTag);
    SetControlData(L"label", text);
}

void CBuiltInUIBase::PutInBottomRow(CUILayoutXMLBuilder& layout)
{
    layout.SetGroupType(BottomGroup);
}

void CBuiltInUIBase::AddButton(CUILayoutXMLBuilder& layout, DWORD controlId, const _bstr_t& tag,
                               const _bstr_t& label)
{
    layout.AddButtonControl(controlId, tag, label, NoAction);
    PutInBottomRow(layout);
}

void CBuiltInUIBase::AddOkButton(CUILayoutXMLBuilder& layout, DWORD controlId)
{
    AddButton(layout, controlId, OkTag, GetLanguageText(L"METHOD_LABEL_OK"));
    SetDefaultButton(OkTag);
}

void CBuiltInUIBase::AddCancelButton(CUILayoutXMLBuilder& layout, DWORD controlId)
{
    AddButton(layout, controlId, CancelTag, GetLanguageText(L"METHOD_LABEL_CANCEL"));
}

void CBuiltInUIBase::AddOkAndCancelButtons(CUILayoutXMLBuilder& layout, DWORD firstControlId)
{
    AddOkButton(layout, firstControlId);
    AddCancelButton(layout, firstControlId + 1);
}

IXMLDOMNodePtr CBuiltInUIBase::GetControlData() const
{
    return SelectNode(m_document, L"/MethodPage/ControlData");
}

void CBuiltInUIBase::SetControlData(const wchar_t* attribute, const _bstr_t& value)
{
    CXMLUtilities::SetAttribute(GetControlData(), attribute, value);
}

void CBuiltInUIBase::SetDefaultButton(const _bstr_t& tag)
{
    CXMLUtilities::SetAttributeValue(m_document, L"/MethodPage/Response", L"clicked", tag);
}

void CBuiltInUIBase::SetDefaultValue(const _bstr_t& tag, const _bstr_t& value)
{
    CXMLDocumentWriter writer(m_document, SelectNode(m_document, L"/MethodPage/Response"));
    writer.AddElement(L"Value");
    writer.SetAttribute(L"tag", tag);
    writer.SetAttribute(L"value", value);
}

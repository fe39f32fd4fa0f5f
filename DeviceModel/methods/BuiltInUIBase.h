#pragma once

#include "DeviceModel/methods/BuiltInBase.h"

class CUILayoutXMLBuilder;

// The button with which the user has answered a page.
enum class AnswerCode : LONG
{
    Cancel = 0,
    Ok = 1,
    Yes = 2,
    No = 3,
    Other = 4,  // or none yet
};

// A built-in with a page. Its constructor fills the MethodPage document: the layout, in ControlData the
// values of its one control that has any, and in Response the form of the answer.
class CBuiltInUIBase
{
public:
    explicit CBuiltInUIBase(const _bstr_t& title);
    CBuiltInUIBase(const CBuiltInUIBase&) = delete;
    CBuiltInUIBase& operator=(const CBuiltInUIBase&) = delete;
    virtual ~CBuiltInUIBase() = default;

    virtual bool WaitsForAnswer() const = 0;
    virtual void Execute() {}  // takes the answer over, or lets its time pass

    _bstr_t GetTitle() const { return m_title; }
    AnswerCode GetAnswerCode() const { return m_answerCode; }
    BuiltInResult GetResultCode() const { return m_result; }
    _bstr_t GetXML() const;

    // Both throw for a text that is no XML.
    void SetResponse(const _bstr_t& answer);  // the answer replaces the page
    static AnswerCode ReadAnswerCode(const _bstr_t& answer);

    static _bstr_t StripLeadingLineFeed(const _bstr_t& text);
    static long CountLines(const _bstr_t& text);
    static std::vector<_bstr_t> SplitOptions(const _bstr_t& options);  // at ";", without the empty ones

protected:
    static constexpr DWORD FirstControlId = 2;    // after the caption
    static constexpr long LabelLinesPerLine = 2;  // a label is narrow and wraps
    static constexpr long TextWidth = 400;        // pixels
    static constexpr long TextHeight = 100;

    // The layout: BeginLayout, the page's control, the buttons.
    CUILayoutXMLBuilder BeginLayout() const;
    CUILayoutXMLBuilder BeginLayout(const _bstr_t& caption) const;
    void AddText(CUILayoutXMLBuilder& layout, const _bstr_t& text, long width, long height);
    static void PutInBottomRow(CUILayoutXMLBuilder& layout);  // the last control
    static void AddButton(CUILayoutXMLBuilder& layout, DWORD controlId, const _bstr_t& tag,
                          const _bstr_t& label);
    void AddOkButton(CUILayoutXMLBuilder& layout, DWORD controlId);  // and makes it the default answer
    static void AddCancelButton(CUILayoutXMLBuilder& layout, DWORD controlId);
    void AddOkAndCancelButtons(CUILayoutXMLBuilder& layout, DWORD firstControlId);

    IXMLDOMNodePtr GetControlData() const;
    void SetControlData(const wchar_t* attribute, const _bstr_t& value);
    void SetDefaultButton(const _bstr_t& tag);
    void SetDefaultValue(const _bstr_t& tag, const _bstr_t& value);
    IXMLDOMDocument2* GetDocument() const { return m_document; }

    BuiltInResult m_result = BuiltInResult::Refused;

private:
    const _bstr_t m_title;  // a language key
    IXMLDOMDocument2Ptr m_document;
    AnswerCode m_answerCode = AnswerCode::Other;
};

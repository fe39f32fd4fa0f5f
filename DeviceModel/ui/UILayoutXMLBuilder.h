#pragma once

#include "platform/com/Com.h"

class CEnumParameter;
class CUIElement;

enum LayoutKind : long
{
    SingleColumnLayout = 0,
    DummyLayout = 1,
};

constexpr wchar_t EmptyMethodPage[] = L"<MethodPage>\t<UILayoutDescription>\t</UILayoutDescription>\t"
                                      L"<ControlData>\t</ControlData>\t<Response>\t</Response></MethodPage>";

// Writes a small UILayoutDescription, such as that of a method's page, into its caller's document: a view,
// then its controls, and after each control its details. Texts are written as they are given. Whatever fails
// throws a COM error; E_POINTER for a missing document, and for a control before the first view.
class CUILayoutXMLBuilder
{
public:
    explicit CUILayoutXMLBuilder(IXMLDOMDocument2* document);  // adds to a layout that is there already

    // The help context 0 is none.
    IXMLDOMNodePtr AddGenericView(DWORD viewId, LayoutKind layout = SingleColumnLayout,
                                  bool autoSizeLabels = false, long helpContextId = 0);

    // Each new control becomes the last control. A string length of 0 or less is none.
    IXMLDOMNodePtr AddCaptionControl(DWORD controlId, const _bstr_t& label);
    IXMLDOMNodePtr AddStaticTextControl(DWORD controlId, const _bstr_t& tag, const _bstr_t& label);
    IXMLDOMNodePtr AddButtonControl(DWORD controlId, const _bstr_t& tag, const _bstr_t& label,
                                    DWORD actionId);
    IXMLDOMNodePtr AddTextControl(DWORD controlId, const _bstr_t& tag, const _bstr_t& label,
                                  long stringLength, bool showInstanceDatasetIcon);
    IXMLDOMNodePtr AddPackedAsciiControl(DWORD controlId, const _bstr_t& tag, const _bstr_t& label,
                                         long stringLength, bool showInstanceDatasetIcon);
    IXMLDOMNodePtr AddComboBoxControl(DWORD controlId, const _bstr_t& tag, const _bstr_t& label,
                                      bool showInstanceDatasetIcon);
    IXMLDOMNodePtr AddBitEnumeratedControl(DWORD controlId, const _bstr_t& tag, const _bstr_t& label,
                                           bool showInstanceDatasetIcon);
    IXMLDOMNodePtr BuildNumericControlXML(DWORD controlId, const _bstr_t& tag, const _bstr_t& label,
                                          bool showInstanceDatasetIcon);
    IXMLDOMNodePtr BuildDatePickerControlXML(DWORD controlId, const _bstr_t& tag, const _bstr_t& label,
                                             bool showInstanceDatasetIcon);

    // These do nothing without a last control, the first two also with one of another kind.
    void AddChoiceToLastControl(const _bstr_t& caption, const _bstr_t& tag);
    void AddBitEnumeratorToLastControl(const _bstr_t& label, DWORD value, const _bstr_t& tooltip);
    void SetOverwriteSize(long width, long height);  // 0 or less leaves that measure to the control
    void SetOverwriteLabelLines(long lines);
    bool SetGroupType(long groupType);
    void SetLastControl(IXMLDOMNode* control) { m_lastControl = control; }

    _bstr_t GetXML() const;  // the whole document

private:
    void EnsureRoot();
    void EnsureApplicationArea();
    CUIElement AddControl(const wchar_t* name, DWORD controlId, const _bstr_t& label);
    CUIElement AddInputControl(const wchar_t* name, DWORD controlId, const _bstr_t& tag, const _bstr_t& label,
                               bool showInstanceDatasetIcon, long stringLength = 0);
    bool IsLastControl(const wchar_t* name) const;

    const IXMLDOMDocument2Ptr m_document;
    IXMLDOMNodePtr m_root;
    IXMLDOMNodePtr m_applicationArea;
    IXMLDOMNodePtr m_currentView;
    IXMLDOMNodePtr m_lastControl;
};

// For any control, in a layout or as ControlData. They create the child that holds the list or the limits
// when it is missing.
void AddChoice(IXMLDOMNode* control, const _bstr_t& caption, const _bstr_t& tag);
void AddChoices(const CUIElement& control, const CEnumParameter& parameter);  // all that it offers
void AddBitEnumerator(IXMLDOMNode* control, const _bstr_t& label, DWORD value, const _bstr_t& tooltip,
                      const _bstr_t& status);
void AddValidator(IXMLDOMNode* control, bool isDouble, const _bstr_t& minimum, const _bstr_t& maximum);

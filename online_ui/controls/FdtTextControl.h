#pragma once

#include "online_ui/controls/FdtControlBase.h"

// A value that is typed. It goes to the DTM after every keystroke, also when it is invalid.
class CFdtTextControl : public CFdtControlBase
{
public:
    explicit CFdtTextControl(const ControlContext& context) : CFdtControlBase(context) {}

    void SetStringLength(long characters);  // 0 is any; a negative number changes nothing
    void SetAutoSize(bool autoSize) { m_isAutoSized = autoSize; }  // before Create: room for that length

    void AttachDialogItems(HWND label, HWND icon, HWND input, HWND unit = nullptr) override;
    _bstr_t GetTypeName() const override { return L"FdtTextControl"; }
    void SetUnit(const _bstr_t& unit) override;
    void UpdateEditState() override;
    bool IsModified() const override;
    bool IsInUse() const override { return m_hasMissedKey || KeepsUserInput(); }

protected:
    struct Selection
    {
        DWORD start = 0;
        DWORD end = 0;
    };

    void CreateWindows() override;
    void ApplyControlData(IXMLDOMNode* data) override;
    MessageResult OnMessage(const WindowMessage& message) override;
    MessageResult OnReflected(const WindowMessage& message) override;
    std::optional<_bstr_t> FindValueError() const override { return Validate(m_shownText); }
    bool KeepsUserInput() const override { return m_showsUserText; }
    void GiveUpInput() override;

    virtual std::optional<_bstr_t> ReadValue(IXMLDOMNode* data) const
    {
        return ReadAttribute(data, L"value");
    }
    virtual void SendValue();

    _bstr_t GetInputText() const { return GetTextOfWindow(GetInputWindow()); }
    const _bstr_t& GetShownText() const { return m_shownText; }  // the same, without asking the window
    Selection GetSelection() const;
    void SendText(const _bstr_t& text);

private:
    void ShowValue(const _bstr_t& value);
    void ShowText(const _bstr_t& text);
    _bstr_t Cut(const _bstr_t& text) const;
    MessageResult OnEditCommand(WORD id);
    LRESULT EnterText(const WindowMessage& message);
    void SendValueIfModified();
    bool IsLocked() const { return HasWindowStyle(GetInputWindow(), ES_READONLY); }
    void TakeKeysAgain();

    long m_stringLength = 0;  // 0 is any
    bool m_isAutoSized = false;
    bool m_isUnitFitted = false;
    bool m_isShowingText = false;  // the change that the window reports is not the user's
    bool m_isEnteringText = false;

    _bstr_t m_shownText;
    _bstr_t m_settledText;  // the text of which the DTM has last said whether it is modified
    bool m_showsUserText = false;
    bool m_hasUnsentText = false;
    bool m_isTyping = false;  // from the first change until it loses the focus

    // While it was locked. It stays so until the user comes to it anew: else "15" could become 5.
    bool m_hasMissedKey = false;
};

// A text in the 64 characters that fit into six bits: no lower case.
class CFdtPackedAsciiControl : public CFdtTextControl
{
public:
    using CFdtTextControl::CFdtTextControl;

    void AttachDialogItems(HWND label, HWND icon, HWND input, HWND unit = nullptr) override;
    _bstr_t GetTypeName() const override { return L"FdtPackedAsciiControl"; }

protected:
    void CreateWindows() override;
    MessageResult OnMessage(const WindowMessage& message) override;
};

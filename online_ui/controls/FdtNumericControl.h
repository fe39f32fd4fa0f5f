/*
 * Narrows a text control to numbers: OnMessage drops the keys that MayType rejects, FindValueError
 * checks the whole text, and SendValue converts hexadecimal input before it leaves.
 */
#pragma once

#include "online_ui/controls/FdtTextControl.h"
#include "online_ui/controls/NumberFormat.h"

// A text control that takes only the keys of a number. Hexadecimal is sent as decimal.
class CFdtNumericControl : public CFdtTextControl
{
public:
    using CFdtTextControl::CFdtTextControl;

    void SetValueType(const _bstr_t& type);
    void SetEditFormat(const _bstr_t& format);

    _bstr_t GetTypeName() const override { return L"FdtNumericControl"; }
    void UpdateFromControlData(IXMLDOMNode* data) override;

protected:
    // Sets value type and edit format before the base class applies the rest, so that the value
    // meets the current format.
    void ApplyControlData(IXMLDOMNode* data) override;
    MessageResult OnMessage(const WindowMessage& message) override;
    std::optional<_bstr_t> FindValueError() const override;
    std::optional<_bstr_t> ReadValue(IXMLDOMNode* data) const override;
    void SendValue() override;

private:
    // Tests the character against the text without its selection, as typing would replace that.
    bool MayType(wchar_t character) const;
    _bstr_t GetFormatErrorText() const;

    CNumberFormat m_format;
};

#pragma once

#include "online_ui/controls/FdtControlBase.h"

// An IPv4 address; in control data and events it is "192.168.0.10".
class CFdtIPAddressControl : public CFdtControlBase
{
public:
    explicit CFdtIPAddressControl(const ControlContext& context);
    ~CFdtIPAddressControl() override;

    void AttachDialogItems(HWND label, HWND icon, HWND input, HWND unit = nullptr) override;
    _bstr_t GetTypeName() const override { return L"FdtIPAddressControl"; }

protected:
    void CreateWindows() override;
    void ApplyControlData(IXMLDOMNode* data) override;
    MessageResult OnReflected(const WindowMessage& message) override;
    bool KeepsUserInput() const override { return m_isTyping || HasRefusal(); }
    void GiveUpInput() override { m_isTyping = false; }

private:
    class CField;

    void SubclassFields();
    DWORD GetAddress() const;
    void OnFieldKillFocus(HWND next);
    void CommitAddress();

    std::vector<std::unique_ptr<CField>> m_fields;
    DWORD m_address = 0;      // the last one shown for the DTM or sent to it
    bool m_isTyping = false;  // from the first change until it loses the focus
};

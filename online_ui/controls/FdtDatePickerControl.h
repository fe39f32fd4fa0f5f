#pragma once

#include "online_ui/controls/FdtControlBase.h"

// Between "2024-03-07" and the calendar. A text that is no date gives today, an impossible date 1900-01-01.
SYSTEMTIME ParseDate(const _bstr_t& text);
_bstr_t FormatDate(const SYSTEMTIME& date);

// A date. Its calendar can be opened also when it is not writable.
class CFdtDatePickerControl : public CFdtControlBase
{
public:
    explicit CFdtDatePickerControl(const ControlContext& context)
        : CFdtControlBase(context, {.labelWidth = 160})
    {
    }

    _bstr_t GetTypeName() const override { return L"FdtDatePickerControl"; }
    void UpdateEditState() override;
    bool IsModified() const override { return CFdtControlBase::IsModified() || IsChanged(); }

protected:
    void CreateWindows() override;
    void ApplyControlData(IXMLDOMNode* data) override;
    MessageResult OnMessage(const WindowMessage& message) override;
    MessageResult OnReflected(const WindowMessage& message) override;
    std::optional<_bstr_t> FindValueError() const override { return Validate(GetDate()); }
    bool KeepsUserInput() const override;
    void GiveUpInput() override { ShowDate(m_dataDate); }

private:
    _bstr_t GetDate() const;
    bool IsChanged() const;
    void ShowDate(const _bstr_t& date);
    void CommitDate();

    _bstr_t m_dataDate;     // the DTM's
    _bstr_t m_settledDate;  // the last one shown for the DTM or sent to it
    bool m_looksWritable = true;
};

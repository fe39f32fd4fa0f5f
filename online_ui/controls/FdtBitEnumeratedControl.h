#pragma once

#include "online_ui/common/BitEnumerator.h"
#include "online_ui/controls/FdtControlBase.h"

// A value of 32 bits as a column of check boxes. Bits that have no box keep their value.
class CFdtBitEnumeratedControl : public CFdtControlBase
{
public:
    explicit CFdtBitEnumeratedControl(const ControlContext& context);
    ~CFdtBitEnumeratedControl() override;

    void SetEntries(std::vector<CBitEnumerator> entries) { m_entries = std::move(entries); }  // before Create

    _bstr_t GetTypeName() const override { return L"FdtBitEnumeratedControl"; }
    void UpdateFromControlData(IXMLDOMNode* data) override;
    void UpdateEditState() override;

protected:
    void CreateWindows() override;
    void ApplyControlData(IXMLDOMNode* data) override;
    std::optional<_bstr_t> FindValueError() const override;
    bool KeepsUserInput() const override { return HasRefusal(); }  // the way to a valid value leads over it

private:
    class CBitEnumeratedCheckBox;

    void TakeValue(IXMLDOMNode* data);
    bool TakesClicks() const;
    void ShowValue();
    void OnBoxClicked(unsigned long mask, bool isChecked);

    std::vector<CBitEnumerator> m_entries;
    std::vector<std::unique_ptr<CBitEnumeratedCheckBox>> m_boxes;
    std::optional<unsigned long> m_value;  // none until the DTM has told it
    _bstr_t m_toldText;                    // what it told last
};

#pragma once

#include "online_ui/controls/ChoiceCollection.h"
#include "online_ui/controls/FdtControlBase.h"

// An enumeration as option buttons, in columns or rows. Its choices are those of the layout.
class CFdtOptionControl : public CFdtControlBase
{
public:
    explicit CFdtOptionControl(const ControlContext& context);
    ~CFdtOptionControl() override;

    // Before Create.
    void SetArrangement(bool horizontal, unsigned itemsEachLine);  // 0 is any number
    void SetChoices(const CChoiceCollection& choices);

    _bstr_t GetTypeName() const override { return L"FdtOptionControl"; }
    void UpdateEditState() override;

protected:
    void CreateWindows() override;
    void ApplyControlData(IXMLDOMNode* data) override;

private:
    class COptionButton;

    std::vector<POINT> PlaceItems(int itemWidth) const;
    void ShowSelection();
    void OnButtonClicked(const _bstr_t& tag);

    CChoiceCollection m_choices;
    std::vector<std::unique_ptr<COptionButton>> m_buttons;
    bool m_isHorizontal = false;
    unsigned m_itemsEachLine = 0;
};

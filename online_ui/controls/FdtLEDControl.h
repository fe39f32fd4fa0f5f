#pragma once

#include "online_ui/controls/FdtControlBase.h"
#include "online_ui/controls/Led.h"

#include <list>

// Shows a value of 32 bits as a column of lamps: one for each BitEnumerator of its control data.
class CFdtLEDControl : public CFdtControlBase
{
public:
    explicit CFdtLEDControl(const ControlContext& context) : CFdtControlBase(context) {}

    _bstr_t GetTypeName() const override { return L"FdtLEDControl"; }
    void UpdateEditState() override;

protected:
    void CreateWindows() override;
    void ApplyControlData(IXMLDOMNode* data) override;
    ControlCondition GetCondition() const override;

private:
    struct LedItem
    {
        unsigned long bit = 0;
        CLed led;
        HWND label = nullptr;
    };

    bool NeedsRebuild(const std::vector<unsigned long>& bits) const;
    void RemoveItems();
    LedItem& GetItem(unsigned long bit);  // a new one stands below the others
    void SetItemLabel(LedItem& item, const _bstr_t& text);

    std::list<LedItem> m_items;
};

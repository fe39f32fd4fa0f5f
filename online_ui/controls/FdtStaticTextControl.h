/*
 * Joins a preset width of 400 with a height that SetLabel works out for each text it gets.
 */
#pragma once

#include "online_ui/controls/FdtControlBase.h"

// A paragraph that grows downward until all of it shows.
class CFdtStaticTextControl : public CFdtControlBase
{
public:
    explicit CFdtStaticTextControl(const ControlContext& context)
        : CFdtControlBase(context, {.inputWidth = 400})
    {
    }

    _bstr_t GetTypeName() const override { return L"FdtStaticTextControl"; }
    void SetLabel(const _bstr_t& label) override;

protected:
    void CreateWindows() override;
    void ApplyControlData(IXMLDOMNode* data) override;

private:
    // Gives the largest of the input height, an estimate by lines and the measured height.
    int GetNeededHeight(const _bstr_t& text) const;
};

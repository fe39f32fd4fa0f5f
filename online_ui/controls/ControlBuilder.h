#pragma once

#include "online_ui/controls/FdtControlBase.h"

#include <span>

// What a kind of control takes from its element, besides its label, its tag and its place.
enum LayoutSettings : unsigned
{
    WithWidth = 1 << 0,
    WithHeight = 1 << 1,
    WithLabelLines = 1 << 2,
    WithEnabled = 1 << 3,
    WithUnit = 1 << 4,
    WithHelpContext = 1 << 5,
    WithGroupType = 1 << 6,
    WithValidator = 1 << 7,
    WithControlData = 1 << 8,  // the element is also its first control data
};

class CControlBuilder;

// A row of a factory's table.
struct ControlKind
{
    const wchar_t* elementName;
    std::unique_ptr<IFdtControl> (*build)(const CControlBuilder& builder);
};

const ControlKind* FindControlKind(std::span<const ControlKind> kinds, IXMLDOMNode* element);  // or null

// The steps from one element of a layout description to its control, as both factories take them.
class CControlBuilder
{
public:
    template <class Control>
    std::unique_ptr<Control> MakeValue() const
    {
        return std::make_unique<Control>(ReadValueContext());
    }

    template <class Control>
    std::unique_ptr<Control> MakeDecoration() const  // without a status icon
    {
        return std::make_unique<Control>(ReadContext());
    }

    void SetUp(CFdtControlBase& control, unsigned settings) const;  // creates its windows

    IXMLDOMNode* const element;
    IApplicationView& view;
    IUIController& controller;

private:
    ControlContext ReadContext() const;
    ControlContext ReadValueContext() const;
};

// For a kind that has no settings of its own.
template <class Control, unsigned Settings>
std::unique_ptr<IFdtControl> BuildValue(const CControlBuilder& builder)
{
    auto control = builder.MakeValue<Control>();
    builder.SetUp(*control, Settings);
    return control;
}

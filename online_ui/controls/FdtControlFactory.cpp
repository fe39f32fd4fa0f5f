/*
 * Turns an element of a layout description into a control. CreateControl looks the element up in
 * the Kinds table and calls the build function of the matching row, which makes the object through
 * the CControlBuilder, copies the attributes its class needs and lets SetUp handle the ones chosen
 * by the With flags. Kinds that hold a value start from MakeValue or BuildValue, the others from
 * MakeDecoration. An element without a row goes to the custom factory, if there is one. The
 * functions keep no state between calls, and ownership passes out with the returned pointer.
 */
#include "online_ui/controls/FdtControlFactory.h"

#include "online_ui/controls/ControlBuilder.h"
#include "online_ui/controls/FdtBitEnumeratedControl.h"
#include "online_ui/controls/FdtButtonControl.h"
#include "online_ui/controls/FdtCaptionControl.h"
#include "online_ui/controls/FdtComboBoxControl.h"
#include "online_ui/controls/FdtIPAddressControl.h"
#include "online_ui/controls/FdtImageControl.h"
#include "online_ui/controls/FdtOptionControl.h"
#include "online_ui/controls/FdtStaticTextControl.h"
#include "online_ui/controls/FdtTextControl.h"
#include "online_ui/controls/LayoutAttributes.h"

namespace
{
// Serves both text classes, which differ only in the template argument. Width and height are read
// by hand instead of through WithWidth and WithHeight, so that 0 is applied and only a negative
// result leaves the control's own size. With width 0, height -1 and length 16, the width becomes
// 0, the height stays, and the length becomes 16.
template <class Control>
std::unique_ptr<IFdtControl> BuildText(const CControlBuilder& builder)
{
    auto text = builder.MakeValue<Control>();

    // Here a size of 0 counts.
    if (const long width = ReadControlWidth(builder.element); width >= 0) text->SetControlWidth(width);
    if (const long height = ReadControlHeight(builder.element); height >= 0) text->SetControlHeight(height);
    // The auto size attribute is looked at only together with a positive length; without one, both
    // settings keep the defaults of the control.
    if (const long length = ReadStringLength(builder.element); length > 0)
    {
        text->SetStringLength(length);
        text->SetAutoSize(ReadAutoSize(builder.element));
    }
    builder.SetUp(*text,
                  WithLabelLines | WithHelpContext | WithEnabled | WithUnit | WithGroupType | WithValidator);
    return text;
}

std::unique_ptr<IFdtControl> BuildButton(const CControlBuilder& builder)
{
    auto button = builder.MakeDecoration<CFdtButtonControl>();
    builder.SetUp(*button, WithGroupType | WithControlData);
    button->SetActionId(ReadActionId(builder.element));
    return button;
}

std::unique_ptr<IFdtControl> BuildComboBox(const CControlBuilder& builder)
{
    auto box = builder.MakeValue<CFdtComboBoxControl>();
    builder.SetUp(*box, WithWidth | WithLabelLines | WithEnabled | WithUnit | WithGroupType);
    box->SetChoices(ReadChoices(builder.element));
    return box;
}

// The picture can come from a path or from a resource, so both are handed over before HasBitmap is
// asked. If neither gave a bitmap, the control that has already been set up is destroyed on return
// and the caller gets null.
std::unique_ptr<IFdtControl> BuildImage(const CControlBuilder& builder)
{
    auto image = builder.MakeDecoration<CFdtImageControl>();
    const SIZE size = ReadSize(builder.element);
    image->SetResourceId(ReadResourceId(builder.element));
    image->SetImagePath(ReadImagePath(builder.element));  // goes before the resource, unless it is empty
    image->SetImageSize(size.cx, size.cy);
    image->SetActionId(ReadActionId(builder.element));
    builder.SetUp(*image, WithGroupType);
    // The move has to be written out: a local inside a conditional expression is not moved by
    // itself as it is in a plain return, and a unique_ptr cannot be copied.
    return image->HasBitmap() ? std::move(image) : nullptr;
}

std::unique_ptr<IFdtControl> BuildCheckBoxes(const CControlBuilder& builder)
{
    auto boxes = builder.MakeValue<CFdtBitEnumeratedControl>();
    boxes->SetEntries(ReadBitEnumerators(builder.element));
    builder.SetUp(*boxes, WithLabelLines | WithEnabled | WithValidator | WithGroupType);
    return boxes;
}

// The help text of the element becomes the tooltip here, while BuildText leaves help to SetUp
// through WithHelpContext.
std::unique_ptr<IFdtControl> BuildCaption(const CControlBuilder& builder)
{
    auto caption = builder.MakeDecoration<CFdtCaptionControl>();
    builder.SetUp(*caption, WithWidth | WithHeight | WithGroupType);
    caption->SetTooltip(ReadHelp(builder.element));
    return caption;
}

std::unique_ptr<IFdtControl> BuildStaticText(const CControlBuilder& builder)
{
    auto text = builder.MakeDecoration<CFdtStaticTextControl>();
    builder.SetUp(*text, WithWidth | WithHeight | WithLabelLines | WithGroupType);
    return text;
}

std::unique_ptr<IFdtControl> BuildOptions(const CControlBuilder& builder)
{
    auto options = builder.MakeValue<CFdtOptionControl>();
    options->SetArrangement(ReadHorizontal(builder.element), ReadItemsEachLine(builder.element));
    options->SetChoices(ReadChoices(builder.element));
    builder.SetUp(*options, WithLabelLines | WithEnabled | WithGroupType);
    return options;
}

// Needs no step beyond the flags, so the shared BuildValue takes the place of a function of its
// own.
constexpr auto BuildIPAddress =
    BuildValue<CFdtIPAddressControl, WithEnabled | WithGroupType | WithControlData>;

// Ties the name in the layout to its build function. A new kind needs a row here, and its function
// must take the builder by const reference and return a unique_ptr like the others. Without a row,
// the name is left to the custom factory.
constexpr ControlKind Kinds[] = {
    {L"FdtTextControl",          BuildText<CFdtTextControl>       },
    {L"FdtPackedAsciiControl",   BuildText<CFdtPackedAsciiControl>},
    {L"FdtButtonControl",        BuildButton                      },
    {L"FdtComboBoxControl",      BuildComboBox                    },
    {L"FdtImageControl",         BuildImage                       },
    {L"FdtBitEnumeratedControl", BuildCheckBoxes                  },
    {L"FdtCaptionControl",       BuildCaption                     },
    {L"FdtStaticTextControl",    BuildStaticText                  },
    {L"FdtOptionControl",        BuildOptions                     },
    {L"FdtIPAddressControl",     BuildIPAddress                   },
};
}  // namespace

std::unique_ptr<IFdtControl> CFdtControlFactory::CreateControl(IXMLDOMNode* element, IApplicationView& view,
                                                               IUIController& controller,
                                                               ICustomFdtControlFactory* customFactory)
{
    // The table is asked first, so a custom factory cannot replace a kind listed there. A null
    // from BuildImage is returned as it is and does not lead to the custom factory. The builder is
    // a temporary that ends with this statement, so a build function must not keep a reference to
    // it.
    if (const ControlKind* kind = FindControlKind(Kinds, element))
        return kind->build({element, view, controller});
    return customFactory ? customFactory->CreateControl(element, view, controller) : nullptr;
}

/*
 * Builds the controls of custom layout elements. CreateControl looks up the element's name in a
 * table and calls the build function of that row. Most of these functions make the control, let
 * SetUp read the common attributes and create the windows, and then add what is particular to the
 * kind. An unknown element, or a dialog without a listener, gives null.
 */
#include "online_ui/controls/CustomControlFactory.h"

#include "framework/foundation/Conversions.h"
#include "online_ui/common/XmlFunctions.h"
#include "online_ui/controls/ControlBuilder.h"
#include "online_ui/controls/FdtButtonControl.h"
#include "online_ui/controls/FdtComboBoxControl.h"
#include "online_ui/controls/FdtCustomDialogControl.h"
#include "online_ui/controls/FdtDatePickerControl.h"
#include "online_ui/controls/FdtFloatBarControl.h"
#include "online_ui/controls/FdtLEDControl.h"
#include "online_ui/controls/FdtNumericControl.h"
#include "online_ui/controls/FdtStaticControl.h"
#include "online_ui/controls/LayoutAttributes.h"

namespace
{
constexpr unsigned WithSize = WithWidth | WithHeight;

std::unique_ptr<IFdtControl> BuildBand(const CControlBuilder& builder)
{
    auto band = builder.MakeDecoration<CFdtStaticControl>();
    builder.SetUp(*band, WithHelpContext);
    // SetUp has stored the tag attribute; the label's text replaces it here, so this line must
    // stay after SetUp.
    band->SetTag(ReadLabel(builder.element));
    return band;
}

// Kinds without attributes of their own need no function: the template is instantiated with their
// flags, and its address goes into the table.
constexpr auto BuildDatePicker =
    BuildValue<CFdtDatePickerControl, WithSize | WithLabelLines | WithEnabled | WithHelpContext>;

constexpr auto BuildLeds = BuildValue<CFdtLEDControl, WithSize | WithGroupType | WithControlData>;

std::unique_ptr<IFdtControl> BuildNumber(const CControlBuilder& builder)
{
    auto number = builder.MakeValue<CFdtNumericControl>();
    builder.SetUp(*number, WithLabelLines | WithEnabled | WithValidator | WithHelpContext);
    // Without an editFormat, or with an empty one, the control keeps the format it has.
    if (const _bstr_t format = ReadAttribute(builder.element, L"editFormat", L""); format.length())
        number->SetEditFormat(format);
    return number;
}

std::unique_ptr<IFdtControl> BuildComboBox(const CControlBuilder& builder)
{
    auto box = builder.MakeValue<CFdtCustomComboBoxControl>();
    builder.SetUp(*box, WithSize | WithLabelLines | WithEnabled | WithUnit | WithGroupType | WithHelpContext);
    // The entries are the Choice elements at any depth below the control's own element.
    box->SetChoices(ReadChoices(builder.element));
    return box;
}

std::unique_ptr<IFdtControl> BuildLabelButton(const CControlBuilder& builder)
{
    auto button = builder.MakeDecoration<CFdtLabelButtonControl>();
    builder.SetUp(*button, WithGroupType | WithControlData);
    button->SetActionId(ReadActionId(builder.element));
    // The picture goes first and the text after it, because SetButtonText removes the picture for
    // a text that is not empty. An element with both therefore shows its text, and one with an
    // icon alone keeps the picture.
    if (const _bstr_t icon = ReadAttribute(builder.element, L"icon", L""); icon.length())
        button->SetIcon(icon);
    button->SetButtonText(ReadAttribute(builder.element, L"buttonText", L""));
    return button;
}

std::unique_ptr<IFdtControl> BuildHostedDialog(const CControlBuilder& builder)
{
    // The tag holds the dialog's id as a decimal number.
    const long dialogId = CConversions::to_uint(ReadTag(builder.element), 10);
    // Checked before anything is created, so a dialog that nobody listens for leaves no windows
    // behind.
    if (!builder.controller.GetUpdateListener(dialogId)) return nullptr;

    // This kind does not go through SetUp. It takes its row and column from the element, but no
    // label, size or location.
    auto dialog = std::make_unique<CFdtCustomDialogControl>(dialogId, builder.view, builder.controller);
    dialog->Create();
    dialog->SetNewRow(ReadNewRow(builder.element));
    dialog->SetColumn(ReadColumn(builder.element));
    return dialog;
}

std::unique_ptr<IFdtControl> BuildBar(const CControlBuilder& builder)
{
    auto bar = builder.MakeValue<CFdtFloatBarControl>();
    // The direction is set before SetUp creates the windows. A missing attribute is read as 1,
    // that is, as a horizontal bar.
    bar->SetVertical(!CConversions::to_bool(ReadAttribute(builder.element, L"horizontalBar", L"1")));
    builder.SetUp(*bar, WithEnabled);
    return bar;
}

// A name must match exactly, and the first matching row wins. A new kind needs a row here and a
// build function above.
constexpr ControlKind Kinds[] = {
    {L"FdtStaticControl",         BuildBand        },
    {L"FdtDatePickerControl",     BuildDatePicker  },
    {L"FdtLEDControl",            BuildLeds        },
    {L"FdtNumericControl",        BuildNumber      },
    {L"FdtCustomComboBoxControl", BuildComboBox    },
    {L"FdtLabelButtonControl",    BuildLabelButton },
    {L"FdtCustomDialogControl",   BuildHostedDialog},
    {L"FdtFloatBarControl",       BuildBar         },
};
}  // namespace

std::unique_ptr<IFdtControl>
CCustomControlFactory::CreateControl(IXMLDOMNode* element, IApplicationView& view, IUIController& controller)
{
    const ControlKind* kind = FindControlKind(Kinds, element);
    // The builder is a temporary that lives until the build function returns, so a control must
    // not keep a reference to it.
    return kind ? kind->build({element, view, controller}) : nullptr;
}

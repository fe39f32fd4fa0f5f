#include "DeviceModel/ui/ParameterInputControl.h"

#include "DeviceModel/parameters/EnumParameter.h"
#include "DeviceModel/ui/UIElement.h"
#include "DeviceModel/ui/UILayoutXMLBuilder.h"
#include "DeviceModel/ui/ValueTypes.h"
#include "framework/foundation/Conversions.h"

void AddParameterInputControl(const CParameterBase& parameter, CUILayoutXMLBuilder& layout, DWORD controlId,
                              const _bstr_t& label)
{
    const auto* const primitive = dynamic_cast<const CPrimitiveParameter*>(&parameter);
    if (!primitive) return;

    constexpr bool DataSetIcon = false;
    constexpr long AnyLength = -1;
    const EValueType type = primitive->GetValueType();
    const _bstr_t tag = CConversions::ulong_to_bstr(parameter.GetId());
    const _bstr_t text = label.length() ? label : parameter.GetLabelText();

    if (IsEditableNumberType(type))
        layout.BuildNumericControlXML(controlId, tag, text, DataSetIcon);
    else if (IsEnumType(type) || IsIndexType(type))
        layout.AddComboBoxControl(controlId, tag, text, DataSetIcon);
    else if (IsDateType(type))
        layout.BuildDatePickerControlXML(controlId, tag, text, DataSetIcon);
    else if (type == EPackedAscii)
        layout.AddPackedAsciiControl(controlId, tag, text, AnyLength, DataSetIcon);
    else if (type == EAscii)
        layout.AddTextControl(controlId, tag, text, AnyLength, DataSetIcon);
    else if (IsBitEnumType(type))
    {
        layout.AddBitEnumeratedControl(controlId, tag, text, DataSetIcon);
        for (const CPossibleEnumValue& bit :
             dynamic_cast<const CBitEnumParameter&>(parameter).GetPossibleValues())
            layout.AddBitEnumeratorToLastControl(GetTextOfKey(bit.descriptionKey), bit.value,
                                                 GetTextOfKey(bit.helpKey));
    }
}

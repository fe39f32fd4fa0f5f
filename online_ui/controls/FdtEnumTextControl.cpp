/*
 * Translates the value in control data into the caption of its enumeration entry and writes that
 * into the input window.
 */
#include "online_ui/controls/FdtEnumTextControl.h"

#include "framework/foundation/Conversions.h"
#include "framework/foundation/EditSession.h"
#include "framework/foundation/XMLSelection.h"
#include "online_ui/parameters/ValueDescriptors.h"

void CFdtEnumTextControl::ApplyControlData(IXMLDOMNode* data)
{
    ReadAvailableAttribute(data);
    ReadRefreshingAttribute(data);
    ReadModifiedAttribute(data);

    const CEnumParameterDescriptor descriptor(UIModeOnline, CConversions::to_ulong(GetTag(), 10), nullptr,
                                              GetXml(data));
    const _bstr_t& value = descriptor.GetValue();
    // IsAvailable depends on the attribute read above. An empty value gives a blank text only
    // while the control is not available; otherwise it is converted like any other.
    const bool isUnknown = !IsAvailable() && !value.length();
    SetTextOfWindow(GetInputWindow(),
                    isUnknown ? _bstr_t() : descriptor.GetCaption(CConversions::to_ulong(value, 10)));
}

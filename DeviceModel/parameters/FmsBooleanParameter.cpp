/*
 * Shows the stored octet as a word but takes typed text as a decimal number. Only 0 shows as
 * "false": typing 2 stores 2 and shows "true".
 */
#include "DeviceModel/parameters/FmsBooleanParameter.h"

#include <stdexcept>

#include "framework/foundation/Conversions.h"
#include "framework/foundation/LanguageSupport.h"

_bstr_t CFmsBooleanParameter::GetEngineeringValue() const
{
    return GetValueWrapper()->GetUInt8() ? L"true" : L"false";
}

bool CFmsBooleanParameter::SetFromEngineeringValue(const _bstr_t& text, _bstr_t& errorText)
{
    try
    {
        GetValueWrapper()->SetUInt8(CConversions::to_byte(text, 10));
        return true;
    }
    catch (const std::exception&)
    {
        errorText = GetLanguageText(L"EDMERROR_INVALID_NUMBER_FORMAT");
        return false;
    }
}

/*
 * Frames each run: Execute declares both variables before Perform, because GetFloat and
 * GetUnsigned answer through them and have nowhere to write earlier.
 */
#include "DtmSpecific/methods/DeviceMethod.h"

_bstr_t CDeviceMethod::Execute(const _bstr_t&, IMethod*)
{
    m_float = &GetLocalVariables().DeclareFloat(L"float_value");
    m_unsigned = &GetLocalVariables().DeclareUnsigned(L"unsigned_value");
    Perform();
    return L"";
}

float CDeviceMethod::GetFloat(ParameterID item)
{
    GetFloatValue(item, *m_float);
    return *m_float;
}

DWORD CDeviceMethod::GetUnsigned(ParameterID item)
{
    GetUnsignedValue(item, *m_unsigned);
    return *m_unsigned;
}

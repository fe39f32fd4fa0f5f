#pragma once

#include "DeviceModel/methods/MethodBase.h"

// What all methods of the device have in common: their name is their first label, and they take no argument
// and give no result.
class CDeviceMethod : public CFFMethodBase
{
public:
    CDeviceMethod(CMethodEnvironment& environment, DWORD id, const _bstr_t& name, const _bstr_t& helpKey,
                  WorksOn worksOn = WorksOn::MethodCopy)
        : CFFMethodBase(environment, id, name, name, helpKey, worksOn)
    {
    }

protected:
    virtual void Perform() = 0;

    // What the method's copy holds.
    float GetFloat(ParameterID item);
    DWORD GetUnsigned(ParameterID item);

private:
    _bstr_t Execute(const _bstr_t& argument, IMethod* callingMethod) final;

    // The built-ins answer into these variables, which live for one run.
    CFloatParameter* m_float = nullptr;
    CUInt32Parameter* m_unsigned = nullptr;
};

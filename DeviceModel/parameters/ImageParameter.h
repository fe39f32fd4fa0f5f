#pragma once

#include "DeviceModel/parameters/ParameterBase.h"

// A picture that a page shows in the place of a value. The positioner has none.
class CImageParameter : public CParameterBase
{
public:
    EParameterType GetParameterKind() const override { return EImageParameter; }
    virtual _bstr_t GetImagePath() const = 0;  // the language key of a path

protected:
    using CParameterBase::CParameterBase;
};

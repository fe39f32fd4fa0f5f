#pragma once

#include "DeviceModel/parameters/PrimitiveParameter.h"

// A parameter together with its value.
template <class Wrapper, class Base = CPrimitiveParameter>
class CParameterWith : public Base
{
public:
    CParameterWith(const ParameterData& data, ParameterID id, IVirtualMemory& store)
        : Base(data, id), m_value(data, id, store)
    {
    }

    Wrapper* GetValueWrapper() const override { return &m_value; }

private:
    mutable Wrapper m_value;  // a view of the store, which holds the value itself
};

// A number that is used like a variable of its type, as the methods of the device do.
template <class Wrapper, class Base>
class CTypedParameter : public CParameterWith<Wrapper, Base>
{
public:
    using Number = typename Wrapper::Number;
    using CParameterWith<Wrapper, Base>::CParameterWith;

    CTypedParameter& operator=(Number value)
    {
        this->GetValueWrapper()->Set(value);
        return *this;
    }
    operator Number() const { return this->GetValueWrapper()->Get(); }
    CTypedParameter& operator--() { return *this = static_cast<Number>(*this - 1); }
};

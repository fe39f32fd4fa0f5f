#pragma once

#include "DeviceModel/parameters/ParameterTypes.h"

// Reads "<WriteSingleArrayElement arrayID='' elementIndex=''/>", the request to write one element of a value
// array.
class CWriteSingleArrayElementDTMHelper
{
public:
    explicit CWriteSingleArrayElementDTMHelper(const _bstr_t& request);

    ParameterID GetArrayId() const { return m_arrayId; }  // 0 without a request
    WORD GetElementIndex() const { return m_elementIndex; }

private:
    ParameterID m_arrayId = 0;
    WORD m_elementIndex = 0;
};

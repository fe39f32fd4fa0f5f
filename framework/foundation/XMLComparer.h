#pragma once

#include "platform/com/Com.h"

// Two trees are equal when they carry the same attributes at the same places, in any order.
class CXMLComparer
{
public:
    virtual ~CXMLComparer() = default;
    bool IsEqual(IXMLDOMNode* first, IXMLDOMNode* second) const;
};

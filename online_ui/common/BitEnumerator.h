#pragma once

#include <vector>

#include "platform/com/Com.h"

// The name of one bit of a value, or of a group of bits.
struct CBitEnumerator
{
    bool IsSetIn(unsigned long bits) const { return (bits & value) == value; }

    _bstr_t label;
    _bstr_t tooltip;
    unsigned long value = 0;  // the mask
};

// The BitEnumerator elements at any depth below a layout element or a ControlData.
std::vector<CBitEnumerator> ReadBitEnumerators(IXMLDOMNode* node);

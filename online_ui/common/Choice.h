#pragma once

#include "platform/com/Com.h"

// One entry of a combo box or an option group.
struct CChoice
{
    _bstr_t caption;         // what the user sees
    _bstr_t tag;             // the value, as the DTM writes it
    bool isDefault = false;  // stands for "nothing chosen"
};

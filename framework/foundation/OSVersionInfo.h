#pragma once

#include "platform/com/Com.h"

// The operating system as the head of a log names it.
class COSVersionInfo
{
public:
    COSVersionInfo();  // of this machine

    _bstr_t GetName() const;     // empty when the system does not tell
    _bstr_t GetVersion() const;  // the same

    OSVERSIONINFOEXW version = {};  // major version 0: not known
    WORD architecture = 0;
    DWORD edition = 0;  // of a system of major version 6
};

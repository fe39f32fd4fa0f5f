#pragma once

#include "platform/com/Com.h"

// Files that are installed beside the DTM library are found from its own directory.
class CDirectoryHelper
{
public:
    static _bstr_t GetModuleDirectory();                   // with "\" at its end
    static _bstr_t MakeAbsolutePath(const _bstr_t& path);  // a path with a drive stays as it is
};

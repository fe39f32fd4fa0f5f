#pragma once

#include "platform/com/Com.h"

class CShellHelper
{
public:
    static _bstr_t GetAppDataFolder();  // of the user, without "\" at its end; empty after a failure
    static bool CreateDirectoryTree(const _bstr_t& path);  // false also when it exists already
};

#pragma once

#include "platform/com/Com.h"

#include <string>

// The DLL or program that this code is linked into.
HMODULE GetModule();
std::wstring GetModulePath(HMODULE module = GetModule());  // null is the process's executable

// Keeps the DLL loaded while it lives: every object and class factory holds one.
class CModuleLock
{
public:
    CModuleLock() { Lock(); }
    ~CModuleLock() { Unlock(); }
    CModuleLock(const CModuleLock&) = delete;
    CModuleLock& operator=(const CModuleLock&) = delete;

    static void Lock();
    static void Unlock();
    static bool IsLocked();  // what DllCanUnloadNow asks
};

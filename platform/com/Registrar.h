#pragma once

#include "platform/com/Com.h"

#include <span>

// One value of the registry. No name: the key's own value; no text: only the key.
struct RegistryValue
{
    const wchar_t* key;
    const wchar_t* name;
    const wchar_t* text;  // MODULE stands for the full path of the library
};

// What the registry says about the class of an in-process server.
struct ServerRegistration
{
    CLSID classId;
    const wchar_t* description;
    const wchar_t* progId;  // without the version, which is 1
    GUID appId;
    const wchar_t* application;
    GUID typeLibrary;
    std::span<const GUID> categories;
    std::span<const RegistryValue> more;  // below the key of the class
};

// Both also take in the type library that is the module's first resource, and no other: the frame application
// owns those of the interfaces between it and us. They throw a _com_error at the first failure.
void RegisterServer(const ServerRegistration& server);
void UnregisterServer(const ServerRegistration& server);

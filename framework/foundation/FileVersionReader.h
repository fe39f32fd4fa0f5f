#pragma once

#include <memory>

#include "platform/com/Com.h"

// Reads the version resource of a file. Nothing throws: what is missing is false or an empty text.
class CFileVersionReader
{
public:
    virtual bool LoadFromCLSID(const CLSID& classId) = 0;  // the server file of a class
    virtual bool LoadFromModule(HMODULE module) = 0;       // null is the process's executable
    virtual bool LoadFromFile(const _bstr_t& path) = 0;
    virtual _bstr_t GetFileVersion() const = 0;
    virtual _bstr_t GetProductVersion() const = 0;
    virtual _bstr_t GetProductName() const = 0;
    virtual ~CFileVersionReader() = default;
};

std::unique_ptr<CFileVersionReader> CreateFileVersionReader();

#pragma once

#include "platform/com/Com.h"

bool FileExists(const _bstr_t& path);  // a directory counts
_bstr_t CombinePath(const _bstr_t& directory, const _bstr_t& name);
_bstr_t CombineUrl(const _bstr_t& base, const _bstr_t& part);
_bstr_t GetModuleDirectory(HMODULE module);  // with "\" at its end; null is the process's executable

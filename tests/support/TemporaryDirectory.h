#pragma once

#include <filesystem>
#include <fstream>
#include <iterator>
#include <string>

#include "framework/foundation/IdGenerator.h"

// A directory of its own for a test's files, gone with the object.
class CTemporaryDirectory
{
public:
    CTemporaryDirectory() : m_path(std::filesystem::temp_directory_path() / ToPath(CIdGenerator().GetUuid()))
    {
        std::filesystem::create_directory(m_path);
    }
    CTemporaryDirectory(const CTemporaryDirectory&) = delete;
    CTemporaryDirectory& operator=(const CTemporaryDirectory&) = delete;
    ~CTemporaryDirectory()
    {
        std::error_code ignored;
        std::filesystem::remove_all(m_path, ignored);
    }

    _bstr_t GetPath(const wchar_t* name) const { return (m_path / name).c_str(); }

    _bstr_t Write(const wchar_t* name, const std::string& content) const
    {
        std::filesystem::create_directories((m_path / name).parent_path());
        std::ofstream(m_path / name, std::ios::binary) << content;
        return GetPath(name);
    }

    std::string Read(const wchar_t* name) const
    {
        std::ifstream file(m_path / name, std::ios::binary);
        return {std::istreambuf_iterator<char>(file), {}};
    }

private:
    static std::filesystem::path ToPath(const _bstr_t& name) { return static_cast<const wchar_t*>(name); }

    std::filesystem::path m_path;
};

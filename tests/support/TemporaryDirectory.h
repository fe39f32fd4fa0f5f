/*
 * Gives a test its own directory below the system's temporary path, named by a new GUID so that
 * tests running at once do not meet, and removes it with all its content.
 */
#pragma once

#include <filesystem>
#include <fstream>
#include <iterator>
#include <string>

#include "platform/com/Com.h"

// A directory of its own for a test's files, gone with the object.
class CTemporaryDirectory
{
public:
    CTemporaryDirectory() : m_path(std::filesystem::temp_directory_path() / MakeName())
    {
        std::filesystem::create_directory(m_path);
    }
    CTemporaryDirectory(const CTemporaryDirectory&) = delete;
    CTemporaryDirectory& operator=(const CTemporaryDirectory&) = delete;
    ~CTemporaryDirectory()
    {
        std::error_code ignored;
        // With an error code it does not throw, so a file still in use cannot end the process from
        // the destructor.
        std::filesystem::remove_all(m_path, ignored);
    }

    _bstr_t GetPath(const wchar_t* name) const { return (m_path / name).c_str(); }

    _bstr_t Write(const wchar_t* name, const std::string& content) const
    {
        std::filesystem::create_directories((m_path / name).parent_path());
        // The stream is a temporary and closes here, so the content is written before the path is
        // returned.
        std::ofstream(m_path / name, std::ios::binary) << content;
        return GetPath(name);
    }

    std::string Read(const wchar_t* name) const
    {
        std::ifstream file(m_path / name, std::ios::binary);
        return {std::istreambuf_iterator<char>(file), {}};
    }

private:
    static std::wstring MakeName()
    {
        GUID id;
        // 38 characters with the braces, and the terminating null.
        wchar_t text[39];
        _com_util::CheckError(CoCreateGuid(&id));
        StringFromGUID2(id, text, 39);
        return std::wstring(text + 1, 36);  // without the braces
    }

    std::filesystem::path m_path;
};

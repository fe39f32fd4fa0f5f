#pragma once

#include <filesystem>
#include <fstream>
#include <iterator>
#include <string>

#include "framework/foundation/Logger.h"
#include "framework/foundation/ProcessObjects.h"
#include "platform/com/Module.h"

// The errors that the process logs. The logger keeps its first file to the end, so a test program has one of
// these, and the file stays beside the program until the next run.
class CProcessLog
{
public:
    static CProcessLog& Get()
    {
        static CProcessLog log;
        return log;
    }

    // What has been written since the last call.
    std::string Take()
    {
        std::ifstream file(m_path, std::ios::binary);
        file.seekg(m_taken);
        const std::string result{std::istreambuf_iterator<char>(file), {}};
        m_taken += result.size();
        return result;
    }

private:
    CProcessLog()
    {
        GetLogger().Configure(L"<Configuration truncate='1' logLevel='1' outFile='" +
                              _bstr_t(m_path.c_str()) + L"'/>");
        Take();
    }

    const std::filesystem::path m_path = std::filesystem::path(GetModulePath()).replace_extension(L".log");
    std::streamoff m_taken = 0;
};

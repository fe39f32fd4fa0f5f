#pragma once

#include <filesystem>
#include <fstream>
#include <iterator>
#include <string>

#include "framework/foundation/Logger.h"
#include "framework/foundation/ProcessObjects.h"
#include "platform/com/Module.h"

// What the process logs. The logger keeps its first file to the end, so a test program has one of
// these, and the file stays beside the program until the next run.
class CProcessLog
{
public:
    static CProcessLog& Get(LogLevel level = LOG_LEVEL_ERROR)  // the first call sets the level
    {
        static CProcessLog log(level);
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
    explicit CProcessLog(LogLevel level)
    {
        GetLogger().Configure(L"<Configuration truncate='1' logLevel='" +
                              _bstr_t(std::to_wstring(level).c_str()) + L"' outFile='" +
                              _bstr_t(m_path.c_str()) + L"'/>");
        Take();
    }

    const std::filesystem::path m_path = std::filesystem::path(GetModulePath()).replace_extension(L".log");
    std::streamoff m_taken = 0;
};

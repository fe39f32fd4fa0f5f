#pragma once

#include <string>

#include "framework/foundation/Logger.h"
#include "framework/foundation/ProcessObjects.h"
#include "tests/support/TemporaryDirectory.h"

// The errors that the process logs. The logger keeps its first file, so a test program has one of these.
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
        const std::string all = m_directory.Read(L"log.txt");
        const std::string result = all.substr(m_taken);
        m_taken = all.size();
        return result;
    }

private:
    CProcessLog()
    {
        GetLogger().Configure(L"<Configuration outFile='" + m_directory.GetPath(L"log.txt") +
                              L"' logLevel='1'/>");
        Take();
    }

    CTemporaryDirectory m_directory;
    size_t m_taken = 0;
};

/*
 * Provides the shared helpers of the document tests: a fake status with an adjustable FDT version,
 * builders for XML texts, and readers for error codes and log entries. The builders join strings
 * without escaping, so callers pass finished markup.
 */
#pragma once

#include <string>
#include <vector>

#include "tests/support/Failure.h"
#include "tests/support/FakeDTM.h"
#include "tests/support/Leaks.h"
#include "tests/support/Parsed.h"
#include "tests/support/ProcessLog.h"

class CTestStatus : public CFakeDTM
{
public:
    CTestStatus() : CFakeDTM({}) {}
    long GetFdtVersion() const override { return fdtVersion; }

    // Public so that a test can switch the version while objects already refer to this status.
    FdtVersion fdtVersion = FdtVersion_1_2;
};

// A document of this schema; the prefixes fdt and appId are declared.
inline _bstr_t Document(const std::string& schema, const std::string& content,
                        const std::string& attributes = "")
{
    return ("<FDT xmlns='x-schema:" + schema + ".xml' xmlns:fdt='x-schema:FDTDataTypesSchema.xml'" +
            " xmlns:appId='x-schema:FDTApplicationIdSchema.xml' " + attributes + ">" + content + "</FDT>")
        .c_str();
}

// Declares the prefix itself, so the element can be parsed alone as well as inside a Document.
inline std::string DeviceTypeXml(const std::string& content, const std::string& attributes = "")
{
    return "<fdt:DtmDeviceType xmlns:fdt='x-schema:FDTDataTypesSchema.xml' " + attributes + ">" + content +
           "</fdt:DtmDeviceType>";
}

template <class Call>
WORD GetErrorCode(Call&& call)  // 0 when it succeeds
{
    const CBaseException failure = GetFailure(call);
    return failure.HasError() ? failure.GetErrorCode() : 0;
}

// The entries since the last call, down to the level of information. Each begins with its level.
inline std::vector<std::string> TakeLog()
{
    // Take removes what it returns, so a second call sees only newer entries.
    const std::string log = CProcessLog::Get(LOG_LEVEL_INFO).Take();
    const std::string start = "] Level: ";
    std::vector<std::string> entries;
    for (size_t next = log.find(start); next != log.npos;)
    {
        const size_t begin = next + start.size();
        next = log.find(start, begin);
        // For the last entry next is npos, and substr then runs to the end of the log.
        entries.push_back(log.substr(begin, next - begin));
    }
    return entries;
}

#pragma once

#include <stdexcept>
#include <string>

#include "framework/foundation/ProcessObjects.h"
#include "framework/foundation/XMLLoader.h"
#include "tests/support/TemporaryDirectory.h"

// A small schema in place of one of the frame application's: while it lives, the process's loader validates
// the namespace "x-schema:<fileName>" with these ElementType definitions.
class CScopedSchema
{
public:
    CScopedSchema(const wchar_t* fileName, const std::string& elementTypes)
    {
        m_directory.Write(fileName, "<Schema xmlns='urn:schemas-microsoft-com:xml-data'"
                                    " xmlns:dt='urn:schemas-microsoft-com:datatypes' name='Test'>" +
                                        elementTypes + "</Schema>");
        if (!GetXMLLoader().AddSchemas(m_directory.GetPath(L""), {fileName}))
            throw std::runtime_error("The loader has refused the schema.");
    }
    ~CScopedSchema() { GetXMLLoader().Reset(); }

private:
    const CTemporaryDirectory m_directory;
};

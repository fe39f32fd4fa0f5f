#pragma once

#include <vector>

#include "DeviceModel/model/PrintOptions.h"

class CDMDocumentation;
class CDocumentation;
class CNumericParameter;
class CPrimitiveParameter;
class IVirtualMemory;
struct PrintedPage;

// Writes parameters into the document that is printed. The caller holds the lock of the data set.
class CDocumentationWriter
{
public:
    CDocumentationWriter(CDocumentation& document, const IVirtualMemory& dataSet, const PrintOptions& options)
        : m_document(document), m_dataSet(dataSet), m_options(options)
    {
    }

    void WritePages(const std::vector<PrintedPage>& pages);
    void WriteSections(const CDMDocumentation& documentation);

private:
    void WriteVariables(const std::vector<ParameterID>& ids);
    void InsertDocumentVariable(const CPrimitiveParameter& parameter);
    void InsertRanges(const CNumericParameter& parameter);
    _bstr_t GetLabel(const CPrimitiveParameter& parameter) const;

    CDocumentation& m_document;
    const IVirtualMemory& m_dataSet;
    const PrintOptions& m_options;
};

#include "framework/foundation/CommunicationError.h"

#include "framework/foundation/FdtEnumerations.h"
#include "framework/foundation/XMLDocumentWriter.h"
#include "framework/foundation/XMLLoader.h"
#include "framework/foundation/XMLSelection.h"

_bstr_t BuildCommunicationErrorXml(long error, const _bstr_t& tag, const _bstr_t& errorCode,
                                   const _bstr_t& descriptor, const _bstr_t& rootNamespace)
{
    CXMLDocumentWriter writer;
    writer.AddElementNS(L"FDT", rootNamespace);
    writer.AddElementNS(L"CommunicationError", L"x-schema:FDTDataTypesSchema.xml");
    writer.SetAttribute(L"communicationError", CommunicationErrorToString(error));
    writer.SetAttribute(L"tag", tag);
    if (errorCode.length()) writer.SetAttribute(L"errorCode", errorCode);
    if (descriptor.length()) writer.SetAttribute(L"descriptor", descriptor);
    return GetXml(writer.GetDocument());
}

bool IsCommunicationError(const _bstr_t& xml)
{
    const IXMLDOMDocument2Ptr document = LoadFdtXml(xml, false);
    return SelectNode(document, L"//fdt:CommunicationError");
}

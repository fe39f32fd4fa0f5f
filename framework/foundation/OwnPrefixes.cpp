#include "framework/foundation/OwnPrefixes.h"

#include <algorithm>
#include <string>

#include "framework/foundation/StringUtilities.h"
#include "framework/foundation/XMLDocumentWriter.h"
#include "framework/foundation/XMLLoader.h"
#include "framework/foundation/XMLSelection.h"
#include "framework/foundation/XMLUtilities.h"

using _com_util::CheckError;

namespace
{
struct Namespace
{
    std::wstring_view uri;
    std::wstring_view prefix;
};

constexpr Namespace Namespaces[] = {
    {L"x-schema:FDTDataTypesSchema.xml",             L"fdt:"    },
    {L"x-schema:FdtFFDataTypesSchema.xml",           L"fftypes:"},
    {L"x-schema:DTMFunctionsSchema.xml",             L"func:"   },
    {L"x-schema:DTMFunctionCallSchema.xml",          L""        },
    {L"x-schema:DTMParameterSchema.xml",             L""        },
    {L"x-schema:DTMSystemTagListSchema.xml",         L""        },
    {L"x-schema:FDTBasicChannelParameterSchema.xml", L""        },
    {L"x-schema:FdtFFChannelParameterSchema.xml",    L""        },
    {L"x-schema:FdtFFH1CommunicationSchema.xml",     L""        },
};

// Null for a namespace whose names we do not read.
const Namespace* Find(std::wstring_view uri)
{
    const auto row = std::ranges::find(Namespaces, uri, &Namespace::uri);
    return row == std::end(Namespaces) ? nullptr : row;
}

// Looks at the text alone, since nearly every document passes. Blanks around the "=" only cost time.
bool HasOwnPrefixes(std::wstring_view text)
{
    for (size_t uri = text.find(L"x-schema:"); uri != text.npos; uri = text.find(L"x-schema:", uri + 1))
    {
        const Namespace* const known = Find(text.substr(uri, text.find_first_of(L"'\"", uri) - uri));
        if (!known) continue;

        std::wstring declaration = known->prefix.empty() ? L"xmlns" : L"xmlns:";
        declaration += known->prefix.substr(0, known->prefix.find(L':'));
        if (!text.substr(0, uri - 1).ends_with(declaration + L"=")) return false;
    }
    return true;
}

_bstr_t GetNamespace(IXMLDOMNode* node)
{
    _bstr_t uri;
    CheckError(node->get_namespaceURI(uri.GetAddress()));
    return uri;
}

_bstr_t GetOwnName(IXMLDOMNode* node)
{
    const _bstr_t name = GetNodeName(node);
    const Namespace* const known = Find(ToView(GetNamespace(node)));
    return known ? ToBstr(known->prefix) + CStringUtilities::AfterLast(name, L":") : name;
}

void CopyElement(CXMLDocumentWriter writer, IXMLDOMNode* element)
{
    writer.AddElementNS(GetOwnName(element), GetNamespace(element));
    for (const IXMLDOMNodePtr& attribute : SelectNodes(element, L"@*"))
    {
        const _bstr_t name = GetOwnName(attribute);
        if (ToView(name).starts_with(L"xmlns")) continue;
        if (CStringUtilities::Contains(name, L":"))
            writer.SetAttribute(L"xmlns:" + CStringUtilities::BeforeFirst(name, L":"),
                                GetNamespace(attribute));
        writer.SetAttribute(name, _variant_t(GetNodeValue(attribute)));
    }
    for (const IXMLDOMNodePtr& child : SelectNodes(element, L"node()"))
        if (IXMLDOMElementPtr(child))
            CopyElement(writer, child);
        else
            CXMLUtilities::InsertChild(writer.GetCurrentElement(), child, true, false);
}
}  // namespace

_bstr_t UseOwnPrefixes(const _bstr_t& text)
{
    if (HasOwnPrefixes(ToView(text))) return text;

    CXMLDocumentWriter writer;
    CopyElement(writer, SelectNode(LoadXml(text), L"/*"));
    return writer.GetXml();
}

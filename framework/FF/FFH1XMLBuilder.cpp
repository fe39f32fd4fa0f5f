#include "framework/FF/FFH1XMLBuilder.h"

#include <string>
#include <type_traits>

#include "framework/foundation/Conversions.h"
#include "framework/foundation/StringUtilities.h"

namespace
{
void AppendEscaped(std::wstring& document, const _bstr_t& value)
{
    for (const wchar_t c : ToView(value))
    {
        if (c < L' ' || c == L'&' || c == L'<' || c == L'>' || c == L'\'' || c == L'"')
            document += L"&#" + std::to_wstring(c) + L";";
        else
            document += c;
    }
}

// All requests but the one to connect have the same frame.
_bstr_t Fill(const std::wstring& form, std::initializer_list<std::optional<_bstr_t>> values)
{
    return FillRequestForm((L"<?xml version='1.0'?>"
                            L"<FDT xmlns='x-schema:FdtFFH1CommunicationSchema.xml'"
                            L" xmlns:fdt='x-schema:FDTDataTypesSchema.xml'"
                            L" xmlns:fftypes='x-schema:FdtFFDataTypesSchema.xml'"
                            L" xmlns:fms='x-schema:FdtFFFmsSchema.xml'>" +
                            form + L"</FDT>")
                               .c_str(),
                           values);
}

template <class Number>
_bstr_t ToText(Number value)
{
    if constexpr (std::is_signed_v<Number>) return CConversions::long_to_bstr(value);
    return CConversions::ulong_to_bstr(value);
}

template <class Number>
std::optional<_bstr_t> ToText(const std::optional<Number>& value)
{
    return value ? std::optional(ToText(*value)) : std::nullopt;
}

// The value for the one of several parts that is wanted.
template <class Kind>
std::optional<_bstr_t> When(Kind kind, Kind wanted, const _bstr_t& value)
{
    return kind == wanted ? std::optional(value) : std::nullopt;
}
}  // namespace

_bstr_t FillRequestForm(const wchar_t* form, std::initializer_list<std::optional<_bstr_t>> values)
{
    std::wstring document;
    size_t bracket = 0;
    bool isLeftOut = false;
    auto value = values.begin();
    for (; *form; form++)
    {
        if (*form == L'[')
            bracket = document.size();
        else if (*form == L']')
        {
            if (isLeftOut) document.resize(bracket);
            isLeftOut = false;
        }
        else if (*form != L'$')
            document += *form;
        else
        {
            isLeftOut = !*value;
            AppendEscaped(document, value->value_or(_bstr_t()));
            ++value;
        }
    }
    return ToBstr(document);
}

_bstr_t CFFFmsXMLBuilder::BuildFmsInitiateRequest(const CFmsInitiateRequest& request)
{
    return Fill(L"<fms:FmsInitiateRequest connectOption='$' fftypes:communicationReference='$' fdt:tag='$'"
                L"[ versionOdCalling='$'][ profileNumberCalling='$'][ accessProtectionSupportedCalling='$']"
                L"[ passwordAndAccessGroupsCallingAvailable='$']>"
                L"<fftypes:DataLinkAddress linkId='$' nodeId='$' selector='$'/><fftypes:VfdTag vfdTag='$'/>"
                L"</fms:FmsInitiateRequest>",
                {ConnectOptionToText(request.connectOption), request.communicationReference, request.tag,
                 ToText(request.versionOdCalling), ToText(request.profileNumberCalling),
                 ToText(request.accessProtectionSupportedCalling),
                 request.passwordAndAccessGroupsCallingAvailable, ToText(request.dataLinkAddress.linkId),
                 ToText(request.dataLinkAddress.nodeId), ToText(request.dataLinkAddress.selector),
                 request.vfdTag});
}

_bstr_t CFFFmsXMLBuilder::BuildFmsAbortRequest(const _bstr_t& reference, AbortIdentifier identifier,
                                               BYTE reason, const _bstr_t& detail)
{
    return Fill(L"<fms:FmsAbortRequest fftypes:communicationReference='$' abortIdentifier='$' abortReason='$'"
                L"[ abortDetail='$']/>",
                {reference, AbortIdentifierToText(identifier), ToText(reason),
                 detail.length() ? std::optional(detail) : std::nullopt});
}

_bstr_t CFFFmsXMLBuilder::BuildFmsStatusRequest(const _bstr_t& reference)
{
    return Fill(L"<fms:FmsStatusRequest fftypes:communicationReference='$'/>", {reference});
}

_bstr_t CFFFmsXMLBuilder::BuildFmsIdentifyRequest(const _bstr_t& reference)
{
    return Fill(L"<fms:FmsIdentifyRequest fftypes:communicationReference='$'/>", {reference});
}

_bstr_t CFFFmsXMLBuilder::BuildFmsReadRequest(const _bstr_t& reference, DWORD index,
                                              std::optional<DWORD> subIndex)
{
    return Fill(L"<fms:FmsReadRequest fftypes:communicationReference='$'>"
                L"<fms:AccessSpecificationVar><fftypes:Index fdt:index='$'/></fms:AccessSpecificationVar>"
                L"[<fftypes:SubIndex subIndex='$'/>]"
                L"</fms:FmsReadRequest>",
                {reference, ToText(index), ToText(subIndex)});
}

_bstr_t CFFFmsXMLBuilder::BuildFmsWriteRequest(const _bstr_t& reference, DWORD index,
                                               std::optional<DWORD> subIndex, const _bstr_t& byteArray)
{
    return Fill(L"<fms:FmsWriteRequest fftypes:communicationReference='$'>"
                L"<fms:AccessSpecificationVar><fftypes:Index fdt:index='$'/></fms:AccessSpecificationVar>"
                L"[<fftypes:SubIndex subIndex='$'/>]"
                L"<fdt:CommunicationData byteArray='$'/>"
                L"</fms:FmsWriteRequest>",
                {reference, ToText(index), ToText(subIndex), byteArray});
}

_bstr_t CFFFmsXMLBuilder::BuildFmsGetOdRequest(const _bstr_t& reference, bool allAttributes, bool startFlag,
                                               GetOdNameKind kind, const _bstr_t& name)
{
    return Fill(L"<fms:FmsGetOdRequest fftypes:communicationReference='$' allAttributes='$' startFlag='$'>"
                L"<fms:AccessSpecificationOd>"
                L"[<fms:VariableName fdt:name='$'/>][<fms:VariableListName fdt:name='$'/>]"
                L"[<fms:DomainName fdt:name='$'/>][<fms:EventName fdt:name='$'/>][<fms:PiName fdt:name='$'/>]"
                L"</fms:AccessSpecificationOd></fms:FmsGetOdRequest>",
                {reference, ToText(allAttributes), ToText(startFlag),
                 When(kind, GetOdNameKind::Variable, name), When(kind, GetOdNameKind::VariableList, name),
                 When(kind, GetOdNameKind::Domain, name), When(kind, GetOdNameKind::Event, name),
                 When(kind, GetOdNameKind::ProgramInvocation, name)});
}

_bstr_t CFFFmsXMLBuilder::BuildFmsGetOdRequest(const _bstr_t& reference, bool allAttributes, bool startFlag,
                                               GetOdIndexKind kind, DWORD index)
{
    return Fill(L"<fms:FmsGetOdRequest fftypes:communicationReference='$' allAttributes='$' startFlag='$'>"
                L"<fms:AccessSpecificationOd>"
                L"[<fftypes:Index fdt:index='$'/>][<fms:StartIndex fdt:index='$'/>]"
                L"</fms:AccessSpecificationOd></fms:FmsGetOdRequest>",
                {reference, ToText(allAttributes), ToText(startFlag),
                 When(kind, GetOdIndexKind::Index, ToText(index)),
                 When(kind, GetOdIndexKind::StartIndex, ToText(index))});
}

_bstr_t CFFH1XMLBuilder::BuildConnectRequest()
{
    return L"<?xml version=\"1.0\"?>\t\t<FDT xmlns=\"x-schema:FdtFFH1CommunicationSchema.xml\">\t\t"
           L"<ConnectRequest/>\t\t</FDT>";
}

_bstr_t CFFH1XMLBuilder::BuildDisconnectRequest(const _bstr_t& reference)
{
    return Fill(L"<DisconnectRequest fftypes:communicationReference='$'/>", {reference});
}

_bstr_t CFFH1XMLBuilder::BuildAbortRequest(const _bstr_t& reference)
{
    return Fill(L"<Abort fftypes:communicationReference='$'/>", {reference});
}

_bstr_t CFFH1XMLBuilder::BuildSmIdentifyRequest(const _bstr_t& reference, const CDataLinkAddress& address)
{
    return Fill(L"<SmIdentifyRequest fftypes:communicationReference='$'>"
                L"<fftypes:DataLinkAddress linkId='$' nodeId='$' selector='$'/>"
                L"</SmIdentifyRequest>",
                {reference, ToText(address.linkId), ToText(address.nodeId), ToText(address.selector)});
}

_bstr_t CFFH1XMLBuilder::BuildSmFindTagQuery(const _bstr_t& reference, const CDataLinkAddress& address,
                                             const CSmQueryPhysicalDevice& query)
{
    return Fill(
        L"<SmFindTagQuery fftypes:communicationReference='$'>"
        L"<fftypes:DataLinkAddress linkId='$' nodeId='$' selector='$'/>"
        L"<SmQueryPhysicalDevice fdt:tag='$'/>"
        L"</SmFindTagQuery>",
        {reference, ToText(address.linkId), ToText(address.nodeId), ToText(address.selector), query.tag});
}

_bstr_t CFFH1XMLBuilder::BuildSmFindTagQuery(const _bstr_t& reference, const CDataLinkAddress& address,
                                             const CSmQueryVFD& query)
{
    return Fill(L"<SmFindTagQuery fftypes:communicationReference='$'>"
                L"<fftypes:DataLinkAddress linkId='$' nodeId='$' selector='$'/>"
                L"<SmQueryVFD fdt:tag='$' fftypes:vfdTag='$'/>"
                L"</SmFindTagQuery>",
                {reference, ToText(address.linkId), ToText(address.nodeId), ToText(address.selector),
                 query.tag, query.vfdTag});
}

_bstr_t CFFH1XMLBuilder::BuildSmFindTagQuery(const _bstr_t& reference, const CDataLinkAddress& address,
                                             const CSmQueryFB& query)
{
    return Fill(L"<SmFindTagQuery fftypes:communicationReference='$'>"
                L"<fftypes:DataLinkAddress linkId='$' nodeId='$' selector='$'/>"
                L"<SmQueryFB fdt:tag='$'[ elementID='$']/>"
                L"</SmFindTagQuery>",
                {reference, ToText(address.linkId), ToText(address.nodeId), ToText(address.selector),
                 query.tag, ToText(query.elementId)});
}

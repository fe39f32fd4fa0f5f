#include "framework/FF/FFH1XMLBuilder.h"

#include <string>

#include "framework/foundation/Conversions.h"
#include "framework/foundation/StringUtilities.h"

namespace
{
using Values = std::initializer_list<std::optional<_bstr_t>>;

// Each request declares what the parents are used to, in that order.
constexpr wchar_t Fdt[] = L" xmlns:fdt='x-schema:FDTDataTypesSchema.xml'";
constexpr wchar_t FfTypes[] = L" xmlns:fftypes='x-schema:FdtFFDataTypesSchema.xml'";
constexpr wchar_t Fms[] = L" xmlns:fms='x-schema:FdtFFFmsSchema.xml'";

_bstr_t Fill(std::initializer_list<const wchar_t*> namespaces, const wchar_t* form, Values values)
{
    std::wstring document = L"<?xml version='1.0'?><FDT xmlns='x-schema:FdtFFH1CommunicationSchema.xml'";
    for (const wchar_t* declaration : namespaces) document += declaration;
    document += L">";
    document += form;
    document += L"</FDT>";
    return FillRequestForm(document.c_str(), values);
}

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

_bstr_t ToText(DWORD value)
{
    return CConversions::ulong_to_bstr(value);
}

std::optional<_bstr_t> ToText(std::optional<DWORD> value)
{
    return value ? std::optional(ToText(*value)) : std::nullopt;
}

std::optional<_bstr_t> When(bool isWanted, const _bstr_t& value)
{
    return isWanted ? std::optional(value) : std::nullopt;
}
}  // namespace

_bstr_t FillRequestForm(const wchar_t* form, Values values)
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
    const CDataLinkAddress address = request.GetDataLinkAddress();
    return Fill(
        {Fdt, FfTypes, Fms},
        L"<fms:FmsInitiateRequest connectOption='$' fftypes:communicationReference='$' fdt:tag='$'"
        L"[ versionOdCalling='$'][ profileNumberCalling='$'][ accessProtectionSupportedCalling='$']"
        L"[ passwordAndAccessGroupsCallingAvailable='$']>"
        L"<fftypes:DataLinkAddress linkId='$' nodeId='$' selector='$'/>"
        L"<fftypes:VfdTag vfdTag='$'/>"
        L"</fms:FmsInitiateRequest>",
        {ConnectOptionToText(request.GetConnectOption()), request.GetCommunicationReference(),
         request.GetTag(),
         When(request.HasVersionOdCalling(), CConversions::long_to_bstr(request.GetVersionOdCalling())),
         When(request.HasProfileNumberCalling(), ToText(request.GetProfileNumberCalling())),
         When(request.HasAccessProtectionSupportedCalling(),
              CConversions::bool_to_bstr(request.GetAccessProtectionSupportedCalling())),
         When(request.HasPasswordAndAccessGroupsCallingAvailable(),
              request.GetPasswordAndAccessGroupsCallingAvailable()),
         ToText(address.linkId), ToText(address.nodeId), ToText(address.selector), request.GetVfdTag()});
}

_bstr_t CFFFmsXMLBuilder::BuildFmsAbortRequest(const _bstr_t& reference, AbortIdentifier identifier,
                                               BYTE reason, const _bstr_t& detail)
{
    return Fill(
        {FfTypes, Fms},
        L"<fms:FmsAbortRequest fftypes:communicationReference='$' abortIdentifier='$' abortReason='$'"
        L"[ abortDetail='$']/>",
        {reference, AbortIdentifierToText(identifier), ToText(reason), When(detail.length() != 0, detail)});
}

_bstr_t CFFFmsXMLBuilder::BuildFmsStatusRequest(const _bstr_t& reference)
{
    return Fill({FfTypes, Fms}, L"<fms:FmsStatusRequest fftypes:communicationReference='$'/>", {reference});
}

_bstr_t CFFFmsXMLBuilder::BuildFmsIdentifyRequest(const _bstr_t& reference)
{
    return Fill({FfTypes, Fms}, L"<fms:FmsIdentifyRequest fftypes:communicationReference='$'/>", {reference});
}

_bstr_t CFFFmsXMLBuilder::BuildFmsReadRequest(const _bstr_t& reference, DWORD index,
                                              std::optional<DWORD> subIndex)
{
    return Fill({FfTypes, Fdt, Fms},
                L"<fms:FmsReadRequest fftypes:communicationReference='$'>"
                L"<fms:AccessSpecificationVar><fftypes:Index fdt:index='$'/></fms:AccessSpecificationVar>"
                L"[<fftypes:SubIndex subIndex='$'/>]"
                L"</fms:FmsReadRequest>",
                {reference, ToText(index), ToText(subIndex)});
}

_bstr_t CFFFmsXMLBuilder::BuildFmsWriteRequest(const _bstr_t& reference, DWORD index,
                                               std::optional<DWORD> subIndex, const _bstr_t& byteArray)
{
    return Fill({FfTypes, Fdt, Fms},
                L"<fms:FmsWriteRequest fftypes:communicationReference='$'>"
                L"<fms:AccessSpecificationVar><fftypes:Index fdt:index='$'/></fms:AccessSpecificationVar>"
                L"[<fftypes:SubIndex subIndex='$'/>]"
                L"<fdt:CommunicationData byteArray='$'/>"
                L"</fms:FmsWriteRequest>",
                {reference, ToText(index), ToText(subIndex), byteArray});
}

_bstr_t CFFFmsXMLBuilder::BuildFmsGetOdRequest(const _bstr_t& reference, bool allAttributes, bool startFlag,
                                               GetOdNameKind kind, const _bstr_t& name)
{
    return Fill({FfTypes, Fdt, Fms},
                L"<fms:FmsGetOdRequest fftypes:communicationReference='$' allAttributes='$' startFlag='$'>"
                L"<fms:AccessSpecificationOd>"
                L"[<fms:VariableName fdt:name='$'/>][<fms:VariableListName fdt:name='$'/>]"
                L"[<fms:DomainName fdt:name='$'/>][<fms:EventName fdt:name='$'/>][<fms:PiName fdt:name='$'/>]"
                L"</fms:AccessSpecificationOd></fms:FmsGetOdRequest>",
                {reference, ToText(allAttributes), ToText(startFlag),
                 When(kind == GetOdNameKind::Variable, name), When(kind == GetOdNameKind::VariableList, name),
                 When(kind == GetOdNameKind::Domain, name), When(kind == GetOdNameKind::Event, name),
                 When(kind == GetOdNameKind::ProgramInvocation, name)});
}

_bstr_t CFFFmsXMLBuilder::BuildFmsGetOdRequest(const _bstr_t& reference, bool allAttributes, bool startFlag,
                                               GetOdIndexKind kind, DWORD index)
{
    return Fill({FfTypes, Fdt, Fms},
                L"<fms:FmsGetOdRequest fftypes:communicationReference='$' allAttributes='$' startFlag='$'>"
                L"<fms:AccessSpecificationOd>"
                L"[<fftypes:Index fdt:index='$'/>][<fms:StartIndex fdt:index='$'/>]"
                L"</fms:AccessSpecificationOd></fms:FmsGetOdRequest>",
                {reference, ToText(allAttributes), ToText(startFlag),
                 When(kind == GetOdIndexKind::Index, ToText(index)),
                 When(kind == GetOdIndexKind::StartIndex, ToText(index))});
}

_bstr_t CFFH1XMLBuilder::BuildConnectRequest()
{
    return L"<?xml version=\"1.0\"?>\t\t<FDT xmlns=\"x-schema:FdtFFH1CommunicationSchema.xml\">\t\t"
           L"<ConnectRequest/>\t\t</FDT>";
}

_bstr_t CFFH1XMLBuilder::BuildDisconnectRequest(const _bstr_t& reference)
{
    return Fill({FfTypes}, L"<DisconnectRequest fftypes:communicationReference='$'/>", {reference});
}

_bstr_t CFFH1XMLBuilder::BuildAbortRequest(const _bstr_t& reference)
{
    return Fill({FfTypes}, L"<Abort fftypes:communicationReference='$'/>", {reference});
}

_bstr_t CFFH1XMLBuilder::BuildSmIdentifyRequest(const _bstr_t& reference, const CDataLinkAddress& address)
{
    return Fill({Fms, Fdt, FfTypes},
                L"<SmIdentifyRequest fftypes:communicationReference='$'>"
                L"<fftypes:DataLinkAddress linkId='$' nodeId='$' selector='$'/>"
                L"</SmIdentifyRequest>",
                {reference, ToText(address.linkId), ToText(address.nodeId), ToText(address.selector)});
}

_bstr_t CFFH1XMLBuilder::BuildSmFindTagQuery(const _bstr_t& reference, const CDataLinkAddress& address,
                                             const CSmQueryPhysicalDevice& query)
{
    return Fill({FfTypes, Fdt},
                L"<SmFindTagQuery fftypes:communicationReference='$'>"
                L"<fftypes:DataLinkAddress linkId='$' nodeId='$' selector='$'/>"
                L"<SmQueryPhysicalDevice fdt:tag='$'/>"
                L"</SmFindTagQuery>",
                {reference, ToText(address.linkId), ToText(address.nodeId), ToText(address.selector),
                 query.GetTag()});
}

_bstr_t CFFH1XMLBuilder::BuildSmFindTagQuery(const _bstr_t& reference, const CDataLinkAddress& address,
                                             const CSmQueryVFD& query)
{
    return Fill({FfTypes, Fdt},
                L"<SmFindTagQuery fftypes:communicationReference='$'>"
                L"<fftypes:DataLinkAddress linkId='$' nodeId='$' selector='$'/>"
                L"<SmQueryVFD fdt:tag='$' fftypes:vfdTag='$'/>"
                L"</SmFindTagQuery>",
                {reference, ToText(address.linkId), ToText(address.nodeId), ToText(address.selector),
                 query.GetTag(), query.GetVfdTag()});
}

_bstr_t CFFH1XMLBuilder::BuildSmFindTagQuery(const _bstr_t& reference, const CDataLinkAddress& address,
                                             const CSmQueryFB& query)
{
    return Fill({FfTypes, Fdt},
                L"<SmFindTagQuery fftypes:communicationReference='$'>"
                L"<fftypes:DataLinkAddress linkId='$' nodeId='$' selector='$'/>"
                L"<SmQueryFB fdt:tag='$'[ elementID='$']/>"
                L"</SmFindTagQuery>",
                {reference, ToText(address.linkId), ToText(address.nodeId), ToText(address.selector),
                 query.GetTag(), ToText(query.GetElementId())});
}

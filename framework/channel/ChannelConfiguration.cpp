#include "framework/channel/Channel.h"

#include <algorithm>
#include <stdexcept>

#include "framework/dtm/PersistenceManager.h"
#include "framework/foundation/Conversions.h"
#include "framework/foundation/DTMNotification.h"
#include "framework/foundation/FdtEnumerations.h"
#include "framework/foundation/OwnPrefixes.h"
#include "framework/foundation/ProcessObjects.h"
#include "framework/foundation/StringUtilities.h"
#include "framework/foundation/XMLDocumentWriter.h"
#include "framework/foundation/XMLLoader.h"
#include "framework/foundation/XMLSelection.h"
#include "framework/foundation/XMLUtilities.h"

// A channel's id, its stored properties, its protocols and its parameters.

namespace
{
constexpr wchar_t BasicParameterTemplate[] =
    L"<?xml version='1.0'?>"
    L"<FDT xmlns='x-schema:FDTBasicChannelParameterSchema.xml' xmlns:fdt='x-schema:FDTDataTypesSchema.xml'>"
    L"\t<FDTChannelType>"
    L"\t\t<fdt:VersionInformation name='' />"
    L"\t</FDTChannelType>"
    L"\t<FDTBasicChannel fdt:tag='CHANNEL_TAG' fdt:id='CHANNEL_ID' /></FDT>";

constexpr wchar_t ProtocolsTemplate[] =
    L"<?xml version='1.0'?>"
    L"<FDT xmlns='x-schema:DTMProtocolsSchema.xml' xmlns:fdt='x-schema:FDTDataTypesSchema.xml'>"
    L"<fdt:BusCategories></fdt:BusCategories></FDT>";

constexpr wchar_t IdPath[] = L"/FDT/*/@fdt:id";

// A value of the parameter document that is stored with the data set. The name is a part of the stored key.
struct Property
{
    const wchar_t* name;
    const wchar_t* path;
};

constexpr Property Tag = {L"tag", L"/FDT/*/@fdt:tag"};
constexpr Property Protection = {L"protectedByChannelAssignment", L"/FDT/*/@protectedByChannelAssignment"};
constexpr Property FrameTag = {L"frameApplicationTag", L"//@frameApplicationTag"};

constexpr long LevelSupported = 0;

_bstr_t Read(IXMLDOMNode* document, const wchar_t* path)
{
    return CXMLUtilities::GetNodeValue(document, path, false);
}
}  // namespace

// ---- Id and properties ----

STDMETHODIMP CChannel::SetChannelId(BSTR id)
{
    const CLocation here = "CChannel::SetChannelId";
    const auto set = [&]
    {
        if (CStringUtilities::IsEqual(id, m_id, false)) return;
        if (m_id.length()) return LogWarning(here, L"Channel ID ignored. Already set!", id);

        SetIdAttribute(m_parameters, id);
        m_id = Read(m_parameters, IdPath);
        StoreChannelProperties(m_parameters);
    };
    return Run(here, set);
}

STDMETHODIMP CChannel::GetChannelTag(BSTR* tag)
{
    return RunWithText("CChannel::GetChannelTag", tag, [&] { return GetProperty(Tag.name); });
}

STDMETHODIMP CChannel::SetChannelTag(BSTR tag)
{
    return Run("CChannel::SetChannelTag", [&] { SetProperty(Tag.name, tag); });
}

STDMETHODIMP CChannel::IsChannelProtected(VARIANT_BOOL* isProtected)
{
    const auto ask = [&]
    {
        if ((m_flags & ChannelWithProtection) && CConversions::to_bool(GetProperty(Protection.name)))
            *isProtected = VARIANT_TRUE;
    };
    return RunWithFlag("CChannel::IsChannelProtected", isProtected, ask);
}

bool CChannel::IsProtected()
{
    VARIANT_BOOL isProtected = VARIANT_FALSE;
    IsChannelProtected(&isProtected);
    return isProtected == VARIANT_TRUE;
}

void CChannel::SetIdAttribute(IXMLDOMNode* document, const _bstr_t& value)
{
    CXMLUtilities::SetNodeValue(document, IdPath, value);
}

void CChannel::SetTagAttribute(IXMLDOMNode* document, const _bstr_t& value)
{
    CXMLUtilities::SetNodeValue(document, Tag.path, value);
}

void CChannel::SetProtectedAttribute(IXMLDOMNode* document, const _bstr_t& value)
{
    CXMLUtilities::SetNodeValue(document, Protection.path, value);
}

void CChannel::SetFrameApplicationTagAttribute(IXMLDOMNode* document, const _bstr_t& value)
{
    CXMLUtilities::SetNodeValue(document, FrameTag.path, value);
}

_bstr_t CChannel::MakePropertyKey(const wchar_t* name) const
{
    return L"ChannelProperty::" + m_id + L"::" + name;
}

_bstr_t CChannel::GetProperty(const wchar_t* name) const
{
    return GetOwner().GetPersistenceManager().GetRepository().GetItem(MakePropertyKey(name));
}

std::optional<_bstr_t> CChannel::FindProperty(const wchar_t* name) const
{
    try
    {
        return GetProperty(name);
    }
    catch (const std::runtime_error&)  // the repository's word for a missing item
    {
        return std::nullopt;
    }
}

void CChannel::SetProperty(const wchar_t* name, const _bstr_t& value)
{
    GetOwner().GetPersistenceManager().GetRepository().SetItem(MakePropertyKey(name), value);
}

void CChannel::ApplyStoredProperties(IXMLDOMNode* document) const
{
    SetTagAttribute(document, GetProperty(Tag.name));
    if (!(m_flags & ChannelWithProtection)) return;

    if (const auto protection = FindProperty(Protection.name)) SetProtectedAttribute(document, *protection);
    if (const auto tag = FindProperty(FrameTag.name)) SetFrameApplicationTagAttribute(document, *tag);
}

void CChannel::StoreChannelProperties(IXMLDOMNode* document)
{
    if (m_flags & ChannelWithProtection)
    {
        // First, because it may be refused: then nothing has changed.
        if (const _bstr_t protection = Read(document, Protection.path); protection.length())
            SetProperty(Protection.name, CConversions::bool_to_bstr(CConversions::to_bool(protection)));
        if (const _bstr_t frameTag = Read(document, FrameTag.path); frameTag.length())
            SetProperty(FrameTag.name, frameTag);
    }
    SetProperty(Tag.name, Read(document, Tag.path));
}

// ---- Protocols ----

IXMLDOMDocument2Ptr CChannel::LoadProtocolsTemplate()
{
    return LoadXml(ProtocolsTemplate);
}

STDMETHODIMP CChannel::AddSupportedProtocol(BSTR protocolId, BSTR protocolName)
{
    const auto add = [&]
    {
        CXMLDocumentWriter writer(m_protocols, SelectNode(m_protocols, L"//fdt:BusCategories"));
        writer.AddElement(L"fdt:BusCategory");
        writer.SetAttribute(L"busCategory", _bstr_t(protocolId));
        writer.SetAttribute(L"busCategoryName", _bstr_t(protocolName));
        writer.AddElement(L"fdt:CommunicationTypeEntry");
        writer.SetAttribute(L"communicationType", SupportLevelToString(LevelSupported));
    };
    return Run("CChannel::AddSupportedProtocol", add);
}

STDMETHODIMP CChannel::GetSupportedProtocolsXML(BSTR* protocols)
{
    const CLocation here = "CChannel::GetSupportedProtocolsXML";
    bool isEmpty = false;
    const auto get = [&]
    {
        isEmpty = !SelectNode(m_protocols, L"//fdt:BusCategory");
        if (isEmpty) return _bstr_t();

        _bstr_t text = GetXml(m_protocols);  // goes out also when it is not valid
        Guard(
            here, [&] { GetXMLLoader().Validate(here.GetText(), text, true); }, GetLogContext());
        return text;
    };
    const HRESULT result = RunWithText(here, protocols, get);
    return isEmpty ? ErrorCodeHResult(ErrorNotInitialized) : result;
}

bool CChannel::IsProtocolSupported(const _bstr_t& protocolId)
{
    _bstr_t text;
    if (FAILED(GetSupportedProtocolsXML(text.GetAddress()))) return false;

    const IXMLDOMDocument2Ptr protocols =
        GetXMLLoader().LoadFromString(text, true, GetNullNamespaceManager());
    return std::ranges::any_of(SelectNodes(protocols, L"//@busCategory"),
                               [&](const IXMLDOMNodePtr& category) {
                                   return CStringUtilities::IsEqual(GetNodeValue(category), protocolId, true);
                               });
}

// ---- Parameters, for the DTM ----

IXMLDOMDocument2Ptr CChannel::LoadBasicParameterTemplate()
{
    return LoadXml(BasicParameterTemplate);
}

IXMLDOMDocument2Ptr CChannel::ValidateChannelParameters(const _bstr_t& text, bool validate)
{
    const IXMLDOMDocument2Ptr document =
        GetXMLLoader().LoadFromString(UseOwnPrefixes(text), validate, GetNullNamespaceManager());
    const _bstr_t tag = Read(document, Tag.path);
    if (CStringUtilities::Contains(tag, L"/"))
        throw CBaseException("CChannel::ValidateChannelParameters", ErrorInvalidTag, tag);
    return document;
}

void CChannel::RefreshParameterDocument(IXMLDOMNode* document) const
{
    SetIdAttribute(document, m_id);
    ApplyStoredProperties(document);
}

STDMETHODIMP CChannel::SetParameterXML(BSTR document)
{
    if (!m_id.length()) return ErrorCodeHResult(ErrorNotInitialized);

    HRESULT result = S_OK;
    const auto set = [&]
    {
        result = ErrorCodeHResult(ErrorChannelProtected);
        if (IsProtected()) return;

        result = ErrorCodeHResult(ErrorInvalidXml);  // whatever fails
        m_parameters = ValidateChannelParameters(document, false);
        StoreChannelProperties(m_parameters);
        result = S_OK;
    };
    Run("CChannel::SetParameterXML", set);
    return result;
}

STDMETHODIMP CChannel::GetParameterXML(BSTR* document)
{
    if (!document) return E_POINTER;
    *document = nullptr;
    if (!m_id.length()) return ErrorCodeHResult(ErrorNotInitialized);

    const auto get = [&]
    {
        RefreshParameterDocument(m_parameters);
        return GetXml(m_parameters);
    };
    return RunWithText("CChannel::GetParameterXML", document, get);
}

// ---- Parameters, for the frame application ----

STDMETHODIMP CChannel::GetChannelParameters(BSTR, BSTR protocolId, BSTR* document)
{
    const CLocation here = "CChannel::GetChannelParameters";
    const auto get = [&]
    {
        VerifyCondition(FdtCondition::FdtChannel);
        const _bstr_t text =
            m_subTopology ? m_subTopology->GetChannelParameters(m_id, protocolId) : _bstr_t();
        if (CStringUtilities::IsEqual(text, L"UNSUPPORTED", true)) return _bstr_t();
        return text.length() ? text : DescribeFor(here, protocolId);
    };
    return RunWithText(here, document, get);
}

_bstr_t CChannel::DescribeFor(const CLocation& here, const _bstr_t& protocolId)
{
    if (IsProtocolSupported(protocolId))
    {
        _bstr_t text;
        GetParameterXML(text.GetAddress());
        return text;
    }

    const IXMLDOMDocument2Ptr basic = LoadBasicParameterTemplate();
    RefreshParameterDocument(basic);
    LogWarning(here, L"Protocol is not supported. Did you forget to call AddSupportedProtocol()?",
               protocolId);
    return GetXml(basic);
}

STDMETHODIMP CChannel::SetChannelParameters(BSTR, BSTR protocolId, BSTR document, VARIANT_BOOL* accepted)
{
    const CLocation here = "CChannel::SetChannelParameters";
    bool isLocked = false;
    const auto take = [&]
    {
        VerifyCondition(FdtCondition::FdtChannel);
        isLocked = GetOwner().GetPersistenceManager().LockDataSet();
        if (!isLocked) throw CBaseException(here, ErrorCannotLockDataSet);

        TakeParameters(here, protocolId, document);
        GetOwner().LockPublishUnlockSequence();
        *accepted = VARIANT_TRUE;
    };
    const auto set = [&]
    {
        Guard(here, take, GetLogContext());
        if (isLocked) GetOwner().GetPersistenceManager().UnlockDataSet();
        if (!*accepted)
            GetOwner().GetNotification().SignalError(
                CBaseException(here, ErrorChannelParametersRefused).GetDescription());
    };
    return RunWithFlag(here, accepted, set);
}

// Only the properties are kept, not the document. The frame application may also change those of a protected
// channel.
void CChannel::TakeParameters(const CLocation& here, const _bstr_t& protocolId, const _bstr_t& text)
{
    const IXMLDOMDocument2Ptr document = ValidateChannelParameters(text, true);
    if (!CStringUtilities::IsEqual(Read(document, IdPath), m_id, false))
        throw CBaseException("CChannel::ValidateChannelParameters", ErrorInvalidXml, text);
    if (m_subTopology && !m_subTopology->SetChannelParameters(m_id, protocolId, text))
        throw CBaseException(here, ErrorChannelParametersRefused, m_id);
    if (!IsProtocolSupported(protocolId)) throw CBaseException(here, ErrorProtocolNotSupported, protocolId);

    StoreChannelProperties(document);
}

#include "framework/foundation/XMLLoader.h"

#include <shlwapi.h>

#include <atomic>
#include <filesystem>

#include "framework/foundation/DeclaredAddress.h"
#include "framework/foundation/Guard.h"
#include "framework/foundation/Logger.h"
#include "framework/foundation/Path.h"
#include "framework/foundation/ProcessObjects.h"
#include "framework/foundation/StringUtilities.h"
#include "framework/foundation/TextFormatter.h"

using _com_util::CheckError;

namespace
{
_bstr_t DescribeParseError(IXMLDOMParseError* error)
{
    if (!error) return {};

    // What the parser does not know stays 0 or empty.
    long code = 0, line = 0, linePosition = 0, filePosition = 0;
    error->get_errorCode(&code);
    error->get_line(&line);
    error->get_linepos(&linePosition);
    error->get_filepos(&filePosition);
    _bstr_t reason, source, url;
    error->get_reason(reason.GetAddress());
    error->get_srcText(source.GetAddress());
    error->get_url(url.GetAddress());

    _bstr_t result = FormatText(L"Error #: %x\n Line #: %d\n LinePos #: %d\n Position in File #: %d",
                                {static_cast<unsigned long>(code), line, linePosition, filePosition});
    if (reason.length()) result += L"\n Reason in File #: " + reason;
    if (source.length()) result += L"\n Source Text #: " + source;
    if (url.length()) result += L"\n Document URL #: " + url;
    return result;
}

// Only a document that a schema of ours knows and refuses is invalid.
bool IsRefused(IXMLDOMParseError* error)
{
    constexpr long NoSchema = static_cast<long>(0xC00CE224);
    long code = 0;
    return error && SUCCEEDED(error->get_errorCode(&code)) && code && code != NoSchema;
}

// For a path the parser creates windows, which takes far longer than a file of ours. With the path it finds
// what the file refers to, and reports which file is damaged.
HRESULT ParseFile(IXMLDOMDocument2& document, const _bstr_t& path, bool refersToOthers, VARIANT_BOOL* loaded)
{
    IStreamPtr file;
    if (!refersToOthers &&
        SUCCEEDED(SHCreateStreamOnFileEx(path, STGM_READ | STGM_SHARE_DENY_NONE, 0, FALSE, nullptr, &file)) &&
        document.load(_variant_t(static_cast<IUnknown*>(file)), loaded) == S_OK && *loaded)
        return S_OK;
    return document.load(_variant_t(path), loaded);
}

_bstr_t DescribeValidation(const _bstr_t& where, const CBaseException& failure)
{
    return L"XML validation at -->" + where + L"<-- failed!\n" + failure.GetAdditionalText();
}
}  // namespace

IXMLDOMDocument2Ptr CreateDOMDocument()
{
    // COM looks a class up in the registry each time, which takes longer than most documents do. The factory
    // serves all threads; it and its library stay to the end of the process.
    static std::atomic<IClassFactory*> sharedFactory;
    IClassFactory* factory = sharedFactory;
    if (!factory)
    {
        if (FAILED(CoGetClassObject(__uuidof(DOMDocument30), CLSCTX_INPROC_SERVER, nullptr,
                                    __uuidof(IClassFactory), reinterpret_cast<void**>(&factory))))
            return nullptr;
        HMODULE module = nullptr;  // found by the factory's function table, which lies in it
        const wchar_t* const code = *reinterpret_cast<wchar_t**>(factory);
        GetModuleHandleExW(GET_MODULE_HANDLE_EX_FLAG_FROM_ADDRESS | GET_MODULE_HANDLE_EX_FLAG_PIN, code,
                           &module);
        sharedFactory = factory;
    }

    IXMLDOMDocument2Ptr document;
    factory->CreateInstance(nullptr, __uuidof(IXMLDOMDocument2), reinterpret_cast<void**>(&document));
    return document;
}

IXMLDOMDocument2Ptr LoadXml(const _bstr_t& text)
{
    return GetXMLLoader().LoadFromString(text, false, GetNullNamespaceManager());
}

IXMLDOMDocument2Ptr LoadFdtXml(const _bstr_t& text, bool validate)
{
    return GetXMLLoader().LoadFromString(text, validate, GetFdtCommonNamespaceManager());
}

bool CXMLLoaderImpl::IsValid(const _bstr_t& where, const _bstr_t& xml, bool validate)
{
    try
    {
        LoadFromString(xml, validate, CNullNamespaceManager());
        return true;
    }
    catch (...)
    {
        const CBaseException failure = CCurrentFailure("CXMLLoaderImpl::IsValid").exception;
        GetLogger().Log(LOG_LEVEL_WARNING, {}, "CXMLLoaderImpl::IsValid", failure.GetDescription(),
                        DescribeValidation(where, failure));
        return false;
    }
}

void CXMLLoaderImpl::Validate(const _bstr_t& where, const _bstr_t& xml, bool validate)
{
    try
    {
        LoadFromString(xml, validate, CNullNamespaceManager());
    }
    catch (...)
    {
        const CBaseException failure = CCurrentFailure("CXMLLoaderImpl::Validate").exception;
        throw CBaseException("CXMLLoaderImpl::Validate", ErrorInvalidXml, DescribeValidation(where, failure));
    }
}

IXMLDOMDocument2Ptr CXMLLoaderImpl::LoadFromFile(const _bstr_t& path, bool validate,
                                                 const INamespaceManager& namespaces)
{
    return Load("CXMLLoaderImpl::LoadFromFile", validate, namespaces,
                [&](IXMLDOMDocument2& document, VARIANT_BOOL* loaded)
                { return ParseFile(document, path, validate || m_resolveExternals, loaded); });
}

IXMLDOMDocument2Ptr CXMLLoaderImpl::LoadFromString(const _bstr_t& xml, bool validate,
                                                   const INamespaceManager& namespaces)
{
    const CLocation here = "CXMLLoaderImpl::LoadFromString";
    if (DeclaresAddress(ToView(xml)))
    {
        const CAutoLock lock(m_section);
        m_lastParseError = L"The document refers to a file or an address.";
        throw CBaseException(here, ErrorInvalidXml, m_lastParseError);
    }
    return Load(here, validate, namespaces,
                [&](IXMLDOMDocument2& document, VARIANT_BOOL* loaded)
                { return document.loadXML(xml, loaded); });
}

template <class Parse>
IXMLDOMDocument2Ptr CXMLLoaderImpl::Load(const CLocation& here, bool validate,
                                         const INamespaceManager& namespaces, Parse parse)
{
    const CAutoLock lock(m_section);
    const IXMLDOMDocument2Ptr document = PrepareDocument(validate);

    VARIANT_BOOL loaded = VARIANT_FALSE;
    IXMLDOMParseErrorPtr error;
    bool valid = parse(*document, &loaded) == S_OK && loaded;
    if (!valid)
        document->get_parseError(&error);
    else if (validate && m_schemaCache)  // not every parser validates while it loads
    {
        CheckError(document->validate(&error));
        valid = !IsRefused(error);
    }

    if (!valid)
    {
        m_lastParseError = DescribeParseError(error);
        throw CBaseException(here, ErrorInvalidXml, m_lastParseError);
    }
    namespaces.Apply(document);
    return document;
}

IXMLDOMDocument2Ptr CXMLLoaderImpl::PrepareDocument(bool validate)
{
    const IXMLDOMDocument2Ptr document = CreateDOMDocument();
    if (!document)
        throw CBaseException("CXMLLoaderImpl::CreateDOMDocument", ErrorCreateComObject,
                             L"CLSID_DOMDocument30");
    CheckError(document->put_async(VARIANT_FALSE));

    const bool hasSchemas = m_schemaCache;
    if (validate && !hasSchemas)
        GetLogger().Log(LOG_LEVEL_WARNING, {}, "CXMLLoaderImpl::LoadFromString",
                        L"XML validation not possible. Schema cache is not available yet!", {});
    CheckError(document->put_resolveExternals(validate || m_resolveExternals ? VARIANT_TRUE : VARIANT_FALSE));
    CheckError(document->put_validateOnParse(validate && hasSchemas ? VARIANT_TRUE : VARIANT_FALSE));
    if (validate && hasSchemas)
        CheckError(document->putref_schemas(_variant_t(static_cast<IDispatch*>(m_schemaCache))));
    return document;
}

_bstr_t CXMLLoaderImpl::GetLastParseError() const
{
    const CAutoLock lock(m_section);
    return m_lastParseError;
}

void CXMLLoaderImpl::Reset()
{
    const CAutoLock lock(m_section);
    m_lastParseError = L"";
    m_schemaCache = nullptr;
}

IXMLDOMSchemaCollectionPtr CXMLLoaderImpl::GetSchemaCache() const
{
    const CAutoLock lock(m_section);
    return m_schemaCache;
}

void CXMLLoaderImpl::SetSchemaCache(IXMLDOMSchemaCollection* cache)
{
    const CAutoLock lock(m_section);
    m_schemaCache = cache;
}

bool CXMLLoaderImpl::AddSchemas(const _bstr_t& directory, const std::vector<_bstr_t>& names)
{
    std::vector<_bstr_t> files;
    for (const _bstr_t& name : names) files.push_back(CombinePath(directory, name));
    return AddSchemaFiles(files);
}

bool CXMLLoaderImpl::AddSchemasFromDirectory(const _bstr_t& directory, bool recursive)
{
    std::vector<_bstr_t> files;
    CollectSchemaFiles(directory, files, recursive);
    return AddSchemaFiles(files);
}

bool CXMLLoaderImpl::AddSchemaFiles(const std::vector<_bstr_t>& files)
{
    const CAutoLock lock(m_section);
    m_lastParseError = L"";
    if (!m_schemaCache && FAILED(m_schemaCache.CreateInstance(__uuidof(XMLSchemaCache30)))) return false;

    bool added = false;
    for (const _bstr_t& file : files) added |= AddSchema(file);
    return added;
}

// A schema is known by its file name, wherever it lies.
bool CXMLLoaderImpl::AddSchema(const _bstr_t& path)
{
    bool added = false;
    const auto add = [&]
    {
        const _bstr_t name = L"x-schema:" + CStringUtilities::AfterLast(path, L"\\");
        IXMLDOMNodePtr known;
        CheckError(m_schemaCache->get(name, &known));
        if (known) return;
        CheckError(m_schemaCache->add(name, _variant_t(path)));
        added = true;
    };
    const CLocation here = "CXMLLoaderImpl::AddSchema";
    if (FAILED(Guard(here, [&] { Convert(here, add); }))) GetLogger().WriteText(path);
    return added;
}

void CXMLLoaderImpl::CollectSchemaFiles(const _bstr_t& directory, std::vector<_bstr_t>& files, bool recursive)
{
    std::error_code ignored;  // a directory that cannot be read has no schemas
    const std::filesystem::path place(static_cast<const wchar_t*>(CombinePath(directory, L"")));
    for (const auto& entry : std::filesystem::directory_iterator(place, ignored))
    {
        const _bstr_t name = entry.path().filename().c_str();
        if (CStringUtilities::StartsWith(name, L".")) continue;

        const _bstr_t path = CombinePath(directory, name);
        if (!entry.is_directory(ignored))
        {
            if (CStringUtilities::EndsWith(CStringUtilities::ToLower(name), L".xml")) files.push_back(path);
        }
        else if (recursive)
            CollectSchemaFiles(path, files, recursive);
    }
}

void CXMLLoaderImpl::CheckNamespace(IXMLDOMDocument2* document, const _bstr_t& uri)
{
    const CAutoLock lock(m_section);
    IXMLDOMSchemaCollectionPtr namespaces;
    CheckError(IXMLDOMDocument2Ptr(document)->get_namespaces(&namespaces));
    long count = 0;
    if (namespaces) CheckError(namespaces->get_length(&count));
    for (long i = 0; i < count; i++)
    {
        _bstr_t known;
        CheckError(namespaces->get_namespaceURI(i, known.GetAddress()));
        if (ToView(known) == ToView(uri)) return;
    }
    throw CBaseException("CXMLLoaderImpl::CheckNamespace", ErrorInvalidXml, uri);
}

void CXMLLoaderImpl::SetResolveExternals(bool resolve)
{
    const CAutoLock lock(m_section);
    m_resolveExternals = resolve;
}

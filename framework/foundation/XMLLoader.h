#pragma once

#include <vector>

#include "framework/foundation/AutoLock.h"
#include "framework/foundation/Location.h"
#include "framework/foundation/NamespaceManager.h"

IXMLDOMDocument2Ptr CreateDOMDocument();  // an empty one; null when there is no parser

// The short forms of the process's loader. Only the second knows the prefixes of FDT in selections.
IXMLDOMDocument2Ptr LoadXml(const _bstr_t& text);  // without validation
IXMLDOMDocument2Ptr LoadFdtXml(const _bstr_t& text, bool validate);

// Makes documents of texts and files, all with the same parser settings. A text that is no XML throws
// ErrorInvalidXml with the parser's report.
class CXMLLoader
{
public:
    virtual bool IsValid(const _bstr_t& where, const _bstr_t& xml, bool validate) = 0;  // false is logged
    virtual void Validate(const _bstr_t& where, const _bstr_t& xml, bool validate) = 0;
    virtual IXMLDOMDocument2Ptr LoadFromFile(const _bstr_t& path, bool validate,
                                             const INamespaceManager& namespaces) = 0;
    virtual IXMLDOMDocument2Ptr LoadFromString(const _bstr_t& xml, bool validate,
                                               const INamespaceManager& namespaces) = 0;
    virtual _bstr_t GetLastParseError() const = 0;
    virtual void Reset() = 0;
    virtual IXMLDOMSchemaCollectionPtr GetSchemaCache() const = 0;
    virtual void SetSchemaCache(IXMLDOMSchemaCollection* cache) = 0;
    virtual bool AddSchemas(const _bstr_t& directory, const std::vector<_bstr_t>& names) = 0;
    virtual bool AddSchemasFromDirectory(const _bstr_t& directory, bool recursive) = 0;
    virtual void CheckNamespace(IXMLDOMDocument2* document, const _bstr_t& uri) = 0;
    virtual void SetResolveExternals(bool resolve) = 0;
    virtual ~CXMLLoader() = default;
};

class CXMLLoaderImpl : public CXMLLoader
{
public:
    bool IsValid(const _bstr_t& where, const _bstr_t& xml, bool validate) override;
    void Validate(const _bstr_t& where, const _bstr_t& xml, bool validate) override;
    IXMLDOMDocument2Ptr LoadFromFile(const _bstr_t& path, bool validate,
                                     const INamespaceManager& namespaces) override;
    IXMLDOMDocument2Ptr LoadFromString(const _bstr_t& xml, bool validate,
                                       const INamespaceManager& namespaces) override;
    _bstr_t GetLastParseError() const override;
    void Reset() override;
    IXMLDOMSchemaCollectionPtr GetSchemaCache() const override;
    void SetSchemaCache(IXMLDOMSchemaCollection* cache) override;
    bool AddSchemas(const _bstr_t& directory, const std::vector<_bstr_t>& names) override;
    bool AddSchemasFromDirectory(const _bstr_t& directory, bool recursive) override;
    void CheckNamespace(IXMLDOMDocument2* document, const _bstr_t& uri) override;
    void SetResolveExternals(bool resolve) override;

private:
    template <class Parse>
    IXMLDOMDocument2Ptr Load(const CLocation& here, bool validate, const INamespaceManager& namespaces,
                             Parse parse);
    IXMLDOMDocument2Ptr PrepareDocument(bool validate);
    bool AddSchemaFiles(const std::vector<_bstr_t>& files);
    bool AddSchema(const _bstr_t& path);
    static void CollectSchemaFiles(const _bstr_t& directory, std::vector<_bstr_t>& files, bool recursive);

    _bstr_t m_lastParseError;
    IXMLDOMSchemaCollectionPtr m_schemaCache;
    mutable CCriticalSection m_section;
    bool m_resolveExternals = false;
};

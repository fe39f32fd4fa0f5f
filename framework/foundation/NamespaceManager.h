#pragma once

#include "platform/com/Com.h"

// The prefixes that selections in a document may use.
class INamespaceManager
{
public:
    virtual ~INamespaceManager() = default;
    virtual void Apply(IXMLDOMDocument2* document) const = 0;
    virtual void AddNamespace(const _bstr_t& prefix, const _bstr_t& uri) = 0;
};

class CNamespaceManager : public INamespaceManager
{
public:
    void Apply(IXMLDOMDocument2* document) const override;
    void AddNamespace(const _bstr_t& prefix, const _bstr_t& uri) override;

private:
    _bstr_t m_namespaces;
};

// The prefixes fdt, dtmInfo, appId, func and ops of the FDT documents. The set is fixed.
class CFdtCommonNamespaceManager : public CNamespaceManager
{
public:
    CFdtCommonNamespaceManager();
    void AddNamespace(const _bstr_t&, const _bstr_t&) override {}
};

class CNullNamespaceManager : public INamespaceManager
{
public:
    void Apply(IXMLDOMDocument2*) const override {}
    void AddNamespace(const _bstr_t&, const _bstr_t&) override {}
};

#pragma once

#include "platform/com/Com.h"

class IVirtualMemory;

// Takes layouts from a file of UILayoutDescription elements. One with a progId is for that user interface,
// one without is for all others.
class ILayoutBuilder
{
public:
    virtual ~ILayoutBuilder() = default;
    virtual void Load(const _bstr_t& path) = 0;                             // throws CBaseException
    virtual _bstr_t GetLayoutDescription(const _bstr_t& progId) const = 0;  // in the current language
    virtual void SetParameterStore(IVirtualMemory* store) = 0;
};

class CLayoutBuilder : public ILayoutBuilder
{
public:
    void Load(const _bstr_t& path) override;
    _bstr_t GetLayoutDescription(const _bstr_t& progId) const override;
    void SetParameterStore(IVirtualMemory*) override {}  // the file is the same for every data set

private:
    IXMLDOMDocument2Ptr m_document;
};

#pragma once

#include <functional>
#include <span>

#include "framework/foundation/Logger.h"

class IDTMStatus;

// Takes out of a finished document what the frame's FDT version does not know. Nothing here throws: failures
// are logged, and a text that cannot be filtered stays as it is.
class CXMLTagFilterBase
{
public:
    explicit CXMLTagFilterBase(const IDTMStatus& status) : m_status(status) {}
    virtual ~CXMLTagFilterBase() = default;

    virtual void FilterParameterDocument(_bstr_t& text) const = 0;
    virtual void FilterInformationDocument(_bstr_t& text) const = 0;
    virtual void FilterFunctionsDocument(_bstr_t& text) const = 0;

protected:
    // Each logs what it has done at that level.
    void RemoveXMLAttribute(IXMLDOMNode* node, const wchar_t* name, const wchar_t* documentName,
                            LogLevel level) const;
    void RemoveXMLElement(IXMLDOMNode* node, const wchar_t* documentName, LogLevel level) const;
    void ReplaceXMLElement(IXMLDOMNode* oldNode, IXMLDOMNode* newNode, const wchar_t* documentName,
                           LogLevel level) const;

    _bstr_t GetLogContext() const;

private:
    // The change gives the text of its log entry.
    void Change(const CLocation& here, LogLevel level, const std::function<_bstr_t()>& change) const;

    const IDTMStatus& m_status;
};

class CXMLTagFilterDummy : public CXMLTagFilterBase
{
public:
    using CXMLTagFilterBase::CXMLTagFilterBase;

    void FilterParameterDocument(_bstr_t&) const override {}
    void FilterInformationDocument(_bstr_t&) const override {}
    void FilterFunctionsDocument(_bstr_t&) const override {}
};

// The documents are written in FDT 1.2.1: there is nothing to take out.
class CXMLTagFilter_1_2_1 : public CXMLTagFilterDummy
{
public:
    using CXMLTagFilterDummy::CXMLTagFilterDummy;
};

struct FilterStep;

class CXMLTagFilter_1_2 : public CXMLTagFilterBase
{
public:
    using CXMLTagFilterBase::CXMLTagFilterBase;

    void FilterParameterDocument(_bstr_t& text) const override;
    void FilterInformationDocument(_bstr_t& text) const override;
    void FilterFunctionsDocument(_bstr_t& text) const override;
    void FilterDtmDeviceType(IXMLDOMNode* element) const;  // in place; null is ignored

private:
    using Steps = std::span<const FilterStep>;

    void FilterDocument(const CLocation& here, _bstr_t& text, Steps steps, const wchar_t* documentName) const;
    void Run(Steps steps, IXMLDOMNode* node, const wchar_t* documentName) const;
    void Apply(const FilterStep& step, IXMLDOMNode* node, const wchar_t* documentName) const;
};

#pragma once

#include "framework/foundation/Location.h"

enum class AuditTrailEventKind : long
{
    Function = 0,
    Variable = 1,
};

// One entry of the frame application's audit trail. It can be filled again; before that it throws
// ErrorNotInitialized.
class CAuditTrailEvent
{
public:
    void Init(AuditTrailEventKind kind);             // without texts
    void InitFunctionEvent(const _bstr_t& display);  // the DTM has done something
    void InitVariableEvent(const _bstr_t& name, const _bstr_t& from, const _bstr_t& to);
    _bstr_t GetXML() const;

private:
    IXMLDOMDocument2* GetDocument(const CLocation& here) const;

    IXMLDOMDocument2Ptr m_document;
};

#pragma once

#include "platform/com/Com.h"

enum StatusFlag : long
{
    StatusFlagNone = 0,
    StatusFlagOk = 1,
    StatusFlagWarning = 2,
    StatusFlagError = 3,
    StatusFlagInvalid = 4,
};

// Builds what the frame application prints: a tree of lists of variables. New things go into the list that
// was opened last and to the variable that was added last; before there is one: ErrorNotInitialized.
class CDocumentation
{
public:
    CDocumentation() = default;
    CDocumentation(const CDocumentation&) = delete;
    CDocumentation& operator=(const CDocumentation&) = delete;

    void InitDocument(const _bstr_t& title, const _bstr_t& name, const _bstr_t& vendor,
                      const _bstr_t& version, const _bstr_t& date, const _bstr_t& listName);

    void PushVariableList(const _bstr_t& name);  // stands before the variables of the enclosing list
    void PopVariableList();                      // the root list stays open
    void AddDocumentVariable(const _bstr_t& name, const _bstr_t& display, StatusFlag statusFlag);
    void AddUnit(const _bstr_t& unit);                          // an empty one is left out
    void AddRange(const _bstr_t& lower, const _bstr_t& upper);  // one without any limit is left out

    _bstr_t GetXML() const;  // not validated; empty before InitDocument
    IXMLDOMDocument2Ptr GetDocument() const { return m_document; }

private:
    IXMLDOMDocument2Ptr m_document;
    IXMLDOMNodePtr m_list;
    IXMLDOMNodePtr m_variable;
};

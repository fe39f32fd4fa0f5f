#pragma once

#include "framework/dtm/BusInformation.h"

// What the HART and the Profibus form share: one element, whose last attributes say who may read and write
// the address.
class CChildBusInformation : public CBusInformation
{
protected:
    void ReadAccess(IXMLDOMNode* element);
    void ClearAccess() { m_readAccess = m_writeAccess = L""; }

    _bstr_t Complete(const _bstr_t& beginOfElement) const;  // to the text of WriteBusInformation
    IXMLDOMNodePtr MakeNode() const;                        // of that text

private:
    _bstr_t m_readAccess;
    _bstr_t m_writeAccess;
};

#pragma once

#include "framework/dtm/ChildBusInformation.h"

// Where a HART child sits on its bus. A text without a SlaveAddress element leaves it empty.
class CSlaveAddressInfo : public CChildBusInformation
{
public:
    void Parse(const _bstr_t& text) override;
    _bstr_t WriteBusInformation() const override;
    bool IsEqual(const CBusInformation& other) const override;  // by the address as it is written
    std::unique_ptr<CBusInformation> Clone() const override;
    IXMLDOMNodePtr GetClonedNode() const override;

private:
    void Clear();

    _bstr_t m_slaveAddress;
};

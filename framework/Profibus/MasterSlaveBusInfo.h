#pragma once

#include "framework/dtm/ChildBusInformation.h"

// Where a Profibus child sits on its bus. A text without bus information leaves it empty, one with that of
// another bus is refused.
class CMasterSlaveBusInfo : public CChildBusInformation
{
public:
    void Parse(const _bstr_t& text) override;
    _bstr_t WriteBusInformation() const override;
    bool IsEqual(const CBusInformation& other) const override;  // never without an address that fits the bus
    std::unique_ptr<CBusInformation> Clone() const override;
    IXMLDOMNodePtr GetClonedNode() const override;

    BYTE GetBusAddress() const;  // throws when there is none, or one that does not fit

private:
    void Clear();

    _bstr_t m_busAddress;
    _bstr_t m_configurationPart;  // of the bus master
};

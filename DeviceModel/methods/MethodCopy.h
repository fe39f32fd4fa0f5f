#pragma once

#include <map>

#include "DeviceModel/parameters/VirtualMemory.h"

class CMethodEnvironment;

// A method's own copy of a data set, without the edits that are open there. Values pass between the two as
// octets, so nothing is rounded or refused on the way. Only the method's thread uses it.
class CMethodCopy : public CVirtualMemory
{
public:
    // The user interface hears of changes in the copy.
    CMethodCopy(const CMethodEnvironment& environment, CVirtualMemory& source, const _bstr_t& userInterface);

    CVirtualMemory& GetSource() const { return m_source; }

    void TakeValue(ParameterID id);        // the source's committed value, not an edit that is open there
    void MarkAsExchanged(ParameterID id);  // the source has it too: it is no change any more

    // What the method has changed, and the source does not have yet; by id.
    std::vector<ParameterID> GetChangedParameterIds() const;

private:
    bool IsChanged(ParameterID id) const;

    CVirtualMemory& m_source;
    CBinaryBuffer m_startImage;
    std::map<ParameterID, std::vector<BYTE>> m_exchanged;  // taken or sent since the start
};

#pragma once

#include <map>
#include <vector>

#include "DeviceModel/parameters/ParameterTypes.h"

class CCommandSelector;
class IVirtualMemory;

// To the end of its scope a data set is without the edits that the user has not applied yet: it shows the
// values of the device, and no read overwrites an edit. Then they are open again, over what has been read.
class CEditsSetAside
{
public:
    using Edits = std::map<ParameterID, std::vector<BYTE>>;  // their octets

    // "edits" holds them meanwhile, under the lock of the data set. What is taken out there is discarded.
    //
    // An apply leaves in place what it was ordered to write. It keeps the lock to the end, so no view has to
    // be told of the others.
    CEditsSetAside(IVirtualMemory& dataSet, const CCommandSelector& commands, Edits& edits,
                   const Edits* ordered = nullptr);
    CEditsSetAside(const CEditsSetAside&) = delete;
    CEditsSetAside& operator=(const CEditsSetAside&) = delete;
    ~CEditsSetAside();

private:
    void PutBack();

    IVirtualMemory& m_dataSet;
    Edits& m_edits;
    const bool m_isSeen;
};

#pragma once

#include <vector>

#include "DeviceModel/parameters/ParameterTypes.h"

class CCommandSelector;
class IVirtualMemory;

// To the end of its scope a data set is without the edits that the user has not applied yet: it shows the
// values of the device, and no read overwrites an edit. Then they are open again, over what has been read,
// unless the user interface has discarded its edits meanwhile.
class CEditsSetAside
{
public:
    // "discards" counts those discards, under the lock of the data set.
    CEditsSetAside(IVirtualMemory& dataSet, const CCommandSelector& commands, const unsigned& discards);
    CEditsSetAside(const CEditsSetAside&) = delete;
    CEditsSetAside& operator=(const CEditsSetAside&) = delete;
    ~CEditsSetAside();

private:
    struct Edit
    {
        ParameterID id;
        std::vector<BYTE> octets;
    };

    void PutBack();

    IVirtualMemory& m_dataSet;
    const unsigned& m_discards;
    unsigned m_earlierDiscards = 0;
    std::vector<Edit> m_edits;
};

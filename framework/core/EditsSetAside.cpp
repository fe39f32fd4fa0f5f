/*
 * Takes open edits out of a data set for the life of an object and lays them over whatever values
 * the data set has at the end. The constructor saves and reverts them, and the destructor has
 * PutBack enter them again. Both finish all values in a first loop and run updaters or
 * notifications in a second, so nothing that depends on several parameters meets a mixture of both
 * states.
 */
#include "framework/core/EditsSetAside.h"

#include <utility>

#include "DeviceModel/commands/CommandSelector.h"
#include "DeviceModel/parameters/PrimitiveParameter.h"
#include "DeviceModel/parameters/VirtualMemory.h"
#include "framework/foundation/Guard.h"
#include "framework/foundation/UINotificationId.h"

CEditsSetAside::CEditsSetAside(IVirtualMemory& dataSet, const CCommandSelector& commands, Edits& edits,
                               const Edits* ordered)
    : m_dataSet(dataSet), m_edits(edits), m_isSeen(!ordered)
{
    const CAutoLock lock(*dataSet.GetLock());
    for (const ParameterID id : dataSet.GetModifiedParameterIds())
    {
        if (!commands.HasWriteCommand(id)) continue;  // the DTM itself has worked it out
        if (ordered && ordered->contains(id)) continue;
        CValueWrapper& value = *dataSet.GetPrimitiveParameter(id)->GetValueWrapper();
        m_edits[id] = value.TakeSnapshot().current;
        value.RevertValue();
    }
    for (const auto& [id, octets] : m_edits) dataSet.GetPrimitiveParameter(id)->RunUpdaters();
}

CEditsSetAside::~CEditsSetAside()
{
    Guard("CEditsSetAside::~CEditsSetAside", [this] { PutBack(); });
}

void CEditsSetAside::PutBack()
{
    const CAutoLock lock(*m_dataSet.GetLock());
    // The shared map is emptied under the lock, so nobody finds an edit there that is already open
    // again.
    const Edits edits = std::exchange(m_edits, {});
    for (const auto& [id, octets] : edits)
    {
        CValueWrapper& value = *m_dataSet.GetPrimitiveParameter(id)->GetValueWrapper();
        if (value.IsUnchanged())  // else the user has edited it again
            value.Restore({.committed = value.TakeSnapshot().committed, .current = octets});
    }
    for (const auto& [id, octets] : edits)
    {
        if (!m_isSeen)
        {
            m_dataSet.GetPrimitiveParameter(id)->RunUpdaters();
            continue;
        }
        m_dataSet.NotifyValueChanged(id);
        m_dataSet.Notify(UINotifyValueChanged, id);
    }
}

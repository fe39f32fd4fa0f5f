#include "framework/core/EditsSetAside.h"

#include "DeviceModel/commands/CommandSelector.h"
#include "DeviceModel/parameters/PrimitiveParameter.h"
#include "DeviceModel/parameters/VirtualMemory.h"
#include "framework/foundation/Guard.h"
#include "framework/foundation/UINotificationId.h"

CEditsSetAside::CEditsSetAside(IVirtualMemory& dataSet, const CCommandSelector& commands,
                               const unsigned& discards)
    : m_dataSet(dataSet), m_discards(discards)
{
    const CAutoLock lock(*dataSet.GetLock());
    m_earlierDiscards = discards;
    for (const ParameterID id : dataSet.GetModifiedParameterIds())
    {
        if (!commands.HasWriteCommand(id)) continue;  // the DTM itself has worked it out
        CValueWrapper& value = *dataSet.GetPrimitiveParameter(id)->GetValueWrapper();
        m_edits.push_back({id, value.TakeSnapshot().current});
        value.RevertValue();
    }
    for (const Edit& edit : m_edits) dataSet.GetPrimitiveParameter(edit.id)->RunUpdaters();
}

CEditsSetAside::~CEditsSetAside()
{
    Guard("CEditsSetAside::~CEditsSetAside", [this] { PutBack(); });
}

void CEditsSetAside::PutBack()
{
    const CAutoLock lock(*m_dataSet.GetLock());
    if (m_discards != m_earlierDiscards) return;

    for (const Edit& edit : m_edits)
    {
        CValueWrapper& value = *m_dataSet.GetPrimitiveParameter(edit.id)->GetValueWrapper();
        if (value.IsUnchanged())  // else the user has edited it again
            value.Restore({.committed = value.TakeSnapshot().committed, .current = edit.octets});
    }
    for (const Edit& edit : m_edits)
    {
        m_dataSet.NotifyValueChanged(edit.id);
        m_dataSet.Notify(UINotifyValueChanged, edit.id);
    }
}

/*
 * Turns a schedule document into a map of blocks, one entry per block index.
 */
#include "online_ui/views/BlockScheduleHelper.h"

#include "framework/foundation/Conversions.h"
#include "framework/foundation/XMLLoader.h"
#include "online_ui/common/XmlFunctions.h"

void CBlockScheduleHelper::Parse(const _bstr_t& document)
{
    // Cleared first, so a document that cannot be read leaves nothing stale behind.
    m_schedules.clear();
    for (const IXMLDOMNodePtr& block : SelectNodes(LoadXml(document), L".//BlockSchedule"))
    {
        // A missing attribute reads as 0.
        const WORD profile = CConversions::to_ushort(ReadAttribute(block, L"blockProfile", L"0"), 10);
        const WORD index = CConversions::to_ushort(ReadAttribute(block, L"blockIndex", L"0"), 10);
        const bool isScheduled = CConversions::to_bool(ReadAttribute(block, L"IsScheduled", L"0"));
        // For a repeated index the later entry wins.
        m_schedules.insert_or_assign(index, OnlineUI::CBlockSchedule(profile, index, isScheduled));
    }
}

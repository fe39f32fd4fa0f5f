/*
 * Keeps a set of parameter ids whose values are on their way or were marked current, so that a
 * command that carries several parameters need not run once for each. IsReadNeeded fills the set
 * from the items of the read command, the Forget methods take ids out again, and one lock guards
 * it.
 */
#include "DeviceModel/commands/CommunicationOptimizer.h"

#include "DeviceModel/commands/CommandAssembler.h"
#include "DeviceModel/commands/CommandSelector.h"
#include "DeviceModel/parameters/Parameters.h"
#include "DeviceModel/parameters/PrimitiveParameter.h"
#include "framework/foundation/Guard.h"

void CCommunicationOptimizer::ForgetParameter(ParameterID id)
{
    const CAutoLock lock(m_section);
    m_listed.erase(id);
}

void CCommunicationOptimizer::MarkParameterCurrent(ParameterID id)
{
    const auto mark = [&]
    {
        // Looked up in the online data set, whatever the current one is. An unknown id, or a
        // parameter that is not primitive, is not listed.
        const CParameterBase* const parameter = m_parameters.Get(OnlineDataSet)->GetParameterUnchecked(id);
        if (!parameter || parameter->GetParameterKind() != EPrimitive) return;
        const CAutoLock lock(m_section);
        m_listed.insert(id);
    };
    Guard("CCommunicationOptimizer::MarkParameterCurrent", mark);
}

bool CCommunicationOptimizer::IsReadNeeded(ParameterID id)
{
    if (m_selector.IsDerived(id)) return true;

    const auto isNeeded = [&]
    {
        const CFFCommand* const command = GetReadCommand(id);
        if (!command) return false;
        // A read into another data set says nothing about the online one.
        if (m_parameters.GetCurrentId() != OnlineDataSet) return true;

        const CAutoLock lock(m_section);
        bool needed = false;
        for (const CTransactionItem& item : command->GetItems())
        {
            if (item.kind == CTransactionItem::Constant) continue;
            const ParameterID carried = GetCarriedId(item);
            // No stop at the first hit, as each id must be listed. With 7 and 8 in one command,
            // asking for 7 lists both and gives true; asking for 8 then gives false, until one of
            // them is forgotten. An item without an id makes the read needed every time.
            needed |= !carried || m_listed.insert(carried).second;
        }
        return needed;
    };
    return GuardResult("CCommunicationOptimizer::IsReadNeeded", false, isNeeded);
}

void CCommunicationOptimizer::ForgetAll()
{
    const CAutoLock lock(m_section);
    m_listed.clear();
}

void CCommunicationOptimizer::ForgetCommandParameters(ParameterID id)
{
    const auto forget = [&]
    {
        const CFFCommand* const command = GetReadCommand(id);
        if (!command) return;

        const CAutoLock lock(m_section);
        // An item without a parameter yields 0, and erasing an id that is not listed does nothing.
        for (const CTransactionItem& item : command->GetItems()) m_listed.erase(GetCarriedId(item));
    };
    Guard("CCommunicationOptimizer::ForgetCommandParameters", forget);
}

bool CCommunicationOptimizer::IsListed(ParameterID id) const
{
    const CAutoLock lock(m_section);
    return m_listed.contains(id);
}

const CFFCommand* CCommunicationOptimizer::GetReadCommand(ParameterID id) const
{
    if (!m_selector.HasReadCommand(id)) return nullptr;  // pages also show what the DTM works out itself
    return m_assembler.GetCommand(
        m_selector.GetCommandIdentifierForParameter(id, CommandAccess::Read).commandId);
}

ParameterID CCommunicationOptimizer::GetCarriedId(const CTransactionItem& item) const
{
    if (item.kind == CTransactionItem::Parameter) return item.parameterId;
    const CPrimitiveParameter* const parameter = FindParameter(*m_parameters.GetCurrent(), item);
    return parameter ? parameter->GetId() : 0;
}

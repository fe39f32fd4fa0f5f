/*
 * Turns a constant table into parameters of the store, in two passes. The first creates a
 * parameter for each row and gives it its updater, if it has one; the second ties values to their
 * units and needs both to exist already.
 */
#include "DtmSpecific/blocks/BlockTable.h"

#include "DeviceModel/parameters/ParameterFactory.h"
#include "DeviceModel/parameters/PrimitiveParameter.h"
#include "DeviceModel/parameters/Updater.h"
#include "DeviceModel/parameters/VirtualMemory.h"
#include "DtmSpecific/relations/Relations.h"
#include "framework/foundation/Guard.h"

using namespace BlockTables;

void CTableInitializer::Run(const BlockTable& table, const CLocation& here)
{
    const auto create = [&]
    { CreateParameters(table); };
    Guard(here, [&]
          { Convert(here, create); });  // the log names the table as well as the place that failed
}

void CTableInitializer::CreateParameters(const BlockTable& table)
{
    CParameterFactory factory(m_store, m_commonServices);
    for (const BlockParameter& row : table.parameters)
    {
        // Ids in the table are relative: 0x135000 in a block at 0x02000000 becomes 0x02135000.
        const ParameterID id = table.firstId + row.id;
        CPrimitiveParameter* parameter = factory.CreateParameter(id, &row.data);
        if (auto relation = CreateRelation(id, m_store, m_operations)) parameter->AddUpdater(std::move(relation));
    }
    for (const UnitRelation& relation : table.units)
    {
        CPrimitiveParameter* value = m_store->GetPrimitiveParameter(table.firstId + relation.value);
        CPrimitiveParameter* unit = m_store->GetPrimitiveParameter(table.firstId + relation.unit);
        value->SetUnitRelation(unit);
        // The link goes from the unit to the value, so that a change of the unit can reach the
        // value.
        if (table.unitChangesValue && value->HasUnitRelation()) unit->AddRelatedParameter(value);
    }
}

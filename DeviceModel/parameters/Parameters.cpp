/*
 * Keeps the data sets by id and decides which is current. The innermost scope of the calling
 * thread for this registry comes first; without one, the selection shared by the threads counts. A
 * selection within a scope changes that scope alone and ends with it. The stores are not owned and
 * must outlive their use here.
 */
#include "DeviceModel/parameters/Parameters.h"

#include <algorithm>
#include <stdexcept>

#include "framework/foundation/LanguageSupport.h"

namespace
{
thread_local CScopedDataSet* g_innermostScope = nullptr;

[[noreturn]] void ThrowUnknown()
{
    throw std::runtime_error(static_cast<const char*>(GetLanguageText(L"UNKNOWN_VIRTUAL_MEMORY")));
}
}  // namespace

// An unknown id throws before the chain is touched, so a failed scope leaves the former one in
// place.
CScopedDataSet::CScopedDataSet(const IParameters& registry, DataSetId id)
    : m_registry(registry), m_store(registry.Get(id)), m_outer(g_innermostScope)
{
    g_innermostScope = this;
}

// Scopes must end in the reverse order of their creation and on their own thread, or the chain
// would point to a dead one.
CScopedDataSet::~CScopedDataSet()
{
    g_innermostScope = m_outer;
}

CScopedDataSet* CScopedDataSet::Find(const IParameters& registry)
{
    // Scopes of other registries can lie in between and are skipped.
    CScopedDataSet* scope = g_innermostScope;
    while (scope && &scope->m_registry != &registry) scope = scope->m_outer;
    return scope;
}

bool CParameters::Register(IVirtualMemory* store, DataSetId id)
{
    // A taken id keeps its store, and the refused one gets neither host nor id.
    if (!m_dataSets.emplace(id, store).second) return false;
    store->SetHost(this);
    store->SetDataSetId(id);
    return true;
}

void CParameters::Select(DataSetId id)
{
    SetCurrent(Get(id));
}

void CParameters::SelectByName(const IVirtualMemory* store)
{
    SetCurrent(FindByName(*store).second);
}

IVirtualMemory* CParameters::Get(DataSetId id) const
{
    const auto found = m_dataSets.find(id);
    if (found == m_dataSets.end()) ThrowUnknown();
    return found->second;
}

IVirtualMemory* CParameters::GetCurrent() const
{
    const CScopedDataSet* const scope = CScopedDataSet::Find(*this);
    return scope ? scope->m_store : m_current.load();
}

DataSetId CParameters::GetCurrentId() const
{
    return FindByName(Current()).first;
}

bool CParameters::WasDataSetModified(DataSetId id) const
{
    const CAutoLock lock(m_section);
    const IParameterBufferAdministration* const administration = Get(id)->GetBufferAdministration();
    return administration && administration->WasModified();
}

IVirtualMemory& CParameters::Current() const
{
    IVirtualMemory* const store = GetCurrent();
    if (!store) ThrowUnknown();
    return *store;
}

void CParameters::SetCurrent(IVirtualMemory* store)
{
    if (CScopedDataSet* const scope = CScopedDataSet::Find(*this))
        scope->m_store = store;
    else
        m_current = store;
}

// Compares names, not addresses, so another store object with the same name matches too. Among
// equal names the lowest id wins, as the map is sorted.
const std::pair<const DataSetId, IVirtualMemory*>& CParameters::FindByName(const IVirtualMemory& store) const
{
    const auto found = std::ranges::find_if(m_dataSets, [&store](const auto& dataSet)
                                            { return dataSet.second->GetName() == store.GetName(); });
    if (found == m_dataSets.end()) ThrowUnknown();
    return *found;
}

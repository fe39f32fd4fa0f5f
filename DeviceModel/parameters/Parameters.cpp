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

CScopedDataSet::CScopedDataSet(const IParameters& registry, DataSetId id)
    : m_registry(registry), m_store(registry.Get(id)), m_outer(g_innermostScope)
{
    g_innermostScope = this;
}

CScopedDataSet::~CScopedDataSet()
{
    g_innermostScope = m_outer;
}

CScopedDataSet* CScopedDataSet::Find(const IParameters& registry)
{
    CScopedDataSet* scope = g_innermostScope;
    while (scope && &scope->m_registry != &registry) scope = scope->m_outer;
    return scope;
}

bool CParameters::Register(IVirtualMemory* store, DataSetId id)
{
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

void CParameters::AddParameter(std::unique_ptr<CParameterBase> parameter)
{
    Current().AddParameter(std::move(parameter));
}
size_t CParameters::GetCount() const
{
    return Current().GetCount();
}
CParameterBase* CParameters::GetParameterUnchecked(ParameterID id) const
{
    return Current().GetParameterUnchecked(id);
}
CParameterBase* CParameters::GetParameter(ParameterID id) const
{
    return Current().GetParameter(id);
}
CPrimitiveParameter* CParameters::GetPrimitiveParameter(ParameterID id) const
{
    return Current().GetPrimitiveParameter(id);
}
CPrimitiveParameter* CParameters::GetNumericParameter(ParameterID id) const
{
    return Current().GetNumericParameter(id);
}
std::vector<ParameterID> CParameters::GetParameterIds() const
{
    return Current().GetParameterIds();
}
std::vector<ParameterID> CParameters::GetReadableParameterIds() const
{
    return Current().GetReadableParameterIds();
}
std::vector<ParameterID> CParameters::GetModifiedParameterIds() const
{
    return Current().GetModifiedParameterIds();
}
std::vector<ParameterID> CParameters::GetDifferingParameterIds(const IVirtualMemory& other) const
{
    return Current().GetDifferingParameterIds(other);
}
std::vector<ParameterID> CParameters::GetParameterIdsWithUpdaters() const
{
    return Current().GetParameterIdsWithUpdaters();
}
void CParameters::SetImage(CBinaryBuffer* image)
{
    Current().SetImage(image);
}
CBinaryBuffer* CParameters::GetImage(ImageKind kind) const
{
    return Current().GetImage(kind);
}
IParameterBufferAdministration* CParameters::GetBufferAdministration()
{
    return Current().GetBufferAdministration();
}
void CParameters::WriteValue(ParameterID id, std::span<const BYTE> octets)
{
    Current().WriteValue(id, octets);
}
void CParameters::NotifyValueChanged(ParameterID id)
{
    Current().NotifyValueChanged(id);
}
void CParameters::RunAllUpdaters(void* context)
{
    Current().RunAllUpdaters(context);
}
void CParameters::EvaluateAllRelations()
{
    Current().EvaluateAllRelations();
}
void CParameters::SetNotificationSink(INotificationSink* sink)
{
    Current().SetNotificationSink(sink);
}
INotificationSink* CParameters::GetNotificationSink() const
{
    return Current().GetNotificationSink();
}
void CParameters::SetNotificationFilter(INotificationFilter* filter)
{
    Current().SetNotificationFilter(filter);
}
void CParameters::AddSubscriber(const _bstr_t& name)
{
    Current().AddSubscriber(name);
}
std::vector<_bstr_t> CParameters::GetSubscribers() const
{
    return Current().GetSubscribers();
}
void CParameters::Notify(long code, ParameterID id)
{
    Current().Notify(code, id);
}
void CParameters::NotifyByText(long code, const _bstr_t& text)
{
    Current().NotifyByText(code, text);
}
_bstr_t CParameters::GetName() const
{
    return Current().GetName();
}
bool CParameters::IsOnline() const
{
    return Current().IsOnline();
}
void CParameters::SetDataSetId(DataSetId id)
{
    Current().SetDataSetId(id);
}
DataSetId CParameters::GetDataSetId() const
{
    return Current().GetDataSetId();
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

const std::pair<const DataSetId, IVirtualMemory*>& CParameters::FindByName(const IVirtualMemory& store) const
{
    const auto found = std::ranges::find_if(m_dataSets, [&store](const auto& dataSet)
                                            { return dataSet.second->GetName() == store.GetName(); });
    if (found == m_dataSets.end()) ThrowUnknown();
    return *found;
}

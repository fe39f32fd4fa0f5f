#pragma once

#include <atomic>
#include <map>

#include "DeviceModel/parameters/VirtualMemory.h"
#include "framework/foundation/AutoLock.h"

// The data sets of a device model. One of them is current.
class IParameters
{
public:
    virtual ~IParameters() = default;
    virtual bool Register(IVirtualMemory* store, DataSetId id) = 0;  // false when the id is taken
    virtual void Select(DataSetId id) = 0;  // within a CScopedDataSet for its thread only
    virtual void SelectByName(const IVirtualMemory* store) = 0;  // the data set with the name of this one
    virtual IVirtualMemory* Get(DataSetId id) const = 0;         // an unknown data set throws
    virtual IVirtualMemory* GetCurrent() const = 0;              // null before the first selection
    virtual DataSetId GetCurrentId() const = 0;
    virtual CCriticalSection* GetLock() const = 0;  // for work on data sets that other threads use as well
};

// Makes a data set the current one for the calling thread alone, to the end of its scope.
class CScopedDataSet
{
public:
    CScopedDataSet(const IParameters& registry, DataSetId id);
    CScopedDataSet(const CScopedDataSet&) = delete;
    CScopedDataSet& operator=(const CScopedDataSet&) = delete;
    ~CScopedDataSet();

private:
    friend class CParameters;
    static CScopedDataSet* Find(const IParameters& registry);  // the innermost of this thread, or null

    const IParameters& m_registry;
    IVirtualMemory* m_store;
    CScopedDataSet* const m_outer;
};

// The registry is also a store: everything that it is asked as one goes to the current data set.
class CParameters : public IParameters, public IVirtualMemory
{
public:
    bool Register(IVirtualMemory* store, DataSetId id) override;
    void Select(DataSetId id) override;
    void SelectByName(const IVirtualMemory* store) override;
    IVirtualMemory* Get(DataSetId id) const override;
    IVirtualMemory* GetCurrent() const override;
    DataSetId GetCurrentId() const override;
    CCriticalSection* GetLock() const override { return &m_section; }
    bool WasDataSetModified(DataSetId id) const;

    void AddParameter(std::unique_ptr<CParameterBase> parameter) override
    {
        Current().AddParameter(std::move(parameter));
    }
    size_t GetCount() const override { return Current().GetCount(); }
    CParameterBase* GetParameterUnchecked(ParameterID id) const override
    {
        return Current().GetParameterUnchecked(id);
    }
    CParameterBase* GetParameter(ParameterID id) const override { return Current().GetParameter(id); }
    CPrimitiveParameter* GetPrimitiveParameter(ParameterID id) const override
    {
        return Current().GetPrimitiveParameter(id);
    }
    CPrimitiveParameter* GetNumericParameter(ParameterID id) const override
    {
        return Current().GetNumericParameter(id);
    }
    std::vector<ParameterID> GetParameterIds() const override { return Current().GetParameterIds(); }
    std::vector<ParameterID> GetReadableParameterIds() const override
    {
        return Current().GetReadableParameterIds();
    }
    std::vector<ParameterID> GetModifiedParameterIds() const override
    {
        return Current().GetModifiedParameterIds();
    }
    std::vector<ParameterID> GetDifferingParameterIds(const IVirtualMemory& other) const override
    {
        return Current().GetDifferingParameterIds(other);
    }
    std::vector<ParameterID> GetParameterIdsWithUpdaters() const override
    {
        return Current().GetParameterIdsWithUpdaters();
    }
    void SetImage(CBinaryBuffer* image) override { Current().SetImage(image); }
    CBinaryBuffer* GetImage(ImageKind kind) const override { return Current().GetImage(kind); }
    IParameterBufferAdministration* GetBufferAdministration() override
    {
        return Current().GetBufferAdministration();
    }
    void WriteValue(ParameterID id, std::span<const BYTE> octets) override
    {
        Current().WriteValue(id, octets);
    }
    void NotifyValueChanged(ParameterID id) override { Current().NotifyValueChanged(id); }
    void RunAllUpdaters(void* context) override { Current().RunAllUpdaters(context); }
    void EvaluateAllRelations() override { Current().EvaluateAllRelations(); }
    void SetNotificationSink(INotificationSink* sink) override { Current().SetNotificationSink(sink); }
    INotificationSink* GetNotificationSink() const override { return Current().GetNotificationSink(); }
    void SetNotificationFilter(INotificationFilter* filter) override
    {
        Current().SetNotificationFilter(filter);
    }
    void AddSubscriber(const _bstr_t& name) override { Current().AddSubscriber(name); }
    std::vector<_bstr_t> GetSubscribers() const override { return Current().GetSubscribers(); }
    void Notify(long code, ParameterID id) override { Current().Notify(code, id); }
    void NotifyByText(long code, const _bstr_t& text) override { Current().NotifyByText(code, text); }
    _bstr_t GetName() const override { return Current().GetName(); }
    bool IsOnline() const override { return Current().IsOnline(); }
    void SetHost(IParameters*) override {}
    void SetDataSetId(DataSetId id) override { Current().SetDataSetId(id); }
    DataSetId GetDataSetId() const override { return Current().GetDataSetId(); }

private:
    IVirtualMemory& Current() const;  // throws while none is selected
    void SetCurrent(IVirtualMemory* store);
    const std::pair<const DataSetId, IVirtualMemory*>& FindByName(const IVirtualMemory& store) const;

    std::map<DataSetId, IVirtualMemory*> m_dataSets;
    std::atomic<IVirtualMemory*> m_current = nullptr;
    mutable CCriticalSection m_section;
};

#pragma once

#include <atomic>
#include <memory>
#include <span>
#include <vector>

#include "DeviceModel/parameters/BinaryBuffer.h"
#include "DeviceModel/parameters/ParameterBase.h"
#include "DeviceModel/parameters/ValueWrapper.h"
#include "framework/foundation/AutoLock.h"

class CPrimitiveParameter;
class ICommonServices;
class INotificationSink;
class IParameters;

// Sees each value that arrives from the device before the store takes it, under the store's lock.
class IValueFilter
{
public:
    virtual ~IValueFilter() = default;
    // False: the filter has dealt with the octets, and the store leaves its images alone.
    virtual bool Accept(CPrimitiveParameter& parameter, std::span<const BYTE> octets) = 0;
};

// Edits are collected in a working copy of the image and then applied or dropped as a whole.
class IParameterBufferAdministration
{
public:
    virtual ~IParameterBufferAdministration() = default;
    virtual void BeginWorkingCopy() = 0;
    virtual bool RevertWorkingCopy() = 0;  // both: whether there were edits
    virtual bool CommitWorkingCopy() = 0;
    virtual bool IsWorkingCopyModified() const = 0;
    virtual void CopyImageTo(CBinaryBuffer& buffer) const = 0;    // of the current image
    virtual void CopyImageFrom(const CBinaryBuffer& buffer) = 0;  // exactly as long as the buffer
    virtual bool WasModified() const = 0;  // the main image has got a value of the user's since the reset
    virtual void SetModified() = 0;        // by whoever commits without CommitWorkingCopy
    virtual void ResetModified() = 0;
    // Without a filter, a value that has changed in the device replaces an edit.
    virtual void SetValueFilter(IValueFilter* filter) = 0;
};

// Decides which notifications a user interface gets.
class INotificationFilter
{
public:
    virtual ~INotificationFilter() = default;
    virtual bool Accept(ParameterID id, const _bstr_t& subscriber) = 0;
};

// One data set: parameters, the image that holds their values, and the user interfaces that hear of changes.
class IVirtualMemory
{
public:
    virtual ~IVirtualMemory() = default;

    // The store keeps every parameter to its own end. Of two with the same id, the later one answers to it.
    virtual void AddParameter(std::unique_ptr<CParameterBase> parameter) = 0;
    virtual size_t GetCount() const = 0;

    // An unknown id gives null; GetParameter also logs it.
    bool HasParameter(ParameterID id) const { return GetParameterUnchecked(id) != nullptr; }
    virtual CParameterBase* GetParameterUnchecked(ParameterID id) const = 0;
    virtual CParameterBase* GetParameter(ParameterID id) const = 0;
    // These never give null: an unknown id or a parameter of another kind is logged and throws. Enumerations
    // are numeric.
    virtual CPrimitiveParameter* GetPrimitiveParameter(ParameterID id) const = 0;
    virtual CPrimitiveParameter* GetNumericParameter(ParameterID id) const = 0;
    CPrimitiveParameter* GetPrimitiveParameterChecked(ParameterID id) const
    {
        return GetPrimitiveParameter(id);
    }
    CPrimitiveParameter* GetNumericParameterChecked(ParameterID id) const { return GetNumericParameter(id); }

    virtual std::vector<ParameterID> GetParameterIds() const = 0;          // in the order of creation
    virtual std::vector<ParameterID> GetReadableParameterIds() const = 0;  // these by id
    virtual std::vector<ParameterID> GetModifiedParameterIds() const = 0;
    virtual std::vector<ParameterID> GetDifferingParameterIds(const IVirtualMemory& other) const = 0;
    virtual std::vector<ParameterID> GetParameterIdsWithUpdaters() const = 0;  // the largest user word first

    virtual void SetImage(CBinaryBuffer* image) = 0;  // stays its caller's
    virtual CBinaryBuffer* GetImage(ImageKind kind) const = 0;
    virtual IParameterBufferAdministration* GetBufferAdministration() = 0;

    virtual void WriteValue(ParameterID id, std::span<const BYTE> octets) = 0;  // a value from the device
    virtual void NotifyValueChanged(ParameterID id) = 0;  // runs the relations of a value that was set here
    virtual void RunAllUpdaters(void* context) = 0;
    virtual void EvaluateAllRelations() = 0;

    virtual void SetNotificationSink(INotificationSink* sink) = 0;
    virtual INotificationSink* GetNotificationSink() const = 0;
    virtual void SetNotificationFilter(INotificationFilter* filter) = 0;
    virtual void AddSubscriber(const _bstr_t& name) = 0;
    virtual std::vector<_bstr_t> GetSubscribers() const = 0;
    virtual void Notify(long code, ParameterID id) = 0;
    virtual void NotifyByText(long code, const _bstr_t& text) = 0;

    virtual _bstr_t GetName() const = 0;
    virtual bool IsOnline() const = 0;  // mirrors the device
    virtual void SetHost(IParameters* host) = 0;
    virtual CCriticalSection* GetLock() const = 0;  // the host's, or its own without one
    virtual void SetDataSetId(DataSetId id) = 0;
    virtual DataSetId GetDataSetId() const = 0;
};

// Its operations hold the lock while they work, run relations and notify. Whoever changes parameters, or
// reads their choices and limits, holds it as well. Under this lock nobody waits for another thread: neither
// for the device nor for the frame application.
class CVirtualMemory : public IVirtualMemory, public IParameterBufferAdministration
{
public:
    // Without an image the store makes one of its own. It logs through the common services, if there are any.
    CVirtualMemory(CBinaryBuffer* image, ICommonServices* commonServices, const _bstr_t& name, bool online);
    CVirtualMemory(const CVirtualMemory&) = delete;
    CVirtualMemory& operator=(const CVirtualMemory&) = delete;
    ~CVirtualMemory() override;

    void AddParameter(std::unique_ptr<CParameterBase> parameter) override;
    size_t GetCount() const override { return m_addOrder.size(); }
    CParameterBase* GetParameterUnchecked(ParameterID id) const override;
    CParameterBase* GetParameter(ParameterID id) const override;
    CPrimitiveParameter* GetPrimitiveParameter(ParameterID id) const override;
    CPrimitiveParameter* GetNumericParameter(ParameterID id) const override;

    std::vector<ParameterID> GetParameterIds() const override { return m_addOrder; }
    std::vector<ParameterID> GetReadableParameterIds() const override;
    std::vector<ParameterID> GetModifiedParameterIds() const override;
    std::vector<ParameterID> GetDifferingParameterIds(const IVirtualMemory& other) const override;
    std::vector<ParameterID> GetParameterIdsWithUpdaters() const override;

    void SetImage(CBinaryBuffer* image) override { m_image = image; }
    CBinaryBuffer* GetImage(ImageKind kind) const override;
    IParameterBufferAdministration* GetBufferAdministration() override { return this; }

    void WriteValue(ParameterID id, std::span<const BYTE> octets) override;
    void NotifyValueChanged(ParameterID id) override;
    void RunAllUpdaters(void* context) override;
    void EvaluateAllRelations() override;

    void SetNotificationSink(INotificationSink* sink) override { m_sink = sink; }
    INotificationSink* GetNotificationSink() const override { return m_sink; }
    void SetNotificationFilter(INotificationFilter* filter) override { m_filter = filter; }
    void AddSubscriber(const _bstr_t& name) override;
    std::vector<_bstr_t> GetSubscribers() const override;
    void Notify(long code, ParameterID id) override;
    void NotifyByText(long code, const _bstr_t& text) override;

    _bstr_t GetName() const override { return m_name; }
    bool IsOnline() const override { return m_online; }
    void SetHost(IParameters* host) override { m_host = host; }
    CCriticalSection* GetLock() const override;
    void SetDataSetId(DataSetId id) override { m_dataSetId = id; }
    DataSetId GetDataSetId() const override { return m_dataSetId; }

    void BeginWorkingCopy() override;
    bool RevertWorkingCopy() override;
    bool CommitWorkingCopy() override;
    bool IsWorkingCopyModified() const override;
    void CopyImageTo(CBinaryBuffer& buffer) const override;
    void CopyImageFrom(const CBinaryBuffer& buffer) override;
    bool WasModified() const override { return m_modified; }
    void SetModified() override { m_modified = true; }
    void ResetModified() override { m_modified = false; }
    void SetValueFilter(IValueFilter* filter) override;

private:
    struct Entry
    {
        ParameterID id;
        std::unique_ptr<CParameterBase> parameter;
    };

    template <class Condition>
    std::vector<ParameterID> SelectPrimitiveParameters(Condition condition) const;
    void Log(long severity, const wchar_t* message, const wchar_t* textKey, ParameterID id) const;

    std::vector<Entry> m_parameters;                          // by id
    std::vector<std::unique_ptr<CParameterBase>> m_replaced;  // others may still refer to them
    std::vector<ParameterID> m_addOrder;

    std::unique_ptr<CBinaryBuffer> m_ownImage;
    CBinaryBuffer* m_image;
    std::unique_ptr<CBinaryBuffer> m_workingCopy;
    std::atomic<bool> m_modified = false;

    ICommonServices* const m_commonServices;
    INotificationSink* m_sink = nullptr;
    INotificationFilter* m_filter = nullptr;
    IValueFilter* m_valueFilter = nullptr;
    std::vector<_bstr_t> m_subscribers;
    const _bstr_t m_name;
    const bool m_online;
    IParameters* m_host = nullptr;
    DataSetId m_dataSetId = NoDataSet;
    mutable CCriticalSection m_section;  // where there is no host
};

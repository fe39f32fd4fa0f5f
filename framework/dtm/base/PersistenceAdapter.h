#pragma once

#include <atomic>

#include "framework/FF/DTMStatus.h"
#include "framework/documents/DeviceType.h"
#include "framework/dtm/InternalPersistenceAdapter.h"

// Shows the persistence manager the DTM's status and device type, which it does not own.
class CInternalPersistenceAdapter : public IInternalPersistenceAdapter
{
public:
    void InitAdapter(IDTMStatus& status, CDeviceType& deviceType)
    {
        m_status = &status;
        m_deviceType = &deviceType;
    }

    bool IsDirty() const override { return m_dirty || m_deviceType->IsDirty(); }
    void SetDirty() override { m_dirty = true; }
    void ClearDirty() override
    {
        m_dirty = false;
        m_deviceType->ResetDirty();
    }

    _bstr_t GetDeviceTypeXml() const override { return m_deviceType->WriteToXML(); }
    long GetDataSetState() const override { return m_status->GetDataSetState(); }
    bool IsModifiedInDevice() const override { return m_status->IsModifiedInDevice(); }
    void SetModifiedInDevice(bool modified) override { m_status->SetIsModifiedInDevice(modified); }
    void SetDataSetState(long state) override { m_status->SetDataSetState(state); }
    void SetDeviceType(CDeviceType& source) override { source.Clone(*m_deviceType); }
    bool IsDeviceTypeEmpty() const override { return m_deviceType->IsEmpty(); }

    std::shared_ptr<CDeviceType> ReadDeviceType(const _bstr_t& xml) const override
    {
        return std::make_shared<CDeviceType>(xml, m_status);
    }

private:
    IDTMStatus* m_status = nullptr;
    CDeviceType* m_deviceType = nullptr;
    std::atomic<bool> m_dirty = true;
};

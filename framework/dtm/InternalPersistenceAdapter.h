#pragma once

#include <memory>

#include "platform/com/Com.h"

class CDeviceType;

// What the DTM base stores of itself: device type, data-set state and the modified-in-device flag.
class IInternalPersistenceAdapter
{
public:
    virtual ~IInternalPersistenceAdapter() = default;
    virtual bool IsDirty() const = 0;  // one of the three has changed
    virtual void SetDirty() = 0;
    virtual void ClearDirty() = 0;
    virtual _bstr_t GetDeviceTypeXml() const = 0;
    virtual long GetDataSetState() const = 0;
    virtual bool IsModifiedInDevice() const = 0;
    virtual void SetModifiedInDevice(bool modified) = 0;
    virtual void SetDataSetState(long state) = 0;
    virtual void SetDeviceType(CDeviceType& source) = 0;
    virtual bool IsDeviceTypeEmpty() const = 0;

    // A stored device type, not yet the DTM's. Shared, so that it can be held where its class is not known.
    virtual std::shared_ptr<CDeviceType> ReadDeviceType(const _bstr_t& xml) const = 0;
};

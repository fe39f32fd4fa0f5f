#pragma once

#include <map>
#include <string>

#include "framework/foundation/StreamWrapper.h"

// Values by name that are stored with the data set.
class IRepository
{
public:
    virtual ~IRepository() = default;
    virtual void SetItem(const _bstr_t& key, const _variant_t& value) = 0;
    virtual _variant_t GetItem(const _bstr_t& key) const = 0;
    virtual void Save(CStreamWrapper& stream) const = 0;
    virtual void Load(CStreamWrapper& stream) = 0;  // adds and replaces, never removes
    virtual bool IsDirty() const = 0;
    virtual void ClearDirty() = 0;
};

class CRepository : public IRepository
{
public:
    void SetItem(const _bstr_t& key, const _variant_t& value) override;
    _variant_t GetItem(const _bstr_t& key) const override;
    void Save(CStreamWrapper& stream) const override;
    void Load(CStreamWrapper& stream) override;
    bool IsDirty() const override { return m_dirty; }
    void ClearDirty() override { m_dirty = false; }

private:
    std::map<std::wstring, _variant_t> m_items;
    bool m_dirty = true;
};

#pragma once

#include "framework/dtm/Persistence.h"
#include "framework/foundation/AutoLock.h"

// A text that is stored with the data set, such as the device's tag. Any thread may use it.
class CStringObject : public IPersistence
{
public:
    void SetValue(const _bstr_t& text);  // the same text again is no change
    _bstr_t GetValue() const;

    void ReadFromXML(const _bstr_t& text) override;
    _bstr_t WriteToXML() override { return GetValue(); }
    bool IsDirty() const override;
    void ResetDirty() override;

private:
    _bstr_t m_text;
    bool m_dirty = true;
    mutable CCriticalSection m_section;
};

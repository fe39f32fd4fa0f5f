#pragma once

#include <string>
#include <vector>

#include "DeviceModel/parameters/CommonServices.h"
#include "framework/foundation/AutoLock.h"

// Holds all names in one piece: each device model has some two thousand.
class CLookupService : public INameLookup
{
public:
    _bstr_t GetNameForID(DWORD id) const override;
    DWORD GetIDForName(const _bstr_t& name) const override;
    void AddName(DWORD id, const _bstr_t& name) override;
    void RemoveName(const _bstr_t& name) override;
    bool HasName(const _bstr_t& name) const override;
    bool HasID(DWORD id) const override;

private:
    struct Entry
    {
        DWORD id;
        DWORD name;  // where it begins in the text
    };
    using Entries = std::vector<Entry>;
    struct Place
    {
        Entries::const_iterator entry;
        bool found;  // false: an entry would stand here
    };

    const wchar_t* GetText(const Entry& entry) const { return m_text.c_str() + entry.name; }
    Place FindId(DWORD id) const;
    Place FindName(const _bstr_t& name) const;

    std::wstring m_text;  // each name with a zero at its end
    Entries m_byId;
    Entries m_byName;
    mutable CCriticalSection m_section;
};

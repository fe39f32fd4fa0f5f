#pragma once

#include <array>

#include "platform/com/Com.h"

// The version in a "schemaVersion" attribute: "1.21" is 1, 2, 1.
class SchemaVersion
{
public:
    void Clear() { m_numbers = {}; }
    void Set(long major, long minor, long build, long revision)
    {
        m_numbers = {major, minor, build, revision};
    }
    long Compare(const SchemaVersion& other) const;  // the first difference, this less the other; or 0
    void Parse(const _bstr_t& text);  // a text that is no version is logged and changes nothing more

    long GetMinor() const { return m_numbers[1]; }

private:
    std::array<long, 4> m_numbers{};  // major, minor, build, revision
};

#pragma once

#include "platform/com/Com.h"

// The version in a "schemaVersion" attribute: "1.21" is 1, 2, 1.
class SchemaVersion
{
public:
    void Clear() { Set(0, 0, 0, 0); }
    void Set(long major, long minor, long build, long revision);
    long Compare(const SchemaVersion& other) const;  // below, equal to or above 0
    void Parse(const _bstr_t& text);  // a text that is no version is logged and changes nothing more

    long GetMajor() const { return m_major; }
    long GetMinor() const { return m_minor; }
    long GetBuild() const { return m_build; }
    long GetRevision() const { return m_revision; }

private:
    long m_major = 0;
    long m_minor = 0;
    long m_build = 0;
    long m_revision = 0;
};

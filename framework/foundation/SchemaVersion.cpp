#include "framework/foundation/SchemaVersion.h"

#include "framework/foundation/Conversions.h"
#include "framework/foundation/Guard.h"
#include "framework/foundation/StringUtilities.h"

void SchemaVersion::Set(long major, long minor, long build, long revision)
{
    m_major = major;
    m_minor = minor;
    m_build = build;
    m_revision = revision;
}

long SchemaVersion::Compare(const SchemaVersion& other) const
{
    for (long SchemaVersion::*part : {&SchemaVersion::m_major, &SchemaVersion::m_minor,
                                      &SchemaVersion::m_build, &SchemaVersion::m_revision})
        if (this->*part != other.*part) return this->*part < other.*part ? -1 : 1;
    return 0;
}

void SchemaVersion::Parse(const _bstr_t& text)
{
    const auto parse = [&]
    {
        const std::wstring_view characters = ToView(text);
        size_t position = characters.rfind(L'.');
        if (position == characters.npos) throw CBaseException("SchemaVersion::Parse", ErrorSchemaVersion);

        m_major = CConversions::to_long(CStringUtilities::BeforeFirst(text, L"."), 10);
        for (long* number : {&m_minor, &m_build, &m_revision})
        {
            if (++position >= characters.size()) return;
            const wchar_t digit = characters[position];
            *number = digit >= L'0' && digit <= L'9' ? digit - L'0' : 0;
        }
    };
    Guard("SchemaVersion::Parse", parse);
}

#include "framework/foundation/SchemaVersion.h"

#include "framework/foundation/Conversions.h"
#include "framework/foundation/Guard.h"
#include "framework/foundation/StringUtilities.h"

long SchemaVersion::Compare(const SchemaVersion& other) const
{
    if (m_numbers == other.m_numbers) return 0;
    return m_numbers < other.m_numbers ? -1 : 1;
}

void SchemaVersion::Parse(const _bstr_t& text)
{
    const auto parse = [&]
    {
        const std::wstring_view characters = ToView(text);
        size_t position = characters.rfind(L'.');
        if (position == characters.npos) throw CBaseException("SchemaVersion::Parse", ErrorSchemaVersion);

        m_numbers[0] = CConversions::to_long(CStringUtilities::BeforeFirst(text, L"."), 10);
        for (size_t i = 1; i < m_numbers.size(); i++)
        {
            if (++position >= characters.size()) return;
            const wchar_t digit = characters[position];
            m_numbers[i] = digit >= L'0' && digit <= L'9' ? digit - L'0' : 0;
        }
    };
    Guard("SchemaVersion::Parse", parse);
}

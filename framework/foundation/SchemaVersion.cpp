#include "framework/foundation/SchemaVersion.h"

#include <algorithm>
#include <climits>

#include "framework/foundation/Conversions.h"
#include "framework/foundation/Guard.h"
#include "framework/foundation/StringUtilities.h"

long SchemaVersion::Compare(const SchemaVersion& other) const
{
    const auto [mine, theirs] = std::ranges::mismatch(m_numbers, other.m_numbers);
    if (mine == m_numbers.end()) return 0;
    const long long difference = static_cast<long long>(*mine) - *theirs;  // a peer may send any major number
    return static_cast<long>(std::clamp<long long>(difference, LONG_MIN, LONG_MAX));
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

/*
 * Checks that ids come from one counter shared by all generators, and the form of the generated
 * GUID texts.
 */
#include "framework/foundation/IdGenerator.h"

#include <climits>

#include <gtest/gtest.h>

#include "framework/foundation/StringUtilities.h"

namespace
{
class CSettableGenerator : public CIdGenerator
{
public:
    // Returns the previous value so that a test can put it back.
    static unsigned long SetLastId(unsigned long id) { return m_lastId.exchange(id); }
};

TEST(IdGenerator, GeneratorsShareOneCounterThatNeverGivesZero)
{
    // The next id is ULONG_MAX. The one after would wrap to 0, which is skipped, so 1 follows.
    // Each id comes from a new generator.
    const unsigned long before = CSettableGenerator::SetLastId(ULONG_MAX - 1);
    EXPECT_EQ(CIdGenerator().GetId(), ULONG_MAX);
    EXPECT_EQ(CIdGenerator().GetId(), 1u);
    EXPECT_EQ(CIdGenerator().GetId(), 2u);
    CSettableGenerator::SetLastId(before);
}

TEST(IdGenerator, MakesGuidsInLowerCaseWithoutBraces)
{
    const CIdGenerator generator;
    const _bstr_t text = generator.GetUuid();
    CLSID id;
    // CLSIDFromString needs braces, so success with added ones shows that the text has none
    // itself.
    EXPECT_EQ(CLSIDFromString(L"{" + text + L"}", &id), S_OK) << static_cast<const char*>(text);
    EXPECT_TRUE(CStringUtilities::IsEqual(text, CStringUtilities::ToLower(text), false));
    EXPECT_FALSE(CStringUtilities::IsEqual(text, generator.GetUuid(), true));
}
}  // namespace

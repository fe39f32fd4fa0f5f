/*
 * Covers the edges of the parameter factory: types that a creation method does not handle, a
 * default that its type cannot hold, and references that are resolved through the store. The
 * methods answer a wrong type with null but a default that does not fit with an exception, so
 * callers have to deal with both.
 */
#include "DeviceModel/parameters/NumericParameter.h"
#include "DeviceModel/parameters/ParameterReference.h"
#include "tests/DeviceModel/parameters/StoreTest.h"

class ParameterFactory : public CStoreTest
{
};

TEST_F(ParameterFactory, CreatesNothingForTypesOfOtherKinds)
{
    EXPECT_FALSE(m_factory.CreateNumericParameter(1, L"A", EUInt40));
    EXPECT_FALSE(m_factory.CreateNumericParameter(1, L"A", EEnum8));
    EXPECT_FALSE(m_factory.CreateNumericParameterWithRange(1, L"A", EAscii, 0, 1));
    EXPECT_FALSE(m_factory.CreateEnumParameter(1, L"A", EBitEnum8));
    EXPECT_FALSE(m_factory.CreateBitEnumParameter(1, L"A", EEnum8));
    EXPECT_FALSE(m_factory.CreateStringParameter(1, L"A", EFFVisible, 4));
    EXPECT_FALSE(m_factory.CreateFFStringParameter(1, L"A", EDate, 4));
    // A refused creation must leave neither an entry in the store nor bytes in its image.
    EXPECT_EQ(m_store.GetCount(), 0u);
    EXPECT_EQ(GetImage(MainImage), "");
}

TEST_F(ParameterFactory, KeepsAParameterWhoseDefaultDoesNotFit)
{
    // The default 1e9 exceeds the 24-bit maximum of 16777215. The parameter is already in the
    // store when the default is refused, so it can still be found after the exception.
    EXPECT_THROW(m_factory.CreateNumericParameterWithDefault(1, L"count", EUInt24, 0, 9, 1, 1e9),
                 std::range_error);
    EXPECT_EQ(Text(m_store.GetParameter(1)->GetName()), "count");
}

TEST_F(ParameterFactory, CreatesWhatReferencesLeadTo)
{
    CParameterBase* const index =
        m_factory.CreateNumericParameterWithDefault(7, L"index", EFloat, 0, 9, 1, 2.7);
    // With true, 7 is the id of a parameter whose value is the index, and 2.7 is cut to 2. With
    // false, 7 is the index itself.
    EXPECT_EQ(GetReferenceIndexValue(m_store, {7, true}), 2);
    EXPECT_EQ(GetReferenceIndexValue(m_store, {7, false}), 7);
    EXPECT_EQ(ResolveParameterReference(m_store, 7, {{1}}), index);
    EXPECT_EQ(ResolveParameterReference(m_store, 8, {}), nullptr);
}

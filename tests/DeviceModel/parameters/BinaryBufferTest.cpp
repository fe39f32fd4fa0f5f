/*
 * Checks a buffer of octets that numbers are appended to and read from by offset. One test packs
 * numbers of several widths in both byte orders and compares them with a written-out image; the
 * others cover the 24-bit limits, gaps and short reads, and conversion from and to hexadecimal
 * text.
 */
#include "DeviceModel/parameters/BinaryBuffer.h"

#include <gtest/gtest.h>

#include "tests/support/Text.h"

TEST(BinaryBuffer, KeepsNumbersInBothByteOrders)
{
    // 0x1234 stands as 3412 in the plain order and as 1234 in the reversed one. Raw bytes are
    // turned round too: ABC is 414243 or 434241.
    const char* const plain = "FE 3412 3412FF 000080 FEFFFFFF 0100000000000000 0000C03F 414243";
    const char* const reversed = "FE 1234 FF1234 800000 FFFFFFFE 0000000000000001 3FC00000 434241";
    for (const bool reverse : {false, true})
    {
        CBinaryBuffer buffer;
        buffer.SetReverseByteOrder(reverse);
        // An append returns the offset where its value starts, which is the sum of the widths
        // before it: 0, 1, 3, 6, 9, 13, 21, 25.
        EXPECT_EQ(buffer.AppendInt8(-2), 0u);
        EXPECT_EQ(buffer.AppendUInt16(0x1234), 1u);
        EXPECT_EQ(buffer.AppendUInt24(0xFF1234), 3u);
        EXPECT_EQ(buffer.AppendInt24(-8388608), 6u);
        EXPECT_EQ(buffer.AppendInt32(-2), 9u);
        EXPECT_EQ(buffer.AppendInt64(1), 13u);
        EXPECT_EQ(buffer.AppendFloat(1.5f), 21u);
        EXPECT_EQ(buffer.AppendBytes(reinterpret_cast<const BYTE*>("ABC"), 3), 25u);

        CBinaryBuffer expected;
        expected.FromHexString(reverse ? reversed : plain, true);
        EXPECT_EQ(Text(buffer.ToHexString()), Text(expected.ToHexString()));
        EXPECT_TRUE(buffer.IsEqual(expected));

        EXPECT_EQ(buffer.ReadInt8(0), -2);
        EXPECT_EQ(buffer.ReadUInt16(1), 0x1234);
        EXPECT_EQ(buffer.ReadUInt24(3), 0xFF1234u);
        EXPECT_EQ(buffer.ReadInt24(6), -8388608);
        EXPECT_EQ(buffer.ReadInt32(9), -2);
        EXPECT_EQ(buffer.ReadInt64(13), 1);
        EXPECT_EQ(buffer.ReadFloat(21), 1.5f);
    }
}

TEST(BinaryBuffer, RefusesWhatDoesNotFit24Bits)
{
    CBinaryBuffer buffer;
    EXPECT_THROW(buffer.AppendUInt24(0x1000000), std::range_error);
    // 0x800000 is 8388608, one more than the largest signed 24-bit number.
    EXPECT_THROW(buffer.AppendInt24(0x800000), std::range_error);
    EXPECT_THROW(buffer.WriteUInt24(0x1000000, 0), std::range_error);
    EXPECT_EQ(buffer.GetSize(), 0u);
}

TEST(BinaryBuffer, ReadsOnlyOctetsThatAreThere)
{
    CBinaryBuffer buffer;
    buffer.Write(reinterpret_cast<const BYTE*>("\x12\x34"), 2, 1);
    EXPECT_EQ(Text(buffer.ToHexString()), "001234") << "the gap is zero";

    BYTE octets[8] = {};
    // Reading past the end gives the octets that exist: 12 34 from offset 1, which ReadUInt32
    // fills up with zeros to 0x3412. A start at the end, offset 3, throws.
    EXPECT_EQ(buffer.Read(octets, sizeof(octets), 1), 2u);
    EXPECT_EQ(buffer.ReadUInt32(1), 0x3412u);
    EXPECT_THROW(buffer.Read(octets, 1, 3), std::runtime_error);
    EXPECT_THROW(buffer.ReadUInt8(3), std::runtime_error);
}

TEST(BinaryBuffer, TravelsAsHexadecimalText)
{
    CBinaryBuffer buffer;
    EXPECT_EQ(Text(buffer.ToHexString()), "");
    buffer.FromHexString(L"0a ff 00", true);
    EXPECT_EQ(Text(buffer.ToHexString()), "0AFF00");
    EXPECT_ANY_THROW(buffer.FromHexString(L"123", false));
    EXPECT_EQ(Text(buffer.ToHexString()), "0AFF00") << "a bad text changes nothing";
}

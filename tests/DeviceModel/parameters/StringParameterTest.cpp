/*
 * Tests how text parameters move between characters and the fixed number of bytes they own in the
 * store. The cases cover packed ASCII, ASCII, visible, octet and bit strings, whose lengths are
 * not counted in the same unit. They check that long input is cut, how padding from the device is
 * read, how a shorter edit is padded again, and which defaults are refused.
 */
#include "DeviceModel/parameters/StringParameter.h"

#include "tests/DeviceModel/parameters/StoreTest.h"

class StringParameter : public CStoreTest
{
};

TEST_F(StringParameter, NeverWritesPastItsOctets)
{
    struct Case
    {
        EValueType type;
        const char* image;
    };
    // Packed ASCII stores six bits per character: A to D are 1 to 4, and 000001 000010 000011
    // 000100 makes the three bytes 04 20 C4.
    const Case cases[] = {
        {EPackedAscii, "0420C4"  },
        {EAscii,       "41424344"},
        {EFFVisible,   "41424344"}
    };
    for (const Case& c : cases)
    {
        SCOPED_TRACE(c.type);
        CPrimitiveParameter& text = CreateNext({.type = c.type, .length = 4});
        // Lies directly behind the text, so a write of more than four characters would change its
        // 09.
        CPrimitiveParameter& next = CreateNext({.type = EUInt8, .defaultValue = 9});
        text.GetValueWrapper()->SetFromString(L"ABCDEFGH");
        EXPECT_EQ(GetStored(text), c.image);
        EXPECT_EQ(GetStored(next), "09");
    }
}

TEST_F(StringParameter, ReadsWhatTheDeviceSends)
{
    struct Case
    {
        const char* name;
        EValueType type;
        std::vector<BYTE> octets;
        const char* shown;
    };
    // ASCII ends at a zero or at the FF filling and loses trailing blanks. A visible string also
    // ends at the zero but keeps its blanks.
    const Case cases[] = {
        {"ASCII filled with FF", EAscii,     {'A', 'B', 0xFF, 0xFF}, "AB" },
        {"ASCII with blanks",    EAscii,     {'A', 'B', ' ', ' '},   "AB" },
        {"ASCII with an end",    EAscii,     {'A', 0, 'B', 'C'},     "A"  },
        {"visible with blanks",  EFFVisible, {'A', 'B', ' ', 0},     "AB "},
    };
    for (const Case& c : cases)
    {
        SCOPED_TRACE(c.name);
        CPrimitiveParameter& text = CreateNext({.type = c.type, .length = 4});
        text.SetRawValue(c.octets);
        EXPECT_EQ(Text(text.GetEngineeringValue()), c.shown);
    }
    // Five characters of six bits make 30 bits, which do not fill whole bytes.
    EXPECT_THROW(Create(100, {.type = EPackedAscii, .length = 5}), std::range_error);
}

TEST_F(StringParameter, FillsUpAnEditAsTheDeviceDoes)
{
    struct Case
    {
        const char* name;
        EValueType type;
        // The s suffix keeps the zeros inside the literals; a plain conversion would stop at the
        // first one.
        std::string device;
        const wchar_t* typed;
        std::string edited;
    };
    using namespace std::string_literals;
    // The rest of the field is filled with what the device used: blanks after blanks, zeros after
    // zeros. A device text without any room left gives no hint, and zeros are used. Typing the
    // text that is already there restores the exact bytes, even a mixture of blanks and zeros.
    const Case cases[] = {
        {"blanks",            EFFVisible, "AB    "s,             L"XYZ", "XYZ   "s            },
        {"blanks only",       EFFVisible, "      "s,             L"XYZ", "XYZ   "s            },
        {"blanks left",       EFFVisible, "AB    "s,             L"",    "      "s            },
        {"zeros",             EFFVisible, "AB\0\0\0\0"s,         L"XYZ", "XYZ\0\0\0"s         },
        {"no room",           EFFVisible, "ABCDEF"s,             L"XYZ", "XYZ\0\0\0"s         },
        {"as it was",         EFFVisible, "AB  \0\0"s,           L"AB",  "AB  \0\0"s          },
        {"ASCII with blanks", EAscii,     "AB    "s,             L"XYZ", "XYZ   "s            },
        {"ASCII as it was",   EAscii,     "AB\xFF\xFF\xFF\xFF"s, L"AB",  "AB\xFF\xFF\xFF\xFF"s},
    };
    for (const Case& c : cases)
    {
        SCOPED_TRACE(c.name);
        CPrimitiveParameter& text = CreateNext({.type = c.type, .length = 6});
        text.SetRawValue(std::vector<BYTE>(c.device.begin(), c.device.end()));
        m_store.BeginWorkingCopy();
        _bstr_t reason;
        // Typing Q first overwrites the edited bytes, so the filling has to come from the device's
        // value and not from the previous edit.
        for (const wchar_t* const typed : {L"Q", c.typed})
            EXPECT_TRUE(text.SetFromEngineeringValue(typed, reason));
        // An edit that ends in the device's own bytes must not count as a change.
        EXPECT_EQ(text.GetValueWrapper()->IsUnchanged(), c.edited == c.device);
        m_store.CommitWorkingCopy();
        EXPECT_EQ(GetStored(text), Text(ToHexString(std::vector<BYTE>(c.edited.begin(), c.edited.end()))));
    }
}

TEST_F(StringParameter, StartsWithItsDefault)
{
    struct Case
    {
        EValueType type;
        DWORD length;
        CLiteral text;
        const char* image;
        const char* error;  // null: accepted
    };
    // The length counts characters for packed ASCII, so 4 take three bytes, and bits for a bit
    // string, so 16 take two. A bit string accepts small letters and is stored with the last byte
    // first, 80ab as AB 80; an octet string keeps its order and refuses small letters.
    const Case cases[] = {
        {EPackedAscii, 4,  L"ABCD",   "0420C4",   nullptr                               },
        {EPackedAscii, 4,  L"abcd",   "000000",   "Not a valid packed ascii string"     },
        {EAscii,       4,  L"AB",     "41420000", nullptr                               },
        {EFFVisible,   4,  L"AB",     "41420000", nullptr                               },
        {EFFVisible,   4,  L"A\n",    "00000000", "Not a valid visible ff string"       },
        {EOctetString, 2,  L"ABCD",   "ABCD",     nullptr                               },
        {EOctetString, 2,  L"abcd",   "0000",     "not a valid ff octet string"         },
        {EBitString,   16, L"80ab",   "AB80",     nullptr                               },
        {EBitString,   16, L"0x80AB", "0000",     "not a valid string for ff bit string"},
    };
    for (const Case& c : cases)
    {
        SCOPED_TRACE(Text(ValueTypeToString(c.type) + L" " + c.text));
        CStringParameter& text =
            *m_factory.CreateFFStringParameter(m_store.GetCount(), L"", c.type, c.length);
        try
        {
            text.SetDefaultValue(c.text);
            // Reached only if the default was accepted, so no error may be expected in this row.
            EXPECT_EQ(c.error, nullptr);
        }
        catch (const std::invalid_argument& error)
        {
            EXPECT_STREQ(error.what(), c.error);
        }
        // After a refused default this leaves the field filled with zeros.
        text.ApplyDefaultValue();
        EXPECT_EQ(GetStored(text), c.image);
    }
}

/*
 * Checks how values are read from and written to COM streams, how streams are copied, and a
 * repository that is stored that way. Records are spelled as hex text: MakeStream turns it into a
 * stream ready to be read, and ToHex turns the content of a stream back, so that the stored form
 * is compared octet by octet. Store and ExpectRecord use both to check a variant in each
 * direction. CSparingStream wraps a stream to test short reads and partial writes. Numbers are
 * stored with the low octet first, so 01000000 is 1.
 */
#include "framework/foundation/StreamWrapper.h"

#include <stdexcept>
#include <string>

#include <gtest/gtest.h>

#include "framework/foundation/Conversions.h"
#include "framework/foundation/Repository.h"
#include "platform/com/Object.h"
#include "tests/support/Failure.h"

namespace
{
IStreamPtr MakeStream(const _bstr_t& hex)
{
    const std::vector<BYTE> octets = CConversions::to_byte_array(hex, true);
    const IStreamPtr stream = CStreamWrapper::CreateMemoryStream();
    stream->Write(octets.data(), static_cast<ULONG>(octets.size()), nullptr);
    // Writing leaves the pointer behind the last octet, where a reader would find nothing.
    CStreamWrapper(stream).ResetSeekPointer();
    return stream;
}

_bstr_t ToHex(const IStreamPtr& stream)
{
    CStreamWrapper wrapper(stream);
    std::vector<BYTE> octets(wrapper.GetDataSizeInBytes());
    // Needed after asking for the size, which leaves the pointer at the end.
    wrapper.ResetSeekPointer();
    stream->Read(octets.data(), static_cast<ULONG>(octets.size()), nullptr);
    return CConversions::to_hex_string(octets.data(), octets.size());
}

// A frame application's stream: it delivers three octets at a time and counts only what it takes in part.
class CSparingStream : public CComObject<IStream>
{
public:
    static IStreamPtr Create(const IStreamPtr& stream, ULONG mostTaken = ULONG_MAX)
    {
        // The false makes the smart pointer take over the new object's reference without adding
        // another.
        return IStreamPtr(new CSparingStream(stream, mostTaken), false);
    }

    STDMETHODIMP Read(void* octets, ULONG count, ULONG* read) override
    {
        // A DWORD thus takes two reads, of three octets and of one, and the reader has to go on
        // until it has them all.
        return m_stream->Read(octets, std::min<ULONG>(count, 3), read);
    }
    STDMETHODIMP Write(const void* octets, ULONG count, ULONG* written) override
    {
        // The count is reported just when it is cut: with a limit of 60000, 70000 octets give
        // 60000. Otherwise the caller's variable stays untouched, so it needs a sensible value
        // beforehand. The limit applies to each call, not to the total.
        if (count > m_mostTaken) *written = count = m_mostTaken;
        return m_stream->Write(octets, count, nullptr);
    }
    STDMETHODIMP Seek(LARGE_INTEGER distance, DWORD origin, ULARGE_INTEGER* position) override
    {
        return m_stream->Seek(distance, origin, position);
    }
    // Whatever is used with this stream must get by with Read, Write and Seek; asking Stat for a
    // size or leaving the work to CopyTo would fail.
    STDMETHODIMP SetSize(ULARGE_INTEGER) override { return E_NOTIMPL; }
    STDMETHODIMP CopyTo(IStream*, ULARGE_INTEGER, ULARGE_INTEGER*, ULARGE_INTEGER*) override
    {
        return E_NOTIMPL;
    }
    STDMETHODIMP Commit(DWORD) override { return E_NOTIMPL; }
    STDMETHODIMP Revert() override { return E_NOTIMPL; }
    STDMETHODIMP LockRegion(ULARGE_INTEGER, ULARGE_INTEGER, DWORD) override { return E_NOTIMPL; }
    STDMETHODIMP UnlockRegion(ULARGE_INTEGER, ULARGE_INTEGER, DWORD) override { return E_NOTIMPL; }
    STDMETHODIMP Stat(STATSTG*, DWORD) override { return E_NOTIMPL; }
    STDMETHODIMP Clone(IStream**) override { return E_NOTIMPL; }

private:
    CSparingStream(const IStreamPtr& stream, ULONG mostTaken) : m_stream(stream), m_mostTaken(mostTaken) {}

    const IStreamPtr m_stream;
    const ULONG m_mostTaken;
};

// Sets all eight octets first and the type last, so that smaller types find their value in the low
// octets: 0x3FC00000 as VT_R4 is 1.5. For a type that owns something, such as VT_BSTR, the octets
// must be 0, or the destructor would release a made-up pointer.
_variant_t MakeVariant(VARTYPE type, LONGLONG octets)
{
    _variant_t variant;
    V_I8(&variant) = octets;
    V_VT(&variant) = type;
    return variant;
}

_bstr_t Store(const _variant_t& value)
{
    const IStreamPtr stream = CStreamWrapper::CreateMemoryStream();
    CStreamWrapper(stream).WriteVariant(value);
    return ToHex(stream);
}

// Goes from value to record, then from record to value and back. The value read is judged by the
// record it gives, not compared itself.
void ExpectRecord(const wchar_t* record, const _variant_t& value)
{
    EXPECT_STREQ(Store(value), record);
    EXPECT_STREQ(Store(CStreamWrapper(MakeStream(record)).ReadVariant()), record);
}

TEST(StreamWrapper, KeepsTheStoredFormOfVariants)
{
    struct Case
    {
        VARTYPE type;
        LONGLONG octets;
        // Two octets of type come first, then the value in its own size: 0x1234 as VT_I2 gives
        // 0200 3412. A null object is stored as its type and 16 octets of class id.
        const wchar_t* record;
    };
    const Case cases[] = {
        {VT_EMPTY,   0,                  L"0000020000000000"                    },
        {VT_I1,      0x85,               L"100085"                              },
        {VT_I2,      0x1234,             L"02003412"                            },
        {VT_I4,      1,                  L"030001000000"                        },
        {VT_BOOL,    0xFFFF,             L"0B00FFFF"                            },
        {VT_R4,      0x3FC00000,         L"04000000C03F"                        },
        {VT_DATE,    0x40E5F90000000000, L"07000000000000F9E540"                },
        {VT_UI8,     -1,                 L"1500FFFFFFFFFFFFFFFF"                },
        {VT_UNKNOWN, 0,                  L"0D0000000000000000000000000000000000"},
    };
    for (const Case& c : cases) ExpectRecord(c.record, MakeVariant(c.type, c.octets));
    // A null text has length 0 and nothing after it, while the empty text below has length 2 for
    // its terminator. Both read back as empty.
    EXPECT_STREQ(Store(MakeVariant(VT_BSTR, 0)), L"080000000000");
    EXPECT_EQ(_bstr_t(CStreamWrapper(MakeStream(L"080000000000")).ReadVariant()).length(), 0u);
    ExpectRecord(L"0800020000000000", L"");
    // The length counts octets and includes the terminator: three letters and a zero make 4 * 2 =
    // 8.
    ExpectRecord(L"0800080000006100620063000000", L"abc");

    // A reference is stored as the value it points to, and its type loses the VT_BYREF flag.
    VARIANT_BOOL referenced = VARIANT_TRUE;
    EXPECT_STREQ(Store(MakeVariant(VT_BYREF | VT_BOOL, reinterpret_cast<LONG_PTR>(&referenced))),
                 L"0B00FFFF");
}

TEST(StreamWrapper, RefusesVariantsThatAreCutOrBringAnObject)
{
    const wchar_t* const cases[] = {
        L"",                                      // no type
        L"03",                                    // half a type
        L"0300010000",                            // a number that ends early
        L"08000800",                              // half a length
        L"080008000000610062",                    // a text that ends early
        L"0800FEFFFFFF6100",                      // a length that nothing stands behind
        L"08000100000061",                        // a text of half a character
        L"0D00328F07F551C5D311",                  // half a class id
        L"0D00328F07F551C5D31189B90000F81FE221",  // an XML document to create
        L"0100020000000000",                      // a null value, which cannot be written again
        L"0920020000000000",                      // an array
    };
    for (const wchar_t* octets : cases)
    {
        SCOPED_TRACE(static_cast<const char*>(_bstr_t(octets)));
        const IStreamPtr stream = MakeStream(octets);
        CStreamWrapper wrapper(stream);
        EXPECT_EQ(GetFailure([&] { wrapper.ReadVariant(); }).GetErrorCode(), ErrorStream);
        // A failed read has to put the pointer back to where the record began, here 0.
        EXPECT_EQ(wrapper.StoreSeekPointer(), 0u) << "the record can be tried again";
    }

    // Writing refuses a live object too; among the records above, an object goes through just as
    // null.
    const IUnknownPtr object = CStreamWrapper::CreateMemoryStream();
    EXPECT_EQ(GetFailure([&] { Store(object.GetInterfacePtr()); }).GetErrorCode(), ErrorStream);
}

TEST(StreamWrapper, ReadsBackLongTexts)
{
    // Takes 1400000 octets without the terminator, so neither form may depend on a small fixed
    // buffer.
    const std::wstring text(700000, L'\u00E4');
    CStreamWrapper wrapper(CStreamWrapper::CreateMemoryStream());
    wrapper.WriteVariant(text.c_str());
    wrapper.WriteString(text.c_str());
    wrapper.ResetSeekPointer();
    EXPECT_EQ(text, static_cast<const wchar_t*>(_bstr_t(wrapper.ReadVariant())));
    EXPECT_EQ(text, static_cast<const wchar_t*>(wrapper.ReadString()));
}

TEST(StreamWrapper, StartsReadingWhereTheFrameMeansIt)
{
    const IStreamPtr stream = MakeStream(L"01000000 02000000");
    CStreamWrapper wrapper(stream);
    // Stays where it is at the start and in the middle, and goes back to the start from the end.
    wrapper.FindInitialReadPosition();
    EXPECT_EQ(wrapper.ReadDWORD(), 1u);
    wrapper.FindInitialReadPosition();
    EXPECT_EQ(wrapper.ReadDWORD(), 2u);
    wrapper.FindInitialReadPosition();  // from the end to the start
    EXPECT_EQ(wrapper.ReadDWORD(), 1u);

    // Returns the position and also remembers it for RestoreSeekPointer. That is needed here
    // because asking for the size moves the pointer to the end, where ReadDWORD gives 0 instead of
    // failing.
    EXPECT_EQ(wrapper.StoreSeekPointer(), 4u);
    EXPECT_EQ(wrapper.GetDataSizeInBytes(), 8u);
    EXPECT_EQ(wrapper.ReadDWORD(), 0u) << "the pointer stands at the end";
    wrapper.RestoreSeekPointer();
    EXPECT_EQ(wrapper.ReadDWORD(), 2u);
}

TEST(StreamWrapper, NeedsAStream)
{
    // A null stream is accepted here and shows up on first use, though not with the same error
    // from each method.
    CStreamWrapper wrapper(nullptr);
    EXPECT_EQ(GetFailure([&] { wrapper.ReadDWORD(); }).GetErrorCode(), ErrorNotInitialized);
    EXPECT_EQ(GetFailure([&] { wrapper.WriteString(L"a"); }).GetErrorCode(), ErrorNotInitialized);
    EXPECT_EQ(GetFailure([&] { wrapper.FindInitialReadPosition(); }).GetErrorCode(), ErrorNotInitialized);
    EXPECT_EQ(GetFailure([&] { wrapper.ReadVariant(); }).GetErrorCode(), ErrorStream);
    EXPECT_THROW(wrapper.GetDataSizeInBytes(), _com_error);
}

TEST(StreamWrapper, CopiesWhatIsThere)
{
    const IStreamPtr source = CStreamWrapper::CreateMemoryStream();
    const std::vector<BYTE> octets(150000, 0x5A);
    source->Write(octets.data(), static_cast<ULONG>(octets.size()), nullptr);
    const IStreamPtr destination = MakeStream(L"");
    // The source is rewound for each round but the destination is not, so the copies add up: 0 +
    // 70000 + 150000 = 220000. The largest count asks for more than there is and ends with the
    // source.
    for (DWORD count : {0ul, 70000ul, 0xFFFFFFFFul})
    {
        CStreamWrapper(source).ResetSeekPointer();
        EXPECT_EQ(CopyStream(source, destination, count), std::min<DWORD>(count, 150000));
    }
    EXPECT_EQ(CStreamWrapper(destination).GetDataSizeInBytes(), 220000u);
    EXPECT_THROW(CopyStream(nullptr, destination, 1), _com_error);
}

TEST(StreamWrapper, ManagesWithASparingFrame)
{
    // Holds a number, a string of 4 octets without terminator, and a text variant whose 4 octets
    // include one.
    CStreamWrapper wrapper(
        CSparingStream::Create(MakeStream(L"04030201 0400000061006200 08000400000063000000")));
    EXPECT_EQ(wrapper.ReadDWORD(), 0x01020304u);
    EXPECT_STREQ(wrapper.ReadString(), L"ab");
    EXPECT_TRUE(wrapper.ReadVariant() == _variant_t(L"c"));

    const std::vector<BYTE> octets(150000, 0x5A);
    const IStreamPtr source = MakeStream(CConversions::to_hex_string(octets.data(), octets.size()));
    const IStreamPtr destination = MakeStream(L"");
    // This stream takes everything but does not say so, so the copy must count a piece as written
    // in full unless it is told less.
    EXPECT_EQ(CopyStream(source, CSparingStream::Create(destination), 140000), 140000u);
    EXPECT_EQ(CStreamWrapper(destination).GetDataSizeInBytes(), 140000u);

    // The copy before left just 10000 octets ahead of the pointer.
    CStreamWrapper(source).ResetSeekPointer();
    // The first piece offered has to exceed 60000 to be cut, and the copy must stop there: going
    // on would leave out what was not taken.
    EXPECT_EQ(CopyStream(source, CSparingStream::Create(MakeStream(L""), 60000), 140000), 60000u)
        << "no gap where a piece did not fit";
}

TEST(Repository, ComesBackFromItsStream)
{
    CRepository saved;
    long referenced = 5;
    _variant_t reference;
    V_VT(&reference) = VT_BYREF | VT_I4;
    V_I4REF(&reference) = &referenced;
    saved.SetItem(L"b", L"two");
    saved.SetItem(L"ab", reference);
    saved.SetItem(L"a", 1.25);
    // Replaces the first value of the key, so three items are saved and not four.
    saved.SetItem(L"b", L"three");
    referenced = 6;  // the stored value is a copy
    EXPECT_THROW(saved.GetItem(L"c"), std::runtime_error);

    const IStreamPtr stream = CStreamWrapper::CreateMemoryStream();
    CStreamWrapper wrapper(stream);
    saved.Save(wrapper);
    // Saving alone does not clear the mark, whereas a complete Load does.
    EXPECT_TRUE(saved.IsDirty());
    // The number of items comes first, then each key with its variant, in the order of the keys
    // and not of their insertion. A key's length leaves out the terminator, 2 for "a", while that
    // of a text value includes it: "three" takes 6 * 2 = 12, or 0C.
    EXPECT_STREQ(ToHex(stream), L"03000000"
                                L"020000006100"
                                L"0500000000000000F43F"
                                L"0400000061006200"
                                L"030005000000"
                                L"020000006200"
                                L"08000C000000740068007200650065000000");

    CRepository loaded;
    // Loading merges: a key in the stream replaces the value held here, and one that is missing
    // there is kept.
    loaded.SetItem(L"a", L"old");
    loaded.SetItem(L"z", L"kept");
    wrapper.ResetSeekPointer();
    loaded.Load(wrapper);
    EXPECT_FALSE(loaded.IsDirty());
    EXPECT_TRUE(loaded.GetItem(L"a") == _variant_t(1.25));
    EXPECT_TRUE(loaded.GetItem(L"ab") == _variant_t(5L));
    EXPECT_TRUE(loaded.GetItem(L"b") == _variant_t(L"three"));
    EXPECT_TRUE(loaded.GetItem(L"z") == _variant_t(L"kept"));

    // Announces two items but brings one. The first is taken over before the read fails, so the
    // repository has changed and must count as dirty.
    CStreamWrapper cut(MakeStream(L"02000000 020000006100 030007000000"));
    EXPECT_THROW(loaded.Load(cut), std::runtime_error);
    EXPECT_TRUE(loaded.IsDirty());
    EXPECT_TRUE(loaded.GetItem(L"a") == _variant_t(7L)) << "what was read stays";
}
}  // namespace

/*
 * Keeps numbers of ten types as octets in an image and hands them out as doubles. GetNumber and
 * SetNumber first check the wanted access against the table of types, then go through GetValue and
 * SetValue. Encode and Decode meet at a 64-bit pattern whose low octets are the stored ones, which
 * relies on a little-endian machine.
 */
#include "DeviceModel/parameters/NumberValueWrapper.h"

#include <algorithm>
#include <bit>
#include <cfloat>
#include <cmath>
#include <cstring>
#include <stdexcept>

#include "framework/foundation/Conversions.h"
#include "framework/foundation/LanguageSupport.h"

namespace
{
constexpr WORD ReadAsUnsigned = AsUInt32 | AsDouble;
constexpr WORD WriteAsUnsigned = AsInt8 | AsUInt8 | AsUInt32;
constexpr WORD WriteAsSigned = AsInt8 | AsInt16 | AsInt32;
constexpr WORD WriteAsReal = AsInt8 | AsInt16 | AsUInt8 | AsFloat;

// The limits are doubles, which hold each 32-bit integer exactly. The rights to read and to write
// differ: an EUInt8 may be read as AsUInt16 but not written so.
constexpr NumberType NumberTypes[] = {
    {EUInt8,  1, 0,            0xFF,       ReadAsUnsigned | AsUInt8 | AsUInt16 | AsInt32, WriteAsUnsigned                   },
    {EUInt16, 2, 0,            0xFFFF,     ReadAsUnsigned | AsUInt16,                     WriteAsUnsigned | AsUInt16        },
    {EUInt24, 3, 0,            0xFFFFFF,   ReadAsUnsigned,                                WriteAsUnsigned | AsUInt16        },
    {EUInt32, 4, 0,            0xFFFFFFFF, ReadAsUnsigned,                                WriteAsUnsigned | AsUInt16        },
    {EInt8,   1, -0x80,        0x7F,       AsInt8 | AsInt16 | AsInt32 | AsDouble,         AsInt8 | AsInt32                  },
    {EInt16,  2, -0x8000,      0x7FFF,     AsInt16 | AsInt32 | AsDouble,                  WriteAsSigned | AsUInt8           },
    {EInt24,  3, -0x800000,    0x7FFFFF,   AsInt32 | AsDouble,                            WriteAsSigned                     },
    {EInt32,  4, -2147483648., 0x7FFFFFFF, AsInt32 | AsDouble,                            WriteAsSigned | AsUInt8 | AsUInt16},
    {EFloat,  4, -FLT_MAX,     FLT_MAX,    AsFloat | AsDouble,                            WriteAsReal                       },
    {EDouble, 8, -DBL_MAX,     DBL_MAX,    AsDouble,                                      WriteAsReal | AsDouble            },
};

uint64_t Encode(EValueType type, double value)
{
    if (type == EDouble) return std::bit_cast<uint64_t>(value);
    if (type == EFloat) return std::bit_cast<uint32_t>(static_cast<float>(value));
    // The way over int64_t gives a negative number its two's complement; a direct cast to an
    // unsigned type would be undefined. A fraction is cut toward zero.
    return static_cast<uint64_t>(static_cast<int64_t>(value));
}

double Decode(EValueType type, size_t size, uint64_t bits)
{
    if (type == EDouble) return std::bit_cast<double>(bits);
    if (type == EFloat) return std::bit_cast<float>(static_cast<uint32_t>(bits));

    // Moving the number to the top drops what lies above its size and puts its sign bit at bit 63,
    // so that the shift back extends the sign. An EInt24 of 0xFFFFFE goes up by 40 bits and comes
    // back as -2.
    const size_t unused = 8 * (sizeof(bits) - size);
    bits <<= unused;
    if (IsSignedType(type)) return static_cast<double>(static_cast<int64_t>(bits) >> unused);
    return static_cast<double>(bits >> unused);
}
}  // namespace

const NumberType& GetNumberType(EValueType type)
{
    return *std::ranges::find(NumberTypes, type, &NumberType::type);
}

double CNumberValueWrapper::GetValue() const
{
    uint64_t bits = 0;
    std::memcpy(&bits, GetOctets(CurrentImage).data(), GetSize());
    return Decode(GetType(), GetSize(), bits);
}

void CNumberValueWrapper::SetValue(double value)
{
    const uint64_t bits = Encode(GetType(), value);
    // Compares what would be read back, so 0.1 set twice in a float counts as unchanged the second
    // time. An equal value is neither written nor announced.
    if (Decode(GetType(), GetSize(), bits) == GetValue()) return;

    Write(0, {reinterpret_cast<const BYTE*>(&bits), GetSize()});
    Announce();
}

bool CNumberValueWrapper::Fits(double value) const
{
    const NumberType& type = GetNumberType(GetType());
    if (type.type == EFloat) return std::isfinite(static_cast<float>(value));
    // NaN fails here too, as comparisons with it are false.
    return value >= type.minimum && value <= type.maximum;
}

_bstr_t CNumberValueWrapper::ToString() const
{
    return CConversions::double_to_bstr(GetValue());
}

double CNumberValueWrapper::GetNumber(NumberAccess access) const
{
    if (!(GetNumberType(GetType()).readAs & access)) throw std::exception();
    return GetValue();
}

void CNumberValueWrapper::SetNumber(NumberAccess access, double value)
{
    if (!(GetNumberType(GetType()).writtenAs & access)) throw std::exception();
    // A real type is written without the check. An integer that does not fit never reaches
    // SetValue: it throws below or, with the remaining accesses, the old value stays.
    if (IsRealType(GetType()) || Fits(value)) return SetValue(value);

    if (GetType() == EInt24)
        throw std::range_error("Int32 used for Int24Parameters is bigger than INT24_MAX");
    if (access == AsUInt32)
        throw std::range_error(
            static_cast<const char*>(GetLanguageText(L"EDMERROR_ENGINEERING_VALUE_OUT_OF_RANGE")));
}

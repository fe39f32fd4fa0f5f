/*
 * Converts values between text, numbers and the octets that travel on the bus. A table gives each
 * type name a kind and a size, and Find returns its row, on which the conversions are then called.
 * Numeric text goes through FromNumber, so text and numbers share one rule for octet order, while
 * dates and times are parsed and packed separately. ToNumber is the way back for the numeric kinds
 * and refuses the others. Text or numbers that do not suit the type end in an exception, not in an
 * error value.
 */
#include "bench/positioner/ValueType.h"

#include <algorithm>
#include <bit>
#include <chrono>
#include <cstdint>
#include <cstdio>
#include <iterator>
#include <stdexcept>

namespace Bench
{
namespace
{
constexpr ValueType Types[] = {
    {"u8",        ValueType::Unsigned, 1  },
    {"u16",       ValueType::Unsigned, 2  },
    {"u32",       ValueType::Unsigned, 4  },
    {"i8",        ValueType::Signed,   1  },
    {"i16",       ValueType::Signed,   2  },
    {"i32",       ValueType::Signed,   4  },
    {"float",     ValueType::Float,    4  },
    {"bits8",     ValueType::Flags,    1  },
    {"bits16",    ValueType::Flags,    2  },
    {"bits32",    ValueType::Flags,    4  },
    {"text8",     ValueType::Text,     8  },
    {"text32",    ValueType::Text,     32 },
    {"octets1",   ValueType::Hex,      1  },
    {"octets2",   ValueType::Hex,      2  },
    {"octets8",   ValueType::Hex,      8  },
    {"octets16",  ValueType::Hex,      16 },
    {"octets32",  ValueType::Hex,      32 },
    {"octets64",  ValueType::Hex,      64 },
    {"octets128", ValueType::Hex,      128},
    {"date",      ValueType::Date,     7  },
    {"time",      ValueType::Time,     6  },
    {"stamp",     ValueType::Stamp,    8  },
    {"duration",  ValueType::Duration, 6  },
};

// Reverses the bits, so 0x06 becomes 0x60. Doing it twice restores the octet, which is why
// FromNumber and ToNumber can share it.
BYTE Mirror(BYTE octet)
{
    BYTE result = 0;
    for (int bit = 0; bit < 8; ++bit)
        if (octet >> bit & 1) result |= 0x80 >> bit;
    return result;
}

// Adds the lowest octets of a number, most significant first.
void Append(Octets& octets, uint64_t number, unsigned size)
{
    while (size-- > 0) octets.push_back(static_cast<BYTE>(number >> 8 * size));
}

// Needs all six numbers, as in "2024-05-15 01:02:03"; a date alone is refused. The octets are
// added behind those already there.
void AppendMoment(Octets& octets, ValueType::Kind kind, const std::string& text)
{
    using namespace std::chrono;

    int y, m, d, hour, minute, second;
    if (std::sscanf(text.c_str(), "%d-%d-%d %d:%d:%d", &y, &m, &d, &hour, &minute, &second) != 6)
        throw std::invalid_argument("\"" + text + "\" is no date and time");

    const sys_days date = year(y) / m / d;
    // Counted from midnight: 01:02:03 gives 3723000.
    const uint64_t milliseconds = ((hour * 60 + minute) * 60 + second) * 1000;
    const auto daysSince = [&](int first) -> uint64_t
    { return (date - sys_days(year(first) / 1 / 1)).count(); };
    switch (kind)
    {
    case ValueType::Date:
        // Seconds and milliseconds share two octets; second 59 gives 59000, which still fits.
        Append(octets, second * 1000, 2);
        Append(octets, minute, 1);
        Append(octets, hour, 1);
        // The weekday, Monday 1 to Sunday 7, takes the upper three bits and the day the lower
        // five: Wednesday the 15th gives 0x6F.
        Append(octets, weekday(date).iso_encoding() << 5 | d, 1);
        Append(octets, m, 1);
        Append(octets, y % 100, 1);
        break;
    case ValueType::Time:
        Append(octets, milliseconds, 4);
        Append(octets, daysSince(1984), 2);
        break;
    default:
        // Counts in 1/32 milliseconds, so a second is 32000. The 64 bits of daysSince matter: in
        // an int the product would overflow after 24 days.
        Append(octets, (daysSince(1972) * 86400000 + milliseconds) * 32, 8);
    }
}
}  // namespace

std::string ToHex(const Octets& octets)
{
    constexpr const char* Digits = "0123456789ABCDEF";
    std::string text;
    for (BYTE octet : octets) text += {Digits[octet >> 4], Digits[octet & 15]};
    return text;
}

// Checks length and digits first, because std::stoul would also accept blanks, signs and a partly
// valid pair. Empty text gives no octets.
Octets FromHex(const std::string& text)
{
    if (text.size() % 2 || text.find_first_not_of("0123456789ABCDEFabcdef") != std::string::npos)
        throw std::invalid_argument("\"" + text + "\" is not hexadecimal");
    Octets result;
    for (size_t i = 0; i < text.size(); i += 2)
        result.push_back(static_cast<BYTE>(std::stoul(text.substr(i, 2), nullptr, 16)));
    return result;
}

const ValueType& ValueType::Find(const std::string& name)
{
    const auto found =
        std::find_if(std::begin(Types), std::end(Types), [&](auto& type) { return name == type.name; });
    if (found == std::end(Types)) throw std::invalid_argument("unknown type " + name);
    return *found;
}

Octets ValueType::FromText(const std::string& text) const
{
    Octets result;
    switch (kind)
    {
    case Text:
        result.assign(text.begin(), text.end());
        // Only short text is padded; longer text keeps its length and fails the size check at the
        // end.
        if (text.size() < size) result.resize(size, ' ');
        break;
    case Hex:
        result = FromHex(text);
        if (result.size() < size) result.resize(size);
        break;
    case Date:
    case Time:
    case Stamp:
        // A lone 0 means all octets zero, since AppendMoment would refuse it.
        if (text == "0")
            result.resize(size);
        else
            AppendMoment(result, kind, text);
        break;
    case Duration:
        // The text is in seconds: 90061 becomes 3661000 milliseconds and 1 day.
        Append(result, std::stoul(text) % 86400 * 1000, 4);
        Append(result, std::stoul(text) / 86400, 2);
        break;
    default:
        result = FromNumber(std::stod(text));  // also takes 0x1F
    }
    if (result.size() != size) throw std::invalid_argument("\"" + text + "\" does not fit " + name);
    return result;
}

Octets ValueType::FromNumber(double value) const
{
    Octets result;
    switch (kind)
    {
    case Unsigned:
    case Signed:
        // The step through int64_t keeps negative numbers in two's complement: -2 as i16 gives FF
        // FE. Fractions are cut off.
        Append(result, static_cast<uint64_t>(static_cast<int64_t>(value)), size);
        break;
    case Float:
        Append(result, std::bit_cast<uint32_t>(static_cast<float>(value)), size);
        break;
    case Flags:  // flag 0 is the first bit on the bus
        // The lowest octet goes first, each one mirrored: 1 as bits16 gives 80 00.
        for (unsigned i = 0; i < size; ++i)
            result.push_back(Mirror(static_cast<BYTE>(static_cast<int64_t>(value) >> 8 * i)));
        break;
    default:
        throw std::invalid_argument(std::string(name) + " is no number");
    }
    return result;
}

double ValueType::ToNumber(const Octets& octets) const
{
    uint64_t number = 0;
    switch (kind)
    {
    case Unsigned:
    case Signed:
    case Float:
        for (BYTE octet : octets) number = number << 8 | octet;
        break;
    case Flags:
        for (unsigned i = 0; i < size; ++i) number |= static_cast<uint64_t>(Mirror(octets[i])) << 8 * i;
        break;
    default:
        throw std::invalid_argument(std::string(name) + " is no number");
    }

    // For signed types, shifting up and back copies the sign bit into the unused upper bits: FF FE
    // as i16 becomes -2, not 65534.
    const unsigned unused = 64 - 8 * size;
    if (kind == Float) return std::bit_cast<float>(static_cast<uint32_t>(number));
    if (kind == Signed) return static_cast<double>(static_cast<int64_t>(number << unused) >> unused);
    return static_cast<double>(number);
}
}  // namespace Bench

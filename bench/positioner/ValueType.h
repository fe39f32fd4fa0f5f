#pragma once

#include <string>
#include <vector>

#include "platform/com/Com.h"

namespace Bench
{
using Octets = std::vector<BYTE>;

std::string ToHex(const Octets& octets);
Octets FromHex(const std::string& text);

// How a value travels on the bus, by the names that the device's text file uses.
struct ValueType
{
    enum Kind
    {
        Unsigned,
        Signed,
        Float,
        Flags,
        Text,
        Hex,
        Date,
        Time,
        Stamp,
        Duration
    };

    const char* name;
    Kind kind;
    unsigned size;  // octets

    static const ValueType& Find(const std::string& name);

    Octets FromText(const std::string& text) const;
    Octets FromNumber(double value) const;
    double ToNumber(const Octets& octets) const;
};
}  // namespace Bench

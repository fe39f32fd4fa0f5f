#pragma once

#include <vector>

#include "platform/com/Com.h"

// Numbers, truth values and octets to text and back, in the "C" locale whatever the frame application has
// set. A text that is not such a value throws std::invalid_argument "Input is empty", std::runtime_error
// "Input format is not valid" or "Value is out of range".
class CConversions
{
public:
    static _bstr_t bool_to_bstr(bool value);                  // "1", "0"
    static _bstr_t variant_bool_to_bstr(VARIANT_BOOL value);  // "VARIANT_TRUE", "VARIANT_FALSE"
    static _bstr_t long_to_bstr(long value);
    static _bstr_t ulong_to_bstr(unsigned long value);
    static _bstr_t int_to_bstr(int value);
    static _bstr_t uint_to_bstr(unsigned value);
    static _bstr_t double_to_bstr(double value);  // 18 significant digits
    static _bstr_t char_to_bstr(signed char value);
    static _bstr_t byte_to_bstr(BYTE value);
    static _bstr_t to_hex_string(const BYTE* data, size_t length);  // upper case

    static VARIANT_BOOL bool_to_variant_bool(bool value) { return value ? VARIANT_TRUE : VARIANT_FALSE; }
    static bool variant_bool_to_bool(VARIANT_BOOL value) { return value == VARIANT_TRUE; }

    static long to_long(const _bstr_t& text, int radix);
    static int to_int(const _bstr_t& text, int radix);
    static short to_short(const _bstr_t& text, int radix);
    static signed char to_char(const _bstr_t& text, int radix);
    static unsigned long to_ulong(const _bstr_t& text, int radix);
    static unsigned to_uint(const _bstr_t& text, int radix);
    static unsigned short to_ushort(const _bstr_t& text, int radix);
    static BYTE to_byte(const _bstr_t& text, int radix);
    static BYTE bstr_to_byte(const _bstr_t& text, int radix) { return to_byte(text, radix); }
    static double to_double(const _bstr_t& text);
    static bool to_bool(const _bstr_t& text);  // 1, true, 0, false and the empty text
    static std::vector<BYTE> to_byte_array(const _bstr_t& text, bool ignoreBlanks);

    static _bstr_t RemoveBlanks(const _bstr_t& text);
};

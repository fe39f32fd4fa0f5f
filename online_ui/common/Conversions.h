#pragma once

#include "framework/foundation/Conversions.h"

// What the control needs beyond CConversions, with the same failures.

// The leading decimal number, or 0; it never fails. It wraps like an unsigned number, so that a mask with the
// top bit survives.
long BstrToLong(const _bstr_t& text);

// Decimal, between any blanks. A number that does not fit is a failure of the format.
long long StringToInt64(const _bstr_t& text);
unsigned long long StringToUInt64(const _bstr_t& text);

_bstr_t Int64ToString(long long value);
_bstr_t UInt64ToString(unsigned long long value);

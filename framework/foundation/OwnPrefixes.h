#pragma once

#include "platform/com/Com.h"

// Our selections match names as they are written, but each frame application may choose its own prefixes for
// the namespaces of FDT. This gives its document with ours; one that has them already comes back as it is.
_bstr_t UseOwnPrefixes(const _bstr_t& text);

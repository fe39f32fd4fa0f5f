#pragma once

#include "platform/com/Com.h"

// Empty when the value is missing, no text, or longer than 255 characters.
_bstr_t ReadRegistryString(HKEY root, const wchar_t* key, const wchar_t* name);

// TTS_BALLOON where the system has balloons, else 0.
DWORD GetToolTipStyle();

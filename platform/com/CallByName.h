#pragma once

#include <initializer_list>

#include "platform/com/Com.h"

// Calls a method of an interface whose slots we do not know; with a result it may also be a property. The
// arguments stand in the method's order. Gives the method's own HRESULT.
HRESULT CallByName(IDispatch& object, const wchar_t* name, std::initializer_list<_variant_t> arguments,
                   _variant_t* result = nullptr);

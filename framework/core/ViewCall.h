#pragma once

#include "framework/foundation/Conversions.h"
#include "framework/foundation/Guard.h"

// A call of a user interface into the DTM. A failure goes to the log; the caller gets E_FAIL, with no text
// and a flag that says no.

template <class Body>
HRESULT ServeView(const CLocation& here, Body&& body)
{
    return FAILED(Guard(here, body)) ? E_FAIL : S_OK;
}

template <class Body>
HRESULT ServeView(const CLocation& here, BSTR* result, Body&& body)
{
    if (!result) return E_POINTER;
    *result = nullptr;
    return ServeView(here, [&] { *result = body().copy(); });
}

template <class Body>
HRESULT ServeView(const CLocation& here, VARIANT_BOOL* result, Body&& body)
{
    if (!result) return E_POINTER;
    *result = VARIANT_FALSE;
    return ServeView(here, [&] { *result = CConversions::bool_to_variant_bool(body()); });
}

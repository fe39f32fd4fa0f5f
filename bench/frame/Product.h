#pragma once

#include <stdexcept>

#include "platform/com/Com.h"

// All that the bench knows of the product. It is what a customer's frame finds in the registry and in the
// DTM's list of functions.
namespace Bench
{
constexpr long OnlineParameterization = 3;  // the function whose documentation is the review page

// A new DTM object from the registered library.
inline IUnknownPtr CreateProduct()
{
    IUnknownPtr dtm;
    if (FAILED(dtm.CreateInstance(L"Merolin500Qerit.DTMCore", nullptr, CLSCTX_INPROC_SERVER)))
        throw std::runtime_error("The DTM cannot be created. Is Qerit_FF_DTM.dll registered?");
    return dtm;
}
}  // namespace Bench

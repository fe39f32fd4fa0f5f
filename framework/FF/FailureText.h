#pragma once

#include "framework/foundation/BaseException.h"

// For the user: why the device could not be asked, and what to do. Takes what the access to the device
// throws.
_bstr_t DescribeFailure(const CBaseException& failure);

// The sentence that tells what has failed, and behind it the reason.
_bstr_t AddReason(const _bstr_t& sentence, const CBaseException& failure);

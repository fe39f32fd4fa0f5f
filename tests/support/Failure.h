#pragma once

#include "framework/foundation/BaseException.h"

// What a call throws; an exception without an error when it throws none.
template <class Call>
CBaseException GetFailure(Call&& call)
{
    try
    {
        call();
    }
    catch (const CBaseException& error)
    {
        return error;
    }
    return {};
}

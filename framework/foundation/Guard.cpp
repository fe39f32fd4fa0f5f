/*
 * Turns whatever exception is in flight into one form, CBaseException plus texts for the log.
 * CCurrentFailure rethrows the exception to find its type, LogCurrentFailure writes the result and
 * returns an HRESULT, and RethrowCurrentFailure throws it on. All three need an exception being
 * handled, since a bare throw without one ends the process.
 */
#include "framework/foundation/Guard.h"

#include "framework/foundation/Conversions.h"
#include "framework/foundation/Logger.h"
#include "framework/foundation/ProcessObjects.h"

CCurrentFailure::CCurrentFailure(const CLocation& here) : location(here.GetText())
{
    try
    {
        // The catch clauses below sort the exception by type. Where a clause sets no location, the
        // one taken from "here" stays.
        throw;
    }
    catch (const CBaseException& error)
    {
        exception = error;
        location = error.GetLocation();
        message = error.GetDescription();
        details = error.GetAdditionalText();
    }
    catch (const _com_error& error)
    {
        exception = CBaseException(here, error);
        message = L"COM exception";
        details = exception.GetAdditionalText();
    }
    catch (const _bstr_t& text)
    {
        exception = CBaseException(here, text, {});
        message = text;
    }
    catch (const std::exception& error)
    {
        exception = CBaseException(here, error);
        message = L"C++ Exception";
        details = exception.GetAdditionalText();
    }
    catch (const IBaseExceptionAdapter& error)
    {
        exception = CBaseException(here, error);
        location = error.GetLocation();
        message =
            L"IBaseExceptionAdapter Exception, ErrorCode=" + CConversions::uint_to_bstr(error.GetErrorCode());
        details = exception.GetAdditionalText();
    }
    catch (...)
    {
        exception = CBaseException(here, ErrorUnknown);
        message = L"Unhandled Exception";
    }
}

HRESULT LogCurrentFailure(const CLocation& here, const _bstr_t& context)
{
    try
    {
        const CCurrentFailure failure(here);
        GetLogger().Log(LOG_LEVEL_ERROR, context, CLocation(failure.location), failure.message,
                        failure.details);
        return ErrorCodeHResult(failure.exception.GetErrorCode());
    }
    catch (...)  // no memory left for the texts
    {
        // Guard calls this from its own catch clause, so an exception leaving here would cross the
        // boundary that Guard closes.
        return E_OUTOFMEMORY;
    }
}

void RethrowCurrentFailure(const CLocation& here)
{
    try
    {
        throw;
    }
    catch (const CBaseException& error)
    {
        // An exception thrown from this clause is not caught by the catch (...) beside it, so it
        // reaches the caller.
        error.Rethrow(here);
    }
    catch (...)
    {
    }
    // The inner handler has ended, so the exception in flight is the caller's again and
    // CCurrentFailure can rethrow it for conversion.
    throw CCurrentFailure(here).exception;
}

#pragma once

#include <type_traits>
#include <utility>

#include "framework/foundation/BaseException.h"
#include "platform/com/FloatingPoint.h"

// Failures cross a boundary in one of two ways, and nowhere else are exceptions told apart:
// - Guard ends them: into the log, the caller gets a result. For COM methods, threads and window procedures.
//   The body calculates with settings of our own, whatever the caller's are.
// - Convert passes them on as CBaseException with this place in front of its trail. For inner layers.

// The exception in flight as the log shows it. Only inside a catch clause.
struct CCurrentFailure
{
    explicit CCurrentFailure(const CLocation& here);

    CBaseException exception;  // without "here" in its trail when it was one before
    _bstr_t location;
    _bstr_t message;
    _bstr_t details;
};

// Logs the exception in flight and gives its HRESULT. Only inside a catch clause.
HRESULT LogCurrentFailure(const CLocation& here, const _bstr_t& context = {});

// Throws the exception in flight on as CBaseException. Only inside a catch clause.
[[noreturn]] void RethrowCurrentFailure(const CLocation& here);

// A body whose result nobody would see does not compile: that is a case for GuardResult.
template <class Body>
concept BodyWithoutResult = std::is_void_v<std::invoke_result_t<Body>>;

template <BodyWithoutResult Body>
HRESULT Guard(const CLocation& here, Body&& body, const _bstr_t& context = {})
{
    const CUsualFloatingPoint floatingPoint;
    try
    {
        body();
        return S_OK;
    }
    catch (...)
    {
        return LogCurrentFailure(here, context);
    }
}

// Guard for a body with a result of its own; after a failure the caller gets "otherwise".
template <class Result, class Body>
Result GuardResult(const CLocation& here, Result otherwise, Body&& body, const _bstr_t& context = {})
{
    const CUsualFloatingPoint floatingPoint;
    try
    {
        return body();
    }
    catch (...)
    {
        LogCurrentFailure(here, context);
        return otherwise;
    }
}

template <class Body>
std::invoke_result_t<Body> Convert(const CLocation& here, Body&& body)
{
    try
    {
        return std::forward<Body>(body)();
    }
    catch (...)
    {
        RethrowCurrentFailure(here);
    }
}

// Guard for a COM method whose caller also gets error information.
template <BodyWithoutResult Body>
HRESULT GuardWithErrorInfo(const CLocation& here, Body&& body, const _bstr_t& context = {})
{
    const auto report = [&]
    {
        try
        {
            Convert(here, body);
        }
        catch (const CBaseException& failure)
        {
            failure.SetErrorInfo(CLSID_NULL, IID_NULL);
            throw;
        }
    };
    return Guard(here, report, context);
}

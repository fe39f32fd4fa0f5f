#pragma once

#include <exception>

#include "framework/foundation/ErrorCode.h"
#include "framework/foundation/Location.h"

// Exceptions of other modules reach us through this interface, which Qerit_FF_DTM.dll exports.
class IBaseExceptionAdapter
{
public:
    IBaseExceptionAdapter() = default;
    IBaseExceptionAdapter(const IBaseExceptionAdapter&) = default;
    IBaseExceptionAdapter& operator=(const IBaseExceptionAdapter&) { return *this; }
    virtual ~IBaseExceptionAdapter();

    virtual WORD GetErrorCode() const = 0;
    virtual _bstr_t GetLocation() const = 0;
    virtual _bstr_t GetErrorText() const = 0;
};

// The one exception of this system. Each layer that passes it on puts its own place in front of the trail.
class CBaseException
{
public:
    CBaseException() = default;  // no failure yet: HasError is false
    CBaseException(const CLocation& here, WORD code, const _bstr_t& additionalText = {});
    CBaseException(const CLocation& here, const _bstr_t& description, const _bstr_t& additionalText);
    CBaseException(const CLocation& here, const _com_error& error);
    CBaseException(const CLocation& here, const std::exception& error);
    CBaseException(const CLocation& here, const CBaseException& inner);
    CBaseException(const CLocation& here, const IBaseExceptionAdapter& error);
    CBaseException(const CBaseException&) = default;
    CBaseException& operator=(const CBaseException&) = default;
    virtual ~CBaseException() = default;

    virtual _bstr_t GetDescription() const;  // the text for the user, in the current language
    [[noreturn]] virtual void Rethrow(const CLocation& here) const;

    WORD GetErrorCode() const { return m_code; }
    bool HasError() const { return m_hasError; }
    _bstr_t GetLocation() const { return m_location; }
    _bstr_t GetAdditionalText() const { return m_additionalText; }

    _bstr_t Format(const _bstr_t& pattern) const;  // %m description, %d additional text, %s trail; each once
    HRESULT SetErrorInfo(const CLSID& classId, const IID& interfaceId) const;

    static _bstr_t FormatLocation(const char* function, const char* file, unsigned line);

private:
    _bstr_t m_location;  // one place a line, the latest first
    _bstr_t m_additionalText;
    _bstr_t m_description;
    WORD m_code = ErrorNotSpecified;
    bool m_hasError = false;
};

// What the system knows of a COM error: description, message and source.
_bstr_t GetComErrorReport(const _com_error& error);

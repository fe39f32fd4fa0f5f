#pragma once

#include <stdexcept>
#include <vector>

#include "DeviceModel/parameters/Method.h"
#include "DeviceModel/parameters/ParameterTypes.h"

class CMethodCopy;

// The parameters that a text shows as "%{0}", "%{1}" and so on.
using ShownParameters = std::vector<ParameterID>;

// A built-in that needs neither the user nor the device. Like all built-ins it lives for one call.
class CBuiltInBasicBase
{
public:
    virtual ~CBuiltInBasicBase() = default;
    virtual void Execute() {}
    BuiltInResult GetReturnCode() const { return m_result; }

protected:
    BuiltInResult m_result = BuiltInResult::Refused;
};

// A built-in that talks to the device. Until it has succeeded, it has failed.
class CBuiltinComBase
{
public:
    explicit CBuiltinComBase(CMethodCopy& store) : m_store(store) {}
    virtual ~CBuiltinComBase() = default;
    virtual void Execute() = 0;
    BuiltInResult GetResult() const { return m_result; }

protected:
    CMethodCopy& m_store;
    BuiltInResult m_result = BuiltInResult::CommunicationFailure;
};

// The user has cancelled the method.
class cancel_exception : public std::runtime_error
{
public:
    cancel_exception() : runtime_error("BuiltIn canceled!") {}
};

// A placeholder in a text names nothing that can be shown.
class invalid_message_exception : public std::runtime_error
{
public:
    invalid_message_exception() : runtime_error("Input message is invalid!") {}
};

enum class AbortCode : LONG
{
    CommunicationFailure = 5,
    MethodAbort = 7,
};

// A built-in ends the method.
class CBuiltInAbortException
{
public:
    CBuiltInAbortException(AbortCode code, const _bstr_t& text) : m_code(code), m_text(text) {}
    CBuiltInAbortException(const CBuiltInAbortException&) = default;
    virtual ~CBuiltInAbortException() = default;

    AbortCode GetCode() const { return m_code; }
    _bstr_t GetText() const { return m_text; }
    void SetText(const _bstr_t& text) { m_text = text; }

private:
    AbortCode m_code;
    _bstr_t m_text;
};

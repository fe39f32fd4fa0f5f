#pragma once

#include <optional>

#include "framework/dtm/base/DTMForwarder.h"
#include "framework/foundation/Conversions.h"
#include "framework/foundation/Guard.h"
#include "framework/foundation/ProcessObjects.h"

// One call into the DTM. It is logged and checked against the DTM's state, then its body runs with the
// implementation object. No failure leaves: it goes to the log, and each form says what the caller gets.
class CEntry
{
public:
    CEntry(const CDTMForwarder& dtm, const CLocation& here, std::optional<FdtCondition> condition = {},
           const wchar_t* logMessage = nullptr)
        : m_dtm(dtm), m_here(here), m_condition(condition), m_context(dtm.GetInstanceText())
    {
        Log(LOG_LEVEL_LIBRARY_TRACE, logMessage, {});
    }

    // S_OK in any case.
    template <class Body>
    HRESULT Do(Body&& body) const
    {
        Try(body);
        return S_OK;
    }

    // E_FAIL after a failure.
    template <class Body>
    HRESULT Try(Body&& body) const
    {
        const auto run = [&] { body(*Admit()); };
        return FAILED(Guard(m_here, run, m_context)) ? E_FAIL : S_OK;
    }

    // S_OK and the body's yes or no; no after a failure.
    template <class Body>
    HRESULT Ask(VARIANT_BOOL* result, Body&& body) const
    {
        if (!result) return E_POINTER;
        *result = VARIANT_FALSE;
        return Do([&](CDTMBaseImpl& impl) { *result = CConversions::bool_to_variant_bool(body(impl)); });
    }

    // S_OK and the text as far as the body has got.
    template <class Body>
    HRESULT Fetch(BSTR* result, Body&& body) const
    {
        if (!result) return E_POINTER;
        *result = nullptr;
        _bstr_t text;
        Try([&](CDTMBaseImpl& impl) { body(impl, text); });
        const auto handOut = [&] { *result = text.copy(); };
        Guard(m_here, handOut, m_context);
        return S_OK;
    }

    void Log(LogLevel level, const wchar_t* message, const wchar_t* details) const
    {
        if (GetLogger().IsLogged(level)) GetLogger().Log(level, m_context, m_here, message, details);
    }

    const CLocation& GetLocation() const { return m_here; }
    const _bstr_t& GetContext() const { return m_context; }

private:
    // The implementation object, if the DTM's state allows the call. Throws.
    std::shared_ptr<CDTMBaseImpl> Admit() const
    {
        std::shared_ptr<CDTMBaseImpl> impl = m_dtm.GetImpl();
        if (m_condition) impl->VerifyCondition(*m_condition);
        return impl;
    }

    const CDTMForwarder& m_dtm;
    const CLocation m_here;
    const std::optional<FdtCondition> m_condition;
    const _bstr_t m_context;
};

// Shows the user an error that ends nothing but the call.
inline void SignalErrorCode(IDTMNotification& notification, ErrorCode code)
{
    notification.SignalError(CBaseException("", code).GetDescription());
}

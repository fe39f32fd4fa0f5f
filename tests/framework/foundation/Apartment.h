/*
 * Gives a test a second thread that keeps serving calls, and an object whose LockDataSet forwards
 * to a function, so that calls can cross between two apartments. The constructor returns only when
 * the preparation has run on the new thread. Both threads wait with a message pump, so calls can
 * reach either of them meanwhile.
 */
#pragma once

#include <functional>

#include "framework/foundation/MessagePump.h"
#include "framework/foundation/Thread.h"
#include "platform/com/Object.h"
#include "platform/interfaces/FdtInterfaces.h"

// A thread with an apartment that serves calls until this object goes.
class CApartment
{
public:
    explicit CApartment(const std::function<void()>& prepare)
    {
        Threading::BeginThread(m_thread,
                               [this, prepare]
                               {
                                   prepare();
                                   // Set only after prepare has returned, so the creator may read
                                   // whatever prepare stored through references as soon as the
                                   // constructor is done.
                                   m_ready.Set();
                                   WaitForHandleWithMessagePump(m_end.GetHandle(), INFINITE);
                               });
        WaitForHandleWithMessagePump(m_ready.GetHandle(), INFINITE);
    }
    CApartment(const CApartment&) = delete;
    CApartment& operator=(const CApartment&) = delete;
    ~CApartment()
    {
        m_end.Set();
        // The thread still uses m_end, so the members may not go before it has finished.
        WaitForHandleWithMessagePump(m_thread.GetHandle(), INFINITE);
    }

private:
    Threading::CEvent m_ready{true, false}, m_end{true, false};
    Threading::CThreadHandle m_thread;
};

// A frame application whose LockDataSet runs a function.
class CContainer : public CComObject<IFdtContainer>
{
public:
    using Function = std::function<bool(const _bstr_t& systemTag)>;

    static IFdtContainerPtr Create(const Function& function)
    {
        // With false the pointer takes over the reference of the new object and adds none.
        return IFdtContainerPtr(new CContainer(function), false);
    }

    // A refusal travels in result while the return value stays S_OK, so callers must look at both.
    // An empty function throws std::bad_function_call here.
    STDMETHODIMP LockDataSet(BSTR systemTag, VARIANT_BOOL* result) override
    {
        *result = m_function(systemTag) ? VARIANT_TRUE : VARIANT_FALSE;
        return S_OK;
    }
    STDMETHODIMP SaveRequest(BSTR, VARIANT_BOOL*) override { return E_NOTIMPL; }
    STDMETHODIMP UnlockDataSet(BSTR, VARIANT_BOOL*) override { return E_NOTIMPL; }
    STDMETHODIMP GetXMLSchemaPath(BSTR*) override { return E_NOTIMPL; }

private:
    explicit CContainer(const Function& function) : m_function(function) {}

    const Function m_function;
};

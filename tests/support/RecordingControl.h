/*
 * Plays the user interface's end of the exchange with a DTM and records the updates it is sent.
 * Init keeps the DTM and registers this object with it; PrepareToRelease lets go of the DTM and
 * unregisters under the same invoke ID. UpdateUI appends to a list that WaitForUpdates polls and
 * TakeUpdates empties, all three under one mutex. Registration reads progId and locksDataSet, so
 * set them before Init.
 */
#pragma once

#include <functional>
#include <mutex>
#include <string>
#include <utility>
#include <vector>

#include "bench/frame/Wait.h"
#include "platform/com/Object.h"
#include "platform/interfaces/FdtInterfaces.h"
#include "tests/support/Text.h"

// A user interface without a window, in the apartment that made it. Opened by a frame, it registers with the
// DTM as the real one does, and unregisters when it is closed.
class CRecordingControl final : public CComObject<IUpdateUI, IDtmActiveXControl>
{
public:
    struct Update
    {
        long id;
        std::string text;

        bool operator==(const Update&) const = default;
        friend void PrintTo(const Update& update, std::ostream* out)
        {
            *out << update.id << ' ' << update.text;
        }
    };

    // The control and one reference to it.
    class CPointer
    {
    public:
        // m_control is declared before m_reference, so it is already set when GetIdentity is
        // called on it. The false makes the smart pointer take over the object's first reference
        // instead of adding another.
        CPointer() : m_control(new CRecordingControl), m_reference(m_control->GetIdentity(), false) {}
        CRecordingControl* operator->() const { return m_control; }
        operator IUnknown*() const { return m_reference; }

    private:
        CRecordingControl* m_control;
        IUnknownPtr m_reference;
    };

    _bstr_t progId = L"Bench.Control";
    bool locksDataSet = false;
    std::function<void(const Update&)> onUpdate;  // runs inside UpdateUI, after the record

    std::vector<Update> TakeUpdates()
    {
        const std::lock_guard lock(m_mutex);
        return std::exchange(m_updates, {});
    }

    // Until so many have come since the last Take.
    [[nodiscard]] bool WaitForUpdates(size_t count)
    {
        return Bench::WaitUntil(
            [&]
            {
                const std::lock_guard lock(m_mutex);
                return m_updates.size() >= count;
            });
    }

    bool IsOpen() const { return m_dtm != nullptr; }

    STDMETHODIMP UpdateUI(long id, VARIANT data) override
    {
        const Update update{id, data.vt == VT_BSTR ? Text(_bstr_t(data.bstrVal)) : "no text"};
        {
            const std::lock_guard lock(m_mutex);
            m_updates.push_back(update);
        }
        // The lock is released by now, so the handler may call TakeUpdates without a deadlock. It
        // runs from a copy, so it may also replace or clear onUpdate.
        if (const auto action = onUpdate) action(update);
        return S_OK;
    }

    STDMETHODIMP Init(BSTR invokeId, BSTR, IDtm* dtm, VARIANT_BOOL* result) override
    {
        m_invokeId = invokeId;
        m_dtm = dtm;
        // The assignment queries dtm for IDTMBaseServices and leaves m_dtm null where that is not
        // supported.
        if (!m_dtm) return E_NOINTERFACE;
        return m_dtm->RegisterActiveXControl(progId, invokeId, GetIdentity(), GetLockFlag(), result);
    }

    STDMETHODIMP PrepareToRelease(VARIANT_BOOL* result) override
    {
        *result = VARIANT_TRUE;
        // m_dtm is emptied before the call, so IsOpen is already false while the DTM unregisters,
        // and a second PrepareToRelease just answers VARIANT_TRUE.
        const IDTMBaseServicesPtr dtm = std::exchange(m_dtm, IDTMBaseServicesPtr());
        return dtm ? dtm->UnregisterActiveXControl(m_invokeId, GetLockFlag(), result) : S_OK;
    }

private:
    IUnknown* GetIdentity() { return static_cast<IUpdateUI*>(this); }
    VARIANT_BOOL GetLockFlag() const { return locksDataSet ? VARIANT_TRUE : VARIANT_FALSE; }

    IDTMBaseServicesPtr m_dtm;
    _bstr_t m_invokeId;
    std::mutex m_mutex;
    std::vector<Update> m_updates;
};

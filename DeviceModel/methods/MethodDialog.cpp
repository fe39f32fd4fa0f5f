/*
 * Passes pages from a method's thread to the user and brings answers or a cancel back. Run marks
 * the page as open, sends it, waits if the page wants an answer, and executes it unless the answer
 * is a cancel. SetResponse and SignalAbort leave their news in m_answer and m_isCancelled and set
 * the event of the current wait, if there is one. These fields are shared between threads under
 * m_section.
 */
#include "DeviceModel/methods/MethodDialog.h"

#include <utility>

#include "DeviceModel/methods/BuiltInUIBase.h"
#include "DeviceModel/methods/MethodEnvironment.h"
#include "framework/foundation/MessagePump.h"
#include "framework/foundation/NotificationSink.h"
#include "framework/foundation/UINotificationId.h"

// While this lives, answers are meant for the page.
class CMethodDialog::COpenPage
{
public:
    COpenPage(CMethodDialog& dialog, const CBuiltInUIBase& page) : m_dialog(dialog) { Set(&page); }
    COpenPage(const COpenPage&) = delete;
    COpenPage& operator=(const COpenPage&) = delete;
    ~COpenPage() { Set(nullptr); }

private:
    void Set(const CBuiltInUIBase* page)
    {
        const CAutoLock lock(m_dialog.m_section);
        m_dialog.m_page = page;
        // Cleared on opening and on closing, so an answer never passes from one page to the next.
        m_dialog.m_answer.reset();
    }

    CMethodDialog& m_dialog;
};

// An event for one wait. It is set as soon as there is an answer or a cancel, also an earlier one.
class CMethodDialog::CWakeUp
{
public:
    explicit CWakeUp(CMethodDialog& dialog) : m_dialog(dialog)
    {
        if (!m_event.GetHandle()) throw _com_error(HRESULT_FROM_WIN32(GetLastError()));
        const CAutoLock lock(dialog.m_section);
        dialog.m_wakeUp = &m_event;
        // The news may have come before this event existed; without this test the wait would miss
        // it and could last forever.
        if (dialog.m_isCancelled || dialog.m_answer) m_event.Set();
    }
    CWakeUp(const CWakeUp&) = delete;
    CWakeUp& operator=(const CWakeUp&) = delete;
    ~CWakeUp()
    {
        const CAutoLock lock(m_dialog.m_section);
        // Happens before m_event is destroyed, so another thread cannot set an event that is gone.
        m_dialog.m_wakeUp = nullptr;
    }

    HANDLE GetHandle() const { return m_event.GetHandle(); }

private:
    CMethodDialog& m_dialog;
    Threading::CEvent m_event{true, false};
};

void CMethodDialog::ForgetCancel()
{
    const CAutoLock lock(m_section);
    m_isCancelled = false;
}

void CMethodDialog::Run(CBuiltInUIBase& page)
{
    // Must come before Send: an answer that arrives while no page is open is dropped.
    const COpenPage open(*this, page);
    Send(page);
    if (page.WaitsForAnswer()) page.SetResponse(WaitForAnswer());
    if (page.GetAnswerCode() == AnswerCode::Cancel) throw cancel_exception();
    page.Execute();
}

void CMethodDialog::Send(const CBuiltInUIBase& page) const
{
    if (m_userInterface.length())
        m_environment.GetUIManager().NotifyControl(m_userInterface, UINotifyMethodPage, page.GetXML());
    else
        m_environment.GetUIManager().NotifyAllControls(UINotifyMethodPage, page.GetXML());
}

void CMethodDialog::Wait(DWORD milliseconds)
{
    ThrowIfCancelled();
    // The temporary CWakeUp lives until the end of this statement, and so for the whole wait.
    m_environment.GetClock().Wait(milliseconds, CWakeUp(*this).GetHandle());
    // The clock does not tell why it returned, so a cancel during the wait is found here.
    ThrowIfCancelled();
}

void CMethodDialog::SetResponse(const _bstr_t& answer)
{
    const CAutoLock lock(m_section);
    if (!m_page || m_answer) return;  // a page takes one answer

    const AnswerCode code = CBuiltInUIBase::ReadAnswerCode(answer);
    if (m_page->WaitsForAnswer())
    {
        m_answer = answer;
        if (m_wakeUp) m_wakeUp->Set();
    }
    else if (code == AnswerCode::Cancel)
        SignalAbort();
}

void CMethodDialog::SignalAbort()
{
    // SetResponse calls this with the lock already held, so the section has to admit the same
    // thread twice.
    const CAutoLock lock(m_section);
    m_isCancelled = true;
    if (m_wakeUp) m_wakeUp->Set();
}

_bstr_t CMethodDialog::WaitForAnswer()
{
    WaitForHandleWithMessagePump(CWakeUp(*this).GetHandle(), INFINITE);  // a page can stand for hours

    const CAutoLock lock(m_section);
    ThrowIfCancelled();       // wins over an answer that came with it
    return m_answer.value();  // a wait that has failed is no consent
}

void CMethodDialog::ThrowIfCancelled()
{
    const CAutoLock lock(m_section);
    // Reading the flag also clears it, so one cancel throws once.
    if (std::exchange(m_isCancelled, false)) throw cancel_exception();
}

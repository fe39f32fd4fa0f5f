#pragma once

#include <map>
#include <mutex>
#include <string>
#include <vector>

#include "bench/frame/Call.h"
#include "platform/com/Object.h"
#include "platform/interfaces/FdtInterfaces.h"

namespace Bench
{
// The COM object that a DTM gets as its frame. It records each call, finds the answer and keeps account of
// what the DTM has taken. Only its breaches may be touched from other threads.
class CContainer final : public CComObject<IFdtContainer, IFdtActiveX, IFdtDialog, IFdtTopology, IDtmEvents,
                                           IDtmEvents2, IDtmAuditTrailEvents, IFrameExplorerView>
{
public:
    // The frame reacts to each call that a handler has not refused.
    CContainer(const std::string& systemTag, const Handler& frame);

    const std::string& GetSystemTag() const { return m_systemTag; }
    void SetHandler(const std::string& method,
                    const Handler& handler);  // throws when there is no such method
    void LeaveOut(const IID& interfaceId) { m_leftOut.push_back(interfaceId); }
    void AddChild(const std::string& systemTag, IUnknown* dtm, const std::string& channelPath);

    std::vector<Call>& GetRecord() { return m_record; }
    bool IsLocked() const { return m_isLocked; }
    bool ShowsProgress() const { return m_showsProgress; }
    bool HasSaidGoodbye() const { return m_hasSaidGoodbye; }  // with OnPreparedToRelease
    bool MayDisconnect() const { return m_mayDisconnect; }    // after OnPreparedToReleaseCommunication

    void ExpectCommunication() { m_mayDisconnect = false; }
    void Welcome() { m_hasSaidGoodbye = false; }  // the next DTM
    void SettleAccounts();                        // what the DTM has not given back is a breach
    void Abandon();                               // the frame is gone
    void Report(const std::string& breach);
    std::vector<std::string> TakeBreaches();

    static void CheckMethod(const std::string& method);  // a slip of the pen would wait or pass for ever
    static std::string WriteDialogAnswer(const std::string& button);

    STDMETHODIMP SaveRequest(BSTR systemTag, VARIANT_BOOL* result) override;
    STDMETHODIMP LockDataSet(BSTR systemTag, VARIANT_BOOL* result) override;
    STDMETHODIMP UnlockDataSet(BSTR systemTag, VARIANT_BOOL* result) override;
    STDMETHODIMP GetXMLSchemaPath(BSTR* result) override;

    STDMETHODIMP OpenActiveXControlRequest(BSTR systemTag, BSTR functionCall, VARIANT_BOOL* result) override;
    STDMETHODIMP CloseActiveXControlRequest(BSTR invokeId, VARIANT_BOOL* result) override;

    STDMETHODIMP UserDialog(BSTR systemTag, BSTR userMessage, BSTR* result) override;

    STDMETHODIMP GetChildNodes(BSTR systemTag, BSTR channelPath, BSTR* result) override;
    STDMETHODIMP CreateChild(BSTR childDescription, BSTR channelPath, BSTR* result) override;
    STDMETHODIMP DeleteChild(BSTR systemTag, BSTR channelPath, VARIANT_BOOL* result) override;
    STDMETHODIMP GetDtmForSystemTag(BSTR systemTag, IUnknown** result) override;
    STDMETHODIMP ReleaseDtmForSystemTag(BSTR systemTag, VARIANT_BOOL* result) override;

    STDMETHODIMP OnParameterChanged(BSTR systemTag, BSTR text) override;
    STDMETHODIMP OnErrorMessage(BSTR systemTag, BSTR message) override;
    STDMETHODIMP OnProgress(BSTR systemTag, BSTR title, short percent, VARIANT_BOOL show) override;
    STDMETHODIMP OnUploadFinished(BSTR invokeId, VARIANT_BOOL success) override;
    STDMETHODIMP OnDownloadFinished(BSTR invokeId, VARIANT_BOOL success) override;
    STDMETHODIMP OnApplicationClosed(BSTR invokeId) override;
    STDMETHODIMP OnFunctionChanged(BSTR systemTag) override;
    STDMETHODIMP OnPrint(BSTR systemTag, BSTR functionCall) override;
    STDMETHODIMP OnOnlineStateChanged(BSTR systemTag, VARIANT_BOOL online) override;
    STDMETHODIMP OnPreparedToRelease(BSTR systemTag) override;
    STDMETHODIMP OnPreparedToReleaseCommunication(BSTR systemTag) override;
    STDMETHODIMP OnInvokedFunctionFinished(BSTR invokeId, VARIANT_BOOL success) override;
    STDMETHODIMP OnScanResponse(BSTR invokeId, BSTR response) override;

    STDMETHODIMP OnStateTransition(BSTR systemTag, BSTR transition) override;

    STDMETHODIMP OnStartTransaction(BSTR systemTag, VARIANT_BOOL* result) override;
    STDMETHODIMP OnAuditTrailEvent(BSTR systemTag, BSTR event) override;
    STDMETHODIMP OnEndTransaction(BSTR systemTag, VARIANT_BOOL* result) override;

    STDMETHODIMP OpenViewA(BSTR text1, BSTR text2) override;
    STDMETHODIMP OpenViewB(BSTR text1, BSTR text2) override;
    STDMETHODIMP OpenViewC(BSTR text1, BSTR text2) override;

    STDMETHODIMP Reserved7() override { return E_NOTIMPL; }
    STDMETHODIMP Reserved8() override { return E_NOTIMPL; }
    STDMETHODIMP Reserved12() override { return E_NOTIMPL; }
    STDMETHODIMP Reserved13() override { return E_NOTIMPL; }

private:
    // An object of its own, because IDtmEvents has a method of the same name and form.
    class CScanEvents final : public CComObject<IFrameScanEvents>
    {
    public:
        explicit CScanEvents(CContainer& container);
        STDMETHODIMP OnScanResponse(BSTR invokeId, BSTR response) override;

    private:
        CContainer& m_container;
    };

    struct Child
    {
        std::string systemTag;
        IUnknownPtr dtm;
        std::string channelPath;
        unsigned taken = 0;
    };

    void* FindInterface(REFIID id) override;

    Reply Serve(const Call& call);
    Reply Serve(BSTR systemTag, const Call& call);  // a call that names its DTM
    void Watch(const Call& call);
    Reply Propose(const Call& call);
    void Book(const Call& call, const Reply& reply);
    Child* FindChild(const std::string& systemTag);

    const std::string m_systemTag;
    const DWORD m_thread = GetCurrentThreadId();
    CScanEvents m_scanEvents{*this};
    Handler m_frame;
    std::map<std::string, Handler> m_handlers;
    std::vector<IID> m_leftOut;
    std::vector<Child> m_children;
    unsigned m_createdChildren = 0;
    std::vector<Call> m_record;
    bool m_isLocked = false;
    bool m_showsProgress = false;
    bool m_mayDisconnect = false;
    bool m_hasSaidGoodbye = false;

    std::mutex m_mutex;
    std::vector<std::string> m_breaches;
};
}  // namespace Bench

/*
 * Wraps the real DTM by COM aggregation, so that a test can watch calls, make them fail or act in
 * the middle of them. The interface methods here are thin: each hands its name and a lambda to
 * Pass, which checks failing, forwards the call to the inner object, runs onCall and returns the
 * inner result. Interfaces that are not implemented here are answered by the inner object through
 * FindInterface, and calls on those do not go through Pass. To its clients the pair looks like one
 * object with one identity and one reference count.
 */
#pragma once

#include <functional>
#include <set>
#include <string>

#include "platform/com/Object.h"
#include "platform/interfaces/FdtInterfaces.h"

// The registered DTM, as a part of an object that stands between it and its user interfaces.
class CRelayedDTM
    : public CComObject<IDTMBaseServices, IParameterAccess, IUserInteraction, IMethodInteraction>
{
public:
    // Passing this object as the outer unknown makes the DTM its aggregated part. If the class is
    // not registered or creation fails, CheckError throws _com_error and no object comes into
    // being.
    CRelayedDTM()
    {
        _com_util::CheckError(
            m_inner.CreateInstance(L"Merolin500Qerit.DTMCore", GetOwnUnknown(), CLSCTX_INPROC_SERVER));
    }

    // Plays the frame before the caller gets its answer. It may release everything.
    std::function<void(const std::string& method)> onCall;

    // The names are those given to Pass, spelled exactly like the methods, such as "GetItem". The
    // set is read on each call, so a test can change it between calls.
    std::set<std::string> failing;  // methods that do not reach the DTM

    // The lambda captures by reference, which is sound because Pass runs it before this method
    // returns. The same goes for the methods below.
    STDMETHODIMP CloseRequest(BSTR invokeId) override
    {
        return Pass<IDTMBaseServicesPtr>("CloseRequest",
                                         [&](auto& dtm) { return dtm.CloseRequest(invokeId); });
    }
    // The inner DTM writes straight into the caller's pointer. As usual in COM, the caller then
    // owns the string and frees it.
    STDMETHODIMP GetText(BSTR key, BSTR* text) override
    {
        return Pass<IDTMBaseServicesPtr>("GetText", [&](auto& dtm) { return dtm.GetText(key, text); });
    }
    // Locking and unlocking can fail separately: with "LockDataSet" in failing, this returns
    // E_FAIL while UnlockDataSet still reaches the DTM.
    STDMETHODIMP LockDataSet(VARIANT_BOOL* result) override
    {
        return Pass<IDTMBaseServicesPtr>("LockDataSet", [&](auto& dtm) { return dtm.LockDataSet(result); });
    }
    STDMETHODIMP UnlockDataSet(VARIANT_BOOL* result) override
    {
        return Pass<IDTMBaseServicesPtr>("UnlockDataSet",
                                         [&](auto& dtm) { return dtm.UnlockDataSet(result); });
    }
    STDMETHODIMP GetVersionInfo(BSTR* document) override
    {
        return Pass<IDTMBaseServicesPtr>("GetVersionInfo",
                                         [&](auto& dtm) { return dtm.GetVersionInfo(document); });
    }
    STDMETHODIMP GetDTMInfo(BSTR* document) override
    {
        return Pass<IDTMBaseServicesPtr>("GetDTMInfo", [&](auto& dtm) { return dtm.GetDTMInfo(document); });
    }
    STDMETHODIMP GetItem(BSTR name, VARIANT* value) override
    {
        return Pass<IDTMBaseServicesPtr>("GetItem", [&](auto& dtm) { return dtm.GetItem(name, value); });
    }
    STDMETHODIMP SetItem(BSTR name, VARIANT value, VARIANT_BOOL* result) override
    {
        return Pass<IDTMBaseServicesPtr>("SetItem",
                                         [&](auto& dtm) { return dtm.SetItem(name, value, result); });
    }
    // The control is passed on as it is, so what the DTM later calls on it goes there directly and
    // is not seen by onCall.
    STDMETHODIMP RegisterActiveXControl(BSTR progId, BSTR invokeId, IUnknown* control, VARIANT_BOOL lock,
                                        VARIANT_BOOL* result) override
    {
        return Pass<IDTMBaseServicesPtr>(
            "RegisterActiveXControl",
            [&](auto& dtm) { return dtm.RegisterActiveXControl(progId, invokeId, control, lock, result); });
    }
    STDMETHODIMP UnregisterActiveXControl(BSTR invokeId, VARIANT_BOOL unlock, VARIANT_BOOL* result) override
    {
        return Pass<IDTMBaseServicesPtr>("UnregisterActiveXControl", [&](auto& dtm)
                                         { return dtm.UnregisterActiveXControl(invokeId, unlock, result); });
    }

    // From here on the methods belong to IParameterAccess, so Pass is given that pointer type and
    // queries the inner object for it.
    STDMETHODIMP GetLayoutDescription(BSTR progId, long uiMode, BSTR* document) override
    {
        return Pass<IParameterAccessPtr>("GetLayoutDescription", [&](auto& dtm)
                                         { return dtm.GetLayoutDescription(progId, uiMode, document); });
    }
    STDMETHODIMP GetViewData(BSTR progId, long uiMode, long viewId, BSTR* document) override
    {
        return Pass<IParameterAccessPtr>("GetViewData", [&](auto& dtm)
                                         { return dtm.GetViewData(progId, uiMode, viewId, document); });
    }
    STDMETHODIMP GetControlsData(long uiMode, BSTR list, BSTR* document) override
    {
        return Pass<IParameterAccessPtr>("GetControlsData", [&](auto& dtm)
                                         { return dtm.GetControlsData(uiMode, list, document); });
    }
    // Where the name is in failing, neither kind nor document is written, so a caller must look at
    // the result before it reads them.
    STDMETHODIMP GetParameterDescription(long uiMode, long id, long* kind, BSTR* document) override
    {
        return Pass<IParameterAccessPtr>("GetParameterDescription", [&](auto& dtm)
                                         { return dtm.GetParameterDescription(uiMode, id, kind, document); });
    }
    // A refusal comes back as text beside the HRESULT; both reach the caller unchanged.
    STDMETHODIMP SetEngineeringValue(long uiMode, long id, BSTR value, BSTR* refusal) override
    {
        return Pass<IParameterAccessPtr>("SetEngineeringValue", [&](auto& dtm)
                                         { return dtm.SetEngineeringValue(uiMode, id, value, refusal); });
    }
    STDMETHODIMP ReadWriteParameters(long uiMode, BSTR key, long id, VARIANT_BOOL urgent,
                                     VARIANT_BOOL* result) override
    {
        return Pass<IParameterAccessPtr>(
            "ReadWriteParameters",
            [&](auto& dtm) { return dtm.ReadWriteParameters(uiMode, key, id, urgent, result); });
    }
    STDMETHODIMP QueueParameterWrite(long uiMode, BSTR key, long id, VARIANT_BOOL urgent,
                                     VARIANT_BOOL* result) override
    {
        return Pass<IParameterAccessPtr>(
            "QueueParameterWrite",
            [&](auto& dtm) { return dtm.QueueParameterWrite(uiMode, key, id, urgent, result); });
    }
    STDMETHODIMP CancelParameterReads(BSTR key, VARIANT_BOOL all, VARIANT_BOOL* result) override
    {
        return Pass<IParameterAccessPtr>("CancelParameterReads", [&](auto& dtm)
                                         { return dtm.CancelParameterReads(key, all, result); });
    }
    STDMETHODIMP CancelParameterWrites(BSTR key, VARIANT_BOOL all, VARIANT_BOOL* result) override
    {
        return Pass<IParameterAccessPtr>("CancelParameterWrites", [&](auto& dtm)
                                         { return dtm.CancelParameterWrites(key, all, result); });
    }
    STDMETHODIMP ManageEditSession(long uiMode, long type, BSTR data, VARIANT_BOOL* result) override
    {
        return Pass<IParameterAccessPtr>("ManageEditSession", [&](auto& dtm)
                                         { return dtm.ManageEditSession(uiMode, type, data, result); });
    }
    // Here uiMode is an output that the DTM fills, unlike in the other methods of this interface.
    STDMETHODIMP ExecuteFunctionCall(BSTR functionCall, long* uiMode) override
    {
        return Pass<IParameterAccessPtr>("ExecuteFunctionCall", [&](auto& dtm)
                                         { return dtm.ExecuteFunctionCall(functionCall, uiMode); });
    }
    STDMETHODIMP GetBlockLevelLayout(BSTR progId, long uiMode, long viewId, BSTR* document) override
    {
        return Pass<IParameterAccessPtr>(
            "GetBlockLevelLayout",
            [&](auto& dtm) { return dtm.GetBlockLevelLayout(progId, uiMode, viewId, document); });
    }

    STDMETHODIMP ShowMessage(long type, BSTR title, BSTR text) override
    {
        return Pass<IUserInteractionPtr>("ShowMessage",
                                         [&](auto& dtm) { return dtm.ShowMessage(type, title, text); });
    }
    // onCall runs after the DTM has returned its answer but before the caller sees it. It is told
    // just the method's name, neither the arguments nor the answer.
    STDMETHODIMP AskUser(long type, BSTR title, BSTR text, long buttons, long defaultButton,
                         long* answer) override
    {
        return Pass<IUserInteractionPtr>(
            "AskUser",
            [&](auto& dtm) { return dtm.AskUser(type, title, text, buttons, defaultButton, answer); });
    }

    // onCall("StartMethod") comes when the DTM has returned from the start, which by itself does
    // not say that the method has finished.
    STDMETHODIMP StartMethod(BSTR invokeId, BSTR name, VARIANT_BOOL* result) override
    {
        return Pass<IMethodInteractionPtr>("StartMethod", [&](auto& dtm)
                                           { return dtm.StartMethod(invokeId, name, result); });
    }
    STDMETHODIMP CancelMethod(BSTR invokeId, VARIANT_BOOL* result) override
    {
        return Pass<IMethodInteractionPtr>("CancelMethod",
                                           [&](auto& dtm) { return dtm.CancelMethod(invokeId, result); });
    }
    STDMETHODIMP SetMethodResponse(BSTR response, VARIANT_BOOL* result) override
    {
        return Pass<IMethodInteractionPtr>("SetMethodResponse", [&](auto& dtm)
                                           { return dtm.SetMethodResponse(response, result); });
    }

protected:
    // Pointer selects the interface to ask the inner DTM for, and call gets a reference to that
    // interface. Being protected, it also lets a derived class relay further methods in the same
    // way.
    template <class Pointer, class Call>
    HRESULT Pass(const char* method, Call call)
    {
        // Comes before all else: a failing method leaves the output parameters untouched and does
        // not run onCall.
        if (failing.contains(method)) return E_FAIL;
        // Interfaces of an aggregated object count their references on the outer one. This local
        // pointer therefore holds a reference to this object until Pass returns, even if onCall
        // releases all the others.
        const Pointer dtm = m_inner;  // which also keeps this object
        const HRESULT result = call(*dtm.GetInterfacePtr());
        // By now the DTM has done its work and filled the outputs, and the result is in a local
        // variable, so nothing the handler does changes what is returned.
        if (onCall) onCall(method);
        return result;
    }

private:
    // Looks among the interfaces implemented here first, then asks the inner object. IDispatch
    // skips the first step, so late-bound calls go to the DTM's own dispatch and pass by onCall
    // and failing.
    void* FindInterface(REFIID id) override
    {
        void* found = id == __uuidof(IDispatch) ? nullptr : CComObject::FindInterface(id);
        // The query has added a reference, which for an aggregated interface lands on this object;
        // Release takes it back, as this method returns a pointer without a reference. The test of
        // m_inner matters while the DTM is being created, when it may already query its outer
        // object.
        if (!found && m_inner && SUCCEEDED(m_inner->QueryInterface(id, &found))) Release();
        return found;
    }

    // The inner object's own unknown, the one interface whose references are counted on the inner
    // object. Holding it therefore makes no cycle, and the DTM goes when this object does.
    IUnknownPtr m_inner;
};

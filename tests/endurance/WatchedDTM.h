#pragma once

#include <gtest/gtest.h>

#include "framework/foundation/EditSession.h"
#include "platform/com/Object.h"
#include "platform/interfaces/FdtInterfaces.h"
#include "DtmSpecific/ids/ParameterIds.h"
#include "tests/endurance/Ledger.h"
#include "tests/support/Text.h"

// The registered DTM, as a part of an object that notes what user interfaces order of it.
class CWatchedDTM final : public CComObject<IParameterAccess, IMethodInteraction>
{
public:
    explicit CWatchedDTM(CLedger& ledger) : m_ledger(ledger)
    {
        _com_util::CheckError(
            m_inner.CreateInstance(L"Merolin500Qerit.DTMCore", GetOwnUnknown(), CLSCTX_INPROC_SERVER));
    }

    STDMETHODIMP SetEngineeringValue(long uiMode, long id, BSTR value, BSTR* refusal) override
    {
        EXPECT_TRUE(m_ledger.IsTouched())
            << "A control enters " << Text(value) << " into " << id << " on its own";
        const IParameterAccessPtr alive = GetAccess();
        const HRESULT result = alive->SetEngineeringValue(uiMode, id, value, refusal);
        if (uiMode == UIModeOnline)
            m_ledger.Enter(id, value, result == S_OK && refusal && !SysStringLen(*refusal));
        return result;
    }
    STDMETHODIMP QueueParameterWrite(long uiMode, BSTR key, long id, VARIANT_BOOL urgent,
                                     VARIANT_BOOL* result) override
    {
        m_ledger.Order(id);
        return GetAccess()->QueueParameterWrite(uiMode, key, id, urgent, result);
    }
    STDMETHODIMP ManageEditSession(long uiMode, long type, BSTR data, VARIANT_BOOL* result) override
    {
        switch (static_cast<EditSessionRequestType>(type))
        {
        case EditSessionRequestType::Apply:
            m_ledger.Apply();
            break;
        case EditSessionRequestType::Cancel:
            m_ledger.Discard();
            break;
        case EditSessionRequestType::ConfirmMode:
            m_ledger.Order(Ids::AOTB::MODE_BLK_TARGET2, data);
            break;
        case EditSessionRequestType::WriteItem:
            m_ledger.Order(data ? wcstoul(data, nullptr, 10) : 0);
            break;
        default:
            break;
        }
        return GetAccess()->ManageEditSession(uiMode, type, data, result);
    }
    STDMETHODIMP StartMethod(BSTR context, BSTR name, VARIANT_BOOL* result) override
    {
        m_ledger.StartProcedure();
        return GetMethods()->StartMethod(context, name, result);
    }

    STDMETHODIMP GetLayoutDescription(BSTR progId, long uiMode, BSTR* result) override
    {
        return GetAccess()->GetLayoutDescription(progId, uiMode, result);
    }
    STDMETHODIMP GetViewData(BSTR progId, long uiMode, long viewId, BSTR* result) override
    {
        return GetAccess()->GetViewData(progId, uiMode, viewId, result);
    }
    STDMETHODIMP GetControlsData(long uiMode, BSTR list, BSTR* result) override
    {
        return GetAccess()->GetControlsData(uiMode, list, result);
    }
    STDMETHODIMP GetParameterDescription(long uiMode, long id, long* type, BSTR* result) override
    {
        return GetAccess()->GetParameterDescription(uiMode, id, type, result);
    }
    STDMETHODIMP ReadWriteParameters(long uiMode, BSTR key, long id, VARIANT_BOOL urgent,
                                     VARIANT_BOOL* result) override
    {
        return GetAccess()->ReadWriteParameters(uiMode, key, id, urgent, result);
    }
    STDMETHODIMP CancelParameterReads(BSTR key, VARIANT_BOOL all, VARIANT_BOOL* result) override
    {
        return GetAccess()->CancelParameterReads(key, all, result);
    }
    STDMETHODIMP CancelParameterWrites(BSTR key, VARIANT_BOOL all, VARIANT_BOOL* result) override
    {
        return GetAccess()->CancelParameterWrites(key, all, result);
    }
    STDMETHODIMP ExecuteFunctionCall(BSTR functionCall, long* uiMode) override
    {
        return GetAccess()->ExecuteFunctionCall(functionCall, uiMode);
    }
    STDMETHODIMP GetBlockLevelLayout(BSTR progId, long uiMode, long viewId, BSTR* result) override
    {
        return GetAccess()->GetBlockLevelLayout(progId, uiMode, viewId, result);
    }
    STDMETHODIMP CancelMethod(BSTR unused, VARIANT_BOOL* result) override
    {
        return GetMethods()->CancelMethod(unused, result);
    }
    STDMETHODIMP SetMethodResponse(BSTR response, VARIANT_BOOL* result) override
    {
        return GetMethods()->SetMethodResponse(response, result);
    }

private:
    void* FindInterface(REFIID id) override
    {
        void* found = id == __uuidof(IDispatch) ? nullptr : CComObject::FindInterface(id);
        if (!found && m_inner && SUCCEEDED(m_inner->QueryInterface(id, &found))) Release();
        return found;
    }

    IParameterAccessPtr GetAccess() const { return m_inner; }
    IMethodInteractionPtr GetMethods() const { return m_inner; }

    CLedger& m_ledger;
    IUnknownPtr m_inner;
};

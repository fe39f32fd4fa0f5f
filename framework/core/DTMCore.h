/*
 * Puts the COM interfaces of the DTM in front of CDTMCoreImpl. Each interface method passes its
 * arguments unchanged to the object reached through Hold() and returns that object's HRESULT, so
 * argument checks and error handling belong behind this class. It keeps no state of its own. Only
 * FindInterface makes a decision, about the pointer that stands for the object's identity.
 */
#pragma once

#include "framework/core/DTMCoreImpl.h"
#include "framework/dtm/base/DTMObject.h"

// The COM class DTMCore. It only forwards.
class CDTMCore : public CDTMObject<CDTMCoreImpl, IDTMCore, IDtmDocumentation, IParameterAccess,
                                   IUserInteraction, IMethodInteraction, IObserveUIAccess, IDataAccess>
{
public:
    // IDtmDocumentation
    STDMETHODIMP GetDocumentation(BSTR functionCall, BSTR* result) override
    {
        // The entry methods of CDTMCoreImpl expect their caller to hold the COM object, which is
        // why the call goes through Hold() and not through a stored pointer. A new method here has
        // to do the same, within one expression, so that what Hold() returns lasts until the call
        // is over.
        return Hold()->_GetDocumentation(functionCall, result);
    }

    // IParameterAccess
    STDMETHODIMP GetLayoutDescription(BSTR progId, long uiMode, BSTR* result) override
    {
        return Hold()->GetLayoutDescription(progId, uiMode, result);
    }
    STDMETHODIMP GetViewData(BSTR progId, long uiMode, long viewId, BSTR* result) override
    {
        return Hold()->GetViewData(progId, uiMode, viewId, result);
    }
    STDMETHODIMP GetControlsData(long uiMode, BSTR listOfControls, BSTR* result) override
    {
        return Hold()->GetControlsData(uiMode, listOfControls, result);
    }
    STDMETHODIMP GetParameterDescription(long uiMode, long parameterId, long* parameterType,
                                         BSTR* result) override
    {
        return Hold()->GetParameterDescription(uiMode, parameterId, parameterType, result);
    }
    STDMETHODIMP SetEngineeringValue(long uiMode, long parameterId, BSTR value, BSTR* errorText) override
    {
        return Hold()->SetEngineeringValue(uiMode, parameterId, value, errorText);
    }
    STDMETHODIMP ReadWriteParameters(long uiMode, BSTR requesterKey, long parameterId, VARIANT_BOOL urgent,
                                     VARIANT_BOOL* result) override
    {
        return Hold()->ReadWriteParameters(uiMode, requesterKey, parameterId, urgent, result);
    }
    STDMETHODIMP QueueParameterWrite(long uiMode, BSTR requesterKey, long parameterId, VARIANT_BOOL urgent,
                                     VARIANT_BOOL* result) override
    {
        // QueueParameterWrite and ReadWriteParameters have the same signature, as have the two
        // Cancel methods below. The compiler cannot notice when one forwards to the other's
        // counterpart.
        return Hold()->QueueParameterWrite(uiMode, requesterKey, parameterId, urgent, result);
    }
    STDMETHODIMP CancelParameterReads(BSTR requesterKey, VARIANT_BOOL all, VARIANT_BOOL* result) override
    {
        return Hold()->CancelParameterReads(requesterKey, all, result);
    }
    STDMETHODIMP CancelParameterWrites(BSTR requesterKey, VARIANT_BOOL all, VARIANT_BOOL* result) override
    {
        return Hold()->CancelParameterWrites(requesterKey, all, result);
    }
    STDMETHODIMP ManageEditSession(long uiMode, long requestType, BSTR data, VARIANT_BOOL* result) override
    {
        // The request type is still a plain long at this point; the private methods of the
        // implementation work with EditSessionRequestType.
        return Hold()->_ManageEditSession(uiMode, requestType, data, result);
    }
    STDMETHODIMP ExecuteFunctionCall(BSTR functionCall, long* uiMode) override
    {
        return Hold()->ExecuteFunctionCall(functionCall, uiMode);
    }
    STDMETHODIMP GetBlockLevelLayout(BSTR progId, long uiMode, long viewId, BSTR* result) override
    {
        return Hold()->GetBlockLevelLayout(progId, uiMode, viewId, result);
    }

    // IMethodInteraction
    STDMETHODIMP StartMethod(BSTR context, BSTR methodName, VARIANT_BOOL* result) override
    {
        return Hold()->StartMethod(context, methodName, result);
    }
    STDMETHODIMP CancelMethod(BSTR context, VARIANT_BOOL* result) override
    {
        return Hold()->CancelMethod(context, result);
    }
    STDMETHODIMP SetMethodResponse(BSTR response, VARIANT_BOOL* result) override
    {
        return Hold()->SetMethodResponse(response, result);
    }

    // IUserInteraction
    STDMETHODIMP ShowMessage(long messageType, BSTR title, BSTR text) override
    {
        return Hold()->ShowMessage(messageType, title, text);
    }
    STDMETHODIMP AskUser(long messageType, BSTR title, BSTR text, long buttons, long defaultButton,
                         long* result) override
    {
        // Title and text are both BSTR, and buttons and defaultButton both long, so a swapped pair
        // would compile without a warning.
        return Hold()->AskUser(messageType, title, text, buttons, defaultButton, result);
    }

    // IObserveUIAccess, IDataAccess
    STDMETHODIMP GetObservedParameters(BSTR* result) override
    {
        return Hold()->GetObservedParameters(result);
    }
    STDMETHODIMP GetCustomerViewData(ULONG viewId, BSTR* result) override
    {
        return Hold()->GetCustomerViewData(viewId, result);
    }

protected:
    // Every interface in the base list brings its own IUnknown, so a plain conversion would be
    // ambiguous. COM compares objects by their IUnknown pointer and demands the same one at each
    // query. A request for IUnknown is therefore answered as one for IDTMCore, while other
    // identifiers go to the base unchanged.
    void* FindInterface(REFIID id) override
    {
        return CDTMObject::FindInterface(id == __uuidof(IUnknown) ? __uuidof(IDTMCore) : id);
    }
};

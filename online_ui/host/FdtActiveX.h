#pragma once

#include "online_ui/host/FdtActiveXImpl.h"
#include "platform/window/OleControl.h"

// The COM interfaces and the window of the control, whatever its edit model is. It only forwards.
class CFdtActiveX : public COleControl,
                    public CFdtActiveXImpl,
                    public CDualInterface<IUICtrl>,
                    public CDualInterface<IUpdateUI>,
                    public CDualInterface<IDtmActiveXControl>,
                    public ISupportErrorInfo
{
public:
    STDMETHODIMP QueryInterface(REFIID id, void** object) override
    {
        return COleControl::QueryInterface(id, object);
    }
    STDMETHODIMP_(ULONG) AddRef() override { return COleControl::AddRef(); }
    STDMETHODIMP_(ULONG) Release() override { return COleControl::Release(); }

    // IDtmActiveXControl
    STDMETHODIMP Init(BSTR invokeId, BSTR functionCall, IDtm* dtm, VARIANT_BOOL* result) override
    {
        return CFdtActiveXImpl::Init(invokeId, functionCall, dtm, result);
    }
    STDMETHODIMP PrepareToRelease(VARIANT_BOOL* result) override
    {
        return CFdtActiveXImpl::PrepareToRelease(result);
    }

    // IUpdateUI
    STDMETHODIMP UpdateUI(long notificationId, VARIANT data) override
    {
        return CFdtActiveXImpl::UpdateUI(notificationId, data);
    }

    // ISupportErrorInfo
    STDMETHODIMP InterfaceSupportsErrorInfo(REFIID id) override
    {
        return id == __uuidof(IUICtrl) ? S_OK : S_FALSE;
    }

protected:
    CFdtActiveX();

    void* FindInterface(REFIID id) override;
    void OnInitDialog() override { CreateFrameWindows(); }
    MessageResult OnMessage(const WindowMessage& message) override;
    bool IsWindowInUse() const override { return IsBound(); }

    IUnknownPtr GetControllingUnknown() const override { return KeepAlive(); }
    HWND GetControlWindow() const override { return GetHandle(); }
};

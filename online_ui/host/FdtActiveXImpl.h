#pragma once

#include "online_ui/host/ControlWindows.h"
#include "online_ui/host/TextProvider.h"
#include "online_ui/host/UIController.h"

#include <deque>

// The control behind its COM interfaces: it binds itself to a DTM, passes that one's notifications on, and
// lays out the areas. The work on the device's data is the edit model's.
class CFdtActiveXImpl : public IControlHost
{
public:
    explicit CFdtActiveXImpl(const _bstr_t& progId);

    void SetEditModel(IUIEditModel* editModel) { m_editModel = editModel; }  // before Init

    // The bodies of the COM methods. The window must exist before Init, which binds the control once.
    HRESULT Init(BSTR invokeId, BSTR functionCall, IUnknown* dtm, VARIANT_BOOL* result);
    HRESULT PrepareToRelease(VARIANT_BOOL* result);
    HRESULT UpdateUI(long notificationId, const VARIANT& data);

protected:
    bool IsBound() const { return m_dtm; }
    void CreateFrameWindows();
    MessageResult OnControlMessage(const WindowMessage& message);

private:
    struct UpdateUIRecord
    {
        UINotificationId id;
        _bstr_t text;
    };

    virtual IUnknownPtr GetControllingUnknown() const = 0;

    // FdtActiveXImpl.cpp
    void Register(IUnknown* dtm);
    void StartUI(const _bstr_t& functionCall);
    void LoadDtmInfo();
    bool MayClose();
    void Unbind();
    bool MustDefer() const { return m_controller.IsBusy() || m_isOccupied; }
    void Deliver(const UpdateUIRecord& notification);
    void RequestReplay() const;
    void OnDeferredUpdateUI();
    void OnEventEnded() override { RequestReplay(); }

    // FdtActiveXImplWindows.cpp
    void LayoutAreas();
    void UpdateSplitterPosition();
    void OnDestroy();

    CTextProvider m_texts;
    CUIController m_controller;
    ControlWindows m_windows{m_controller};
    bool m_isCreated = false;        // all windows are there
    bool m_usesSharedParts = false;  // the icons and the hook for tooltips

    IUIEditModel* m_editModel = nullptr;  // null once the DTM has been let go
    IUnknownPtr m_dtm;                    // from Init to PrepareToRelease
    _bstr_t m_invokeId;

    // What has come while the control was busy or occupied, the oldest first.
    std::deque<UpdateUIRecord> m_deferred;
    bool m_isOccupied = false;  // with its start, a notification or the question before its end
};

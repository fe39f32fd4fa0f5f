/*
 * Stands between the control's windows, its views and dialogs, and the edit model that works on
 * the data. Events go from the views through FireEvent to the edit model, and notifications come
 * from the host through UpdateUI to the areas, the edit model, the views and the dialogs. While an
 * event runs the controller is busy, and the host holds notifications back until OnEventEnded. The
 * host sets the windows before any view can be added, and ReleaseAll takes everything down again
 * when the control's window goes.
 */
#pragma once

#include "online_ui/common/HostedDialog.h"
#include "online_ui/common/UIController.h"
#include "online_ui/host/TextProvider.h"

class IFrameArea;
class IUIEditModel;
struct ControlWindows;

// The control, as its controller needs it.
class IControlHost
{
public:
    virtual ~IControlHost() = default;

    virtual HWND GetControlWindow() const = 0;  // or null
    // Called after IsBusy has become false again. CFdtActiveXImpl uses it to request the replay of
    // what it has deferred.
    virtual void OnEventEnded() = 0;            // the outermost one
};

// Owns the views and the dialogs. The host, the texts, the windows, the edit model and the factory
// are borrowed and must outlast their use here.
class CUIController : public IUIController
{
public:
    // Stores references and calls neither object, so the host may pass itself while it is still
    // being constructed.
    CUIController(IControlHost& host, CTextProvider& texts, const _bstr_t& progId)
        : m_host(host), m_texts(texts), m_progId(progId)
    {
    }

    // For the host.
    void SetWindows(ControlWindows& windows) { m_windows = &windows; }
    // Null is allowed: events then return false, and parameters count as modifiable.
    void SetEditModel(IUIEditModel* editModel) { m_editModel = editModel; }
    void SetRegisteredAtDtm(bool registered) { m_isRegistered = registered; }
    // A later DTM information that carries this attribute overrides the value.
    void SetPrivateDialogEnabled(bool enabled) { m_isPrivateDialogEnabled = enabled; }
    int GetNavigationAreaWidth() const { return m_navigationWidth; }
    double GetNavigationAreaWidthRatio() const { return m_navigationRatio; }
    void UpdateUI(UINotificationId id, const _bstr_t& text);  // to the areas, the edit model and the views
    void ReleaseAll();                                        // the control's window is going

    bool FireEvent(CUIEventBase& event) override;
    // True through nested events too, until the outermost one has ended.
    bool IsBusy() const override { return m_isBusy; }
    void ShowHelp(long viewId, DWORD helpContextId) override;

    void BuildLayout(const _bstr_t& layoutDescription) override;
    HWND GetApplicationAreaWindow() const override;
    bool AddView(long viewId, std::unique_ptr<IApplicationView> view) override;
    void RemoveView(long viewId) override;
    void RemoveAllViews() override;
    IApplicationView* GetView(long viewId) const override;
    // The live map, not a copy. Adding or removing a view while walking through it can invalidate
    // the iterator.
    const ViewMap& GetViewMap() const override { return m_views; }
    void ShowView(long viewId) override;
    // May name a view that no longer exists, so GetView can return null for it.
    long GetActiveViewId() const override { return m_activeViewId; }
    void SetViewControlData(long viewId, const _bstr_t& viewData) override;
    void SetUpdateAllViews(bool all) override { m_updatesAllViews = all; }
    void ForwardToEditModel(long viewId) override;
    void SetViewChangeCheck(bool check) override { m_checksViewChange = check; }
    bool IsViewChangeCheckEnabled() const override { return m_checksViewChange; }

    // There is no counterpart that removes a single dialog: it stays until ReleaseAll.
    bool AddUpdateListener(long id, std::unique_ptr<IHostedDialog> dialog) override;
    IHostedDialog* GetUpdateListener(long id) const override;

    IActionArea* GetActionArea() const override;
    IIdentificationArea* GetIdentificationArea() const override;
    INavigationArea* GetNavigationArea() const override;
    IStatusArea* GetStatusArea() const override;
    IToolbarArea* GetToolbarArea() const override;

    void HideActionArea(bool hide) override;
    void HideIdentificationArea(bool hide) override;
    void HideNavigationArea(bool hide) override;
    void HideStatusArea(bool hide) override;
    void HideToolbarArea(bool hide) override;
    bool IsNavigationAreaHidden() const override;
    // Both setters just store the value. The splitter moves when the host next applies it, and a
    // ratio other than 0 goes before the width.
    void SetNavigationAreaWidth(int pixels) override { m_navigationWidth = pixels; }
    void SetNavigationAreaWidthRatio(double ratio) override { m_navigationRatio = ratio; }

    bool IsRegisteredAtDtm() const override { return m_isRegistered; }
    bool IsPrivateDialogEnabled() const override { return m_isPrivateDialogEnabled; }
    _bstr_t GetUserLevel() const override { return m_userLevel; }
    void SetUserLevel(const _bstr_t& level) override;
    void NotifyUserLevelChanged() override;
    bool CanModifyParameters() const override;

    _bstr_t GetControlProgId() const override { return m_progId; }
    ITextResource& GetTextResource() const override { return m_texts; }
    ICustomFdtControlFactory* GetCustomControlFactory() const override { return m_customControlFactory; }
    void SetCustomControlFactory(ICustomFdtControlFactory* factory) override
    {
        m_customControlFactory = factory;
    }

private:
    // Nested, so that it can set m_isBusy and reach m_host.
    class CBusyScope;

    bool HandToEditModel(CUIEventBase& event);
    void LeaveShownView(HWND next);
    void DestroyView(std::unique_ptr<IApplicationView> view);
    void TakeDtmInfo(const _bstr_t& text);
    void HideArea(IFrameArea& area, bool hide);

    IControlHost& m_host;
    CTextProvider& m_texts;
    const _bstr_t m_progId;
    // Null makes the area getters return null, and AddView and ShowView do nothing.
    ControlWindows* m_windows = nullptr;  // while they exist
    IUIEditModel* m_editModel = nullptr;
    ICustomFdtControlFactory* m_customControlFactory = nullptr;
    // Changed by CBusyScope alone, which puts the former value back.
    bool m_isBusy = false;

    std::map<long, std::unique_ptr<IHostedDialog>> m_listeners;
    // An entry implies that m_windows is set, and ShowView relies on this after calls that may
    // have ended the control.
    ViewMap m_views;
    long m_activeViewId = NoViewId;  // stays when that view is removed, to be built afresh
    bool m_updatesAllViews = false;
    bool m_checksViewChange = false;
    // Negative means that no width has been set, and the splitter keeps its position.
    int m_navigationWidth = -1;
    // A share of the control's width, such as 0.25. With 0 the width in pixels counts.
    double m_navigationRatio = 0;

    bool m_isRegistered = false;
    bool m_isPrivateDialogEnabled = false;
    _bstr_t m_userLevel = L"";
};

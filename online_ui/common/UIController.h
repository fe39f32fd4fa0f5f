#pragma once

#include "online_ui/common/ApplicationView.h"

#include <map>
#include <memory>

class CUIEventBase;
class IActionArea;
class ICustomFdtControlFactory;
class IHostedDialog;
class IIdentificationArea;
class INavigationArea;
class IStatusArea;
class ITextResource;
class IToolbarArea;

constexpr long NoViewId = -1;

// The hub of one control: areas, views, controls and the edit model reach each other through it. It outlives
// them all.
class IUIController
{
public:
    using ViewMap = std::map<long, std::unique_ptr<IApplicationView>>;

    virtual ~IUIController() = default;

    // Hands a user's action to the edit model; true when that has handled it. The caller may have no windows
    // afterwards.
    virtual bool FireEvent(CUIEventBase& event) = 0;
    virtual bool IsBusy() const = 0;  // with an event, a view or the help; notifications wait meanwhile
    virtual void ShowHelp(long viewId, DWORD helpContextId) = 0;

    // The views. It owns them; one that cannot be added, as its id is taken, is deleted.
    virtual void BuildLayout(const _bstr_t& layoutDescription) = 0;
    virtual HWND GetApplicationAreaWindow() const = 0;  // their parent
    virtual bool AddView(long viewId, std::unique_ptr<IApplicationView> view) = 0;
    virtual void RemoveView(long viewId) = 0;
    virtual void RemoveAllViews() = 0;
    virtual IApplicationView* GetView(long viewId) const = 0;  // or null
    virtual const ViewMap& GetViewMap() const = 0;
    virtual void ShowView(long viewId) = 0;  // asks the edit model for one that does not exist
    virtual long GetActiveViewId() const = 0;
    virtual void SetViewControlData(long viewId, const _bstr_t& viewData) = 0;
    virtual void SetUpdateAllViews(bool all) = 0;  // else only the active one gets the notifications

    // A control of that view has changed its state: the tree and the edit model work out what follows.
    virtual void ForwardToEditModel(long viewId) = 0;

    // Whether the tree asks the edit model before it leaves a view.
    virtual void SetViewChangeCheck(bool check) = 0;
    virtual bool IsViewChangeCheckEnabled() const = 0;

    // Dialogs that views show as one of their controls. It owns them, and they get all notifications.
    virtual bool AddUpdateListener(long id, std::unique_ptr<IHostedDialog> dialog) = 0;
    virtual IHostedDialog* GetUpdateListener(long id) const = 0;  // or null

    // The areas; null before the control has its window, and once that is destroyed.
    virtual IActionArea* GetActionArea() const = 0;
    virtual IIdentificationArea* GetIdentificationArea() const = 0;
    virtual INavigationArea* GetNavigationArea() const = 0;
    virtual IStatusArea* GetStatusArea() const = 0;
    virtual IToolbarArea* GetToolbarArea() const = 0;

    virtual void HideActionArea(bool hide) = 0;
    virtual void HideIdentificationArea(bool hide) = 0;
    virtual void HideNavigationArea(bool hide) = 0;
    virtual void HideStatusArea(bool hide) = 0;
    virtual void HideToolbarArea(bool hide) = 0;
    virtual bool IsNavigationAreaHidden() const = 0;
    virtual void SetNavigationAreaWidth(int pixels) = 0;  // at the start; -1 is the middle
    virtual void
    SetNavigationAreaWidthRatio(double ratio) = 0;  // of the control's width; 0 leaves the pixels

    // What the DTM and the user may do.
    virtual bool IsRegisteredAtDtm() const = 0;
    virtual bool IsPrivateDialogEnabled() const = 0;
    virtual _bstr_t GetUserLevel() const = 0;
    virtual void SetUserLevel(const _bstr_t& level) = 0;
    virtual void NotifyUserLevelChanged() = 0;  // every view updates its edit state
    virtual bool CanModifyParameters() const = 0;

    virtual _bstr_t GetControlProgId() const = 0;
    virtual ITextResource& GetTextResource() const = 0;
    virtual ICustomFdtControlFactory* GetCustomControlFactory() const = 0;  // or null
    virtual void SetCustomControlFactory(ICustomFdtControlFactory* factory) = 0;
};

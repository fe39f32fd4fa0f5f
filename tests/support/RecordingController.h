/*
 * Gives user interface parts a controller whose answers a test sets through public fields, and
 * logs what the parts do as short strings. An event passed to FireEvent is dispatched by Accept to
 * one of the private On... methods, which writes the log entry; then onEvent may react to it.
 * Calls such as ShowView and ShowHelp write to the same log, so TakeEvents returns events and
 * calls in the order they came. Views and update listeners are owned here, by ID, while the area
 * pointers are plain pointers that the test must keep valid.
 */
#pragma once

#include <functional>
#include <map>
#include <string>
#include <utility>
#include <vector>

#include "bench/screen/TopWindow.h"
#include "online_ui/common/AutoFlag.h"
#include "online_ui/common/HostedDialog.h"
#include "online_ui/common/IconCache.h"
#include "online_ui/common/TextResource.h"
#include "online_ui/common/ToolTipRelay.h"
#include "online_ui/common/UIController.h"
#include "online_ui/common/UIEvents.h"
#include "tests/support/Removal.h"
#include "tests/support/Text.h"

// Texts that name themselves, "<KEY>" and "<UI_TEXT_20>", unless the test gives others.
class CFakeTexts : public ITextResource
{
public:
    // An entry in texts wins; any other key comes back in angle brackets, so a missing "OK" gives
    // "<OK>" and a test can see which key was asked for.
    _bstr_t GetText(const _bstr_t& key) const override
    {
        const auto found = texts.find(Text(key));
        return found != texts.end() ? found->second : L"<" + key + L">";
    }
    _bstr_t GetTextById(UITextId id) const override
    {
        // Goes through GetText, so a test can replace the text of ID 20 with an entry under
        // "UI_TEXT_20".
        return GetText(("UI_TEXT_" + std::to_string(id)).c_str());
    }

    std::map<std::string, _bstr_t> texts;
};

// The controller for a test of an area, a view or a control: a window to stand in, and a record of the
// events.
class CRecordingController : public IUIController, private IUIEventCallback
{
public:
    CRecordingController()
    {
        LoadCachedIcons();
        InstallToolTipRelayHook();
    }
    // The views are destroyed first, while the tooltip hook and the cached icons still exist; the
    // two are then undone in the reverse order of the constructor.
    ~CRecordingController() override
    {
        views.clear();
        RemoveToolTipRelayHook();
        ReleaseCachedIcons();
    }

    // Since the last call: "text 17=1.5", "text 17=x invalid", "combo 17=2", "action 100", "changing 2>3",
    // and the calls "show 3", "state 3", "help 3 100".
    std::vector<std::string> TakeEvents() { return std::exchange(m_events, {}); }

    // Declared before views and listeners, so it is destroyed after them and the parent window
    // outlasts its children.
    Bench::CTopWindow window;
    CFakeTexts texts;
    std::function<void(CUIEventBase&)> onEvent;  // plays the edit model: may reject, refuse or destroy
    ViewMap views;
    std::map<long, std::unique_ptr<IHostedDialog>> listeners;
    long activeViewId = NoViewId;
    IActionArea* actionArea = nullptr;
    IIdentificationArea* identificationArea = nullptr;
    INavigationArea* navigationArea = nullptr;
    IStatusArea* statusArea = nullptr;
    IToolbarArea* toolbarArea = nullptr;
    ICustomFdtControlFactory* customControlFactory = nullptr;
    _bstr_t userLevel = L"planningEngineer";
    bool canModifyParameters = true;
    bool isRegistered = true;
    bool isPrivateDialogEnabled = true;
    bool isNavigationHidden = false;
    bool checksViewChange = false;

    // The event is logged before onEvent sees it, so the log holds the values as they were fired,
    // even if the handler then changes the event. The result of Accept is not used: the caller
    // gets true in any case, and a handler that rejects must say so in the event itself.
    bool FireEvent(CUIEventBase& event) override
    {
        const CAutoFlag busy(m_isBusy);
        event.Accept(*this);
        // Called through a copy, so the handler may replace or clear onEvent while it runs.
        if (const auto handler = onEvent) handler(event);
        return true;
    }
    bool IsBusy() const override { return m_isBusy; }
    void ShowHelp(long viewId, DWORD context) override
    {
        Record("help", viewId, " " + std::to_string(context));
    }

    // Does nothing: no views are built from a layout, so a test adds those it needs through
    // AddView.
    void BuildLayout(const _bstr_t&) override {}
    HWND GetApplicationAreaWindow() const override { return window.GetHandle(); }
    // An ID that is already taken keeps its old view: the result is false and the new view is
    // destroyed on return.
    bool AddView(long id, std::unique_ptr<IApplicationView> view) override
    {
        return views.try_emplace(id, std::move(view)).second;
    }
    void RemoveView(long id) override
    {
        // The view leaves the map before it is removed, so GetView no longer finds it while its
        // windows close. An unknown ID has no effect.
        if (auto view = views.extract(id)) Remove(view.mapped());
    }
    // Starts again from the first entry each time and holds no iterator, so the map may change
    // while a view is being removed.
    void RemoveAllViews() override
    {
        while (!views.empty()) RemoveView(views.begin()->first);
    }
    IApplicationView* GetView(long id) const override
    {
        return views.contains(id) ? views.at(id).get() : nullptr;
    }
    const ViewMap& GetViewMap() const override { return views; }
    // Sets the active ID and logs it in one step, so ShowView(3) leaves "show 3". The ID need not
    // belong to a view in the map.
    void ShowView(long id) override { Record("show", activeViewId = id); }
    long GetActiveViewId() const override { return activeViewId; }
    void SetViewControlData(long id, const _bstr_t& data) override
    {
        if (IApplicationView* view = GetView(id)) view->UpdateControls(data);
    }
    void SetUpdateAllViews(bool) override {}
    void ForwardToEditModel(long id) override { Record("state", id); }
    void SetViewChangeCheck(bool check) override { checksViewChange = check; }
    bool IsViewChangeCheckEnabled() const override { return checksViewChange; }

    // Follows the same rule as AddView: the first dialog for an ID stays, and a later one is
    // destroyed with the result false.
    bool AddUpdateListener(long id, std::unique_ptr<IHostedDialog> dialog) override
    {
        return listeners.try_emplace(id, std::move(dialog)).second;
    }
    IHostedDialog* GetUpdateListener(long id) const override
    {
        return listeners.contains(id) ? listeners.at(id).get() : nullptr;
    }

    IActionArea* GetActionArea() const override { return actionArea; }
    IIdentificationArea* GetIdentificationArea() const override { return identificationArea; }
    INavigationArea* GetNavigationArea() const override { return navigationArea; }
    IStatusArea* GetStatusArea() const override { return statusArea; }
    IToolbarArea* GetToolbarArea() const override { return toolbarArea; }
    // Of the Hide calls, just the one for the navigation area is kept, because
    // IsNavigationAreaHidden has to answer for it.
    void HideActionArea(bool) override {}
    void HideIdentificationArea(bool) override {}
    void HideNavigationArea(bool hide) override { isNavigationHidden = hide; }
    void HideStatusArea(bool) override {}
    void HideToolbarArea(bool) override {}
    bool IsNavigationAreaHidden() const override { return isNavigationHidden; }
    void SetNavigationAreaWidth(int) override {}
    void SetNavigationAreaWidthRatio(double) override {}

    bool IsRegisteredAtDtm() const override { return isRegistered; }
    bool IsPrivateDialogEnabled() const override { return isPrivateDialogEnabled; }
    _bstr_t GetUserLevel() const override { return userLevel; }
    // Changes the level without telling the views; they update their edit state when
    // NotifyUserLevelChanged is called.
    void SetUserLevel(const _bstr_t& level) override { userLevel = level; }
    void NotifyUserLevelChanged() override
    {
        // Walks the map directly, so UpdateEditState must not remove the view it is called on from
        // the map.
        for (const auto& [id, view] : views) view->UpdateEditState();
    }
    bool CanModifyParameters() const override { return canModifyParameters; }

    _bstr_t GetControlProgId() const override { return L"Qerit_FF_ZODOvovid.UICtrl"; }
    ITextResource& GetTextResource() const override { return const_cast<CFakeTexts&>(texts); }
    ICustomFdtControlFactory* GetCustomControlFactory() const override { return customControlFactory; }
    void SetCustomControlFactory(ICustomFdtControlFactory* factory) override
    {
        customControlFactory = factory;
    }

private:
    // Returns true so that a handler can log and give its result in one statement.
    bool Record(const std::string& kind, long id, const std::string& more = {})
    {
        m_events.push_back(kind + " " + std::to_string(id) + more);
        return true;
    }
    // For events that carry a tag: tag 17 with the value "x" and isValid false becomes "text 17=x
    // invalid". Without isValid the entry counts as valid.
    bool Record(const std::string& kind, const CSetEvent& event, const std::string& value,
                bool isValid = true)
    {
        m_events.push_back(kind + " " + Text(event.GetTag()) + "=" + value + (isValid ? "" : " invalid"));
        return true;
    }

    // Runs the work at once, inside FireEvent, and leaves no log entry of its own.
    bool OnWorkEvent(CWorkEvent& e) override
    {
        e.Run();
        return false;
    }
    bool OnActionEvent(CActionEvent& e) override { return Record("action", e.GetId()); }
    bool OnStatusAreaEvent(CStatusAreaEvent& e) override { return Record("status", e.GetId()); }
    bool OnViewActivatedEvent(CViewActivatedEvent& e) override { return Record("activated", e.GetId()); }
    bool OnViewRequestEvent(CViewRequestEvent& e) override { return Record("request", e.GetId()); }
    bool OnViewChangingEvent(CViewChangingEvent& e) override
    {
        // The second ID is written first: GetSecondId() 2 and GetId() 3 give "changing 2>3".
        return Record("changing", e.GetSecondId(), ">" + std::to_string(e.GetId()));
    }
    bool OnTextDataSetEvent(CTextDataSetEvent& e) override
    {
        return Record("text", e, Text(e.GetValueText()), e.IsValid());
    }
    bool OnGenericSetEvent(CGenericSetEvent& e) override
    {
        return Record("generic", e, Text(e.GetValueText()), e.IsValid());
    }
    bool OnBitEnumSetEvent(CBitEnumSetEvent& e) override
    {
        return Record("bits", e, std::to_string(e.GetValue()), e.IsValid());
    }
    bool OnComboBoxSetEvent(CComboBoxSetEvent& e) override
    {
        // Logs the tag of the choice, not its caption, so the entry does not depend on the
        // language.
        return Record("combo", e, Text(e.GetChoice().tag));
    }
    bool OnOptionSetEvent(COptionSetEvent& e) override
    {
        return Record("option", e, Text(e.GetChoice().tag));
    }

    std::vector<std::string> m_events;
    bool m_isBusy = false;
};

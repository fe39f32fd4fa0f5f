#pragma once

#include <gmock/gmock.h>

#include "bench/screen/User.h"
#include "framework/foundation/XMLLoader.h"
#include "online_ui/common/Conversions.h"
#include "online_ui/common/XmlFunctions.h"
#include "online_ui/edit/EditModel.h"
#include "tests/online_ui/edit/FakeAreas.h"
#include "tests/online_ui/edit/FakeEditSession.h"
#include "tests/support/RecordingController.h"

// Passes events to the edit model as the real controller does. Its layouts have the elements <Entry view='5'
// tag=''/> and <View id='5'/>, and a method's page has a viewId somewhere; the views are CFakeViews.
struct CEditController : CRecordingController
{
    explicit CEditController(CEditModel& editModel) : model(editModel)
    {
        actionArea = &actions;
        identificationArea = &identification;
        navigationArea = &tree;
        statusArea = &status;
        toolbarArea = &toolbar;
        identification.window = window.GetHandle();
        tree.onSelect = [this](long viewId)
        {
            CViewChangingEventImpl event(activeViewId, viewId);
            FireEvent(event);
            if (event.IsChangeAllowed()) ShowView(viewId);
            return activeViewId == viewId;
        };
    }

    CEditModel& model;
    CFakeActionArea actions;
    CFakeIdentificationArea identification;
    CFakeTree tree;
    CFakeStatusArea status;
    CFakeToolbar toolbar;
    bool isToolbarHidden = false;

    bool FireEvent(CUIEventBase& event) override
    {
        const CCallScope call;
        return model.HandleEvent(event);
    }
    bool CanModifyParameters() const override { return model.CanModifyParameters(); }
    void ForwardToEditModel(long viewId) override { model.RefreshApplyState(viewId); }
    void HideToolbarArea(bool hide) override { isToolbarHidden = hide; }

    void ShowView(long viewId) override
    {
        if (CViewRequestEventImpl request(viewId); !GetView(viewId)) FireEvent(request);
        if (!GetView(viewId)) return;

        CViewActivatedEventImpl event(activeViewId = viewId);
        FireEvent(event);
    }

    void BuildLayout(const _bstr_t& text) override
    {
        if (!text.length()) return;
        const IXMLDOMDocument2Ptr layout = LoadXml(text);
        for (const IXMLDOMNodePtr& attribute : SelectNodes(layout, L"//View/@id | //@viewId"))
        {
            const long id = BstrToLong(GetNodeValue(attribute));
            views[id] = std::make_unique<CFakeView>(id, window.GetHandle());
        }

        const std::vector<IXMLDOMNodePtr> entries = SelectNodes(layout, L"//Entry");
        if (entries.empty()) return;
        const long former = tree.selected ? tree.selected->viewId : NoViewId;
        tree.RemoveAll();
        for (const IXMLDOMNodePtr& entry : entries)
            tree.AddEntry(BstrToLong(ReadAttribute(entry, L"view", L"")), {}, TVI_ROOT, TVI_LAST).tag =
                ReadAttribute(entry, L"tag", L"");
        tree.SelectView(former == NoViewId ? tree.GetRootEntry()->viewId : former);
    }

    // As when the frame destroys the control's window.
    void LoseWindows()
    {
        RemoveAllViews();
        if (identification.view) DestroyWindow(identification.view->GetHwnd());
        actionArea = nullptr;
        identificationArea = nullptr;
        navigationArea = nullptr;
        statusArea = nullptr;
        toolbarArea = nullptr;
    }
};

// The edit model between a fake DTM and fake windows; only the header and the timers are the real ones.
struct CEditBench
{
    using Calls = std::vector<std::string>;
    static constexpr long PageId = 5;
    static constexpr long OtherPageId = 6;

    ~CEditBench() { controller.LoseWindows(); }

    CFakeEditSession& dtm = *new CFakeEditSession;
    const IUnknownPtr dtmReference{dtm.GetOwnUnknown(), false};
    CEditModel model;
    CEditController controller{model};

    void Start()
    {
        model.SetUserLevel(controller.userLevel);
        model.Initialize(controller, controller.texts, dtmReference, L"invoke",
                         controller.GetControlProgId());
        model.CreateInitialUI();
    }

    // Started and on the page PageId, with no calls on record.
    void Open()
    {
        Start();
        controller.tree.SelectView(PageId);
        TakeCalls();
    }

    CFakeView& View() const
    {
        return dynamic_cast<CFakeView&>(*controller.views.at(controller.activeViewId));
    }
    bool IsEnabled(UIActionId id) const { return controller.actions.buttons.at(id).isEnabled; }

    // What takes a click.
    static constexpr char AllParts[] = "tree header cancel level toolbar";
    std::string GetUsableParts() const
    {
        const std::pair<const char*, bool> parts[] = {
            {" tree",    controller.tree.isEnabled                                                },
            {" header",  IsWindowEnabled(controller.identification.view->GetHwnd())               },
            {" cancel",  IsEnabled(ActionCancel)                                                  },
            {" level",   IsEnabled(ActionSwitchLevel)                                             },
            {" toolbar",
             !controller.isToolbarHidden && controller.toolbar.buttons.at(ActionRefresh).isEnabled},
        };
        std::string usable;
        for (const auto& [name, isUsable] : parts) usable += isUsable ? name : "";
        return usable.erase(0, 1);
    }

    void Notify(UINotificationId id, const _bstr_t& text = L"") { model.UpdateUI(id, text); }
    void ReportState(const _bstr_t& state)
    {
        dtm.state = state;
        Notify(UINotifyDTMInfo, L"<DTMInfo state='" + state + L"'/>");
    }
    void Press(long actionId, const _bstr_t& text = L"")
    {
        TakeClick();
        CActionEventImpl event(actionId);
        event.SetText(text);
        controller.FireEvent(event);
    }

    // The time of what happens next is that of the message that was taken last.
    static void TakeClick()
    {
        const auto ofThread = reinterpret_cast<HWND>(-1);
        MSG click;
        Sleep(Bench::Pace);
        PostThreadMessageW(GetCurrentThreadId(), WM_APP, 0, 0);
        PeekMessageW(&click, ofThread, WM_APP, WM_APP, PM_REMOVE);
    }

    // Lets the time of a timer pass. False when it does not run.
    bool Tick(UITimerId id)
    {
        for (HWND child = GetWindow(controller.window.GetHandle(), GW_CHILD); child;
             child = GetWindow(child, GW_HWNDNEXT))
        {
            if (!KillTimer(child, id)) continue;
            SetTimer(child, id, USER_TIMER_MAXIMUM, nullptr);
            SendMessageW(child, WM_TIMER, id, 0);
            return true;
        }
        return false;
    }

    // Since the last time; with beginnings, only those that have one of them.
    Calls TakeCalls(std::initializer_list<const char*> beginnings = {""})
    {
        Calls calls = std::exchange(dtm.calls, {});
        const auto isOther = [&](const std::string& call) {
            return std::ranges::none_of(beginnings, [&](const char* text) { return call.starts_with(text); });
        };
        std::erase_if(calls, isOther);
        return calls;
    }

    // The same without what goes with showing a page or the header: reads, layouts, requests 12 and 26.
    Calls TakeDecisions()
    {
        Calls calls = TakeCalls({"request", "set", "write", "item", "ask", "message", "start",
                                 "cancel method", "respond", "close", "NOT"});
        std::erase(calls, "request 12");
        std::erase(calls, "request 26 RequestBlockScheduleFromIdentification");
        return calls;
    }
};

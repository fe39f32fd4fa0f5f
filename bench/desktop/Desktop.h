#pragma once

#include <deque>
#include <filesystem>
#include <functional>
#include <memory>
#include <set>
#include <string>

#include "bench/desktop/Page.h"
#include "bench/desktop/ValveBar.h"
#include "bench/frame/Documents.h"
#include "bench/frame/Frame.h"
#include "bench/positioner/Parent.h"
#include "bench/screen/ControlWindow.h"
#include "platform/window/Gdi.h"

namespace Bench
{
// A frame application in a window, with one DTM on the simulated positioner and room for one control.
//
// What the user or the DTM asks for can take long, and messages are dispatched meanwhile. So everything that
// moves the DTM to another state is a step, which only the outermost message loop takes:
//
//     for (; desktop.IsOpen(); DispatchMessages(), desktop.TakeSteps()) WaitMessage();
class CDesktop : public CTopWindow
{
public:
    using Step = std::function<void()>;

    explicit CDesktop(std::filesystem::path projectFile);
    ~CDesktop() override;

    CPositioner& GetPositioner() const { return m_parent.GetPositioner(); }
    CFrame& GetFrame() { return m_frame; }
    HWND GetControlWindow() const { return m_control ? m_control->GetControlWindow() : nullptr; }
    void SwitchFault(const std::string& order);  // on, or off again

    bool IsOpen() const { return m_isOpen; }
    void TakeSteps();

private:
    struct Kind  // of a message
    {
        const char* name;
        const char* colour;
    };
    static const Kind Frame, State, Change, Dialog, Error;

    MessageResult OnMessage(const WindowMessage& message) override;
    void Arrange();
    void ListenToDtm();
    std::string Ask(const std::string& userMessage);
    void Note(const AuditEvent& event);
    void ShowChanges();
    void ShowProgress(const Call& call);
    void ShowState(const std::string& state);
    void Tell(const Kind& kind, const std::string& text);

    void Do(Step step) { m_steps.push_back(std::move(step)); }
    void Start();
    void Connect();
    void Disconnect();
    void SaveProject();
    void OpenProject();
    void SetUserLevel(const std::string& level);
    void Restart();  // a new DTM object, on the stored data set
    void OpenControl(long functionId);
    void CloseControl();
    void Print(long functionId);
    void End();

    void FillMenus();
    void AddCommand(HMENU menu, const std::string& text, UINT flags, Step step);
    void AddFunctions(HMENU menu, const std::vector<Function>& functions);

    const std::filesystem::path m_projectFile;
    CParent m_parent;
    std::set<std::string> m_faults;
    std::string m_userLevel;

    std::vector<AuditEvent> m_changes;  // of the transaction that is open

    std::deque<Step> m_steps;
    std::vector<Step> m_commands;  // of the menus, by their ids less 1
    bool m_isOpen = true;
    bool m_isConnected = false;

    HWND m_pane;  // for the control
    HWND m_messages;
    CValveBar m_valve;
    HWND m_status;
    std::unique_ptr<CHostedControl> m_control;
    _bstr_t m_invokeId;
    std::unique_ptr<CPage> m_page;

    CFrame m_frame;
};
}  // namespace Bench

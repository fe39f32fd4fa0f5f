/*
 * Surrounds the real control with a fake DTM and a fake edit model, and puts it into a real
 * window. Both fakes write into one Journal, which records the order of calls and lets a test
 * throw, re-enter or release at a chosen one. Init passes the DTM to the control, which registers
 * there and hands its controller to the model; the fixture's helpers then reach the control
 * through that controller. Lifetimes hang on COM references: the window owns the control,
 * dtmReference the DTM.
 */
#pragma once

#include <gmock/gmock.h>

#include <functional>
#include <map>
#include <string>
#include <vector>

#include "bench/frame/Wait.h"
#include "bench/screen/ControlWindow.h"
#include "bench/screen/User.h"
#include "online_ui/common/ControlIds.h"
#include "online_ui/common/UIEditModel.h"
#include "online_ui/common/UIEvents.h"
#include "online_ui/host/FdtActiveX.h"
#include "tests/support/Text.h"

// What the fakes around the host were asked, in order. A test may step in at any of these calls.
struct Journal
{
    // The call is recorded before its action runs, so calls made by the action follow it in the
    // list. Extracting the action first means that a nested call of the same name does not run it
    // again, and that one which throws is used up too.
    void Note(const std::string& call)
    {
        calls.push_back(call);
        if (const auto action = actions.extract(call)) action.mapped()();
    }
    // Empties the list of calls but leaves pending actions in place.
    std::vector<std::string> Take() { return std::exchange(calls, {}); }

    std::vector<std::string> calls;
    std::map<std::string, std::function<void()>> actions;  // each runs once
};

inline void Fail()
{
    throw std::runtime_error("failed");
}

// A DTM that serves these of the interfaces by which a control binds itself.
template <class... Interfaces>
class CBindingDtm : public CComObject<Interfaces...>
{
public:
    explicit CBindingDtm(Journal& journal) : m_journal(journal) {}

    STDMETHODIMP RegisterActiveXControl(BSTR progId, BSTR invokeId, IUnknown* control, VARIANT_BOOL lock,
                                        VARIANT_BOOL* result)
    {
        // The DTM sends its notifications through this interface, so the registered object must
        // offer it.
        EXPECT_TRUE(IUpdateUIPtr(control));
        m_journal.Note("Register " + Text(progId) + " " + Text(invokeId) + (lock ? " lock" : ""));
        *result = givesLock ? VARIANT_TRUE : VARIANT_FALSE;
        return S_OK;
    }
    STDMETHODIMP UnregisterActiveXControl(BSTR invokeId, VARIANT_BOOL unlock, VARIANT_BOOL*)
    {
        m_journal.Note("Unregister " + Text(invokeId) + (unlock ? " unlock" : ""));
        return E_FAIL;  // which keeps no control from going
    }
    // Passes on to the ordinary registration, so the journal shows "alternate" followed by the
    // usual line.
    STDMETHODIMP RegisterControl(BSTR progId, BSTR invokeId, IUnknown* control, VARIANT_BOOL lock,
                                 VARIANT_BOOL* result)
    {
        m_journal.Note("alternate");
        return RegisterActiveXControl(progId, invokeId, control, lock, result);
    }
    STDMETHODIMP UnregisterControl(BSTR invokeId, VARIANT_BOOL unlock, VARIANT_BOOL* result)
    {
        m_journal.Note("alternate");
        return UnregisterActiveXControl(invokeId, unlock, result);
    }
    // The caller gets a copy of its own to free. The text may be malformed on purpose.
    STDMETHODIMP GetDTMInfo(BSTR* result)
    {
        *result = information.copy();
        return S_OK;
    }
    // An unknown key such as "missing" succeeds with "##missing", while "failing" returns an error
    // and leaves the result untouched.
    STDMETHODIMP GetText(BSTR key, BSTR* result)
    {
        const bool fails = Text(key) == "failing";
        if (!fails)
            *result = (texts.contains(key) ? _bstr_t(texts[key].c_str()) : L"##" + _bstr_t(key)).copy();
        // The handler is copied before the call, so it may clear or replace onGetText while it
        // runs.
        if (const auto handler = onGetText) handler(Text(key));
        return fails ? E_FAIL : S_OK;
    }
    STDMETHODIMP CloseRequest(BSTR) { return E_NOTIMPL; }
    STDMETHODIMP LockDataSet(VARIANT_BOOL*) { return E_NOTIMPL; }
    STDMETHODIMP UnlockDataSet(VARIANT_BOOL*) { return E_NOTIMPL; }
    STDMETHODIMP GetVersionInfo(BSTR*) { return E_NOTIMPL; }
    STDMETHODIMP GetItem(BSTR, VARIANT*) { return E_NOTIMPL; }
    STDMETHODIMP SetItem(BSTR, VARIANT, VARIANT_BOOL*) { return E_NOTIMPL; }

    // Read when the control registers, so a test must change it before Init.
    bool givesLock = true;
    _bstr_t information = L"<DTMInfo state='Online' userLevel='maintenance' isPrivateDialogEnabled='1'/>";
    std::map<std::wstring, std::wstring> texts;
    std::function<void(const std::string& key)> onGetText;  // when the answer stands

private:
    Journal& m_journal;
};

// Builds two pages, "One" and "Two", and otherwise only notes its calls.
class CNotingEditModel : public IUIEditModel
{
public:
    explicit CNotingEditModel(Journal& journal) : m_journal(journal) {}

    void Initialize(IUIController& given, ITextResource&, IUnknown*, const _bstr_t&, const _bstr_t&) override
    {
        controller = &given;
        m_journal.Note("Initialize");
    }
    void CreateInitialUI() override
    {
        // The note comes before the layout, so an action on this call runs while there are no
        // pages yet: it can set the navigation width in advance, or throw and leave nothing built.
        m_journal.Note("CreateInitialUI");
        controller->BuildLayout(L"<UILayoutDescription><NavigationArea>"
                                L"<Entry label='One' assignedApplicationViewId='1'/>"
                                L"<Entry label='Two' assignedApplicationViewId='2'/></NavigationArea>"
                                L"<ApplicationArea><GenericView viewId='1'/><GenericView viewId='2'/>"
                                L"</ApplicationArea></UILayoutDescription>");
    }
    bool HandleEvent(CUIEventBase& event) override
    {
        const std::string kind = event.GetKind() == UIEventKind::ViewRequest     ? "request "
                                 : event.GetKind() == UIEventKind::ViewActivated ? "activated "
                                                                                 : "event ";
        // Gives "event 300", "request 3" or "activated 2". Each event counts as handled.
        m_journal.Note(kind + std::to_string(event.GetId()));
        return true;
    }
    void UpdateUI(UINotificationId, const _bstr_t& text) override { m_journal.Note("told " + Text(text)); }
    bool PrepareToClose() override
    {
        // An action on this call can still change the answer, because mayClose is read afterwards.
        m_journal.Note("PrepareToClose");
        return mayClose;
    }
    void Shutdown() override { m_journal.Note("Shutdown"); }
    void PrintRequest() override { m_journal.Note("PrintRequest"); }
    void SetUserLevel(const _bstr_t& level) override { m_journal.Note("level " + Text(level)); }
    void SetFunctionCall(const _bstr_t&) override {}
    bool CanModifyParameters() const override { return false; }
    void RefreshApplyState(long) override {}
    void ShowHelp(long, DWORD) override {}
    void OnTimer(long) override {}
    void RebuildUserInterface() override {}

    // Null until Initialize, so the fixture's GetController must not be used earlier.
    IUIController* controller = nullptr;
    bool mayClose = true;

private:
    Journal& m_journal;
};

// Brings its own model and notes its deletion, which shows a test when the last reference has
// gone. The journal must therefore outlive the control.
class CTestedControl : public CFdtActiveX
{
public:
    explicit CTestedControl(Journal& journal) : model(journal), m_journal(journal) { SetEditModel(&model); }
    ~CTestedControl() override { m_journal.Note("deleted"); }

    CNotingEditModel model;

private:
    Journal& m_journal;
};

// The control in a window that holds the only reference to it, with its real areas and views.
class CHostTest : public testing::Test
{
protected:
    static constexpr wchar_t FunctionCall[] = L"<FDT xmlns='x-schema:DTMFunctionCallSchema.xml'/>";

    bool Init(IUnknown* given, const wchar_t* functionCall = FunctionCall)
    {
        // Starts as true, so a refusal has to be written by the control. Refusing is no COM error:
        // the call itself returns S_OK either way.
        VARIANT_BOOL result = VARIANT_TRUE;
        EXPECT_EQ(control.CFdtActiveXImpl::Init(_bstr_t(L"7"), _bstr_t(functionCall), given, &result), S_OK);
        return result;
    }
    // Handles the messages left over from the start and drops its notes, so that a test begins
    // with an empty journal.
    void Start()
    {
        ASSERT_TRUE(Init(dtmReference));
        Bench::DispatchMessages();
        journal.Take();
    }
    bool PrepareToRelease()
    {
        // Starts as false, the reverse of Init, so consent has to be written.
        VARIANT_BOOL result = VARIANT_FALSE;
        EXPECT_EQ(control.PrepareToRelease(&result), S_OK);
        return result;
    }
    HRESULT Tell(const wchar_t* text, UINotificationId id = UINotifyValueChanged)
    {
        return control.UpdateUI(id, _variant_t(text));
    }
    bool Fire(long actionId)
    {
        CActionEventImpl event(actionId);
        return GetController().FireEvent(event);
    }
    IUIController& GetController() const { return *control.model.controller; }
    // Throws if no such window is shown, which fails the test.
    HWND Find(const wchar_t* className) const
    {
        return Bench::GetShownWindows(window.GetControlWindow(), className).at(0);
    }

    // Members are destroyed in reverse order. The journal comes first so that it is still there
    // when the window lets go of the control and the control notes its end.
    Journal journal;
    CBindingDtm<IDTMBaseServices>& dtm = *new CBindingDtm<IDTMBaseServices>(journal);
    const IUnknownPtr dtmReference{dtm.GetOwnUnknown(), false};
    // The window below takes over the only reference. Once it has closed, this reference may
    // dangle and must not be used.
    CTestedControl& control = *new CTestedControl(journal);
    Bench::CControlWindow window{
        IUnknownPtr(control.GetOwnUnknown(), false), {800, 600}
    };
};

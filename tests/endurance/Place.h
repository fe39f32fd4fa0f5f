#pragma once

#include <functional>
#include <list>
#include <memory>
#include <string>

#include "bench/frame/Frame.h"
#include "bench/positioner/Parent.h"
#include "bench/screen/ControlWindow.h"
#include "tests/endurance/AnyCall.h"
#include "tests/endurance/Ledger.h"
#include "tests/support/RecordingControl.h"

// A frame with a DTM in any state, its controls, and a positioner. Only the calls that are told so wait, and
// these must not come from inside an event.
class CPlace
{
public:
    struct Control
    {
        IUnknownPtr object;
        _bstr_t invokeId;
        std::unique_ptr<Bench::CControlWindow> window;
        bool isClosed = false;  // the frame has let go of it
    };
    using Controls = std::list<std::shared_ptr<Control>>;

    explicit CPlace(const std::string& systemTag);
    ~CPlace();  // lets go

    // The life of the DTM. A call that the DTM's state does not allow is refused.
    std::string Advance(CDice& dice);  // the next step that the DTM accepts; gives its name
    bool PrepareToRelease();
    bool PrepareToReleaseCommunication();
    bool ReleaseCommunication();
    void LetGo();  // waits

    void FreeBus();  // before this thread waits for an answer of the positioner

    bool OpenControl();
    bool CloseControl(Control& control);
    Controls& GetControls() { return m_controls; }

    // Tells the ledger what the windows show in the fields that somebody has used. An entry locates the one
    // that has the focus.
    void Look();
    void Locate(ParameterID id, const std::wstring& label, const _bstr_t& entered);

    // Waits until the DTM has done what it was asked, unless a procedure runs, and the controls have heard of
    // it.
    void Settle();
    void Tidy();  // between the steps

    void Print();                  // waits
    std::string CompareProject();  // waits; what another DTM that loads what this one saves does not keep

    IUnknownPtr GetDtm() const { return frame.GetDtm(); }
    std::string GetState() const;  // of the DTM
    void TakeWrites();             // prints them; each must have been asked for
    void ExpectNoBreach();

    Bench::CParent parent;
    Bench::CPositioner& positioner = parent.GetPositioner();
    CLedger ledger;
    Bench::CFrame frame;
    CArguments arguments;
    std::function<void(const Bench::Call& call, Bench::Reply& reply)> onEvent;
    std::function<void(const std::string& method)> onCall;  // of a control, or in its place, into the DTM

private:
    template <class Interface, class... Parameters, class... Arguments>
    bool Ask(HRESULT (STDMETHODCALLTYPE Interface::*method)(Parameters...), const Arguments&... arguments);

    void OnEvent(const Bench::Call& call, Bench::Reply& reply);
    bool Begin(CDice& dice);
    void AwaitWorker();
    void AwaitControls();
    void Drop();

    std::map<ParameterID, std::wstring> m_labels;  // of the fields that somebody has used
    Controls m_controls;
    Controls m_closedControls;               // their windows go between the steps
    CRecordingControl::CPointer m_listener;  // hears of everything after the others
    unsigned m_marks = 0;                    // that have been sent through the DTM's worker
    unsigned m_returnedMarks = 0;
    unsigned m_seenProcedures = 0;
    unsigned m_markBehindProcedures = 0;
    bool m_awaitsMark = false;
    bool m_awaitsEcho = false;
    bool m_hasSaidGoodbye = false;
    bool m_mayDisconnect = false;
    bool m_dropsInEvent = false;
};

#pragma once

#include <gmock/gmock.h>

#include <memory>
#include <string>
#include <vector>

#include "bench/positioner/Parent.h"
#include "bench/screen/ControlWindow.h"
#include "tests/support/ControlFace.h"
#include "tests/support/Picture.h"
#include "tests/support/StrictFrame.h"
#include "tests/system/SystemTest.h"

struct Tap;

// The registered control in a window of the frame, on the frame's DTM.
class CScreen : public CControlFace
{
public:
    explicit CScreen(Bench::CFrame& frame, SIZE size = {1200, 920});
    ~CScreen();

    // Until the DTM has done all that it was asked and the control has heard of it, or a procedure shows a
    // page.
    void Settle();
    void CatchUp();  // until the control has got what the DTM has told so far; the worker may be held up
    unsigned GetMethodPageCount() const;
    bool IsMethodRunning() const;

    // These wait for the end of their work, and fail the test when the control takes no such input.
    void Visit(const std::wstring& path);
    void Use(UIActionId id);
    void
    Proceed(const std::wstring& caption);  // starts or answers a procedure: until its next page or its end

    bool Close();  // as the frame does it, which then lets go of it; false when the control refuses
    bool IsOpen() const;

    std::unique_ptr<Bench::CControlWindow> window;

private:
    void SettleOnce();

    Bench::CFrame& m_frame;
    const std::shared_ptr<Tap> m_tap;
    IUnknownPtr m_control;
    _bstr_t m_invokeId;
};

// A frame with a DTM, and a positioner below its parent.
class CDesk
{
public:
    CDesk();
    ~CDesk();

    void Create() { frame.Create(Bench::CreateProduct()); }
    void Connect() { frame.Connect(parent.GetCommunication()); }
    CScreen& OpenControl();
    CScreen& GoOnline();                          // all three, settled
    void SettleWith(CScreen& other);              // a second control: each can make the other read anew
    void OccupyBus();                             // by a read, so that all later requests wait
    void BreakConnection(CScreen& witness);       // which has heard of it before the work goes on
    std::vector<std::string> GetDialogs() const;  // all that the frame has shown, as documents
    std::vector<std::string> GetErrors() const;   // all that the DTM has reported to it

    Bench::CParent parent;
    Bench::CPositioner& positioner = parent.GetPositioner();
    CStrictFrame frame;  // presses a dialog's default button unless it is told another
    std::unique_ptr<CScreen> screen;
    _bstr_t printout;
};

// A test that leaves an object of the control behind fails.
class CControlLibraryTest : public CLibraryTest
{
protected:
    ~CControlLibraryTest() override;
};

class CControlTest : public CControlLibraryTest, protected CDesk
{
};

#pragma once

#include <gmock/gmock.h>

#include "bench/frame/Product.h"
#include "bench/positioner/Parent.h"
#include "tests/support/ComCalls.h"
#include "tests/support/RecordingControl.h"
#include "tests/support/StrictFrame.h"
#include "tests/support/WaitUntil.h"

template <class Function>
Function* GetExport(HMODULE library, const char* name)
{
    return reinterpret_cast<Function*>(reinterpret_cast<void*>(GetProcAddress(library, name)));
}

// The registered DLL as a customer's frame application sees it: through COM alone. A test that leaves an
// object or a thread of the DLL behind fails.
class CLibraryTest : public testing::Test
{
protected:
    ~CLibraryTest() override { WaitUntil(CanUnload); }

    // Null when it is not loaded.
    static HMODULE GetLibrary() { return GetModuleHandleW(L"Qerit_FF_DTM.dll"); }

    static bool CanUnload()
    {
        return !GetLibrary() || GetExport<HRESULT WINAPI()>(GetLibrary(), "DllCanUnloadNow")() == S_OK;
    }
};

// With a frame, a parent and a control that only listens.
class CSystemTest : public CLibraryTest
{
protected:
    void Create() { frame.Create(Bench::CreateProduct()); }
    void Open() { frame.Open(Bench::CreateProduct()); }           // what the frame has saved
    void Connect() { frame.Connect(parent.GetCommunication()); }  // the first request goes online
    void OpenControl()
    {
        control->progId = L"Qerit_FF_ZODOvovid.UICtrl";
        frame.OpenControl(control, Bench::WriteFunctionCall(Bench::OnlineParameterization));
    }

    Bench::CParent parent;
    Bench::CPositioner& positioner = parent.GetPositioner();
    CRecordingControl::CPointer control;
    CStrictFrame frame;
};

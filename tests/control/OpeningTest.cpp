/*
 * Opens the control as a frame would and checks what it shows while the device is identified,
 * uploaded, lost and found again. The tests steer both ends: parent halts services and logs them,
 * positioner holds the values and logs writes, and frame connects, opens the control and receives
 * its calls. A hold has to be set before the step that runs into it, and a log is emptied by
 * taking it, so the order of these calls matters. The last tests host the control without
 * aggregation, once in the bench's window and once in ATL's.
 */
#include "tests/control/Desk.h"

#include <set>

#include "framework/foundation/EditSession.h"
#include "platform/window/Gdi.h"
#include "tests/control/Places.h"
#include "tests/support/RelayedDTM.h"

using namespace testing;
using namespace Places;

namespace
{
constexpr wchar_t Uploading[] = L"Reading the settings of the device";

class Opening : public CControlTest
{
protected:
    // A control that is not aggregated cannot be settled, so this waits for what it shows.
    void WorkWith(const IUnknownPtr& control, HWND window)
    {
        CControlFace face(window);
        Create();
        Connect();
        // Set before the control opens, or the upload could run past this read before the status
        // is looked at.
        parent.HoldAt("FmsRead 1115");
        frame.OpenControl(control, Bench::WriteFunctionCall(Bench::OnlineParameterization));
        // The hold tells only that the read has arrived; the text may reach the window later, so
        // both are awaited together.
        WaitUntil([&] { return parent.IsHolding() && Value(face.ReadStatus(), Contains(Uploading)); });
        parent.Resume();
        WaitUntil([&] { return face.Offers(ActionSwitchLevel) && face.Read(L"PD tag") == L"FV-2107"; });

        EXPECT_TRUE(face.ShowPage(ShutOff));
        WaitUntil([&] { return face.Read(Limit) == L"50000"; });
        SavePicture(window, L"container");
        EXPECT_TRUE(face.Enter(Limit, L"70000"));
        EXPECT_TRUE(face.Press(ActionOk));
        EXPECT_TRUE(frame.WaitFor("OnApplicationClosed"));
        // 70000 is 11170 in hexadecimal, so the one write expected is 1530 00011170.
        EXPECT_THAT(positioner.TakeWrites(), ElementsAre(LimitOf70000));
    }
};

TEST_F(Opening, ShowsTheIdentityCheckAndTheUploadAndWritesNothing)
{
    Create();
    Connect();
    parent.HoldAt("FmsRead 1010");
    OpenControl();
    WaitUntil([&] { return parent.IsHolding(); });
    screen->CatchUp();
    EXPECT_THAT(screen->ReadStatus(), Contains(L"Checking the identity of the device"));
    EXPECT_FALSE(screen->ShowPage(ShutOff));

    // The next halt is set while the first still holds, so that the upload cannot slip past it
    // after Resume.
    parent.HoldAt("FmsRead 1115");
    parent.Resume();
    WaitUntil([&] { return parent.IsHolding(); });
    screen->CatchUp();
    EXPECT_THAT(screen->ReadStatus(), Contains(Uploading));
    EXPECT_THAT(Bench::GetShownWindows(screen->GetRoot(), PROGRESS_CLASSW), SizeIs(1));
    EXPECT_FALSE(screen->ShowPage(ShutOff));
    EXPECT_FALSE(screen->Offers(ActionSwitchLevel));

    // Taken before Resume, so that the span covers the whole upload. If settling takes 12 seconds,
    // 1 + 12000 / 10000 allows 2 readings of the header; below ten seconds it allows 1.
    const ULONGLONG start = GetTickCount64();
    parent.Resume();
    screen->Settle();
    SavePicture(screen->GetRoot(), L"opened");
    // The header reads anew every ten seconds.
    const ptrdiff_t rounds = 1 + (GetTickCount64() - start) / 10'000;
    EXPECT_THAT(std::ranges::count(parent.TakeServices(), "FmsRead 1508"), AllOf(Ge(1), Le(rounds)));
    EXPECT_THAT(screen->ReadStatus(), IsSupersetOf({L"Connected", L"Planning Engineer"}));
    EXPECT_THAT(Bench::GetShownWindows(screen->GetRoot(), PROGRESS_CLASSW), IsEmpty());
    EXPECT_EQ(screen->Read(L"PD tag"), L"FV-2107");
    EXPECT_EQ(screen->Read(TransducerMode), L"Auto");
    EXPECT_FALSE(screen->Offers(ActionApply));
    EXPECT_TRUE(frame.IsLocked());

    screen->Visit(ShutOff);
    EXPECT_EQ(screen->Read(Limit), L"50000");
    EXPECT_TRUE(screen->Close());
    EXPECT_FALSE(screen->IsOpen());
    EXPECT_FALSE(frame.IsLocked());
    EXPECT_THAT(GetDialogs(), IsEmpty());
    EXPECT_THAT(frame.GetCalls("OnErrorMessage"), IsEmpty());
    EXPECT_THAT(positioner.TakeWrites(), IsEmpty());
}

TEST_F(Opening, LeavesAnotherDeviceAlone)
{
    const double right = positioner.GetNumber(DeviceTypeObject);
    positioner.SetNumber(DeviceTypeObject, OtherDeviceType);
    GoOnline();
    SavePicture(screen->GetRoot(), L"wrong device");
    EXPECT_THAT(GetDialogs(), ElementsAre(HasSubstr("This is not the expected device.")));
    EXPECT_THAT(screen->ReadStatus(), Contains(L"Ready to connect"));

    // Drops what was logged while connecting, so that the check further down sees only what the
    // visits and the refresh have caused.
    parent.TakeServices();
    frame.Press("buttonOk");
    screen->Visit(ShutOff);
    EXPECT_NE(screen->Read(Limit), L"50000");
    EXPECT_FALSE(screen->Enter(Limit, L"70000"));
    EXPECT_FALSE(screen->Enter(TransducerMode, L"OOS"));
    screen->Visit(StickSlip);
    EXPECT_FALSE(screen->Press(ClearCount));
    screen->Use(ActionRefresh);
    // The prefix covers objects 1500 to 1599, among them 1530, the limit that the shut-off page
    // shows.
    EXPECT_THAT(parent.TakeServices(), Each(Not(StartsWith("FmsRead 15"))));

    positioner.SetNumber(DeviceTypeObject, right);
    OpenControl().Settle();
    screen->Visit(ShutOff);
    EXPECT_EQ(screen->Read(Limit), L"50000");
    EXPECT_THAT(positioner.TakeWrites(), IsEmpty());
}

TEST_F(Opening, FollowsTheFrameThatConnectsLaterAndDisconnects)
{
    Create();
    OpenControl().Settle();
    EXPECT_THAT(screen->ReadStatus(), Contains(L"Disconnected"));
    screen->Visit(ShutOff);
    // Each round leaves an edit of 70000 that is not applied. The second one shows that the
    // disconnection has dropped it: the field refuses input again and then reads 50000.
    for (int round = 0; round < 2; ++round)
    {
        EXPECT_FALSE(screen->Enter(Limit, L"70000"));
        Connect();
        screen->Settle();
        EXPECT_EQ(screen->Read(Limit), L"50000");
        EXPECT_TRUE(screen->Enter(Limit, L"70000"));

        frame.Disconnect();
        screen->Settle();
        EXPECT_THAT(screen->ReadStatus(), Contains(L"Disconnected"));
        EXPECT_FALSE(screen->Offers(ActionApply));
    }
    EXPECT_THAT(positioner.TakeWrites(), IsEmpty());
}

TEST_F(Opening, ConnectsAgainAtARefreshAfterTheConnectionHasBroken)
{
    GoOnline().Visit(ShutOff);
    parent.EndConnections();
    WaitUntil([&] { return Value(screen->ReadStatus(), Contains(L"Connection lost")); });
    EXPECT_FALSE(screen->Enter(Limit, L"70000"));

    // Changed while the connection is down, so 777 can come only from a new reading and not from
    // what the control still remembers.
    positioner.SetNumber(LimitObject, 777);
    screen->Use(ActionRefresh);
    EXPECT_THAT(screen->ReadStatus(), Contains(L"Connected"));
    EXPECT_EQ(screen->Read(Limit), L"777");
}

TEST_F(Opening, EndsWhenTheFrameClosesTheControlInsideACall)
{
    // The pointer wrapper takes over the first reference without adding one (false), so there is
    // nothing to release here, and dtm may be used only while that object is held elsewhere.
    auto* const dtm = new CRelayedDTM;
    frame.Create(IUnknownPtr(dtm->GetOwnUnknown(), false));
    Connect();
    std::set<std::string> struck;
    // Each round opens a fresh control and closes it inside the first kind of call that is not yet
    // in struck. If opening makes the calls A and B, round one strikes in A, round two lets A pass
    // and strikes in B, and round three finds nothing new, opens undisturbed and ends the loop.
    for (bool hasStruck = true; hasStruck;)  // each time inside another kind of call
    {
        const Bench::CControlWindow window(IUnknownPtr(OnlineControlProgId, nullptr, CLSCTX_INPROC_SERVER));
        const auto close = [&]
        { EXPECT_TRUE(Ask(window.GetControl(), &IDtmActiveXControl::PrepareToRelease)); };
        hasStruck = false;
        dtm->onCall = [&](const std::string& method)
        {
            // hasStruck is asked first, so that later methods of this round are not entered in
            // struck and keep their own turn. It is set before close, as closing may cause calls
            // itself.
            if (hasStruck || !struck.insert(method).second) return;
            hasStruck = true;
            close();
        };
        const auto open = [&]
        { frame.OpenControl(window.GetControl(), Bench::WriteFunctionCall(Bench::OnlineParameterization)); };
        bool isOpen = true;
        try
        {
            open();
        }
        catch (const std::runtime_error&)
        {
            isOpen = false;
        }
        EXPECT_EQ(isOpen, !hasStruck);
        // The handler refers to locals of this round, so it must go before they do, and before the
        // closing below, which is not to be struck.
        dtm->onCall = nullptr;
        close();
    }
    // Without this the loop would also pass if the relay had reported no call at all.
    EXPECT_THAT(struck, IsSupersetOf({"RegisterActiveXControl", "GetText", "GetLayoutDescription"}));
    EXPECT_FALSE(frame.IsLocked());
}

TEST_F(Opening, WorksWithoutAggregation)
{
    const Bench::CControlWindow window(IUnknownPtr(OnlineControlProgId, nullptr, CLSCTX_INPROC_SERVER));
    WorkWith(window.GetControl(), window.GetControlWindow());
}

TEST_F(Opening, WorksInTheSystemsOwnContainer)
{
    const HMODULE containers = LoadLibraryW(L"atl.dll");
    ASSERT_TRUE(GetExport<BOOL WINAPI()>(containers, "AtlAxWinInit")());
    const Bench::CTopWindow top({1200, 900});
    // AtlAxWin takes the window text as the name of the control to create, here the ProgID.
    COwnedWindow container(CreateWindowW(L"AtlAxWin", OnlineControlProgId, WS_CHILD | WS_VISIBLE, 0, 0, 900,
                                         700, top.GetHandle(), nullptr, nullptr, nullptr));
    IUnknownPtr control;
    const auto getControl = GetExport<HRESULT WINAPI(HWND, IUnknown**)>(containers, "AtlAxGetControl");
    ASSERT_EQ(getControl(container.get(), &control), S_OK);

    const HWND window = GetWindow(container.get(), GW_CHILD);
    // The container was created 900 wide; the control has to follow it to 1200 before the common
    // steps begin.
    SetWindowBounds(container.get(), {0, 0, 1200, 900});
    EXPECT_EQ(GetClientSize(window).cx, 1200);
    WorkWith(control, window);
}
}  // namespace

// What the project holds after each session, and what the DTM says of it meanwhile.

#include "tests/system/Workplace.h"

using namespace testing;
using namespace Ids;

namespace
{
// On the bus this is object 1530, the number used in the holds and faults below.
constexpr ParameterID Limit = DIAG::SHUT_OFF_COUNT_THRESHOLD;
constexpr char LimitName[] = "Shut-off count limit";
constexpr char CutoffName[] = "High cutoff";
constexpr wchar_t Metres[] = L"1010";

class Project : public CLibraryTest
{
protected:
    // One more session with the device, up to the frame's release.
    void MeetDevice()
    {
        place.Connect();
        place.OpenControl();
        place.Settle();
    }
    // Enter only puts the value into the control and returns an empty text when it is accepted.
    // Apply starts the write, and Settle waits for its end.
    void EnterLimit(const wchar_t* limit)
    {
        EXPECT_EQ(place.Enter(Limit, limit), "");
        place.Apply();
        place.Settle();
    }
    // The window has closed, and the bus is still busy with its value.
    void WriteBeyondTheWindow()
    {
        EXPECT_EQ(place.Enter(Limit, L"70000"), "");
        // The hold is set before Apply, or the write could pass before anybody waits for it. The
        // caller resumes the parent.
        place.parent.HoldAt("FmsWrite 1530");
        place.Apply();
        WaitUntil([&] { return place.parent.IsHolding(); });
        place.CloseControl();
    }
    void EndSession()
    {
        place.CloseControl();
        place.frame.Release();
    }

    IPersistStreamInitPtr GetStorage() { return place.frame.GetDtm(); }
    // The interface answers S_FALSE for a clean object. That is a success code too, so the result
    // is compared with S_OK.
    bool IsDirty() { return GetStorage()->IsDirty() == S_OK; }
    ULONGLONG GetSizeMax()
    {
        ULARGE_INTEGER size{};
        EXPECT_EQ(GetStorage()->GetSizeMax(&size), S_OK);
        return size.QuadPart;
    }
    // Returns a reference, so a test that compares with an earlier state keeps a copy of its own.
    const std::string& GetStored() const { return place.frame.GetProject().Get("FV-101"); }

    // What somebody reads who opens the project as it is stored, far from the device.
    void OpenStored(CWorkplace& office)
    {
        // The octets go into the project of another workplace under the same tag, so its DTM loads
        // what was saved last and the session in place is not disturbed.
        office.frame.GetProject().Put("FV-101", GetStored());
        office.Open();
    }
    // Prints without a connection, so the value comes from the stored project and not from the
    // device. It also checks that loading alone leaves the DTM clean.
    std::string PrintStored(const std::string& name)
    {
        CWorkplace office;
        OpenStored(office);
        EXPECT_NE(IPersistStreamInitPtr(office.frame.GetDtm())->IsDirty(), S_OK);
        office.screen.printout = office.frame.GetDocumentation(Bench::OnlineParameterization);
        return office.GetPrinted(name);
    }
    // Gives the value as the DTM formats it for the online view. If the description has no such
    // value, at throws and the test fails.
    std::string DescribeStored(ParameterID id)
    {
        CWorkplace office;
        OpenStored(office);
        long kind = 0;
        _bstr_t data;
        IParameterAccessPtr(office.frame.GetDtm())
            ->GetParameterDescription(UIModeOnline, id, &kind, data.GetAddress());
        return Select(data, L"//ControlData/@value").at(0);
    }
    // One value that is read early, and one of the object 334.
    std::vector<std::string> GetStoredBusInformation()
    {
        CWorkplace office;
        OpenStored(office);
        return Select(office.GetParameters(), L"//T1/@t1|//DlmeBasicInfo/SlotTime/@slotTime");
    }

    CWorkplace place;
};

// Each pass begins with the project that the pass before has stored. The limits 70000, 60000 and
// 40000 differ, so an old value cannot pass for the new one.
TEST_F(Project, HoldsTheChangesOfEachSession)
{
    place.Create();
    for (const wchar_t* limit : {L"70000", L"60000", L"40000"})
    {
        MeetDevice();
        EnterLimit(limit);
        EndSession();
        EXPECT_EQ(PrintStored(LimitName), Text(limit));
        place.Open();
    }
}

TEST_F(Project, IsSavedWithTheValuesOfTheMoment)
{
    place.GoOnline();
    place.frame.Save();
    for (const wchar_t* limit : {L"70000", L"60000"})
    {
        EXPECT_FALSE(IsDirty());
        EnterLimit(limit);
        // This value is entered after Apply and stays in the control, so the save that follows
        // happens while an edit is still open.
        EXPECT_EQ(place.Enter(DIAG::TOTAL_STROKE_THRESHOLD, L"7"), "") << "not applied";
        EXPECT_TRUE(IsDirty());
        // The size announced before the save has to be exactly the number of octets then written,
        // not just an upper bound.
        const ULONGLONG size = GetSizeMax();
        place.frame.Save();
        EXPECT_EQ(GetStored().size(), size);
        EXPECT_EQ(PrintStored(LimitName), Text(limit));
    }
    EXPECT_FALSE(IsDirty());
}

TEST_F(Project, LosesAValueThatTheDeviceHasRefused)
{
    place.GoOnline();
    place.ShowPage({Limit});
    place.Settle();
    place.frame.Save();
    // Given without a count, the fault also meets the second attempt below.
    place.parent.Inject("ServiceError FmsWrite 1530");
    EnterLimit(L"70000");
    // The refused value has been taken back, so the DTM again equals what was saved.
    EXPECT_FALSE(IsDirty());

    // The frame saves what is written before, while this value has not been taken back yet.
    place.frame.On("OnErrorMessage", [&] { place.frame.Save(); });
    EXPECT_EQ(place.Enter(DIAG::TOTAL_STROKE_THRESHOLD, L"7"), "");
    EnterLimit(L"70000");
    // The save from inside the error message still caught 70000. Taking it back afterwards makes
    // the DTM differ from the project, so it is dirty, and the next save stores 50000 again.
    EXPECT_EQ(PrintStored(LimitName), "70000");
    EXPECT_TRUE(IsDirty());
    place.frame.Save();
    EXPECT_EQ(PrintStored(LimitName), "50000");
}

TEST_F(Project, HoldsAValueWhoseWriteSeemedToFail)
{
    place.GoOnline();
    place.ShowPage({Limit});
    place.Settle();
    place.frame.Save();
    // The count of 1 limits the fault to one call, so the bus works again afterwards. Unlike a
    // refusal, this error leaves open whether the device has the value, and the device's 70000 has
    // to win.
    place.parent.Inject("CommunicationError FmsWrite 1530", 1);
    place.frame.On("OnErrorMessage", [&] { place.positioner.SetNumber({1530}, 70000); });  // it had arrived
    EnterLimit(L"70000");
    EXPECT_EQ(place.screen.values.at(Limit), "70000");
    EndSession();
    EXPECT_EQ(PrintStored(LimitName), "70000");
}

// The page may be closed before it has read them, and the frame may save before that.
TEST_F(Project, HoldsWhatTheDeviceHasConvertedToANewUnit)
{
    place.GoOnline();
    place.ShowPage({AO::SP_HI_LIM});
    place.Settle();
    // The limit has been read once, but no page shows it any more when the unit changes.
    place.ShowPage({});
    place.frame.Save();

    place.parent.HoldAt("FmsRead 1220");
    place.positioner.SetNumber({1220}, 0.077);
    EXPECT_EQ(place.Enter(AO::PV_SCALE_UNITS_INDEX, Metres), "");
    place.Apply();
    WaitUntil([&] { return place.parent.IsHolding(); });
    // This save comes while the read of the converted limit is held. The value that arrives after
    // Resume therefore has to make the DTM dirty again, or the project would keep the old one.
    place.frame.Save();
    place.parent.Resume();
    place.Settle();
    EXPECT_TRUE(IsDirty());
    EndSession();
    // The device holds 0.077, which is shown with two decimals as 0.08.
    EXPECT_THAT(DescribeStored(AO::SP_HI_LIM), HasSubstr("0.08"));
}

// A view that has asked for them leaves before its turn.
TEST_F(Project, HoldsWhatTheDeviceHasConvertedAlsoWhenAViewWaitsForIt)
{
    place.GoOnline();
    place.ShowPage({AO::SP_HI_LIM});
    place.Settle();
    place.ShowPage({});

    place.parent.HoldAt("FmsWrite");
    place.positioner.SetNumber({1220}, 0.077);
    EXPECT_EQ(place.Enter(AO::PV_SCALE_UNITS_INDEX, Metres), "");
    place.Apply();
    WaitUntil([&] { return place.parent.IsHolding(); });
    // The page asks for the limit second. It is closed while its first read is held, so its
    // request for the limit is dropped before it is served, and the limit must still be read for
    // the project.
    place.ShowPage({AOTB::TEMP, AO::SP_HI_LIM});
    // Set before Resume, so that the read cannot slip through between the two holds.
    place.parent.HoldAt("FmsRead 1135");  // the first of that page
    place.parent.Resume();
    WaitUntil([&] { return place.parent.IsHolding(); });
    place.ShowPage({});
    place.parent.Resume();
    place.Settle();
    EndSession();
    EXPECT_THAT(DescribeStored(AO::SP_HI_LIM), HasSubstr("0.08"));
}

// The connection ends between the write of the unit and the reads of the values that go with it.
TEST_F(Project, HoldsNoValueInTheWrongUnit)
{
    place.GoOnline();
    place.ShowPage({AO::SP_HI_LIM});
    place.Settle();
    place.parent.HoldAt("FmsRead 1220");
    place.positioner.SetNumber({1220}, 0.077);
    EXPECT_EQ(place.Enter(AO::PV_SCALE_UNITS_INDEX, Metres), "");
    place.Apply();
    WaitUntil([&] { return place.parent.IsHolding(); });
    place.CloseControl();
    EXPECT_TRUE(Ask(place.frame.GetDtm(), &IDtm::PrepareToReleaseCommunication));
    // The parent ends the connection while the read of 1220 is still held, so the converted limit
    // never reaches the DTM in this session.
    place.parent.EndConnections();
    place.frame.Disconnect();
    place.frame.Release();
    EXPECT_THAT(DescribeStored(AO::SP_HI_LIM), HasSubstr("1.00")) << "as if it had never been read";

    place.Open();
    MeetDevice();
    place.ShowPage({AO::SP_HI_LIM});
    place.Settle();
    EndSession();
    // The next session reads the limit again and so replaces the default 1.00 by the device's
    // 0.077.
    EXPECT_THAT(DescribeStored(AO::SP_HI_LIM), HasSubstr("0.08"));
}

TEST_F(Project, IsSavedFromInsideAnyEvent)
{
    unsigned saves = 0;
    const auto save = [&]
    {
        // The answers do not matter here; the calls only have to work in the middle of the DTM's
        // own work.
        IsDirty();
        GetSizeMax();
        place.frame.Save();
        ++saves;
    };
    place.Create();
    for (const char* const event : {"OnParameterChanged", "OnProgress", "OnFunctionChanged", "OnErrorMessage",
                                    "OnOnlineStateChanged", "OnStartTransaction", "OnEndTransaction"})
        place.frame.On(event, save);
    MeetDevice();
    EnterLimit(L"70000");
    place.StartProcedure(ClearStickSlipCount);
    place.Settle();
    // Shows that the events did come and the saves did run inside them; otherwise the test would
    // prove nothing.
    EXPECT_GT(saves, 10u);
    EndSession();
    EXPECT_EQ(PrintStored(LimitName), "70000");
    EXPECT_EQ(PrintStored("Stick-slip count"), "0");
}

// After that a colleague's frame application may load it.
TEST_F(Project, HoldsWhatWasAppliedWhenTheLastWindowGivesItBack)
{
    place.GoOnline();
    place.frame.Save();
    // The frame may save at once when it is asked, or later. In the second case the lock has to
    // last until the save is done.
    for (const bool savesLate : {false, true})
    {
        SCOPED_TRACE(savesLate);
        place.frame.SaveLate(savesLate);
        // The second pass needs another limit, or there would be no change left to save.
        const wchar_t* const limit = savesLate ? L"60000" : L"70000";
        EnterLimit(limit);
        place.frame.TakeCalls();
        place.CloseControl();
        EXPECT_THAT(place.frame.GetCalls("SaveRequest"), SizeIs(1));
        EXPECT_EQ(place.frame.IsLocked(), savesLate);
        if (savesLate) place.frame.Save();
        EXPECT_FALSE(place.frame.IsLocked());
        EXPECT_EQ(PrintStored(LimitName), Text(limit));

        place.OpenControl();
        place.Settle();
    }
}

TEST_F(Project, HoldsAWriteThatHasOutlivedTheLastWindow)
{
    place.GoOnline();
    place.frame.Save();
    WriteBeyondTheWindow();
    // Closing the last window gives the lock back although the write is still held on the bus.
    // When the write ends, the DTM has to ask for a save of its own accord.
    EXPECT_FALSE(place.frame.IsLocked());

    place.frame.TakeCalls();
    place.frame.SaveLate();
    const CRecordingControl::CPointer viewer;  // opened while a colleague had the project
    // The id is kept because this second control is closed by hand at the end.
    const _bstr_t viewerId = place.frame.OpenControl(viewer, {});
    place.parent.Resume();
    EXPECT_TRUE(place.frame.WaitFor("SaveRequest"));
    place.frame.Disconnect();  // the DTM has done all its work
    // Still the one request from before: disconnecting must not ask again while the late save is
    // outstanding.
    EXPECT_THAT(place.frame.GetCalls("SaveRequest"), SizeIs(1));
    place.frame.Save();
    EXPECT_FALSE(place.frame.IsLocked());
    EXPECT_EQ(PrintStored(LimitName), "70000");
    place.frame.CloseControl(viewerId);
}

TEST_F(Project, IsSaidToLackAWriteThatHasEndedInAColleaguesTime)
{
    place.GoOnline();
    WriteBeyondTheWindow();
    // When the held write ends, the DTM cannot get the lock. It can no longer store the value, so
    // it has to tell the user.
    place.frame.Refuse("LockDataSet");
    place.parent.Resume();
    EXPECT_TRUE(place.frame.WaitFor("OnErrorMessage"));
    EXPECT_THAT(place.screen.messages, ElementsAre(HasSubstr("The project lacks")));
}

TEST_F(Project, IsSavedAgainAlthoughTheEndOfAColleaguesLockWasNeverTold)
{
    place.Create();
    // Only the start of the other lock is told and no unlock follows. The DTM must not wait for
    // one before it saves.
    IFdtEventsPtr(place.frame.GetDtm())->OnLockDataSet(nullptr, nullptr);
    MeetDevice();
    EnterLimit(L"70000");
    EndSession();
    EXPECT_EQ(PrintStored(LimitName), "70000");
}

// Each older version lacks one number more between the device type and the tag.
TEST_F(Project, OfAnOlderVersionIsNotChangedByOpeningIt)
{
    constexpr size_t Version = 76;
    constexpr size_t DeviceType = 84;
    place.Create();
    place.frame.Save();
    std::string octets = GetStored();
    DWORD length = 0;
    octets.copy(reinterpret_cast<char*>(&length), sizeof(length), DeviceType);
    // Finds the end of the three numbers behind the device type, which is stored as a length and
    // that many octets. With a length of 40 this is 84 + 4 + 40 + 12 = 140.
    size_t end = DeviceType + sizeof(length) + length + 3 * sizeof(DWORD);
    for (const char version : {3, 2, 1})
    {
        SCOPED_TRACE(int{version});
        // Drops the last remaining number and moves the end back with it: from 140 to 136, then
        // 132, then 128. The passes build on each other, so the versions have to run downwards.
        octets.erase(end -= sizeof(DWORD), sizeof(DWORD));
        octets[Version] = version;
        place.frame.GetProject().Put("FV-101", octets);
        place.Open();
        EXPECT_FALSE(IsDirty());
        place.frame.Save();
        // An old project is written back in its own version, octet for octet, as long as nothing
        // in it has changed.
        EXPECT_TRUE(GetStored() == octets);

        place.frame.TakeCalls();
        EndSession();
        EXPECT_THAT(place.frame.GetCalls("SaveRequest"), IsEmpty());
    }
}

TEST_F(Project, HoldsWhatWasReadFromItsDevice)
{
    place.Create();
    place.frame.Save();
    EXPECT_FALSE(IsDirty());
    MeetDevice();
    // The first reading fills in values that the project did not have yet, and that counts as a
    // change.
    EXPECT_TRUE(IsDirty());
    place.Print();
    EndSession();
    EXPECT_EQ(PrintStored(CutoffName), "99.50");

    const std::string stored = GetStored();
    for (const double cutoff : {99.5, 98.0})  // the second one was set with another tool
    {
        SCOPED_TRACE(cutoff);
        place.Open();
        place.positioner.SetNumber({1115}, cutoff);
        place.frame.TakeCalls();
        MeetDevice();
        place.Print();
        // Once stored, a value is not replaced by merely reading the device: even with 98.0 there,
        // the project stays as it is and no save is requested.
        EXPECT_FALSE(IsDirty());
        EndSession();
        EXPECT_THAT(place.frame.GetCalls("SaveRequest"), IsEmpty());
        EXPECT_TRUE(GetStored() == stored);
    }
}

TEST_F(Project, HoldsTheBusInformationAsAWhole)
{
    place.GoOnline();
    place.frame.Save();
    // What the project gives before the bus information has been read, to compare with later.
    const std::vector<std::string> unknown = GetStoredBusInformation();

    EnterLimit(L"70000");
    place.parent.HoldAt("FmsRead 334");
    place.ReadBusInformation();
    WaitUntil([&] { return place.parent.IsHolding(); });
    place.frame.Save();
    // Part of the information may have arrived by now, but the save must not mix new values with
    // old ones.
    EXPECT_EQ(GetStoredBusInformation(), unknown);
    place.parent.Resume();
    place.Settle();
    EXPECT_TRUE(IsDirty());
    EndSession();
    EXPECT_THAT(GetStoredBusInformation(), ElementsAre("480000", "8"));

    place.Open();
    MeetDevice();
    place.GetParameters();
    place.ReadBusInformation();
    place.Settle();
    EXPECT_FALSE(IsDirty()) << "nothing but the clock has changed";
}
}  // namespace

// The points of a curve are kept in order: each one has its limits from its neighbours.

#include "tests/control/Desk.h"

#include "DtmSpecific/ids/ParameterIds.h"
#include "bench/frame/Documents.h"
#include "framework/foundation/EditSession.h"
#include "tests/control/Places.h"

using namespace testing;
using namespace Places;

namespace
{
class Curve : public CControlTest
{
protected:
    // Settles after each entry, because a new point shifts the limits of its neighbours and the
    // next entry must be judged by the shifted ones.
    void Enter(const std::wstring& label, const std::wstring& text)
    {
        EXPECT_TRUE(screen->Enter(label, text));
        screen->Settle();
    }

    // "name: from > to" of each change.
    std::vector<std::string> ReadAuditTrail() const
    {
        std::vector<std::string> changes;
        for (const Bench::Call& call : frame.GetCalls("OnAuditTrailEvent"))
        {
            if (call.arguments[0].starts_with("<Settled")) continue;  // the screen's own
            const Bench::AuditEvent change = Bench::ReadAuditEvent(call.arguments[0]);
            changes.push_back(change.name + ": " + change.from + " > " + change.to);
        }
        return changes;
    }
};

// The one that the positioner follows. Its outputs 13 to 16 are 80, 86.67, 93.33 and 100.
class CustomCurve : public Curve
{
protected:
    CustomCurve()
    {
        // Set in the device before GoOnline, so that the first reading already finds the valve out
        // of service and the custom curve chosen.
        constexpr Bench::Item TargetMode = {1105, 1}, Characteristic = {1147};
        positioner.SetNumber(TargetMode, 1);      // out of service
        positioner.SetNumber(Characteristic, 3);  // custom
        GoOnline().Visit(Cutoffs);
    }
};

// The 95 lies above Output 15 at 93.33 and is refused, but stays in its field. An Output 15 of 94
// is still below it, so Apply is not offered; 97 makes room, and both points go out together.
TEST_F(CustomCurve, TakesARefusedPointOnceItsNeighbourMakesRoom)
{
    Enter(L"Output 14", L"95");
    Enter(L"Output 15", L"94");
    EXPECT_EQ(screen->Read(L"Output 14"), L"95");
    EXPECT_FALSE(screen->Offers(ActionApply));

    Enter(L"Output 15", L"97");
    screen->Use(ActionApply);
    // The values are single-precision numbers in hexadecimal: 42BE0000 is 64 times 1.484375, which
    // is 95, and 42C20000 is 64 times 1.515625, which is 97.
    EXPECT_THAT(positioner.TakeWrites(), ElementsAre("1151.14 42BE0000", "1151.15 42C20000"));
    EXPECT_THAT(ReadAuditTrail(),
                UnorderedElementsAre("Output 14: 86.67 > 95.00", "Output 15: 93.33 > 97.00"));
    EXPECT_THAT(GetDialogs(), IsEmpty());
}

TEST_F(CustomCurve, StaysFromAValveThatAnotherToolHasPutBackToWork)
{
    constexpr Bench::Item TargetMode = {1105, 1};
    const std::wstring point = screen->Read(L"Output 14");
    Enter(L"Output 14", L"90");
    Enter(L"Output 15", L"95");
    // Changed in the device directly, while the page still takes the valve for out of service. The
    // DTM has to find out during the Apply, and refuses each of the two points with an error of
    // its own.
    positioner.SetNumber(TargetMode, 0x10);
    screen->Use(ActionApply);
    EXPECT_THAT(positioner.TakeWrites(), IsEmpty());
    EXPECT_THAT(GetErrors(), AllOf(SizeIs(2), Each(HasSubstr("Set the target mode to out of service"))));
    EXPECT_EQ(screen->Read(TransducerMode), L"Auto");
    EXPECT_EQ(screen->Read(L"Output 14"), point);
    EXPECT_FALSE(screen->Enter(L"Output 14", L"90")) << "the page has not locked it";
    SavePicture(screen->GetRoot(), L"Curve of a valve at work");
}

// The DTM holds the 95 that was typed on the way.
TEST_F(CustomCurve, NeverTakesANumberThatTheFieldDoesNotShow)
{
    Enter(L"Output 14", L"95,5");
    // With 97 as the neighbour the 95 would now be within its limits, so only the text in the
    // field, which is no number here, can keep Apply from writing it.
    Enter(L"Output 15", L"97");
    EXPECT_EQ(screen->Read(L"Output 14"), L"95,5");
    EXPECT_FALSE(screen->Press(ActionApply));
    EXPECT_THAT(positioner.TakeWrites(), IsEmpty());
}

TEST_F(CustomCurve, TakesItsMistypedPointAlongWhenAnotherIsChosen)
{
    Enter(L"Output 14", L"95,5");
    EXPECT_TRUE(screen->Tick(L"Curve 0"));
    screen->Settle();
    // The field goes away together with the custom curve, and its bad text with it; otherwise it
    // would still block the Apply that follows.
    EXPECT_EQ(screen->FindInput(L"Output 14"), nullptr);
    screen->Use(ActionApply);
    EXPECT_THAT(positioner.TakeWrites(), ElementsAre("1147 00"));
}

// Neither the refused number nor the 95 on the way to the text.
TEST_F(CustomCurve, ComesBackWithoutItsMistypedPoint)
{
    const std::wstring point = screen->Read(L"Output 14");
    for (const wchar_t* const mistyped : {L"95,5", L"150"})
    {
        SCOPED_TRACE(PrintToString(mistyped));
        Enter(L"Output 14", mistyped);
        // Away from the custom curve and back, so that the field is removed and made anew.
        for (const wchar_t* const curve : {L"Curve 0", L"Custom curve"})
        {
            EXPECT_TRUE(screen->Tick(curve));
            screen->Settle();
            // The wait ends when the field is missing for Curve 0 and present for the custom
            // curve. The comparison needs the std::wstring, as two pointers would be compared by
            // address.
            WaitUntil([&]
                      { return !screen->FindInput(L"Output 14") == (curve == std::wstring(L"Curve 0")); });
        }
        EXPECT_EQ(screen->Read(L"Output 14"), point);
        EXPECT_FALSE(screen->Offers(ActionApply));
    }
}

TEST_F(Curve, StaysOpenInAllWindowsDuringAPrintWhenItHasOnlyBeenChosen)
{
    constexpr Bench::Item TargetMode = {1105, 1};
    positioner.SetNumber(TargetMode, 1);  // out of service
    GoOnline().Visit(Cutoffs);
    EXPECT_TRUE(screen->Tick(L"Custom curve"));
    screen->Settle();
    Enter(L"Output 14", L"90");
    CScreen other(frame);
    SettleWith(other);
    // Runs from within the print, once the DTM is held in a read. Both windows must still show the
    // 90 that is not yet applied, and the Resume at the end is what lets the print finish.
    const auto look = [&]
    {
        frame.Accept("OnProgress");
        WaitUntil([&] { return parent.IsHolding(); });
        EXPECT_TRUE(other.ShowPage(Cutoffs));
        for (const CScreen* const each : {screen.get(), &other})
            EXPECT_EQ(each->Read(L"Output 14").substr(0, 2), L"90");
        parent.Resume();
    };
    frame.On("OnProgress", look);
    parent.HoldAt("FmsRead 1530");
    // The print shows what the device holds, Curve 0, while the chosen curve and its point stay as
    // open edits in both windows.
    EXPECT_THAT(Text(frame.GetDocumentation(Bench::OnlineParameterization)),
                AllOf(HasSubstr("display=\"Curve 0\""), Not(HasSubstr("Output 14"))));
    SettleWith(other);
    for (const CScreen* const each : {screen.get(), &other}) EXPECT_TRUE(each->Offers(ActionApply));
}

TEST_F(Curve, TakesARefusedPointAlsoWhenTheDeviceMakesRoomDuringAProcedure)
{
    constexpr Bench::Item Limit15 = {1531, 15};
    GoOnline().Visit(L"Valve positioner/Diagnostics/Diagnostics setup/Travel histogram");
    Enter(L"Limit of segment 14", L"102");
    screen->Proceed(L"Clear histogram");
    // The device now has 105 for segment 15. The read below, made in the name of another session
    // while the procedure is open, brings this to the DTM, and the refused 102 falls within its
    // limits.
    positioner.SetNumber(Limit15, 105);
    Ask(frame.GetDtm(), &IParameterAccess::ReadWriteParameters, long{UIModeOnline}, _bstr_t(L"Another"),
        static_cast<long>(Ids::DIAG::FP15), VARIANT_TRUE);
    screen->Proceed(L"Cancel");
    screen->Use(ActionApply);
    // 42CC0000 is 64 times 1.59375, which is 102.
    EXPECT_THAT(positioner.TakeWrites(), ElementsAre("1531.14 42CC0000"));
}
}  // namespace

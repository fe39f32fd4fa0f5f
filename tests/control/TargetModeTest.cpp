// The ticks of a block's target mode, on their way from one mode to another.

#include "DtmSpecific/ids/ParameterIds.h"
#include "framework/foundation/EditSession.h"
#include "tests/control/Desk.h"
#include "tests/control/Places.h"

using namespace testing;
using namespace Places;

namespace
{
constexpr wchar_t TransducerBlock[] = L"Block Level UI/POSITIONER (AOTB)";

class TargetMode : public CControlTest
{
protected:
    TargetMode()
    {
        GoOnline();
        screen->Use(ActionSwitchLevel);
        screen->Visit(TransducerBlock);
        positioner.TakeWrites();
    }

    // The target mode is the first thing on the page that is ticked.
    std::string ReadTicks() const
    {
        constexpr const char* Modes[] = {"ROut", "RCas", "Cas", "Auto", "Man", "LO", "IMan", "OOS"};
        const std::vector<HWND> boxes = Bench::GetShownWindows(screen->GetPage(), WC_BUTTONW);
        std::string ticked;
        for (size_t i = 0; i < std::size(Modes); ++i)
            if (SendMessageW(boxes.at(i), BM_GETCHECK, 0, 0) == BST_CHECKED)
                ticked += (ticked.empty() ? "" : " ") + std::string(Modes[i]);
        return ticked;
    }

    // The first tick leaves two modes or none, which nobody may send, and which no reading may replace.
    void Switch(const wchar_t* first, const wchar_t* second, const std::string& between)
    {
        EXPECT_TRUE(screen->Tick(first));
        Ask(frame.GetDtm(), &IParameterAccess::ReadWriteParameters, long{UIModeOnline}, _bstr_t(L"Another"),
            static_cast<long>(Ids::AOTB::MODE_BITS_TARGET), VARIANT_TRUE);
        screen->Settle();
        EXPECT_EQ(ReadTicks(), between);
        EXPECT_TRUE(screen->Enter(L"ALERT_KEY", L"7"));
        screen->Settle();
        EXPECT_FALSE(screen->Offers(ActionApply));
        SavePicture(screen->GetRoot(), L"Target mode " + std::wstring(between.begin(), between.end()));

        EXPECT_TRUE(screen->Tick(second));
        screen->Use(ActionApply);
    }
};

TEST_F(TargetMode, IsSentOnlyWhenItIsOne)
{
    Switch(L"OOS", L"Auto", "Auto OOS");
    EXPECT_THAT(positioner.TakeWrites(), UnorderedElementsAre("1104 07", "1105.1 01"));
    EXPECT_EQ(ReadTicks(), "OOS");

    Switch(L"OOS", L"Auto", "");
    EXPECT_THAT(positioner.TakeWrites(), Contains("1105.1 10"));
    EXPECT_EQ(ReadTicks(), "Auto");
}

// Another program puts the block out of service, which rebuilds the page.
TEST_F(TargetMode, TicksOutliveARebuildButNotARefresh)
{
    EXPECT_TRUE(screen->Tick(L"OOS"));
    Ask(frame.GetDtm(), &IParameterAccess::ManageEditSession, long{UIModeOnline},
        static_cast<long>(EditSessionRequestType::ConfirmMode), _bstr_t(L"1"));
    screen->Settle();
    EXPECT_EQ(ReadTicks(), "Auto OOS");
    EXPECT_FALSE(screen->Offers(ActionApply));

    screen->Use(ActionRefresh);
    EXPECT_EQ(ReadTicks(), "OOS");
}

TEST_F(TargetMode, IsTakenOnceTheBlockPermitsIt)
{
    constexpr Bench::Item Permitted = {1205, 3};
    positioner.SetNumber(Permitted, 0x19);  // Auto, Man and OOS
    screen->Visit(L"Block Level UI/FV-2107/AO (AO)");
    EXPECT_TRUE(screen->Tick(L"RCas"));
    screen->Settle();
    EXPECT_FALSE(screen->Offers(ActionApply));

    constexpr size_t PermittedRCas = 17;  // after the eight boxes each of the target and the actual mode
    EXPECT_TRUE(Bench::Click(Bench::GetShownWindows(screen->GetPage(), WC_BUTTONW).at(PermittedRCas)));
    screen->Settle();
    EXPECT_EQ(ReadTicks(), "RCas Auto");
    screen->Use(ActionApply);
    EXPECT_THAT(positioner.TakeWrites(), ElementsAre("1205.1 50", "1205.3 59"));
    EXPECT_THAT(GetDialogs(), IsEmpty());
}
}  // namespace

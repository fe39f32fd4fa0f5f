#include "online_ui/areas/StatusArea.h"

#include "tests/online_ui/areas/AreaTest.h"

namespace
{
class StatusArea : public CAreaTest<CStatusArea>
{
protected:
    // "5 <UI_TEXT_0>": the icon's id, the text, and the tooltip in brackets, as far as the pane has them.
    std::string Read(StatusPane pane) const
    {
        std::string shown;
        const HICON icon = reinterpret_cast<HICON>(area->Send(SB_GETICON, pane));
        for (int id = 1; icon && id <= IconHelp; ++id)
            if (GetCachedIcon(id) == icon) shown = std::to_string(id) + " ";

        wchar_t text[200] = {}, tip[200] = {};
        area->Send(SB_GETTEXTW, pane, reinterpret_cast<LPARAM>(text));
        area->Send(SB_GETTIPTEXTW, MAKEWPARAM(pane, std::size(tip)), reinterpret_cast<LPARAM>(tip));
        return shown + Text(text) + (*tip ? "(" + Text(tip) + ")" : "");
    }

    RECT GetBounds(StatusPane pane) const
    {
        RECT bounds = {};
        area->Send(SB_GETRECT, pane, reinterpret_cast<LPARAM>(&bounds));
        return bounds;
    }

    POINT Inside(StatusPane pane) const { return {GetBounds(pane).left + 5, GetBounds(pane).top + 5}; }

    void Notify(const _bstr_t& attributes, UINotificationId id = UINotifyDTMInfo)
    {
        area->UpdateUI(id, L"<DTMInfo " + attributes + L"/>");
    }

    // Of the values 0, 1, 2 and so on.
    template <class Value>
    void ExpectSigns(void (CStatusArea::*set)(Value), StatusPane pane, const Events& signs)
    {
        for (size_t value = 0; value < signs.size(); ++value)
        {
            (*area.*set)(static_cast<Value>(value));
            EXPECT_EQ(Read(pane), signs[value]);
        }
    }
};

TEST_F(StatusArea, FollowsTheStateOfTheDtm)
{
    const std::pair<const wchar_t*, const char*> cases[] = {
        {L"state='Online'",           "5 <UI_TEXT_0>"  },
        {L"dataSetState='default'",   "5 <UI_TEXT_0>"  },
        {L"state='online'",           "2 <UI_TEXT_1>"  },
        {L"state='GoingOnline'",      "4 <UI_TEXT_41>" },
        {L"state='GoingOffline'",     "3 <UI_TEXT_42>" },
        {L"state='CommunicationSet'", "38 <UI_TEXT_43>"},
        {L"state='Aborted'",          "1 <UI_TEXT_44>" },
    };
    for (const auto& [change, shown] : cases)
    {
        Notify(change);
        Notify(L"state='Running'", UINotifyValueChanged);
        EXPECT_EQ(Read(PaneConnection), shown) << change;
    }
}

TEST_F(StatusArea, FollowsTheLanguage)
{
    Notify(L"state='Online'");
    controller.texts.texts["UI_TEXT_0"] = L"Verbunden";
    Notify(L"languageChanged='1'");
    EXPECT_EQ(Read(PaneConnection), "5 Verbunden");
}

TEST_F(StatusArea, ShowsEachValueByItsSign)
{
    ExpectSigns(&CStatusArea::SetDataSource, PaneDataSource,
                {"6 <UI_TEXT_8>", "7 <UI_TEXT_9>", "8 <UI_TEXT_10>", "9 <UI_TEXT_11>", "39 <UI_TEXT_33>",
                 "40 <UI_TEXT_34>", ""});
    ExpectSigns(&CStatusArea::SetModificationState, PaneModification,
                {"29 (<UI_TEXT_37>)", "30 (<UI_TEXT_35>)", "31 (<UI_TEXT_39>)", ""});
    ExpectSigns(&CStatusArea::SetDeviceStatus, PaneDeviceStatus,
                {"42 (<UI_TEXT_18>)", "12 (<UI_TEXT_13>)", "13 (<UI_TEXT_14>)", "35 (<UI_TEXT_15>)",
                 "11 (<UI_TEXT_16>)", "36 (<UI_TEXT_17>)", ""});
    ExpectSigns(&CStatusArea::SetDirectMode, PaneDirectMode, {"", "15 (<UI_TEXT_26>)"});

    int words = UITextObserver;
    for (const wchar_t* level :
         {L"observer", L"operator", L"maintenance", L"planningEngineer", L"administrator", L"oemService"})
    {
        area->SetUserLevelText(level);
        EXPECT_EQ(Read(PaneUserLevel), "<UI_TEXT_" + std::to_string(words++) + ">");
    }
    area->SetUserLevelText(L"Observer");
    EXPECT_EQ(Read(PaneUserLevel), "");
}

TEST_F(StatusArea, LetsTheSignOfCommunicationGlowOn)
{
    Notify(L"isCommunicating='1'");
    Notify(L"isCommunicating='0'");
    EXPECT_EQ(Read(PaneCommunication), "16 (<UI_TEXT_7>)");

    Notify(L"isCommunicating='1'");
    EXPECT_FALSE(KillTimer(GetWindow(), CStatusArea::AfterglowTimer));

    Notify(L"isCommunicating='0'");
    EXPECT_TRUE(KillTimer(GetWindow(), CStatusArea::AfterglowTimer));
    area->Send(WM_TIMER, CStatusArea::AfterglowTimer);
    EXPECT_EQ(Read(PaneCommunication), "");
}

TEST_F(StatusArea, ReportsAClickOnTheDeviceStatus)
{
    struct Case
    {
        const char* name;
        DeviceDiagnosticStatus status;
        bool isClickable;
        StatusPane pane;
        bool fires;
    };
    const Case cases[] = {
        {"a status",       DeviceDiagnosticStatus::FunctionCheck, true,  PaneDeviceStatus, true },
        {"another pane",   DeviceDiagnosticStatus::FunctionCheck, true,  PaneDirectMode,   false},
        {"not clickable",  DeviceDiagnosticStatus::FunctionCheck, false, PaneDeviceStatus, false},
        {"no such status", DeviceDiagnosticStatus{7},             true,  PaneDeviceStatus, false},
    };
    controller.onEvent = [](CUIEventBase& event)
    { EXPECT_EQ(static_cast<CStatusAreaEvent&>(event).GetState(), 2); };
    for (const Case& c : cases)
    {
        SCOPED_TRACE(c.name);
        area->SetDeviceStatus(c.status);
        area->SetDeviceStatusClickable(c.isClickable);
        const POINT at = Inside(c.pane);
        EXPECT_EQ(TurnsCursorIntoHand(GetWindow(), {WM_MOUSEMOVE, 0, MAKELPARAM(at.x, at.y)}), c.fires);
        Bench::Click(GetWindow(), at);
        EXPECT_EQ(controller.TakeEvents(), c.fires ? Events{"status 6"} : Events{});
    }
}

TEST_F(StatusArea, StandsWhereItIsPutWithItsProgressBarInItsPane)
{
    EXPECT_EQ(GetWindowBounds(GetWindow()).top, 100);
    EXPECT_EQ(Bench::GetShownWindows(GetWindow()).size(), 0u);

    area->SetProgressRange(0, 10);
    area->SetProgressPos(4);
    area->OffsetProgressPos(20);
    EXPECT_EQ(area->SetProgressPos(6), 10);
    area->ShowProgress(true);
    RECT bar = GetWindowBounds(Bench::GetShownWindows(GetWindow(), PROGRESS_CLASSW).at(0));
    InflateRect(&bar, 2, 2);
    const RECT pane = GetBounds(PaneProgress);
    EXPECT_TRUE(EqualRect(&bar, &pane));

    area->SetText(L"Reading");
    EXPECT_EQ(Read(PaneMessage), "Reading");
    Notify(L"state='Online' isCommunicating='1'");
    area->SetDataSource(DataSourceState::Device);
    area->SetDeviceStatus(DeviceDiagnosticStatus::Good);
    SavePicture(GetWindow(), L"status");
}
}  // namespace

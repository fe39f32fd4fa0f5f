/*
 * Calls the DTM through its COM interfaces, as the user interface would, and checks the XML texts,
 * result codes and output arguments that come back. The helpers of CoreViews wrap one interface
 * method each, and Select picks a single value out of the returned document. Two settings steer
 * most answers: the UI mode chooses the data set, and SetItem switches between device level and
 * block level, which changes tree, views and labels. Failures have to clear their output
 * arguments, or leave the mode untouched in the case of a function call.
 */
#include "DeviceModel/model/FFDeviceModel.h"
#include "DeviceModel/services/ObserveService.h"
#include "DeviceModel/ui/ParameterDescriptionBuilder.h"
#include "DtmSpecific/ids/ParameterIds.h"
#include "framework/dtm/UserDialog.h"
#include "framework/foundation/Conversions.h"
#include "framework/foundation/LanguageSupport.h"
#include "framework/foundation/XMLLoader.h"
#include "framework/foundation/XMLSelection.h"
#include "framework/foundation/XMLUtilities.h"
#include "tests/framework/core/CoreTest.h"

using namespace testing;

namespace
{
constexpr long Strategy = Ids::AOTB::STRATEGY;
constexpr long ProcessValuesView = 1005003;
constexpr long ValveAlarmsView = 1005033;
constexpr long DiagnosticsBlockView = 4;
constexpr long OutputBlockView = 5;

// Gives the text of the node that the XPath expression selects; the document has to be loadable
// XML.
std::string Select(const _bstr_t& document, const wchar_t* selection)
{
    return Text(CXMLUtilities::GetNodeValue(LoadXml(document), selection, false));
}

_bstr_t ListOf(long id)
{
    return L"<ListOfControls><Control tag='" + CConversions::long_to_bstr(id) + L"'/></ListOfControls>";
}

class CoreViews : public CCoreTest
{
protected:
    void SetUp() override { Create(); }

    _bstr_t Set(long uiMode, long id, const _bstr_t& value)
    {
        return Fetch(frame.GetDtm(), &IParameterAccess::SetEngineeringValue, uiMode, id, value);
    }
    _bstr_t GetControlsData(long uiMode, long id)
    {
        return Fetch(frame.GetDtm(), &IParameterAccess::GetControlsData, uiMode, ListOf(id));
    }
    _bstr_t Describe(long uiMode, long id)
    {
        return Fetch(frame.GetDtm(), &IParameterAccess::GetParameterDescription, uiMode, id, &m_kind);
    }
    _bstr_t GetTree()
    {
        return Fetch(frame.GetDtm(), &IParameterAccess::GetLayoutDescription, m_progId, UIModeOnline);
    }
    _bstr_t GetView(long viewId)
    {
        return Fetch(frame.GetDtm(), &IParameterAccess::GetBlockLevelLayout, m_progId, UIModeOnline, viewId);
    }
    // The switch lasts until the next call, so a test that needs the device level again has to ask
    // for it.
    void ShowLevel(const _bstr_t& item)
    {
        ASSERT_TRUE(Ask(frame.GetDtm(), &IDTMBaseServices::SetItem, item, _variant_t(0L)));
    }

    const _bstr_t m_progId = OnlineControlProgId;
    long m_kind = -1;  // of the last description
};

TEST_F(CoreViews, EachModeHasItsDataSet)
{
    EXPECT_EQ(Text(Set(UIModeOffline, Strategy, L"111")), "");
    EXPECT_EQ(Text(Set(UIModeOnline, Strategy, L"222")), "");

    // Only mode 1 reads the value set offline; the others listed share the online one. Mode 3 is
    // left out, as it has no data set: AFailureLeavesNoTextAndSaysNo uses it for that.
    const std::pair<long, const char*> cases[] = {
        {0,  "222"},
        {1,  "111"},
        {2,  "222"},
        {4,  "222"},
        {11, "222"}
    };
    for (const auto& [uiMode, value] : cases)
    {
        SCOPED_TRACE(uiMode);
        EXPECT_EQ(Select(GetControlsData(uiMode, Strategy), L"//ControlData/@value"), value);

        // Reset in each round, so that a kind left over from the former mode cannot satisfy the
        // check.
        m_kind = -1;
        EXPECT_EQ(Select(Describe(uiMode, Strategy), L"//@value"), value);
        EXPECT_EQ(m_kind, DescriptionNumeric);
    }
}

TEST_F(CoreViews, ARefusedValueIsNoFailure)
{
    // A refusal comes back as a text that says why, whereas an accepted value gives an empty text.
    EXPECT_NE(Text(Set(UIModeOnline, Strategy, L"many")), "");

    const IParameterAccessPtr access = frame.GetDtm();
    // The caller may pass no place for the text: the value is set all the same, as the 7 read back
    // shows.
    EXPECT_EQ(access->SetEngineeringValue(UIModeOnline, Strategy, _bstr_t(L"7"), nullptr), S_OK);
    EXPECT_EQ(Select(GetControlsData(UIModeOnline, Strategy), L"//ControlData/@value"), "7");
}

TEST_F(CoreViews, TheLevelChoosesTreeViewsAndLabels)
{
    // A view number stands for the device-level tree and the title "Block Level UI" for the other;
    // each tree must hold its own and lack the other's.
    EXPECT_THAT(Text(GetTree()), AllOf(HasSubstr("1005003"), Not(HasSubstr("Block Level UI"))));
    EXPECT_THAT(Text(GetView(ProcessValuesView)), HasSubstr(std::to_string(Ids::AOTB::TEMP)));
    EXPECT_EQ(Select(GetControlsData(UIModeOnline, Strategy), L"//@label"),
              Text(GetLanguageText(L"strategy_label")));
    EXPECT_THAT(Text(Fetch(frame.GetDtm(), &IParameterAccess::GetViewData, m_progId, UIModeOnline,
                           ProcessValuesView)),
                AllOf(HasSubstr("<ViewData"), HasSubstr(std::to_string(Ids::AOTB::TEMP))));

    ShowLevel(L"ShowBlockLevelUI");
    EXPECT_THAT(Text(GetTree()), AllOf(Not(HasSubstr("1005003")), HasSubstr("Block Level UI")));
    EXPECT_THAT(Text(GetView(OutputBlockView)), HasSubstr(std::to_string(Ids::AO::STRATEGY)));
    // On the block level the label is the plain parameter name, while the device level takes it
    // from the language texts.
    EXPECT_EQ(Select(GetControlsData(UIModeOnline, Strategy), L"//@label"), "STRATEGY");
    EXPECT_EQ(Select(Describe(UIModeOnline, Strategy), L"//@label"), "STRATEGY");

    // Going back must restore the translated label, so nothing from the block level may stick.
    ShowLevel(L"ShowDeviceLevelUI");
    EXPECT_EQ(Select(Describe(UIModeOnline, Strategy), L"//@label"),
              Text(GetLanguageText(L"strategy_label")));
}

TEST_F(CoreViews, TheValveAlarmsAreLedsOnTheDeviceLevelOnly)
{
    ShowLevel(L"ShowBlockLevelUI");
    EXPECT_THAT(Text(GetView(DiagnosticsBlockView)), Not(HasSubstr("FdtLEDControl")));
    ShowLevel(L"ShowDeviceLevelUI");
    EXPECT_THAT(Text(GetView(ValveAlarmsView)), HasSubstr("FdtLEDControl"));
}

TEST_F(CoreViews, TheUserOfTheFrameDecidesWhoMayChangeABlock)
{
    ShowLevel(L"ShowBlockLevelUI");
    // Kept as the yardstick: the operator's view must show the same parameter and yet differ as a
    // text.
    const std::string forEngineer = Text(GetView(OutputBlockView));

    // The user information is replaced before the second Create, and the block level is then
    // chosen again for the DTM made by it.
    frame.SetUserInformation(Bench::WriteUserInformation("operator"));
    Create();
    ShowLevel(L"ShowBlockLevelUI");
    EXPECT_THAT(Text(GetView(OutputBlockView)),
                AllOf(HasSubstr(std::to_string(Ids::AO::STRATEGY)), Ne(forEngineer)));
}

TEST_F(CoreViews, AFunctionCallGivesTheMode)
{
    // None of the modes expected below, so a call that writes to the output is told from one that
    // leaves it alone.
    constexpr long Unchanged = 77;
    const auto call = [](const _bstr_t& attribute) {
        return L"<FDT xmlns:func='x-schema:DTMFunctionsSchema.xml'><FDTFunctionCall " + attribute +
               L"/></FDT>";
    };
    struct Case
    {
        _bstr_t document;
        HRESULT result;
        long uiMode;
    };
    // Function 3 gives the online mode and 2 the offline mode. Function 10 is accepted but carries
    // no mode. An id that is no number, is empty or is absent, and a text that is no XML, all fail
    // without touching the output.
    const Case cases[] = {
        {Bench::WriteFunctionCall(3),    S_OK,   UIModeOnline },
        {Bench::WriteFunctionCall(2),    S_OK,   UIModeOffline},
        {Bench::WriteFunctionCall(10),   S_OK,   Unchanged    },
        {call(L"func:functionId='abc'"), E_FAIL, Unchanged    },
        {call(L"func:functionId=''"),    E_FAIL, Unchanged    },
        {call(L""),                      E_FAIL, Unchanged    },
        {L"no document",                 E_FAIL, Unchanged    },
    };
    for (const Case& c : cases)
    {
        SCOPED_TRACE(Text(c.document));
        long uiMode = Unchanged;
        EXPECT_EQ(IParameterAccessPtr(frame.GetDtm())->ExecuteFunctionCall(c.document, &uiMode), c.result);
        EXPECT_EQ(uiMode, c.uiMode);
    }
}

TEST_F(CoreViews, DialogsAreShownByTheFrame)
{
    const IUserInteractionPtr user = frame.GetDtm();
    // The angle brackets would break the dialog's XML if they were inserted unescaped; the last
    // expectation reads them back unchanged.
    const _bstr_t title = L"Positioner", text = L"Apply <all> values?";
    EXPECT_EQ(user->ShowMessage(MessageStop, title, text), S_OK);

    long answer = 0;
    // No button has been set yet, so the answer is the default, No. After Press the same question
    // gives Yes, although its default is still No.
    EXPECT_EQ(user->AskUser(MessageQuestion, title, text, ButtonsYesNo, DefaultNo, &answer), S_OK);
    EXPECT_EQ(answer, AnswerNo);
    frame.Press("buttonYes");
    EXPECT_EQ(user->AskUser(MessageQuestion, title, text, ButtonsYesNo, DefaultNo, &answer), S_OK);
    EXPECT_EQ(answer, AnswerYes);
    EXPECT_EQ(user->AskUser(MessageQuestion, title, text, ButtonsYesNo, DefaultNo, nullptr), E_POINTER);

    const std::vector<Bench::Call> dialogs = frame.GetCalls("UserDialog");
    // One message and two questions. The call without a place for the answer is turned down before
    // the frame is asked, so it adds no fourth dialog.
    ASSERT_EQ(dialogs.size(), 3u);
    EXPECT_THAT(dialogs[0].ToString(), AllOf(HasSubstr("messageStop"), HasSubstr("buttonsOk")));
    // The last argument of the recorded call is the XML document that describes the dialog.
    const _bstr_t question = dialogs[1].arguments.back().c_str();
    EXPECT_EQ(Select(question, L"//@messageType"), "messageQuestion");
    EXPECT_EQ(Select(question, L"//@messageButtons"), "buttonsYesNo");
    EXPECT_EQ(Select(question, L"//@title"), Text(title));
    EXPECT_EQ(Select(question, L"//@fdt:string"), Text(text));
}

TEST_F(CoreViews, ObservedParametersAreListedAndThereIsNoCustomerView)
{
    core->GetDeviceModel().GetObserveService().AddObservedParameter(Strategy);
    const _bstr_t observed = Fetch(frame.GetDtm(), &IObserveUIAccess::GetObservedParameters);
    EXPECT_EQ(Select(observed, L"/ObserveUIParams/Parameter/@parameterID"), std::to_string(Strategy));
    // Having no customer view is no failure: the call succeeds with an empty text.
    EXPECT_EQ(Text(Fetch(frame.GetDtm(), &IDataAccess::GetCustomerViewData, 1000UL)), "");
}

TEST_F(CoreViews, AFailureLeavesNoTextAndSaysNo)
{
    const auto expectFailures = [&](const IParameterAccessPtr& access, long uiMode, long id)
    {
        // Starts with a borrowed, non-null string, so that the null afterwards proves that the
        // method has cleared its output. The string still belongs to m_progId and is not freed
        // here.
        BSTR text = m_progId;
        EXPECT_EQ(access->GetControlsData(uiMode, ListOf(id), &text), E_FAIL);
        EXPECT_EQ(text, nullptr);
        // Both methods have the same signature, so one loop can call them through a member
        // pointer. The flag starts as true for the same reason as the text above.
        for (const auto method :
             {&IParameterAccess::ReadWriteParameters, &IParameterAccess::QueueParameterWrite})
        {
            VARIANT_BOOL queued = VARIANT_TRUE;
            EXPECT_EQ((access.GetInterfacePtr()->*method)(uiMode, m_progId, id, VARIANT_FALSE, &queued),
                      E_FAIL);
            EXPECT_EQ(queued, VARIANT_FALSE);
        }
    };
    const IParameterAccessPtr access = frame.GetDtm();
    constexpr long NoSuchDataSet = 3, WholeRecord = 0x01105000;
    expectFailures(access, NoSuchDataSet, WholeRecord);
    // Mode and id are good here, so E_POINTER can come from the missing output alone.
    EXPECT_EQ(access->GetControlsData(UIModeOnline, ListOf(Strategy), nullptr), E_POINTER);

    const IUnknownPtr notStarted = MakeDTM();
    // Mode and parameter would be good for a started DTM; here the failure comes from the DTM not
    // having been started.
    expectFailures(notStarted, UIModeOnline, Strategy);
    frame.Create(notStarted);  // only then can it be released
}
}  // namespace

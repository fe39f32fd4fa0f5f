#include "DeviceModel/ui/UIService.h"

#include <cstdlib>

#include "DeviceModel/ui/FFParameterDescriptionBuilder.h"
#include "DeviceModel/ui/LayoutFileService.h"
#include "DtmSpecific/blocks/ParameterInitializer.h"
#include "DtmSpecific/ids/ParameterIds.h"
#include "tests/DeviceModel/ui/UITest.h"
#include "tests/support/Leaks.h"
#include "tests/support/ScopedSchema.h"
#include "tests/support/TemporaryDirectory.h"

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace
{
_bstr_t ListOf(std::initializer_list<const wchar_t*> tags)
{
    const CUIElement list = CUIElement::CreateDocument(L"ListOfControls");
    for (const wchar_t* const tag : tags) list.Append(L"Control").Set(L"tag", tag);
    return list.GetXml();
}

// For a test with one thread, which could always enter once more.
bool IsHeld(CCriticalSection& section)
{
    static_assert(sizeof(CCriticalSection) == sizeof(CRITICAL_SECTION));
    return reinterpret_cast<CRITICAL_SECTION&>(section).RecursionCount > 0;
}

// Looks at the lock of the data sets from inside a request.
struct CLockProbe : ISemanticCheck
{
    explicit CLockProbe(std::vector<bool>& held) : held(held) {}
    bool Check(const CPrimitiveParameter& parameter, _bstr_t&) override
    {
        held.push_back(IsHeld(*parameter.GetValueWrapper()->GetStore().GetLock()));
        return true;
    }
    std::vector<bool>& held;
};

class UIService : public CUITest
{
protected:
    _bstr_t GetViewData(const _bstr_t& list) { return m_service.GetViewData(OnlineDataSet, list, false); }
    _bstr_t GetPageData(long id) { return m_service.GetViewData(m_user, L"UI", OnlineDataSet, id); }

    void BeginPage(long id)
    {
        m_service.AddMenu(L"UI", false);
        m_service.AddMenuItem(id, L"page", L"Page", true, NoHelpContext);
    }
    void AddParameter(ParameterID id, bool readOnly = false)
    {
        m_service.AddParameter(id, true, readOnly, false, NoHelpContext, NoControlWidth, false);
    }

    // Its action has the parameter's id plus 100.
    void CreateWithPreEditAction(ParameterID id, const ParameterData& data = Travel)
    {
        Create(id, data).SetPreEditAction(100 + id, &m_operations);
        ON_CALL(m_operations, StartMethod)
            .WillByDefault(
                [this](DWORD method, const _bstr_t&)
                {
                    EXPECT_FALSE(IsHeld(*m_parameters.GetLock()));
                    m_started.push_back(method);
                    return true;
                });
    }

    // "name|from|to" of each edit, as the frame application hears of it when the user applies.
    std::vector<std::string> ApplyEdits()
    {
        m_audit.StartService();
        m_audit.StartAuditTransaction();
        EXPECT_THAT(m_frame.TakeAuditTrail(), ElementsAre("start"));
        m_audit.CommitCachedEvents();
        std::vector<std::string> edits;
        for (const std::string& event : m_frame.TakeAuditTrail())
            edits.push_back(Values(event.c_str(), L"//@fdt:name") + "|" +
                            Values(event.c_str(), L"//@fdt:display"));
        return edits;
    }

    std::vector<DWORD> m_started;
};
}  // namespace

TEST_F(UIService, DescribesListedControlsInTheirOrder)
{
    Create(1, Travel);
    const _bstr_t data = GetViewData(ListOf({L"Calibrate", L"", L"99", L"1"}));

    EXPECT_EQ(Values(data, L"/ViewData/@preEditActionFlag"), "0");
    EXPECT_EQ(Values(data, L"/ViewData/ControlData[0]/@*"), "Calibrate|Calibration|||1");
    EXPECT_EQ(Values(data, L"/ViewData/ControlData[1]/@*"), "");
    EXPECT_EQ(Values(data, L"/ViewData/ControlData[2]/@label"), "Travel");
    EXPECT_EQ(Parsed(GetViewData(ListOf({}))), Parsed(L"<ViewData preEditActionFlag='0'/>"));

    m_method.help = L"travel_help";
    EXPECT_EQ(Values(GetViewData(ListOf({L"Calibrate"})), L"//@tooltip"), "How far");

    CreateWithPreEditAction(2);
    EXPECT_EQ(Values(GetViewData(ListOf({L"1", L"2", L"1"})), L"//@preEditActionFlag"), "1");
}

TEST_F(UIService, AnswersARequestThatItDoesNotUnderstandWithNothing)
{
    Create(1, Travel);
    const _bstr_t requests[] = {
        ListOf({L"1", L"static_control"}),
        L"<ListOfControls><Control tag='1' showInstanceDatasetIcon='perhaps'/></ListOfControls>",
        L"<ListOfControls>",
    };
    for (const _bstr_t& request : requests)
        EXPECT_EQ(Text(GetViewData(request)), "<ViewData />") << Text(request);

    EXPECT_EQ(Text(m_service.GetParameterDescription(OnlineDataSet, 1, nullptr, false)), "<ControlData />");
    EXPECT_THAT(m_services.TakeErrors(), ElementsAre(HasSubstr("the pointer for ParameterType is NULL")));
}

TEST_F(UIService, UnderstandsTheControlAlsoWithTheSchemasOfAFrame)
{
    const CScopedSchema schema(L"TestSchema.xml", "<ElementType name='FDT'/>");
    CreateWithPreEditAction(1);
    const _bstr_t list =
        L"<ListOfControls id='12'><Control tag='1' showInstanceDatasetIcon='0'/></ListOfControls>";

    EXPECT_EQ(Values(GetViewData(list), L"//@value"), "50");
    m_service.ExecutePreEditActions(OnlineDataSet, list);
    EXPECT_THAT(m_started, ElementsAre(101));
}

// The control asks every few seconds, for as long as it is open.
TEST_F(UIService, KeepsNothingOfARequest)
{
    Create(1, {.type = EEnum8, .choices = Directions});
    BeginPage(5);
    AddParameter(1);
    m_service.EndMenuItem();
    const _bstr_t list = ListOf({L"1"});

    EXPECT_FALSE(Leaks([&] { GetViewData(list); }));
    EXPECT_FALSE(Leaks([&] { GetPageData(5); }));
}

// One limit that is no number would end the control's refresh of a whole page.
TEST_F(UIService, GivesEveryNumberOfThePositionerLimitsThatTheControlCanRead)
{
    CParameterInitializerCustom(&m_offline, nullptr, nullptr).Initialize();
    const CUIElement list = CUIElement::CreateDocument(L"ListOfControls");
    for (const ParameterID id : m_offline.GetReadableParameterIds())
        list.Append(L"Control").SetNumber(L"tag", id);
    const IXMLDOMDocument2Ptr data = LoadXml(m_service.GetViewData(OfflineDataSet, list.GetXml(), false));

    EXPECT_FALSE(SelectNode(data, L"//ControlData[not(@parameterID)]"));
    ASSERT_TRUE(SelectNode(data, L"//@min"));
    for (const IXMLDOMNodePtr& limit : SelectNodes(data, L"//@min|//@max"))
    {
        const std::string text = Text(GetNodeValue(limit));
        char* end = nullptr;
        std::strtod(text.c_str(), &end);  // decimal or hexadecimal
        EXPECT_TRUE(!text.empty() && !*end) << text;
    }
}

TEST_F(UIService, ShowsTheOfflineValueWhereAControlAsksForIt)
{
    Create(1, Travel).GetValueWrapper()->SetUInt8(70);
    m_service.SetCustomParameterDescriptionBuilder(std::make_unique<CFFParameterDescriptionBuilder>(nullptr));
    const _bstr_t list = L"<ListOfControls><Control tag='1'/><Control tag='1' "
                         L"showInstanceDatasetIcon='true'/></ListOfControls>";

    const _bstr_t data = m_service.GetViewData(OnlineDataSet, list, true);
    EXPECT_EQ(Values(data, L"//@value"), "70|50");
    EXPECT_EQ(Values(data, L"//@label"), "TRAVEL|Travel");
    EXPECT_EQ(Values(m_service.GetViewData(OfflineDataSet, list, false), L"//@value"), "50|50");
}

TEST_F(UIService, WorksOnTheDataSetThatARequestNames)
{
    CreateWithPreEditAction(1);
    m_online.GetPrimitiveParameter(1)->GetValueWrapper()->SetUInt8(101);
    Create(2, Travel).SetVisible(false);
    BeginPage(5);
    AddParameter(1);
    AddParameter(2);
    m_service.EndMenuItem();
    struct Case
    {
        DataSetId dataSet;
        const char* value;
        const char* status;
        const char* controls;
        size_t actions;
    };
    const Case cases[] = {
        {OfflineDataSet, "50",  "0", "1|2", 0},
        {OnlineDataSet,  "101", "4", "1",   1},
    };
    for (const Case& c : cases)
    {
        SCOPED_TRACE(c.dataSet);
        DescriptionKind kind;
        EXPECT_EQ(Values(m_service.GetParameterDescription(c.dataSet, 1, &kind, false), L"//@value"),
                  c.value);
        EXPECT_EQ(Values(m_service.GetLayoutDescription(m_user, L"UI", c.dataSet), L"//@dataStatus"),
                  c.status);
        EXPECT_EQ(Values(m_service.GetViewData(m_user, L"UI", c.dataSet, 5), L"//@tag"), c.controls);
        m_service.ExecutePreEditActions(c.dataSet, ListOf({L"1"}));
        EXPECT_EQ(m_started.size(), c.actions);
    }
}

TEST_F(UIService, KeepsTheNamesOfABlockPageAwayFromTheMenu)
{
    Create(1, Travel);
    BeginPage(5);
    AddParameter(1);
    m_service.EndMenuItem();

    m_service.GetViewData(OnlineDataSet, ListOf({L"1"}), true);
    EXPECT_EQ(Values(GetPageData(5), L"//@label"), "Travel");
    EXPECT_EQ(Values(m_service.GetCustomParameterDescription(OnlineDataSet, 1, true), L"//@label"), "TRAVEL");
}

TEST_F(UIService, NeverTakesATextOfTheDeviceForALanguageKey)
{
    m_service.SetCustomParameterDescriptionBuilder(std::make_unique<CFFParameterDescriptionBuilder>(nullptr));
    Create(1, {.name = L"{travel}", .type = EFFVisible, .length = 8, .defaultText = L"{FV-101}"});

    const _bstr_t data = GetViewData(ListOf({L"1"}));
    EXPECT_EQ(Values(data, L"//@value"), "{FV-101}");
    EXPECT_EQ(Values(data, L"//@label"), "{travel}");

    DescriptionKind kind;
    EXPECT_EQ(Values(m_service.GetParameterDescription(OnlineDataSet, 1, &kind, false), L"//@value"),
              "{FV-101}");
    EXPECT_EQ(kind, DescriptionString);
}

TEST_F(UIService, TakesOnlyTheTagsOfAViewsOwnControls)
{
    CreateWithPreEditAction(1, {.type = EEnum8, .choices = Directions});
    CreateWithPreEditAction(2);
    CreateWithPreEditAction(Directions[0].value);  // a choice has the same tag
    BeginPage(5);
    m_service.AddImage(L"Valve.bmp");
    AddParameter(1, true);
    AddParameter(2);
    m_service.AddMethodButton(L"Calibrate", true);
    m_service.EndMenuItem();

    EXPECT_EQ(Values(GetPageData(5), L"//ControlData/@tag"), "1|2|Calibrate");
    EXPECT_EQ(Values(GetPageData(5), L"//ControlData/@enabled"), "0|1");
    EXPECT_EQ(Parsed(GetPageData(6)), Parsed(L"<ViewData/>"));

    m_service.ExecutePreEditActions(
        OnlineDataSet, m_service.GetDefaultLayoutDescription(m_user, L"UI", OnlineDataSet, 5), 5);
    EXPECT_THAT(m_started, ElementsAre(101, 102));
}

TEST_F(UIService, RunsEditActionsUpToATagThatIsNoParameter)
{
    CreateWithPreEditAction(5);
    CreateWithPreEditAction(7);
    m_online.GetPrimitiveParameter(7)->SetPostEditAction(207, &m_operations);

    m_service.ExecutePreEditActions(OnlineDataSet, ListOf({L"99", L"5", L"x", L"7"}));
    m_service.ExecutePostEditAction(OnlineDataSet, 99);
    m_service.ExecutePostEditAction(OnlineDataSet, 7);
    EXPECT_THAT(m_started, ElementsAre(105, 207));
}

TEST_F(UIService, HoldsTheLockOfTheDataSetsWhileItLooksAtThem)
{
    std::vector<bool> held;
    Create(1, Travel).SetRuntimeEvaluation(std::make_unique<CLockProbe>(held));
    CreatePicture(2).onSet = [&] { held.push_back(IsHeld(*m_parameters.GetLock())); };
    BeginPage(5);
    AddParameter(1);
    m_service.AddMethodButton(L"Calibrate", true);
    m_service.EndMenuItem();
    ON_CALL(m_operations, GetMethodByName)
        .WillByDefault(
            [&](const _bstr_t&)
            {
                held.push_back(IsHeld(*m_parameters.GetLock()));
                return &m_method;
            });

    DescriptionKind kind;
    const std::function<void()> requests[] = {
        [&] { m_service.GetLayoutDescription(m_user, L"UI", OnlineDataSet); },
        [&] { m_service.GetDefaultLayoutDescription(m_user, L"UI", OnlineDataSet, 5); },
        [&] { m_service.BuildApplicationViewStates(OnlineDataSet, L"UI", 1); },
        [&] { GetViewData(ListOf({L"1"})); },
        [&] { GetPageData(5); },
        [&] { m_service.GetParameterDescription(OnlineDataSet, 1, &kind, false); },
        [&] { m_service.GetCustomParameterDescription(OnlineDataSet, 1, false); },
        [&] { m_service.SetEngineeringValue(OnlineDataSet, 2, L"1"); },
    };
    for (const auto& request : requests)
    {
        SCOPED_TRACE(&request - requests);
        request();
        EXPECT_THAT(std::exchange(held, {}), testing::AllOf(testing::Not(IsEmpty()), testing::Each(true)));
    }
}

TEST_F(UIService, AcceptsAndAuditsValuesOfThePositioner)
{
    CParameterInitializerCustom(&m_offline, nullptr, nullptr).Initialize();
    m_offline.BeginWorkingCopy();
    const auto set = [&](ParameterID id, const wchar_t* value)
    { return Text(m_service.SetEngineeringValue(OfflineDataSet, id, value)); };

    EXPECT_EQ(set(Ids::AOTB::TAG_DESC, L"Feed <A> & B"), "");
    EXPECT_EQ(set(Ids::AOTB::TAG_DESC, L"Feed <A> & B"), "");
    EXPECT_EQ(set(Ids::AOTB::FINAL_VALUE_CUTOFF_LO, L"-2.5"), "");
    EXPECT_THAT(m_offline.GetModifiedParameterIds(),
                ElementsAre(Ids::AOTB::TAG_DESC, Ids::AOTB::FINAL_VALUE_CUTOFF_LO));
    EXPECT_THAT(m_frame.TakeAuditTrail(), IsEmpty());
    EXPECT_THAT(ApplyEdits(), ElementsAre("AO transducer: Tag description||Feed <A> & B",
                                          "AO transducer: Tag description|Feed <A> & B|Feed <A> & B",
                                          "FINAL_VALUE_CUTOFF_LO|1.00|-2.50"));
}

TEST_F(UIService, RefusesAValueWithItsReasonAndAuditsNothing)
{
    Create(1, Travel);
    Create(2, {.type = EEnum8, .choices = Directions});
    CreatePicture(3);
    CreatePicture(4).onSet = [] { throw std::invalid_argument("no such view"); };
    struct Case
    {
        DataSetId dataSet;
        ParameterID id;
        const wchar_t* value;
        const char* answer;
        const char* logged;
    };
    const Case cases[] = {
        {OnlineDataSet,     1,  L"101",  "The value must lie between 0 and 100.", nullptr           },
        {OnlineDataSet,     1,  L"half", "This is not a number.",                 nullptr           },
        {OnlineDataSet,     2,  L"5",    "This value is not in the list.",        nullptr           },
        {OnlineDataSet,     3,  L"5",    "This value is not accepted.",           nullptr           },
        {OnlineDataSet,     4,  L"5",    "The value does not fit this page",      "|no such view"   },
        {OnlineDataSet,     99, L"5",    "The device has no such parameter.",     "|ParameterID: 99"},
        {ManagementDataSet, 1,  L"5",    "The value could not be set.",           "could not be set"},
    };
    for (const Case& c : cases)
    {
        SCOPED_TRACE(c.answer);
        EXPECT_THAT(Text(m_service.SetEngineeringValue(c.dataSet, c.id, c.value)),
                    testing::StartsWith(c.answer));
        if (c.logged)
            EXPECT_THAT(m_services.TakeErrors(), ElementsAre(HasSubstr(c.logged)));
        else
            EXPECT_THAT(m_services.TakeErrors(), IsEmpty());
    }
    EXPECT_THAT(ApplyEdits(), IsEmpty());
}

// Also where it has more digits than it shows: the float is -5.2000003.
TEST_F(UIService, TakesTheDevicesOwnValueAsTheEndOfAnEdit)
{
    struct Case
    {
        ParameterData data;
        std::vector<BYTE> device;
        const wchar_t* edit;
        const wchar_t* typedBack;
        const wchar_t* refused;
    };
    const ParameterData real = {
        .type = EFloat, .range = CNumericRange{0, 100}
    };
    const ParameterData text = {.type = EFFVisible, .length = 4};
    const Case cases[] = {
        {Travel, {200},                    L"7",  L"200",      L"201"    },
        {real,   {0x67, 0x66, 0xA6, 0xC0}, L"7",  L"-5.2",     L"-5.21"  },
        {text,   {'S', 0xFC, 'd', ' '},    L"Sd", L"S\u00FCd", L"S\u00FC"},
    };
    for (const Case& c : cases)
    {
        SCOPED_TRACE(Text(c.typedBack));
        const ParameterID id = m_online.GetCount();
        Create(id, c.data).SetRawValue(c.device);
        m_online.BeginWorkingCopy();
        const auto set = [&](const wchar_t* value)
        { return Text(m_service.SetEngineeringValue(OnlineDataSet, id, value)); };

        EXPECT_EQ(set(c.edit), "");
        EXPECT_NE(set(c.refused), "");
        EXPECT_THAT(m_online.GetModifiedParameterIds(), ElementsAre(id));
        EXPECT_EQ(set(c.typedBack), "");
        EXPECT_THAT(m_online.GetModifiedParameterIds(), IsEmpty());
    }
}

TEST_F(UIService, TakesTheLayoutOfAUserInterfaceFromAFile)
{
    const CTemporaryDirectory directory;
    CUIService service(m_environment, directory.Write(L"Layouts.xml", R"(<Layouts>
        <UILayoutDescription progId="It's.A"><Entry label='{travel}'/><Entry label='travel'/></UILayoutDescription>
        <UILayoutDescription progId="It's.A"><Entry label='second'/></UILayoutDescription>
        <Others><UILayoutDescription><Entry label='default'/></UILayoutDescription></Others></Layouts>)"));
    const auto labels = [&](const wchar_t* progId)
    { return Values(service.GetLayoutDescription(m_user, progId, OnlineDataSet), L"//@label"); };

    EXPECT_EQ(labels(L"It's.A"), "Travel|travel");
    EXPECT_EQ(labels(L"' or '1'='1"), "default");
    GetLanguageSupport().SetText(L"travel", L"Hub");
    EXPECT_EQ(labels(L"It's.A"), "Hub|travel");
    EXPECT_EQ(Parsed(service.GetViewData(m_user, L"It's.A", OnlineDataSet, 1)), Parsed(L"<ViewData/>"));

    CUIService withoutDefault(m_environment,
                              directory.Write(L"One.xml", "<UILayoutDescription progId='A'/>"));
    EXPECT_EQ(Text(withoutDefault.GetLayoutDescription(m_user, L"B", OnlineDataSet)),
              "<UILayoutDescription />");
    EXPECT_THAT(m_frame.TakeErrors(), IsEmpty());
}

TEST_F(UIService, HasOnlyEmptyDocumentsWithoutItsFile)
{
    Create(1, Travel);
    CUIService service(m_environment, L"Missing.xml");
    EXPECT_THAT(m_frame.TakeErrors(), ElementsAre(Text(GetLanguageText(L"ID_ERROR_NOPUILAYOUTFILE"))));

    std::unique_ptr<IParameterDescriptionBuilder> builder =
        std::make_unique<CFFParameterDescriptionBuilder>(&m_online);
    service.SetCustomParameterDescriptionBuilder(std::move(builder));
    EXPECT_TRUE(builder);

    DescriptionKind kind;
    EXPECT_EQ(Text(service.GetLayoutDescription(m_user, L"A", OnlineDataSet)), "<UILayoutDescription />");
    EXPECT_EQ(Text(service.GetViewData(OnlineDataSet, ListOf({L"1"}), false)), "<ViewData />");
    EXPECT_EQ(Text(service.GetParameterDescription(OnlineDataSet, 1, &kind, false)), "<ControlData />");
    EXPECT_EQ(kind, DescriptionNotPrimitive);
    EXPECT_THAT(m_services.TakeErrors(),
                ElementsAre(HasSubstr("XML"), HasSubstr("no layout builder"), HasSubstr("no view builder"),
                            HasSubstr("no parameter description builder")));
}

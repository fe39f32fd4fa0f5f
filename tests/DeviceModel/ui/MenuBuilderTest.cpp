/*
 * Builds menus through the service's Add calls and checks the XML it writes for a user: the
 * navigation tree, the layout of one page and the states of the views. The order of calls matters,
 * because an opened item takes in everything added up to its EndMenuItem, and items opened in
 * between become its children. Parameters, users and methods are looked at when the XML is asked
 * for, so a test can build once, change them and ask again.
 */
#include "DeviceModel/ui/MenuBuilder.h"

#include <cmath>

#include "DeviceModel/capabilities/BrandingManager.h"
#include "framework/foundation/BaseException.h"
#include "tests/DeviceModel/ui/UITest.h"

namespace
{
class MenuBuilder : public CUITest
{
protected:
    MenuBuilder() { m_service.AddMenu(L"UI", false); }

    // Each call needs its End, or the items that follow are nested in this one. The name is made
    // from the id, so 15 becomes item15, by which FindMenuItemText finds it.
    void Open(long id, const wchar_t* label = L"Page", bool inNavigation = true)
    {
        m_service.AddMenuItem(id, L"item" + _bstr_t(std::to_wstring(id).c_str()), label, inNavigation,
                              NoHelpContext);
    }
    void End() { m_service.EndMenuItem(); }
    void Add(ParameterID id, bool visible = true)
    {
        m_service.AddParameter(id, visible, false, false, NoHelpContext, NoControlWidth, false);
    }

    _bstr_t GetTree() { return m_service.GetLayoutDescription(m_user, L"UI", OnlineDataSet); }
    _bstr_t GetPage(long id)
    {
        return m_service.GetDefaultLayoutDescription(m_user, L"UI", OnlineDataSet, id);
    }

    // Leaves out view 0, the empty one that is written beside the requested page.
    std::string GetControls(long id)
    {
        return OutlineOfChildren(GetPage(id), L"//GenericView[@viewId!='0']/*");
    }
    // The expected controls have several roots, which is not well-formed XML, hence the wrapping
    // element. Both sides then pass through the same outline, in which the order of the controls
    // counts.
    static std::string Controls(const _bstr_t& xml)
    {
        return OutlineOfChildren(L"<View>" + xml + L"</View>", L"/View/*");
    }

private:
    static std::string OutlineOfChildren(const _bstr_t& xml, const wchar_t* selection)
    {
        std::string lines;
        for (const IXMLDOMNodePtr& control : SelectNodes(LoadXml(xml), selection))
            lines += Outline::Of(control, "");
        return lines;
    }
};

// The answer to a menu with an unknown name, to a page the user may not see and to one without
// content: no entries, and view 0 alone.
constexpr wchar_t LayoutOfNothing[] = LR"(<UILayoutDescription><NavigationArea/>
    <ApplicationArea enableIconTooltip='1'><GenericView viewId='0' layoutManager='SingleColumnLayout'/>
    </ApplicationArea></UILayoutDescription>)";

struct CUnknownUser : CFakeUser
{
    bool IsAdministrator() const override { throw std::runtime_error("nobody has logged in"); }
};
}  // namespace

// Item 3 has a page but no entry, and the item with id 0 gets no entry either. Item 4 is still
// open when AddMenu is called again and ends up with neither entry nor page.
TEST_F(MenuBuilder, WritesTheNavigationTree)
{
    Open(1, L"{travel}");
    Open(2, L"Limits");
    End();
    Open(3, L"Not in the tree", false);
    End();
    Open(0, L"Leads to the empty view");
    End();
    End();
    Open(4, L"Never ended");
    // The name is known already: the finished items stay, and hide remains 0 although true is
    // passed this time.
    m_service.AddMenu(L"UI", true);

    EXPECT_EQ(Parsed(GetTree()), Parsed(LR"(<UILayoutDescription progId='UI'><NavigationArea hide='0'>
        <Entry label='Travel' assignedApplicationViewId='1' tag='RootItem' dataStatus='0' semanticError=''>
          <Entry label='Limits' assignedApplicationViewId='2' dataStatus='0' semanticError=''/>
        </Entry></NavigationArea>
        <ApplicationArea enableIconTooltip='1'><GenericView viewId='0' layoutManager='SingleColumnLayout'/>
        </ApplicationArea></UILayoutDescription>)"));
    EXPECT_EQ(Values(GetPage(3), L"//@viewId"), "0|3");
    EXPECT_EQ(Parsed(GetPage(4)), Parsed(LayoutOfNothing));
    // Menu names are matched with regard to case.
    EXPECT_EQ(Parsed(m_service.GetLayoutDescription(m_user, L"ui", OnlineDataSet)), Parsed(LayoutOfNothing));

    m_service.AddMenu(L"Bare", true);
    EXPECT_EQ(Values(m_service.GetLayoutDescription(m_user, L"Bare", OnlineDataSet), L"//@hide"), "1");
}

// Role bit n belongs to item 10 + n. Levels 0, 1 and 2 open bits 0, 1 and 2, level 4 opens
// nothing, not even item 1, and the marks for administrator and OEM service add bits 5 and 4.
TEST_F(MenuBuilder, ShowsAnItemOnlyToItsRoles)
{
    Open(1);
    for (long bit = 0; bit < 6; ++bit)
    {
        Open(10 + bit);
        m_service.AddUserRoles(1 << bit);
        End();
    }
    End();
    const auto seenBy = [&](const IUserInformation& user)
    {
        return Values(m_service.GetLayoutDescription(user, L"UI", OnlineDataSet),
                      L"//@assignedApplicationViewId");
    };

    EXPECT_EQ(seenBy(CFakeUser(0)), "1|10");
    EXPECT_EQ(seenBy(CFakeUser(1)), "1|11");
    EXPECT_EQ(seenBy(CFakeUser(2)), "1|12");
    EXPECT_EQ(seenBy(CFakeUser(4)), "");
    // The exception from IsAdministrator is taken as a no: item 13 is shown and item 15 is not.
    EXPECT_EQ(seenBy(CUnknownUser()), "1|13");
    // Leaving out the entry is not enough: the page is withheld too when it is asked for by its
    // id.
    EXPECT_EQ(Parsed(GetPage(15)), Parsed(LayoutOfNothing));
    m_user.isAdministrator = true;
    EXPECT_EQ(seenBy(m_user), "1|13|15");
    m_user.isOEMService = true;
    EXPECT_EQ(seenBy(m_user), "1|13|14|15");

    EXPECT_EQ(m_service.FindMenuItemText(RoleAdministrator, L"UI", L"item15"), m_service.GetMenuItem(15));
    EXPECT_EQ(m_service.FindMenuItemText(RoleObserver, L"UI", L"item15"), nullptr);
    EXPECT_EQ(m_service.FindMenuItemText(AllRoles, L"UI", L"unknown"), nullptr);
}

// Automatic ids run on across menus, from 1000001 to 1000002, and an empty name is replaced by
// MenuItem and the id. A tab outside a tab container is refused and uses up no number.
TEST_F(MenuBuilder, NumbersAndNamesAutomaticItems)
{
    m_service.AddMenuItemAutoId(L"Page", L"", true);
    m_service.AddTabAutoId(L"No tab container", L"", true);
    m_service.AddTab(5, L"tab", L"No tab container", true, NoHelpContext);
    // One End is enough, since the refused tabs have opened nothing.
    End();
    m_service.AddMenu(L"Other", false);
    m_service.AddTabContainerAutoId(L"Tabs", L"abc", true);

    const INameLookup& names = *m_services.GetNameLookup();
    EXPECT_EQ(names.GetIDForName(L"MenuItem1000001"), 1000001u);
    EXPECT_EQ(names.GetIDForName(L"abc"), 1000002u);
    EXPECT_EQ(m_service.GetMenuItem(1000001), nullptr);
    EXPECT_EQ(m_service.GetMenuItem(5), nullptr);
}

TEST_F(MenuBuilder, ThrowsWhereNothingIsOpen)
{
    EXPECT_THROW(End(), CBaseException);
    EXPECT_THROW(CMenuBuilder(m_environment).NewRow(), CBaseException);
}

// An entry takes the highest state among the visible parameters of its page: 3 for an edit, 4 for
// a value with an error, 5 for one that is not available, otherwise 0. The error texts are joined
// by line breaks.
TEST_F(MenuBuilder, GivesEachEntryTheWorstStateOfItsValues)
{
    CPrimitiveParameter& first = Create(1, Travel);
    CPrimitiveParameter& second = Create(2, Travel);
    CPrimitiveParameter& measured = Create(3, {
                                                  .type = EFloat, .range = CNumericRange{0, 100}
    });
    Create(4, Travel).SetValueValid(false);
    // Infinity lies outside 0 to 100 and yet brings no error. It is set before the working copy
    // begins, so it does not count as an edit either.
    measured.GetValueWrapper()->SetFloat(INFINITY);
    m_online.BeginWorkingCopy();
    Open(1);
    // Id 99 does not exist, and the invalid parameter 4 is added as invisible, so neither may
    // affect the state.
    for (const ParameterID id : {1, 99, 2, 3}) Add(id);
    Add(4, false);
    End();
    const auto state = [&] { return Values(GetTree(), L"//@dataStatus|//@semanticError"); };

    EXPECT_EQ(state(), "0|");
    second.GetValueWrapper()->SetUInt8(60);
    EXPECT_EQ(state(), "3|");
    first.GetValueWrapper()->SetUInt8(101);
    EXPECT_EQ(state(), "4|The value must lie between 0 and 100.");
    second.GetValueWrapper()->SetUInt8(101);
    measured.SetValueValid(false);
    EXPECT_EQ(state(), "5|The value must lie between 0 and 100.\nThe value must lie between 0 and 100.");
    for (CPrimitiveParameter* const parameter : {&first, &second, &measured}) parameter->SetVisible(false);
    EXPECT_EQ(state(), "0|");
}

// The value is 60 seconds old. The limit in force at first lets it pass, while a limit of 30 turns
// the entry to 5 with nothing built again.
TEST_F(MenuBuilder, AgesTheTreeByTheLimitInForce)
{
    SetAge(Create(1, Travel), 60);
    Open(1);
    Add(1);
    End();

    EXPECT_EQ(Values(GetTree(), L"//@dataStatus"), "0");
    EXPECT_EQ(Values(m_service.BuildApplicationViewStates(OnlineDataSet, L"UI", 1), L"//@state"), "0");
    m_service.SetCustomBuilderValue(30);
    EXPECT_EQ(Values(GetTree(), L"//@dataStatus"), "5");
}

// Parameter 2 is on views 2 and 3 but not on view 1, so only these two are listed. View 2 shows 5
// because of its other parameter, the invalid 1.
TEST_F(MenuBuilder, ListsTheStatesOfTheViewsThatShowAParameter)
{
    Create(1, Travel).SetValueValid(false);
    Create(2, Travel);
    Open(1);
    Add(1);
    Open(2);
    Add(1);
    Add(2);
    End();
    End();
    Open(3);
    Add(2);
    End();
    const auto states = [&] { return Parsed(m_service.BuildApplicationViewStates(OnlineDataSet, L"UI", 2)); };

    EXPECT_EQ(states(), Parsed(L"<UILayoutDescription><NavigationArea/></UILayoutDescription>"));
    // The list of states stays empty until the tree has been asked for.
    GetTree();
    EXPECT_EQ(states(), Parsed(LR"(<UILayoutDescription><NavigationArea>
        <ApplicationView viewID='2' state='5' semanticError=''/>
        <ApplicationView viewID='3' state='0' semanticError=''/></NavigationArea></UILayoutDescription>)"));

    m_online.GetPrimitiveParameter(2)->GetValueWrapper()->SetUInt8(
        101);  // behind a value that is not available
    EXPECT_EQ(
        Values(m_service.BuildApplicationViewStates(OnlineDataSet, L"UI", 2), L"//ApplicationView[0]/@*"),
        "2|5|The value must lie between 0 and 100.");
    // The tree leaves out the error of parameter 2, because the unavailable parameter 1 comes
    // ahead of it on the page.
    EXPECT_EQ(Values(GetTree(), L"//Entry/Entry/@semanticError"), "");
}

// The position in the table, counted from 1, becomes the tag. Ten parameters are added but nine
// controls expected: the Boolean one gets none.
TEST_F(MenuBuilder, GivesEachTypeItsControl)
{
    const ParameterData parameters[] = {
        {.type = EFloat,                   .editFormat = L"%.3f"},
        {.type = EEnum8,                                .choices = std::span(Directions, 1)},
        {.type = EEnum16,.choices = std::span(Directions, 1), .controlStyle = 2},
        {.type = EBitEnum8,                                .choices = Directions, .displayMode = 1},
        {.type = EBitEnum32                               },
        {.type = EAscii,               .length = 8},
        {.type = EPackedAscii,                .length = 4},
        {.type = EFFVisible,                .length = 32},
        {.type = ETime              },
        {.type = EBoolean                  },
    };
    Open(1);
    // The third argument makes the control read-only, written as enabled 0, and the last one sets
    // showInstanceDatasetIcon. The width of 80 shows up only at the combo box.
    for (const ParameterData& data : parameters)
        m_service.AddParameter(Create(m_online.GetCount() + 1, data).GetId(), true, true, true, 12, 80, true);
    End();

    EXPECT_EQ(GetControls(1), Controls(LR"(
        <FdtNumericControl tag='1' enabled='0' helpContextID='12' showInstanceDatasetIcon='1' editFormat='%.3f'/>
        <FdtCustomComboBoxControl tag='2' helpContextID='12' enabled='0' showInstanceDatasetIcon='1'>
          <OverwriteSize controlWidth='80'/><ChoiceCollection><Choice caption='Opens' tag='4'/></ChoiceCollection>
        </FdtCustomComboBoxControl>
        <FdtOptionControl tag='3' helpContextID='12' enabled='0' showInstanceDatasetIcon='1' horizontal='0'
            itemsEachLine='4294967295'><ChoiceCollection><Choice caption='Opens' tag='4'/></ChoiceCollection>
        </FdtOptionControl>
        <FdtLEDControl tag='4' enabled='0' showInstanceDatasetIcon='1'><BitEnumeratorList>
          <BitEnumerator label='Opens' value='4' tooltip='With air' status='ok'/>
          <BitEnumerator label='Shuts' value='8' status='ok'/></BitEnumeratorList>
        </FdtLEDControl>
        <FdtBitEnumeratedControl tag='5' enabled='0' showInstanceDatasetIcon='1'><BitEnumeratorList/>
        </FdtBitEnumeratedControl>
        <FdtTextControl tag='6' helpContextID='12' autoSize='1' stringLength='8' enabled='0'
            showInstanceDatasetIcon='1'/>
        <FdtPackedAsciiControl tag='7' autoSize='1' stringLength='4' enabled='0' showInstanceDatasetIcon='1'/>
        <FdtTextControl tag='8' autoSize='1' stringLength='32' enabled='0' showInstanceDatasetIcon='1'/>
        <FdtTextControl tag='9' helpContextID='12' enabled='0' showInstanceDatasetIcon='1'/>)"));
}

TEST_F(MenuBuilder, GivesIndexesAndDatesTheirControls)
{
    CreateOnline<CDirectionIndex>(1);
    CreateOnline<CDate<EDate>>(2);
    CreateOnline<CDate<ECustomDate>>(3);
    // The array gets no control of its own, and the combo box of the index is written without
    // choices although the array is there.
    m_online.AddParameter(std::make_unique<CDirectionArray>(CDirectionIndex::ArrayId));
    Open(1);
    for (const ParameterID id : {1ul, 2ul, 3ul, CDirectionIndex::ArrayId})
        m_service.AddParameter(id, true, false, true, 12, 80, false);
    End();

    EXPECT_EQ(GetControls(1), Controls(LR"(
        <FdtCustomComboBoxControl tag='1' helpContextID='12' showInstanceDatasetIcon='0'>
          <OverwriteSize controlWidth='80'/>
        </FdtCustomComboBoxControl>
        <FdtDatePickerControl tag='2' helpContextID='12' showInstanceDatasetIcon='0'/>
        <FdtDatePickerControl tag='3' helpContextID='12' showInstanceDatasetIcon='0'/>)"));
}

TEST_F(MenuBuilder, WritesEveryKindOfEntry)
{
    Create(2, Travel);
    Create(1, {.type = EFFValueArray, .length = 2});
    Create(3, Travel).SetVisible(false);
    CreatePicture(4);
    Open(1);
    m_service.AddCaption(L"{travel}", L"{travel_help}", true);
    m_service.AddStaticText(L"As it stands", true);
    m_service.AddStaticText(L"Hidden", false);
    // The hidden 3 and the unknown 99 leave no control behind.
    for (const ParameterID id : {1, 2, 3, 4, 99}) Add(id);
    m_service.AddParameterElement(2, {}, true, true, false);
    m_service.AddFloatBar(2, false, true, false);
    // No bar is written for parameter 1, which is an array and not a single number.
    m_service.AddFloatBar(1, false, true, false);
    m_service.AddCustomDialog(5);
    m_service.AddImage(L"{picture}");
    // No control comes of this: the test has given the service no branding manager.
    m_service.AddLargeDevicePicture(2, true, false, false, NoHelpContext, NoControlWidth, false);
    End();

    EXPECT_EQ(GetControls(1), Controls(LR"(
        <FdtCaptionControl label='Travel' help='How far'/>
        <FdtStaticTextControl label='As it stands'/>
        <FdtTextControl tag='1' enabled='0' showInstanceDatasetIcon='0'/>
        <FdtNumericControl tag='2' showInstanceDatasetIcon='0'/>
        <FdtImageControl tag='4' imagePath='C:\Valve.bmp'/>
        <FdtNumericControl tag='2' enabled='0' showInstanceDatasetIcon='0'/>
        <FdtFloatBarControl tag='2' horizontalBar='0' showInstanceDatasetIcon='0'/>
        <FdtCustomDialogControl tag='5'/>
        <FdtImageControl tag='' imagePath='C:\Valve.bmp'/>)"));
}

TEST_F(MenuBuilder, WritesTheButtonsOfMethods)
{
    Open(1);
    m_service.AddMethodButton(L"Calibrate", true);
    End();
    Open(2);
    m_service.AddMethodButton(L"Unknown", true);
    End();

    EXPECT_EQ(GetControls(1), Controls(L"<FdtButtonControl tag='Calibrate' actionId='77'/>"));
    // The method is looked at when the page is written, so page 1 need not be built again. With a
    // text and an icon the plain button becomes a labelled one, and the text is a key that is
    // translated to Opens.
    m_method.buttonText = L"opens";
    m_method.icon = L"picture";
    EXPECT_EQ(GetControls(1), Controls(LR"(
        <FdtLabelButtonControl tag='Calibrate' icon='C:\Valve.bmp' buttonText='Opens' actionId='77'/>)"));
    m_method.hasButton = false;
    EXPECT_EQ(GetControls(1), "");
    EXPECT_EQ(Parsed(GetPage(2)), Parsed(LayoutOfNothing));
}

TEST_F(MenuBuilder, PlacesControlsInTwoColumns)
{
    Create(1, Travel);
    m_service.AddMenuItem(1, L"page", L"{travel}", true, 0);
    Add(1);
    Add(1);
    m_service.NextColumn();
    Add(1);
    m_service.NewRow();
    // The hidden caption must not use up the new row. The mark goes to the next visible control,
    // which is why the fourth newRow is 1.
    m_service.AddCaption(L"Hidden", L"", false);
    m_service.AddCaption(L"Below", L"", true);
    End();

    // The selection counts from 0, so GenericView[1] is the second view, after the empty one.
    EXPECT_EQ(Values(GetPage(1), L"//GenericView[1]/@*"), "1|Travel|DoubleColumnLayout|1|0");
    EXPECT_EQ(Values(GetPage(1), L"//Location/@newRow"), "1|0|0|1");
    EXPECT_EQ(Values(GetPage(1), L"//Location/@column"), "0|0|1|0");

    Open(2);
    m_service.SetDoubleColumnLayout(false);
    End();
    EXPECT_EQ(Values(GetPage(2), L"//@verticalDivider"), "0");
}

// Pages 1, 2 and 3 hold no, one and two captions. The picture fills the first page, follows the
// caption on the second and is left out on the third.
TEST_F(MenuBuilder, FillsABarePageWithTheDevicesPicture)
{
    CBrandingManager branding;
    ASSERT_TRUE(branding.Initialize(L"XML\\DTMInfo.xml"));
    // The service is given the address of a local object, so the pages have to be asked for while
    // it is in scope.
    m_service.SetBrandingManager(&branding);
    for (long captions = 0; captions < 3; ++captions)
    {
        Open(1 + captions);
        for (long i = 0; i < captions; ++i) m_service.AddCaption(L"Title", L"", true);
        End();
    }

    EXPECT_THAT(Values(GetPage(1), L"//@imagePath"), testing::EndsWith("Large.bmp"));
    EXPECT_THAT(Values(GetPage(2), L"//GenericView/*[1]/@imagePath"), testing::EndsWith("Large.bmp"));
    EXPECT_EQ(Values(GetPage(3), L"//@imagePath"), "");
}

TEST_F(MenuBuilder, WritesTabsAsViewsOfOneEntry)
{
    m_service.AddTabContainer(1, L"tabs", L"Tabs", true, NoHelpContext);
    // Put directly into the container, this text is dropped: it is missing from the labels
    // expected below.
    m_service.AddStaticText(L"Belongs on a tab", true);
    // Id 2 comes twice. The second time the first tab is opened again: it keeps the label A and
    // takes in the text C, which is why C stands before B.
    const std::pair<long, const wchar_t*> tabs[] = {
        {2, L"A"},
        {3, L"B"},
        {2, L"C"}
    };
    for (const auto& [id, label] : tabs)
    {
        m_service.AddTab(id, label, label, true, NoHelpContext);
        m_service.AddStaticText(label, true);
        End();
    }
    End();
    m_service.AddTabContainer(4, L"none", L"No tabs", true, NoHelpContext);
    End();

    EXPECT_EQ(Values(GetTree(), L"//Entry/@label"), "Tabs|No tabs");
    EXPECT_EQ(Values(GetPage(1), L"//TabbedContainer/@viewId"), "1");
    EXPECT_EQ(Values(GetPage(1), L"//TabbedContainer/GenericView/@label"), "A|B");
    EXPECT_EQ(Values(GetPage(1), L"//FdtStaticTextControl/@label"), "A|C|B");
    // Without tabs the container keeps its entry in the tree, but its page shows just the empty
    // view.
    EXPECT_EQ(Values(GetPage(4), L"//@viewId"), "0");
}

/*
 * Fills a documentation service with parameters, sections, layouts and ready-made texts for a
 * function and checks what it prints. The function has to be known to the service before
 * parameters can be added to it, and the document is made only when it is asked for. Most tests
 * read the printout as lines of the form "section/label = value". The last test leaves the service
 * aside and checks how the description of a layout is turned into a tree of printed pages.
 */
#include "DeviceModel/model/DocumentationService.h"

#include <cfloat>

#include <gmock/gmock.h>

#include "DeviceModel/commands/FFCommunicationService.h"
#include "DeviceModel/model/PrintedPages.h"
#include "DeviceModel/parameters/EnumParameter.h"
#include "DeviceModel/parameters/NumericParameter.h"
#include "DeviceModel/parameters/ParameterFactory.h"
#include "DeviceModel/parameters/Parameters.h"
#include "DeviceModel/ui/UIServiceBase.h"
#include "framework/documents/DeviceType.h"
#include "framework/foundation/LanguageSupport.h"
#include "tests/framework/documents/Fixtures.h"
#include "tests/support/FakeUser.h"
#include "tests/support/Printout.h"
#include "tests/support/RecordingNotification.h"
#include "tests/support/RecordingServices.h"

using namespace testing;

namespace
{
// The text '7' in the function call document further down has to match this number.
constexpr long Function = 7;

// The pages of a device are printed in the tests of the core.
class DocumentationService : public Test
{
protected:
    // Parameters are accepted only for a function that is known, so this comes before any call of
    // Show. The title stays empty, which one of the tests relies on.
    DocumentationService()
    {
        parameters.Register(&store, OfflineDataSet);
        service.AddDocumentation(Function, L"", L"");
    }

    // Returns the parameter so that a test can go on setting it up. This is in time, because
    // values, units and ranges are read when the document is made and not when the parameter is
    // added.
    template <class Parameter>
    Parameter& Show(Parameter* parameter)
    {
        service.AddParameter(parameter->GetId(), Function, 0);
        return *parameter;
    }
    std::vector<std::string> GetLines() { return ReadPrintout(service.GetDocumentation(Function, false)); }

    // The order matters: members are built from top to bottom and destroyed in reverse, and the
    // later ones hold references or pointers to the earlier ones. The service uses nearly all of
    // them and therefore stands last.
    CRecordingServices common;
    CRecordingNotification frame;
    CVirtualMemory store{nullptr, nullptr, L"Offline", false};
    CParameters parameters;
    CFFParameterFactory factory{&store, nullptr};
    CFFCommunicationService communication{parameters, &frame, common, nullptr};
    CDeviceType type{DeviceTypeXml("<fdt:VersionInformation name='Rotary' version='2.1'/>").c_str(), nullptr};
    CDocumentationService service{
        common, parameters, {&frame, nullptr, &type, nullptr, nullptr, nullptr, nullptr},
          communication
    };
};

TEST_F(DocumentationService, PrintsValuesAsWordsWithUnitsAndTheRangesThatRestrict)
{
    // Gives each key itself as its text, so the expected lines do not depend on a language.
    for (const wchar_t* const key : {L"Open", L"Shut", L"Hot", L"mm"}) GetLanguageSupport().SetText(key, key);

    CEnumParameter& choice = Show(factory.CreateEnumParameter(1, L"Choice", EEnum8));
    choice.AddPossibleValue(0, L"Shut", L"");
    for (const ParameterID id : {2, 3})
    {
        CBitEnumParameter& bits = Show(factory.CreateBitEnumParameter(id, L"Bits", EBitEnum8));
        bits.AddPossibleValue(1, L"Open", L"");
        bits.AddPossibleValue(2, L"Shut", L"");
        bits.AddPossibleValue(4, L"Hot", L"");
        // 5 is 1 + 4, which prints as "Open | Hot" without the bit for 2. With 0 no bit is set,
        // and the line stays with nothing after the equals sign.
        bits.GetValueWrapper()->SetUInt8(id == 2 ? 5 : 0);
    }
    // 0 to 255 is all that an 8-bit number can hold, so the range says nothing and is not printed.
    // The same goes for the range over all doubles below, even though it stands between two that
    // are printed.
    Show(factory.CreateNumericParameter(4, L"Any", EUInt8)).SetRange({0, 255});
    CNumericParameter& lift = Show(factory.CreateNumericParameter(5, L"Lift", EFloat));
    lift.SetUnit(L"mm");
    lift.SetRange({0, 10});
    lift.AddRange({-DBL_MAX, DBL_MAX});
    lift.AddRange({20, 30});
    // Neither a hidden parameter nor an id without a parameter leaves a line, and neither stops
    // the others from being printed.
    Show(factory.CreateNumericParameter(6, L"Hidden", EUInt8)).SetVisible(false);
    service.AddParameter(99, Function, 0);

    EXPECT_THAT(GetLines(), ElementsAre("/Choice = Shut", "/Bits = Open | Hot", "/Bits = ", "/Any = 0",
                                        AllOf(StartsWith("/Lift = 0.00 mm ["), HasSubstr("[0.00 to 10.00]"),
                                              HasSubstr("[20.00 to 30.00]"), Not(HasSubstr("[-")))));
}

TEST_F(DocumentationService, PrintsSectionsInTheOrderOfAdding)
{
    Show(factory.CreateNumericParameterWithRange(1, L"A", EUInt8, 0, 255));
    service.SetDefaultSectionLabel(L"All", Function);
    EXPECT_THAT(GetLines(), ElementsAre("All/A = 0"));

    service.SetDefaultSectionLabel(L"", Function);
    EXPECT_TRUE(service.AddSection(5, L"Five", Function));
    EXPECT_TRUE(service.AddSection(2, L"Two", Function));
    EXPECT_FALSE(service.AddSection(5, L"Again", Function));
    // Section 9 does not exist: adding to it succeeds, but nothing is printed for it. Section 2
    // gets the parameter twice and prints it twice. Five comes before Two because it was added
    // first, and the default section, now one of several and without a label, is called General.
    for (const long section : {2, 5, 2, 9}) EXPECT_TRUE(service.AddParameter(1, Function, section));
    EXPECT_THAT(GetLines(), ElementsAre("/General/A = 0", "/Five/A = 0", "/Two/A = 0", "/Two/A = 0"));

    // One call removes both entries of section 2, and a section left empty does not appear.
    // Removing what is already gone, or adding to an unknown function, returns false.
    EXPECT_TRUE(service.RemoveParameter(1, Function, 2));
    EXPECT_TRUE(service.RemoveSection(0, Function));
    EXPECT_THAT(GetLines(), ElementsAre("/Five/A = 0"));

    EXPECT_FALSE(service.RemoveSection(0, Function));
    EXPECT_FALSE(service.RemoveParameter(1, Function, 9));
    EXPECT_FALSE(service.AddParameter(1, Function + 1, 0));
}

TEST_F(DocumentationService, WithoutATitleTheDeviceTypeGivesOne)
{
    // The function already has a documentation from the constructor, so this is refused and its
    // title is not taken over. Name and version of the device type are joined with a blank
    // instead.
    EXPECT_FALSE(service.AddLayoutDocumentation(Function, OnlineDataSet, L"Too late", L""));
    const IXMLDOMDocument2Ptr document = LoadXml(service.GetDocumentation(Function, true));
    EXPECT_EQ(Text(GetNodeValue(SelectNode(document, L"/FDT/@title"))), "Rotary 2.1");
}

TEST_F(DocumentationService, TheFirstRegisteredTextWinsEvenIfItIsNotValid)
{
    // The text is kept and returned as it is, without being parsed, so even a broken one blocks
    // the second. After it is removed, the service makes the document itself again.
    EXPECT_TRUE(service.RegisterFunctionDocumentation(Function, L"<first"));
    EXPECT_FALSE(service.RegisterFunctionDocumentation(Function, L"<second/>"));
    EXPECT_EQ(
        Text(service.GetFunctionCallDocumentation(
            L"<FDTFunctionCall xmlns:func='x-schema:DTMFunctionsSchema.xml' func:functionId='7'/>", false)),
        "<first");

    EXPECT_TRUE(service.UnregisterFunctionDocumentation(Function));
    EXPECT_FALSE(service.UnregisterFunctionDocumentation(Function));
    EXPECT_THAT(Text(service.GetDocumentation(Function, false)), HasSubstr("DocumentVariables"));
}

TEST_F(DocumentationService, OnlyADocumentThatCannotBeMadeIsAnError)
{
    // Asking for a function that nobody documented, or with something that is not a function call,
    // gives an empty text and no message. A layout without the service that describes it also
    // gives an empty text, but this one is reported.
    EXPECT_EQ(Text(service.GetDocumentation(99, false)), "");
    EXPECT_EQ(Text(service.GetFunctionCallDocumentation(L"<Other/>", false)), "");
    EXPECT_THAT(frame.TakeErrors(), IsEmpty());

    service.AddLayoutDocumentation(8, OnlineDataSet, L"Pages", L"");  // without a UI service
    EXPECT_EQ(Text(service.GetDocumentation(8, false)), "");
    EXPECT_THAT(frame.TakeErrors(),
                ElementsAre(Text(GetLanguageText(L"DOCUMENTATION_SERVICE_CONSTRUCTING_ERROR"))));
}

// As a layout file gives them: the views come with the navigation tree.
class CFixedLayout : public CUIServiceBase
{
public:
    explicit CFixedLayout(const UIEnvironment& environment) : CUIServiceBase(environment) {}

    // Covers the special cases of the tree: the middle entry names no view, 'Lost' names view 5,
    // which does not exist, and view 4 sits inside a container. View 4 also has a tag that is no
    // number and an element without a tag.
    _bstr_t GetLayoutDescription(const IUserInformation&, const _bstr_t&, DataSetId) override
    {
        return L"<UILayoutDescription><NavigationArea>"
               L"<Entry label='Top' assignedApplicationViewId='4'>"
               L"<Entry><Entry label='Lost' assignedApplicationViewId='5'/></Entry></Entry>"
               L"</NavigationArea><ApplicationArea>"
               L"<GenericView viewId='0'><A tag='3'/></GenericView>"
               L"<TabbedContainer><GenericView viewId='4'><A tag='2'/><B tag='method'/><C/><A tag='1'/>"
               L"</GenericView></TabbedContainer></ApplicationArea></UILayoutDescription>";
    }
    _bstr_t GetDefaultLayoutDescription(const IUserInformation&, const _bstr_t&, DataSetId, long) override
    {
        return EmptyLayout;
    }
};

TEST_F(DocumentationService, PagesAreNestedLikeTheNavigationTree)
{
    CFixedLayout layout({.parameters = &parameters});
    const CFakeUser user;
    const CPrintedPages pages(layout, user, L"Control", OfflineDataSet);

    // The order is that of the tree, although view 0 with parameter 3 comes first in the layout.
    // Top takes 2 and 1 from view 4 in document order and skips the tag 'method' and the element
    // without one. The entry without a view gets view 0, and Lost stays as an empty page.
    EXPECT_THAT(pages.GetParameters(), ElementsAre(2, 1, 3));
    EXPECT_THAT(pages.GetPages(),
                ElementsAre(FieldsAre(
                    _bstr_t(L"Top"), ElementsAre(2, 1),
                    ElementsAre(FieldsAre(_, ElementsAre(3),
                                          ElementsAre(FieldsAre(_bstr_t(L"Lost"), IsEmpty(), IsEmpty())))))));
}
}  // namespace

/*
 * Builds documents through CDocumentation and compares their XML with literal expectations.
 * InitDocument starts a document; after that, variable lists open and close like a stack,
 * variables go into the list that is open, and a unit or range goes to the variable added last.
 * The tests cover the order in the output, which differs from the order of the calls, and the
 * calls refused when there is no place for their content.
 */
#include <gtest/gtest.h>

#include "framework/dtm/Documentation.h"
#include "tests/support/Failure.h"
#include "tests/support/Parsed.h"

namespace
{
class Documentation : public testing::Test
{
protected:
    void Init() { documentation.InitDocument(L"Review", L"DTM", L"A & B", L"1.0", L"2009-05-31", L"root"); }

    // Wraps the content in the document that Init creates. The vendor is written escaped here but
    // passed plain to InitDocument, so the comparison also covers escaping.
    static std::string Expected(const std::string& content)
    {
        const std::string head = R"(
            <FDT xmlns='x-schema:DTMDocumentationSchema.xml' xmlns:fdt='x-schema:FDTDataTypesSchema.xml' title='Review'>
              <fdt:VersionInformation name='DTM' vendor='A &amp; B' version='1.0' date='2009-05-31'/>
              <DocumentVariables fdt:name='root'>)";
        return Parsed((head + content + "</DocumentVariables></FDT>").c_str());
    }

    CDocumentation documentation;
};

// The output puts the lists of a parent before its variables whatever the order of the calls:
// 'early' is added first and still follows 'second'.
TEST_F(Documentation, ListsStandBeforeVariables)
{
    Init();
    documentation.AddDocumentVariable(L"early", L"<1>", StatusFlagError);
    documentation.PushVariableList(L"first");
    documentation.PushVariableList(L"inner");
    documentation.PopVariableList();
    documentation.AddDocumentVariable(L"member", {}, StatusFlagNone);
    // Only the first of the three calls closes a list, 'first'. The other two find the root open
    // and must leave it so, or 'second' would have no place to go.
    for (int i = 0; i < 3; i++) documentation.PopVariableList();
    documentation.PushVariableList(L"second");
    documentation.PopVariableList();
    // A status without a name gives an empty statusFlag, unlike StatusFlagNone, which writes no
    // attribute at all.
    documentation.AddDocumentVariable(L"late", L"2", StatusFlag{7});
    EXPECT_EQ(Parsed(documentation.GetXML()), Expected(R"(
        <DocumentVariables fdt:name='first'>
          <DocumentVariables fdt:name='inner'/>
          <DocumentVariable fdt:name='member' fdt:display=''/>
        </DocumentVariables>
        <DocumentVariables fdt:name='second'/>
        <DocumentVariable fdt:name='early' fdt:display='&lt;1>' fdt:statusFlag='error'/>
        <DocumentVariable fdt:name='late' fdt:display='2' fdt:statusFlag=''/>)"));

    // Starting again while a list is open must drop the old content and the old position, so 'new'
    // lands directly under the fresh root.
    documentation.PushVariableList(L"left open");
    Init();
    documentation.PushVariableList(L"new");
    EXPECT_EQ(Parsed(documentation.GetXML()), Expected("<DocumentVariables fdt:name='new'/>"));
}

TEST_F(Documentation, TheUnitStandsBeforeTheRange)
{
    for (bool unitFirst : {true, false})
    {
        SCOPED_TRACE(unitFirst ? "unit first" : "range first");
        Init();
        documentation.AddDocumentVariable(L"supply", L"1.5", StatusFlagNone);
        if (unitFirst) documentation.AddUnit(L"bar");
        documentation.AddRange({}, L"10");
        if (!unitFirst) documentation.AddUnit(L"bar");
        // An empty unit and a range with neither bound add nothing, so the variable keeps one of
        // each. A range with a single bound is written in full, with an empty number for the
        // other.
        documentation.AddUnit(L"");
        documentation.AddRange(L"", {});
        EXPECT_EQ(Parsed(documentation.GetXML()), Expected(R"(
            <DocumentVariable fdt:name='supply' fdt:display='1.5'>
              <fdt:Unit><fdt:EnumeratorVariable><fdt:Variable>
                <fdt:EnumeratorEntry index='1' name='bar'/>
              </fdt:Variable></fdt:EnumeratorVariable></fdt:Unit>
              <fdt:Ranges><fdt:Range>
                <fdt:LowerRange><fdt:NumberData number=''/></fdt:LowerRange>
                <fdt:UpperRange><fdt:NumberData number='10'/></fdt:UpperRange>
              </fdt:Range></fdt:Ranges>
            </DocumentVariable>)"));
    }
}

TEST_F(Documentation, NothingIsAddedWithoutItsPlace)
{
    // Holds only if the call fails with this very error code, so a failure for another reason does
    // not count as a refusal.
    const auto isRefused = [](auto call) { return GetFailure(call).GetErrorCode() == ErrorNotInitialized; };
    documentation.PopVariableList();
    EXPECT_EQ(Text(documentation.GetXML()), "");
    EXPECT_TRUE(isRefused([&] { documentation.PushVariableList(L"list"); }));
    EXPECT_TRUE(isRefused([&] { documentation.AddDocumentVariable(L"a", L"1", StatusFlagOk); }));

    Init();
    documentation.AddDocumentVariable(L"a", L"1", StatusFlagOk);
    documentation.PushVariableList(L"list");
    // Opening a list ends the claim of variable 'a': a unit needs a variable added since then.
    EXPECT_TRUE(isRefused([&] { documentation.AddUnit(L"bar"); }));
    documentation.AddDocumentVariable(L"b", L"2", StatusFlagOk);
    documentation.PopVariableList();
    // Closing the list does not bring back an earlier variable, neither 'b' from the list nor 'a'
    // from the root.
    EXPECT_TRUE(isRefused([&] { documentation.AddRange(L"0", L"1"); }));
}
}  // namespace

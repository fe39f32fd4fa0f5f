/*
 * Checks the selection, reading, changing, cloning and comparing of XML nodes. Most tests load a
 * small document, change it in place and compare an outline of the tree with an expected string.
 * The outline is usually taken after writing the tree out and loading it again, so a change that
 * looks right in memory but gives bad XML fails as well. Try turns an exception into its code and
 * text, which keeps the kinds of failure apart.
 */
#include "framework/foundation/XMLUtilities.h"

#include <gtest/gtest.h>

#include "framework/foundation/ProcessObjects.h"
#include "framework/foundation/XMLComparer.h"
#include "framework/foundation/XMLDocumentWriter.h"
#include "framework/foundation/XMLLoader.h"
#include "framework/foundation/XMLNodeReader.h"
#include "framework/foundation/XMLSelection.h"
#include "tests/support/Failure.h"
#include "tests/support/Text.h"

namespace
{
using X = CXMLUtilities;

// The default namespace manager is a temporary that lives only until the call is over.
IXMLDOMDocument2Ptr Load(const _bstr_t& xml, const INamespaceManager& namespaces = CNullNamespaceManager())
{
    return GetXMLLoader().LoadFromString(xml, false, namespaces);
}

// The elements of a tree with their attributes, as they are read again after a trip as text.
std::string Outline(IXMLDOMNode* node)
{
    // Attributes follow the name, children stand in brackets: a document <r><A x='1'/><C/></r>
    // gives "(r(A x=1,C))". Comments and text do not appear, so a test that cares about them must
    // look at the XML itself.
    std::string result;
    for (const IXMLDOMNodePtr& attribute : SelectNodes(node, L"@*"))
        result += " " + Text(GetNodeName(attribute)) + "=" + Text(GetNodeValue(attribute));
    std::string children;
    for (const IXMLDOMNodePtr& child : SelectNodes(node, L"*"))
        children += (children.empty() ? "" : ",") + Text(GetNodeName(child)) + Outline(child);
    return children.empty() ? result : result + "(" + children + ")";
}
std::string OutlineAgain(IXMLDOMNode* node)
{
    // An element that is written out alone becomes the root of a new document, so its own name
    // then stands inside the brackets. Loading fails if a prefix in it has lost its declaration.
    return Outline(Load(GetXml(node)));
}

// The code and the additional text of what a call throws.
template <class Call>
std::string Try(Call&& call)
{
    const CBaseException failure = GetFailure(call);
    return std::to_string(failure.GetErrorCode()) + " " + Text(failure.GetAdditionalText());
}
}  // namespace

TEST(XMLSelection, PrefixedAttributesAreFoundWithAndWithoutADeclaration)
{
    const _bstr_t xml = L"<FDT xmlns='urn:x' xmlns:fdt='x-schema:FDTDataTypesSchema.xml' fdt:id='root'>"
                        L"<A fdt:id='1' id='plain'><B fdt:id='2'/></A><A tag='t'><B fdt:id='3'/></A></FDT>";
    // The second load passes a namespace manager; both documents must answer the queries alike.
    // Four attributes are fdt:id, and id='plain' is not one of them. The elements are found by
    // bare names although they are in the namespace urn:x.
    for (const IXMLDOMDocument2Ptr& document : {Load(xml), Load(xml, GetFdtCommonNamespaceManager())})
    {
        EXPECT_EQ(SelectNodes(document, L"//@fdt:id").size(), 4u);
        EXPECT_EQ(Text(X::GetNodeValue(document, L"//@fdt:id", true)), "root");
        EXPECT_EQ(Text(X::GetNodeValue(document, L"/FDT/A/@fdt:id", true)), "1");
        EXPECT_EQ(Text(X::GetNodeValue(document, L"/FDT/A[@tag='t']/B/@fdt:id", true)), "3");
        EXPECT_EQ(SelectNodes(document, L"/FDT/A//@fdt:id").size(), 3u);
        EXPECT_FALSE(SelectNode(document, L"//@fdt:other"));

        // The index counts from 0 here, so A[1] is the second A, whose B has the id 3.
        const IXMLDOMNodePtr element = SelectNode(document, L"/FDT/A[1]/B");
        EXPECT_EQ(Text(X::GetNodeValue(element, L"./@fdt:id", true)), "3");
        EXPECT_EQ(Text(X::GetNodeValue(element, L"@fdt:id", true)), "3");
    }
    EXPECT_THROW(SelectNode(nullptr, L"a"), _com_error);
}

TEST(XMLSelection, ForeignValuesAreCompared)
{
    const IXMLDOMDocument2Ptr document = Load(L"<a><b c=\"x\" d='1'/><b c=\"it's [/\" d='2'/></a>");
    // The value holds an apostrophe and a bracket, which would break a query it was pasted into.
    // It is passed separately and compared exactly, so "X" does not find "x".
    const IXMLDOMNodePtr found = SelectNodeByAttribute(document, L"/a/b", L"c", L"it's [/");
    ASSERT_TRUE(found);
    EXPECT_EQ(Text(X::GetAttributeValue(found, L"", L"d", true)), "2");
    EXPECT_FALSE(SelectNodeByAttribute(document, L"/a/b", L"c", L"X"));
}

TEST(XMLUtilities, ReadsValues)
{
    const IXMLDOMDocument2Ptr document = Load(L"<a xmlns:p='urn:p'><b p:c='1' d=''/></a>");
    const IXMLDOMNodePtr b = SelectNode(document, L"/a/b");
    EXPECT_EQ(Text(X::GetAttributeValue(b, L"", L"c", true)), "1") << "the prefix may be left out";
    EXPECT_EQ(Text(X::GetAttributeValue(document, L"//b", L"p:c", true)), "1");
    // The last argument says that the value is required. An attribute that exists but is empty
    // satisfies it; without it a missing node or attribute gives an empty text.
    EXPECT_EQ(Text(X::GetAttributeValue(document, L"//b", L"d", true)), "");
    EXPECT_EQ(Text(X::GetAttributeValue(document, L"//x", L"d", false)), "");
    EXPECT_EQ(Text(X::GetNodeValue(document, L"//x/@y", false)), "");
    EXPECT_TRUE(X::NodeExists(document, L"//b") && !X::NodeExists(document, L"//x") &&
                !X::NodeExists(nullptr, L"x"));

    // The codes tell what is missing: 558 with the query when no node is found, 545 with the name
    // when the element lacks the attribute, and 551 for a null node, which throws even if the
    // value is not required.
    EXPECT_EQ(Try([&] { X::GetNodeValue(document, L"//x/@y", true); }), "558 //x/@y");
    EXPECT_EQ(Try([&] { X::GetAttributeValue(document, L"//x", L"y", true); }), "558 //x");
    EXPECT_EQ(Try([&] { X::GetAttributeValue(b, L"", L"y", true); }), "545 y");
    EXPECT_EQ(Try([&] { X::GetNodeValue(nullptr, L"x", false); }), "551 ");
    EXPECT_THROW(X::GetNodeValue(document, L"//b", false), _com_error) << "an element has no value";
}

TEST(XMLUtilities, SetsAttributes)
{
    const IXMLDOMDocument2Ptr document = Load(L"<a xmlns:p='urn:p' c='0'><b c='1' p:d='2'/></a>");
    X::SetAttributeValue(document, L"/a/b", L"c", L"<\"&'>");
    // The control characters become "?", while the tab survives. It must be written as a character
    // reference, because a parser turns a raw tab in an attribute into a blank.
    X::SetAttributeValue(document, L"/a/b", L"e", L"\x01\t\x1F");
    X::SetAttributeValue(document, L"/a/b", L"p:d", L"3");
    X::SetAttributeValue(document, L"/a/b", L"p:f", L"4");
    // Writing takes the name literally: p:d keeps its 3 and a new d is added, although reading
    // would accept d for p:d.
    X::SetAttributeValue(document, L"/a/b", L"d", L"5");
    // A target that does not exist is passed over silently, and so is a null document. No element
    // or attribute is created for it.
    X::SetAttributeValue(document, L"/a/x", L"c", L"nowhere");
    X::SetNodeValue(document, L"/a/@c", L"6");
    X::SetNodeValue(document, L"/a/@x", L"nowhere");
    X::SetNodeValue(nullptr, L"/a", L"nowhere");
    EXPECT_EQ(OutlineAgain(document), "(a c=6(b c=<\"&'> p:d=3 e=?\t? p:f=4 d=5))")
        << "what XML cannot hold must not spoil the document";
    EXPECT_EQ(SelectNodes(document, L"//@p:f").size(), 1u) << "selections find what was set";

    // The prefix q is declared nowhere, so there is no namespace for the new attribute.
    EXPECT_EQ(Try([&] { X::SetAttributeValue(document, L"/a/b", L"q:x", L""); }), "551 q:x");

    const IXMLDOMNodePtr b = SelectNode(document, L"/a/b");
    // The path "." selects the element itself, and a null text is stored as an empty value; the
    // attribute is not removed.
    X::SetAttributeValue(b, L".", L"e", {});
    X::RemoveXMLAttribute(b, L"c");
    X::RemoveXMLAttribute(b, L"p:d");
    EXPECT_EQ(OutlineAgain(document), "(a c=6(b e= p:f=4 d=5))");
    EXPECT_EQ(GetFailure([&] { X::RemoveXMLAttribute(document, L"c"); }).GetErrorCode(),
              ErrorInvalidArgument);
}

TEST(XMLUtilities, PlacesElements)
{
    struct Case
    {
        const char* name;
        const wchar_t* parent;
        std::vector<_bstr_t> preceding;
        const char* expected;
    };
    // The list names the elements that must come before the new one. N goes behind those that are
    // present, so the missing B does no harm, and with an empty list N becomes the first element.
    // In the last case A also matches p:A, which shows that the prefix is ignored.
    const Case cases[] = {
        {"behind A",   L"<r><!--x--><A/><C/></r>",       {L"A", L"B"}, "(r(A,N,C))"},
        {"in front",   L"<r><!--x--><A/><C/></r>",       {},           "(r(N,A,C))"},
        {"alone",      L"<r/>",                          {L"A"},       "(r(N))"    },
        {"at the end", L"<r xmlns:p='urn:p'><p:A/></r>", {L"A"},       "(r(p:A,N))"},
    };
    for (const Case& c : cases)
    {
        const IXMLDOMDocument2Ptr document = Load(c.parent);
        const IXMLDOMNodePtr root = SelectNode(document, L"/r");
        X::InsertChildInOrder(root, X::CreateNode(root, NODE_ELEMENT, L"N"), c.preceding);
        EXPECT_EQ(OutlineAgain(document), c.expected) << c.name;
    }

    const IXMLDOMDocument2Ptr source = Load(L"<s xmlns:p='urn:p'><p:A p:x='1'/></s>");
    const IXMLDOMDocument2Ptr document = Load(L"<r><B/></r>");
    const IXMLDOMNodePtr root = SelectNode(document, L"/r");
    // The first flag asks for a clone, the second for a place in front of the other children, so
    // p:A lands before B. The path names the parent, and the node may come from another document.
    X::InsertNodeAt(document, L"/r", SelectNode(source, L"/s/p:A"), true, true);
    X::InsertNodeAt(document, L"/r/B", SelectNode(source, L"/s/p:A"), true, true);
    EXPECT_EQ(OutlineAgain(document), "(r(p:A p:x=1,B(p:A p:x=1)))");
    EXPECT_EQ(OutlineAgain(source), "(s(p:A p:x=1))") << "a clone leaves its source alone";
    // Without a clone the node itself moves: B leaves its old place and takes its child along to
    // the front.
    X::InsertChild(root, SelectNode(document, L"/r/B"), false, true);
    EXPECT_EQ(OutlineAgain(document), "(r(B(p:A p:x=1),p:A p:x=1))");
    // A missing parent is an error here, unlike a missing target when a value is set.
    EXPECT_THROW(X::InsertNodeAt(document, L"/x", root, true, false), _com_error);

    X::ReplaceXMLElement(SelectNode(document, L"/r/B"), X::CreateNode(root, NODE_ELEMENT, L"C"));
    X::RemoveXMLElement(SelectNode(document, L"/r/p:A"));
    EXPECT_EQ(OutlineAgain(document), "(r(C))");
    // A document has no parent that it could be removed from.
    EXPECT_EQ(GetFailure([&] { X::RemoveXMLElement(document); }).GetErrorCode(), ErrorInvalidArgument);
    EXPECT_EQ(GetFailure([&] { X::ReplaceXMLElement(root, nullptr); }).GetErrorCode(), ErrorInvalidArgument);
}

TEST(XMLUtilities, ClonesUnderANewName)
{
    const IXMLDOMDocument2Ptr document =
        Load(L"<s xmlns='urn:d' xmlns:p='urn:p'><A p:x='1' y='2'><p:B p:z='3'>text</p:B><C/></A></s>");
    const IXMLDOMNodePtr source = SelectNode(document, L"/s/A");
    // The prefix p is declared on s, outside the clone, so the clone must carry the namespace
    // along to be readable alone. An empty name keeps the old one.
    EXPECT_EQ(OutlineAgain(X::CloneNode(source, L"N")), "(N p:x=1 y=2(p:B p:z=3,C))");
    EXPECT_EQ(OutlineAgain(X::CloneNode(source, L"")), "(A p:x=1 y=2(p:B p:z=3,C))");

    const IXMLDOMNodePtr clone = X::CloneNode(source, L"N");
    // The outline leaves out text, so the XML is searched for it.
    EXPECT_NE(Text(GetXml(clone)).find(">text<"), std::string::npos);
    X::InsertChild(SelectNode(document, L"/s"), clone, false, false);
    // Finds the content through the namespaces of the document, which proves that the clone was
    // not just given names that look right.
    EXPECT_EQ(SelectNodes(document, L"/s/N/p:B/@p:z").size(), 1u);
    EXPECT_EQ(GetFailure([] { X::CloneNode(nullptr, L""); }).GetErrorCode(), ErrorInvalidArgument);
}

TEST(XMLDocumentWriter, BuildsATree)
{
    CXMLDocumentWriter writer;
    EXPECT_THROW(writer.SetAttribute(L"x", L"1"), _com_error) << "there is no element yet";
    // With no element open this does nothing, and the next element still becomes the root.
    writer.EndElement();
    writer.AddElementNS(L"A", L"urn:a");
    // The declaration has to come before the first use of the prefix in p:x and p:C.
    writer.SetAttribute(L"xmlns:p", L"urn:p");
    writer.AddElement(L"B");
    writer.SetAttribute(L"p:x", L"<&>");
    writer.SetAttribute(L"y", 5L);
    // Closes B, so that p:C becomes its sibling and not its child. A and p:C need no closing
    // before the document is read.
    writer.EndElement();
    writer.AddElement(L"p:C");
    EXPECT_EQ(OutlineAgain(writer.GetDocument()), "(A(B p:x=<&> y=5,p:C))");
    EXPECT_TRUE(SelectNode(writer.GetDocument(), L"/A/B/@p:x"));

    // A second writer works on the same document and starts inside B, so its element appears in
    // the first writer's tree.
    CXMLDocumentWriter inside(writer.GetDocument(), SelectNode(writer.GetDocument(), L"/A/B"));
    inside.AddElement(L"D");
    EXPECT_EQ(OutlineAgain(writer.GetDocument()), "(A(B p:x=<&> y=5(D),p:C))");
}

TEST(XMLNodeReader, ReadsEveryValueInOrder)
{
    CXMLNodeReader reader;
    EXPECT_THROW(reader.MoveNext(), _com_error) << "nothing is loaded yet";
    reader.Load(L"<a><b t='1'/><c><b t='2'/></c></a>", L"//b/@t", false, GetNullNamespaceManager());
    // The reader starts in front of the first value, so MoveNext comes before GetValue. After the
    // last value there is no current one, and GetValue throws.
    std::string values;
    while (reader.MoveNext()) values += Text(_bstr_t(reader.GetValue())) + ";";
    EXPECT_EQ(values, "1;2;");
    EXPECT_THROW(reader.GetValue(), _com_error);
    // Loading again replaces the old result. A query without a match is no error, just an end at
    // the first step.
    reader.Load(L"<a/>", L"//b/@t", false, GetNullNamespaceManager());
    EXPECT_FALSE(reader.MoveNext());
}

TEST(XMLComparer, ComparesAttributesAndTheirPlaces)
{
    struct Case
    {
        const char* name;
        const wchar_t* other;
        bool equal;
    };
    // What counts is each attribute with its value and the path of its element. An added C or text
    // carries no attribute and goes unnoticed, and a namespace declaration is not counted. The
    // same y below a C is at another place, and a second equal B makes the numbers differ.
    const Case cases[] = {
        {"same",                       L"<A x='1' z='3'><B y='2'/></A>",                 true },
        {"element without attributes", L"<A x='1' z='3'><B y='2'/><C/>text</A>",         true },
        {"another order",              L"<A z='3' x='1'><B y='2'/></A>",                 true },
        {"a declaration more",         L"<A xmlns:q='urn:q' x='1' z='3'><B y='2'/></A>", true },
        {"another value",              L"<A x='1' z='3'><B y='3'/></A>",                 false},
        {"another place",              L"<A x='1' z='3'><C><B y='2'/></C></A>",          false},
        {"one more",                   L"<A x='1' z='3'><B y='2'/><B y='2'/></A>",       false},
    };
    const IXMLDOMDocument2Ptr document = Load(L"<A x='1' z='3'><B y='2'/></A>");
    for (const Case& c : cases)
    {
        EXPECT_EQ(CXMLComparer().IsEqual(document, Load(c.other)), c.equal) << c.name;
        // Once more with the root elements, since a comparison may start at a document or at an
        // element.
        EXPECT_EQ(CXMLComparer().IsEqual(SelectNode(document, L"/*"), SelectNode(Load(c.other), L"/*")),
                  c.equal)
            << c.name;
    }
    EXPECT_THROW(CXMLComparer().IsEqual(document, nullptr), _com_error);
}

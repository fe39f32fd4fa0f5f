/*
 * Checks the rewriting of XML documents to the frame's own choice of prefixes: none for the
 * parameter schema, fdt and fftypes for the two others. The first test compares parsed documents,
 * so the spelling of the source does not matter; the second compares plain text, as nothing may
 * change there.
 */
#include "framework/foundation/OwnPrefixes.h"

#include <gtest/gtest.h>

#include "tests/support/Parsed.h"

namespace
{
// Also holds what a plain text replacement could spoil: escaped markup and quotes in a value, and
// a foreign namespace with its own tag attribute.
constexpr wchar_t Own[] =
    L"<FDT xmlns='x-schema:DTMParameterSchema.xml' xmlns:fdt='x-schema:FDTDataTypesSchema.xml'"
    L" xmlns:fftypes='x-schema:FdtFFDataTypesSchema.xml' xmlns:x='urn:other' fdt:storageState='transient'>"
    L"<DtmDevice fdt:tag='&lt;FV&gt; &amp; \"1\"'><fftypes:PdTag fdt:tag='FV' length='2'/>text"
    L"<x:Data x:tag='3'/></DtmDevice></FDT>";

TEST(OwnPrefixes, ReplaceThoseOfTheFrame)
{
    // In the last case fftypes stands for the data types and must turn into fdt, while PdTag,
    // which has its namespace as a local default, must gain fftypes.
    const std::pair<const char*, const wchar_t*> cases[] = {
        {"others",
         L"<FDT xmlns='x-schema:DTMParameterSchema.xml' xmlns:q1='x-schema:FDTDataTypesSchema.xml'"
         L" xmlns:q2 = \"x-schema:FdtFFDataTypesSchema.xml\" xmlns:x='urn:other' q1:storageState='transient'>"
         L"<DtmDevice q1:tag='&lt;FV&gt; &amp; \"1\"'><q2:PdTag q1:tag='FV' length='2'/>text"
         L"<x:Data x:tag='3'/></DtmDevice></FDT>"    },
        {"one for each namespace",
         L"<?xml version='1.0'?><!-- by a script -->"
         L"<p:FDT xmlns:p='x-schema:DTMParameterSchema.xml' xmlns:fdt='x-schema:FDTDataTypesSchema.xml'"
         L" xmlns:fftypes='x-schema:FdtFFDataTypesSchema.xml' xmlns:x='urn:other' "
         L"fdt:storageState='transient'>"
         L"<p:DtmDevice fdt:tag='&lt;FV&gt; &amp; \"1\"'><fftypes:PdTag fdt:tag='FV' length='2'/>text"
         L"<x:Data x:tag='3'/></p:DtmDevice></p:FDT>"},
        {"ours for something else, and none where ours stands",
         L"<FDT xmlns='x-schema:DTMParameterSchema.xml' xmlns:fftypes='x-schema:FDTDataTypesSchema.xml'"
         L" xmlns:x='urn:other' fftypes:storageState='transient'>"
         L"<DtmDevice fftypes:tag='&lt;FV&gt; &amp; \"1\"'>"
         L"<PdTag xmlns='x-schema:FdtFFDataTypesSchema.xml' fftypes:tag='FV' length='2'/>text"
         L"<x:Data x:tag='3'/></DtmDevice></FDT>"    },
    };
    for (const auto& [name, text] : cases) EXPECT_EQ(Parsed(UseOwnPrefixes(text)), Parsed(Own)) << name;
}

TEST(OwnPrefixes, LeaveADocumentAloneThatHasThemOrNone)
{
    // An fdt prefix without a declaration, a text that is no XML and an empty one all come back as
    // they were.
    for (const wchar_t* text : {Own, L"<FDT><DtmDevice tag='FV-1'/></FDT>",
                                L"<FDT><DtmDevice fdt:tag='1'/></FDT>", L"no document", L""})
        EXPECT_EQ(Text(UseOwnPrefixes(text)), Text(text));
}
}  // namespace

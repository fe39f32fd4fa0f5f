/*
 * Fills one audit trail event twice and reads it back through its XML, to show that the second
 * filling replaces the first. Asking for the XML before any filling throws.
 */
#include <gtest/gtest.h>

#include "framework/dtm/AuditTrailEvent.h"
#include "framework/foundation/BaseException.h"
#include "framework/foundation/XMLLoader.h"
#include "framework/foundation/XMLUtilities.h"
#include "tests/support/Text.h"

namespace
{
TEST(AuditTrailEvent, TellsWhatItWasFilledWithLast)
{
    CAuditTrailEvent event;
    EXPECT_THROW(event.GetXML(), CBaseException);

    // Loads the XML anew at each call, so it sees the latest filling. A selection that finds
    // nothing ends in a CBaseException, on which the last check relies.
    const auto get = [&](const wchar_t* selection)
    { return Text(CXMLUtilities::GetNodeValue(LoadXml(event.GetXML()), selection, true)); };
    event.InitVariableEvent(L"TAG_DESC", L"", L"a < \"b\"");
    EXPECT_EQ(get(L"/FDT/AuditTrailEvent/AuditTrailVariableEvent/@fdt:name"), "TAG_DESC");
    EXPECT_EQ(get(L"//ChangedFrom/AuditTrailVariable/@fdt:display"), "");
    EXPECT_EQ(get(L"//ChangedTo/AuditTrailVariable/@fdt:display"), "a < \"b\"");

    event.InitFunctionEvent(L"Download finished.");
    EXPECT_EQ(get(L"/FDT/AuditTrailEvent/AuditTrailFunctionEvent/@fdt:display"), "Download finished.");
    EXPECT_THROW(get(L"//AuditTrailVariableEvent/@fdt:name"), CBaseException);
}
}  // namespace

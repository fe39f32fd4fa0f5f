/*
 * Checks what the two frame versions make of outgoing calls and of documents. Both extenders are
 * built on one CTestStatus, so moving that status through its states changes their answers without
 * new objects. The table Calls holds the expected answers of the 1.2.1 extender, while the 1.2
 * extender allows the listed calls in all states. For documents the roles are reversed: only the
 * 1.2 extender filters.
 */
#include <gtest/gtest.h>

#include "framework/documents/FdtVersionExtender.h"
#include "tests/framework/documents/Fixtures.h"

namespace
{
// An x marks a state in which the call is allowed and a dot one in which it is not. For example,
// ...........x allows a call only in the last state, Zombie.
struct Call
{
    const char* states;  // by the number of the state, Up to Zombie
    const char* name;
};

// By the number of the call.
constexpr Call Calls[] = {
    {"..xxxxxxx.x.", "IFdtContainer::GetXMLSchemaPath"                          },
    {"....xxxxx.x.", "IFdtContainer::LockDataSet"                               },
    {"....xxxxx.x.", "IFdtContainer::SaveRequest"                               },
    {"....xxxxx.x.", "IFdtContainer::UnlockDataSet"                             },
    {"....xxxxx.x.", "IDtmEvents::OnApplicationClosed"                          },
    {".......x....", "IDtmEvents::OnDownloadFinished"                           },
    {"..xxxxxxx.x.", "IDtmEvents::OnErrorMessage"                               },
    {"....xxxxx.x.", "IDtmEvents::OnFunctionChanged"                            },
    {"....xxxxx.x.", "IDtmEvents::OnChannelFunctionChanged"                     },
    {"....xxxxx.x.", "IDtmEvents::OnInvokedFunctionFinished"                    },
    {".....xxxx.x.", "IDtmEvents::OnNavigation"                                 },
    {"......xxx.x.", "IDtmEvents::OnOnlineStateChanged"                         },
    {"....xxxxx.x.", "IDtmEvents::OnParameterChanged"                           },
    {"...........x", "IDtmEvents::OnPreparedToRelease"                          },
    {"......xxx.x.", "IDtmEvents::OnPreparedToReleaseCommunication"             },
    {"....xxxxx.x.", "IDtmEvents::OnPrint"                                      },
    {".....xxxx.x.", "IDtmEvents::OnProgress"                                   },
    {".......x....", "IDtmEvents::OnScanResponse"                               },
    {".......x....", "IDtmEvents::OnUploadFinished"                             },
    {".....xxxx.x.", "IDtmAuditTrailEvents"                                     },
    {"....xxxxx.x.", "IFdtActiveX"                                              },
    {"....xxxxx.x.", "IFdtActiveX2"                                             },
    {"..x.xxxxx.x.", "IFdtBulkData"                                             },
    {"....xxxxx.x.", "IFdtDialog"                                               },
    {".....xxxx.x.", "IFdtTopology"                                             },
    {".....xxxx.x.", "IDtmSingleDeviceDataAccessEvents::OnItemListResponse"     },
    {".....xxxx.x.", "IDtmSingleDeviceDataAccessEvents::OnDeviceItemListChanged"},
    {".......xx.x.", "IDtmSingleDeviceDataAccessEvents::OnReadResponse"         },
    {".......xx.x.", "IDtmSingleDeviceDataAccessEvents::OnWriteResponse"        },
    {".....xxxx.x.", "IDtmSingleInstanceDataAccessEvents"                       },
};

// The extender must have been built on this same status, or the changes made here would not reach
// it. The status is left in the state Zombie.
std::string GetAllowedStates(const CFdtVersionExtenderBase& extender, CTestStatus& status, long call)
{
    std::string states;
    // Zombie is included, which gives twelve characters, as many as in a row of the table.
    for (long state = 0; state <= static_cast<long>(DtmState::Zombie); state++)
    {
        status.SetState(DtmState{state}, true, {});
        states += extender.IsOutgoingCallAllowed(FdtOutgoingCall{call}) ? 'x' : '.';
    }
    return states;
}

TEST(FdtVersionExtender, OnlyTheNewerFrameRestrictsCallsByState)
{
    CTestStatus status;
    const CFdtVersionExtender_1_2 older(status);
    const CFdtVersionExtender_1_2_1 newer(status);
    // The row index is used as the number of the call, so a new row must go where its enumerator
    // stands.
    for (long call = 0; call < std::ssize(Calls); call++)
    {
        SCOPED_TRACE(Calls[call].name);
        EXPECT_EQ(GetAllowedStates(newer, status, call), Calls[call].states);
        EXPECT_EQ(GetAllowedStates(older, status, call), "xxxxxxxxxxxx");
        // The names are compared through the older extender here and through the newer one only
        // for unknown calls.
        EXPECT_EQ(Text(older.GetConditionName(FdtOutgoingCall{call})), Calls[call].name);
    }
    // These are the numbers just outside the table, whose rows run from 0 to 29. An unknown call
    // has a placeholder name and is refused in all states by the newer extender.
    for (long unknown : {-1, 30})
    {
        EXPECT_EQ(Text(newer.GetConditionName(FdtOutgoingCall{unknown})), "? Unknown Condition ?");
        EXPECT_EQ(GetAllowedStates(newer, status, unknown), "............");
    }
}

TEST(FdtVersionExtender, OnlyTheOlderFrameGetsFilteredDocuments)
{
    const CTestStatus status;
    const CFdtVersionExtender_1_2 older(status);
    const CFdtVersionExtender_1_2_1 newer(status);
    EXPECT_EQ(older.GetVersionId(), FdtVersion_1_2);
    EXPECT_EQ(newer.GetVersionId(), FdtVersion_1_2_1);

    const char original[] = "<FDT defaultFunctionId='3'/>";
    // The filter works on this variable in place, so the newer extender has to run first, while
    // the text is still complete.
    _bstr_t text = original;
    TakeLog();
    newer.GetXMLTagFilter().FilterFunctionsDocument(text);
    // The raw text is compared, since the newer filter must not even rewrite it in an equivalent
    // form.
    EXPECT_EQ(Text(text), original);
    EXPECT_TRUE(TakeLog().empty());

    // The older filter removes the attribute defaultFunctionId. Its output is compared in parsed
    // form, because its spelling may differ.
    older.GetXMLTagFilter().FilterFunctionsDocument(text);
    EXPECT_EQ(Parsed(text), Parsed(L"<FDT/>"));
}
}  // namespace

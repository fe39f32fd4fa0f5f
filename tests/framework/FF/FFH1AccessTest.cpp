/*
 * Runs the H1 access against a simulated parent and device and compares values, errors and the
 * exact order of services with what is expected. The access builds up what a read needs by itself:
 * the connection, the device's identity and an FMS connection for each virtual device. The tests
 * follow that chain through reconnects, injected faults, late answers, retries and use from two
 * threads. Outcomes are mostly turned into text, so a value and a failure can be compared in the
 * same way. The last test measures handles, registrations and heap blocks around many reads.
 */
#include <gmock/gmock.h>

#include <algorithm>
#include <sstream>

#include "Product.h"
#include "framework/foundation/GIT.h"
#include "framework/foundation/ProcessObjects.h"
#include "framework/foundation/Thread.h"
#include "tests/support/H1Connection.h"
#include "tests/support/Text.h"
#include "tests/support/WaitUntil.h"

using testing::ElementsAre;

namespace
{
// Its value, or the code and the additional text of what the service throws.
template <class Service>
std::string Try(Service&& service)
{
    try
    {
        return Text(service());
    }
    catch (const CBaseException& failure)
    {
        // The space is there even without an additional text, so a refusal reads "567 " and a
        // timeout "568 0".
        return std::to_string(failure.GetErrorCode()) + " " + Text(failure.GetAdditionalText());
    }
}

// Gives the data, or the error class and code if the device answers with a service error. Other
// failures leave as exceptions and are turned into text by Try.
_bstr_t Read(CFFH1AccessSynchron& access, WORD index)
{
    _bstr_t data;
    CFmsServiceError error;
    if (access.FMSRead(L"FB_VFD", index, data, error)) return data;
    return L"class " + CConversions::char_to_bstr(error.GetErrorInfo().GetErrorClass()) + L" code " +
           CConversions::char_to_bstr(error.GetErrorInfo().GetErrorCode());
}
}  // namespace

TEST(FFH1Access, OpensConnectionsAtTheirFirstService)
{
    CH1Connection h1;
    EXPECT_FALSE(h1.access.IsConnected());
    EXPECT_EQ(Text(Read(h1.access, 1122)), "007E0500");
    EXPECT_EQ(Text(Read(h1.access, 1214)), "4040");
    EXPECT_TRUE(h1.access.IsConnected());
    // The first read brings about four services, the second just its own, because the connections
    // stay open.
    EXPECT_THAT(h1.parent.TakeServices(),
                ElementsAre("Connect", "SmIdentify", "FmsInitiate FB_VFD", "FmsRead 1122", "FmsRead 1214"));
    EXPECT_EQ(Text(h1.access.GetPhysicalDeviceTag()), "FV-2107");
    EXPECT_EQ(Text(h1.access.GetDeviceId()), "7E05000500-Q500-0012345");
}

TEST(FFH1Access, ForgetsTheFormerDeviceWhenItConnectsAgain)
{
    CH1Connection h1;
    _bstr_t data;
    CFmsServiceError error;
    // This read and the next open one FMS connection each, FB_VFD and MG_VFD, hence the two
    // FmsAbort services at the disconnect.
    Read(h1.access, 1010);
    h1.access.FMSRead(L"MG_VFD", 270, data, error);
    h1.parent.TakeServices();

    h1.access.Disconnect();
    EXPECT_THAT(h1.parent.TakeServices(), ElementsAre("FmsAbort", "FmsAbort", "Disconnect"));
    EXPECT_EQ(Text(h1.access.GetPhysicalDeviceTag()), "FV-2107");

    // The first round connects after a Disconnect, the second after an Abort.
    for (const bool isAborted : {false, true})
    {
        if (isAborted) h1.access.Abort();
        h1.access.Connect();
        // The joined text is empty only if both parts are. The identity outlives the disconnect
        // and is dropped by the next connect, until a read identifies the device again.
        EXPECT_EQ(Text(h1.access.GetPhysicalDeviceTag() + h1.access.GetDeviceId()), "");
        EXPECT_EQ(Text(Read(h1.access, 1214)), "4040");
        EXPECT_EQ(Text(h1.access.GetPhysicalDeviceTag()), "FV-2107");
    }
}

TEST(FFH1Access, TellsTheDevicesTagWhileTheOwnerChangesIt)
{
    CFFH1AccessSynchron access;
    access.SetPhysicalDeviceTag(L"FV-2107");
    Threading::CThreadHandle owner;
    Threading::BeginThread(owner,
                           [&]
                           {
                               // Sets the same value again and again, so a reader that gets
                               // anything else has caught the tag in the middle of a change.
                               for (int i = 0; i < 200000; i++) access.SetPhysicalDeviceTag(L"FV-2107");
                           });
    const _bstr_t expected = L"FV-2107";
    int wrong = 0;
    // Looks for the owner's end once in 10000 reads, so most of the time goes into reading while
    // the tag is being set.
    while (WaitForSingleObject(owner.GetHandle(), 0) == WAIT_TIMEOUT)
        for (int i = 0; i < 10000; i++) wrong += access.GetPhysicalDeviceTag() != expected;
    EXPECT_EQ(wrong, 0);
}

TEST(FFH1Access, RunsEveryServiceFromTwoThreadsAtOnce)
{
    CH1Connection h1;
    const auto runAll = [&](CFFH1AccessSynchron& access) -> std::string
    {
        CSmStandardResponse standard;
        CSmIdentifyResponse identity;
        CSmReplyPhysicalDevice device;
        CSmReplyVFD vfd;
        CSmReplyFB block;
        CFmsServiceError error;
        _bstr_t object, element, vendor, model, revision, descriptions;
        long logicalStatus = -1, physicalStatus = -1;
        bool moreFollows = false;
        BYTE count = 0;
        if (!access.IsConnected()) access.Connect();
        // A braced list is evaluated from left to right, so 1004 and 1005 are written before they
        // are read back, giving 2A and 08 in the text below.
        const bool results[] = {
            access.SMIdentify(identity, standard),
            access.SMFindTag(CSmQueryPhysicalDevice(L"FV-2107"), device, standard),
            access.SMFindTag(CSmQueryVFD(L"FV-2107", L"FB_VFD"), vfd, standard),
            access.SMFindTag(CSmQueryFB(L"RESOURCE"), block, standard),
            access.FMSWrite(L"FB_VFD", 1004, L"2A", error),
            access.FMSRead(L"FB_VFD", 1004, object, error),
            access.FMSWrite(L"FB_VFD", 1005, 1, L"08", error),
            access.FMSRead(L"FB_VFD", 1005, 1, element, error),
            access.FMSStatus(L"FB_VFD", logicalStatus, physicalStatus, error),
            access.FMSIdentify(L"FB_VFD", vendor, model, revision, error),
            access.FMSGetOd(L"FB_VFD", true, false, GetOdIndexKind::Index, 1010, moreFollows, count,
                            descriptions, error),
        };
        // The raw forms return the answer as a document; an empty one is left out of the count
        // below.
        const _bstr_t answers[] = {
            access.SMIdentifyRaw(),
            access.SMFindTagRaw(CSmQueryPhysicalDevice(L"FV-2107")),
            access.SMFindTagRaw(CSmQueryVFD(L"FV-2107", L"FB_VFD")),
            access.SMFindTagRaw(CSmQueryFB(L"RESOURCE")),
            access.FMSStatusRaw(L"FB_VFD"),
            access.FMSIdentifyRaw(L"FB_VFD"),
            access.FMSGetOdRaw(L"FB_VFD", true, false, GetOdIndexKind::Index, 1010),
        };
        // Closes the FMS connection, so the next round has to initiate it again.
        access.FMSAbort(L"FB_VFD", AbortIdentifier::FmsUser, 0, L"done");

        std::ostringstream text;
        text << std::ranges::count(results, true) << " services, "
             << std::ranges::count_if(answers, &_bstr_t::length)
             << " answers: " << Text(identity.GetEntries().at(0).GetPdTag()) << ", "
             << Text(device.GetDevId()) << ", " << block.GetIndex() << ", " << Text(object) << ", "
             << Text(element) << ", " << logicalStatus << ", " << physicalStatus << ", " << Text(vendor)
             << " " << Text(model) << " " << Text(revision) << ", " << int(count);
        return text.str();
    };
    const auto runOften = [&](std::string& result)
    {
        const IFdtCommunicationPtr parent = h1.parent.GetCommunication();  // making it anew each time is slow
        for (int i = 0; i < 20; i++)
        {
            // Ownership covers a whole round, so the two threads take turns by rounds and do not
            // mix their services.
            if (!h1.access.ObtainOwnership(30000)) return;
            // Turns a failure of the access into text, so the release below is reached in that
            // case too.
            result = Try([&] { return _bstr_t(runAll(h1.access).c_str()); });
            h1.access.ReleaseOwnership();
        }
    };

    std::string results[2];
    Threading::CThreadHandle threads[2];
    // The index is captured by value, because the loop has moved on by the time the thread uses
    // it.
    for (int i = 0; i < 2; i++) Threading::BeginThread(threads[i], [&, i] { runOften(results[i]); });
    for (const Threading::CThreadHandle& thread : threads) WaitForSingleObject(thread.GetHandle(), INFINITE);

    // The two counts are the lengths of the arrays above: 4 SM and 7 FMS services make 11, and
    // there are 7 raw answers. A single failed service changes the text.
    for (const std::string& result : results)
        EXPECT_EQ(result, "11 services, 7 answers: FV-2107, 7E05000500-Q500-0012345, 1000, 2A, 08, 0, 0, " +
                              Text(L"" MAKER_TEXT) + " Qerit500 2.1.5, 1");
}

TEST(FFH1Access, EndsEachFaultAsItShould)
{
    struct Case
    {
        const char* fault;
        const char* result;  // of a read
    };
    // The results are compared as beginnings, so "567 " leaves the text after the code open. A
    // service error of 603 arrives as class 6 and code 3, and a short answer of 3 cuts 007E0500 to
    // the three bytes 007E05.
    const Case cases[] = {
        {"Refuse FmsRead",                 "567 "                                         },
        {"Fail FmsRead",                   "549 -2147467259"                              },
        {"NoAnswer FmsRead",               "568 0"                                        },
        {"ParentAborts FmsRead",           "568 3"                                        },
        {"CommunicationError FmsRead",     "563 "                                         },
        {"ServiceError=603 FmsRead",       "class 6 code 3"                               },
        {"ShortAnswer=3 FmsRead",          "007E05"                                       },
        {"Refuse FmsInitiate",             "567 "                                         },
        {"CommunicationError FmsInitiate", "578 Error creating FMS Connection for FB_VFD" },
        {"ServiceError=101 FmsInitiate",   "578 Error creating FMS Connection for FB_VFD" },
        {"ServiceError SmIdentify",        "567 Failed to identify the device: deviceFail"},
        {"Refuse Connect",                 "567 "                                         },
        {"Fail Connect",                   "549 -2147467259"                              },
        {"NoAnswer Connect",               "568 0"                                        },
        {"NoBuild Connect",                "568 0"                                        },
        {"NoReference Connect",            "578 CommunicationProvider is not connected."  },
        {"OldParent Connect",              "007E0500"                                     },
    };
    CH1Connection h1;
    for (const Case& c : cases)
    {
        SCOPED_TRACE(c.fault);
        const std::string fault = c.fault;
        // Opens the connections with another index first, so the short timeout set next applies to
        // the faulty read alone.
        if (fault.ends_with(" FmsRead")) Read(h1.access, 1011);
        // Just the cases that run into a timeout get a short one; the others keep the time they
        // need.
        if (c.result == std::string("568 0")) h1.access.SetTimeouts(50, 50, 50);
        h1.parent.Inject(fault);
        EXPECT_THAT(Try([&] { return Read(h1.access, 1122); }), testing::StartsWith(c.result));

        h1.parent.ClearFaults();
        h1.access.SetTimeouts(30000, 30000, 30000);
        if (!h1.access.IsConnected()) h1.access.Connect();
        // A fault must not outlast its request: the same read succeeds once the faults are gone.
        EXPECT_EQ(Try([&] { return Read(h1.access, 1122); }), "007E0500") << "the next one";
        // The next case starts without a connection, so faults in Connect, SmIdentify and
        // FmsInitiate are met on the way to the read.
        h1.access.Disconnect();
    }
}

TEST(FFH1Access, StaysConnectedWhenNobodyAnswersADisconnect)
{
    CH1Connection h1;
    h1.access.Connect();
    // Shortens the disconnect's timeout only.
    h1.access.SetTimeouts(30000, 30000, 50);
    h1.parent.Inject("NoAnswer Disconnect", 1);
    EXPECT_EQ(Try([&] { return h1.access.Disconnect(), L""; }), "568 0");
    EXPECT_TRUE(h1.access.IsConnected());
}

TEST(FFH1Access, DropsALateAnswer)
{
    CH1Connection h1;
    Read(h1.access, 1011);
    // Shortens the timeout for transactions, so the read of 1010 is given up while the parent
    // holds it.
    h1.access.SetTimeouts(30000, 50, 30000);
    h1.parent.HoldAt("FmsRead 1010");
    EXPECT_EQ(Try([&] { return Read(h1.access, 1010); }), "568 0");

    h1.access.SetTimeouts(30000, 30000, 30000);
    const auto answerBoth = [&]
    {
        // The held answer is let go after the request for 1214 has arrived, so it comes while the
        // access waits for another one. Taken for the new answer, it would show up in place of
        // 4040.
        WaitUntil([&] { return std::ranges::count(h1.parent.TakeServices(), "FmsRead 1214") != 0; });
        h1.parent.Resume();
    };
    Threading::CThreadHandle bus;
    Threading::BeginThread(bus, answerBoth);
    EXPECT_EQ(Try([&] { return Read(h1.access, 1214); }), "4040");
    WaitForSingleObject(bus.GetHandle(), INFINITE);
    // One more read shows that no answer is left over to be mistaken for the next.
    EXPECT_EQ(Try([&] { return Read(h1.access, 1141); }), "03");
}

TEST(FFH1Access, TriesARefusedConnectionOnceMore)
{
    CH1Connection h1;
    _bstr_t data;
    CFmsServiceError error;
    h1.access.Connect();
    h1.parent.TakeServices();
    // The count of 1 makes the first initiate fail and lets the repeat through.
    h1.parent.Inject("ServiceError FmsInitiate", 1);
    EXPECT_TRUE(h1.access.FMSRead(L"MG_VFD", 270, data, error));
    h1.parent.Inject("ServiceError FmsInitiate", 1);
    EXPECT_TRUE(h1.access.FMSRead(L"FB_VFD", 1010, data, error));
    // The repeat for MG_VFD goes out under the name MIB, while FB_VFD is tried again under its own
    // name. One identify serves both.
    EXPECT_THAT(h1.parent.TakeServices(),
                ElementsAre("SmIdentify", "FmsInitiate MG_VFD", "FmsInitiate MIB", "FmsRead 270",
                            "FmsInitiate FB_VFD", "FmsInitiate FB_VFD", "FmsRead 1010"));
}

TEST(FFH1Access, ChecksTheNodeAddress)
{
    CFFH1AccessSynchron access;
    // The comma expression returns "set" when the call does not throw, so acceptance has a text of
    // its own.
    const auto set = [&](WORD nodeId) { return Try([&] { return access.SetDeviceNodeId(nodeId), L"set"; }); };
    // The valid addresses run from 16 to 255; both ends and their outer neighbours are tried.
    EXPECT_EQ(set(15), "551 Invalid nDeviceNodeId: 15");
    EXPECT_EQ(set(16), "set");
    EXPECT_EQ(set(255), "set");
    EXPECT_EQ(set(256), "551 Invalid nDeviceNodeId: 256");
}

TEST(FFH1Access, NeedsAProvider)
{
    CFFH1AccessSynchron access;
    EXPECT_EQ(Try([&] { return Read(access, 1010); }), "528 ");
    EXPECT_EQ(Try([&] { return access.Connect(), L""; }), "528 ");
    // Without a provider the raw service returns an empty document and Abort does nothing, where
    // the calls above throw 528.
    EXPECT_EQ(Text(access.FMSStatusRaw(L"FB_VFD")), "");
    access.Abort();
}

namespace
{
// What a piece of work could leave behind.
struct Resources
{
    // Takes a snapshot on construction. The event, stream and registration used for it are given
    // back, so the snapshot itself leaves nothing but a used cookie.
    Resources()
    {
        const Threading::CEvent event(false, false);
        handle = reinterpret_cast<size_t>(event.GetHandle());  // the system gives out the lowest free number

        IUnknownPtr object;
        CreateStreamOnHGlobal(nullptr, TRUE, reinterpret_cast<IStream**>(&object));
        cookie = GetGIT().RegisterInterface(object, __uuidof(IUnknown));  // counted up at each registration
        GetGIT().RevokeInterface(cookie);

        HANDLE heaps[64];
        const DWORD count = GetProcessHeaps(64, heaps);
        for (DWORD i = 0; i < count; i++)
        {
            // A zeroed entry makes HeapWalk start at the beginning of the heap; it returns false
            // after the last entry.
            PROCESS_HEAP_ENTRY entry = {};
            while (HeapWalk(heaps[i], &entry))
                if (entry.wFlags & PROCESS_HEAP_ENTRY_BUSY) blocks++;
        }
    }

    size_t handle;
    DWORD cookie;
    size_t blocks = 0;
};
}  // namespace

TEST(FFH1Access, LeavesNothingBehind)
{
    CH1Connection h1;
    const auto readOften = [&](int times)
    {
        for (int i = 0; i < times; i++) Read(h1.access, 1010);
        // Empties the parent's record of services, which would otherwise grow and be counted as
        // blocks.
        h1.parent.TakeServices();
    };
    // Lets the connection and whatever is created once come into being before the first snapshot.
    readOften(100);
    const Resources before;
    readOften(1000);
    const Resources after;
    // The one step is the second snapshot's own registration, so the 1000 reads in between have
    // made none.
    EXPECT_EQ(after.cookie, before.cookie + 1);
    // A leak of one handle or block per read would add about 1000, well above the 100 allowed for
    // chance changes in the process.
    EXPECT_LT(after.handle, before.handle + 100);
    EXPECT_LT(after.blocks, before.blocks + 100);
}

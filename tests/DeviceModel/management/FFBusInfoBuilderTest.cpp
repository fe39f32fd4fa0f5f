/*
 * Builds the bus information with and without reading the device, and checks the document, the
 * progress, the log and the dirty mark. Many tests step into the middle of a build through its
 * progress event, which runs before the build goes on. From there they build again, replace the
 * document or look at it from another thread. The rule behind them is that a build takes effect as
 * a whole or not at all, and that others see the former document until then.
 */
#include <atomic>

#include "bench/positioner/Document.h"
#include "framework/documents/DTMParameterDocument.h"
#include "framework/foundation/StringUtilities.h"
#include "framework/foundation/Thread.h"
#include "tests/DeviceModel/management/ManagementTest.h"
#include "tests/support/Failure.h"
#include "tests/support/Leaks.h"

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace
{
size_t CountLogEntries(const std::string& log)
{
    size_t count = 0;
    // Every entry contains the mark once. The search goes on one character behind the last hit,
    // and an empty log gives 0.
    for (size_t at = log.find("Level: "); at != log.npos; at = log.find("Level: ", at + 1)) ++count;
    return count;
}

class FFBusInfoBuilder : public CManagementTest
{
protected:
    FFBusInfoBuilder()
    {
        m_positioner.SetNumber({292, 4}, 1);  // one connection is read sooner than twenty
    }

    // What the frame application gets.
    _bstr_t GetParameterDocument() const
    {
        CDTMParameterDocumentImpl document;
        document.Init(nullptr, L"");
        document.SetBusInformation(m_builder);
        return document.GetXML();
    }

    // Runs once, inside the event that tells the frame application of this progress.
    void AtProgress(short percent, std::function<void()> action)
    {
        m_frame.onProgress = [percent, action](short now) mutable
        {
            // The action is taken out before it runs. A build started inside it passes the same
            // percentage again and would otherwise call it without end.
            if (now == percent && action) std::exchange(action, nullptr)();
        };
    }

    // The caller waits without a limit, so a lock that it holds and the body needs would stop the
    // test for good. That makes this a check for locks as well.
    static void RunOnAnotherThread(std::function<void()> body)
    {
        Threading::CThreadHandle thread;
        Threading::BeginThread(thread, std::move(body));
        WaitForSingleObject(thread.GetHandle(), INFINITE);
    }
};

TEST_F(FFBusInfoBuilder, ReportsItsProgress)
{
    // The steps are the same whether the device is read or not.
    for (const bool readFromDevice : {false, true})
    {
        EXPECT_TRUE(m_builder.BuildBusInformation(readFromDevice));
        // The frame gets -100 as the sign to close its display, while the user interfaces get a
        // plain 100.
        EXPECT_THAT(m_frame.TakeProgress(), ElementsAre(1, 10, 20, 30, 50, 60, 80, -100));
        EXPECT_THAT(m_userInterfaces.Take(), ElementsAre("* 700 1", "* 700 10", "* 700 20", "* 700 30",
                                                         "* 700 50", "* 700 60", "* 700 80", "* 700 100"));
    }
    EXPECT_EQ(Text(GetLanguageText(L"BUILD_USER_DEFINED_BUSINFO")), "Collecting the bus information");
}

TEST_F(FFBusInfoBuilder, LogsAFailureOnceAndClosesTheProgress)
{
    m_device.parent.Inject("ServiceError FmsRead 334");
    EXPECT_FALSE(m_builder.BuildBusInformation(true));

    // The failure comes after step 50, so 60 and 80 are missing, but the closing -100 is still
    // sent. The user interfaces stop at 50 and never hear of 100.
    EXPECT_THAT(m_frame.TakeProgress(), ElementsAre(1, 10, 20, 30, 50, -100));
    EXPECT_EQ(m_userInterfaces.Take().back(), "* 700 50");
    const std::string log = CProcessLog::Get().Take();
    EXPECT_EQ(CountLogEntries(log), 1u);
    EXPECT_THAT(log, HasSubstr("CFFBusInfoBuilder::BuildBusInformation"));
    EXPECT_EQ(GetValues(L"//T1"), "480000");
}

TEST_F(FFBusInfoBuilder, KeepsAnEarlierReadingWhenTheNextOneBreaksOff)
{
    EXPECT_TRUE(m_builder.BuildBusInformation(true));
    // Clears the mark of the first build, so that IsDirty below speaks for the broken one alone.
    m_builder.ResetDirty();
    const std::string earlier = Text(m_builder.WriteToXML());

    // The device now differs from the document. A reading taken over in part could show up as a
    // changed text.
    m_positioner.SetNumber({334, 1}, 9);  // the slot time
    m_device.parent.Inject("ServiceError FmsRead 341", 1);
    EXPECT_FALSE(m_builder.BuildBusInformation(true));
    EXPECT_FALSE(m_builder.IsDirty());
    EXPECT_EQ(Text(m_builder.WriteToXML()), earlier);

    // The fault was good for one read, so this build gets through and brings the new slot time.
    EXPECT_TRUE(m_builder.BuildBusInformation(true));
    EXPECT_TRUE(m_builder.IsDirty());
    EXPECT_EQ(GetValues(L"//DlmeBasicInfo/SlotTime"), "9");
}

TEST_F(FFBusInfoBuilder, BuildsWhatTheDocumentHasRoomFor)
{
    struct Case
    {
        const wchar_t* content;
        bool isBuilt;
        std::vector<int> progress;
    };
    // The steps follow the parts that the document contains. Without a list nothing begins, an
    // empty list begins and fails, and an entry with just NMIB is built without the steps 10 and
    // 20.
    const Case cases[] = {
        {L"",                                                                false, {}                       },
        {L"<ListOfH1NmaVfds/>",                                              false, {1, -100}                },
        {L"<ListOfH1NmaVfds><H1NmaVfd><NMIB/></H1NmaVfd></ListOfH1NmaVfds>", true,  {1, 30, 50, 60, 80, -100}},
    };
    for (const Case& c : cases)
    {
        SCOPED_TRACE(Text(c.content));
        m_builder.Parse(L"<BusInformation xmlns:fftypes='x-schema:FdtFFDataTypesSchema.xml'>" +
                        _bstr_t(c.content) + L"</BusInformation>");
        EXPECT_EQ(m_builder.BuildBusInformation(true), c.isBuilt);
        EXPECT_EQ(m_frame.TakeProgress(), c.progress);
        // A build that finds no room counts as a failure and leaves one log entry, while a
        // successful one leaves none.
        EXPECT_EQ(CountLogEntries(CProcessLog::Get().Take()), c.isBuilt ? 0u : 1u);
    }
    // Reading was asked for each time, yet no service was sent, since these documents have no
    // place for what would be read.
    EXPECT_THAT(m_device.parent.TakeServices(), IsEmpty());
}

TEST_F(FFBusInfoBuilder, LeavesOtherThreadsTheirDataSetAndTheDocument)
{
    DataSetId seen = NoDataSet;
    std::string before, after;
    // Runs on another thread while the first build stands at 50. It notes the data set selected
    // there and the document before and after a build of its own.
    const auto getParameters = [&]
    {
        seen = m_device.parameters.GetCurrentId();
        before = Text(m_builder.WriteToXML());
        EXPECT_TRUE(m_builder.BuildBusInformation(false));
        after = Text(m_builder.WriteToXML());
    };
    const std::string former = Text(m_builder.WriteToXML());
    AtProgress(50, [&] { RunOnAnotherThread(getParameters); });
    EXPECT_TRUE(m_builder.BuildBusInformation(true));

    EXPECT_EQ(seen, OnlineDataSet);
    // The half-finished build must not be visible: the other thread gets the document as it was
    // before.
    EXPECT_EQ(before, former);
    EXPECT_EQ(after, before);
    // One complete series and no more, so the build on the other thread has reported no progress
    // while the first was under way.
    EXPECT_THAT(m_frame.TakeProgress(), ElementsAre(1, 10, 20, 30, 50, 60, 80, -100));
    EXPECT_EQ(GetValues(L"//MediaTypeSelected"), "73") << "the build has stopped reading";
}

TEST_F(FFBusInfoBuilder, HoldsNoLockWhileItWaitsForTheDevice)
{
    BYTE address = 0;
    m_device.dtm.onStateChanged = [&](DtmState state)
    {
        // Called while the build is connecting. If the builder held its lock during this wait, the
        // other thread could not get the address and both would stand still.
        if (state == DtmState::GoingOnline) RunOnAnotherThread([&] { address = m_builder.GetThisNode(); });
    };
    EXPECT_TRUE(m_builder.BuildBusInformation(true));  // its first read connects
    EXPECT_EQ(address, 32);
    // The handler refers to a local variable, and the device lives longer than this function, so
    // it is taken away in time.
    m_device.dtm.onStateChanged = nullptr;
}

TEST_F(FFBusInfoBuilder, LetsAReadOfTheDeviceTakeOver)
{
    // The inner build runs from start to end inside the outer one and is the one that succeeds.
    // The outer one then finds itself overtaken and returns false.
    AtProgress(10, [&] { EXPECT_TRUE(m_builder.BuildBusInformation(true)); });
    EXPECT_FALSE(m_builder.BuildBusInformation(false));
    EXPECT_EQ(GetValues(L"//FbObjectIndex"), "1200 1300 1400");
    EXPECT_EQ(m_frame.TakeProgress().back(), -100);
    // Being overtaken is no failure, so nothing is logged.
    EXPECT_EQ(CProcessLog::Get().Take(), "");
}

TEST_F(FFBusInfoBuilder, StopsReadingWhenTheDocumentIsReplaced)
{
    m_builder.SetThisNode(40);
    const _bstr_t fromFrame = m_builder.WriteToXML();
    const auto setParameters = [&]
    {
        m_builder.Parse(fromFrame);
        // Throws away the reads made so far. Any that the build makes after the document was
        // replaced would be found below.
        TakeReads();
    };
    AtProgress(50, setParameters);
    EXPECT_FALSE(m_builder.BuildBusInformation(true));

    EXPECT_THAT(TakeReads(), IsEmpty());
    // The document from the frame stays as it came, with nothing of the abandoned build mixed in.
    EXPECT_EQ(Text(m_builder.WriteToXML()), Text(fromFrame));
    EXPECT_EQ(m_frame.TakeProgress().back(), -100);
}

TEST_F(FFBusInfoBuilder, CanBeSavedAtAnyMomentOfABuild)
{
    // Atomic because the saving thread reads it while this one writes it. The plain flag below is
    // read only after that thread has ended.
    std::atomic<bool> isBuilding = true;
    bool isSound = false;
    const auto saveAndLoad = [&]
    {
        CFFBusInfoBuilder loaded;
        // Saves at least once, even if the build is over before the thread gets going.
        do
        {
            loaded.ReadFromXML(m_builder.WriteToXML());
            // Leaves isSound at false. One saved document without the address is enough to fail
            // the test.
            if (loaded.GetNodeId() != 40) return;
        } while (isBuilding);
        isSound = true;
    };
    // Set before the thread starts, so that every document it can see has the 40.
    m_builder.SetNodeId(40);
    Threading::CThreadHandle saver;
    Threading::BeginThread(saver, saveAndLoad);
    EXPECT_TRUE(m_builder.BuildBusInformation(true));
    isBuilding = false;
    WaitForSingleObject(saver.GetHandle(), INFINITE);
    EXPECT_TRUE(isSound);
}

TEST_F(FFBusInfoBuilder, DoesNotGrowWithEveryRequestOfTheFrame)
{
    m_builder.SetDTMCore(nullptr);  // these two keep what they hear
    m_builder.SetUIManager(nullptr);
    // Takes in a document in the form that the frame hands back, so the requests below start from
    // what they would find in use.
    m_builder.Parse(GetParameterDocument());
    const auto getParameters = [&]
    {
        ASSERT_TRUE(m_builder.BuildBusInformation(false));
        m_builder.GetClonedNode();
    };
    EXPECT_FALSE(Leaks(getParameters));
}

TEST_F(FFBusInfoBuilder, KeepsAddressAndTagInTheProject)
{
    EXPECT_EQ(m_builder.GetNodeId(), 32);
    EXPECT_EQ(m_builder.GetThisNode(), 32);
    m_builder.SetNodeId(40);
    m_builder.SetThisNode(41);
    // Contains the characters that XML reserves, so the tag survives only if it is escaped on
    // writing and restored on reading.
    m_builder.SetPdTag(L"<FV & 'one' \"two\">");

    // The second round sends the document through the frame first, which must lose none of the
    // three values.
    for (const bool throughFrame : {false, true})
    {
        SCOPED_TRACE(throughFrame);
        if (throughFrame) m_builder.Parse(GetParameterDocument());
        EXPECT_TRUE(m_builder.BuildBusInformation(false));
        const _bstr_t saved = m_builder.WriteToXML();

        // Overwrites everything with the document of a new builder, so the values checked below
        // can come from the saved text alone.
        m_builder.Parse(CFFBusInfoBuilder().WriteToXML());
        m_builder.ReadFromXML(saved);
        EXPECT_EQ(GetAttributes(L"/BusInformation//fftypes:PdTag"),
                  "fftypes:PdTag@fdt:tag=<FV & 'one' \"two\">");
        EXPECT_EQ(m_builder.GetNodeId(), 40);
        EXPECT_EQ(m_builder.GetThisNode(), 41);
    }
}

TEST_F(FFBusInfoBuilder, FindsThePrefixesWhereverTheFrameDeclaresThem)
{
    const _bstr_t fdt = L" xmlns:fdt='x-schema:FDTDataTypesSchema.xml'";
    const _bstr_t ff = L" xmlns:fftypes='x-schema:FdtFFDataTypesSchema.xml'";
    // Parses a document whose prefixes are declared at the root, at the list or not at all, then
    // builds, saves and loads it.
    const auto parse = [&](const _bstr_t& atRoot, const _bstr_t& atList)
    {
        m_builder.Parse(L"<FDT xmlns='x-schema:DTMParameterSchema.xml'" + atRoot +
                        L"><BusInformation><ListOfH1NmaVfds" + atList +
                        L" fftypes:listCount='1'><H1NmaVfd fftypes:nodeId='40'><SMIB><FbSchedule><Version/>"
                        L"<ListOfFbStartEntries/></FbSchedule></SMIB></H1NmaVfd></ListOfH1NmaVfds></"
                        L"BusInformation></FDT>");
        EXPECT_TRUE(m_builder.BuildBusInformation(false));
        m_builder.ReadFromXML(m_builder.WriteToXML());
        EXPECT_EQ(m_builder.GetNodeId(), 40);
        // The entry is created by the build, as the list arrives empty. Its fdt:index has to be
        // there even when the frame has declared no fdt, as in the second and third call.
        EXPECT_EQ(GetAttributes(L"//FbStartEntry[0]/FbObjectIndex"), "FbObjectIndex@fdt:index=");
    };
    parse(fdt + ff, L"");
    parse(L"", ff);
    parse(ff, L"");
}

TEST_F(FFBusInfoBuilder, ReplacesPrefixesThatTheFrameHasChosen)
{
    // Gives its own document other prefixes and loads it, as if a frame had renamed them.
    m_builder.ReadFromXML(Bench::ToBstr(Bench::UseOtherPrefixes(Text(m_builder.WriteToXML()))));
    m_builder.SetNodeId(40);
    m_builder.SetPdTag(L"FV-101");
    EXPECT_TRUE(m_builder.BuildBusInformation(false));

    m_builder.ReadFromXML(m_builder.WriteToXML());
    EXPECT_EQ(m_builder.GetNodeId(), 40);
    // The new tag is found under the usual prefixes after a save, although the loaded document
    // used others.
    EXPECT_EQ(GetAttributes(L"//fftypes:PdTag"), "fftypes:PdTag@fdt:tag=FV-101");
}

TEST_F(FFBusInfoBuilder, SavesATagThatXmlCannotHold)
{
    Bench::Octets tag = {'F', 0x01, '<', 0x1B, 'V'};
    // The octets between the text and the last one become zero. The text ends at the first of
    // them, so the 0x02 at the end must not appear.
    tag.resize(32);
    tag.back() = 0x02;
    m_builder.SetPdTag(L"FV\x07\xFFFF");
    EXPECT_EQ(GetValues(L"//fftypes:PdTag"), "FV??");

    m_cache.ReadRawObject(259);  // connects, while the parent can still name the device
    m_positioner.Set({270}, tag);
    m_positioner.Set({271}, tag);
    EXPECT_TRUE(m_builder.BuildBusInformation(true));
    m_builder.ReadFromXML(m_builder.WriteToXML());
    // In the tag from the device 0x01 and 0x1B are replaced one by one, which gives "F?<?V". The
    // bracket is legal once escaped and stays.
    EXPECT_EQ(GetValues(L"//AddressAssignment"), "F?<?V F?<?V 1");
}

TEST_F(FFBusInfoBuilder, IsDirtyWhenTheFrameChangesAValue)
{
    struct Case
    {
        const char* name;
        std::function<void()> change;
        bool isDirty;
    };
    const _bstr_t saved = m_builder.WriteToXML();
    const _bstr_t same = GetParameterDocument();
    // The same document with one attribute changed, so this difference alone decides between the
    // two cases.
    const _bstr_t other = CStringUtilities::Replace(same, L"thisNode=\"32\"", L"thisNode=\"33\"");
    // clang-format off
    const Case cases[] = {
        {"same node id",       [&] { m_builder.SetNodeId(32); },              false},
        {"other node id",      [&] { m_builder.SetNodeId(33); },              true },
        {"same ThisNode",      [&] { m_builder.SetThisNode(32); },            false},
        {"other ThisNode",     [&] { m_builder.SetThisNode(33); },            true },
        {"same document",      [&] { m_builder.Parse(same); },                false},
        {"other document",     [&] { m_builder.Parse(other); },               true },
        {"no bus information", [&] { m_builder.Parse(L"<FDT/>"); },           true },
        {"a load",             [&] { m_builder.ReadFromXML(other); },         false},
        {"the tag",            [&] { m_builder.SetPdTag(L"Unknown"); },       false},
        {"a build",            [&] { m_builder.BuildBusInformation(false); }, false},
    };
    // clang-format on
    EXPECT_TRUE(m_builder.IsDirty());
    // Setting a value that is already there leaves the builder clean, and so does a build that
    // changes nothing. A load is clean even with other values, since it then agrees with what is
    // stored.
    for (const Case& c : cases)
    {
        // Loading clears the mark, so no case sees the change of the one before.
        m_builder.ReadFromXML(saved);
        c.change();
        EXPECT_EQ(m_builder.IsDirty(), c.isDirty) << c.name;
    }
}

TEST_F(FFBusInfoBuilder, RefusesWhatIsNoAddressOrNoDocument)
{
    // The setter takes 300 without complaint. The getter returns a single octet, at most 255, and
    // is the one that throws.
    m_builder.SetNodeId(300);
    EXPECT_THAT([&] { m_builder.GetNodeId(); },
                testing::ThrowsMessage<std::runtime_error>("Value is out of range"));

    const CBaseException failure = GetFailure([&] { m_builder.ReadFromXML(L"<BusInformation"); });
    EXPECT_EQ(failure.GetErrorCode(), ErrorInvalidXml);
    EXPECT_THAT(Text(failure.GetLocation()), testing::StartsWith("CBusInformation::ReadFromXML"));
    // A text that is not well formed costs the former document: the builder is then empty and
    // dirty, so a caller that needs the old content has to keep it.
    EXPECT_TRUE(m_builder.IsDirty());
    EXPECT_EQ(Text(m_builder.WriteToXML()), "");
}

TEST_F(FFBusInfoBuilder, DoesWithoutATemplate)
{
    // A missing template does not make the constructor throw. It logs what to do and which file
    // was sought, and the later calls fail one by one.
    CFFBusInfoBuilder broken(L".\\XML\\Missing.xml");
    EXPECT_THAT(CProcessLog::Get().Take(),
                testing::AllOf(HasSubstr("Install the DTM again"), HasSubstr("Missing.xml")));
    SetUpBuilder(broken);
    EXPECT_FALSE(broken.BuildBusInformation(false));
    // Without a document there is nothing to compare, so the builder is not even equal to itself.
    EXPECT_FALSE(broken.IsEqual(broken));
    EXPECT_EQ(GetFailure([&] { broken.GetClonedNode(); }).GetErrorCode(), ErrorInvalidXml);
    // The codes differ by call: cloning reports invalid XML, setting an address an invalid
    // argument.
    EXPECT_EQ(GetFailure([&] { broken.SetNodeId(32); }).GetErrorCode(), ErrorInvalidArgument);

    m_builder.ReadFromXML(broken.WriteToXML());  // the project that it has saved, in a sound installation
    EXPECT_EQ(m_builder.GetThisNode(), 32);
}

TEST_F(FFBusInfoBuilder, GivesACloneADocumentOfItsOwn)
{
    m_builder.SetNodeId(40);
    EXPECT_TRUE(m_builder.BuildBusInformation(false));
    // The original is made clean so that the mark of the clone can be told from it. A clone counts
    // as dirty although its content is equal.
    m_builder.ResetDirty();
    const std::unique_ptr<CBusInformation> clone = m_builder.Clone();
    EXPECT_TRUE(clone->IsEqual(m_builder));
    EXPECT_TRUE(clone->IsDirty());

    // Clone returns the base type, while the address belongs to the derived one. The cast of a
    // reference throws if the clone is of another type.
    dynamic_cast<CFFBusInfoBuilder&>(*clone).SetNodeId(41);
    EXPECT_FALSE(clone->IsEqual(m_builder));
    // A clone that shared the document would have changed this to 41.
    EXPECT_EQ(m_builder.GetNodeId(), 40);
}
}  // namespace

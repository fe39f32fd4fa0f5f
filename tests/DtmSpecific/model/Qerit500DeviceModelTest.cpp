/*
 * Tests the device model against a simulated positioner: how it decides that the connected device
 * is the expected one, and how it starts and ends. The identity tests change numbers in the
 * positioner or inject faults into its parent, run the check and then look at the refusal text and
 * at the reads that reached the parent. The later tests start whole models in surroundings of
 * their own, with callbacks or capabilities altered, to see what a disturbed start leaves behind.
 * What is taken from the parent or a log is gone afterwards, so each look covers only the steps
 * since the last one.
 */
#include <gmock/gmock.h>

#include "DeviceModel/commands/FFIdentificationService.h"
#include "DeviceModel/parameters/PrimitiveParameter.h"
#include "DtmSpecific/blocks/ParameterInitializer.h"
#include "DtmSpecific/ids/ParameterIds.h"
#include "tests/support/Failure.h"
#include "tests/support/PositionerModel.h"
#include "tests/support/ProcessLog.h"

namespace
{
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

// These numbers serve both as keys to the positioner's values and as the indexes seen in the
// "FmsRead" lines.
constexpr unsigned DeviceRevision = 1012;
constexpr unsigned DescriptionRevision = 1013;
constexpr unsigned SoftwareRevision = 1042;

// Drops all services but the reads, such as the connect, and keeps their order. Taking also
// empties the parent's list, which is why a test can count the reads of each round in a loop.
std::vector<std::string> TakeReads(Bench::CParent& parent)
{
    std::vector<std::string> services = parent.TakeServices();
    std::erase_if(services, [](auto& service) { return !service.starts_with("FmsRead"); });
    return services;
}

class Identity : public testing::Test, public CPositionerModel
{
protected:
    // Empty when the device is accepted.
    std::string Check()
    {
        // The error text is fetched only after a refusal. A refusal without a text would look like
        // an acceptance here, so the tests for refusals ask for a part of the text.
        IIdentificationService& service = device.GetIdentificationService();
        return service.IsExpectedDeviceTypeConnected() ? "" : Text(service.GetIdentificationErrorText());
    }
};

TEST_F(Identity, IsCheckedWithFiveReads)
{
    EXPECT_EQ(Check(), "");
    EXPECT_THAT(TakeReads(parent),
                ElementsAre("FmsRead 1010", "FmsRead 1011", "FmsRead 1012", "FmsRead 1013", "FmsRead 1042"));
    EXPECT_THAT(notification.TakeErrors(), IsEmpty());
}

TEST_F(Identity, NeedsSoftwareOfRevisionTwoPointOne)
{
    // The third byte from the right is the major revision and the second the minor one: 0x0001FF00
    // is 1.255. The lowest byte does not count, so 0x000200FF is still 2.0 and refused. Major goes
    // before minor: 3.0 passes although its minor number is below 1. The largest value passes too
    // and must not be taken for a negative number.
    const std::pair<DWORD, const char*> cases[] = {
        {0x00020100, nullptr          },
        {0x000200FF, "revision 2.0."  },
        {0x0001FF00, "revision 1.255."},
        {0x00030000, nullptr          },
        {0xFFFFFFFF, nullptr          },
    };
    for (const auto& [revision, refusal] : cases)
    {
        SCOPED_TRACE(revision);
        positioner.SetNumber({SoftwareRevision}, revision);
        if (refusal)
            EXPECT_THAT(Check(), HasSubstr(refusal));
        else
            EXPECT_EQ(Check(), "");
    }
}

TEST_F(Identity, OfOtherRevisionsIsRefusedBeforeTheSoftwareIsRead)
{
    for (const unsigned index : {DeviceRevision, DescriptionRevision})
    {
        SCOPED_TRACE(index);
        // The expected number comes from the positioner itself and is put back at the end of the
        // round, so that only one index differs at a time. Four reads are 1010 to 1013: a wrong
        // device revision does not keep the description revision from being read, but 1042 is no
        // longer asked for.
        const double expected = positioner.GetNumber({index});
        positioner.SetNumber({index}, expected + 1);
        EXPECT_THAT(Check(), HasSubstr("This is not the expected device."));
        EXPECT_EQ(TakeReads(parent).size(), 4u);
        positioner.SetNumber({index}, expected);
    }
}

TEST_F(Identity, TellsWhyItIsNotKnown)
{
    // A fault names what goes wrong and, but for the refused connect, the one read it hits.
    // Without a connection the user gets another reason than for a read that fails, comes back too
    // short or breaks off.
    const std::pair<const char*, const char*> cases[] = {
        {"Refuse Connect",                  "There is no connection to the device."},
        {"ServiceError FmsRead 1042",       "could not be read"                    },
        {"ShortAnswer=3 FmsRead 1042",      "could not be read"                    },
        {"CommunicationError FmsRead 1042", "could not be read"                    },
    };
    for (const auto& [fault, reason] : cases)
    {
        SCOPED_TRACE(fault);
        parent.Inject(fault);
        EXPECT_THAT(Check(), HasSubstr(reason));
        parent.ClearFaults();
        EXPECT_EQ(Check(), "") << "what it reads here does not count for the next case";
    }
}

TEST_F(Identity, IsNotTakenFromWhatIsStored)
{
    ASSERT_EQ(Check(), "");
    // The first check has left an accepted revision in the online data set while the device now
    // holds 1.0. A check that fell back on the stored value would accept the device in both steps
    // below.
    positioner.SetNumber({SoftwareRevision}, 0x00010000);
    CPrimitiveParameter& stored = *online.GetPrimitiveParameter(Ids::RB::SOFTWARE_REV);

    stored.SetVisible(false);  // the read ends without a request
    EXPECT_THAT(Check(), HasSubstr("could not be read"));
    stored.SetVisible(true);

    // With the offline data set selected the check still has to ask the device, and what it reads
    // must not end up in the user's offline values.
    const CScopedDataSet scope(parameters, OfflineDataSet);
    const CDataSetImages before(offline);
    EXPECT_THAT(Check(), HasSubstr("revision 1.0."));
    EXPECT_TRUE(CDataSetImages(offline).image.IsEqual(before.image));
}

TEST_F(Identity, IsNotTakenFromWhatIsTyped)
{
    // Both directions are needed: a device with 1.0 stays refused although 3.0 is typed over it,
    // and one with 2.1 stays accepted although 0 is typed.
    for (const bool isOld : {true, false})
    {
        SCOPED_TRACE(isOld);
        positioner.SetNumber({SoftwareRevision}, isOld ? 0x00010000 : 0x00020100);
        const std::string verdict = Check();
        ASSERT_EQ(verdict.empty(), !isOld);

        // The next read brings nothing new, and so replaces nothing.
        online.GetPrimitiveParameter(Ids::RB::SOFTWARE_REV)
            ->GetValueWrapper()
            ->SetUInt32(isOld ? 0x00030000 : 0);
        EXPECT_EQ(Check(), verdict);
    }
}

TEST_F(Identity, IsReadAlsoWhileAnotherReadOfItWaits)
{
    ASSERT_EQ(Check(), "");
    positioner.SetNumber({SoftwareRevision}, 0x00010000);
    // A read of the revision is now due but not carried out. The check has to make its own all the
    // same, or it would judge by the accepted revision stored by the first check.
    ASSERT_TRUE(communication.GetCommunicationOptimizer().IsReadNeeded(Ids::RB::SOFTWARE_REV));
    EXPECT_THAT(Check(), HasSubstr("revision 1.0."));
}

TEST(Qerit500DeviceModel, StartsWithTheImageOfItsTablesInBothDataSets)
{
    // The initializer, run alone on an empty memory, gives the reference for both the ids and the
    // bytes.
    CVirtualMemory tables(nullptr, nullptr, L"Tables", false);
    CParameterInitializerCustom(&tables, nullptr, nullptr).Initialize();

    const CPositionerModel model;
    for (const CVirtualMemory* const dataSet : {&model.offline, &model.online})
    {
        EXPECT_EQ(dataSet->GetParameterIds(), tables.GetParameterIds());
        EXPECT_TRUE(dataSet->GetImage(MainImage)->IsEqual(*tables.GetImage(MainImage)));
    }
}

TEST(Qerit500DeviceModel, DoesNotStartWithoutTheStoredLayout)
{
    // Cuts the main image of one data set to a single byte before the base class sets up the
    // parameters, which then no longer fit. The flag must be set before the start, as the callback
    // reads it while the start runs.
    struct CShiftedModel : CQerit500DeviceModel
    {
        void Callback_InitializeParameters(IVirtualMemory& store, ICommonServices* commonServices) override
        {
            if (store.IsOnline() == isOnline) store.GetImage(MainImage)->Assign(std::vector<BYTE>(1));
            CQerit500DeviceModel::Callback_InitializeParameters(store, commonServices);
        }
        bool isOnline;
    };
    CModelSurroundings surroundings;
    for (const bool isOnline : {true, false})
    {
        CShiftedModel model;
        model.isOnline = isOnline;
        const CBaseException failure = GetFailure([&] { surroundings.Start(model); });
        EXPECT_THAT(Text(failure.GetDescription()), HasSubstr("not all parameters"));
        EXPECT_EQ(failure.GetErrorCode(), ErrorNotSpecified);
    }
}

TEST(Qerit500DeviceModel, WarnsOfAResourceBlockAtAnotherIndexAndLooksThere)
{
    CModelSurroundings surroundings;
    surroundings.ChangeCapabilities("Block_Index      = 1000", "Block_Index = 900");

    CRecordingServices log;
    CModelWithLog model(log);
    surroundings.Start(model);
    // The reads follow the block: 900 + 10 gives 910, as 1000 + 10 gives 1010 elsewhere. The check
    // ends after this first read.
    EXPECT_THAT(log.TakeWarnings(), ElementsAre(HasSubstr("index 900")));
    EXPECT_FALSE(model.GetIdentificationService().IsExpectedDeviceTypeConnected());
    EXPECT_THAT(TakeReads(surroundings.parent), ElementsAre("FmsRead 910"));
}

TEST(Qerit500DeviceModel, StartsAlsoWhenItsIdentityCheckCannotBeMade)
{
    struct CFailingAtTheWarning : CRecordingServices
    {
        // Throws at the warning that the moved block causes, and so breaks off the making of the
        // identity check. The start has to succeed nevertheless, with a service that accepts no
        // device and sends nothing.
        void Log(long severity, const _bstr_t&, const _bstr_t&) override
        {
            if (severity == SeverityWarning) throw std::bad_alloc();
        }
    } log;
    CModelSurroundings surroundings;
    surroundings.ChangeCapabilities("Block_Index      = 1000", "Block_Index = 900");

    CModelWithLog model(log);
    EXPECT_FALSE(surroundings.Start(model).GetIdentificationService().IsExpectedDeviceTypeConnected());
    EXPECT_THAT(surroundings.parent.TakeServices(), IsEmpty());
}

TEST(Qerit500DeviceModel, KeepsItsLoggerToTheEndAlsoAfterHalfAStart)
{
    // Logs from its destructor through a reference taken at construction, so the logger has to
    // outlive the service.
    struct CLastWords : CFFIdentificationService
    {
        CLastWords(CFFH1AccessSynchron& access, ICommonServices& services)
            : CFFIdentificationService(access, 0, services), logger(*services.GetLogger())
        {
        }
        ~CLastWords() override { logger.LogInfo(L"Last words", {}); }
        IDeviceModelLogger& logger;
    };
    // Puts the service above in place and then fails, so that the model is destroyed with only a
    // part of its start done.
    struct CHalfModel : CQerit500DeviceModel
    {
        std::unique_ptr<IIdentificationService> Callback_CreateIdentificationService() override
        {
            return std::make_unique<CLastWords>(GetFFH1Access(), GetCommonServices());
        }
        void Callback_InitializeServices() override { throw std::bad_alloc(); }
    };
    CProcessLog& log = CProcessLog::Get(LOG_LEVEL_INFO);
    CModelSurroundings surroundings;
    auto model = std::make_unique<CHalfModel>();
    EXPECT_TRUE(GetFailure([&] { surroundings.Start(*model); }).HasError());

    // Throws away the output of the start, so that the text below holds only what the destruction
    // logs.
    log.Take();
    model = nullptr;
    const std::string end = log.Take();
    // This line has to be asserted first: find gives the largest number for a missing text, so
    // without the logger's last line the second comparison below would pass. A missing text on the
    // left side fails by itself.
    ASSERT_THAT(end, HasSubstr("Device Model Logger terminated."));
    EXPECT_LT(end.find("Shutting down Device Model ..."), end.find("Last words"));
    EXPECT_LT(end.find("Last words"), end.find("Device Model Logger terminated."));
}
}  // namespace

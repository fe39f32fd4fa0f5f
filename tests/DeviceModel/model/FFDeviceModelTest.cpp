/*
 * Starts a positioner's device model in surroundings that record what it logs, reports and writes,
 * and checks what the start leaves behind: the order of its steps, the data sets, and the error
 * trail when a step fails. Tests that need another kind of model derive a local one from
 * CTestModel and start it on the fixture's log. Taking recorded errors also empties the record, so
 * a second start in one test is judged by its own entries alone.
 */
#include <gmock/gmock.h>

#include "DeviceModel/commands/FFIdentificationService.h"
#include "DeviceModel/management/FFMIBCache.h"
#include "DeviceModel/parameters/PrimitiveParameter.h"
#include "DtmSpecific/ids/ParameterIds.h"
#include "tests/support/Failure.h"
#include "tests/support/PositionerModel.h"

namespace
{
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

// Keeps all that is logged, also what is no error.
struct CWholeLog : CRecordingServices
{
    // Info messages are copied into steps, and each message, info or not, still goes on to the
    // base class, so TakeErrors and TakeWarnings keep working next to steps.
    void Log(long severity, const _bstr_t& message, const _bstr_t& details) override
    {
        if (severity == SeverityInfo) steps.push_back(Text(message));
        CRecordingServices::Log(severity, message, details);
    }
    std::vector<std::string> steps;
};

// The positioner's tables with the generic identity check.
struct CTestModel : CModelWithLog
{
    using CModelWithLog::CModelWithLog;
    // The qualified call goes straight to CFFDeviceModel and so skips the class in between,
    // whatever that one would return.
    std::unique_ptr<IIdentificationService> Callback_CreateIdentificationService() override
    {
        return CFFDeviceModel::Callback_CreateIdentificationService();
    }
};

class FFDeviceModel : public testing::Test, public CModelSurroundings
{
protected:
    // Starts a new model of the given type on the fixture's log and returns what it failed with as
    // a CBaseException. The model is gone when the caller reads the result, so what remains to
    // examine is the exception, the log and the notifications.
    template <class Model>
    CBaseException GetFailureOfStart()
    {
        Model model(m_log);
        return GetFailure([&] { Start(model); });
    }

    // The log must stand before the model: members are built in order, the model is given the log,
    // and it is destroyed first.
    CWholeLog m_log;
    CTestModel m_model{m_log};
};

TEST_F(FFDeviceModel, StartsInItsOrderWithoutTheDevice)
{
    Start(m_model);
    // ElementsAre asks for exactly these entries in this order, so a new info message during the
    // start has to be added here.
    EXPECT_THAT(m_log.steps,
                ElementsAre("Initializing Device Model!", "Diagnosis Parameters are up and running!",
                            "Configuration Parameters are up and running!",
                            "Communication is up and running!", "Identification Service is up and running!",
                            "FDT Services are up and running!", "Method Layer is up and ready!",
                            "UI Service is up and running!", "Device Model is up and running!"));
    EXPECT_THAT(m_log.TakeErrors(), IsEmpty());
    EXPECT_THAT(m_log.TakeWarnings(), IsEmpty());
    EXPECT_THAT(notification.TakeErrors(), IsEmpty());
    EXPECT_THAT(parent.TakeServices(), IsEmpty());

    EXPECT_TRUE(m_model.GetAuditService().IsServiceStarted());
    EXPECT_EQ(m_model.GetMethodEnvironment().GetUIService(), &m_model.GetUIService());
    EXPECT_EQ(m_log.GetNameLookup()->GetIDForName(L"SOFTWARE_REV"), Ids::RB::SOFTWARE_REV);
    EXPECT_TRUE(m_model.GetIdentificationService().IsExpectedDeviceTypeConnected());
}

TEST_F(FFDeviceModel, HasThreeDataSetsOfWhichTheOnlineOneIsCurrent)
{
    const CParameters& parameters = Start(m_model).GetParameters();
    EXPECT_EQ(parameters.GetCurrentId(), OnlineDataSet);
    EXPECT_EQ(parameters.Get(ManagementDataSet), m_model.GetMIBCache().GetStore());

    struct Case
    {
        DataSetId id;
        const char* name;
        bool isOnline;
        // The 7 is the parameter id passed to Notify below; the online set reports with "Control"
        // in front, the offline set with nothing there.
        const char* notification;
    };
    const Case cases[] = {
        {OfflineDataSet, "OfflineParameters", false, " 100 7"       },
        {OnlineDataSet,  "OnlineParameters",  true,  "Control 100 7"},
    };
    for (const Case& c : cases)
    {
        SCOPED_TRACE(c.name);
        IVirtualMemory& dataSet = *parameters.Get(c.id);
        EXPECT_EQ(Text(dataSet.GetName()), c.name);
        EXPECT_EQ(dataSet.IsOnline(), c.isOnline);
        EXPECT_TRUE(dataSet.GetPrimitiveParameter(Ids::AOTB::ACTUATOR_SIZE)->IsLocked())
            << "relations have run";
        EXPECT_NE(dataSet.GetImage(CurrentImage), dataSet.GetImage(MainImage))
            << "edits go to a working copy";
        EXPECT_THAT(dataSet.GetModifiedParameterIds(), IsEmpty());

        // Drops what was recorded up to here, so that the check sees the one notification below.
        userInterfaces.Take();
        dataSet.Notify(UINotifyValueChanged, 7);
        EXPECT_THAT(userInterfaces.Take(), ElementsAre(c.notification));
    }
}

TEST_F(FFDeviceModel, DoesNotStartWithHalfACapabilitiesFile)
{
    const std::pair<const char*, const char*> cases[] = {
        {"[SM VFD 1]", "No [SM VFD 1]"},
        {"[SM VFD 2]", "No [SM VFD 2]"},
        {" Block",     "No block"     },
    };
    for (const auto& [lacking, reason] : cases)
    {
        SCOPED_TRACE(reason);
        ChangeCapabilities(lacking, "[Unknown]");
        const CBaseException failure = GetFailureOfStart<CTestModel>();
        EXPECT_EQ(Text(failure.GetAdditionalText()), reason);
        EXPECT_EQ(failure.GetErrorCode(), ErrorNotSpecified);
        EXPECT_THAT(Text(failure.GetDescription()), HasSubstr("capabilities file"));
    }
}

TEST_F(FFDeviceModel, TakesTheLastBlockWhereThereIsNoResourceBlock)
{
    // The block stays in the file under another heading, so blocks exist but none is a resource
    // block; the search then falls back to the last one, with index 1500.
    ChangeCapabilities("Resource Block]", "Function Block 4]");
    EXPECT_EQ(Start(m_model).FindResourceBlock().GetBlockIndex(), 1500);
}

TEST_F(FFDeviceModel, TellsWhatItCouldNotCreate)
{
    struct CWithoutMethods : CTestModel
    {
        using CTestModel::CTestModel;
        void Callback_InitializeMethods() override { throw std::runtime_error("no methods"); }
    };
    // The location names both the outer and the inner method, and a plain std::runtime_error comes
    // out as a CBaseException.
    EXPECT_THAT(Text(GetFailureOfStart<CWithoutMethods>().GetLocation()),
                AllOf(HasSubstr("CDeviceModelBase::Initialize"), HasSubstr("::CreateOperations")));
    // One failure leaves two entries, first that of the step and then that of the whole start; the
    // user gets a pair as well.
    EXPECT_THAT(m_log.TakeErrors(), ElementsAre(HasSubstr("Could not create operations"),
                                                HasSubstr("Could not create Device Model")));
    EXPECT_THAT(notification.TakeErrors(), ElementsAre(HasSubstr("procedures"), HasSubstr("not be started")));

    struct CWithoutExport : CTestModel
    {
        using CTestModel::CTestModel;
        std::unique_ptr<CExportServiceBase> Callback_CreateExportService() override
        {
            throw std::bad_alloc();
        }
    };
    EXPECT_TRUE(GetFailureOfStart<CWithoutExport>().HasError());
    EXPECT_THAT(m_log.TakeErrors(), ElementsAre(HasSubstr("Could not create Export Service"),
                                                HasSubstr("Could not create Device Model")));
    EXPECT_THAT(notification.TakeErrors(), ElementsAre(HasSubstr("export"), HasSubstr("not be started")));
}

TEST_F(FFDeviceModel, WithoutAnIdentificationServiceTakesEveryDeviceForAWrongOne)
{
    struct CBlind : CTestModel
    {
        using CTestModel::CTestModel;
        // An empty pointer does not stop the start. The model still hands out a reference, and
        // what stands behind it answers no and has its own error text.
        std::unique_ptr<IIdentificationService> Callback_CreateIdentificationService() override { return {}; }
    } model(m_log);
    IIdentificationService& identification = Start(model).GetIdentificationService();
    EXPECT_FALSE(identification.IsExpectedDeviceTypeConnected());
    EXPECT_EQ(Text(identification.GetIdentificationErrorText()), "The device could not be identified.");

    bool cancelled;
    // Something must be queued, or the absence of writes would prove nothing.
    model.GetDownloadService().AddParameter(Ids::AOTB::STRATEGY);
    EXPECT_FALSE(model.GetDownloadService().PerformDownloadToDevice(cancelled));
    EXPECT_THAT(positioner.TakeWrites(), IsEmpty());
    EXPECT_THAT(
        notification.TakeErrors(),
        ElementsAre(
            "Nothing was transferred between project and device. The device could not be identified."));
}

TEST_F(FFDeviceModel, HasNoMenusWhenItsLayoutsStandInAFile)
{
    EXPECT_EQ(Start(m_model, LayoutSource::File).GetMenuBuilder(), nullptr);
    EXPECT_EQ(notification.TakeErrors().size(), 1u) << "the positioner has no such file";
}
}  // namespace

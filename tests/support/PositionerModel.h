#pragma once

#include "DeviceModel/capabilities/CffExtractor.h"
#include "DeviceModel/methods/MethodEnvironment.h"
#include "DeviceModel/methods/Operations.h"
#include "DeviceModel/services/AuditService.h"
#include "DeviceModel/services/DownloadService.h"
#include "DeviceModel/services/UploadService.h"
#include "DeviceModel/ui/UIService.h"
#include "DtmSpecific/model/Qerit500DeviceModel.h"
#include "framework/foundation/ProcessObjects.h"
#include "tests/support/FakeContainer.h"
#include "tests/support/H1Connection.h"
#include "tests/support/PositionerClock.h"
#include "tests/support/RecordingNotification.h"
#include "tests/support/RecordingPublisher.h"
#include "tests/support/RecordingServices.h"
#include "tests/support/RecordingSink.h"
#include "tests/support/ScriptedUser.h"
#include "tests/support/TemporaryDirectory.h"

// The product's device model with a log that the test can read.
class CModelWithLog : public CQerit500DeviceModel
{
public:
    explicit CModelWithLog(CRecordingServices& services) : m_services(services) {}
    ICommonServices& GetCommonServices() override { return m_services; }

private:
    CRecordingServices& m_services;
};

// What a device model has around it in place of a DTM: recording fakes and the simulated positioner.
class CModelSurroundings : public CH1Connection
{
public:
    static constexpr wchar_t UserInterface[] = L"Control";  // it hears of the online data set

    CModelSurroundings()
    {
        GetLanguageSupport().SetLanguageFromFile(L"NLS\\Language.xml", L"1033", false);
        EXPECT_TRUE(capabilities.Extract(L".\\XML\\Qerit500.cff"));
    }

    // As the DTM does it.
    CFFDeviceModel& Start(CFFDeviceModel& model, LayoutSource layouts = LayoutSource::Menus)
    {
        model.InitializeFFDeviceModel(interfaces, layouts, ManagementDataSet, L"", UserInterface,
                                      capabilities);
        model.GetParameters().Get(OnlineDataSet)->GetBufferAdministration()->BeginWorkingCopy();
        access.SetTimeouts(30000, 30000, 30000);
        return model;
    }

    // Reads the capabilities file anew, with each such text in it replaced.
    void ChangeCapabilities(const std::string& from, const std::string& to)
    {
        std::ifstream file("XML/Qerit500.cff", std::ios::binary);
        std::string text{std::istreambuf_iterator<char>(file), {}};
        for (size_t at; (at = text.find(from)) != text.npos;) text.replace(at, from.size(), to);
        ASSERT_TRUE(capabilities.Extract(CTemporaryDirectory().Write(L"Changed.cff", text)));
    }

    Bench::CPositioner& positioner = parent.GetPositioner();
    CCffExtractor capabilities;
    CRecordingNotification notification;
    CRecordingSink userInterfaces;
    CScriptedUser user{userInterfaces};
    CRecordingPublisher persistence;
    CFakeContainer container;
    const CFFBaseLibraryInterfaces interfaces{
        &access, {&notification, &user, nullptr, &container, nullptr, &dtm, &persistence}
    };
};

// That model, started, with a user and a clock. All happens on this thread.
//
//     CPositionerModel model;
//     model.clock.At(30s, [&] { model.operations.CancelMethod(); });
//     model.Run(L"AOTB__METHOD__autosetup_method", {User::Press(1), User::Press(1)});
//     EXPECT_THAT(model.positioner.TakeWrites(), ElementsAre(...));
//     EXPECT_TRUE(model.user.HasSeen({L"checkingDeviceMode", ...}));
class CPositionerModel : public CModelSurroundings
{
public:
    CPositionerModel()
    {
        environment.SetClock(clock);
        userInterfaces.Take();
    }

    // Starts it as the control does. The method must take the whole script and report its end once. What else
    // the user interfaces were told is in "notifications".
    void Run(const _bstr_t& method, const User::Script& script = {})
    {
        userInterfaces.Take();
        user.Begin(operations, script);
        operations.StartMethodByName(method, UserInterface);
        notifications = userInterfaces.Take();
        EXPECT_EQ(user.GetUnusedSteps(), 0u) << "the method has ended before the script";
        EXPECT_EQ(std::erase(notifications, "Control " + std::to_string(UINotifyMethodFinished) + " "), 1u);
    }

    CRecordingServices services;
    CPositionerClock clock{positioner};
    std::vector<std::string> notifications;  // of the last run

    CModelWithLog device{services};
    CParameters& parameters = Start(device).GetParameters();
    CVirtualMemory& offline = dynamic_cast<CVirtualMemory&>(*parameters.Get(OfflineDataSet));
    CVirtualMemory& online = dynamic_cast<CVirtualMemory&>(*parameters.Get(OnlineDataSet));
    CFFCommunicationService& communication = device.GetCommunicationService();
    IAuditService& audit = device.GetAuditService();
    IUploadService& upload = device.GetUploadService();
    IDownloadService& download = device.GetDownloadService();
    IUIService& uiService = device.GetUIService();
    CMethodEnvironment& environment = device.GetMethodEnvironment();
    IOperations& operations = device.GetOperations();
};

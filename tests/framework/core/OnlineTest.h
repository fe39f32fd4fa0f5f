#pragma once

#include <set>

#include "DeviceModel/model/FFDeviceModel.h"
#include "DeviceModel/parameters/PrimitiveParameter.h"
#include "DeviceModel/services/OnlineConsistencyService.h"
#include "DtmSpecific/ids/ParameterIds.h"
#include "tests/framework/core/CoreTest.h"

// A DTM that has its communication and an open control, and has not been at the device yet.
class COnlineTest : public CCoreTest
{
protected:
    using Type = EditSessionRequestType;
    static constexpr wchar_t Procedure[] = L"DiagBlock__METHOD__clear_stick_slip_count_method";  // asks first

    void SetUp() override
    {
        Create();
        OpenControl();
        Connect();
    }

    void GoOnline()
    {
        EXPECT_TRUE(Request(Type::ConsistencyUpload));
        WaitForWorker();
    }

    bool StartProcedure(const wchar_t* name = Procedure)
    {
        return Ask(frame.GetDtm(), &IMethodInteraction::StartMethod, _bstr_t(OnlineControlProgId),
                   _bstr_t(name));
    }

    // "151 1", of these notifications only.
    std::vector<std::string> TakeUpdatesOf(const std::set<long>& ids)
    {
        std::vector<std::string> result;
        for (const auto& [id, text] : TakeUpdates())
            if (ids.contains(id)) result.push_back(std::to_string(id) + (text.empty() ? "" : " " + text));
        return result;
    }

    // Drops the notifications up to this one. They may be thousands, so each has the whole patience.
    std::string WaitForUpdate(long id)
    {
        while (control->WaitForUpdates(1))
            for (const auto& update : control->TakeUpdates())
                if (update.id == id) return update.text;
        ADD_FAILURE() << id << " does not come";
        return {};
    }

    // The parent ends the connection while the worker waits for something else than the device.
    void LoseIdleConnection()
    {
        parent.Inject("ParentAborts", 1);
        const auto read = [&]
        { core->GetDeviceModel().GetCommunicationService().ReadParameter(Ids::AOTB::STRATEGY); };
        Threading::CThreadHandle reader;
        Threading::BeginThread(reader, read);
        ASSERT_TRUE(WaitForHandleWithMessagePump(reader.GetHandle(), INFINITE));
        ASSERT_EQ(core->GetState(), DtmState::CommunicationSet);
    }

    // Another positioner of the same type takes the address.
    void ExchangeDevice()
    {
        constexpr Bench::Item DeviceId = {270};
        Bench::Octets id = positioner.Get(DeviceId);
        ++id.front();
        positioner.Set(DeviceId, id);
    }

    // Inside the next such call of the DTM, and no later one.
    void Once(const std::string& method, const std::function<void()>& action)
    {
        frame.On(method,
                 [=, this]
                 {
                     frame.Accept(method);
                     action();
                 });
    }

    CPrimitiveParameter& Item(DataSetId dataSet, ParameterID id)
    {
        return *core->GetDeviceModel().GetParameters().Get(dataSet)->GetPrimitiveParameter(id);
    }
    bool IsConsistent() { return core->GetDeviceModel().GetOnlineConsistencyService().IsConsistent(); }
};

#pragma once

#include <gmock/gmock.h>

#include "bench/frame/Documents.h"
#include "bench/positioner/Parent.h"
#include "framework/core/DTMCore.h"
#include "framework/foundation/UINotificationId.h"
#include "tests/support/ComCalls.h"
#include "tests/support/RecordingControl.h"
#include "tests/support/StrictFrame.h"
#include "tests/support/WaitUntil.h"

// A real DTM, linked into the test program, in the bench's frame and below the bench's parent.
class CCoreTest : public testing::Test
{
protected:
    // The COM object, and a way to what is behind it.
    class COpenCore : public CDTMCore
    {
    public:
        CDTMCoreImpl& GetCore() { return m_dtm; }
    };

    // A new object that no frame knows yet. "core" points into it from now on.
    IUnknownPtr MakeDTM()
    {
        COpenCore* const object = new COpenCore;
        const IUnknownPtr own(object->GetOwnUnknown(), false);
        _com_util::CheckError(object->FinalConstruct());
        core = &object->GetCore();
        return IDtmPtr(own);
    }

    void Create() { frame.Create(MakeDTM()); }
    void Connect() { frame.Connect(parent.GetCommunication()); }  // the first request goes online
    void OpenControl()
    {
        control->progId = OnlineControlProgId;
        frame.OpenControl(control, Bench::WriteFunctionCall(3));
    }

    bool Request(EditSessionRequestType type, const _bstr_t& data = {}, long uiMode = UIModeOnline)
    {
        return Ask(frame.GetDtm(), &IParameterAccess::ManageEditSession, uiMode, static_cast<long>(type),
                   data);
    }

    // Runs the body while the worker, done with all that was queued before, stands in a call to the frame:
    // what the body queues waits until it returns. The frame's record gets one refused "OnStartTransaction".
    void WhileWorkerWaits(const std::function<void()>& body)
    {
        bool isDone = false;
        frame.On("OnStartTransaction",
                 [&](const Bench::Call&, Bench::Reply& reply)
                 {
                     reply.accepted = false;
                     frame.Accept("OnStartTransaction");
                     body();
                     isDone = true;
                 });
        WaitUntil([&] { return Request(EditSessionRequestType::AuditEvent); });  // the queue may be full
        WaitUntil([&] { return isDone; });
    }

    // Not while an online apply is queued, which has an audit transaction of its own.
    void WaitForWorker()
    {
        WhileWorkerWaits([] {});
    }

    // Sends a mode, whose own audit transaction would end WaitForWorker too early.
    void SetMode(const std::function<void()>& request)
    {
        const size_t before = frame.GetCalls("OnEndTransaction").size();
        request();
        EXPECT_TRUE(frame.WaitFor("OnEndTransaction", before + 1));
        WaitForWorker();
    }

    // "name from > to" of each change that the frame has been told of.
    std::vector<std::string> ReadAuditTrail() const
    {
        std::vector<std::string> changes;
        for (const Bench::Call& call : frame.GetCalls("OnAuditTrailEvent"))
        {
            const Bench::AuditEvent change = Bench::ReadAuditEvent(call.arguments.at(0));
            changes.push_back(change.name + " " + change.from + " > " + change.to);
        }
        return changes;
    }

    // All that the open control has been sent since the last Take, also what was still on its way.
    std::vector<CRecordingControl::Update> TakeUpdates()
    {
        const CRecordingControl::Update last{UINotifyNothing, "last"};
        core->GetUIManager().NotifyAllControls(last.id, last.text.c_str());
        std::vector<CRecordingControl::Update> updates;
        WaitUntil(
            [&]
            {
                for (const auto& update : control->TakeUpdates()) updates.push_back(update);
                return std::erase(updates, last) != 0;
            });
        return updates;
    }

    Bench::CParent parent;
    Bench::CPositioner& positioner = parent.GetPositioner();
    CRecordingControl::CPointer control;
    CStrictFrame frame;
    CDTMCoreImpl* core = nullptr;
};

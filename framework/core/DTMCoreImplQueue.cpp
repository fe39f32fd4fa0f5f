// The worker thread: how requests reach it, and who handles them.

#include "DeviceModel/model/FFDeviceModel.h"
#include "framework/core/DTMCoreImpl.h"
#include "framework/dtm/BlockingWork.h"
#include "framework/foundation/LanguageSupport.h"

void CDTMCoreImpl::StartWorker()
{
    GetDeviceModel();  // throws: all requests work on it
    m_gate.Pass([&] { m_queue.Start(this, &CDTMCoreImpl::DispatchRequest); });
}

bool CDTMCoreImpl::PushBackRequest(std::unique_ptr<CommandRequest> request)
{
    NoteDevice(*request);
    m_gate.Pass([&] { m_queue.PushBack(request); });
    return !request;
}

bool CDTMCoreImpl::PushFrontRequest(std::unique_ptr<CommandRequest> request)
{
    NoteDevice(*request);
    m_gate.Pass([&] { m_queue.PushFront(request); });
    return !request;
}

bool CDTMCoreImpl::PushForUser(std::unique_ptr<CommandRequest> request)
{
    NoteDevice(*request);
    const auto isOrderedWrite = [](const CommandRequest* each) { return each->IsOrderedWrite(); };
    m_gate.Pass([&] { m_queue.PushBehind(request, isOrderedWrite); });
    return !request;
}

// Whoever orders something means the device whose values he sees, also when its connection has just broken.
void CDTMCoreImpl::NoteDevice(CommandRequest& request) const
{
    request.deviceId = GetAcceptedDeviceId();
}

// By the turn of the request another device may have the address.
bool CDTMCoreImpl::IsForOtherDevice(const CommandRequest& request) const
{
    return request.deviceId.length() && request.deviceId != m_h1Access.GetDeviceId();
}

void CDTMCoreImpl::DispatchRequest(CommandRequest* request)
{
    const CBlockingWork work(*this);
    request->onDropped = nullptr;
    BeginSeries(*request);
    m_h1Access.KeepToOneDevice();  // the identity is checked before a request, not before each of its steps
    switch (request->type)
    {
    case CommandRequestType::EditSession:
        HandleEditSessionRequest(*request);
        if (request->IsOrderedWrite()) HandOverWrites();
        return;
    case CommandRequestType::Print:
        return HandlePrintRequest(*request);
    case CommandRequestType::Method:
        HandleMethodRequest(*request);
        return HandOverWrites();
    case CommandRequestType::AttachCommunication:
        return m_provider.BeginOptimizedAccess();
    case CommandRequestType::DetachCommunication:
        return m_provider.EndOptimizedAccess();
    case CommandRequestType::CloseConnection:
        return CloseConnection();
    case CommandRequestType::Synchronize:
        return HandleSyncRequest(*request);
    }
}

// The last window may have closed meanwhile, and given the data set back without what was written since.
// While one is open that can write, this only counts its lock up and down.
void CDTMCoreImpl::HandOverWrites()
{
    CPersistenceManager& project = GetPersistenceManager();
    if (GetState() == DtmState::Zombie) return;  // the frame can save no more
    if (!project.HasUnsavedChanges()) return;
    if (!project.LockDataSet())
        return SignalError(GetLanguageText(L"LOCKING_DATASET_FAILED_VALUES_NOT_SAVED"));
    project.UnlockDataSet();  // asks for the save
}

// What a read has brought is current for those that were waiting when the series began, up to the next write
// or procedure. So nobody gets an answer that is older than his question.
void CDTMCoreImpl::BeginSeries(const CommandRequest& request)
{
    if (request.isOfSeries && request.kind == EditSessionRequestType::ReadItem) return;
    m_recentReads = {};
    m_queue.Visit([](CommandRequest* each) { each->isOfSeries = true; });
}

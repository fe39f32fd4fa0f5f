#include "DeviceModel/services/UploadService.h"

#include <utility>

#include "DeviceModel/commands/CommunicationService.h"
#include "DeviceModel/commands/ReadList.h"
#include "DeviceModel/parameters/Parameters.h"
#include "DeviceModel/services/AuditService.h"
#include "framework/dtm/Persistence.h"

namespace
{
constexpr TransferTexts Texts{
    .location = "CUploadService::PerformUploadFromDevice",
    .loopLocation = "CUploadService::UploadParameters",
    .progressKey = L"UPLOAD_SERVICE_PROGRESS",
    .errorKey = L"UPLOAD_SERVICE_ERROR_READING_PARAM",
    .error = L"Error during upload",
    .started = L"Upload started.",
    .finished = L"Upload finished.",
    .cancelled = L"Upload aborted. Before image was applied.",
    .failed = L"Error during Upload. Before image was applied.",
};
}

CUploadService::CUploadService(const CUpDownLoadEnvironment& environment)
    : CTransferService(environment, Texts)
{
}

bool CUploadService::AskForUnappliedData()
{
    IVirtualMemory& dataSet = GetOfflineDataSet();
    const CAutoLock lock(*dataSet.GetLock());
    m_beforeQuestion.emplace(dataSet);
    dataSet.GetBufferAdministration()->RevertWorkingCopy();
    return true;
}

CDataSetImages CUploadService::TakeBeforeImage()
{
    const IVirtualMemory& dataSet = GetOfflineDataSet();
    const CAutoLock lock(*dataSet.GetLock());
    const CDataSetImages now(dataSet);
    const std::optional<CDataSetImages> question = std::exchange(m_beforeQuestion, {});
    const bool isUntouched =
        question && now.image.IsEqual(question->image) && now.workingCopy.IsEqual(question->image);
    return isUntouched ? *question : now;
}

void CUploadService::TransferParameters()
{
    CCommunicationService& communication = GetEnvironment().GetCommunicationService();
    CReadList list(communication, GetParameterIds());
    const auto read = [&](ParameterID id) { list.Read(id); };

    std::vector<ParameterID> hidden;
    ForEachParameter(
        [&](ParameterID id)
        {
            if (!communication.CanRead(id)) hidden.push_back(id);
            read(id);
        });
    for (const ParameterID id : hidden)  // a value that came later can have made them visible
        if (!IsCancelled()) TransferParameter(id, read);
    if (!IsCancelled()) GetOfflineDataSet().EvaluateAllRelations();
}

void CUploadService::OnUnfinished(Outcome outcome, const CDataSetImages& before)
{
    before.Restore(GetOfflineDataSet());
    // A save from inside the progress may have taken some of the new values.
    GetEnvironment().GetPersistenceManager().SetChanged();
    if (outcome == Outcome::Cancelled) SignalProgress(100);
    if (outcome == Outcome::Failed) Publish(before);
}

void CUploadService::Publish(const CDataSetImages& before)
{
    GetEnvironment().GetPersistenceManager().SetDirty();
    CTransferService::Publish(before);

    const bool hadEdits = before.workingCopy.Differs(before.image);
    if (hadEdits && !GetOfflineDataSet().GetBufferAdministration()->IsWorkingCopyModified())
        GetEnvironment().GetAuditService().DiscardCachedEvents();  // nobody will apply these edits any more
}

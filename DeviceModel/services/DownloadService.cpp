/*
 * Writes the listed parameters of the offline data set to the device, as the download variant of
 * CTransferService. Edits not yet applied are settled with the user through AskForUnappliedData.
 * TransferParameters then writes one parameter after the other and collects two lists on the way:
 * locked ones, whose values are compared with the device, and related ones, which are read back at
 * the end. A difference found by the comparison is thrown, so the related parameters are not read
 * then.
 */
#include "DeviceModel/services/DownloadService.h"

#include <algorithm>

#include "DeviceModel/commands/CommunicationService.h"
#include "DeviceModel/commands/ReadList.h"
#include "DeviceModel/parameters/Parameters.h"
#include "DeviceModel/parameters/PrimitiveParameter.h"
#include "DeviceModel/services/AuditService.h"
#include "framework/dtm/UserDialog.h"
#include "framework/foundation/BaseException.h"
#include "framework/foundation/DTMNotification.h"
#include "framework/foundation/LanguageSupport.h"
#include "framework/foundation/TextFormatter.h"

namespace
{
constexpr TransferTexts Texts{
    .location = "CDownloadService::PerformDownloadToDevice",
    .loopLocation = "CDownloadService::DownloadParameters",
    .progressKey = L"DOWNLOAD_SERVICE_PROGRESS",
    .errorKey = L"DOWNLOAD_SERVICE_ERROR_WRITING_PARAM",
    .error = L"Error during download",
    .started = L"Download started.",
    .finished = L"Download finished.",
    .cancelled = L"Download aborted.",
    .failed = L"Download finished with error.",
};
}

CDownloadService::CDownloadService(const CUpDownLoadEnvironment& environment)
    : CTransferService(environment, Texts)
{
}

// True means the download may go on: either there were no edits or the user agreed to lose them.
// On refusal the edits and their cached audit events stay untouched.
bool CDownloadService::AskForUnappliedData()
{
    IVirtualMemory& dataSet = GetOfflineDataSet();
    IParameterBufferAdministration& edits = *dataSet.GetBufferAdministration();
    if (!edits.IsWorkingCopyModified()) return true;

    const long answer =
        CUserDialog(GetEnvironment().GetContainerServices())
            .ShowDialog(MessageQuestion, GetLanguageText(L"DOWNLOAD_SERVICE_PROGRESS"),
                        GetLanguageText(L"DOWNLOAD_SERVICE_UNAPPLIED_DATA"), ButtonsOkCancel, DefaultCancel);
    if (answer != AnswerOk) return false;

    // Revert first, so that the relations are evaluated from the restored values and not from the
    // dropped edits.
    edits.RevertWorkingCopy();
    dataSet.EvaluateAllRelations();
    GetEnvironment().GetAuditService().DiscardCachedEvents();  // they told of the edits
    return true;
}

void CDownloadService::TransferParameters()
{
    std::vector<ParameterID> related;
    std::vector<ParameterID> locked;
    ForEachParameter(
        [&](ParameterID id)
        {
            GetEnvironment().GetCommunicationService().WriteParameter(id, false);
            // The cast gives null for anything that is not a primitive parameter. It comes after
            // the write, so a record is written too but takes no part in the checks and the delay
            // below.
            const auto* const parameter =
                dynamic_cast<CPrimitiveParameter*>(GetOfflineDataSet().GetParameterUnchecked(id));
            if (!parameter) return;  // a whole record

            if (parameter->IsLocked() && parameter->IsVisible()) locked.push_back(id);
            // A parameter related to several written ones can get into the list more than once.
            for (const CPrimitiveParameter* const each : parameter->GetRelatedParameters())
                if (each->GetValueState() != ValueEntered) related.push_back(each->GetId());
            // Holds up the next write, or after the last parameter the comparison, for the
            // milliseconds this parameter asks for.
            Sleep(parameter->GetWriteDelay());
        });
    CompareWithDevice(locked);
    ReadRelatedParameters(related);
}

// What changes in the device with the new values is read last: it would replace those still to be written.
void CDownloadService::ReadRelatedParameters(const std::vector<ParameterID>& ids) const
{
    CReadList list(GetEnvironment().GetCommunicationService(), ids, CReadList::WithoutUnits);
    for (const ParameterID id : list.GetReads())
        if (!IsCancelled()) list.Read(id);
}

// A parameter that could not be written is no failure as long as the device has its value already.
void CDownloadService::CompareWithDevice(std::vector<ParameterID> ids) const
{
    const IParameters& parameters = GetEnvironment().GetParameters();
    CCommunicationService& communication = GetEnvironment().GetCommunicationService();
    // Makes the online data set the current one until the method is left, also by the throw. The
    // values read below go there, and GetCurrent gives it for the comparison with the offline set.
    const CScopedDataSet scope(parameters, OnlineDataSet);
    CReadList list(communication, ids, CReadList::WithoutUnits);
    // Say 12 and 15 are listed and the value of 15 makes 12 visible: the first pass comes to 12
    // too early, the second finds it visible.
    for (int pass = 0; pass < 2; ++pass)  // a value can make visible what comes before it
        for (const ParameterID id : ids)
            if (!IsCancelled()) list.Read(id);
    // After a cancel some online values may be old, and comparing them would report differences
    // that the device does not have.
    if (IsCancelled()) return;

    // What the device hides differs only because something else does: the user hears of that.
    std::ranges::stable_partition(ids, [&](ParameterID id) { return communication.CanRead(id); });
    const IVirtualMemory& project = GetOfflineDataSet();
    // Takes the first id in the order of ids, not of the differing ones. With 12, 15, 18 and 12
    // unreadable, the partition gives 15, 18, 12; if 12 and 18 differ, 18 is reported. The
    // unreadable 12 would be named only if no readable one differed.
    const auto different =
        std::ranges::find_first_of(ids, project.GetDifferingParameterIds(*parameters.GetCurrent()));
    if (different == ids.end()) return;

    const _bstr_t label = project.GetPrimitiveParameter(*different)->GetFullLabel();
    const _bstr_t text = FormatText(GetLanguageText(L"DOWNLOAD_SERVICE_LOCKED_PARAM"), {label});
    // One parameter is named even if several differ, and the exception then ends the transfer as
    // failed.
    GetEnvironment().GetDTMBase().SignalError(text);
    throw CBaseException("CDownloadService::CompareWithDevice", text, {});
}

// The images from before the transfer are published after any unfinished outcome except a wrong
// device.
void CDownloadService::OnUnfinished(Outcome outcome, const CDataSetImages& before)
{
    if (outcome != Outcome::WrongDevice) Publish(before);
}

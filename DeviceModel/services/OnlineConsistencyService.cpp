/*
 * Reads device values into the online data set until it is consistent, and reports start, progress
 * and end to the frame application and the user interfaces. A run reads the parameters chosen by
 * the read mode, evaluates the relations and commits the received values that cannot be written. A
 * cancel only sets a flag, which is tested before the start and before each read; the exception
 * thrown then ends the run like any other failure. Each run closes with SignalFinished, which also
 * clears that flag.
 */
#include "DeviceModel/services/OnlineConsistencyService.h"

#include "DeviceModel/commands/BaseLibraryInterfaces.h"
#include "DeviceModel/commands/CommunicationService.h"
#include "DeviceModel/commands/ReadList.h"
#include "DeviceModel/parameters/Parameters.h"
#include "DeviceModel/parameters/PrimitiveParameter.h"
#include "framework/foundation/BaseException.h"
#include "framework/foundation/Conversions.h"
#include "framework/foundation/DTMNotification.h"
#include "framework/foundation/LanguageSupport.h"
#include "framework/foundation/NotificationSink.h"
#include "framework/foundation/UINotificationId.h"

COnlineConsistencyService::COnlineConsistencyService(CCommunicationService& communication,
                                                     const IParameters& parameters,
                                                     const CBaseLibraryInterfaces& interfaces)
    : m_communication(communication), m_parameters(parameters), m_dtmBase(*interfaces.GetDTMBase()),
      m_userInterfaces(*interfaces.GetUIManager())
{
}

bool COnlineConsistencyService::CreateConsistentOnlineDataSet()
{
    bool isDone = false;
    try
    {
        // Inside the try, so that a cancel requested before the run is reported as canceled and
        // not thrown at the caller.
        SignalStart();
        const CScopedDataSet scope(m_parameters, OnlineDataSet);
        IVirtualMemory& dataSet = *m_parameters.Get(OnlineDataSet);
        ReadParameters(m_readMode == 0 ? dataSet.GetParameterIdsWithUpdaters()
                                       : dataSet.GetReadableParameterIds());
        // Taken only now, so it is not held here during the slow reading. It covers evaluation and
        // commit together, and nobody else holding the lock sees the state between them.
        const CAutoLock lock(*m_parameters.GetLock());
        dataSet.EvaluateAllRelations();
        CommitReceivedValues(dataSet);
        isDone = true;
    }
    catch (...)  // a failed read has been logged and shown
    {
        m_communication.GetCommunicationOptimizer().ForgetAll();
    }
    m_isConsistent = isDone;
    // Must come before SignalFinished clears the flag. Success goes first: a cancel that arrives
    // after the last read does not spoil a complete run.
    SignalFinished(isDone ? L"success" : m_isCancelled ? L"canceled" : L"error");
    return isDone;
}

void COnlineConsistencyService::SignalStart()
{
    // Comes first, so that a run cancelled in advance does not announce a start.
    CheckCancelled("COnlineConsistencyService::SignalStart");
    m_dtmBase.SignalProgress({}, 0, true);
    m_userInterfaces.NotifyAllControls(UINotifyConsistencyStarted, L"");
    m_userInterfaces.NotifyAllControls(UINotifyConsistencyProgress, L"0");
}

void COnlineConsistencyService::ReadParameters(const std::vector<ParameterID>& ids)
{
    // What another list is about to read may come too late.
    m_communication.GetCommunicationOptimizer().ForgetAll();
    CReadList list(m_communication, ids);
    list.KeepCountOfLosses();
    // Counts what the list will really read, which need not be as many as the ids passed in.
    const size_t count = list.GetReads().size();
    size_t done = 0;
    for (const ParameterID id : list.GetReads())
    {
        CheckCancelled("COnlineConsistencyService::ReadParameters");
        // While the mode is not known, nobody knows what may be written.
        list.LetRefusalsPass(!m_parameters.GetCurrent()->GetPrimitiveParameter(id)->DecidesOnAccess());
        list.Read(id);

        // Multiplied before dividing, as whole numbers are used: three reads give 33, 66 and 100.
        // The count cannot be 0 inside the loop.
        const size_t percent = ++done * 100 / count;
        m_dtmBase.SignalProgress(GetLanguageText(L"ONLINE_CONSISTENCY_LOADING"), static_cast<short>(percent),
                                 true);
        m_userInterfaces.NotifyAllControls(UINotifyConsistencyProgress, CConversions::uint_to_bstr(percent));
    }
}

// Edits of the user stay as they are: once committed, they would never be written to the device.
void COnlineConsistencyService::CommitReceivedValues(IVirtualMemory& dataSet) const
{
    // A parameter with a write command is left modified, as its value may be an edit of the user.
    // One without can only have changed through the device or a relation, so it is committed.
    for (const ParameterID id : dataSet.GetModifiedParameterIds())
        if (!m_communication.GetCommandSelector().HasWriteCommand(id))
            dataSet.GetPrimitiveParameter(id)->GetValueWrapper()->CommitValue();
}

void COnlineConsistencyService::SignalFinished(const wchar_t* outcome)
{
    m_userInterfaces.NotifyAllControls(UINotifyConsistencyProgress, L"100");
    m_dtmBase.SignalProgress({}, 100, true);
    m_userInterfaces.NotifyAllControls(UINotifyConsistencyFinished, outcome);
    // The same 100 percent again, but with false as the last argument, which was true during the
    // run.
    m_dtmBase.SignalProgress({}, 100, false);
    // Cleared last, so this cancel does not stop the next run as well.
    m_isCancelled = false;
}

// The exception is meant for the catch in CreateConsistentOnlineDataSet, which turns it into a
// false result.
void COnlineConsistencyService::CheckCancelled(const CLocation& here) const
{
    if (m_isCancelled) throw CBaseException(here, L"Online Consistency Aborted", {});
}

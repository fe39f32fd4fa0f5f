#include "DeviceModel/services/TransferService.h"

#include <algorithm>

#include "DeviceModel/commands/FFIdentificationService.h"
#include "DeviceModel/parameters/CommonServices.h"
#include "DeviceModel/parameters/Parameters.h"
#include "DeviceModel/services/AuditService.h"
#include "framework/FF/DTMStatus.h"
#include "framework/dtm/AuditTrailEvent.h"
#include "framework/dtm/Persistence.h"
#include "framework/foundation/DTMNotification.h"
#include "framework/foundation/FdtEnumerations.h"
#include "framework/foundation/Guard.h"
#include "framework/foundation/LanguageSupport.h"
#include "framework/foundation/TextFormatter.h"

CDataSetImages::CDataSetImages(const IVirtualMemory& dataSet)
{
    const CAutoLock lock(*dataSet.GetLock());
    image = *dataSet.GetImage(MainImage);
    workingCopy = *dataSet.GetImage(CurrentImage);
}

void CDataSetImages::Restore(IVirtualMemory& dataSet) const
{
    const CAutoLock lock(*dataSet.GetLock());
    *dataSet.GetImage(CurrentImage) = workingCopy;
    *dataSet.GetImage(MainImage) = image;
    dataSet.EvaluateAllRelations();
}

void CTransferService::RemoveParameter(ParameterID id)
{
    const auto found = std::ranges::find(m_parameterIds, id);
    if (found != m_parameterIds.end()) m_parameterIds.erase(found);
}

bool CTransferService::Perform(bool& cancelled)
{
    IAuditService& audit = m_environment.GetAuditService();
    SignalProgress(0);
    const bool isAudited = audit.StartAuditTransaction();
    if (isAudited) LogAuditEvent(m_texts.started);

    const Outcome outcome = GuardResult(m_texts.location, Outcome::Failed, [this] { return Run(); });
    cancelled = outcome == Outcome::Cancelled;
    if (!cancelled) SignalProgress(100);
    if (outcome == Outcome::WrongDevice) SignalWrongDevice();

    if (isAudited)
    {
        LogAuditEvent(outcome == Outcome::Finished ? m_texts.finished
                      : cancelled                  ? m_texts.cancelled
                                                   : m_texts.failed);
        audit.StopAuditTransaction();
    }
    m_isCancelled = false;
    return outcome == Outcome::Finished;
}

CTransferService::Outcome CTransferService::Run()
{
    const CDataSetImages before = TakeBeforeImage();
    const Outcome outcome = GuardResult(m_texts.location, Outcome::Failed, [&] { return Transfer(before); });
    if (outcome != Outcome::Finished) OnUnfinished(outcome, before);
    return outcome;
}

CTransferService::Outcome CTransferService::Transfer(const CDataSetImages& before)
{
    IIdentificationService* const identification = m_environment.GetIdentificationService();
    if (!identification || !identification->IsExpectedDeviceTypeConnected()) return Outcome::WrongDevice;

    Sleep(20);  // a rest for the device, which has just been identified
    const CScopedDataSet scope(m_environment.GetParameters(), OfflineDataSet);
    OnBeforeTransfer();
    TransferParameters();
    if (m_isCancelled) return Outcome::Cancelled;

    PublishAsLoaded(before);
    return Outcome::Finished;
}

// The status is stored with the values, so it changes before they are published.
void CTransferService::PublishAsLoaded(const CDataSetImages& before)
{
    IDTMStatus& status = m_environment.GetDTMStatus();
    const long state = status.GetDataSetState();
    const bool isModifiedInDevice = status.IsModifiedInDevice();
    try
    {
        status.SetDataSetState(DataSetAllDataLoaded);
        status.SetIsModifiedInDevice(false);
        Publish(before);
    }
    catch (...)
    {
        status.SetDataSetState(state);
        status.SetIsModifiedInDevice(isModifiedInDevice);
        throw;
    }
}

void CTransferService::ForEachParameter(const std::function<void(ParameterID)>& step) const
{
    const size_t count = m_parameterIds.size();
    if (count == 0) SignalProgress(50);
    for (size_t i = 0; i < count && !m_isCancelled; ++i)
    {
        TransferParameter(m_parameterIds[i], step);
        const size_t percent = i * 100 / count;
        if (i == 0 || percent != (i - 1) * 100 / count) SignalProgress(percent);  // a list has hundreds
    }
}

void CTransferService::TransferParameter(ParameterID id, const std::function<void(ParameterID)>& step) const
{
    try
    {
        step(id);
    }
    catch (...)
    {
        const _bstr_t name = m_environment.GetCommonServices().GetNameLookup()->GetNameForID(id);
        m_environment.GetCommonServices().GetLogger()->Log(
            SeverityError, m_texts.error, FormatText(GetLanguageText(m_texts.errorKey), {name, id}));
        RethrowCurrentFailure(m_texts.loopLocation);
    }
}

void CTransferService::Publish(const CDataSetImages& before)
{
    // Values from the device do not mark the data set as modified, so it may have to be forced.
    const bool hasChanged = !CDataSetImages(GetOfflineDataSet()).image.IsEqual(before.image);
    m_environment.GetPersistenceManager().Publish(true, hasChanged);
}

IVirtualMemory& CTransferService::GetOfflineDataSet() const
{
    return *m_environment.GetParameters().Get(OfflineDataSet);
}

void CTransferService::SignalProgress(size_t percent) const
{
    m_environment.GetDTMBase().SignalProgress(GetLanguageText(m_texts.progressKey),
                                              static_cast<short>(percent), percent < 100);
}

void CTransferService::SignalWrongDevice() const
{
    _bstr_t text = GetLanguageText(L"ERROR_CONNECTED_DEVICE");
    if (const IIdentificationService* const identification = m_environment.GetIdentificationService())
        text += L" " + identification->GetIdentificationErrorText();
    m_environment.GetDTMBase().SignalError(text);
}

void CTransferService::LogAuditEvent(const wchar_t* text) const
{
    Guard("CTransferService::LogAuditEvent",
          [&]
          {
              CAuditTrailEvent event;
              event.InitFunctionEvent(text);
              m_environment.GetAuditService().LogAuditEvent(event.GetXML(), false);
          });
}

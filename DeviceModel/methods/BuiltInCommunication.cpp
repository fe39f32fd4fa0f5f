#include "DeviceModel/methods/BuiltInCommunication.h"

#include <algorithm>

#include "DeviceModel/methods/MethodEnvironment.h"
#include "DeviceModel/methods/MethodCopy.h"
#include "DeviceModel/parameters/PrimitiveParameter.h"
#include "framework/dtm/Persistence.h"
#include "framework/foundation/Guard.h"
#include "framework/foundation/TextFormatter.h"

template <class Transfer>
void CBuiltInTransfer::Run(const CLocation& here, Transfer transfer)
{
    m_result = BuiltInResult::CommunicationFailure;
    try
    {
        // The communication works on the current data set, and another thread may have selected its own.
        const CScopedDataSet scope(m_environment.GetParameters(), m_store.GetSource().GetDataSetId());
        transfer();
    }
    catch (...)
    {
        throw CBuiltInAbortException(AbortCode::CommunicationFailure,
                                     CCurrentFailure(here).exception.GetDescription());
    }
    m_result = BuiltInResult::Success;
}

void CBuiltInSendValue::Execute()
{
    Run("CBuiltInSendValue::Execute", [this] { Send(); });
}

void CBuiltInSendValue::Send()
{
    CVirtualMemory& dataSet = m_store.GetSource();
    CCommunicationService& communication = m_environment.GetCommunicationService();
    // A whole record has a command but no value of its own.
    if (!dataSet.GetParameter(m_id)) return communication.WriteParameter(m_id, true);

    CAutoLock lock(*dataSet.GetLock());
    if (!communication.CanWrite(m_id))
        throw CBaseException("CBuiltInSendValue::Send",
                             FormatText(L"Parameter %u is read only or hidden and was not sent", {m_id}), {});

    CValueWrapper& value = *dataSet.GetPrimitiveParameter(m_id)->GetValueWrapper();
    const CValueWrapper::Snapshot before = value.TakeSnapshot();
    try
    {
        value.SetRawBytes(m_store.GetPrimitiveParameter(m_id)->GetRawValue());
        dataSet.SetModified();
        dataSet.NotifyValueChanged(m_id);
        lock.Unlock();
        communication.WriteParameter(m_id, true);
    }
    catch (...)
    {
        const CAutoLock restoring(*dataSet.GetLock());
        value.Restore(before);
        dataSet.GetPrimitiveParameter(m_id)->SetValueValid(false);  // the device may have it
        dataSet.NotifyValueChanged(m_id);
        const bool isInProject = !dataSet.WasModified();  // saved meanwhile
        if (isInProject) m_environment.GetBaseLibraryInterfaces().GetPersistenceManager()->SetChanged();
        throw;
    }
    m_store.MarkAsExchanged(m_id);
}

void CBuiltInSendAllValues::Execute()
{
    const auto send = [this]
    {
        for (const ParameterID id : m_store.GetChangedParameterIds())
            CBuiltInSendValue(m_store, m_environment, id).Execute();
    };
    Run("CBuiltInSendAllValues::Execute", send);
}

void CBuiltInReadValue::Execute()
{
    Run("CBuiltInReadValue::Execute", [this] { Read(); });
}

void CBuiltInReadValue::Read()
{
    const CVirtualMemory& dataSet = m_store.GetSource();
    CCommunicationService& communication = m_environment.GetCommunicationService();
    if (dataSet.HasParameter(m_id) && !communication.CanRead(m_id))
        throw CBaseException("CBuiltInReadValue::Read",
                             FormatText(L"Parameter %u cannot be read from the device", {m_id}), {});
    communication.ReadParameter(m_id);
    RenewRelations();

    const CFFCommand* const command = communication.GetCommandAssembler().GetCommand(
        communication.GetReadCommandIdentifier(m_id), CommandAccess::Read);
    if (!command) throw CBaseException("CBuiltInReadValue::Read", ErrorReadFailed);

    std::vector<ParameterID> ids;
    for (const CTransactionItem& item : command->GetItems())
        if (item.kind == CTransactionItem::Parameter) ids.push_back(item.parameterId);
    if (std::ranges::find(ids, m_id) == ids.end()) ids.push_back(m_id);  // an element comes within its array
    for (const ParameterID id : ids)
        if (dataSet.HasParameter(id) && m_store.HasParameter(id)) m_store.TakeValue(id);
}

// A read of the same octets runs none in the data set, where they decide what the method may send next.
void CBuiltInReadValue::RenewRelations()
{
    CVirtualMemory& dataSet = m_store.GetSource();
    const CAutoLock lock(*dataSet.GetLock());
    auto* const parameter = dynamic_cast<CPrimitiveParameter*>(dataSet.GetParameterUnchecked(m_id));
    if (const long result = parameter ? parameter->RunUpdatersAfterRead() : 0)
        dataSet.Notify(CPrimitiveParameter::GetNotificationCode(result), m_id);
}

void CBuiltInSaveValues::Execute()
{
    const auto save = [this]
    {
        CVirtualMemory& dataSet = m_store.GetSource();
        const CAutoLock lock(*dataSet.GetLock());
        for (const ParameterID id : m_store.GetChangedParameterIds())
        {
            dataSet.GetPrimitiveParameter(id)->GetValueWrapper()->SetRawBytes(
                m_store.GetPrimitiveParameter(id)->GetRawValue());
            m_store.MarkAsExchanged(id);
        }
        return BuiltInResult::Success;
    };
    m_result = GuardResult("CBuiltInSaveValues::Execute", BuiltInResult::Refused, save);
}

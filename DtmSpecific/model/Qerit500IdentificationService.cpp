/*
 * Decides whether the connected device is one that this model can work with. Four steps run in a
 * fixed order, and the first to answer false ends the check: connect, compare the identity in the
 * base class, read the software revision, compare it with the oldest accepted one. The revision
 * passes from the third step to the fourth through the online data set. An exception on the way
 * becomes an error text, a log entry and the answer false.
 */
#include "DtmSpecific/model/Qerit500IdentificationService.h"

#include "DeviceModel/commands/AutoFFH1AccessRelease.h"
#include "DeviceModel/commands/CommunicationService.h"
#include "DeviceModel/model/DeviceModel.h"
#include "DeviceModel/parameters/PrimitiveParameter.h"
#include "DtmSpecific/blocks/DeviceIdentity.h"
#include "DtmSpecific/ids/ParameterIds.h"
#include "framework/FF/FailureText.h"
#include "framework/foundation/Guard.h"
#include "framework/foundation/LanguageSupport.h"
#include "framework/foundation/TextFormatter.h"

namespace
{
constexpr DWORD AccessTimeout = 10000;  // milliseconds

// Names the online data set outright, so that marking, reading and comparing all meet the same
// parameter.
CPrimitiveParameter& GetSoftwareRevision(const IParameters& parameters)
{
    return *parameters.Get(OnlineDataSet)->GetPrimitiveParameter(Ids::RB::SOFTWARE_REV);
}
}  // namespace

CQerit500IdentificationService::CQerit500IdentificationService(IDeviceModel& model,
                                                               CFFH1AccessSynchron& h1Access,
                                                               WORD resourceBlockIndex,
                                                               ICommonServices& commonServices)
    : CFFIdentificationService(h1Access, resourceBlockIndex, commonServices),
      m_parameters(model.GetParameters()), m_communication(model.GetCommunicationService())
{
}

bool CQerit500IdentificationService::IsExpectedDeviceTypeConnected()
{
    try
    {
        return EnsureDeviceConnection() && CFFIdentificationService::IsExpectedDeviceTypeConnected() &&
               ReadIdentificationData() && CompareDeviceIdentificationInformation();
    }
    catch (...)
    {
        const CLocation here("CQerit500IdentificationService::IsExpectedDeviceTypeConnected");
        SetIdentificationErrorText(
            AddReason(GetLanguageText(L"CANNOT_CONNECT_TO_DEVICE"), CCurrentFailure(here).exception));
        LogCurrentFailure(here);
        return false;
    }
}

bool CQerit500IdentificationService::EnsureDeviceConnection()
{
    CFFH1AccessSynchron& access = GetFFH1Access();
    // Must live until Connect has returned, because its end gives the access back.
    const CAutoFFH1AccessRelease ownership(access, AccessTimeout);
    if (!ownership.HasAccess()) return false;

    if (!access.IsConnected()) access.Connect();
    return true;
}

bool CQerit500IdentificationService::ReadIdentificationData()
{
    const CLocation here("CQerit500IdentificationService::ReadIdentificationData");
    try
    {
        // A read can end quietly without asking the device. The revision of a stored project must not count
        // then.
        CPrimitiveParameter& revision = GetSoftwareRevision(m_parameters);
        {
            // The inner block ends this lock before the read starts, so the data set is not held
            // during the communication.
            const CAutoLock lock(*m_parameters.GetLock());
            revision.SetValueValid(false);
        }
        const CScopedDataSet scope(m_parameters, OnlineDataSet);  // also during a transfer
        m_communication.ReadUnreported(Ids::RB::SOFTWARE_REV);

        const CAutoLock lock(*m_parameters.GetLock());
        // The flag was cleared above, so it is valid again only if a value has come in since.
        // Otherwise the quiet end is treated like a read that throws.
        if (!revision.IsValueValid()) throw CBaseException(here, ErrorReadFailed);
        return true;
    }
    catch (...)
    {
        const CCurrentFailure failure(here);
        SetIdentificationErrorText(
            AddReason(GetLanguageText(L"ERROR_READING_SOFTWARE_REVISION"), failure.exception));
        LogCurrentFailure(here);
        return false;
    }
}

bool CQerit500IdentificationService::CompareDeviceIdentificationInformation()
{
    const CAutoLock lock(*m_parameters.GetLock());
    CValueWrapper& value = *GetSoftwareRevision(m_parameters).GetValueWrapper();
    value.RevertValue();  // an open edit outlasts a read that brings nothing new
    const DWORD revision = value.GetUInt32();
    if (revision >= OldestSoftware) return true;

    // The high word is shown first, then bits 8 to 15: 0x00010900 gives 1 and 9. The lowest byte
    // is not shown, though it counts in the comparison above.
    SetIdentificationErrorText(FormatText(GetLanguageText(L"SOFTWARE_REVISION_LOWER_THAN_21"),
                                          {revision >> 16, revision >> 8 & 0xFF}));
    return false;
}

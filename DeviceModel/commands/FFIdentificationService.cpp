#include "DeviceModel/commands/FFIdentificationService.h"

#include "DeviceModel/commands/AutoFFH1AccessRelease.h"
#include "DeviceModel/parameters/CommonServices.h"
#include "framework/FF/FailureText.h"
#include "framework/foundation/Conversions.h"
#include "framework/foundation/Guard.h"
#include "framework/foundation/LanguageSupport.h"
#include "framework/foundation/TextFormatter.h"

namespace
{
// What tells the identity, by its place in the resource block, and the text for the user where it is refused.
constexpr struct
{
    WORD offset;
    unsigned octets;
    const wchar_t* errorKey;
} IdentityObjects[] = {
    {10, 4, L"FF_IDENTITY_MANUFACTURER_ERROR"  },
    {11, 2, L"FF_IDENTITY_DEVICETYPE_ERROR"    },
    {12, 1, L"FF_IDENTITY_DEVICEREVISION_ERROR"},
    {13, 1, L"FF_IDENTITY_DDREVISION_ERROR"    },
};
}  // namespace

CFFIdentificationService::CFFIdentificationService(CFFH1AccessSynchron& h1Access, WORD resourceBlockIndex,
                                                   ICommonServices& commonServices)
    : m_h1Access(h1Access), m_commonServices(commonServices), m_resourceBlockIndex(resourceBlockIndex),
      m_errorText(GetLanguageText(L"ERROR_IDENTIFICATION"))
{
}

bool CFFIdentificationService::IsExpectedDeviceTypeConnected()
{
    const CLocation here("CFFIdentificationService::IsExpectedDeviceTypeConnected");
    m_errorText = GetLanguageText(L"ERROR_IDENTIFICATION");
    try
    {
        _bstr_t values[std::size(IdentityObjects)];
        for (size_t i = 0; i < std::size(values); ++i)
        {
            _bstr_t reason;
            const auto& object = IdentityObjects[i];
            if (!ReadFFH1ResourceBlock(m_resourceBlockIndex + object.offset, values[i], reason))
            {
                m_errorText = GetLanguageText(object.errorKey);
                return false;
            }
            if (values[i].length() < 2 * object.octets)  // would look like another device
                throw CBaseException(here, ErrorUnexpectedResponse, values[i]);
        }
        return CompareIdentity({CConversions::to_ulong(values[0], 16), CConversions::to_ushort(values[1], 16),
                                CConversions::to_byte(values[2], 16), CConversions::to_byte(values[3], 16)});
    }
    catch (...)
    {
        const bool isFound = m_h1Access.GetPhysicalDeviceTag().length();
        m_errorText = AddReason(
            GetLanguageText(isFound ? L"CANNOT_CONNECT_TO_WRONG_DEVICE" : L"CANNOT_CONNECT_TO_DEVICE"),
            CCurrentFailure(here).exception);
        LogCurrentFailure(here);
        return false;
    }
}

bool CFFIdentificationService::ReadFFH1ResourceBlock(WORD objectIndex, _bstr_t& octets, _bstr_t& errorText)
{
    const CLocation here("CFFIdentificationService::ReadFFH1ResourceBlock");
    const auto read = [&]
    {
        CFmsServiceError error;
        return m_h1Access.FMSRead(m_vfdTag, objectIndex, octets, error);
    };
    if (Convert(here, [&] { return CAutoFFH1AccessRelease(m_h1Access).Communicate(here, read); }))
        return true;
    errorText = L"Error while performing FMSRead in CFFIdentificationService::ReadFFH1ResourceBlock().";
    return false;
}

bool CFFIdentificationService::CompareIdentity(const FFDeviceIdentity& found)
{
    const FFDeviceIdentity& expected = m_expected;
    if (found == expected) return true;

    m_errorText = FormatText(GetLanguageText(L"ERROR_MISMATCH_COMMAND_1"),
                             {expected.manufacturerId, expected.deviceType, expected.deviceRevision,
                              expected.ddRevision, found.manufacturerId, found.deviceType,
                              found.deviceRevision, found.ddRevision});
    m_commonServices.GetLogger()->Log(
        SeverityError,
        FormatText(L"Device identity check failed.\nExpected Manufacturer Id=%X, DevType=%X, DD Revision=%X, "
                   L"Device Revision=%X.\n\t\t\t Actual Manufacturer Id=%X, Device Type=%X, DD Revision=%X, "
                   L"Device Revision=%X.",
                   {expected.manufacturerId, expected.deviceType, expected.ddRevision,
                    expected.deviceRevision, found.manufacturerId, found.deviceType, found.ddRevision,
                    found.deviceRevision}),
        {});
    return false;
}

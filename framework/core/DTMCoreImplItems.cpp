#include "framework/core/DTMCoreImpl.h"

#include "DeviceModel/model/DocumentationService.h"
#include "DeviceModel/model/FFDeviceModel.h"
#include "DeviceModel/parameters/PrimitiveParameter.h"
#include "DeviceModel/services/OnlineConsistencyService.h"
#include "framework/foundation/Conversions.h"
#include "framework/foundation/LanguageSupport.h"
#include "framework/foundation/Path.h"
#include "framework/foundation/StringUtilities.h"
#include "framework/foundation/WordTable.h"
#include "framework/foundation/XMLLoader.h"
#include "framework/foundation/XMLUtilities.h"

namespace
{
// The settings that the user interfaces ask for.
constexpr CWord<DWORD DTMSettings::*> Cycles[] = {
    {&DTMSettings::cyclicParameterReading, L"CyclicTimeInterval"                            },
    {&DTMSettings::identificationCycle,    L"CyclicTimeIntervalForIdentification"           },
    {&DTMSettings::nodeAddressCycle,       L"CyclicTimeIntervalForIdentificationNodeAddress"},
    {&DTMSettings::deviceStatusCycle,      L"CyclicTimeIntervalForDeviceStatusIcon"         },
    {&DTMSettings::deviceConditionCycle,   L"CyclicTimeIntervalForDeviceConditionIcon"      },
};

constexpr CWord<bool DTMSettings::*> Switches[] = {
    {&DTMSettings::useDeviceAddressAsNodeAddress, L"IsUseDeviceAddressAsNodeAddress"},
    {&DTMSettings::showBlockExecution,            L"IsShowingBlockExecution"        },
};

_bstr_t GetVersion(const _bstr_t& information)
{
    return CXMLUtilities::GetAttributeValue(LoadFdtXml(information, false),
                                            L"/FDT/DtmInfo/fdt:VersionInformation", L"version", false);
}

_bstr_t GetNodeAddress(CFFDeviceModel& model)
{
    const IVirtualMemory& online = *model.GetParameters().Get(OnlineDataSet);
    const CAutoLock lock(*online.GetLock());
    return CConversions::byte_to_bstr(
        online.GetPrimitiveParameter(model.GetNodeAddressParameterId())->GetValueWrapper()->GetUInt8());
}

long ToNumber(const _variant_t& value)
{
    return CConversions::to_long(_bstr_t(value), 10);
}

bool ShowHelp(const _bstr_t& directory, long context)
{
    const _bstr_t file = CombinePath(directory, GetLanguageText(L"DTM_ONLINE_HELP"));
    return ShowHtmlHelpContext(file, context) || ShowHtmlHelpContext(file, 0);
}
}  // namespace

void CDTMCoreImpl::Callback_GetItem(const _bstr_t& name, _variant_t& value)
{
    value.Clear();
    if (const auto cycle = FindValue(Cycles, ToView(name)))
        value = m_settings.**cycle;
    else if (const auto setting = FindValue(Switches, ToView(name)))
        value = m_settings.**setting;
    else if (const auto text = GetTextItem(ToView(name)))
        value = *text;
}

std::optional<_bstr_t> CDTMCoreImpl::GetTextItem(std::wstring_view name)
{
    if (name == L"CompanyLogoPath") return m_branding.GetCompanyLogoPath();
    if (name == L"CompanyHomePageURL") return m_branding.GetCompanyHomePageURL();
    if (name == L"DeviceImagePath") return m_branding.GetDevicePicturePath(m_deviceTypeName);
    if (name == L"ABOUT_VIEW_URL") return m_branding.GetAboutFilePath();
    if (name == L"DeviceCategory") return GetLanguageText(L"ID_CATEGORY_OF_DEVICE");
    if (name == L"Manufacturer") return GetDeviceType().GetVerInfo_Vendor();
    if (name == L"DTMVersion") return GetVersion(m_information);
    if (name == L"BusInfo") return m_busInformation.WriteBusInformation();
    if (name == L"DTMNodeAddress") return GetNodeAddress(GetDeviceModel());
    if (name == L"PDTagParamId") return CConversions::ulong_to_bstr(GetDeviceModel().GetPDTagParameterId());
    if (name == L"NodeAddressParamId")
        return CConversions::ulong_to_bstr(GetDeviceModel().GetNodeAddressParameterId());
    if (name == L"AcceptedDeviceId") return GetAcceptedDeviceId();
    if (name == L"IsConsistencyUploadNeeded" && m_deviceModel)
        return CConversions::bool_to_bstr(!m_deviceModel->GetOnlineConsistencyService().IsConsistent());
    if (name == L"IsIdentityCheckNeeded")
    {
        // A device that was refused or given up gets another chance with each user interface that opens.
        m_connectionLosses.Forget();
        AllowIdentityCheck();
        return CConversions::bool_to_bstr(m_identity != IdentityState::Accepted);
    }
    return std::nullopt;
}

bool CDTMCoreImpl::Callback_SetItem(const _bstr_t& name, const _variant_t& value)
{
    const std::wstring_view item = ToView(name);
    if (item == L"ShowHelp")
    {
        if (!IsPrivateDialogEnabled() || ShowHelp(m_moduleDirectory, ToNumber(value))) return true;
        SignalError(GetLanguageText(L"ERROR_NO_HELP_FILE"));
        return false;
    }

    if (item == L"MaxNumberOfWorkerQueueItems")
        m_maxQueuedRequests = ToNumber(value);
    else if (item == L"PrintRequest")
        GetDeviceModel().GetDocumentationService().RequestPrinting(ToNumber(value));
    else if (item == L"ShowDeviceLevelUI")
        m_showsDeviceLevel = true;
    else if (item == L"ShowBlockLevelUI")
        m_showsDeviceLevel = false;
    else
        throw CBaseException("CDTMCoreImpl::Callback_SetItem", ErrorItemNotFound);
    return true;
}

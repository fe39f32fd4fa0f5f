/*
 * Covers the life of the DTM core, its log and language, and the device types it offers.
 * Initialize finds the module directory first, since the paths of the settings, the log and the
 * language file are built on it, then loads settings and branding before it hands over to the
 * base. The information document taken from the branding later answers both which device types
 * exist and whether a given one is supported. Logger and language are shared by the process, so
 * the code here allows for other DTM objects having set them already.
 */
#include "framework/core/DTMCoreImpl.h"

#include "DeviceModel/capabilities/ShellHelper.h"
#include "DeviceModel/model/FFDeviceModel.h"
#include "DtmSpecific/menus/BlockLevelMenuBuilder.h"
#include "Product.h"
#include "framework/core/BlockScheduleReader.h"
#include "framework/core/OpenEdits.h"
#include "framework/documents/DTMInformationDocument.h"
#include "framework/foundation/Conversions.h"
#include "framework/foundation/Guard.h"
#include "framework/foundation/LanguageSupport.h"
#include "framework/foundation/Logger.h"
#include "framework/foundation/OSVersionInfo.h"
#include "framework/foundation/Path.h"
#include "framework/foundation/ProcessObjects.h"
#include "framework/foundation/StringUtilities.h"
#include "framework/foundation/UINotificationId.h"
#include "framework/foundation/XMLDocumentWriter.h"
#include "framework/foundation/XMLSelection.h"

namespace
{
// Beside the library.
constexpr wchar_t SettingsFile[] = L".\\XML\\DTMSettings.xml";
constexpr wchar_t BrandingFile[] = L".\\XML\\DTMInfo.xml";
constexpr wchar_t LanguageFile[] = L".\\NLS\\Language.xml";

// Below the user's application data.
constexpr wchar_t LogFolder[] = MAKER_FOLDER L"\\DTMs\\FF\\Qerit_FF_DTM\\DTMlogging";

// From Windows 6 on a user may not write beside the library: the log folder replaces the name's first one.
_bstr_t PrepareLogPath(const _bstr_t& moduleDirectory, const _bstr_t& fileName)
{
    if (COSVersionInfo().version.dwMajorVersion < 6) return CombinePath(moduleDirectory, fileName);

    const _bstr_t folder = CombinePath(CShellHelper::GetAppDataFolder(), LogFolder);
    CShellHelper::CreateDirectoryTree(folder);
    const std::wstring_view name = ToView(fileName);
    // Without a backslash, find returns npos, and npos + 1 wraps to 0, so the whole name is kept.
    // "Logs\Trace.txt" becomes "Trace.txt", and "Trace.txt" stays as it is.
    return CombinePath(folder, ToBstr(name.substr(name.find(L'\\') + 1)));
}

// The languages that will do, the best first: the one asked for, the same without its region, English.
std::vector<_bstr_t> MatchLanguage(const _bstr_t& lcid)
{
    // The primary language is the low ten bits of the identifier. For "2055" (0x0807, Swiss
    // German) that is 7, so the list is "2055", "7", "9".
    const long primary = PRIMARYLANGID(CConversions::to_long(lcid, 10));
    return {lcid, CConversions::long_to_bstr(primary), CConversions::long_to_bstr(LANG_ENGLISH)};
}
}  // namespace

// ---- Life ----

CDTMCoreImpl::CDTMCoreImpl() : m_toldLanguage(GetLanguageSupport().GetLanguage()) {}

CDTMCoreImpl::~CDTMCoreImpl()
{
    // The worker uses the device model, so it has to stop before the model goes. The guard keeps
    // an exception inside the destructor and lets the deletion still take place.
    Guard("CDTMCoreImpl::~CDTMCoreImpl", [&] { StopWorker(); });
    DeleteDeviceModel();
}

bool CDTMCoreImpl::Initialize(HMODULE module, IDtm* self)
{
    const CLocation here("CDTMCoreImpl::Initialize");
    const auto start = [&]
    {
        m_moduleDirectory = GetModuleDirectory(module);
        const _bstr_t settingsPath = CombinePath(m_moduleDirectory, SettingsFile);
        // The logger's settings are read on their own first, because the log has to be configured
        // before the remaining settings are parsed.
        ReadLoggerSettings(settingsPath, m_settings);
        Callback_ConfigureLogging();  // ahead of the base: a damaged file below is to be in the log

        ReadSettings(settingsPath, m_settings);
        const auto setAddress = [&] { m_busInformation.SetNodeId(NewNodeAddress); };
        // Has its own guard so that a bad template does not end the whole initialization, as an
        // exception reaching the outer guard would.
        Guard(here, setAddress, L"The template of the bus information is missing or damaged");
        m_branding.Initialize(BrandingFile);
        if (const IXMLDOMNodePtr information = m_branding.GetDTMInformation())
            m_information = GetXml(information);
        return CDTMBase::Initialize(module, self);
    };
    // An exception from any step above makes the result false.
    return GuardResult(here, false, start);
}

CFFDeviceModel& CDTMCoreImpl::GetDeviceModel() const
{
    if (!m_deviceModel) throw CBaseException("CDTMCoreImpl::GetDeviceModel", ErrorNotInitialized);
    return *m_deviceModel;
}

void CDTMCoreImpl::DeleteDeviceModel()
{
    // The bus information gives up its pointers first, and the model goes last, after the helpers
    // that exist beside it. Calling this again, or before there is a model, does no harm.
    m_busInformation.SetDeviceModel(nullptr, nullptr);
    m_scheduleReader = nullptr;
    m_blockLevelMenus = nullptr;
    m_openEdits = nullptr;
    m_deviceModel = nullptr;
}

// ---- Log and language, which all DTM objects of the process share ----

void CDTMCoreImpl::Callback_ConfigureLogging()
{
    // Error level serves as the sign that a configuration exists. The first DTM object in the
    // process thus decides the log file for those that follow.
    if (GetLogger().IsLogged(LOG_LEVEL_ERROR)) return;  // it keeps its first configuration

    const auto configure = [&]
    {
        CXMLDocumentWriter configuration;
        configuration.AddElement(L"Configuration");
        configuration.SetAttribute(L"outFile", PrepareLogPath(m_moduleDirectory, m_settings.logFileName));
        configuration.SetAttribute(L"truncate", m_settings.truncateLog);
        configuration.SetAttribute(L"logLevel", m_settings.logLevel);
        GetLogger().Configure(configuration.GetXml());
    };
    Guard("CDTMCoreImpl::Callback_ConfigureLogging", configure);
}

void CDTMCoreImpl::Callback_SetLanguage(const _bstr_t& lcid)
{
    const _bstr_t path = CombinePath(m_moduleDirectory, LanguageFile);
    const auto choose = [&]
    { return GetLanguageSupport().ChooseLanguageFromFile(path, MatchLanguage(lcid)); };
    Convert("CDTMCoreImpl::Callback_SetLanguage", choose);

    // Another DTM may have changed it before.
    const _bstr_t language = GetLanguageSupport().GetLanguage();
    // Compares with the language this object last announced, not with the one before this call. If
    // another DTM has already switched from 7 to 9, m_toldLanguage is still 7 here and the views
    // are told; a second call finds 9 and returns.
    if (ToView(std::exchange(m_toldLanguage, language)) == ToView(language)) return;

    GetUIManager().NotifyAllControls(UINotifyDTMInfo, L"<DTMInfo languageChanged='1'/>");
    SignalFunctionChanged();
}

// ---- The device types ----

void CDTMCoreImpl::Callback_GetInformation(CDTMInformationDocument& document)
{
    document.LoadTemplate(m_information);
    CDeviceType type;
    // The document has no count to ask for: GetDeviceType returns false past the last type.
    for (int index = 0; document.GetDeviceType(index, type); index++)
    {
        const _bstr_t icon = m_branding.GetDeviceIconPath(type.GetVerInfo_Name());
        // A type without an icon in the branding keeps what the template gives it.
        if (icon.length()) type.AddDeviceIcon(GraphicStateNone, icon);
    }
}

bool CDTMCoreImpl::Callback_IsDeviceTypeSupported(CDeviceType& deviceType)
{
    // Loads the same template as Callback_GetInformation, so the types accepted are those offered
    // to the frame. Only the name is compared.
    CDTMInformationDocumentImpl document;
    document.LoadTemplate(m_information);
    CDeviceType type;
    for (int index = 0; document.GetDeviceType(index, type); index++)
        if (ToView(type.GetVerInfo_Name()) == ToView(deviceType.GetVerInfo_Name())) return true;
    return false;
}

_bstr_t CDTMCoreImpl::Callback_GetDeviceIdentificationInformation(CDeviceType& deviceType,
                                                                  const _bstr_t& protocolId)
{
    const IXMLDOMNodePtr identification =
        m_branding.GetDeviceIdentInformation(deviceType.GetVerInfo_Name(), protocolId);
    // The branding may have nothing for this type and protocol; the caller then gets an empty
    // string and no exception.
    return identification ? GetXml(identification) : _bstr_t();
}

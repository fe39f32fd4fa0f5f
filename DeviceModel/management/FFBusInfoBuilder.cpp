#include "DeviceModel/management/FFBusInfoBuilder.h"

#include <optional>

#include "DeviceModel/capabilities/DirectoryHelper.h"
#include "DeviceModel/management/FFBusInfoWriter.h"
#include "DeviceModel/parameters/Parameters.h"
#include "framework/foundation/DTMNotification.h"
#include "framework/foundation/DeclaredAddress.h"
#include "framework/foundation/Guard.h"
#include "framework/foundation/LanguageSupport.h"
#include "framework/foundation/NotificationSink.h"
#include "framework/foundation/OwnPrefixes.h"
#include "framework/foundation/ProcessObjects.h"
#include "framework/foundation/StringUtilities.h"
#include "framework/foundation/UINotificationId.h"
#include "framework/foundation/XMLLoader.h"
#include "framework/foundation/XMLSelection.h"
#include "framework/foundation/XMLUtilities.h"

namespace
{
constexpr wchar_t VfdElement[] = L"//ListOfH1NmaVfds/H1NmaVfd";
constexpr wchar_t NodeIdAttribute[] = L"fftypes:nodeId";
constexpr wchar_t ThisNodeElement[] = L"//ListOfH1NmaVfds/H1NmaVfd/NMIB/DlmeBasic/DlmeBasicInfo/ThisNode";
constexpr wchar_t ThisNodeAttribute[] = L"thisNode";
constexpr short Finished = 100;  // percent
}  // namespace

CFFBusInfoBuilder::CFFBusInfoBuilder(const _bstr_t& templatePath)
{
    const _bstr_t path = CDirectoryHelper::MakeAbsolutePath(templatePath);
    const auto load = [&]
    { m_document.Replace(GetXMLLoader().LoadFromFile(path, false, GetNullNamespaceManager())); };
    Guard("CFFBusInfoBuilder::CFFBusInfoBuilder", load,
          GetLanguageText(L"ID_ERROR_NOH1BUSMANAGEMENTFILE") + L" (" + path + L")");
}

void CFFBusInfoBuilder::SetDeviceModel(const IParameters* parameters, CFFMIBCache* cache)
{
    m_parameters = parameters;
    m_cache = cache;
}

bool CFFBusInfoBuilder::BuildBusInformation(bool readFromDevice)
{
    CBusInfoClaim claim(m_document, readFromDevice);
    if (!claim.IsHeld()) return true;  // the running build writes all that this one would

    bool isShown = false;
    const auto report = [&](short percent)
    {
        if (!claim.IsHeld()) return;
        isShown = true;
        ReportProgressToFrame(percent, true);
        ReportProgressToControls(percent);
    };
    const CLocation here("CFFBusInfoBuilder::BuildBusInformation");
    const auto build = [&] { return Build(claim, readFromDevice, report); };
    const bool isBuilt = GuardResult(here, false, [&] { return Convert(here, build); });

    const auto commit = [&]
    {
        const bool isChanged = readFromDevice && claim.HasNewSettings();
        if (claim.Commit(isBuilt) && isChanged) SetDirty();
    };
    Guard(here, commit);

    const auto reportEnd = [&]
    {
        if (isShown) ReportProgressToFrame(Finished, false);
        if (isBuilt) ReportProgressToControls(Finished);
    };
    Guard(here, reportEnd);
    return isBuilt;
}

bool CFFBusInfoBuilder::Build(CBusInfoClaim& claim, bool readFromDevice,
                              const std::function<void(short)>& report)
{
    const CLocation here("CFFBusInfoBuilder::Build");
    if (!m_parameters || !m_cache || !m_capabilities) throw CBaseException(here, ErrorNotInitialized);

    // Only reads need it. The other builds run on the frame's thread, and a call from inside their progress
    // event must not meet the management store.
    std::optional<CScopedDataSet> scope;
    if (readFromDevice) scope.emplace(*m_parameters, ManagementDataSet);

    CFFBusInfoWriter writer({*m_cache, *m_capabilities}, readFromDevice, report);
    const bool isWritten = writer.WriteListOfH1NmaVfds(claim.Open(L"//ListOfH1NmaVfds"));
    if (!claim.IsHeld() && !readFromDevice) return false;  // it has given way
    if (!claim.IsHeld()) throw CBaseException(here, L"The bus information was replaced during the read.", {});
    if (!isWritten) throw CBaseException(here, ErrorInvalidXPath, VfdElement);
    return true;
}

void CFFBusInfoBuilder::ReportProgressToFrame(short percent, bool show) const
{
    if (m_frame) m_frame->SignalProgress(GetLanguageText(L"BUILD_USER_DEFINED_BUSINFO"), percent, show);
}

void CFFBusInfoBuilder::ReportProgressToControls(short percent) const
{
    if (!m_userInterfaces) return;
    m_userInterfaces->NotifyAllControls(UINotifyBusInformationProgress, CConversions::int_to_bstr(percent));
}

void CFFBusInfoBuilder::SetNodeId(DWORD address)
{
    if (m_document.SetAttribute(VfdElement, NodeIdAttribute, CConversions::ulong_to_bstr(address)))
        SetDirty();
}

BYTE CFFBusInfoBuilder::GetNodeId() const
{
    return CConversions::to_byte(m_document.GetAttribute(VfdElement, NodeIdAttribute), 10);
}

void CFFBusInfoBuilder::SetThisNode(DWORD address)
{
    if (m_document.SetAttribute(ThisNodeElement, ThisNodeAttribute, CConversions::ulong_to_bstr(address)))
        SetDirty();
}

BYTE CFFBusInfoBuilder::GetThisNode() const
{
    return CConversions::to_byte(m_document.GetAttribute(ThisNodeElement, ThisNodeAttribute), 10);
}

void CFFBusInfoBuilder::SetPdTag(const _bstr_t& tag)
{
    m_document.SetAttribute(L"//fftypes:PdTag", L"fdt:tag", tag);
}

void CFFBusInfoBuilder::ReadFromXML(const _bstr_t& text)
{
    // A builder without a template has stored an empty text. The rest of that project must still load.
    if (text.length()) CBusInformation::ReadFromXML(CutDeclaredAddresses(text));
}

void CFFBusInfoBuilder::Parse(const _bstr_t& text)
{
    try
    {
        const IXMLDOMDocument2Ptr document = LoadXml(UseOwnPrefixes(text));
        // The comparison is slow, and a new builder that loads its project is spared it.
        const bool isDirty = IsDirty() || !m_document.HasValuesOf(document);
        m_document.Replace(document);
        if (isDirty) SetDirty();
    }
    catch (...)
    {
        m_document.Replace(nullptr);
        RethrowCurrentFailure("CFFBusInfoBuilder::Parse");
    }
}

_bstr_t CFFBusInfoBuilder::WriteBusInformation() const
{
    return m_document.GetXml();
}

bool CFFBusInfoBuilder::IsEqual(const CBusInformation& other) const
{
    const _bstr_t otherText = dynamic_cast<const CFFBusInfoBuilder&>(other).WriteBusInformation();
    return otherText.length() && ToView(otherText) == ToView(WriteBusInformation());
}

std::unique_ptr<CBusInformation> CFFBusInfoBuilder::Clone() const
{
    auto clone = std::make_unique<CFFBusInfoBuilder>();
    clone->SetDeviceModel(m_parameters, m_cache);
    const _bstr_t text = WriteBusInformation();
    clone->m_document.Replace(text.length() ? LoadXml(text) : nullptr);
    return clone;
}

IXMLDOMNodePtr CFFBusInfoBuilder::GetClonedNode() const
{
    const auto clone = [&]
    {
        const IXMLDOMDocument2Ptr copy = LoadXml(WriteBusInformation());
        return CXMLUtilities::CloneNode(SelectNode(copy, L"BusInformation"), L"");
    };
    return Convert("CFFBusInfoBuilder::GetClonedNode", clone);
}

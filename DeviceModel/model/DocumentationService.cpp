#include "DeviceModel/model/DocumentationService.h"

#include <set>

#include "DeviceModel/commands/CommunicationService.h"
#include "DeviceModel/commands/ReadList.h"
#include "DeviceModel/model/DocumentationWriter.h"
#include "DeviceModel/model/FrameUser.h"
#include "DeviceModel/model/PrintedPages.h"
#include "DeviceModel/parameters/CommonServices.h"
#include "DeviceModel/parameters/Parameters.h"
#include "DeviceModel/parameters/PrimitiveParameter.h"
#include "framework/FF/DTMStatus.h"
#include "framework/documents/DeviceType.h"
#include "framework/documents/FunctionManager.h"
#include "framework/dtm/DTMStateMachine.h"
#include "framework/dtm/Documentation.h"
#include "framework/foundation/Conversions.h"
#include "framework/foundation/Guard.h"
#include "framework/foundation/LanguageSupport.h"
#include "framework/foundation/OwnPrefixes.h"
#include "framework/foundation/ProcessObjects.h"
#include "framework/foundation/ProgressTicker.h"
#include "framework/foundation/XMLLoader.h"
#include "framework/foundation/XMLUtilities.h"

namespace
{
constexpr DWORD ProgressInterval = 1500;  // milliseconds
constexpr short ProgressStep = 1;         // percent

// Shows progress until it is deleted.
std::unique_ptr<CProgressTicker> StartProgress(IDTMNotification* frame)
{
    std::unique_ptr<CProgressTicker> ticker = CreateProgressTicker();
    if (ticker->Initialize(frame, nullptr, true))
        ticker->RunProgress(ProgressInterval, ProgressStep,
                            GetLanguageText(L"DOCUMENTATION_PREPARE_DOCUMENTATION_PROGRESS_TITLE"));
    return ticker;
}

// The dynamic parameters that the pages show now and that are not yet known. They are known from now on.
std::vector<ParameterID> TakeNewParameters(const CPrintedPages& pages, const IVirtualMemory& dataSet,
                                           std::set<ParameterID>& known)
{
    std::vector<ParameterID> ids;
    for (const ParameterID id : pages.GetParameters())
    {
        const CParameterBase* const parameter = dataSet.GetParameterUnchecked(id);
        if (!parameter || parameter->GetParameterKind() != EPrimitive || !parameter->IsDynamic()) continue;
        if (known.insert(id).second) ids.push_back(id);
    }
    return ids;
}
}  // namespace

CDocumentationService::CDocumentationService(ICommonServices& commonServices, const IParameters& parameters,
                                             const CBaseLibraryInterfaces& interfaces,
                                             CCommunicationService& communication)
    : m_commonServices(commonServices), m_parameters(parameters), m_interfaces(interfaces),
      m_communication(communication)
{
}

void CDocumentationService::RequestPrinting(long functionId)
{
    const auto request = [&]
    {
        m_interfaces.GetFunctionManager()->CheckFunctionAvailable(functionId, true);
        m_interfaces.GetDTMBase()->SignalPrint(functionId, true);
    };
    Guard("CDocumentationService::RequestPrinting", request, L"Error requesting printing.");
}

bool CDocumentationService::RegisterFunctionDocumentation(long functionId, const _bstr_t& text)
{
    return m_userDocumentations.try_emplace(functionId, text).second;
}

bool CDocumentationService::UnregisterFunctionDocumentation(long functionId)
{
    return m_userDocumentations.erase(functionId) > 0;
}

bool CDocumentationService::AddDocumentation(long functionId, const _bstr_t& title,
                                             const _bstr_t& defaultSectionLabel)
{
    return m_documentations.try_emplace(functionId, title, defaultSectionLabel).second;
}

bool CDocumentationService::AddLayoutDocumentation(long functionId, DataSetId dataSet, const _bstr_t& title,
                                                   const _bstr_t& defaultSectionLabel)
{
    if (!AddDocumentation(functionId, title, defaultSectionLabel)) return false;
    m_layoutDataSets[functionId] = dataSet;
    return true;
}

bool CDocumentationService::AddSection(long sectionId, const _bstr_t& label, long functionId)
{
    CDMDocumentation* const documentation = FindDocumentation(functionId);
    return documentation && documentation->AddSection(sectionId, label);
}

bool CDocumentationService::RemoveSection(long sectionId, long functionId)
{
    CDMDocumentation* const documentation = FindDocumentation(functionId);
    return documentation && documentation->RemoveSection(sectionId);
}

bool CDocumentationService::AddParameter(ParameterID id, long functionId, long sectionId)
{
    CDMDocumentation* const documentation = FindDocumentation(functionId);
    if (!documentation) return false;
    if (CDocumentSection* const section = documentation->FindSection(sectionId)) section->AddParameter(id);
    return true;
}

bool CDocumentationService::RemoveParameter(ParameterID id, long functionId, long sectionId)
{
    CDMDocumentation* const documentation = FindDocumentation(functionId);
    CDocumentSection* const section = documentation ? documentation->FindSection(sectionId) : nullptr;
    if (!section) return false;
    section->RemoveParameter(id);
    return true;
}

void CDocumentationService::SetDefaultSectionLabel(const _bstr_t& label, long functionId)
{
    if (CDMDocumentation* const documentation = FindDocumentation(functionId))
        documentation->SetDefaultSectionLabel(label);
}

CDMDocumentation* CDocumentationService::FindDocumentation(long functionId)
{
    const auto found = m_documentations.find(functionId);
    return found == m_documentations.end() ? nullptr : &found->second;
}

long CDocumentationService::GetFunctionId(const _bstr_t& functionCall)
{
    const IXMLDOMDocument2Ptr call =
        GetXMLLoader().LoadFromString(UseOwnPrefixes(functionCall), true, GetNullNamespaceManager());
    return CConversions::to_long(
        CXMLUtilities::GetAttributeValue(call, L"//FDTFunctionCall", L"func:functionId", true), 10);
}

_bstr_t CDocumentationService::GetFunctionCallDocumentation(const _bstr_t& functionCall, bool online)
{
    return GuardResult<_bstr_t>("CDocumentationService::GetFunctionCallDocumentation", L"",
                                [&] { return GetDocumentation(GetFunctionId(functionCall), online); });
}

_bstr_t CDocumentationService::GetDocumentation(long functionId, bool online)
{
    return GetDocumentation(functionId, PrintOptions{.online = online});
}

_bstr_t CDocumentationService::GetDocumentation(long functionId, const PrintOptions& options)
{
    const CLocation here("CDocumentationService::GetDocumentation");
    if (const auto registered = m_userDocumentations.find(functionId);
        registered != m_userDocumentations.end())
    {
        if (!GetXMLLoader().IsValid(L"CDocumentationService::GetDocumentation", registered->second, true))
            m_commonServices.GetLogger()->Log(SeverityError, L"Failed to validate user documentation XML",
                                              L"");
        return registered->second;
    }

    _bstr_t text = L"";
    if (FAILED(Guard(here, [&] { text = BuildDocumentation(functionId, options); })))
        SignalError(L"DOCUMENTATION_SERVICE_CONSTRUCTING_ERROR");
    return text;
}

_bstr_t CDocumentationService::BuildDocumentation(long functionId, const PrintOptions& options)
{
    const CDMDocumentation* const documentation = FindDocumentation(functionId);
    if (!documentation) return L"";

    const CDeviceType& type = *m_interfaces.GetDeviceType();
    const _bstr_t name = type.GetVerInfo_Name();
    const _bstr_t version = type.GetVerInfo_Version();
    const _bstr_t title = documentation->GetTitle();
    CDocumentation document;
    document.InitDocument(title.length() ? title : name + L" " + version, name, type.GetVerInfo_Vendor(),
                          version, type.GetVerInfo_Date(false), L"");

    if (m_layoutDataSets.contains(functionId))
        BuildLayoutDocumentation(document, functionId, options);
    else
    {
        const CAutoLock lock(*m_parameters.GetLock());
        CDocumentationWriter(document, *m_parameters.Get(OfflineDataSet), options)
            .WriteSections(*documentation);
    }
    return document.GetXML();
}

// Two passes over the pages: the first reads, the second writes the values of one moment.
void CDocumentationService::BuildLayoutDocumentation(CDocumentation& document, long functionId,
                                                     const PrintOptions& options)
{
    if (!m_uiService)
        throw CBaseException("CDocumentationService::BuildLayoutDocumentation", ErrorNotInitialized);

    const CFunctionManager& functions = *m_interfaces.GetFunctionManager();
    const _bstr_t progId = functions.FindActiveXProgId(
        functions.BuildFunctionCall(functionId, false, PhaseNotSupported, NoApplicationId));
    const DataSetId dataSet = m_layoutDataSets.at(functionId);
    const CFrameUser user(options.user);
    const CPrintedPages pages(*m_uiService, user, progId, dataSet);

    const bool isRead = options.online && dataSet == OnlineDataSet &&
                        IsCommunicationState(m_interfaces.GetDTMStatus()->GetState()) &&
                        UploadParametersForOnlinePrinting(pages, options);
    if (!isRead)
        CXMLUtilities::SetAttributeValue(document.GetDocument(), L"/FDT/DocumentVariables", L"fdt:name",
                                         GetLanguageText(L"printingStoredValues"));

    const std::unique_ptr<CProgressTicker> progress = StartProgress(m_interfaces.GetDTMBase());
    const CAutoLock lock(*m_parameters.GetLock());  // ends before the progress, which calls the frame
    const std::shared_ptr<void> away = options.withoutEdits();
    CDocumentationWriter(document, *m_parameters.Get(dataSet), options).WritePages(pages.GetPages());
}

// A read command that fails ends the reading. The frame is told, and the rest is printed as it is stored.
bool CDocumentationService::UploadParametersForOnlinePrinting(const CPrintedPages& pages,
                                                              const PrintOptions& options)
{
    const CLocation here("CDocumentationService::UploadParametersForOnlinePrinting");
    const std::unique_ptr<CProgressTicker> progress = StartProgress(m_interfaces.GetDTMBase());
    const CScopedDataSet scope(m_parameters, OnlineDataSet);
    const IVirtualMemory& dataSet = *m_parameters.Get(OnlineDataSet);
    CReadList list(m_communication, {});
    list.LetRefusalsPass();
    list.LookWithoutEdits(options.withoutEdits);
    std::set<ParameterID> shown;
    bool isComplete = true;

    const auto readOne = [&](ParameterID id)
    {
        if (options.isCancelled()) throw CBaseException(here, L"The print has been cancelled.", {});
        if (!m_communication.GetCommandSelector().HasReadCommand(id))
            isComplete &= options.readItem(id);
        else if (!list.HasRun(id))  // else each status item would be read once more
            isComplete &= list.Read(id);
    };
    const auto takeNew = [&]
    {
        const std::shared_ptr<void> away = options.withoutEdits();
        return TakeNewParameters(pages, dataSet, shown);
    };
    const auto readAll = [&]
    {
        // A value that arrives can bring more parameters onto a page.
        for (std::vector<ParameterID> ids; !(ids = takeNew()).empty();)
        {
            list.Add(ids);
            for (const ParameterID id : ids) readOne(id);
        }
    };
    isComplete = SUCCEEDED(Guard(here, readAll)) && isComplete;
    if (!isComplete) SignalError(L"ERROR_UPLOAD_PRINT");
    return isComplete;
}

void CDocumentationService::SignalError(const wchar_t* textKey) const
{
    m_interfaces.GetDTMBase()->SignalError(GetLanguageText(textKey));
}

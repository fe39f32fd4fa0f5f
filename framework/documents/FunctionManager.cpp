/*
 * Keeps the functions document in step with the registered function objects and runs what the
 * frame application calls. Initialize comes first, then a template if one is used, then the
 * functions, since each added entry goes into the document that is current at that time. GetXML
 * writes the state of the objects into the entries, lets the device DTM adjust a copy and makes
 * this copy the current document. Calls to execute are checked against that document, not against
 * the objects. Functions without code of their own end up in the callback of the device DTM.
 */
#include "framework/documents/FunctionManager.h"

#include <span>
#include <vector>

#include "framework/dtm/DTMBaseCallback.h"
#include "framework/foundation/Conversions.h"
#include "framework/foundation/DTMNotification.h"
#include "framework/foundation/Guard.h"
#include "framework/foundation/LanguageSupport.h"
#include "framework/foundation/ProcessObjects.h"
#include "framework/foundation/StringUtilities.h"
#include "framework/foundation/XMLDocumentWriter.h"
#include "framework/foundation/XMLLoader.h"
#include "framework/foundation/XMLSelection.h"
#include "framework/foundation/XMLUtilities.h"

namespace
{
constexpr wchar_t FunctionsNamespace[] = L"x-schema:DTMFunctionsSchema.xml";

constexpr wchar_t FunctionsTemplate[] =
    L"<FDT xmlns='x-schema:DTMFunctionsSchema.xml' xmlns:fdt='x-schema:FDTDataTypesSchema.xml'"
    L" xmlns:appId='x-schema:FDTApplicationIdSchema.xml'>"
    L"<Functions label='---' fdt:name='' help=''/>"
    L"</FDT>";

constexpr wchar_t FunctionCallTemplate[] =
    L"<?xml version='1.0'?>"
    L"<FDT xmlns='x-schema:DTMFunctionCallSchema.xml' xmlns:func='x-schema:DTMFunctionsSchema.xml'"
    L" xmlns:appId='x-schema:FDTApplicationIdSchema.xml' xmlns:ops='x-schema:FDTOperationPhaseSchema.xml'>"
    L"<FDTFunctionCall func:functionId='' ops:operationPhase=''/>"
    L"</FDT>";

struct Attribute
{
    // For AddEntry a plain attribute name, for DescribeStatus a selection that starts at the
    // entry.
    const wchar_t* name;
    _bstr_t value;
};

// Appends a function to the outermost list. It is disabled until its status is set.
CXMLDocumentWriter AddEntry(IXMLDOMDocument2* document, const wchar_t* name, long functionId,
                            std::span<const Attribute> attributes)
{
    const IXMLDOMNodePtr list = SelectNode(document, L"//Functions");
    if (!list) throw CBaseException("CFunctionManagerImpl::AddFunction", ErrorMissingElement, L"Functions");

    CXMLDocumentWriter entry(document, list);
    entry.AddElementNS(name, FunctionsNamespace);
    entry.SetAttribute(L"xmlns:fdt", L"x-schema:FDTDataTypesSchema.xml");  // a loaded template may lack it
    // The number stands in as the name until DescribeStatus supplies one: function 7 is first
    // called "7", and stays so if it has no name.
    entry.SetAttribute(L"fdt:name", functionId);
    entry.SetAttribute(L"help", L"");
    for (const Attribute& attribute : attributes) entry.SetAttribute(attribute.name, attribute.value);
    entry.SetAttribute(L"functionId", functionId);

    entry.AddElementNS(L"Status", FunctionsNamespace);
    for (const wchar_t* flag : {L"toggle", L"checked", L"hidden", L"enabled", L"separator"})
        entry.SetAttribute(flag, L"0");
    // Leaves Status, so that the returned writer stands on the entry again and AddStandardFunction
    // can add its child there.
    entry.EndElement();
    return entry;
}

void AddApplicationId(CXMLDocumentWriter parent, ApplicationId applicationId)
{
    parent.AddElementNS(L"appId:ApplicationId", L"x-schema:FDTApplicationIdSchema.xml");
    parent.SetAttribute(L"applicationId", ApplicationIdToString(applicationId));
}

// What a function says now, by the selections that its entries may have.
std::vector<Attribute> DescribeStatus(const IFunction& function, OperationPhase phase)
{
    std::vector<Attribute> status = {
        {L"Status/@enabled", CConversions::bool_to_bstr(function.IsAvailable(phase))},
        {L"Status/@visible", CConversions::bool_to_bstr(function.IsVisible(phase))  },
        {L"Status/@checked", CConversions::bool_to_bstr(function.IsChecked(phase))  },
    };
    // A function without a label or name of its own leaves the text in the entry alone, such as
    // one from a template.
    if (function.HasLabel()) status.push_back({L"./@label", function.GetLabel()});
    if (function.HasName()) status.push_back({L"./@fdt:name", function.GetName()});
    return status;
}

std::vector<IXMLDOMNodePtr> SelectEntries(IXMLDOMNode* document, long functionId)
{
    const _bstr_t id = CConversions::long_to_bstr(functionId);
    // All entries with an id are fetched and compared as text, so several entries of one function
    // are all found, while one written "07" does not match 7.
    std::vector<IXMLDOMNodePtr> entries = SelectNodes(document, L"//*[@functionId]");
    std::erase_if(entries, [&](const IXMLDOMNodePtr& entry)
                  { return ToView(CXMLUtilities::GetNodeValue(entry, L"@functionId", true)) != ToView(id); });
    return entries;
}

bool IsSet(IXMLDOMNode* entry, const wchar_t* flag)
{
    // Only the text "1" counts as set; "true" does not.
    return ToView(CXMLUtilities::GetNodeValue(entry, flag, false)) == L"1";
}

IXMLDOMDocument2Ptr LoadOfSchema(const _bstr_t& text, const wchar_t* uri)
{
    const IXMLDOMDocument2Ptr document = LoadFdtXml(text, false);
    // Checked before anything is read, so that an attribute of the same name in a document of
    // another schema is not taken for the one wanted.
    GetXMLLoader().CheckNamespace(document, uri);
    return document;
}

IXMLDOMDocument2Ptr Translate(const IXMLDOMDocument2Ptr& document)
{
    // Changes the document in place. The callers translate before they call SetDocument, so a
    // failed translation leaves the current document as it was.
    Convert("CFunctionManagerImpl::Translate", [&] { CTranslator::TranslateAttributeValues(document); });
    return document;
}

_bstr_t BuildCall(long functionId, OperationPhase phase, ApplicationId applicationId)
{
    // Works on a document of its own, so it needs neither the lock nor an initialised manager.
    const IXMLDOMDocument2Ptr document = LoadXml(FunctionCallTemplate);
    CXMLDocumentWriter call(document, SelectNode(document, L"//FDTFunctionCall"));
    call.SetAttribute(L"func:functionId", functionId);
    call.SetAttribute(L"ops:operationPhase", OperationPhaseToString(phase));
    if (applicationId != NoApplicationId) AddApplicationId(call, applicationId);
    return call.GetXml();
}
}  // namespace

void CFunctionManagerImpl::Initialize(const IDTMStatus& status, IDTMNotification& notification,
                                      CUIManager& uiManager, IDTMBaseCallback* callback)
{
    m_status = &status;
    m_notification = &notification;
    m_uiManager = &uiManager;
    m_callback = callback;
    SetDocument(LoadXml(FunctionsTemplate));
}

_bstr_t CFunctionManagerImpl::FindActiveXClassId(const _bstr_t& functionCall) const
{
    const _bstr_t id = FindActiveXProgId(functionCall);
    CLSID classId;
    const bool isClassId = CStringUtilities::StartsWith(id, L"{");
    if (FAILED(isClassId ? CLSIDFromString(id, &classId) : CLSIDFromProgID(id, &classId)))
        throw CBaseException("CFunctionManagerImpl::FindActiveXClassId", ErrorInvalidProgId, id);

    // Room for 38 characters and the terminator, the 39 that StringFromGUID2 needs; without the
    // braces 36 remain.
    wchar_t text[std::size(L"{00000000-0000-0000-0000-000000000000}")];
    StringFromGUID2(classId, text, std::size(text));
    const std::wstring_view inBraces = text;
    return ToBstr(inBraces.substr(1, inBraces.size() - 2));
}

_bstr_t CFunctionManagerImpl::FindActiveXProgId(const _bstr_t& functionCall) const
{
    // A null from the lookup stays null through the cast, so an unknown id and a function without
    // a control fail alike.
    const auto* const control = dynamic_cast<const IFunctionActiveXInfo*>(FindFunctionByCall(functionCall));
    if (!control)
        throw CBaseException("CFunctionManagerImpl::FindActiveXProgId", ErrorFunctionNotFound, functionCall);
    return control->GetActiveXId();
}

void CFunctionManagerImpl::ExecuteFunction(const _bstr_t& invokeId, const _bstr_t& functionCall)
{
    const long functionId = GetFunctionId(functionCall);
    CheckFunctionAvailable(functionId, false);

    IFunction* const function = FindFunction(functionId);
    // Must come before the test for a command, because CFunctionActiveX is both and would
    // otherwise open its control from here.
    if (dynamic_cast<IFunctionActiveXInfo*>(function))  // the frame opens those itself
        throw CBaseException("CFunctionManagerImpl::ExecuteFunction", ErrorFunctionNotFound,
                             CConversions::long_to_bstr(functionId) + L" (is user interface!)");

    // A plain CFunctionBase and an id that is only in the document, for which function is null,
    // both go to the device DTM.
    if (auto* const command = dynamic_cast<IFunctionCommand*>(function))
        command->Execute(invokeId, m_notification);
    else
        ExecuteInDeviceDTM(functionId, invokeId);
}

// The frame application learns of the end also when the function has failed.
void CFunctionManagerImpl::ExecuteInDeviceDTM(long functionId, const _bstr_t& invokeId)
{
    const CLocation here = "CFunctionManagerImpl::ExecuteFunction";
    bool succeeded = false;
    bool pending = false;
    CBaseException failure;
    try
    {
        _bstr_t result;
        // Without a callback succeeded stays false, and the frame is told that the function
        // failed.
        succeeded = m_callback && m_callback->Callback_ExecuteFunction(functionId, invokeId, result, pending);
    }
    catch (...)
    {
        // The failure is held back so that the frame is told first; a throw from here would skip
        // the signal.
        failure = CCurrentFailure(here).exception;
    }

    // When the callback has set pending, the end of the function is still to come and is not
    // signalled here.
    if (!pending) m_notification->SignalFunctionFinished(invokeId, succeeded);
    if (failure.HasError()) failure.Rethrow(here);
}

OperationPhase CFunctionManagerImpl::GetOperationPhase(const _bstr_t& operationPhaseDocument) const
{
    const auto read = [&]
    {
        const IXMLDOMDocument2Ptr document =
            LoadOfSchema(operationPhaseDocument, L"x-schema:FDTOperationPhaseSchema.xml");
        return StringToOperationPhase(CXMLUtilities::GetNodeValue(document, L"//@operationPhase", false));
    };
    return static_cast<OperationPhase>(Convert("CFunctionManagerImpl::GetOperationPhase", read));
}

void CFunctionManagerImpl::SetFunctionStatus(OperationPhase phase)
{
    for (const auto& [functionId, function] : m_functions)
    {
        // The functions are asked before the lock is taken, so that their code does not run while
        // other threads wait for the document.
        const std::vector<Attribute> status = DescribeStatus(*function, phase);
        const CAutoLock lock(m_section);
        // Every entry with this id is updated, though CheckFunctionAvailable reads only the first.
        for (const IXMLDOMNodePtr& entry : SelectEntries(m_document, functionId))
            for (const auto& [selection, value] : status)
                CXMLUtilities::SetNodeValue(entry, selection, value);
    }
}

void CFunctionManagerImpl::RegisterFunction(std::unique_ptr<IFunction> function)
{
    const long functionId = function->GetFunctionId();
    // emplace would quietly drop a second function of the same id, so it is refused beforehand.
    if (m_functions.contains(functionId))
        throw CBaseException("CFunctionManagerImpl::RegisterFunction", ErrorInvalidKey);

    // Other kinds of IFunction have to get at the status themselves. m_status is null before
    // Initialize, so a function registered earlier would count as having no communication.
    if (auto* const base = dynamic_cast<CFunctionBase*>(function.get())) base->SetDtmStatus(m_status);
    m_functions.emplace(functionId, std::move(function));
}

_bstr_t CFunctionManagerImpl::GetXML(const _bstr_t& operationPhaseDocument)
{
    const CLocation here = "CFunctionManagerImpl::GetXML";
    const auto refresh = [&]
    {
        if (!GetDocument()) throw CBaseException(here, ErrorNotInitialized);
        const OperationPhase phase = GetOperationPhase(operationPhaseDocument);
        SetFunctionStatus(phase);

        // The device DTM works on a copy, so that no lock is held around its hook.
        const IXMLDOMDocument2Ptr adjusted = CopyDocument();
        // If the hook throws, the current document keeps the refreshed flags but none of the
        // hook's changes.
        if (m_callback) m_callback->Callback_AdjustFunctions(adjusted, phase);
        const _bstr_t text = GetXml(adjusted);
        SetDocument(adjusted);
        return text;
    };
    return Convert(here, refresh);
}

void CFunctionManagerImpl::LoadTemplate(const _bstr_t& text)
{
    // The whole document is replaced: entries added earlier are gone, though their functions stay
    // registered. Hence a template is loaded before functions are added.
    Convert("CFunctionManagerImpl::LoadTemplate", [&] { SetDocument(Translate(LoadFdtXml(text, false))); });
}

void CFunctionManagerImpl::LoadTemplateFromFile(const _bstr_t& path)
{
    const auto load = [&]
    { SetDocument(Translate(GetXMLLoader().LoadFromFile(path, false, GetFdtCommonNamespaceManager()))); };
    Convert("CFunctionManagerImpl::LoadTemplateFromFile", load);
}

IXMLDOMDocument2Ptr CFunctionManagerImpl::GetDocument() const
{
    const CAutoLock lock(m_section);
    // The caller gets a reference of its own, so the document lives on when SetDocument replaces
    // it. The lock covers the fetching of the pointer, not later work on the document.
    return m_document;
}

void CFunctionManagerImpl::CheckFunctionAvailable(long functionId, bool forPrinting) const
{
    const CLocation here = "CFunctionManagerImpl::CheckFunctionAvailable";
    const auto isAvailable = [&]
    {
        const CAutoLock lock(m_section);
        const std::vector<IXMLDOMNodePtr> entries = SelectEntries(m_document, functionId);
        if (entries.empty()) return false;
        if (!forPrinting) return IsSet(entries[0], L"./Status/@enabled");
        // Printing does not ask for the enabled flag. Function entries get the first attribute
        // from the Add methods, StandardFunction entries the second.
        return IsSet(entries[0], L"./@printable") || IsSet(entries[0], L"./@printableStandardFunction");
    };
    if (!GuardResult(here, false, isAvailable))
        throw CBaseException(here, ErrorFunctionNotFound, CConversions::long_to_bstr(functionId));
}

_bstr_t CFunctionManagerImpl::BuildFunctionCall(long functionId, bool check, OperationPhase phase,
                                                ApplicationId applicationId) const
{
    // Without the check any id is accepted, also one that has no entry.
    if (check) CheckFunctionAvailable(functionId, false);
    return BuildCall(functionId, phase, applicationId);
}

_bstr_t CFunctionManagerImpl::BuildPrintFunctionCall(long functionId, bool check, OperationPhase phase,
                                                     ApplicationId applicationId) const
{
    if (check) CheckFunctionAvailable(functionId, true);
    return BuildCall(functionId, phase, applicationId);
}

CFunctionBase& CFunctionManagerImpl::AddCommandFunction(long functionId, const _bstr_t& labelKey,
                                                        FunctionAvailability availability, bool printable)
{
    // The label stays empty until the next SetFunctionStatus writes the text for labelKey.
    const Attribute attributes[] = {
        {L"printable", CConversions::bool_to_bstr(printable)},
        {L"label",     L""                                  },
        {L"hasGUI",    L"0"                                 },
    };
    const CAutoLock lock(m_section);
    AddEntry(m_document, L"Function", functionId, attributes);
    CFunctionBase& function = Adopt(std::make_unique<CFunctionBase>(functionId), availability);
    function.SetLabel(labelKey);
    return function;
}

CFunctionBase& CFunctionManagerImpl::AddActiveXFunction(long functionId, const _bstr_t& labelKey,
                                                        const _bstr_t& activeXId,
                                                        FunctionAvailability availability, bool printable)
{
    const Attribute attributes[] = {
        {L"printable", CConversions::bool_to_bstr(printable)},
        {L"label",     L""                                  },
        {L"hasGUI",    L"1"                                 },
        {L"resizable", L"1"                                 },
    };
    const CAutoLock lock(m_section);
    AddEntry(m_document, L"Function", functionId, attributes);
    // m_uiManager is dereferenced here, so Initialize must have run.
    CFunctionBase& function =
        Adopt(std::make_unique<CFunctionActiveX>(functionId, activeXId, *m_uiManager), availability);
    function.SetLabel(labelKey);
    return function;
}

CFunctionBase& CFunctionManagerImpl::AddStandardFunction(long functionId, ApplicationId applicationId,
                                                         const _bstr_t& progId,
                                                         FunctionAvailability availability, bool printable)
{
    const Attribute attributes[] = {
        {L"printableStandardFunction", CConversions::bool_to_bstr(printable)},
    };
    const CAutoLock lock(m_section);
    AddApplicationId(AddEntry(m_document, L"StandardFunction", functionId, attributes), applicationId);
    return Adopt(std::make_unique<CFunctionActiveX>(functionId, progId, *m_uiManager), availability);
}

long CFunctionManagerImpl::GetFunctionId(const _bstr_t& functionCall)
{
    const auto read = [&]
    {
        const IXMLDOMDocument2Ptr document =
            LoadOfSchema(functionCall, L"x-schema:DTMFunctionCallSchema.xml");
        // The variant turns the text into a number, "12" into 12; text that is no number throws
        // within read.
        return static_cast<long>(_variant_t(GetNodeValue(SelectNode(document, L"//@func:functionId"))));
    };
    return Convert("CFunctionManagerImpl::GetFunctionId", read);
}

IFunction* CFunctionManagerImpl::FindFunction(long functionId) const
{
    const auto found = m_functions.find(functionId);
    return found == m_functions.end() ? nullptr : found->second.get();
}

IFunction* CFunctionManagerImpl::FindFunctionByCall(const _bstr_t& functionCall) const
{
    return FindFunction(GetFunctionId(functionCall));
}

void CFunctionManagerImpl::SetDocument(IXMLDOMDocument2* document)
{
    const CAutoLock lock(m_section);
    // Documents are built and filled before they get here, so that the lock is held only for the
    // exchange.
    m_document = document;
}

// By way of its text: not every MSXML ever frees the clone of a whole document.
IXMLDOMDocument2Ptr CFunctionManagerImpl::CopyDocument() const
{
    CAutoLock lock(m_section);
    const _bstr_t text = GetXml(m_document);
    // The text is all that is needed from the shared document; parsing it can take a while and
    // goes on without the lock.
    lock.Unlock();
    return LoadFdtXml(text, false);
}

CFunctionBase& CFunctionManagerImpl::Adopt(std::unique_ptr<CFunctionBase> function,
                                           FunctionAvailability availability)
{
    // Taken before the move. The map holds the object by pointer, so the reference stays good when
    // other functions are added.
    CFunctionBase& adopted = *function;
    adopted.SetAvailabilityMode(availability);
    RegisterFunction(std::move(function));
    return adopted;
}

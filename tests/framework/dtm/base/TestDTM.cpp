/*
 * Supplies the documents, the recording device DTM and the fixture that the tests share. A
 * callback of the device DTM passes through Hooks::Ask, which records it and lets the test decide
 * the answer. The fixture makes a DTM, hands it to the frame and later brings it down from
 * whatever state a test left it in. Hooks and frame belong to the fixture and outlive the DTM, so
 * its last calls can still be recorded.
 */
#include "tests/framework/dtm/base/TestDTM.h"

#include "framework/documents/DTMInformationDocument.h"
#include "framework/foundation/StringUtilities.h"
#include "tests/support/ProcessLog.h"
#include "tests/support/WaitUntil.h"

namespace
{
class CTestObject : public CDTMObject<CTestDTM>
{
public:
    CTestDTM& GetDTM() { return m_dtm; }
};
}  // namespace

_bstr_t WriteDeviceType(const _bstr_t& name, const _bstr_t& protocolId)
{
    // The fdt prefix is declared here, so the fragment fits into documents with different default
    // namespaces. The texts go in unescaped and must hold no markup or apostrophe.
    return L"<fdt:DtmDeviceType xmlns:fdt='x-schema:FDTDataTypesSchema.xml'><fdt:VersionInformation name='" +
           name + L"'/><fdt:BusCategories><fdt:BusCategory busCategory='" + protocolId +
           L"'/></fdt:BusCategories></fdt:DtmDeviceType>";
}

_bstr_t WriteParameters(const _bstr_t& tag)
{
    return L"<FDT xmlns='x-schema:DTMParameterSchema.xml' xmlns:fdt='x-schema:FDTDataTypesSchema.xml'>" +
           WriteDeviceType() + L"<DtmDevice fdt:tag='" + tag + L"'/></FDT>";
}

std::string ErrorEvent(ErrorCode code)
{
    return "OnErrorMessage(" + Text(CBaseException("", code).GetDescription()) + ")";
}

bool Hooks::Ask(const std::string& hook, const _bstr_t& argument)
{
    // Recorded before the answer, so a hook that refuses or throws is listed too. Ask("SetItem",
    // L"x") gives "SetItem x".
    calls.push_back(argument.length() ? hook + " " + Text(argument) : hook);
    // A copy, so the answer may replace its own entry while it runs. An unknown hook yields an
    // empty function, which means yes.
    const std::function<bool()> answer = answers[hook];
    return !answer || answer();
}

void Hooks::Refuse(const std::string& hook)
{
    answers[hook] = [] { return false; };
}

void Hooks::Fail(const std::string& hook)
{
    // The return type must be spelled out: a body that only throws would be deduced as void.
    answers[hook] = []() -> bool { throw std::runtime_error("the hook has failed"); };
}

// Has to run once, before any callback, since they use m_hooks. The count added here is taken off
// by the destructor.
void CTestDTM::SetHooks(Hooks& hooks)
{
    m_hooks = &hooks;
    ++hooks.livingDTMs;
    tag.SetValue(L"New tag");
    deviceData.SetValue(L"New data");
}

IFdtChannelCollectionPtr CTestDTM::OnCreateChannelCollection()
{
    m_hooks->Ask("CreateChannelCollection");
    return CDTMBase::OnCreateChannelCollection();
}

bool CTestDTM::Callback_IsDeviceTypeSupported(CDeviceType& type)
{
    return ToView(type.GetVerInfo_Name()) == L"Valve";
}

void CTestDTM::Callback_Initialize(CDeviceType& type)
{
    m_hooks->Ask("Initialize", type.GetVerInfo_Name());
    GetPersistenceManager().RegisterPersistenceObject(tag);
    // An empty text counts as a failure for this object, hence the value set in SetHooks().
    GetPersistenceManager().RegisterPersistenceObject(deviceData, EmptyText::IsFailure);
    GetFunctionManager().AddCommandFunction(CommandFunction, L"Stroke", FunctionAvailability::Always, true);
    GetFunctionManager().AddActiveXFunction(ControlFunction, L"Set up",
                                            L"{00000001-0002-0003-0004-000000000005}",
                                            FunctionAvailability::Online, false);
}

bool CTestDTM::Callback_PrepareToReleaseCommunication(bool& pending)
{
    pending = m_hooks->signalsLater;
    return m_hooks->Ask("PrepareToReleaseCommunication");
}

void CTestDTM::Callback_GetInformation(CDTMInformationDocument& document)
{
    document.LoadTemplate(L"<FDT xmlns='x-schema:DTMInformationSchema.xml'><DtmInfo><DtmDeviceTypes>" +
                          WriteDeviceType() + L"</DtmDeviceTypes></DtmInfo></FDT>");
}

bool CTestDTM::Callback_SetParameterDocument(CDTMParameterDocument& document)
{
    if (!m_hooks->Ask("SetParameterDocument")) return false;

    tag.SetValue(document.GetTag());
    return true;
}

void CTestDTM::Callback_OnPersistenceEvent(LibraryNotification event)
{
    m_hooks->Ask("Event", std::to_wstring(event).c_str());
}

void CTestDTM::Callback_GetItem(const _bstr_t& name, _variant_t& value)
{
    // The answer is ignored, so Refuse has no effect here, whereas Fail still throws.
    m_hooks->Ask("GetItem", name);
    value = deviceData.GetValue();
}

bool CTestDTM::Callback_SetItem(const _bstr_t& name, const _variant_t& value)
{
    if (!m_hooks->Ask("SetItem", name)) return false;

    // Reads the string member without a check, so the value must be a BSTR.
    deviceData.SetValue(value.bstrVal);
    return true;
}

HRESULT CDTMTest::Make()
{
    End();
    auto* const object = new CTestObject;
    // False takes over the pointer without another AddRef. If the construction fails, this
    // releases the object on return and the frame does not get it.
    const IUnknownPtr own(object->GetOwnUnknown(), false);
    dtm = &object->GetDTM();
    // Before FinalConstruct, so that hooks called during construction find their records.
    dtm->SetHooks(hooks);

    const HRESULT result = object->FinalConstruct();
    if (SUCCEEDED(result)) frame.Attach(own);
    return result;
}

void CDTMTest::Create()
{
    ASSERT_EQ(Make(), S_OK);
    frame.Create(frame.GetDtm());
    frame.Save();
    ForgetRecords();
}

void CDTMTest::End()
{
    Bench::DispatchMessages();
    // The count is tested first, because dtm dangles once the DTM has gone.
    if (hooks.livingDTMs && dtm->IsInitialized())
    {
        // Refusals and failures set by a test must not block this release. They return afterwards,
        // so answers set before Make() still apply to the new DTM.
        const auto answers = std::exchange(hooks.answers, {});
        dtm->SetBusy(false);
        dtm->SetState(DtmState::Configured, true, {});
        VARIANT_BOOL accepted;
        dtm->_PrepareToRelease(&accepted);
        hooks.answers = answers;
    }
    // Delivers what the release has posted; after that the frame can drop its references.
    Bench::DispatchMessages();
    frame.Drop();
    WaitUntil([&] { return !hooks.livingDTMs; });
    ForgetRecords();
}

void CDTMTest::ForgetRecords()
{
    hooks.Take();
    frame.TakeCalls();
    TakeLog();
}

std::string CDTMTest::TakeLog(LogLevel level)
{
    // Takes the whole log, so entries of other levels are discarded.
    const std::string log = CProcessLog::Get(LOG_LEVEL_LIBRARY_TRACE).Take();
    const std::string start = "] Level: ";
    std::string entries;
    for (size_t at = log.find(start), next; at != log.npos; at = next)
    {
        next = log.find(start, at + 1);
        // Compares the one digit behind the marker, so level 2 matches "] Level: 2". For the last
        // entry next is npos, and substr stops at the end of the log.
        if (log[at + start.size()] == '0' + level) entries += log.substr(at, next - at);
    }
    return entries;
}

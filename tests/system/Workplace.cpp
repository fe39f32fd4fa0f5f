/*
 * Stands in for the online control: it sends the DTM the requests a user would cause and keeps
 * what comes back in the screen. Actions go out through Call and Request, and the DTM answers with
 * notifications that arrive in OnUpdate, which may send further requests of its own. m_requests
 * counts the work accepted by the DTM, and Settle repeats its marks until that count stands still.
 * Everything that talks to the DTM needs m_dtm, which is set from OpenControl to CloseControl.
 */
#include "tests/system/Workplace.h"

#include "bench/positioner/Document.h"
#include "framework/foundation/UINotificationId.h"

using Bench::ToBstr;
using Type = EditSessionRequestType;

namespace
{
constexpr long Online = UIModeOnline;
constexpr char Mark[] = "<Settled/>";  // an audit event that only the tests send

// Text that is not well-formed fails the test but still gives a document, an empty one, so the
// callers go on and find nothing.
IXMLDOMDocumentPtr Load(const _bstr_t& text)
{
    const IXMLDOMDocumentPtr document(__uuidof(DOMDocument30));
    VARIANT_BOOL isLoaded = VARIANT_FALSE;
    document->loadXML(text, &isLoaded);
    EXPECT_TRUE(isLoaded) << Text(text);
    return document;
}

std::vector<IXMLDOMNodePtr> SelectNodes(IXMLDOMDocument* document, const wchar_t* selection)
{
    IXMLDOMNodeListPtr list;
    // A selection that cannot be evaluated throws, and so differs from one that finds nothing.
    _com_util::CheckError(document->selectNodes(_bstr_t(selection), &list));
    std::vector<IXMLDOMNodePtr> nodes;
    // At the end of the list nextNode returns S_FALSE, which ends the loop. Taking the address of
    // node releases the former one, but the vector holds its own reference by then.
    for (IXMLDOMNodePtr node; list->nextNode(&node) == S_OK;) nodes.push_back(node);
    return nodes;
}

// Sets the text of every node found. Without a match the document comes back with its content
// unchanged.
_bstr_t Replace(const _bstr_t& document, const wchar_t* selection, const wchar_t* text)
{
    const IXMLDOMDocumentPtr loaded = Load(document);
    for (const IXMLDOMNodePtr& node : SelectNodes(loaded, selection)) node->put_text(_bstr_t(text));
    _bstr_t result;
    loaded->get_xml(result.GetAddress());
    return result;
}

// Empty both when nothing is found and when the first node has no text.
std::string SelectFirst(const _bstr_t& document, const wchar_t* selection)
{
    const std::vector<std::string> texts = Select(document, selection);
    return texts.empty() ? "" : texts.front();
}

// Searches depth first and returns the first display text that is not empty. An empty one counts
// as not found, so the search goes on with the next element.
std::string FindPrinted(const Bench::Element& element, const std::string& name)
{
    if (element.name.local == "DocumentVariable" && element.GetAttribute({Bench::Fdt, "name"}) == name)
        for (const auto& [attribute, value] : element.attributes)
            if (attribute.local == "display") return value;
    for (const Bench::Element& child : element.children)
        if (const std::string value = FindPrinted(child, name); !value.empty()) return value;
    return "";
}
}  // namespace

std::vector<std::string> Select(const _bstr_t& document, const wchar_t* selection)
{
    std::vector<std::string> texts;
    for (const IXMLDOMNodePtr& node : SelectNodes(Load(document), selection))
    {
        _bstr_t text;
        node->get_text(text.GetAddress());
        texts.push_back(Text(text));
    }
    return texts;
}

CWorkplace::CWorkplace()
{
    const auto show = [this](const Bench::Call& call, Bench::Reply&)
    {
        EXPECT_THAT(call.arguments[0], testing::Not(testing::HasSubstr("##")));  // a key without its text
        screen.messages.push_back(call.arguments[0]);
    };
    frame.On("OnErrorMessage", show);
    frame.On("UserDialog", show);
    frame.On("OnPrint", [this] { screen.printout = frame.GetDocumentation(Bench::OnlineParameterization); });
    // The flag is only ever set here, so an audit event that follows the mark does not take it
    // back. Settle resets it.
    frame.On("OnAuditTrailEvent", [this](const Bench::Call& call, Bench::Reply&)
             { m_hasWorkerAnswered = m_hasWorkerAnswered || call.arguments[0] == Mark; });

    m_control->progId = OnlineControlProgId;
    m_control->locksDataSet = true;
    m_control->onUpdate = [this](const CRecordingControl::Update& update) { OnUpdate(update); };
}

CWorkplace::~CWorkplace()
{
    // Goes first because it still calls the DTM, which the frame is about to close. It does
    // nothing when no control is open.
    CloseControl();
    frame.Close();
}

_bstr_t CWorkplace::GetParameters() const
{
    return Fetch(frame.GetDtm(), &IDtmParameter::GetParameters, _bstr_t(L"FDT"));
}

// Changes one attribute in the whole parameter document and hands all of it back. The result is
// the DTM's answer, which is false while it is online.
bool CWorkplace::SetNodeAddress(const wchar_t* address)
{
    return Ask(frame.GetDtm(), &IDtmParameter::SetParameters, _bstr_t(L"FDT"),
               Replace(GetParameters(), L"//ThisNode/@thisNode", address));
}

void CWorkplace::OpenControl()
{
    CloseControl();
    // Comes after CloseControl, which still looks at the lock and the upload of the old screen.
    screen = {};
    // Both must be set before the frame opens the control: without m_dtm OnUpdate drops the first
    // notifications, and the pending flag makes the first state ask for an upload.
    m_dtm = frame.GetDtm();
    m_isSessionPending = true;
    m_invokeId = frame.OpenControl(m_control, Bench::WriteFunctionCall(Bench::OnlineParameterization));

    SetItem(L"ShowDeviceLevelUI", 0);
    _variant_t isNeeded;  // the question gives a refused device another chance
    EXPECT_EQ(IDTMBaseServicesPtr(m_dtm)->GetItem(_bstr_t(L"IsIdentityCheckNeeded"), &isNeeded), S_OK);
    // Fetches the state instead of waiting for a change, as there may be none. If a notification
    // was faster, it has already cleared the pending flag.
    OnState(SelectFirst(Fetch(m_dtm, &IDTMBaseServices::GetDTMInfo), L"//@state"));
}

void CWorkplace::CloseControl()
{
    if (!m_dtm) return;
    if (screen.isLocked) Call(&IMethodInteraction::CancelMethod, _bstr_t(L""));
    Call(&IParameterAccess::CancelParameterReads, m_control->progId, VARIANT_FALSE);
    // An empty outcome means that the upload has not finished, so it is cancelled.
    if (screen.upload.empty()) Request(Type::CancelConsistencyUpload, L"CancelConsistencyUpload");
    // Null before the frame closes the control, so that late notifications are ignored.
    m_dtm = nullptr;
    frame.CloseControl(m_invokeId);
}

void CWorkplace::ShowPage(const std::vector<ParameterID>& ids)
{
    Call(&IParameterAccess::CancelParameterReads, m_control->progId, VARIANT_FALSE);
    screen.values.clear();
    // Only creates the entry. The keys of this map are the open page, and an id given twice
    // appears once.
    for (const ParameterID id : ids) screen.values[id];
    RefreshPage();
}

std::string CWorkplace::Enter(ParameterID id, const wchar_t* value)
{
    const std::string refusal =
        Text(Fetch(m_dtm, &IParameterAccess::SetEngineeringValue, Online, id, _bstr_t(value)));
    if (!refusal.empty()) return refusal;

    Refresh(id);
    // The DTM must do this at once and not queue it, so the result is false and Settle has nothing
    // more to wait for.
    EXPECT_FALSE(Request(Type::PostEditAction, ToBstr(std::to_string(id))));
    return refusal;
}

void CWorkplace::Apply()
{
    // Locked before the request goes out, so that the notification of its end finds a lock to
    // release.
    screen.isLocked = true;
    screen.writtenValues = 0;
    Request(Type::Apply);
}

void CWorkplace::ChooseMode(const wchar_t* mode)
{
    Request(Type::ConfirmMode, mode);
}

void CWorkplace::StartProcedure(const wchar_t* name)
{
    // Cleared before the start, or a page that arrives early would be lost.
    screen.pages.clear();
    screen.isLocked = true;
    EXPECT_TRUE(Call(&IMethodInteraction::StartMethod, m_control->progId, _bstr_t(name)));
}

void CWorkplace::ReadBusInformation()
{
    Request(Type::ReadBusInformation);
}

void CWorkplace::Print()
{
    Call(&IParameterAccess::CancelParameterReads, m_control->progId, VARIANT_FALSE);
    SetItem(L"PrintRequest", Bench::OnlineParameterization);
}

// Requests and notifications keep their order, so a mark behind each tells that the others are through.
void CWorkplace::Settle()
{
    constexpr int MostRounds = 50;
    unsigned requests = 0;
    int rounds = 0;
    do
    {
        ASSERT_LT(++rounds, MostRounds) << "The DTM and its control keep each other busy";
        // Reset before the mark is sent. Later, a quick answer would be wiped out and the wait
        // would never see it.
        m_hasWorkerAnswered = m_hasControlHeard = false;
        ASSERT_TRUE(Request(Type::AuditEvent, Mark));
        // Taken behind the mark, which counts as a request itself. With 7 requests before, this is
        // 8. If a notification then starts four reads, the count is 12 at the end and another
        // round follows.
        requests = m_requests;
        ASSERT_TRUE(Bench::WaitUntil([&] { return m_hasWorkerAnswered; }, std::chrono::minutes(3)));

        // Switching on and then off gives a change to off whatever the setting was, and OnUpdate
        // waits for just that.
        Call(&IDtm::PrivateDialogEnabled, VARIANT_TRUE);
        Call(&IDtm::PrivateDialogEnabled, VARIANT_FALSE);
        WaitUntil([&] { return m_hasControlHeard; });
    } while (m_requests != requests);
}

void CWorkplace::GoOnline()
{
    Create();
    Connect();
    OpenControl();
    Settle();
}

std::string CWorkplace::GetPrinted(const std::string& name) const
{
    // Before the first printout there is no document to parse.
    if (!screen.printout.length()) return "";
    return FindPrinted(Bench::ParseDocument(Bench::FromBstr(screen.printout)), name);
}

bool CWorkplace::Request(Type type, const _bstr_t& data)
{
    const bool isQueued = Call(&IParameterAccess::ManageEditSession, Online, static_cast<long>(type), data);
    // Adds 1 only if the DTM has queued the request. One that was refused or done at once gives no
    // work to wait for.
    m_requests += isQueued;
    return isQueued;
}

void CWorkplace::SetItem(const wchar_t* name, int value)
{
    EXPECT_TRUE(Call(&IDTMBaseServices::SetItem, _bstr_t(name), _variant_t(value)));
}

void CWorkplace::OnUpdate(const CRecordingControl::Update& update)
{
    if (!m_dtm) return;
    switch (update.id)
    {
    case UINotifyDTMInfo:
        // One notification can carry several of these attributes, so each is tested on its own.
        if (update.text.find("isPrivateDialogEnabled='0'") != update.text.npos) m_hasControlHeard = true;
        if (update.text.find("languageChanged='1'") != update.text.npos) screen.hasNewLanguage = true;
        if (update.text.find(" state=") != update.text.npos)
            OnState(SelectFirst(ToBstr(update.text), L"//@state"));
        break;
    case UINotifyValueChanged:
        // While locked, the page keeps its old values. The end of the apply or procedure refreshes
        // all of them.
        if (!screen.isLocked) Refresh(std::stoul(update.text));
        break;
    case UINotifyIdentityCheckFinished:
        screen.identity = update.text == "1" ? "accepted" : "refused";
        break;
    case UINotifyConsistencyFinished:
        screen.upload = update.text;
        break;
    case UINotifyApplyProgress:
        ++screen.writtenValues;
        break;
    case UINotifyMethodPage:
        OnMethodPage(ToBstr(update.text));
        break;
    case UINotifyApplyFinished:
    case UINotifyMethodFinished:
        // Refreshes only if the screen was locked, and once for each lock.
        if (std::exchange(screen.isLocked, false)) RefreshPage();
        break;
    }
}

void CWorkplace::OnState(const std::string& state)
{
    screen.state = state;
    if (state != "Online") Request(Type::Cancel);
    // The exchange stands first so that the flag is cleared in any case. Opened offline, the
    // control asks for one upload. Each later CommunicationSet asks for another, while a later
    // Online does not.
    if (std::exchange(m_isSessionPending, false) || state == "CommunicationSet")
        Request(Type::ConsistencyUpload);
    if (!screen.isLocked) RefreshPage();
}

void CWorkplace::OnMethodPage(const _bstr_t& page)
{
    screen.pages.push_back(SelectFirst(page, L"/MethodPage/ControlData/@label"));
    // A page without a clicked attribute expects no answer and is only recorded.
    if (button && !Select(page, L"//@clicked").empty())
        Call(&IMethodInteraction::SetMethodResponse, Replace(page, L"//@clicked", button));
}

void CWorkplace::Refresh(ParameterID id)
{
    // Looking first keeps the subscript below from adding a parameter that is not on the page.
    if (!screen.values.contains(id)) return;
    _bstr_t data;
    long kind = 0;
    EXPECT_EQ(IParameterAccessPtr(m_dtm)->GetParameterDescription(Online, id, &kind, data.GetAddress()),
              S_OK);
    // A value that is not available does not match the selection and becomes empty.
    std::string& value = screen.values[id] = SelectFirst(data, L"//ControlData[@available='1']/@value");
    // Removes leading blanks, so "  3" becomes "3". If there is nothing but blanks, the position
    // found is npos and the whole text goes.
    value.erase(0, value.find_first_not_of(' '));
}

// Nothing is available until the DTM tells of it.
void CWorkplace::RefreshPage()
{
    if (screen.values.empty()) return;
    std::string controls;
    for (auto& [id, value] : screen.values)
    {
        controls += Bench::Write("Control", {"tag", std::to_string(id)});
        // Emptied until UINotifyValueChanged brings each one back, so no test can take an old
        // value for a new one.
        value.clear();
    }
    const _bstr_t list = ToBstr(Bench::Write("ListOfControls", {}, controls));
    // The DTM must know every parameter of the page, available or not.
    EXPECT_EQ(Select(Fetch(m_dtm, &IParameterAccess::GetControlsData, Online, list), L"//ControlData").size(),
              screen.values.size());
    EXPECT_FALSE(Request(Type::PreEditAction, list));
    ReadPage();
}

void CWorkplace::ReadPage()
{
    // Each accepted read counts as a request, which makes Settle wait for its value.
    for (const auto& [id, value] : screen.values)
        m_requests +=
            Call(&IParameterAccess::ReadWriteParameters, Online, m_control->progId, id, VARIANT_FALSE);
}

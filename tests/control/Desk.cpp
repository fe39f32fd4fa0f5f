/*
 * Drives the real control and its DTM and finds out when both have come to rest, so that a test
 * can look at a settled state. Each control is wrapped in an object that sees the notifications of
 * the DTM first and notes them in a Tap shared with the CScreen. Settle and CatchUp send marks
 * through the DTM and wait until they come back, and Proceed waits for the pages of a procedure.
 * CDesk puts the frame, the parent and a screen together and can hold up the bus or break the
 * connection.
 */
#include "tests/control/Desk.h"

#include "DtmSpecific/ids/ParameterIds.h"
#include "framework/foundation/EditSession.h"
#include "framework/foundation/UINotificationId.h"

// What the DTM has told the control.
struct Tap
{
    unsigned awaitedEchoes = 0;  // of the test's own calls; the control does not get them
    // Settle compares this number before and after a round; the awaited echoes are left out of it,
    // or no round would ever be quiet.
    unsigned notifications = 0;
    // Only ever grows, so that Proceed can tell a new page from the one it has answered.
    unsigned methodPages = 0;
    bool showsMethodPage = false;
    bool isInNotification = false;
};

namespace
{
// Aggregates the control, and so sees its notifications.
class CTappedControl final : public CComObject<IUpdateUI>
{
public:
    explicit CTappedControl(std::shared_ptr<Tap> tap) : m_tap(std::move(tap))
    {
        // This object is the outer unknown. COM lets an aggregated object be asked only for
        // IUnknown at its creation, which is what the type of m_inner does.
        _com_util::CheckError(
            m_inner.CreateInstance(OnlineControlProgId, GetOwnUnknown(), CLSCTX_INPROC_SERVER));
    }

    STDMETHODIMP UpdateUI(long id, VARIANT data) override
    {
        const std::shared_ptr<Tap> tap = m_tap;  // the frame may let go of this object meanwhile
        const std::string text = data.vt == VT_BSTR ? Text(_bstr_t(data.bstrVal)) : "";
        if (tap->awaitedEchoes && id == UINotifyDTMInfo && text.find("isPrivateDialogEnabled") != text.npos)
        {
            --tap->awaitedEchoes;
            return S_OK;
        }

        ++tap->notifications;
        if (id == UINotifyMethodPage || id == UINotifyEditActionStarted)
        {
            ++tap->methodPages;
            tap->showsMethodPage = true;
        }
        if (id == UINotifyMethodFinished || id == UINotifyEditActionFinished) tap->showsMethodPage = false;

        // While this is set, CatchUp returns at once: an echo could not arrive before the present
        // call has ended, and waiting for it would never end.
        tap->isInNotification = true;
        const HRESULT result = IUpdateUIPtr(m_inner)->UpdateUI(id, data);
        tap->isInNotification = false;
        return result;
    }

private:
    void* FindInterface(REFIID id) override
    {
        void* found = CComObject::FindInterface(id);
        // Own interfaces come first, so the DTM finds the UpdateUI above and not that of the
        // control. By the rules of aggregation the inner query has counted a reference on this
        // object; Release takes it back, so that the result carries none.
        if (!found && m_inner && SUCCEEDED(m_inner->QueryInterface(id, &found))) Release();
        return found;
    }

    const std::shared_ptr<Tap> m_tap;
    IUnknownPtr m_inner;
};
}  // namespace

// The control takes over the first reference of the new object, hence the false. The tap is
// declared before the control, and must stay so, because it is handed on here.
CScreen::CScreen(Bench::CFrame& frame, SIZE size)
    : m_frame(frame), m_tap(std::make_shared<Tap>()),
      m_control((new CTappedControl(m_tap))->GetOwnUnknown(), false)
{
    window = std::make_unique<Bench::CControlWindow>(m_control, size);
    m_root = window->GetControlWindow();
    m_invokeId = frame.OpenControl(m_control, Bench::WriteFunctionCall(Bench::OnlineParameterization));
}

CScreen::~CScreen()
{
    EXPECT_TRUE(Close()) << "The control refuses to close";
}

bool CScreen::IsOpen() const
{
    return std::ranges::none_of(m_frame.GetCalls("OnApplicationClosed"), [&](const Bench::Call& call)
                                { return call.arguments[0] == Text(m_invokeId); });
}

bool CScreen::Close()
{
    // After a refusal nothing has been changed and Close can be called again. Once it has
    // succeeded m_control is null, so the call in the destructor asks no second time.
    if (m_control && !Ask(m_control, &IDtmActiveXControl::PrepareToRelease)) return false;
    window->Close();
    m_control = nullptr;
    m_tap->showsMethodPage = false;
    return true;
}

unsigned CScreen::GetMethodPageCount() const
{
    return m_tap->methodPages;
}

bool CScreen::IsMethodRunning() const
{
    return m_tap->showsMethodPage;
}

// What the control hears can make it ask for more, so a round is repeated until one brings no
// notification. After 50 rounds the test fails instead of hanging.
void CScreen::Settle()
{
    constexpr int MostRounds = 50;
    for (int round = 0; round < MostRounds; ++round)
    {
        const unsigned before = m_tap->notifications;
        SettleOnce();
        if (m_tap->notifications == before) return;
    }
    ADD_FAILURE() << "The DTM and its control keep each other busy";
}

// A mark through the worker's queue, and then one through the queue of notifications.
void CScreen::SettleOnce()
{
    // Shared by all screens, so that no mark equals an earlier one still in the frame's list of
    // calls.
    static unsigned marks = 0;
    const IUnknownPtr dtm = m_frame.GetDtm();
    const std::string mark = "<Settled number='" + std::to_string(++marks) + "'/>";
    const auto isThrough = [&]
    {
        const std::vector<Bench::Call> calls = m_frame.GetCalls("OnAuditTrailEvent");
        const auto isMark = [&](const Bench::Call& call) { return call.arguments[0] == mark; };
        const bool isTransactionOver =
            m_frame.GetCalls("OnEndTransaction").size() >= m_frame.GetCalls("OnStartTransaction").size();
        // A procedure that shows a page waits for an answer, so the mark might not come through
        // before then; its page ends the wait as well.
        return IsMethodRunning() || (isTransactionOver && std::ranges::any_of(calls, isMark));
    };

    Bench::DispatchMessages();
    // If the request is refused no mark will ever come, so the wait is skipped.
    if (!IsMethodRunning() &&
        Ask(dtm, &IParameterAccess::ManageEditSession, static_cast<long>(UIModeOnline),
            static_cast<long>(EditSessionRequestType::AuditEvent), _bstr_t(mark.c_str())))
        WaitUntil(isThrough);
    CatchUp();
}

void CScreen::CatchUp()
{
    if (!IsOpen() || m_tap->isInNotification) return;  // they come one after the other

    const IUnknownPtr dtm = m_frame.GetDtm();
    // Set before the two calls, as the echoes may arrive during them. The second call takes back
    // what the first has switched on.
    m_tap->awaitedEchoes = 2;
    Ask(dtm, &IDtm::PrivateDialogEnabled, VARIANT_TRUE);
    Ask(dtm, &IDtm::PrivateDialogEnabled, VARIANT_FALSE);
    WaitUntil([&] { return !m_tap->awaitedEchoes || !IsOpen(); });
    Bench::DispatchMessages();
}

void CScreen::Visit(const std::wstring& path)
{
    EXPECT_TRUE(ShowPage(path)) << path;
    Settle();
}

void CScreen::Use(UIActionId id)
{
    EXPECT_TRUE(Press(id)) << "Button " << id;
    Settle();
}

void CScreen::Proceed(const std::wstring& caption)
{
    const unsigned seen = GetMethodPageCount();
    // At the start of a procedure none is running yet, so the end counts as a result only if one
    // was running before the press.
    const bool answers = IsMethodRunning();
    ASSERT_TRUE(Press(caption)) << caption << " among " << testing::PrintToString(ReadPage());
    WaitUntil([&] { return GetMethodPageCount() > seen || (answers && !IsMethodRunning()); });
    Settle();
}

CDesk::CDesk()
{
    frame.On("OnPrint", [this] { printout = frame.GetDocumentation(Bench::OnlineParameterization); });
}

CDesk::~CDesk()
{
    // The destructor of the screen closes the control, which may ask this question, so the answer
    // must be ready first. The frame goes last, since the screen still uses it.
    frame.Press("buttonNo");  // to the question about open edits
    screen.reset();
    frame.Close();
}

CScreen& CDesk::OpenControl()
{
    // The assignment alone would build the new control while the old one is still open.
    screen.reset();
    screen = std::make_unique<CScreen>(frame);
    Bench::DispatchMessages();
    return *screen;
}

CScreen& CDesk::GoOnline()
{
    Create();
    Connect();
    OpenControl().Settle();
    return *screen;
}

void CDesk::SettleWith(CScreen& other)
{
    for (CScreen* const control : {&other, screen.get(), &other}) control->Settle();
}

void CDesk::OccupyBus()
{
    // The stop must be set before the read is sent, and the wait makes sure that the read has
    // reached it; only then do later requests queue up behind.
    parent.HoldAt("FmsRead");
    Ask(frame.GetDtm(), &IParameterAccess::ReadWriteParameters, long{UIModeOnline}, _bstr_t(L"Another"),
        static_cast<long>(Ids::AOTB::TEMP), VARIANT_TRUE);
    WaitUntil([&] { return parent.IsHolding(); });
}

void CDesk::BreakConnection(CScreen& witness)
{
    const size_t changes = frame.GetCalls("OnOnlineStateChanged").size();
    parent.EndConnections();
    EXPECT_TRUE(frame.WaitFor("OnOnlineStateChanged", changes + 1));
    witness.CatchUp();
    // Comes last, so that held work goes on only when the frame and the witness know of the break.
    parent.Resume();
}

std::vector<std::string> CDesk::GetDialogs() const
{
    std::vector<std::string> documents;
    for (const Bench::Call& call : frame.GetCalls("UserDialog")) documents.push_back(call.arguments[0]);
    return documents;
}

std::vector<std::string> CDesk::GetErrors() const
{
    std::vector<std::string> errors;
    for (const Bench::Call& call : frame.GetCalls("OnErrorMessage")) errors.push_back(call.arguments[0]);
    return errors;
}

CControlLibraryTest::~CControlLibraryTest()
{
    const HMODULE library = GetModuleHandleW(L"Qerit_FF_ZODOvovid.dll");
    // CDesk is the later base of CControlTest and is destroyed first, so the screen and the frame
    // are gone by now. S_OK means that no object of the library is left; a library that is not
    // loaded ends the wait at once.
    WaitUntil([&] { return !library || GetExport<HRESULT WINAPI()>(library, "DllCanUnloadNow")() == S_OK; });
}

#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "bench/frame/Call.h"
#include "bench/frame/Project.h"
#include "bench/frame/Wait.h"
#include "platform/interfaces/FdtInterfaces.h"

namespace Bench
{
class CContainer;

// Documents as a frame sends them. Levels: observer, operator, maintenance, planningEngineer.
_bstr_t WriteUserInformation(const std::string& userLevel = "planningEngineer");
_bstr_t WriteFunctionCall(long functionId);
_bstr_t GetFirstDeviceType(const IUnknownPtr& dtm);  // of those that it offers

// A frame application as one DTM sees it; several share a project:
//
//     Bench::CFrame frame;
//     frame.Create(dtm);
//     frame.Connect(parent.GetCommunication());
//     frame.Refuse("LockDataSet");
//     frame.On("OnPreparedToRelease", [&] { frame.Drop(); });
//     frame.Release();
//
// It belongs to the single-threaded apartment that made it, and calls from others arrive only while that
// thread dispatches messages. A step that the DTM refuses or never finishes throws std::runtime_error.
class CFrame
{
public:
    explicit CFrame(const std::string& systemTag = "FV-101",
                    std::shared_ptr<CProject> project = std::make_shared<CProject>());
    ~CFrame();  // closes
    CFrame(const CFrame&) = delete;
    CFrame& operator=(const CFrame&) = delete;

    _bstr_t GetSystemTag() const;
    IFdtContainerPtr GetContainer() const;
    CProject& GetProject() const { return *m_project; }
    IUnknownPtr GetDtm() const { return m_dtm; }  // a smart pointer of any of its interfaces takes this

    // The life cycle. Create and Open end in the state Configured. Before the frame takes another DTM it
    // closes the last. Inside a call from the DTM's worker, Disconnect and Release wait for it in vain.
    void SetUserInformation(const _bstr_t& document) { m_userInformation = document; }
    void Create(IUnknown* dtm, const _bstr_t& deviceType = {});  // else the first that the DTM offers
    void Open(IUnknown* dtm);                                    // with its data set in the project
    void Attach(IUnknown* dtm);                                  // the caller takes all steps but Save
    void Connect(IFdtCommunication* communication);
    void Disconnect();  // waits for OnPreparedToReleaseCommunication
    void Save();        // into the project
    void Release();     // disconnects, waits for OnPreparedToRelease and drops
    void Drop();        // lets go of DTM and controls without a word
    void Close();       // releases what Create or Open has begun; what is still open then is a breach

    _bstr_t GetDocumentation(long functionId);  // what a frame prints

    // The frame holds a control until OnApplicationClosed, and closes it when the DTM asks for that.
    _bstr_t OpenControl(IUnknown* control, const _bstr_t& functionCall);  // gives the invoke id
    void CloseControl(const _bstr_t& invokeId);

    // A child below a channel of the DTM. CreateChild adds one without an object and answers its tag.
    void AddChild(const std::string& systemTag, IUnknown* dtm, const std::string& channelPath);

    // The answers. Left alone, the frame accepts everything, saves inside SaveRequest and presses a dialog's
    // default button. A method has one handler: each of these replaces the last.
    void On(const std::string& method, const Handler& handler);
    void On(const std::string& method, const std::function<void()>& action);
    void Refuse(const std::string& method);
    void Fail(const std::string& method, HRESULT result = E_FAIL);
    void Answer(const std::string& method, const std::string& text);
    void Press(const std::string& button);   // in every dialog: "buttonYes"
    void Accept(const std::string& method);  // as if left alone
    void SaveLate(bool late = true);         // SaveRequest is accepted, and nothing is saved before Save
    void LeaveOut(const IID& interfaceId);   // before another apartment has asked: its proxy remembers

    // The record: what came since the last Take.
    std::vector<std::string> TakeCalls();    // as Call::ToString writes them
    std::vector<std::string> TakeMethods();  // without arguments
    std::vector<Call> GetCalls(const std::string& method) const;
    [[nodiscard]] bool WaitFor(const std::string& method, size_t count = 1) const;

    bool IsLocked() const;
    bool ShowsProgress() const;

    // What a DTM must not do: call from another thread without a proxy, under another's tag or after
    // OnPreparedToRelease; lock twice; give back what it has not taken; leave a lock, a child DTM or a
    // progress display behind.
    std::vector<std::string> TakeBreaches();

private:
    enum class Stage
    {
        Attached,
        Starting,  // Create or Open has begun
        Configured,
    };

    void Configure();
    void Await(const std::string& event, const std::function<bool()>& hasCome) const;
    void React(const Call& call, Reply& reply);

    const std::vector<IUnknownPtr>
        m_libraries;  // unless somebody holds them, COM reads them anew for each call
    const std::shared_ptr<CProject> m_project;
    CContainer* const m_container;
    _bstr_t m_userInformation = WriteUserInformation();
    IUnknownPtr m_dtm;
    std::map<std::string, IDtmActiveXControlPtr> m_controls;  // by invoke id
    unsigned m_openedControls = 0;
    unsigned m_lastSaveBegun = 0;
    unsigned m_lastSaveStored = 0;
    bool m_savesLate = false;
    Stage m_stage = Stage::Attached;
    bool m_isConnected = false;
};
}  // namespace Bench

#pragma once

#include <map>
#include <string>
#include <vector>

#include "DtmSpecific/ids/ParameterIds.h"
#include "framework/foundation/EditSession.h"
#include "tests/system/SystemTest.h"

constexpr wchar_t ClearStickSlipCount[] = L"DiagBlock__METHOD__clear_stick_slip_count_method";  // asks first

// The texts of the nodes that a selection finds.
std::vector<std::string> Select(const _bstr_t& document, const wchar_t* selection);

// An engineer's desk: a frame, a positioner below its parent, and a control without a window that calls the
// DTM and answers its notifications as the online control does. The actions only begin their work.
class CWorkplace
{
public:
    // What the user has seen.
    struct Screen
    {
        std::string state;
        std::string identity;                       // the outcome of the last check
        std::string upload;                         // the outcome of the last consistency upload
        std::map<ParameterID, std::string> values;  // of the open page; empty while one is not available
        std::vector<std::string> pages;             // the texts of the last procedure
        std::vector<std::string> messages;          // the errors and dialogs of the frame
        _bstr_t printout;
        unsigned writtenValues = 0;  // by the last apply
        bool isLocked = false;       // by an apply or a procedure
        bool hasNewLanguage = false;
    };

    CWorkplace();
    ~CWorkplace();

    // The frame.
    void Create() { frame.Create(Bench::CreateProduct()); }
    void Open() { frame.Open(Bench::CreateProduct()); }
    void Connect() { frame.Connect(parent.GetCommunication()); }
    _bstr_t GetParameters() const;
    bool SetNodeAddress(const wchar_t* address);

    // The control.
    void OpenControl();  // on a screen without a past
    void CloseControl();
    void ShowPage(const std::vector<ParameterID>& ids);
    void ReadPage();                                          // once more, as in each cycle
    std::string Enter(ParameterID id, const wchar_t* value);  // gives the reason of a refusal
    void Apply();
    void ChooseMode(const wchar_t* mode);
    void StartProcedure(const wchar_t* name);
    void Print();               // returns when the frame has the printout
    void ReadBusInformation();  // which our control never does

    // Until the DTM has done all that it was asked, and the control has heard of it.
    void Settle();
    void GoOnline();  // a new DTM, settled
    std::string GetPrinted(const std::string& name) const;

    Bench::CParent parent;
    Bench::CPositioner& positioner = parent.GetPositioner();
    Screen screen;
    const wchar_t* button = L"ok";  // pressed on each page of a procedure; null leaves it waiting
    CStrictFrame frame;

private:
    template <class Method, class... Arguments>
    bool Call(Method method, const Arguments&... arguments)
    {
        return Ask(m_dtm, method, arguments...);
    }
    bool Request(EditSessionRequestType type, const _bstr_t& data = L"");
    void SetItem(const wchar_t* name, int value);

    void OnUpdate(const CRecordingControl::Update& update);
    void OnState(const std::string& state);
    void OnMethodPage(const _bstr_t& page);
    void Refresh(ParameterID id);
    void RefreshPage();

    CRecordingControl::CPointer m_control;
    IUnknownPtr m_dtm;  // while the control is open
    _bstr_t m_invokeId;
    bool m_isSessionPending = false;
    unsigned m_requests = 0;  // that may have given the DTM more work
    bool m_hasWorkerAnswered = false;
    bool m_hasControlHeard = false;
};

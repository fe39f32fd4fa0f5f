#pragma once

#include <functional>
#include <map>
#include <string>
#include <vector>

#include <gmock/gmock.h>

#include "framework/dtm/StringObject.h"
#include "framework/dtm/base/DTMObject.h"
#include "tests/support/ComCalls.h"
#include "tests/support/StrictFrame.h"
#include "tests/support/Text.h"

inline constexpr wchar_t ProtocolId[] = L"036D1691-387B-11D4-86E1-00E0987270B9";
inline constexpr wchar_t OperationPhaseDocument[] =
    L"<FDT xmlns='x-schema:FDTOperationPhaseSchema.xml' operationPhase='engineering'/>";
inline constexpr CLSID TestClassId = {0x7E57, 1, 2, {3}};
constexpr long CommandFunction = 7;
constexpr long ControlFunction = 8;

_bstr_t WriteDeviceType(const _bstr_t& name = L"Valve", const _bstr_t& protocolId = ProtocolId);
_bstr_t WriteParameters(const _bstr_t& tag);

// What the hooks of a device DTM were asked, and how they answer. It outlives the DTM.
struct Hooks
{
    std::vector<std::string> calls;
    std::map<std::string, std::function<bool()>> answers;  // the others say yes
    bool signalsLater = false;                             // after PrepareToReleaseCommunication
    _bstr_t information;                                   // a finished document
    long livingDTMs = 0;

    bool Ask(const std::string& hook, const _bstr_t& argument = {});
    void Refuse(const std::string& hook);
    void Fail(const std::string& hook);
    std::vector<std::string> Take() { return std::exchange(calls, {}); }
};

// The least that a device DTM is: one device type, two stored texts and two functions.
class CTestDTM : public CDTMBase
{
public:
    ~CTestDTM() override { --m_hooks->livingDTMs; }
    void SetHooks(Hooks& hooks);

    CStringObject tag;
    CStringObject deviceData;  // never empty

    _bstr_t Callback_GetInstanceText() const override { return tag.GetValue(); }
    _bstr_t Callback_GetVersionInfo() const override { return L"1.2.3"; }
    void Callback_GetClassID(CLSID* classId) override { *classId = TestClassId; }
    void Callback_SetLanguage(const _bstr_t& lcid) override { m_hooks->Ask("SetLanguage", lcid); }
    bool Callback_IsDeviceTypeSupported(CDeviceType& type) override;
    void Callback_Initialize(CDeviceType& type) override;
    bool Callback_SetCommunication() override { return m_hooks->Ask("SetCommunication"); }
    bool Callback_PrepareToReleaseCommunication(bool& pending) override;
    bool Callback_ReleaseCommunication() override { return m_hooks->Ask("ReleaseCommunication"); }
    bool Callback_PrepareToRelease() override { return m_hooks->Ask("PrepareToRelease"); }
    bool Callback_PrepareToDelete() override { return m_hooks->Ask("PrepareToDelete"); }
    bool Callback_ExecuteFunction(long, const _bstr_t& invokeId, _bstr_t&, bool&) override
    {
        return m_hooks->Ask("ExecuteFunction", invokeId);
    }
    _bstr_t Callback_GetInformationXML() override { return m_hooks->information; }
    void Callback_GetInformation(CDTMInformationDocument& document) override;
    _bstr_t Callback_GetDeviceIdentificationInformation(CDeviceType&, const _bstr_t&) override
    {
        return L"<Identification/>";
    }
    bool Callback_SetParameterDocument(CDTMParameterDocument& document) override;
    void Callback_OnPersistenceEvent(LibraryNotification event) override;
    void Callback_OnChildParameterChanged(const _bstr_t& child) override
    {
        m_hooks->Ask("ChildChanged", child);
    }
    void Callback_GetItem(const _bstr_t& name, _variant_t& value) override;
    bool Callback_SetItem(const _bstr_t& name, const _variant_t& value) override;

protected:
    IFdtChannelCollectionPtr OnCreateChannelCollection() override;

private:
    Hooks* m_hooks = nullptr;
};

// A DTM and its frame. At the end the DTM is released from whatever state it is in, and must be gone.
class CDTMTest : public testing::Test
{
protected:
    CDTMTest() { TakeLog(); }
    ~CDTMTest() override { End(); }

    // A DTM in state Up, which only the frame and the DTM itself hold. Gives what its creation answers.
    HRESULT Make();
    void Create();  // a new one in state Configured, saved, with empty records
    void End();
    void ForgetRecords();

    template <class Pointer>
    Pointer Get() const
    {
        return frame.GetDtm();
    }

    static std::string
    TakeLog(LogLevel level = LOG_LEVEL_ERROR);  // the entries of this level since the last call

    Hooks hooks;
    CStrictFrame frame;
    CTestDTM* dtm = nullptr;
};

std::string ErrorEvent(ErrorCode code);  // as the frame records it

#pragma once

#include <optional>

#include "framework/foundation/EditSession.h"
#include "framework/foundation/IdGenerator.h"
#include "framework/foundation/UserMessage.h"
#include "framework/foundation/ValueType.h"
#include "platform/interfaces/FdtInterfaces.h"

// The DTM as the edit model calls it: always for the online data set, and in the name of this control. Unless
// a comment says otherwise, a call that fails throws a _com_error. So does every call without a DTM, which
// ends whatever was under way when the frame closed the control.
class CDtmAccess
{
public:
    void Attach(IUnknown* dtm, const _bstr_t& progId);  // the interfaces that it lacks stay null
    void Detach();

    void SetLevel(bool isDeviceLevel) { m_isDeviceLevel = isDeviceLevel; }  // that the DTM describes

    bool HasUserInteraction() const { return m_userInteraction != nullptr; }
    IParameterAccessPtr GetParameterAccess() const { return m_parameterAccess; }  // or null

    _bstr_t GetDtmInfo() const;
    std::optional<_variant_t> GetItem(const _bstr_t& name) const;  // nothing when the DTM refuses
    _bstr_t GetItemText(const _bstr_t& name) const;  // empty when it has none; a switch is "True" or "False"
    void SetItem(const _bstr_t& name, const _variant_t& value) const;  // a refusal is ignored
    void CloseRequest(const _bstr_t& invokeId) const;                  // a refusal is ignored
    void AllowIdentityCheck() const;  // of a device that the DTM has refused or given up

    _bstr_t GetLayoutDescription() const;
    _bstr_t GetBlockLevelLayout(long viewId) const;  // of one view, on either level
    _bstr_t GetControlsData(const _bstr_t& listOfControls) const;
    _bstr_t GetParameterDescription(ParameterID id) const;

    // Into the working copy. The answer is empty, or the reason of the refusal.
    _bstr_t SetEngineeringValue(ParameterID id, const _bstr_t& value) const;

    // They answer whether the DTM has queued it.
    bool ReadParameter(ParameterID id) const;
    bool QueueParameterWrite(ParameterID id) const;
    bool ManageEditSession(EditSessionRequestType type, const _bstr_t& data = L"") const;
    void CancelParameterReads() const;  // its own; not those of other controls, nor of the header

    void ShowMessage(UserMessageType type, const _bstr_t& title, const _bstr_t& text) const;
    UserMessageAnswer AskUser(const _bstr_t& title, const _bstr_t& text, UserMessageButtons buttons,
                              UserMessageDefault defaultButton) const;

private:
    void SelectLevel() const;
    template <class Call>
    _bstr_t GetPresentValues(Call call) const;

    IDTMBaseServicesPtr m_services;
    IParameterAccessPtr m_parameterAccess;
    IUserInteractionPtr m_userInteraction;
    _bstr_t m_progId;
    bool m_isDeviceLevel = true;
    mutable unsigned m_changeCount = 0;                    // how often it has changed the working copy
    const _bstr_t m_requester = CIdGenerator().GetUuid();  // of reads and writes
};

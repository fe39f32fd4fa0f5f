#include "DeviceModel/methods/BuiltInLibrary.h"

#include "DeviceModel/methods/BuiltInCommunication.h"
#include "DeviceModel/methods/BuiltInInput.h"
#include "DeviceModel/methods/BuiltInMessages.h"
#include "DeviceModel/methods/BuiltInValues.h"
#include "DeviceModel/methods/MethodCopy.h"
#include "framework/foundation/Guard.h"

CBuiltInLibraryBase::CBuiltInLibraryBase(const _bstr_t& title, const CMethodEnvironment& environment)
    : m_title(title), m_environment(environment), m_dialog(environment)
{
}

void CBuiltInLibraryBase::PrepareRun()
{
    m_savesValues = false;
    m_dialog.ForgetCancel();
}

void CBuiltInLibraryBase::SetRunContext(CVirtualMemory* store, bool worksOnCopy)
{
    m_store = store;
    m_worksOnCopy = worksOnCopy;
}

CVirtualMemory& CBuiltInLibraryBase::GetStore() const
{
    if (!m_store) throw CBaseException("CBuiltInLibraryBase::GetStore", ErrorNotInitialized);
    return *m_store;
}

CMethodCopy& CBuiltInLibraryBase::GetMethodCopy() const
{
    return dynamic_cast<CMethodCopy&>(GetStore());
}

BuiltInResult CBuiltInLibraryBase::Execute(CBuiltInBasicBase&& builtIn)
{
    ExecuteBuiltIn(builtIn);
    return builtIn.GetReturnCode();
}

BuiltInResult CBuiltInLibraryBase::PutFloatValue(ParameterID id, float value)
{
    return Execute(CBuiltInPutFloatValue(GetStore(), id, value));
}

BuiltInResult CBuiltInLibraryBase::GetFloatValue(ParameterID id, CFloatParameter& variable)
{
    return Execute(CBuiltInGetFloatValue(GetStore(), id, variable));
}

BuiltInResult CBuiltInLibraryBase::PutUnsignedValue(ParameterID id, DWORD value)
{
    return Execute(CBuiltInPutUnsignedValue(GetStore(), id, value));
}

BuiltInResult CBuiltInLibraryBase::GetUnsignedValue(ParameterID id, CUInt32Parameter& variable)
{
    return Execute(CBuiltInGetUnsignedValue(GetStore(), id, variable));
}

template <class BuiltIn, class... Ids>
BuiltInResult CBuiltInLibraryBase::Communicate(Ids... ids)
{
    if (!m_worksOnCopy) return BuiltInResult::Success;
    BuiltIn builtIn(GetMethodCopy(), m_environment, ids...);
    RunBuiltIn(builtIn);
    return builtIn.GetResult();
}

BuiltInResult CBuiltInLibraryBase::SendValue(ParameterID id)
{
    return Communicate<CBuiltInSendValue>(id);
}

BuiltInResult CBuiltInLibraryBase::SendAllValues()
{
    return Communicate<CBuiltInSendAllValues>();
}

BuiltInResult CBuiltInLibraryBase::ReadValue(ParameterID id)
{
    return Communicate<CBuiltInReadValue>(id);
}

PageContext CBuiltInLibraryBase::GetPageContext() const
{
    return {m_title, m_environment, m_localVariables};
}

void CBuiltInLibraryBase::PutMessage(const _bstr_t& text, const ShownParameters& ids)
{
    CBuiltInPutMessage page(GetPageContext(), text, ids);
    RunUIBuiltIn(page);
}

BuiltInResult CBuiltInLibraryBase::Acknowledge(const _bstr_t& text, const ShownParameters& ids)
{
    CBuiltInAcknowledge page(GetPageContext(), text, ids);
    RunUIBuiltIn(page);
    return BuiltInResult::Success;
}

BuiltInResult CBuiltInLibraryBase::AcknowledgeIgnoreResult(const _bstr_t& text, const ShownParameters& ids)
{
    return Acknowledge(text, ids);
}

BuiltInResult CBuiltInLibraryBase::DisplayMessage(const _bstr_t& text, const ShownParameters& ids)
{
    CBuiltInDisplayMessage page(GetPageContext(), m_dialog, text, ids);
    RunUIBuiltIn(page);
    return BuiltInResult::Success;
}

BuiltInResult CBuiltInLibraryBase::DelayFor(DWORD seconds, const _bstr_t& text, const ShownParameters& ids)
{
    CBuiltInDelayFor page(GetPageContext(), m_dialog, seconds, text, ids);
    RunUIBuiltIn(page);
    return BuiltInResult::Success;
}

DWORD CBuiltInLibraryBase::SelectFromList(const _bstr_t& prompt, const ShownParameters& ids,
                                          const _bstr_t& options)
{
    CBuiltInSelectFromList page(GetPageContext(), prompt, ids, options);
    RunUIBuiltIn(page);
    return page.GetSelection();
}

BuiltInResult CBuiltInLibraryBase::SelectFromMenu(const _bstr_t& prompt, const ShownParameters& ids,
                                                  const _bstr_t& options, CInt32Parameter& selection)
{
    CBuiltInSelectFromMenu page(GetPageContext(), prompt, ids, options);
    RunUIBuiltIn(page);
    selection = page.GetSelection();
    return BuiltInResult::Success;
}

BuiltInResult CBuiltInLibraryBase::GetDevVarValue(const _bstr_t& prompt, const ShownParameters& ids,
                                                  ParameterID id)
{
    CBuiltInGetDevVarValue page(GetPageContext(), prompt, ids, *GetStore().GetPrimitiveParameter(id));
    RunUIBuiltIn(page);
    return page.GetResultCode();
}

void CBuiltInLibraryBase::MethodAbort(const _bstr_t& text)
{
    Pause(0);  // throws after a cancel that came before this page
    try
    {
        PutMessage(text);
    }
    catch (const cancel_exception&)  // there is nothing left to cancel
    {
    }
    throw CBuiltInAbortException(AbortCode::MethodAbort, text);
}

void CBuiltInLibraryBaseProfibusFF::SaveValues()
{
    if (HasValuesToSave()) CBuiltInSaveValues(GetMethodCopy()).Execute();
}

void CFFBuiltInLibrary::RunBuiltIn(CBuiltinComBase& builtIn)
{
    const CLocation here("CFFBuiltInLibrary::RunBuiltIn");
    const auto run = [&]
    {
        try
        {
            builtIn.Execute();
        }
        catch (const CBuiltInAbortException& abort)  // the log would not know its text
        {
            throw CBaseException(here, ErrorUnknown, abort.GetText());
        }
    };
    Guard(here, run);
}

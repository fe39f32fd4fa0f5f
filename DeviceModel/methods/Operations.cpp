#include "DeviceModel/methods/Operations.h"

#include "DeviceModel/methods/MethodEnvironment.h"
#include "framework/foundation/NotificationSink.h"
#include "framework/foundation/StringUtilities.h"
#include "framework/foundation/UINotificationId.h"

namespace
{
void LogSecondStart(IDeviceModelLogger& logger, const _bstr_t& userInterface)
{
    if (userInterface.length())
        logger.Log(SeverityError, L"Possible Corruption in Method Layer.",
                   L"There is a method call while another method is running. The Method is not executed!");
    else
        logger.Log(SeverityWarning,
                   L"Possible endless recursion in Method Layer. The Method is not executed!",
                   L"There is a method call while another method is running. This is probably an Action "
                   L"which is calling another action");
}
}  // namespace

COperations::COperations(CMethodEnvironment& environment)
    : m_environment(environment), m_store(environment.GetCommonServices())
{
    environment.SetMethodStore(&m_store);
}

bool COperations::StartMethod(DWORD methodId, const _bstr_t& userInterface)
{
    return Run(methodId, userInterface, {});
}

bool COperations::StartMethodByName(const _bstr_t& name, const _bstr_t& userInterface,
                                    const std::function<bool()>& isCancelled)
{
    if (!m_environment.GetCommonServices().GetNameLookup()->HasName(name))
        ReleaseUserInterface(userInterface);
    return Run(GetMethodId(name), userInterface, isCancelled);
}

bool COperations::Run(DWORD methodId, const _bstr_t& userInterface, const std::function<bool()>& isCancelled)
{
    IMethod* const method = Begin(methodId, userInterface, isCancelled);
    if (!method)
    {
        ReleaseUserInterface(userInterface);
        return true;
    }
    try
    {
        method->Run(L"", userInterface, nullptr);
    }
    catch (...)
    {
        End();
        ReleaseUserInterface(userInterface);
        throw;
    }
    End();
    return true;
}

bool COperations::CancelMethod(const _bstr_t& userInterface)
{
    CAutoLock lock(m_section);  // so that the cancel cannot slip into the next run
    if (m_running)
    {
        const bool isMeant = !userInterface.length() || ToView(userInterface) == ToView(m_userInterface);
        if (isMeant) m_running->Abort();
        return isMeant;
    }
    lock.Unlock();
    m_environment.GetLogger().Log(SeverityWarning, L"Corruption in Method Layer",
                                  L"There is a cancel but no method is running.");
    return false;
}

bool COperations::CanCloseWithoutAbortMethods() const
{
    const IMethod* const method = GetRunningMethod();
    return !method || !method->HasAbortMethods();
}

bool COperations::MethodResponse(const _bstr_t& answer)
{
    if (IMethod* const method = GetRunningMethod())
    {
        method->SetResponse(answer);
        return true;
    }
    m_environment.GetLogger().Log(SeverityError, L"There was a response for a method which is not running",
                                  answer);
    return false;
}

IMethod* COperations::GetMethod(DWORD methodId) const
{
    return m_store.GetMethod(methodId);
}

IMethod* COperations::GetMethodByName(const _bstr_t& name) const
{
    return m_store.GetMethod(GetMethodId(name));
}

bool COperations::IsMethodRunning() const
{
    return GetRunningMethod() != nullptr;
}

DWORD COperations::GetMethodId(const _bstr_t& name) const
{
    return m_environment.GetCommonServices().GetNameLookup()->GetIDForName(name);
}

IMethod* COperations::GetRunningMethod() const
{
    const CAutoLock lock(m_section);
    return m_running;
}

IMethod* COperations::Begin(DWORD methodId, const _bstr_t& userInterface,
                            const std::function<bool()>& isCancelled)
{
    const CAutoLock lock(m_section);  // a cancel comes before the question, or finds the method running
    if (m_running)
    {
        LogSecondStart(m_environment.GetLogger(), userInterface);
        return nullptr;
    }
    IMethod* const method = m_store.GetMethod(methodId);
    if (!method || (isCancelled && isCancelled())) return nullptr;

    method->PrepareRun();
    m_userInterface = userInterface;
    m_running = method;
    return method;
}

void COperations::End()
{
    const CAutoLock lock(m_section);
    m_running = nullptr;
}

// It waits in method mode from its request on. If its own method runs, the end of that one releases it.
void COperations::ReleaseUserInterface(const _bstr_t& userInterface) const
{
    if (!userInterface.length()) return;
    {
        const CAutoLock lock(m_section);
        if (m_running && ToView(m_userInterface) == ToView(userInterface)) return;
    }
    m_environment.GetUIManager().NotifyControl(userInterface, UINotifyMethodFinished, L"");
}

#pragma once

#include "DeviceModel/methods/MethodStore.h"
#include "DeviceModel/parameters/Operations.h"
#include "framework/foundation/AutoLock.h"

class CMethodEnvironment;

// The method layer. A method runs on the thread that starts it; cancel and answers come from another one.
// A user interface that asks for a method always hears of an end, also when nothing could run.
class COperations : public IOperations
{
public:
    explicit COperations(CMethodEnvironment& environment);  // gives the environment its method store

    bool StartMethod(DWORD methodId, const _bstr_t& userInterface) override;
    bool StartMethodByName(const _bstr_t& name, const _bstr_t& userInterface,
                           const std::function<bool()>& isCancelled) override;
    bool CancelMethod(const _bstr_t& userInterface) override;
    bool CanCloseWithoutAbortMethods() const override;
    bool MethodResponse(const _bstr_t& answer) override;
    IMethod* GetMethod(DWORD methodId) const override;
    IMethod* GetMethodByName(const _bstr_t& name) const override;
    bool IsMethodRunning() const override;

private:
    DWORD GetMethodId(const _bstr_t& name) const;
    IMethod* GetRunningMethod() const;
    bool Run(DWORD methodId, const _bstr_t& userInterface, const std::function<bool()>& isCancelled);
    // Null when it is not to run, or cannot, which is logged.
    IMethod* Begin(DWORD methodId, const _bstr_t& userInterface, const std::function<bool()>& isCancelled);
    void End();
    void ReleaseUserInterface(const _bstr_t& userInterface) const;

    CMethodEnvironment& m_environment;
    CMethodStore m_store;
    mutable CCriticalSection m_section;  // for the two below; never held during a run
    IMethod* m_running = nullptr;
    _bstr_t m_userInterface;  // that has asked for the running method
};

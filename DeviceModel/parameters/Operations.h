#pragma once

#include <functional>

#include "platform/com/Com.h"

class IMethod;

// Runs the methods of the device, one at a time.
class IOperations
{
public:
    virtual ~IOperations() = default;
    // Both return when the method has ended.
    virtual bool StartMethod(DWORD methodId, const _bstr_t& userInterface) = 0;
    // It does not begin if it is cancelled already. From that question on CancelMethod finds it.
    virtual bool StartMethodByName(const _bstr_t& name, const _bstr_t& userInterface,
                                   const std::function<bool()>& isCancelled = {}) = 0;
    virtual bool CancelMethod(const _bstr_t& userInterface = {}) = 0;  // only that of this one, if named
    virtual bool CanCloseWithoutAbortMethods() const = 0;
    virtual bool MethodResponse(const _bstr_t& answer) = 0;
    virtual IMethod* GetMethod(DWORD methodId) const = 0;  // or null
    virtual IMethod* GetMethodByName(const _bstr_t& name) const = 0;
    virtual bool IsMethodRunning() const = 0;
};

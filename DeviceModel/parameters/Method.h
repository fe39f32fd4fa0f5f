#pragma once

#include "platform/com/Com.h"

// What a built-in tells the method that called it.
enum class BuiltInResult : LONG
{
    Success = 0,
    CommunicationFailure = 2,
    Refused = 3,

    // The built-ins for strings and assignments answer with a truth value instead.
    NotDone = 0,
    Done = 1,
};

// A procedure that the user starts, or an action around the reading or writing of a parameter.
class IMethod
{
public:
    virtual ~IMethod() = default;

    // Returns when the method has ended. An abort method shows its pages where its calling method does.
    virtual _bstr_t Run(const _bstr_t& argument, const _bstr_t& userInterface, IMethod* callingMethod) = 0;
    // Abort and SetResponse come from another thread while Run waits.
    virtual void Abort() = 0;
    virtual void SetResponse(const _bstr_t& answer) = 0;
    virtual bool WasCancelled() const = 0;  // in its last run, before it had ended
    // Forgets what the last run and a late Abort have left; called before the method counts as running.
    virtual void PrepareRun() = 0;
    virtual _bstr_t GetPageText() const = 0;  // the name of the user interface that gets the pages

    // Abort methods run after a run that was cancelled, aborted or has failed.
    virtual BuiltInResult AddAbortMethod(IMethod& method) = 0;  // refused when the list is full
    virtual bool HasAbortMethods() const = 0;
    virtual IMethod* GetActiveAbortMethod() const = 0;  // or null
    virtual IMethod* GetCallingMethod() const = 0;      // null unless this runs as an abort method
    virtual bool IsRunAsAbortMethod() const = 0;
    virtual void SetRunAsAbortMethod(bool runAsAbortMethod) = 0;  // holds for the next run only

    virtual DWORD GetId() const = 0;
    virtual _bstr_t GetName() const = 0;

    // Label, help and button text are language keys.
    virtual _bstr_t GetLabel() const = 0;
    virtual void SetLabel(const _bstr_t& key) = 0;
    virtual _bstr_t GetHelp() const = 0;
    virtual void SetHelp(const _bstr_t& key) = 0;
    virtual bool HasButtonText() const = 0;
    virtual _bstr_t GetButtonText() const = 0;
    virtual void SetButtonText(const _bstr_t& key) = 0;
    virtual bool HasIcon() const = 0;
    virtual _bstr_t GetIcon() const = 0;
    virtual void SetIcon(const _bstr_t& key) = 0;

    virtual bool GetOptionFlag() const = 0;  // for the method's button in a menu
    virtual void SetOptionFlag(bool option) = 0;
    virtual bool GetShowStartScreen() const = 0;
    virtual void SetShowStartScreen(bool show) = 0;
};

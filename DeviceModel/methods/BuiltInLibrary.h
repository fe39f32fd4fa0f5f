#pragma once

#include "DeviceModel/methods/BuiltInBase.h"
#include "DeviceModel/methods/MethodDialog.h"
#include "DeviceModel/parameters/NumericParameter.h"

class CVirtualMemory;
class ILocalVariableAccess;
struct PageContext;

// The built-ins that the body of a method calls. Each method has a library of its own.
class CBuiltInLibraryBase
{
public:
    CBuiltInLibraryBase(const _bstr_t& title, const CMethodEnvironment& environment);
    CBuiltInLibraryBase(const CBuiltInLibraryBase&) = delete;
    CBuiltInLibraryBase& operator=(const CBuiltInLibraryBase&) = delete;
    virtual ~CBuiltInLibraryBase() = default;

    // Values in the store of the run; nothing goes to the device. A parameter of another type is refused, a
    // number outside the parameter's range is not.
    BuiltInResult PutFloatValue(ParameterID id, float value);
    BuiltInResult GetFloatValue(ParameterID id, CFloatParameter& variable);
    BuiltInResult PutUnsignedValue(ParameterID id, DWORD value);
    BuiltInResult GetUnsignedValue(ParameterID id, CUInt32Parameter& variable);

    // Between the method's copy, its data set and the device. A failure is logged and does not end the
    // method. Without a copy they do nothing, and succeed.
    BuiltInResult SendValue(ParameterID id);
    BuiltInResult SendAllValues();
    BuiltInResult ReadValue(ParameterID id);            // and all that the device sends with it
    void SetSaveValuesFlag() { m_savesValues = true; }  // at a normal end the data set gets what was put

    // Pages. The texts are in the user's language, options are separated by ";". Each of these throws
    // cancel_exception when the user cancels, or has cancelled since the last one.
    void PutMessage(const _bstr_t& text, const ShownParameters& ids = {});            // OK
    BuiltInResult Acknowledge(const _bstr_t& text, const ShownParameters& ids = {});  // OK or Cancel
    BuiltInResult AcknowledgeIgnoreResult(const _bstr_t& text, const ShownParameters& ids = {});
    BuiltInResult DisplayMessage(const _bstr_t& text, const ShownParameters& ids = {});  // for three seconds
    BuiltInResult DelayFor(DWORD seconds, const _bstr_t& text, const ShownParameters& ids = {});
    // Counts from 0. The parameters that the prompt shows are read from the device first.
    DWORD SelectFromList(const _bstr_t& prompt, const ShownParameters& ids, const _bstr_t& options);
    // Counts from 1; 0 is an answer that names no option.
    BuiltInResult SelectFromMenu(const _bstr_t& prompt, const ShownParameters& ids, const _bstr_t& options,
                                 CInt32Parameter& selection);
    // The user's value goes into the store of the run. One that is refused changes nothing.
    BuiltInResult GetDevVarValue(const _bstr_t& prompt, const ShownParameters& ids, ParameterID id);
    [[noreturn]] void MethodAbort(const _bstr_t& text);  // shows the text, then ends the method in any case
    void Pause(DWORD milliseconds) { m_dialog.Wait(milliseconds); }  // the last page stays

    // For the method that owns the library.
    void SetTitle(const _bstr_t& key) { m_title = key; }
    void PrepareRun();
    void SetUIName(const _bstr_t& name) { m_dialog.SetUIName(name); }
    void SetLocalVariables(const ILocalVariableAccess* variables) { m_localVariables = variables; }
    void SetRunContext(CVirtualMemory* store, bool worksOnCopy);  // a CMethodCopy knows its data set
    virtual void SetMethodContext(DWORD context) { m_methodContext = context; }
    CVirtualMemory& GetStore() const;  // throws when the run has none
    virtual void SaveValues() {}

    // These two come from another thread.
    void SetResponse(const _bstr_t& answer) { m_dialog.SetResponse(answer); }
    void SignalAbort() { m_dialog.SignalAbort(); }

    // The three ways in which a built-in runs.
    virtual void ExecuteBuiltIn(CBuiltInBasicBase& builtIn) { builtIn.Execute(); }
    virtual void RunBuiltIn(CBuiltinComBase& builtIn) { builtIn.Execute(); }
    virtual void RunUIBuiltIn(CBuiltInUIBase& builtIn) { m_dialog.Run(builtIn); }

protected:
    bool HasValuesToSave() const { return m_savesValues && m_worksOnCopy; }
    CMethodCopy& GetMethodCopy() const;

private:
    BuiltInResult Execute(CBuiltInBasicBase&& builtIn);
    template <class BuiltIn, class... Ids>
    BuiltInResult Communicate(Ids... ids);
    PageContext GetPageContext() const;

    _bstr_t m_title;  // a language key
    const CMethodEnvironment& m_environment;
    CMethodDialog m_dialog;
    CVirtualMemory* m_store = nullptr;
    const ILocalVariableAccess* m_localVariables = nullptr;
    bool m_worksOnCopy = false;
    bool m_savesValues = false;
    DWORD m_methodContext = 0;
};

// Saves the values at the end of a run, where the method has asked for it.
class CBuiltInLibraryBaseProfibusFF : public CBuiltInLibraryBase
{
public:
    using CBuiltInLibraryBase::CBuiltInLibraryBase;
    void SaveValues() override;
};

// Leaves it to the method what becomes of a failed transfer.
class CFFBuiltInLibrary : public CBuiltInLibraryBaseProfibusFF
{
public:
    using CBuiltInLibraryBaseProfibusFF::CBuiltInLibraryBaseProfibusFF;
    void RunBuiltIn(CBuiltinComBase& builtIn) override;
};

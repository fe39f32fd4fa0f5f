#pragma once

#include <atomic>
#include <memory>
#include <optional>
#include <vector>

#include "DeviceModel/methods/BuiltInLibrary.h"
#include "DeviceModel/methods/MethodEnvironment.h"
#include "DeviceModel/methods/MethodVariableVM.h"

enum class WorksOn : BYTE
{
    DataSet = 0,     // itself; the method cannot communicate
    MethodCopy = 1,  // that is taken for each run
};

enum class DataSetSelection
{
    Offline = 0,
    Online = 1,
    Current = 2,  // when the run begins
};

// Everything of a method but its body: texts, copy of the data set, local variables, start screen, abort
// methods.
class CMethodBase : public IMethod
{
public:
    CMethodBase(CMethodEnvironment& environment, DWORD id, const _bstr_t& name, const _bstr_t& labelKey,
                const _bstr_t& helpKey, WorksOn worksOn, DataSetSelection dataSet,
                std::unique_ptr<CBuiltInLibraryBase> library);
    CMethodBase(const CMethodBase&) = delete;
    CMethodBase& operator=(const CMethodBase&) = delete;

    _bstr_t Run(const _bstr_t& argument, const _bstr_t& userInterface, IMethod* callingMethod) override;
    void Abort() override { m_library->SignalAbort(); }  // does not reach an abort method
    void SetResponse(const _bstr_t& answer) override;
    bool WasCancelled() const override { return m_wasCancelled; }
    void PrepareRun() override;
    _bstr_t GetPageText() const override { return m_pageText; }

    BuiltInResult AddAbortMethod(IMethod& method) override;
    bool HasAbortMethods() const override;
    IMethod* GetActiveAbortMethod() const override { return m_activeAbortMethod; }
    IMethod* GetCallingMethod() const override { return m_callingMethod; }
    bool IsRunAsAbortMethod() const override { return m_runAsAbortMethod; }
    void SetRunAsAbortMethod(bool runAsAbortMethod) override { m_runAsAbortMethod = runAsAbortMethod; }

    DWORD GetId() const override { return m_id; }
    _bstr_t GetName() const override { return m_name; }
    _bstr_t GetLabel() const override { return m_labelKey; }
    void SetLabel(const _bstr_t& key) override;
    _bstr_t GetHelp() const override { return m_helpKey; }
    void SetHelp(const _bstr_t& key) override { m_helpKey = key; }
    bool HasButtonText() const override { return m_buttonTextKey.length() != 0; }
    _bstr_t GetButtonText() const override { return m_buttonTextKey; }
    void SetButtonText(const _bstr_t& key) override;
    void SetButtonTextAsTitle(bool asTitle);  // of the pages; else it is the label
    bool HasIcon() const override { return m_iconKey.has_value(); }
    _bstr_t GetIcon() const override { return m_iconKey.value_or(L""); }
    void SetIcon(const _bstr_t& key) override { m_iconKey = key; }
    bool GetOptionFlag() const override { return m_option; }
    void SetOptionFlag(bool option) override { m_option = option; }
    bool GetShowStartScreen() const override { return m_showStartScreen; }
    void SetShowStartScreen(bool show) override { m_showStartScreen = show; }

protected:
    // The body. Whatever it throws ends the run and leads to the abort methods.
    virtual _bstr_t Execute(const _bstr_t& argument, IMethod* callingMethod) = 0;

    // What the body reaches. A data set is changed under its lock, never held over a transfer or a page.
    CMethodEnvironment& GetEnvironment() const { return m_environment; }
    CBuiltInLibraryBase& GetLibrary() const { return *m_library; }
    CVirtualMemory& GetStore() const { return m_library->GetStore(); }  // the method's copy, if there is one
    CVirtualMemory& GetDataSet() const;                                 // never the copy
    CMethodVariableVM& GetLocalVariables() const;

private:
    class CRunScope;
    enum class Ending
    {
        Normal,
        Early,        // cancelled, aborted or failed
        MethodAbort,  // early, and by the method's own will
    };

    CVirtualMemory* SelectDataSet() const;
    Ending RunBody(const _bstr_t& argument, bool withStartScreen, _bstr_t& result);
    void ShowStartScreen();
    void RunAbortMethods();
    void UpdateTitle();

    CMethodEnvironment& m_environment;
    const DWORD m_id;
    const _bstr_t m_name;
    const WorksOn m_worksOn;
    const DataSetSelection m_dataSetSelection;
    const std::unique_ptr<CBuiltInLibraryBase> m_library;

    _bstr_t m_labelKey;
    _bstr_t m_helpKey;
    _bstr_t m_buttonTextKey = L"";
    std::optional<_bstr_t> m_iconKey;
    bool m_buttonTextAsTitle = false;
    bool m_option = true;
    bool m_showStartScreen = true;

    _bstr_t m_pageText = L"";
    IMethod* m_callingMethod = nullptr;
    bool m_runAsAbortMethod = false;
    bool m_wasCancelled = false;
    CVirtualMemory* m_dataSet = nullptr;  // these two during a run only
    CMethodVariableVM* m_localVariables = nullptr;

    mutable CCriticalSection m_section;  // for the list, about which another thread asks
    std::vector<IMethod*> m_abortMethods;
    std::atomic<IMethod*> m_activeAbortMethod = nullptr;
};

// A method of an FF device. It works on the data set that is current when it starts:
//
//     _bstr_t Execute(const _bstr_t&, IMethod*) override
//     {
//         GetLibrary().Acknowledge(GetLanguageText(L"clear_count_question"));
//         PutUnsignedValue(Count, 0);
//         if (SendValue(Count) != BuiltInResult::Success)
//             GetLibrary().DisplayMessage(GetLanguageText(L"clear_count_failed"));
//         return L"";
//     }
class CFFMethodBase : public CMethodBase
{
public:
    CFFMethodBase(CMethodEnvironment& environment, DWORD id, const _bstr_t& name, const _bstr_t& labelKey,
                  const _bstr_t& helpKey, WorksOn worksOn);

protected:
    BuiltInResult ReadValue(ParameterID id) { return GetLibrary().ReadValue(id); }
    BuiltInResult SendValue(ParameterID id) { return GetLibrary().SendValue(id); }
    BuiltInResult PutFloatValue(ParameterID id, float value) { return GetLibrary().PutFloatValue(id, value); }
    BuiltInResult GetFloatValue(ParameterID id, CFloatParameter& variable)
    {
        return GetLibrary().GetFloatValue(id, variable);
    }
    BuiltInResult PutUnsignedValue(ParameterID id, DWORD value)
    {
        return GetLibrary().PutUnsignedValue(id, value);
    }
    BuiltInResult GetUnsignedValue(ParameterID id, CUInt32Parameter& variable)
    {
        return GetLibrary().GetUnsignedValue(id, variable);
    }
    void SetSaveValuesFlag() { GetLibrary().SetSaveValuesFlag(); }
};

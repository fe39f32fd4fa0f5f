/*
 * Carries a method through one run. Run opens a CRunScope, which selects the data set, makes the
 * copy if one is wanted and connects both to the library; RunBody then executes the body and turns
 * its exceptions into an Ending. A normal ending saves the values, any other runs the registered
 * abort methods, each through its own Run with this method as the caller. PrepareRun belongs
 * before a run, because Run itself does not reset the cancel flag. The abort list is guarded by
 * m_section, and the active abort method is atomic, so that answers find their way to it.
 */
#include "DeviceModel/methods/MethodBase.h"

#include "DeviceModel/methods/MethodCopy.h"
#include "framework/foundation/Guard.h"
#include "framework/foundation/LanguageSupport.h"
#include "framework/foundation/NotificationSink.h"
#include "framework/foundation/UINotificationId.h"

namespace
{
constexpr size_t MostAbortMethods = 20;

template <class Object>
Object& Require(Object* object, const CLocation& here)
{
    // Outside a run the pointers behind GetDataSet and GetLocalVariables are null; callers get an
    // exception then, not a null reference.
    if (!object) throw CBaseException(here, ErrorNotInitialized);
    return *object;
}
}  // namespace

// What exists for one run only. However the run ends, nothing of it is left.
class CMethodBase::CRunScope
{
public:
    explicit CRunScope(CMethodBase& method)
        : m_method(method),
          m_localVariables(nullptr, method.m_environment.GetCommonServices(), L"MethodLocalVariables", false)
    {
        CVirtualMemory* const dataSet = method.SelectDataSet();
        const bool worksOnCopy = method.m_worksOn == WorksOn::MethodCopy;
        // Without a data set there is nothing to copy: m_copy stays empty and the library gets a
        // null store below.
        if (worksOnCopy && dataSet)
            m_copy = std::make_unique<CMethodCopy>(method.m_environment, *dataSet, method.m_pageText);

        method.m_dataSet = dataSet;
        method.m_localVariables = &m_localVariables;
        method.m_library->SetLocalVariables(&m_localVariables);
        method.m_library->SetRunContext(worksOnCopy ? m_copy.get() : dataSet, worksOnCopy);
        method.m_library->SetUIName(method.m_pageText);
    }
    CRunScope(const CRunScope&) = delete;
    CRunScope& operator=(const CRunScope&) = delete;

    ~CRunScope()
    {
        // This body runs before the members are destroyed, so the library lets go of the copy and
        // the local variables while they still exist.
        m_method.m_library->SetRunContext(nullptr, false);
        m_method.m_library->SetLocalVariables(nullptr);
        m_method.m_localVariables = nullptr;
        m_method.m_dataSet = nullptr;
        m_method.m_activeAbortMethod = nullptr;
        const CAutoLock lock(m_method.m_section);
        m_method.m_abortMethods.clear();
    }

private:
    CMethodBase& m_method;
    CMethodVariableVM m_localVariables;
    std::unique_ptr<CMethodCopy> m_copy;
};

CMethodBase::CMethodBase(CMethodEnvironment& environment, DWORD id, const _bstr_t& name,
                         const _bstr_t& labelKey, const _bstr_t& helpKey, WorksOn worksOn,
                         DataSetSelection dataSet, std::unique_ptr<CBuiltInLibraryBase> library)
    : m_environment(environment), m_id(id), m_name(name), m_worksOn(worksOn), m_dataSetSelection(dataSet),
      m_library(std::move(library)), m_labelKey(labelKey), m_helpKey(helpKey)
{
}

_bstr_t CMethodBase::Run(const _bstr_t& argument, const _bstr_t& userInterface, IMethod* callingMethod)
{
    m_callingMethod = callingMethod;
    // A called method shows its pages where its caller does; the userInterface argument counts
    // only for a run without a caller.
    m_pageText = callingMethod ? callingMethod->GetPageText() : userInterface;
    // Taking the flag also clears it, so it holds for one run and the next one is an ordinary run
    // again.
    const bool isAbortMethod = std::exchange(m_runAsAbortMethod, false);
    const bool hasUserInterface = m_pageText.length() != 0;

    _bstr_t result = L"";
    {
        // The inner block ends the scope before the user interface is told that the method has
        // finished; by then the copy and the abort list are gone.
        const CRunScope scope(*this);
        const Ending ending =
            RunBody(argument, m_showStartScreen && hasUserInterface && !isAbortMethod, result);
        // Leaves before this method's own abort methods could run. The exception reaches
        // RunAbortMethods of the caller, which logs it and skips the rest of its list. An abort
        // method that ends early in another way returns normally, and the next one follows.
        if (ending == Ending::MethodAbort && isAbortMethod)
            throw std::runtime_error("Abort method list processing is terminated by method_abort() builtin.");

        if (ending == Ending::Normal)
            m_library->SaveValues();
        else
            RunAbortMethods();
    }
    // Only the outermost method reports the end; a called one shares the page text with a caller
    // that is still running.
    if (hasUserInterface && !callingMethod)
        m_environment.GetUIManager().NotifyControl(m_pageText, UINotifyMethodFinished, L"");
    return result;
}

CVirtualMemory* CMethodBase::SelectDataSet() const
{
    const IParameters& registry = m_environment.GetParameters();
    if (m_dataSetSelection == DataSetSelection::Current)
        return dynamic_cast<CVirtualMemory*>(registry.GetCurrent());
    // The cast gives null if the registry's object is no CVirtualMemory. The run starts all the
    // same, and GetDataSet throws once the body asks for it.
    return dynamic_cast<CVirtualMemory*>(
        registry.Get(m_dataSetSelection == DataSetSelection::Online ? OnlineDataSet : OfflineDataSet));
}

CMethodBase::Ending CMethodBase::RunBody(const _bstr_t& argument, bool withStartScreen, _bstr_t& result)
{
    // A cancel and an abort are ordinary ways out; all else is a failure for the log.
    const auto run = [&]
    {
        try
        {
            // The start screen lies inside the try block, so a cancel there ends the run like one
            // in the body, and the abort methods follow.
            if (withStartScreen) ShowStartScreen();
            result = Execute(argument, m_callingMethod);
            return Ending::Normal;
        }
        catch (const cancel_exception&)
        {
            m_wasCancelled = true;
            return Ending::Early;
        }
        catch (const CBuiltInAbortException& abort)
        {
            return abort.GetCode() == AbortCode::MethodAbort ? Ending::MethodAbort : Ending::Early;
        }
    };
    // Any exception not caught above makes GuardResult return Early, so a failed body also leads
    // to the abort methods.
    return GuardResult("CMethodBase::Run", Ending::Early, run, m_name);
}

void CMethodBase::ShowStartScreen()
{
    const _bstr_t helpKey = m_helpKey.length() ? m_helpKey : _bstr_t(L"METHOD_START_NO_HELP_AVAILABLE");
    m_library->Acknowledge(GetLanguageText(helpKey) + L"\n\n" + GetLanguageText(L"METHOD_START_SCREEN_NOTE"));
}

void CMethodBase::RunAbortMethods()
{
    CAutoLock lock(m_section);
    // Works on a copy of the list, so that the lock is not held while the methods run;
    // HasAbortMethods would otherwise block another thread for as long as their pages stand.
    const std::vector<IMethod*> methods = m_abortMethods;
    lock.Unlock();
    try
    {
        for (IMethod* const method : methods)
        {
            method->PrepareRun();
            method->SetRunAsAbortMethod(true);
            // Set before Run, so that SetResponse already passes answers on when the first page
            // appears. It keeps pointing to the last method started until the run scope ends.
            m_activeAbortMethod = method;
            // The empty user interface does not matter here: with a caller given, Run takes the
            // page text from that.
            method->Run(L"", L"", this);
        }
    }
    catch (...)
    {
        // The description of a standard exception says only that it is one.
        const CBaseException failure = CCurrentFailure("CMethodBase::RunAbortMethods").exception;
        // The first failure ends the list, but goes no further than the log, so Run of the
        // interrupted method still completes.
        m_environment.GetLogger().Log(
            SeverityError, L"There is an exception while processing abort method list.",
            failure.GetErrorCode() == ErrorStandardException ? failure.GetAdditionalText()
                                                             : failure.GetDescription());
    }
}

void CMethodBase::PrepareRun()
{
    m_wasCancelled = false;
    m_library->PrepareRun();
}

void CMethodBase::SetResponse(const _bstr_t& answer)
{
    // The pointer is read once into a local variable, because the method's thread can reset it
    // between the test and the call.
    if (IMethod* const abortMethod = m_activeAbortMethod)
        abortMethod->SetResponse(answer);
    else
        m_library->SetResponse(answer);
}

BuiltInResult CMethodBase::AddAbortMethod(IMethod& method)
{
    const CAutoLock lock(m_section);
    // With 20 methods in the list the next one is refused. The list holds plain pointers, so a
    // method has to live until the run has ended.
    if (m_abortMethods.size() >= MostAbortMethods) return BuiltInResult::Refused;
    m_abortMethods.push_back(&method);
    return BuiltInResult::Success;
}

bool CMethodBase::HasAbortMethods() const
{
    const CAutoLock lock(m_section);
    return !m_abortMethods.empty();
}

void CMethodBase::SetLabel(const _bstr_t& key)
{
    m_labelKey = key;
    UpdateTitle();
}

void CMethodBase::SetButtonText(const _bstr_t& key)
{
    m_buttonTextKey = key;
    UpdateTitle();
}

void CMethodBase::SetButtonTextAsTitle(bool asTitle)
{
    m_buttonTextAsTitle = asTitle;
    UpdateTitle();
}

void CMethodBase::UpdateTitle()
{
    // Called after a change of label, button text or choice, so the title follows whichever key is
    // selected now.
    m_library->SetTitle(m_buttonTextAsTitle ? m_buttonTextKey : m_labelKey);
}

CVirtualMemory& CMethodBase::GetDataSet() const
{
    return Require(m_dataSet, "CMethodBase::GetDataSet");
}

CMethodVariableVM& CMethodBase::GetLocalVariables() const
{
    return Require(m_localVariables, "CMethodBase::GetLocalVariables");
}

CFFMethodBase::CFFMethodBase(CMethodEnvironment& environment, DWORD id, const _bstr_t& name,
                             const _bstr_t& labelKey, const _bstr_t& helpKey, WorksOn worksOn)
    : CMethodBase(environment, id, name, labelKey, helpKey, worksOn, DataSetSelection::Current,
                  std::make_unique<CFFBuiltInLibrary>(labelKey, environment))
{
}

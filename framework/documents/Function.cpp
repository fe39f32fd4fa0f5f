/*
 * Answers for one menu entry whether it can be used now and what it is called, and opens user
 * interfaces and help windows. Availability depends on the communication state of the DTM; a
 * function with a control adds that the control must not be open already. Labels and names are
 * looked up on each call.
 */
#include "framework/documents/Function.h"

#include <htmlhelp.h>

#include "framework/dtm/StateSet.h"
#include "framework/dtm/UIManager.h"
#include "framework/foundation/DTMNotification.h"
#include "framework/foundation/LanguageSupport.h"
#include "framework/foundation/Path.h"
#include "framework/foundation/ProcessObjects.h"

namespace
{
_bstr_t GetTextOrKey(const std::optional<_bstr_t>& key)
{
    if (!key) return L"";
    return GetLanguageSupport().HasText(*key) ? GetLanguageText(*key) : *key;
}

// The viewer is loaded when help is first asked for, and stays: its window may outlive this library.
decltype(&HtmlHelpW) LoadHtmlHelp()
{
    wchar_t directory[MAX_PATH];
    const UINT length = GetSystemDirectoryW(directory, MAX_PATH);
    // A return of MAX_PATH or more is the size that would be needed, and the buffer then holds no
    // path.
    if (!length || length >= MAX_PATH) return nullptr;

    const HMODULE viewer = LoadLibraryW(CombinePath(directory, L"hhctrl.ocx"));
    if (!viewer) return nullptr;
    return reinterpret_cast<decltype(&HtmlHelpW)>(
        reinterpret_cast<void*>(GetProcAddress(viewer, "HtmlHelpW")));
}
}  // namespace

bool CFunctionBase::IsAvailable(OperationPhase) const
{
    if (m_availability != FunctionAvailability::Online && m_availability != FunctionAvailability::Offline)
        return true;

    // No status counts as no communication: an Offline function is then available, as false ==
    // false, and an Online one is not.
    const bool hasCommunication = m_status && IsCommunicationState(m_status->GetState());
    return hasCommunication == (m_availability == FunctionAvailability::Online);
}

_bstr_t CFunctionBase::GetLabel() const
{
    return GetTextOrKey(m_labelKey);
}

_bstr_t CFunctionBase::GetName() const
{
    return GetTextOrKey(m_nameKey);
}

bool CFunctionActiveX::IsAvailable(OperationPhase phase) const
{
    return CFunctionBase::IsAvailable(phase) &&
           !m_uiManager.IsControlRegistered(m_activeXId, GetFunctionId());
}

void CFunctionActiveX::Execute(const _bstr_t& invokeId, IDTMNotification* sink)
{
    const bool opened = m_uiManager.OpenActiveXControlRequest(GetFunctionId());
    // Reports whether the request to open succeeded, not that the user has finished with the
    // control.
    if (sink) sink->SignalFunctionFinished(invokeId, opened);
}

HWND ShowHtmlHelpContext(const _bstr_t& helpFile, DWORD contextId)
{
    const auto htmlHelp = LoadHtmlHelp();
    return htmlHelp ? htmlHelp(GetDesktopWindow(), helpFile, HH_HELP_CONTEXT, contextId) : nullptr;
}

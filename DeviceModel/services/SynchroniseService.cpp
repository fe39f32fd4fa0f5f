#include "DeviceModel/services/SynchroniseService.h"

#include <algorithm>

#include "DeviceModel/parameters/Parameters.h"
#include "DeviceModel/parameters/PrimitiveParameter.h"
#include "framework/dtm/UserDialog.h"
#include "framework/foundation/LanguageSupport.h"

void CSynchroniseService::AskOnlineSynchronisation()
{
    if (IsDifferent(OnlineDataSet, OfflineDataSet))
        Ask(L"ONLINEUI_MSGBOX_TITLE", L"ONLINEUI_ASK_SYNCHRONIZATION", SyncDirection::FromDevice);
}

void CSynchroniseService::AskOfflineSynchronisation()
{
    if (IsDifferent(OfflineDataSet, OnlineDataSet))
        Ask(L"OFFLINEUI_MSGBOX_TITLE", L"OFFLINEUI_ASK_SYNCHRONIZATION", SyncDirection::ToDevice);
}

// Measured values differ all the time.
bool CSynchroniseService::IsDifferent(DataSetId id, DataSetId otherId) const
{
    const IVirtualMemory& dataSet = *m_parameters.Get(id);
    return std::ranges::any_of(dataSet.GetDifferingParameterIds(*m_parameters.Get(otherId)),
                               [&](ParameterID each)
                               {
                                   const CPrimitiveParameter& parameter =
                                       *dataSet.GetPrimitiveParameter(each);
                                   return parameter.IsDynamic() && !parameter.IsRefreshing();
                               });
}

void CSynchroniseService::Ask(const wchar_t* titleKey, const wchar_t* questionKey, SyncDirection direction)
{
    long answer = AnswerNone;
    ShowQuestion(MessageQuestion, GetLanguageText(titleKey), GetLanguageText(questionKey), ButtonsYesNo,
                 DefaultNo, &answer);
    if (answer == AnswerYes && m_callback) m_callback->OnSynchronize(direction);
}

HRESULT CSynchroniseService::ShowQuestion(long type, const _bstr_t& title, const _bstr_t& question,
                                          long buttons, long defaultButton, long* answer) const
{
    if (!answer) return E_POINTER;
    *answer = CUserDialog(m_containerServices).ShowDialog(type, title, question, buttons, defaultButton);
    return S_OK;
}

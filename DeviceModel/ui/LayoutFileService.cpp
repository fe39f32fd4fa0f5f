/*
 * Serves layouts from a file that is loaded in the constructor. If loading fails, the builder is
 * dropped, and its null pointer tells later requests to answer with the empty layout.
 */
#include "DeviceModel/ui/LayoutFileService.h"

#include "framework/foundation/BaseException.h"
#include "framework/foundation/DTMNotification.h"
#include "framework/foundation/LanguageSupport.h"

CUIService::CUIService(const UIEnvironment& environment, const _bstr_t& layoutFile)
    : CUIServiceBase(environment)
{
    try
    {
        // A CBaseException ends here, so the service object still comes into being.
        m_layoutBuilder->Load(layoutFile);
    }
    catch (const CBaseException& failure)
    {
        GiveUp(failure.GetDescription());
    }
}

_bstr_t CUIService::GetLayoutDescription(const IUserInformation&, const _bstr_t& progId, DataSetId dataSet)
{
    if (!m_layoutBuilder)
    {
        LogError(L"Error in CUIService::GetLayoutDescription - there is no layout builder available");
        return EmptyLayout;
    }
    const CAutoLock lock(GetLock());
    // The store and the request share one lock, so no other request can set its data set in
    // between.
    m_layoutBuilder->SetParameterStore(&GetDataSet(dataSet));
    return m_layoutBuilder->GetLayoutDescription(progId);
}

void CUIService::GiveUp(const _bstr_t& reason)
{
    // The log gets the precise reason, the frame application only the general text.
    LogError(reason);
    DeleteBuilders();
    m_layoutBuilder.reset();
    if (IDTMNotification* const dtmBase = GetEnvironment().dtmBase)
        dtmBase->SignalError(GetLanguageText(L"ID_ERROR_NOPUILAYOUTFILE"));
}

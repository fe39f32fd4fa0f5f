/*
 * Gives pages with fixed dialog items their link to the DTM: it binds controls to items and
 * parameters, asks for the block schedule, and takes notices and settings apart. A failing DTM
 * call throws; GetDtmItem turns that into a default value.
 */
#include "online_ui/views/FixedPage.h"

#include "framework/foundation/Conversions.h"
#include "framework/foundation/EditSession.h"
#include "framework/foundation/StringUtilities.h"
#include "online_ui/common/TextResource.h"
#include "online_ui/common/UIController.h"
#include "online_ui/common/UIEvents.h"
#include "online_ui/common/XmlFunctions.h"

CFdtControlBase& CFixedPage::Attach(std::unique_ptr<CFdtControlBase> control, int iconItem, int inputItem,
                                    ParameterID parameter)
{
    CFdtControlBase& attached = *control;
    attached.AttachDialogItems(nullptr, GetItem(iconItem), GetItem(inputItem));
    attached.SetTag(CConversions::ulong_to_bstr(parameter));
    // The control's id must be new to the page: one that AddControl drops would leave the returned
    // reference dangling.
    AddControl(std::move(control));
    return attached;
}

void CFixedPage::RunAtTimer(const std::function<void()>& work) const
{
    CTimerEventImpl event(work);
    GetController().FireEvent(event);
}

void CFixedPage::RequestBlockSchedule(const wchar_t* requester) const
{
    if (!m_dtm) return;

    constexpr long request = static_cast<long>(EditSessionRequestType::BlockSchedule);
    VARIANT_BOOL isQueued = VARIANT_FALSE;
    _com_util::CheckError(GetDtm()->ManageEditSession(UIModeOnline, request, _bstr_t(requester), &isQueued));
}

_bstr_t CFixedPage::GetText(const wchar_t* key) const
{
    return GetController().GetTextResource().GetText(key);
}

void CFixedPage::ShowText(int item, const wchar_t* key) const
{
    const HWND window = GetItem(item);
    SetTextOfWindow(window, GetText(key));
}

CFixedPage::DtmInfo::DtmInfo(const _bstr_t& document)
{
    const auto info = CreateXmlDocument(document);
    if (!info) return;

    // Without a state isOnline stays empty; any state other than Online counts as false.
    if (const _bstr_t state = GetXPathValue(info, L"//@state"); state.length())
        isOnline = ToView(state) == L"Online";
    // Only the length counts, not the text: languageChanged="0" would set its flag as well.
    hasUserLevel = GetXPathValue(info, L"//@userLevel").length();
    hasNewLanguage = GetXPathValue(info, L"//@languageChanged").length();
}

_variant_t CFixedPage::ReadDtmItem(const wchar_t* name) const
{
    _variant_t item;
    // The item comes from another interface of the same DTM object, which is queried for here.
    _com_util::CheckError(IDTMBaseServicesPtr(m_dtm)->GetItem(_bstr_t(name), &item));
    return item;
}

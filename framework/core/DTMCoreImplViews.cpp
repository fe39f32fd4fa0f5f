/*
 * Answers the calls of the views: which data a mode shows, how a page is laid out, what its
 * controls hold, what the user has typed or answered. A mode number is first turned into a data
 * set through one table, and m_showsDeviceLevel then decides whether the UI service or the block
 * level menu builder describes the layout. Nearly every call packs its work into a lambda and
 * returns the HRESULT that ServeView makes of it. Values that are typed in go to the UI service
 * under the parameter lock, and those for the online data set are noted in m_openEdits as well.
 */
#include "framework/core/DTMCoreImpl.h"

#include "DeviceModel/model/FFDeviceModel.h"
#include "DeviceModel/model/FrameUser.h"
#include "DeviceModel/parameters/EnumParameter.h"
#include "DeviceModel/services/ObserveService.h"
#include "DeviceModel/ui/UIService.h"
#include "DtmSpecific/ids/ParameterIds.h"
#include "DtmSpecific/menus/BlockLevelMenuBuilder.h"
#include "framework/foundation/FunctionId.h"
#include "framework/core/OpenEdits.h"
#include "framework/core/ViewCall.h"
#include "framework/dtm/UserDialog.h"
#include "framework/foundation/LanguageSupport.h"
#include "framework/foundation/XMLLoader.h"
#include "framework/foundation/XMLUtilities.h"

namespace
{
// The data set and the use of the device are separate columns, because modes 4 and 11 show online
// data and still do not count as working with the device.
struct ModeRow
{
    long uiMode;
    DataSetId dataSet;
    bool worksWithDevice;
};

// Any other mode is the id of its data set.
constexpr ModeRow Modes[] = {
    {0,             OnlineDataSet,  true },
    {UIModeOffline, OfflineDataSet, false},
    {UIModeOnline,  OnlineDataSet,  true },
    {4,             OnlineDataSet,  false},
    {11,            OnlineDataSet,  false},
};

// The table wins over the cast: mode 11 gives OnlineDataSet, not the data set with id 11. A mode
// without a row is cast unchecked, so the caller answers for its being a valid id, and it never
// counts as working with the device.
ModeRow GetMode(long uiMode)
{
    for (const ModeRow& mode : Modes)
        if (mode.uiMode == uiMode) return mode;
    return {uiMode, static_cast<DataSetId>(uiMode), false};
}

// The display mode is kept in the one parameter object of the online data set, so it holds for
// whatever is described afterwards until the next call sets it again.
void SetDiagnosisDisplayMode(const IParameters& parameters, long mode)
{
    const CAutoLock lock(*parameters.GetLock());
    CParameterBase& status =
        *parameters.Get(OnlineDataSet)->GetPrimitiveParameter(Ids::DIAG::VALVE_DIAG_STATUS);
    // A cast to a reference throws std::bad_cast if the parameter is of another type.
    dynamic_cast<CBitEnumParameter&>(status).SetDisplayMode(mode);
}
}  // namespace

bool CDTMCoreImpl::IsOnlineMode(long uiMode)
{
    return GetMode(uiMode).worksWithDevice;
}

DataSetId CDTMCoreImpl::GetDataSetIdForMode(long uiMode)
{
    return GetMode(uiMode).dataSet;
}

// For any other function id *uiMode stays as the caller has set it, so it needs a sensible value
// beforehand.
HRESULT CDTMCoreImpl::ExecuteFunctionCall(BSTR functionCall, long* uiMode)
{
    if (!uiMode) return E_POINTER;
    const auto findMode = [&]
    {
        const _bstr_t text =
            CXMLUtilities::GetNodeValue(LoadFdtXml(functionCall, false), L"//@func:functionId", true);
        const DWORD functionId = CConversions::to_ulong(text, 10);
        if (functionId == FunctionOnlineParameterize) *uiMode = UIModeOnline;
        if (functionId == FunctionOfflineParameterize) *uiMode = UIModeOffline;
    };
    return ServeView("CDTMCoreImpl::ExecuteFunctionCall", findMode);
}

// On the block level progId and uiMode have no influence on the result.
HRESULT CDTMCoreImpl::GetLayoutDescription(BSTR progId, long uiMode, BSTR* result)
{
    const auto describe = [&]
    {
        IUIService& service = GetDeviceModel().GetUIService();
        const CFrameUser user(GetUserInfo());
        return m_showsDeviceLevel ? service.GetLayoutDescription(user, progId, GetDataSetIdForMode(uiMode))
                                  : m_blockLevelMenus->BuildBlockLevelMenus(user);
    };
    return ServeView("CDTMCoreImpl::GetLayoutDescription", result, describe);
}

// Despite its name it gives the layout of one view on either level.
HRESULT CDTMCoreImpl::GetBlockLevelLayout(BSTR progId, long uiMode, long viewId, BSTR* result)
{
    const auto describe = [&]
    {
        // Has to come before the layout is built, as the two levels want the same status bits
        // shown differently and the last call may have been for the other level.
        SetDiagnosisDisplayMode(GetDeviceModel().GetParameters(),
                                m_showsDeviceLevel ? BitsAsLeds : BitsAsCheckBoxes);
        IUIService& service = GetDeviceModel().GetUIService();
        const CFrameUser user(GetUserInfo());
        return m_showsDeviceLevel
                   ? service.GetDefaultLayoutDescription(user, progId, GetDataSetIdForMode(uiMode), viewId)
                   : m_blockLevelMenus->GetLayoutDescription(user, viewId);
    };
    return ServeView("CDTMCoreImpl::GetBlockLevelLayout", result, describe);
}

HRESULT CDTMCoreImpl::GetViewData(BSTR progId, long uiMode, long viewId, BSTR* result)
{
    const auto describe = [&]
    {
        const CFrameUser user(GetUserInfo());
        return GetDeviceModel().GetUIService().GetViewData(user, progId, GetDataSetIdForMode(uiMode), viewId);
    };
    return ServeView("CDTMCoreImpl::GetViewData", result, describe);
}

// Not a pure query: with an accepted identity and a lost connection it forgets the device first,
// and only then describes the controls.
HRESULT CDTMCoreImpl::GetControlsData(long uiMode, BSTR listOfControls, BSTR* result)
{
    const auto describe = [&]
    {
        // The views hear of the end of a connection before this object does.
        if (m_identity == IdentityState::Accepted && !m_provider.IsConnected()) ForgetDevice();
        return DescribeControls(uiMode, listOfControls);
    };
    return ServeView("CDTMCoreImpl::GetControlsData", result, describe);
}

_bstr_t CDTMCoreImpl::DescribeControls(long uiMode, const _bstr_t& listOfControls) const
{
    const bool useNameAsLabel = !m_showsDeviceLevel;
    return GetDeviceModel().GetUIService().GetViewData(GetDataSetIdForMode(uiMode), listOfControls,
                                                       useNameAsLabel);
}

HRESULT CDTMCoreImpl::GetParameterDescription(long uiMode, long parameterId, long* parameterType,
                                              BSTR* result)
{
    const auto describe = [&]
    {
        const bool useNameAsLabel = !m_showsDeviceLevel;
        DescriptionKind kind = DescriptionNotPrimitive;
        const _bstr_t description = GetDeviceModel().GetUIService().GetParameterDescription(
            GetDataSetIdForMode(uiMode), parameterId, parameterType ? &kind : nullptr, useNameAsLabel);
        // Written only after the service has returned, so an exception leaves the caller's
        // variable alone.
        if (parameterType) *parameterType = kind;
        return description;
    };
    return ServeView("CDTMCoreImpl::GetParameterDescription", result, describe);
}

HRESULT CDTMCoreImpl::SetEngineeringValue(long uiMode, long parameterId, BSTR value, BSTR* errorText)
{
    const auto set = [&]
    {
        IDeviceModel& model = GetDeviceModel();
        const DataSetId dataSet = GetDataSetIdForMode(uiMode);
        // One lock spans both notes and the change between them, so no other holder of this lock
        // sees a value without its note.
        const CAutoLock lock(*model.GetParameters().GetLock());
        if (dataSet == OnlineDataSet) m_openEdits->NoteBegun(parameterId);
        const _bstr_t refusal = model.GetUIService().SetEngineeringValue(dataSet, parameterId, value);
        // An empty refusal means that the value was accepted.
        if (dataSet == OnlineDataSet) m_openEdits->NoteEntered(parameterId, !refusal.length());
        return refusal;
    };
    // Takes the refusal text when the caller passes no errorText, and frees it at the end of the
    // scope.
    _bstr_t unwanted;
    return ServeView("CDTMCoreImpl::SetEngineeringValue", errorText ? errorText : unwanted.GetAddress(), set);
}

HRESULT CDTMCoreImpl::ShowMessage(long messageType, BSTR title, BSTR text)
{
    return ServeView("CDTMCoreImpl::ShowMessage",
                     [&] { CUserDialog(*this).ShowDialog(messageType, title, text); });
}

HRESULT CDTMCoreImpl::AskUser(long messageType, BSTR title, BSTR text, long buttons, long defaultButton,
                              long* result)
{
    if (!result) return E_POINTER;
    *result = AnswerNone;
    const auto ask = [&]
    {
        // The dialog can stay open while the device is exchanged. If the count was 2 before and is
        // 3 after, a yes becomes AnswerCancel, while a no stands because it sets nothing going. If
        // the dialog throws, the caller keeps AnswerNone.
        const unsigned exchanges = m_deviceExchanges;
        *result = CUserDialog(*this).ShowDialog(messageType, title, text, buttons, defaultButton);
        if (m_deviceExchanges == exchanges || *result == AnswerNo) return;
        *result = AnswerCancel;  // else what he has agreed to would reach the other device
        SignalError(GetLanguageText(L"QUESTION_OTHER_DEVICE"));
    };
    return ServeView("CDTMCoreImpl::AskUser", ask);
}

HRESULT CDTMCoreImpl::GetObservedParameters(BSTR* result)
{
    const auto describe = [&] { return GetDeviceModel().GetObserveService().GetObserveUIParams(); };
    return ServeView("CDTMCoreImpl::GetObservedParameters", result, describe);
}

HRESULT CDTMCoreImpl::GetCustomerViewData(ULONG, BSTR* result)
{
    if (!result) return E_POINTER;
    *result = nullptr;  // this device has no such view
    return S_OK;
}

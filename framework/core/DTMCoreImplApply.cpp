#include "framework/core/DTMCoreImpl.h"

#include "DeviceModel/model/FFDeviceModel.h"
#include "DeviceModel/parameters/PrimitiveParameter.h"
#include "DeviceModel/ui/UIService.h"
#include "DtmSpecific/ids/ParameterIds.h"
#include "framework/core/EditWriter.h"
#include "framework/core/OpenEdits.h"
#include "framework/foundation/Conversions.h"
#include "framework/foundation/Guard.h"
#include "framework/foundation/UINotificationId.h"

namespace
{
constexpr ParameterID HeaderMode = Ids::AOTB::MODE_BLK_TARGET2;  // the mode box above all pages

void ShowHeaderMode(const CDTMCoreImpl& core)
{
    core.GetUIManager().NotifyAllControls(UINotifyValueChanged, CConversions::ulong_to_bstr(HeaderMode));
}
}  // namespace

void CDTMCoreImpl::WriteItem(CEditWriter& writer, ParameterID id, const std::function<bool()>& enter)
{
    if (!writer.WriteItem(id, enter)) return;

    SetDataSetState(DataSetValidModified);
    if (id == HeaderMode) ShowHeaderMode(*this);
}

// The working copy may hold another by now, which waits for its own write.
void CDTMCoreImpl::WriteMode(CEditWriter& writer, ParameterID id, const _bstr_t& mode)
{
    _bstr_t refusal;
    const auto enter = [&]
    {
        refusal = GetDeviceModel().GetUIService().SetEngineeringValue(OnlineDataSet, id, mode);
        if (!refusal.length()) m_openEdits->ForgetMode(id);
        return !refusal.length();
    };
    WriteItem(writer, id, enter);
    if (refusal.length()) SignalError(refusal);
}

// Written at once: a mode left in the working copy by a write that is flushed would go with the next apply.
void CDTMCoreImpl::ConfirmMode(CEditWriter& writer, const _bstr_t& mode)
{
    WriteMode(writer, HeaderMode, mode);
}

// Until then an apply keeps the view locked, and the mode box shows a mode that the valve may not have.
void CDTMCoreImpl::AnnounceEnd(const CommandRequest& request)
{
    const auto announce = [&]
    {
        if (request.kind == EditSessionRequestType::Apply) m_openEdits->End(request);
        if (request.kind == EditSessionRequestType::ConfirmMode) ShowHeaderMode(*this);
    };
    Guard("CDTMCoreImpl::AnnounceEnd", announce);
}

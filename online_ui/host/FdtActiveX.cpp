#include "online_ui/host/FdtActiveX.h"
#include "framework/foundation/EditSession.h"
#include "online_ui/common/Resources.h"

CFdtActiveX::CFdtActiveX() : COleControl(__uuidof(UICtrl), IDD_CONTROL), CFdtActiveXImpl(OnlineControlProgId)
{
}

void* CFdtActiveX::FindInterface(REFIID id)
{
    if (id == __uuidof(IUpdateUI) || id == __uuidof(IDispatch)) return static_cast<IUpdateUI*>(this);
    if (id == __uuidof(IUICtrl)) return static_cast<IUICtrl*>(this);
    if (id == __uuidof(IDtmActiveXControl)) return static_cast<IDtmActiveXControl*>(this);
    if (id == __uuidof(ISupportErrorInfo)) return static_cast<ISupportErrorInfo*>(this);
    return COleControl::FindInterface(id);
}

MessageResult CFdtActiveX::OnMessage(const WindowMessage& message)
{
    const MessageResult result = OnControlMessage(message);
    return result ? result : COleControl::OnMessage(message);
}

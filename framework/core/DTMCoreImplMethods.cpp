// The procedures that the technician starts. A user interface that has asked for one always hears of its end.

#include "DeviceModel/model/FFDeviceModel.h"
#include "DeviceModel/parameters/Method.h"
#include "DeviceModel/parameters/Operations.h"
#include "DtmSpecific/ids/ParameterIds.h"
#include "framework/core/DTMCoreImpl.h"
#include "framework/core/OpenEdits.h"
#include "framework/core/ViewCall.h"
#include "framework/foundation/Conversions.h"
#include "framework/foundation/LanguageSupport.h"
#include "framework/foundation/TextFormatter.h"
#include "framework/foundation/UINotificationId.h"

namespace
{
class CMethodRequest : public CommandRequest
{
public:
    CMethodRequest(const _bstr_t& name, const _bstr_t& userInterface, const CMethodCancels& cancels)
        : CommandRequest(CommandRequestType::Method, name, userInterface), m_cancels(cancels),
          m_earlierCancels(cancels.Count(userInterface))
    {
    }

    bool IsCancelled() const { return m_cancels.Count(context) != m_earlierCancels; }

private:
    const CMethodCancels& m_cancels;
    const unsigned m_earlierCancels;
};

class CMethodPredicate : public Threading::CPredicateBase<CommandRequest>
{
public:
    explicit CMethodPredicate(const _bstr_t& userInterface) : m_userInterface(userInterface) {}

    bool operator()(CommandRequest* request) const override
    {
        return request->type == CommandRequestType::Method &&
               (!m_userInterface.length() || request->context == m_userInterface);
    }

private:
    const _bstr_t m_userInterface;  // empty: of any
};

// Selects the new modes of the transducer that wait for no apply.
class CModePredicate : public Threading::CPredicateBase<CommandRequest>
{
public:
    bool operator()(CommandRequest* request) const override
    {
        using enum EditSessionRequestType;
        return request->kind == ConfirmMode || (request->kind == WriteItem && request->data == m_id);
    }

private:
    const _bstr_t m_id = CConversions::ulong_to_bstr(Ids::AOTB::MODE_BLK_TARGET2);
};
}  // namespace

HRESULT CDTMCoreImpl::StartMethod(BSTR context, BSTR methodName, VARIANT_BOOL* result)
{
    const auto body = [&]
    {
        auto request = std::make_unique<CMethodRequest>(methodName, context, m_methodCancels);
        request->onDropped = [this, userInterface = request->context] { TellMethodEnd(userInterface); };
        return PushForUser(std::move(request));
    };
    ServeView("CDTMCoreImpl::StartMethod", result, body);
    return result ? S_OK : E_POINTER;
}

HRESULT CDTMCoreImpl::CancelMethod(BSTR context, VARIANT_BOOL* result)
{
    const auto body = [&]
    {
        // In this order: a procedure that begins meanwhile looks at the count, or is found running.
        if (m_gate.IsOpen()) m_methodCancels.Add(context);  // else the frame was first, and no other begins
        m_queue.Flush(CMethodPredicate(context));
        IOperations& operations = GetDeviceModel().GetOperations();
        if (operations.IsMethodRunning()) operations.CancelMethod(context);

        const CAutoLock lock(m_waitingMethodSection);
        const bool isWaiting =
            m_waitingMethodView && (!SysStringLen(context) || *m_waitingMethodView == _bstr_t(context));
        if (isWaiting) TellMethodEnd(*std::exchange(m_waitingMethodView, {}));
        return true;
    };
    return ServeView("CDTMCoreImpl::CancelMethod", result, body);
}

HRESULT CDTMCoreImpl::SetMethodResponse(BSTR response, VARIANT_BOOL* result)
{
    const auto body = [&]
    {
        GetDeviceModel().GetOperations().MethodResponse(response);
        return true;
    };
    return ServeView("CDTMCoreImpl::SetMethodResponse", result, body);
}

void CDTMCoreImpl::TellMethodEnd(const _bstr_t& userInterface)
{
    GetUIManager().NotifyControl(userInterface, UINotifyMethodFinished, L"");
}

// After a lost connection it takes minutes. Whoever cancels meanwhile need not wait for that.
bool CDTMCoreImpl::PrepareForMethod(const _bstr_t& userInterface)
{
    const auto exchange = [&](std::optional<_bstr_t> view)
    {
        const CAutoLock lock(m_waitingMethodSection);
        return std::exchange(m_waitingMethodView, std::move(view));
    };
    exchange(userInterface);
    PrepareOnlineRequest();
    return exchange({}).has_value();
}

// They would wait for its end, and move the valve when nobody expects that any more. Whoever queues one calls
// this too, as a procedure may have begun meanwhile.
bool CDTMCoreImpl::DropModesForMethod()
{
    if (!m_isMethodInHand || !m_queue.Flush(CModePredicate())) return false;
    m_openEdits->Drop(std::vector{Ids::AOTB::MODE_BLK_TARGET2});  // else all headers would go on showing it
    SignalError(GetLanguageText(L"NO_MODE_METHOD_RUNNING"));
    return true;
}

void CDTMCoreImpl::HandleMethodRequest(const CommandRequest& request)
{
    if (!PrepareForMethod(request.context)) return;

    const auto isCancelled = [&] { return static_cast<const CMethodRequest&>(request).IsCancelled(); };
    const IMethod* method = nullptr;  // that has run
    const auto run = [&]
    {
        if (isCancelled() || m_identity != IdentityState::Accepted || !m_gate.IsOpen())
            return TellMethodEnd(request.context);
        if (IsForOtherDevice(request))
        {
            SignalError(GetLanguageText(L"METHOD_OTHER_DEVICE"));
            return TellMethodEnd(request.context);
        }

        m_isMethodInHand = true;
        DropPrintsForMethod();
        DropModesForMethod();
        if (!m_gate.IsOpen()) return TellMethodEnd(request.context);  // the frame has let go in that call
        const CScopedDataSet scope(GetDeviceModel().GetParameters(), OnlineDataSet);
        IOperations& operations = GetDeviceModel().GetOperations();
        operations.StartMethodByName(request.data, request.context, isCancelled);
        method = operations.GetMethodByName(request.data);
    };
    const COpenEdits::Edits edits = m_openEdits->GetAll();
    Guard("CDTMCoreImpl::HandleMethodRequest", run, GetInstanceText());
    m_isMethodInHand = false;
    m_openEdits->ForgetReplaced(edits);  // a procedure has put the device's values in their place

    if (m_gate.IsOpen() || isCancelled() || !method || !method->WasCancelled()) return;
    SignalError(
        FormatText(GetLanguageText(L"METHOD_BROKEN_OFF"), {GetLanguageText(method->GetButtonText())}));
}

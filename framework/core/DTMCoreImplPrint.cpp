#include "framework/core/DTMCoreImpl.h"

#include <cfloat>

#include "DeviceModel/model/DocumentationService.h"
#include "DeviceModel/model/FFDeviceModel.h"
#include "DtmSpecific/ids/ParameterIds.h"
#include "framework/core/EditWriter.h"
#include "framework/core/OpenEdits.h"
#include "framework/foundation/FunctionId.h"
#include "framework/dtm/BlockingWork.h"
#include "framework/dtm/base/Entry.h"
#include "framework/foundation/LanguageSupport.h"

namespace
{
using Ids::AOTB;
using Ids::DIAG;

// On the screen a caption tells these apart; on paper there is none.
constexpr PrintedLabel PrintedLabels[] = {
    {AOTB::FINAL_VALUE_STATUS,          L"printingFinalValueStatus"        },
    {AOTB::FINAL_VALUE_VALUE,           L"printingFinalValueValue"         },
    {AOTB::FINAL_POSITION_VALUE_STATUS, L"printingFinalPositionValueStatus"},
    {AOTB::FINAL_POSITION_VALUE_VALUE,  L"printingFinalPositionValueValue" },
};

// The limits of these follow their neighbours' values. On paper they have the widest.
constexpr PrintedRange PrintedRanges[] = {
    {AOTB::FINAL_VALUE_RANGE_EU_100, AOTB::FINAL_VALUE_RANGE_EU_0, -FLT_MAX, FLT_MAX},
    {AOTB::FINAL_VALUE_CUTOFF_HI,    AOTB::FINAL_VALUE_CUTOFF_HI,  -19999,   19999  },
    {AOTB::FINAL_VALUE_CUTOFF_LO,    AOTB::FINAL_VALUE_CUTOFF_LO,  -19999,   19999  },
    {AOTB::IN1,                      AOTB::IN16,                   -19999,   19999  },
    {AOTB::OUT1,                     AOTB::OUT16,                  -19999,   19999  },
    {DIAG::CYCLE_COUNT_HI,           DIAG::CYCLE_COUNT_HI,         -9.99,    100    },
    {DIAG::CYCLE_COUNT_LO,           DIAG::CYCLE_COUNT_LO,         -10,      99.99  },
    {DIAG::DEVIATION_THRESHOLD_M,    DIAG::DEVIATION_THRESHOLD_M,  -100,     199.99 },
    {DIAG::DEVIATION_THRESHOLD_P,    DIAG::DEVIATION_THRESHOLD_P,  -99.99,   200    },
    {DIAG::TEMP_THRESHOLD_HI,        DIAG::TEMP_THRESHOLD_HI,      -99.99,   200    },
    {DIAG::TEMP_THRESHOLD_LO,        DIAG::TEMP_THRESHOLD_LO,      -100,     199.99 },
};

// What the waiting call and its request share.
struct Printout
{
    _bstr_t text = L"";
    bool isDroppedForMethod = false;
    Threading::CEvent done{true, false};
};

// Its end wakes the caller, whether it has run or not.
class CPrintRequest : public CommandRequest
{
public:
    CPrintRequest(long functionId, const CUserInfo& user)
        : CommandRequest(CommandRequestType::Print), functionId(functionId), user(user)
    {
    }
    ~CPrintRequest() override { printout->done.Set(); }

    const long functionId;
    const CUserInfo user;
    const std::shared_ptr<Printout> printout = std::make_shared<Printout>();
};

// Selects the prints, and tells them why.
class CDropForMethod : public Threading::CPredicateBase<CommandRequest>
{
public:
    bool operator()(CommandRequest* request) const override
    {
        const auto* const print = dynamic_cast<const CPrintRequest*>(request);
        if (print) print->printout->isDroppedForMethod = true;
        return print != nullptr;
    }
};

_bstr_t Refuse(IDTMNotification& frame, const wchar_t* reasonKey)
{
    frame.SignalError(GetLanguageText(reasonKey));
    return L"";
}
}  // namespace

HRESULT CDTMCoreImpl::_GetDocumentation(BSTR functionCall, BSTR* result)
{
    const auto print = [&](CDTMBaseImpl& impl, _bstr_t& text)
    {
        const long functionId = CDocumentationService::GetFunctionId(functionCall);
        impl.GetFunctionManager().CheckFunctionAvailable(functionId, true);
        text = PrintOnWorker(functionId);
    };
    return CEntry(*this, "CDTMCoreImpl::_GetDocumentation", FdtCondition::DtmDocumentation)
        .Fetch(result, print);
}

_bstr_t CDTMCoreImpl::PrintOnWorker(long functionId)
{
    if (m_isMethodInHand) return Refuse(*this, L"NO_PRINTING_METHOD_RUNNING");
    // The frame is printing from inside an event, which would have to end first.
    if (CBlockingWork::WaitsForThisThread(*this)) return Refuse(*this, L"NO_PRINTING_BUSY");

    // The right device may be back. Asked later, this would repeat a check that is under way.
    if (m_gate.IsOpen() && IsCommunicationState(GetState())) AllowIdentityCheck();

    auto request = std::make_unique<CPrintRequest>(functionId, GetUserInfo());
    const std::shared_ptr<Printout> printout = request->printout;
    StartWorker();
    PushForUser(std::move(request));
    if (m_isMethodInHand) DropPrintsForMethod();  // it has begun meanwhile

    if (!WaitForHandleWithMessagePump(printout->done.GetHandle(), INFINITE)) return L"";
    return printout->isDroppedForMethod ? Refuse(*this, L"NO_PRINTING_METHOD_RUNNING") : printout->text;
}

// A method waits for the user, who can answer nothing while the frame's thread waits for a print.
void CDTMCoreImpl::DropPrintsForMethod()
{
    m_queue.Flush(CDropForMethod());
}

void CDTMCoreImpl::HandlePrintRequest(CommandRequest& request)
{
    const auto& print = dynamic_cast<const CPrintRequest&>(request);
    const auto make = [&]
    {
        print.printout->text = print.functionId == FunctionOnlineParameterize
                                   ? PrintReviewPage(print.user)
                                   : GetDeviceModel().GetDocumentationService().GetDocumentation(
                                         print.functionId, PrintOptions{.user = print.user});
    };
    Guard("CDTMCoreImpl::HandlePrintRequest", make, GetInstanceText());
}

_bstr_t CDTMCoreImpl::PrintReviewPage(const CUserInfo& user)
{
    CFFDeviceModel& model = GetDeviceModel();
    const CEditWriter meanwhile(model, *this, *m_openEdits, {});  // no read replaces an open edit
    PrepareOnlineRequest();

    const PrintOptions options = {
        .online = m_identity == IdentityState::Accepted,
        .user = user,
        .readItem = [this](ParameterID id)
        { return id != Ids::Device::NODE_ID_IN_DEVICE || ReadNodeAddressItem(); },
        .isCancelled = [this] { return !m_gate.IsOpen(); },
        .withoutEdits = [this] { return std::make_shared<COpenEdits::CAway>(*m_openEdits); },
        .labels = PrintedLabels,
        .ranges = PrintedRanges,
    };
    return model.GetDocumentationService().GetDocumentation(FunctionUnlistedOnlineUI, options);
}

void CDTMCoreImpl::SetState(DtmState state, bool force, const _bstr_t& text)
{
    const CBlockingWork work(*this);  // the provider holds its lock
    CDTMBase::SetState(state, force, text);
}

void CDTMCoreImpl::SignalProgress(const _bstr_t& text, short percent, bool show)
{
    const CBlockingWork work(*this);  // a print waits for its ticker
    CDTMBase::SignalProgress(text, percent, show);
}

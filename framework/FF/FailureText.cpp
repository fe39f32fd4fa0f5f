#include "framework/FF/FailureText.h"

#include "framework/FF/ResponseWaiter.h"
#include "framework/foundation/Conversions.h"

namespace
{
// Several codes have the same cause for the user, and two have several, which their details tell apart.
ErrorCode FindCause(const CBaseException& failure)
{
    const _bstr_t details = failure.GetAdditionalText();
    switch (const WORD code = failure.GetErrorCode())
    {
    case ErrorRequestDenied:  // by the parent, or by the device that was asked for its tag
        return details.length() ? ErrorNoResponse : ErrorRequestDenied;
    case ErrorNoResponse:
        return details == CConversions::long_to_bstr(static_cast<long>(WaitResult::Answered))
                   ? ErrorConnectionAborted
                   : ErrorNoResponse;
    case ErrorNotInitialized:
    case ErrorRejectedByStateMachine:
    case ErrorInvalidCommunicationPointer:
    case ErrorInvalidCommunicationReference:
    case ErrorAlreadyConnected:
        return ErrorNoConnection;
    case ErrorInvalidIndex:
    case ErrorInvalidConversion:
    case ErrorInvalidXml:
    case ErrorMissingAttribute:
    case ErrorMissingElement:
    case ErrorStandardException:  // from an answer that ends too early
        return ErrorUnexpectedResponse;
    default:
        return static_cast<ErrorCode>(code);
    }
}
}  // namespace

_bstr_t DescribeFailure(const CBaseException& failure)
{
    switch (failure.GetErrorCode())
    {
    case ErrorNotSpecified:
        return failure.GetDescription();
    case ErrorReadFailed:  // come with the reason
    case ErrorWriteUnconfirmed:
        return failure.GetAdditionalText();
    default:
        return CBaseException("", FindCause(failure)).GetDescription();
    }
}

_bstr_t AddReason(const _bstr_t& sentence, const CBaseException& failure)
{
    const _bstr_t reason = DescribeFailure(failure);
    return reason.length() ? sentence + L" " + reason : sentence;
}

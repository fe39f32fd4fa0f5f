// The numbers of the records and the names that the FF documents have for them.

#include <algorithm>
#include <iterator>

#include "framework/FF/FmsRecords.h"
#include "framework/foundation/StringUtilities.h"

namespace
{
// The place of a name in the table is its number. The names are spelt as the schema spells them.
constexpr const wchar_t* ReasonCodes[] = {
    L"success",
    L"serviceNotSupported",
    L"invalidParameter",
    L"errorDLLInsufficientResources",
    L"errorDLLSendingQueueFull",
    L"errorDLLErrorTimeOutBeforeTransmission",
    L"errorDLLReasonUnspecified",
    L"deviceFailedRespondSetPDTag",
    L"deviceFailedRespondWhoHasPDTag",
    L"deviceFailedRespondSetAddress",
    L"deviceFailedRespondIdentify",
    L"deviceFailedRespondEnableSMOp",
    L"deviceFailedRespondClearAddress",
    L"mutipleResponsefromWhoHasPDTag",
    L"nonMatchingPDTagfromWhoHasPDTag",
    L"nonMatchingPDTagfromIdentify",
    L"nonMatchingdevIDfromIdentify",
    L"remoteErrorInvalidState",
    L"remoteErrorPDTagMatch",
    L"remoteErrordevIDMatch",
    L"remoteErrorSMIBWriteFailed",
    L"remoteErrorStartingSMOperational",
};
constexpr const wchar_t* ServiceIds[] = {
    L"SmSetPDTag", L"SmSetAddress",   L"SmClearAddress",
    L"SmIdentify", L"SmFindTagQuery", L"SmClearAssignmentInfo",
};
constexpr const wchar_t* ResponseTypes[] = {
    L"FmsWrite",
    L"FmsDeleteVariableList",
    L"FmsGenericInitiateDownloadSequence",
    L"FmsGenericDownloadSegment",
    L"FmsAbort",
};
constexpr const wchar_t* LogicalStatusNames[] = {
    L"stateChangesAllowed",
    L"limitedServicesPermitted",
    L"odLoadingNonInteracting",
};
constexpr const wchar_t* PhysicalStatusNames[] = {L"operational", L"partiallyOperational", L"inoperable"};
constexpr const wchar_t* ConnectOptions[] = {L"VCRSelector", L"NMAAccess", L"FBAPConnect"};
constexpr const wchar_t* AbortIdentifiers[] = {L"FMSUSER", L"FMS", L"FAS", L"DLL"};

// An unknown name gives the number behind the last one, or at most "last".
template <size_t Count>
long Parse(const wchar_t* const (&names)[Count], const _bstr_t& text, long last = Count)
{
    const auto found = std::find(std::begin(names), std::end(names), ToView(text));
    return std::min<long>(found - std::begin(names), last);
}

template <size_t Count, class Number>
_bstr_t ToText(const wchar_t* const (&names)[Count], Number number)
{
    const auto place = static_cast<size_t>(number);
    return place < Count ? names[place] : L"";
}
}  // namespace

SmReasonCode ParseSmReasonCode(const _bstr_t& text)
{
    return SmReasonCode(Parse(ReasonCodes, text, 21));
}

_bstr_t SmReasonCodeToText(SmReasonCode reason)
{
    return ToText(ReasonCodes, reason);
}

SmServiceId ParseSmServiceId(const _bstr_t& text)
{
    return SmServiceId(Parse(ServiceIds, text));
}

FmsResponseType ParseFmsResponseType(const _bstr_t& text)
{
    return FmsResponseType(Parse(ResponseTypes, text, 4));
}

_bstr_t FmsResponseTypeToText(FmsResponseType type)
{
    return ToText(ResponseTypes, type);
}

LogicalStatus ParseLogicalStatus(const _bstr_t& text)
{
    return LogicalStatus(Parse(LogicalStatusNames, text));
}

PhysicalStatus ParsePhysicalStatus(const _bstr_t& text)
{
    return PhysicalStatus(Parse(PhysicalStatusNames, text));
}

_bstr_t ConnectOptionToText(ConnectOption option)
{
    return ToText(ConnectOptions, option);
}

_bstr_t AbortIdentifierToText(AbortIdentifier identifier)
{
    return ToText(AbortIdentifiers, identifier);
}

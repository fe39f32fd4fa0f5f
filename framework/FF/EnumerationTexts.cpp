// The numbers of the records and the names that the FF documents have for them.

#include "framework/FF/FmsRecords.h"
#include "framework/foundation/StringUtilities.h"
#include "framework/foundation/WordTable.h"

namespace
{
// The names are spelt as the schema spells them.
constexpr CWord<SmReasonCode> ReasonCodes[] = {
    {SmReasonCode::Success,             L"success"                               },
    {SmReasonCode(1),                   L"serviceNotSupported"                   },
    {SmReasonCode(2),                   L"invalidParameter"                      },
    {SmReasonCode(3),                   L"errorDLLInsufficientResources"         },
    {SmReasonCode(4),                   L"errorDLLSendingQueueFull"              },
    {SmReasonCode(5),                   L"errorDLLErrorTimeOutBeforeTransmission"},
    {SmReasonCode(6),                   L"errorDLLReasonUnspecified"             },
    {SmReasonCode(7),                   L"deviceFailedRespondSetPDTag"           },
    {SmReasonCode(8),                   L"deviceFailedRespondWhoHasPDTag"        },
    {SmReasonCode(9),                   L"deviceFailedRespondSetAddress"         },
    {SmReasonCode(10),                  L"deviceFailedRespondIdentify"           },
    {SmReasonCode(11),                  L"deviceFailedRespondEnableSMOp"         },
    {SmReasonCode(12),                  L"deviceFailedRespondClearAddress"       },
    {SmReasonCode(13),                  L"mutipleResponsefromWhoHasPDTag"        },
    {SmReasonCode(14),                  L"nonMatchingPDTagfromWhoHasPDTag"       },
    {SmReasonCode(15),                  L"nonMatchingPDTagfromIdentify"          },
    {SmReasonCode(16),                  L"nonMatchingdevIDfromIdentify"          },
    {SmReasonCode(17),                  L"remoteErrorInvalidState"               },
    {SmReasonCode(18),                  L"remoteErrorPDTagMatch"                 },
    {SmReasonCode(19),                  L"remoteErrordevIDMatch"                 },
    {SmReasonCode(20),                  L"remoteErrorSMIBWriteFailed"            },
    {SmReasonCode::RemoteErrorStarting, L"remoteErrorStartingSMOperational"      },
};

constexpr CWord<SmServiceId> ServiceIds[] = {
    {SmServiceId::SetPDTag,            L"SmSetPDTag"           },
    {SmServiceId::SetAddress,          L"SmSetAddress"         },
    {SmServiceId::ClearAddress,        L"SmClearAddress"       },
    {SmServiceId::Identify,            L"SmIdentify"           },
    {SmServiceId::FindTagQuery,        L"SmFindTagQuery"       },
    {SmServiceId::ClearAssignmentInfo, L"SmClearAssignmentInfo"},
};

constexpr CWord<FmsResponseType> ResponseTypes[] = {
    {FmsResponseType::Write,              L"FmsWrite"                          },
    {FmsResponseType::DeleteVariableList, L"FmsDeleteVariableList"             },
    {FmsResponseType::InitiateDownload,   L"FmsGenericInitiateDownloadSequence"},
    {FmsResponseType::DownloadSegment,    L"FmsGenericDownloadSegment"         },
    {FmsResponseType::Abort,              L"FmsAbort"                          },
};

constexpr CWord<LogicalStatus> LogicalStatusNames[] = {
    {LogicalStatus::StateChangesAllowed,      L"stateChangesAllowed"     },
    {LogicalStatus::LimitedServicesPermitted, L"limitedServicesPermitted"},
    {LogicalStatus::OdLoadingNonInteracting,  L"odLoadingNonInteracting" },
};

constexpr CWord<PhysicalStatus> PhysicalStatusNames[] = {
    {PhysicalStatus::Operational,          L"operational"         },
    {PhysicalStatus::PartiallyOperational, L"partiallyOperational"},
    {PhysicalStatus::Inoperable,           L"inoperable"          },
};

constexpr CWord<ConnectOption> ConnectOptions[] = {
    {ConnectOption::VCRSelector, L"VCRSelector"},
    {ConnectOption::NMAAccess,   L"NMAAccess"  },
    {ConnectOption::FBAPConnect, L"FBAPConnect"},
};

constexpr CWord<AbortIdentifier> AbortIdentifiers[] = {
    {AbortIdentifier::FmsUser, L"FMSUSER"},
    {AbortIdentifier::Fms,     L"FMS"    },
    {AbortIdentifier::Fas,     L"FAS"    },
    {AbortIdentifier::Dll,     L"DLL"    },
};
}  // namespace

SmReasonCode ParseSmReasonCode(const _bstr_t& text)
{
    return FindValue(ReasonCodes, ToView(text)).value_or(SmReasonCode::RemoteErrorStarting);
}

_bstr_t SmReasonCodeToText(SmReasonCode reason)
{
    return FindWord(ReasonCodes, reason);
}

SmServiceId ParseSmServiceId(const _bstr_t& text)
{
    return FindValue(ServiceIds, ToView(text)).value_or(SmServiceId::Unknown);
}

FmsResponseType ParseFmsResponseType(const _bstr_t& text)
{
    return FindValue(ResponseTypes, ToView(text)).value_or(FmsResponseType::Abort);
}

_bstr_t FmsResponseTypeToText(FmsResponseType type)
{
    return FindWord(ResponseTypes, type);
}

LogicalStatus ParseLogicalStatus(const _bstr_t& text)
{
    return FindValue(LogicalStatusNames, ToView(text)).value_or(LogicalStatus::Unknown);
}

PhysicalStatus ParsePhysicalStatus(const _bstr_t& text)
{
    return FindValue(PhysicalStatusNames, ToView(text)).value_or(PhysicalStatus::Unknown);
}

_bstr_t ConnectOptionToText(ConnectOption option)
{
    return FindWord(ConnectOptions, option);
}

_bstr_t AbortIdentifierToText(AbortIdentifier identifier)
{
    return FindWord(AbortIdentifiers, identifier);
}

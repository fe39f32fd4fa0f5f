#include "framework/foundation/DefaultErrorTexts.h"

#include <iterator>

#include "framework/foundation/ErrorCode.h"

namespace
{
struct ErrorText
{
    ErrorCode code;
    const wchar_t* text;
};

constexpr ErrorText ErrorTexts[] = {
    {ErrorNotSpecified,                  L"Not specified"                                                  },
    {ErrorInvalidIndex,                  L"Invalid index"                                                  },
    {ErrorInvalidConversion,             L"Invalid conversion"                                             },
    {ErrorOutOfMemory,                   L"Out of memory"                                                  },
    {ErrorUnknown,                       L"Unknown error"                                                  },
    {ErrorInternal,                      L"Internal implementation error"                                  },
    {ErrorInvalidStateTransition,        L"Invalid state transition"                                       },
    {ErrorMissingResource,               L"Missing Resource"                                               },
    {ErrorLanguageNotSupported,          L"Language is not supported"                                      },
    {ErrorMissingRegistryEntry,          L"Missing Registry Entry"                                         },
    {ErrorStream,                        L"Stream error"                                                   },
    {ErrorInvalidKey,                    L"Invalid Key"                                                    },
    {ErrorItemNotFound,                  L"Item was not found in the collection"                           },
    {ErrorRejectedByStateMachine,        L"Operation rejected by the state machine"                        },
    {ErrorInvalidXml,                    L"Invalid XML format"                                             },
    {ErrorNoSchemaPath,                  L"FDT schema path is not available"                               },
    {ErrorNotInitialized,                L"Class is not initialized"                                       },
    {ErrorDataSetLocked,                 L"DataSet is locked"                                              },
    {ErrorFunctionNotFound,              L"Function not found"                                             },
    {ErrorNotSupported,                  L"Not supported"                                                  },
    {ErrorNoActiveXControl,              L"Function does not support an ActiveX control"                   },
    {ErrorNoDocumentation,               L"Function does not support documentation"                        },
    {ErrorCreateComObject,               L"Failed to create a COM object"                                  },
    {ErrorInvalidProgId,                 L"The ActiveX ProgId is not valid"                                },
    {ErrorNoProtocols,                   L"No protocols available"                                         },
    {ErrorOpenViews,                     L"DTM has open view(s)"                                           },
    {ErrorBusy,                          L"DTM is busy"                                                    },
    {ErrorDtmNotInTopology,              L"DTM is not found in the topology"                               },
    {ErrorInterfaceNotSupported,         L"Requested interface is not supported"                           },
    {ErrorParameterDocumentRefused,      L"The parameter document was not accepted"                        },
    {ErrorInvalidCommunicationPointer,   L"Invalid Communication Pointer"                                  },
    {ErrorCreateObject,                  L"Cannot create object"                                           },
    {ErrorCreateThread,                  L"Failed to create thread"                                        },
    {ErrorMissingAttribute,              L"Missing attribute in XML"                                       },
    {ErrorInvalidCommunicationReference, L"Invalid communication reference"                                },
    {ErrorInvokeIdModified,              L"InvokeId was modified"                                          },
    {ErrorInterfaceNotRegistered,        L"Interface cannot be registered to the global interface table"   },
    {ErrorCom,                           L"Caught COM wrapper exception"                                   },
    {ErrorStandardException,             L"Caught standard C++ exception"                                  },
    {ErrorInvalidArgument,               L"Invalid function argument"                                      },
    {ErrorMissingElement,                L"Expected XML element not found"                                 },
    {ErrorTypeMismatch,                  L"Type mismatch"                                                  },
    {ErrorUnknownType,                   L"Unknown type"                                                   },
    {ErrorInvalidCommunicationData,      L"Invalid communication data"                                     },
    {ErrorInformationNotAvailable,       L"Requested information is not available"                         },
    {ErrorProtocolNotSupported,          L"Protocol is not supported"                                      },
    {ErrorInvalidXPath,                  L"Invalid XPath"                                                  },
    {ErrorInvalidTag,                    L"Tag contains an invalid character"                              },
    {ErrorUnknownParameter,              L"Unknown Parameter"                                              },
    {ErrorCannotLockDataSet,             L"DataSet cannot be locked"                                       },
    {ErrorCannotUnlockDataSet,
     L"DataSet cannot be unlocked. Please ask the administrator to clean up the database."                 },
    {ErrorFdtCommunication,              L"FDT communication error"                                        },
    {ErrorDpv1,                          L"DPV1 error code"                                                },
    {ErrorTimeout,                       L"Timeout"                                                        },
    {ErrorConnectionAborted,             L"Connection aborted"                                             },
    {ErrorRequestDenied,                 L"Request denied"                                                 },
    {ErrorNoResponse,                    L"No response available"                                          },
    {ErrorChannelParametersRefused,      L"Channel parameters not accepted"                                },
    {ErrorNoJobForRequest,               L"No job found for request"                                       },
    {ErrorUnsupportedFdtVersion,         L"Unsupported FDT version"                                        },
    {ErrorMissingFile,                   L"Missing File"                                                   },
    {ErrorSchemaVersion,                 L"Schema version error"                                           },
    {ErrorNoProtocolSchema,              L"Protocol specific schema not found"                             },
    {ErrorDeviceTypeNotSupported,        L"Device type not supported"                                      },
    {ErrorChannelScan,                   L"Channel scan operation failed"                                  },
    {ErrorChannelProtected,              L"Channel is protected and cannot be modified"                    },
    {ErrorNoConnection,                  L"No connection is established"                                   },
    {ErrorUnexpectedResponse,            L"Unexpected response received"                                   },
    {ErrorComMarshaling,                 L"Insufficient COM marshaling"                                    },
    {ErrorUnexpectedFileContent,         L"The file content is unexpected"                                 },
    {ErrorChannelNotFound,               L"The requested channel object was not found"                     },
    {ErrorFrameCall,                     L"Call to Frame Application returned an error or was not accepted"},
    {ErrorUnknownExportedVariable,       L"Unknown exported variable detected in parameters document"      },
    {ErrorUserLevel,                     L"Permission not granted due to user level"                       },
};
static_assert(std::size(ErrorTexts) == 74);
}  // namespace

CDefaultErrorTextsImpl::CDefaultErrorTextsImpl()
{
    for (const ErrorText& row : ErrorTexts) AddText(row.code, row.text);
}

void CDefaultErrorTextsImpl::AddText(WORD code, const _bstr_t& text)
{
    m_texts[code] = text;
}

_bstr_t CDefaultErrorTextsImpl::GetText(WORD code) const
{
    const auto found = m_texts.find(code);
    return found == m_texts.end() ? _bstr_t(L"_not_found_") : found->second;
}

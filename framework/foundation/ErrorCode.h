#pragma once

#include "platform/com/Com.h"

// The codes of the system's errors. Each has a default English text; a language text "ERROR_TEXT_<code>" goes
// first.
enum ErrorCode : WORD
{
    ErrorNotSpecified = 512,  // the exception brings its own description
    ErrorInvalidIndex = 513,
    ErrorInvalidConversion = 514,
    ErrorOutOfMemory = 515,
    ErrorUnknown = 516,
    ErrorInternal = 517,
    ErrorInvalidStateTransition = 518,
    ErrorMissingResource = 519,
    ErrorLanguageNotSupported = 520,
    ErrorMissingRegistryEntry = 521,
    ErrorStream = 522,
    ErrorInvalidKey = 523,
    ErrorItemNotFound = 524,
    ErrorRejectedByStateMachine = 525,
    ErrorInvalidXml = 526,
    ErrorNoSchemaPath = 527,
    ErrorNotInitialized = 528,
    ErrorDataSetLocked = 529,
    ErrorFunctionNotFound = 530,
    ErrorNotSupported = 531,
    ErrorNoActiveXControl = 532,
    ErrorNoDocumentation = 533,
    ErrorCreateComObject = 534,
    ErrorInvalidProgId = 535,
    ErrorNoProtocols = 536,
    ErrorOpenViews = 537,
    ErrorBusy = 538,
    ErrorDtmNotInTopology = 539,
    ErrorInterfaceNotSupported = 540,
    ErrorParameterDocumentRefused = 541,
    ErrorInvalidCommunicationPointer = 542,
    ErrorCreateObject = 543,
    ErrorCreateThread = 544,
    ErrorMissingAttribute = 545,
    ErrorInvalidCommunicationReference = 546,
    ErrorInvokeIdModified = 547,
    ErrorInterfaceNotRegistered = 548,
    ErrorCom = 549,
    ErrorStandardException = 550,
    ErrorInvalidArgument = 551,
    ErrorMissingElement = 552,
    ErrorTypeMismatch = 553,
    ErrorUnknownType = 554,
    ErrorInvalidCommunicationData = 555,
    ErrorInformationNotAvailable = 556,
    ErrorProtocolNotSupported = 557,
    ErrorInvalidXPath = 558,
    ErrorInvalidTag = 559,
    ErrorUnknownParameter = 560,
    ErrorCannotLockDataSet = 561,
    ErrorCannotUnlockDataSet = 562,
    ErrorFdtCommunication = 563,
    ErrorDpv1 = 564,
    ErrorTimeout = 565,
    ErrorConnectionAborted = 566,
    ErrorRequestDenied = 567,
    ErrorNoResponse = 568,
    ErrorChannelParametersRefused = 569,
    ErrorNoJobForRequest = 570,
    ErrorUnsupportedFdtVersion = 571,
    ErrorMissingFile = 572,
    ErrorSchemaVersion = 573,
    ErrorNoProtocolSchema = 574,
    ErrorDeviceTypeNotSupported = 575,
    ErrorChannelScan = 576,
    ErrorChannelProtected = 577,
    ErrorNoConnection = 578,
    ErrorUnexpectedResponse = 579,
    ErrorComMarshaling = 580,
    ErrorUnexpectedFileContent = 581,
    ErrorChannelNotFound = 582,
    ErrorFrameCall = 583,
    ErrorUnknownExportedVariable = 584,
    ErrorUserLevel = 585,

    // Without a default text.
    ErrorReadFailed = 587,        // a command or a management read got no answer that could be used
    ErrorWriteUnconfirmed = 588,  // the same of a write, which the device may have carried out
    ErrorAlreadyConnected = 2402,
};

// The HRESULT that carries an error code over COM.
constexpr HRESULT ErrorCodeHResult(WORD code)
{
    return static_cast<HRESULT>(0x80040000u | code);
}

#pragma once

#include "platform/com/Com.h"

// The words that FDT documents write for the numbers of this system.

enum FdtCommunicationError : long
{
    CommunicationErrorAbort = 1,
    CommunicationErrorNoConnection = 2,
    CommunicationErrorInvalidCommunicationReference = 3,
    CommunicationErrorNotSupportedFeature = 4,
    CommunicationErrorBusy = 5,
    CommunicationErrorNoParallelServices = 6,
    CommunicationErrorTimeout = 7,
    CommunicationErrorNoPendingRequest = 8,
    CommunicationErrorDtmSpecific = 9,
    CommunicationErrorUnknownError = 10,
    CommunicationErrorSequenceTimeExpired = 11,
};

enum OperationPhase : long
{
    PhaseNotSupported = 0,
    PhaseEngineering = 1,
    PhaseCommissioning = 2,
    PhaseRuntime = 3,
    PhaseService = 4,
};

enum UserLevel : long
{
    LevelObserver = 0,
    LevelOperator = 1,
    LevelMaintenance = 2,
    LevelPlanningEngineer = 3,
};

enum DataSetState : long
{
    DataSetDefault = 0,
    DataSetValidModified = 1,
    DataSetInvalidModified = 2,
    DataSetAllDataLoaded = 3,
};

enum ApplicationId : long
{
    ApplicationAdjustSetValue = 1,
    ApplicationAssetManagement = 2,
    ApplicationAuditTrail = 3,
    ApplicationConfiguration = 4,
    ApplicationDiagnosis = 5,
    ApplicationForce = 6,
    ApplicationManagement = 7,
    ApplicationObserve = 8,
    ApplicationOfflineCompare = 9,
    ApplicationOfflineParameterize = 10,
    ApplicationOnlineCompare = 11,
    ApplicationOnlineParameterize = 12,
    ApplicationIdentify = 13,
    ApplicationCalibration = 14,
    ApplicationMainOperation = 15,
    ApplicationNetworkManagement = 16,
};

enum FdtDataType : long
{
    DataTypeByte = 1,
    DataTypeFloat = 2,
    DataTypeDouble = 3,
    DataTypeInt = 4,
    DataTypeUnsigned = 5,
    DataTypeEnumerator = 6,
    DataTypeBitEnumerator = 7,
    DataTypeIndex = 8,
    DataTypeAscii = 9,
    DataTypePackedAscii = 10,
    DataTypePassword = 11,
    DataTypeBitString = 12,
    DataTypeHexString = 13,
    DataTypeDate = 14,
    DataTypeTime = 15,
    DataTypeDateAndTime = 16,
    DataTypeDuration = 17,
    DataTypeBinary = 18,
    DataTypeStructured = 19,
    DataTypeDtmSpecific = 20,
};

// A number without a word gives an empty text, if no other is named.
_bstr_t CommunicationErrorToString(long error);
_bstr_t OperationPhaseToString(long phase);  // "notSupported"
_bstr_t UserLevelToString(long level);       // "observer"
_bstr_t DataSetStateToString(long state);    // "default"
_bstr_t ApplicationIdToString(long application);
_bstr_t DataTypeToString(long type);
_bstr_t FdtVersionToString(long version);  // 1 "Fdt 1.2.1", else "Fdt 1.2"
_bstr_t DeviceGraphicStateToString(long state);
_bstr_t DocumentClassificationToString(long classification);
_bstr_t SupportLevelToString(long level);    // supported, required
_bstr_t LevelOfSupportToString(long level);  // full, partial
_bstr_t StatusFlagToString(long flag);
_bstr_t MessageTypeToString(long type);        // "messageInformation"
_bstr_t MessageButtonsToString(long buttons);  // "buttonsOk"

// Two numberings: a button that is shown counts from 0, an answer from 1 with 0 for no button.
_bstr_t MessageButtonToString(long button);
long StringToMessageButton(const _bstr_t& text);

// A text that is no such word gives 0.
long StringToOperationPhase(const _bstr_t& text);
long StringToUserLevel(const _bstr_t& text);
long StringToDataSetState(const _bstr_t& text);

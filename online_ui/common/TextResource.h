#pragma once

#include "platform/com/Com.h"

// The control's own texts. Their language keys are "UI_TEXT_" and the number.
enum UITextId : unsigned long
{
    UITextConnected = 0,
    UITextDisconnected = 1,
    UITextValidModified = 3,
    UITextInvalidModified = 4,
    UITextAllDataLoaded = 5,
    UITextDefault = 6,
    UITextCommunicating = 7,
    UITextDataSet = 8,
    UITextDataSetLocked = 9,
    UITextDevice = 10,
    UITextDeviceLocked = 11,
    UITextFailure = 13,
    UITextFunctionalCheck = 14,
    UITextOffSpecification = 15,
    UITextMaintenanceRequired = 16,
    UITextOk = 17,
    UITextDiagnosisDeactivated = 18,
    UITextUnknownValidationError = 19,
    UITextNumberOutOfRange = 20,  // with {min} and {max}
    UITextLengthOutOfRange = 21,  // with {min} and {max}
    UITextNoWholeNumber = 22,
    UITextNoFloatingNumber = 23,
    UITextNotDivisible = 24,  // with {step}
    UITextModifiedInDevice = 25,
    UITextDirectMode = 26,
    UITextButtonDisabled = 27,
    UITextValueNotAvailable = 28,
    UITextValueRefreshing = 29,
    UITextValueModified = 30,
    UITextCollapse = 31,
    UITextExpand = 32,
    UITextDeviceAndDataSet = 33,
    UITextDeviceAndDataSetLocked = 34,
    UITextValueInvalid = 35,
    UITextDataSetValue = 36,
    UITextInsecureValue = 37,
    UITextCyclicRefresh = 38,
    UITextModified = 39,
    UITextDataSetsDiffer = 40,
    UITextConnecting = 41,
    UITextDisconnecting = 42,
    UITextStandBy = 43,
    UITextDisturbed = 44,
    UITextObserver = 45,
    UITextOperator = 46,
    UITextMaintenancePersonnel = 47,
    UITextPlanningEngineer = 48,
    UITextAdministrator = 49,
    UITextOemService = 50,
};

// All texts that the user sees, in the frame's language.
class ITextResource
{
public:
    virtual ~ITextResource() = default;

    virtual _bstr_t GetText(const _bstr_t& key) const = 0;  // "##" and the key when the DTM has none
    virtual _bstr_t GetTextById(UITextId id) const = 0;     // English when the DTM has none
};

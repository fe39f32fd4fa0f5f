#include "framework/foundation/FdtEnumerations.h"

#include <span>

#include "framework/foundation/StringUtilities.h"

namespace
{
struct Word
{
    long value;
    const wchar_t* text;
};

constexpr Word CommunicationErrors[] = {
    {CommunicationErrorAbort,                         L"abort"                        },
    {CommunicationErrorNoConnection,                  L"noConnection"                 },
    {CommunicationErrorInvalidCommunicationReference, L"invalidCommunicationReference"},
    {CommunicationErrorNotSupportedFeature,           L"notSupportedFeature"          },
    {CommunicationErrorBusy,                          L"busy"                         },
    {CommunicationErrorNoParallelServices,            L"noParallelServices"           },
    {CommunicationErrorTimeout,                       L"timeout"                      },
    {CommunicationErrorNoPendingRequest,              L"noPendingRequest"             },
    {CommunicationErrorDtmSpecific,                   L"dtmSpecific"                  },
    {CommunicationErrorUnknownError,                  L"unknownError"                 },
    {CommunicationErrorSequenceTimeExpired,           L"sequenceTimeExpired"          },
};

constexpr Word OperationPhases[] = {
    {PhaseNotSupported,  L"notSupported" },
    {PhaseEngineering,   L"engineering"  },
    {PhaseCommissioning, L"commissioning"},
    {PhaseRuntime,       L"runtime"      },
    {PhaseService,       L"service"      },
};

constexpr Word UserLevels[] = {
    {LevelObserver,         L"observer"        },
    {LevelOperator,         L"operator"        },
    {LevelMaintenance,      L"maintenance"     },
    {LevelPlanningEngineer, L"planningEngineer"},
};

constexpr Word DataSetStates[] = {
    {DataSetDefault,         L"default"        },
    {DataSetValidModified,   L"validModified"  },
    {DataSetInvalidModified, L"invalidModified"},
    {DataSetAllDataLoaded,   L"allDataLoaded"  },
};

constexpr Word ApplicationIds[] = {
    {ApplicationAdjustSetValue,      L"fdtAdjustSetValue"     },
    {ApplicationAssetManagement,     L"fdtAssetManagement"    },
    {ApplicationAuditTrail,          L"fdtAuditTrail"         },
    {ApplicationConfiguration,       L"fdtConfiguration"      },
    {ApplicationDiagnosis,           L"fdtDiagnosis"          },
    {ApplicationForce,               L"fdtForce"              },
    {ApplicationManagement,          L"fdtManagement"         },
    {ApplicationObserve,             L"fdtObserve"            },
    {ApplicationOfflineCompare,      L"fdtOfflineCompare"     },
    {ApplicationOfflineParameterize, L"fdtOfflineParameterize"},
    {ApplicationOnlineCompare,       L"fdtOnlineCompare"      },
    {ApplicationOnlineParameterize,  L"fdtOnlineParameterize" },
    {ApplicationIdentify,            L"fdtIdentify"           },
    {ApplicationCalibration,         L"fdtCalibration"        },
    {ApplicationMainOperation,       L"fdtMainOperation"      },
    {ApplicationNetworkManagement,   L"fdtNetworkManagement"  },
};

constexpr Word DataTypes[] = {
    {DataTypeByte,          L"byte"         },
    {DataTypeFloat,         L"float"        },
    {DataTypeDouble,        L"double"       },
    {DataTypeInt,           L"int"          },
    {DataTypeUnsigned,      L"unsigned"     },
    {DataTypeEnumerator,    L"enumerator"   },
    {DataTypeBitEnumerator, L"bitEnumerator"},
    {DataTypeIndex,         L"index"        },
    {DataTypeAscii,         L"ascii"        },
    {DataTypePackedAscii,   L"packedAscii"  },
    {DataTypePassword,      L"password"     },
    {DataTypeBitString,     L"bitString"    },
    {DataTypeHexString,     L"hexString"    },
    {DataTypeDate,          L"date"         },
    {DataTypeTime,          L"time"         },
    {DataTypeDateAndTime,   L"dateAndTime"  },
    {DataTypeDuration,      L"duration"     },
    {DataTypeBinary,        L"binary"       },
    {DataTypeStructured,    L"structured"   },
    {DataTypeDtmSpecific,   L"dtmSpecific"  },
};

constexpr Word FdtVersions[] = {
    {0, L"Fdt 1.2"  },
    {1, L"Fdt 1.2.1"},
};

constexpr Word DeviceGraphicStates[] = {
    {0, L"device"   },
    {1, L"diagnosis"},
    {2, L"oem"      },
};

constexpr Word DocumentClassifications[] = {
    {0, L"help"                  },
    {1, L"technicalDocumentation"},
    {2, L"orderingInformation"   },
    {3, L"miscellaneous"         },
};

constexpr Word StatusFlags[] = {
    {1, L"ok"     },
    {2, L"warning"},
    {3, L"error"  },
    {4, L"invalid"},
};

constexpr Word SupportLevels[] = {
    {0, L"supported"},
    {1, L"required" },
};

constexpr Word LevelsOfSupport[] = {
    {0, L"full"   },
    {1, L"partial"},
};

constexpr Word MessageTypes[] = {
    {1, L"messageInformation"},
    {0, L"messageExclamation"},
    {2, L"messageQuestion"   },
    {3, L"messageStop"       },
};

constexpr Word MessageButtonSets[] = {
    {1, L"buttonsOk"              },
    {0, L"buttonsAbortRetryIgnore"},
    {2, L"buttonsOkCancel"        },
    {3, L"buttonsRetryCancel"     },
    {4, L"buttonsYesNo"           },
    {5, L"buttonsYesNoCancel"     },
};

constexpr Word MessageButtons[] = {
    {0, L"buttonAbort" },
    {1, L"buttonRetry" },
    {2, L"buttonIgnore"},
    {3, L"buttonOk"    },
    {4, L"buttonCancel"},
    {5, L"buttonYes"   },
    {6, L"buttonNo"    },
};

_bstr_t ToText(std::span<const Word> words, long value, const wchar_t* otherwise = L"")
{
    for (const Word& word : words)
        if (word.value == value) return word.text;
    return otherwise;
}

long ToValue(std::span<const Word> words, const _bstr_t& text, long otherwise = 0)
{
    for (const Word& word : words)
        if (word.text == ToView(text)) return word.value;
    return otherwise;
}
}  // namespace

_bstr_t CommunicationErrorToString(long error)
{
    return ToText(CommunicationErrors, error);
}
_bstr_t OperationPhaseToString(long phase)
{
    return ToText(OperationPhases, phase, L"notSupported");
}
_bstr_t UserLevelToString(long level)
{
    return ToText(UserLevels, level, L"observer");
}
_bstr_t DataSetStateToString(long state)
{
    return ToText(DataSetStates, state, L"default");
}
_bstr_t ApplicationIdToString(long application)
{
    return ToText(ApplicationIds, application);
}
_bstr_t DataTypeToString(long type)
{
    return ToText(DataTypes, type);
}
_bstr_t FdtVersionToString(long version)
{
    return ToText(FdtVersions, version, L"Fdt 1.2");
}
_bstr_t DeviceGraphicStateToString(long state)
{
    return ToText(DeviceGraphicStates, state);
}
_bstr_t DocumentClassificationToString(long classification)
{
    return ToText(DocumentClassifications, classification);
}
_bstr_t SupportLevelToString(long level)
{
    return ToText(SupportLevels, level);
}
_bstr_t LevelOfSupportToString(long level)
{
    return ToText(LevelsOfSupport, level);
}
_bstr_t StatusFlagToString(long flag)
{
    return ToText(StatusFlags, flag);
}
_bstr_t MessageTypeToString(long type)
{
    return ToText(MessageTypes, type, L"messageInformation");
}
_bstr_t MessageButtonsToString(long buttons)
{
    return ToText(MessageButtonSets, buttons, L"buttonsOk");
}
_bstr_t MessageButtonToString(long button)
{
    return ToText(MessageButtons, button);
}

long StringToMessageButton(const _bstr_t& text)
{
    return ToValue(MessageButtons, text, -1) + 1;
}
long StringToOperationPhase(const _bstr_t& text)
{
    return ToValue(OperationPhases, text);
}
long StringToUserLevel(const _bstr_t& text)
{
    return ToValue(UserLevels, text);
}
long StringToDataSetState(const _bstr_t& text)
{
    return ToValue(DataSetStates, text);
}

#include "framework/foundation/FdtEnumerations.h"

#include "framework/foundation/StringUtilities.h"
#include "framework/foundation/WordTable.h"

namespace
{
constexpr CWord<> CommunicationErrors[] = {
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

constexpr CWord<> OperationPhases[] = {
    {PhaseNotSupported,  L"notSupported" },
    {PhaseEngineering,   L"engineering"  },
    {PhaseCommissioning, L"commissioning"},
    {PhaseRuntime,       L"runtime"      },
    {PhaseService,       L"service"      },
};

constexpr CWord<> UserLevels[] = {
    {LevelObserver,         L"observer"        },
    {LevelOperator,         L"operator"        },
    {LevelMaintenance,      L"maintenance"     },
    {LevelPlanningEngineer, L"planningEngineer"},
};

constexpr CWord<> DataSetStates[] = {
    {DataSetDefault,         L"default"        },
    {DataSetValidModified,   L"validModified"  },
    {DataSetInvalidModified, L"invalidModified"},
    {DataSetAllDataLoaded,   L"allDataLoaded"  },
};

constexpr CWord<> ApplicationIds[] = {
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

constexpr CWord<> DataTypes[] = {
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

constexpr CWord<> FdtVersions[] = {
    {0, L"Fdt 1.2"  },
    {1, L"Fdt 1.2.1"},
};

constexpr CWord<> DeviceGraphicStates[] = {
    {0, L"device"   },
    {1, L"diagnosis"},
    {2, L"oem"      },
};

constexpr CWord<> DocumentClassifications[] = {
    {0, L"help"                  },
    {1, L"technicalDocumentation"},
    {2, L"orderingInformation"   },
    {3, L"miscellaneous"         },
};

constexpr CWord<> StatusFlags[] = {
    {1, L"ok"     },
    {2, L"warning"},
    {3, L"error"  },
    {4, L"invalid"},
};

constexpr CWord<> SupportLevels[] = {
    {0, L"supported"},
    {1, L"required" },
};

constexpr CWord<> LevelsOfSupport[] = {
    {0, L"full"   },
    {1, L"partial"},
};

constexpr CWord<> MessageTypes[] = {
    {1, L"messageInformation"},
    {0, L"messageExclamation"},
    {2, L"messageQuestion"   },
    {3, L"messageStop"       },
};

constexpr CWord<> MessageButtonSets[] = {
    {1, L"buttonsOk"              },
    {0, L"buttonsAbortRetryIgnore"},
    {2, L"buttonsOkCancel"        },
    {3, L"buttonsRetryCancel"     },
    {4, L"buttonsYesNo"           },
    {5, L"buttonsYesNoCancel"     },
};

constexpr CWord<> MessageButtons[] = {
    {0, L"buttonAbort" },
    {1, L"buttonRetry" },
    {2, L"buttonIgnore"},
    {3, L"buttonOk"    },
    {4, L"buttonCancel"},
    {5, L"buttonYes"   },
    {6, L"buttonNo"    },
};
}  // namespace

_bstr_t CommunicationErrorToString(long error)
{
    return FindWord(CommunicationErrors, error);
}
_bstr_t OperationPhaseToString(long phase)
{
    return FindWord(OperationPhases, phase, L"notSupported");
}
_bstr_t UserLevelToString(long level)
{
    return FindWord(UserLevels, level, L"observer");
}
_bstr_t DataSetStateToString(long state)
{
    return FindWord(DataSetStates, state, L"default");
}
_bstr_t ApplicationIdToString(long application)
{
    return FindWord(ApplicationIds, application);
}
_bstr_t DataTypeToString(long type)
{
    return FindWord(DataTypes, type);
}
_bstr_t FdtVersionToString(long version)
{
    return FindWord(FdtVersions, version, L"Fdt 1.2");
}
_bstr_t DeviceGraphicStateToString(long state)
{
    return FindWord(DeviceGraphicStates, state);
}
_bstr_t DocumentClassificationToString(long classification)
{
    return FindWord(DocumentClassifications, classification);
}
_bstr_t SupportLevelToString(long level)
{
    return FindWord(SupportLevels, level);
}
_bstr_t LevelOfSupportToString(long level)
{
    return FindWord(LevelsOfSupport, level);
}
_bstr_t StatusFlagToString(long flag)
{
    return FindWord(StatusFlags, flag);
}
_bstr_t MessageTypeToString(long type)
{
    return FindWord(MessageTypes, type, L"messageInformation");
}
_bstr_t MessageButtonsToString(long buttons)
{
    return FindWord(MessageButtonSets, buttons, L"buttonsOk");
}
_bstr_t MessageButtonToString(long button)
{
    return FindWord(MessageButtons, button);
}

long StringToMessageButton(const _bstr_t& text)
{
    return FindValue(MessageButtons, ToView(text)).value_or(-1) + 1;
}
long StringToOperationPhase(const _bstr_t& text)
{
    return FindValue(OperationPhases, ToView(text)).value_or(0);
}
long StringToUserLevel(const _bstr_t& text)
{
    return FindValue(UserLevels, ToView(text)).value_or(0);
}
long StringToDataSetState(const _bstr_t& text)
{
    return FindValue(DataSetStates, ToView(text)).value_or(0);
}

#include "framework/documents/FilterSteps.h"

namespace
{
using enum FilterStep::Take;
using Take = FilterStep::Take;
using Action = FilterStep::Action;
using Steps = std::span<const FilterStep>;

constexpr FilterStep RemoveAttribute(Take take, const wchar_t* selection, const wchar_t* name)
{
    return {.take = take, .selection = selection, .action = Action::RemoveAttribute, .name = name};
}

constexpr FilterStep RemoveElement(Take take, const wchar_t* selection)
{
    return {.take = take, .selection = selection, .action = Action::RemoveElement};
}

constexpr FilterStep CopyValue(const wchar_t* source, const wchar_t* name)
{
    return {.take = First, .selection = L".", .action = Action::CopyValue, .name = name, .source = source};
}

constexpr FilterStep ForEach(const wchar_t* selection, Steps steps)
{
    return {.take = All, .selection = selection, .action = Action::RunSteps, .steps = steps};
}

constexpr FilterStep Rewrite(const wchar_t* selection, const wchar_t* name, Steps steps)
{
    return {
        .take = InnerFirst, .selection = selection, .action = Action::Rewrite, .name = name, .steps = steps};
}

constexpr FilterStep FilterDeviceType(Take take, const wchar_t* selection)
{
    return {.take = take, .selection = selection, .action = Action::FilterDeviceType};
}

constexpr FilterStep When(const FilterCondition& condition, FilterStep step)
{
    step.when = &condition;
    return step;
}

constexpr FilterStep Warn(FilterStep step)
{
    step.level = LOG_LEVEL_WARNING;
    return step;
}

// clang-format off
// The words that FDT 1.2 does not know.
constexpr std::wstring_view NewApplicationIds[] = {
    L"fdtIdentify", L"fdtCalibration", L"fdtMainOperation", L"fdtNetworkManagement",
};
constexpr std::wstring_view NewClassificationIds[] = {
    L"universal", L"analyser", L"remoteIO", L"analogCombinedIO", L"digitalCombinedIO", L"recorder",
    L"controller", L"angle", L"limitSwitch", L"converter", L"motor", L"switchboard", L"circuitBreaker",
    L"powerMonitoring", L"distributionPanel", L"contactor", L"protectionStarter", L"softStarter", L"drive",
    L"axisControl", L"motorControlCenter", L"controlValve", L"electrical", L"density", L"quality",
    L"speedOrRotaryFrequency", L"radiation", L"weightMass", L"distanceOrPositionPresence", L"pushButton",
    L"joystick", L"keypad", L"pilotLight", L"stackLight", L"display", L"combinedButtonsAndLights",
    L"operatorStation", L"generalInput", L"generalOutput", L"combinedInputOutput", L"relay", L"timer",
    L"scanner", L"programmableController",
};

constexpr FilterCondition IsNewApplication     = {L"@applicationId", NewApplicationIds};
constexpr FilterCondition HasNewApplication    = {L"./appId:ApplicationId/@applicationId", NewApplicationIds};
constexpr FilterCondition HasNewClassification = {L"@classificationId", NewClassificationIds};
constexpr FilterCondition HasIconWithoutState  = {L".//fdt:DeviceIcon[not(@deviceGraphicState)]"};
constexpr FilterCondition HasPrintable         = {L"@printableStandardFunction"};
constexpr FilterCondition HasResizable         = {L"@resizableStandardFunction"};

constexpr FilterStep BusInformation[] = {
    RemoveAttribute(First, L".", L"fdt:busCategory"),
    RemoveElement(First, L"fdt:BusRedundancy"),
    Warn(RemoveElement(AllButFirst, L"(SlaveAddress|MasterSlaveBus|UserDefinedBus)")),
};

constexpr FilterStep ParameterDocument[] = {
    RemoveAttribute(TheOne, L"//FDT", L"fdt:modifiedInDevice"),
    FilterDeviceType(First, L"//FDT/fdt:DtmDeviceType"),
    RemoveElement(All, L"//fdt:ChannelInformation"),
    Warn(RemoveElement(AllButFirst, L"//DtmDevice/BusInformation")),
    ForEach(L"//BusInformation", BusInformation),
    RemoveElement(All, L"//fdt:SemanticInformation"),
    RemoveElement(All, L"(//fdt:LowerRawValue|//fdt:UpperRawValue)"),
    RemoveElement(All, L"(//fdt:LowerRange/fdt:StringData|//fdt:LowerRange/fdt:TimeData|"
                       L"//fdt:UpperRange/fdt:StringData|//fdt:UpperRange/fdt:TimeData)"),
};

constexpr FilterStep InformationDocument[] = {
    RemoveElement(First, L"//DtmSchemaPaths"),
    RemoveAttribute(TheOne, L"//FDTVersion", L"release"),
    RemoveAttribute(TheOne, L"//FDTVersion", L"build"),
    FilterDeviceType(All, L"//DtmDeviceTypes/fdt:DtmDeviceType"),
};

// A standard function that FDT 1.2 does not know becomes a plain one, labelled with its application id.
constexpr FilterStep PlainFunctions[] = {
    CopyValue(L"./appId:ApplicationId/@applicationId", L"label"),
    Warn(RemoveElement(First, L"./appId:ApplicationId")),
};

constexpr FilterStep PlainFunction[] = {
    ForEach(L".", PlainFunctions),
    CopyValue(L"@printableStandardFunction", L"printable"),
    When(HasPrintable, Warn(RemoveAttribute(First, L".", L"printableStandardFunction"))),
    CopyValue(L"@resizableStandardFunction", L"resizable"),
    When(HasResizable, Warn(RemoveAttribute(First, L".", L"resizableStandardFunction"))),
};

constexpr FilterStep FunctionsDocument[] = {
    RemoveAttribute(TheOne, L"//FDT", L"defaultFunctionId"),
    RemoveAttribute(All, L"(//Functions|//StandardFunctions)", L"moduleId"),
    When(HasNewApplication, Warn(Rewrite(L"//StandardFunctions", L"Functions", PlainFunctions))),
    When(HasNewApplication, Warn(Rewrite(L"//StandardFunction", L"Function", PlainFunction))),
    When(IsNewApplication, Warn(RemoveElement(All, L"//Function/appId:FDTApplicationIds/appId:ApplicationId"))),
};

constexpr FilterStep NoIconsWithState[] = {
    RemoveElement(All, L".//fdt:DeviceIcon[@deviceGraphicState]"),
};

constexpr FilterStep DeviceType[] = {
    RemoveAttribute(First, L".", L"deviceTypeInformationPath"),
    When(HasNewClassification, RemoveAttribute(First, L".", L"classificationId")),
    RemoveAttribute(First, L".", L"dtmDevTypeID"),
    RemoveAttribute(First, L".", L"dtmDevTypeIDVersion"),
    RemoveElement(All, L".//fdt:BusCategories/fdt:BusCategory/fdt:PhysicalLayer"),

    // One icon stays: the first without a state, else the first, which loses its state.
    When(HasIconWithoutState, ForEach(L".", NoIconsWithState)),
    RemoveAttribute(First, L".//fdt:DeviceIcon[@deviceGraphicState]", L"deviceGraphicState"),
    RemoveElement(AllButFirst, L".//fdt:DeviceIcon"),

    RemoveElement(First, L".//fdt:DtmDocuments"),
    RemoveElement(All, L".//fdt:DeviceBitmap"),
    RemoveElement(First, L".//fdt:ClassificationIds"),
    RemoveElement(First, L".//fdt:DataSetFormats"),
    RemoveElement(First, L"(.//fdt:DeviceTypeVariants|.//fdt:DeviceTypeVariant)"),
};
// clang-format on
}  // namespace

constinit const Steps ParameterDocumentSteps = ParameterDocument;
constinit const Steps InformationDocumentSteps = InformationDocument;
constinit const Steps FunctionsDocumentSteps = FunctionsDocument;
constinit const Steps DeviceTypeSteps = DeviceType;

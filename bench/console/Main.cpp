#include <cstdio>

#include "DeviceModel/parameters/EnumParameter.h"
#include "bench/positioner/Faults.h"
#include "framework/foundation/Guard.h"
#include "tests/support/PositionerServices.h"

// Reads a simulated positioner as the DTM does and prints what it says. Stands in for the frame application
// until the DTM runs in one.
namespace
{
constexpr const char* BlockTitles[] = {
    "",
    "AO transducer block",
    "Diagnostics block",
    "Resource block",
    "First PID block",
    "AO function block",
    "Second PID block",
    "Device",
};

std::string ToUtf8(const _bstr_t& text)
{
    std::string result(WideCharToMultiByte(CP_UTF8, 0, text, text.length(), nullptr, 0, nullptr, nullptr), 0);
    WideCharToMultiByte(CP_UTF8, 0, text, text.length(), result.data(), static_cast<int>(result.size()),
                        nullptr, nullptr);
    return result;
}

std::string GetValueText(const CPrimitiveParameter& parameter)
{
    if (const auto* const choice = dynamic_cast<const CEnumParameter*>(&parameter))
        return ToUtf8(GetLanguageText(choice->GetCurrentDescription()));

    const std::string value = ToUtf8(parameter.GetEngineeringValue());
    const auto* const bits = dynamic_cast<const CBitEnumParameter*>(&parameter);
    if (!bits) return value;

    std::string names;
    for (const CPossibleEnumValue& bit : bits->GetPossibleValues())
        if (std::stoul(value) & bit.value)
            names += (names.empty() ? "" : ", ") + ToUtf8(GetLanguageText(_bstr_t(bit.descriptionKey)));
    return names.empty() ? value : names;
}

void PrintParameters(const CVirtualMemory& dataSet, const std::vector<ParameterID>& ids)
{
    size_t block = 0;
    for (const ParameterID id : ids)
    {
        const CPrimitiveParameter& parameter = *dataSet.GetPrimitiveParameter(id);
        if (!parameter.IsVisible()) continue;

        if (block != id >> 24) std::printf("\n%s\n", BlockTitles[block = id >> 24]);
        const _bstr_t label = parameter.GetLabel();
        std::printf("  %-44s %s %s\n",
                    ToUtf8(label.length() ? GetLanguageText(label) : parameter.GetName()).c_str(),
                    GetValueText(parameter).c_str(), ToUtf8(parameter.GetUnitText()).c_str());
    }
}

bool Run(int argumentCount, char** arguments)
{
    CPositionerServices model;
    for (int i = 1; i < argumentCount; i++) model.parent.Inject(arguments[i]);

    const std::vector<ParameterID> ids = model.offline.GetReadableParameterIds();
    for (const ParameterID id : ids) model.upload.AddParameter(id);

    model.notification.onProgress = [](short percent) { std::fprintf(stderr, "\rReading %3d %%", percent); };
    bool isCancelled = false;
    const bool isRead = model.upload.PerformUploadFromDevice(isCancelled);
    std::fprintf(stderr, "\n");
    for (const std::string& error : model.notification.TakeErrors()) std::printf("%s\n", error.c_str());
    if (!isRead) return false;

    std::printf("Positioner %s, device id %s\n", ToUtf8(model.access.GetPhysicalDeviceTag()).c_str(),
                ToUtf8(model.access.GetDeviceId()).c_str());
    PrintParameters(model.offline, ids);
    return true;
}
}  // namespace

int main(int argumentCount, char** arguments)
{
    CoInitialize(nullptr);
    try
    {
        if (argumentCount > 1 && std::string_view(arguments[1]) == "--help")
            std::printf("Each argument is a fault of the bus or the device, for all services or for one:\n"
                        "  ./run SlowBus=100 'ServiceError=603 FmsRead 1105'\nFaults: %s\n",
                        Bench::CFaultList::GetNames().c_str());
        else if (!Run(argumentCount, arguments))
            return 1;
    }
    catch (...)
    {
        const CCurrentFailure failure("main");
        std::fprintf(stderr, "%s\n%s\n", ToUtf8(failure.message).c_str(), ToUtf8(failure.details).c_str());
        return 1;
    }
    return 0;
}

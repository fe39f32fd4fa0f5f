#include <cstdio>
#include <fcntl.h>
#include <io.h>
#include <set>

#include "DeviceModel/parameters/EnumParameter.h"
#include "DeviceModel/parameters/FFValueArray.h"
#include "bench/positioner/Faults.h"
#include "framework/foundation/Guard.h"
#include "tests/support/PositionerServices.h"

// Reads a simulated positioner as the DTM does and prints what it says. Stands in for the frame application
// until the DTM runs in one.
namespace
{
// By the first octet of a parameter's id.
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

// By block: the device's name of the object, then what a user sees.
void PrintParameters(CPositionerServices& model, const std::vector<ParameterID>& ids)
{
    const CCommandSelector& selector = model.communication.GetCommandSelector();
    const CCommandAssembler& commands = model.communication.GetCommandAssembler();
    size_t block = 0;
    unsigned object = 0;
    std::set<std::pair<unsigned, std::string>> printed;  // the modes are held in several forms
    for (const ParameterID id : ids)
    {
        const CPrimitiveParameter& parameter = *model.offline.GetPrimitiveParameter(id);
        const bool isArray = dynamic_cast<const CFFValueArray*>(&parameter);  // its elements follow
        if (!parameter.IsVisible() || isArray || !selector.HasReadCommand(id)) continue;

        const CCommandIdentifier command = selector.GetCommandIdentifierForParameter(id, CommandAccess::Read);
        const unsigned index = commands.GetCommand(command, CommandAccess::Read)->GetObjectIndex();
        const std::string label = ToUtf8(parameter.GetLabelText());
        if (!printed.emplace(index, label).second) continue;

        if (block != id >> 24) std::printf("\n%s\n", BlockTitles[block = id >> 24]);
        const std::string name = index == object ? "" : model.parent.GetPositioner().GetName(index);
        object = index;
        std::string value = GetValueText(parameter) + " " + ToUtf8(parameter.GetUnitText());
        value.erase(value.find_last_not_of(' ') + 1);
        std::printf("  %-29s %-28s %s\n", name.c_str(), label.c_str(), value.c_str());
    }
}

void PrintFailure(CPositionerServices& model, bool hasFaults)
{
    for (const std::string& error : model.notification.TakeErrors()) std::printf("%s\n", error.c_str());
    std::printf("The last requests:\n");
    const std::vector<std::string> services = model.parent.TakeServices();
    for (size_t i = services.size() - std::min<size_t>(services.size(), 3); i < services.size(); i++)
        std::printf("  %s\n", services[i].c_str());
    if (hasFaults)
        std::printf("You have asked for faults. Without them, ./run reads the whole positioner.\n");
}

bool Inject(Bench::CParent& parent, int argumentCount, char** arguments)
{
    try
    {
        for (int i = 1; i < argumentCount; i++) parent.Inject(arguments[i]);
        return true;
    }
    catch (const std::invalid_argument& error)
    {
        std::fprintf(stderr, "%s. ./run --help lists what can go wrong.\n", error.what());
        return false;
    }
}

// Gives the exit code.
int Run(int argumentCount, char** arguments)
{
    CPositionerServices model;
    if (!Inject(model.parent, argumentCount, arguments)) return 2;

    const std::vector<ParameterID> ids = model.offline.GetReadableParameterIds();
    for (const ParameterID id : ids) model.upload.AddParameter(id);

    const bool isTerminal = _isatty(_fileno(stderr));  // a log would keep every step
    if (isTerminal)
        model.notification.onProgress = [shown = -1](short percent) mutable
        {
            if (percent != shown) std::fprintf(stderr, "\rReading %3d %%", shown = percent);
        };
    bool isCancelled = false;
    const bool isRead = model.upload.PerformUploadFromDevice(isCancelled);
    if (isTerminal) std::fprintf(stderr, "\n");
    for (const std::string& fault : model.parent.GetUnusedFaults())
        std::printf("%s did not happen: there was no such request.\n", fault.c_str());
    if (!isRead)
    {
        PrintFailure(model, argumentCount > 1);
        return 1;
    }

    std::printf("Positioner %s, device id %s\n", ToUtf8(model.access.GetPhysicalDeviceTag()).c_str(),
                ToUtf8(model.access.GetDeviceId()).c_str());
    PrintParameters(model, ids);
    return 0;
}
}  // namespace

int main(int argumentCount, char** arguments)
{
    CoInitialize(nullptr);
    _setmode(_fileno(stdout), _O_BINARY);  // lines end as the shell expects it
    _setmode(_fileno(stderr), _O_BINARY);
    try
    {
        if (argumentCount <= 1 || std::string_view(arguments[1]) != "--help")
            return Run(argumentCount, arguments);

        std::printf(
            "./run [FAULT...] reads a simulated positioner. Faults of the bus and the device happen to all "
            "requests or to some:\n  ./run SlowBus=100 'ServiceError=603 FmsRead 1105'\n\n%s",
            Bench::CFaultList::GetHelp().c_str());
    }
    catch (...)
    {
        const CCurrentFailure failure("main");
        std::fprintf(stderr, "%s\n%s\n", ToUtf8(failure.message).c_str(), ToUtf8(failure.details).c_str());
        return 1;
    }
    return 0;
}

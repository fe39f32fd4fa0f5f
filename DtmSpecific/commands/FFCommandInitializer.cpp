/*
 * Registers the FF commands of the device: the selector learns which command serves which
 * parameter, and the assembler gets the commands themselves. Both are fed from one command table,
 * built for a function-block tag and shared by the objects that have this tag.
 */
#include "DtmSpecific/commands/FFCommandInitializer.h"

#include "DeviceModel/commands/CommandAssembler.h"
#include "DeviceModel/commands/CommandSelector.h"
#include "DtmSpecific/commands/CommandTable.h"
#include "DtmSpecific/ids/ParameterIds.h"
#include "framework/foundation/Guard.h"

namespace
{
struct SharedCommands
{
    _bstr_t vfdTag;
    std::vector<CServingCommand> commands;
};

// One set of commands serves all DTM objects of the process, as long as there are any.
std::shared_ptr<const SharedCommands> GetSharedCommands(const _bstr_t& vfdTag)
{
    static CCriticalSection section;
    static std::weak_ptr<const SharedCommands> last;

    // Held while the table is built as well, so that two objects starting together cannot build
    // one each.
    const CAutoLock lock(section);
    std::shared_ptr<const SharedCommands> shared = last.lock();
    // Another tag takes over the slot; the older table lives on with its users.
    if (!shared || shared->vfdTag != vfdTag)
    {
        shared = std::make_shared<const SharedCommands>(vfdTag, CreateCommands(vfdTag));
        last = shared;
    }
    return shared;
}
}  // namespace

void CFFCommandInitializer::Initialize()
{
    using Ids::Device;
    for (const ParameterID id :
         {Device::STATUS_FAILURES, Device::STATUS_FUNCTION_CHECK, Device::STATUS_OUT_OF_SPEC})
        m_selector.SetDerived(id);

    const std::shared_ptr<const SharedCommands> shared = GetSharedCommands(m_vfdTag);
    for (const CServingCommand& each : shared->commands)
    {
        for (const ParameterID id : each.servedIds)
            m_selector.AddCommandIdentifier(id, each.command.GetIdentifier(), each.command.GetAccess());
        // Points to one command but shares ownership of the whole table, which thus outlives each
        // pointer handed out here.
        m_assembler.AddCommand(std::shared_ptr<const CFFCommand>(shared, &each.command));
    }
}

void CFFCommandInitializerCustom::Initialize()
{
    Guard("CFFCommandInitializerCustom::Initialize", [this] { CFFCommandInitializer::Initialize(); });
}

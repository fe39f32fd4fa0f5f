#pragma once

#include <vector>

#include "DeviceModel/commands/FFCommand.h"

struct CServingCommand
{
    CFFCommand command;
    std::vector<ParameterID> servedIds;  // the parameters that it is registered for
};

// All FF commands of the device. Several can serve a parameter; the first one counts.
std::vector<CServingCommand> CreateCommands(const _bstr_t& vfdTag);

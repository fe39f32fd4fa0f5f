#pragma once

#include "DeviceModel/parameters/Initializer.h"

class CCommandAssembler;
class CCommandSelector;
class CMethodEnvironment;

// Fills the command store and the selector.
class CCommandInitializerBase : public IInitializer
{
public:
    CCommandInitializerBase(CCommandAssembler& assembler, CCommandSelector& selector)
        : m_assembler(assembler), m_selector(selector)
    {
    }

protected:
    CCommandAssembler& m_assembler;
    CCommandSelector& m_selector;
};

// Makes the methods of the device known.
class CMethodInitializerBase : public IInitializer
{
public:
    explicit CMethodInitializerBase(CMethodEnvironment& environment) : m_environment(environment) {}

protected:
    CMethodEnvironment& m_environment;
};

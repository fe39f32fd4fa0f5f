#pragma once

class ICommonServices;
class IOperations;
class IVirtualMemory;

// A table of the device that fills one part of the device model. It runs once.
class IInitializer
{
public:
    virtual ~IInitializer() = default;
    virtual void Initialize() = 0;
};

// Creates parameters in a store. With common services, their names become known to the name lookup.
class CParameterInitializerBase : public IInitializer
{
public:
    CParameterInitializerBase(IVirtualMemory* store, ICommonServices* commonServices, IOperations* operations)
        : m_store(store), m_commonServices(commonServices), m_operations(operations)
    {
    }

protected:
    IVirtualMemory* const m_store;
    ICommonServices* const m_commonServices;
    IOperations* const m_operations;  // for the relations
};

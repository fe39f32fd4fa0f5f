#pragma once

#include "platform/com/Com.h"

class IOperations;
class IVirtualMemory;

// A relation: it runs after the value of its parameter has changed and brings other parameters of the store
// into line.
class CUpdaterBase
{
public:
    CUpdaterBase(IVirtualMemory* store, IOperations* operations, void* context = nullptr)
        : m_store(store), m_operations(operations), m_context(context)
    {
    }
    CUpdaterBase(const CUpdaterBase&) = delete;
    CUpdaterBase& operator=(const CUpdaterBase&) = delete;
    virtual ~CUpdaterBase() = default;

    // Both give what the user interfaces are to be told: 0 nothing, 3 attributes have changed, 6 parameters
    // have appeared or gone.
    virtual long UpdateAfterEdit() { return Update(); }
    virtual long UpdateAfterRead() { return Update(); }

    void SetUpdateContext(void* context) { m_context = context; }

protected:
    virtual long Update() { return 0; }

    IVirtualMemory* GetStore() const { return m_store; }
    IOperations* GetOperations() const { return m_operations; }
    void* GetUpdateContext() const { return m_context; }

private:
    IVirtualMemory* const m_store;
    IOperations* const m_operations;
    void* m_context;
};

// Lists its parameter among those that have relations, and changes nothing.
class CDummyUpdater : public CUpdaterBase
{
    using CUpdaterBase::CUpdaterBase;
};

#pragma once

#include "platform/com/Com.h"

class IOperations;
class IVirtualMemory;

// What a relation can report to the user interfaces; 0 is nothing.
constexpr long ValuesChanged = 2;
constexpr long AccessChanged = 3;
constexpr long ViewLayoutChanged = 4;
constexpr long LayoutChanged = 5;
constexpr long VisibilityChanged = 6;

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

    long UpdateAfterEdit() { return Update(); }
    long UpdateAfterRead() { return Update(); }

    // Of what an update does, no more than to move the limits of others. Nobody is told.
    virtual void UpdateLimits() {}

    virtual bool DecidesOnAccess() const { return false; }  // to the others

    void SetUpdateContext(void* context) { m_context = context; }

protected:
    virtual long Update() { return 0; }  // gives what has changed

    IVirtualMemory* GetStore() const { return m_store; }
    IOperations* GetOperations() const { return m_operations; }

private:
    IVirtualMemory* const m_store;
    IOperations* const m_operations;
    void* m_context;  // no relation of this device needs it
};

// Lists its parameter among those that have relations, and changes nothing.
class CDummyUpdater : public CUpdaterBase
{
    using CUpdaterBase::CUpdaterBase;
};

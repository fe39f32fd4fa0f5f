#pragma once

#include "platform/com/Dispatch.h"
#include "platform/com/Module.h"

#include <atomic>
#include <concepts>
#include <type_traits>

// The reference count of an object, which may be a part of another one (aggregation). Whoever makes the
// object owns one reference. Its lifetime begins with FinalConstruct, called by the class factory when the
// outer object is known, and ends with FinalRelease, called while all interfaces still answer.
class CObjectBase
{
public:
    CObjectBase(const CObjectBase&) = delete;
    CObjectBase& operator=(const CObjectBase&) = delete;

    // The object's own IUnknown, never that of the object it is a part of.
    IUnknown* GetOwnUnknown() { return &m_own; }

    // The outer object answers for all interfaces from now on. It holds this one, so it is not counted here.
    void SetOuter(IUnknown* outer) { m_outer = outer; }

    virtual HRESULT FinalConstruct() { return S_OK; }  // a failure fails the creation
    virtual void FinalRelease() {}

protected:
    CObjectBase() = default;
    virtual ~CObjectBase() = default;

    // The uncounted interface, or null. Override it to answer more, such as a base of an interface.
    virtual void* FindInterface(REFIID id) = 0;

    IUnknown* GetOuter() const { return m_outer; }

private:
    class COwnUnknown : public IUnknown
    {
    public:
        explicit COwnUnknown(CObjectBase& object) : m_object(object) {}

        STDMETHODIMP QueryInterface(REFIID id, void** object) override;
        STDMETHODIMP_(ULONG) AddRef() override;
        STDMETHODIMP_(ULONG) Release() override;

    private:
        CObjectBase& m_object;
        std::atomic<ULONG> m_references = 1;
    };

    const CModuleLock m_lock;
    COwnUnknown m_own{*this};
    IUnknown* m_outer = &m_own;
};

// A COM object with these interfaces. IUnknown is that of the first, IDispatch that of the first dual one.
template <class... Interfaces>
class CComObject : public CObjectBase,
                   public std::conditional_t<std::derived_from<Interfaces, IDispatch>,
                                             CDualInterface<Interfaces>, Interfaces>...
{
public:
    STDMETHODIMP QueryInterface(REFIID id, void** object) override
    {
        return GetOuter()->QueryInterface(id, object);
    }
    STDMETHODIMP_(ULONG) AddRef() override { return GetOuter()->AddRef(); }
    STDMETHODIMP_(ULONG) Release() override { return GetOuter()->Release(); }

protected:
    void* FindInterface(REFIID id) override
    {
        void* found = nullptr;
        (void)((Answers<Interfaces>(id) && (found = static_cast<Interfaces*>(this))) || ...);
        return found;
    }

private:
    template <class Interface>
    static bool Answers(REFIID id)
    {
        return id == __uuidof(Interface) || id == __uuidof(IUnknown) ||
               (std::derived_from<Interface, IDispatch> && id == __uuidof(IDispatch));
    }
};

/*
 * Counts the references to an object and answers for its own interfaces. The last Release runs
 * FinalRelease and leaves the deletion to KeepForCall.
 */
#include "platform/com/Object.h"
#include "platform/com/CallScope.h"

STDMETHODIMP CObjectBase::COwnUnknown::QueryInterface(REFIID id, void** object)
{
    if (!object) return E_POINTER;

    // A part must name m_own as its IUnknown, as the interfaces that FindInterface returns pass
    // their calls to the outer object.
    const bool isPart = m_object.GetOuter() != this;
    *object = isPart && id == __uuidof(IUnknown) ? this : m_object.FindInterface(id);
    if (!*object) return E_NOINTERFACE;

    static_cast<IUnknown*>(*object)->AddRef();
    return S_OK;
}

STDMETHODIMP_(ULONG) CObjectBase::COwnUnknown::AddRef()
{
    return ++m_references;
}

STDMETHODIMP_(ULONG) CObjectBase::COwnUnknown::Release()
{
    const ULONG left = --m_references;
    if (!left)
    {
        m_references = 1;  // what follows may hand the object out once more
        m_object.FinalRelease();
        // The interfaces no longer lead to the outer object, which may go before the deletion.
        m_object.m_outer = this;
        KeepForCall({&m_object, [](CObjectBase* object) { delete object; }});
    }
    return left;
}

/*
 * Checks the COM object base and class factory with small objects made for the purpose: interface
 * queries, aggregation, failing creation, late-bound calls and calls from another apartment.
 * CMailbox records what it is told and on which thread, and the other classes derive from it to
 * fail or to hold on to themselves. Objects come from GetFactory or directly from new. Several
 * tests compare CModuleLock before and after, so an object that one test leaks would upset the
 * others.
 */
#include "platform/com/ClassFactory.h"
#include "platform/interfaces/FdtInterfaces.h"

#include <gtest/gtest.h>

#include <future>
#include <stdexcept>
#include <thread>

namespace
{
// Keeps what it is told.
class CMailbox : public CComObject<IFdtEvents, IPersistStreamInit, IDtmInformation>
{
public:
    STDMETHODIMP OnChildParameterChanged(BSTR systemTag) override
    {
        m_text = systemTag;
        // Shows later in which apartment the call was carried out.
        m_thread = GetCurrentThreadId();
        return S_OK;
    }
    STDMETHODIMP OnParameterChanged(BSTR, BSTR) override { return E_NOTIMPL; }
    STDMETHODIMP OnLockDataSet(BSTR, BSTR) override { return E_NOTIMPL; }
    STDMETHODIMP OnUnlockDataSet(BSTR text1, BSTR text2, VARIANT_BOOL* result) override
    {
        // Joins the texts in parameter order, so swapped arguments become visible.
        m_text = _bstr_t(text1) + text2;
        *result = VARIANT_TRUE;
        return S_OK;
    }

    STDMETHODIMP GetInformation(BSTR* result) override
    {
        *result = m_text.copy();
        return S_OK;
    }

    STDMETHODIMP GetClassID(CLSID*) override { return E_NOTIMPL; }
    STDMETHODIMP IsDirty() override { return S_FALSE; }
    STDMETHODIMP Load(IStream*) override { return E_NOTIMPL; }
    STDMETHODIMP Save(IStream*, BOOL) override { return E_NOTIMPL; }
    STDMETHODIMP GetSizeMax(ULARGE_INTEGER*) override { return E_NOTIMPL; }
    STDMETHODIMP InitNew() override { return S_OK; }

    _bstr_t m_text;
    DWORD m_thread = 0;
};

// Refers to itself from the start, until InitNew, and once more at its end.
class CSelfHolder : public CMailbox
{
public:
    // Static, because it is read after the object is gone. It grows just when the object could
    // still be queried during its end.
    static inline int endings = 0;

    HRESULT FinalConstruct() override
    {
        // This reference keeps the object alive until InitNew drops it, so whoever creates a
        // CSelfHolder has to call InitNew before letting go.
        m_self = static_cast<IFdtEvents*>(this);
        return S_OK;
    }
    STDMETHODIMP InitNew() override
    {
        m_self = nullptr;
        return S_OK;
    }
    void FinalRelease() override
    {
        // The temporary pointer queries the object and releases it again, so the reference count
        // rises and falls while the object is ending. That must not start a second ending, which
        // would make endings 2.
        if (IDtmInformationPtr(static_cast<IFdtEvents*>(this))) ++endings;
    }

private:
    IFdtEventsPtr m_self;
};

class CThrowing : public CMailbox
{
public:
    CThrowing() { throw std::runtime_error("no power"); }
};

class CRefusing : public CMailbox
{
public:
    HRESULT FinalConstruct() override { return E_ACCESSDENIED; }
};

template <class Object>
IClassFactoryPtr GetFactory()
{
    IClassFactoryPtr factory;
    // The smart pointer's address operator hands out the raw pointer inside it, so the factory's
    // reference is owned by the smart pointer from here on.
    EXPECT_EQ(GetClassFactory<Object>(__uuidof(IClassFactory), reinterpret_cast<void**>(&factory)), S_OK);
    return factory;
}

template <class Object>
HRESULT GetCreationResult()
{
    IUnknownPtr object;
    const HRESULT result =
        GetFactory<Object>()->CreateInstance(nullptr, __uuidof(IUnknown), reinterpret_cast<void**>(&object));
    // A failed creation must also leave the caller's pointer null.
    EXPECT_FALSE(object);
    return result;
}

// Which of the object's interfaces answers the id: smart pointers compare the objects behind them.
void* GetAddress(IUnknown* object, REFIID id)
{
    IUnknownPtr found;
    object->QueryInterface(id, reinterpret_cast<void**>(&found));
    // The reference ends with this function. What is returned is an address for comparing, not an
    // interface to call.
    return found.GetInterfacePtr();
}
}  // namespace

TEST(Object, AnswersItsInterfacesAndKeepsTheModuleLoaded)
{
    // If something were still locking the module, the checks below would prove nothing.
    ASSERT_FALSE(CModuleLock::IsLocked());
    {
        IFdtEventsPtr events;
        ASSERT_EQ(GetFactory<CMailbox>()->CreateInstance(nullptr, __uuidof(IFdtEvents),
                                                         reinterpret_cast<void**>(&events)),
                  S_OK);
        EXPECT_TRUE(CModuleLock::IsLocked());

        const IDtmInformationPtr information = events;
        EXPECT_TRUE(information);
        EXPECT_TRUE(IPersistStreamInitPtr(information));
        // COM demands the same IUnknown whichever interface is asked. Here that is the address of
        // IFdtEvents, the first interface in the mailbox's list, and it serves for IDispatch too.
        EXPECT_EQ(GetAddress(information, __uuidof(IUnknown)), events.GetInterfacePtr());
        EXPECT_EQ(GetAddress(information, __uuidof(IDispatch)), events.GetInterfacePtr());

        // Starts with an address that is not null, to show that a failing query clears it.
        void* other = &other;
        EXPECT_EQ(events->QueryInterface(__uuidof(IDtm), &other), E_NOINTERFACE);
        EXPECT_EQ(other, nullptr);
    }
    EXPECT_FALSE(CModuleLock::IsLocked());
}

TEST(Object, ServesAsAPartOfAnother)
{
    // The outer object answers the mailbox's interfaces through the mailbox's own IUnknown.
    class COuter : public CComObject<IDtmInformation>
    {
    public:
        STDMETHODIMP GetInformation(BSTR*) override { return E_NOTIMPL; }
        void* FindInterface(REFIID id) override
        {
            if (id != __uuidof(IFdtEvents)) return CComObject::FindInterface(id);
            IFdtEvents* events = nullptr;
            m_part->QueryInterface(id, reinterpret_cast<void**>(&events));
            // The pointer is returned without a reference of its own, so the one from
            // QueryInterface is given back at once. The part itself stays alive through m_part.
            events->Release();
            return events;
        }
        IUnknownPtr m_part;
    };

    CSelfHolder::endings = 0;
    {
        COuter* const outer = new COuter;
        // A new object already has one reference. Passing false takes it over instead of adding a
        // second, which nobody would release.
        const IDtmInformationPtr information(outer, false);
        IFdtEventsPtr refused;
        const IClassFactoryPtr factory = GetFactory<CSelfHolder>();
        // An object that becomes part of another may be asked just for IUnknown at its creation,
        // because the outer object needs that one to control it. Other interfaces must be refused.
        EXPECT_EQ(factory->CreateInstance(outer->GetOwnUnknown(), __uuidof(IFdtEvents),
                                          reinterpret_cast<void**>(&refused)),
                  CLASS_E_NOAGGREGATION);
        ASSERT_EQ(factory->CreateInstance(outer->GetOwnUnknown(), __uuidof(IUnknown),
                                          reinterpret_cast<void**>(&outer->m_part)),
                  S_OK);

        // The query goes through the outer object to its part. The line after next goes the other
        // way: asked through the part's interface, IDtmInformation must lead back to the outer
        // object.
        const IFdtEventsPtr events = information;
        ASSERT_TRUE(events);
        EXPECT_TRUE(IDtmInformationPtr(events) == information.GetInterfacePtr());
        // Without this the part would go on holding a reference to itself, so endings would stay
        // at 0 and the module locked. The outer object does not answer this interface, hence the
        // query on m_part.
        IPersistStreamInitPtr(outer->m_part)->InitNew();
    }
    EXPECT_EQ(CSelfHolder::endings, 1);
    EXPECT_FALSE(CModuleLock::IsLocked());
}

TEST(Object, ReportsACreationThatFails)
{
    // An exception from a constructor must not cross the COM boundary and becomes E_FAIL, while a
    // result from FinalConstruct is passed on as it is.
    EXPECT_EQ(GetCreationResult<CThrowing>(), E_FAIL);
    EXPECT_EQ(GetCreationResult<CRefusing>(), E_ACCESSDENIED);
    EXPECT_FALSE(CModuleLock::IsLocked());
}

TEST(Object, TakesCallsByName)
{
    CMailbox* const mailbox = new CMailbox;
    const IFdtEventsPtr events(mailbox, false);

    wchar_t name[] = L"OnUnlockDataSet";
    wchar_t* names[] = {name};
    DISPID id = 0;
    ASSERT_EQ(events->GetIDsOfNames(IID_NULL, names, 1, LOCALE_NEUTRAL, &id), S_OK);

    _variant_t arguments[] = {L"two", L"one "};  // the last one first
    DISPPARAMS parameters = {arguments, nullptr, 2, 0};
    _variant_t result;
    // Two arguments are passed for three parameters: the VARIANT_BOOL pointer is the return value
    // in the type library's view and comes back in the result. "one " is text1 and "two" is text2,
    // which the mailbox joins to "one two".
    ASSERT_EQ(
        events->Invoke(id, IID_NULL, LOCALE_NEUTRAL, DISPATCH_METHOD, &parameters, &result, nullptr, nullptr),
        S_OK);
    EXPECT_EQ(mailbox->m_text, _bstr_t(L"one two"));
    EXPECT_EQ(result, _variant_t(true));
}

TEST(Object, IsCalledFromAnotherApartment)
{
    CMailbox* const mailbox = new CMailbox;
    const IFdtEventsPtr events(mailbox, false);
    IGlobalInterfaceTablePtr table;
    ASSERT_EQ(table.CreateInstance(CLSID_StdGlobalInterfaceTable), S_OK);
    DWORD cookie = 0;
    ASSERT_EQ(table->RegisterInterfaceInGlobal(events, __uuidof(IFdtEvents), &cookie), S_OK);

    // Remains a failure if the other thread gets no proxy.
    HRESULT called = E_FAIL;
    HANDLE done = CreateEventW(nullptr, TRUE, FALSE, nullptr);
    std::thread caller(
        [&]
        {
            // The thread gets an apartment of its own, so it receives a proxy instead of the
            // mailbox itself. The inner block releases that proxy before COM is closed on the
            // thread.
            CoInitializeEx(nullptr, COINIT_APARTMENTTHREADED);
            {
                IFdtEventsPtr proxy;
                table->GetInterfaceFromGlobal(cookie, __uuidof(IFdtEvents), reinterpret_cast<void**>(&proxy));
                if (proxy) called = proxy->OnChildParameterChanged(_bstr_t(L"Valve 7"));
            }
            CoUninitialize();
            SetEvent(done);
        });
    DWORD index = 0;
    // The mailbox lives on this thread, so the call can be served only while this thread
    // dispatches COM calls. This wait does so; joining the thread straight away would leave both
    // waiting for each other. After 20 seconds it gives up.
    EXPECT_EQ(CoWaitForMultipleHandles(0, 20000, 1, &done, &index), S_OK);
    caller.join();
    CloseHandle(done);
    table->RevokeInterfaceFromGlobal(cookie);

    EXPECT_EQ(called, S_OK);
    EXPECT_EQ(mailbox->m_text, _bstr_t(L"Valve 7"));
    EXPECT_EQ(mailbox->m_thread, GetCurrentThreadId());
}

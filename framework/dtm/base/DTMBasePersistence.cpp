#include "framework/dtm/base/DTMBase.h"

#include "framework/dtm/base/Entry.h"

// ---- The stored data set ----

HRESULT CDTMBase::_PersistInitNew()
{
    const CEntry entry(*this, "CDTMBase::_InitNew (IPersistInit)", FdtCondition::PersistInitNew);
    return entry.Try([](CDTMBaseImpl& impl) { impl.SetState(DtmState::NewCreated, false, {}); });
}

HRESULT CDTMBase::_Load(IStream* stream)
{
    const CEntry entry(*this, "CDTMBase::_Load", FdtCondition::PersistLoad);
    if (!stream) return E_POINTER;

    const auto body = [&](CDTMBaseImpl& impl)
    {
        impl.GetPersistenceManager().ReadFromStream(stream);
        impl.SetState(DtmState::ExistingCreated, false, {});
    };
    return entry.Try(body);
}

HRESULT CDTMBase::_Save(IStream* stream, BOOL clearDirty)
{
    const CEntry entry(*this, "CDTMBase::_Save", FdtCondition::PersistSave);
    if (!stream) return E_POINTER;
    const auto body = [&](CDTMBaseImpl& impl)
    {
        impl.GetPersistenceManager().UpdateImage();
        impl.GetPersistenceManager().WriteToStream(stream, clearDirty);
    };
    return entry.Try(body);
}

HRESULT CDTMBase::_GetClassID(CLSID* classId)
{
    const CEntry entry(*this, "CDTMBase::_GetClassID");
    if (!classId) return E_POINTER;
    return entry.Try([&](CDTMBaseImpl&) { Callback_GetClassID(classId); });
}

HRESULT CDTMBase::_IsDirty()
{
    bool dirty = false;
    CEntry(*this, "CDTMBase::_IsDirty")
        .Do([&](CDTMBaseImpl& impl) { dirty = impl.GetPersistenceManager().HasUnsavedChanges(); });
    return dirty ? S_OK : S_FALSE;
}

HRESULT CDTMBase::_GetSizeMax(ULARGE_INTEGER* size)
{
    const CEntry entry(*this, "CDTMBase::_GetSizeMax");
    if (!size) return E_POINTER;
    size->QuadPart = 0;
    const auto body = [&](CDTMBaseImpl& impl)
    {
        impl.GetPersistenceManager().UpdateImage();
        size->LowPart = impl.GetPersistenceManager().GetImageSize();
    };
    return entry.Try(body);
}

// ---- Its lock ----

HRESULT CDTMBase::_LockDataSet(VARIANT_BOOL* result)
{
    const CEntry entry(*this, "CDTMBase::_LockDataSet");
    return entry.Ask(result, [](CDTMBaseImpl& impl) { return impl.GetPersistenceManager().LockDataSet(); });
}

HRESULT CDTMBase::_UnlockDataSet(VARIANT_BOOL* result)
{
    const auto body = [](CDTMBaseImpl& impl)
    {
        impl.GetPersistenceManager().UnlockDataSet();
        return true;
    };
    return CEntry(*this, "CDTMBase::_UnlockDataSet").Ask(result, body);
}

HRESULT CDTMBase::_OnLockDataSet(BSTR, BSTR)
{
    const CEntry entry(*this, "CDTMBase::_OnLockDataSet");
    return entry.Do([](CDTMBaseImpl& impl) { impl.GetPersistenceManager().SetExternalLock(true); });
}

HRESULT CDTMBase::_OnUnlockDataSet(BSTR, BSTR, VARIANT_BOOL* result)
{
    const auto body = [](CDTMBaseImpl& impl)
    {
        impl.GetPersistenceManager().SetExternalLock(false);
        return false;  // also after a success
    };
    return CEntry(*this, "CDTMBase::_OnUnlockDataSet").Ask(result, body);
}

void CDTMBase::LockPublishUnlockSequence()
{
    const CLocation here("CDTMBase::LockPublishUnlockSequence");
    const auto sequence = [&]
    {
        const std::shared_ptr<CDTMBaseImpl> impl = GetImpl();
        CPersistenceManager& manager = impl->GetPersistenceManager();
        if (!manager.LockDataSet()) return;

        const auto publish = [&] { manager.Publish(true, false); };
        Guard(here, publish, here.GetText());
        manager.UnlockDataSet();
    };
    Guard(here, sequence, here.GetText());
}

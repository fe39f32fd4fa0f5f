/*
 * Keeps the data set as a byte image between the DTM's objects and the frame application's stream.
 * Publish and UpdateImage write all parts into a new image, WriteToStream copies the image out,
 * and ReadFromStream fills the objects and keeps the bytes it read as the image. Locks on the data
 * set are counted, and the last unlock waits until unsaved data is stored. m_objectsLock covers
 * reading and writing the parts, m_dataLock the image, the dirty flag and the lock state; the
 * latter is released before the frame application is called. Initialize must come first.
 */
#include "framework/dtm/PersistenceManager.h"

#include <algorithm>
#include <utility>

#include "framework/FF/DTMStatus.h"
#include "framework/dtm/ContainerServices.h"
#include "framework/dtm/InternalPersistenceAdapter.h"
#include "framework/dtm/StorageHeader.h"
#include "framework/foundation/Conversions.h"
#include "framework/foundation/DTMNotification.h"
#include "framework/foundation/DeclaredAddress.h"
#include "framework/foundation/Guard.h"
#include "framework/foundation/Logger.h"
#include "framework/foundation/MessagePump.h"
#include "framework/foundation/ProcessObjects.h"

using Threading::CScopedLock;

namespace
{
// Limits each single wait in LockDataSet for the requests of other threads.
constexpr DWORD AskingPatience = 5000;  // ms

// A short copy is an error, because the image could not be read back in full: 80 bytes of 100
// throw.
void CopyWhole(const CLocation& here, IStream* source, IStream* destination, DWORD size)
{
    const DWORD copied = CopyStream(source, destination, size);
    if (copied != size)
        throw CBaseException(here, ErrorStream,
                             L"Only " + CConversions::ulong_to_bstr(copied) + L" of " +
                                 CConversions::ulong_to_bstr(size) + L" bytes were copied.");
}
}  // namespace

CPersistenceManager::~CPersistenceManager()
{
    // Only logs: the frame application is not asked to unlock any more. The context stays empty,
    // so m_status is not touched this late.
    if (m_lockCount)
        GetLogger().Log(LOG_LEVEL_ERROR, {}, "CPersistenceManager::~CPersistenceManager",
                        L"Missing UnlockDataSet!", {});
}

void CPersistenceManager::Initialize(IDTMStatus& status, IDTMNotification& notification,
                                     IContainerServices& containerServices, IDTMBaseCallback& callback,
                                     IInternalPersistenceAdapter& adapter)
{
    m_status = &status;
    m_notification = &notification;
    m_containerServices = &containerServices;
    m_callback = &callback;
    m_adapter = &adapter;
}

// The order of registration is the order of the texts in the image, and ReadObjects assigns them
// by position. A new object must therefore come last, or stored data would go to the wrong one.
// The object is not owned.
void CPersistenceManager::RegisterPersistenceObject(IPersistence& object, EmptyText emptyText)
{
    const CScopedLock lock(&m_objectsLock);
    m_objects.push_back({&object, emptyText});
}

bool CPersistenceManager::IsDirty() const
{
    const CAutoLock lock(m_dataLock);
    return m_dirty;
}

void CPersistenceManager::SetDirty()
{
    const CAutoLock lock(m_dataLock);
    m_dirty = true;
    // Counts every marking, so that HandleWriteStream notices one that comes while it copies.
    ++m_revision;
}

void CPersistenceManager::ClearDirty()
{
    const CAutoLock lock(m_dataLock);
    m_dirty = false;
}

DWORD CPersistenceManager::GetImageSize() const
{
    const CAutoLock lock(m_dataLock);
    return m_image.size;
}

void CPersistenceManager::SetChanged()
{
    // Goes through the adapter's flag, which HasChanges asks for. The present image is not marked
    // dirty by this; that happens when the next one is written.
    m_adapter->SetDirty();
}

bool CPersistenceManager::HasUnsavedChanges() const
{
    // Either the image has not been stored yet, or the objects are ahead of the image.
    return IsDirty() || HasChanges();
}

// ---- The lock on the data set ----

// The wait has a limit: the caller may have been dispatched from inside the very call that it waits for.
bool CPersistenceManager::LockDataSet()
{
    do
    {
        CAutoLock lock(m_dataLock);
        if (m_lockCount)
        {
            CountLock();
            return true;
        }
        // Only one logical thread asks at a time. The last asker may ask again, because it has
        // been called from inside its own request and would otherwise wait for itself.
        if (m_askers.empty() || m_askers.back() == GetCurrentLogicalThreadId())
            return AskFrame(LockRequest::Lock, lock);
    } while (WaitForHandleWithMessagePump(m_nobodyAsks.GetHandle(), AskingPatience));

    GetLogger().Log(LOG_LEVEL_WARNING, m_status->GetInstanceText(), "CPersistenceManager::LockDataSet",
                    L"The frame application has not answered an earlier request for the data set.", {});
    return false;
}

void CPersistenceManager::CountLock()
{
    // Normally 1 becomes 2. If the last unlock is still waiting for a save, the count stays 1 and
    // that unlock is called off.
    if (!std::exchange(m_pendingUnlock, false)) ++m_lockCount;  // else it takes over the one that waits to go
}

void CPersistenceManager::UnlockDataSet()
{
    // With nested locks, 2 becomes 1 and nothing more happens. The last lock keeps its count of 1
    // until ExecuteUnlock, so the data set is still locked while the image is renewed and saved.
    if (CountUnlock()) return;
    UpdateImage();  // what was written to the device is not published yet

    CAutoLock lock(m_dataLock);
    if (CountUnlock()) return;  // somebody has come or gone meanwhile
    // A clean image lets the lock go at once. A dirty one keeps it, and HandleWriteStream carries
    // out the pending unlock after the save.
    if (!m_dirty) return ExecuteUnlock(lock);

    m_pendingUnlock = true;
    lock.Unlock();
    m_notification->SignalSaveRequest();
}

// False means that this is the last lock and the caller has to end it; the count is left at 1. At
// 0 the call changes nothing and returns true.
bool CPersistenceManager::CountUnlock()
{
    const CAutoLock lock(m_dataLock);
    if (m_lockCount == 1) return false;
    if (m_lockCount) --m_lockCount;
    return true;
}

// Ends all counted locks at once, without renewing the image or asking for a save.
void CPersistenceManager::GiveBackLock()
{
    CAutoLock lock(m_dataLock);
    if (m_lockCount) ExecuteUnlock(lock);
}

// The caller holds the lock on entry, and AskFrame releases it. If the frame application refuses,
// the count stays at 0 and the refusal is only reported as an error.
void CPersistenceManager::ExecuteUnlock(CAutoLock& lock)
{
    // First, because the frame application may save or lock again from inside the call.
    m_lockCount = 0;
    m_pendingUnlock = false;
    if (AskFrame(LockRequest::Unlock, lock)) return;

    const CBaseException refusal("CPersistenceManager::ExecuteUnlock()", ErrorCannotUnlockDataSet);
    m_notification->SignalError(refusal.GetDescription());
}

bool CPersistenceManager::AskFrame(LockRequest request, CAutoLock& lock)
{
    const GUID asker = GetCurrentLogicalThreadId();
    // Entered while the lock is still held, so that LockDataSet on another thread sees the request
    // before the frame application is called.
    m_askers.push_back(asker);
    m_nobodyAsks.Reset();
    lock.Unlock();

    const bool locks = request == LockRequest::Lock;
    const auto ask = [&]
    { return locks ? m_containerServices->LockDataSet() : m_containerServices->UnlockDataSet(); };
    // An exception counts as a refusal.
    const bool isGranted = GuardResult("CPersistenceManager::AskFrame", false, ask);

    const CAutoLock again(m_dataLock);
    if (locks && isGranted)
    {
        // Counts up instead of setting 1, because a nested request may have been granted during
        // the call: the inner one gives 1, this one 2.
        CountLock();
        m_externalLock = false;  // its end was not told
    }
    // Nested requests list the same id more than once. One entry is removed for each, and the
    // event is set only when the last has gone.
    m_askers.erase(std::find(m_askers.begin(), m_askers.end(), asker));
    if (m_askers.empty()) m_nobodyAsks.Set();
    return isGranted;
}

bool CPersistenceManager::HasLock() const
{
    const CAutoLock lock(m_dataLock);
    // While an external lock is known, the own count does not entitle to publish.
    return m_lockCount && !m_externalLock;
}

void CPersistenceManager::SetExternalLock(bool locked)
{
    const CAutoLock lock(m_dataLock);
    m_externalLock = locked;
}

// ---- From the objects to the image ----

void CPersistenceManager::Publish(bool requestSave, bool force)
{
    {
        const CScopedLock lock(&m_objectsLock);
        // Needed only when a save is wanted; the image in memory may be renewed without a lock.
        if (requestSave && !HasLock())
        {
            GetLogger().Log(LOG_LEVEL_ERROR, m_status->GetInstanceText(), "CPersistenceManager::Publish()",
                            L"Publish was called without having a lock!", {});
            return;
        }
        if (force || HasChanges()) RenewImage();
    }
    // Asked outside m_objectsLock, which the frame application's answer may need on another
    // thread. The test is for the dirty flag, so an earlier image that was never stored leads to a
    // request too.
    if (requestSave && IsDirty()) m_notification->SignalSaveRequest();
}

void CPersistenceManager::UpdateImage()
{
    const auto mayRenew = [this]
    {
        const CAutoLock lock(m_dataLock);
        return m_image.size && !m_externalLock;  // the first image comes with the device type
    };
    const auto update = [&]
    {
        // If another thread is busy with the objects, this update is skipped instead of waiting.
        if (!m_objectsLock.TryLock()) return;
        const CScopedLock lock(&m_objectsLock);
        m_objectsLock.Unlock();  // the scope has taken it over
        if (mayRenew() && HasChanges()) RenewImage();
    };
    Guard("CPersistenceManager::UpdateImage", update, m_status->GetInstanceText());
}

bool CPersistenceManager::HasChanges() const
{
    // m_imageIsBehind covers parts that are already marked clean although the image with their
    // changes was not completed.
    return m_imageIsBehind || m_adapter->IsDirty() || m_repository.IsDirty() ||
           std::ranges::any_of(m_objects, [](const Object& object) { return object.persistence->IsDirty(); });
}

void CPersistenceManager::RenewImage()
{
    // Stays set if WriteImage throws, so the next publish tries again even though some parts are
    // clean by then.
    m_imageIsBehind = true;
    const DWORD write = ++m_writesBegun;
    const Image image = WriteImage();
    // If this write is number 5 and an object's WriteToXML leads to another publish, that is
    // number 6. Its image is the newer one, and this one is dropped.
    if (write != m_writesBegun) return;  // an object has called the frame application, and that has published

    m_imageIsBehind = false;
    const CAutoLock lock(m_dataLock);
    // The old stream is replaced, not overwritten, so a HandleWriteStream that is still copying it
    // can finish.
    m_image = image;
    SetDirty();
}

// Each part is marked clean before it is written, so that a change that comes meanwhile stays dirty.
CPersistenceManager::Image CPersistenceManager::WriteImage()
{
    // The order is header, device type, data-set state, modified flag, repository, then one text
    // for each object. HandleReadStream expects the same order, so both must change together.
    Image image;
    CStorageHeader header;
    header.SetObjectCount(static_cast<DWORD>(m_objects.size()));
    header.Write(image.stream);

    CStreamWrapper records(image.stream);
    m_adapter->ClearDirty();
    records.WriteString(m_adapter->GetDeviceTypeXml());
    records.WriteDWORD(m_adapter->GetDataSetState());
    records.WriteDWORD(m_adapter->IsModifiedInDevice());

    m_repository.ClearDirty();
    m_repository.Save(records);

    for (const Object& object : m_objects)
    {
        m_imageIsBehind = true;  // again, if the object before it has led to another publish
        object.persistence->ResetDirty();
        const _bstr_t text = object.persistence->WriteToXML();
        // The exception leaves the previous image in place. Where an empty text is allowed it is
        // written like any other, so that the positions of those behind it still fit.
        if (!text.length() && object.emptyText == EmptyText::IsFailure)
            throw CBaseException("CPersistenceManager::WriteImage", ErrorStream,
                                 L"A part of the data set could not be written.");
        records.WriteString(text);
    }
    image.size = records.StoreSeekPointer();
    return image;
}

// ---- Saving ----

void CPersistenceManager::WriteToStream(IStream* stream, bool clearDirty)
{
    FireOnBeginExportingDataSet();
    try
    {
        HandleWriteStream(stream, clearDirty);
    }
    catch (...)
    {
        // Fired on both ways out, so that each begin is followed by its end.
        FireOnEndExportingDataSet();
        RethrowCurrentFailure("CPersistenceManager::WriteToStream");
    }
    FireOnEndExportingDataSet();
}

void CPersistenceManager::HandleWriteStream(IStream* stream, bool clearDirty)
{
    CAutoLock before(m_dataLock);
    // Image, flag and revision are read under one lock and belong together; the copying then runs
    // without it.
    const Image image = m_image;
    const bool wasDirty = m_dirty;
    const DWORD revision = m_revision;
    before.Unlock();

    IStreamPtr reader;  // with a position of its own
    _com_util::CheckError(image.stream->Clone(&reader));
    CStreamWrapper(reader).ResetSeekPointer();
    CopyWhole("CPersistenceManager::HandleWriteStream", reader, stream, image.size);

    CAutoLock after(m_dataLock);
    // If the revision was 7 at the start and is 8 now, something was marked dirty during the copy.
    // The stream does not contain it, so the flag stays.
    if (clearDirty && revision == m_revision) m_dirty = false;
    after.Unlock();
    if (clearDirty && wasDirty) m_notification->SignalParameterChanged();

    // The frame application stores this stream last, even if it has saved a newer image meanwhile.
    CAutoLock lock(m_dataLock);
    // Another stream pointer means that a newer image has been made: it must be stored as well,
    // and a pending unlock goes on waiting. Only if this very image was written may the lock go.
    if (m_image.stream.GetInterfacePtr() != image.stream.GetInterfacePtr())
        SetDirty();
    else if (m_pendingUnlock)
        ExecuteUnlock(lock);
}

// ---- Loading ----

void CPersistenceManager::ReadFromStream(IStream* stream)
{
    try
    {
        HandleReadStream(stream);
    }
    catch (...)
    {
        // Also fired when the stream is rejected before FireOnBeginImportDataSet, so the receiver
        // has to accept an end without a begin.
        FireOnEndImportingDataSet();
        RethrowCurrentFailure("CPersistenceManager::ReadFromStream");
    }
    FireOnEndImportingDataSet();
}

void CPersistenceManager::HandleReadStream(IStream* stream)
{
    CStreamWrapper records(stream);
    records.FindInitialReadPosition();
    const DWORD start = records.StoreSeekPointer();

    CStorageHeader header;
    header.Read(stream);
    // The frame application may have named its schemas by their paths. No project is lost for that.
    const _bstr_t storedType = CutDeclaredAddresses(records.ReadString());
    const std::shared_ptr<CDeviceType> deviceType = m_adapter->ReadDeviceType(storedType);
    // Comes before any object is touched, so an unsupported type leaves the present data alone. On
    // a first load it also registers the objects that ReadObjects fills.
    AcceptDeviceType(*deviceType);
    FireOnBeginImportDataSet();

    const CScopedLock lock(&m_objectsLock);
    m_adapter->SetDeviceType(*deviceType);
    ReadOwnData(stream, header.GetVersion());
    ReadObjects(stream, header);

    // What was read is the image, in its own version, until something changes.
    Image image;
    // The size counts from the header: with start at 16 and the end at 216 it is 200. The end is
    // asked through a second wrapper, so that records still returns to start.
    image.size = CStreamWrapper(stream).StoreSeekPointer() - start;
    records.RestoreSeekPointer();
    CopyWhole("CPersistenceManager::HandleReadStream", stream, image.stream, image.size);

    const CAutoLock dataLock(m_dataLock);
    m_image = image;
}

void CPersistenceManager::AcceptDeviceType(CDeviceType& deviceType)
{
    const CLocation here = "CPersistenceManager::HandleReadStream";
    if (!m_callback->Callback_IsDeviceTypeSupported(deviceType))
        throw CBaseException(here, ErrorDeviceTypeNotSupported);
    // A device type that is already there means a reload: nothing is initialized again, and the
    // data set counts as changed. A first load ends clean.
    if (!m_adapter->IsDeviceTypeEmpty()) return SetDirty();

    if (m_status->GetState() == DtmState::Zombie)
        throw CBaseException(here, ErrorRejectedByStateMachine, L"Reload in state Zombie not allowed!");
    m_callback->Callback_Initialize(deviceType);  // registers the objects
    ClearDirty();
}

void CPersistenceManager::ReadOwnData(IStream* stream, DWORD version)
{
    CStreamWrapper records(stream);
    // Each value is read only from the version on that introduced it, otherwise the present one
    // stays. The values stand one behind the other, so the order of these lines is fixed.
    if (version >= StorageWithDataSetState) m_adapter->SetDataSetState(ReadStoredNumber(stream));
    if (version >= StorageWithModifiedInDevice) m_adapter->SetModifiedInDevice(ReadStoredNumber(stream) != 0);
    if (version >= StorageWithRepository) m_repository.Load(records);
    m_repository.ClearDirty();
    m_adapter->ClearDirty();
}

void CPersistenceManager::ReadObjects(IStream* stream, const CStorageHeader& header)
{
    size_t count = m_objects.size();
    // With 3 stored and 5 registered objects, the first three are read and the other two only
    // marked clean. Before StorageWithHeader there is no count to go by, and a text is read for
    // every registered object.
    if (header.GetVersion() >= StorageWithHeader) count = std::min<size_t>(count, header.GetObjectCount());

    CStreamWrapper records(stream);
    for (size_t i = 0; i < m_objects.size(); ++i)
    {
        if (i < count) m_objects[i].persistence->ReadFromXML(records.ReadString());
        m_objects[i].persistence->ResetDirty();  // what an older project does not have is no change
    }
}

// ---- What the device DTM is told ----

void CPersistenceManager::FireOnBeginImportDataSet()
{
    Fire("CPersistenceManager::FireOnBeginImportDataSet", LibraryBeginImport);
}

void CPersistenceManager::FireOnEndImportingDataSet()
{
    Fire("CPersistenceManager::FireOnEndImportingDataSet", LibraryEndImport);
}

void CPersistenceManager::FireOnBeginExportingDataSet()
{
    Fire("CPersistenceManager::FireOnBeginExportingDataSet", LibraryBeginExport);
}

void CPersistenceManager::FireOnEndExportingDataSet()
{
    Fire("CPersistenceManager::FireOnEndExportingDataSet", LibraryEndExport);
}

// The guard keeps a failing callback from stopping a load or save, and from replacing the
// exception that WriteToStream or ReadFromStream is about to pass on.
void CPersistenceManager::Fire(const CLocation& here, LibraryNotification event)
{
    const auto tell = [&] { m_callback->Callback_OnPersistenceEvent(event); };
    Guard(here, tell, m_status->GetInstanceText());
}

#pragma once

#include <atomic>
#include <vector>

#include "framework/dtm/DTMBaseCallback.h"
#include "framework/dtm/Persistence.h"
#include "framework/foundation/Handles.h"
#include "framework/foundation/Location.h"
#include "framework/foundation/LogicalThreadLock.h"
#include "framework/foundation/Repository.h"

class CStorageHeader;
class IContainerServices;
class IDTMNotification;
class IDTMStatus;
class IInternalPersistenceAdapter;

// What it means when an object writes an empty text.
enum class EmptyText
{
    IsValue,
    IsFailure,  // the object throws nothing and has no other way to say it
};

// Keeps the data set as the image that the frame application saves, and counts the locks on it. Any thread
// may call. The image is a promise to the projects of every version:
//     header, device type, data-set state, modified in device, repository, one text for each object
class CPersistenceManager : public IDataSetPublisher
{
public:
    CPersistenceManager() = default;
    ~CPersistenceManager() override;

    void Initialize(IDTMStatus& status, IDTMNotification& notification, IContainerServices& containerServices,
                    IDTMBaseCallback& callback, IInternalPersistenceAdapter& adapter);

    // The objects are stored in the order of their registration, without names.
    void RegisterPersistenceObject(IPersistence& object, EmptyText emptyText = EmptyText::IsValue);
    IRepository& GetRepository() { return m_repository; }

    bool IsDirty() const;  // the frame application has not saved the image yet
    void SetDirty() override;
    void SetChanged() override;
    void ClearDirty();
    DWORD GetImageSize() const;

    // Before the frame application saves, which it may do from inside any of our calls: it waits for nobody.
    // The image stays as it is during a publish, while somebody else in the frame application has the data
    // set, and after a failure, which is logged.
    void UpdateImage();
    bool HasUnsavedChanges() const;  // also what is not in the image yet

    // The frame application sees the first lock and the last unlock. That one waits for the next save while
    // something is not saved. A first lock dispatches messages while another caller is asking the frame.
    bool LockDataSet();
    void UnlockDataSet();
    void GiveBackLock();  // at the DTM's end: at once, however often it is counted; without a lock nothing
    bool HasLock() const;
    void SetExternalLock(bool locked);  // somebody else has the data set, until this or until we get it

    // A save is requested only with the lock. After a failure the old image stays.
    void Publish(bool requestSave, bool force) override;

    void WriteToStream(IStream* stream, bool clearDirty);
    void ReadFromStream(IStream* stream);  // what was read before a failure stays applied

private:
    struct Object
    {
        IPersistence* persistence;
        EmptyText emptyText;
    };

    // Nobody writes to the stream of an image that has been taken into use.
    struct Image
    {
        IStreamPtr stream = CStreamWrapper::CreateMemoryStream();
        DWORD size = 0;
    };

    enum class LockRequest
    {
        Lock,
        Unlock,
    };

    // Under the data lock. Those that are given it leave it before they call the frame application.
    void CountLock();
    void ExecuteUnlock(CAutoLock& lock);
    bool AskFrame(LockRequest request, CAutoLock& lock);
    bool CountUnlock();  // false: it is the last one, and still counts

    bool HasChanges() const;
    void RenewImage();
    Image WriteImage();
    void HandleWriteStream(IStream* stream, bool clearDirty);

    void HandleReadStream(IStream* stream);
    void AcceptDeviceType(CDeviceType& deviceType);
    void ReadOwnData(IStream* stream, DWORD version);
    void ReadObjects(IStream* stream, const CStorageHeader& header);

    void FireOnBeginImportDataSet();
    void FireOnEndImportingDataSet();
    void FireOnBeginExportingDataSet();
    void FireOnEndExportingDataSet();
    void Fire(const CLocation& here, LibraryNotification event);

    IDTMStatus* m_status = nullptr;
    IDTMNotification* m_notification = nullptr;
    IContainerServices* m_containerServices = nullptr;
    IDTMBaseCallback* m_callback = nullptr;
    IInternalPersistenceAdapter* m_adapter = nullptr;

    // Held while the objects are written or read. One that fails calls the frame application, which may come
    // back; whoever waits for it serves COM calls. Saving and the lock on the data set never wait for it.
    Threading::CLogicalThreadLock m_objectsLock;
    std::vector<Object> m_objects;
    CRepository m_repository;
    DWORD m_writesBegun = 0;
    std::atomic<bool> m_imageIsBehind = false;  // the objects count as written, and it does not hold them

    // Held for memory work only, and always taken last. Inside each of our calls the frame application may
    // show a dialog and serve another thread of ours, whose call comes back here and must not wait for it.
    mutable CCriticalSection m_dataLock;
    Image m_image;
    bool m_dirty = true;
    DWORD m_revision = 0;  // counts what makes the image dirty
    DWORD m_lockCount = 0;
    bool m_pendingUnlock = false;
    bool m_externalLock = false;
    std::vector<GUID> m_askers;  // the logical threads inside the frame's LockDataSet or UnlockDataSet
    Threading::CEvent m_nobodyAsks{true, true};
};

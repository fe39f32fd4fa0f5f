#pragma once

class CPersistenceManager;
class IContainerServices;
class IDTMNotification;
class IDTMStatus;

// What a channel needs of its DTM. The DTM base implements it.
class IChannelOwner
{
public:
    virtual ~IChannelOwner() = default;
    virtual IDTMStatus& GetStatus() = 0;
    virtual IDTMNotification& GetNotification() = 0;
    virtual IContainerServices& GetContainerServices() = 0;
    virtual CPersistenceManager& GetPersistenceManager() = 0;
    virtual void LockPublishUnlockSequence() = 0;
};

#pragma once

#include "platform/com/Com.h"

// The forms of a stored data set. Each holds all that the one before it holds; a later one is read as ours.
enum StorageVersion : DWORD
{
    StorageWithoutHeader = 0,  // device type and objects
    StorageWithHeader = 1,
    StorageWithDataSetState = 2,
    StorageWithModifiedInDevice = 3,
    StorageWithRepository = 4,
    StorageCurrent = StorageWithRepository,
};

// The beginning of a stored data set: an identifier, the version and the number of objects.
class CStorageHeader
{
public:
    void Write(IStream* stream);  // always as the current version
    void Read(IStream* stream);   // without the identifier the stream stays where it was

    DWORD GetVersion() const { return m_version; }
    DWORD GetObjectCount() const { return m_objectCount; }
    void SetObjectCount(DWORD count) { m_objectCount = count; }

private:
    DWORD m_version = StorageCurrent;
    DWORD m_objectCount = 0;
};

// A number of a stored data set. Unlike the stream wrapper, this throws ErrorStream when the stream ends
// early.
DWORD ReadStoredNumber(IStream* stream);

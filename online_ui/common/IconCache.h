#pragma once

#include "platform/window/Gdi.h"

// The pictures of the icon library, 16 by 16.
enum IconId : int
{
    IconDisturbed = 1,
    IconDisconnected = 2,
    IconDisconnecting = 3,
    IconConnecting = 4,
    IconConnected = 5,
    IconStandBy = 38,

    IconDataSet = 6,
    IconDataSetLocked = 7,
    IconDevice = 8,
    IconDeviceLocked = 9,
    IconDeviceAndDataSet = 39,
    IconDeviceAndDataSetLocked = 40,

    IconMaintenanceRequired = 11,
    IconFailure = 12,
    IconFunctionCheck = 13,
    IconOutOfSpecification = 35,
    IconGood = 36,
    IconDiagnosisOff = 42,

    IconNotAvailable = 29,
    IconInvalid = 30,
    IconModified = 31,
    IconRefresh = 16,
    IconEmpty = 34,  // transparent

    IconDirectMode = 15,
    IconNavigationTree = 20,
    IconHelp = 43,
    IconLargeHelp = 44,  // 32 by 32
};

// All controls of the process share the icons. Each loads them with its window and releases them with it.
void LoadCachedIcons();
void ReleaseCachedIcons();

HICON GetCachedIcon(int id);  // stays the cache's; null when it has none
CIcon LoadOwnIcon(int id);    // one of this library's resources, 16 by 16

// They answer the id used: the next free one for 0, and 0 when the id is taken.
int AddCachedIcon(CIcon icon, int id);
int AddCachedIconFromFile(const _bstr_t& path, int id);  // -1 when the file is no icon

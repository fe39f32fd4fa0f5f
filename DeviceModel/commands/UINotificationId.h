#pragma once

// What the user interfaces are told. The text that goes with it is a document, or the device's answer as it
// came.
enum UINotificationId : long
{
    UINotifyDTMInfo = 1,
    UINotifyConsistencyProgress = 140,  // percent
    UINotifyConsistencyStarted = 141,
    UINotifyConsistencyFinished = 142,  // "success", "canceled" or "error"
    UINotifyFFError = 601,
    UINotifyFMSStatus = 602,
    UINotifyFMSIdentify = 603,
    UINotifyFMSGetOd = 604,
    UINotifySMIdentify = 604,  // shares its id; the answer tells them apart
    UINotifySMFindTag = 605,
    UINotifyObservedParameters = 1700,  // other parameters are observed now
};

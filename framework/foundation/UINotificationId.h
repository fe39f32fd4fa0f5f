#pragma once

// What the DTM tells its user interfaces. The comments name the text that goes with it; numbers are decimal.
enum UINotificationId : long
{
    UINotifyNothing = 0,
    UINotifyDTMInfo = 1,       // a DTMInfo element with what has changed
    UINotifyExplorerView = 3,  // the second text of the view that has been opened

    // Of a parameter, with its id. Relations ask for 120 to 130 through their result.
    UINotifyValueChanged = 100,
    UINotifyAttributesChanged = 110,  // limits, choices or access
    UINotifyEditDropped = 111,  // a ControlData element: the tag, and in "dropped" the octets of the edit
    UINotifyReloadView = 120,
    UINotifyRefreshViewData = 123,
    UINotifyRefreshViewLayout = 124,
    UINotifyReloadLayout = 125,
    UINotifyRebuildUserInterface = 130,
    UINotifyViewStates = 131,  // the states of the navigation tree

    UINotifyConsistencyProgress = 140,  // percent
    UINotifyConsistencyStarted = 141,
    UINotifyConsistencyFinished = 142,  // "success", "canceled" or "error"
    UINotifyIdentityCheckStarted = 150,
    UINotifyIdentityCheckFinished = 151,  // the outcome
    UINotifyDownloadFinished = 502,       // the outcome
    UINotifyUploadFinished = 503,         // the outcome

    // The FFError document, and the device's answers as they came.
    UINotifyFFError = 601,
    UINotifyFMSStatus = 602,
    UINotifyFMSIdentify = 603,
    UINotifyFMSGetOd = 604,
    UINotifySMIdentify = 604,  // shares its id; the answer tells them apart
    UINotifySMFindTag = 605,

    UINotifyBusInformationProgress = 700,          // percent
    UINotifyBlockScheduleForIdentification = 996,  // the BlockScheduleList document
    UINotifyBlockScheduleForViews = 997,

    UINotifyEditActionStarted = 1600,  // a MethodPage document
    UINotifyEditActionFinished = 1601,
    UINotifyApplyStarted = 1700,        // the number of values to write
    UINotifyObservedParameters = 1700,  // shares its id, and has no text: other parameters are observed now
    UINotifyApplyFinished = 1701,
    UINotifyApplyProgress = 1702,  // the number of the value written, from 1

    UINotifyMethodPage = 5000,      // a MethodPage document
    UINotifyMethodFinished = 5001,  // also when the connection has been closed
};

#pragma once

#include "platform/com/Com.h"

constexpr wchar_t OnlineControlProgId[] = L"Qerit_FF_ZODOvovid.UICtrl";

// The mode with which a view calls chooses its data set. Our control knows only the online one; what other
// callers may pass is in GetDataSetIdForMode.
enum UIMode : long
{
    UIModeOffline = 1,
    UIModeOnline = 2,
};

// What a view asks of ManageEditSession. The comments name the text that goes with it; numbers are decimal.
//
// A list of edits names each by the octets that the DTM's description of its parameter gave; without them it
// is the one that is open now: <ListOfControls invokeId='…'><Control tag='…'
// edit='0000B442'/></ListOfControls>
// With isOthers='1' it was typed in another view. It is written only if nobody types on there before the
// apply has its turn, and is no reason to cancel.
enum class EditSessionRequestType : long
{
    ConsistencyUpload = 0,
    CancelConsistencyUpload = 1,  // "CancelConsistencyUpload"
    Apply = 2,                    // a ListOfControls document, as for Cancel
    Cancel = 3,                   // the view's invoke id and all that was edited there; empty: everybody's
    ReadItem = 4,                 // the parameter's id
    WriteItem = 5,                // the parameter's id
    StopItemReads = 6,
    StopItemWrites = 7,
    Print = 8,                      // the function's id
    RegisterUserDocumentation = 9,  // a UserDocumentation document
    AuditEvent = 11,                // the event
    PreEditAction = 12,             // a ListOfControls document
    PostEditAction = 13,            // the parameter's id
    Probe = 14,
    ApplyData = 15,  // an ApplyData document
    None = 16,
    ConfirmMode = 17,  // the new target mode
    SMIdentify = 18,
    SMFindTag = 19,    // the query
    FMSStatus = 20,    // the VFD's tag
    FMSGetOd = 21,     // an FmsGetOdRequest document
    FMSIdentify = 22,  // the VFD's tag
    ReadView = 23,     // the view's name
    ReadBusInformation = 24,
    WriteArrayElement = 25,  // a WriteSingleArrayElement document
    BlockSchedule = 26,      // who asks
    Hold = 27,               // as for Cancel: no other view drops them until there is a list without any
    Drop = 28,               // as for Cancel: these alone
    Mistype = 29,            // the parameter's id: its user has typed on, and the text is no value any more
};

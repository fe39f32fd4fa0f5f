#pragma once

#include "platform/com/Com.h"

class CDeviceType;
class CDTMInformationDocument;
class CDTMParameterDocument;

// What the DTM base tells the device DTM through Callback_OnPersistenceEvent.
enum LibraryNotification : long
{
    LibraryStateChanged = 1,  // only when registered; on the thread that has changed it
    LibraryBeginImport = 2,
    LibraryEndImport = 3,
    LibraryBeginExport = 4,
    LibraryEndExport = 5,
    LibrarySystemGuiLabelChanged = 6,  // only when registered
};

// All that the DTM base asks of the device DTM, with the answers of one that knows no device. A hook may
// throw, and no lock is held around it, unless it says otherwise.
class IDTMBaseCallback
{
public:
    virtual ~IDTMBaseCallback() = default;

    virtual void Callback_SetLanguage(const _bstr_t& /*lcid*/) {}
    virtual bool Callback_IsDeviceTypeSupported(CDeviceType&) { return false; }
    virtual _bstr_t Callback_GetVersionInfo() const { return {}; }
    virtual void Callback_GetInformation(CDTMInformationDocument&) {}
    virtual _bstr_t Callback_GetInformationXML() { return {}; }  // if empty, the hook above is asked
    virtual void Callback_GetClassID(CLSID* classId) { *classId = CLSID_NULL; }
    virtual void Callback_ConfigureLogging() {}
    virtual void Callback_Initialize(CDeviceType&) {}  // not again once the DTM holds a device type

    // Names the DTM in the log. It is asked on any thread, under a lock and after Terminate: it only copies a
    // text and never throws.
    virtual _bstr_t Callback_GetInstanceText() const { return L"_tag_not_available"; }

    // False refuses the frame's call. Who sets "pending" signals the frame later.
    virtual bool Callback_SetCommunication() { return true; }
    virtual bool Callback_PrepareToReleaseCommunication(bool& /*pending*/) { return true; }
    virtual bool Callback_ReleaseCommunication() { return true; }
    virtual bool Callback_PrepareToRelease() { return true; }
    virtual bool Callback_PrepareToDelete() { return true; }
    virtual bool Callback_ExecuteFunction(long /*functionId*/, const _bstr_t& /*invokeId*/,
                                          _bstr_t& /*result*/, bool& pending)
    {
        pending = false;
        return false;
    }

    virtual void Callback_UpdateParameterDocument(CDTMParameterDocument&) {}
    virtual bool Callback_SetParameterDocument(CDTMParameterDocument&) { return false; }  // true: changed
    virtual void Callback_Reserved18(long, long, long) {}
    virtual void Callback_OnPersistenceEvent(LibraryNotification) {}
    virtual void Callback_AdjustFunctions(IXMLDOMDocument2* /*functions*/, long /*operationPhase*/) {}
    virtual void Callback_GetItem(const _bstr_t& /*name*/, _variant_t& /*value*/) {}
    virtual bool Callback_SetItem(const _bstr_t& /*name*/, const _variant_t& /*value*/) { return true; }
    virtual void Callback_OnChildParameterChanged(const _bstr_t& /*childSystemTag*/) {}
    virtual bool Callback_Reserved24(long) { return true; }
    virtual bool Callback_Reserved25(long) { return true; }
    virtual _bstr_t Callback_GetDeviceIdentificationInformation(CDeviceType&, const _bstr_t& /*protocolId*/)
    {
        return {};
    }
};

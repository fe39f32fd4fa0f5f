/*
 * Joins the COM side of an in-place control with a dialog window. The container sets a site, by
 * SetClientSite or QuickActivate, and then calls DoVerb, which makes or brings back the window and
 * may go on to UI activation. InPlaceDeactivate and Close lead back down. The state between these
 * calls lies in m_inPlaceSite, m_isUIActive and the window handle, and it changes before the
 * container is told, because the container may call back at once. Requests that the control does
 * not support get a fixed answer right here.
 */
#pragma once

#include "platform/com/Object.h"
#include "platform/window/Dialog.h"

// These give the COM interfaces counted pointers; the members at the end of COleControl use them
// to hold the container's objects.
_COM_SMARTPTR_TYPEDEF(IAdviseSink, __uuidof(IAdviseSink));
_COM_SMARTPTR_TYPEDEF(IOleAdviseHolder, __uuidof(IOleAdviseHolder));
_COM_SMARTPTR_TYPEDEF(IOleClientSite, __uuidof(IOleClientSite));
_COM_SMARTPTR_TYPEDEF(IOleInPlaceFrame, __uuidof(IOleInPlaceFrame));
_COM_SMARTPTR_TYPEDEF(IOleInPlaceSite, __uuidof(IOleInPlaceSite));
_COM_SMARTPTR_TYPEDEF(IOleInPlaceUIWindow, __uuidof(IOleInPlaceUIWindow));

// An ActiveX control whose window is a dialog, which it gets when it is activated in place. It has no events,
// no property pages, and no property but its extent.
class COleControl
    : public CComObject<IOleObject, IOleInPlaceObjectWindowless, IOleInPlaceActiveObject, IOleControl,
                        IViewObjectEx, IDataObject, IPersistStreamInit, IPersistStorage, IQuickActivate,
                        ISpecifyPropertyPages, IProvideClassInfo2>,
      protected CDialog
{
public:
    // GetMiscStatus and QuickActivate both report this value, so a container learns the same
    // either way. It asks for the client site before anything else, and for activation whenever
    // the control is visible.
    static constexpr DWORD MiscStatus = OLEMISC_RECOMPOSEONRESIZE | OLEMISC_CANTLINKINSIDE |
                                        OLEMISC_INSIDEOUT | OLEMISC_ACTIVATEWHENVISIBLE |
                                        OLEMISC_SETCLIENTSITEFIRST;

    // Runs after the last reference is gone, and destroys a window that is still there.
    void FinalRelease() override;

    // IOleObject
    STDMETHODIMP SetClientSite(IOleClientSite* site) override;
    STDMETHODIMP GetClientSite(IOleClientSite** site) override;
    STDMETHODIMP DoVerb(LONG verb, MSG*, IOleClientSite*, LONG, HWND, const RECT*) override;
    // The save option is ignored: closing neither asks nor saves.
    STDMETHODIMP Close(DWORD saveOption) override;
    STDMETHODIMP SetExtent(DWORD aspect, SIZEL* extent) override;
    STDMETHODIMP GetExtent(DWORD aspect, SIZEL* extent) override;
    STDMETHODIMP Advise(IAdviseSink* sink, DWORD* cookie) override;
    STDMETHODIMP Unadvise(DWORD cookie) override;
    STDMETHODIMP EnumAdvise(IEnumSTATDATA** sinks) override;
    STDMETHODIMP GetMiscStatus(DWORD, DWORD* status) override { return Answer(status, MiscStatus); }
    STDMETHODIMP GetUserClassID(CLSID* id) override { return GetClassID(id); }
    // Read from the registry entries of the class, so the answer depends on its registration.
    STDMETHODIMP GetUserType(DWORD form, LPOLESTR* type) override
    {
        return OleRegGetUserType(m_classId, form, type);
    }
    // The verbs too come from the registry, not from what DoVerb handles.
    STDMETHODIMP EnumVerbs(IEnumOLEVERB** verbs) override { return OleRegEnumVerbs(m_classId, verbs); }
    STDMETHODIMP SetHostNames(LPCOLESTR, LPCOLESTR) override { return S_OK; }
    // The control has no linked or cached content, so it is up to date at any time.
    STDMETHODIMP Update() override { return S_OK; }
    STDMETHODIMP IsUpToDate() override { return S_OK; }
    STDMETHODIMP SetMoniker(DWORD, IMoniker*) override { return E_NOTIMPL; }
    // Lack sets the out pointer to null before it refuses, so a caller that ignores the result
    // finds no stray pointer.
    STDMETHODIMP GetMoniker(DWORD, DWORD, IMoniker** moniker) override { return Lack(moniker); }
    STDMETHODIMP InitFromData(IDataObject*, BOOL, DWORD) override { return E_NOTIMPL; }
    STDMETHODIMP GetClipboardData(DWORD, IDataObject** data) override { return Lack(data); }
    STDMETHODIMP SetColorScheme(LOGPALETTE*) override { return E_NOTIMPL; }

    // IOleInPlaceObjectWindowless
    STDMETHODIMP GetWindow(HWND* window) override;
    // Leaves UI activation first if needed, so a container may call it directly.
    STDMETHODIMP InPlaceDeactivate() override;
    STDMETHODIMP UIDeactivate() override;
    STDMETHODIMP SetObjectRects(const RECT* position, const RECT* clip) override;
    STDMETHODIMP ContextSensitiveHelp(BOOL) override { return E_NOTIMPL; }
    STDMETHODIMP ReactivateAndUndo() override { return E_NOTIMPL; }
    // Messages reach the control through its own window. S_FALSE tells the container that this one
    // was not handled.
    STDMETHODIMP OnWindowMessage(UINT, WPARAM, LPARAM, LRESULT*) override { return S_FALSE; }
    STDMETHODIMP GetDropTarget(IDropTarget** target) override { return Lack(target); }

    // IOleInPlaceActiveObject
    STDMETHODIMP TranslateAccelerator(MSG*) override { return S_FALSE; }
    // Nothing depends on whether the frame is active; only a change of the document window
    // matters.
    STDMETHODIMP OnFrameWindowActivate(BOOL) override { return S_OK; }
    // Leaving the document ends UI activation. Coming back does not restore it: that takes a verb,
    // a click or the focus.
    STDMETHODIMP OnDocWindowActivate(BOOL active) override { return active ? S_OK : UIDeactivate(); }
    STDMETHODIMP ResizeBorder(const RECT*, IOleInPlaceUIWindow*, BOOL) override { return S_OK; }
    STDMETHODIMP EnableModeless(BOOL) override { return S_OK; }

    // IOleControl
    STDMETHODIMP GetControlInfo(CONTROLINFO*) override { return E_NOTIMPL; }
    STDMETHODIMP OnMnemonic(MSG*) override { return E_NOTIMPL; }
    STDMETHODIMP OnAmbientPropertyChange(DISPID) override { return S_OK; }
    STDMETHODIMP FreezeEvents(BOOL) override { return S_OK; }

    // IViewObjectEx: what a container shows while the control has no window
    STDMETHODIMP Draw(DWORD aspect, LONG, void*, DVTARGETDEVICE*, HDC, HDC context, const RECTL* bounds,
                      const RECTL*, BOOL(STDMETHODCALLTYPE*)(ULONG_PTR), ULONG_PTR) override;
    STDMETHODIMP SetAdvise(DWORD, DWORD, IAdviseSink* sink) override;
    STDMETHODIMP GetAdvise(DWORD* aspects, DWORD* flags, IAdviseSink** sink) override;
    // IViewObject2 and IOleObject each have a GetExtent. This one passes on to the other, so both
    // report the same size.
    STDMETHODIMP GetExtent(DWORD aspect, LONG, DVTARGETDEVICE*, SIZEL* size) override
    {
        return GetExtent(aspect, size);
    }
    STDMETHODIMP GetNaturalExtent(DWORD aspect, LONG, DVTARGETDEVICE*, HDC, DVEXTENTINFO*,
                                  SIZEL* extent) override;
    // The same bits that QuickActivate reports: the control fills its rectangle with a solid
    // background.
    STDMETHODIMP GetViewStatus(DWORD* status) override { return Answer(status, ViewStatus); }
    STDMETHODIMP QueryHitPoint(DWORD, const RECT* bounds, POINT point, LONG, DWORD* hit) override;
    STDMETHODIMP QueryHitRect(DWORD, const RECT* bounds, const RECT* other, LONG, DWORD* hit) override;
    STDMETHODIMP GetColorSet(DWORD, LONG, void*, DVTARGETDEVICE*, HDC, LOGPALETTE** set) override
    {
        return Lack(set);
    }
    STDMETHODIMP GetRect(DWORD, RECTL*) override { return E_NOTIMPL; }
    STDMETHODIMP Freeze(DWORD, LONG, void*, DWORD*) override { return E_NOTIMPL; }
    STDMETHODIMP Unfreeze(DWORD) override { return E_NOTIMPL; }

    // IDataObject: the same picture as a metafile
    STDMETHODIMP GetData(FORMATETC* format, STGMEDIUM* medium) override;
    STDMETHODIMP QueryGetData(FORMATETC* format) override;
    STDMETHODIMP GetDataHere(FORMATETC*, STGMEDIUM*) override { return E_NOTIMPL; }
    STDMETHODIMP GetCanonicalFormatEtc(FORMATETC*, FORMATETC*) override { return E_NOTIMPL; }
    STDMETHODIMP SetData(FORMATETC*, STGMEDIUM*, BOOL) override { return E_NOTIMPL; }
    STDMETHODIMP EnumFormatEtc(DWORD, IEnumFORMATETC** formats) override { return Lack(formats); }
    // No data sink is accepted, so a container that wants a new picture has to call GetData again.
    STDMETHODIMP DAdvise(FORMATETC*, DWORD, IAdviseSink*, DWORD*) override
    {
        return OLE_E_ADVISENOTSUPPORTED;
    }
    STDMETHODIMP DUnadvise(DWORD) override { return OLE_E_ADVISENOTSUPPORTED; }
    STDMETHODIMP EnumDAdvise(IEnumSTATDATA**) override { return OLE_E_ADVISENOTSUPPORTED; }

    // IPersistStreamInit and IPersistStorage
    STDMETHODIMP GetClassID(CLSID* id) override { return Answer(id, m_classId); }
    STDMETHODIMP IsDirty() override { return S_FALSE; }  // the container knows the extent that it has set
    STDMETHODIMP InitNew() override { return S_OK; }
    STDMETHODIMP Load(IStream* stream) override;
    STDMETHODIMP Save(IStream* stream, BOOL) override;
    STDMETHODIMP GetSizeMax(ULARGE_INTEGER* size) override
    {
        // The extent is all that counts here: two LONGs of 4 bytes, so 8 bytes.
        return Answer(size, {.QuadPart = sizeof m_extent});
    }
    // A new object needs nothing from its storage, as m_extent already starts with the natural
    // extent.
    STDMETHODIMP InitNew(IStorage*) override { return S_OK; }
    STDMETHODIMP Load(IStorage* storage) override;
    STDMETHODIMP Save(IStorage* storage, BOOL) override;
    STDMETHODIMP SaveCompleted(IStorage*) override { return S_OK; }
    // No member holds on to a storage, so there is nothing to let go.
    STDMETHODIMP HandsOffStorage() override { return S_OK; }

    // IQuickActivate
    STDMETHODIMP QuickActivate(QACONTAINER* container, QACONTROL* control) override;
    // The content extent is the ordinary one for DVASPECT_CONTENT, so both ways of setting it
    // share SetExtent.
    STDMETHODIMP SetContentExtent(SIZEL* extent) override { return SetExtent(DVASPECT_CONTENT, extent); }
    STDMETHODIMP GetContentExtent(SIZEL* extent) override { return GetExtent(DVASPECT_CONTENT, extent); }

    // ISpecifyPropertyPages
    STDMETHODIMP GetPages(CAUUID* pages) override { return Answer(pages, {}); }

    // IProvideClassInfo2
    STDMETHODIMP GetClassInfo(ITypeInfo** info) override;
    // There is no event interface to name: the identifier is cleared and the call fails.
    STDMETHODIMP GetGUID(DWORD, GUID* events) override { return Answer(events, {}, E_FAIL); }

protected:
    // Protected, as a derived class supplies the class identifier and the dialog template.
    COleControl(const CLSID& classId, int templateId);  // its natural extent is that of the dialog

    // An override should pass unknown identifiers on to this one, or the interfaces listed above
    // are no longer found.
    void* FindInterface(REFIID id) override;
    // Watches for a click or the focus, which UI-activate the control. A derived class that
    // overrides it has to call it to keep that.
    MessageResult OnMessage(const WindowMessage& message) override;

    // Whether the window holds what a new one would lack. Deactivated in place, the control then keeps it,
    // out of sight, for its next activation; only Close ends it.
    virtual bool IsWindowInUse() const { return false; }

    // For a call in which the container may release the control.
    IUnknownPtr KeepAlive() const { return IUnknownPtr(GetOuter(), true); }

private:
    static constexpr DWORD ViewStatus = VIEWSTATUS_OPAQUE | VIEWSTATUS_SOLIDBKGND;

    // Tests the out pointer, fills it and returns the result, so that the short answers above need
    // no null test of their own. The value is written even when the result is a failure.
    template <class Value>
    static HRESULT Answer(Value* out, const Value& value, HRESULT result = S_OK)
    {
        if (!out) return E_POINTER;
        *out = value;
        return result;
    }

    // For methods that are not supported but have an out pointer, which COM expects to be null
    // after a failure.
    template <class Object>
    static HRESULT Lack(Object** out)
    {
        return Answer<Object*>(out, nullptr, E_NOTIMPL);
    }

    // Static, because the constructor calls it while the members are still being initialised.
    static SIZEL MeasureDialog(int templateId);
    // May throw a _com_error; DoVerb turns that into a result and undoes the activation.
    HRESULT ActivateInPlace();
    void ActivateUI();
    // Ends UI activation and hides the window, but leaves the control active in place.
    void Hide();
    // A null object withdraws the control from the frame and the document window.
    void SetActiveObject(IOleInPlaceSite& site, IOleInPlaceActiveObject* object);

    const CLSID m_classId;
    const int m_templateId;
    const SIZEL m_naturalExtent;  // hundredths of a millimetre
    // Must stay below m_naturalExtent: members are initialised in the order of their declaration,
    // and this one copies the other.
    SIZEL m_extent = m_naturalExtent;

    // A counted reference to the container, held until SetClientSite or QuickActivate replaces it;
    // null clears it.
    IOleClientSitePtr m_site;
    // Doubles as the flag for in-place activation: null means inactive, even if a window is being
    // kept.
    IOleInPlaceSitePtr m_inPlaceSite;  // while it is active in place
    // Goes up only while m_inPlaceSite is set, and down before that is detached.
    bool m_isUIActive = false;
    // Null until the first Advise.
    IOleAdviseHolderPtr m_sinks;
    // One sink at most. Close lets go of it.
    IAdviseSinkPtr m_viewSink;
};

// The control in its container: site, activation and window.

#include "platform/window/OleControl.h"
#include "platform/com/ClassFactory.h"

#include <utility>

namespace
{
// Where the container wants the control.
struct WindowContext
{
    // The structure's size must be set before the call. The constructor does not throw: whoever
    // relies on the rectangles checks result first.
    explicit WindowContext(IOleInPlaceSite& site)
    {
        OLEINPLACEFRAMEINFO information = {};
        information.cb = sizeof information;
        result = site.GetWindowContext(&frame, &document, &position, &clip, &information);
    }

    HRESULT result;
    IOleInPlaceFramePtr frame;
    IOleInPlaceUIWindowPtr document;  // null when the frame is the document
    RECT position = {};
    RECT clip = {};
};
}  // namespace

// The dialog is measured once, here, so the control can tell its size before it has a window.
COleControl::COleControl(const CLSID& classId, int templateId)
    : m_classId(classId), m_templateId(templateId), m_naturalExtent(MeasureDialog(templateId))
{
}

// Done here and not in a destructor, because the messages that DestroyWindow sends still need the
// complete object.
void COleControl::FinalRelease()
{
    if (GetHandle()) DestroyWindow(GetHandle());  // the container has not closed the control
}

// CComObject compares only with the interfaces in its list, so their bases are answered here.
// IOleWindow and IPersist are each inherited along two paths, and the cast settles on one of them.
void* COleControl::FindInterface(REFIID id)
{
    if (id == __uuidof(IViewObject) || id == __uuidof(IViewObject2)) return static_cast<IViewObjectEx*>(this);
    if (id == __uuidof(IOleWindow) || id == __uuidof(IOleInPlaceObject))
        return static_cast<IOleInPlaceObjectWindowless*>(this);
    if (id == __uuidof(IPersist)) return static_cast<IPersistStreamInit*>(this);
    if (id == __uuidof(IProvideClassInfo)) return static_cast<IProvideClassInfo2*>(this);
    return CComObject::FindInterface(id);
}

MessageResult COleControl::OnMessage(const WindowMessage& message)
{
    if (message.id == WM_MOUSEACTIVATE || message.id == WM_SETFOCUS)
    {
        // ActivateUI calls the container, which may drop its last reference to the control
        // meanwhile.
        const IUnknownPtr alive = KeepAlive();
        ActivateUI();
    }
    return {};
}

STDMETHODIMP COleControl::SetClientSite(IOleClientSite* site)
{
    m_site = site;
    return S_OK;
}

// Detach hands the reference of the temporary copy to the caller; m_site keeps its own.
STDMETHODIMP COleControl::GetClientSite(IOleClientSite** site)
{
    if (!site) return E_POINTER;
    *site = IOleClientSitePtr(m_site).Detach();
    return S_OK;
}

// Does in one call what the container would otherwise do in several: it sets the site and the view
// sink and fetches the status bits. The cookies are zero because no connection is made here.
STDMETHODIMP COleControl::QuickActivate(QACONTAINER* container, QACONTROL* control)
{
    if (!container || !control) return E_POINTER;

    m_site = container->pClientSite;
    m_viewSink = static_cast<IAdviseSink*>(container->pAdviseSink);
    control->dwMiscStatus = MiscStatus;
    control->dwViewStatus = ViewStatus;
    control->dwEventCookie = control->dwPropNotifyCookie = control->dwPointerActivationPolicy = 0;
    return S_OK;
}

STDMETHODIMP COleControl::DoVerb(LONG verb, MSG*, IOleClientSite*, LONG, HWND, const RECT*)
{
    const IUnknownPtr alive = KeepAlive();
    if (verb == OLEIVERB_HIDE)
    {
        Hide();
        return S_OK;
    }
    if (verb == OLEIVERB_OPEN || verb == OLEIVERB_DISCARDUNDOSTATE) return S_OK;
    // The standard verbs are negative and OLEIVERB_INPLACEACTIVATE is -5: so -7 is refused, while
    // -1, 0 and 1 go on to activate the control.
    if (verb < OLEIVERB_INPLACEACTIVATE) return E_NOTIMPL;

    const HRESULT result = GetResultOf([&] { return ActivateInPlace(); });
    if (FAILED(result))
    {
        // Takes back a half-finished activation. The site hears of it only if m_inPlaceSite had
        // been set.
        InPlaceDeactivate();
        return result;
    }
    if (verb != OLEIVERB_INPLACEACTIVATE) ActivateUI();
    // The handle is tested again, since the container may have closed the control during
    // ActivateUI. A field of the dialog that already has the focus keeps it.
    if (verb != OLEIVERB_INPLACEACTIVATE && GetHandle() && !IsChild(GetHandle(), GetFocus()))
        SetFocus(GetHandle());
    return verb > OLEIVERB_PRIMARY ? OLEOBJ_S_INVALIDVERB : S_OK;  // an unknown one counts as the primary
}

// Also runs when the control is already active: it then skips the announcement to the site, but
// takes over the current position and shows the window again.
HRESULT COleControl::ActivateInPlace()
{
    const IOleClientSitePtr client = m_site;
    IOleInPlaceSitePtr site;
    if (!client || FAILED(client->QueryInterface(IID_PPV_ARGS(&site)))) return E_UNEXPECTED;

    const bool wasActive = m_inPlaceSite;
    if (!wasActive)
    {
        if (site->CanInPlaceActivate() != S_OK) return E_FAIL;
        // Set before the site is told, so that a call from the container in between finds the
        // control active.
        m_inPlaceSite = site;
        site->OnInPlaceActivate();
    }

    HWND parent = nullptr;
    _com_util::CheckError(site->GetWindow(&parent));
    const WindowContext context(*site);
    _com_util::CheckError(context.result);

    // Without a window one is made. One that outlasted the last deactivation returns from
    // HWND_MESSAGE to the container, and that of an active control stays where it is.
    if (!GetHandle())
        Create(m_templateId, parent);
    else if (!wasActive)
        SetParent(GetHandle(), parent);
    // Placed before it is shown, so that it does not appear in a wrong place first.
    SetObjectRects(&context.position, &context.clip);
    SetWindowShown(GetHandle(), true);
    client->ShowObject();
    return S_OK;
}

// The flag goes up before the site is called, so a focus message that arrives meanwhile ends at
// the test. Both callers hold KeepAlive.
void COleControl::ActivateUI()
{
    const IOleInPlaceSitePtr site = m_inPlaceSite;
    if (!site || std::exchange(m_isUIActive, true)) return;

    site->OnUIActivate();
    // The container may have called UIDeactivate from within OnUIActivate; it must not get an
    // active object after that.
    if (m_isUIActive) SetActiveObject(*site, this);
}

// The reverse of ActivateUI. Lowering the flag first makes a second or nested call do nothing.
STDMETHODIMP COleControl::UIDeactivate()
{
    const IOleInPlaceSitePtr site = m_inPlaceSite;
    if (!site || !std::exchange(m_isUIActive, false)) return S_OK;

    const IUnknownPtr alive = KeepAlive();
    SetActiveObject(*site, nullptr);
    site->OnUIDeactivate(FALSE);
    return S_OK;
}

void COleControl::SetActiveObject(IOleInPlaceSite& site, IOleInPlaceActiveObject* object)
{
    const WindowContext context(site);
    IOleInPlaceUIWindow* const windows[] = {context.frame.GetInterfacePtr(),
                                            context.document.GetInterfacePtr()};
    for (IOleInPlaceUIWindow* window : windows)
    {
        // No document window when the frame is the document.
        if (!window) continue;
        window->SetActiveObject(object, nullptr);
        if (object) window->SetBorderSpace(nullptr);  // the container keeps its tools
    }
}

void COleControl::Hide()
{
    UIDeactivate();
    SetWindowShown(GetHandle(), false);
    if (IsChild(GetHandle(), GetFocus())) SetFocus(nullptr);  // Windows would leave it in the hidden field
}

// Hide comes first, as UIDeactivate still needs m_inPlaceSite. Detaching the site then makes the
// control inactive before the container is told, so a nested call does not tell it twice.
STDMETHODIMP COleControl::InPlaceDeactivate()
{
    const IUnknownPtr alive = KeepAlive();
    Hide();

    // The false takes over the detached reference without counting it again.
    const IOleInPlaceSitePtr site(m_inPlaceSite.Detach(), false);
    if (GetHandle() && IsWindowInUse())
        SetParent(GetHandle(), HWND_MESSAGE);  // the container's window may go meanwhile
    else if (GetHandle())
        DestroyWindow(GetHandle());
    if (site) site->OnInPlaceDeactivate();
    return S_OK;
}

// InPlaceDeactivate may have kept a window that is in use, so it is destroyed here in any case.
// The sinks hear of the closing after that.
STDMETHODIMP COleControl::Close(DWORD)
{
    const IUnknownPtr alive = KeepAlive();
    InPlaceDeactivate();
    if (GetHandle()) DestroyWindow(GetHandle());
    if (m_sinks) m_sinks->SendOnClose();
    m_viewSink = nullptr;
    return S_OK;
}

STDMETHODIMP COleControl::GetWindow(HWND* window)
{
    // A window kept for the next activation is not reported, as it is outside the container then.
    const HWND active = m_inPlaceSite ? GetHandle() : nullptr;
    return Answer(window, active, active ? S_OK : E_FAIL);
}

// Moves the window and cuts it to the visible part, in the window's own coordinates. Position
// (10,10,110,60) and clip (0,0,60,100) meet in (10,10,60,60), which becomes the region
// (0,0,50,50). When the position lies wholly inside the clip, the null region removes an earlier
// cut.
STDMETHODIMP COleControl::SetObjectRects(const RECT* position, const RECT* clip)
{
    if (!position || !clip) return E_POINTER;
    if (!GetHandle()) return S_OK;

    RECT seen = {};
    const bool isClipped = IntersectRect(&seen, position, clip) && !EqualRect(&seen, position);
    OffsetRect(&seen, -position->left, -position->top);
    const HRGN region = isClipped ? CreateRectRgnIndirect(&seen) : nullptr;  // the window owns it
    SetWindowRgn(GetHandle(), region, TRUE);
    SetWindowBounds(GetHandle(), *position);
    return S_OK;
}

STDMETHODIMP COleControl::Advise(IAdviseSink* sink, DWORD* cookie)
{
    // The holder is made for the first sink, which is why the other methods test m_sinks.
    const HRESULT result = m_sinks ? S_OK : CreateOleAdviseHolder(&m_sinks);
    return FAILED(result) ? result : m_sinks->Advise(sink, cookie);
}

STDMETHODIMP COleControl::Unadvise(DWORD cookie)
{
    return m_sinks ? m_sinks->Unadvise(cookie) : OLE_E_NOCONNECTION;
}

STDMETHODIMP COleControl::EnumAdvise(IEnumSTATDATA** sinks)
{
    return m_sinks ? m_sinks->EnumAdvise(sinks) : Answer<IEnumSTATDATA*>(sinks, nullptr);
}

// Detach gives the caller the only reference taken here; a null result is reported as a library
// that cannot be loaded.
STDMETHODIMP COleControl::GetClassInfo(ITypeInfo** info)
{
    if (!info) return E_POINTER;
    *info = LoadTypeInfo(m_classId).Detach();
    return *info ? S_OK : TYPE_E_CANTLOADLIBRARY;
}

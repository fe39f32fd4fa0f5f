/*
 * Hosts an ActiveX control in a window of its own. CSite plays the container that the control
 * talks to, CHostedControl connects the two and activates the control in place, and CControlWindow
 * supplies the top window and passes size changes on. The control has to be given its site before
 * activation and is closed before it loses that site.
 */
#include "bench/screen/ControlWindow.h"

#include "platform/com/Object.h"

namespace Bench
{
namespace
{
using _com_util::CheckError;

_COM_SMARTPTR_TYPEDEF(IOleClientSite, __uuidof(IOleClientSite));
_COM_SMARTPTR_TYPEDEF(IOleInPlaceObject, __uuidof(IOleInPlaceObject));
_COM_SMARTPTR_TYPEDEF(IOleObject, __uuidof(IOleObject));

RECT GetClientArea(HWND window)
{
    const SIZE size = GetClientSize(window);
    return MakeRect(0, 0, size.cx, size.cy);
}

// The least that a container offers: a window, and neither menus nor toolbars.
class CSite : public CComObject<IOleClientSite, IOleInPlaceSite, IOleInPlaceFrame>
{
public:
    explicit CSite(HWND window) : m_window(window) {}

    // IOleInPlaceSite and IOleInPlaceFrame both inherit this method, and the one override answers
    // for both.
    STDMETHODIMP GetWindow(HWND* window) override
    {
        *window = m_window;
        return S_OK;
    }

    STDMETHODIMP GetWindowContext(IOleInPlaceFrame** frame, IOleInPlaceUIWindow** document, RECT* position,
                                  RECT* clip, OLEINPLACEFRAMEINFO* information) override
    {
        // The frame pointer handed out counts as a reference that the control releases. A null
        // document says that the frame is also the document window.
        AddRef();
        *frame = this;
        *document = nullptr;
        *position = *clip = GetClientArea(m_window);
        *information = {sizeof *information, FALSE, m_window, nullptr, 0};
        return S_OK;
    }

    STDMETHODIMP CanInPlaceActivate() override { return S_OK; }
    STDMETHODIMP OnInPlaceActivate() override { return S_OK; }
    STDMETHODIMP OnInPlaceDeactivate() override { return S_OK; }
    STDMETHODIMP OnUIActivate() override { return S_OK; }
    STDMETHODIMP OnUIDeactivate(BOOL) override { return S_OK; }
    STDMETHODIMP OnPosRectChange(LPCRECT) override { return S_OK; }
    STDMETHODIMP OnShowWindow(BOOL) override { return S_OK; }
    STDMETHODIMP ShowObject() override { return S_OK; }
    STDMETHODIMP SetActiveObject(IOleInPlaceActiveObject*, LPCOLESTR) override { return S_OK; }
    STDMETHODIMP SetBorderSpace(LPCBORDERWIDTHS) override { return S_OK; }
    STDMETHODIMP EnableModeless(BOOL) override { return S_OK; }
    // S_FALSE tells the control that the keystroke was not used here.
    STDMETHODIMP TranslateAccelerator(MSG*, WORD) override { return S_FALSE; }

    STDMETHODIMP ContextSensitiveHelp(BOOL) override { return E_NOTIMPL; }
    STDMETHODIMP SaveObject() override { return E_NOTIMPL; }
    STDMETHODIMP GetMoniker(DWORD, DWORD, IMoniker**) override { return E_NOTIMPL; }
    STDMETHODIMP GetContainer(IOleContainer**) override { return E_NOINTERFACE; }
    STDMETHODIMP RequestNewObjectLayout() override { return E_NOTIMPL; }
    STDMETHODIMP Scroll(SIZE) override { return E_NOTIMPL; }
    STDMETHODIMP DiscardUndoState() override { return E_NOTIMPL; }
    STDMETHODIMP DeactivateAndUndo() override { return E_NOTIMPL; }
    // This code makes the control do without toolbars in the frame.
    STDMETHODIMP GetBorder(RECT*) override { return INPLACE_E_NOTOOLSPACE; }
    STDMETHODIMP RequestBorderSpace(LPCBORDERWIDTHS) override { return INPLACE_E_NOTOOLSPACE; }
    STDMETHODIMP InsertMenus(HMENU, OLEMENUGROUPWIDTHS*) override { return E_NOTIMPL; }
    STDMETHODIMP SetMenu(HMENU, HOLEMENU, HWND) override { return E_NOTIMPL; }
    STDMETHODIMP RemoveMenus(HMENU) override { return E_NOTIMPL; }
    STDMETHODIMP SetStatusText(LPCOLESTR) override { return E_NOTIMPL; }

private:
    const HWND m_window;
};
}  // namespace

CHostedControl::CHostedControl(const IUnknownPtr& control, HWND window) : m_window(window), m_control(control)
{
    // With false the pointer takes over the reference that the new object starts with, instead of
    // adding one that nobody would release.
    const IOleClientSitePtr site(static_cast<IOleClientSite*>(new CSite(window)), false);
    const IOleObjectPtr object = control;
    const RECT area = GetClientArea(window);
    // Comes before DoVerb because the control asks its site for the window and the area while it
    // activates. A failure in either call throws.
    CheckError(object->SetClientSite(site));
    CheckError(object->DoVerb(OLEIVERB_INPLACEACTIVATE, nullptr, site, 0, window, &area));
}

// Returns null once the control is closed, or when it has no in-place interface.
HWND CHostedControl::GetControlWindow() const
{
    HWND window = nullptr;
    if (const IOleInPlaceObjectPtr object = m_control) object->GetWindow(&window);
    return window;
}

// Does nothing after Close, when m_control is null.
void CHostedControl::Fit()
{
    const RECT area = GetClientArea(m_window);
    if (const IOleInPlaceObjectPtr object = m_control) object->SetObjectRects(&area, &area);
}

void CHostedControl::Close()
{
    const IOleObjectPtr object = m_control;
    // Cleared before the control is shut down, so that a call of Fit or Close in the meantime
    // finds nothing to work on. The local pointer keeps the control alive until the end.
    m_control = nullptr;
    if (!object) return;

    object->Close(OLECLOSE_NOSAVE);
    // Makes the control let go of the site, which it still needed while closing.
    object->SetClientSite(nullptr);
}

// The base class comes first because m_hosted needs its window handle.
CControlWindow::CControlWindow(const IUnknownPtr& control, SIZE client, const wchar_t* title)
    : CTopWindow(client, title), m_hosted(control, GetHandle())
{
}

CControlWindow::~CControlWindow()
{
    // Both calls run while m_hosted still exists, so messages sent during the teardown can still
    // reach it.
    Close();
    Destroy();
}

MessageResult CControlWindow::OnMessage(const WindowMessage& message)
{
    if (message.id != WM_SIZE) return {};

    m_hosted.Fit();
    return 0;
}
}  // namespace Bench

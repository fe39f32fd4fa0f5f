#include "framework/foundation/MessageDecoupler.h"

#include "framework/foundation/Guard.h"
#include "platform/com/Module.h"

namespace
{
// Lives as long as the module: a class that a library leaves behind keeps its old address.
class CDecouplerWindowClass
{
public:
    explicit CDecouplerWindowClass(WNDPROC procedure)
    {
        WNDCLASSW windowClass{};
        windowClass.lpfnWndProc = procedure;
        windowClass.hInstance = m_module;
        windowClass.lpszClassName = L"CMessageDecoupler";
        m_atom = RegisterClassW(&windowClass);
    }
    CDecouplerWindowClass(const CDecouplerWindowClass&) = delete;
    CDecouplerWindowClass& operator=(const CDecouplerWindowClass&) = delete;
    ~CDecouplerWindowClass() { UnregisterClassW(MAKEINTATOM(m_atom), m_module); }

    HWND CreateHiddenWindow() const
    {
        return CreateWindowExW(0, MAKEINTATOM(m_atom), nullptr, 0, 0, 0, 0, 0, HWND_MESSAGE, nullptr,
                               m_module, nullptr);
    }

private:
    const HMODULE m_module = GetModule();
    ATOM m_atom = 0;
};
}  // namespace

CMessageDecoupler::~CMessageDecoupler()
{
    if (!m_window) return;

    SetWindowLongPtrW(m_window, GWLP_USERDATA, 0);
    DestroyWindow(m_window);
}

bool CMessageDecoupler::Create(IDecoupledMessages* sink)
{
    static const CDecouplerWindowClass windowClass(WindowProcedure);
    m_window = windowClass.CreateHiddenWindow();
    if (!m_window) return false;

    m_sink = sink;
    SetWindowLongPtrW(m_window, GWLP_USERDATA, reinterpret_cast<LONG_PTR>(this));
    return true;
}

bool CMessageDecoupler::PostCloseRequest()
{
    if (!m_window) return false;  // the message would go to the thread

    return PostMessageW(m_window, WM_DECOUPLER_CLOSE, 0, 0);
}

LRESULT CALLBACK CMessageDecoupler::WindowProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam)
{
    const auto decoupler = reinterpret_cast<CMessageDecoupler*>(GetWindowLongPtrW(window, GWLP_USERDATA));
    if (!decoupler) return DefWindowProcW(window, message, wParam, lParam);

    ++decoupler->m_depth;
    const LRESULT result =
        GuardResult("CMessageDecoupler::WindowProcedure", LRESULT(1),
                    [&] { return decoupler->ProcessWindowMessage(message, wParam, lParam); });
    if (message == WM_NCDESTROY) decoupler->m_window = nullptr;
    if (!--decoupler->m_depth && !decoupler->m_window) decoupler->OnFinalMessage();
    return result;
}

LRESULT CMessageDecoupler::ProcessWindowMessage(UINT message, WPARAM wParam, LPARAM lParam)
{
    switch (message)
    {
    case WM_DECOUPLER_CLOSE:
        SendMessageW(m_window, WM_CLOSE, 0, 0);
        return 1;
    case WM_DECOUPLED_MESSAGE:
        if (m_sink) m_sink->OnDecoupledMessage(message, wParam, lParam);
        return 1;
    default:
        return DefWindowProcW(m_window, message, wParam, lParam);
    }
}

void CMessageDecoupler::OnFinalMessage()
{
    Guard("CMessageDecoupler::OnFinalMessage",
          [&]
          {
              if (m_sink) m_sink->AsynchronousReleaseDTM();
          });
    delete this;
}

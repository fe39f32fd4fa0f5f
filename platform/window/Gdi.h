/*
 * Ties handles of GDI and of windows to C++ scopes, so that an early return or an exception still
 * gives them back. The owners built on unique_ptr destroy what they hold, while the device context
 * classes and CSelection undo a call made in their constructor. Scopes end in reverse order, so a
 * selection declared after its context and its object is undone before either goes.
 */
#pragma once

#include "platform/com/Com.h"

#include <commctrl.h>

#include <memory>
#include <type_traits>

// Owners of what is drawn with: CFont font(CreateFontIndirectW(&description)).
struct GraphicsDeleter
{
    // The type of the handle picks the overload, and with it the matching call. A null handle does
    // not get here, as unique_ptr skips it.
    void operator()(HFONT font) const { DeleteObject(font); }
    void operator()(HBRUSH brush) const { DeleteObject(brush); }
    void operator()(HBITMAP bitmap) const { DeleteObject(bitmap); }
    void operator()(HICON icon) const { DestroyIcon(icon); }
    void operator()(HMENU menu) const { DestroyMenu(menu); }
    void operator()(HIMAGELIST images) const { ImageList_Destroy(images); }
    void operator()(HDC context) const { DeleteDC(context); }
    void operator()(HWND window) const { DestroyWindow(window); }
};

// HFONT is a pointer to a structure, and unique_ptr adds the pointer again: the stored type is
// HFONT itself.
template <class Handle>
using CGraphicsOwner = std::unique_ptr<std::remove_pointer_t<Handle>, GraphicsDeleter>;

using CFont = CGraphicsOwner<HFONT>;
using CBrush = CGraphicsOwner<HBRUSH>;
using CBitmap = CGraphicsOwner<HBITMAP>;
using CIcon = CGraphicsOwner<HICON>;
using CMenu = CGraphicsOwner<HMENU>;
using CImageList = CGraphicsOwner<HIMAGELIST>;
using CMemoryDC = CGraphicsOwner<HDC>;      // from CreateCompatibleDC
using COwnedWindow = CGraphicsOwner<HWND>;  // one that may have to go before its parent

// A stock object belongs to the system, so it is returned as a bare handle and needs no owner.
inline HFONT GetDefaultFont()
{
    return static_cast<HFONT>(GetStockObject(DEFAULT_GUI_FONT));
}

inline CFont CreateBoldFont()  // the default font
{
    // Copies the whole description of the default font and changes the weight alone, so face and
    // height stay the same.
    LOGFONTW description = {};
    GetObjectW(GetDefaultFont(), sizeof(description), &description);
    description.lfWeight = FW_BOLD;
    return CFont(CreateFontIndirectW(&description));
}

// The client area of a window, or the screen for null.
class CClientDC
{
public:
    explicit CClientDC(HWND window) : m_window(window), m_context(GetDC(window)) {}
    CClientDC(const CClientDC&) = delete;
    CClientDC& operator=(const CClientDC&) = delete;
    // A context from GetDC goes back with ReleaseDC, and to the same window; DeleteDC is for those
    // that were created.
    ~CClientDC() { ReleaseDC(m_window, m_context); }

    operator HDC() const { return m_context; }

private:
    const HWND m_window;
    const HDC m_context;
};

// Inside WM_PAINT.
class CPaintDC
{
public:
    // BeginPaint also marks the area as painted. Without it Windows would send WM_PAINT again and
    // again.
    explicit CPaintDC(HWND window) : m_window(window) { BeginPaint(window, &m_paint); }
    CPaintDC(const CPaintDC&) = delete;
    CPaintDC& operator=(const CPaintDC&) = delete;
    ~CPaintDC() { EndPaint(m_window, &m_paint); }

    operator HDC() const { return m_paint.hdc; }

private:
    const HWND m_window;
    PAINTSTRUCT m_paint = {};
};

// Selects a font, brush or bitmap, and puts the former one back. Null selects nothing.
class CSelection
{
public:
    CSelection(HDC context, HGDIOBJ object)
        : m_context(context), m_former(object ? SelectObject(context, object) : nullptr)
    {
    }
    CSelection(const CSelection&) = delete;
    CSelection& operator=(const CSelection&) = delete;
    ~CSelection()
    {
        // Null also when SelectObject failed, and then there is nothing to put back.
        if (m_former) SelectObject(m_context, m_former);
    }

private:
    const HDC m_context;
    const HGDIOBJ m_former;
};

// What a container knows of the control without its window: an extent, which it may store, and a picture.

#include "platform/window/OleControl.h"
#include "platform/window/Gdi.h"

namespace
{
constexpr int HiMetricPerInch = 2540;
constexpr wchar_t StreamName[] = L"Contents";

void DrawPlaceholder(HDC context, const RECTL& bounds)
{
    const CSelection pen(context, GetStockObject(BLACK_PEN));
    const CSelection brush(context, GetStockObject(LTGRAY_BRUSH));
    Rectangle(context, bounds.left, bounds.top, bounds.right, bounds.bottom);
}

HMETAFILE RecordPlaceholder(SIZEL extent)
{
    const HDC recorder = CreateMetaFileW(nullptr);
    SetWindowOrgEx(recorder, 0, 0, nullptr);
    SetWindowExtEx(recorder, extent.cx, extent.cy, nullptr);
    DrawPlaceholder(recorder, {0, 0, extent.cx, extent.cy});
    return CloseMetaFile(recorder);
}
}  // namespace

SIZEL COleControl::MeasureDialog(int templateId)
{
    CDialog sample;  // its size depends on the machine's fonts
    sample.Create(templateId, HWND_MESSAGE);
    const SIZE pixels = GetClientSize(sample.GetHandle());
    const CClientDC screen(nullptr);
    return {MulDiv(pixels.cx, HiMetricPerInch, GetDeviceCaps(screen, LOGPIXELSX)),
            MulDiv(pixels.cy, HiMetricPerInch, GetDeviceCaps(screen, LOGPIXELSY))};
}

STDMETHODIMP COleControl::SetExtent(DWORD aspect, SIZEL* extent)
{
    if (!extent) return E_POINTER;
    return aspect == DVASPECT_CONTENT ? Answer(&m_extent, *extent) : DV_E_DVASPECT;
}

STDMETHODIMP COleControl::GetExtent(DWORD aspect, SIZEL* extent)
{
    return aspect == DVASPECT_CONTENT ? Answer(extent, m_extent) : DV_E_DVASPECT;
}

STDMETHODIMP COleControl::GetNaturalExtent(DWORD aspect, LONG, DVTARGETDEVICE*, HDC, DVEXTENTINFO*,
                                           SIZEL* extent)
{
    return aspect == DVASPECT_CONTENT ? Answer(extent, m_naturalExtent) : DV_E_DVASPECT;
}

STDMETHODIMP COleControl::Load(IStream* stream)
{
    if (!stream) return E_POINTER;

    SIZEL extent = {};
    ULONG size = 0;
    const HRESULT result = stream->Read(&extent, sizeof extent, &size);
    if (FAILED(result)) return result;
    return size == sizeof extent ? SetContentExtent(&extent) : STG_E_READFAULT;
}

STDMETHODIMP COleControl::Save(IStream* stream, BOOL)
{
    return stream ? stream->Write(&m_extent, sizeof m_extent, nullptr) : E_POINTER;
}

STDMETHODIMP COleControl::Load(IStorage* storage)
{
    if (!storage) return E_POINTER;

    IStreamPtr stream;
    const HRESULT result =
        storage->OpenStream(StreamName, nullptr, STGM_READ | STGM_SHARE_EXCLUSIVE, 0, &stream);
    return FAILED(result) ? result : Load(stream.GetInterfacePtr());
}

STDMETHODIMP COleControl::Save(IStorage* storage, BOOL)
{
    if (!storage) return E_POINTER;

    IStreamPtr stream;
    const HRESULT result =
        storage->CreateStream(StreamName, STGM_CREATE | STGM_READWRITE | STGM_SHARE_EXCLUSIVE, 0, 0, &stream);
    return FAILED(result) ? result : Save(stream.GetInterfacePtr(), TRUE);
}

STDMETHODIMP COleControl::Draw(DWORD aspect, LONG, void*, DVTARGETDEVICE*, HDC, HDC context,
                               const RECTL* bounds, const RECTL*, BOOL(STDMETHODCALLTYPE*)(ULONG_PTR),
                               ULONG_PTR)
{
    if (aspect != DVASPECT_CONTENT) return DV_E_DVASPECT;
    if (!bounds) return E_INVALIDARG;

    if (!m_inPlaceSite) DrawPlaceholder(context, *bounds);  // a window paints itself
    return S_OK;
}

STDMETHODIMP COleControl::SetAdvise(DWORD, DWORD, IAdviseSink* sink)
{
    m_viewSink = sink;
    return S_OK;
}

STDMETHODIMP COleControl::GetAdvise(DWORD* aspects, DWORD* flags, IAdviseSink** sink)
{
    if (aspects) *aspects = DVASPECT_CONTENT;
    if (flags) *flags = 0;
    if (sink) *sink = IAdviseSinkPtr(m_viewSink).Detach();
    return S_OK;
}

STDMETHODIMP COleControl::QueryHitPoint(DWORD, const RECT* bounds, POINT point, LONG, DWORD* hit)
{
    if (!bounds) return E_POINTER;
    return Answer<DWORD>(hit, PtInRect(bounds, point) ? HITRESULT_HIT : HITRESULT_OUTSIDE);
}

STDMETHODIMP COleControl::QueryHitRect(DWORD, const RECT* bounds, const RECT* other, LONG, DWORD* hit)
{
    if (!bounds || !other) return E_POINTER;
    RECT common = {};
    return Answer<DWORD>(hit, IntersectRect(&common, bounds, other) ? HITRESULT_HIT : HITRESULT_OUTSIDE);
}

STDMETHODIMP COleControl::QueryGetData(FORMATETC* format)
{
    if (!format) return E_POINTER;
    return format->cfFormat == CF_METAFILEPICT && (format->tymed & TYMED_MFPICT) ? S_OK : DV_E_FORMATETC;
}

STDMETHODIMP COleControl::GetData(FORMATETC* format, STGMEDIUM* medium)
{
    if (!medium) return E_POINTER;
    *medium = {};
    if (const HRESULT result = QueryGetData(format); FAILED(result)) return result;

    const HGLOBAL memory = GlobalAlloc(GMEM_MOVEABLE, sizeof(METAFILEPICT));
    if (!memory) return E_OUTOFMEMORY;
    *static_cast<METAFILEPICT*>(GlobalLock(memory)) = {MM_ANISOTROPIC, m_extent.cx, m_extent.cy,
                                                       RecordPlaceholder(m_extent)};
    GlobalUnlock(memory);
    medium->tymed = TYMED_MFPICT;
    medium->hMetaFilePict = memory;
    return S_OK;
}

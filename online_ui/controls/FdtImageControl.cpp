/*
 * Shows a bitmap loaded from a file or from a module resource and fires an action event on a
 * click. The setters fill m_source, LoadBitmap turns it into a bitmap, and Show hands that to the
 * window and copies m_source to m_shownSource. Control data goes through the same setters, and
 * comparing the two sources decides whether anything is loaded again.
 */
#include "online_ui/controls/FdtImageControl.h"

#include "framework/foundation/Conversions.h"
#include "framework/foundation/Path.h"
#include "online_ui/common/StringFunctions.h"
#include "platform/com/Module.h"

void CFdtImageControl::SetImagePath(const _bstr_t& path)
{
    // A path such as "pics\a.bmp" gets the module's directory in front, "C:\a.bmp" stays as it is.
    // An empty one must stay empty, for LoadBitmap then takes the resource.
    const bool isRelative = path.length() && !CStringUtilities::Contains(path, L":");
    m_source.path =
        ToView(isRelative ? JoinWithSeparator(GetModuleDirectory(GetModule()), path, L"\\") : path);
}

void CFdtImageControl::SetResourceId(long id)
{
    m_source.resourceId = static_cast<WORD>(id);
    m_source.path.clear();
}

void CFdtImageControl::SetImageSize(int width, int height)
{
    // A single 0 drops both sides: 40 by 0 is stored as 0 by 0.
    const bool isNatural = width == 0 || height == 0;
    m_source.width = isNatural ? 0 : width;
    m_source.height = isNatural ? 0 : height;
}

void CFdtImageControl::CreateWindows()
{
    const CBitmap bitmap = LoadBitmap();
    if (!bitmap) return;

    AddWindow(m_picture, {.className = WC_STATICW, .style = WS_VISIBLE | SS_NOTIFY | SS_BITMAP});
    Show(bitmap.get());
}

void CFdtImageControl::ApplyControlData(IXMLDOMNode* data)
{
    ReadEnabledAttribute(data);
    SetImageSize(CConversions::to_int(ReadAttribute(data, L"width", L"0"), 10),
                 CConversions::to_int(ReadAttribute(data, L"height", L"0"), 10));

    if (const std::optional<_bstr_t> path = ReadAttribute(data, L"imagePath"))
        SetImagePath(*path);
    else if (const std::optional<_bstr_t> id = ReadAttribute(data, L"resourceId"))
        SetResourceId(CConversions::to_int(*id, 10));
    else
        return;

    // The size is part of the comparison, so a new width alone also loads the bitmap again.
    if (m_source == m_shownSource) return;

    const SIZE former = GetSize();
    // After a failed load m_shownSource keeps its former value, so the next data with this source
    // tries again.
    if (const CBitmap bitmap = LoadBitmap()) Show(bitmap.get());
    if (const SIZE size = GetSize(); size.cx != former.cx || size.cy != former.cy) m_view.RecalcLayout();
}

CBitmap CFdtImageControl::LoadBitmap() const
{
    const SIZE size = {m_source.width, m_source.height};
    return m_source.path.empty() ? LoadBitmapResource(m_source.resourceId, size)
                                 : LoadBitmapFile(m_source.path.c_str(), size);
}

void CFdtImageControl::Show(HBITMAP bitmap)
{
    m_picture.Show(bitmap, GetBitmapSize(bitmap).cy);
    m_shownSource = m_source;
}

MessageResult CFdtImageControl::CPicture::OnMessage(const WindowMessage& message)
{
    if (message.id != WM_LBUTTONUP || m_control.m_actionId == NoActionId) return {};

    CActionEventImpl event(m_control.m_actionId);
    m_control.Fire(event);
    return 0;
}

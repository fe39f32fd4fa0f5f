#pragma once

#include "online_ui/common/Bitmaps.h"
#include "online_ui/controls/FdtControlBase.h"

#include <string>

// A bitmap from a file or from this library. With an action id it is a button.
class CFdtImageControl : public CFdtControlBase
{
public:
    explicit CFdtImageControl(const ControlContext& context) : CFdtControlBase(context) {}

    // Before Create, which makes no window when the picture does not load. Of path and resource the later
    // counts. A path without a drive begins in this library's folder; an empty one means the resource.
    void SetImagePath(const _bstr_t& path);
    void SetResourceId(long id);
    void SetImageSize(int width, int height);  // with a 0 in it the picture's own
    void SetActionId(long id) { m_actionId = id; }

    bool HasBitmap() const { return m_picture.GetHandle(); }

    _bstr_t GetTypeName() const override { return L"FdtImageControl"; }
    void UpdateEditState() override { EnableControlWindow(m_picture.GetHandle(), IsWritable()); }

protected:
    void CreateWindows() override;
    void ApplyControlData(IXMLDOMNode* data) override;

private:
    class CPicture final : public CPictureWindow
    {
    public:
        explicit CPicture(CFdtImageControl& control) : m_control(control) {}

    private:
        MessageResult OnMessage(const WindowMessage& message) override;

        CFdtImageControl& m_control;
    };

    struct Source
    {
        bool operator==(const Source&) const = default;

        std::wstring path;
        WORD resourceId = 0;
        int width = 0;
        int height = 0;
    };

    CBitmap LoadBitmap() const;
    void Show(HBITMAP bitmap);

    CPicture m_picture{*this};
    Source m_source;
    Source m_shownSource;
    long m_actionId = NoActionId;
};

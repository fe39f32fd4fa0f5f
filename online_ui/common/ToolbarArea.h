#pragma once

#include "platform/com/Com.h"

enum class ToolbarButtonKind
{
    TogglePressed,
    ToggleReleased,
    Push,
    PushDisabled,
};

// The row of small buttons. A click fires a CActionEvent with the button's id.
class IToolbarArea
{
public:
    virtual ~IToolbarArea() = default;

    // The toolbar keeps a copy of the picture; without a picture there is no button. In a bitmap, black is
    // transparent.
    virtual void AddButtonFromIcon(long id, HICON icon, ToolbarButtonKind kind, const _bstr_t& toolTip) = 0;
    virtual void AddButtonFromResource(long id, WORD bitmapId, ToolbarButtonKind kind,
                                       const _bstr_t& toolTip) = 0;
    virtual void AddButtonFromFile(long id, const _bstr_t& bitmapPath, ToolbarButtonKind kind,
                                   const _bstr_t& toolTip) = 0;
    virtual void AddSeparator() = 0;

    // An id without a button is ignored.
    virtual void RemoveButton(long id) = 0;
    virtual void EnableButton(long id, bool enable) = 0;
};

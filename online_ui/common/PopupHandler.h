#pragma once

#include "platform/window/Gdi.h"

class INavigationArea;
class ITextResource;

// A context menu, and what its commands do.
class CPopupHandler
{
public:
    virtual ~CPopupHandler() = default;

    virtual void OnCommand(int commandId) = 0;

    // Returns when the menu has closed. The owner gets the choice as WM_COMMAND.
    void TrackPopup(HWND owner, POINT onScreen) const;

protected:
    void AddCommand(int commandId, const _bstr_t& text);

private:
    const CMenu m_menu{CreatePopupMenu()};
};

// Collapses or expands the whole navigation tree.
class CDefaultPopupHandler : public CPopupHandler
{
public:
    static constexpr int CollapseCommand = 100;
    static constexpr int ExpandCommand = 101;

    CDefaultPopupHandler(INavigationArea& area, const ITextResource& texts);

    void OnCommand(int commandId) override;

private:
    INavigationArea& m_area;
};

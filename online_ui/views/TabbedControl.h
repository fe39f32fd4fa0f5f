#pragma once

#include "online_ui/common/ApplicationView.h"
#include "platform/window/Gdi.h"
#include "platform/window/Window.h"

#include <vector>

class ITabChangedHandler
{
public:
    virtual ~ITabChangedHandler() = default;

    virtual void OnTabChanged(IApplicationView* page, IApplicationView* previous) = 0;  // either may be null
};

// A row of tabs, and beside it the page of the selected one. The pages' windows are its siblings.
class CTabbedControl : public CWindow
{
public:
    using Pages = std::vector<std::unique_ptr<IApplicationView>>;

    explicit CTabbedControl(ITabChangedHandler& handler) : m_handler(handler) {}
    ~CTabbedControl() override { Destroy(); }

    void Create(HWND parent, DWORD side = 0);  // the top; TCS_BOTTOM; TCS_VERTICAL, also with TCS_RIGHT
    void AddPage(const _bstr_t& label, std::unique_ptr<IApplicationView> page);  // the first one is shown

    const Pages& GetPages() const { return m_pages; }
    IApplicationView* GetCurrentPage() const { return m_current; }  // null without pages

private:
    MessageResult OnMessage(const WindowMessage& message) override;
    MessageResult OnReflected(const WindowMessage& message) override;

    void SelectPage(size_t index);  // moves the focus along, which may close the view
    void PlaceCurrentPage();

    ITabChangedHandler& m_handler;
    Pages m_pages;
    IApplicationView* m_current = nullptr;
    CFont m_font;
};

#pragma once

#include <algorithm>
#include <functional>
#include <list>
#include <map>
#include <string>
#include <utility>
#include <vector>

#include "online_ui/common/ActionArea.h"
#include "online_ui/common/IdentificationArea.h"
#include "online_ui/common/NavigationArea.h"
#include "online_ui/common/StatusArea.h"
#include "online_ui/common/ToolbarArea.h"
#include "platform/window/Window.h"
#include "tests/support/Text.h"

// Areas and a page that only keep what the user would see.

struct FakeButton
{
    std::string text;
    std::string toolTip = {};
    bool isEnabled = true;
    ToolbarButtonKind kind = ToolbarButtonKind::Push;
};

struct CFakeActionArea : IActionArea
{
    std::map<long, FakeButton> buttons;
    bool showsHelp = false;

    bool AddButton(long id, const _bstr_t& text, ButtonGroup, SIZE) override
    {
        // A second button with the same id is refused: try_emplace keeps the first one with its
        // text and returns false.
        return buttons.try_emplace(id, FakeButton{Text(text)}).second;
    }
    // The number of erased entries, 0 or 1, becomes the result, so removing an unknown id gives
    // false.
    bool RemoveButton(long id) override { return buttons.erase(id); }
    void RemoveAllButtons() override { buttons.clear(); }
    void EnableButton(long id, bool enable) override
    {
        // Without this check, operator[] would create a button that nobody has added.
        if (buttons.contains(id)) buttons[id].isEnabled = enable;
    }
    void EnableAllButtons(bool enable) override
    {
        for (auto& [id, button] : buttons) button.isEnabled = enable;
    }
    bool SetButtonText(const _bstr_t& text, long id) override
    {
        // An unknown id throws std::out_of_range here and in SetButtonToolTip, while EnableButton
        // ignores it.
        buttons.at(id).text = Text(text);
        return true;
    }
    void SetButtonToolTip(const _bstr_t& text, long id) override { buttons.at(id).toolTip = Text(text); }
    void ShowHelpButton(bool show) override { showsHelp = show; }
    bool SetLogoImage(const _bstr_t&) override { return false; }
    void SetLogoText(const _bstr_t&, const LOGFONTW&, COLORREF) override {}
};

struct CFakeToolbar : IToolbarArea
{
    std::map<long, FakeButton> buttons;
    // Ids in the order of adding. An id added twice is listed twice, though the map holds it once.
    std::vector<long> order;

    void AddButtonFromIcon(long id, HICON icon, ToolbarButtonKind kind, const _bstr_t& toolTip) override
    {
        // A button whose icon is null is not added, so a failure to load the icon shows up as a
        // missing button.
        if (!icon) return;
        // Replaces a button with the same id completely, which also enables it again.
        buttons[id] = {.text = {}, .toolTip = Text(toolTip), .kind = kind};
        order.push_back(id);
    }
    // Buttons from a resource or a file are not kept; a test sees only those added from an icon.
    void AddButtonFromResource(long, WORD, ToolbarButtonKind, const _bstr_t&) override {}
    void AddButtonFromFile(long, const _bstr_t&, ToolbarButtonKind, const _bstr_t&) override {}
    void AddSeparator() override {}
    void RemoveButton(long id) override
    {
        buttons.erase(id);
        std::erase(order, id);
    }
    void EnableButton(long id, bool enable) override
    {
        if (buttons.contains(id)) buttons[id].isEnabled = enable;
    }
};

struct CFakeStatusArea : IStatusArea
{
    std::string text;
    ModificationState modification = ModificationState::None;
    bool showsProgress = false;
    int progress = 0;
    int progressEnd = 0;

    void SetText(const _bstr_t& message) override { text = Text(message); }
    void SetModificationState(ModificationState state) override { modification = state; }
    void ShowProgress(bool show) override { showsProgress = show; }
    void SetProgressRange(WORD, WORD maximum) override { progressEnd = maximum; }
    // Returns the former position, as a progress bar of Windows does: at 57, setting 60 returns
    // 57.
    int SetProgressPos(int position) override { return std::exchange(progress, position); }
    // Returns the position before the step: at 57, an increment of 3 leaves 60 and returns 57.
    int OffsetProgressPos(int increment) override { return SetProgressPos(progress + increment); }
    int SetProgressStep(int) override { return 1; }
    void SetConnectionState(ConnectionDisplayState) override {}
    void SetCommunicating(bool) override {}
    void SetDataSource(DataSourceState) override {}
    void SetDirectMode(bool) override {}
    void SetDeviceStatus(DeviceDiagnosticStatus) override {}
    void SetDeviceStatusClickable(bool) override {}
    void SetUserLevel(UIUserLevel) override {}
};

struct CFakeIdentificationArea : IIdentificationArea
{
    // Not owned; the controller enters its own window in its constructor.
    HWND window = nullptr;
    std::unique_ptr<IApplicationView> view;
    std::string logo;
    std::string homePage;

    HWND GetHwnd() const override { return window; }
    void SetView(std::unique_ptr<IApplicationView> header) override
    {
        // Ownership moves first, which destroys a former header, and then the new one is activated
        // in its place.
        view = std::move(header);
        view->Activate();
    }
    void SetLogoFile(const _bstr_t& path) override { logo = Text(path); }
    void SetHomePage(const _bstr_t& address) override { homePage = Text(address); }
    void ShowView(bool) override {}
    void SetLogoResource(WORD) override {}
    void SetLogoBitmap(HBITMAP) override {}
    void SetPictureFile(const _bstr_t&) override {}
    void SetPictureResource(WORD) override {}
    void SetPictureBitmap(HBITMAP) override {}
};

// A flat list of entries.
struct CFakeTree : INavigationArea
{
    // Has to be set before the first SelectView that changes the selection, since calling an empty
    // std::function throws.
    std::function<bool(long viewId)> onSelect;  // false: the change is refused
    // A list, because its entries keep their addresses when others are added: the item handles and
    // the selection point to them.
    std::list<NavigationEntry> entries;
    const NavigationEntry* selected = nullptr;
    ControlState overallState = StateNormal;
    bool isEnabled = true;
    std::string viewStates;

    NavigationEntry& AddEntry(long viewId, const _bstr_t&, HTREEITEM, HTREEITEM) override
    {
        NavigationEntry& entry = entries.emplace_back(viewId);
        // The address of the entry serves as its handle, which makes it unique and never null.
        entry.item = reinterpret_cast<HTREEITEM>(&entry);
        return entry;
    }
    void RemoveAll() override
    {
        // The selection points into the list and would dangle after the clear.
        selected = nullptr;
        entries.clear();
    }
    const NavigationEntry* GetEntry(HTREEITEM item) const override
    {
        return Find(item, &NavigationEntry::item);
    }
    const NavigationEntry* GetRootEntry() const override
    {
        return entries.empty() ? nullptr : &entries.front();
    }
    const NavigationEntry* GetSelectedEntry() const override { return selected; }
    const NavigationEntry* FindEntryByTag(const _bstr_t& tag) const override
    {
        // Compares the text of the tags; with equal tags the first entry wins.
        return Find(tag, &NavigationEntry::tag);
    }
    HTREEITEM GetItemOfView(long viewId) const override
    {
        const NavigationEntry* const entry = Find(viewId, &NavigationEntry::viewId);
        return entry ? entry->item : nullptr;
    }
    bool SelectView(long viewId) override
    {
        // False means that no entry has this view. A change that onSelect refuses still returns
        // true, so the outcome has to be read from the selection.
        if (!GetItemOfView(viewId)) return false;
        // Selecting the current entry again does not call onSelect. The entry is looked up anew
        // afterwards, because showing a view can rebuild the tree and free the entry found before;
        // if it is gone, the selection becomes null.
        if (selected != GetEntry(GetItemOfView(viewId)) && onSelect(viewId))
            selected = GetEntry(GetItemOfView(viewId));
        return true;
    }
    void Enable(bool enable) override { isEnabled = enable; }
    void UpdateViewStates(const _bstr_t& states) override { viewStates = Text(states); }
    ControlState GetOverallState() const override { return overallState; }

    bool RemoveItem(HTREEITEM) override { return false; }
    void RemoveChildren(HTREEITEM) override {}
    void TakeFocus() override {}
    void ExpandAll() override {}
    void CollapseAll() override {}
    void SetPopupHandler(std::unique_ptr<CPopupHandler>) override {}
    void SetIconMode(NavigationIconMode) override {}
    void RefreshViewState(long) override {}
    void SetStateIcon(ControlState, int) override {}
    void ResetStateIcons() override {}

private:
    // Returns the first entry whose member equals the value, or null. Value is deduced from both
    // arguments, so the value must have exactly the type of the member.
    template <class Value>
    const NavigationEntry* Find(const Value& value, Value NavigationEntry::*member) const
    {
        for (const NavigationEntry& entry : entries)
            if (entry.*member == value) return &entry;
        return nullptr;
    }
};

struct CFakeView : IApplicationView
{
    // A real child window, so that calls such as SetWindowContextHelpId work on the page.
    CFakeView(long viewId, HWND parent) : id(viewId) { window.Create(parent, {.className = WC_STATIC}); }

    const long id;
    CWindow window;
    // Set by the tests. No event follows, so the model learns of a change when it next asks the
    // view.
    bool isModified = false;
    bool isInvalid = false;
    // The tags listed here are those that the page reads; the default names none.
    _bstr_t list = L"<ListOfControls/>";
    std::vector<std::string> data;  // all that it has been given
    int editStateUpdates = 0;
    POINT offset = {};

    long GetViewId() const override { return id; }
    HWND GetHwnd() const override { return window.GetHandle(); }
    _bstr_t GetListOfControls() const override { return list; }
    void UpdateControls(const _bstr_t& viewData) override { data.push_back(Text(viewData)); }
    void UpdateEditState() override { ++editStateUpdates; }
    ControlState GetViewState() const override
    {
        // Invalid outranks modified: with both flags set the result is StateInvalid.
        return isInvalid ? StateInvalid : isModified ? StateModified : StateNormal;
    }
    ViewStateInfo GetViewStateInfo() const override { return {GetViewState(), id, {}}; }
    bool HasInvalidWritableControl() const override { return isInvalid; }
    // Independent of isInvalid. With both flags set the view acts like a page with one valid
    // change and one invalid input.
    bool HasModifiedValidControl() const override { return isModified; }
    bool GetScrollOffset(POINT& result) const override
    {
        // Gives back what SetScrollOffset stored, so a test can see whether a position was
        // restored.
        result = offset;
        return true;
    }
    void SetScrollOffset(POINT place) override { offset = place; }

    void UpdateUI(UINotificationId, const _bstr_t&) override {}
    void SetUIController(IUIController*) override {}
    // Activation is not tracked: this stays false even after Activate().
    bool IsActivated() const override { return false; }
    void Activate() override {}
    void Deactivate() override {}
    void UpdateViewState() override {}
    void SetToolTip(HWND, const _bstr_t&) override {}
    void RemoveToolTip(HWND) override {}
    void RecalcLayout() override {}
    void DetachHostedControls() override {}
};

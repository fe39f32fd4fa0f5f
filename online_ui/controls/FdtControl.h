#pragma once

#include "online_ui/common/ApplicationView.h"

#include <vector>

// What a layout manager measures and places. Positions are pixels in the client area of the view.
class ILayoutItem
{
public:
    virtual ~ILayoutItem() = default;

    virtual SIZE GetSize() const = 0;
    virtual POINT GetPosition() const = 0;
    virtual void MoveTo(int x, int y) = 0;
    virtual void OnMoved() {}
    virtual void SetLayoutWidth(int) {}  // of the column in which it stands

    long GetGroupType() const { return m_groupType; }
    void SetGroupType(long type) { m_groupType = type; }
    bool IsNewRow() const { return m_isNewRow; }
    void SetNewRow(bool isNewRow) { m_isNewRow = isNewRow; }
    long GetColumn() const { return m_column; }
    void SetColumn(long column) { m_column = column; }

private:
    long m_groupType = 0;
    bool m_isNewRow = true;
    long m_column = 0;
};

// One value or one decoration of a page, as the page sees it. The defaults are those of a decoration.
class IFdtControl : public ILayoutItem
{
public:
    virtual void Create() = 0;   // its windows, as children of the view's
    virtual void Destroy() = 0;  // deleting the control does it too

    virtual _bstr_t GetTypeName() const = 0;  // its element in the layout description
    virtual long GetControlId() const = 0;
    virtual _bstr_t GetTag() const { return {}; }  // names the value in control data and events
    virtual void SetLabel(const _bstr_t&) {}
    virtual void SetGroupId(long /*viewId*/) {}

    // The value stands in the data set, and a change of it is written at once.
    virtual bool GetShowInstanceDatasetIcon() const { return false; }
    virtual void SetShowInstanceDatasetIcon(bool) {}

    // Throws at an attribute that does not convert; what came before it stays applied.
    virtual void UpdateFromControlData(IXMLDOMNode*) {}
    virtual void UpdateEditState() {}  // makes the windows say whether it is writable

    // Control data leave the user's input standing; then its refusal stands too.
    virtual bool KeepsUserInput() const { return false; }

    // A new control in its place would not know what the user has begun.
    virtual bool IsInUse() const { return KeepsUserInput(); }

    virtual std::vector<HWND> GetWindows() const { return {}; }  // each followed by its parts

    virtual ControlState GetState() const { return StateNormal; }
    virtual bool IsModified() const { return false; }
    virtual bool IsWritable() const { return false; }

    // Names the open edit that it shows, as the DTM's description did; empty: none.
    virtual _bstr_t GetOpenEdit() const { return {}; }

    // Its value is invalid and the user's to mend, also while it is locked for a read. One that the device
    // has so is not, until he edits it.
    virtual bool BlocksApply() const { return false; }

    // For a control that shows a dialog of somebody else's.
    virtual bool IsHostedDialog() const { return false; }
    virtual void ShowHosted() {}
    virtual void AttachHost(IApplicationView&) {}
    virtual void DetachHost(HWND /*newParent*/) {}
    virtual void OnViewActivated() {}
    virtual void OnViewDeactivated() {}
};

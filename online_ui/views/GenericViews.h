/*
 * Binds three dialog templates to page classes that add nothing but the template's id. The tabbed
 * view takes its behaviour from the tabbed base class, the other two take theirs from
 * CApplicationViewBase.
 */
#pragma once

#include "online_ui/common/Resources.h"
#include "online_ui/views/ApplicationViewBase.h"
#include "online_ui/views/TabbedApplicationViewBase.h"

// The empty pages that a layout description fills.

class CGenericApplicationView : public CApplicationViewBase
{
public:
    CGenericApplicationView() : CApplicationViewBase(IDD_GENERIC_VIEW) {}
};

class CGenericTabbedApplicationView : public CTabbedApplicationViewBase
{
public:
    CGenericTabbedApplicationView() : CTabbedApplicationViewBase(IDD_TABBED_VIEW) {}
};

class CGenericTabbedPage : public CApplicationViewBase
{
public:
    CGenericTabbedPage() : CApplicationViewBase(IDD_TABBED_PAGE) {}
};

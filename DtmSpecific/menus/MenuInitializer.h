#pragma once

#include "DeviceModel/ui/MenuInitializerBase.h"

// A menu has the name of the user interface that asks for it.
constexpr wchar_t DeviceMenuName[] = L"Qerit_FF_ZODOvovid.UICtrl";
constexpr wchar_t PrintMenuName[] = L"{E6213558-D9E0-4d61-BCB7-2F81576AD2FD}";

// Defines the device's own tree of pages, the page that is printed, and an empty one for who gives no name.
class CMenuInitializer : public CMenuInitializerBase
{
public:
    using CMenuInitializerBase::CMenuInitializerBase;
    void Initialize() override;  // a failure is logged; the menus that were complete before it stay
};

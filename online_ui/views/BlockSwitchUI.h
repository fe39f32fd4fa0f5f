#pragma once

#include "online_ui/common/Resources.h"
#include "online_ui/views/ApplicationViewBase.h"

// The empty page that belongs to the switch between device level and block level.
class CBlockSwitchUI : public CApplicationViewBase
{
public:
    CBlockSwitchUI() : CApplicationViewBase(IDD_BLOCK_SWITCH) {}
};

#pragma once

#include "online_ui/edit/EditModel.h"
#include "online_ui/host/FdtActiveX.h"

// The COM class UICtrl: the online user interface.
class CUICtrl : public CFdtActiveX
{
public:
    CUICtrl() { SetEditModel(&m_model); }

private:
    CEditModel m_model;
};

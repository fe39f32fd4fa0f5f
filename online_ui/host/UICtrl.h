#pragma once

#include "framework/foundation/Logger.h"
#include "framework/foundation/ProcessObjects.h"
#include "online_ui/edit/EditModel.h"
#include "online_ui/host/FdtActiveX.h"

// The COM class UICtrl: the online user interface.
class CUICtrl : public CFdtActiveX
{
public:
    CUICtrl()
    {
        GetLogger().Configure(L"<Configuration/>");  // to the debugger's output
        SetEditModel(&m_model);
    }

private:
    CEditModel m_model;
};

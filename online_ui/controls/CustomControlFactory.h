#pragma once

#include "online_ui/controls/FdtControlFactory.h"

// The controls that this DTM's pages need beyond the standard ones.
class CCustomControlFactory : public ICustomFdtControlFactory
{
public:
    std::unique_ptr<IFdtControl> CreateControl(IXMLDOMNode* element, IApplicationView& view,
                                               IUIController& controller) override;
};

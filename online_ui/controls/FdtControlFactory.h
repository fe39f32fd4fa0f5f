#pragma once

#include "online_ui/common/UIController.h"
#include "online_ui/controls/FdtControl.h"

// Makes the controls that CFdtControlFactory does not know.
class ICustomFdtControlFactory
{
public:
    virtual ~ICustomFdtControlFactory() = default;

    virtual std::unique_ptr<IFdtControl> CreateControl(IXMLDOMNode* element, IApplicationView& view,
                                                       IUIController& controller) = 0;
};

class CFdtControlFactory
{
public:
    // The control that an element of a layout description names, with its windows on the view; the caller
    // adds it to that. Null when nobody knows the name, and for a picture that cannot be loaded. Throws at an
    // attribute that does not convert.
    static std::unique_ptr<IFdtControl> CreateControl(IXMLDOMNode* element, IApplicationView& view,
                                                      IUIController& controller,
                                                      ICustomFdtControlFactory* customFactory);
};

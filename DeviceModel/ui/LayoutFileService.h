#pragma once

#include "DeviceModel/ui/LayoutBuilder.h"
#include "DeviceModel/ui/UIServiceBase.h"

// The UI service whose layouts stand in a file. A file that cannot be loaded is reported to the frame
// application, and all documents are empty then.
class CUIService : public CUIServiceBase
{
public:
    CUIService(const UIEnvironment& environment, const _bstr_t& layoutFile);

    _bstr_t GetLayoutDescription(const IUserInformation& user, const _bstr_t& progId,
                                 DataSetId dataSet) override;
    _bstr_t GetDefaultLayoutDescription(const IUserInformation&, const _bstr_t&, DataSetId, long) override
    {
        return EmptyLayout;  // the views have come with the navigation tree
    }

private:
    void GiveUp(const _bstr_t& reason);

    std::unique_ptr<ILayoutBuilder> m_layoutBuilder = std::make_unique<CLayoutBuilder>();
};

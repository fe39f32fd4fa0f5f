#pragma once

#include <memory>

#include "platform/com/Com.h"

class CMenuBuilder;
class IUIService;
class IUserInformation;

// The layouts of the block-level user interface: for each block a page with its parameters, on the online
// data set. Only a planning engineer may change them there.
class CBlockLevelMenuBuilder
{
public:
    explicit CBlockLevelMenuBuilder(const IUIService& deviceService);  // works with what that one works with
    virtual ~CBlockLevelMenuBuilder();

    // The navigation tree. The menu is built anew each time, for its labels carry the tags of the blocks.
    _bstr_t BuildBlockLevelMenus(const IUserInformation& user);
    _bstr_t GetLayoutDescription(const IUserInformation& user, long itemId);  // one page of the last menu

private:
    void BuildMenu();

    const IUIService& m_deviceService;
    std::unique_ptr<CMenuBuilder> m_menu;
};

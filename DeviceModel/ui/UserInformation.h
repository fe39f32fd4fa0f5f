#pragma once

#include "platform/com/Com.h"

// The roles that may see a menu item, or that a user has. One role in common is enough.
using UserRoleMask = DWORD;
constexpr UserRoleMask RoleObserver = 0x01;
constexpr UserRoleMask RoleOperator = 0x02;
constexpr UserRoleMask RoleMaintenance = 0x04;
constexpr UserRoleMask RolePlanningEngineer = 0x08;
constexpr UserRoleMask RoleOEMService = 0x10;
constexpr UserRoleMask RoleAdministrator = 0x20;
constexpr UserRoleMask AllRoles = 0x3F;

// What the frame application has said of its user.
class IUserInformation
{
public:
    virtual ~IUserInformation() = default;
    virtual long GetUserLevel() const = 0;  // a UserLevel

    // These throw while nothing has been said.
    virtual bool IsAdministrator() const = 0;
    virtual bool IsOEMService() const = 0;
};

UserRoleMask GetUserRoles(const IUserInformation& user);

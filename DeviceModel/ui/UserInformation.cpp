/*
 * Folds a user's level and two special rights into one mask of roles.
 */
#include "DeviceModel/ui/UserInformation.h"

#include <iterator>

UserRoleMask GetUserRoles(const IUserInformation& user)
{
    // The level is the index: 2 gives RoleMaintenance, while -1 or 4 gives no role.
    constexpr UserRoleMask RolesByLevel[] = {RoleObserver, RoleOperator, RoleMaintenance,
                                             RolePlanningEngineer};
    const long level = user.GetUserLevel();
    UserRoleMask roles = level >= 0 && level < std::ssize(RolesByLevel) ? RolesByLevel[level] : 0;
    try
    {
        // A throw here skips the second question too, but the role of the level stays.
        if (user.IsAdministrator()) roles |= RoleAdministrator;
        if (user.IsOEMService()) roles |= RoleOEMService;
    }
    catch (...)  // a right that the frame application has not given is none
    {
    }
    return roles;
}

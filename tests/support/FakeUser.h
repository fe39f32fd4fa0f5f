#pragma once

#include "DeviceModel/ui/UserInformation.h"

// The user of the frame application; a planning engineer unless another level is given.
class CFakeUser : public IUserInformation
{
public:
    explicit CFakeUser(long level = 3) : m_level(level) {}

    long GetUserLevel() const override { return m_level; }
    bool IsAdministrator() const override { return isAdministrator; }
    bool IsOEMService() const override { return isOEMService; }

    bool isAdministrator = false;
    bool isOEMService = false;

private:
    const long m_level;
};

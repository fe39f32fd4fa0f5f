#pragma once

#include "DeviceModel/ui/UserInformation.h"
#include "framework/dtm/UserInfo.h"

// The frame application's user as the UI service asks for him. A copy: it stays the same for one document.
class CFrameUser : public IUserInformation
{
public:
    explicit CFrameUser(const CUserInfo& info) : m_info(info) {}

    long GetUserLevel() const override { return m_info.GetUserLevel(); }
    bool IsAdministrator() const override { return m_info.IsAdministrator(); }
    bool IsOEMService() const override { return m_info.IsOEMService(); }

private:
    const CUserInfo m_info;
};

#pragma once

#include "framework/foundation/FdtEnumerations.h"
#include "framework/foundation/Location.h"

// Who works with the DTM, as the frame application has said it in IDtm::Config.
class CUserInfo
{
public:
    void LoadFromXML(const _bstr_t& text);  // after a failure the former user stays

    UserLevel GetUserLevel() const;  // an observer until a user is known
    bool IsAdministrator() const;    // ErrorNotInitialized until then
    bool IsOEMService() const;       // the same

private:
    void CheckLoaded(const CLocation& here) const;

    UserLevel m_level = LevelObserver;
    bool m_isAdministrator = false;
    bool m_isOEMService = false;
    bool m_isLoaded = false;
};

#include "framework/dtm/UserInfo.h"

#include "framework/foundation/Guard.h"
#include "framework/foundation/ProcessObjects.h"
#include "framework/foundation/StringUtilities.h"
#include "framework/foundation/XMLLoader.h"
#include "framework/foundation/XMLUtilities.h"

void CUserInfo::LoadFromXML(const _bstr_t& text)
{
    const auto load = [&]
    {
        const IXMLDOMDocument2Ptr document = LoadFdtXml(text, true);
        GetXMLLoader().CheckNamespace(document, L"x-schema:FDTUserInformationSchema.xml");
        const _bstr_t level = CXMLUtilities::GetNodeValue(document, L"//@userLevel", false);
        const _bstr_t administrator = CXMLUtilities::GetNodeValue(document, L"//@administrator", false);
        const _bstr_t oemService = CXMLUtilities::GetNodeValue(document, L"//@oemService", false);

        m_level = static_cast<UserLevel>(StringToUserLevel(level));
        m_isAdministrator = ToView(administrator) == L"1";
        m_isOEMService = ToView(oemService) == L"1";
        m_isLoaded = true;
    };
    Convert("CUserInfo::LoadFromXML", load);
}

UserLevel CUserInfo::GetUserLevel() const
{
    return m_level;
}

bool CUserInfo::IsAdministrator() const
{
    CheckLoaded("CUserInfo::IsAdministrator");
    return m_isAdministrator;
}

bool CUserInfo::IsOEMService() const
{
    CheckLoaded("CUserInfo::IsOEMService");
    return m_isOEMService;
}

void CUserInfo::CheckLoaded(const CLocation& here) const
{
    if (!m_isLoaded) throw CBaseException(here, ErrorNotInitialized);
}

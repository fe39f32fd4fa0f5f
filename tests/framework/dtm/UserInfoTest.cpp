/*
 * Checks how a user's level and rights are read from an FDT user information document, what holds
 * before the first one is loaded, and that a refused document leaves the earlier user in place.
 */
#include <gtest/gtest.h>

#include "framework/dtm/UserInfo.h"
#include "tests/support/Failure.h"
#include "tests/support/ScopedSchema.h"

namespace
{
// The schema name goes into the default namespace, so a test can also name a schema that the
// loader must refuse.
_bstr_t User(const std::string& attributes, const std::string& schema = "FDTUserInformationSchema")
{
    return ("<FDT xmlns='x-schema:" + schema + ".xml'><FDTUserInformation " + attributes + "/></FDT>")
        .c_str();
}

TEST(UserInfo, NobodyIsAnObserverWithoutRights)
{
    const CUserInfo user;
    // The level has a default, but the two rights cannot be asked for until a document has been
    // loaded.
    EXPECT_EQ(user.GetUserLevel(), LevelObserver);
    EXPECT_EQ(GetFailure([&] { user.IsAdministrator(); }).GetErrorCode(), ErrorNotInitialized);
    EXPECT_EQ(GetFailure([&] { user.IsOEMService(); }).GetErrorCode(), ErrorNotInitialized);
}

TEST(UserInfo, EachUserReplacesTheOneBefore)
{
    struct Case
    {
        const char* attributes;
        UserLevel level;
        bool isAdministrator;
        bool isOEMService;
    };
    // All rows go through one object, so a row without attributes must clear what the row before
    // has set: the third one turns maintenance with OEM service back into an observer without
    // rights. The last two show that oemService='true' gives no such right here, and that the
    // level's spelling is compared with its case.
    const Case cases[] = {
        {"userLevel='planningEngineer' administrator='1'",           LevelPlanningEngineer, true,  false},
        {"userLevel='maintenance' administrator='0' oemService='1'", LevelMaintenance,      false, true },
        {"",                                                         LevelObserver,         false, false},
        {"userLevel='operator' oemService='true'",                   LevelOperator,         false, false},
        {"userLevel='Maintenance'",                                  LevelObserver,         false, false},
    };
    CUserInfo user;
    for (const Case& c : cases)
    {
        SCOPED_TRACE(c.attributes);
        user.LoadFromXML(User(c.attributes));
        EXPECT_EQ(user.GetUserLevel(), c.level);
        EXPECT_EQ(user.IsAdministrator(), c.isAdministrator);
        EXPECT_EQ(user.IsOEMService(), c.isOEMService);
    }
}

TEST(UserInfo, ARefusedTextGrantsNothing)
{
    // Stands in for the real schema within this test. Its closed model knows no administrator
    // attribute, so a text that claims this right is invalid, while one with only a userLevel
    // passes.
    const CScopedSchema schema(L"FDTUserInformationSchema.xml", R"(
        <ElementType name='FDTUserInformation' content='empty' model='closed'>
          <AttributeType name='userLevel' dt:type='string'/><attribute type='userLevel'/>
        </ElementType>
        <ElementType name='FDT' content='eltOnly' model='closed'>
          <element type='FDTUserInformation'/>
        </ElementType>)");
    CUserInfo user;
    user.LoadFromXML(User("userLevel='operator'"));

    const std::string rights = "userLevel='planningEngineer' administrator='1'";
    // In turn: a different schema, an attribute that the schema does not allow, a text that is cut
    // off, and no text at all.
    for (const _bstr_t& text : {User(rights, "OtherSchema"), User(rights), _bstr_t(L"<FDT"), _bstr_t()})
    {
        EXPECT_EQ(GetFailure([&] { user.LoadFromXML(text); }).GetErrorCode(), ErrorInvalidXml);
        // Still the user loaded before the loop: nothing of the refused text may be taken over,
        // not even the valid userLevel.
        EXPECT_EQ(user.GetUserLevel(), LevelOperator);
        EXPECT_FALSE(user.IsAdministrator());
    }
}
}  // namespace

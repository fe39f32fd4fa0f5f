#include "bench/frame/Documents.h"

#include <gmock/gmock.h>

// The menu of the product has no submenu, nor anything hidden or checked.
TEST(Documents, GiveTheMenuOfAnyDtm)
{
    const auto write = [](const std::string& label, int id, const std::string& status)
    {
        return "<Function label='" + label + "' functionId='" + std::to_string(id) + "'><Status " + status +
               "/></Function>";
    };
    const std::vector<Bench::Function> menu = Bench::ReadFunctions(
        "<FDT xmlns='x-schema:DTMFunctionsSchema.xml'><Functions label='---'>" +
        write("Grey", 1, "enabled='0'") + write("Hidden", 2, "enabled='1' hidden='1'") +
        "<Functions label='More'>" + write("Checked", 3, "enabled='1' checked='1' hidden='0'") +
        "</Functions></Functions></FDT>");

    ASSERT_EQ(menu.size(), 2u);
    EXPECT_EQ(menu[0].label, "Grey");
    EXPECT_FALSE(menu[0].isAvailable);
    EXPECT_EQ(menu[1].label, "More");
    ASSERT_EQ(menu[1].functions.size(), 1u);
    EXPECT_EQ(menu[1].functions[0].id, 3);
    EXPECT_TRUE(menu[1].functions[0].isAvailable);
    EXPECT_TRUE(menu[1].functions[0].isChecked);
}

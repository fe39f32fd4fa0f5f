#include <gtest/gtest.h>

#include "DeviceModel/commands/CommandStore.h"
#include "framework/foundation/BaseException.h"
#include "tests/support/Text.h"
#include "tests/support/RecordingServices.h"

namespace
{
CFFCommand CreateCommand(DWORD id, WORD object = 1000)
{
    return {id, L"FB_VFD", object, CommandAccess::Read};
}

TEST(CommandStore, KnowsCommandsByIdAndName)
{
    CRecordingServices services;
    CCommandStore store(services);
    for (const DWORD id : {0xF0000001u, 5u, 29999u, 30000u}) store.AddCommand(CreateCommand(id));
    store.AddCommand(CreateCommand(5, 1001));

    EXPECT_EQ(store.GetCommand(5)->GetObjectIndex(), 1000) << "the first one stays";
    EXPECT_EQ(store.GetCommand(6), nullptr);
    const INameLookup& names = *services.GetNameLookup();
    EXPECT_EQ(names.GetIDForName(L"5"), 30005u);
    EXPECT_EQ(names.GetIDForName(L"29999"), 29999u);
    EXPECT_EQ(names.GetIDForName(L"30000"), 30000u);

    store.RemoveCommand(5);
    store.RemoveCommand(6);
    EXPECT_EQ(store.GetCommand(5), nullptr);
    EXPECT_FALSE(names.HasName(L"5"));
    EXPECT_NE(store.GetCommand(0xF0000001), nullptr);
}

TEST(Command, NumbersItsTransactions)
{
    CCommand command(L"name");
    EXPECT_EQ(command.AddTransaction(0), 0u);
    EXPECT_EQ(command.AddTransaction(7), 7u);
    EXPECT_EQ(command.AddTransaction(0), 1u);
    EXPECT_EQ(command.GetTransaction(2), nullptr);
    command.GetTransaction(7)->AddReadItem(1);
    EXPECT_TRUE(command.HasReadItems(7));
    EXPECT_FALSE(command.HasWriteItems(7) || command.HasReadItems(0) || command.HasReadItems(2));
}

TEST(LookupService, KeepsWhatCameFirst)
{
    CLookupService names;
    names.AddName(5, L"A");
    names.AddName(6, L"A");
    names.AddName(5, L"B");
    EXPECT_EQ(names.GetIDForName(L"A"), 5u);
    EXPECT_EQ(names.GetIDForName(L"B"), 5u);
    EXPECT_EQ(Text(names.GetNameForID(5)), "A");
    EXPECT_EQ(Text(names.GetNameForID(6)), "A");

    names.RemoveName(L"B");
    EXPECT_EQ(Text(names.GetNameForID(5)), "A") << "a second name goes alone";
    names.RemoveName(L"A");
    EXPECT_FALSE(names.HasID(5));
    EXPECT_EQ(Text(names.GetNameForID(6)), "A");
    EXPECT_EQ(Text(names.GetNameForID(0xFFFFFFFF)), "No name for -1");
    EXPECT_THROW(names.GetIDForName(L"A"), CBaseException);
}
}  // namespace

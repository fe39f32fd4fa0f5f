/*
 * Checks that views bring many parameters with few requests and that this changes nothing in their
 * values. The first test reads the whole table of views into the online data set, compares the
 * requests with the expected object indexes, and then reads each member singly into the offline
 * data set for comparison. The second declares a block and views by hand and checks the order of
 * calls, the numbering of the objects and the commands that result.
 */
#include <gmock/gmock.h>

#include "DeviceModel/commands/ReadList.h"
#include "DeviceModel/parameters/PrimitiveParameter.h"
#include "DeviceModel/services/FFViewService.h"
#include "DtmSpecific/ids/ParameterIds.h"
#include "DtmSpecific/menus/ViewTable.h"
#include "framework/foundation/BaseException.h"
#include "tests/support/DeviceConnection.h"
#include "tests/support/PositionerModel.h"
#include "tests/support/Text.h"

namespace
{
TEST(ViewTable, IsReadWithOneRequestForEachObject)
{
    CPositionerModel model;
    const CFFViewService& service = model.device.GetViewService();
    // An unknown name is ignored: it neither throws nor sends a request.
    service.ReadView(L"no such view");
    EXPECT_TRUE(model.parent.TakeServices().empty());

    std::vector<size_t> memberCounts;
    std::vector<ParameterID> members;
    for (const FFBlockRow& block : GetViewTable())
    {
        memberCounts.push_back(0);
        // Runs on through the views of the block, so a view that takes one object too many shifts
        // those after it.
        WORD index = block.viewsIndex;
        for (const FFViewRow& view : block.views)
        {
            SCOPED_TRACE(static_cast<const char*>(_bstr_t(view.name)));
            memberCounts.back() += view.members.size();
            // The table holds ids relative to the block, so the first id is added to get the full
            // one.
            for (const ParameterID id : view.members) members.push_back(block.firstId + id);
            std::vector<std::string> expected;
            // A view can take several objects, and each begins with the same member. If the first
            // member occurs twice and the index stands at 600, reads of 600 and 601 are expected.
            for (auto i = std::ranges::count(view.members, view.members.front()); i; --i)
                expected.push_back("FmsRead " + std::to_string(index++));
            if (std::ranges::count(view.members, Ids::RB::ITK_VER - block.firstId))
                expected.push_back("FmsRead 1042");  // its action reads the software revision

            service.ReadView(view.name);
            std::vector<std::string> services = model.parent.TakeServices();
            std::erase_if(services, [](auto& each) { return !each.starts_with("FmsRead"); });
            EXPECT_EQ(services, expected);
        }
    }
    // Members that are repeated in a block's views count each time.
    EXPECT_THAT(memberCounts, testing::ElementsAre(67, 69, 54, 113, 62, 113));
    EXPECT_TRUE(model.notification.TakeErrors().empty());

    // What came in views is what each parameter gives by itself.
    const CScopedDataSet scope(model.parameters, OfflineDataSet);
    // While the scope lives, single reads go to the offline data set. The online one keeps what
    // the views brought, so the two can be compared.
    CReadList list(model.communication, members, CReadList::WithoutUnits);
    for (const ParameterID id : members)
    {
        list.Read(id);
        const CPrimitiveParameter& single = *model.offline.GetPrimitiveParameter(id);
        EXPECT_EQ(Text(model.online.GetPrimitiveParameter(id)->GetEngineeringValue()),
                  Text(single.GetEngineeringValue()))
            << std::hex << id;
    }
}

TEST(ViewService, GivesEachViewTheNextObjects)
{
    CDeviceConnection device;
    CFFViewService service(device.communication);
    // Declarations go from the outside in: VFD, block, view, parameter. A step taken too early
    // throws.
    EXPECT_THROW(service.DeclareBlock(L"VFD", 100, 600), CBaseException);
    service.DeclareVFD(L"VFD");
    EXPECT_THROW(service.DeclareView(L"VFD", 100, 1, L"view 1"), CBaseException);
    service.DeclareBlock(L"VFD", 100, 600);
    // Repeating a block is allowed but has no effect: the indexes below still count from 600.
    service.DeclareBlock(L"VFD", 100, 700);
    // Views must be declared in sequence, so the second is refused while the first is missing.
    EXPECT_THROW(service.DeclareView(L"VFD", 100, 2, L"view 2"), CBaseException);
    EXPECT_THROW(service.AddViewParameter(L"VFD", 100, 1, 7), CBaseException);

    // Taken before the declarations, so that the ids of their commands can be counted from it.
    const DWORD lastCommand = NextViewCommandId();
    service.DeclareView(L"VFD", 100, 1, L"");
    // The second 7 starts a new object, as a parameter cannot occur twice in one. The view
    // therefore takes 600 and 601.
    for (const ParameterID id : {7, 8, 7}) service.AddViewParameter(L"VFD", 100, 1, id);
    service.DeclareView(L"VFD", 100, 2, L"empty");
    service.DeclareView(L"VFD", 100, 2, L"another name");
    service.DeclareView(L"VFD", 100, 3, L"view 3");
    service.AddViewParameter(L"VFD", 100, 3, 7);

    CFFBlock& block = service.GetVFD(L"VFD").GetBlock(100);
    EXPECT_EQ(block.GetView(1).GetLastIndex(), 601);
    // A view without parameters takes no object and stays at the last index of the one before, so
    // view 3 gets 602.
    EXPECT_EQ(block.GetView(L"empty").GetLastIndex(), 601);
    EXPECT_EQ(block.GetView(L"view 3").GetLastIndex(), 602);
    EXPECT_THROW(block.GetView(L"another name"), CBaseException) << "the first declaration holds";
    EXPECT_THROW(block.GetView(L""), CBaseException);

    // Each object has a command to read it and one to write it. Those of 600 come first, which
    // leaves the third and fourth ids for 601.
    const CFFCommand& read = *device.communication.GetCommandAssembler().GetCommand(lastCommand + 3);
    const CFFCommand& write = *device.communication.GetCommandAssembler().GetCommand(lastCommand + 4);
    EXPECT_EQ(read.GetObjectIndex(), 601);
    EXPECT_EQ(read.GetAccess(), CommandAccess::Read);
    EXPECT_EQ(write.GetObjectIndex(), 601);
    EXPECT_EQ(write.GetAccess(), CommandAccess::Write);
}
}  // namespace

/*
 * Checks how the online data set is read from the simulated device until it counts as consistent,
 * and how refusals, lost answers and cancelling affect this. CreateConsistentOnlineDataSet does
 * the reading and returns whether it succeeded; IsConsistent, the value states and the
 * notifications show the same outcome from other sides. Injected faults last until ClearFaults, so
 * they can act on several calls.
 */
#include <gmock/gmock.h>

#include "DeviceModel/parameters/PrimitiveParameter.h"
#include "DeviceModel/services/OnlineConsistencyService.h"
#include "tests/support/PositionerModel.h"

namespace
{
using testing::ElementsAre;

class OnlineConsistency : public testing::Test
{
protected:
    // What the user interfaces and the frame application get, without the percents in between.
    std::vector<std::string> TakeOutcome()
    {
        std::vector<std::string> notifications = m_model.userInterfaces.Take();
        std::erase_if(notifications, [](auto& each) { return !each.starts_with("* 14"); });
        // Keeps the first two and the last two, for example 141, 140 0, 140 100 and 142 success.
        // Lists of up to four stay whole, so an early end can be told from a late one.
        if (notifications.size() > 4) notifications.erase(notifications.begin() + 2, notifications.end() - 2);
        return notifications;
    }

    CPositionerModel m_model;
    // Refers into m_model, which therefore has to be declared first.
    IOnlineConsistencyService& m_service = m_model.device.GetOnlineConsistencyService();
};

TEST_F(OnlineConsistency, ReadsWhatOthersDependOn)
{
    m_model.parameters.Select(OfflineDataSet);  // whatever others have selected
    EXPECT_FALSE(m_service.IsConsistent());
    EXPECT_TRUE(m_service.CreateConsistentOnlineDataSet());
    EXPECT_TRUE(m_service.IsConsistent());

    for (const ParameterID id : m_model.online.GetParameterIdsWithUpdaters())
    {
        const CPrimitiveParameter& parameter = *m_model.online.GetPrimitiveParameter(id);
        // A parameter that is not visible may stay unread, so its state is not held against the
        // result.
        EXPECT_TRUE(parameter.GetValueState() == ValueReceived || !parameter.IsVisible()) << std::hex << id;
    }
    EXPECT_THAT(TakeOutcome(), ElementsAre("* 141 ", "* 140 0", "* 140 100", "* 142 success"));
    const std::vector<int> progress = m_model.notification.TakeProgress();
    // The closing -100 would break the ascending order, so it is left out here and checked by
    // itself.
    EXPECT_TRUE(std::is_sorted(progress.begin(), progress.end() - 1));
    EXPECT_EQ(progress.back(), -100);
}

TEST_F(OnlineConsistency, DoesNotRelyOnAReadThatWaits)
{
    constexpr ParameterID TargetMode = 0x01105077;
    m_model.notification.onProgress = [&](short percent)
    {
        // Tells the optimizer at the very start that the mode is current, before the service has
        // read it. The service must still get the value itself, which the state ValueReceived
        // shows.
        if (percent == 0) m_model.communication.GetCommunicationOptimizer().MarkParameterCurrent(TargetMode);
    };
    EXPECT_TRUE(m_service.CreateConsistentOnlineDataSet());
    EXPECT_EQ(m_model.online.GetPrimitiveParameter(TargetMode)->GetValueState(), ValueReceived);
}

TEST_F(OnlineConsistency, GoesOnWithoutWhatIsRefusedUnlessItIsTheMode)
{
    for (const std::string fault : {"ServiceError", "ShortAnswer"})
    {
        SCOPED_TRACE(fault);
        // A refused 1115 is left out and the rest is still read, but without the mode in 1105 the
        // whole call fails.
        m_model.parent.Inject(fault + " FmsRead 1115");
        EXPECT_TRUE(m_service.CreateConsistentOnlineDataSet());
        m_model.parent.Inject(fault + " FmsRead 1105");
        EXPECT_FALSE(m_service.CreateConsistentOnlineDataSet());
        m_model.parent.ClearFaults();
    }
}

TEST_F(OnlineConsistency, EndsTheConnectionThatLosesAnAnswerEachTime)
{
    m_model.parent.Inject("CommunicationError FmsRead 1549");  // among the last
    EXPECT_FALSE(m_service.CreateConsistentOnlineDataSet());
    EXPECT_TRUE(m_model.access.IsConnected());
    // The first lost answer fails the call and keeps the connection. Losing it again in the next
    // call ends the connection.
    EXPECT_FALSE(m_service.CreateConsistentOnlineDataSet());
    EXPECT_FALSE(m_model.access.IsConnected()) << "its views would ask for ever";
}

TEST_F(OnlineConsistency, LeavesTheUserHisEdits)
{
    constexpr ParameterID Strategy = 0x01103000;
    constexpr ParameterID DeviceId = 0x07000002;  // the DTM sets it when it identifies the device
    m_model.online.GetPrimitiveParameter(Strategy)->GetValueWrapper()->SetUInt16(7);
    m_model.online.GetPrimitiveParameter(DeviceId)->GetValueWrapper()->SetFromString(L"7E0500");
    ASSERT_THAT(m_model.online.GetModifiedParameterIds(), ElementsAre(Strategy, DeviceId));
    EXPECT_TRUE(m_service.CreateConsistentOnlineDataSet());
    // Reading keeps the edit of the user but clears the mark on the value that the DTM has set.
    EXPECT_THAT(m_model.online.GetModifiedParameterIds(), ElementsAre(Strategy)) << "still to be written";
}

TEST_F(OnlineConsistency, TellsWhyItIsNot)
{
    m_service.SetConsistent();
    // The request is kept until the next call, which then ends without the opening 141 and 140 0.
    // It also takes back the consistency set just before.
    m_service.Cancel();
    EXPECT_FALSE(m_service.CreateConsistentOnlineDataSet());
    EXPECT_THAT(TakeOutcome(), ElementsAre("* 140 100", "* 142 canceled"));
    EXPECT_FALSE(m_service.IsConsistent());

    m_model.parent.TakeServices();
    m_model.notification.onProgress = [&](short percent)
    {
        // 0 is left out so that the reading has begun, which is why the opening notifications are
        // expected here.
        if (percent > 0 && percent < 50) m_service.Cancel();
    };
    EXPECT_FALSE(m_service.CreateConsistentOnlineDataSet());
    EXPECT_THAT(TakeOutcome(), ElementsAre("* 141 ", "* 140 0", "* 140 100", "* 142 canceled"));
    m_model.notification.onProgress = nullptr;

    m_model.parent.Inject("CommunicationError FmsRead");
    EXPECT_FALSE(m_service.CreateConsistentOnlineDataSet());
    EXPECT_THAT(TakeOutcome(), ElementsAre("* 141 ", "* 140 0", "* 140 100", "* 142 error"));

    m_model.parent.ClearFaults();
    EXPECT_TRUE(m_service.CreateConsistentOnlineDataSet()) << "nothing of these is left";
}
}  // namespace

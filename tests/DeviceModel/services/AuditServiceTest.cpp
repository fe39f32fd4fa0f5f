/*
 * Checks how the audit service hands events to the frame application, with recorders in place of
 * the services and the frame. Events logged with true wait in a cache until CommitCachedEvents
 * sends them or DiscardCachedEvents drops them, while those logged with false go out at once. Both
 * kinds reach the frame only within a transaction. The Take functions empty the recorders, so each
 * expectation covers what happened since the last one.
 */
#include <gmock/gmock.h>

#include "DeviceModel/services/AuditService.h"
#include "framework/foundation/BaseException.h"
#include "tests/support/RecordingNotification.h"
#include "tests/support/RecordingServices.h"

namespace
{
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

class Audit : public testing::Test
{
protected:
    Audit() { m_audit.StartService(); }

    CRecordingServices m_services;
    CRecordingNotification m_frame;
    // Declared after the two recorders because it is constructed with them, and members are
    // initialised in the order of their declaration.
    CAuditService m_audit{m_services, m_frame};
};

TEST_F(Audit, KeepsEditsUntilTheyAreApplied)
{
    m_audit.LogAuditEvent(L"dropped", true);
    m_audit.DiscardCachedEvents();
    m_audit.LogAuditEvent(L"first", true);
    m_audit.LogAuditEvent(L"second", true);
    EXPECT_THAT(m_frame.TakeAuditTrail(), IsEmpty());

    EXPECT_TRUE(m_audit.StartAuditTransaction());
    m_audit.CommitCachedEvents();
    // A commit empties the cache, so this second one must not send "first" and "second" again.
    m_audit.CommitCachedEvents();
    m_audit.LogAuditEvent(L"now", false);
    m_audit.LogStandardAuditEvent(L"standard");
    EXPECT_TRUE(m_audit.StopAuditTransaction());
    EXPECT_THAT(m_frame.TakeAuditTrail(), ElementsAre("start", "first", "second", "now", "standard", "end"));
    EXPECT_THAT(m_services.TakeErrors(), IsEmpty());
}

TEST_F(Audit, SendsNothingOutsideATransaction)
{
    m_frame.acceptsAuditTrail = false;
    EXPECT_FALSE(m_audit.StartAuditTransaction());
    m_audit.LogAuditEvent(L"event", false);
    m_audit.LogAuditEvent(L"cached", true);
    // Without a transaction the commit fails and the cache is lost: the later commit within a
    // transaction adds nothing after "start".
    m_audit.CommitCachedEvents();
    EXPECT_THAT(m_services.TakeErrors(),
                ElementsAre(HasSubstr("Fail to log audit event.|"), HasSubstr("They are discarded.|")));

    m_frame.acceptsAuditTrail = true;
    EXPECT_TRUE(m_audit.StartAuditTransaction());
    m_audit.CommitCachedEvents();
    EXPECT_THAT(m_frame.TakeAuditTrail(), ElementsAre("start"));
}

TEST_F(Audit, GoesOnAfterATransactionWithinAnother)
{
    EXPECT_TRUE(m_audit.StartAuditTransaction());  // of a download
    EXPECT_TRUE(m_audit.StartAuditTransaction());  // of edits that the user applies meanwhile
    EXPECT_TRUE(m_audit.StopAuditTransaction());
    // The inner stop ends only the inner transaction, so the outer one still accepts this event.
    m_audit.LogAuditEvent(L"finished", false);
    EXPECT_TRUE(m_audit.StopAuditTransaction());
    EXPECT_THAT(m_frame.TakeAuditTrail(), ElementsAre("start", "start", "end", "finished", "end"));
    EXPECT_THROW(m_audit.EnsureAuditTransactionStarted(), CBaseException);

    EXPECT_TRUE(m_audit.StopAuditTransaction());  // once too often
    EXPECT_TRUE(m_audit.StartAuditTransaction());
    EXPECT_NO_THROW(m_audit.EnsureAuditTransactionStarted());

    m_frame.acceptsAuditTrail = false;
    // The transaction counts as ended even when the frame refuses to end it.
    EXPECT_FALSE(m_audit.StopAuditTransaction());
    EXPECT_THROW(m_audit.EnsureAuditTransactionStarted(), CBaseException) << "nobody would end it any more";
}

TEST_F(Audit, IsSilentWhileItIsOff)
{
    m_audit.StopService();
    EXPECT_FALSE(m_audit.StartAuditTransaction());
    EXPECT_THAT(m_services.TakeErrors(), IsEmpty());
    m_audit.LogAuditEvent(L"event", false);
    EXPECT_THAT(m_services.TakeErrors(),
                ElementsAre("Fail to log audit trail event: service not started yet.|event"));
    EXPECT_THAT(m_frame.TakeAuditTrail(), IsEmpty());
}
}  // namespace

/*
 * Checks that CResponseWaiter hands an answer to the request with the same invoke id, whether it
 * comes before or during the wait. CWaitingThread blocks in Wait on a second thread, the test
 * calls Complete or Enable on its own, and GetResult joins that thread. While one Wait is running,
 * a second caller gets Busy.
 */
#include "framework/FF/ResponseWaiter.h"

#include <gtest/gtest.h>

#include "framework/foundation/Thread.h"
#include "tests/support/WaitUntil.h"

namespace
{
CPendingRequest MakeRequest(const wchar_t* invokeId, const wchar_t* response = nullptr)
{
    CPendingRequest request;
    request.SetInvokeId(invokeId);
    if (response) request.SetResponse(response);
    return request;
}

// Another thread that waits for an answer.
class CWaitingThread
{
public:
    // Returns only once the new thread is inside Wait, which shows when the probe below gets Busy.
    // Without this, Complete or Enable(false) could run before the wait begins.
    CWaitingThread(CResponseWaiter& waiter, const wchar_t* invokeId) : m_request(MakeRequest(invokeId))
    {
        const auto wait = [&]
        {
            do m_result = waiter.Wait(m_request, INFINITE);
            while (m_result == WaitResult::Busy);  // the loop below was there first
        };
        Threading::BeginThread(m_thread, wait);

        CPendingRequest other = MakeRequest(L"other");
        WaitUntil([&] { return waiter.Wait(other, 0) == WaitResult::Busy; });
    }

    WaitResult GetResult()
    {
        // The join comes before the read, because the thread may write m_result and m_request
        // until it ends. A wait that nobody ends would block here for good.
        WaitForSingleObject(m_thread.GetHandle(), INFINITE);
        return m_result;
    }
    const CPendingRequest& GetRequest() const { return m_request; }

private:
    CPendingRequest m_request;
    WaitResult m_result = WaitResult::Timeout;
    Threading::CThreadHandle m_thread;
};
}  // namespace

TEST(ResponseWaiter, GivesEachRequestItsOwnAnswer)
{
    CResponseWaiter waiter;
    EXPECT_TRUE(waiter.Complete(MakeRequest(L"1", L"first")));  // nobody waits yet
    CWaitingThread thread(waiter, L"2");
    EXPECT_TRUE(waiter.Complete(MakeRequest(L"3", L"third")));
    EXPECT_TRUE(waiter.Complete(MakeRequest(L"2", L"second")));
    EXPECT_EQ(thread.GetResult(), WaitResult::Answered);
    EXPECT_EQ(thread.GetRequest().GetResponse(), _bstr_t(L"second"));

    // Answers kept for later are found by id and not by arrival: 3 came after 1 and is fetched
    // first.
    for (const auto& [invokeId, response] : {std::pair(L"3", L"third"), std::pair(L"1", L"first")})
    {
        CPendingRequest request = MakeRequest(invokeId);
        EXPECT_EQ(waiter.Wait(request, 0), WaitResult::Answered);
        EXPECT_EQ(request.GetResponse(), _bstr_t(response));
        request = MakeRequest(invokeId);
        EXPECT_EQ(waiter.Wait(request, 0), WaitResult::Timeout) << "the answer was given twice";
    }
}

TEST(ResponseWaiter, TellsOfAFailedRequest)
{
    CResponseWaiter waiter;
    CWaitingThread thread(waiter, L"1");
    CPendingRequest failed = MakeRequest(L"1");
    // A failure also counts as Answered; only this flag, handed on to the waiting request, tells
    // it apart.
    failed.SetFailed();
    waiter.Complete(failed);
    EXPECT_EQ(thread.GetResult(), WaitResult::Answered);
    EXPECT_TRUE(thread.GetRequest().IsFailed());
}

TEST(ResponseWaiter, EndsAllWaitsWhenDisabled)
{
    CResponseWaiter waiter;
    CWaitingThread thread(waiter, L"1");
    waiter.Enable(false);
    EXPECT_EQ(thread.GetResult(), WaitResult::Cancelled);

    CPendingRequest request = MakeRequest(L"2");
    EXPECT_EQ(waiter.Wait(request, INFINITE), WaitResult::Cancelled);
    EXPECT_FALSE(waiter.Complete(MakeRequest(L"2", L"too late")));

    waiter.Enable(true);
    // The timeout shows that the answer refused while disabled was not kept.
    EXPECT_EQ(waiter.Wait(request, 0), WaitResult::Timeout);
}

/*
 * Checks a ticker that reports progress at intervals until it is stopped, terminated or done. The
 * type of RunProgress's second argument picks the kind of run: a short is a step in percent, a
 * DWORD a duration. CReports takes both the reports and the completion, records them under a lock,
 * and sets its event when the awaited number is in. A test initializes the ticker, starts a run,
 * waits for the reports or the idle state and then examines a copy of the record.
 */
#include "framework/foundation/ProgressTicker.h"

#include <vector>

#include <gtest/gtest.h>

#include "framework/foundation/AutoLock.h"
#include "framework/foundation/Handles.h"
#include "framework/foundation/MessagePump.h"
#include "tests/support/Failure.h"
#include "tests/support/RecordingNotification.h"
#include "tests/support/WaitUntil.h"

namespace
{
struct CReport
{
    std::wstring text;
    short percent;
    bool show;
};

// Keeps the reports and tells when the awaited number has come.
class CReports : public CRecordingNotification, public IProgressCompletion
{
public:
    explicit CReports(size_t awaited) : m_awaited(awaited) {}

    void SignalProgress(const _bstr_t& text, short percent, bool show) override
    {
        const CAutoLock lock(m_section);
        m_reports.push_back({static_cast<const wchar_t*>(text), percent, show});
        if (m_reports.size() >= m_awaited) m_event.Set();
        // Thrown after recording, so the report of 60 is in the list and the next ones show that
        // the run survives the error. Unwinding releases the lock.
        if (percent == 60) throw _com_error(E_FAIL);  // the frame application is busy
    }
    void OnCompleted() override { ++completions; }

    void Wait() { EXPECT_TRUE(WaitForHandleWithMessagePump(m_event.GetHandle(), 10000)); }
    std::vector<CReport> Get()
    {
        const CAutoLock lock(m_section);
        return m_reports;
    }

    std::atomic<int> completions = 0;

private:
    const size_t m_awaited;
    Threading::CEvent m_event{true, false};
    CCriticalSection m_section;
    std::vector<CReport> m_reports;
};

TEST(ProgressTicker, GoesRoundUntilItIsStopped)
{
    CReports reports(7);
    const auto ticker = CreateProgressTicker();
    ASSERT_TRUE(ticker->Initialize(&reports, nullptr, true));
    EXPECT_EQ(ticker->StopProgress(false), CProgressTicker::StateIdle);  // must not end the next run

    EXPECT_TRUE(ticker->RunProgress(1, short(30), L"Closing"));
    // Both kinds of run are refused while one is going. Their text would show up in the comparison
    // of all texts below.
    EXPECT_FALSE(ticker->RunProgress(1000, short(1), L"Refused"));
    EXPECT_FALSE(ticker->RunProgress(1000, DWORD(1), L"Refused"));
    EXPECT_EQ(ticker->GetState(), CProgressTicker::StateStepped);
    reports.Wait();
    EXPECT_EQ(ticker->StopProgress(true), CProgressTicker::StateIdle);

    const std::vector<CReport> all = reports.Get();
    // Steps of 30 are cut off at 100, so 90 is followed by 100. The next round begins at 30, not
    // at 0.
    const short percents[] = {0, 30, 60, 90, 100, 30, 60};
    for (size_t i = 0; i < std::size(percents); ++i) EXPECT_EQ(all[i].percent, percents[i]) << i;
    for (const CReport& report : all) EXPECT_EQ(report.text, L"Closing");
    // The report before the last still shows the progress; the last one, which takes it away,
    // comes from stopping.
    EXPECT_TRUE(all[all.size() - 2].show);
    EXPECT_EQ(all.back().percent, 100);
    EXPECT_FALSE(all.back().show);
}

TEST(ProgressTicker, EndsWithItsDuration)
{
    CReports reports(3);
    const auto ticker = CreateProgressTicker();
    ASSERT_TRUE(ticker->Initialize(&reports, &reports, true));
    EXPECT_TRUE(ticker->RunProgress(20, DWORD(200), L"Preparing"));
    // Waits for the state, because the number of reports depends on timing. Just the start at 0,
    // the rising order and the end at 100 are certain.
    WaitUntil([&] { return ticker->GetState() == CProgressTicker::StateIdle; });

    const std::vector<CReport> all = reports.Get();
    ASSERT_GE(all.size(), 3u);
    for (size_t i = 1; i < all.size(); ++i) EXPECT_GE(all[i].percent, all[i - 1].percent) << i;
    EXPECT_EQ(all.front().percent, 0);
    EXPECT_EQ(all.back().percent, 100);
    EXPECT_FALSE(all.back().show);
    EXPECT_EQ(reports.completions, 1);
}

TEST(ProgressTicker, EndsAtOnceWhenItIsTerminated)
{
    CReports reports(1);
    const auto ticker = CreateProgressTicker();
    ASSERT_TRUE(ticker->Initialize(&reports, &reports, false));
    // With an endless interval a single report comes by itself. The second of the two counted
    // below is due to Terminate, which must not count as completion.
    EXPECT_TRUE(ticker->RunProgress(INFINITE, DWORD(1000000), L""));
    reports.Wait();
    ticker->Terminate();
    EXPECT_EQ(ticker->GetState(), CProgressTicker::StateNotInitialized);
    EXPECT_EQ(ticker->StopProgress(true), CProgressTicker::StateNotInitialized);
    EXPECT_EQ(reports.Get().size(), 2u);
    EXPECT_EQ(reports.completions, 0);
    EXPECT_TRUE(ticker->Initialize(&reports, &reports, false));
}

TEST(ProgressTicker, RefusesMisuse)
{
    CReports reports(1);
    const auto ticker = CreateProgressTicker();
    EXPECT_EQ(GetFailure([&] { ticker->RunProgress(1, short(1), L""); }).GetErrorCode(), ErrorNotInitialized);
    EXPECT_EQ(GetFailure([&] { ticker->RunProgress(1, DWORD(1), L""); }).GetErrorCode(), ErrorNotInitialized);
    ASSERT_TRUE(ticker->Initialize(&reports, nullptr, true));
    EXPECT_EQ(GetFailure([&] { ticker->RunProgress(1, short(101), L""); }).GetErrorCode(),
              ErrorInvalidArgument);
    // A step above 100 raises a failure, but an endless duration with a finite interval is merely
    // refused with false.
    EXPECT_FALSE(ticker->RunProgress(1, DWORD(INFINITE), L""));
}
}  // namespace

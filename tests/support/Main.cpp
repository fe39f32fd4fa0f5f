/*
 * Prepares the process and runs all tests on this thread in a single-threaded COM apartment. A
 * listener compares the crash count before and after each test, so an earlier crash does not fail
 * later tests.
 */
#include "bench/screen/User.h"
#include "bench/wine/ApartmentLimit.h"
#include "platform/com/Com.h"
#include "tests/support/CrashHandler.h"

#include <gmock/gmock.h>

namespace
{
// Fails the test during which something crashed and was survived.
class CCrashListener : public testing::EmptyTestEventListener
{
    void OnTestStart(const testing::TestInfo&) override { m_before = GetCrashCount(); }

    void OnTestEnd(const testing::TestInfo&) override
    {
        EXPECT_EQ(GetCrashCount(), m_before) << "something crashed; its stack stands above";
    }

    long m_before = 0;
};
}  // namespace

int main(int argc, char** argv)
{
    InstallCrashHandler();
    Bench::LiftApartmentLimit();
    SetDoubleClickTime(Bench::Pace);
    testing::InitGoogleMock(&argc, argv);
    // GoogleTest takes ownership of the listener and deletes it.
    testing::UnitTest::GetInstance()->listeners().Append(new CCrashListener);

    const HRESULT initialised = CoInitializeEx(nullptr, COINIT_APARTMENTTHREADED);
    const int result = RUN_ALL_TESTS();
    // S_FALSE counts as success too and needs its CoUninitialize.
    if (SUCCEEDED(initialised)) CoUninitialize();
    return result;
}

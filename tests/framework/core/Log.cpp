#include <gtest/gtest.h>

#include "tests/support/ProcessLog.h"

namespace
{
// The logger keeps its first configuration, and the first DTM would give it that of the settings file.
class COwnLog : public testing::Environment
{
    void SetUp() override { CProcessLog::Get(LOG_LEVEL_WARNING); }
};

const testing::Environment* const ownLog = testing::AddGlobalTestEnvironment(new COwnLog);
}  // namespace

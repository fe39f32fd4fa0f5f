#include "tests/framework/core/OnlineTest.h"

using namespace testing;

namespace
{
// Two user interfaces have asked for procedures. The first one's runs, the others wait.
class MethodCancel : public COnlineTest
{
protected:
    static constexpr wchar_t Other[] = L"Other";

    void SetUp() override
    {
        COnlineTest::SetUp();
        ASSERT_TRUE(StartProcedure());
        WaitForUpdate(UINotifyMethodPage);
        EXPECT_TRUE(StartFor(Other));
        EXPECT_TRUE(StartProcedure());
    }

    bool StartFor(const wchar_t* name)
    {
        return Ask(frame.GetDtm(), &IMethodInteraction::StartMethod, _bstr_t(name), _bstr_t(Procedure));
    }
    void Cancel(const wchar_t* name)
    {
        EXPECT_TRUE(Ask(frame.GetDtm(), &IMethodInteraction::CancelMethod, _bstr_t(name)));
    }
};

TEST_F(MethodCancel, EndsAllProceduresOfItsNameAndNoOther)
{
    Cancel(OnlineControlProgId);  // both: the one that runs, and the one that waits
    size_t ends = 0;
    WaitUntil([&] { return (ends += TakeUpdatesOf({UINotifyMethodFinished}).size()) == 2; });

    const auto agree = [&]
    {
        Ask(frame.GetDtm(), &IMethodInteraction::SetMethodResponse, _bstr_t(L"<Response clicked='ok'/>"));
        return !positioner.TakeWrites().empty();
    };
    WaitUntil(agree);  // the other one's has come to its turn
    WaitForWorker();
    EXPECT_THAT(positioner.TakeWrites(), IsEmpty());
}

TEST_F(MethodCancel, WithoutANameEndsAll)
{
    Cancel(L"");
    WaitForWorker();
    EXPECT_THAT(TakeUpdatesOf({UINotifyMethodPage, UINotifyMethodFinished}), ElementsAre("5001", "5001"));
}
}  // namespace

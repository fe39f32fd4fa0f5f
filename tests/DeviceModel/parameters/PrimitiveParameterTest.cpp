/*
 * Tests two hooks of a primitive parameter: methods that run before and after an edit, and a
 * semantic check that looks at new values. The methods are started through a mock of the
 * operations interface, and their results decide whether the edit may go on. The semantic check
 * only supplies a text and cannot refuse a value.
 */
#include "DeviceModel/parameters/PrimitiveParameter.h"

#include "tests/DeviceModel/parameters/StoreTest.h"
#include "tests/support/MockOperations.h"

using testing::_;
using testing::Return;
using testing::Throw;

class PrimitiveParameter : public CStoreTest
{
};

TEST_F(PrimitiveParameter, RunsMethodsAroundAnEdit)
{
    CPrimitiveParameter& parameter = Create(1, {.type = EUInt8});
    // Without any action both steps succeed.
    EXPECT_TRUE(parameter.ExecutePreEditAction());
    EXPECT_TRUE(parameter.ExecutePostEditAction());

    CMockOperations operations;
    EXPECT_CALL(operations, StartMethod(5, _bstr_t(L"UI")))
        .WillOnce(Return(true))
        .WillOnce(Throw(std::exception()));
    parameter.SetPreEditAction(5, &operations);
    EXPECT_TRUE(parameter.ExecutePreEditAction());
    EXPECT_FALSE(parameter.ExecutePreEditAction()) << "a failure ends the edit, not the program";

    EXPECT_CALL(operations, StartMethod(6, _)).WillOnce(Return(false));
    EXPECT_CALL(operations, StartMethod(7, _)).WillOnce(Return(true));
    parameter.SetPostEditAction(6, &operations);
    // A second call adds an action and does not replace the first. Both are started although the
    // first fails, and one failure makes the whole result false.
    parameter.SetPostEditAction(7, &operations);
    EXPECT_FALSE(parameter.ExecutePostEditAction());
}

TEST_F(PrimitiveParameter, ChecksWhatEachNewValueMeans)
{
    class CCheck : public ISemanticCheck
    {
    public:
        explicit CCheck(std::string& seen) : m_seen(seen) {}
        bool Check(const CPrimitiveParameter& parameter, _bstr_t& errorText) override
        {
            m_seen += Text(parameter.GetEngineeringValue()) + " ";
            errorText = L"odd";
            return false;
        }

    private:
        // The parameter takes ownership of the check, so what it has seen is kept in a string of
        // the test.
        std::string& m_seen;
    };
    std::string seen;
    CPrimitiveParameter& parameter = Create(1, {.type = EUInt8});
    parameter.SetRuntimeEvaluation(std::make_unique<CCheck>(seen));
    parameter.GetValueWrapper()->SetUInt8(3);
    parameter.SetRawValue(std::vector<BYTE>{5});
    // The check runs for a value set by an edit as well as for one set as raw bytes.
    EXPECT_EQ(seen, "3 5 ");

    _bstr_t errorText;
    EXPECT_TRUE(parameter.CheckSemantics(errorText)) << "it informs and never refuses";
    EXPECT_EQ(Text(errorText), "odd");
}

/*
 * Lets a test write the body of a method as a lambda and run it through the real method layer.
 * RunBody installs the body in the fixture's one registered method, runs it with a script of user
 * actions and tells from a counter whether the body returned.
 */
#pragma once

#include <gmock/gmock.h>

#include "DeviceModel/methods/MethodBase.h"
#include "DtmSpecific/ids/ParameterIds.h"
#include "tests/support/PositionerModel.h"
#include "tests/support/ProcessLog.h"

using Ids::AOTB;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using namespace std::chrono_literals;

// A method whose body the test writes.
class CTestMethod : public CFFMethodBase
{
public:
    using Body = std::function<void(CBuiltInLibraryBase&)>;

    CTestMethod(CMethodEnvironment& environment, DWORD id, const _bstr_t& name, WorksOn worksOn)
        : CFFMethodBase(environment, id, name, L"METHOD_LABEL_OK", L"", worksOn)
    {
        SetShowStartScreen(false);
    }

    using CFFMethodBase::GetLocalVariables;

    Body body;
    int normalEnds = 0;

private:
    // The count rises only when the body returns; an exception, such as that of a cancel or abort,
    // skips it.
    _bstr_t Execute(const _bstr_t&, IMethod*) override
    {
        body(GetLibrary());
        ++normalEnds;
        return L"";
    }
};

inline CTestMethod& AddTestMethod(CMethodEnvironment& environment, DWORD id, const _bstr_t& name,
                                  CTestMethod::Body body = {}, WorksOn worksOn = WorksOn::MethodCopy)
{
    auto method = std::make_unique<CTestMethod>(environment, id, name, worksOn);
    // Taken before the move: the object stays where it is on the heap while its ownership passes
    // to the store.
    CTestMethod& added = *method;
    added.body = std::move(body);
    environment.GetMethodStore().AddMethod(id, std::move(method));
    return added;
}

class CMethodFixture : public testing::Test, public CPositionerModel
{
protected:
    static constexpr DWORD MethodId = 1;

    // Drops what earlier tests have written to the log of the process.
    CMethodFixture() { log.Take(); }

    // Whether the body has come to its end.
    bool RunBody(CTestMethod::Body body, const User::Script& script = {})
    {
        method.body = std::move(body);
        // Reset for each run, so an earlier normal end cannot hide a failed one.
        method.normalEnds = 0;
        CPositionerModel::Run(L"Method", script);
        return method.normalEnds == 1;
    }

    std::vector<std::string> GetTexts() const
    {
        std::vector<std::string> texts;
        for (const ShownPage& page : user.GetPages()) texts.push_back(page.text);
        return texts;
    }

    static CValueWrapper& Value(const IVirtualMemory& store, ParameterID id)
    {
        return *store.GetPrimitiveParameter(id)->GetValueWrapper();
    }

    CProcessLog& log = CProcessLog::Get();
    CTestMethod& method = AddTestMethod(environment, MethodId, L"Method");
};

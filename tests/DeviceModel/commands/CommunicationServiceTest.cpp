#include <optional>

#include <gmock/gmock.h>

#include "DeviceModel/commands/CommunicationService.h"
#include "DeviceModel/commands/ReadList.h"
#include "DeviceModel/parameters/NumericParameter.h"
#include "DeviceModel/parameters/ParameterFactory.h"
#include "DeviceModel/parameters/Parameters.h"
#include "framework/foundation/BaseException.h"
#include "framework/foundation/LanguageSupport.h"
#include "framework/foundation/ProcessObjects.h"
#include "tests/support/MockOperations.h"
#include "tests/support/RecordingNotification.h"
#include "tests/support/RecordingServices.h"

using testing::_;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Return;

namespace
{
// Keeps the names of the commands in place of running them.
class CFakeCommunication : public CCommunicationService
{
public:
    using CCommunicationService::CCommunicationService;

    void SetBaseLibraryInterfaces(const CBaseLibraryInterfaces&) override {}
    void ExecuteReadCommand(CCommandIdentifier identifier) override
    {
        const CFFCommand& command = *GetCommandAssembler().GetCommand(identifier.commandId);
        ExecutePossiblePreReadActions(command);
        Run("read ", command);
        for (const CTransactionItem& item : command.GetItems())
            GetCommunicationOptimizer().ForgetParameter(item.parameterId);
        ExecutePossiblePostReadActions(command);
    }
    void ExecuteWriteCommand(CCommandIdentifier identifier) override
    {
        const CFFCommand& command = *GetCommandAssembler().GetCommand(identifier.commandId);
        ExecutePossiblePreWriteActions(command);
        Run("write ", command);
        ExecutePossiblePostWriteActions(command);
    }

    std::vector<std::string> Take() { return std::exchange(m_run, {}); }
    bool fails = false;

private:
    void Run(const char* action, const CFFCommand& command)
    {
        if (fails) throw CBaseException("CFakeCommunication", L"broken", {});
        m_run.push_back(action + std::to_string(command.GetObjectIndex()));
    }

    std::vector<std::string> m_run;
};

constexpr CPossibleEnumValue Choices[] = {{7}};

// Object 10 is a record of the parameters 1, 2 and 3; the objects 11, 12 and 13 are the parameters 4, 5
// and 6.
class CommunicationService : public testing::Test
{
protected:
    CommunicationService()
    {
        m_parameters.Register(&m_store, OnlineDataSet);
        m_parameters.Select(OnlineDataSet);
        CParameterFactory factory(&m_store, nullptr);
        for (ParameterID id = 1; id <= 6; ++id)
            factory.CreateParameter(
                id, {.type = id == 5 ? EEnum8 : EUInt8, .labelKey = L"label", .choices = Choices});
        AddCommand(10, {1, 2, 3}, CommandAccess::Read);
        for (ParameterID id = 4; id <= 6; ++id)
        {
            AddCommand(id + 7, {id}, CommandAccess::Read);
            AddCommand(id + 7, {id}, CommandAccess::Write);
        }
    }

    void AddCommand(WORD object, const std::vector<ParameterID>& ids, CommandAccess access)
    {
        CFFCommand command(++m_lastCommand, L"FB_VFD", object, access);
        for (const ParameterID id : ids)
        {
            command.AddItem(id);
            m_communication.GetCommandSelector().AddCommandIdentifier(id, command.GetIdentifier(), access);
        }
        m_communication.GetCommandAssembler().AddCommand(std::move(command));
    }

    CPrimitiveParameter& Get(ParameterID id) { return *m_store.GetPrimitiveParameter(id); }

    CRecordingServices m_services;
    CRecordingNotification m_frame;
    CVirtualMemory m_store{nullptr, nullptr, L"OnlineParameters", true};
    CParameters m_parameters;
    CFakeCommunication m_communication{m_parameters, &m_frame, m_services, nullptr};
    DWORD m_lastCommand = 0;
};

TEST_F(CommunicationService, ReadsAListWithFewRequests)
{
    struct Case
    {
        const char* name;
        std::vector<ParameterID> ids;
        std::vector<ParameterID> hidden;
        std::vector<std::string> run;
    };
    Get(5).SetUnitRelation(&Get(4));
    Get(6).SetUnitRelation(&Get(4));
    const Case cases[] = {
        {"one read for a record",        {1, 2, 3}, {},     {"read 10"}                      },
        {"the first member is hidden",   {1, 2},    {1},    {"read 10"}                      },
        {"all members are hidden",       {1, 2, 4}, {1, 2}, {"read 11"}                      },
        {"the unit of two values",       {5, 6},    {},     {"read 11", "read 12", "read 13"}},
        {"the unit is in the list, too", {5, 4, 6}, {},     {"read 11", "read 12", "read 13"}},
        {"unknown parameters",           {99, 4},   {},     {"read 11"}                      },
    };
    for (const Case& c : cases)
    {
        SCOPED_TRACE(c.name);
        for (const ParameterID id : c.hidden) Get(id).SetVisible(false);
        for (const bool eachEntry : {false, true})
        {
            CReadList list(m_communication, c.ids);
            for (const ParameterID id : eachEntry ? c.ids : list.GetReads()) list.Read(id);
            EXPECT_EQ(m_communication.Take(), c.run);
        }
        for (const ParameterID id : c.hidden) Get(id).SetVisible(true);
    }
}

TEST_F(CommunicationService, LeavesOutWhatIsAboutToBeRead)
{
    ICommunicationOptimizer& optimizer = m_communication.GetCommunicationOptimizer();
    EXPECT_TRUE(optimizer.IsReadNeeded(1));
    EXPECT_FALSE(optimizer.IsReadNeeded(2)) << "comes with it";
    EXPECT_THAT(CReadList(m_communication, {2, 4}).GetReads(), ElementsAre(4));
    EXPECT_TRUE(optimizer.IsReadNeeded(4)) << "the list has ended without reading it";

    optimizer.ForgetAll();
    CVirtualMemory offline(nullptr, nullptr, L"OfflineParameters", false);
    m_parameters.Register(&offline, OfflineDataSet);
    {
        std::optional<CScopedDataSet> scope(std::in_place, m_parameters, OfflineDataSet);
        const CReadList upload(m_communication, {1, 4});
        EXPECT_THAT(upload.GetReads(), ElementsAre(1, 4));
        scope.reset();
        EXPECT_TRUE(optimizer.IsReadNeeded(4)) << "an upload brings nothing into the online data set";
    }

    Get(1).SetVisible(false);
    m_communication.ReadParameter(1);
    EXPECT_THAT(m_communication.Take(), IsEmpty());
    EXPECT_TRUE(optimizer.IsReadNeeded(2)) << "its read did not take place";

    m_communication.ReadParameter(2);
    EXPECT_TRUE(optimizer.IsReadNeeded(3)) << "its value has arrived";
    EXPECT_FALSE(optimizer.IsReadNeeded(99));
    EXPECT_THAT(m_services.TakeErrors(), IsEmpty()) << "each page that shows such a value would fill the log";
    m_communication.GetCommandSelector().SetDerived(6);
    EXPECT_TRUE(optimizer.IsReadNeeded(6));
    EXPECT_TRUE(optimizer.IsReadNeeded(6)) << "what is worked out from another is always read";
}

TEST_F(CommunicationService, ReadsWhatAWriteHasChanged)
{
    Get(4).AddRelatedParameter(&Get(6));
    Get(4).AddRelatedParameter(&Get(2));
    Get(4).AddRelatedParameter(&Get(1));
    Get(4).AddRelatedParameter(&Get(5));
    Get(6).SetUnitRelation(&Get(5));
    _bstr_t error;
    ASSERT_TRUE(Get(5).SetFromEngineeringValue(L"7", error));  // waits to be written

    m_communication.WriteParameter(4, true);
    EXPECT_THAT(m_communication.Take(), ElementsAre("write 11", "read 10", "read 13"));
    m_communication.WriteParameter(4, false);
    EXPECT_THAT(m_communication.Take(), ElementsAre("write 11"));
}

TEST_F(CommunicationService, WritesNothingThatIsHiddenOrLocked)
{
    Get(4).SetVisible(false);
    Get(5).SetHandling(ParameterHandlingRead);
    Get(6).SetHandling(ParameterHandlingNone);
    for (const ParameterID id : {4, 5, 6}) m_communication.WriteParameter(id, false);
    EXPECT_THAT(m_communication.Take(), IsEmpty());
    EXPECT_THAT(m_frame.TakeErrors(), IsEmpty());
}

TEST_F(CommunicationService, RunsTheMethodsAroundATransfer)
{
    testing::StrictMock<CMockOperations> methods;
    m_communication.SetOperations(&methods);
    Get(2).SetPreReadAction(21);
    Get(3).SetPostReadAction(32);
    Get(4).SetPreWriteAction(43);
    Get(4).SetPostWriteAction(44);

    const testing::InSequence order;
    for (const DWORD method : {21, 32, 43, 44})
        EXPECT_CALL(methods, StartMethod(method, _)).WillOnce(Return(true));
    m_communication.ReadParameter(1);
    m_communication.WriteParameter(4, false);
    m_communication.Take();

    EXPECT_CALL(methods, StartMethod(_, _)).Times(2).WillRepeatedly(Return(false));
    EXPECT_THROW(m_communication.ReadParameter(1), CBaseException);
    EXPECT_THROW(m_communication.WriteParameter(4, false), CBaseException);
    EXPECT_THAT(m_communication.Take(), IsEmpty());
}

TEST_F(CommunicationService, TellsOfAFailure)
{
    GetLanguageSupport().SetText(L"label", L"Set point");
    GetLanguageSupport().SetText(L"COMMUNICATION_SERVICE_ERROR_READING_PARAM", L"%s not read");
    GetLanguageSupport().SetText(L"ERROR_WRITING_PARAM", L"%s not written");
    GetLanguageSupport().SetText(L"COMMUNICATION_SERVICE_PARAM_NOT_EXIST", L"no %u");

    struct Case
    {
        const char* name;
        ParameterID id;
        bool write;
        const char* shown;
        const char* logged;
    };
    const Case cases[] = {
        {"a broken read",        4,  false, "Set point not read broken",
         "Error reading parameter|Set point not read"                                                                    },
        {"a broken write",       4,  true,  "Set point not written broken",
         "Error writing parameter|Set point not written"                                                                 },
        {"nothing can write it", 1,  true,  "Set point not written It can only be read.",
         "No command to write parameter with ID 1|"                                                                      },
        {"unknown",              99, false, "no 99",                                      "Error reading parameter|no 99"},
    };
    m_communication.fails = true;
    for (const Case& c : cases)
    {
        SCOPED_TRACE(c.name);
        m_communication.GetCommunicationOptimizer().IsReadNeeded(5);
        if (c.write)
            EXPECT_THROW(m_communication.WriteParameter(c.id, true), CBaseException);
        else
            EXPECT_THROW(m_communication.ReadParameter(c.id), CBaseException);
        EXPECT_THAT(m_frame.TakeErrors(), ElementsAre(c.shown));
        EXPECT_THAT(m_services.TakeErrors(), testing::Contains(c.logged));
        EXPECT_TRUE(m_communication.GetCommunicationOptimizer().IsReadNeeded(5))
            << "nothing counts as read any more";
    }
}
}  // namespace

/*
 * Runs commands against a simulated device and checks which values reach the data sets, which
 * services leave, and what the user and the logs are told of a failure. The fixture gives both
 * data sets the same two parameters and registers one command that reads object 1208 and one that
 * writes its second member. The tests name a fault, inject it into the parent, run a command and
 * then take what was recorded. Taking empties a record, so every exact list covers just the time
 * since the take before. The connection and its count of failures last through a test, so the
 * order of its steps matters.
 */
#include <functional>
#include <thread>

#include <gmock/gmock.h>

#include "DeviceModel/commands/AutoFFH1AccessRelease.h"
#include "DeviceModel/commands/ReadList.h"
#include "DeviceModel/parameters/NumericParameter.h"
#include "DeviceModel/parameters/ParameterFactory.h"
#include "framework/foundation/LanguageSupport.h"
#include "framework/foundation/ProcessObjects.h"
#include "tests/support/Text.h"
#include "tests/support/DeviceConnection.h"

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace
{
constexpr ParameterID Status = 1;
constexpr ParameterID SetPoint = 2;
constexpr DWORD ReadCommand = 1;
constexpr DWORD WriteCommand = 2;

// The set point of the analog output block is read as a whole and written alone.
class FFCommunicationService : public testing::Test
{
protected:
    FFCommunicationService()
    {
        // Messages are compared by their wording, so the language has to be loaded before a
        // command can fail.
        GetLanguageSupport().SetLanguageFromFile(L"NLS\\Language.xml", L"1033", false);
        // A factory fills the one store it was made for. Both stores need the parameters, since a
        // read goes into whichever data set is selected.
        for (CVirtualMemory* const store : {&m_device.online, &m_device.offline})
        {
            CParameterFactory factory(store, nullptr);
            // The label keys show up in the expected messages: hex becomes "hexadecimal" and sec
            // becomes "s", as in "s could not be read from the device".
            factory.CreateParameter(Status, {.type = EUInt8, .labelKey = L"hex"});
            factory.CreateParameter(SetPoint, {.type = EFloat, .labelKey = L"sec"});
        }
        CFFCommand read(ReadCommand, L"FB_VFD", 1208, CommandAccess::Read);
        // The order of the items is the order of the octets in the answer: one for the status,
        // then four for the float. The tests with short answers count on these five octets.
        read.AddItem(Status);
        read.AddItem(SetPoint);
        // The last argument picks a member of the object. With 2 the write goes to {1208, 2}
        // alone, and a refusal names "member 2".
        CFFCommand write(WriteCommand, L"FB_VFD", 1208, CommandAccess::Write, 2);
        write.AddItem(SetPoint);
        m_communication.GetCommandAssembler().AddCommand(std::move(read));
        m_communication.GetCommandAssembler().AddCommand(std::move(write));
    }

    // Looks into the store it is given, whatever data set is selected, so a test can see that the
    // other store was left alone.
    float GetSetPoint(const CVirtualMemory& store) const
    {
        return store.GetPrimitiveParameter(SetPoint)->GetValueWrapper()->GetFloat();
    }

    // Turns the exception of a failed command into its code, with 0 for success. An exception of
    // another kind is not caught and fails the test.
    WORD GetFailure(DWORD command)
    {
        try
        {
            m_communication.ExecuteCommand({command});
            return 0;
        }
        catch (const CBaseException& error)
        {
            return error.GetErrorCode();
        }
    }

    CDeviceConnection m_device;
    // Bound to a member of m_device, which therefore has to be declared first.
    CFFCommunicationService& m_communication = m_device.communication;
};

TEST_F(FFCommunicationService, ReadsIntoTheSelectedDataSet)
{
    m_communication.ExecuteReadCommand({ReadCommand});
    EXPECT_EQ(GetSetPoint(m_device.online), 50);
    {
        // The selection ends with this block. A read inside it must fill the offline store and
        // leave the 50 in the online one.
        const CScopedDataSet scope(m_device.parameters, OfflineDataSet);
        // A new number in the device between the reads shows that the second one really asks the
        // device again.
        m_device.parent.GetPositioner().SetNumber({1208, 2}, 60);
        m_communication.ExecuteReadCommand({ReadCommand});
    }
    EXPECT_EQ(GetSetPoint(m_device.online), 50);
    EXPECT_EQ(GetSetPoint(m_device.offline), 60);
    // Each of the two reads announces its beginning and its end, which makes two pairs and no
    // further event.
    EXPECT_THAT(m_device.userInterfaces.Take(),
                ElementsAre("* 1 <DTMInfo isCommunicating='1' />", "* 1 <DTMInfo isCommunicating='0' />",
                            "* 1 <DTMInfo isCommunicating='1' />", "* 1 <DTMInfo isCommunicating='0' />"));
}

TEST_F(FFCommunicationService, WritesOneMember)
{
    // A command writes from the selected data set, which is the online one here. A float holds
    // 72.5 exactly, so the comparison below needs no tolerance.
    m_device.online.GetPrimitiveParameter(SetPoint)->GetValueWrapper()->SetFloat(72.5);
    m_communication.ExecuteWriteCommand({WriteCommand});
    EXPECT_EQ(m_device.parent.GetPositioner().GetNumber({1208, 2}), 72.5);
    // The status is the first member of the same object. It keeps its 0x80, because the write
    // addresses the second member and not the whole object.
    EXPECT_EQ(m_device.parent.GetPositioner().GetNumber({1208, 1}), 0x80);
    EXPECT_TRUE(m_device.dtm.IsModifiedInDevice());
}

TEST_F(FFCommunicationService, LeavesCommandsOfTheOtherDirectionAlone)
{
    // A command whose access does not fit the call is passed over without an exception. The same
    // goes for 99, an identifier that was never registered.
    m_communication.ExecuteReadCommand({WriteCommand});
    m_communication.ExecuteWriteCommand({ReadCommand});
    m_communication.ExecuteCommand({99});
    EXPECT_THAT(m_device.parent.TakeServices(), IsEmpty());
}

TEST_F(FFCommunicationService, WritesNothingWhileAnotherThreadHasTheAccess)
{
    // The first event tells that the other thread holds the access, the second lets it go. Without
    // the first, the write could run before the access is taken and succeed.
    Threading::CEvent taken(true, false), done(true, false);
    std::thread other(
        [&]
        {
            const CAutoFFH1AccessRelease access(m_device.access);
            taken.Set();
            WaitForSingleObject(done.GetHandle(), INFINITE);
        });
    WaitForSingleObject(taken.GetHandle(), INFINITE);
    // The write gives up with ErrorBusy instead of waiting for ever, and nothing has been sent by
    // then.
    EXPECT_EQ(GetFailure(WriteCommand), ErrorBusy) << "after the usual time";
    EXPECT_THAT(m_device.parent.TakeServices(), IsEmpty());
    done.Set();
    // The access is released when the lambda of the other thread ends. Only after the join is it
    // certain that the next write finds it free.
    other.join();
    EXPECT_EQ(GetFailure(WriteCommand), 0);
}

TEST_F(FFCommunicationService, TellsOnceWhyTheDeviceRefuses)
{
    struct Case
    {
        const char* service;
        // Kept as a function because each case runs it twice: once into the fault and once after
        // it, when it has to succeed.
        std::function<void()> use;
        const char* text;
        const char* document;
    };
    // clang-format off
    const Case cases[] = {
        {"FmsRead",  [&] { m_communication.ReadParameter(SetPoint); },
         "s could not be read from the device. The device does not permit it, perhaps because of the mode of the block or a write lock. "
         "(Refused by the device: error class 6, code 3, object 1208.)",
         R"(* 601 <FFError serviceName="FMS Read" objectIndex="1208" VFDTag="FB_VFD" errorClass="6" errorCode="3")"},
        {"FmsWrite", [&] { m_communication.WriteParameter(SetPoint, false); },
         "s could not be written to the device. The device does not permit it, perhaps because of the mode of the block or a write lock. "
         "(Refused by the device: error class 6, code 3, object 1208, member 2.)",
         R"(* 601 <FFError serviceName="FMS Write" objectIndex="1208" subIndex="2" VFDTag="FB_VFD" errorClass="6" errorCode="3")"},
    };
    // clang-format on
    CCommandSelector& selector = m_communication.GetCommandSelector();
    // ReadParameter and WriteParameter start from a parameter and find their command through the
    // selector. The fixture fills just the assembler, so the link is made here.
    selector.AddCommandIdentifier(SetPoint, {ReadCommand}, CommandAccess::Read);
    selector.AddCommandIdentifier(SetPoint, {WriteCommand}, CommandAccess::Write);
    // The frame application may be waiting for the access on the thread that has to show the error.
    const auto expectFreeAccess = [this]
    { EXPECT_TRUE(CAutoFFH1AccessRelease(m_device.access, 0).HasAccess()); };
    // Runs while the error is being shown. With a timeout of 0 the attempt does not wait, so it
    // succeeds only if the access is free at that very moment.
    m_device.notification.onError = [&] { std::thread(expectFreeAccess).join(); };
    for (const Case& c : cases)
    {
        SCOPED_TRACE(c.service);
        // The number 603 comes back as error class 6, code 3. The count of 1 uses the fault up
        // with the first call.
        m_device.parent.Inject(std::string("ServiceError=603 ") + c.service, 1);
        EXPECT_THROW(c.use(), CBaseException);
        EXPECT_THAT(m_device.notification.TakeErrors(), ElementsAre(c.text));
        EXPECT_THAT(m_device.userInterfaces.Take(), testing::Contains(testing::StartsWith(c.document)));
        EXPECT_THAT(m_device.services.TakeErrors(), testing::Contains(HasSubstr("error class 6, code 3")));
        // An exception here would fail the test, so this also shows that a refusal leaves the
        // service fit for use.
        c.use();
    }
}

TEST_F(FFCommunicationService, TellsWhetherTheDeviceMayHaveAValueAllTheSame)
{
    constexpr char NotWritten[] = "hexadecimal could not be written";
    constexpr char Unconfirmed[] = "hexadecimal may not have been written";
    // The line runs between a write that certainly had no effect and one that may have had it.
    // Whatever fails before the write is sent, or is answered with a refusal, counts as not
    // written. Once the request is out, a lost, wrong or absent answer leaves it open.
    const std::pair<const char*, const char*> cases[] = {
        {"ServiceError FmsWrite",          NotWritten },
        {"Refuse FmsWrite",                NotWritten },
        {"Fail FmsWrite",                  NotWritten },
        {"Refuse Connect",                 NotWritten },
        {"ParentAborts FmsInitiate",       NotWritten },
        {"CommunicationError FmsInitiate", NotWritten },
        {"CommunicationError FmsRead",     NotWritten }, // of what the write shares its object with
        {"ParentAborts FmsWrite",          Unconfirmed},
        {"CommunicationError FmsWrite",    Unconfirmed},
        {"WrongAnswer FmsWrite",           Unconfirmed},
        {"WrongAnswer=0 FmsWrite",         Unconfirmed},
        {"NoAnswer FmsWrite",              Unconfirmed},
    };
    constexpr DWORD WriteFlag = 3;
    CFFCommand write(WriteFlag, L"FB_VFD", 1562, CommandAccess::Write);
    // The mask 0x01 gives the value one bit of the object. The write has to read the object first
    // to keep the other bits, which is why a failing FmsRead can stop it.
    write.AddItem(Status, 0x01);
    m_communication.GetCommandAssembler().AddCommand(std::move(write));
    m_communication.GetCommandSelector().AddCommandIdentifier(Status, {WriteFlag}, CommandAccess::Write);
    for (const auto& [fault, message] : cases)
    {
        SCOPED_TRACE(fault);
        m_device.access.Abort();  // so that each needs a connection first
        // The unanswered write ends by a timeout and not by an event of the parent. It is the last
        // case, so the changed timeouts reach no other.
        if (fault == std::string("NoAnswer FmsWrite")) m_device.access.SetTimeouts(3000, 3000, 3000);
        m_device.parent.Inject(fault);
        EXPECT_THROW(m_communication.WriteParameter(Status, false), CBaseException);
        EXPECT_THAT(m_device.notification.TakeErrors(), ElementsAre(testing::StartsWith(message)));
        // A fault that was never met would mean that the message came from some other failure.
        EXPECT_THAT(m_device.parent.GetUnusedFaults(), IsEmpty());
        // The fault was injected without a count, so it is removed before the next case begins.
        m_device.parent.ClearFaults();
    }
}

TEST_F(FFCommunicationService, KeepsWhatAShortAnswerHasBrought)
{
    m_device.parent.GetPositioner().SetNumber({1208, 1}, 0x44);
    // Three octets serve the status and leave two, too few for the float. The status is therefore
    // stored as 0x44, then the buffer throws and the set point stays at its initial 0.
    m_device.parent.Inject("ShortAnswer=3 FmsRead 1208", 1);
    EXPECT_EQ(GetFailure(ReadCommand), ErrorReadFailed);
    EXPECT_EQ(m_device.online.GetPrimitiveParameter(Status)->GetValueWrapper()->GetUInt8(), 0x44);
    EXPECT_EQ(GetSetPoint(m_device.online), 0);
    EXPECT_THAT(m_device.services.TakeErrors(),
                ElementsAre(HasSubstr("Invalid index at CBinaryBuffer::Read")));
}

TEST_F(FFCommunicationService, TakesNoAnswerWithoutTheValueForARead)
{
    ICommunicationOptimizer& optimizer = m_communication.GetCommunicationOptimizer();
    m_communication.GetCommandSelector().AddCommandIdentifier(Status, {ReadCommand}, CommandAccess::Read);
    for (const char* const fault : {"ShortAnswer=0 FmsRead", "WrongAnswer=0 FmsRead", "WrongAnswer FmsRead"})
    {
        SCOPED_TRACE(fault);
        // Has to hold at the start of each round: a read that failed must not make the optimizer
        // believe that the value is there.
        EXPECT_TRUE(optimizer.IsReadNeeded(Status));
        m_device.parent.Inject(fault, 1);
        EXPECT_EQ(GetFailure(ReadCommand), ErrorReadFailed);
        EXPECT_EQ(GetSetPoint(m_device.online), 0);
    }
}

TEST_F(FFCommunicationService, WritesAgainAfterTheDeviceHasLostItsPower)
{
    // Connects first, so that the loss of power meets a standing connection.
    EXPECT_EQ(GetFailure(WriteCommand), 0);
    m_device.parent.Inject("PowerCycle", 1);
    // The old connection is still used after the power cycle, so two writes fail. The second
    // failure ends it, and the third write goes through a new one.
    EXPECT_EQ(GetFailure(WriteCommand), ErrorWriteUnconfirmed);
    EXPECT_EQ(GetFailure(WriteCommand), ErrorWriteUnconfirmed);
    EXPECT_EQ(GetFailure(WriteCommand), 0);
}

TEST_F(FFCommunicationService, BeginsAnewAfterTwoFailures)
{
    // With the connection made beforehand, the faults below meet the reads and not its setup.
    EXPECT_EQ(GetFailure(ReadCommand), 0);
    m_device.parent.TakeServices();
    for (const char* const fault : {"CommunicationError FmsRead", "Fail FmsRead", "ParentAborts FmsRead"})
    {
        SCOPED_TRACE(fault);
        // The count of 2 covers the next two reads. The third meets no fault and has to connect
        // again, which also gives the next round a fresh count.
        m_device.parent.Inject(fault, 2);
        EXPECT_EQ(GetFailure(ReadCommand), ErrorReadFailed);
        EXPECT_EQ(GetFailure(ReadCommand), ErrorReadFailed);
        EXPECT_FALSE(m_device.access.IsConnected());
        EXPECT_EQ(GetFailure(ReadCommand), 0);
    }
    EXPECT_EQ(m_device.userInterfaces.Take().back(), "* 1 <DTMInfo isCommunicating='0' />");
}

TEST_F(FFCommunicationService, CountsFailuresOfTheConnection)
{
    // Lets one command fail and returns whether the connection has outlived it. The count of
    // failures carries on from one call to the next, so the calls below form a sequence.
    const auto run = [this](const char* fault, DWORD command)
    {
        m_device.parent.Inject(fault, 1);
        EXPECT_NE(GetFailure(command), 0) << fault;
        return m_device.access.IsConnected();
    };
    // Two failures end the connection. A refused read counts as two, so a single one is enough.
    EXPECT_FALSE(run("ServiceError=603 FmsRead", ReadCommand)) << "a refusal counts twice";

    // The count goes 1 for the short answer, still 1 after the refused write and after the good
    // read, then 2 with the next short answer, which ends the connection.
    EXPECT_TRUE(run("ShortAnswer=1 FmsRead", ReadCommand));
    EXPECT_TRUE(run("ServiceError=603 FmsWrite", WriteCommand)) << "a refused write does not count";
    EXPECT_EQ(GetFailure(ReadCommand), 0);
    EXPECT_FALSE(run("ShortAnswer=1 FmsRead", ReadCommand)) << "a good read in between changes nothing";

    // Again 1 on a new connection. The management information sets it back to 0, so the next short
    // answer makes 1 and not 2, and the connection stays.
    EXPECT_TRUE(run("ShortAnswer=1 FmsRead", ReadCommand));
    CFmsServiceError error;
    _bstr_t octets;
    EXPECT_TRUE(m_communication.FMSReadFromMIB(271, octets, error));
    EXPECT_TRUE(run("ShortAnswer=1 FmsRead", ReadCommand)) << "management information begins the count anew";
}

TEST_F(FFCommunicationService, EndsTheConnectionOfAPageOnlyForWhatConcernsTheWholeDevice)
{
    constexpr char Good[] = "";
    constexpr char Lost[] = "CommunicationError FmsRead";
    constexpr char Short[] = "ShortAnswer FmsRead";
    // While a list exists, other rules hold than for single commands. Refusal 603 is let pass, 100
    // and 201 end the connection at once. Three short answers in a row do no harm. Two losses end
    // it if one directly follows the other; in Lost, Short, Lost the short answer in between
    // starts the count again.
    const struct
    {
        std::vector<const char*> reads;
        bool staysConnected;
    } cases[] = {
        {{"ServiceError=603 FmsRead"}, true },
        {{"ServiceError=100 FmsRead"}, false},
        {{"ServiceError=201 FmsRead"}, false},
        {{Short, Short, Short},        true },
        {{Lost, Good, Lost},           true },
        {{Lost, Short, Lost},          true },
        {{Good, Lost, Lost},           false},
    };
    for (const auto& [reads, staysConnected] : cases)
    {
        SCOPED_TRACE(testing::PrintToString(reads));
        CReadList list(m_communication, {});
        list.LetRefusalsPass();
        // Restores the connection if the case before has ended it, so each case starts from a good
        // read.
        EXPECT_EQ(GetFailure(ReadCommand), 0);
        for (const char* const fault : reads)
        {
            if (*fault) m_device.parent.Inject(fault, 1);
            EXPECT_EQ(GetFailure(ReadCommand), *fault ? ErrorReadFailed : 0);
        }
        // Asked while the list still exists, before its end could change anything.
        EXPECT_EQ(m_device.access.IsConnected(), staysConnected);
    }
}

TEST_F(FFCommunicationService, SharesAnAnswerOnlyBetweenReadsThatFollowEachOther)
{
    constexpr ParameterID OtherForm = 3;  // of the status
    constexpr DWORD ReadOtherForm = 3;
    constexpr DWORD ReadMode = 4;
    CParameterFactory(&m_device.online, nullptr).CreateParameter(OtherForm, {.type = EUInt8});
    CPrimitiveParameter& otherForm = *m_device.online.GetPrimitiveParameter(OtherForm);
    // Both commands fill the same parameter, one from the object that ReadCommand reads and one
    // from a different object.
    for (const auto& [id, object] : {std::pair(ReadOtherForm, 1208), std::pair(ReadMode, 1205)})
    {
        CFFCommand read(id, L"FB_VFD", object, CommandAccess::Read);
        read.AddItem(OtherForm);
        m_communication.GetCommandAssembler().AddCommand(std::move(read));
    }

    struct Case
    {
        const char* name;
        std::vector<DWORD> commands;
        int reads;
    };
    // An answer serves the next command if that one reads the same object in another form. A
    // write, another object or a repeated command calls for a new read. In the last case the first
    // read serves commands one and two; command three repeats the first and reads again, and its
    // answer serves command four, which makes 2.
    const Case cases[] = {
        {"two forms",             {ReadCommand, ReadOtherForm},                             1},
        {"a write between",       {ReadCommand, WriteCommand, ReadOtherForm},               2},
        {"another object",        {ReadCommand, ReadMode, ReadOtherForm},                   3},
        {"who waits for a value", {ReadOtherForm, ReadOtherForm},                           2},
        {"the same in two forms", {ReadCommand, ReadOtherForm, ReadCommand, ReadOtherForm}, 2},
    };
    for (const Case& c : cases)
    {
        SCOPED_TRACE(c.name);
        // Cleared so that the 0x80 at the end proves that the value was also taken from a shared
        // answer.
        otherForm.GetValueWrapper()->SetUInt8(0);
        m_device.parent.TakeServices();
        CReadList list(m_communication, {});
        for (const DWORD command : c.commands) m_communication.ExecuteCommand({command});
        EXPECT_THAT(m_device.parent.TakeServices(),
                    testing::Contains(testing::StartsWith("FmsRead")).Times(c.reads));
        EXPECT_EQ(otherForm.GetValueWrapper()->GetUInt8(), 0x80);
    }
}

TEST_F(FFCommunicationService, ReadsManagementInformation)
{
    CFmsServiceError error;
    _bstr_t octets;
    EXPECT_TRUE(m_communication.FMSReadFromMIB(271, octets, error));
    // The octets appear as hexadecimal digits: 46 is F, 56 is V and 2D is the hyphen.
    EXPECT_THAT(Text(octets), testing::StartsWith("46562D32313037"));  // FV-2107

    // A refusal by the device gives false and a message. The failed communication below throws
    // instead, so a caller has to be ready for both.
    EXPECT_FALSE(m_communication.FMSReadFromMIB(999, octets, error));
    EXPECT_THAT(m_device.notification.TakeErrors(), ElementsAre(HasSubstr("object 999")));

    m_device.parent.Inject("CommunicationError FmsRead", 1);
    EXPECT_THROW(m_communication.FMSReadFromMIB(271, octets, error), CBaseException);
    EXPECT_THAT(m_device.services.TakeErrors(), IsEmpty()) << "it stands in the log of the process";
    m_device.parent.Inject("CommunicationError FmsRead", 1);
    // The overload with a further number reports the same fault to the services as well, which the
    // shorter one does not.
    EXPECT_THROW(m_communication.FMSReadFromMIB(271, 1, octets, error), CBaseException);
    EXPECT_THAT(m_device.services.TakeErrors(), ElementsAre(HasSubstr("with synchronizer!")));
    EXPECT_THAT(m_device.notification.TakeErrors(),
                ElementsAre(HasSubstr("did not carry out"), HasSubstr("did not carry out")));
}

TEST_F(FFCommunicationService, PassesQuestionsOn)
{
    _bstr_t vendor, model, revision;
    CFmsServiceError error;
    m_device.access.Connect();
    EXPECT_TRUE(m_communication.FMSIdentify(L"FB_VFD", vendor, model, revision, error, false));
    EXPECT_EQ(Text(model), "Qerit500");

    // The last argument sends the answer to the user interfaces too. The list holds one entry, so
    // the call before, with false, has sent nothing there.
    EXPECT_TRUE(m_communication.FMSIdentify(L"FB_VFD", vendor, model, revision, error, true));
    EXPECT_THAT(m_device.userInterfaces.Take(), ElementsAre(HasSubstr("Qerit500")));

    // A failed question returns false in both forms and tells the user once, with no document for
    // the user interfaces.
    for (const bool raw : {false, true})
    {
        m_device.parent.Inject("Fail FmsIdentify", 1);
        EXPECT_FALSE(m_communication.FMSIdentify(L"FB_VFD", vendor, model, revision, error, raw));
        EXPECT_THAT(m_device.notification.TakeErrors(),
                    ElementsAre(HasSubstr("did not carry out a request. ")));
        EXPECT_THAT(m_device.userInterfaces.Take(), IsEmpty());
    }
}
}  // namespace

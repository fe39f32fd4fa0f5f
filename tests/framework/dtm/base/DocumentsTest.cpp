/*
 * Tests the XML documents that a DTM exchanges with its frame: information, parameters, functions,
 * identification and status. A test creates a DTM against a recording frame, steers the
 * device-specific side through the hooks and the frame's side through answers and refusals, and
 * then compares the returned document, the frame's recorded calls and sometimes the log. Taking
 * the calls empties their record, so a list of calls covers just what has happened since the last
 * take. What the DTM asks for during its creation, such as the schema path, has to be answered
 * before Create.
 */
#include "tests/framework/dtm/base/TestDTM.h"

#include "framework/foundation/StreamWrapper.h"
#include "tests/support/Parsed.h"
#include "tests/support/TemporaryDirectory.h"

using testing::ElementsAre;
using testing::ElementsAreArray;
using testing::HasSubstr;

namespace
{
struct Documents : CDTMTest
{
    _bstr_t GetParameters() { return Fetch(frame.GetDtm(), &IDtmParameter::GetParameters, _bstr_t(L"FDT")); }
    bool SetParameters(const _bstr_t& text)
    {
        return Ask(frame.GetDtm(), &IDtmParameter::SetParameters, _bstr_t(L"FDT"), text);
    }
};

// Builds the parameter document expected back from the DTM, whereas WriteParameters supplies what
// the frame sends. The texts go between apostrophes without escaping, so a value containing an
// apostrophe, < or & would spoil the XML.
_bstr_t WriteOwnParameters(const _bstr_t& tag, const _bstr_t& storageState, const _bstr_t& dataSetState)
{
    return L"<FDT xmlns='x-schema:DTMParameterSchema.xml' xmlns:fdt='x-schema:FDTDataTypesSchema.xml' "
           L"fdt:storageState='" +
           storageState + L"' fdt:dataSetState='" + dataSetState + L"'>" + WriteDeviceType() +
           L"<DtmDevice fdt:tag='" + tag + L"'/></FDT>";
}
}  // namespace

TEST_F(Documents, InformationIsBuiltUnlessTheDeviceDTMHasAFinishedOne)
{
    Create();
    EXPECT_EQ(Parsed(Fetch(frame.GetDtm(), &IDtmInformation::GetInformation)),
              Parsed(L"<FDT xmlns='x-schema:DTMInformationSchema.xml'><DtmInfo><DtmDeviceTypes>" +
                     WriteDeviceType() + L"</DtmDeviceTypes></DtmInfo></FDT>"));

    // A finished document from the hook replaces the built one. The texts are compared directly
    // here, without Parsed, so a change in the way it is written would show too.
    hooks.information = L"<Finished/>";
    EXPECT_EQ(Text(Fetch(frame.GetDtm(), &IDtmInformation::GetInformation)), "<Finished/>");
}

// Gives the DTM a schema of the test's own and feeds it documents through the information hook,
// which the DTM would otherwise pass on unchanged.
TEST_F(Documents, OnlyADocumentThatTheFramesSchemaRefusesIsFiltered)
{
    const CTemporaryDirectory schemas;
    // The closed model allows no attributes beyond the declared ones: major has to be present,
    // build may be, and release and minor are unknown.
    schemas.Write(L"Old.xml", R"(<Schema name="Old" xmlns="urn:schemas-microsoft-com:xml-data">
        <ElementType name="FDTVersion" content="empty" model="closed">
          <AttributeType name="major"/><attribute type="major" required="yes"/>
          <AttributeType name="build"/><attribute type="build"/>
        </ElementType></Schema>)");
    // Has to come before Create, because the DTM asks for the schema path while it is being
    // created.
    frame.Answer("GetXMLSchemaPath", Text(schemas.GetPath(L"")));
    Create();

    struct Case
    {
        const wchar_t* given;
        const wchar_t* returned;
        bool isValid;
    };
    // The first document fits and keeps both attributes. In the second, release is unknown, and
    // the declared build that follows it goes as well, which leaves major='1', a valid document.
    // The third lacks the required major, so dropping release cannot make it valid, and the
    // complaint has to appear in the log.
    const Case cases[] = {
        {L"major='1' build='3'",             L"major='1' build='3'", true },
        {L"major='1' release='2' build='3'", L"major='1'",           true },
        {L"minor='1' release='2'",           L"minor='1'",           false},
    };
    const auto write = [](const _bstr_t& attributes)
    { return L"<FDTVersion xmlns='x-schema:Old.xml' " + attributes + L"/>"; };
    for (const Case& c : cases)
    {
        SCOPED_TRACE(Text(c.given));
        hooks.information = write(c.given);
        EXPECT_EQ(Parsed(Fetch(frame.GetDtm(), &IDtmInformation::GetInformation)), Parsed(write(c.returned)));
        // find gives npos when the log has no validation message, so the comparison is true
        // exactly when the log is silent, and that must agree with isValid.
        EXPECT_EQ(TakeLog().find("XML validation at -->CDTMBase::_GetInformation") == std::string::npos,
                  c.isValid);
    }
}

// Both schemas declare FDT as empty and closed, so a real document with attributes or child
// elements is bound to be refused. The log then names the filter that has handled it.
TEST_F(Documents, ParametersAndFunctionsEachGoThroughTheirOwnFilter)
{
    const CTemporaryDirectory schemas;
    for (const wchar_t* name : {L"DTMParameterSchema.xml", L"DTMFunctionsSchema.xml"})
        schemas.Write(name, R"(<Schema name="Strict" xmlns="urn:schemas-microsoft-com:xml-data">
            <ElementType name="FDT" content="empty" model="closed"/></Schema>)");
    frame.Answer("GetXMLSchemaPath", Text(schemas.GetPath(L"")));
    Create();

    // The returned document does not matter here, only the log entry that the request causes.
    GetParameters();
    EXPECT_THAT(TakeLog(LOG_LEVEL_INFO), HasSubstr(" in ParameterDocument"));
    Fetch(frame.GetDtm(), &IDtm::GetFunctions, _bstr_t(OperationPhaseDocument));
    EXPECT_THAT(TakeLog(LOG_LEVEL_INFO), HasSubstr(" in FunctionsDocument"));
}

// Follows one change of the parameters from transient to persistent: set by the frame, written as
// a copy, saved, and read again by a second DTM.
TEST_F(Documents, FramesParametersAreStoredAndShown)
{
    Create();
    frame.SaveLate();
    EXPECT_EQ(Parsed(GetParameters()), Parsed(WriteOwnParameters(L"New tag", L"persistent", L"default")));

    EXPECT_TRUE(SetParameters(WriteParameters(L"{FV-101}")));
    EXPECT_EQ(Parsed(GetParameters()),
              Parsed(WriteOwnParameters(L"{FV-101}", L"transient", L"validModified")));
    // The change is not stored yet, so the DTM still holds the lock that it took for
    // SetParameters.
    EXPECT_TRUE(frame.IsLocked());

    // FALSE leaves the changed mark in place: the stream gets the data, but IsDirty goes on
    // answering S_OK, which means changed. The lock is given back all the same.
    EXPECT_EQ(Get<IPersistStreamInitPtr>()->Save(CStreamWrapper::CreateMemoryStream(), FALSE), S_OK);
    EXPECT_EQ(Get<IPersistStreamInitPtr>()->IsDirty(), S_OK) << "that was only a copy";
    EXPECT_FALSE(frame.IsLocked());

    frame.Save();
    // A new DTM has nothing but the stored data set to go by, so the tag and validModified must
    // both have been saved with it.
    Make();
    frame.Open(frame.GetDtm());
    EXPECT_EQ(Parsed(GetParameters()),
              Parsed(WriteOwnParameters(L"{FV-101}", L"persistent", L"validModified")));
}

// Lists the ways in which SetParameters can end without a change. The recorded calls show how far
// each one gets: the user level and malformed XML are refused before the lock is requested, a
// wrong root element and a failing hook after it, and then the lock has to be returned.
TEST_F(Documents, ParametersThatAreNotTakenChangeNothing)
{
    struct Case
    {
        const char* name;
        std::function<void()> prepare;
        _bstr_t document;
        bool answer;
        std::vector<std::string> calls;
    };
    const _bstr_t good = WriteParameters(L"Tag");
    // The frame gets one message made of two descriptions joined by a space: that the document was
    // refused, and then the reason.
    const auto refused = [](ErrorCode reason)
    {
        const _bstr_t text = CBaseException("", ErrorParameterDocumentRefused).GetDescription();
        return "OnErrorMessage(" + Text(text + L" " + CBaseException("", reason).GetDescription()) + ")";
    };
    const std::string hook = "SetParameterDocument";
    // Config is accepted only in Running, so the state is set back first. Config then leaves
    // Running again, which SetParameters and the closing GetParameters need.
    const auto asObserver = [&]
    {
        dtm->SetState(DtmState::Running, true, {});
        Ask(frame.GetDtm(), &IDtm::Config, Bench::WriteUserInformation("observer"));
    };
    // clang-format off
    const Case cases[] = {
        {"observer",       asObserver,                            good,        false, {refused(ErrorUserLevel)}},
        {"no XML",         [] {},                                 L"<FDT",     false, {refused(ErrorInvalidXml)}},
        {"another schema", [] {},                                 L"<Other/>", false, {"LockDataSet", refused(ErrorInvalidXml), "UnlockDataSet"}},
        {"hook fails",     [&] { hooks.Fail(hook); },             good,        false, {"LockDataSet", refused(ErrorStandardException), "UnlockDataSet"}},
        {"nothing new",    [&] { hooks.Refuse(hook); },           good,        true,  {"LockDataSet", "UnlockDataSet"}},
        {"no lock",        [&] { frame.Refuse("LockDataSet"); },  good,        false, {"LockDataSet"}},
    };
    // clang-format on
    for (const Case& c : cases)
    {
        SCOPED_TRACE(c.name);
        // Removes the hook answers of the previous case; otherwise "hook fails" would also decide
        // the result of "nothing new".
        hooks.answers.clear();
        Create();
        c.prepare();

        EXPECT_EQ(SetParameters(c.document), c.answer);
        EXPECT_THAT(frame.TakeCalls(), ElementsAreArray(c.calls));
        // Holds for "nothing new" too, where the answer is true: the hook has found nothing to
        // take over, so no SaveRequest follows and the old tag stays.
        EXPECT_EQ(Parsed(GetParameters()), Parsed(WriteOwnParameters(L"New tag", L"persistent", L"default")));
    }
}

// After another party's lock has been announced, the DTM must be able to publish as soon as the
// frame grants the lock, whether or not the end of the foreign lock has been announced.
TEST_F(Documents, NoSaveIsRequestedWhileSomebodyElseHasTheDataSet)
{
    Create();
    for (const bool isEndTold : {true, false})
    {
        SCOPED_TRACE(isEndTold);
        Get<IFdtEventsPtr>()->OnLockDataSet(nullptr, nullptr);
        // The two passes use different values so that the second one also has a change to publish.
        dtm->deviceData.SetValue(isEndTold ? L"Changed data" : L"More changes");
        frame.Refuse("LockDataSet");
        dtm->LockPublishUnlockSequence();
        EXPECT_THAT(frame.TakeCalls(), ElementsAre("LockDataSet"));

        if (isEndTold)
        {
            // The event alone starts no publishing: the list of calls below contains a single
            // LockDataSet, the one from the sequence that follows.
            EXPECT_FALSE(Ask(frame.GetDtm(), &IFdtEvents::OnUnlockDataSet, nullptr, nullptr));
        }
        frame.Accept("LockDataSet");
        dtm->LockPublishUnlockSequence();
        EXPECT_THAT(frame.TakeCalls(),
                    ElementsAre("LockDataSet", "SaveRequest", "OnParameterChanged()", "UnlockDataSet"));
    }
}

TEST_F(Documents, LockGoesBackAfterAFailedPublish)
{
    Create();
    // Without device data publishing fails after the lock has been granted. Neither SaveRequest
    // nor OnParameterChanged may follow, but UnlockDataSet must, or the data set would stay
    // locked.
    dtm->deviceData.SetValue({});
    dtm->LockPublishUnlockSequence();

    EXPECT_THAT(frame.TakeCalls(), ElementsAre("LockDataSet", "UnlockDataSet"));
    EXPECT_THAT(TakeLog(), HasSubstr("CDTMBase::LockPublishUnlockSequence"));
}

// The protocol Other is refused for the default device type, but accepted for a Valve written with
// that protocol. That last case still returns a document, although the frame is told that there is
// no schema for the protocol.
TEST_F(Documents, IdentificationNeedsAKnownProtocolAndDeviceType)
{
    struct Case
    {
        _bstr_t deviceType;
        _bstr_t protocol;
        const char* text;
        std::vector<std::string> calls;
    };
    // clang-format off
    const Case cases[] = {
        {WriteDeviceType(),                   ProtocolId, "<Identification/>", {}},
        {WriteDeviceType(),                   L"Other",   "",                  {ErrorEvent(ErrorProtocolNotSupported)}},
        {WriteDeviceType(L"Pump"),            ProtocolId, "",                  {ErrorEvent(ErrorDeviceTypeNotSupported)}},
        {WriteDeviceType(L"Valve", L"Other"), L"Other",   "<Identification/>", {ErrorEvent(ErrorNoProtocolSchema)}},
    };
    // clang-format on
    Create();
    for (const Case& c : cases)
    {
        // The cases have no names, so the distance from the start of the array serves as their
        // number in a failure message.
        SCOPED_TRACE(&c - cases);
        EXPECT_EQ(Text(Fetch(frame.GetDtm(), &IDtmInformation2::GetDeviceIdentificationInformation,
                             c.deviceType, c.protocol)),
                  c.text);
        EXPECT_EQ(frame.TakeCalls(), c.calls);
    }
}

TEST_F(Documents, FunctionsFollowTheStateAndAreRun)
{
    Create();
    const auto getFunctions = [&]
    { return Fetch(frame.GetDtm(), &IDtm::GetFunctions, _bstr_t(OperationPhaseDocument)); };
    // Only the second function's enabled attribute varies: it is 0 after creation and 1 once
    // communication is set. The first function stays enabled.
    const auto writeFunctions = [](const _bstr_t& online)
    {
        const _bstr_t status = L"<Status toggle='0' checked='0' hidden='0' separator='0' enabled='";
        return L"<FDT xmlns='x-schema:DTMFunctionsSchema.xml' "
               L"xmlns:fdt='x-schema:FDTDataTypesSchema.xml'><Functions label='---' fdt:name='' help=''>"
               L"<Function fdt:name='7' functionId='7' label='Stroke' help='' printable='1' hasGUI='0'>" +
               status +
               L"1'/></Function>"
               L"<Function fdt:name='8' functionId='8' label='Set up' help='' printable='0' hasGUI='1' "
               L"resizable='1'>" +
               status + online + L"'/></Function></Functions></FDT>";
    };
    EXPECT_EQ(Parsed(getFunctions()), Parsed(writeFunctions(L"0")));
    dtm->SetState(DtmState::CommunicationSet, false, {});
    EXPECT_EQ(Parsed(getFunctions()), Parsed(writeFunctions(L"1")));

    // The request itself is still answered with true. The hook's refusal reaches the frame later
    // as false in OnInvokedFunctionFinished, under the invoke id Call.
    hooks.Refuse("ExecuteFunction");
    EXPECT_TRUE(Ask(frame.GetDtm(), &IDtm::InvokeFunctionRequest, _bstr_t(L"Call"),
                    Bench::WriteFunctionCall(CommandFunction)));
    EXPECT_THAT(frame.TakeCalls(), ElementsAre("OnInvokedFunctionFinished(Call, false)"));
    EXPECT_EQ(Text(Fetch(frame.GetDtm(), &IDtmActiveXInformation::GetActiveXGuid,
                         Bench::WriteFunctionCall(ControlFunction))),
              "00000001-0002-0003-0004-000000000005");

    dtm->SignalPrint(CommandFunction, true);
    // at throws if no OnPrint was recorded, so the test fails instead of reading past the end. The
    // recorded call document is then parsed back to the function number.
    const _bstr_t call = frame.GetCalls("OnPrint").at(0).arguments.at(0).c_str();
    EXPECT_EQ(CFunctionManagerImpl::GetFunctionId(call), CommandFunction);
}

TEST_F(Documents, ControlReadsTheStatus)
{
    Make();
    _bstr_t text;
    // A DTM that has been made but not created reports the error and still fills in an empty
    // DTMInfo element, so the caller gets well-formed XML.
    EXPECT_EQ(Get<IDTMBaseServicesPtr>()->GetDTMInfo(text.GetAddress()),
              ErrorCodeHResult(ErrorNotInitialized));
    EXPECT_EQ(Text(text), "<DTMInfo/>");

    Create();
    // The tag contains markup characters on purpose: < and & have to be escaped in the attribute,
    // while > may stay as it is.
    dtm->tag.SetValue(L"<A & B>");
    dtm->SetDataSetState(DataSetAllDataLoaded);
    Ask(frame.GetDtm(), &IDtm::PrivateDialogEnabled, VARIANT_TRUE);
    EXPECT_EQ(Parsed(Fetch(frame.GetDtm(), &IDTMBaseServices::GetDTMInfo)),
              Parsed(L"<DTMInfo state='Configured' dataSetState='allDataLoaded' tag='&lt;A &amp; B>' "
                     L"deviceDescription='' name='Valve' userLevel='planningEngineer' "
                     L"isPrivateDialogEnabled='1' modifiedInDevice='0'/>"));
}

TEST_F(Documents, ItemsGoToTheHooksAndTheirFailuresToTheCaller)
{
    Create();
    const _bstr_t name = L"Item";
    _variant_t value;
    EXPECT_TRUE(Ask(frame.GetDtm(), &IDTMBaseServices::SetItem, name, _variant_t(L"Value")));
    EXPECT_EQ(Get<IDTMBaseServicesPtr>()->GetItem(name, value.GetAddress()), S_OK);
    EXPECT_EQ(Text(value.bstrVal), "Value");

    const CBaseException failure("Hook", ErrorItemNotFound);
    // The return type has to be written out, because a body that only throws would be deduced as
    // void and would not fit a hook that answers with bool.
    hooks.answers["GetItem"] = [&]() -> bool { throw failure; };
    EXPECT_EQ(Get<IDTMBaseServicesPtr>()->GetItem(name, value.GetAddress()),
              ErrorCodeHResult(ErrorItemNotFound));
    IErrorInfoPtr error;
    // GetErrorInfo hands over the thread's error object and clears it, so it has to follow the
    // failing call directly. It gives S_FALSE and no object when nothing was set, hence the
    // assertion before the pointer is used.
    ASSERT_EQ(GetErrorInfo(0, &error), S_OK);
    _bstr_t description;
    error->GetDescription(description.GetAddress());
    EXPECT_EQ(Text(description), Text(failure.GetDescription()));
}

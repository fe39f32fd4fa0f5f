#include "tests/framework/core/CoreTest.h"

#include "DeviceModel/model/FFDeviceModel.h"
#include "DeviceModel/parameters/PrimitiveParameter.h"
#include "DeviceModel/services/PersistenceService.h"
#include "DeviceModel/ui/MenuBuilder.h"
#include "DtmSpecific/blocks/DeviceIdentity.h"
#include "DtmSpecific/ids/ParameterIds.h"
#include "framework/documents/DTMInformationDocument.h"
#include "framework/foundation/LanguageSupport.h"
#include "framework/foundation/Path.h"
#include "framework/foundation/ProcessObjects.h"
#include "framework/foundation/StringUtilities.h"
#include "framework/foundation/UINotificationId.h"
#include "tests/support/Parsed.h"

using testing::AllOf;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::IsSupersetOf;
using testing::Not;

namespace
{
std::vector<std::string> GetValues(const _bstr_t& document, const wchar_t* attributes)
{
    std::vector<std::string> values;
    for (const IXMLDOMNodePtr& attribute : SelectNodes(LoadXml(document), attributes))
        values.push_back(Text(GetNodeValue(attribute)));
    return values;
}

class Start : public CCoreTest
{
protected:
    IVirtualMemory& GetDataSet(DataSetId id) { return *core->GetDeviceModel().GetParameters().Get(id); }
    CPrimitiveParameter& GetOnline(ParameterID id)
    {
        return *GetDataSet(OnlineDataSet).GetPrimitiveParameter(id);
    }

    _bstr_t GetFunctions()
    {
        return Fetch(
            frame.GetDtm(), &IDtm::GetFunctions,
            _bstr_t(L"<FDT xmlns='x-schema:FDTOperationPhaseSchema.xml' operationPhase='engineering'/>"));
    }

    bool Invoke(long function)
    {
        return Ask(frame.GetDtm(), &IDtm::InvokeFunctionRequest, _bstr_t(L"call"),
                   Bench::WriteFunctionCall(function));
    }
};
}  // namespace

TEST_F(Start, OffersItsDeviceTypeWithIconAndIdentification)
{
    Create();
    const _bstr_t information = Fetch(frame.GetDtm(), &IDtmInformation::GetInformation);
    EXPECT_THAT(GetValues(information, L"//fdt:VersionInformation/@name"),
                ElementsAre("Qerit500 FF DTM", "Qerit500"));

    CDTMInformationDocumentImpl document;
    CDeviceType type;
    document.LoadTemplate(information);
    document.GetDeviceType(0, type);
    EXPECT_TRUE(FileExists(type.GetDeviceIcon(GraphicStateNone)));

    const _bstr_t identification =
        Fetch(frame.GetDtm(), &IDtmInformation2::GetDeviceIdentificationInformation,
              Bench::GetFirstDeviceType(frame.GetDtm()), _bstr_t(L"036D1691-387B-11D4-86E1-00E0987270B9"));
    EXPECT_THAT(Parsed(identification),
                AllOf(HasSubstr("FDT{x-schema:FdtFFDeviceIdentSchema.xml}"),
                      HasSubstr("deviceTypeId='" + std::to_string(ExpectedIdentity.deviceType) + "'")));
}

TEST_F(Start, RefusesAnotherDeviceTypeAndThenTakesItsOwn)
{
    Create();
    const _bstr_t own = Bench::GetFirstDeviceType(frame.GetDtm());
    const IUnknownPtr dtm = MakeDTM();
    EXPECT_THROW(frame.Create(dtm, CStringUtilities::Replace(own, L"Qerit500", L"QERIT500")),
                 std::runtime_error);
    EXPECT_THROW(core->GetDeviceModel(), CBaseException);

    ASSERT_TRUE(Ask(dtm, &IDtm::InitNew, own));
    ASSERT_TRUE(Ask(dtm, &IDtm::Config, Bench::WriteUserInformation()));
    EXPECT_EQ(Text(core->GetInstanceText()), "Qerit500");
}

TEST_F(Start, StoresTagBusInformationAndDataSetsInThisOrder)
{
    Create();
    frame.Save();
    const std::string& octets = frame.GetProject().Get("FV-101");
    const auto find = [&](std::wstring_view text)
    { return octets.rfind(std::string_view(reinterpret_cast<const char*>(text.data()), text.size() * 2)); };

    const size_t tag = find(std::wstring_view(L"\x10\0Qerit500", 10));  // after its length
    EXPECT_LT(tag, find(L"<BusInformation"));
    EXPECT_LT(find(L"<BusInformation"), find(L"<DeviceModel"));
    EXPECT_NE(find(L"<DeviceModel"), std::string::npos);
}

TEST_F(Start, ADeviceModelThatCannotBeWrittenLeavesTheStoredOne)
{
    struct CFailing : CStringObject
    {
        _bstr_t WriteToXML() override { throw std::bad_alloc(); }
    } failing;
    Create();
    frame.Save();
    const std::string before = frame.GetProject().Get("FV-101");

    core->GetDeviceModel().GetPersistenceService().RegisterAdditionalData(failing, L"Failing");
    EXPECT_THROW(core->GetPersistenceManager().Publish(false, true), CBaseException);
    frame.Save();
    EXPECT_TRUE(frame.GetProject().Get("FV-101") == before);
    frame.Release();
}

TEST_F(Start, PreparesTheDataSets)
{
    Create();
    for (DataSetId id : {OfflineDataSet, OnlineDataSet})
        EXPECT_EQ(GetDataSet(id).GetPrimitiveParameter(Ids::Device::NODE_ID)->GetValueWrapper()->GetUInt8(),
                  32);
    EXPECT_THAT(GetDataSet(OnlineDataSet).GetParameterIdsWithUpdaters(),
                IsSupersetOf({Ids::RB::BLOCK_TAG, Ids::AOTB::BLOCK_TAG, Ids::AO::BLOCK_TAG,
                              Ids::PID1::BLOCK_TAG, Ids::PID2::BLOCK_TAG, Ids::DIAG::BLOCK_TAG}));

    EXPECT_THAT(GetDataSet(OnlineDataSet).GetModifiedParameterIds(), IsEmpty());
    GetOnline(Ids::AO::STRATEGY).GetValueWrapper()->SetUInt16(7);
    EXPECT_THAT(GetDataSet(OnlineDataSet).GetModifiedParameterIds(), ElementsAre(Ids::AO::STRATEGY));
}

TEST_F(Start, ShowsOneOfTheTwoNodeAddresses)
{
    for (bool ofDevice : {false, true})
    {
        const IUnknownPtr dtm = MakeDTM();
        core->GetSettings().useDeviceAddressAsNodeAddress = ofDevice;
        frame.Create(dtm);
        EXPECT_EQ(GetOnline(Ids::Device::NODE_ID).IsVisible(), !ofDevice);
        EXPECT_EQ(GetOnline(Ids::Device::NODE_ID_IN_DEVICE).IsVisible(), ofDevice);
    }
}

TEST_F(Start, GivesThePagesTheirOwnHelpTopics)
{
    Create();
    const IMenuBuilder& menus = *core->GetDeviceModel().GetMenuBuilder();
    std::set<long> topics;
    for (long id = 1005000; id < 1005040; id++)
        if (const IMenuItem* item = menus.GetMenuItem(id); item && item->GetHelpContextId() >= 100)
            topics.insert(item->GetHelpContextId());
    EXPECT_EQ(topics.size(), 23u);
    EXPECT_EQ(menus.GetMenuItem(1005034)->GetHelpContextId(), 102);
}

TEST_F(Start, ListsTheOnlineFunctionForAConnectionAndTheAboutBoxAlways)
{
    Create();
    EXPECT_THAT(GetValues(GetFunctions(), L"//*/@functionId"), ElementsAre("3", "10"));
    EXPECT_THAT(GetValues(GetFunctions(), L"//Status/@enabled"), ElementsAre("0", "1"));
    EXPECT_THAT(Text(GetFunctions()), AllOf(HasSubstr("Online parameterization"), Not(HasSubstr("##"))));
    EXPECT_FALSE(Invoke(211));

    Connect();
    EXPECT_THAT(GetValues(GetFunctions(), L"//Status/@enabled"), ElementsAre("1", "1"));
    const std::pair<long, const char*> controls[] = {
        {3,   "Qerit_FF_ZODOvovid.UICtrl"             },
        {10,  "CreditsPane.UICtrl"                    },
        {200, "{E6213558-D9E0-4d61-BCB7-2F81576AD2FD}"}
    };
    for (const auto& [id, progId] : controls)
        EXPECT_EQ(Text(Fetch(frame.GetDtm(), &IDtmActiveXInformation::GetActiveXProgId,
                             Bench::WriteFunctionCall(id))),
                  progId);
}

TEST_F(Start, TestFunctionsSwitchTheErrorOfTheirBlock)
{
    const IUnknownPtr dtm = MakeDTM();
    core->GetSettings().showFunctionsForTesting = true;
    frame.Create(dtm);
    OpenControl();
    EXPECT_THAT(GetValues(GetFunctions(), L"//*/@functionId"),
                AllOf(testing::SizeIs(14), IsSupersetOf({"201", "212", "3", "10"})));

    long function = 201;
    for (ParameterID error : {Ids::RB::BLOCK_ERR, Ids::AOTB::BLOCK_ERR, Ids::AO::BLOCK_ERR,
                              Ids::PID1::BLOCK_ERR, Ids::PID2::BLOCK_ERR, Ids::DIAG::BLOCK_ERR})
        for (int value : {1, 0})
        {
            SCOPED_TRACE(function);
            frame.TakeCalls();
            EXPECT_TRUE(Invoke(function++));
            EXPECT_EQ(GetOnline(error).GetValueWrapper()->GetUInt16(), value);
            EXPECT_THAT(TakeUpdates(), Contains(CRecordingControl::Update{UINotifyRebuildUserInterface, ""}));
            EXPECT_THAT(frame.TakeCalls(), ElementsAre("OnInvokedFunctionFinished(call, false)"));
        }
}

TEST_F(Start, TellsItsControlsOnlyOfALanguageThatIsAnother)
{
    Create();
    OpenControl();
    TakeUpdates();
    const CRecordingControl::Update changed{UINotifyDTMInfo, "<DTMInfo languageChanged='1'/>"};

    constexpr long Latin = 1142;  // which nobody will list
    EXPECT_TRUE(Ask(frame.GetDtm(), &IDtm::SetLanguage, Latin));
    EXPECT_EQ(Text(GetLanguageSupport().GetLanguage()), "9");
    EXPECT_THAT(TakeUpdates(), ElementsAre(changed));

    EXPECT_TRUE(Ask(frame.GetDtm(), &IDtm::SetLanguage, 2057));
    EXPECT_THAT(TakeUpdates(), IsEmpty());
}

/*
 * Reads and writes the named items of a DTM through IDTMBaseServices, as a frame application does.
 * The fixture creates the DTM in its constructor, and the tests that need the device or the worker
 * call Connect themselves. Get and GetText read an item, Set writes one, and some names act on
 * being set: they switch the layout, print or show help. The effects are then looked up in the
 * layout, in the queue or in the calls that the frame has recorded.
 */
#include "tests/framework/core/CoreTest.h"

#include "Product.h"
#include "framework/foundation/Path.h"

using testing::HasSubstr;
using testing::Not;

namespace
{
class Items : public CCoreTest
{
protected:
    Items() { Create(); }

    _variant_t Get(const wchar_t* name)
    {
        _variant_t value;
        // A failed call is reported but doesn't end the test; the caller then gets whatever the
        // variant holds, which starts as VT_EMPTY.
        EXPECT_EQ(IDTMBaseServicesPtr(frame.GetDtm())->GetItem(_bstr_t(name), &value), S_OK);
        return value;
    }

    std::string GetText(const wchar_t* name)
    {
        const _variant_t value = Get(name);
        // The substitute keeps an item of another type, or an unknown one, from passing as the
        // empty text that CompanyHomePageURL must have.
        return value.vt == VT_BSTR ? Text(value.bstrVal) : "no text";
    }

    // An empty variant is enough for names that are mere commands, such as ShowBlockLevelUI.
    bool Set(const wchar_t* name, const _variant_t& value = {})
    {
        return Ask(frame.GetDtm(), &IDTMBaseServices::SetItem, _bstr_t(name), value);
    }
};
}  // namespace

TEST_F(Items, DescribeTheDevice)
{
    const std::pair<const wchar_t*, std::string> texts[] = {
        {L"CompanyHomePageURL", ""                  },
        {L"DeviceCategory",     "Valve positioner"  },
        {L"Manufacturer",       Text(L"" MAKER_TEXT)},
        {L"DTMVersion",         "1.0"               },
        {L"DTMNodeAddress",     "32"                },
        {L"NodeAddressParamId", "117440512"         },
        {L"PDTagParamId",       "117440513"         },
    };
    for (const auto& [name, text] : texts) EXPECT_EQ(GetText(name), text) << Text(name);

    const std::pair<const wchar_t*, const char*> files[] = {
        {L"CompanyLogoPath", "Logo.bmp"    },
        {L"DeviceImagePath", "Qerit500.bmp"},
        {L"ABOUT_VIEW_URL",  "About.html"  }
    };
    for (const auto& [name, file] : files)
    {
        EXPECT_THAT(GetText(name), testing::EndsWith(file));
        EXPECT_TRUE(FileExists(GetText(name).c_str())) << file;
    }
    EXPECT_THAT(GetText(L"BusInfo"), HasSubstr("thisNode=\"32\""));
    // Names are case-sensitive. Reading an unknown one still returns S_OK, so the empty variant is
    // the sole sign of it.
    EXPECT_EQ(Get(L"businfo").vt, VT_EMPTY);
}

TEST_F(Items, HandOutTheSettings)
{
    // The values go by position, so a field inserted into the settings shifts them. The five
    // intervals get 1 to 5, all different, so that two mixed up would show.
    core->GetSettings() = {{}, {}, {}, 1, true, 2, 3, 4, 5, 0, 0, 0, false, true, false};
    DWORD expected = 1;
    for (const wchar_t* name :
         {L"CyclicTimeInterval", L"CyclicTimeIntervalForIdentification",
          L"CyclicTimeIntervalForIdentificationNodeAddress", L"CyclicTimeIntervalForDeviceStatusIcon",
          L"CyclicTimeIntervalForDeviceConditionIcon"})
    {
        // The type is checked too, because ulVal is just one member of the variant's union.
        EXPECT_EQ(Get(name).vt, VT_UI4);
        EXPECT_EQ(Get(name).ulVal, expected++) << Text(name);
    }
    EXPECT_TRUE(Get(L"IsUseDeviceAddressAsNodeAddress") == _variant_t(true));
    EXPECT_TRUE(Get(L"IsShowingBlockExecution") == _variant_t(false));
}

TEST_F(Items, SayWhetherTheDeviceIsKnownAndGiveARefusedOneAnotherChance)
{
    // Two digits, identity first: "11" means that both are needed, "00" neither.
    const auto getNeeds = [&]
    { return GetText(L"IsIdentityCheckNeeded") + GetText(L"IsConsistencyUploadNeeded"); };
    Connect();
    parent.Inject("WrongDevice");
    Request(EditSessionRequestType::ConsistencyUpload);
    WaitForWorker();
    EXPECT_EQ(getNeeds(), "11");

    parent.ClearFaults();
    Request(EditSessionRequestType::ConsistencyUpload);
    WaitForWorker();
    EXPECT_EQ(getNeeds(), "00");
    // Asked again, because reading must not change the answer.
    EXPECT_EQ(getNeeds(), "00");
}

TEST_F(Items, ChooseTheLevelOfTheUserInterface)
{
    const auto getLayout = [&]
    {
        return Text(Fetch(frame.GetDtm(), &IParameterAccess::GetLayoutDescription,
                          _bstr_t(OnlineControlProgId), UIModeOnline));
    };
    EXPECT_TRUE(Set(L"ShowBlockLevelUI"));
    // The same id is absent at block level and present at device level, so the second Set must
    // have replaced the first.
    EXPECT_THAT(getLayout(), Not(HasSubstr("1005013")));
    EXPECT_TRUE(Set(L"ShowDeviceLevelUI"));
    EXPECT_THAT(getLayout(), HasSubstr("1005013"));
}

TEST_F(Items, LimitTheQueue)
{
    Connect();
    // While the worker is held, the first request stays in the queue and fills its single place. A
    // free worker could take it out in time for the second to fit.
    WhileWorkerWaits(
        [&]
        {
            EXPECT_TRUE(Set(L"MaxNumberOfWorkerQueueItems", L"1"));
            EXPECT_TRUE(Request(EditSessionRequestType::SMIdentify));
            EXPECT_FALSE(Request(EditSessionRequestType::SMIdentify));
        });
}

TEST_F(Items, AskTheFrameToPrint)
{
    EXPECT_TRUE(Set(L"PrintRequest", 3L));
    EXPECT_THAT(frame.TakeMethods(), testing::Contains("OnPrint"));
}

TEST_F(Items, LookForHelpOnlyWhereDialogsAreAllowed)
{
    Ask(frame.GetDtm(), &IDtm::PrivateDialogEnabled, VARIANT_FALSE);
    EXPECT_TRUE(Set(L"ShowHelp", 100UL));
    Ask(frame.GetDtm(), &IDtm::PrivateDialogEnabled, VARIANT_TRUE);
    EXPECT_FALSE(Set(L"ShowHelp", 100UL));
    // The count covers both calls: with dialogs forbidden the item is accepted silently, and with
    // them allowed it fails with one message.
    EXPECT_THAT(frame.GetCalls("OnErrorMessage"), testing::SizeIs(1)) << "there is no help file";
}

TEST_F(Items, RefuseAnUnknownNameAndAValueThatIsNoNumber)
{
    const IDTMBaseServicesPtr services = frame.GetDtm();
    VARIANT_BOOL result;
    // Differs from ShowHelp in case alone. Unlike GetItem, SetItem answers an unknown name with an
    // error, and calling it directly gives the exact HRESULT to compare.
    EXPECT_EQ(services->SetItem(_bstr_t(L"showhelp"), _variant_t(), &result),
              ErrorCodeHResult(ErrorItemNotFound));
    EXPECT_TRUE(
        FAILED(services->SetItem(_bstr_t(L"MaxNumberOfWorkerQueueItems"), _variant_t(L"many"), &result)));
}

#include "bench/frame/Frame.h"

#include <atomic>
#include <thread>

#include <gmock/gmock.h>
#include <gtest/gtest-spi.h>

#include "platform/com/Object.h"
#include "tests/support/StrictFrame.h"
#include "tests/support/Text.h"

namespace
{
using testing::ElementsAre;
using testing::HasSubstr;

// The least that lives in a frame. Its data set is a text.
class CSmallDtm final : public CComObject<IDtm, IPersistStreamInit, IDtmInformation>
{
public:
    std::vector<std::string> steps;
    std::string refusedStep;
    std::string dataSet;
    _bstr_t deviceType;
    std::function<HRESULT()> afterSave;  // runs once, inside Save, and gives its result

    STDMETHODIMP Environment(BSTR systemTag, IFdtContainer* container, VARIANT_BOOL* result) override
    {
        m_tag = systemTag;
        m_frame = container;
        return Take("Environment", result);
    }
    STDMETHODIMP InitNew(BSTR type, VARIANT_BOOL* result) override
    {
        deviceType = type;
        return Take("InitNew", result);
    }
    STDMETHODIMP PrepareToReleaseCommunication(VARIANT_BOOL* result) override
    {
        Take("PrepareToReleaseCommunication", result);
        return m_frame ? m_frame->OnPreparedToReleaseCommunication(m_tag) : S_OK;
    }
    STDMETHODIMP PrepareToRelease(VARIANT_BOOL* result) override
    {
        Take("PrepareToRelease", result);
        return *result && m_frame ? m_frame->OnPreparedToRelease(m_tag) : S_OK;
    }
    STDMETHODIMP Config(BSTR, VARIANT_BOOL* result) override { return Take("Config", result); }
    STDMETHODIMP SetCommunication(IFdtCommunication*, VARIANT_BOOL* result) override
    {
        return Take("SetCommunication", result);
    }
    STDMETHODIMP ReleaseCommunication(VARIANT_BOOL* result) override
    {
        return Take("ReleaseCommunication", result);
    }
    STDMETHODIMP GetInformation(BSTR* result) override
    {
        *result = SysAllocString(L"<FDT xmlns:fdt='x-schema:FDTDataTypesSchema.xml'><fdt:DtmDeviceType "
                                 L"name='first'/><fdt:DtmDeviceType name='second'/></FDT>");
        return S_OK;
    }

    STDMETHODIMP InitNew() override { return S_OK; }
    STDMETHODIMP Save(IStream* stream, BOOL) override
    {
        stream->Write(dataSet.data(), static_cast<ULONG>(dataSet.size()), nullptr);
        return afterSave ? std::exchange(afterSave, {})() : S_OK;
    }
    STDMETHODIMP Load(IStream* stream) override
    {
        char octets[100];
        ULONG size = 0;
        stream->Read(octets, sizeof octets, &size);
        dataSet.assign(octets, size);
        return S_OK;
    }

    STDMETHODIMP PrepareToDelete(VARIANT_BOOL*) override { return E_NOTIMPL; }
    STDMETHODIMP SetLanguage(long, VARIANT_BOOL*) override { return E_NOTIMPL; }
    STDMETHODIMP GetFunctions(BSTR, BSTR*) override { return E_NOTIMPL; }
    STDMETHODIMP InvokeFunctionRequest(BSTR, BSTR, VARIANT_BOOL*) override { return E_NOTIMPL; }
    STDMETHODIMP PrivateDialogEnabled(VARIANT_BOOL, VARIANT_BOOL*) override { return E_NOTIMPL; }
    STDMETHODIMP GetClassID(CLSID*) override { return E_NOTIMPL; }
    STDMETHODIMP IsDirty() override { return E_NOTIMPL; }
    STDMETHODIMP GetSizeMax(ULARGE_INTEGER*) override { return E_NOTIMPL; }

private:
    HRESULT Take(const char* step, VARIANT_BOOL* result)
    {
        steps.push_back(step);
        *result = step == refusedStep ? VARIANT_FALSE : VARIANT_TRUE;
        return S_OK;
    }

    _bstr_t m_tag;
    IDtmEventsPtr m_frame;
};

struct Frame : testing::Test
{
    ~Frame() { std::filesystem::remove(path); }

    const std::filesystem::path path =
        std::filesystem::temp_directory_path() / ("Project" + std::to_string(GetCurrentProcessId()));
    CSmallDtm dtm;
    IUnknown* const object = static_cast<IDtm*>(&dtm);
    CStrictFrame frame;
    const _bstr_t tag = frame.GetSystemTag();
    const IFdtContainerPtr container = frame.GetContainer();
    const IDtmEventsPtr events = container;
    VARIANT_BOOL yes = VARIANT_FALSE;
};

TEST_F(Frame, TakesADtmThroughItsLifeOnceAlsoWhenAHandlerHurriesAhead)
{
    for (const bool hurries : {false, true})
    {
        dtm.steps.clear();
        if (hurries) frame.On("OnPreparedToReleaseCommunication", [&] { frame.Release(); });
        frame.Create(object);
        frame.Connect(nullptr);
        frame.Release();
        EXPECT_THAT(dtm.steps,
                    ElementsAre("Environment", "InitNew", "Config", "SetCommunication",
                                "PrepareToReleaseCommunication", "ReleaseCommunication", "PrepareToRelease"));
        EXPECT_FALSE(frame.GetDtm());
    }
    EXPECT_THAT(Text(dtm.deviceType), testing::AllOf(HasSubstr("first"), HasSubstr("xmlns:fdt")));
}

TEST_F(Frame, SaysWhichStepWasRefused)
{
    dtm.refusedStep = "Config";
    EXPECT_THAT([&] { frame.Create(object); },
                testing::ThrowsMessage<std::runtime_error>("Config was refused"));

    dtm.refusedStep = "PrepareToRelease";
    frame.Create(object);
    frame.Close();
    EXPECT_THAT(frame.TakeBreaches(), ElementsAre("PrepareToRelease was refused"));
}

TEST_F(Frame, LeavesNoDtmBehind)
{
    CSmallDtm next;
    next.refusedStep = "InitNew";
    frame.Create(object);
    EXPECT_THROW(frame.Create(next.GetOwnUnknown()), std::runtime_error);
    EXPECT_EQ(dtm.steps.back(), "PrepareToRelease");
    frame.Close();
    EXPECT_EQ(next.steps.back(), "PrepareToRelease");

    frame.LeaveOut(__uuidof(IDtmEvents));
    frame.Create(object);
    frame.Connect(nullptr);
    EXPECT_NO_THROW(frame.Release());
}

TEST_F(Frame, StoresTheNewestDataSetOfSavesInsideEachOther)
{
    frame.Create(object);
    for (const HRESULT inner : {E_FAIL, S_OK})
    {
        dtm.dataSet = "outer";
        dtm.afterSave = [&]
        {
            dtm.dataSet = "inner";
            dtm.afterSave = [&] { return inner; };
            return container->SaveRequest(tag, &yes);
        };
        frame.Save();
        EXPECT_EQ(frame.GetProject().Get("FV-101"), yes ? "inner" : "outer");
        EXPECT_EQ(yes == VARIANT_TRUE, inner == S_OK);
    }
}

TEST_F(Frame, KeepsDataSetsInTheProjectFile)
{
    const std::string octets("\n \"\0\r\n\x1A\xFF", 8);
    {
        CStrictFrame first("FV \"1\"", std::make_shared<Bench::CProject>(path));
        first.GetProject().Put("another", "");
        first.Create(object);
        dtm.dataSet = octets;
        first.GetContainer()->SaveRequest(first.GetSystemTag(), &yes);
    }
    dtm.dataSet.clear();
    CStrictFrame second("FV \"1\"", std::make_shared<Bench::CProject>(path));
    second.Open(object);
    EXPECT_EQ(dtm.dataSet, octets);
    EXPECT_TRUE(second.GetProject().Has("another"));

    std::filesystem::resize_file(path, std::filesystem::file_size(path) - 1);
    EXPECT_THROW(Bench::CProject{path}, std::runtime_error);
}

TEST_F(Frame, AnswersAsItIsTold)
{
    frame.Create(object);
    frame.SaveLate();
    container->SaveRequest(tag, &yes);
    EXPECT_TRUE(yes);
    EXPECT_FALSE(frame.GetProject().Has("FV-101"));

    frame.Refuse("LockDataSet");
    EXPECT_EQ(container->LockDataSet(tag, &yes), S_OK);
    EXPECT_FALSE(yes || frame.IsLocked());

    frame.Fail("OnFunctionChanged");
    EXPECT_EQ(events->OnFunctionChanged(tag), E_FAIL);
    frame.Accept("OnFunctionChanged");
    EXPECT_EQ(events->OnFunctionChanged(tag), S_OK);

    const _bstr_t question =
        L"<FDT xmlns='x-schema:FDTUserMessageSchema.xml'><FDTUserMessage messageDefault='buttonNo'/></FDT>";
    _bstr_t answer;
    IFdtDialogPtr(container)->UserDialog(tag, question, answer.GetAddress());
    EXPECT_THAT(Text(answer), HasSubstr("resultMessage=\"buttonNo\""));
    frame.Press("buttonYes");
    IFdtDialogPtr(container)->UserDialog(tag, question, answer.GetAddress());
    EXPECT_THAT(Text(answer), HasSubstr("resultMessage=\"buttonYes\""));

    frame.LeaveOut(__uuidof(IFdtDialog));
    EXPECT_FALSE(IFdtDialogPtr(container));
    EXPECT_THROW(frame.Refuse("LockDataset"), std::runtime_error);
}

TEST_F(Frame, HasASchemaFolderThatKnowsTheProtocol)
{
    _bstr_t folder;
    container->GetXMLSchemaPath(folder.GetAddress());
    EXPECT_TRUE(std::filesystem::exists(Text(folder) + "\\036D1691-387B-11D4-86E1-00E0987270B9"));
}

TEST_F(Frame, RecordsCallsFromAnotherApartmentAlsoByName)
{
    IStream* stream = nullptr;
    ASSERT_EQ(CoMarshalInterThreadInterfaceInStream(__uuidof(IDtmEvents), events, &stream), S_OK);
    std::atomic<bool> isDone = false;
    std::jthread other(
        [&]
        {
            CoInitialize(nullptr);
            {
                IDtmEventsPtr proxy;
                CoGetInterfaceAndReleaseStream(stream, __uuidof(IDtmEvents),
                                               reinterpret_cast<void**>(&proxy));
                _bstr_t name = L"OnErrorMessage";
                DISPID id = 0;
                proxy->GetIDsOfNames(IID_NULL, &name.GetBSTR(), 1, 0, &id);
                _variant_t arguments[] = {L"Too hot: 90 °C", tag};
                DISPPARAMS parameters{arguments, nullptr, 2, 0};
                proxy->Invoke(id, IID_NULL, 0, DISPATCH_METHOD, &parameters, nullptr, nullptr, nullptr);
                proxy->OnProgress(tag, _bstr_t(L"Loading"), 100, VARIANT_FALSE);
                proxy->OnScanResponse(_bstr_t(L"1"), nullptr);
                IFrameScanEventsPtr(proxy)->OnScanResponse(_bstr_t(L"2"), nullptr);
            }
            CoUninitialize();
            isDone = true;
        });
    EXPECT_TRUE(frame.WaitFor("OnFrameScanResponse"));
    EXPECT_TRUE(Bench::WaitUntil([&] { return isDone.load(); }));
    EXPECT_THAT(frame.TakeCalls(),
                ElementsAre("OnErrorMessage(Too hot: 90 °C)", "OnProgress(Loading, 100, false)",
                            "OnScanResponse(1, )", "OnFrameScanResponse(2, )"));
}

TEST_F(Frame, ComplainsOfEachBreach)
{
    const IFdtTopologyPtr topology = container;
    const _bstr_t child = L"PT-7";
    frame.AddChild("PT-7", object, "FV-101/1");
    IUnknownPtr taken;
    const auto lock = [&] { container->LockDataSet(tag, &yes); };
    const auto unlock = [&] { container->UnlockDataSet(tag, &yes); };
    const auto goodbye = [&] { events->OnPreparedToRelease(tag); };
    const auto change = [&] { events->OnFunctionChanged(tag); };
    const auto show = [&] { events->OnProgress(tag, nullptr, 0, VARIANT_TRUE); };
    const auto showWithOne = [&] { events->OnProgress(tag, nullptr, 0, TRUE); };
    const auto hide = [&] { events->OnProgress(tag, nullptr, 100, VARIANT_FALSE); };
    const auto replace = [&] { frame.Attach(container); };
    const auto take = [&] { topology->GetDtmForSystemTag(child, &taken); };
    const auto giveBack = [&] { topology->ReleaseDtmForSystemTag(child, &yes); };
    const auto mistake = [&] { events->OnFunctionChanged(child); };
    const auto intrude = [&] { std::jthread{change}; };
    const struct
    {
        std::vector<std::function<void()>> calls;
        const char* breach;
    } cases[] = {
        {{lock},                      "left locked"              },
        {{lock, goodbye},             "left locked"              },
        {{lock, lock, unlock},        "locked twice"             },
        {{lock, unlock, unlock},      "without a lock"           },
        {{show},                      "progress display"         },
        {{showWithOne},               "progress display"         },
        {{show, replace, show, hide}, "progress display"         },
        {{goodbye, change},           "after OnPreparedToRelease"},
        {{take},                      "not given back"           },
        {{take, giveBack, giveBack},  "without having been taken"},
        {{mistake},                   "system tag"               },
        {{intrude},                   "another thread"           },
    };
    for (const auto& c : cases)
    {
        frame.Attach(object);
        for (const auto& call : c.calls) call();
        frame.Close();
        EXPECT_THAT(frame.TakeBreaches(), ElementsAre(HasSubstr(c.breach)));
    }
}

TEST(StrictFrame, FailsTheTestInWhichABreachHappens)
{
    const auto live = [](void (*calls)(IFdtContainer&, IDtmEvents&, BSTR))
    {
        CStrictFrame frame;
        calls(frame.GetContainer(), IDtmEventsPtr(frame.GetContainer()), frame.GetSystemTag());
    };
    const auto lock = [](IFdtContainer& container, IDtmEvents&, BSTR tag)
    {
        VARIANT_BOOL locked;
        container.LockDataSet(tag, &locked);
    };
    const auto show = [](IFdtContainer&, IDtmEvents& events, BSTR tag)
    { events.OnProgress(tag, nullptr, 100, VARIANT_TRUE); };
    const auto linger = [](IFdtContainer&, IDtmEvents& events, BSTR tag)
    {
        events.OnPreparedToRelease(tag);
        events.OnFunctionChanged(tag);
    };
    EXPECT_NONFATAL_FAILURE(live(lock), "left locked");
    EXPECT_NONFATAL_FAILURE(live(show), "progress display");
    EXPECT_NONFATAL_FAILURE(live(linger), "after OnPreparedToRelease");
}

TEST_F(Frame, ListsCreatesAndDeletesTheChildrenOfAChannel)
{
    const IFdtTopologyPtr topology = container;
    const _bstr_t channel = L"FV-101/1";
    frame.AddChild("PT-7", object, "FV-101/1");
    frame.AddChild("PT-8", object, "FV-101/2");
    _bstr_t text;
    topology->CreateChild(nullptr, channel, text.GetAddress());
    EXPECT_EQ(Text(text), "Child-1");
    topology->DeleteChild(_bstr_t(L"PT-7"), channel, &yes);
    topology->GetChildNodes(tag, channel, text.GetAddress());
    EXPECT_THAT(Text(text), HasSubstr("List><DtmSystemTag systemTag=\"Child-1\"/></"));

    IUnknownPtr child;
    EXPECT_EQ(topology->GetDtmForSystemTag(_bstr_t(L"PT-7"), &child), E_INVALIDARG);
}
}  // namespace

#include "framework/dtm/base/DTMBase.h"

#include "framework/dtm/base/ChannelCollection.h"
#include "framework/dtm/base/Entry.h"
#include "framework/foundation/LanguageSupport.h"

namespace
{
constexpr wchar_t DefaultLanguage[] = L"1033";  // English

// The DTM as its channels see it. A channel holds this during a call, and with it the DTM's COM object.
class CChannelOwner : public IChannelOwner
{
public:
    CChannelOwner(CDTMBase& dtm, IDtm* object) : m_dtm(dtm), m_object(object) {}

    IDTMStatus& GetStatus() override { return m_dtm; }
    IDTMNotification& GetNotification() override { return m_dtm; }
    IContainerServices& GetContainerServices() override { return m_dtm; }
    CPersistenceManager& GetPersistenceManager() override { return m_dtm.GetPersistenceManager(); }
    void LockPublishUnlockSequence() override { m_dtm.LockPublishUnlockSequence(); }

private:
    CDTMBase& m_dtm;
    const IDtmPtr m_object;
};
}  // namespace

CDTMBase::~CDTMBase()
{
    GetLogger().Log(LOG_LEVEL_LIBRARY_TRACE, {}, "CDTMBase::~CDTMBase", {}, {});
}

bool CDTMBase::Initialize(HMODULE module, IDtm* self)
{
    const CLocation here("CDTMBase::Initialize");
    bool started = false;
    const auto start = [&]
    {
        Start(module, self);
        started = true;  // without its texts the DTM still works
        SetStartLanguage();
    };
    Guard(here, start, GetInstanceText());
    if (!started)
    {
        Terminate();
        m_self = nullptr;
    }
    GetLogger().Log(LOG_LEVEL_LIBRARY_TRACE, GetInstanceText(), here, {}, {});
    return started;
}

void CDTMBase::Start(HMODULE module, IDtm* self)
{
    if (self)
    {
        CreateMessageDecoupler();
        m_self = self;
    }
    m_channelOwner = std::make_shared<CChannelOwner>(*this, self);
    Callback_ConfigureLogging();
    m_impl = std::make_shared<CDTMBaseImpl>();
    m_impl->Initialize(*this, *this, module, m_decoupler.get());
}

void CDTMBase::SetStartLanguage()
{
    _bstr_t language = GetLanguageSupport().GetLanguage();
    if (!language.length()) language = DefaultLanguage;
    Callback_SetLanguage(language);
    m_impl->SetLanguage(language);
}

void CDTMBase::Terminate()
{
    const CEntry entry(*this, "CDTMBase::Terminate");
    m_channelOwner = nullptr;
    if (IsInitialized()) entry.Do([](CDTMBaseImpl& impl) { impl.Terminate(); });
    m_decoupler = nullptr;  // one that has not closed by itself ends without a word
}

bool CDTMBase::CreateMessageDecoupler()
{
    m_decoupler = std::make_unique<CMessageDecoupler>();
    return m_decoupler->Create(this);
}

void CDTMBase::OnDecoupledMessage(UINT message, WPARAM wParam, LPARAM)
{
    if (message != WM_DECOUPLED_MESSAGE) return;

    const std::unique_ptr<const _bstr_t> invokeId(reinterpret_cast<const _bstr_t*>(wParam));
    CloseActiveXRequest(*invokeId, false);
}

void CDTMBase::CreateChannel(IFdtChannelPtr& channel, DWORD flags, CDTMBase& owner,
                             IChannelCommunicationHandler* communication,
                             IChannelSubTopologyHandler* subTopology, DWORD cookie)
{
    CheckInitialized();
    channel = CChannel::Create(flags, owner.m_channelOwner, communication, subTopology, cookie);
}

IFdtChannelCollectionPtr CDTMBase::OnCreateChannelCollection()
{
    const IFdtChannelCollectionPtr satellites = CreateSatelliteChannelCollection();
    return satellites ? satellites : CreateBuiltInChannelCollection();
}

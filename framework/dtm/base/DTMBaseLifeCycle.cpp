#include "framework/dtm/base/DTMBase.h"

#include "framework/dtm/base/Entry.h"
#include "framework/foundation/StringUtilities.h"
#include "framework/foundation/XMLLoader.h"

namespace
{
void Enter(CDTMBaseImpl& impl, DtmState state)
{
    impl.SetState(state, false, {});
}

void RefuseWhileBusy(const CEntry& entry, const CDTMBaseImpl& impl)
{
    if (impl.IsBusy()) throw CBaseException(entry.GetLocation(), ErrorBusy);
}

// After this the frame expects no further call. A control may have taken a lock since PrepareToRelease.
void SayGoodbye(CDTMBaseImpl& impl)
{
    impl.GetPersistenceManager().GiveBackLock();
    impl.SignalPreparedToRelease();
}
}  // namespace

// ---- From the creation to the state Configured ----

HRESULT CDTMBase::_Environment(BSTR systemTag, IFdtContainer* container, VARIANT_BOOL* result)
{
    const auto body = [&](CDTMBaseImpl& impl)
    {
        impl.SetSystemTag(systemTag);
        impl.SetContainer(container);
        AddFrameSchemas();
        Enter(impl, impl.GetState() == DtmState::NewCreated ? DtmState::NewEnabled : DtmState::Running);
        impl.SignalLoadErrors();
        return true;
    };
    return CEntry(*this, "CDTMBase::_Environment", FdtCondition::Environment).Ask(result, body);
}

void CDTMBase::AddFrameSchemas()
{
    const _bstr_t directory = GetImpl()->GetXMLSchemaPath();
    if (directory.length()) GetXMLLoader().AddSchemasFromDirectory(directory, true);
}

HRESULT CDTMBase::_InitNew(BSTR deviceType, VARIANT_BOOL* result)
{
    const CEntry entry(*this, "CDTMBase::_InitNew", FdtCondition::InitNew);
    const auto body = [&](CDTMBaseImpl& impl)
    {
        CDeviceType type(deviceType, &impl);
        if (!Callback_IsDeviceTypeSupported(type))
        {
            SignalErrorCode(impl, ErrorDeviceTypeNotSupported);
            entry.Log(LOG_LEVEL_ERROR, L"Device type was not accepted!", deviceType);
            return false;
        }
        if (impl.GetDeviceType().IsEmpty()) Callback_Initialize(type);
        impl.SetDeviceType(type);

        // The state comes last: in Running the frame could neither try again nor release the DTM.
        impl.GetPersistenceManager().Publish(false, true);
        Enter(impl, DtmState::Running);
        return true;
    };
    return entry.Ask(result, body);
}

HRESULT CDTMBase::_Config(BSTR userInformation, VARIANT_BOOL* result)
{
    const auto body = [&](CDTMBaseImpl& impl)
    {
        impl.SetUserInfo(userInformation);
        Enter(impl, DtmState::Configured);
        return true;
    };
    return CEntry(*this, "CDTMBase::_Config", FdtCondition::Config).Ask(result, body);
}

HRESULT CDTMBase::_SetLanguage(long languageId, VARIANT_BOOL* result)
{
    const auto body = [&](CDTMBaseImpl& impl)
    {
        const _bstr_t language = CConversions::long_to_bstr(languageId);
        if (ToView(language) == ToView(impl.GetLanguage())) return true;

        Callback_SetLanguage(language);
        impl.SetLanguage(language);
        impl.SignalFunctionChanged();
        return true;
    };
    return CEntry(*this, "CDTMBase::_SetLanguage", FdtCondition::SetLanguage).Ask(result, body);
}

// ---- The parent's communication ----

HRESULT CDTMBase::_SetCommunication(IFdtCommunication* communication, VARIANT_BOOL* result)
{
    const CEntry entry(*this, "CDTMBase::_SetCommunication", FdtCondition::SetCommunication);
    const auto body = [&](CDTMBaseImpl& impl)
    {
        impl.SetCommunication(communication);
        Enter(impl, DtmState::CommunicationSet);
        const auto offer = [&] { return Callback_SetCommunication(); };
        if (GuardResult(entry.GetLocation(), false, offer, entry.GetContext())) return true;

        impl.SetCommunication(nullptr);
        Enter(impl, DtmState::Configured);
        return false;
    };
    return entry.Ask(result, body);
}

HRESULT CDTMBase::_PrepareToReleaseCommunication(VARIANT_BOOL* result)
{
    const CEntry entry(*this, "CDTMBase::_PrepareToReleaseCommunication",
                       FdtCondition::PrepareToReleaseCommunication);
    const auto body = [&](CDTMBaseImpl& impl)
    {
        RefuseWhileBusy(entry, impl);
        bool pending = false;
        if (!Callback_PrepareToReleaseCommunication(pending)) return false;

        if (!pending) impl.SignalPreparedToReleaseCommunication();
        return true;
    };
    return entry.Ask(result, body);
}

HRESULT CDTMBase::_ReleaseCommunication(VARIANT_BOOL* result)
{
    const auto body = [&](CDTMBaseImpl& impl)
    {
        if (!Callback_ReleaseCommunication()) return false;

        impl.SetCommunication(nullptr);
        Enter(impl, DtmState::Configured);
        return true;
    };
    return CEntry(*this, "CDTMBase::_ReleaseCommunication", FdtCondition::ReleaseCommunication)
        .Ask(result, body);
}

// ---- The end ----

HRESULT CDTMBase::_PrepareToDelete(VARIANT_BOOL* result)
{
    const CEntry entry(*this, "CDTMBase::_PrepareToDelete", FdtCondition::PrepareToDelete);
    const auto body = [&](CDTMBaseImpl& impl)
    {
        RefuseWhileBusy(entry, impl);
        if (!Callback_PrepareToDelete()) return false;
        if (impl.GetUIManager().HasOpenControls()) throw CBaseException(entry.GetLocation(), ErrorOpenViews);

        Enter(impl, DtmState::Destroyed);
        return true;
    };
    return entry.Ask(result, body);
}

HRESULT CDTMBase::_PrepareToRelease(VARIANT_BOOL* result)
{
    const CEntry entry(*this, "CDTMBase::_PrepareToRelease", FdtCondition::PrepareToRelease);
    const auto body = [&](CDTMBaseImpl& impl)
    {
        RefuseWhileBusy(entry, impl);
        if (!Callback_PrepareToRelease()) return false;

        // Each step calls the frame, which may release the DTM from there: it is told only once.
        impl.GetUIManager().Shutdown();
        if (impl.GetState() != DtmState::Zombie) OnPrepareToRelease();
        impl.GetPersistenceManager().GiveBackLock();  // while a frame that saves at an unlock still can
        if (impl.GetState() == DtmState::Zombie) return true;

        Enter(impl, DtmState::Zombie);
        entry.Log(LOG_LEVEL_LIBRARY_TRACE, L"DTM is in zombie state", nullptr);
        FinishRelease();
        return true;
    };
    return entry.Ask(result, body);
}

void CDTMBase::OnPrepareToRelease()
{
    if (GetState() == DtmState::Configured) LockPublishUnlockSequence();
}

void CDTMBase::FinishRelease()
{
    if (!m_self) return SayGoodbye(*GetImpl());
    if (m_decoupler && m_decoupler->PostCloseRequest()) return;

    m_decoupler = nullptr;  // it has no window, and the frame must not wait for ever
    AsynchronousReleaseDTM();
}

void CDTMBase::AsynchronousReleaseDTM()
{
    (void)m_decoupler.release();
    CEntry(*this, "CDTMBase::AsynchronousReleaseDTM").Do(SayGoodbye);
    Terminate();
    const IDtmPtr self(m_self.Detach(), false);  // may be the last reference to this object
}

#pragma once

#include <initializer_list>

#include "framework/FF/DTMStatus.h"

// Some of the DTM's states: a cell in the tables that say what is allowed when.
class CStateSet
{
public:
    constexpr CStateSet(std::initializer_list<DtmState> states)
    {
        for (DtmState state : states) m_bits |= BitOf(state);
    }

    constexpr bool Contains(DtmState state) const { return (m_bits & BitOf(state)) != 0; }
    constexpr CStateSet operator|(DtmState state) const
    {
        CStateSet wider = *this;
        wider.m_bits |= BitOf(state);
        return wider;
    }

private:
    static constexpr unsigned BitOf(DtmState state)
    {
        return state >= DtmState::Up && state <= DtmState::Zombie ? 1u << static_cast<long>(state) : 0;
    }

    unsigned m_bits = 0;
};

// Each of these adds one state to the one before.
inline constexpr CStateSet WhileDeviceIsReachable = {DtmState::CommunicationSet, DtmState::GoingOnline,
                                                     DtmState::Online};
inline constexpr CStateSet WithCommunication = WhileDeviceIsReachable | DtmState::GoingOffline;
inline constexpr CStateSet FromConfigured = WithCommunication | DtmState::Configured;
inline constexpr CStateSet FromRunning = FromConfigured | DtmState::Running;
inline constexpr CStateSet FromNewEnabled = FromRunning | DtmState::NewEnabled;

// Whether a DTM in this state has its parent's communication.
constexpr bool IsCommunicationState(DtmState state)
{
    return WithCommunication.Contains(state);
}

#pragma once

#include "platform/com/Com.h"

constexpr UINT WM_DECOUPLER_CLOSE = WM_APP + 0x63;
constexpr UINT WM_DECOUPLED_MESSAGE = WM_APP + 0x64;

// Whoever works later on its own thread, after the frame's current call. The DTM base implements it.
class IDecoupledMessages
{
public:
    virtual ~IDecoupledMessages() = default;
    virtual void OnDecoupledMessage(UINT message, WPARAM wParam, LPARAM lParam) = 0;
    virtual void AsynchronousReleaseDTM() = 0;  // once, after the decoupler's window is gone
};

// A hidden window that hands posted messages to its sink on the thread that made it. It deletes itself after
// its close request; nobody uses it after that. Only an owner whose own start has failed deletes it: the sink
// then hears nothing more.
class CMessageDecoupler
{
public:
    CMessageDecoupler() = default;
    CMessageDecoupler(const CMessageDecoupler&) = delete;
    CMessageDecoupler& operator=(const CMessageDecoupler&) = delete;
    virtual ~CMessageDecoupler();

    bool Create(IDecoupledMessages* sink);
    bool PostCloseRequest();
    HWND GetWindow() const { return m_window; }

private:
    static LRESULT CALLBACK WindowProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
    LRESULT ProcessWindowMessage(UINT message, WPARAM wParam, LPARAM lParam);
    void OnFinalMessage();

    HWND m_window = nullptr;  // null again once it is destroyed
    IDecoupledMessages* m_sink = nullptr;
    long m_depth = 0;  // messages being processed
};

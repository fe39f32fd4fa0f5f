#pragma once

#include <memory>

#include "framework/foundation/DTMNotification.h"

// Told when a timed run has used up its duration.
class IProgressCompletion
{
public:
    virtual void OnCompleted() = 0;

protected:
    ~IProgressCompletion() = default;
};

// Reports progress from a thread of its own while long work runs elsewhere.
class CProgressTicker
{
public:
    enum State : long
    {
        StateTimed = 0,
        StateStepped = 1,
        StateNotInitialized = 2,
        StateIdle = 3,
    };

    virtual ~CProgressTicker() = default;
    virtual bool Initialize(IDTMNotification* sink, IProgressCompletion* completion, bool show) = 0;
    virtual void Terminate() = 0;
    virtual bool RunProgress(DWORD interval, short percentStep, const _bstr_t& text) = 0;  // round and round
    virtual bool RunProgress(DWORD interval, DWORD duration,
                             const _bstr_t& text) = 0;  // once; all in milliseconds
    virtual State StopProgress(bool pumpMessages) = 0;
    virtual State GetState() const = 0;
};

std::unique_ptr<CProgressTicker> CreateProgressTicker();

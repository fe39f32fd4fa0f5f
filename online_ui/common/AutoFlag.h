#pragma once

#include <utility>

// Sets a flag for a scope, and then gives it its former value.
class CAutoFlag
{
public:
    explicit CAutoFlag(bool& flag) : m_flag(flag), m_former(std::exchange(flag, true)) {}
    CAutoFlag(const CAutoFlag&) = delete;
    CAutoFlag& operator=(const CAutoFlag&) = delete;
    ~CAutoFlag() { m_flag = m_former; }

private:
    bool& m_flag;
    const bool m_former;
};

// On a control's updating flag: what the control does to its own windows raises no event.
using CBlockEvents = CAutoFlag;

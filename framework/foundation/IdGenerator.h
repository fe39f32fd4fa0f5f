#pragma once

#include <atomic>

#include "platform/com/Com.h"

class CIdGenerator
{
public:
    virtual ~CIdGenerator() = default;
    unsigned long GetId() const;  // from one counter of the process; the first is 2, none is 0
    _bstr_t GetUuid() const;      // a new GUID in lower case, without braces

protected:
    static std::atomic<unsigned long> m_lastId;
};

#pragma once

#include <vector>

#include "platform/com/Com.h"

// Octets with big-endian or plain word reads.
class CBinaryData
{
public:
    CBinaryData() = default;
    CBinaryData(const BYTE* data, DWORD length) { SetData(data, length); }
    virtual ~CBinaryData() = default;

    void SetByteOrder(long order) { m_byteOrder = order; }  // 1: the data are big-endian
    const BYTE* GetData() const { return m_data.empty() ? nullptr : m_data.data(); }
    DWORD GetSize() const { return static_cast<DWORD>(m_data.size()); }
    void Reserve(DWORD capacity) { m_data.reserve(capacity); }
    void Clear();
    void SetData(const BYTE* data, DWORD length);
    void SetFromHexString(const _bstr_t& text, bool ignoreBlanks);
    _bstr_t ToHexString() const;

    DWORD Read(BYTE* destination, DWORD count, DWORD offset) const;  // the number of octets that were there
    WORD ReadWord(DWORD offset) const;
    DWORD ReadDWord(DWORD offset) const;
    static void SwapBytes(BYTE* data, DWORD length);  // the last one first

private:
    std::vector<BYTE> m_data;
    long m_byteOrder = 0;
};

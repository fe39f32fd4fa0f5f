#pragma once

#include "platform/com/Com.h"

// Typed records over a stream. The stored form is a promise: projects of every version read it.
class CStreamWrapper
{
public:
    explicit CStreamWrapper(IStream* stream) : m_stream(stream) {}
    virtual ~CStreamWrapper() = default;

    void WriteDWORD(DWORD value);
    DWORD ReadDWORD();
    void WriteString(const _bstr_t& text);
    _bstr_t ReadString();
    void WriteVariant(const _variant_t& value);
    _variant_t ReadVariant();

    void ResetSeekPointer();
    DWORD StoreSeekPointer();
    void RestoreSeekPointer();
    DWORD GetDataSizeInBytes();  // of the whole stream; the pointer then stands at its end
    void FindInitialReadPosition();

    static IStreamPtr CreateMemoryStream();

private:
    IStreamPtr m_stream;
    ULONGLONG m_storedPosition = 0;
};

// Reads until all octets are there or the stream ends: some frame applications deliver them piece by piece.
HRESULT ReadStream(IStream* stream, void* octets, ULONG count, ULONG& read);

// Copies from the source's to the destination's position and gives the number of octets written.
DWORD CopyStream(IStream* source, IStream* destination, DWORD count);

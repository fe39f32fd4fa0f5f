#include "framework/dtm/StorageHeader.h"

#include <stdexcept>

#include "framework/foundation/BaseException.h"
#include "framework/foundation/Conversions.h"
#include "framework/foundation/StreamWrapper.h"

namespace
{
constexpr wchar_t Identifier[] = L"786733B6-1A38-4008-8279-35199C31106C";

bool ReadIdentifier(CStreamWrapper& stream)
{
    try
    {
        return stream.ReadString() == _bstr_t(Identifier);
    }
    catch (const std::runtime_error&)  // no text at all
    {
        return false;
    }
}
}  // namespace

void CStorageHeader::Write(IStream* stream)
{
    m_version = StorageCurrent;
    CStreamWrapper records(stream);
    records.WriteString(Identifier);
    records.WriteDWORD(m_version);
    records.WriteDWORD(m_objectCount);
}

void CStorageHeader::Read(IStream* stream)
{
    CStreamWrapper records(stream);
    records.StoreSeekPointer();
    if (!ReadIdentifier(records))
    {
        m_version = StorageWithoutHeader;
        return records.RestoreSeekPointer();
    }
    m_version = ReadStoredNumber(stream);
    m_objectCount = ReadStoredNumber(stream);
}

DWORD ReadStoredNumber(IStream* stream)
{
    DWORD number = 0;
    ULONG read = 0;
    const HRESULT result = ReadStream(stream, &number, sizeof(number), read);
    if (FAILED(result) || read != sizeof(number))
        throw CBaseException("ReadStoredNumber", ErrorStream,
                             CConversions::long_to_bstr(FAILED(result) ? result : STG_E_READFAULT));
    return number;
}

#include "framework/foundation/StreamWrapper.h"

#include <algorithm>
#include <stdexcept>
#include <vector>

#include "framework/foundation/BaseException.h"
#include "framework/foundation/Conversions.h"
#include "framework/foundation/Logger.h"
#include "framework/foundation/ProcessObjects.h"
#include "framework/foundation/StringUtilities.h"

namespace
{
IStream* Require(const CLocation& here, const IStreamPtr& stream)
{
    if (!stream) throw CBaseException(here, ErrorNotInitialized);
    return stream;
}

void Check(const CLocation& here, HRESULT result)
{
    if (result != S_OK) throw CBaseException(here, ErrorStream, CConversions::long_to_bstr(result));
}

ULONGLONG Seek(const CLocation& here, const IStreamPtr& stream, ULONGLONG distance, DWORD origin)
{
    LARGE_INTEGER move;
    move.QuadPart = distance;
    ULARGE_INTEGER position{};
    Check(here, stream->Seek(move, origin, &position));
    return position.QuadPart;
}

void LogWarning(const CLocation& here, const wchar_t* message)
{
    GetLogger().Log(LOG_LEVEL_WARNING, {}, here, message, {});
}

// The functions below serve the VARIANT records. Their failures are COM errors.

void Write(IStream* stream, const void* octets, ULONG count)
{
    _com_util::CheckError(stream->Write(octets, count, nullptr));
}

void Read(IStream* stream, void* octets, ULONG count)
{
    ULONG read = 0;
    _com_util::CheckError(ReadStream(stream, octets, count, read));
    if (read != count) throw _com_error(STG_E_READFAULT);  // the record ends early
}

// The octets of a type that is stored as it stands; 0 for all others.
ULONG GetPlainSize(VARTYPE type)
{
    switch (type)
    {
    case VT_I1:
    case VT_UI1:
        return 1;
    case VT_I2:
    case VT_UI2:
    case VT_BOOL:
        return 2;
    case VT_I4:
    case VT_UI4:
    case VT_INT:
    case VT_UINT:
    case VT_R4:
    case VT_ERROR:
        return 4;
    case VT_I8:
    case VT_UI8:
    case VT_R8:
    case VT_CY:
    case VT_DATE:
        return 8;
    default:
        return 0;
    }
}

bool IsObject(VARTYPE type)
{
    return type == VT_UNKNOWN || type == VT_DISPATCH;
}

void WriteRecord(IStream* stream, const VARIANT& value)
{
    if (V_ISBYREF(&value))
    {
        _variant_t referenced;
        _com_util::CheckError(VariantCopyInd(&referenced, const_cast<VARIANT*>(&value)));
        return WriteRecord(stream, referenced);
    }

    const VARTYPE type = V_VT(&value);
    if (const ULONG size = GetPlainSize(type))
    {
        Write(stream, &type, sizeof(type));
        Write(stream, &V_UI1(&value), size);
        return;
    }
    if (IsObject(type))
    {
        if (V_UNKNOWN(&value)) throw _com_error(DISP_E_BADVARTYPE);
        Write(stream, &type, sizeof(type));
        Write(stream, &CLSID_NULL, sizeof(CLSID));
        return;
    }

    _variant_t converted;
    BSTR text = V_BSTR(&value);
    if (type != VT_BSTR)
    {
        converted = value;
        _com_util::CheckError(
            VariantChangeTypeEx(&converted, &converted, LOCALE_INVARIANT, VARIANT_NOVALUEPROP, VT_BSTR));
        text = V_BSTR(&converted);
    }
    const ULONG size = text ? SysStringByteLen(text) + sizeof(wchar_t) : 0;  // with the zero at its end
    Write(stream, &type, sizeof(type));
    Write(stream, &size, sizeof(size));
    if (size) Write(stream, text, size);
}

_variant_t ReadText(IStream* stream)
{
    _bstr_t record = CStringUtilities::ReadFromStream(stream);  // with the zero at its end
    const UINT size = SysStringByteLen(record.GetBSTR());
    if (size == 1) throw _com_error(STG_E_READFAULT);

    _variant_t text;
    V_BSTR(&text) =
        SysAllocStringByteLen(reinterpret_cast<const char*>(record.GetBSTR()), size ? size - 2 : 0);
    if (!V_BSTR(&text)) throw _com_error(E_OUTOFMEMORY);
    V_VT(&text) = VT_BSTR;
    return text;
}

_variant_t ReadRecord(IStream* stream)
{
    VARTYPE type = VT_EMPTY;
    Read(stream, &type, sizeof(type));

    _variant_t value;
    if (const ULONG size = GetPlainSize(type))
        Read(stream, &V_UI1(&value), size);
    else if (IsObject(type))
    {
        CLSID classId;
        Read(stream, &classId, sizeof(classId));
        if (classId != CLSID_NULL) throw _com_error(DISP_E_BADVARTYPE);  // stored data choose no class to run
        V_UNKNOWN(&value) = nullptr;
    }
    else
    {
        value = ReadText(stream);
        if (type == VT_BSTR) return value;
        if (type == VT_EMPTY) return {};
        if (type == VT_NULL) throw _com_error(DISP_E_BADVARTYPE);  // it could never be written again
        _com_util::CheckError(VariantChangeTypeEx(&value, &value, LOCALE_INVARIANT, 0, type));
        return value;
    }
    V_VT(&value) = type;
    return value;
}
}  // namespace

void CStreamWrapper::WriteDWORD(DWORD value)
{
    const CLocation here = "CStreamWrapper::WriteDWORD";
    Check(here, Require(here, m_stream)->Write(&value, sizeof(value), nullptr));
}

DWORD CStreamWrapper::ReadDWORD()
{
    const CLocation here = "CStreamWrapper::ReadDWORD";
    DWORD value = 0;
    ULONG read = 0;  // fewer octets than four are no failure
    Check(here, ReadStream(Require(here, m_stream), &value, sizeof(value), read));
    return value;
}

void CStreamWrapper::WriteString(const _bstr_t& text)
{
    CStringUtilities::WriteToStream(text, Require("CStreamWrapper::WriteString", m_stream));
}

_bstr_t CStreamWrapper::ReadString()
{
    return CStringUtilities::ReadFromStream(Require("CStreamWrapper::ReadString", m_stream));
}

void CStreamWrapper::WriteVariant(const _variant_t& value)
{
    const CLocation here = "CStreamWrapper::WriteVariant";
    Check(here, m_stream ? S_OK : E_INVALIDARG);
    try
    {
        WriteRecord(m_stream, value);
    }
    catch (const _com_error& error)
    {
        Check(here, error.Error());
    }
}

_variant_t CStreamWrapper::ReadVariant()
{
    const CLocation here = "CStreamWrapper::ReadVariant";
    Check(here, m_stream ? S_OK : E_INVALIDARG);

    const ULONGLONG start = Seek(here, m_stream, 0, STREAM_SEEK_CUR);
    HRESULT failure = STG_E_READFAULT;  // a text that ends early brings no code of its own
    try
    {
        return ReadRecord(m_stream);
    }
    catch (const _com_error& error)
    {
        failure = error.Error();
    }
    catch (const std::runtime_error&)
    {
    }
    Seek(here, m_stream, start, STREAM_SEEK_SET);
    throw CBaseException(here, ErrorStream, CConversions::long_to_bstr(failure));
}

void CStreamWrapper::ResetSeekPointer()
{
    Seek("CStreamWrapper::ResetSeekPointer", m_stream, 0, STREAM_SEEK_SET);
}

DWORD CStreamWrapper::StoreSeekPointer()
{
    const CLocation here = "CStreamWrapper::StoreSeekPointer";
    Require(here, m_stream);
    m_storedPosition = Seek(here, m_stream, 0, STREAM_SEEK_CUR);
    return static_cast<DWORD>(m_storedPosition);
}

void CStreamWrapper::RestoreSeekPointer()
{
    const CLocation here = "CStreamWrapper::RestoreSeekPointer";
    Require(here, m_stream);
    Seek(here, m_stream, m_storedPosition, STREAM_SEEK_SET);
}

DWORD CStreamWrapper::GetDataSizeInBytes()
{
    return static_cast<DWORD>(Seek("CStreamWrapper::GetDataSizeInBytes", m_stream, 0, STREAM_SEEK_END));
}

void CStreamWrapper::FindInitialReadPosition()
{
    const CLocation here = "CStreamWrapper::FindInitialReadPosition";
    Require(here, m_stream);
    const ULONGLONG position = Seek(here, m_stream, 0, STREAM_SEEK_CUR);
    if (!position) return;

    LogWarning(here, L"Stream pointer is not 0!");
    if (position < Seek(here, m_stream, 0, STREAM_SEEK_END))
    {
        m_storedPosition = Seek(here, m_stream, position, STREAM_SEEK_SET);
        return;
    }
    LogWarning(here, L"Stream pointer was at the end of the stream. Set pointer to 0!");
    Seek(here, m_stream, 0, STREAM_SEEK_SET);
}

IStreamPtr CStreamWrapper::CreateMemoryStream()
{
    IStreamPtr stream;
    if (FAILED(CreateStreamOnHGlobal(nullptr, TRUE, &stream)))
        throw CBaseException("CStreamWrapper::CreateMemoryStream", ErrorCreateComObject, L"IStream");
    return stream;
}

HRESULT ReadStream(IStream* stream, void* octets, ULONG count, ULONG& read)
{
    read = 0;
    for (;;)
    {
        ULONG piece = 0;
        const HRESULT result = stream->Read(static_cast<BYTE*>(octets) + read, count - read, &piece);
        read += piece;
        if (result != S_OK || !piece || read >= count) return result;
    }
}

DWORD CopyStream(IStream* source, IStream* destination, DWORD count)
{
    if (!source || !destination) throw _com_error(E_POINTER);

    std::vector<BYTE> piece(std::min<DWORD>(count, 0x10000));
    DWORD copied = 0;
    while (count)
    {
        ULONG read = 0;
        source->Read(piece.data(), std::min<ULONG>(count, static_cast<ULONG>(piece.size())), &read);
        if (!read) break;

        ULONG written = read;  // what holds when the frame application does not count
        if (FAILED(destination->Write(piece.data(), read, &written))) break;
        copied += written;
        if (written != read) break;  // the next piece would stand in the wrong place
        count -= read;
    }
    return copied;
}

#include "framework/dtm/base/ChannelCollection.h"

#include <algorithm>
#include <memory>
#include <type_traits>
#include <vector>

#include "framework/foundation/Guard.h"
#include "framework/foundation/Path.h"
#include "framework/foundation/StringUtilities.h"
#include "platform/com/Object.h"

namespace
{
constexpr wchar_t SatelliteLibraryName[] = L"dtmSTEWARDSatellite_01.dll";

// Goes through the channels that there were when the frame application began.
class CChannelEnumerator : public CComObject<IEnumVARIANT>
{
public:
    explicit CChannelEnumerator(std::vector<IFdtChannelPtr> channels, size_t next = 0)
        : m_channels(std::move(channels)), m_next(next)
    {
    }

    STDMETHODIMP Next(ULONG count, VARIANT* channels, ULONG* fetched) override
    {
        if (!channels) return E_POINTER;
        ULONG given = 0;
        while (given < count && m_next < m_channels.size())
            channels[given++] = _variant_t(static_cast<IDispatch*>(m_channels[m_next++])).Detach();
        if (fetched) *fetched = given;
        return given == count ? S_OK : S_FALSE;
    }
    STDMETHODIMP Skip(ULONG count) override
    {
        const size_t left = m_channels.size() - m_next;
        m_next += std::min<size_t>(count, left);
        return count <= left ? S_OK : S_FALSE;
    }
    STDMETHODIMP Reset() override
    {
        m_next = 0;
        return S_OK;
    }
    STDMETHODIMP Clone(IEnumVARIANT** copy) override
    {
        if (!copy) return E_POINTER;
        *copy = nullptr;
        return Guard("CChannelEnumerator::Clone",
                     [&] { *copy = new CChannelEnumerator(m_channels, m_next); });
    }

private:
    const std::vector<IFdtChannelPtr> m_channels;
    size_t m_next;
};

class CChannelCollection : public CComObject<IFdtChannelCollection, IChannelDictionaryAdmin>
{
public:
    // The key is a channel's name, or its position from 1.
    STDMETHODIMP Item(VARIANT key, IFdtChannel** channel) override
    {
        if (!channel) return E_POINTER;
        *channel =
            GuardResult("CChannelCollection::Item", IFdtChannelPtr(), [&] { return Find(key); }).Detach();
        return *channel ? S_OK : E_INVALIDARG;
    }

    STDMETHODIMP get_Count(long* count) override
    {
        if (!count) return E_POINTER;
        *count = static_cast<long>(m_entries.size());
        return S_OK;
    }

    STDMETHODIMP get__NewEnum(IUnknown** enumerator) override
    {
        if (!enumerator) return E_POINTER;
        *enumerator = nullptr;
        const auto enumerate = [&]
        {
            std::vector<IFdtChannelPtr> channels;
            for (const Entry& entry : m_entries) channels.push_back(entry.channel);
            *enumerator = new CChannelEnumerator(std::move(channels));
        };
        return Guard("CChannelCollection::get__NewEnum", enumerate);
    }

    STDMETHODIMP Add(BSTR name, IUnknown* channel) override
    {
        constexpr const char* Here = "CChannelCollection::Add";
        return Guard(Here,
                     [&]
                     {
                         const Entry entry{name, channel};
                         if (!entry.channel) throw CBaseException(Here, ErrorInvalidArgument, name);
                         if (FindByName(name)) throw CBaseException(Here, ErrorInvalidKey, name);
                         m_entries.push_back(entry);
                     });
    }

    STDMETHODIMP Reserved8() override { return S_OK; }

private:
    struct Entry
    {
        _bstr_t name;
        IFdtChannelPtr channel;
    };

    IFdtChannelPtr Find(VARIANT& given) const
    {
        _variant_t key;
        _com_util::CheckError(VariantCopyInd(&key, &given));  // a script passes its variables by reference
        if (key.vt == VT_BSTR) return FindByName(key.bstrVal);

        const long position = key;
        if (position < 1 || position > std::ssize(m_entries)) return nullptr;
        return m_entries[position - 1].channel;
    }

    IFdtChannelPtr FindByName(const _bstr_t& name) const
    {
        for (const Entry& entry : m_entries)
            if (ToView(entry.name) == ToView(name)) return entry.channel;
        return nullptr;
    }

    std::vector<Entry> m_entries;
};

struct LibraryCloser
{
    void operator()(HMODULE library) const { FreeLibrary(library); }
};
using CLibrary = std::unique_ptr<std::remove_pointer_t<HMODULE>, LibraryCloser>;

CLibrary LoadSatelliteLibrary(const _bstr_t& directory)
{
    return CLibrary(LoadLibraryW(CombinePath(directory, SatelliteLibraryName)));
}
}  // namespace

// The class lives in a DLL. The search for a server in another process would cost each DTM seconds where the
// class is missing.
IFdtChannelCollectionPtr CreateSatelliteChannelCollection()
{
    IUnknownPtr object;
    IFdtChannelCollectionPtr collection;
    if (SUCCEEDED(CoCreateInstance(CLSID_ChannelDictionary, nullptr, CLSCTX_INPROC, IID_PPV_ARGS(&object))) &&
        SUCCEEDED(OleRun(object)))
        object->QueryInterface(IID_PPV_ARGS(&collection));
    return collection;
}

IFdtChannelCollectionPtr CreateBuiltInChannelCollection()
{
    return IFdtChannelCollectionPtr(new CChannelCollection, false);
}

bool RegisterSatelliteLibrary(HMODULE module)
{
    wchar_t systemDirectory[MAX_PATH];
    const UINT length = GetSystemDirectoryW(systemDirectory, MAX_PATH);

    CLibrary library = length && length < MAX_PATH ? LoadSatelliteLibrary(systemDirectory) : nullptr;
    if (!library) library = LoadSatelliteLibrary(GetModuleDirectory(module));
    if (!library) return false;

    void* const address = reinterpret_cast<void*>(GetProcAddress(library.get(), "DllRegisterServer"));
    return address && SUCCEEDED(reinterpret_cast<HRESULT(STDAPICALLTYPE*)()>(address)());
}

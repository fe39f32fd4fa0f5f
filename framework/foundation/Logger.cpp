/*
 * Writes diagnostic entries to a file or to the debugger. Configure reads the XML, opens the file
 * and writes a header; until it succeeds, Log and WriteText return false. Both build their text
 * and pass it to WriteLine, which puts time and thread in front and writes under m_section.
 * Configure already holds that lock when the header is written, so it must allow re-entry.
 * Exceptions end inside the logger, because failures elsewhere are reported through it.
 */
#include "framework/foundation/Logger.h"

#include <algorithm>
#include <iterator>
#include <string>

#include "framework/foundation/Conversions.h"
#include "framework/foundation/FileVersionReader.h"
#include "framework/foundation/OSVersionInfo.h"
#include "framework/foundation/StringUtilities.h"
#include "framework/foundation/TextFormatter.h"
#include "framework/foundation/XMLLoader.h"
#include "framework/foundation/XMLSelection.h"
#include "framework/foundation/XMLUtilities.h"

namespace
{
// From LOG_LEVEL_ERROR on.
constexpr std::wstring_view LevelNames[] = {L"LOG_LEVEL_ERROR", L"LOG_LEVEL_WARNING", L"LOG_LEVEL_INFO",
                                            L"LOG_LEVEL_TRACE", L"LOG_LEVEL_LIBRARY_TRACE"};

unsigned long ToNumber(const _bstr_t& text, unsigned long otherwise)
{
    try
    {
        return CConversions::to_ulong(text, 10);
    }
    catch (const std::exception&)
    {
        return otherwise;
    }
}

_bstr_t GetPrefix()
{
    SYSTEMTIME now;
    GetLocalTime(&now);
    return FormatText(L"[%04d-%02d-%02d %2d:%02d:%02d.%03d] [TID=%u] ",
                      {now.wYear, now.wMonth, now.wDay, now.wHour, now.wMinute, now.wSecond,
                       now.wMilliseconds, GetCurrentThreadId()});
}
}  // namespace

LogLevel StringToLogLevel(const _bstr_t& name)
{
    const auto found = std::ranges::find(LevelNames, ToView(name));
    if (found == std::end(LevelNames)) return LOG_LEVEL_ERROR;
    // The position in LevelNames gives the value, so the array must keep the order of the enum:
    // LOG_LEVEL_INFO at position 2 gives 1 + 2 = 3.
    return static_cast<LogLevel>(LOG_LEVEL_ERROR + (found - LevelNames));
}

CDefaultLogger::~CDefaultLogger()
{
    if (m_file != INVALID_HANDLE_VALUE) CloseHandle(m_file);
}

bool CDefaultLogger::Configure(const _bstr_t& configuration)
{
    const CAutoLock lock(m_section);
    // The first success is final and later configurations are ignored. After a failure Configure
    // may be called again.
    if (m_configured) return true;
    try
    {
        ReadConfiguration(configuration);
        // m_configured is already set here, so an exception from the header leaves the logger
        // working.
        if (m_configured) WriteHeader(configuration);
    }
    catch (...)  // there is no log yet that could take it
    {
    }
    return m_configured;
}

void CDefaultLogger::ReadConfiguration(const _bstr_t& configuration)
{
    const IXMLDOMDocument2Ptr document =
        CXMLLoaderImpl().LoadFromString(configuration, false, CNullNamespaceManager());

    if (const IXMLDOMNodePtr level = SelectNode(document, L"//Configuration/@logLevel"))
    {
        const _bstr_t name = GetNodeValue(level);
        // The level may be a number or a name. "3" is used directly; "LOG_LEVEL_TRACE" gives 0
        // here, which is no level, and is then looked up as a name. A number out of range such as
        // "9" matches no name and ends as LOG_LEVEL_ERROR. Without the attribute the level stays
        // at its default.
        const long number = ToNumber(name, 0);
        const bool isLevel = number >= LOG_LEVEL_ERROR && number <= LOG_LEVEL_LIBRARY_TRACE;
        m_level = isLevel ? number : static_cast<long>(StringToLogLevel(name));
    }

    // Without outFile the handle stays invalid, which WriteLine takes as the sign to use the
    // debugger.
    if (const IXMLDOMNodePtr path = SelectNode(document, L"//Configuration/@outFile"))
    {
        // A maxSize that is no number keeps the present value.
        m_maximumSize = ToNumber(CXMLUtilities::GetNodeValue(document, L"//@maxSize", false), m_maximumSize);
        const bool truncate = ToView(CXMLUtilities::GetNodeValue(document, L"//@truncate", false)) == L"1";
        // The right to append, and no other: several processes may write to one log, each entry at its end.
        m_file = CreateFileW(GetNodeValue(path), FILE_APPEND_DATA, FILE_SHARE_READ | FILE_SHARE_WRITE,
                             nullptr, truncate ? CREATE_ALWAYS : OPEN_ALWAYS, FILE_ATTRIBUTE_NORMAL, nullptr);
        // Returning before m_configured is set keeps the logger silent instead of sending entries
        // to the debugger.
        if (m_file == INVALID_HANDLE_VALUE) return;
    }
    m_configured = true;
}

void CDefaultLogger::WriteHeader(const _bstr_t& configuration)
{
    const COSVersionInfo system;
    WriteText(L"OS Name:                  " + system.GetName());
    WriteText(L"OS Version:               " + system.GetVersion());
    const std::unique_ptr<CFileVersionReader> frame = CreateFileVersionReader();
    if (frame->LoadFromModule(nullptr))
    {
        // The spelling stays: whoever searches old and new logs relies on it.
        WriteText(L"FrameApplicaion:          " + frame->GetProductName());
        WriteText(L"FrameApplicaion Version:  " + frame->GetProductVersion());
    }
    WriteText(configuration);
}

bool CDefaultLogger::IsLogged(long level) const
{
    // Higher levels are more detailed: at level 2, entries of level 1 and 2 pass and 3 does not.
    // Both members are atomic, so no lock is needed.
    return m_configured && level <= m_level;
}

bool CDefaultLogger::Log(long level, const _bstr_t& context, const CLocation& location,
                         const _bstr_t& message, const _bstr_t& details)
{
    // Tested first, so that a suppressed entry costs no formatting of the location or the texts.
    if (!IsLogged(level)) return false;
    try
    {
        return WriteLine(L"Level: " + CConversions::long_to_bstr(level) + (context.length() ? L", " : L"") +
                         context + L"\n" + location.GetText() + L"\n" + message + L"\n" + details + L"\n");
    }
    catch (...)  // the log cannot report its own failure
    {
        return false;
    }
}

bool CDefaultLogger::WriteText(const _bstr_t& text)
{
    if (!m_configured) return false;
    try
    {
        return WriteLine(text + L"\n");
    }
    catch (...)
    {
        return false;
    }
}

bool CDefaultLogger::WriteLine(const _bstr_t& text)
{
    const CAutoLock lock(m_section);
    const _bstr_t line = GetPrefix() + text;
    if (m_file == INVALID_HANDLE_VALUE)
    {
        OutputDebugStringW(line);
        return true;
    }
    LARGE_INTEGER size{};
    // The size is tested before writing, so the last entry may carry the file past the limit. With
    // a limit of 1000, a file of 1000 bytes still takes an entry and one of 1001 does not. If the
    // size cannot be found, the entry is written.
    if (m_maximumSize && GetFileSizeEx(m_file, &size) && size.QuadPart > m_maximumSize) return false;

    std::string octets;
    // Every line end becomes "\r\n". Dropping the "\r" already there keeps "\r\n" from turning
    // into "\r\r\n".
    for (char character : std::string_view(line))
    {
        if (character == '\n') octets += '\r';
        if (character != '\r') octets += character;
    }
    DWORD written = 0;
    // The whole entry goes out in one call, so that entries of other processes appending to the
    // file do not land between its lines.
    return WriteFile(m_file, octets.data(), static_cast<DWORD>(octets.size()), &written, nullptr);
}

/*
 * Makes a read-only rich edit control and appends rich text to it. AppendText wraps the text in a
 * complete RTF document and streams it in through Supply. Plain text has to go through Escape
 * first, or its braces and backslashes would be taken for RTF.
 */
#include "bench/desktop/TextPane.h"

#include <cstring>

#include "bench/positioner/Document.h"
#include "platform/window/Window.h"

#include <richedit.h>

namespace Bench
{
namespace
{
constexpr wchar_t Library[] = L"Msftedit.dll";
constexpr wchar_t ClassName[] = L"RICHEDIT50W";
// The colour table begins with an empty entry, the default colour, so red is 1, green 2, grey 3
// and light grey 4. The first brace stays open until AppendText closes it.
constexpr char Heading[] =
    "{\\rtf1\\ansi{\\fonttbl{\\f0 MS Shell Dlg;}}"
    "{\\colortbl;\\red176\\green0\\blue0;\\red0\\green112\\blue48;\\red96\\green96\\blue96;"
    "\\red208\\green208\\blue208;}\\plain\\f0\\fs17 ";

// With 10 bytes left and room for 4, the calls supply 4, 4, 2 and then 0, which ends the stream.
DWORD CALLBACK Supply(DWORD_PTR source, BYTE* target, LONG size, LONG* supplied)
{
    std::string_view& rest = *reinterpret_cast<std::string_view*>(source);
    const std::string_view part = rest.substr(0, size);
    memcpy(target, part.data(), part.size());
    rest.remove_prefix(part.size());
    *supplied = static_cast<LONG>(part.size());
    return 0;
}
}  // namespace

HWND CreateTextPane(HWND parent)
{
    static const HMODULE library = LoadLibraryW(Library);  // it registers the class
    if (!library) throw std::runtime_error("The system has no Msftedit.dll");

    constexpr DWORD Style = WS_VISIBLE | WS_VSCROLL | WS_TABSTOP | ES_MULTILINE | ES_READONLY;
    const HWND pane = CreateChildWindow(
        parent, {.className = ClassName, .style = Style, .extendedStyle = WS_EX_CLIENTEDGE});
    SendMessageW(pane, EM_SETMARGINS, EC_LEFTMARGIN | EC_RIGHTMARGIN, MAKELPARAM(6, 6));
    return pane;
}

void AppendText(HWND pane, const std::string& richText)
{
    const std::string document = Heading + richText + "}";
    std::string_view rest = document;
    EDITSTREAM stream = {reinterpret_cast<DWORD_PTR>(&rest), 0, Supply};
    // A selection beyond the end puts the caret there, and SFF_SELECTION inserts at it instead of
    // replacing the whole text.
    SendMessageW(pane, EM_SETSEL, INT_MAX, INT_MAX);
    SendMessageW(pane, EM_STREAMIN, SF_RTF | SFF_SELECTION, reinterpret_cast<LPARAM>(&stream));
}

std::string Escape(const std::string& text)
{
    std::string result;
    const _bstr_t wide = ToBstr(text);
    for (const wchar_t character : std::wstring_view(wide, wide.length()))
    {
        if (result.ends_with('f') && wcschr(L"fil", character))
            result += "\\u8204?";  // a zero-width non-joiner: Wine smudges ligatures
        if (character == L'\n')
            result += "\\line ";
        else if (character == L'\\' || character == L'{' || character == L'}')
            result += {'\\', static_cast<char>(character)};
        else if (character >= L' ' && character < 0x7F)
            result += static_cast<char>(character);
        else if (character >= 0x80)
            result += "\\u" + std::to_string(static_cast<short>(character)) + "?";
    }
    return result;
}
}  // namespace Bench

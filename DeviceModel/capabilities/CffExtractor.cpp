/*
 * Reads a capabilities file line by line and sorts the lines into typed sections. CCffReader
 * strips comments, joins continued lines and lets FindSection pick a handler from each header;
 * that handler then receives the lines up to the next header. Everything is gathered in a local
 * CCffContent, and Extract moves the results into its members after the last line. A handler that
 * returns false only has its line recorded as rejected, while an exception ends the whole reading.
 */
#include "DeviceModel/capabilities/CffExtractor.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <string>

#include "DeviceModel/capabilities/StringUtilitiesTmp.h"
#include "framework/foundation/Conversions.h"
#include "framework/foundation/Guard.h"
#include "framework/foundation/StringUtilities.h"

namespace
{
// The sections of one kind. Headers with the same number in a row continue a section. Of sections with the
// same key the first one stays; the others are only checked.
template <class Type>
class CSectionList
{
public:
    // Expects the header as the first line of a section, since the header's id decides whether a
    // new section starts. IsNew is true as long as there is no current section, so m_current is
    // set whenever it is used below.
    bool ParseLine(std::wstring_view line)
    {
        if (IsNew(line))
        {
            Store();
            m_current.emplace();
        }
        return m_current->ParseLine(line);
    }

    // Stores the last section, which no later header has closed. To be called once, after the last
    // line, because it moves the map out.
    std::map<WORD, Type> Take()
    {
        Store();
        return std::move(m_sections);
    }

private:
    // A line without an id, such as "key=value", belongs to the current section. With headers
    // numbered 1, 1, 2, 1 the second continues the first, while the last starts a section of its
    // own, which Store then drops because key 1 is taken.
    bool IsNew(std::wstring_view line)
    {
        const auto id = Type::FindId(line);
        if (m_current && (!id || id == m_id)) return false;
        m_id = id;
        return true;
    }

    void Store()
    {
        // try_emplace leaves its argument unmoved when the key exists. The old m_current needs no
        // reset here, because ParseLine replaces it right afterwards.
        if (m_current) m_sections.try_emplace(m_current->GetKey(), std::move(*m_current));
    }

    std::map<WORD, Type> m_sections;
    std::optional<Type> m_current;
    // Has the type that FindId returns, which can differ from the WORD key of the map: for a
    // CNumberedCffSection it is an optional BYTE.
    decltype(Type::FindId({})) m_id;
};

// All sections of a file.
struct CCffContent
{
    CFileHeader fileHeader;
    CDeviceHeader deviceHeader;
    CSectionList<CDeviceVfd> deviceVfds;
    CNmOdDirectory nmOdDirectory;
    CNmRestrictions nmRestrictions;
    CSectionList<CNmVcrUsage> vcrUsages;
    CClientRestrictions clientRestrictions;
    CServerRestrictions serverRestrictions;
    CSmOdDirectory smOdDirectory;
    CSectionList<CSmVfd> smVfds;
    CSmCapabilities smCapabilities;
    CSectionList<CVfdOdDirectory> vfdOdDirectories;
    CSectionList<CPermanentBlock> blocks;
    CSectionList<CVfdResourceBlockDefaults> resourceBlockDefaults;
    CSectionList<CVfdChannels> channels;
};

// Where the lines of a section go; false: the line is not taken.
using Section = bool (*)(CCffContent& content, std::wstring_view line);

// Taking the member as a template argument makes a plain function for each section. All share one
// signature, so they fit into constexpr tables and can be compared as pointers, as FindSection
// does.
template <auto Member>
bool To(CCffContent& content, std::wstring_view line)
{
    return (content.*Member).ParseLine(line);
}

// The file type is known only once [File Header] has been read, so this check relies on that
// section coming first. It runs for the header line too, so a file of another type ends before any
// device data is parsed.
bool ToDeviceHeader(CCffContent& content, std::wstring_view line)
{
    if (content.fileHeader.GetFileType() != CapabilitiesFile)
        throw std::runtime_error("Only Capabilities Files are supported.");
    return content.deviceHeader.ParseLine(line);
}

// For lines that should show up among the rejected ones: those before the first header and those
// below an unknown header.
bool ToNobody(CCffContent&, std::wstring_view)
{
    return false;
}

// Claims the line without using it, so known sections that are of no interest do not fill the
// rejected lines.
bool Ignore(CCffContent&, std::wstring_view)
{
    return true;
}

struct CHeader
{
    std::wstring_view line;
    Section section;
};

// A line has to equal an entry in full, letter case included. These are tried before the patterns.
constexpr CHeader Headers[] = {
    {L"[File Header]",         To<&CCffContent::fileHeader>        },
    {L"[Device Header]",       ToDeviceHeader                      },
    {L"[NM OD Directory]",     To<&CCffContent::nmOdDirectory>     },
    {L"[NM Restrictions]",     To<&CCffContent::nmRestrictions>    },
    {L"[Client Restrictions]", To<&CCffContent::clientRestrictions>},
    {L"[Server Restrictions]", To<&CCffContent::serverRestrictions>},
    {L"[SM OD Directory]",     To<&CCffContent::smOdDirectory>     },
    {L"[SM Capability]",       To<&CCffContent::smCapabilities>    },
};

// A row fits when the line starts with the beginning and contains both parts, wherever they stand
// and in whichever order.
struct CHeaderPattern
{
    std::wstring_view beginning;
    std::wstring_view part;
    std::wstring_view otherPart;
    Section section;
};

// The first pattern that fits decides.
constexpr CHeaderPattern HeaderPatterns[] = {
    {L"",     L"Capability Level",        L"",               Ignore                                 },
    {L"[VFD", L"Capability]",             L"",               Ignore                                 },
    {L"",     L"Trend Object Usage",      L"",               ToNobody                               },
    {L"",     L"Channels]",               L"",               To<&CCffContent::channels>             },
    {L"",     L"Function Block",          L"Defaults",       Ignore                                 },
    {L"",     L"Transducer Block",        L"Defaults",       Ignore                                 },
    {L"",     L"Resource Block Defaults", L"",               To<&CCffContent::resourceBlockDefaults>},
    {L"",     L"Function Block",          L"Type",           Ignore                                 },
    {L"",     L"Transducer Block",        L"Type",           Ignore                                 },
    {L"",     L"Function Block",          L"Example Values", Ignore                                 },
    {L"",     L"Transducer Block",        L"Example Values", Ignore                                 },
    {L"",     L"Resource Block",          L"",               To<&CCffContent::blocks>               },
    {L"",     L"Function Block",          L"",               To<&CCffContent::blocks>               },
    {L"",     L"Transducer Block",        L"",               To<&CCffContent::blocks>               },
    {L"[VFD", L"OD Directory]",           L"",               To<&CCffContent::vfdOdDirectories>     },
    {L"",     L"[SM VFD",                 L"",               To<&CCffContent::smVfds>               },
    {L"",     L"[NM VCR Usage",           L"",               To<&CCffContent::vcrUsages>            },
    {L"",     L"[Device VFD",             L"",               To<&CCffContent::deviceVfds>           },
};

// Every line is tested, so a value that reads like a header begins a section as well.
Section FindSection(std::wstring_view line, Section previous)
{
    const auto header = std::ranges::find(Headers, line, &CHeader::line);
    if (header != std::end(Headers)) return header->section;

    const auto has = [&](std::wstring_view part) { return CStringUtilitiesTmp::Contains(line, part); };
    for (const CHeaderPattern& row : HeaderPatterns)
    {
        // Keeps type and default sections out of the blocks. "[Resource Block Type 1]" would fit
        // the general "Resource Block" row, but is skipped here, matches no other row and goes to
        // ToNobody as an unknown header.
        if (row.section == To<&CCffContent::blocks> && (has(L"Type") || has(L"Defaults"))) continue;
        if (CStringUtilitiesTmp::BeginsWith(line, row.beginning) && has(row.part) && has(row.otherPart))
            return row.section;
    }

    // An unknown header must end the previous section, or its lines would be read as keys of that
    // one. A line that is no header stays with the section before it.
    const bool isOtherHeader = line.starts_with(L'[') && has(L"]");
    return isOtherHeader ? ToNobody : previous;
}

// Two slashes inside quotes are part of the value: Text="a//b" // note keeps everything before the
// second pair. The quote state starts afresh with each physical line.
std::wstring_view StripLineComment(std::wstring_view line)
{
    bool isQuoted = false;
    for (size_t i = 0; i < line.size(); ++i)
    {
        if (line[i] == L'"') isQuoted = !isQuoted;
        if (!isQuoted && line.substr(i, 2) == L"//") return line.substr(0, i);
    }
    return line;
}

// False: the line goes on in the next one.
bool GetLineContent(std::wstring_view line, std::wstring_view& content)
{
    // For a blank line find_first_not_of gives npos; limiting it to the size makes substr return
    // an empty view instead of throwing.
    content = line.substr(std::min(line.find_first_not_of(L"\t\f\r "), line.size()));
    const size_t backslash = content.find(L'\\');
    content = content.substr(0, backslash);
    return backslash == content.npos;
}

// Removes the blanks around the equals sign, so "Key = 5" becomes "Key=5". A line that cannot be
// split there, such as a plain header, is returned unchanged.
std::wstring NormalizeLine(const std::wstring& line)
{
    std::wstring_view key, value;
    if (!CStringHelper::SplitAt(line, L"=", key, value)) return line;

    std::wstring result(CStringUtilitiesTmp::Trim(key));
    result += L'=';
    return result += CStringUtilitiesTmp::Trim(value);
}

// Takes a file apart into lines and hands them to their sections.
class CCffReader
{
public:
    explicit CCffReader(CCffContent& content) : m_content(content) {}

    void Read(const std::filesystem::path& path);
    std::wstring TakeRejectedLines() { return std::move(m_rejectedLines); }

private:
    void ReadLine(const std::wstring& line);

    CCffContent& m_content;
    Section m_section = ToNobody;
    // The latest line that began with a bracket, kept for error messages.
    std::wstring m_header;
    std::wstring m_rejectedLines;
    // Counts physical lines, so an error in a continued line names the last of its parts.
    unsigned m_lineNumber = 0;
};

void CCffReader::Read(const std::filesystem::path& path)
{
    std::ifstream file(path, std::ios::binary);
    if (!file) throw std::runtime_error("The file cannot be opened.");
    file.exceptions(std::ios::badbit);  // a file that breaks off is no shorter file

    std::wstring line;
    for (std::string octets; std::getline(file, octets);)
    {
        ++m_lineNumber;
        // The file is opened as binary, so the carriage return of a Windows line end is still
        // there.
        if (octets.ends_with('\r')) octets.pop_back();
        std::wstring characters;
        // Each octet becomes the character with the same number, as in Latin-1. It has to be
        // unsigned: as a signed char, 0xE9 would be widened to 0xFFE9.
        for (const unsigned char octet : octets)
            characters += octet ? octet : L'\xFFFD';  // a zero character would end the value early

        std::wstring_view content;
        const bool isComplete = GetLineContent(StripLineComment(characters), content);
        // Parts of a continued line add up here: "A=1+\" followed by "2" is read as "A=1+2". The
        // buffer is emptied by the exchange as the line is handed on.
        line += content;
        if (isComplete && !content.empty()) ReadLine(NormalizeLine(std::exchange(line, {})));
    }
}

void CCffReader::ReadLine(const std::wstring& line)
{
    if (line.starts_with(L'[')) m_header = line;
    // The section is chosen before the line is delivered, so a header is also the first line that
    // its own section gets; numbered sections take their number from it.
    m_section = FindSection(line, m_section);
    try
    {
        if (!m_section(m_content, line)) m_rejectedLines += line + L'\n';
    }
    catch (const std::exception& error)
    {
        constexpr size_t Readable = 100;  // characters of a line
        // The section's own message lacks the place, so the error is thrown anew with line number,
        // header and text, the latter two cut to a bounded length.
        throw CBaseException("CCffReader::ReadLine",
                             L"Line " + CConversions::uint_to_bstr(m_lineNumber) + L", section " +
                                 ToBstr(m_header.substr(0, Readable)) + L": " +
                                 ToBstr(line.substr(0, Readable)),
                             error.what());
    }
}
}  // namespace

bool CCffExtractor::Extract(const _bstr_t& path)
{
    const auto extract = [&]
    {
        // Has to outlive the reader, which keeps only a reference to it.
        CCffContent content;
        CCffReader reader(content);
        reader.Read(ToView(path));

        // Reached only when Read has returned without an exception. Up to here no member has
        // changed, so a file that fails halfway cannot mix its sections with those of an earlier
        // one.
        m_fileHeader = std::move(content.fileHeader);
        m_networkManagement.SetNmOdDirectory(std::move(content.nmOdDirectory));
        m_networkManagement.SetNmRestrictions(std::move(content.nmRestrictions));
        m_networkManagement.SetClientRestrictions(std::move(content.clientRestrictions));
        m_networkManagement.SetServerRestrictions(std::move(content.serverRestrictions));
        m_networkManagement.SetVcrUsages(content.vcrUsages.Take());
        m_systemManagement.SetSmVfds(content.smVfds.Take());
        m_systemManagement.SetSmOdDirectory(std::move(content.smOdDirectory));
        m_systemManagement.SetSmCapabilities(std::move(content.smCapabilities));
        m_fbap.SetVfdOdDirectories(content.vfdOdDirectories.Take());
        m_fbap.SetBlocks(content.blocks.Take());
        m_fbap.SetResourceBlockDefaults(content.resourceBlockDefaults.Take());
        m_rejectedLines = reader.TakeRejectedLines();
        return true;
    };
    return GuardResult("CCffExtractor::Extract", false, extract, path);
}

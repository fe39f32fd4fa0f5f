/*
 * Turns the text of a request into a tree of Elements and builds the text of answers. CParser
 * walks once through the text with a single position, m_at, which every reading step moves on, and
 * it replaces prefixes by namespaces while it descends, so the tree no longer depends on the
 * prefixes chosen. Write goes the other way and puts elements together from the inside out, as the
 * finished text of the children is the content of the parent. UseOtherPrefixes joins both: it
 * parses a document and writes the tree with generated prefixes. ToBstr and FromBstr convert
 * between UTF-8 and the UTF-16 of COM.
 */
#include "bench/positioner/Document.h"

#include <algorithm>
#include <cstdlib>
#include <map>
#include <stdexcept>

namespace Bench
{
namespace
{
class CParser
{
public:
    explicit CParser(const std::string& text) : m_text(text) {}

    Element ReadDocument()
    {
        SkipMisc();
        // The empty prefix stands for the default namespace. It is there from the start, so that
        // Resolve finds an entry even when no xmlns was declared.
        Element root = ReadElement({
            {"", ""}
        });
        SkipMisc();
        if (m_at != m_text.size()) Fail("something follows the root element");
        return root;
    }

private:
    using Prefixes = std::map<std::string, std::string>;

    [[noreturn]] void Fail(const std::string& reason) const
    {
        throw std::runtime_error(reason + " at \"" + m_text.substr(std::min(m_at, m_text.size()), 40) + "\"");
    }

    // Moves on only when the expected text stands here; otherwise the position stays, and the
    // caller can try something else.
    bool Takes(const std::string& expected)
    {
        if (m_text.compare(m_at, expected.size(), expected) != 0) return false;
        m_at += expected.size();
        return true;
    }

    void Expect(const std::string& expected)
    {
        if (!Takes(expected)) Fail("no " + expected);
    }

    // Returns what stands before the end mark and leaves the position behind the mark, which is
    // not part of the result.
    std::string ReadUntil(const std::string& end)
    {
        const size_t found = m_text.find(end, m_at);
        if (found == std::string::npos) Fail("no " + end);
        const std::string result = m_text.substr(m_at, found - m_at);
        m_at = found + end.size();
        return result;
    }

    // Tells whether there was a blank at all, which ReadAttributes needs. At the end of the text
    // find_first_not_of gives npos, and min turns that into the size.
    bool SkipBlanks()
    {
        const size_t before = m_at;
        m_at = std::min(m_text.find_first_not_of(" \t\r\n", m_at), m_text.size());
        return m_at > before;
    }

    void SkipMisc()
    {
        for (SkipBlanks();; SkipBlanks())
        {
            if (Takes("<?"))
                ReadUntil("?>");
            else if (Takes("<!--"))
                ReadUntil("-->");
            else
                return;
        }
    }

    std::string ReadName()
    {
        const size_t end = std::min(m_text.find_first_of(" \t\r\n/>='\"<", m_at), m_text.size());
        if (end == m_at) Fail("no name");
        const std::string name = m_text.substr(m_at, end - m_at);
        m_at = end;
        return name;
    }

    // Goes through the text once, so what an entity yields is not decoded again: "&amp;lt;"
    // becomes "&lt;" and stays so. With "a&lt;b", i is 1 and end is 4; the entity is "lt", and the
    // loop goes on at 5.
    std::string Decode(const std::string& raw) const
    {
        static const std::map<std::string, char> entities = {
            {"lt",   '<' },
            {"gt",   '>' },
            {"amp",  '&' },
            {"quot", '"' },
            {"apos", '\''}
        };
        std::string result;
        for (size_t i = 0; i < raw.size(); ++i)
        {
            if (raw[i] == '<') Fail("< in an attribute");
            if (raw[i] != '&')
            {
                result += raw[i];
                continue;
            }
            const size_t end = raw.find(';', i);
            if (end == std::string::npos) Fail("& without ;");
            const std::string entity = raw.substr(i + 1, end - i - 1);
            if (entity.starts_with("#x"))
                AppendCharacter(result, std::strtoul(entity.c_str() + 2, nullptr, 16));
            else if (entity.starts_with("#"))
                AppendCharacter(result, std::strtoul(entity.c_str() + 1, nullptr, 10));
            else if (entities.count(entity))
                result += entities.at(entity);
            else
                Fail("unknown &" + entity + ";");
            i = end;
        }
        return result;
    }

    // Appends the character as UTF-8. 0xE4 takes the second branch and gives the octets 0xC3 0xA4;
    // 0x20AC takes the third and gives 0xE2 0x82 0xAC.
    static void AppendCharacter(std::string& text, unsigned long code)
    {
        if (code < 0x80)
            text += static_cast<char>(code);
        else if (code < 0x800)
            text += {static_cast<char>(0xC0 | code >> 6), static_cast<char>(0x80 | (code & 0x3F))};
        else
            text += {static_cast<char>(0xE0 | code >> 12), static_cast<char>(0x80 | (code >> 6 & 0x3F)),
                     static_cast<char>(0x80 | (code & 0x3F))};
    }

    Name Resolve(const std::string& name, const Prefixes& prefixes, bool isAttribute) const
    {
        const size_t colon = name.find(':');
        // The default namespace holds for elements only; an attribute without a prefix has no
        // namespace.
        if (colon == std::string::npos) return {isAttribute ? "" : prefixes.at(""), name};

        const auto found = prefixes.find(name.substr(0, colon));
        if (found == prefixes.end()) Fail("undeclared prefix of " + name);
        return {found->second, name.substr(colon + 1)};
    }

    using Attributes = std::vector<std::pair<std::string, std::string>>;

    Attributes ReadAttributes()
    {
        Attributes result;
        // An attribute must follow a blank: in a="1"b="2" the loop ends after the first one, and
        // the caller then misses its ">". At the end of the text m_text[m_at] is the null
        // character, and ReadName reports the missing name.
        while (SkipBlanks() && m_text[m_at] != '/' && m_text[m_at] != '>')
        {
            const std::string name = ReadName();
            const auto isSame = [&](const auto& attribute) { return attribute.first == name; };
            if (std::any_of(result.begin(), result.end(), isSame)) Fail(name + " stands there twice");

            SkipBlanks();
            Expect("=");
            SkipBlanks();
            // The value ends at the same kind of quote that opened it, so the other kind may stand
            // inside.
            const std::string quote = Takes("'") ? "'" : "\"";
            if (quote == "\"") Expect(quote);
            result.emplace_back(name, Decode(ReadUntil(quote)));
        }
        return result;
    }

    // The prefixes come by value: what an element declares holds for itself and its descendants
    // and is gone again for its siblings.
    Element ReadElement(Prefixes prefixes)
    {
        Expect("<");
        const std::string name = ReadName();
        const Attributes attributes = ReadAttributes();
        // All declarations are taken in before any name is resolved, because the element's own
        // name and earlier attributes may use a prefix that is declared later in the same tag.
        for (const auto& [attribute, value] : attributes)
        {
            if (attribute == "xmlns") prefixes[""] = value;
            if (attribute.starts_with("xmlns:")) prefixes[attribute.substr(6)] = value;
        }

        Element element = {Resolve(name, prefixes, false), {}, {}};
        for (const auto& [attribute, value] : attributes)
            if (!attribute.starts_with("xmlns"))
                element.attributes.emplace_back(Resolve(attribute, prefixes, true), value);

        if (Takes("/>")) return element;
        Expect(">");
        // Takes has consumed the "</" when the loop ends, so the closing name comes next. Text
        // between the elements is refused, as ReadElement expects a "<".
        for (SkipMisc(); !Takes("</"); SkipMisc()) element.children.push_back(ReadElement(prefixes));
        // The names are compared as written, with their prefix.
        if (ReadName() != name) Fail(name + " is not closed");
        SkipBlanks();
        Expect(">");
        return element;
    }

    // Only a reference: the text must outlive the parser.
    const std::string& m_text;
    size_t m_at = 0;
};

std::string Escape(const std::string& text)
{
    std::string result;
    for (char c : text)
    {
        switch (c)
        {
        case '<':
            result += "&lt;";
            break;
        case '&':
            result += "&amp;";
            break;
        case '"':
            result += "&quot;";
            break;
        default:
            result += c;
        }
    }
    return result;
}

// Each element declares all the namespaces that it uses itself, and numbering begins anew in each
// child. If the element is in H1 and has an attribute in Fms, they become ns0 and ns1; a child in
// Fms has ns0 for it.
std::string WriteWithOtherPrefixes(const Element& element)
{
    std::vector<std::string> spaces;
    const auto write = [&](const Name& name)
    {
        if (name.space.empty()) return name.local;
        const auto space = std::find(spaces.begin(), spaces.end(), name.space);
        // For a new namespace find gives the end, so the number is the count so far. It must be
        // taken before push_back, which can make the iterator invalid.
        const std::string prefix = "ns" + std::to_string(space - spaces.begin());
        if (space == spaces.end()) spaces.push_back(name.space);
        return prefix + ":" + name.local;
    };
    const std::string name = write(element.name);
    std::vector<std::string> attributes;
    for (const auto& [attribute, value] : element.attributes)
        attributes.insert(attributes.end(), {write(attribute), value});
    // The declarations can follow only now, when the element's name and all its attributes have
    // been through write and the list is complete.
    for (size_t i = 0; i < spaces.size(); ++i)
        attributes.insert(attributes.end(), {"xmlns:ns" + std::to_string(i), spaces[i]});

    std::string content;
    for (const Element& child : element.children) content += WriteWithOtherPrefixes(child);
    return Write(name, attributes, content);
}
}  // namespace

const Element& Element::GetChild(const Name& child) const
{
    const auto found = std::find_if(children.begin(), children.end(),
                                    [&](const Element& element) { return element.name == child; });
    if (found == children.end()) throw std::runtime_error(name.local + " has no " + child.local);
    return *found;
}

// The pointer leads into this element and holds only as long as the element lives unchanged.
const std::string* Element::FindAttribute(const Name& attribute) const
{
    const auto found = std::find_if(attributes.begin(), attributes.end(),
                                    [&](const auto& entry) { return entry.first == attribute; });
    return found == attributes.end() ? nullptr : &found->second;
}

const std::string& Element::GetAttribute(const Name& attribute) const
{
    const std::string* value = FindAttribute(attribute);
    if (!value) throw std::runtime_error(name.local + " has no attribute " + attribute.local);
    return *value;
}

unsigned Element::GetNumber(const Name& attribute) const
{
    const std::string& value = GetAttribute(attribute);
    // stoul alone would take " 5", "-1" or "5x" as well; here only digits pass.
    if (value.empty() || value.find_first_not_of("0123456789") != std::string::npos)
        throw std::runtime_error(attribute.local + " is no number: \"" + value + "\"");
    return std::stoul(value);
}

Element ParseDocument(const std::string& text)
{
    return CParser(text).ReadDocument();
}

// The list must have an even length, since the loop goes on by two. Only the values are escaped:
// the content is finished markup already, and escaping it would destroy its tags.
std::string Write(const std::string& name, const std::vector<std::string>& attributes,
                  const std::string& content)
{
    std::string result = "<" + name;
    for (auto attribute = attributes.begin(); attribute != attributes.end(); attribute += 2)
        result += " " + attribute[0] + "=\"" + Escape(attribute[1]) + "\"";
    return result + (content.empty() ? "/>" : ">" + content + "</" + name + ">");
}

std::string WriteDocument(const std::string& content)
{
    return "<?xml version=\"1.0\"?>" +
           Write("FDT", {"xmlns", H1, "xmlns:fms", Fms, "xmlns:fdt", Fdt, "xmlns:fftypes", FfTypes}, content);
}

std::string UseOtherPrefixes(const std::string& document)
{
    return WriteWithOtherPrefixes(ParseDocument(document));
}

_bstr_t ToBstr(const std::string& text)
{
    const int size = static_cast<int>(text.size());
    const int length = MultiByteToWideChar(CP_UTF8, 0, text.data(), size, nullptr, 0);
    // SysAllocStringLen adds the terminating null itself, so length does not count it. With false
    // the _bstr_t takes over this string instead of copying it, and frees it later.
    const _bstr_t result(SysAllocStringLen(nullptr, length), false);
    MultiByteToWideChar(CP_UTF8, 0, text.data(), size, result, length);
    return result;
}

std::string FromBstr(BSTR text)
{
    // SysStringLen gives 0 for a null BSTR, which therefore becomes an empty text.
    const int length = static_cast<int>(SysStringLen(text));
    std::string result(WideCharToMultiByte(CP_UTF8, 0, text, length, nullptr, 0, nullptr, nullptr), '\0');
    WideCharToMultiByte(CP_UTF8, 0, text, length, result.data(), static_cast<int>(result.size()), nullptr,
                        nullptr);
    return result;
}
}  // namespace Bench

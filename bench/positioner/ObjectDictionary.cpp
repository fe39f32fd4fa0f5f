/*
 * Simulates the objects of a device, which are defined by lines of text and then read and written
 * as octets. Define splits each line into words, and ReadLine sorts them into records, VFDs,
 * settings and objects; a record must be defined before an object uses it. Each object keeps its
 * values in one row of octets, in which its elements have their offsets. FindElement decides for
 * Get, Set and Write whether an item means one element or the whole object. Write respects what is
 * read only, while Set and SetNumber do not ask for it.
 */
#include "bench/positioner/ObjectDictionary.h"

#include <algorithm>
#include <cctype>
#include <sstream>

namespace Bench
{
namespace
{
// The words of a line up to a comment; a text in quotes is one word.
std::vector<std::string> Split(const std::string& line)
{
    std::vector<std::string> words;
    // A # begins a comment only where a word could begin; within a word or a quoted text it is an
    // ordinary character.
    for (size_t i = 0; i < line.size() && line[i] != '#'; ++i)
    {
        if (line[i] == ' ') continue;

        const bool quoted = line[i] == '"';
        const size_t start = quoted ? i + 1 : i;
        // i now stands on the closing quote or the blank, which the loop's ++i steps over. Without
        // an end mark the word reaches to the end of the line.
        i = std::min(line.find(quoted ? '"' : ' ', start), line.size());
        words.push_back(line.substr(start, i - start));
    }
    return words;
}
}  // namespace

CObjectDictionary::CObjectDictionary(const char* text)
{
    Define(0, text);
}

// The objects go to the given VFD until a "vfd" line in the text switches to a new one for the
// lines after it.
void CObjectDictionary::Define(unsigned vfd, const std::string& text)
{
    std::istringstream lines(text);
    std::string line;
    for (int number = 1; std::getline(lines, line); ++number)
    {
        try
        {
            const Words words = Split(line);
            if (!words.empty()) ReadLine(words, vfd);
        }
        catch (const std::exception& error)
        {
            // The number of the line is known only here, so each error is thrown anew with it.
            throw std::runtime_error("object dictionary, line " + std::to_string(number) + ": " +
                                     error.what());
        }
    }
}

void CObjectDictionary::ReadLine(const Words& words, unsigned& vfd)
{
    const std::string& first = words[0];
    if (words.size() < 2) throw std::invalid_argument("nothing follows " + first);

    if (first == "record")
    {
        for (size_t i = 2; i < words.size(); ++i)
        {
            // In "a:T:ro" type is 2 and mark is 3, which gives "T", read only. Without a colon
            // find gives npos, and adding 1 makes it 0, so the whole word is the type.
            const size_t type = words[i].find(':') + 1;
            const size_t mark = words[i].find(":ro", type);
            m_records[words[1]].push_back(
                {&ValueType::Find(words[i].substr(type, mark - type)), mark == std::string::npos});
        }
    }
    else if (first == "vfd")
    {
        // The number in the line must be the next one, as the position in m_vfds is what
        // identifies a VFD. The words behind it are the tags for FindVfd.
        if (std::stoul(words[1]) != m_vfds.size() + 1) throw std::invalid_argument("references count from 1");
        m_vfds.emplace_back(words.begin() + 2, words.end());
        vfd = static_cast<unsigned>(m_vfds.size());
    }
    else if (first == "view" || isdigit(static_cast<unsigned char>(first[0])))
        ReadObject(words, vfd);
    else
        m_settings[first] = words[1];
}

void CObjectDictionary::ReadObject(const Words& words, unsigned vfd)
{
    Object object;
    object.name = words[1];
    object.vfd = vfd;

    if (words[0] == "view")
    {
        // A view has no octets of its own, only the indexes that it shows. Get looks these up each
        // time, so they may be defined later, and the view follows their present values.
        for (size_t i = 2; i < words.size(); ++i) object.view.push_back(std::stoul(words[i]));
        m_objects[std::stoul(words[1])] = object;
        return;
    }

    if (words.size() < 5) throw std::invalid_argument("an object has five words at least");
    const std::string& type = words[3];
    const size_t star = type.find('*');
    if (m_records.count(type))
        object.elements = m_records[type];
    else
    {
        // "T*3" gives three elements of type T. "T*1" has a single element but is not simple, so
        // it can be addressed as element 1, which FindElement refuses for a simple object.
        object.simple = star == std::string::npos;
        object.elements.assign(object.simple ? 1 : std::stoul(type.substr(star + 1)),
                               {&ValueType::Find(type.substr(0, star)), true});
    }

    const size_t count = object.elements.size();
    if (words.size() != 4 + count)
        throw std::invalid_argument(words[1] + " takes " + std::to_string(count) + " values");
    for (size_t i = 0; i < count; ++i)
    {
        Element& element = object.elements[i];
        // An "ro" object makes all its elements read only; "rw" leaves those alone that the record
        // has marked with ":ro".
        element.writable &= words[2] == "rw";
        // The octets so far are the offset: values of 1, 4 and 2 octets begin at 0, 1 and 5.
        element.offset = static_cast<unsigned>(object.octets.size());
        const Octets value = element.type->FromText(words[4 + i]);
        object.octets.insert(object.octets.end(), value.begin(), value.end());
    }
    // An index that exists already gets the new definition.
    m_objects[std::stoul(words[0])] = std::move(object);
}

const std::string& CObjectDictionary::GetSetting(const std::string& name) const
{
    return m_settings.at(name);
}

unsigned CObjectDictionary::FindVfd(const std::string& tag) const
{
    const auto found =
        std::find_if(m_vfds.begin(), m_vfds.end(),
                     [&](const Words& tags) { return std::count(tags.begin(), tags.end(), tag) > 0; });
    // VFDs count from 1, so 0 is free to say that none has this tag.
    return found == m_vfds.end() ? 0 : static_cast<unsigned>(found - m_vfds.begin() + 1);
}

// An object of another VFD gets the same error numbers as one that does not exist.
void CObjectDictionary::Require(unsigned vfd, unsigned index) const
{
    if (Find(index).vfd != vfd)
        throw CFmsError(6, 7, "Object " + std::to_string(index) + " is not in this VFD");
}

std::vector<unsigned> CObjectDictionary::GetIndexes(unsigned vfd) const
{
    std::vector<unsigned> result;
    for (const auto& [index, object] : m_objects)
        if (object.vfd == vfd) result.push_back(index);
    return result;
}

Octets CObjectDictionary::Describe(unsigned vfd, unsigned index) const
{
    // Index 0 asks for the description of the dictionary as a whole.
    if (index == 0) return DescribeAll(vfd);
    Require(vfd, index);

    enum
    {
        SimpleVariable = 7,
        Record = 9
    };
    const Object& object = Find(index);
    const BYTE code = object.simple ? SimpleVariable : Record;
    // The size comes from Get, so that a view counts the octets of all the objects it shows.
    const size_t size = Get({index}).size();
    // Two-octet numbers have the high octet first: a simple object 1105 of 4 octets gives 4, 81,
    // 7, 1, 0, 4.
    return {BYTE(index >> 8), BYTE(index), code, BYTE(object.elements.size()), BYTE(size >> 8), BYTE(size)};
}

Octets CObjectDictionary::DescribeAll(unsigned vfd) const
{
    enum  // where the numbers stand; everything else is 0
    {
        Version = 7,
        FirstIndex = 19,
        NumberOfIndexes = 21,
        Size = 43
    };
    Octets result(Size);
    const auto put = [&](size_t at, unsigned number)
    {
        result[at] = BYTE(number >> 8);
        result[at + 1] = BYTE(number);
    };
    const std::vector<unsigned> indexes = GetIndexes(vfd);
    put(Version, 1);
    put(FirstIndex, indexes.front());
    // Gaps count as well: with 300 as the first and 420 as the last index the number is 121,
    // however many objects lie between. This needs the indexes in rising order.
    put(NumberOfIndexes, indexes.back() - indexes.front() + 1);
    return result;
}

const CObjectDictionary::Object& CObjectDictionary::Find(unsigned index) const
{
    const auto found = m_objects.find(index);
    if (found == m_objects.end())
        throw CFmsError(6, 7, "Object " + std::to_string(index) + " does not exist");
    return found->second;
}

// Elements count from 1. Element 0 means the whole object: for a simple one that is its only
// element, otherwise the result is null and the callers work on all octets.
const CObjectDictionary::Element* CObjectDictionary::FindElement(Item item) const
{
    const Object& object = Find(item.index);
    if (item.element == 0) return object.simple ? &object.elements[0] : nullptr;

    if (object.simple || item.element > object.elements.size())
        throw CFmsError(6, 4, object.name + " has no element " + std::to_string(item.element));
    return &object.elements[item.element - 1];
}

Octets CObjectDictionary::Get(Item item) const
{
    const Object& object = Find(item.index);
    if (const Element* element = FindElement(item))
    {
        const auto start = object.octets.begin() + element->offset;
        return {start, start + element->type->size};
    }

    Octets result = object.octets;
    for (unsigned shown : object.view)
    {
        const Octets& octets = Find(shown).octets;
        result.insert(result.end(), octets.begin(), octets.end());
    }
    return result;
}

double CObjectDictionary::GetNumber(Item item) const
{
    const Element* element = FindElement(item);
    if (!element) throw std::invalid_argument(Find(item.index).name + " has several values");
    return element->type->ToNumber(Get(item));
}

// For the device's own changes: it reaches read-only values too, as Set does not look at writable.
void CObjectDictionary::SetNumber(Item item, double value)
{
    const Element* element = FindElement(item);
    if (!element) throw std::invalid_argument(Find(item.index).name + " has several values");
    Set(item, element->type->FromNumber(value));
}

void CObjectDictionary::Set(Item item, const Octets& octets)
{
    const Element* element = FindElement(item);
    // FindElement has already thrown if there is no such object, so at finds it.
    Object& object = m_objects.at(item.index);
    const size_t size = element ? element->type->size : object.octets.size();
    if (octets.size() != size)
        throw CFmsError(6, 8, object.name + " takes " + std::to_string(size) + " octets");
    std::copy(octets.begin(), octets.end(), object.octets.begin() + (element ? element->offset : 0));
}

void CObjectDictionary::Write(Item item, const Octets& octets)
{
    const Element* element = FindElement(item);
    const Object& object = Find(item.index);
    const auto isWritable = [](const Element& element) { return element.writable; };
    // A whole record is refused only when none of its elements can be written.
    if (element ? !element->writable
                : std::none_of(object.elements.begin(), object.elements.end(), isWritable))
        throw CFmsError(6, 3, object.name + " is read only");

    // A whole record may hold elements that only the device changes: it leaves them as they are.
    Octets taken = octets;
    // A wrong size is left for Set to report; copying into a shorter row would run past its end.
    // With a read-only octet at 0 and a writable value at 1 to 4, the first of five octets is
    // replaced by the present one.
    if (!element && octets.size() == object.octets.size())
        for (const Element& kept : object.elements)
            if (!kept.writable)
                std::copy_n(object.octets.begin() + kept.offset, kept.type->size,
                            taken.begin() + kept.offset);
    Set(item, taken);
}
}  // namespace Bench

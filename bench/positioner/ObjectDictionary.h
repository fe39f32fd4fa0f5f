#pragma once

#include <map>
#include <stdexcept>
#include <string>
#include <vector>

#include "bench/positioner/ValueType.h"

namespace Bench
{
// An object, or one of its elements: those count from 1.
struct Item
{
    unsigned index;
    unsigned element = 0;
};

// The first object of each block.
constexpr unsigned Blocks[] = {1000, 1100, 1200, 1300, 1400, 1500};

// The error with which the device answers an FMS service.
class CFmsError : public std::runtime_error
{
public:
    CFmsError(int errorClass, int errorCode, const std::string& description)
        : std::runtime_error(description), errorClass(errorClass), errorCode(errorCode)
    {
    }

    const int errorClass;
    const int errorCode;
};

// All that can be read from the device and written to it, in the octets in which it travels.
// What the device would refuse throws a CFmsError.
class CObjectDictionary
{
public:
    explicit CObjectDictionary(const char* text);  // the form is told at the top of Qerit500.txt

    void Define(unsigned vfd, const std::string& text);  // more lines of that form; they replace objects

    const std::string& GetSetting(const std::string& name) const;  // "vendor", "model", "revision"
    unsigned FindVfd(const std::string& tag) const;                // its reference, 0 when there is none
    void Require(unsigned vfd, unsigned index) const;              // refuses what this VFD does not have
    std::vector<unsigned> GetIndexes(unsigned vfd) const;
    const std::string& GetName(unsigned index) const { return Find(index).name; }
    // Index, object code, number of elements, size. Index 0 describes the VFD's dictionary as a whole.
    Octets Describe(unsigned vfd, unsigned index) const;

    Octets Get(Item item) const;
    double GetNumber(Item item) const;
    void Set(Item item, const Octets& octets);  // as the device itself does, whatever the access
    void SetNumber(Item item, double value);
    void Write(Item item, const Octets& octets);  // as the bus may

private:
    struct Element
    {
        const ValueType* type;
        bool writable;
        unsigned offset = 0;
    };

    struct Object
    {
        std::string name;
        unsigned vfd = 0;
        bool simple = false;  // one value that has no element to ask for
        std::vector<Element> elements;
        Octets octets;
        std::vector<unsigned> view;  // the objects that a view shows
    };

    using Words = std::vector<std::string>;

    void ReadLine(const Words& words, unsigned& vfd);
    void ReadObject(const Words& words, unsigned vfd);
    Octets DescribeAll(unsigned vfd) const;
    const Object& Find(unsigned index) const;
    const Element* FindElement(Item item) const;  // null for a whole record, array or view

    std::map<std::string, std::string> m_settings;
    std::map<std::string, std::vector<Element>> m_records;
    std::vector<Words> m_vfds;  // the tags of the VFD with the reference 1, 2 and so on
    std::map<unsigned, Object> m_objects;
};
}  // namespace Bench

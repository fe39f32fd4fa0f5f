#pragma once

#include <cmath>
#include <optional>
#include <span>

#include "DeviceModel/parameters/ParameterTypes.h"

class CPrimitiveParameter;

// A text that stands in the program. Parameters refer to such texts and hold no copies; the compiler refuses
// others.
class CLiteral
{
public:
    constexpr CLiteral() = default;
    template <size_t Size>
    consteval CLiteral(const wchar_t (&text)[Size]) : m_text(text)
    {
    }

    constexpr const wchar_t* Get() const { return m_text; }
    constexpr bool IsEmpty() const { return !*m_text; }
    operator _bstr_t() const { return m_text; }

private:
    const wchar_t* m_text = L"";
};

// One choice of an enumeration, or one bit of a bit enumeration.
struct CPossibleEnumValue
{
    DWORD value = 0;
    CLiteral descriptionKey = {};
    CLiteral helpKey = {};
    // Of a bit: 1 warning, 2 error, 3 normal, 4 maintenance, 5 out of specification, 6 function check, 7
    // failure.
    long category = 0;
};

// The allowed stored values. The limits themselves are allowed, give or take a rounding error.
struct CNumericRange
{
    double minimum = 0;
    double maximum = 0;

    bool Contains(double value) const
    {
        constexpr double tolerance = 0.00001;
        return (value >= minimum || std::abs(minimum - value) <= tolerance) &&
               (value <= maximum || std::abs(value - maximum) <= tolerance);
    }
};

// What a table says of one parameter. Several parameters can share a record: it holds no id. Each refers to
// it and makes a copy of its own only when something in it changes.
struct ParameterData
{
    CLiteral name = {};
    EValueType type = EUnknownValueType;
    DWORD length = 0;               // characters, octets or bits of a string; elements of a value array
    ParameterID elementTypeId = 0;  // the template of a value array; 0 is the one after the array's own id

    bool isMember = false;  // of a record or an array, where names are short

    // These two tell it in a message from others with the same label.
    CLiteral blockKey = {};
    CLiteral captionKey = {};
    CLiteral labelKey = {};
    CLiteral helpKey = {};
    CLiteral unitKey = {};  // without one, the unit relation gives the unit; an octet string has "hex"

    EParameterHandling handling = ParameterHandlingBoth;
    bool refreshing = false;
    bool dynamic = true;  // the device can change the value by itself

    bool showsUnit = true;  // false: the unit relation only tells in which scale it is measured
    BYTE scaleEnds = 0;     // of a unit: so many parameters right before it are the ends of its scale

    // Numbers. Without a format: %.2f, %u or %d.
    std::optional<CNumericRange> range = {};
    CLiteral displayFormat = {};
    CLiteral editFormat = {};  // where it differs; a real number is then taken as typed, not as shown
    double scaleFactor = 1;    // shown value = (stored value + offset) * factor
    double scaleOffset = 0;

    // Numbers start with their default, without one with 0. Enumerations do so only when they are told to,
    // and take their first choice, bit enumerations 0, where there is none.
    std::optional<double> defaultValue = {};
    bool startsWithDefault = false;
    CLiteral defaultText = {};  // of a string, as typed; without one, octets and bits start with zeros

    std::span<const CPossibleEnumValue> choices = {};
    long controlStyle = 0;    // of an enumeration: 2 shows option buttons, anything else a combo box
    bool horizontal = false;  // option buttons side by side
    long itemsPerLine = -1;
    long displayMode = 0;  // bit enumeration: 1 shows LEDs; time: 0 date and time, 1 time, 2 days and time
    // Of a bit enumeration: what speaks against these bits as the user's choice, a language key or empty.
    CLiteral (*findRefusal)(const CPrimitiveParameter& parameter, DWORD bits) = nullptr;
    // Of a bit enumeration of one octet: its number in the audit trail, where that is another.
    BYTE (*getAuditNumber)(BYTE bits) = nullptr;

    // Methods of the device that run around a transfer of the value.
    ParameterID preReadAction = 0;
    ParameterID postReadAction = 0;
    ParameterID preWriteAction = 0;
    ParameterID postWriteAction = 0;

    long userWord = 0;     // the larger, the earlier in the consistency upload and in an apply
    DWORD writeDelay = 0;  // milliseconds that a download or an apply waits after it has written the value
};

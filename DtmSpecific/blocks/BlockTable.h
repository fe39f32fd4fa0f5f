#pragma once

#include <algorithm>
#include <array>
#include <cfloat>
#include <span>

#include "DeviceModel/parameters/Initializer.h"
#include "DeviceModel/parameters/ParameterData.h"
#include "framework/foundation/Location.h"

// The parameters of a block as data. The order of the groups and of their rows is the layout of every stored data set:
// it never changes.
namespace BlockTables
{
constexpr CNumericRange AnyUInt8{0, 255};
constexpr CNumericRange AnyUInt16{0, 65535};
constexpr CNumericRange AnyUInt32{0, 4294967295};
constexpr CNumericRange AnyInt8{-128, 127};
constexpr CNumericRange AnyInt16{-32768, 32767};
constexpr CNumericRange AnyInt32{-2147483648.0, 2147483647};
constexpr CNumericRange AnyFloat{-FLT_MAX, FLT_MAX};

constexpr CLiteral AllDecimals = L"%f";  // an edit format: more than the two that are shown

// The turns of a scale in an apply, as user words: what is measured in it follows.
constexpr long UnitTurn = 2;
constexpr long ScaleTurn = 1;

// One parameter. A number with a range starts at 1 unless its row says otherwise.
struct ParameterRow
{
    ParameterID id;  // within its group
    CLiteral name;
    EValueType type;
    EParameterHandling handling;
    CLiteral labelKey;
    CLiteral helpKey;
    CLiteral unitKey;
    ParameterData more;
};

struct BlockParameter
{
    ParameterID id;
    ParameterData data;
};

template <size_t Count>
consteval std::array<BlockParameter, Count> Rows(const ParameterRow (&rows)[Count])
{
    std::array<BlockParameter, Count> parameters;
    for (size_t i = 0; i < Count; ++i)
    {
        const ParameterRow& row = rows[i];
        parameters[i] = {row.id, row.more};

        ParameterData& data = parameters[i].data;
        data.name = row.name;
        data.type = row.type;
        data.handling = row.handling;
        data.labelKey = row.labelKey;
        data.helpKey = row.helpKey;
        data.unitKey = row.unitKey;
        if (data.range && !data.defaultValue) data.defaultValue = 1;
    }
    return parameters;
}

// They number the members of a record or an array in their ids. What is an object of its own has 0 there.
constexpr ParameterID MemberBits = 0xFFF;

// Parameters that follow each other: a record, or whatever several blocks have in common.
struct ParameterGroup
{
    ParameterID firstId;  // added to the ids of the rows
    std::span<const BlockParameter> parameters;
    CLiteral blockKey = {};    // where other blocks have such parameters
    CLiteral captionKey = {};  // where others of the block have the same labels
};

constexpr size_t CountParameters(std::span<const ParameterGroup> groups)
{
    size_t count = 0;
    for (const ParameterGroup& group : groups) count += group.parameters.size();
    return count;
}

// The unit of a value is the current choice of another parameter.
struct UnitRelation
{
    ParameterID value;
    ParameterID unit;
};

inline constexpr std::array<UnitRelation, 0> NoUnits;

// The parameters of all groups, in their order. Where the unit can be chosen, a number takes more decimals
// than it shows: 5 kPa are 0.005 MPa.
template <const auto& Groups, const auto& Units = NoUnits>
inline constexpr auto Joined = []
{
    std::array<BlockParameter, CountParameters(Groups)> parameters;
    auto next = parameters.begin();
    for (const ParameterGroup& group : Groups)
        for (const BlockParameter& row : group.parameters)
        {
            *next = {group.firstId + row.id, row.data};
            if (!group.blockKey.IsEmpty()) next->data.blockKey = group.blockKey;
            if (!group.captionKey.IsEmpty()) next->data.captionKey = group.captionKey;
            next->data.isMember = next->id & MemberBits;
            ++next;
        }
    const auto find = [&](ParameterID id) -> ParameterData&
    { return std::ranges::find(parameters, id, &BlockParameter::id)->data; };
    for (const UnitRelation& relation : Units)
        if (find(relation.unit).choices.size() > 1) find(relation.value).editFormat = AllDecimals;
    return parameters;
}();

struct BlockTable
{
    ParameterID firstId;  // added to all ids
    std::span<const BlockParameter> parameters;
    std::span<const UnitRelation> units = {};
    bool unitChangesValue = false;  // the device converts the value: it must be read again
};
}  // namespace BlockTables

// Creates the parameters of a table. A failure ends the table and is logged; what exists by then stays.
class CTableInitializer : public CParameterInitializerBase
{
public:
    using CParameterInitializerBase::CParameterInitializerBase;

protected:
    void Run(const BlockTables::BlockTable& table, const CLocation& here);

private:
    void CreateParameters(const BlockTables::BlockTable& table);
};

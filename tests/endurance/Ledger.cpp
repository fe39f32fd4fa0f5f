#include "tests/endurance/Ledger.h"

#include <algorithm>
#include <charconv>

#include "DtmSpecific/commands/CommandTable.h"
#include "DtmSpecific/ids/ParameterIds.h"
#include "bench/positioner/ValueType.h"
#include "framework/foundation/StringUtilities.h"
#include "tests/support/Text.h"

namespace
{
// All that the procedures of the device write.
constexpr unsigned WrittenByProcedures[] = {1105, 1113, 1115, 1116, 1132, 1137,
                                            1148, 1149, 1520, 1531, 1533, 1538};

bool IsCurvePoint(ParameterID id)
{
    using Ids::AOTB;
    return (AOTB::IN1 <= id && id <= AOTB::IN16) || (AOTB::OUT1 <= id && id <= AOTB::OUT16);
}

bool Names(const _bstr_t& listOfControls, ParameterID id)
{
    const std::wstring control = L"tag=\"" + std::to_wstring(id) + L"\"";
    return !listOfControls.length() || ToView(listOfControls).find(control) != std::wstring_view::npos;
}
}  // namespace

CLedger::CLedger()
{
    for (const CServingCommand& row : CreateCommands(L"FB_VFD"))
    {
        if (row.command.GetAccess() != CommandAccess::Write) continue;
        const CTransaction::Items& items = row.command.GetItems();
        const bool isAlone =
            items.size() == 1 && items[0].kind == CTransactionItem::Parameter && !items[0].mask;
        const Bench::Item target = {row.command.GetObjectIndex(), row.command.GetSubIndex()};
        for (const CTransactionItem& item : items)
            m_targets.emplace(item.parameterId, Target{target, isAlone});
        for (const ParameterID id : row.servedIds) m_targets.emplace(id, Target{target, false});
    }
}

void CLedger::Enter(ParameterID id, const _bstr_t& text, bool isAccepted)
{
    m_open.erase(id);
    if (!isAccepted) return;

    // A mode has several parameters, and each takes what is entered into another, also by a waiting order.
    for (auto& [other, entry] : m_open)
        if (ShareObject(id, other)) entry.isSafe = false;
    std::erase_if(m_applied, [&](const auto& applied) { return ShareObject(id, applied.first); });
    const bool isSafe =
        std::ranges::none_of(m_orders, [&](const auto& order) { return ShareObject(id, order.first); });
    m_open[id] = {Text(text), isSafe};
    m_applied.erase(id);
    if (m_isApplying) Order(id, text);
}

void CLedger::Excuse()
{
    m_applied.clear();
    for (auto& [id, entry] : m_open) entry.isSafe = false;
}

// What others have entered may stay open.
void CLedger::Discard(const _bstr_t& listOfControls)
{
    if (!listOfControls.length()) m_open.clear();
    for (auto& [id, entry] : m_open) entry.isSafe = false;
}

void CLedger::Apply(const _bstr_t& listOfControls)
{
    m_hasNewOrders = true;
    m_isApplying = true;
    const bool mayEndCurve = m_open.contains(Ids::AOTB::FLOW_CHARACTERISTIC);  // then its points are dropped
    for (const auto& [id, entry] : m_open)
    {
        m_orders.emplace(id, entry.text);
        if (!Names(listOfControls, id)) continue;
        if (entry.isSafe && !(mayEndCurve && IsCurvePoint(id))) m_applied[id] = entry.text;
    }
}

void CLedger::Order(ParameterID id)
{
    m_hasNewOrders = true;
    const auto entry = m_open.find(id);
    m_orders.emplace(id, entry == m_open.end() ? "" : entry->second.text);
}

void CLedger::Order(ParameterID id, const _bstr_t& text)
{
    m_hasNewOrders = true;
    m_orders.emplace(id, Text(text));
}

void CLedger::StartProcedure()
{
    m_hasNewOrders = true;
    ++m_procedures;
}

void CLedger::Settle()
{
    if (m_hasNewOrders) return;
    m_orders.clear();
    m_applied.clear();
    m_isApplying = m_isTouched = false;
    m_procedures = 0;
}

std::vector<std::string> CLedger::FindLost(Bench::CPositioner& positioner) const
{
    std::vector<std::string> lost;
    if (m_hasNewOrders || m_procedures) return lost;
    for (const auto& [id, text] : m_applied)
    {
        const auto [first, last] = m_targets.equal_range(id);
        for (auto row = first; row != last; ++row)
        {
            const auto& [item, isAlone] = row->second;
            const std::string value = isAlone ? Bench::ToHex(positioner.Get(item)) : "";
            if (isAlone && !Carries(value, text))
                lost.push_back(text + " for " + std::to_string(item.index) + ", which has " + value);
        }
    }
    return lost;
}

bool CLedger::Explains(const std::string& write) const
{
    const unsigned index = std::stoul(write);
    const std::string octets = write.substr(write.find(' ') + 1);
    if (m_procedures && std::ranges::count(WrittenByProcedures, index)) return true;

    return std::ranges::any_of(m_orders,
                               [&](const auto& order)
                               {
                                   const auto [first, last] = m_targets.equal_range(order.first);
                                   return std::any_of(first, last,
                                                      [&](const auto& row)
                                                      {
                                                          return row.second.item.index == index &&
                                                                 (!row.second.isAlone ||
                                                                  order.second.empty() ||
                                                                  Carries(octets, order.second));
                                                      });
                               });
}

bool CLedger::ShareObject(ParameterID one, ParameterID other) const
{
    if (one == other) return false;
    const auto [first, last] = m_targets.equal_range(one);
    const auto [otherFirst, otherLast] = m_targets.equal_range(other);
    return std::any_of(first, last,
                       [&](const auto& row)
                       {
                           const Bench::Item& item = row.second.item;
                           return std::any_of(otherFirst, otherLast,
                                              [&](const auto& otherRow) {
                                                  return otherRow.second.item.index == item.index &&
                                                         otherRow.second.item.element == item.element;
                                              });
                       });
}

// Whether these octets are the value in one of the forms in which it can travel.
bool CLedger::Carries(const std::string& octets, const std::string& text)
{
    if (octets.starts_with(Bench::ToHex(Bench::Octets(text.begin(), text.end())))) return true;

    double number = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (error != std::errc() || end != text.data() + text.size()) return true;  // a text or a date
    return std::ranges::any_of(
        std::initializer_list<const char*>{"u8", "u16", "u32", "float", "bits8", "bits16", "bits32"},
        [&](const char* type)
        { return octets == Bench::ToHex(Bench::ValueType::Find(type).FromNumber(number)); });
}

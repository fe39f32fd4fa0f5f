/*
 * Decides whether the writes that reach the positioner were asked for, and whether the values
 * asked for got there. The constructor maps parameters to the objects whose write commands carry
 * them. Entered, shown and translated texts are gathered first, and Apply turns them into orders.
 * Explains matches a reported write with the orders and marks one as written, and FindLost
 * compares the due ones with what the positioner holds. BeginSettling comes before these checks
 * and Settle after them; an order that arrives in between keeps the whole list for the next round.
 */
#include "tests/endurance/Ledger.h"

#include <algorithm>
#include <charconv>
#include <cmath>

#include "DtmSpecific/commands/CommandTable.h"
#include "DtmSpecific/ids/ParameterIds.h"
#include "bench/positioner/ValueType.h"
#include "framework/foundation/Guard.h"
#include "framework/foundation/XMLLoader.h"
#include "framework/foundation/XMLSelection.h"
#include "framework/foundation/XMLUtilities.h"
#include "tests/support/Text.h"

namespace
{
// All that the procedures of the device write.
constexpr unsigned WrittenByProcedures[] = {1105, 1113, 1115, 1116, 1132, 1137,
                                            1148, 1149, 1520, 1531, 1533, 1538};

bool IsCurvePoint(ParameterID id)
{
    using Ids::AOTB;
    // Relies on the ids of either group being consecutive, with no other parameter between the
    // first and the last.
    return (AOTB::IN1 <= id && id <= AOTB::IN16) || (AOTB::OUT1 <= id && id <= AOTB::OUT16);
}
}  // namespace

CLedger::CLedger()
{
    for (const CServingCommand& row : CreateCommands(L"FB_VFD"))
    {
        if (row.command.GetAccess() != CommandAccess::Write) continue;
        const CTransaction::Items& items = row.command.GetItems();
        // Only such a command has octets that can be compared with one text. With a mask or a
        // second item the write holds more than this parameter, so its value is not checked.
        const bool isAlone =
            items.size() == 1 && items[0].kind == CTransactionItem::Parameter && !items[0].mask;
        const Bench::Item target = {row.command.GetObjectIndex(), row.command.GetSubIndex()};
        for (const CTransactionItem& item : items)
            m_targets.emplace(item.parameterId, Target{target, isAlone});
        // Served ids explain a write to this object too, but by its index only. The lone item is
        // left out, or a second row that is not alone would let any value pass for it.
        for (const ParameterID id : row.servedIds)
            if (!isAlone || id != items[0].parameterId) m_targets.emplace(id, Target{target, false});
    }
}

bool CLedger::MayEnter(ParameterID id, const _bstr_t& text) const
{
    return m_isTouched || m_refused.contains({id, Text(text)});
}

void CLedger::Enter(ParameterID id, const _bstr_t& text, bool isAccepted)
{
    // Also on refusal, so that an Apply for everybody does not order the value accepted earlier.
    m_entered.erase(id);
    if (!isAccepted)
    {
        m_refused.emplace(id, Text(text));
        return;
    }

    // A mode has several parameters, and each takes what is entered into another, also by a waiting order.
    for (OrderedValue& order : m_orders)
        if (ShareObject(id, order.id)) order.isDue = false;
    m_entered[id] = Text(text);
}

void CLedger::Show(const _bstr_t& window, ParameterID id, const _bstr_t& text)
{
    m_shown[{Text(window), id}] = Text(text);
}

void CLedger::Translate(ParameterID id, const _bstr_t& shown, const _bstr_t& entered)
{
    m_entries[{id, Text(shown)}] = Text(entered);
}

void CLedger::Excuse()
{
    for (OrderedValue& order : m_orders) order.isDue = false;
}

unsigned CLedger::Apply(const _bstr_t& listOfControls)
{
    // Set first, so that a settling already under way neither reports losses nor clears the
    // orders.
    m_hasNewOrders = true;
    ++m_applies;
    if (!listOfControls.length())
        for (const auto& [id, text] : m_entered)
            m_orders.push_back({.id = id, .text = text, .apply = m_applies});

    const auto order = [&]
    {
        const IXMLDOMDocument2Ptr list = LoadXml(listOfControls);
        const _bstr_t window = CXMLUtilities::GetAttributeValue(list, L"/ListOfControls", L"invokeId", false);
        std::vector<ParameterID> ids;
        for (const IXMLDOMNodePtr& tag : SelectNodes(list, L"/ListOfControls/Control/@tag"))
            ids.push_back(wcstoul(GetNodeValue(tag), nullptr, 10));
        const bool mayEndCurve = std::ranges::count(ids, Ids::AOTB::FLOW_CHARACTERISTIC);  // without points
        for (const ParameterID id : ids)
        {
            const std::string text = GetShown(window, id);
            const bool isShared = std::ranges::any_of(m_entered, [&](const auto& entered)
                                                      { return ShareObject(id, entered.first); });
            // Due only if a text is known, no accepted entry belongs to another parameter of the
            // same object, and no curve point is ordered together with the flow characteristic.
            // The rest can still explain a write.
            const bool isDue = !text.empty() && !isShared && !(mayEndCurve && IsCurvePoint(id));
            m_orders.push_back({.id = id, .text = text, .isDue = isDue, .apply = m_applies});
            printf("\n  %s orders '%s' for %lu", Text(window).c_str(), text.c_str(), id);
        }
    };
    if (listOfControls.length()) Guard("CLedger::Apply", order);
    return m_applies;
}

void CLedger::ForgetApply(unsigned number)
{
    std::erase_if(m_orders, [number](const OrderedValue& order) { return order.apply == number; });
}

// Empty where the window's field is not known.
std::string CLedger::GetShown(const _bstr_t& window, ParameterID id) const
{
    const auto shown = m_shown.find({Text(window), id});
    if (shown == m_shown.end()) return {};
    // If a box shows Linear and Translate has noted 0 for it, the order is for 0; a text without
    // an entry is taken as shown.
    const auto entry = m_entries.find({id, shown->second});
    return entry == m_entries.end() ? shown->second : entry->second;
}

void CLedger::Order(ParameterID id, const _bstr_t& text)
{
    m_hasNewOrders = true;
    m_orders.push_back({id, Text(text)});
}

void CLedger::StartProcedure()
{
    m_hasNewOrders = true;
    ++m_procedures;
}

void CLedger::Settle()
{
    // An order since BeginSettling may still be on its way, so nothing is forgotten, not even the
    // older orders.
    if (m_hasNewOrders) return;
    m_orders.clear();
    m_isTouched = false;
    m_procedures = 0;
}

std::vector<std::string> CLedger::FindLost(Bench::CPositioner& positioner) const
{
    std::vector<std::string> lost;
    if (m_hasNewOrders || m_procedures) return lost;
    std::map<ParameterID, std::string> held;  // by the positioner, so the same is not written again
    for (auto order = m_orders.begin(); order != m_orders.end(); ++order)
    {
        if (order->isWritten) held[order->id] = order->text;
        if (!order->isDue) continue;
        const auto next = std::find_if(order + 1, m_orders.end(),
                                       [&](const OrderedValue& later) { return later.id == order->id; });
        const auto [first, last] = m_targets.equal_range(order->id);
        for (auto row = first; row != last; ++row)
        {
            const auto& [item, isAlone] = row->second;
            if (!isAlone) continue;
            const std::string value = Bench::ToHex(positioner.Get(item));
            // The positioner can be read only for the last order of a parameter, as an earlier
            // value may be overwritten by now. With 5, 5 and 7 ordered and one 5 written, the
            // second 5 passes because held still has 5, and 7 must be what the positioner carries.
            const bool isDone = next == m_orders.end()
                                    ? Carries(value, order->text)
                                    : held[order->id] == order->text || next->text == order->text;
            if (!isDone)
                lost.push_back(order->text + " for " + std::to_string(item.index) + ", which has " + value);
        }
    }
    return lost;
}

bool CLedger::Explains(const std::string& write)
{
    const unsigned index = std::stoul(write);
    const std::string octets = write.substr(write.find(' ') + 1);
    // Returns before the orders are looked at, so a write put down to a procedure marks none of
    // them as written.
    if (m_procedures && std::ranges::count(WrittenByProcedures, index)) return true;

    bool isOrdered = false;
    for (OrderedValue& order : m_orders)
    {
        if (!Fits(order, index, octets)) continue;
        isOrdered = true;
        // One write marks one order. With the same value ordered twice, the first write marks the
        // first order and the second write the next; a third finds both marked and is still
        // explained.
        if (!std::exchange(order.isWritten, true)) break;
    }
    return isOrdered;
}

bool CLedger::Fits(const OrderedValue& order, unsigned index, const std::string& octets) const
{
    const auto [first, last] = m_targets.equal_range(order.id);
    return std::any_of(first, last,
                       [&](const auto& row)
                       {
                           const auto& [item, isAlone] = row.second;
                           return item.index == index &&
                                  (!isAlone || order.text.empty() || Carries(octets, order.text));
                       });
}

bool CLedger::ShareObject(ParameterID one, ParameterID other) const
{
    // Otherwise a parameter would cancel its own due orders whenever it is entered.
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

// Whether these octets are the value in one of the forms in which it can travel. A window shows it rounded.
bool CLedger::Carries(const std::string& octets, const std::string& text)
{
    // Matches a text at the start of the octets, so whatever fills up the field behind it does not
    // matter.
    if (octets.starts_with(Bench::ToHex(Bench::Octets(text.begin(), text.end())))) return true;

    double number = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (error != std::errc() || end != text.data() + text.size()) return true;  // a text or a date
    const size_t point = text.find('.');
    // Slightly more than half a unit of the last shown place. For 12.3 this is 0.5001 * 0.1 =
    // 0.05001, so 12.34 passes and 12.36 does not. Without a point it is 0, and only the exact
    // octets of one of the forms count.
    const double rounding = point == text.npos ? 0 : 0.5001 * std::pow(0.1, text.size() - point - 1);
    const Bench::Octets value = Bench::FromHex(octets);
    return std::ranges::any_of(
        std::initializer_list<const char*>{"u8", "u16", "u32", "float", "bits8", "bits16", "bits32"},
        [&](const char* name)
        {
            const Bench::ValueType& type = Bench::ValueType::Find(name);
            if (octets == Bench::ToHex(type.FromNumber(number))) return true;
            return type.size == value.size() && std::abs(type.ToNumber(value) - number) < rounding;
        });
}
